#include "fx/CameraMgr.h"

#include <cmath>

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "fx/CameraFollow.h"
#include "scene/GameLogicMgr.h"

namespace QEND {

void CameraMgr::Describe(engine::Type<CameraMgr>& type) {
    type.Base<engine::Component>()
        .Property("MainCamera", &CameraMgr::MainCamera)
        .Method("moveToPlayer", &CameraMgr::moveToPlayer)
        .Method("_moveToPlayer", &CameraMgr::_moveToPlayer);
}

engine::Ref<engine::Camera> CameraMgr::MainCamera() {
    if (!mainCamera) mainCamera = engine::Camera::Main();
    return mainCamera;
}

engine::Vec3 CameraMgr::GroundDirection(engine::Vec2 push) {
    auto camera = MainCamera();
    if (!camera) return {};
    engine::Vec3 ahead = camera->GetTransform().ForwardAxis();
    ahead.y = 0;
    ahead = Unit(ahead);
    return Unit(ahead * push.y + Cross({0, 1, 0}, ahead) * push.x);
}

engine::Ref<CameraFollow> CameraMgr::Follow() {
    auto camera = MainCamera();
    return camera ? camera->GetComponent<CameraFollow>() : nullptr;
}

void CameraMgr::moveToPlayer() { StartTask("_moveToPlayer"); }

// The camera may go at each wait; the game goes on in any case.
engine::Task CameraMgr::_moveToPlayer() {
    constexpr float duration = 0.5f;
    CoreEntry::gGameMgr()->pauseGame();
    engine::Ref<CameraFollow> follow = Follow();
    if (follow) {
        auto player = CoreEntry::gActorMgr()->MainPlayer;
        if (player) follow->m_target = &player->GetTransform();
        co_await engine::Seconds(0.1);
    }
    if (follow) {
        float height = follow->m_height, distance = follow->m_distance;
        // From -180 up to 180: the way there is taken in numbers, not along the shorter arc.
        float angle = follow->m_rotationAngle - 360 * std::floor((follow->m_rotationAngle + 180) / 360);
        auto place = [&](float share) {
            follow->m_height = engine::Lerp(height, CameraFollow::CurHeight(), share);
            follow->m_distance = engine::Lerp(distance, follow->m_initDistance, share);
            follow->m_rotationAngle = engine::Lerp(angle, CameraFollow::CurRotationAngle(), share);
        };
        for (float elapsed = 0; follow && elapsed < duration;) {
            place(elapsed / duration);
            elapsed += static_cast<float>(engine::Runtime::Current().Time().step);
            co_await engine::NextFrame();
        }
        if (follow) place(1);
        co_await engine::Seconds(0.1);
    }
    CoreEntry::gGameMgr()->resumeGame();
    CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_Camera_end);
}

}  // namespace QEND
