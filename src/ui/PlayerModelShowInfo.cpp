/*
 * Builds the preview of the player from clothes, weapon and wings, and keeps it up to date through
 * events while the rig is enabled. Requests for a part go through ChangePart or the Change
 * functions to LoadPart, which loads the model in the background and then calls a Replace
 * function. The clothes are the body, and everything else hangs on it: ReplaceBody therefore asks
 * again for weapon, wings and disc. What the player wears is kept apart from what is shown, so
 * that he can try things on. Most static functions do nothing while no rig is visible.
 */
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

// One handler, OnBagChange, serves all of these. OnEnabled and OnDisabled both go through this
// list, so an event added here is also removed again.
constexpr GameEvent bagChanges[] = {GE_BAG_INFO, GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE};

// Returns the models that the player wears now, by the numbers of the parts. There is no part 0.
std::array<int32_t, 4> WornModelIds() {
    const PlayerData& player = PlayerData::Instance();
    return {0, player.GetWeaponModelID(), player.GetDressModelID(), player.GetWingModelID()};
}

// The number of the last request to show the player. His rig loads in the background; an older request is dropped when
// it comes.
struct PlayerRequest {
    uint32_t number = 0;
};

}  // namespace

void PlayerModelShowInfo::Describe(engine::Type<PlayerModelShowInfo>& type) {
    using Show = PlayerModelShowInfo;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Show::GetPrefabPath, &Show::SetPrefabPath)
        .StaticField<&Show::CurModeShow>("CurModeShow")
        .Fields<&Show::ModelParent, &Show::CameraT>()
        .ScriptOnlyFields<&Show::mCarmera>()
        .Statics<&Show::ShowPlayerModel, &Show::SetCameraPosition, &Show::SetCameraRotation, &Show::HideModel,
                 &Show::PlayAnimation, &Show::HangZhenFa, &Show::HideZhenFa, &Show::ShowSkill, &Show::AddSkillEffect,
                 &Show::Rotate, &Show::TryFashion, &Show::TryGod, &Show::CancelTryFashion>()
        .Methods<&Show::ShowModel, &Show::ChangeClothes, &Show::ChangeWeapon, &Show::ChangeWing>();
}

void PlayerModelShowInfo::ShowPlayerModel(float x, float y, float z, float rx, float ry, float rz, int32_t) {
    // Each call takes a new number, and the callback goes on only if its number is still the last.
    // With calls 5 and 6 under way, the template that comes for 5 is dropped, and only 6 places
    // the camera.
    const uint32_t number = ++engine::Shared<PlayerRequest>().number;
    auto show = [=](const engine::Value& rigTemplate) {
        if (rigTemplate.IsNone() || number != engine::Shared<PlayerRequest>().number) return;
        if (PlayerModelShowInfo* rig = ShowRig()) rig->ShowModel(x, y, z, rx, ry, rz);
    };
    // With a rig there is nothing to wait for. The value `true` only has to pass the callback's
    // test for None.
    if (CurModeShow()) return show(engine::ToValue(true));
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(GetPrefabPath(), show);
}

void PlayerModelShowInfo::ShowModel(float x, float y, float z, float rx, float ry, float rz) {
    // Remembered first, because OnLookChange compares with it later. On a new rig only the clothes
    // start to load here; wings and weapon are noted, and ReplaceBody asks for them once there is
    // a body.
    m_wornModelIds = WornModelIds();
    ChangeClothes(m_wornModelIds[2]);
    ChangeWing(m_wornModelIds[3]);
    ChangeWeapon(m_wornModelIds[1]);
    mPlayerObject.Play("stand");
    if (!CameraT) return;
    CameraT->SetLocalPosition({x, y, z});
    CameraT->SetLocalAngles({rx, ry, rz});
}

void PlayerModelShowInfo::SetCameraPosition(float x, float y, float z) {
    if (auto* rig = FindVisibleRig(); rig && rig->CameraT) rig->CameraT->SetLocalPosition({x, y, z});
}
void PlayerModelShowInfo::SetCameraRotation(float x, float y, float z) {
    if (auto* rig = FindVisibleRig(); rig && rig->CameraT) rig->CameraT->SetLocalAngles({x, y, z});
}

void PlayerModelShowInfo::HideModel() {
    // Also drops a rig that is still loading: if ShowPlayerModel took number 5, this makes it 6,
    // and the rig doesn't appear after it was hidden.
    ++engine::Shared<PlayerRequest>().number;
    HideRig();
}

void PlayerModelShowInfo::OnCreated() { mCarmera = ShownModel::FindCameraBelow(Owner()); }

void PlayerModelShowInfo::OnEnabled() {
    // Changes that happen while the rig is disabled are not heard. ShowModel makes up for that, as
    // it reads the worn models anew.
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
    // The effect belongs to the pool, so it must not stay behind on a disabled rig.
    ReturnSkillEffectToPool();
}

// --- Clothes, weapon and wings

void PlayerModelShowInfo::OnBagChange(GameEvent, EventParameter* parameter) {
    const int32_t bag = parameter ? parameter->intParameter : -1;
    // Unlike OnLookChange, this sets the parts of the bag even if their models are the same as
    // before, which also ends trying on clothes, weapon or wings.
    m_wornModelIds = WornModelIds();
    if (bag == ITEM_BAG_TYPE_EQUIP) {
        ChangeClothes(m_wornModelIds[2]);
        ChangeWeapon(m_wornModelIds[1]);
    } else if (bag == ITEM_BAG_TYPE_ROLEITEM) {
        ChangeWing(m_wornModelIds[3]);
    }
}

// Fashion raises no event of a bag. Sets only the parts that have changed: the player may be trying something on at
// others.
void PlayerModelShowInfo::OnLookChange(GameEvent, EventParameter*) {
    // Stores the new models and keeps the old ones to compare. From {0, 11, 20, 30} to {0, 11, 21,
    // 30} only part 2 is changed, and a weapon that is being tried on stays.
    const auto before = std::exchange(m_wornModelIds, WornModelIds());
    for (int32_t part = 1; part <= 3; ++part) {
        const auto index = static_cast<size_t>(part);
        if (m_wornModelIds[index] != before[index]) ChangePart(part, m_wornModelIds[index]);
    }
}

// With no clothes waiting this passes 0, which ChangeClothes ignores. If the player is still
// transformed, the clothes go on waiting.
void PlayerModelShowInfo::OnMorphEnd(GameEvent, EventParameter*) { ChangeClothes(m_clothesAfterMorph); }

void PlayerModelShowInfo::LoadPart(Part& part, int32_t modelId, const char* warningFormat, ReplaceFunction replace) {
    // Compares with the model asked for last, not with the one shown, so a repeated request
    // doesn't start the load again. If 5 is shown and 7 is loading, a request for 5 cancels the
    // load and returns two lines further down, as 5 is still there. `part` must be a field of this
    // object, because the callback keeps a reference to it.
    if (modelId == part.requestedModelId) return;
    part.requestedModelId = modelId;
    part.load.Cancel();
    if (modelId == part.shownModelId) return;
    if (modelId == 0) {
        part.shownModelId = 0;
        return (this->*replace)(nullptr);
    }
    // After a failure the old model stays, and the request is set back to it. Otherwise the same
    // model could not be asked for again, because it would count as requested already.
    auto keepShownModel = [&part] { part.requestedModelId = part.shownModelId; };
    const ConfigRow row = ConfigManager::Instance().Common().GetModelConfig(modelId);
    if (!row) return keepShownModel();
    part.load.Start(*this, ShownModel::GetTemplatePath(row),
                    [=, this, &part](const engine::Ptr<engine::Template>& loaded) {
                        engine::SceneObject* model = ModelParent ? ShownModel::MakeFromTemplate(loaded) : nullptr;
                        if (!model) {
                            keepShownModel();
                            return log::Warning(warningFormat, modelId);
                        }
                        part.shownModelId = modelId;
                        (this->*replace)(model);
                    });
}

void PlayerModelShowInfo::ChangeClothes(int32_t modelId) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (modelId == 0) return;
    const bool morphed = player && CoreEntry::gMorphMgr()->IsInMorph(player->ServerID);
    // Clothes wait only if there is a body to show meanwhile; without one they load even while the
    // player is transformed. A later request replaces the waiting one: after 21 and then 22, only
    // 22 is put on at the end. A request that needn't wait sets the field to 0, so that older
    // clothes don't come back.
    m_clothesAfterMorph = morphed && mPlayerObject.body ? modelId : 0;
    if (m_clothesAfterMorph == 0)
        LoadPart(mCurClothesID, modelId, ShownModel::clothesWarning, &PlayerModelShowInfo::ReplaceBody);
}

void PlayerModelShowInfo::ReplaceBody(engine::SceneObject* clothes) {
    // Must come before ReplaceModel, since the effect may hang on the old body and would be
    // destroyed with it. `clothes` is not null here: ChangeClothes lets no 0 through, and LoadPart
    // calls this only with a model and a ModelParent.
    ReturnSkillEffectToPool();
    mPlayerObject.standAction = "stand";
    mPlayerObject.ReplaceModel(clothes, *ModelParent);
    mPlayerObject.Play("stand");
    // The weapon and the wings were destroyed with the last body.
    auto resetPart = [](Part& part) {
        // Both numbers must become 0, or LoadPart would take the part for unchanged. A weapon 11
        // gives back 11 and is then loaded anew for this body. As it is the requested model that
        // is given back, something that is being tried on survives a change of clothes.
        part.load.Cancel();
        part.shownModelId = 0;
        return std::exchange(part.requestedModelId, 0);
    };
    ChangeWeapon(resetPart(mCurWeaponID));
    ChangeWing(resetPart(mCurWing));
    UpdateDisc();
}

// Without a body, the weapon and the wings wait for one.
void PlayerModelShowInfo::ChangeWeapon(int32_t modelId) {
    // The number noted in the other branch is what ReplaceBody later takes out and passes in here
    // again.
    if (mPlayerObject.body)
        LoadPart(mCurWeaponID, modelId, ShownModel::weaponWarning, &PlayerModelShowInfo::ReplaceWeapon);
    else
        mCurWeaponID.requestedModelId = modelId;
}
void PlayerModelShowInfo::ChangeWing(int32_t modelId) {
    if (mPlayerObject.body)
        LoadPart(mCurWing, modelId, ShownModel::wingWarning, &PlayerModelShowInfo::ReplaceWings);
    else
        mCurWing.requestedModelId = modelId;
}

void PlayerModelShowInfo::ReplaceWeapon(engine::SceneObject* weapon) {
    mPlayerObject.ReplaceWeapon(weapon, PlayerData::Instance().Job() == dualBladeProfession);
}
void PlayerModelShowInfo::ReplaceWings(engine::SceneObject* wings) { mPlayerObject.ReplaceWings(wings); }

void PlayerModelShowInfo::ChangePart(int32_t partNumber, int32_t modelId) {
    // Other numbers do nothing. TryGod relies on that, as it passes its number on unchecked.
    if (partNumber == 1) ChangeWeapon(modelId);
    if (partNumber == 2) ChangeClothes(modelId);
    if (partNumber == 3) ChangeWing(modelId);
}

void PlayerModelShowInfo::TryFashion(int32_t fashionId) {
    // The last digit of the id is the number of the part: 1042 % 10 is 2, the clothes.
    TryGod(fashionId % 10,
           ConfigManager::Instance().BagItem().GetFashionModelID(fashionId, PlayerData::Instance().Job(), 0));
}

void PlayerModelShowInfo::TryGod(int32_t partNumber, int32_t modelid) {
    // Model 0 is dropped here, because ChangePart would take off the weapon or the wings for it.
    if (auto* rig = FindVisibleRig(); rig && modelid != 0) rig->ChangePart(partNumber, modelid);
}

void PlayerModelShowInfo::CancelTryFashion(int32_t partNumber) {
    // The number is an index into an array of four here, so its range must be checked first.
    if (auto* rig = FindVisibleRig(); rig && partNumber >= 1 && partNumber <= 3)
        rig->ChangePart(partNumber, WornModelIds()[static_cast<size_t>(partNumber)]);
}

// --- Animations and effects

void PlayerModelShowInfo::PlayAnimation(const std::string& name) {
    if (const auto* rig = FindVisibleRig()) rig->mPlayerObject.CrossFadeThenStand(name);
}

void PlayerModelShowInfo::HangZhenFa(int32_t discId) {
    // Takes the rig even if it isn't visible. The number is kept without a body too, and
    // ReplaceBody shows the disc when one comes.
    auto& rig = CurModeShow();
    if (!rig) return;
    rig->m_discId = discId;
    rig->UpdateDisc();
}

void PlayerModelShowInfo::HideZhenFa(int32_t) { HangZhenFa(0); }

void PlayerModelShowInfo::UpdateDisc() {
    m_discLoad.Cancel();
    // Hidden before the tests below, so that no old disc stays if there is none to show. The
    // object is kept: when the same model is asked for again, it is only switched on, without a
    // load.
    if (_objZhenFa) _objZhenFa->SetActive(false);
    if (m_discId == 0 || !mPlayerObject.body) return;
    RawLuaConfig& tables = RawLuaConfig::Instance();
    // The row of the disc names a model, and the path comes from that model's own row. If either
    // is missing, no disc is shown.
    const auto model = Column<int32_t>(tables.GetRowData("t_zhenfa", m_discId), "ui_show_sen");
    const ConfigRow row = model != 0 ? tables.GetRowData("t_model", model) : ConfigRow();
    if (!row) return;
    if (_objZhenFa && model == _ui_show_sen) return _objZhenFa->SetActive(true);
    m_discLoad.Start(*this, ShownModel::GetTemplatePath(row),
                     [this, model](const engine::Ptr<engine::Template>& loaded) {
                         // If no object can be made, _objZhenFa is null, and the next UpdateDisc
                         // tries again although _ui_show_sen has the number already.
                         engine::Runtime::Current().Destroy(_objZhenFa);
                         _objZhenFa = ShownModel::MakeFromTemplate(loaded);
                         _ui_show_sen = model;
                         if (!_objZhenFa) return;
                         engine::Transform& disc = _objZhenFa->GetTransform();
                         // The load was started with a body. ReplaceBody calls UpdateDisc, which
                         // cancels a load that is under way, so the disc isn't hung on a body that
                         // has been replaced.
                         disc.SetParent(&mPlayerObject.body->GetTransform(), false);
                         disc.SetLocalPosition({});
                         disc.SetLocalRotation({});
                         _objZhenFa->SetActive(true);
                     });
}

void PlayerModelShowInfo::ShowSkill(int32_t skillId) {
    auto* rig = FindVisibleRig();
    SkillConfig& tables = ConfigManager::Instance().Skill();
    const auto actionId =
        engine::TryParse<int32_t>(Column<std::string>(tables.GetSkillConfig(skillId), "skill_action"));
    const ConfigRow action = actionId ? tables.GetSkillActionConfig(*actionId) : ConfigRow();
    if (!rig || !action) return;
    rig->mPlayerObject.CrossFadeThenStand(action->Get<std::string>("animation"));
    AddSkillEffect(action);
}

void PlayerModelShowInfo::AddSkillEffect(const ConfigRow& actioncfg) {
    auto* rig = FindVisibleRig();
    // Comes before the other tests, so the last effect ends even if the new action has none. The
    // rig holds one effect at a time.
    if (rig) rig->ReturnSkillEffectToPool();
    const auto name = Column<std::string>(actioncfg, "skilleffect");
    if (!rig || !rig->mPlayerObject.body || name.empty()) return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(name);
    if (!effect) return;
    engine::SceneObject& body = *rig->mPlayerObject.body;
    effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&body.GetTransform(),
                                                           Column<float>(actioncfg, "skillEfxLength"), false);
    engine::Transform& transform = effect->GetTransform();
    // A bound effect moves with its hang point, or with the body if there is no such point. Any
    // other takes the body's place and rotation once and then stays there.
    if (Column<bool>(actioncfg, "isBind")) {
        const auto pointName = Column<std::string>(actioncfg, "hangPoint");
        engine::Transform* hangPoint =
            pointName.empty() ? nullptr : CommonTools::DeepFindChild(body.GetTransform(), pointName);
        transform.SetParent(hangPoint ? hangPoint : &body.GetTransform(), false);
        transform.SetLocalPosition({});
        transform.SetLocalRotation({});
    } else {
        // Below ModelParent the effect is still part of the rig, which is how
        // ReturnSkillEffectToPool knows it as its own.
        transform.SetParent(&*rig->ModelParent, false);
        transform.SetPosition(body.GetTransform().Position());
        transform.SetRotation(body.GetTransform().Rotation());
    }
    // An effect from the pool may still have the scale of its last use.
    transform.SetLocalScale({1, 1, 1});
    rig->SkillEffect = effect;
}

// An effect whose time is over has gone back to the pool by itself, and may belong to somebody else by now.
void PlayerModelShowInfo::ReturnSkillEffectToPool() {
    // If the effect is no longer below this rig, it is only forgotten. Returning it would take it
    // away from its new user.
    if (SkillEffect && SkillEffect->GetTransform().IsBelow(GetTransform()))
        CoreEntry::gGameObjPoolMgr()->RecycleOrDestroyEffect(SkillEffect);
    SkillEffect = nullptr;
}

}  // namespace QEND
