/*
 * Fills two preview rigs, one with another player and one with a character. The static functions
 * fetch the rig with ShowRig, do nothing if they get none, and leave the work to the rig's own
 * method. The player is put together from the models that OtherPlayerData names: first the body,
 * then the weapon and the wings, which go onto it. The character is a single model, made from the
 * template at the given path.
 */
#include "ui/PersonPreviews.h"

#include "config/ActorConfig.h"
#include "config/WornModels.h"
#include "data/OtherPlayerData.h"

namespace QEND {

void OtherPlayerModelShow::Describe(engine::Type<OtherPlayerModelShow>& type) {
    using Show = OtherPlayerModelShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Show::GetPrefabPath, &Show::SetPrefabPath)
        .StaticField<&Show::CurModeShow>("CurModeShow")
        .Fields<&Show::ModelParent>()
        .Statics<&Show::ShowOtherPlayerModel, &Show::HideModel, &Show::Rotate>()
        .Methods<&Show::ShowModel>();
}

void OtherPlayerModelShow::ShowOtherPlayerModel() {
    if (OtherPlayerModelShow* rig = ShowRig()) rig->ShowModel();
}

void OtherPlayerModelShow::ShowModel() {
    const OtherPlayerData& other = OtherPlayerData::Instance();
    // The last player goes first, so that he doesn't stay in view if the new clothes can't be
    // made.
    mPlayerObject.DestroyModel();
    engine::SceneObject* body =
        ModelParent ? ShownModel::MakeModelOrWarn(other.GetDressModelID(), ShownModel::clothesWarning) : nullptr;
    if (!body) return;
    mPlayerObject.ReplaceModel(body, *ModelParent);
    mPlayerObject.ReplaceWeapon(ShownModel::MakeModelOrWarn(other.GetWeaponModelID(), ShownModel::weaponWarning),
                                other.Prof() == dualBladeProfession);
    // Without BasicInfo the player has no wings here, as their model depends on its fashion wing,
    // wing and profession.
    if (const auto& info = other.BasicInfo)
        mPlayerObject.ReplaceWings(ShownModel::MakeModelOrWarn(
            WornModels::GetWingModelID(info->FashionWing, info->Wing, info->Prof), ShownModel::wingWarning));
    mPlayerObject.Play("stand");
}

void NpcCameraShow::Describe(engine::Type<NpcCameraShow>& type) {
    using Npc = NpcCameraShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Npc::GetPrefabPath, &Npc::SetPrefabPath)
        .StaticField<&Npc::CurModeShow>("CurModeShow")
        .Field("modelParent", &Npc::ModelParent)
        .Statics<&Npc::ShowModel, &Npc::DestroyNpcCamera>()
        .Methods<&Npc::Show>();
}

void NpcCameraShow::ShowModel(const std::string& path) {
    if (NpcCameraShow* rig = ShowRig()) rig->Show(path);
}

void NpcCameraShow::Show(const std::string& path) {
    if (ModelParent) mPlayerObject.ReplaceModel(ShownModel::MakeFromTemplate(path), *ModelParent);
}

void NpcCameraShow::DestroyNpcCamera() {
    // `rig` refers to the shared CurModeShow itself, so setting it to null keeps later calls from
    // using the destroyed rig.
    auto& rig = CurModeShow();
    if (rig) engine::Runtime::Current().Destroy(&rig->Owner());
    rig = nullptr;
}

}  // namespace QEND
