/*
 * Keeps a companion hovering near its Master. Each frame it either moves towards him or counts
 * down to its next leisure clip, depending on m_follows; at intervals of UpdatePeriod it also
 * checks whether to set off or to jump to him. It sets off at a squared distance of 8 and stops at
 * 7.5, and this gap keeps it from switching back and forth at the border. Events with the master
 * as their object tell others when it appears and disappears.
 */
#include "motion/FollowPlayer.h"

#include <algorithm>

#include "actor/ActorObj.h"
#include "actor/ActorOutfit.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/Clock.h"
#include "core/EventNames.h"
#include "data/RaiseEvent.h"
#include "engine/math/Random.h"
#include "motion/SceneDataMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

void RaiseCompanionEvent(GameEvent event, const engine::Ref<ActorObj>& master) {
    auto parameter = EventParameter::Get();
    parameter->objParameter = engine::ToValue(master);
    RaiseEvent(event, parameter);
}

}  // namespace

void FollowPlayer::Describe(engine::Type<FollowPlayer>& type) {
    using Self = FollowPlayer;
    type.Base<engine::Component>()
        .Fields<&Self::MaxSquareDistance, &Self::MinSquareDistance, &Self::ViewSquareDistance, &Self::DelayTimeRange,
                &Self::UpdatePeriod, &Self::fTerrainHight>()
        .Field("bCanFollowed", &Self::hesitates)
        .Fields<&Self::speed>()
        .ScriptOnlyFields<&Self::Master>()
        .Fields<&Self::idle, &Self::leisure, &Self::run>()
        .StaticField<&Self::ActionSwitchTime>("ActionSwitchTime")
        .ScriptOnlyFields<&Self::interval>()
        .ScriptOnlyField("isFollowed", &Self::m_follows)
        .ScriptOnlyFields<&Self::bleisurePlaying, &Self::lastUpdateTime, &Self::mAnimator>()
        .Methods<&Self::PlayIdle, &Self::DelayFollow>();
}

// One value for all companions. The local struct gives it a shared slot of its own, and 0 makes
// OnFirstFrame read it from the configuration.
int32_t& FollowPlayer::ActionSwitchTime() {
    struct Leisure {
        int32_t seconds = 0;
    };
    return engine::Shared<Leisure>().seconds;
}

void FollowPlayer::OnFirstFrame() {
    if (ActionSwitchTime() == 0)
        ActionSwitchTime() = ConfigManager::Instance().Consts().GetValue<int32_t>("standbyCd", "val1");
    lastUpdateTime = GameTime();
    if (Master) {
        PlaceAtHoverHeight(Master->GetPosition());
        RaiseCompanionEvent(GE_MAGICKEY_INFO_CREATE, Master);
    }
    // Has to be fetched before the first clip, because Play does nothing without it.
    mAnimator = GetComponent<engine::ClipPlayer>();
    PlayIdle();
    // Starts out following, wherever the master is. If he is near already, Follow ends it in the
    // next frame.
    DelayFollow();
}

// Shows its name again, which was removed when it was hidden.
void FollowPlayer::OnEnabled() {
    if (Master) RaiseCompanionEvent(GE_MAGICKEY_INFO_CREATE, Master);
}

void FollowPlayer::OnDisabled() {
    // The name may belong to the master's next companion already.
    if (Master && (!Master->Outfit().MagicKey.model || Master->Outfit().MagicKey.model == &Owner()))
        RaiseCompanionEvent(GE_MAGICKEY_INFO_DESTORY, Master);
}

void FollowPlayer::PlaceAtHoverHeight(const Vec3& feetPosition) {
    // Where no ground is found, height 0 is taken, so with fTerrainHight at 1 the companion floats
    // at 1.
    const float ground = SceneDataMgr::Instance().FindGroundHeight(feetPosition).value_or(0);
    GetTransform().SetPosition({feetPosition.x, ground + fTerrainHight, feetPosition.z});
}

void FollowPlayer::Play(const std::string& clip) {
    if (mAnimator && !clip.empty()) mAnimator->Play(clip);
}

void FollowPlayer::PlayIdle() { Play(idle); }

void FollowPlayer::DelayFollow() {
    // It may be called directly while a delayed call is still waiting; that one would start the
    // run a second time.
    CancelScheduled<&FollowPlayer::DelayFollow>();
    m_follows = true;
    Play(run);
}

void FollowPlayer::OnFrame() {
    if (!Master) return;
    const auto seconds = FrameTime();
    if (m_follows)
        Follow(seconds);
    else
        UpdateIdle(seconds);
    const double now = GameTime();
    if (now - lastUpdateTime <= UpdatePeriod) return;
    lastUpdateTime = now;
    StartFollowingOrJump();
}

void FollowPlayer::UpdateIdle(float seconds) {
    // The countdown goes on while the leisure clip plays. With 10 seconds and a clip of 3, about 7
    // seconds of idling lie between two plays.
    interval -= seconds;
    if (interval <= 0) {
        interval = static_cast<float>(ActionSwitchTime());
        Play(leisure);
        // With no leisure clip set, nothing has started, so there is no end to wait for.
        bleisurePlaying = !leisure.empty();
    } else if (bleisurePlaying && mAnimator && !mAnimator->IsPlaying()) {
        bleisurePlaying = false;
        PlayIdle();
    }
}

void FollowPlayer::Follow(float seconds) {
    // Set back in each frame of following, so the first leisure clip comes a full interval after
    // it stops.
    interval = static_cast<float>(ActionSwitchTime());
    const Vec3 here = GetTransform().Position();
    Vec3 direction = Master->GetPosition() - here;
    if (engine::SquaredLength(direction) <= MinSquareDistance) {
        PlayIdle();
        m_follows = false;
    }
    direction = engine::Unit(direction);
    // Flattened only after the scaling to length 1, so a difference in height slows the run. A
    // master 3 ahead and 4 higher gives 0.6 forward, which at speed 6 is 3.6 a second.
    direction.y = 0;
    // On the ground where it is, or up with its master when a lift takes him.
    const float feet = std::max(here.y - fTerrainHight, Master->GetPosition().y);
    PlaceAtHoverHeight({here.x + direction.x * seconds * speed, feet, here.z + direction.z * seconds * speed});
    // Straight above or below the master no direction is left, and it keeps the one it faces.
    if (direction != Vec3()) GetTransform().SetForwardAxis(direction);
}

void FollowPlayer::StartFollowingOrJump() {
    const Vec3 place = Master->GetPosition();
    const float distance = engine::SquaredLength(place - GetTransform().Position());
    // Squared, so 100 means 10 away and 8 about 2.8. The jump is tested first, as the larger
    // distance would meet the second condition too.
    if (distance >= ViewSquareDistance) {
        PlaceAtHoverHeight(place);
    } else if (distance >= MaxSquareDistance && !m_follows) {
        if (!hesitates)
            m_follows = true;
        else if (!IsScheduled<&FollowPlayer::DelayFollow>())
            Schedule<&FollowPlayer::DelayFollow>(engine::Random::OfThread().Range(0.1f, DelayTimeRange));
    }
}

}  // namespace QEND
