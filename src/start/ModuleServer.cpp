#include "core/ModuleServer.h"

#include "combat/SkillCastMgr.h"
#include "engine/object/Runtime.h"
#include "hud/DropUIMgr.h"
#include "hud/FixedFlyManager.h"
#include "hud/FlyAttrManager.h"
#include "hud/FlyTextManager.h"
#include "scene/DropMgr.h"
#include "session/GmMgr.h"

namespace QEND {

void IModuleServer::Describe(engine::Type<IModuleServer>& type) {
    type.Field("mLogicModules", &IModuleServer::mLogicModules)
        .Method("RegisterClassFactory", &IModuleServer::RegisterClassFactory)
        .Method("InitializeAllModules", &IModuleServer::InitializeAllModules);
}

void ModuleServer::Describe(engine::Type<ModuleServer>& type) {
    type.Base<IModuleServer>()
        .StaticProperty("MS", &ModuleServer::MS)
        .Method("Initialize", &ModuleServer::Initialize)
        .Field("isDoClassConstructorRegister", &ModuleServer::isDoClassConstructorRegister)
        .Field("GSkillCastMgr", &ModuleServer::GSkillCastMgr)
        .Field("GDropMgr", &ModuleServer::GDropMgr)
        .Field("GFlyTextMgr", &ModuleServer::GFlyTextMgr)
        .Field("GFlyAttrMgr", &ModuleServer::GFlyAttrMgr)
        .Field("GDropTextMgr", &ModuleServer::GDropTextMgr)
        .Field("GFixedFlyMgr", &ModuleServer::GFixedFlyMgr)
        .Field("GGmMgr", &ModuleServer::GGmMgr);
}

void IModuleServer::RegisterClassFactory(IModule& module) {
    if (module.LoadSrv(*this)) mLogicModules.push_back(&module);
}

void IModuleServer::InitializeAllModules() {
    // One that fails leaves the others to the game.
    for (const auto& module : mLogicModules) engine::Guard(module->GetType().Name(), [&] { module->InitializeSrv(); });
}

ModuleServer& ModuleServer::MS() {
    struct Holder {
        engine::Ptr<ModuleServer> server = engine::New<ModuleServer>();
    };
    return *engine::Shared<Holder>().server;
}

void ModuleServer::Initialize() {
    if (isDoClassConstructorRegister) return;
    engine::SceneObject* root = engine::Runtime::Current().Create("ModuleRoot");
    root->SurviveSceneLoads();
    isDoClassConstructorRegister = true;
    DoClassConstructorRegister(*root);
    InitializeAllModules();
}

bool ModuleServer::DoClassConstructorRegister(engine::SceneObject& root) {
    // The order counts: a later module may rely on an earlier one.
    const engine::TypeInfo* modules[] = {
        &engine::TypeOf<SkillCastMgr>(),   &engine::TypeOf<DropMgr>(),   &engine::TypeOf<FlyTextManager>(),
        &engine::TypeOf<FlyAttrManager>(), &engine::TypeOf<DropUIMgr>(), &engine::TypeOf<FixedFlyManager>(),
        &engine::TypeOf<GmMgr>(),
    };
    for (const engine::TypeInfo* type : modules) {
        engine::Ref<IModule> module = static_cast<IModule*>(root.AddComponent(*type));
        if (module) RegisterClassFactory(*module);
    }
    return true;
}

}  // namespace QEND
