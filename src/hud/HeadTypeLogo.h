// The marks above the heads of NPCs to whom a finished quest leads. HeadTypeLogo belongs to the scene and has one
// ready for each NPC there; a HeadLogoItem is such a mark.
#pragma once

#include <unordered_map>

#include "core/GameEvent.h"
#include "engine/scene/Template.h"
#include "hud/WorldOverlay.h"

namespace QEND {

class ActorObj;
class EventParameter;

class HeadLogoItem : public WorldOverlay {
public:
    static void Describe(engine::Type<HeadLogoItem>& type);

    // Set by the template.
    engine::Ref<engine::SceneObject> wenhao, wenhao_gray;

    engine::Ref<ActorObj> obj;
    int32_t configId = 0;
    int64_t serverId = 0;
    engine::Ref<engine::Transform> pointNode;

    void Set(ActorObj* actor, int32_t npcId, int64_t _sId);
    void RefreshShowState();
    // Takes this component off the mark, which itself stays.
    void Remove();

    // Returns the place of the mark: the node "E_top" of the body, else the actor itself.
    static engine::Transform& FindMarkAnchor(const ActorObj& actor);

    void UpdatePosition() override;
};

class HeadTypeLogo : public engine::Component {
public:
    static void Describe(engine::Type<HeadTypeLogo>& type);

    // Set by the scene.
    engine::Ptr<engine::Template> logoPrefab;
    engine::Ref<engine::SceneObject> grid;  // the parent of all marks, in the world

    // Returns the object of this class that was made last; null if it is gone.
    static HeadTypeLogo* Instance();

    void CreatLogo();
    void OnTaskEventUpdate(GameEvent ge, EventParameter* parameter);
    // Called when somebody has come into the world; OnModelRemoveUpdate, when he has left it.
    void OnModelEventUpdate(ActorObj* actor);
    void OnModelRemoveUpdate(ActorObj* actor);

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void MakeMark(ActorObj& actor);

    std::unordered_map<int64_t, engine::Ref<HeadLogoItem>> serverByScripts;  // the marks, by server ids
};

}  // namespace QEND
