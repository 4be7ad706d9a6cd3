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

// Carries everybody on its child "floor" along the curves, once a player has stood there for a moment. With `m_bLoop`
// it comes back and waits where it began, so that all who play together find it there at any time. Without it, the lift
// goes once, and each client moves its own when the main player rides. The children "wall" and "edoor1" to "edoor3" are
// shown during the ride.
class Elevator : public engine::Component {
public:
    static void Describe(engine::Type<Elevator>& type);

    float m_fTime = 5;
    float m_fRadius = 3;  // riders who stand farther from the middle are pulled in when the ride begins
    float m_fStartDelayTime = 1;
    bool m_bLoop = false;
    // Seconds that it stops at each end; 0: after one ride it waits there for the next player.
    float m_fLoopStopTime = 2;
    int32_t m_iUp = 1;  // 1: along the curves; -1: back
    // The floor's offset, over 0 to 1 of the ride.
    engine::Ptr<engine::Curve> m_ElevatorXCurve, m_ElevatorYCurve, m_ElevatorZCurve;
    engine::Ptr<engine::Template> m_efxPrefab;
    std::string m_SoundPath;

    void Open();
    void Close();

    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    engine::Transform* FindPart(const char* name) const { return GetTransform().FindChild(name); }
    void SetPartShown(const char* child, bool shown);
    static constexpr float stepHeight = 0.5f;  // the height of a step that characters can climb
    // Returns whether the floor is under the character, at most `maxFloorAboveFeet` above his feet.
    bool Carries(const ActorObj& actor, float maxFloorAboveFeet = stepHeight) const;
    bool IsFloorUnder(const engine::Vec3& place, float maxFloorAboveFeet) const;
    // Finds out who stands on the floor. `maxFloorAboveFeet` is for those who have not ridden so far. Returns true if
    // the main player has just got on.
    bool UpdateRidersAndCheckPlayerBoarded(float maxFloorAboveFeet);
    static bool IsNearAtSameHeight(const ActorObj& actor, const engine::Vec3& place, float maxDistance);
    static bool IsWalkingTowards(const ActorObj& actor, const engine::Vec3& place);
    void UpdateWaitForRiders();
    // Begins a ride that was due `lateSeconds` ago, so that clients with different frame rates show it alike.
    void StartLift(float lateSeconds);
    void UpdateActiveLift();
    void UpdateRide();
    // Returns the values of the three curves at this part of the ride, from 0 to 1.
    engine::Vec3 CurveValuesAt(float rideProgress) const;
    void MoveFloorAndRiders(float rideProgress);
    void SendPositionIfRiding();
    // Tells the other players that the main player rides: his client decides whether and when. It sends a walk that
    // ends where it begins, and their clients follow.
    void SendLiftRide();
    void OnOtherPlayerMoves(const MsgData_sOtherMoveTo& move);
    // Called when another player's client tells that he rides. Puts him on the floor, and starts the lift here, too, if
    // it waits.
    void HandleOtherPlayerRide(int64_t serverID, int32_t serverX, int32_t serverY);
    void OnOtherPlayerStops(const MsgData_sOtherMoveStop& stop);
    // Keeps another rider on the floor when he walks there: the place in his message is one that the floor has left
    // since. If the floor ends its ride at that place, he may go there; if the floor doesn't pass it about now, he has
    // jumped off.
    void StopRiderIfOnFloor(int64_t serverID, int32_t serverX, int32_t serverY);
    engine::Vec3 OtherEndPosition() const;

    engine::Ref<engine::SceneObject> m_efxObj;
    engine::Ref<engine::AudioSource> m_AudioSource;
    engine::Ref<engine::Transform> m_floor;
    float m_fCurrentTime = 0, m_fCurrentDelayTime = 0;
    int32_t m_firstDirection = 1;  // the m_iUp of a ride that leaves the place where the lift waits
    bool m_bReset = true;    // it may leave; after a ride only once all have got off, unless m_fLoopStopTime is above 0
    bool m_bActive = false;  // it moves, or stops at an end
    engine::Vec3 m_LastPos;  // the floor's present offset on the curves
    std::vector<engine::Ref<ActorObj>> m_riders;
};

}  // namespace QEND
