/*
 * Replaces the component that drives the object tagged "MainCamera". When a CameraFollow is
 * removed, its settings go to the shared FollowSettings, and ChangeToCameraFllowProcedure writes
 * them to the new one. A removed component can still be found on the object for a while, so the
 * searches here go through FindOnCamera, which skips it. CameraCircle calls UpdateBoss, which
 * gives the camera back once a boss is lost and no other is found.
 */
#include "fx/CameraBossProcedure.h"

#include "core/IsInWorld.h"
#include "engine/object/Runtime.h"
#include "fx/CameraCircle.h"
#include "fx/CameraFollow.h"
#include "fx/CameraLookAtBoss.h"
#include "fx/CameraMgr.h"

namespace QEND {
namespace {

// The scene's settings of the camera that follows the player, kept while another camera has its place.
struct FollowSettings {
    std::vector<std::pair<const engine::Member*, engine::Value>> values;
};

void SaveFollowSettings(CameraFollow& follow) {
    auto& values = engine::Shared<FollowSettings>().values;
    values.clear();
    for (const auto& member : engine::TypeOf<CameraFollow>().Members()) {
        if (member->isSettableInContent)
            values.emplace_back(member.get(), member->Read(static_cast<engine::Object*>(&follow)));
    }
}

engine::SceneObject* MainCamera() { return engine::Runtime::Current().FindWithTag("MainCamera"); }

// Returns the camera's component; null also if it is being destroyed in this frame.
template <class T>
T* FindOnCamera(const engine::SceneObject& camera) {
    for (T* component : camera.GetComponents<T>()) {
        // Without this test the loop in RemoveFromCamera would find the same component again and
        // again, as Destroy leaves it on the object for now.
        if (!component->WillBeDestroyed()) return component;
    }
    return nullptr;
}

template <class T>
void RemoveFromCamera(const engine::SceneObject& camera) {
    while (T* component = FindOnCamera<T>(camera)) {  // scripts may have asked for it twice
        if constexpr (std::same_as<T, CameraFollow>) {
            // Has to happen before Destroy, while the component is still in use.
            SaveFollowSettings(*component);
            component->SetWorldShown(true);  // a panel may have hidden the world, and nobody else would show it again
        }
        engine::Runtime::Current().Destroy(component);
    }
}

// Works also when `From` is not there. `To` is added without a search for one, so a second call
// adds a second; RemoveFromCamera later takes off both.
template <class From, class To>
bool ExchangeComponent() {
    engine::SceneObject* camera = MainCamera();
    if (!camera) return false;
    RemoveFromCamera<From>(*camera);
    camera->AddComponent<To>();
    return true;
}

}  // namespace

void CameraBossProcedure::Describe(engine::Type<CameraBossProcedure>& type) {
    type.Base<engine::Component>()
        .Statics<&CameraBossProcedure::ChangeToCameraCircleProcedure,
                 &CameraBossProcedure::ChangeToCameraLookAtBossProcedure>()
        .Methods<&CameraBossProcedure::ChangeToCameraCircleProcedureEx>()
        .Statics<&CameraBossProcedure::ChangeToCameraFllowProcedure>()
        .Methods<&CameraBossProcedure::ChangeToCameraFixedProcedure>();
}

bool CameraBossProcedure::ChangeToCameraCircleProcedure() { return ExchangeComponent<CameraFollow, CameraCircle>(); }
bool CameraBossProcedure::ChangeToCameraLookAtBossProcedure() {
    return ExchangeComponent<CameraCircle, CameraLookAtBoss>();
}
bool CameraBossProcedure::ChangeToCameraCircleProcedureEx() {
    return ExchangeComponent<CameraFollow, CameraLookAtBoss>();
}

bool CameraBossProcedure::ChangeToCameraFllowProcedure() {
    engine::SceneObject* camera = MainCamera();
    if (!camera) return false;
    RemoveFromCamera<CameraCircle>(*camera);
    RemoveFromCamera<CameraLookAtBoss>(*camera);
    RemoveFromCamera<CameraLookatPos>(*camera);
    // A CameraFollow still at work has its settings; the stored ones may be older.
    if (FindOnCamera<CameraFollow>(*camera)) return true;
    auto* follow = camera->AddComponent<CameraFollow>();
    for (const auto& [member, value] : engine::Shared<FollowSettings>().values)
        member->Write(static_cast<engine::Object*>(follow), value);
    // Comes after the stored values, so that the present player replaces any target among them.
    if (auto* player = CameraMgr::FindPlayerTransform()) follow->m_target = player;
    follow->RefreshWorldVisibility();
    return true;
}

bool CameraBossProcedure::UpdateBoss(engine::Ref<engine::Transform>& boss) {
    if (IsActiveInWorld(boss)) return true;
    // Read before `boss` is overwritten. It tells a boss who is gone from none so far: a boss
    // camera that starts before the boss appears goes on waiting, while one that has lost its
    // boss, with no other there, gives the camera back.
    bool hadBoss = boss.Identity() != 0;
    engine::SceneObject* nextBoss = engine::Runtime::Current().FindWithTag("boss");
    boss = nextBoss ? &nextBoss->GetTransform() : nullptr;
    if (!nextBoss && hadBoss) ChangeToCameraFllowProcedure();
    // ChangeToCameraFllowProcedure may have marked the calling component for destruction, so a
    // caller has to stop on false.
    return false;
}

bool CameraBossProcedure::ChangeToCameraFixedProcedure(const engine::Vec3& vCamera, const engine::Vec3& vTarget) {
    engine::SceneObject* camera = MainCamera();
    if (!camera) return false;
    RemoveFromCamera<CameraFollow>(*camera);
    if (!FindOnCamera<CameraLookatPos>(*camera))
        camera->AddComponent<CameraLookatPos>()->SetCameraLookatPos(vCamera, vTarget);
    return true;
}

void CameraLookatPos::Describe(engine::Type<CameraLookatPos>& type) {
    type.Base<engine::Component>().Methods<&CameraLookatPos::SetCameraLookatPos>();
}

void CameraLookatPos::SetCameraLookatPos(const engine::Vec3& vCamera, const engine::Vec3& vTarget) {
    // The position comes first, since LookAt turns the camera from the place where it stands.
    GetTransform().SetPosition(vCamera);
    GetTransform().LookAt(vTarget);
}

}  // namespace QEND
