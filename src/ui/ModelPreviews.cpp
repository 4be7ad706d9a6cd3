#include "ui/ModelPreviews.h"

#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "actor/SceneLoader.h"
#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "config/SkillConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "data/BagData.h"
#include "data/OtherPlayerData.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/render/Camera.h"
#include "engine/text/Numbers.h"
#include "fx/EfxAttachActionPool.h"
#include "res/GameObjPoolMgr.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

constexpr const char* stand = "stand";
constexpr GameEvent bagChanges[] = {GE_BAG_INFO, GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE};

engine::SceneObject* MakeOr(int32_t model, const char* warning) {
    engine::SceneObject* made = ShownModel::Make(model);
    if (!made && model > 0) log::Warning(warning, model);
    return made;
}
engine::SceneObject* MakeClothes(int32_t model) { return MakeOr(model, "加载衣服id:{0}失败"); }
engine::SceneObject* MakeWeapon(int32_t model) { return MakeOr(model, "加载武器id:{0}失败"); }
engine::SceneObject* MakeWing(int32_t model) { return MakeOr(model, "加载翅膀id:{0}失败"); }

engine::Vec3 TurnOf(const engine::PointerEvent* event, float degrees) {
    if (!event || event->movement.x == 0) return {};
    return {0, event->movement.x > 0 ? -degrees : degrees, 0};
}

void ListenTo(engine::Component& image, UIEventListener::PointerEventDelegate onDrag) {
    UIEventListener::Get(&image.Owner())->onDrag = std::move(onDrag);
}

}  // namespace

// --- The player

void PlayerModelShowInfo::Describe(engine::Type<PlayerModelShowInfo>& type) {
    using Show = PlayerModelShowInfo;
    type.Base<engine::Component>()
        .Constant("PrefabPath", std::string(PrefabPath))
        .StaticProperty("CurModeShow", &Show::CurModeShow, &Show::SetCurModeShow)
        .Field("ModelParent", &Show::ModelParent)
        .Field("CameraT", &Show::CameraT)
        .Property("mCarmera", &Show::mCarmera)
        .Static("ShowPlayerModel", &Show::ShowPlayerModel)
        .Static("SetCameraPosition", &Show::SetCameraPosition)
        .Static("SetCameraRotation", &Show::SetCameraRotation)
        .Static("HideModel", &Show::HideModel)
        .Static("PlayAnimation", &Show::PlayAnimation)
        .Static("HangZhenFa", &Show::HangZhenFa)
        .Static("HideZhenFa", &Show::HideZhenFa)
        .Static("ShowSkill", &Show::ShowSkill)
        .Static("AddSkillEffect", &Show::AddSkillEffect)
        .Static("Rotate", &Show::Rotate)
        .Static("TryFashion", &Show::TryFashion)
        .Static("TryGod", &Show::TryGod)
        .Static("CancelTryFashion", &Show::CancelTryFashion)
        .Method("ShowModel", &Show::ShowModel)
        .Method("ChangeClothes", &Show::ChangeClothes)
        .Method("ChangeWeapon", &Show::ChangeWeapon)
        .Method("ChangeWing", &Show::ChangeWing);
}

void PlayerModelShowInfo::ShowPlayerModel(float x, float y, float z, float rx, float ry, float rz, int32_t) {
    if (PlayerModelShowInfo* rig = ShowRig()) rig->ShowModel(x, y, z, rx, ry, rz);
}

void PlayerModelShowInfo::ShowModel(float x, float y, float z, float rx, float ry, float rz) {
    const PlayerData& player = PlayerData::Instance();
    ChangeClothes(player.GetDressModelID());
    ChangeWing(player.GetWingModelID());
    ChangeWeapon(player.GetWeaponModelID());
    m_model.Play(stand);
    if (!CameraT) return;
    CameraT->SetLocalPosition({x, y, z});
    CameraT->SetLocalAngles({rx, ry, rz});
}

void PlayerModelShowInfo::SetCameraPosition(float x, float y, float z) {
    if (auto* rig = Shown(); rig && rig->CameraT) rig->CameraT->SetLocalPosition({x, y, z});
}
void PlayerModelShowInfo::SetCameraRotation(float x, float y, float z) {
    if (auto* rig = Shown(); rig && rig->CameraT) rig->CameraT->SetLocalAngles({x, y, z});
}

void PlayerModelShowInfo::HideModel() { HideRig(); }

void PlayerModelShowInfo::OnEnabled() {
    for (GameEvent change : bagChanges)
        CoreEntry::gEventMgr()->AddListener(change, {this, &PlayerModelShowInfo::OnBagChange});
}

void PlayerModelShowInfo::OnDisabled() {
    for (GameEvent change : bagChanges) {
        if (auto events = CoreEntry::gEventMgr())
            events->RemoveListener(change, {this, &PlayerModelShowInfo::OnBagChange});
    }
    // It may be somebody else's by now, when its time was over.
    if (SkillEffect && SkillEffect->GetTransform().Parent() == &*ModelParent) SkillEffect->SetActive(false);
    SkillEffect = nullptr;
}

void PlayerModelShowInfo::OnBagChange(GameEvent, EventParameter* parameter) {
    const PlayerData& player = PlayerData::Instance();
    const int32_t bag = parameter ? parameter->intParameter : -1;
    if (bag == ITEM_BAG_TYPE_EQUIP) {
        ChangeClothes(player.GetDressModelID());
        ChangeWeapon(player.GetWeaponModelID());
    } else if (bag == ITEM_BAG_TYPE_ROLEITEM) {
        ChangeWing(player.GetWingModelID());
    }
}

void PlayerModelShowInfo::ChangeClothes(int32_t id) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (id == mCurClothesID || !ModelParent) return;
    if (m_model.body && player && CoreEntry::gMorphMgr()->IsInMorph(player->ServerID)) return;
    engine::SceneObject* clothes = MakeClothes(id);
    if (!clothes) return;
    m_model.standAction = stand;
    m_model.Put(clothes, *ModelParent);
    mCurClothesID = id;
    // What hung on the last body went with it.
    const int32_t weapon = std::exchange(mCurWeaponID, 0), wing = std::exchange(mCurWing, 0);
    ChangeWeapon(weapon);
    ChangeWing(wing);
    if (_objZhenFa) HangZhenFa(std::exchange(m_formation, 0));
    m_model.Play(stand);
}

void PlayerModelShowInfo::ChangeWeapon(int32_t id) {
    if (id == mCurWeaponID || !m_model.body) return;
    engine::SceneObject* weapon = MakeWeapon(id);
    if (!weapon && id != 0) return;
    m_model.HangWeapon(weapon, PlayerData::Instance().Job() == twoBlades);
    mCurWeaponID = id;
}

void PlayerModelShowInfo::ChangeWing(int32_t id) {
    if (id == mCurWing || !m_model.body) return;
    engine::SceneObject* wings = MakeWing(id);
    if (!wings && id != 0) return;
    m_model.HangWing(wings);
    mCurWing = id;
}

void PlayerModelShowInfo::Try(int32_t part, int32_t model) {
    if (part == 1) ChangeWeapon(model);
    if (part == 2) ChangeClothes(model);
    if (part == 3) ChangeWing(model);
}

void PlayerModelShowInfo::TryFashion(int32_t id) {
    const int32_t job = PlayerData::Instance().Job();
    if (auto* rig = Shown()) rig->Try(id % 10, ConfigManager::Instance().BagItem().GetFashionModelID(id, job, 0));
}

void PlayerModelShowInfo::TryGod(int32_t part, int32_t modelid) {
    if (auto* rig = Shown(); rig && modelid != 0) rig->Try(part, modelid);
}

void PlayerModelShowInfo::CancelTryFashion(int32_t part) {
    const PlayerData& player = PlayerData::Instance();
    const int32_t own[] = {0, player.GetWeaponModelID(), player.GetDressModelID(), player.GetWingModelID()};
    if (auto* rig = Shown(); rig && part >= 1 && part <= 3) rig->Try(part, own[part]);
}

void PlayerModelShowInfo::PlayAnimation(const std::string& name) {
    if (const auto* rig = Shown()) rig->m_model.PlayOnce(name);
}

void PlayerModelShowInfo::HangZhenFa(int32_t id) {
    auto& rig = CurModeShow();
    if (!rig) return;
    HideZhenFa(id);
    const auto model = Column<int32_t>(RawLuaConfig::Instance().GetRowData("t_zhenfa", id), "ui_show_sen");
    if (model == 0 || !rig->m_model.body) return;
    if (model != rig->m_formation || !rig->_objZhenFa) {
        engine::Runtime::Current().Destroy(rig->_objZhenFa);
        rig->_objZhenFa = ShownModel::Make(model);
        rig->m_formation = model;
    }
    if (!rig->_objZhenFa) return;
    engine::Transform& formation = rig->_objZhenFa->GetTransform();
    formation.SetParent(&rig->m_model.body->GetTransform(), false);
    formation.SetLocalPosition({});
    formation.SetLocalRotation({});
    rig->_objZhenFa->SetActive(true);
}

void PlayerModelShowInfo::HideZhenFa(int32_t) {
    auto& rig = CurModeShow();
    if (rig && rig->_objZhenFa) rig->_objZhenFa->SetActive(false);
}

void PlayerModelShowInfo::ShowSkill(int32_t id) {
    auto* rig = Shown();
    SkillConfig& tables = ConfigManager::Instance().Skill();
    const auto number = engine::TryParse<int32_t>(Column<std::string>(tables.GetSkillConfig(id), "skill_action"));
    const ConfigRow action = number ? tables.GetSkillActionConfig(*number) : ConfigRow();
    if (!rig || !action) return;
    rig->m_model.PlayOnce(action->Get<std::string>("animation"));
    AddSkillEffect(action);
}

void PlayerModelShowInfo::AddSkillEffect(const ConfigRow& actioncfg) {
    auto* rig = Shown();
    const auto name = Column<std::string>(actioncfg, "skilleffect");
    if (!rig || !rig->m_model.body || name.empty()) return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(name);
    if (!effect) return;
    engine::SceneObject& body = *rig->m_model.body;
    effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&body.GetTransform(),
                                                           Column<float>(actioncfg, "skillEfxLength"), false);
    engine::Transform& place = effect->GetTransform();
    if (Column<bool>(actioncfg, "isBind")) {
        const auto point = Column<std::string>(actioncfg, "hangPoint");
        engine::Transform* hang = point.empty() ? nullptr : CommonTools::DeepFindChild(body.GetTransform(), point);
        place.SetParent(hang ? hang : &body.GetTransform(), false);
        place.SetLocalPosition({});
        place.SetLocalRotation({});
    } else {
        place.SetParent(&*rig->ModelParent, false);
        place.SetPosition(body.GetTransform().Position());
        place.SetRotation(body.GetTransform().Rotation());
    }
    place.SetLocalScale({1, 1, 1});
    rig->SkillEffect = effect;
}

// --- Somebody else

void OtherPlayerModelShow::Describe(engine::Type<OtherPlayerModelShow>& type) {
    using Show = OtherPlayerModelShow;
    type.Base<engine::Component>()
        .Constant("PrefabPath", std::string(PrefabPath))
        .StaticProperty("CurModeShow", &Show::CurModeShow, &Show::SetCurModeShow)
        .Field("ModelParent", &Show::ModelParent)
        .Static("ShowOtherPlayerModel", &Show::ShowOtherPlayerModel)
        .Static("HideModel", &Show::HideModel)
        .Static("Rotate", &Show::Rotate)
        .Method("ShowModel", &Show::ShowModel);
}

void OtherPlayerModelShow::ShowOtherPlayerModel() {
    if (OtherPlayerModelShow* rig = ShowRig()) rig->ShowModel();
}

void OtherPlayerModelShow::ShowModel() {
    const OtherPlayerData& other = OtherPlayerData::Instance();
    m_model.Clear();
    engine::SceneObject* body = ModelParent ? MakeClothes(other.GetDressModelID()) : nullptr;
    if (!body) return;
    m_model.Put(body, *ModelParent);
    m_model.HangWeapon(MakeWeapon(other.GetWeaponModelID()), other.Prof() == twoBlades);
    if (const auto& he = other.BasicInfo)
        m_model.HangWing(MakeWing(SceneLoader::GetWingModelID(he->FashionWing, he->Wing, he->Prof)));
    m_model.Play(stand);
}

void NpcCameraShow::Describe(engine::Type<NpcCameraShow>& type) {
    using Npc = NpcCameraShow;
    type.Base<engine::Component>()
        .Constant("PrefabPath", std::string(PrefabPath))
        .StaticProperty("CurModeShow", &Npc::CurModeShow, &Npc::SetCurModeShow)
        .Field("modelParent", &Npc::ModelParent)
        .Static("ShowModel", &Npc::ShowModel)
        .Static("DestroyNpcCamera", &Npc::DestroyNpcCamera)
        .Method("Show", &Npc::Show);
}

void NpcCameraShow::ShowModel(const std::string& path) {
    if (NpcCameraShow* rig = ShowRig()) rig->Show(path);
}

void NpcCameraShow::Show(const std::string& path) {
    if (ModelParent) m_model.Put(ShownModel::MakeFrom(path), *ModelParent);
}

void NpcCameraShow::DestroyNpcCamera() {
    auto& rig = CurModeShow();
    if (rig) engine::Runtime::Current().Destroy(&rig->Owner());
    rig = nullptr;
}

// --- The mount

void RideModelShow::Describe(engine::Type<RideModelShow>& type) {
    using Ride = RideModelShow;
    type.Base<engine::Component>()
        .Constant("PrefabPath", std::string(PrefabPath))
        .StaticProperty("CurModeShow", &Ride::CurModeShow, &Ride::SetCurModeShow)
        .Field("ModelParent", &Ride::ModelParent)
        .Field("mStandActionName", &Ride::mStandActionName)
        .Field("mIdleActionName", &Ride::mIdleActionName)
        .Field("mEnterActionName", &Ride::mEnterActionName)
        .Static("ShowRideModel", &Ride::ShowRideModel)
        .Static("HideRideModel", &Ride::HideRideModel)
        .Static("Rotate", &Ride::Rotate)
        .Static("ShowEnterAnimation", &Ride::ShowEnterAnimation)
        .Static("ShowHorseActionAnimation", &Ride::ShowHorseActionAnimation)
        .Method("ShowModel", &Ride::ShowModel)
        .Method("SetCfgPosition", &Ride::SetCfgPosition)
        .Method("GetHorseModel", &Ride::GetHorseModel);
}

void RideModelShow::ShowRideModel(int32_t skin) {
    if (RideModelShow* rig = ShowRig()) rig->ShowModel(skin);
}

void RideModelShow::ShowModel(int32_t skin) {
    if (skin == mCurID || !ModelParent) return;
    const std::string path = ConfigManager::Instance().Ride().GetRideSkin(skin, true);
    engine::SceneObject* mount = ShownModel::MakeFrom(path);
    if (!mount) return log::Error("加载坐骑失败 skin:{0} path:{1}", skin, path);
    mCurID = skin;
    m_model.standAction = mStandActionName;
    m_model.Put(mount, *ModelParent);
    m_model.Play(mStandActionName);
    SetCfgPosition();
}

void RideModelShow::SetCfgPosition() {
    const int32_t model = ConfigManager::Instance().Ride().GetModelID(mCurID);
    if (ModelParent && model != 0) ShownModel::Pose(*ModelParent, ShownModel::RowOf(model));
}

void RideModelShow::Play(const std::string& clip) {
    const engine::ClipPlayer* player = m_model.Player();
    if (player && (clip == mEnterActionName || !player->IsPlaying(mEnterActionName))) m_model.PlayOnce(clip);
}

void RideModelShow::ShowEnterAnimation() {
    if (auto& rig = CurModeShow()) rig->Play(rig->mEnterActionName);
}
void RideModelShow::ShowHorseActionAnimation() {
    if (auto& rig = CurModeShow()) rig->Play(rig->mIdleActionName);
}

// --- The team

void TeamMemberModelShow::Describe(engine::Type<TeamMemberModelShow>& type) {
    using Member = TeamMemberModelShow;
    type.Base<engine::Component>()
        .Field("ModelParent", &Member::ModelParent)
        .Method("Init", &Member::Init)
        .Method("ShowDress", &Member::ShowDress)
        .Method("ShowWeapon", &Member::ShowWeapon)
        .Method("ShowWing", &Member::ShowWing);
}

void TeamMemberModelShow::Init(const engine::Ptr<MsgData_sTeamRole>& role) {
    ShowDress(SceneLoader::GetClothesModelID(role->FashionsDress, role->Dress, role->Prof, 0));
    ShowWeapon(SceneLoader::GetWeaponModelID(role->FashionsArms, role->HonourWeapon, role->MagicWeapon, role->Arms,
                                             role->Prof),
               role->Prof);
    ShowWing(SceneLoader::GetWingModelID(role->FashionsHead, role->Wing, role->Prof));
    m_model.Play("stand_UI");
}

void TeamMemberModelShow::ShowDress(int32_t dress) {
    if (dress == m_CurDress || !ModelParent) return;
    m_CurDress = dress;
    mCurWeaponID = mCurWing = 0;
    m_model.Put(MakeClothes(dress), *ModelParent);
}

void TeamMemberModelShow::ShowWeapon(int32_t weapon, int32_t prof) {
    if (m_model.body && std::exchange(mCurWeaponID, weapon) != weapon)
        m_model.HangWeapon(MakeWeapon(weapon), prof == twoBlades);
}

void TeamMemberModelShow::ShowWing(int32_t wing) {
    if (m_model.body && std::exchange(mCurWing, wing) != wing) m_model.HangWing(MakeWing(wing));
}

void TeamModelShow::Describe(engine::Type<TeamModelShow>& type) {
    using Team = TeamModelShow;
    type.Base<engine::Component>()
        .Constant("PrefabPath", std::string(PrefabPath))
        .StaticProperty("CurModeShow", &Team::CurModeShow, &Team::SetCurModeShow)
        .Field("TeamMembers", &Team::TeamMembers)
        .Static("ShowTeamModel", &Team::ShowTeamModel)
        .Static("HideTeamModel", &Team::HideTeamModel)
        .Static("Rotate", static_cast<void (*)(int32_t, const engine::Vec3&)>(&Team::Rotate))
        .Method("Refresh", &Team::Refresh);
}

void TeamModelShow::ShowTeamModel() {
    if (TeamModelShow* rig = ShowRig()) rig->Refresh();
}

void TeamModelShow::Refresh() {
    const auto& mates = TeamData::Instance().Members;
    for (size_t i = 0; i < TeamMembers.size(); ++i) {
        if (!TeamMembers[i]) continue;
        TeamMembers[i]->Owner().SetActive(i < mates.size());
        if (i < mates.size()) TeamMembers[i]->Init(mates[i]);
    }
}

void TeamModelShow::Rotate(int32_t index, const engine::Vec3& angles) {
    const auto* rig = Shown();
    if (!rig || index < 0 || static_cast<size_t>(index) >= rig->TeamMembers.size()) return;
    const auto& member = rig->TeamMembers[static_cast<size_t>(index)];
    if (!member || !member->Owner().ActiveInHierarchy() || !member->ModelParent) return;
    engine::Transform& table = *member->ModelParent;
    table.SetLocalRotation(table.LocalRotation() * engine::FromEuler(angles));
}

// --- On their images

void PlayerModelDragInfo::Describe(engine::Type<PlayerModelDragInfo>& type) {
    type.Base<engine::Component>()
        .Field("IsOther", &PlayerModelDragInfo::IsOther)
        .Method("DelaySetRaw", &PlayerModelDragInfo::DelaySetRaw);
}

void PlayerModelDragInfo::OnCreated() { ListenTo(*this, {this, &PlayerModelDragInfo::OnDrag}); }

// The panel's script may make the rig right after it opens.
void PlayerModelDragInfo::OnEnabled() { Schedule("DelaySetRaw", 0.001); }

void PlayerModelDragInfo::DelaySetRaw() {
    if (const auto& rig = PlayerModelShowInfo::CurModeShow()) ShownModel::ShowPicture(Owner(), rig->mCarmera());
}

void PlayerModelDragInfo::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    PlayerModelShowInfo::Rotate(TurnOf(event, 8));
}

void PlayerModelDrag::Describe(engine::Type<PlayerModelDrag>& type) {
    type.Base<engine::Component>().Field("IsOther", &PlayerModelDrag::IsOther);
}

void PlayerModelDrag::OnCreated() { ListenTo(*this, {this, &PlayerModelDrag::OnDrag}); }

void PlayerModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    const engine::Vec3 turn = TurnOf(event, 8);
    IsOther ? OtherPlayerModelShow::Rotate(turn) : PlayerModelShowInfo::Rotate(turn);
}

void RideModelDrag::Describe(engine::Type<RideModelDrag>& type) {
    type.Base<engine::Component>().Method("DelaySetRaw", &RideModelDrag::DelaySetRaw);
}

void RideModelDrag::OnCreated() {
    ListenTo(*this, {this, &RideModelDrag::OnDrag});
    UIEventListener::Get(&Owner())->onPointerClick = {this, &RideModelDrag::OnClick};
}

void RideModelDrag::OnEnabled() { Schedule("DelaySetRaw", 0.001); }

void RideModelDrag::DelaySetRaw() {
    if (const auto& rig = RideModelShow::CurModeShow())
        ShownModel::ShowPicture(Owner(), ShownModel::CameraOf(rig->Owner()));
}

void RideModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    RideModelShow::Rotate(TurnOf(event, 4));
}

void TeamModelDrag::Describe(engine::Type<TeamModelDrag>& type) {
    type.Base<engine::Component>().Field("Index", &TeamModelDrag::Index);
}

void TeamModelDrag::OnCreated() { ListenTo(*this, {this, &TeamModelDrag::OnDrag}); }

void TeamModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    TeamModelShow::Rotate(Index, TurnOf(event, 8));
}

}  // namespace QEND
