// Keeps the main camera behind somebody, normally the player: always from the same side, at one distance, from a height
// that grows with it. Things on the layer "tree" fade while they stand in the way, and panels that cover the world
// switch the camera off.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "core/EventMgr.h"
#include "engine/math/Curve.h"
#include "engine/render/Renderer.h"
#include "engine/tween/Tween.h"
#include "fx/CameraBase.h"

namespace QEND {

class CameraFollow : public CameraBase {
public:
    static void Describe(engine::Type<CameraFollow>& type);

    // Where the camera stands; angles are in degrees.
    float m_initDistance = 5;  // at the start, and the farthest for UpdateInputCameraDistance
    float m_distance = 5;
    float m_minDistance = 5;
    float m_height = 10;     // above the target, times the distance,
    float HEIGHTSLOPE = 11;  // divided by this
    float m_rotationAngle = 50;
    float m_rotationAngleX = 0;
    bool m_horizontal = false;  // from twice the height, with a look at a point above the target

    engine::Ref<engine::Transform> m_target;
    engine::Vec3 mLastCameraPosition;                   // the point that was last in the middle of the picture
    engine::Ptr<engine::Material> TransparentMaterial;  // for CheckModelTran

    void SetHeight(float height) { m_height = height; }
    void SetDistance(float distance) { m_distance = distance; }
    void SetRotationY(float angle) { m_rotationAngle = angle; }
    // The height and the angle with which the last follow camera has started. Rides back to the player end with them.
    static float CurHeight();
    static float CurRotationAngle();

    // Stands behind the new target from the next frame on, or at the end of the time that a `moveToTarget` still has.
    void jumpToTarget(engine::Transform* target);
    // Gets there in so many seconds.
    void moveToTarget(engine::Transform* target, float duration);
    // Gives the seconds that it takes.
    float moveToTargetBySpeed(engine::Transform* target, float speed);
    static engine::Ptr<engine::Curve> CreateMoveCuve(float duration);
    static engine::Ptr<engine::Curve> CreateMoveCuveSlow(float duration);
    bool IgnoreTimeScale() const { return m_ignoreTimeScale; }
    void SetIgnoreTimeScale(bool ignore) { m_ignoreTimeScale = ignore; }

    // A little above the target's feet; without a target the last one.
    engine::Vec3 getTargetPosition() const;
    float getDistance(const engine::Transform& place) const;
    // Leaves the camera where it is while somebody else places it.
    engine::Transform& UpdateMainCameraTransform() override;
    // Puts the camera where it belongs while it follows this point. CameraEvent begins there, too, and moves it on.
    void StandBehind(const engine::Vec3& focus);
    bool StandsAside() const { return m_bActive; }

    // Fades what is in the way, and brings it back when nothing is any more.
    void CheckObstacle();
    static void ChangeMaterial(engine::Renderer* renderer);
    // Whether something has faded like this: what is behind it can be seen.
    static bool IsFaded(const engine::SceneObject& object);
    static void SetMaterialsAlpha(engine::Renderer* renderer, float alpha);
    static void ResetMaterial(engine::Renderer* renderer, const std::string& shaderName);
    // The same for the one thing right before the camera, by another material. Only for scripts.
    void CheckModelTran();

    // Nearer and farther by two fingers on the right half of the screen. Only for scripts, once a frame.
    void UpdateInputCameraDistance();
    float QueryInputChangeScale();
    static bool IsPointInAvailableArea(engine::Vec2 point);

    void OnUIChange(GameEvent ge, EventParameter* parameter);
    // For changes that raise no event: the world is drawn unless a panel covers it.
    void PanelsChanged();
    void ShowWorld(bool shows);
    void EventFunction(GameEvent ge, EventParameter* parameter);
    // For testers: down and up again.
    void testUpDown() { StartTask(UpAndDown()); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    engine::Vec3 LookPoint(const engine::Vec3& focus) const;
    void ShowObstacles();
    static engine::Ptr<engine::Tween> FadeTo(engine::Renderer& renderer, float alpha);
    void FollowPanels();
    engine::Task UpAndDown();
    void ForgetLiftedFingers();

    bool m_bActive = false;  // somebody else places the camera
    bool m_panelsChanged = false;
    engine::Ref<engine::SceneObject> m_audioListerObj;

    // The way to a new target: from where the last one was, along the curve.
    engine::Ptr<engine::Curve> mMoveCuve;
    float m_cuveCountTime = 0, m_cuveCurTime = 0;
    engine::Vec3 m_beginMovePos;
    bool m_ignoreTimeScale = false;

    float m_CheckObstacleCount = 0;
    std::unordered_set<engine::Ref<engine::Renderer>> _ObstacleCollider;  // in the way now
    // The former shaders of these, and of those that are still fading in again.
    std::unordered_map<engine::Ref<engine::Renderer>, std::string> rendererDict;

    engine::Ref<engine::SceneObject> m_GameObj;
    engine::Ptr<engine::Material> ResaveMaterial;

    std::unordered_map<int32_t, engine::Vec2> m_lastFingerInfoDict;
};

}  // namespace QEND
