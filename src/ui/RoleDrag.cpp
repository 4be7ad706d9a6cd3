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
void RoleDrag::OnDestroyed() { ShownModel::DestroyRig(CameraObj); }

void RoleDrag::LoadParent() {
    ShownModel::DestroyRig(CameraObj);
    preCreatureDisplayId = 0;
    CameraObj = ShownModel::MakeRig(modelParentPath);
    if (CameraObj) ShownModel::GiveOwnTexture(*CameraObj);
    engine::Transform* anchor = CameraObj ? CameraObj->GetTransform().FindChild("modelParent") : nullptr;
    modelParent = anchor ? &anchor->Owner() : nullptr;
}

void RoleDrag::SetModel(int32_t CreatureDisplayId) {
    if (!modelParent) LoadParent();
    if (!modelParent || (CreatureDisplayId == preCreatureDisplayId && mRoleModel.body)) return;
    const ConfigRow row = ShownModel::RowOf(CreatureDisplayId);
    if (!row) return;
    const std::string path = ShownModel::PathOf(row);
    engine::SceneObject* model = ShownModel::MakeFrom(path + "_DL");
    if (!model) model = ShownModel::MakeOrLog(path);
    if (!model) return;
    mRoleModel.standAction = "standby";
    mRoleModel.ReplaceModel(model, modelParent->GetTransform());
    preCreatureDisplayId = CreatureDisplayId;
    m_actions.Restart();
    mRoleModel.Play(mRoleModel.standAction);
    ShownModel::ShowCameraTexture(Owner(), ShownModel::CameraOf(*CameraObj));
}

bool RoleDrag::findAction(const std::string& actionName) const {
    const engine::ClipPlayer* player = mRoleModel.FindClipPlayer();
    return player && std::ranges::any_of(player->States(), [&](const auto& state) {
               return state->Name().find(actionName) != std::string::npos;
           });
}

void RoleDrag::OnDragEvent(engine::SceneObject*, engine::PointerEvent* event) {
    if (mRoleModel.body) ShownModel::RotateByDrag(mRoleModel.body->GetTransform(), event, 6);
}

void RoleDrag::OnClickEvent(engine::SceneObject*) { m_actions.PlayNext(mRoleModel); }

void RoleSelectDrag::Describe(engine::Type<RoleSelectDrag>& type) {
    type.Base<engine::Component>()
        .Methods<&RoleSelectDrag::SetModel, &RoleSelectDrag::OnDrag, &RoleSelectDrag::OnPointerClick>();
}

void RoleSelectDrag::SetModel(engine::SceneObject* modelObj) {
    mRoleModelObj = {};
    mRoleModelObj.body = modelObj;
    mRoleModelObj.standAction = "standby";
}

void RoleSelectDrag::OnDrag(engine::PointerEvent& event) {
    constexpr float step = 3;
    if (!mRoleModelObj.body) return;
    ShownModel::RotateByDrag(mRoleModelObj.body->GetTransform(), &event, step);
    // Each scene of the roles has a platform of its own.
    if (!mPlatformObj)
        mPlatformObj = engine::Runtime::Current().Find("UIRoot3D/RoleUI/cs_juese_pingtai001/Object/cs_fb_taizi03");
    if (mPlatformObj) mPlatformObj->GetTransform().Rotate({0, ShownModel::DragAngle(&event, step), 0}, false);
}

void RoleSelectDrag::OnPointerClick(engine::PointerEvent&) {
    constexpr const char* animationNames[] = {"skill001", "skill002", "skill003", "skill004"};
    constexpr double between = 1.5;
    constexpr float fade = 0.3f;
    const double now = GameTime();
    if (!mRoleModelObj.FindClipPlayer() || now - mLastClickTime < between) return;
    mLastClickTime = now;
    mRoleModelObj.PlayOnce(animationNames[animationIndex++ % std::size(animationNames)], fade);
}

}  // namespace QEND
