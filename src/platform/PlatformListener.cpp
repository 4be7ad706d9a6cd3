#include "platform/PlatformListener.h"

#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"

namespace QEND {
namespace {

struct Registered {
    engine::Ref<PlatformListener> listener;
};

}  // namespace

void PlatformListener::Describe(engine::Type<PlatformListener>& type) {
    type.Base<engine::Component>()
        .StaticProperties<&PlatformListener::Instance>()
        .Methods<&PlatformListener::OnWobekPayResult>();
}

engine::Ref<PlatformListener> PlatformListener::Instance() { return engine::Shared<Registered>().listener; }

void PlatformListener::OnCreated() {
    auto& registered = engine::Shared<Registered>().listener;
    if (registered) return engine::Runtime::Current().Destroy(&Owner());
    registered = this;
    Owner().SurviveSceneLoads();
}

void PlatformListener::OnWobekPayResult(const std::string& result) {
    log::Info("OnWobekPayResult: {0}", engine::ParseOr<int32_t>(result, 0));
}

}  // namespace QEND
