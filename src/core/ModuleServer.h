// The registry of the in-map modules. Each is reached by its own slot: ModuleServer::MS().GSkillCastMgr.
#pragma once

#include "core/IModuleServer.h"

namespace QEND {

class DropMgr;
class DropUIMgr;
class FixedFlyManager;
class FlyAttrManager;
class FlyTextManager;
class GmMgr;
class SkillCastMgr;

class ModuleServer : public IModuleServer {
public:
    static void Describe(engine::Type<ModuleServer>& type);

    // Returns the game's registry. Its slots are empty until Initialize.
    static ModuleServer& MS();

    // Creates the modules. Only the first call in a game does something.
    void Initialize();
    bool DoClassConstructorRegister(engine::SceneObject& root);

    bool isDoClassConstructorRegister = false;
    engine::Ref<SkillCastMgr> GSkillCastMgr;
    engine::Ref<DropMgr> GDropMgr;
    engine::Ref<FlyTextManager> GFlyTextMgr;
    engine::Ref<FlyAttrManager> GFlyAttrMgr;
    engine::Ref<DropUIMgr> GDropTextMgr;
    engine::Ref<FixedFlyManager> GFixedFlyMgr;
    engine::Ref<GmMgr> GGmMgr;
};

}  // namespace QEND
