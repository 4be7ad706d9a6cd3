/*
 * Loads a mount's model into a preview rig, sets its pose from the configuration and plays its
 * clips. The static functions here work on the current rig and do nothing if they get none;
 * ShowModel does the actual loading. mCurID and m_path record what is shown.
 */
#include "ui/RideModelShow.h"

#include "config/ConfigManager.h"
#include "config/RideConfig.h"
#include "core/Log.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/render/Camera.h"

namespace QEND {

void RideModelShow::Describe(engine::Type<RideModelShow>& type) {
    using Ride = RideModelShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Ride::GetPrefabPath, &Ride::SetPrefabPath)
        .StaticField<&Ride::CurModeShow>("CurModeShow")
        .Fields<&Ride::ModelParent, &Ride::mStandActionName, &Ride::mIdleActionName, &Ride::mEnterActionName>()
        .Statics<&Ride::ShowRideModel, &Ride::HideRideModel, &Ride::Rotate, &Ride::ShowEnterAnimation,
                 &Ride::ShowHorseActionAnimation>()
        .Methods<&Ride::ShowModel, &Ride::SetCfgPosition, &Ride::GetHorseModel>()
        .ScriptOnlyFields<&Ride::mCarmera>();
}

void RideModelShow::ShowRideModel(int32_t skin) {
    if (RideModelShow* rig = ShowRig()) rig->ShowModel(skin);
}

void RideModelShow::OnCreated() { mCarmera = ShownModel::FindCameraBelow(Owner()); }

void RideModelShow::OnFrame() {
    // Copied in each frame, so a name that a script changes is used from the next frame on.
    mRide.standAction = mStandActionName;
    mRide.OnFrame();
}

void RideModelShow::ShowModel(int32_t skin) {
    if (!ModelParent) return;
    // the model depends on the player's job
    const std::string path = ConfigManager::Instance().Ride().GetRideSkin(skin, true);
    // The same skin can have another path, so both must match before the loading is skipped.
    if (skin == mCurID && path == m_path) {
        mRide.bFinishReturn = mRide.FindClipPlayer() != nullptr;
        return;
    }
    // Loaded before anything changes: after a failure the old mount and its record stay, and the
    // next call tries again.
    engine::SceneObject* mount = ShownModel::MakeFromTemplate(path);
    if (!mount) return log::Error("加载坐骑失败 skin:{0} path:{1}", skin, path);
    mCurID = skin;
    m_path = path;
    mRide.ReplaceModel(mount, *ModelParent);
    mRide.Play(mStandActionName);
    // Reads mCurID, which therefore has to be set by now.
    SetCfgPosition();
}

void RideModelShow::SetCfgPosition() {
    const int32_t model = ConfigManager::Instance().Ride().GetModelID(mCurID);
    // Model 0 stands for no entry and leaves the pose as it is.
    if (ModelParent && model != 0) ShownModel::ApplyPose(*ModelParent, ShownModel::FindModelRowOrLog(model));
}

void RideModelShow::ShowEnterAnimation() {
    if (auto& rig = CurModeShow()) rig->mRide.PlayThenStand(rig->mEnterActionName);
}

void RideModelShow::ShowHorseActionAnimation() {
    auto& rig = CurModeShow();
    const engine::ClipPlayer* player = rig ? rig->mRide.FindClipPlayer() : nullptr;
    // The idle clip doesn't interrupt the enter clip, and a model without an idle clip goes on as
    // before.
    if (player && !player->IsPlaying(rig->mEnterActionName) && rig->mRide.HasClip(rig->mIdleActionName))
        rig->mRide.PlayThenStand(rig->mIdleActionName);
}

}  // namespace QEND
