/*
 * Dresses a character in models that load in the background and hang on nodes of its body. A
 * request for a part stores the id in `wantedID` and starts a load; when the model arrives, the
 * callback from MakeAttachCallback compares that id again, and then either attaches the model or
 * destroys it. Attaching replaces the old model and applies `shown` and `worn`, which together
 * decide whether a part is seen. Riding also moves the body's seat node under the mount, so the
 * seat has to return before the mount's model is destroyed. Changes to mount or wings end with
 * MoveHealthBar, which picks its node by what is worn at that moment.
 */
#include "actor/ActorOutfit.h"
#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/ActorPart.h"
#include "actor/MorphMgr.h"
#include "actor/SceneLoader.h"
#include "config/ActorConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "core/Log.h"
#include "data/MagicKeyDataMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/object/Runtime.h"
#include "fx/SceneEfxPool.h"
#include "motion/AnimationMgr.h"
#include "motion/StateParameter.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Transform;

// Stands in both ids of Weapon while no weapon was asked for, where the other parts use 0.
constexpr int32_t bareHands = -1;

// Takes the reference itself, not a copy, so that the caller's field is null afterwards and tests
// such as HasWing see at once that the model is gone.
void DestroyModel(engine::Ref<SceneObject>& model) {
    engine::Runtime::Current().Destroy(model);
    model = nullptr;
}

// Leaves the scale alone. Callers that need a certain size set it after this call.
void AttachTo(SceneObject& model, Transform* holder) {
    model.SetActive(true);
    model.GetTransform().SetParent(holder, false);
    model.GetTransform().SetLocalPosition({});
    model.GetTransform().SetLocalRotation({});
}

// Gives a model the size in its row, if there is one.
void ScaleByModelRow(SceneObject& model, int32_t id) {
    const ConfigRow& row = ConfigManager::Instance().Common().GetModelConfig(id);
    // The column counts in ten-thousandths: 12500 becomes a scale of 1.25 on all three axes.
    float size = Column<float>(row, "size") / 10000;
    if (row) model.GetTransform().SetLocalScale({size, size, size});
}

// Does nothing for a null model or one without a ClipPlayer, so callers needn't test for either.
void PlayClip(const engine::Ref<SceneObject>& model, const char* clip) {
    if (auto* clips = model ? model->GetComponent<engine::ClipPlayer>() : nullptr) clips->Play(clip);
}

// Returns which clip has to begin anew because the outfit has changed, "stand" or "run"; null while the character plays
// anything else.
const char* StandOrRunClip(const ActorObj& actor) {
    // Only the end of the name counts, so a clip called "ride_run" would give "run" too. "idle"
    // has to match as a whole, and gives "stand".
    const std::string& clip = actor.GetCurPlayAction();
    if (clip.ends_with("run")) return "run";
    return clip.ends_with("stand") || clip == "idle" ? "stand" : nullptr;
}

// Leaves other clips, such as a blow, uninterrupted. Because StandOrRunClip returns the bare name,
// a clip with a longer name is replaced by plain "stand" or "run".
void RestartStandOrRun(ActorObj& actor) {
    if (const char* clip = StandOrRunClip(actor)) actor.PlayAction(clip, true);
}

// Loads a template, and calls `onLoaded` with a copy of it, or with nothing if it can't be loaded.
void LoadCopy(const std::string& path, const LoadedCallback& onLoaded) {
    // With an empty path, `onLoaded` runs before LoadCopy returns. Callers must have set their
    // state by then.
    if (path.empty()) return onLoaded({});
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [onLoaded](const engine::Value& data) {
        auto source = engine::FromValue<engine::Ptr<engine::Template>>(data);
        // The template comes from a pool, so the character gets a copy that it may scale, move and
        // destroy.
        onLoaded(source ? engine::ToValue(engine::Runtime::Current().Copy(source->Root())) : engine::Value());
    });
}

}  // namespace

void ActorOutfit::Describe(engine::Type<ActorObj>& type) {
    using Outfit = ActorOutfit;
    // Scripts find these members by the strings, so a C++ member can be renamed freely, but a
    // string can't. The ids differ in when they change: for wing and crossbow scripts read
    // `wantedID`, which is new as soon as it is asked for; for the weapon they read `loadedID`,
    // which changes only once the model is in the hands.
    ActorPart<&ActorObj::Outfit>(type)
        .Field<&Outfit::Wing, &Part::wantedID>("mCurWing")
        .Field<&Outfit::Crossbow, &Part::wantedID>("mCurZhanNu")
        .Field<&Outfit::MagicKey, &Part::model>("MagicKeyModel")
        .Field<&Outfit::MagicKey, &Part::wantedID>("mMagicKeyId")
        .Field<&Outfit::Stars>("mMagicKeyStar")
        .Field<&Outfit::Weapon, &Part::loadedID>("mCurWeapon")
        .Field<&Outfit::Clothes>("mClothes")
        .Property<&Outfit::IsRiding>("IsRiding")
        .Property<&Outfit::HasWing>("IsWing")
        .Property<&Outfit::HasCrossbow>("IsZhanNu")
        .Method<&Outfit::Ride>("FuckHorse")
        .Method<&Outfit::LoadAndAttachMount>("LoadMountAsync")
        .Method<&Outfit::Dismount>("GetDownHorse")
        .Method<&Outfit::ChangeWing>("ChangeWing")
        .Method<&Outfit::ChangeCrossbow>("ChangeZhanNu")
        .Method<&Outfit::ChangeDisc>("ChangeZhenFa")
        .Method<&Outfit::ChangeMagicKey>("ShowMagicKey")
        .Method<&Outfit::ChangeStars>("ShowMagicKeyByStar")
        .Method<&Outfit::ChangeWeapon>("ChangeWeapon")
        .Method<&Outfit::ChangeClothes>("ChangeClothes")
        .Method<&Outfit::Show<&Outfit::Mount, false>>("HideHorse")
        .Method<&Outfit::Show<&Outfit::Mount, true>>("ShowHorse")
        .Method<&Outfit::Show<&Outfit::Wing, false>>("HideWing")
        .Method<&Outfit::Show<&Outfit::Wing, true>>("ShowWing")
        .Method<&Outfit::Show<&Outfit::Crossbow, false>>("HideZhanNu")
        .Method<&Outfit::Show<&Outfit::Crossbow, true>>("ShowZhanNu")
        .Method<&Outfit::Show<&Outfit::MagicKey, false>>("HideMagic")
        .Method<&Outfit::Show<&Outfit::MagicKey, true>>("ShowMagic")
        .Method<&Outfit::Show<&Outfit::Disc, false>>("HideZhenFa")
        .Method<&Outfit::Show<&Outfit::Disc, true>>("ShowZhenFa")
        .Method<&Outfit::SetOtherPlayerBackLayer>("SetOtherMBackHolderTag")
        .Method<&Outfit::MoveHealthBar>("ChangeE_Top")
        .Method<&Outfit::MoveHealthBar>("MoveChangePos");
}

ActorOutfit::ActorOutfit(ActorObj& actor) : m_actor(&actor) { Weapon.wantedID = Weapon.loadedID = bareHands; }

// Returns a callback for a model that is being loaded. It calls `attach` with the model (null if it can't be loaded),
// but only if the character is still in the same stay and still wants it; else it destroys the model.
template <class F>
LoadedCallback ActorOutfit::MakeAttachCallback(const Part& part, F attach) {
    // The id is copied now, so `wantedID` must be set before this is called. If wing 5 is asked
    // for and then wing 7, model 5 finds 7 in `wantedID` when it arrives and is destroyed. After
    // 5, 7, 5 both loads of 5 pass, so `attach` must be able to replace a model of the same id.
    // `actor` is tested first because `part`, and the `this` that the callers capture, belong to
    // it.
    return [actor = InWorldRef(m_actor), &part, id = part.wantedID, attach](const engine::Value& data) {
        auto model = engine::FromValue<engine::Ref<SceneObject>>(data);
        if (actor && part.wantedID == id)
            attach(model.Get());
        else
            engine::Runtime::Current().Destroy(model);
    };
}

// A statue shows somebody as he is dressed, whatever he looks like himself.
bool ActorOutfit::IsMorphed() const {
    return m_actor->ListedAs() != ActorList::None && CoreEntry::gMorphMgr()->IsInMorph(m_actor->ServerID);
}

void ActorOutfit::RemoveAllParts() {
    // While the character rides, the seat is a child of the mount. It is part of the body, which
    // is kept, so it must be back before the loop destroys the mount.
    ReturnSeatToBody();
    for (Part* part : {&Mount, &Wing, &Crossbow, &Disc, &MagicKey, &Weapon}) {
        // The reset also sets `shown` to true again and the ids to 0, so a model still on its way
        // no longer matches its id and is destroyed on arrival.
        engine::Runtime::Current().Destroy(part->model);
        *part = {};
    }
    DestroyModel(m_leftWeapon);
    m_mountBack = nullptr;
    // The loop has left 0 in both ids; the weapon needs its own mark for nothing.
    Weapon.wantedID = Weapon.loadedID = bareHands;
    Stars = Clothes = 0;
}

// --- Mount

void ActorOutfit::Ride(int32_t skin) {
    // `worn` is set before the mount is loaded, so a second call for the same skin is also turned
    // away while the first load is running. Skin 0 passes, and only dismounts.
    if (IsMorphed() || (skin != 0 && Mount.worn && Mount.wantedID == skin)) return;
    if (Mount.worn) Dismount();
    Mount.wantedID = skin;
    if (skin == 0) return;
    Mount.worn = true;
    LoadAndAttachMount(skin, [actor = InWorldRef(m_actor)](const engine::Value& data) {
        if (!actor) return;
        const auto mount = engine::FromValue<engine::Ref<SceneObject>>(data);
        // Without a mount, Dismount clears `worn` and `wantedID`. Otherwise the test at the top of
        // Ride would refuse another attempt with the same skin.
        mount ? actor->Outfit().SeatOnMount(*mount) : actor->Outfit().Dismount();
    });
}

void ActorOutfit::LoadAndAttachMount(int32_t skin, const LoadedCallback& onLoaded) {
    // Ride has set this already, but scripts also call this method directly, and
    // MakeAttachCallback compares with it. If another skin is asked for during the load, the model
    // is destroyed and `onLoaded` isn't called at all.
    Mount.wantedID = skin;
    // Dismount only hides the mount, so mounting the same skin again ends here without a load.
    // `loadedID` outlives the model, which is why the model is tested too.
    if (skin == Mount.loadedID && Mount.model) return onLoaded(engine::ToValue(Mount.model));
    DestroyMountModel();  // nobody rides one while another is loading
    const RideConfig& rides = ConfigManager::Instance().Ride();
    std::string path = rides.GetRideSkin(skin, false);
    auto attach = [this, skin, path, onLoaded, model = rides.GetModelID(skin)](SceneObject* mount) {
        if (!mount) {
            log::Error("加载坐骑失败 skin:{0} path:{1}", skin, path);
            return onLoaded({});
        }
        // Two loads of the same skin can both arrive. The second replaces the first, and the seat,
        // which may be on the first by now, is brought back before that is destroyed.
        DestroyMountModel();
        Mount.model = mount;
        Mount.loadedID = skin;
        AttachTo(*mount, &m_actor->GetTransform());
        // ScaleByModelRow changes nothing when there is no row; the mount then has size 1, not the
        // size of its template.
        mount->GetTransform().SetLocalScale({1, 1, 1});
        ScaleByModelRow(*mount, model);
        m_mountBack = ActorObj::RecursiveFindChild(&mount->GetTransform(), "Horse_E_back");
        // SeatOnMount hangs the seat on this node, so there must be one: without it the rider sits
        // at the mount's root.
        if (!m_mountBack) {
            log::Error("坐骑没有\"E_back\"节点，用根节点代替 skin:{0}", skin);
            m_mountBack = &mount->GetTransform();
        }
        m_actor->SetShadow(mount, model);
        onLoaded(engine::ToValue(Mount.model));
    };
    LoadCopy(path, MakeAttachCallback(Mount, attach));
}

void ActorOutfit::SeatOnMount(SceneObject& mount) {
    if (!Mount.worn) return;
    if (!m_seat) m_seat = m_actor->GetTransform().FindChild("DM_mount");
    // Dismount hides the mount but keeps it, so it is there for a later ride.
    if (!m_seat || m_actor->IsDeath()) return Dismount();
    // A mount from an earlier ride is still inactive. It is switched on for the steps below, and
    // the last line then hides it again if `shown` is false.
    mount.SetActive(true);
    const bool runs = m_actor->IsRunning();
    PlayClip(Mount.model, runs ? "run" : "stand");
    // The rider changes to a riding clip only if he stands or runs; anything else he plays goes
    // on.
    if (StandOrRunClip(*m_actor))
        m_actor->Clips().PlayAction(runs ? StateParameter::ANI_NAME_MOUNT_RUN : StateParameter::ANI_NAME_MOUNT_STAND,
                                    false);
    // Must be read while the seat is still under the body: ReturnSeatToBody puts these values
    // back, and they mean nothing relative to the mount.
    m_seatPosition = m_seat->LocalPosition();
    m_seatRotation = m_seat->LocalRotation();
    m_seat->SetParent(m_mountBack.Get(), false);
    CommonTools::ResetTransform(*m_seat);
    MoveHealthBar();
    if (m_actor->IsMainPlayer()) SceneEfxPool::Play("Effect/zuoqi/Mount_vfx", m_actor->GetPosition(), 2.5f);
    mount.SetActive(Mount.shown);
}

void ActorOutfit::ReturnSeatToBody() {
    // Makes repeated calls harmless, for example Dismount followed by DestroyMountModel. It also
    // keeps the stored position and rotation from being used before the first ride has filled
    // them.
    if (!m_seat || m_seat->Parent() == &m_actor->GetTransform()) return;
    m_seat->SetParent(&m_actor->GetTransform(), false);
    m_seat->SetLocalPosition(m_seatPosition);
    m_seat->SetLocalRotation(m_seatRotation);
}

// Leaves `worn` as it is, because Ride sets it before LoadAndAttachMount comes through here. The
// bar is moved last: with the model gone, IsRiding is false and the bar returns to the character's
// own node.
void ActorOutfit::DestroyMountModel() {
    ReturnSeatToBody();
    DestroyModel(Mount.model);
    MoveHealthBar();
}

void ActorOutfit::Dismount() {
    Mount.worn = false;
    // A mount that is still loading no longer matches this id, and is destroyed when it arrives.
    // If none has arrived yet, there is nothing else to undo.
    Mount.wantedID = 0;
    if (!Mount.model) return;
    Mount.model->SetActive(false);
    m_actor->SetShadow(Mount.model.Get(), ConfigManager::Instance().Ride().GetModelID(Mount.loadedID));
    ReturnSeatToBody();
    RestartStandOrRun(*m_actor);
    MoveHealthBar();
}

// --- On its back

void ActorOutfit::ChangeBackPart(Part& part, int32_t modelID) {
    part.worn = false;
    if (modelID == part.wantedID || IsMorphed()) return;
    // Set before the callback is made, which remembers it. With 0 it also makes a load that is
    // still running useless.
    part.wantedID = modelID;
    if (modelID == 0) {
        DestroyModel(part.model);
        part.loadedID = 0;
        RestartStandOrRun(*m_actor);
        return MoveHealthBar();
    }
    auto attach = [this, &part](SceneObject* model) { AttachToBack(part, model); };
    CoreEntry::gSceneLoader()->LoadModelObjectAsync(modelID, MakeAttachCallback(part, attach), false);
}

void ActorOutfit::AttachToBack(Part& part, SceneObject* model) {
    if (model) {
        DestroyModel(part.model);
        part.model = model;
        // The callback has just found `wantedID` unchanged, so it is the id of this model.
        part.loadedID = part.wantedID;
        engine::Transform& body = m_actor->GetTransform();
        if (!m_back) m_back = ActorObj::RecursiveFindChild(&body, "E_back");
        AttachTo(*model, m_back ? m_back.Get() : &body);
        ScaleByModelRow(*model, part.loadedID);
        m_actor->SetOtherPlayerLayer(model);
        m_actor->SetShadow(model, part.loadedID);
        // On a dead character the part has to be still like the body, so its clips are stopped
        // instead of started.
        m_actor->IsDeath() ? AnimateBackParts(false) : PlayClip(part.model, m_actor->IsRunning() ? "run" : "stand");
        if (&part == &Wing) RestartStandOrRun(*m_actor);
        if (&part == &Wing) MoveHealthBar();
    } else {
        log::Warning(&part == &Wing ? "加载翅膀id:{0}失败" : "加载战弩id:{0}失败", part.wantedID);
        // Makes another attempt possible. With 5 on the back and 7 failing, the wanted id returns
        // to 5, so a later request for 7 isn't taken for a repetition.
        part.wantedID = part.loadedID;
    }
    // ChangeBackPart has cleared `worn`. It becomes true again for the old model as well, if that
    // one was kept after a failure. Show then hides what AttachTo has switched on if `shown` is
    // false.
    part.worn = part.model.Alive();
    Show(part, part.shown);
}

void ActorOutfit::SetOtherPlayerBackLayer() {
    if (m_back) m_actor->SetOtherPlayerLayer(&m_back->Owner());
}

// --- Under its feet

void ActorOutfit::ChangeDisc(int32_t id) {
    // Set even if the disc is there already: with disc 3 present and 4 loading, asking for 3 again
    // makes 4 unwanted, and it is destroyed on arrival.
    Disc.wantedID = id;
    if (id == Disc.loadedID && Disc.model) return;  // it is there already
    // The path takes two lookups: the disc's row names a model, and the row of that model holds
    // the path. An id that leads to no path takes the present disc away.
    int32_t model = Column<int32_t>(RawLuaConfig::Instance().GetRowData("t_zhenfa", id), "ui_show_sen");
    auto path = Column<std::string>(RawLuaConfig::Instance().GetRowData("t_model", model), "skl");
    if (path.empty()) return DestroyModel(Disc.model);
    LoadCopy(path, MakeAttachCallback(Disc, [this](SceneObject* disc) {
                 if (!disc) return;
                 DestroyModel(Disc.model);
                 Disc.model = disc;
                 Disc.loadedID = Disc.wantedID;
                 Disc.worn = true;
                 AttachTo(*disc, &m_actor->GetTransform());
                 Show(Disc, Disc.shown);
             }));
}

// --- In its hands

void ActorOutfit::ChangeWeapon(int32_t modelID) {
    if (m_actor->mActorType == AT_PET || modelID == Weapon.wantedID || IsMorphed()) return;
    if (modelID == 0) return;  // a profession without weapons has nothing to put into its hands
    if (!m_rightHand) m_rightHand = ActorObj::RecursiveFindChild(&m_actor->GetTransform(), "DM_R_Hand");
    // `wantedID` isn't changed yet, so the same weapon can be asked for again once the hand can be
    // found.
    if (!m_rightHand) return log::Warning("找不到节点\"DM_R_Hand\"" + m_actor->Owner().Name());
    Weapon.wantedID = modelID;
    CoreEntry::gSceneLoader()->LoadModelObjectAsync(
        modelID, MakeAttachCallback(Weapon, [this, modelID](SceneObject* weapon) { AttachWeapon(modelID, weapon); }),
        false);
}

void ActorOutfit::AttachWeapon(int32_t modelID, SceneObject* weapon) {
    if (!weapon) {
        log::Warning("加载武器id:{0}失败", modelID);
        // As for the parts on the back, this lets the same id be asked for again. The old weapon
        // is still in the hands.
        Weapon.wantedID = Weapon.loadedID;
        return;
    }
    m_actor->SetShadow(weapon, modelID);
    DestroyModel(Weapon.model);
    DestroyModel(m_leftWeapon);
    // For this profession one model holds both blades as children. Each is taken out and put into
    // its own hand.
    if (m_actor->mBaseAttr && m_actor->mBaseAttr->Prof() == dualBladeProfession) {
        if (!m_leftHand) m_leftHand = ActorObj::RecursiveFindChild(&m_actor->GetTransform(), "DM_L_Hand");
        if (!m_leftHand) log::Warning("找不到节点\"DM_L_Hand\"");
        auto attachHalf = [&](const char* half, const engine::Ref<Transform>& hand, engine::Ref<SceneObject>& held) {
            // A half whose hand or node isn't found stays inside the loaded model and goes with
            // it; its field remains null.
            Transform* found = hand ? weapon->GetTransform().FindChild(half) : nullptr;
            if (found) held = &found->Owner();
            if (found) AttachTo(*held, hand.Get());
        };
        attachHalf("DM_R_wuqi01", m_rightHand, Weapon.model);
        attachHalf("DM_L_wuqi01", m_leftHand, m_leftWeapon);
        // Only what is left of the model is destroyed, because the blades have other parents by
        // now. Before attachHalf, they would go with it.
        engine::Runtime::Current().Destroy(weapon);
    } else {
        Weapon.model = weapon;
        AttachTo(*weapon, m_rightHand.Get());
    }
    for (const auto& held : {Weapon.model, m_leftWeapon}) {
        if (!held) continue;
        held->GetTransform().SetLocalScale({1, 1, 1});
        ScaleByModelRow(*held, modelID);
    }
    Weapon.loadedID = modelID;
}

void ActorOutfit::ChangeClothes(int32_t id) {
    if (id == Clothes || IsMorphed()) return;
    // Only reports a failure. Nothing is attached here, and `Clothes` keeps its value.
    auto loaded = [id](const engine::Value& data) {
        if (data.GetKind() == engine::Value::Kind::None) log::Warning("加载衣服id:{0}失败", id);
    };
    CoreEntry::gSceneLoader()->LoadModelObjectAsync(id, loaded, true);
}

// --- Its magic key

void ActorOutfit::ChangeMagicKey(int32_t id) {
    MagicKey.worn = id != 0;
    // Both ids are compared because a failed load sets only `loadedID` to 0. The same key then
    // passes this test and is loaded again, while a repetition during a load is refused.
    if (id == MagicKey.wantedID && id == MagicKey.loadedID) return;
    MagicKey.wantedID = MagicKey.loadedID = id;
    if (id == 0) return DestroyModel(MagicKey.model);
    const MagicKeyDataMgr& keys = MagicKeyDataMgr::Instance();
    int32_t model = keys.GetMagickeyModelByStar(id, Stars);
    if (model == 0) return log::Error("没有找到法宝模型id  : {0} {1}", id, Stars);
    auto attach = [this, model](SceneObject* key) {
        if (!key) {
            MagicKey.loadedID = 0;  // its model may have come when it is asked for again
            return;
        }
        // The magic key may have got other stars, and with them another model, while this one was loaded.
        if (MagicKeyDataMgr::Instance().GetMagickeyModelByStar(MagicKey.wantedID, Stars) != model)
            return engine::Runtime::Current().Destroy(key);
        // If the object that arrives is the one held already, it must survive.
        if (MagicKey.model != key) DestroyModel(MagicKey.model);
        MagicKey.model = key;
        Show(MagicKey, MagicKey.shown);
    };
    float scale = keys.GetMagickeyModelScale(id);
    // The key isn't hung on the body with AttachTo; the loader gets the character, place, angles
    // and scale instead.
    CoreEntry::gSceneLoader()->LoadMagicKeyAsync(m_actor, MakeAttachCallback(MagicKey, attach), model,
                                                 m_actor->GetPosition(), m_actor->GetTransform().Angles(),
                                                 {scale, scale, scale});
}

void ActorOutfit::ChangeStars(int32_t magicKeyStars) {
    int32_t key = MagicKey.wantedID;
    const MagicKeyDataMgr& keys = MagicKeyDataMgr::Instance();
    // Compared before `Stars` is overwritten, since the old model can't be found out afterwards.
    // Many stars may share one model, and then nothing is loaded.
    bool changes = keys.GetMagickeyModelByStar(key, Stars) != keys.GetMagickeyModelByStar(key, magicKeyStars);
    Stars = magicKeyStars;
    if (key > 0) {
        auto eventParameter = EventParameter::Get();
        eventParameter->objParameter = engine::ToValue(m_actor);
        CoreEntry::gEventMgr()->TriggerEvent(GE_MAGICKEY_INFO_CREATE, eventParameter);
    }
    if (!changes) return;
    // ChangeMagicKey refuses an id that it has already. Going through 0 clears both ids and
    // removes the old model, so that the second call loads the one for the new stars.
    ChangeMagicKey(0);
    ChangeMagicKey(key);
}

// --- What is seen

void ActorOutfit::Show(Part& part, bool shown) {
    // Remembered even without a model: a part hidden while it loads is still hidden when it
    // arrives. Showing a part that isn't worn doesn't make it visible.
    part.shown = shown;
    if (part.model) part.model->SetActive(shown && part.worn);
    if (shown && &part == &Crossbow) SetOtherPlayerBackLayer();
}

void ActorOutfit::ShowAll(bool shown) {
    for (Part* part : {&Mount, &Wing, &MagicKey, &Disc, &Crossbow}) Show(*part, shown);
}

void ActorOutfit::RestoreMountAndDiscVisibility() {
    // A mount is kept after the ride.
    if (Mount.model) Mount.model->SetActive(Mount.worn && Mount.shown);
    if (Disc.model) Disc.model->SetActive(Disc.shown);
}

void ActorOutfit::MoveHealthBar() {
    const auto& bar = m_actor->Health;
    if (!bar) return;
    // The mount goes before the wings: a rider with wings has his bar at the mount's node. Call
    // this after each change to the mount's `worn` or to either model, as the node isn't updated
    // by itself.
    if (IsRiding())
        bar->OnNodeChange(Mount.model.Get(), "Horse_E_top");
    else
        bar->OnNodeChange(&m_actor->Owner(), HasWing() ? "Wing_E_top" : "E_top");
}

void ActorOutfit::AnimateBackParts(bool animated) {
    for (const auto& part : {Wing.model, Crossbow.model}) {
        if (animated)
            PlayClip(part, "stand");
        else if (auto* clips = part ? part->GetComponent<engine::ClipPlayer>() : nullptr)
            clips->StopAll();
    }
}

}  // namespace QEND
