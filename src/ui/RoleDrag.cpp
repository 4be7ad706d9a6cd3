/*
 * Lets a player turn a shown role by dragging and step through its skill clips by clicking.
 * RoleDrag builds its own rig and model: SetModel() makes the rig through LoadParent() when there
 * is no anchor, hangs the model on that anchor and puts the rig camera's picture on its own
 * object. RoleSelectDrag is handed a finished model, and does nothing on drags and clicks until
 * SetModel() has given it one. Both leave the drag angle and the clips to ShownModel.
 */
#include "ui/RoleDrag.h"

#include <algorithm>

#include "core/Clock.h"
#include "engine/animation/ClipPlayer.h"
#include "ui/UIEventListener.h"

namespace QEND {

void RoleDrag::Describe(engine::Type<RoleDrag>& type) {
    using Self = RoleDrag;
    type.Base<engine::Component>()
        .Fields<&Self::modelParentPath>()
        .ScriptOnlyFields<&Self::CameraObj, &Self::modelParent>()
        .Methods<&Self::SetModel, &Self::LoadParent, &Self::findAction, &Self::OnDragEvent, &Self::OnClickEvent>();
}

void RoleDrag::OnCreated() {
    UIEventListener* listener = UIEventListener::Get(&Owner());
    listener->onDrag = {this, &RoleDrag::OnDragEvent};
    listener->onPointerClick = {this, &RoleDrag::OnClickEvent};
}
void RoleDrag::OnEnabled() {
    if (CameraObj) CameraObj->SetActive(true);
}
void RoleDrag::OnDisabled() {
    if (CameraObj) CameraObj->SetActive(false);
}
void RoleDrag::OnDestroyed() { ShownModel::DestroyPreviewRig(CameraObj); }

// The old model hangs below the old rig and goes with it, so the remembered id is reset too. If
// the new rig has no child "modelParent", the anchor is null and the next SetModel() loads the rig
// again.
void RoleDrag::LoadParent() {
    ShownModel::DestroyPreviewRig(CameraObj);
    preCreatureDisplayId = 0;
    CameraObj = ShownModel::MakePreviewRig(modelParentPath);
    if (CameraObj) ShownModel::GiveCameraOwnTexture(*CameraObj);
    engine::Transform* anchor = CameraObj ? CameraObj->GetTransform().FindChild("modelParent") : nullptr;
    modelParent = anchor ? &anchor->Owner() : nullptr;
}

void RoleDrag::SetModel(int32_t modelId) {
    if (!modelParent) LoadParent();
    if (!modelParent || (modelId == preCreatureDisplayId && mRoleModel.body)) return;
    const ConfigRow row = ShownModel::FindModelRowOrLog(modelId);
    if (!row) return;
    const std::string path = ShownModel::GetTemplatePath(row);
    engine::SceneObject* model = ShownModel::MakeFromTemplate(path + "_DL");
    if (!model) model = ShownModel::MakeFromTemplateOrLog(path);
    if (!model) return;
    mRoleModel.standAction = "standby";
    // The old model is destroyed only here, when the new one exists: a missing row or template
    // leaves the present role on show.
    mRoleModel.ReplaceModel(model, modelParent->GetTransform());
    preCreatureDisplayId = modelId;
    m_actions.Restart();
    mRoleModel.Play(mRoleModel.standAction);
    ShownModel::ShowCameraTexture(Owner(), ShownModel::FindCameraBelow(*CameraObj));
}

// Matches any part of a state's name: "skill00" finds "skill001". False without a model.
bool RoleDrag::findAction(const std::string& actionName) const {
    const engine::ClipPlayer* player = mRoleModel.FindClipPlayer();
    return player && std::ranges::any_of(player->States(), [&](const auto& state) {
               return state->Name().find(actionName) != std::string::npos;
           });
}

void RoleDrag::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (mRoleModel.body) ShownModel::RotateByDrag(mRoleModel.body->GetTransform(), event, 6);
}

void RoleDrag::OnClickEvent(engine::SceneObject*) { m_actions.PlayNextUnlessPlaying(mRoleModel); }

void RoleSelectDrag::Describe(engine::Type<RoleSelectDrag>& type) {
    type.Base<engine::Component>()
        .Methods<&RoleSelectDrag::SetModel, &RoleSelectDrag::OnDrag, &RoleSelectDrag::OnPointerClick>();
}

// Drops the references without destroying the last model, which came from the caller. The click
// time and the skill index carry over.
void RoleSelectDrag::SetModel(engine::SceneObject* modelObj) {
    mRoleModelObj = {};
    mRoleModelObj.body = modelObj;
    mRoleModelObj.standAction = "standby";
}

void RoleSelectDrag::OnDrag(engine::PointerEvent& event) {
    constexpr float degreesPerTenPixels = 3;
    if (!mRoleModelObj.body) return;
    ShownModel::RotateByDrag(mRoleModelObj.body->GetTransform(), &event, degreesPerTenPixels);
    // Each scene of the roles has a platform of its own.
    if (!mPlatformObj)
        mPlatformObj = engine::Runtime::Current().Find("UIRoot3D/RoleUI/cs_juese_pingtai001/Object/cs_fb_taizi03");
    if (mPlatformObj)
        mPlatformObj->GetTransform().Rotate({0, ShownModel::DragAngle(&event, degreesPerTenPixels), 0}, false);
}

void RoleSelectDrag::OnPointerClick(engine::PointerEvent&) {
    constexpr const char* animationNames[] = {"skill001", "skill002", "skill003", "skill004"};
    constexpr double minClickInterval = 1.5;
    constexpr float fade = 0.3f;
    const double now = GameTime();
    // mLastClickTime starts at -100, so even a click at game time 0 passes: 0 + 100 is more than
    // 1.5.
    if (!mRoleModelObj.FindClipPlayer() || now - mLastClickTime < minClickInterval) return;
    mLastClickTime = now;
    // The index only grows and the remainder wraps it: the fifth click has index 4, and 4 % 4 = 0
    // gives skill001 again.
    mRoleModelObj.CrossFadeThenStand(animationNames[animationIndex++ % std::size(animationNames)], fade);
}

}  // namespace QEND
