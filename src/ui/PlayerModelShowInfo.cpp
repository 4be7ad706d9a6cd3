#include "ui/PlayerModelShowInfo.h"

#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/BagType.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "config/SkillConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "engine/text/Numbers.h"
#include "fx/EfxAttachActionPool.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

constexpr GameEvent bagChanges[] = {GE_BAG_INFO, GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE};

// Returns the models that the player wears now, by the numbers of the parts. There is no part 0.
std::array<int32_t, 4> OwnLook() {
    const PlayerData& player = PlayerData::Instance();
    return {0, player.GetWeaponModelID(), player.GetDressModelID(), player.GetWingModelID()};
}

// The number of the last request to show the player. His rig loads in the background; an older request is dropped when
// it comes.
struct PlayerWish {
    uint32_t number = 0;
};

}  // namespace

void PlayerModelShowInfo::Describe(engine::Type<PlayerModelShowInfo>& type) {
    using Show = PlayerModelShowInfo;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Show::GetPrefabPath, &Show::SetPrefabPath)
        .StaticState<&Show::CurModeShow>("CurModeShow")
        .Fields<&Show::ModelParent, &Show::CameraT>()
        .States<&Show::mCarmera>()
        .Statics<&Show::ShowPlayerModel, &Show::SetCameraPosition, &Show::SetCameraRotation, &Show::HideModel,
                 &Show::PlayAnimation, &Show::HangZhenFa, &Show::HideZhenFa, &Show::ShowSkill, &Show::AddSkillEffect,
                 &Show::Rotate, &Show::TryFashion, &Show::TryGod, &Show::CancelTryFashion>()
        .Methods<&Show::ShowModel, &Show::ChangeClothes, &Show::ChangeWeapon, &Show::ChangeWing>();
}

void PlayerModelShowInfo::ShowPlayerModel(float x, float y, float z, float rx, float ry, float rz, int32_t) {
    const uint32_t number = ++engine::Shared<PlayerWish>().number;
    auto show = [=](const engine::Value& rigThere) {
        if (rigThere.IsNone() || number != engine::Shared<PlayerWish>().number) return;
        if (PlayerModelShowInfo* rig = ShowRig()) rig->ShowModel(x, y, z, rx, ry, rz);
    };
    if (CurModeShow()) return show(engine::ToValue(true));
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(GetPrefabPath(), show);
}

void PlayerModelShowInfo::ShowModel(float x, float y, float z, float rx, float ry, float rz) {
    m_own = OwnLook();
    ChangeClothes(m_own[2]);
    ChangeWing(m_own[3]);
    ChangeWeapon(m_own[1]);
    mPlayerObject.Play("stand");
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

void PlayerModelShowInfo::HideModel() {
    ++engine::Shared<PlayerWish>().number;
    HideRig();
}

void PlayerModelShowInfo::OnCreated() { mCarmera = ShownModel::CameraOf(Owner()); }

void PlayerModelShowInfo::OnEnabled() {
    auto events = CoreEntry::gEventMgr();
    for (GameEvent change : bagChanges) events->AddListener(change, {this, &PlayerModelShowInfo::OnBagChange});
    events->AddListener(GE_SC_PLAYER_SHOW_CHANGED, {this, &PlayerModelShowInfo::OnLookChange});
    events->AddListener(GE_SC_CHANGE_END, {this, &PlayerModelShowInfo::OnMorphEnd});
}

void PlayerModelShowInfo::OnDisabled() {
    if (auto events = CoreEntry::gEventMgr()) {
        for (GameEvent change : bagChanges) events->RemoveListener(change, {this, &PlayerModelShowInfo::OnBagChange});
        events->RemoveListener(GE_SC_PLAYER_SHOW_CHANGED, {this, &PlayerModelShowInfo::OnLookChange});
        events->RemoveListener(GE_SC_CHANGE_END, {this, &PlayerModelShowInfo::OnMorphEnd});
    }
    ReturnEffect();
}

// --- Clothes, weapon and wings

void PlayerModelShowInfo::OnBagChange(GameEvent, EventParameter* parameter) {
    const int32_t bag = parameter ? parameter->intParameter : -1;
    m_own = OwnLook();
    if (bag == ITEM_BAG_TYPE_EQUIP) {
        ChangeClothes(m_own[2]);
        ChangeWeapon(m_own[1]);
    } else if (bag == ITEM_BAG_TYPE_ROLEITEM) {
        ChangeWing(m_own[3]);
    }
}

// Fashion raises no event of a bag. Sets only the parts that have changed: the player may be trying something on at
// others.
void PlayerModelShowInfo::OnLookChange(GameEvent, EventParameter*) {
    const auto before = std::exchange(m_own, OwnLook());
    for (int32_t part = 1; part <= 3; ++part) {
        const auto at = static_cast<size_t>(part);
        if (m_own[at] != before[at]) Try(part, m_own[at]);
    }
}

void PlayerModelShowInfo::OnMorphEnd(GameEvent, EventParameter*) { ChangeClothes(m_afterMorph); }

void PlayerModelShowInfo::Ask(Part& part, int32_t id, const char* warning, Install install) {
    if (id == part.asked) return;
    part.asked = id;
    part.load.Cancel();
    if (id == part.shown) return;
    if (id == 0) {
        part.shown = 0;
        return (this->*install)(nullptr);
    }
    auto none = [&part] { part.asked = part.shown; };
    const ConfigRow row = ConfigManager::Instance().Common().GetModelConfig(id);
    if (!row) return none();
    part.load.Start(*this, ShownModel::PathOf(row), [=, this, &part](const engine::Ptr<engine::Template>& loaded) {
        engine::SceneObject* model = ModelParent ? ShownModel::MakeFrom(loaded) : nullptr;
        if (!model) {
            none();
            return log::Warning(warning, id);
        }
        part.shown = id;
        (this->*install)(model);
    });
}

void PlayerModelShowInfo::ChangeClothes(int32_t id) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (id == 0) return;
    const bool morphed = player && CoreEntry::gMorphMgr()->IsInMorph(player->ServerID);
    m_afterMorph = morphed && mPlayerObject.body ? id : 0;
    if (m_afterMorph == 0) Ask(mCurClothesID, id, ShownModel::noClothes, &PlayerModelShowInfo::PutOn);
}

void PlayerModelShowInfo::PutOn(engine::SceneObject* clothes) {
    ReturnEffect();
    mPlayerObject.standAction = "stand";
    mPlayerObject.Put(clothes, *ModelParent);
    mPlayerObject.Play("stand");
    // The weapon and the wings were destroyed with the last body.
    auto renew = [](Part& part) {
        part.load.Cancel();
        part.shown = 0;
        return std::exchange(part.asked, 0);
    };
    ChangeWeapon(renew(mCurWeaponID));
    ChangeWing(renew(mCurWing));
    ShowFormation();
}

// Without a body, the weapon and the wings wait for one.
void PlayerModelShowInfo::ChangeWeapon(int32_t id) {
    if (mPlayerObject.body)
        Ask(mCurWeaponID, id, ShownModel::noWeapon, &PlayerModelShowInfo::TakeUp);
    else
        mCurWeaponID.asked = id;
}
void PlayerModelShowInfo::ChangeWing(int32_t id) {
    if (mPlayerObject.body)
        Ask(mCurWing, id, ShownModel::noWing, &PlayerModelShowInfo::Hang);
    else
        mCurWing.asked = id;
}

void PlayerModelShowInfo::TakeUp(engine::SceneObject* weapon) {
    mPlayerObject.HangWeapon(weapon, PlayerData::Instance().Job() == twoBlades);
}
void PlayerModelShowInfo::Hang(engine::SceneObject* wings) { mPlayerObject.HangWing(wings); }

void PlayerModelShowInfo::Try(int32_t part, int32_t model) {
    if (part == 1) ChangeWeapon(model);
    if (part == 2) ChangeClothes(model);
    if (part == 3) ChangeWing(model);
}

void PlayerModelShowInfo::TryFashion(int32_t id) {
    TryGod(id % 10, ConfigManager::Instance().BagItem().GetFashionModelID(id, PlayerData::Instance().Job(), 0));
}

void PlayerModelShowInfo::TryGod(int32_t part, int32_t modelid) {
    if (auto* rig = Shown(); rig && modelid != 0) rig->Try(part, modelid);
}

void PlayerModelShowInfo::CancelTryFashion(int32_t part) {
    if (auto* rig = Shown(); rig && part >= 1 && part <= 3) rig->Try(part, OwnLook()[static_cast<size_t>(part)]);
}

// --- Animations and effects

void PlayerModelShowInfo::PlayAnimation(const std::string& name) {
    if (const auto* rig = Shown()) rig->mPlayerObject.PlayOnce(name);
}

void PlayerModelShowInfo::HangZhenFa(int32_t id) {
    auto& rig = CurModeShow();
    if (!rig) return;
    rig->m_formation = id;
    rig->ShowFormation();
}

void PlayerModelShowInfo::HideZhenFa(int32_t) { HangZhenFa(0); }

void PlayerModelShowInfo::ShowFormation() {
    m_formationLoad.Cancel();
    if (_objZhenFa) _objZhenFa->SetActive(false);
    if (m_formation == 0 || !mPlayerObject.body) return;
    RawLuaConfig& tables = RawLuaConfig::Instance();
    const auto model = Column<int32_t>(tables.GetRowData("t_zhenfa", m_formation), "ui_show_sen");
    const ConfigRow row = model != 0 ? tables.GetRowData("t_model", model) : ConfigRow();
    if (!row) return;
    if (_objZhenFa && model == _ui_show_sen) return _objZhenFa->SetActive(true);
    m_formationLoad.Start(*this, ShownModel::PathOf(row), [this, model](const engine::Ptr<engine::Template>& loaded) {
        engine::Runtime::Current().Destroy(_objZhenFa);
        _objZhenFa = ShownModel::MakeFrom(loaded);
        _ui_show_sen = model;
        if (!_objZhenFa) return;
        engine::Transform& formation = _objZhenFa->GetTransform();
        formation.SetParent(&mPlayerObject.body->GetTransform(), false);
        formation.SetLocalPosition({});
        formation.SetLocalRotation({});
        _objZhenFa->SetActive(true);
    });
}

void PlayerModelShowInfo::ShowSkill(int32_t id) {
    auto* rig = Shown();
    SkillConfig& tables = ConfigManager::Instance().Skill();
    const auto number = engine::TryParse<int32_t>(Column<std::string>(tables.GetSkillConfig(id), "skill_action"));
    const ConfigRow action = number ? tables.GetSkillActionConfig(*number) : ConfigRow();
    if (!rig || !action) return;
    rig->mPlayerObject.PlayOnce(action->Get<std::string>("animation"));
    AddSkillEffect(action);
}

void PlayerModelShowInfo::AddSkillEffect(const ConfigRow& actioncfg) {
    auto* rig = Shown();
    if (rig) rig->ReturnEffect();
    const auto name = Column<std::string>(actioncfg, "skilleffect");
    if (!rig || !rig->mPlayerObject.body || name.empty()) return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(name);
    if (!effect) return;
    engine::SceneObject& body = *rig->mPlayerObject.body;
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

// An effect whose time is over has gone back to the pool by itself, and may belong to somebody else by now.
void PlayerModelShowInfo::ReturnEffect() {
    if (SkillEffect && SkillEffect->GetTransform().IsBelow(GetTransform()))
        CoreEntry::gGameObjPoolMgr()->End(SkillEffect);
    SkillEffect = nullptr;
}

}  // namespace QEND
