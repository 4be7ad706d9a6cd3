/*
 * Creates the game's modules as components of one object that outlives the scenes, and brings them
 * up in two rounds. In the first, each module is added and its LoadSrv is called; in the second,
 * InitializeSrv runs on the registered ones, in the same order. InitializeSrv can therefore count
 * on LoadSrv having been called for the whole list.
 */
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
    type.Fields<&IModuleServer::mLogicModules>()
        .Methods<&IModuleServer::RegisterClassFactory, &IModuleServer::InitializeAllModules>();
}

void ModuleServer::Describe(engine::Type<ModuleServer>& type) {
    using Self = ModuleServer;
    type.Base<IModuleServer>()
        .StaticProperties<&Self::MS>()
        .Methods<&Self::Initialize>()
        .Fields<&Self::isDoClassConstructorRegister, &Self::GSkillCastMgr, &Self::GDropMgr, &Self::GFlyTextMgr,
                &Self::GFlyAttrMgr, &Self::GDropTextMgr, &Self::GFixedFlyMgr, &Self::GGmMgr>();
}

void IModuleServer::RegisterClassFactory(IModule& module) {
    // A module whose LoadSrv returns false stays on the root object, but is left out of the list
    // and so never gets InitializeSrv from here.
    if (module.LoadSrv(*this)) mLogicModules.push_back(&module);
}

void IModuleServer::InitializeAllModules() {
    // If a module fails, the game goes on with the others.
    for (const auto& module : mLogicModules)
        engine::RunAndLogFailure(module->GetType().Name(), [&] { module->InitializeSrv(); });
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
    // Set before the modules are created, so that a module calling Initialize while it starts
    // returns at once instead of building a second root.
    isDoClassConstructorRegister = true;
    DoClassConstructorRegister(*root);
    InitializeAllModules();
}

bool ModuleServer::DoClassConstructorRegister(engine::SceneObject& root) {
    // The order matters: a later module may rely on an earlier one.
    const engine::TypeInfo* modules[] = {
        &engine::TypeOf<SkillCastMgr>(),   &engine::TypeOf<DropMgr>(),   &engine::TypeOf<FlyTextManager>(),
        &engine::TypeOf<FlyAttrManager>(), &engine::TypeOf<DropUIMgr>(), &engine::TypeOf<FixedFlyManager>(),
        &engine::TypeOf<GmMgr>(),
    };
    for (const engine::TypeInfo* type : modules) {
        // The cast isn't checked at run time: a type in the list above has to derive from IModule.
        engine::Ref<IModule> module = static_cast<IModule*>(root.AddComponent(*type));
        if (module) RegisterClassFactory(*module);
    }
    return true;
}

}  // namespace QEND
