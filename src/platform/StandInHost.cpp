#include "platform/StandInHost.h"

#include "engine/host/ScriptedHost.h"
#include "engine/object/Runtime.h"

namespace QEND {

void StandInHost::Describe(engine::Type<StandInHost>& type) {
    type.Base<engine::Component>().Field("answers", &StandInHost::answers);
}

void StandInHost::OnCreated() {
    auto& host = engine::Shared<engine::Host>();
    if (!host.activity && answers) engine::ScriptedHost::Start(host, answers->Text());
}

}  // namespace QEND
