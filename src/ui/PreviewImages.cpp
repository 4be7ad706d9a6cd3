/*
 * Connects images of panels with the preview rigs, in both directions. RigImage asks its subclass
 * for the camera of a rig, puts the camera's texture on the image a moment after it is enabled,
 * and from then on compares textures in OnFrame. The drag components set delegates on the
 * UIEventListener of their object and pass each drag to their rig as a rotation about the y axis.
 */
#include "ui/PreviewImages.h"

#include "engine/render/Camera.h"
#include "ui/PersonPreviews.h"
#include "ui/PlayerModelShowInfo.h"
#include "ui/RideModelShow.h"
#include "ui/TeamModelShow.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

engine::Vec3 DragRotation(const engine::PointerEvent* event, float degrees) {
    return {0, ShownModel::DragAngle(event, degrees), 0};
}

// Assigns the delegate rather than adding it: of two such components on one object, the one
// created last would get the drags.
void ListenToDrags(engine::Component& image, UIEventListener::PointerEventDelegate onDrag) {
    UIEventListener::Get(&image.Owner())->onDrag = std::move(onDrag);
}

}  // namespace

void RigImage::OnEnabled() { Schedule<&RigImage::DelaySetRaw>(0.001); }

void RigImage::DelaySetRaw() {
    const engine::Camera* camera = FindRigCamera();
    if (!camera) return;
    // Remembered so that OnFrame sets the image again only when the camera has another texture.
    m_shownTexture = camera->target;
    ShownModel::ShowCameraTexture(Owner(), camera);
}

// Also covers a rig that didn't exist yet when DelaySetRaw ran: m_shownTexture is still null then,
// so the first texture counts as a change.
void RigImage::OnFrame() {
    const engine::Camera* camera = FindRigCamera();
    if (camera && camera->target.Get() != m_shownTexture.Get()) DelaySetRaw();
}

void PlayerModelDragInfo::Describe(engine::Type<PlayerModelDragInfo>& type) {
    type.Base<engine::Component>().Fields<&PlayerModelDragInfo::IsOther>().Methods<&PlayerModelDragInfo::DelaySetRaw>();
}

void PlayerModelDragInfo::OnCreated() { ListenToDrags(*this, {this, &PlayerModelDragInfo::OnDrag}); }

engine::Camera* PlayerModelDragInfo::FindRigCamera() const {
    const auto& rig = PlayerModelShowInfo::CurModeShow();
    return rig ? rig->mCarmera.Get() : nullptr;
}

void PlayerModelDragInfo::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    PlayerModelShowInfo::Rotate(DragRotation(event, 8));
}

void PlayerModelDrag::Describe(engine::Type<PlayerModelDrag>& type) {
    type.Base<engine::Component>().Fields<&PlayerModelDrag::IsOther>();
}

void PlayerModelDrag::OnCreated() { ListenToDrags(*this, {this, &PlayerModelDrag::OnDrag}); }

void PlayerModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    const engine::Vec3 turn = DragRotation(event, 8);
    // IsOther is read at each drag, so a change takes effect at once.
    IsOther ? OtherPlayerModelShow::Rotate(turn) : PlayerModelShowInfo::Rotate(turn);
}

void RideModelDrag::Describe(engine::Type<RideModelDrag>& type) {
    type.Base<engine::Component>().Methods<&RideModelDrag::DelaySetRaw>();
}

void RideModelDrag::OnCreated() {
    ListenToDrags(*this, {this, &RideModelDrag::OnDrag});
    UIEventListener::Get(&Owner())->onPointerClick = {this, &RideModelDrag::OnClick};
}

engine::Camera* RideModelDrag::FindRigCamera() const {
    const auto& rig = RideModelShow::CurModeShow();
    return rig ? rig->mCarmera.Get() : nullptr;
}

void RideModelDrag::OnClick(engine::SceneObject*) { RideModelShow::ShowHorseActionAnimation(); }

void RideModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    RideModelShow::Rotate(DragRotation(event, 4));
}

void TeamModelDrag::Describe(engine::Type<TeamModelDrag>& type) {
    type.Base<engine::Component>().Fields<&TeamModelDrag::Index>();
}

void TeamModelDrag::OnCreated() { ListenToDrags(*this, {this, &TeamModelDrag::OnDrag}); }

void TeamModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    TeamModelShow::Rotate(Index, DragRotation(event, 8));
}

}  // namespace QEND
