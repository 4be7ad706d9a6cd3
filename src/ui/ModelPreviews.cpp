/*
 * Shows the player, other players, an NPC, the mount and the team as models on rigs, and lets
 * images display a rig's picture and turn its model. Static functions, called by scripts and by
 * the images, find the present rig and pass the work on to it. The player's clothes, weapon and
 * wings load in the background through Ask, while the other rigs make their models at once. The
 * body always comes first, because weapon and wings hang on it and are lost when it is replaced.
 */
#include "ui/ModelPreviews.h"

#include <array>

#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "config/BagItemConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "config/SkillConfig.h"
#include "config/WornModels.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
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
#include "res/ResourceLoader.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

constexpr const char* stand = "stand";
// OnEnabled and OnDisabled both walk this list, so what is added is also removed.
constexpr GameEvent bagChanges[] = {GE_BAG_INFO, GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE};

// The texts say that clothes, a weapon or wings failed to load; {0} takes the model's id.
constexpr const char *noClothes = "加载衣服id:{0}失败", *noWeapon = "加载武器id:{0}失败",
                     *noWing = "加载翅膀id:{0}失败";

// An id of 0 or less means that nothing is worn, so a null result is logged for positive ids
// alone.
engine::SceneObject* MakeOr(int32_t model, const char* warning) {
    engine::SceneObject* made = ShownModel::Make(model);
    if (!made && model > 0) log::Warning(warning, model);
    return made;
}
engine::SceneObject* MakeClothes(int32_t model) { return MakeOr(model, noClothes); }
engine::SceneObject* MakeWeapon(int32_t model) { return MakeOr(model, noWeapon); }
engine::SceneObject* MakeWing(int32_t model) { return MakeOr(model, noWing); }

// Turns about the vertical axis alone. `degrees` sets how strongly a drag turns the model: 8 for
// people, 4 for the mount.
engine::Vec3 TurnOf(const engine::PointerEvent* event, float degrees) {
    return {0, ShownModel::TurnOf(event, degrees), 0};
}

// What the player wears now: nothing, and then the parts by their numbers.
std::array<int32_t, 4> OwnLook() {
    const PlayerData& player = PlayerData::Instance();
    // The order must match the part numbers in Try: 1 weapon, 2 clothes, 3 wings.
    return {0, player.GetWeaponModelID(), player.GetDressModelID(), player.GetWingModelID()};
}

// The player's rig comes later, if he is still wanted by then.
struct PlayerWish {
    // Raised by each ShowPlayerModel and HideModel. A load that comes back with an older number is
    // out of date.
    uint32_t number = 0;
};

// Assigns the handler, so an earlier drag handler on the same object is replaced.
void ListenTo(engine::Component& image, UIEventListener::PointerEventDelegate onDrag) {
    UIEventListener::Get(&image.Owner())->onDrag = std::move(onDrag);
}

}  // namespace

// --- The player

void PlayerModelShowInfo::Describe(engine::Type<PlayerModelShowInfo>& type) {
    using Show = PlayerModelShowInfo;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Show::GetPrefabPath, &Show::SetPrefabPath)
        .StaticProperty("CurModeShow", &Show::CurModeShow, &Show::SetCurModeShow)
        .Field("ModelParent", &Show::ModelParent)
        .Field("CameraT", &Show::CameraT)
        .State("mCarmera", &Show::mCarmera)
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

// The last argument is accepted from callers and ignored.
void PlayerModelShowInfo::ShowPlayerModel(float x, float y, float z, float rx, float ry, float rz, int32_t) {
    const uint32_t number = ++engine::Shared<PlayerWish>().number;
    auto show = [=](const engine::Value& rigThere) {
        // Say a show takes number 1 and a hide raises it to 2 before the rig's template has
        // loaded: 1 is no longer current, so the rig stays away.
        if (rigThere.IsNone() || number != engine::Shared<PlayerWish>().number) return;
        if (PlayerModelShowInfo* rig = ShowRig()) rig->ShowModel(x, y, z, rx, ry, rz);
    };
    // A rig that exists needs no load. The value passed merely has to be something other than
    // none.
    if (CurModeShow()) return show(engine::ToValue(true));
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(GetPrefabPath(), show);
}

void PlayerModelShowInfo::ShowModel(float x, float y, float z, float rx, float ry, float rz) {
    // Noted so that OnLookChange can tell later which parts have changed.
    m_own = OwnLook();
    // While there is no body yet, the calls for wings and weapon just note their ids. PutOn picks
    // them up once the clothes have loaded.
    ChangeClothes(m_own[2]);
    ChangeWing(m_own[3]);
    ChangeWeapon(m_own[1]);
    mPlayerObject.Play(stand);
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
    // Outdates a load that is still under way, which would otherwise bring the rig back after it
    // was hidden.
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
    // The event manager may be gone already when the game shuts down.
    if (auto events = CoreEntry::gEventMgr()) {
        for (GameEvent change : bagChanges) events->RemoveListener(change, {this, &PlayerModelShowInfo::OnBagChange});
        events->RemoveListener(GE_SC_PLAYER_SHOW_CHANGED, {this, &PlayerModelShowInfo::OnLookChange});
        events->RemoveListener(GE_SC_CHANGE_END, {this, &PlayerModelShowInfo::OnMorphEnd});
    }
    // A hidden rig must not keep an effect that belongs to the pool.
    ReturnEffect();
}

// --- What he wears

void PlayerModelShowInfo::OnBagChange(GameEvent, EventParameter* parameter) {
    // An event without a parameter counts as bag -1.
    const int32_t bag = parameter ? parameter->intParameter : -1;
    m_own = OwnLook();
    // Clothes and weapon come from the equipment bag, wings from the role's items; a change in
    // another bag leaves the model as it is.
    if (bag == ITEM_BAG_TYPE_EQUIP) {
        ChangeClothes(m_own[2]);
        ChangeWeapon(m_own[1]);
    } else if (bag == ITEM_BAG_TYPE_ROLEITEM) {
        ChangeWing(m_own[3]);
    }
}

// Fashion is in no bag. What he tries on stays while something else changes.
void PlayerModelShowInfo::OnLookChange(GameEvent, EventParameter*) {
    const auto before = std::exchange(m_own, OwnLook());
    for (int32_t part = 1; part <= 3; ++part) {
        const auto at = static_cast<size_t>(part);
        // Say his own weapon is 5, he tries on 9, and his wings change from 3 to 4: the weapon is
        // 5 before and after, so 9 stays in his hands and just the wings are replaced.
        if (m_own[at] != before[at]) Try(part, m_own[at]);
    }
}

// With nothing put off, m_afterMorph is 0, which ChangeClothes ignores.
void PlayerModelShowInfo::OnMorphEnd(GameEvent, EventParameter*) { ChangeClothes(m_afterMorph); }

// Brings one part to the model `id`. `asked` is the id wanted last, `shown` the one that is on the
// body; they differ while a load runs. `part` must be a member of this component, because the
// load's callback keeps a reference to it.
void PlayerModelShowInfo::Ask(Part& part, int32_t id, const char* warning, Install install) {
    if (id == part.asked) return;
    part.asked = id;
    // Whatever loads now is no longer wanted. Say 5 is shown, 7 loads, and 5 is asked for again:
    // dropping the load is enough, since 5 is still on the body.
    part.load.Cancel();
    if (id == part.shown) return;
    // 0 means without this part. Nothing has to load, so `install` gets null at once.
    if (id == 0) {
        part.shown = 0;
        return (this->*install)(nullptr);
    }
    // After a failure `asked` goes back to what is shown. If it kept the failed id, the first
    // check would turn away another try for it.
    auto none = [&part] { part.asked = part.shown; };
    const ConfigRow row = ConfigManager::Instance().Common().GetModelConfig(id);
    if (!row) return none();
    part.load.Start(*this, ShownModel::PathOf(row), [=, this, &part](const engine::Ptr<engine::Template>& loaded) {
        // The anchor is checked again, as it may have gone while the template loaded; PutOn uses
        // it without a check.
        engine::SceneObject* model = ModelParent ? ShownModel::MakeFrom(loaded) : nullptr;
        if (!model) {
            none();
            return log::Warning(warning, id);
        }
        part.shown = id;
        (this->*install)(model);
    });
}

// While the player is morphed and a body is shown, new clothes wait in m_afterMorph until
// OnMorphEnd. Without a body they are loaded even then, so that the rig isn't empty. An id of 0 is
// ignored: there is no model without clothes.
void PlayerModelShowInfo::ChangeClothes(int32_t id) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (id == 0) return;
    const bool morphed = player && CoreEntry::gMorphMgr()->IsInMorph(player->ServerID);
    // Any later call sets this anew, so clothes that were put off don't come back over newer ones.
    m_afterMorph = morphed && mPlayerObject.body ? id : 0;
    if (m_afterMorph == 0) Ask(mCurClothesID, id, noClothes, &PlayerModelShowInfo::PutOn);
}

// Takes the new body and then dresses it. `clothes` is never null here, because ChangeClothes
// turns 0 away and Ask reports a failed load itself.
void PlayerModelShowInfo::PutOn(engine::SceneObject* clothes) {
    // The effect may hang on the old body, so it goes back to the pool before that body is
    // replaced.
    ReturnEffect();
    mPlayerObject.standAction = stand;
    mPlayerObject.Put(clothes, *ModelParent);
    mPlayerObject.Play(stand);
    // What hung on the last body went with it.
    auto renew = [](Part& part) {
        part.load.Cancel();
        part.shown = 0;
        return std::exchange(part.asked, 0);
    };
    ChangeWeapon(renew(mCurWeaponID));
    ChangeWing(renew(mCurWing));
    // The formation was a child of the old body too, so it is set up again for this one.
    ShowFormation();
}

// Without a body they wait for one.
void PlayerModelShowInfo::ChangeWeapon(int32_t id) {
    if (mPlayerObject.body)
        Ask(mCurWeaponID, id, noWeapon, &PlayerModelShowInfo::TakeUp);
    else
        mCurWeaponID.asked = id;
}
void PlayerModelShowInfo::ChangeWing(int32_t id) {
    if (mPlayerObject.body)
        Ask(mCurWing, id, noWing, &PlayerModelShowInfo::Hang);
    else
        mCurWing.asked = id;
}

void PlayerModelShowInfo::TakeUp(engine::SceneObject* weapon) {
    mPlayerObject.HangWeapon(weapon, PlayerData::Instance().Job() == twoBlades);
}
void PlayerModelShowInfo::Hang(engine::SceneObject* wings) { mPlayerObject.HangWing(wings); }

// Any other part number does nothing.
void PlayerModelShowInfo::Try(int32_t part, int32_t model) {
    if (part == 1) ChangeWeapon(model);
    if (part == 2) ChangeClothes(model);
    if (part == 3) ChangeWing(model);
}

void PlayerModelShowInfo::TryFashion(int32_t id) {
    // The last digit of a fashion id is its part: 1012 gives 2, so clothes. The model is looked up
    // by the whole id and the player's job.
    TryGod(id % 10, ConfigManager::Instance().BagItem().GetFashionModelID(id, PlayerData::Instance().Job(), 0));
}

void PlayerModelShowInfo::TryGod(int32_t part, int32_t modelid) {
    // A model of 0 is dropped here, because for weapon and wings it would mean taking the part
    // off.
    if (auto* rig = Shown(); rig && modelid != 0) rig->Try(part, modelid);
}

// Goes back to what he wears at this moment, read afresh, so nothing about the trial has to be
// remembered. The range check also guards the index.
void PlayerModelShowInfo::CancelTryFashion(int32_t part) {
    if (auto* rig = Shown(); rig && part >= 1 && part <= 3) rig->Try(part, OwnLook()[static_cast<size_t>(part)]);
}

// --- What he does

void PlayerModelShowInfo::PlayAnimation(const std::string& name) {
    if (const auto* rig = Shown()) rig->mPlayerObject.PlayOnce(name);
}

void PlayerModelShowInfo::HangZhenFa(int32_t id) {
    auto& rig = CurModeShow();
    if (!rig) return;
    // Kept in the rig, so the formation returns when a change of clothes brings a new body.
    rig->m_formation = id;
    rig->ShowFormation();
}

// Formation 0 stands for none; the argument is ignored.
void PlayerModelShowInfo::HideZhenFa(int32_t) { HangZhenFa(0); }

// Brings the formation in line with m_formation and the present body. It first drops a running
// load and hides the old formation, so that every early return below leaves none visible.
void PlayerModelShowInfo::ShowFormation() {
    m_formationLoad.Cancel();
    if (_objZhenFa) _objZhenFa->SetActive(false);
    // Without a body nothing is lost: PutOn calls this again when one arrives.
    if (m_formation == 0 || !mPlayerObject.body) return;
    RawLuaConfig& tables = RawLuaConfig::Instance();
    // The formation's row names a model, whose own row gives the template. If either is missing,
    // no formation is shown.
    const auto model = Column<int32_t>(tables.GetRowData("t_zhenfa", m_formation), "ui_show_sen");
    const ConfigRow row = model != 0 ? tables.GetRowData("t_model", model) : ConfigRow();
    if (!row) return;
    // The same model was merely hidden above, so it is switched on again without a load.
    if (_objZhenFa && model == _ui_show_sen) return _objZhenFa->SetActive(true);
    m_formationLoad.Start(*this, ShownModel::PathOf(row), [this, model](const engine::Ptr<engine::Template>& loaded) {
        // The old formation is kept, hidden, until now, so it can still be reused if the new one
        // is called off.
        engine::Runtime::Current().Destroy(_objZhenFa);
        _objZhenFa = ShownModel::MakeFrom(loaded);
        _ui_show_sen = model;
        if (!_objZhenFa) return;
        engine::Transform& formation = _objZhenFa->GetTransform();
        formation.SetParent(&mPlayerObject.body->GetTransform(), false);
        // Place and rotation are cleared so that it lies at the body's origin, whatever the
        // template has.
        formation.SetLocalPosition({});
        formation.SetLocalRotation({});
        _objZhenFa->SetActive(true);
    });
}

// Goes from the skill's row to an action's row, whose number is held as text in "skill_action". If
// the text isn't a number or the row is missing, neither animation nor effect starts.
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
    // Done before the checks below, so the last effect ends even if this action has none, and a
    // rig holds one effect at a time.
    if (rig) rig->ReturnEffect();
    const auto name = Column<std::string>(actioncfg, "skilleffect");
    if (!rig || !rig->mPlayerObject.body || name.empty()) return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(name);
    if (!effect) return;
    engine::SceneObject& body = *rig->mPlayerObject.body;
    effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&body.GetTransform(),
                                                           Column<float>(actioncfg, "skillEfxLength"), false);
    engine::Transform& place = effect->GetTransform();
    // A bound effect follows the body, or the part of it that "hangPoint" names; if that isn't
    // found, the body itself. An unbound one gets the body's present pose but hangs on the anchor,
    // so it doesn't move along with the body.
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
    // A pooled effect may still have the scale from its last use.
    place.SetLocalScale({1, 1, 1});
    rig->SkillEffect = effect;
}

// When its time was over it has gone back by itself, and may be somebody else's by now.
void PlayerModelShowInfo::ReturnEffect() {
    // AddSkillEffect always hangs the effect below this rig. If it is found elsewhere, it isn't
    // this rig's to return any more.
    if (SkillEffect && SkillEffect->GetTransform().IsBelow(GetTransform()))
        CoreEntry::gGameObjPoolMgr()->Destroy(SkillEffect);
    SkillEffect = nullptr;
}

// --- Somebody else

void OtherPlayerModelShow::Describe(engine::Type<OtherPlayerModelShow>& type) {
    using Show = OtherPlayerModelShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Show::GetPrefabPath, &Show::SetPrefabPath)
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
    // Cleared first, so that a body that can't be made leaves an empty rig and not the player
    // shown before.
    mPlayerObject.Clear();
    engine::SceneObject* body = ModelParent ? MakeClothes(other.GetDressModelID()) : nullptr;
    if (!body) return;
    mPlayerObject.Put(body, *ModelParent);
    mPlayerObject.HangWeapon(MakeWeapon(other.GetWeaponModelID()), other.Prof() == twoBlades);
    // The wings need the basic data, which may be missing; body and weapon are shown without it.
    if (const auto& he = other.BasicInfo)
        mPlayerObject.HangWing(MakeWing(WornModels::GetWingModelID(he->FashionWing, he->Wing, he->Prof)));
    mPlayerObject.Play(stand);
}

void NpcCameraShow::Describe(engine::Type<NpcCameraShow>& type) {
    using Npc = NpcCameraShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Npc::GetPrefabPath, &Npc::SetPrefabPath)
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
    if (ModelParent) mPlayerObject.Put(ShownModel::MakeFrom(path), *ModelParent);
}

// Destroys the rig instead of hiding it. `rig` refers to the shared slot itself, so setting it to
// null clears the slot for later callers.
void NpcCameraShow::DestroyNpcCamera() {
    auto& rig = CurModeShow();
    if (rig) engine::Runtime::Current().Destroy(&rig->Owner());
    rig = nullptr;
}

// --- The mount

void RideModelShow::Describe(engine::Type<RideModelShow>& type) {
    using Ride = RideModelShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Ride::GetPrefabPath, &Ride::SetPrefabPath)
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
        .Method("GetHorseModel", &Ride::GetHorseModel)
        .State("mCarmera", &Ride::mCarmera);
}

void RideModelShow::ShowRideModel(int32_t skin) {
    if (RideModelShow* rig = ShowRig()) rig->ShowModel(skin);
}

void RideModelShow::OnCreated() { mCarmera = ShownModel::CameraOf(Owner()); }

void RideModelShow::OnFrame() {
    // Scripts can write mStandActionName at any time. It is passed on before mRide.OnFrame, so a
    // new name counts in the same frame.
    mRide.standAction = mStandActionName;
    mRide.OnFrame();
}

void RideModelShow::ShowModel(int32_t skin) {
    if (!ModelParent) return;
    const std::string path = ConfigManager::Instance().Ride().GetRideSkin(skin, true);  // another job, another model
    // The mount on show is kept, along with its pose; both skin and path must match, as one skin
    // can have several models.
    if (skin == mCurID && path == m_path) {
        mRide.bFinishReturn = mRide.Player() != nullptr;
        return;
    }
    engine::SceneObject* mount = ShownModel::MakeFrom(path);
    // Nothing has been changed yet, so after a failure the former mount stays, with its own id and
    // path.
    if (!mount) return log::Error("加载坐骑失败 skin:{0} path:{1}", skin, path);
    mCurID = skin;
    m_path = path;
    mRide.Put(mount, *ModelParent);
    mRide.Play(mStandActionName);
    // Has to follow the assignment of mCurID, from which it finds the model's row.
    SetCfgPosition();
}

void RideModelShow::SetCfgPosition() {
    const int32_t model = ConfigManager::Instance().Ride().GetModelID(mCurID);
    // A skin without a model leaves the anchor's pose as it is.
    if (ModelParent && model != 0) ShownModel::Pose(*ModelParent, ShownModel::RowOf(model));
}

void RideModelShow::ShowEnterAnimation() {
    if (auto& rig = CurModeShow()) rig->mRide.PlayAndReturn(rig->mEnterActionName);
}

void RideModelShow::ShowHorseActionAnimation() {
    auto& rig = CurModeShow();
    const engine::ClipPlayer* player = rig ? rig->mRide.Player() : nullptr;
    // The idle action never breaks off the enter action, and is skipped for a mount that lacks the
    // clip.
    if (player && !player->IsPlaying(rig->mEnterActionName) && rig->mRide.Has(rig->mIdleActionName))
        rig->mRide.PlayAndReturn(rig->mIdleActionName);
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

// The clothes must come first: ShowWeapon and ShowWing do nothing without a body, and a new body
// starts out bare. `role` must not be null.
void TeamMemberModelShow::Init(const engine::Ptr<MsgData_sTeamRole>& role) {
    ShowDress(WornModels::GetClothesModelID(role->FashionsDress, role->Dress, role->Prof, 0));
    ShowWeapon(
        WornModels::GetWeaponModelID(role->FashionsArms, role->HonourWeapon, role->MagicWeapon, role->Arms, role->Prof),
        role->Prof);
    ShowWing(WornModels::GetWingModelID(role->FashionsHead, role->Wing, role->Prof));
    mPlayerObject.Play("stand_UI");
}

void TeamMemberModelShow::ShowDress(int32_t dress) {
    // With the same clothes the body stays, and so do its weapon and wings.
    if (dress == m_CurDress || !ModelParent) return;
    m_CurDress = dress;
    // The new body has neither. Say weapon 5 was in hand: without the reset ShowWeapon(5) would
    // find 5 already noted, and the hands would stay empty.
    mCurWeaponID = mCurWing = 0;
    mPlayerObject.Put(MakeClothes(dress), *ModelParent);
}

void TeamMemberModelShow::ShowWeapon(int32_t weapon, int32_t prof) {
    // The body is checked first, so an id is noted only when there is something to hang the weapon
    // on. An id of 0 also gets through, with null as the weapon.
    if (mPlayerObject.body && std::exchange(mCurWeaponID, weapon) != weapon)
        mPlayerObject.HangWeapon(MakeWeapon(weapon), prof == twoBlades);
}

void TeamMemberModelShow::ShowWing(int32_t wing) {
    if (mPlayerObject.body && std::exchange(mCurWing, wing) != wing) mPlayerObject.HangWing(MakeWing(wing));
}

void TeamModelShow::Describe(engine::Type<TeamModelShow>& type) {
    using Team = TeamModelShow;
    type.Base<engine::Component>()
        .StaticProperty("PrefabPath", &Team::GetPrefabPath, &Team::SetPrefabPath)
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
        // With three places and two members, places 0 and 1 are filled and place 2 is switched
        // off. Members beyond the last place aren't shown.
        TeamMembers[i]->Owner().SetActive(i < mates.size());
        if (i < mates.size()) TeamMembers[i]->Init(mates[i]);
    }
}

void TeamModelShow::Rotate(int32_t index, const engine::Vec3& angles) {
    const auto* rig = Shown();
    // The sign is checked before the cast, which would turn a negative index into a huge one.
    if (!rig || index < 0 || static_cast<size_t>(index) >= rig->TeamMembers.size()) return;
    const auto& member = rig->TeamMembers[static_cast<size_t>(index)];
    if (!member || !member->Owner().ActiveInHierarchy() || !member->ModelParent) return;
    engine::Transform& table = *member->ModelParent;
    // Multiplied onto the present rotation, so successive drags add up.
    table.SetLocalRotation(table.LocalRotation() * engine::FromEuler(angles));
}

// --- On their images

void RigImage::OnEnabled() { Schedule("DelaySetRaw", 0.001); }

// Without a rig nothing is noted. OnFrame calls this again once there is a camera whose texture
// isn't the one shown.
void RigImage::DelaySetRaw() {
    const engine::Camera* camera = Source();
    if (!camera) return;
    // Remembered so that OnFrame notices a new rig, or a camera that draws into another texture.
    m_shown = camera->target;
    ShownModel::ShowPicture(Owner(), camera);
}

void RigImage::OnFrame() {
    const engine::Camera* camera = Source();
    if (camera && camera->target.Get() != m_shown.Get()) DelaySetRaw();
}

void PlayerModelDragInfo::Describe(engine::Type<PlayerModelDragInfo>& type) {
    type.Base<engine::Component>()
        .Field("IsOther", &PlayerModelDragInfo::IsOther)
        .Method("DelaySetRaw", &PlayerModelDragInfo::DelaySetRaw);
}

void PlayerModelDragInfo::OnCreated() { ListenTo(*this, {this, &PlayerModelDragInfo::OnDrag}); }

// Looks the rig up on each call, since it may load after the image or be replaced.
engine::Camera* PlayerModelDragInfo::Source() const {
    const auto& rig = PlayerModelShowInfo::CurModeShow();
    return rig ? rig->mCarmera.Get() : nullptr;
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
    // One image class serves both rigs; IsOther picks the one that turns.
    IsOther ? OtherPlayerModelShow::Rotate(turn) : PlayerModelShowInfo::Rotate(turn);
}

void RideModelDrag::Describe(engine::Type<RideModelDrag>& type) {
    type.Base<engine::Component>().Method("DelaySetRaw", &RideModelDrag::DelaySetRaw);
}

void RideModelDrag::OnCreated() {
    ListenTo(*this, {this, &RideModelDrag::OnDrag});
    UIEventListener::Get(&Owner())->onPointerClick = {this, &RideModelDrag::OnClick};
}

engine::Camera* RideModelDrag::Source() const {
    const auto& rig = RideModelShow::CurModeShow();
    return rig ? rig->mCarmera.Get() : nullptr;
}

void RideModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    // Half the factor used for people, so the same drag turns the mount less.
    RideModelShow::Rotate(TurnOf(event, 4));
}

void TeamModelDrag::Describe(engine::Type<TeamModelDrag>& type) {
    type.Base<engine::Component>().Field("Index", &TeamModelDrag::Index);
}

void TeamModelDrag::OnCreated() { ListenTo(*this, {this, &TeamModelDrag::OnDrag}); }

void TeamModelDrag::OnDrag(engine::SceneObject*, engine::PointerEvent* event) {
    // Index is the member's place in the rig's TeamMembers. Rotate checks its range, so an image
    // for an empty place does nothing.
    TeamModelShow::Rotate(Index, TurnOf(event, 8));
}

}  // namespace QEND
