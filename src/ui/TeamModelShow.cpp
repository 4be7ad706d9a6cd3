/*
 * Dresses the models of the player's team on a preview rig. ShowTeamModel gets the rig, Refresh
 * pairs its slots with the members in TeamData by position, and Init turns the looks of a role
 * into model numbers and shows them. Clothes must come before weapon and wings, because these need
 * a body and a new body resets their remembered numbers.
 */
#include "ui/TeamModelShow.h"

#include "config/ActorConfig.h"
#include "config/WornModels.h"
#include "data/TeamData.h"

namespace QEND {

void TeamMemberModelShow::Describe(engine::Type<TeamMemberModelShow>& type) {
    using Member = TeamMemberModelShow;
    type.Base<engine::Component>()
        .Fields<&Member::ModelParent>()
        .Methods<&Member::Init, &Member::ShowDress, &Member::ShowWeapon, &Member::ShowWing>();
}

void TeamMemberModelShow::Init(const engine::Ptr<MsgData_sTeamRole>& role) {
    ShowDress(WornModels::GetClothesModelID(role->FashionsDress, role->Dress, role->Prof, 0));
    ShowWeapon(
        WornModels::GetWeaponModelID(role->FashionsArms, role->HonourWeapon, role->MagicWeapon, role->Arms, role->Prof),
        role->Prof);
    ShowWing(WornModels::GetWingModelID(role->FashionsHead, role->Wing, role->Prof));
    mPlayerObject.Play("stand_UI");
}

void TeamMemberModelShow::ShowDress(int32_t modelId) {
    // The same number is tried again as long as there is no body, so a model that couldn't be made
    // before gets another chance.
    if ((modelId == m_CurDress && mPlayerObject.body) || !ModelParent) return;
    m_CurDress = modelId;
    // With these at zero, the next ShowWeapon and ShowWing don't take an unchanged number for one
    // already shown, and attach it to the new body.
    mCurWeaponID = mCurWing = 0;
    mPlayerObject.ReplaceModel(ShownModel::MakeModelOrWarn(modelId, ShownModel::clothesWarning), *ModelParent);
}

void TeamMemberModelShow::ShowWeapon(int32_t modelId, int32_t prof) {
    // Returns without noting the number, so the weapon is still asked for once a body exists.
    if (!mPlayerObject.body || modelId == mCurWeaponID) return;
    engine::SceneObject* object = ShownModel::MakeModelOrWarn(modelId, ShownModel::weaponWarning);
    mCurWeaponID = object ? modelId : 0;  // a weapon that can't be made yet is asked for again
    mPlayerObject.ReplaceWeapon(object, prof == dualBladeProfession);
}

void TeamMemberModelShow::ShowWing(int32_t modelId) {
    if (!mPlayerObject.body || modelId == mCurWing) return;
    engine::SceneObject* object = ShownModel::MakeModelOrWarn(modelId, ShownModel::wingWarning);
    // As with weapons, zero after a failure lets the next call try the same wings again. The null
    // object is still passed on below.
    mCurWing = object ? modelId : 0;
    mPlayerObject.ReplaceWings(object);
}

void TeamModelShow::Describe(engine::Type<TeamModelShow>& type) {
    using Team = TeamModelShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Team::GetPrefabPath, &Team::SetPrefabPath)
        .StaticField<&Team::CurModeShow>("CurModeShow")
        .Fields<&Team::TeamMembers>()
        .Statics<&Team::ShowTeamModel, &Team::HideTeamModel>()
        .Static("Rotate", static_cast<void (*)(int32_t, const engine::Vec3&)>(&Team::Rotate))
        .Methods<&Team::Refresh>();
}

void TeamModelShow::ShowTeamModel() {
    if (TeamModelShow* rig = ShowRig()) rig->Refresh();
}

void TeamModelShow::Refresh() {
    const auto& mates = TeamData::Instance().Members;
    // With four slots and three members, slots 0 to 2 are filled and slot 3 is switched off. An
    // empty reference keeps its place, so the member at that position is not shown.
    for (size_t i = 0; i < TeamMembers.size(); ++i) {
        if (!TeamMembers[i]) continue;
        TeamMembers[i]->Owner().SetActive(i < mates.size());
        if (i < mates.size()) TeamMembers[i]->Init(mates[i]);
    }
}

void TeamModelShow::Rotate(int32_t index, const engine::Vec3& angles) {
    const auto* rig = FindVisibleRig();
    if (!rig || index < 0 || static_cast<size_t>(index) >= rig->TeamMembers.size()) return;
    const auto& member = rig->TeamMembers[static_cast<size_t>(index)];
    // Refresh switches off slots without a member, so these are not turned.
    if (!member || !member->Owner().ActiveInHierarchy() || !member->ModelParent) return;
    engine::Transform& turntable = *member->ModelParent;
    // The angles are a step from the present rotation, not a target: two calls with 10 around the
    // same axis turn the model by 20.
    turntable.SetLocalRotation(turntable.LocalRotation() * engine::FromEuler(angles));
}

}  // namespace QEND
