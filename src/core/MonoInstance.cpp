#include "core/MonoInstance.h"

#include "engine/object/Runtime.h"

namespace QEND {

void MonoInstance::Describe(engine::Type<MonoInstance>& type) {
    type.Base<engine::Component>().StaticProperties<&MonoInstance::Instance>();
}

MonoInstance& MonoInstance::Instance() {
    struct Slot {
        engine::Ref<MonoInstance> instance;
    };
    auto& instance = engine::Shared<Slot>().instance;
    if (!instance) instance = engine::Runtime::Current().Create("MonoInstance")->AddComponent<MonoInstance>();
    return *instance;
}

void MonoInstance::OnCreated() { Owner().SurviveSceneLoads(); }

}  // namespace QEND
