// A lift that a maker of maps places.
#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "engine/math/Vector.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

namespace engine {
class AudioSource;
}

namespace QEND {

class ActorObj;
struct MsgData_sOtherMoveStop;
struct MsgData_sOtherMoveTo;

// Whoever stands on its child "floor" for a moment rides along the curves, with all who stand there. One that leads
// there and back waits where it began, so that all who play together find it there at any time. One that doesn't come
// back leaves with the player himself: others find it in their own games. Its children "wall" and "edoor1" to "edoor3"
// are there during the ride.
class Elevator : public engine::Component {
public:
    static void Describe(engine::Type<Elevator>& type);

    float m_fTime = 5;
    float m_fRadius = 3;  // who stands farther from the middle is pulled in
    float m_fStartDelayTime = 1;
    bool m_bLoop = false;
    float m_fLoopStopTime = 2;  // at each end; 0: after one ride it waits there for the next player
    int32_t m_iUp = 1;          // -1: back along the curves
    engine::Ptr<engine::Curve> m_ElevatorXCurve, m_ElevatorYCurve, m_ElevatorZCurve;  // over 0 to 1
    engine::Ptr<engine::Template> m_efxPrefab;
    std::string m_SoundPath;

    void Open();
    void Close();

    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    engine::Transform* Child(const char* name) const { return GetTransform().FindChild(name); }
    void Show(const char* child, bool shown);
    static constexpr float step = 0.5f;  // as high as one that characters take
    // Nobody is taken along whose feet are farther than this below its floor.
    bool Carries(const ActorObj& actor, float below = step) const;
    bool LiesUnder(const engine::Vec3& place, float below) const;
    // Looks who stands on the floor; `below` counts for those who have not ridden so far. True when the player has just
    // got on.
    bool FindRiders(float below);
    static bool StandsAt(const ActorObj& actor, const engine::Vec3& place, float reach);
    static bool ComesTo(const ActorObj& actor, const engine::Vec3& place);
    void Wait();
    // A ride that was due so many seconds ago: friends whose games run at different paces see the same.
    void Begin(float since);
    void Ride();
    // The curves at this part of the ride.
    engine::Vec3 PlaceAt(float part) const;
    void MoveTo(float part);
    void TellArrival();
    // Whether and when a player rides his own game decides. It says so by a walk that ends where it begins, and the
    // others follow it.
    void TellRide();
    void OnOtherMoves(const MsgData_sOtherMoveTo& walk);
    void OnOtherStops(const MsgData_sOtherMoveStop& stop);
    // A rider who walks on the floor tells places from which it has moved away when the others hear of them. On their
    // screens he stays where he is, unless the floor lands at such a place. One who tells a place that the floor does
    // not pass has jumped off.
    void KeepOn(int64_t id, int32_t x, int32_t y);
    engine::Vec3 OtherEnd() const;

    engine::Ref<engine::SceneObject> m_efxObj;
    engine::Ref<engine::AudioSource> m_AudioSource;
    engine::Ref<engine::Transform> m_floor;
    float m_fCurrentTime = 0, m_fCurrentDelayTime = 0;
    int32_t m_leaves = 1;    // the direction that leads away from where it waits
    bool m_bReset = true;    // who stands there has come anew
    bool m_bActive = false;  // it rides, or rests at an end
    engine::Vec3 m_LastPos;  // on the curves
    std::vector<engine::Ref<ActorObj>> m_riders;
};

}  // namespace QEND
