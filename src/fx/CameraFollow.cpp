/*
 * Turns the target's position into a focus point in each late frame, stores it in
 * mLastCameraPosition and places the camera behind it. Moves between targets only bend that focus
 * point along a curve, so the placing itself knows nothing of them. The same frame hook counts
 * down to the next search for obstacles, whose fading shares _ObstacleCollider and rendererDict
 * with callbacks that run when a fade ends. Events set m_bActive, which leaves the placing to
 * another component, and panel changes that can't be applied at once wait for a later frame.
 */
#include "fx/CameraFollow.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/ScriptSetting.h"
#include "engine/audio/AudioListener.h"
#include "engine/base/Find.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/tween/Tweens.h"
#include "fx/CameraMgr.h"
#include "fx/ShowFps.h"
#include "ui/MainPanelMgr.h"
#include "ui/ProfilerGUI.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr float focusHeight = 1;  // from the target's feet to the middle of the picture
constexpr float maxRayLength = 1000;
constexpr float fadeTime = 1;
constexpr int32_t obstacleLayers = engine::LayerMask({"tree"});
// Passed to Shader::Find and also searched for inside reported names, which may carry a prefix
// such as "Legacy Shaders/".
constexpr const char* transparentShader = "Transparent/Diffuse";
// The names that shaders report whose alpha can be set.
constexpr std::string_view fadingShaders[] = {"Legacy Shaders/Transparent/Diffuse",
                                              "Legacy Shaders/Transparent/Cutout/Diffuse"};

struct StartView {
    float rotationAngle = 0, height = 0;
};
struct ObstacleSettings {
    float obstacleGap = 0.5f;  // seconds between two searches for things that hide the target
};

// Builds a curve from 0 to 1 that passes `bendValue` after the share `bend` of the time. The
// slopes are divided by `duration`, so the curve keeps its shape however long it lasts.
engine::Ptr<engine::Curve> Easing(float duration, float bend, float bendValue, float endSlope) {
    auto key = [](float time, float value, float slope) {
        return engine::CurveKey{.time = time, .value = value, .inTangent = slope, .outTangent = slope};
    };
    return engine::New<engine::Curve>(std::vector{key(0, 0, 1 / duration),
                                                  key(bend * duration, bendValue, 0.395f / duration),
                                                  key(duration, 1, endSlope / duration)});
}

}  // namespace

void CameraFollow::Describe(engine::Type<CameraFollow>& type) {
    using Self = CameraFollow;
    type.Base<CameraBase>()
        .Fields<&Self::m_initDistance, &Self::m_distance, &Self::m_minDistance, &Self::m_height, &Self::HEIGHTSLOPE,
                &Self::m_rotationAngle, &Self::m_rotationAngleX, &Self::m_horizontal, &Self::m_target,
                &Self::TransparentMaterial>()
        .ScriptOnlyFields<&Self::mLastCameraPosition>()
        .StaticField<&ScriptSetting<&StartView::height>>("CurHeight")
        .StaticField<&ScriptSetting<&StartView::rotationAngle>>("CurRotationAngle")
        .StaticField<&ScriptSetting<&ObstacleSettings::obstacleGap>>("CheckObstacleGap")
        .Property<&Self::IgnoreTimeScale, &Self::SetIgnoreTimeScale>()
        .Methods<&Self::SetHeight, &Self::SetDistance, &Self::SetRotationY, &Self::jumpToTarget, &Self::moveToTarget,
                 &Self::moveToTargetBySpeed>()
        .Statics<&Self::CreateMoveCuve, &Self::CreateMoveCuveSlow>()
        .Methods<&Self::getTargetPosition, &Self::getDistance, &Self::CheckObstacle>()
        .Statics<&Self::ChangeMaterial, &Self::SetMaterialsAlpha, &Self::ResetMaterial>()
        .Methods<&Self::CheckModelTran, &Self::UpdateInputCameraDistance, &Self::QueryInputChangeScale>()
        .Statics<&Self::IsPointInAvailableArea>()
        .Methods<&Self::OnUIChange, &Self::EventFunction, &Self::testUpDown>();
}

float CameraFollow::CurHeight() { return engine::Shared<StartView>().height; }
float CameraFollow::CurRotationAngle() { return engine::Shared<StartView>().rotationAngle; }

// OnDisabled doesn't remove these two listeners, so m_bActive can follow the height events while
// the component is off.
void CameraFollow::OnCreated() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_CAMERA_EVENT_HEIGHT_ACTIVE, {this, &CameraFollow::EventFunction});
    events->AddListener(GE_CAMERA_EVENT_HEIGHT_DISABLE, {this, &CameraFollow::EventFunction});
}

// m_audioListerObj is empty until OnFirstFrame has run, so the distance is set only before that.
// Enabling the component again later keeps the distance that it had.
void CameraFollow::OnEnabled() {
    // The camera may have to stand somewhere before its first frame.
    if (!m_audioListerObj) m_distance = m_initDistance;
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_UPDATE_CAMERA_POSITION_IMMEDIATE, {this, &CameraFollow::EventFunction});
    events->AddListener(GE_UI_OPEN, {this, &CameraFollow::OnUIChange});
    events->AddListener(GE_UI_CLOSE, {this, &CameraFollow::OnUIChange});
}

// OnLateFrame doesn't search for obstacles while the component is off, so things that are still
// faded are brought back here. The event manager may already be gone by then.
void CameraFollow::OnDisabled() {
    FadeInObstacles();
    auto events = CoreEntry::gEventMgr();
    if (!events) return;
    events->RemoveListener(GE_UPDATE_CAMERA_POSITION_IMMEDIATE, {this, &CameraFollow::EventFunction});
    events->RemoveListener(GE_UI_OPEN, {this, &CameraFollow::OnUIChange});
    events->RemoveListener(GE_UI_CLOSE, {this, &CameraFollow::OnUIChange});
}

void CameraFollow::OnFirstFrame() {
    m_distance = m_initDistance;
    engine::Shared<StartView>() = {m_rotationAngle, m_height};
    // A follow camera that was here before may have left its listener.
    engine::Transform* oldListener = GetTransform().FindChild("audioListener");
    m_audioListerObj = oldListener ? &oldListener->Owner() : engine::Runtime::Current().Create("audioListener");
    m_audioListerObj->GetTransform().SetParent(&GetTransform(), false);
    m_audioListerObj->GetOrAddComponent<engine::AudioListener>();
    Owner().GetOrAddComponent<ShowFps>();
    if (ProfilerData::Flag()) Owner().GetOrAddComponent<ProfilerGUI>();
}

// The last branch takes both height events: ACTIVE sets m_bActive, and whatever else arrives
// clears it. Another event registered for this method would therefore need a branch of its own.
void CameraFollow::EventFunction(GameEvent ge, EventParameter*) {
    if (ge == GE_UPDATE_CAMERA_POSITION_IMMEDIATE)
        UpdateMainCameraTransform();
    else
        m_bActive = ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE;
}

// Panels and fingers are dealt with even while the camera shakes or zooms; placing and obstacle
// searches wait until that is over. The camera is placed before the search, because the rays use
// its direction.
void CameraFollow::OnLateFrame() {
    ApplyPendingWorldVisibility();
    ForgetLiftedFingers();
    if (m_cameraShake || m_cameraZoom) return;
    if (!m_bActive) UpdateMainCameraTransform();
    // The count starts at 0, so the first frame that gets here searches at once. With a gap of 0.5
    // a search then comes about every 30 frames at 60 frames a second.
    m_CheckObstacleCount -= FrameTime();
    if (m_CheckObstacleCount > 0) return;
    m_CheckObstacleCount = ScriptSetting<&ObstacleSettings::obstacleGap>();
    CheckObstacle();
}

// --- Where it stands

Vec3 CameraFollow::getTargetPosition() const {
    // The last point already is a focus point. Adding focusHeight to it again would lift the
    // camera in every frame without a target.
    return m_target ? m_target->Position() + engine::axis::Up * focusHeight : mLastCameraPosition;
}

// Measures from the last focus point, not from the camera, because that is the way a move has to
// cover.
float CameraFollow::getDistance(const engine::Transform& target) const {
    return engine::Distance(mLastCameraPosition, target.Position());
}

// Also runs for GE_UPDATE_CAMERA_POSITION_IMMEDIATE, without the check of m_bActive in
// OnLateFrame, so it has to check that itself. The focus and the listener are brought up to date
// even when the camera isn't placed here.
engine::Transform& CameraFollow::UpdateMainCameraTransform() {
    m_cuveCurTime += m_ignoreTimeScale ? UnscaledFrameTime() : FrameTime();
    Vec3 focus = getTargetPosition();
    // Takes back the share of the way that is still to go. From x = 0 to a target at x = 10, a
    // curve value of 0.95 gives 10 - 10 * 0.05 = 9.5. The target's present position is used, so
    // the move also ends at a target that walks.
    if (mMoveCuve && m_cuveCurTime <= m_cuveCountTime)
        focus -= (focus - m_beginMovePos) * (1 - mMoveCuve->Evaluate(m_cuveCurTime));
    mLastCameraPosition = focus;
    if (!m_bActive) PlaceCameraBehind(focus);
    // The listener is a child of the camera and is carried along by it, so it is put back to the
    // point looked at after the camera has been placed.
    if (m_audioListerObj) m_audioListerObj->GetTransform().SetPosition(PointToLookAt(focus));
    return GetTransform();
}

Vec3 CameraFollow::PointToLookAt(const Vec3& focus) const {
    return focus + engine::axis::Up * (m_horizontal ? m_height : 0);
}

// The height computed from the angles is overwritten, so m_rotationAngleX only changes how far
// back the camera stands. With m_height 10, HEIGHTSLOPE 11 and a distance of 5 it stands 10 * 5 /
// 11, about 4.5, above the focus; with m_horizontal it is 20 at any distance. HEIGHTSLOPE must not
// be 0.
void CameraFollow::PlaceCameraBehind(const Vec3& focus) {
    Vec3 direction = engine::FromEuler({m_rotationAngleX, m_rotationAngle, 0}) * engine::axis::Forward;
    Vec3 place = focus - direction * m_distance;
    place.y = focus.y + m_height * (m_horizontal ? 2 : m_distance / HEIGHTSLOPE);
    GetTransform().SetPosition(place);
    GetTransform().LookAt(PointToLookAt(focus));
}

// Moves the last focus point at once, so a moveToTarget right afterwards starts from this target.
// Without a target the old point stays, and the camera with it.
void CameraFollow::jumpToTarget(engine::Transform* target) {
    m_target = target;
    if (target) mLastCameraPosition = target->Position();
}

// Starts from the last focus point, which may lie in the middle of an earlier move. A new move can
// thus interrupt another one without a jump in the picture.
void CameraFollow::moveToTarget(engine::Transform* target, float duration) {
    m_target = target;
    m_cuveCurTime = 0;
    m_cuveCountTime = duration;
    mMoveCuve = CreateMoveCuve(duration);
    m_beginMovePos = mLastCameraPosition;
    log::Info("changeTarget     {0:00.000}    ", duration);
}

// A way of 12 units at speed 4 takes 3 seconds. Without a target, or with a speed below 0.001,
// also a negative one, the duration is 0.001 seconds, which is as good as at once.
float CameraFollow::moveToTargetBySpeed(engine::Transform* target, float speed) {
    constexpr float smallest = 0.001f;
    float duration = target && speed >= smallest ? getDistance(*target) / speed : smallest;
    moveToTarget(target, duration);
    return duration;
}

engine::Ptr<engine::Curve> CameraFollow::CreateMoveCuve(float duration) {
    return Easing(duration, 0.8f, 0.95f, 0.295f);
}

// Covers 80% of the way in the first half of the time and spends the other half on the rest, so it
// settles for longer than CreateMoveCuve.
engine::Ptr<engine::Curve> CameraFollow::CreateMoveCuveSlow(float duration) {
    return Easing(duration, 0.5f, 0.8f, 0.2f);
}

// Leaves m_height at 10, whatever it was before.
engine::Task CameraFollow::LowerAndRaiseCamera() {
    SetHeight(10);
    for (float height : {2.0f, 10.0f}) {
        engine::Tweens::Number(
            Owner(), [this] { return m_height; }, {this, &CameraFollow::SetHeight}, height, 3);
        // Waits as long as the tween runs, so that two tweens don't set the height at the same
        // time.
        co_await engine::Seconds(3);
    }
    co_await engine::NextFrame();
}

// --- Obstacles before the camera

void CameraFollow::CheckObstacle() {
    // Without a camera or a target nothing can be judged, so faded things stay as they are.
    auto camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera || !m_target) return;
    // Looks from the target's feet, middle and head: a thing may hide only one of them.
    std::vector<engine::RayHit> hits;
    for (float height : {0.0f, 0.9f, 1.8f}) {
        engine::Ray ray{m_target->Position() + engine::axis::Up * height, -camera->GetTransform().ForwardAxis()};
        for (const engine::RayHit& hit :
             engine::Shared<engine::Physics>().FindHitsUnsorted(ray, maxRayLength, obstacleLayers))
            hits.push_back(hit);
    }
    // Things come back together, once none of the three rays hits anything.
    if (hits.empty()) return FadeInObstacles();
    for (const engine::RayHit& hit : hits) {
        auto* renderer = hit.collider->GetComponent<engine::Renderer>();
        // The insertion fails for a thing that is already in the set, so its fade isn't started
        // again by each search.
        if (!renderer || !renderer->SharedMaterial() || !_ObstacleCollider.insert(renderer).second) continue;
        // The name has to be noted before ChangeMaterial replaces the shader. A thing that is
        // still fading in keeps its old entry, since its present shader is the transparent one and
        // noting that would lose the original.
        rendererDict.try_emplace(renderer, renderer->SharedMaterial()->ShaderName());
        ChangeMaterial(renderer);
        FadeTo(*renderer, 0);
    }
}

void CameraFollow::FadeInObstacles() {
    // The set is emptied first. If a callback below finds its renderer in the set, a later search
    // must have put it there.
    for (const auto& renderer : std::exchange(_ObstacleCollider, {})) {
        // The renderer has been destroyed, so there is nothing to restore and only its entry has
        // to go.
        if (!renderer) {
            rendererDict.erase(renderer);
            continue;
        }
        engine::Ref<CameraFollow> self = this;
        // The shader's name is copied into the callback, so the material can be restored even if
        // this camera no longer exists when the fade ends.
        FadeTo(*renderer, 1)->OnEnd([self, renderer, shader = rendererDict[renderer]] {
            if (self && self->_ObstacleCollider.contains(renderer)) return;  // in the way again
            if (self) self->rendererDict.erase(renderer);
            ResetMaterial(renderer.Get(), shader);
        });
    }
}

// Starts from the alpha that the material has now, so a fade that turns back halfway doesn't jump.
engine::Ptr<engine::Tween> CameraFollow::FadeTo(engine::Renderer& renderer, float alpha) {
    engine::Ref<engine::Renderer> fading = &renderer;
    return engine::Tweens::Number(
        renderer.Owner(), [fading] { return fading->OwnMaterial()->MainColor().a; },
        [fading](float now) { SetMaterialsAlpha(fading.Get(), now); }, alpha, fadeTime);
}

// Shaders whose name contains the transparent one stay. "Legacy
// Shaders/Transparent/Cutout/Diffuse" doesn't contain it and is replaced.
void CameraFollow::ChangeMaterial(engine::Renderer* renderer) {
    auto material = renderer ? renderer->SharedMaterial() : nullptr;
    if (!material || material->ShaderName().find(transparentShader) != std::string::npos) return;
    renderer->OwnMaterial()->SetShader(engine::Shader::Find(transparentShader));
}

bool CameraFollow::IsFaded(const engine::SceneObject& object) {
    const auto* renderer = object.GetComponent<engine::Renderer>();
    const auto material = renderer ? renderer->SharedMaterial() : nullptr;
    // Below 0.5 the thing counts as faded, so this becomes true during the fade and not only at
    // its end.
    return material && material->MainColor().a < 0.5f &&
           material->ShaderName().find(transparentShader) != std::string::npos;
}

// Only the first material's shader is checked, but the alpha is set on all materials of the
// renderer. Renderers with other shaders are left alone.
void CameraFollow::SetMaterialsAlpha(engine::Renderer* renderer, float alpha) {
    auto first = renderer ? renderer->SharedMaterial() : nullptr;
    if (!first || !engine::Contains(fadingShaders, first->ShaderName())) return;
    for (const auto& material : renderer->OwnMaterials()) {
        engine::Color color = material->MainColor();
        color.a = alpha;
        material->SetMainColor(color);
    }
}

void CameraFollow::ResetMaterial(engine::Renderer* renderer, const std::string& shaderName) {
    auto material = renderer ? renderer->SharedMaterial() : nullptr;
    if (!material) return;
    // The shader is set on a copy, so that others with the same material keep theirs.
    auto copy = material->Copy();
    copy->SetShader(engine::Shader::Find(shaderName));
    renderer->SetSharedMaterial(copy);
}

void CameraFollow::CheckModelTran() {
    auto camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    engine::Ray ray{GetTransform().Position(), camera->GetTransform().ForwardAxis()};
    auto hit = engine::Shared<engine::Physics>().Cast(ray, maxRayLength, obstacleLayers);
    engine::SceneObject* object = hit ? &hit->collider->Owner() : nullptr;
    if (m_GameObj == object) return;
    // The old thing gets its material back before ResaveMaterial is overwritten with that of the
    // new one. There is just one place to keep a material, so only one thing at a time can be
    // changed.
    auto* before = m_GameObj ? m_GameObj->GetComponent<engine::MeshRenderer>() : nullptr;
    if (before) before->SetSharedMaterial(ResaveMaterial);
    m_GameObj = object;
    auto* renderer = object ? object->GetComponent<engine::MeshRenderer>() : nullptr;
    if (!renderer) return;
    ResaveMaterial = renderer->SharedMaterial();
    renderer->SetSharedMaterial(TransparentMaterial);
    // Takes over the thing's texture, so that it keeps its pattern under the other material.
    if (TransparentMaterial && ResaveMaterial) TransparentMaterial->SetMainTexture(ResaveMaterial->MainTexture());
}

// --- Fingers and panels

bool CameraFollow::IsPointInAvailableArea(engine::Vec2 point) {
    // The middle itself belongs to the left half: on a screen 1920 wide, 960 is outside and 961
    // inside.
    return point.x > static_cast<float>(engine::Shared<engine::Device>().screenWidth / 2);
}

// Returns how far the fingers move away from their middle in this frame, all together; below 0 towards it.
float CameraFollow::QueryInputChangeScale() {
    struct Move {
        engine::Vec2 position, movement;
    };
    std::vector<Move> moves;
    engine::Vec2 sum;
    float count = 0;
    for (const engine::Touch& touch : engine::Shared<engine::Input>().Touches()) {
        // Only where a finger begins matters. It stays tracked when it slides over to the left
        // half later.
        if (touch.phase == engine::TouchPhase::Began && IsPointInAvailableArea(touch.position))
            m_lastFingerInfoDict[touch.finger] = touch.position;
        auto tracked = m_lastFingerInfoDict.find(touch.finger);
        if (tracked == m_lastFingerInfoDict.end()) continue;
        sum += touch.position;
        ++count;
        // A resting finger adds no movement but still counts for the middle.
        if (touch.phase == engine::TouchPhase::Moved)
            moves.push_back({touch.position, touch.position - std::exchange(tracked->second, touch.position)});
    }
    float scale = 0;
    // Counts the part of each movement that points away from the middle. Fingers now at x = 1000
    // and 1200 have their middle at 1100; if they moved by -10 and 20, the result is 30. If both
    // move by 10 to the same side, it is 0.
    for (const Move& move : moves) scale += Dot(move.movement, Unit(move.position - sum / count));
    return scale;
}

// Called in each frame, also while no script asks for the fingers.
void CameraFollow::ForgetLiftedFingers() {
    // An entry left behind would let a later touch with the same number count although it began on
    // the left half.
    std::erase_if(m_lastFingerInfoDict, [](const auto& tracked) {
        const engine::Touch* touch = engine::Shared<engine::Input>().FindTouch(tracked.first);
        return !touch || touch->HasEnded();
    });
}

// Spreading the fingers by 30 takes 0.3 off the distance. Each direction has its own limit, so a
// camera at one limit can still move away from it.
void CameraFollow::UpdateInputCameraDistance() {
    float scale = QueryInputChangeScale();
    if (scale > 0 ? m_distance > m_minDistance : m_distance < m_initDistance) m_distance -= scale / 100;
}

void CameraFollow::OnUIChange(GameEvent, EventParameter* parameter) {
    auto panel = parameter ? CoreEntry::gMainPanelMgr()->GetPanelConfig(parameter->stringParameter) : nullptr;
    if (panel && panel->fullview) RefreshWorldVisibility();
}

// The request stays pending while it can't be applied, and OnLateFrame tries again in each frame.
void CameraFollow::RefreshWorldVisibility() {
    m_isWorldUpdatePending = true;
    ApplyPendingWorldVisibility();
}

void CameraFollow::ApplyPendingWorldVisibility() {
    // While "TipShowUI" is open, the world stays shown or hidden as it is.
    if (!m_isWorldUpdatePending || CoreEntry::gMainPanelMgr()->IsShow("TipShowUI")) return;
    m_isWorldUpdatePending = false;
    // Asks for the panels only now, so after several changes during the wait the last state
    // counts.
    SetWorldShown(!CoreEntry::gMainPanelMgr()->IsHaveFullView());
}

// Switches off just the camera component. This component goes on running and can switch it on
// again.
void CameraFollow::SetWorldShown(bool shows) {
    if (auto* camera = GetComponent<engine::Camera>()) camera->SetEnabled(shows);
}

}  // namespace QEND
