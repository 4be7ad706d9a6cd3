/*
 * Runs a state machine, kept in `sta`, that holds the camera on the far side of the player as seen
 * from the boss. OnLateFrame first finds both of them and then lets UpdateMainCameraTransform take
 * one step of the current state. Most states move the camera through springs, whose places and
 * velocities live in the fields from one frame to the next. Events change the state and the
 * distances from outside, and StartWideView saves the offsets that the BossToSky state needs.
 */
#include "fx/CameraLookAtBoss.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/math/Number.h"
#include "fx/CameraBossProcedure.h"
#include "fx/CameraMgr.h"
#include "fx/ShowFps.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr GameEvent bossEvents[] = {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE, GE_MONSTER_DEATH,
                                    GE_BOSS_RISE_TO_SKY_START, GE_BOSS_RISE_TO_SKY_END};
constexpr float instantMoveTime = 0.01f;  // seconds
constexpr float maxBehindAngle = 30;      // degrees between camera and player, seen from the boss

// One step of a spring that never swings past its end.
float StepSpring(float from, float to, float& velocity, float springSeconds) {
    auto step = FrameTime();
    if (step <= 0) return from;
    constexpr float minTime = 0.0001f;  // 0 is "at once"
    float stiffness = 2 / std::max(springSeconds, minTime), x = stiffness * step;
    // Approximates e to the power of -x, the decay of a critically damped spring, and stays stable
    // in long frames. For x = 1 it gives 1 / 2.715, about 0.368.
    float damping = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float distance = from - to, change = (velocity + stiffness * distance) * step;
    velocity = (velocity - stiffness * change) * damping;
    float value = to + (distance + change) * damping;
    // True as long as the end hasn't been passed. On the way from 0 to 10, a value of 10.2 fails
    // the test, so the result is 10 and the spring comes to rest.
    if ((to > from) != (value > to)) return value;
    velocity = 0;
    return to;
}

// GroundOffset returns the offset between two places without its height; Heading, its direction from 0 to 360 degrees.
Vec3 GroundOffset(const Vec3& from, const Vec3& to) { return {to.x - from.x, 0, to.z - from.z}; }
// 0 points along z and 90 along x, so the offset (-1, 0, 0) gives -90 and, after the correction,
// 270.
float Heading(const Vec3& offset) {
    float angle = engine::ToDegrees(std::atan2(offset.x, offset.z));
    return angle < 0 ? angle + 360 : angle;
}

}  // namespace

void CameraLookAtBoss::Describe(engine::Type<CameraLookAtBoss>& type) {
    using Self = CameraLookAtBoss;
    type.Base<CameraBase>()
        .Fields<&Self::m_height, &Self::distwithplayer, &Self::distwithcamera, &Self::minDist,
                &Self::distanceSnapTime>()
        .ScriptOnlyFields<&Self::sta, &Self::m_playertransform, &Self::m_monstertransform, &Self::m_bActive,
                          &Self::currentX, &Self::currentY, &Self::currentZ, &Self::xVelocity, &Self::yVelocity,
                          &Self::zVelocity, &Self::cmaera2player, &Self::player2monster, &Self::m_monsterOldPositon>()
        .Methods<&Self::MonsterDeathProcedure, &Self::NotFoundMonsterProcedure, &Self::EventFunction>();
}

void CameraLookAtBoss::OnCreated() {
    for (GameEvent ge : bossEvents) CoreEntry::gEventMgr()->AddListener(ge, {this, &CameraLookAtBoss::EventFunction});
}

void CameraLookAtBoss::OnFirstFrame() {
    Vec3 place = GetTransform().Position();
    // The springs start from where the camera stands, so that the first step doesn't jump.
    currentX = place.x, currentY = place.y, currentZ = place.z;
    Owner().GetOrAddComponent<ShowFps>();
}

void CameraLookAtBoss::EventFunction(GameEvent ge, EventParameter*) {
    if (ge == GE_MONSTER_DEATH) {
        MonsterDeathProcedure();
    } else if (ge == GE_BOSS_RISE_TO_SKY_START) {
        NotFoundMonsterProcedure();
        sta = ST::BossToSky;
    } else if (ge == GE_BOSS_RISE_TO_SKY_END) {
        // Replaces the values of StartWideView: the camera comes back from 20 units to 9, with a
        // spring of 0.3 seconds instead of 1.
        distanceSnapTime = 0.3f;
        distwithplayer = 9;
        sta = ST::BossToSkyEnd;
    } else {
        m_bActive = ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE;
    }
}

void CameraLookAtBoss::StartWideView(const Vec3& bossPosition) {
    distanceSnapTime = 1;
    distwithplayer = 20;
    // The boss may leap before OnLateFrame has found the player.
    if (!m_playertransform) m_playertransform = CameraMgr::FindPlayerTransform();
    if (!m_playertransform) return;
    Vec3 player = m_playertransform->Position();
    // Both offsets are taken at this moment. BossToSky adds the first to the player's place and
    // subtracts the second from it, so the picture stays arranged as it was while the player
    // walks.
    cmaera2player = GetTransform().Position() - player;
    player2monster = player - bossPosition;
}

void CameraLookAtBoss::MonsterDeathProcedure() { StartWideView(m_monsterOldPositon); }

void CameraLookAtBoss::NotFoundMonsterProcedure() {
    if (!m_monstertransform) CameraBossProcedure::UpdateBoss(m_monstertransform);
    // If no boss can be found, the place remembered from before is used.
    if (m_monstertransform) m_monsterOldPositon = m_monstertransform->Position();
    StartWideView(m_monsterOldPositon);
}

void CameraLookAtBoss::OnLateFrame() {
    engine::Transform* player = CameraMgr::FindPlayerTransform();
    // A player who is new or has changed is only stored in this frame; the camera moves from the
    // next one on.
    if (!player || m_playertransform != player) {
        // UpdateBoss stands first in the condition below, so the boss is kept up to date even
        // while a shake or another component has the camera.
        m_playertransform = player;
    } else if (CameraBossProcedure::UpdateBoss(m_monstertransform) && !m_bActive && !m_cameraShake) {
        UpdateMainCameraTransform();
    }
}

// The goal's height doesn't reach the camera, which stands at m_height in any case.
void CameraLookAtBoss::StepAtFixedHeight(const Vec3& goal, float springSeconds, bool stepsCurrentY) {
    currentX = StepSpring(currentX, goal.x, xVelocity, springSeconds);
    if (stepsCurrentY) currentY = StepSpring(currentY, goal.y, yVelocity, springSeconds);
    currentZ = StepSpring(currentZ, goal.z, zVelocity, springSeconds);
    GetTransform().SetPosition({currentX, m_height, currentZ});
}

// The height looked at is fixed, so a boss that leaps doesn't tilt the view.
void CameraLookAtBoss::LookAtFixedHeight(const Vec3& place) {
    constexpr float lookHeight = 7.5f;
    GetTransform().LookAt({place.x, lookHeight, place.z});
}

void CameraLookAtBoss::StartFollowOrCircle(float degreesFromBehind) {
    if (std::abs(degreesFromBehind) < maxBehindAngle) {
        sta = ST::SmoothDamp;
        return;
    }
    // Circling begins from rest; speed left from another state would push the camera off the
    // circle.
    xVelocity = yVelocity = zVelocity = 0;
    sta = ST::Circle;
}

engine::Transform& CameraLookAtBoss::UpdateMainCameraTransform() {
    engine::Transform& transform = GetTransform();
    if (!m_playertransform || !m_monstertransform) return transform;
    Vec3 player = m_playertransform->Position(), boss = m_monstertransform->Position(), camera = transform.Position();
    // Distances and angles are measured on the ground and before this frame's step, so the state
    // is chosen by where everything stood at its start.
    Vec3 toPlayer = GroundOffset(boss, player), toCamera = GroundOffset(boss, camera);
    constexpr float slack = 0.01f;  // a spring comes near its end, not to it
    // Without the slack, a camera pushed out to distwithcamera could stop just short of it and
    // never leave CameraBossCorrect.
    bool isPlayerNear = Length(toPlayer) < minDist, isCameraTooNear = Length(toCamera) < distwithcamera - slack;
    // With the player at 350 degrees and the camera at 10, the difference of 340 becomes -20.
    float turnDegrees = std::remainder(Heading(toPlayer) - Heading(toCamera), 360.0f);  // the shorter way round
    switch (sta) {
        case ST::SmoothDamp:
            // The goal lies on the line from the boss through the player, distwithplayer beyond
            // him. With the boss at z = 0, the player at 5 and a distance of 9 it is z = 14.
            StepAtFixedHeight(player + Unit(toPlayer) * distwithplayer, distanceSnapTime);
            LookAtFixedHeight(boss);
            if (isPlayerNear) sta = ST::EnterMinDist;
            break;
        // While the player is close to the boss, the camera rests, because small steps of his
        // would swing the line between them widely. It moves only if it is too near itself.
        case ST::EnterMinDist:
            if (!isPlayerNear)
                StartFollowOrCircle(turnDegrees);
            else if (isCameraTooNear)
                sta = ST::CameraBossCorrect;
            break;
        case ST::Circle: {
            // Two degrees for each sixtieth of a second. The spring's time grows with the frame, too, so that a long
            // frame turns the camera as far as several short ones.
            const float frames = 60 * FrameTime(), step = (turnDegrees < 0 ? -2 : 2) * frames;
            StepAtFixedHeight(boss + engine::FromAngleAxis(step, engine::axis::Up) * (camera - boss),
                              instantMoveTime * frames, false);
            LookAtFixedHeight(boss);
            if (std::abs(turnDegrees) < maxBehindAngle) sta = ST::SmoothDamp;
            break;
        }
        case ST::ResetSmoothDamp:
            sta = ST::SmoothDamp;
            break;
        case ST::CameraBossCorrect:
            // Pushes the camera straight away from the boss, without changing the side from which
            // it looks.
            StepAtFixedHeight(boss + Unit(toCamera) * distwithcamera, instantMoveTime);
            LookAtFixedHeight(boss);
            if (isCameraTooNear) break;
            if (isPlayerNear)
                sta = ST::EnterMinDist;
            else
                StartFollowOrCircle(turnDegrees);
            break;
        // Looks at the boss's old place, shifted along with the player: if he was at x = 0 and the
        // boss at 8, and he is now at 3, it looks at 11. Only an event or an outside change of
        // `sta` ends this state.
        case ST::BossToSky:
            StepAtFixedHeight(player + cmaera2player, distanceSnapTime);
            LookAtFixedHeight(player - player2monster);
            break;
        // Chooses the next state without moving the camera in this frame.
        case ST::BossToSkyEnd:
            sta = isCameraTooNear ? ST::CameraBossCorrect : ST::Circle;
            break;
    }
    return transform;
}

}  // namespace QEND
