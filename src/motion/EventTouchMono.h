// Taps in the world: on the ground to walk there, on somebody to pick, attack or talk to him, on a plant to gather it.
#pragma once

#include <optional>

#include "core/GameEvent.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class CollectionObj;
class EventParameter;

class EventTouchMono : public engine::Component {
public:
    static void Describe(engine::Type<EventTouchMono>& type);

    bool bMove = true;           // whether the player walks to somebody who is too far away to talk to
    bool bCollectFinish = true;  // nothing is being gathered
    bool cancelAuto = false;     // the player was told that a tap ends his way; the next one does

    // Carries out a tap on this object, at this place.
    void Tap(engine::SceneObject& object, const engine::Vec3& point);

    void OnCreated() override;
    void OnFrame() override;
    void OnLevelLoaded() override {
        AllowCollecting();
        m_goalAfterBlow.reset();
    }
    // Called when the bar of a gathering is full.
    void CollectFinished();
    void AllowCollecting();

private:
    // Returns the place on the screen that was tapped in this frame; none without a tap. A touch on the UI sets
    // `cancelAuto` back.
    std::optional<engine::Vec2> TakeTap();
    // Remembers what was tapped while the player walks there. When he arrives, the tap is carried out.
    void PostponeTap(engine::SceneObject& object);
    void UpdateTapWalk();
    void HandleGroundTap(const engine::Vec3& point);
    void HandleNpcTap(engine::SceneObject& object, const engine::Vec3& point);
    void HandleTargetTap(engine::SceneObject& object, const engine::Vec3& point);
    void HandleCollectionTap(engine::SceneObject& object);
    // Returns true if the object is too far away to talk. The player walks there then.
    bool WalkIfTooFar(engine::SceneObject& object, const engine::Vec3& point);
    void SendGather() const;
    void OnPlayerDeath(GameEvent ge, EventParameter* parameter);

    double m_lastTapTime = 0;  // the last tap that led to somebody
    int32_t mClickMask = 0;
    engine::Ref<ActorObj> targetObj;                  // who talks with the player
    engine::Ref<CollectionObj> m_gatheredObject;      // what he gathers
    engine::Ref<engine::SceneObject> m_tappedObject;  // whom or what he walks to
    engine::Vec3 m_tappedObjectPosition;              // where that was when he set out
    engine::Vec3 m_tapWalkEnd;                        // the end of the way there
    std::optional<engine::Vec3> m_goalAfterBlow;      // where he walks to when his blow has landed
};

}  // namespace QEND
