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

    float m_initDistance = 5;  // the distance at first, and the greatest one for UpdateInputCameraDistance
    float m_distance = 5;
    float m_minDistance = 5;
    float m_height = 10;         // its height above the target at the distance HEIGHTSLOPE; at others in proportion
    float HEIGHTSLOPE = 11;      // the distance at which it stands m_height above the target
    float m_rotationAngle = 50;  // degrees
    float m_rotationAngleX = 0;  // degrees
    bool m_horizontal = false;   // the camera stands at twice the height, and looks at a point above the target

    engine::Ref<engine::Transform> m_target;
    engine::Vec3 mLastCameraPosition;                   // the point that was last in the middle of the picture
    engine::Ptr<engine::Material> TransparentMaterial;  // for CheckModelTran

    void SetHeight(float height) { m_height = height; }
    void SetDistance(float distance) { m_distance = distance; }
    void SetRotationY(float angle) { m_rotationAngle = angle; }
    // The height with which the last follow camera has started; CurRotationAngle is its angle. A ride back to the
    // player ends with both.
    static float CurHeight();
    static float CurRotationAngle();

    // Follows a new target from the next frame on. If `moveToTarget` is still moving the camera, that goes on to the
    // new target.
    void jumpToTarget(engine::Transform* target);
    // Follows a new target, and gets there in `duration` seconds.
    void moveToTarget(engine::Transform* target, float duration);
    // Follows a new target, and gets there at `speed` units a second. Returns the seconds that this takes.
    float moveToTargetBySpeed(engine::Transform* target, float speed);
    static engine::Ptr<engine::Curve> CreateMoveCuve(float duration);
    static engine::Ptr<engine::Curve> CreateMoveCuveSlow(float duration);
    bool IgnoreTimeScale() const { return m_ignoreTimeScale; }
    void SetIgnoreTimeScale(bool ignore) { m_ignoreTimeScale = ignore; }

    // Returns a point a little above the target's feet; without a target the last one.
    engine::Vec3 getTargetPosition() const;
    float getDistance(const engine::Transform& target) const;
    // Puts the camera behind its target, unless another component places it.
    engine::Transform& UpdateMainCameraTransform() override;
    // Puts the camera to the place from which it follows this point. CameraEvent begins there, too, and moves it on.
    void PlaceCameraBehind(const engine::Vec3& focus);
    bool IsPlacedByOtherComponent() const { return m_bActive; }

    // Fades things that hide the target, and shows them again when they don't any more.
    void CheckObstacle();
    static void ChangeMaterial(engine::Renderer* renderer);
    // Returns whether an object has faded like this: things behind it can be seen.
    static bool IsFaded(const engine::SceneObject& object);
    static void SetMaterialsAlpha(engine::Renderer* renderer, float alpha);
    static void ResetMaterial(engine::Renderer* renderer, const std::string& shaderName);
    // For scripts: gives the one thing right before the camera another material, `TransparentMaterial`, for as long as
    // it is there.
    void CheckModelTran();

    // For scripts, once in each frame: moves the camera nearer or farther by two fingers on the right half of the
    // screen.
    void UpdateInputCameraDistance();
    float QueryInputChangeScale();
    static bool IsPointInAvailableArea(engine::Vec2 point);

    void OnUIChange(GameEvent ge, EventParameter* parameter);
    // Has to be called after changes of panels that raise no event: the world is drawn unless a panel covers it.
    void RefreshWorldVisibility();
    void SetWorldShown(bool shows);
    void EventFunction(GameEvent ge, EventParameter* parameter);
    // For testers: moves the camera down and up again.
    void testUpDown() { StartTask(LowerAndRaiseCamera()); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    engine::Vec3 PointToLookAt(const engine::Vec3& focus) const;
    void FadeInObstacles();
    static engine::Ptr<engine::Tween> FadeTo(engine::Renderer& renderer, float alpha);
    void ApplyPendingWorldVisibility();
    engine::Task LowerAndRaiseCamera();
    void ForgetLiftedFingers();

    bool m_bActive = false;  // another component places the camera
    bool m_isWorldUpdatePending = false;
    engine::Ref<engine::SceneObject> m_audioListerObj;

    // The movement to a new target: it begins where the last one was, and follows the curve.
    engine::Ptr<engine::Curve> mMoveCuve;
    float m_cuveCountTime = 0, m_cuveCurTime = 0;
    engine::Vec3 m_beginMovePos;
    bool m_ignoreTimeScale = false;

    float m_CheckObstacleCount = 0;
    std::unordered_set<engine::Ref<engine::Renderer>> _ObstacleCollider;  // things that hide the target now
    // The shaders that these things had before, also of those that are still fading in again.
    std::unordered_map<engine::Ref<engine::Renderer>, std::string> rendererDict;

    engine::Ref<engine::SceneObject> m_GameObj;
    engine::Ptr<engine::Material> ResaveMaterial;

    std::unordered_map<int32_t, engine::Vec2> m_lastFingerInfoDict;
};

}  // namespace QEND
