// The small companion that floats beside a character: it runs after him when he walks away, and plays a little while he
// stands.
#pragma once

#include "engine/animation/ClipPlayer.h"

namespace QEND {

class ActorObj;

class FollowPlayer : public engine::Component {
public:
    static void Describe(engine::Type<FollowPlayer>& type);

    // Distances are squared.
    float MaxSquareDistance = 8;     // from here on it follows
    float MinSquareDistance = 7.5f;  // up to here
    float ViewSquareDistance = 100;  // from here on it is there at once
    float DelayTimeRange = 0.5f;     // it notices within so many seconds, at the latest
    float UpdatePeriod = 0.1f;       // seconds between two checks of the distance
    float fTerrainHight = 1;         // above the ground
    bool hesitates = true;           // false: it notices at once
    float speed = 6;
    engine::Ref<ActorObj> Master;
    std::string idle = "stand", leisure = "idle", run = "run";

    void PlayIdle();
    void DelayFollow();

    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    // Puts the companion above the ground on which somebody with his feet at this place stands.
    void PlaceAtHoverHeight(const engine::Vec3& feetPosition);
    void Play(const std::string& clip);
    void UpdateIdle(float seconds);
    void Follow(float seconds);
    void StartFollowingOrJump();

    engine::Ref<engine::ClipPlayer> mAnimator;
    double lastUpdateTime = 0;
    bool m_follows = false;
    static int32_t& ActionSwitchTime();  // seconds between two plays; 0 = it does nothing else
    float interval = 0;                  // until the next one
    bool bleisurePlaying = false;
};

}  // namespace QEND
