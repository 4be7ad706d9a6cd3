/*
 * Finds the main camera and the player for other code, and stops the fight while a boss makes his
 * entrance. An entrance has two halves: moveToTarget or FastMoveToTarget leaves a pause of the
 * fight in m_pause, and moveToPlayer later swaps it for its own, brings the camera back and raises
 * GE_TASK_Camera_end. The tasks run over many frames and may overlap, so they test their
 * references again after waits.
 */
#include "fx/CameraMgr.h"

#include <cmath>
#include <utility>

#include "actor/ActorMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "fx/CameraFollow.h"
#include "motion/FreeStates.h"
#include "scene/GameLogicMgr.h"

namespace QEND {

void CameraMgr::Describe(engine::Type<CameraMgr>& type) {
    using Self = CameraMgr;
    type.Base<engine::Component>()
        .Properties<&Self::MainCamera>()
        .ScriptOnlyFields<&Self::mainCamera, &Self::m_bossObj, &Self::cameraSpeed, &Self::lastDistance,
                          &Self::lastHeight>()
        .Methods<&Self::moveToTarget, &Self::_moveToTarget, &Self::FastMoveToTarget, &Self::_FastMoveToTarget,
                 &Self::_bossEnter, &Self::moveToPlayer, &Self::_moveToPlayer>();
}

engine::Ref<engine::Camera> CameraMgr::MainCamera() {
    if (!mainCamera) mainCamera = engine::Camera::Main();
    return mainCamera;
}

// The view direction is laid flat and made 1 long first; otherwise, with a camera that looks down
// by 60 degrees, up would count half as much as sideways. With a camera that looks along z, the
// cross product turns (1, 0) into (1, 0, 0). The last Unit makes a slight push as long as a full
// one.
engine::Vec3 CameraMgr::ScreenToGroundDirection(engine::Vec2 screenDirection) {
    auto camera = MainCamera();
    if (!camera) return {};
    engine::Vec3 forward = camera->GetTransform().ForwardAxis();
    forward.y = 0;
    forward = Unit(forward);
    return Unit(forward * screenDirection.y + Cross({0, 1, 0}, forward) * screenDirection.x);
}

engine::Ref<CameraFollow> CameraMgr::FindFollowCamera() {
    auto camera = MainCamera();
    return camera ? camera->GetComponent<CameraFollow>() : nullptr;
}

engine::Transform* CameraMgr::FindPlayerTransform() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return player ? &player->GetTransform() : nullptr;
}

// --- The entrance of a boss

void CameraMgr::moveToTarget(int32_t resID) { StartTask(_moveToTarget(resID)); }
void CameraMgr::FastMoveToTarget(int32_t resID) { StartTask(_FastMoveToTarget(resID)); }
void CameraMgr::moveToPlayer() { StartTask<&CameraMgr::_moveToPlayer>(); }

engine::Task CameraMgr::_moveToTarget(int32_t resID) {
    while (!CoreEntry::bLoadSceneComplete()) {
        log::Info("_moveToTarget 等待场景加载完才播boss 动画 ");
        co_await engine::Seconds(0.1);
    }
    engine::Ref<ActorObj> boss = CoreEntry::gActorMgr()->GetActorByConfigID(resID);
    if (!boss) {
        log::Error("找不到怪物ID：" + std::to_string(resID));
        CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_Camera_end);
        co_return;
    }
    engine::RunAndLogFailure("the pose in which a boss comes", [&] {
        if (auto* state = boss->GetComponent<EnterState>()) state->EndEnterStateFromCamera(boss.Get());
    });
    // The boss is tested once more, as he may be gone after his pose has ended. The fight is
    // paused all the same then, and the camera speed stays as it was.
    engine::Ref<engine::SceneObject> body = boss ? &boss->Owner() : nullptr;
    if (FindFollowCamera()) m_bossObj = body;
    engine::Task waiting = PauseFightForBoss(body);
    co_await waiting;
}

engine::Task CameraMgr::_FastMoveToTarget(int32_t cfgID) {
    engine::Ref<ActorObj> boss = CoreEntry::gActorMgr()->GetActorByConfigID(cfgID);
    if (!boss) {
        log::Error("找不到怪物ID：" + std::to_string(cfgID));
        co_return;
    }
    engine::Task waiting = PauseFightForBoss(&boss->Owner());
    co_await waiting;
}

// The boss and the camera may be gone after each wait.
engine::Task CameraMgr::PauseFightForBoss(engine::Ref<engine::SceneObject> boss) {
    engine::Ref<CameraFollow> follow = FindFollowCamera();
    if (!follow) {
        CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_Camera_end);
        co_return;
    }
    lastDistance = follow->m_distance;
    lastHeight = follow->m_height;
    // Taken before the mark replaces m_pause, so the fight doesn't go on for a moment if the pause
    // of an earlier boss is still held there.
    auto pause = CoreEntry::gGameMgr()->PauseFightWhileHeld();
    m_pause = std::make_shared<char>();  // _moveToPlayer clears it, which may be before the boss has been looked at
    const std::weak_ptr<void> pauseMark = m_pause;
    co_await engine::Seconds(0.6);
    if (boss && follow) {
        float distance = follow->getDistance(boss->GetTransform());
        // A boss 5 away gives 4, and one 15 away gives 6. From 20 on the old value stays: a boss
        // 25 away who comes after the one at 5 still gets 4.
        cameraSpeed = distance < 10 ? 4 : distance < 20 ? 6 : cameraSpeed;
        log::Info("镜头速度调整为:" + std::to_string(cameraSpeed));
    }
    co_await engine::Seconds(1.9);
    // The mark has expired if moveToPlayer ran during the waits or another boss replaced it. The
    // pause then ends with this task, instead of staying in m_pause after the camera has gone
    // back.
    if (!pauseMark.expired()) m_pause = std::move(pause);
    CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_Camera_Focus);
}

engine::Task CameraMgr::_moveToPlayer() {
    constexpr float duration = 0.5f;
    // Taken before m_pause is dropped, so that there is no gap between the two pauses.
    auto pause = CoreEntry::gGameMgr()->PauseFightWhileHeld();
    m_pause = nullptr;
    engine::Ref<CameraFollow> follow = FindFollowCamera();
    if (follow) {
        if (auto* player = FindPlayerTransform()) follow->m_target = player;
        co_await engine::Seconds(0.1);
    }
    // The camera may be gone after each wait.
    if (follow) {
        // The start values are read once, but the goals anew in each step, so a goal that changes
        // on the way is still reached. An angle of 350 becomes 350 - 360 * floor(530 / 360) = -10;
        // towards a goal of 45 the camera then turns by 55 degrees, not by 305.
        float height = follow->m_height, distance = follow->m_distance;
        // From -180 up to 180 degrees: the angle is changed as a number, not along the shorter arc.
        float angle = follow->m_rotationAngle - 360 * std::floor((follow->m_rotationAngle + 180) / 360);
        auto setView = [&](float share) {
            follow->m_height = engine::Lerp(height, CameraFollow::CurHeight(), share);
            follow->m_distance = engine::Lerp(distance, follow->m_initDistance, share);
            follow->m_rotationAngle = engine::Lerp(angle, CameraFollow::CurRotationAngle(), share);
        };
        // setView uses the camera without a test, so the loop tests it after each frame. With
        // frames of 0.2 seconds the shares are 0, 0.4 and 0.8; the call after the loop adds the 1.
        for (float elapsed = 0; follow && elapsed < duration;) {
            setView(elapsed / duration);
            elapsed += FrameTime();
            co_await engine::NextFrame();
        }
        if (follow) setView(1);
        co_await engine::Seconds(0.1);
    }
    // Released before the event, so that its listeners no longer find this pause in force.
    pause = nullptr;
    CoreEntry::Switches().gameStart = true;  // also when a script has stopped it
    CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_Camera_end);
    m_bossObj = nullptr;
}

engine::Task CameraMgr::_bossEnter(int32_t) {
    while (!CoreEntry::bLoadSceneComplete()) {
        log::Info("等待场景加载完才播boss 动画 ");
        co_await engine::Seconds(0.1);
    }
    co_await engine::Seconds(0.1);
    // Held by this task and not in m_pause, so moveToPlayer can't cut it short.
    const auto pause = CoreEntry::gGameMgr()->PauseFightWhileHeld();
    co_await engine::Seconds(3.7);
    CoreEntry::Switches().gameStart = true;
}

}  // namespace QEND
