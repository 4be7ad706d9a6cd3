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
    mPlayerObject.Clear();
    engine::SceneObject* body =
        ModelParent ? ShownModel::MakePart(other.GetDressModelID(), ShownModel::noClothes) : nullptr;
    if (!body) return;
    mPlayerObject.ReplaceModel(body, *ModelParent);
    mPlayerObject.AttachWeapon(ShownModel::MakePart(other.GetWeaponModelID(), ShownModel::noWeapon),
                               other.Prof() == dualBladeProfession);
    if (const auto& he = other.BasicInfo)
        mPlayerObject.AttachWings(
            ShownModel::MakePart(WornModels::GetWingModelID(he->FashionWing, he->Wing, he->Prof), ShownModel::noWing));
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
    if (ModelParent) mPlayerObject.ReplaceModel(ShownModel::MakeFrom(path), *ModelParent);
}

void NpcCameraShow::DestroyNpcCamera() {
    auto& rig = CurModeShow();
    if (rig) engine::Runtime::Current().Destroy(&rig->Owner());
    rig = nullptr;
}

}  // namespace QEND
