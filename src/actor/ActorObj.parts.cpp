// What a character wears: each part is a model of its own that arrives when it is loaded. Until then the old one stays,
// and so it does when the new one cannot be had. One that nobody wants any more by then is thrown away.
#include "actor/ActorObj.h"
#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/IsHere.h"
#include "actor/MorphMgr.h"
#include "actor/SceneLoader.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/Log.h"
#include "data/MagicKeyDataMgr.h"
#include "data/RideData.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/object/Runtime.h"
#include "fx/SceneEfxPool.h"
#include "motion/AnimationMgr.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/StateParameter.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Transform;

constexpr float shadowSize = 7.8f;

// Emptying the reference along with the object lets later tests see at once that there is no part.
void Drop(engine::Ref<SceneObject>& part) {
    engine::Runtime::Current().Destroy(part);
    part = nullptr;
}

// The scale is left alone, since it differs from part to part; callers set it afterwards where
// they need to.
void PutTo(SceneObject& part, Transform* holder) {
    part.SetActive(true);
    part.GetTransform().SetParent(holder, false);
    part.GetTransform().SetLocalPosition({});
    part.GetTransform().SetLocalRotation({});
}

// As large as the model's row has it, if there is one.
void Resize(SceneObject& part, int32_t model) {
    const ConfigRow& row = ConfigManager::Instance().Common().GetModelConfig(model);
    // The table has sizes in ten-thousandths: 15000 makes the part one and a half times as large.
    // Without a row the scale stays as it is.
    float size = Column<float>(row, "size") / 10000;
    if (row) part.GetTransform().SetLocalScale({size, size, size});
}

void PlayClip(const engine::Ref<SceneObject>& part, const char* clip) {
    if (auto* clips = part ? part->GetComponent<engine::ClipPlayer>() : nullptr) clips->Play(clip);
}

// How it stands and runs follows from what it wears. None while it does anything else, which goes on.
const char* PaceOf(const ActorObj& actor) {
    const std::string& clip = actor.GetCurPlayAction();
    // Only the end of the name counts, so clips with something before "run" or "stand" are
    // recognised as well. "idle" counts as standing, and anything else gives null.
    if (clip.ends_with("run")) return "run";
    return clip.ends_with("stand") || clip == "idle" ? "stand" : nullptr;
}

void ShowPace(ActorObj& actor) {
    // Asks again for the plain "run" or "stand", so that the pace is chosen anew after a part has
    // changed. Any other action is not interrupted.
    if (const char* pace = PaceOf(actor)) actor.PlayAction(pace, true);
}

}  // namespace

// What the parts of one kind have in common.
struct ActorObj::Slot {
    // Pointers to members let Show and ChangeBack serve several kinds of parts with the same code.
    // `worn` and `shown` are kept apart: a part is seen only if both are true.
    engine::Ref<SceneObject> ActorObj::*object;
    bool ActorObj::*worn;
    bool ActorObj::*shown;
};
struct ActorObj::BackSlot : Slot {
    // `wanted` is the id last asked for, `there` the id of the model that is really attached. They
    // differ while loading, and after a failure `wanted` goes back to `there`.
    int32_t ActorObj::*wanted;
    int32_t ActorObj::*there;
    const char* failure;
};
constexpr ActorObj::Slot ActorObj::horse{&ActorObj::mMount, &ActorObj::mOnHorse, &ActorObj::mShowHorse};
constexpr ActorObj::Slot ActorObj::magic{&ActorObj::MagicKeyModel, &ActorObj::mInMagic, &ActorObj::mShowMagic};
constexpr ActorObj::BackSlot ActorObj::wing{{&ActorObj::mWing, &ActorObj::mInWing, &ActorObj::mShowWing},
                                            &ActorObj::mCurWing,
                                            &ActorObj::m_wingThere,
                                            "加载翅膀id:{0}失败"};
constexpr ActorObj::BackSlot ActorObj::zhanNu{{&ActorObj::mZhanNu, &ActorObj::mInZhanNu, &ActorObj::mShowZhanNu},
                                              &ActorObj::mCurZhanNu,
                                              &ActorObj::m_zhanNuThere,
                                              "加载战弩id:{0}失败"};

void ActorObj::DescribeParts(engine::Type<ActorObj>& type) {
    type.Property("IsRiding", &ActorObj::IsRiding)
        .Property("IsWing", &ActorObj::IsWing)
        .Property("IsZhanNu", &ActorObj::IsZhanNu)
        .Property("IsInFly", &ActorObj::IsInFly)
        .Method("FuckHorse", &ActorObj::FuckHorse)
        .Method("LoadMountAsync", &ActorObj::LoadMountAsync)
        .Method("GetDownHorse", &ActorObj::GetDownHorse)
        .Method("ReqRideHorse", &ActorObj::ReqRideHorse)
        .Method("ChangeWing", &ActorObj::ChangeWing)
        .Method("ChangeZhanNu", &ActorObj::ChangeZhanNu)
        .Method("ChangeZhenFa", &ActorObj::ChangeZhenFa)
        .Method("ChangeWeapon", &ActorObj::ChangeWeapon)
        .Method("ChangeClothes", &ActorObj::ChangeClothes)
        .Method("ShowMagicKey", &ActorObj::ShowMagicKey)
        .Method("ShowMagicKeyByStar", &ActorObj::ShowMagicKeyByStar)
        .Method("HideHorse", &ActorObj::HideHorse)
        .Method("ShowHorse", &ActorObj::ShowHorse)
        .Method("HideWing", &ActorObj::HideWing)
        .Method("ShowWing", &ActorObj::ShowWing)
        .Method("HideZhanNu", &ActorObj::HideZhanNu)
        .Method("ShowZhanNu", &ActorObj::ShowZhanNu)
        .Method("HideMagic", &ActorObj::HideMagic)
        .Method("ShowMagic", &ActorObj::ShowMagic)
        .Method("HideZhenFa", &ActorObj::HideZhenFa)
        .Method("ShowZhenFa", &ActorObj::ShowZhenFa)
        .Method("ChangeE_Top", &ActorObj::ChangeE_Top)
        .Method("MoveChangePos", &ActorObj::MoveChangePos)
        .Method("ChangeHeroTitle", &ActorObj::ChangeHeroTitle)
        .Method("ChangeFaction", &ActorObj::ChangeFaction)
        .Method("ChangePKStatus", &ActorObj::ChangePKStatus)
        .Method("SetFlyText", &ActorObj::SetFlyText);
}

// Calls `attach` with what was loaded, or with none, if the character is still in the same stay and still wants `id`.
template <class F>
LoadedCallback ActorObj::IfWanted(int32_t ActorObj::*wanted, int32_t id, F attach) {
    // If id 5 is asked for and then 7, the member holds 7 when 5 arrives, and 5 is destroyed. The
    // functions passed as `attach` hold a bare `this`; that works because they are called only
    // after `self` has been tested.
    return [self = Stay(this), wanted, id, attach](const engine::Value& data) {
        auto part = engine::FromValue<engine::Ref<SceneObject>>(data);
        if (self && self.Get()->*wanted == id)
            attach(part.Get());
        else
            engine::Runtime::Current().Destroy(part);
    };
}

// A statue shows somebody as he is dressed, whatever he looks like himself.
bool ActorObj::IsMorphed() const {
    return ListedAs() != ActorList::None && CoreEntry::gMorphMgr()->IsInMorph(ServerID);
}

const char* ActorObj::Pace(const char* runs, const char* stands) const { return IsRunning() ? runs : stands; }

void ActorObj::TakeOffAll() {
    // Has to come first. While riding, the character's own bone hangs below the mount and would be
    // destroyed together with it.
    ReturnBone();
    for (auto* part : {&mMount, &mRightWeapon, &mLeftWeapon, &mWing, &mZhanNu, &mZhenFa, &MagicKeyModel}) Drop(*part);
}

// --- Mount

void ActorObj::FuckHorse(int32_t skin) {
    // Asking for the skin already ridden does nothing, while 0 always goes on to getting down,
    // unless the character is morphed.
    if (IsMorphed() || (skin != 0 && mOnHorse && m_mountWanted == skin)) return;
    if (mOnHorse) GetDownHorse();
    m_mountWanted = skin;
    if (skin == 0) return;
    // Set before the mount has arrived. GetOnHorse tests it, so getting down in the meantime keeps
    // a late mount from being used.
    mOnHorse = true;
    LoadMountAsync(skin, [self = Stay(this)](const engine::Value& data) {
        if (self) self->GetOnHorse(engine::FromValue<engine::Ref<SceneObject>>(data).Get());
    });
}

void ActorObj::LoadMountAsync(int32_t skin, const LoadedCallback& onLoaded) {
    m_mountWanted = skin;
    // GetDownHorse only switches the mount off, so the same skin is ready again without loading.
    // The callback then runs before this call returns.
    if (skin == mCurRideSkin && mMount) return onLoaded(engine::ToValue(mMount));
    const RideConfig& rides = ConfigManager::Instance().Ride();
    std::string path = rides.GetRideSkin(skin, false);
    auto attach = [this, skin, path, onLoaded, model = rides.GetModelID(skin)](SceneObject* mount) {
        if (!mount) {
            log::Error("加载坐骑失败 skin:{0} path:{1}", skin, path);
            // The old mount has not been touched yet. The caller learns of the failure through an
            // empty value, which GetOnHorse turns into getting down.
            return onLoaded({});
        }
        // The bone leaves the old mount before that is destroyed.
        ReturnBone();
        Drop(mMount);
        mMount = mount;
        mCurRideSkin = skin;
        PutTo(*mount, &GetTransform());
        // Resize does nothing for a model without a row, so the plain scale has to be set first.
        mount->GetTransform().SetLocalScale({1, 1, 1});
        Resize(*mount, model);
        mMountBack = RecursiveFindChild(&mount->GetTransform(), "Horse_E_back");
        if (!mMountBack) {
            log::Error("坐骑没有\"E_back\"节点，用根节点代替 skin:{0}", skin);
            // GetOnHorse needs a holder for the bone, and the root of the mount serves if the
            // named node is missing.
            mMountBack = &mount->GetTransform();
        }
        SetShadow(mount, model, shadowSize);
        onLoaded(engine::ToValue(mMount));
    };
    auto whenLoaded = IfWanted(&ActorObj::m_mountWanted, skin, attach);
    // Without a path the request takes the same way as a failed load, so that the log and the
    // caller's callback are not skipped.
    if (path.empty()) return whenLoaded({});
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [whenLoaded](const engine::Value& data) {
        auto source = engine::FromValue<engine::Ptr<engine::Template>>(data);
        // What comes from the pool is a template. The character gets a copy of its own, which may
        // be changed and destroyed freely.
        whenLoaded(source ? engine::ToValue(engine::Runtime::Current().Copy(source->Root())) : engine::Value());
    });
}

void ActorObj::GetOnHorse(SceneObject* mount) {
    if (!mOnHorse) return;
    // Kept once it is found: during a ride the bone hangs below the mount and is no direct child
    // of the character any more.
    if (!mSelfBone) mSelfBone = GetTransform().FindChild("DM_mount");
    // Whatever is missing, the character ends up on foot with mOnHorse cleared, and not half way
    // on a mount.
    if (!mount || !mSelfBone || IsDeath()) return GetDownHorse();
    mount->SetActive(true);
    PlayClip(mMount, Pace("run", "stand"));
    // Only somebody who stands or runs changes to the riding clip. Another action, such as an
    // attack, goes on.
    if (PaceOf(*this))
        m_AnimationMgr->PlayAction(Pace(StateParameter::ANI_NAME_MOUNT_RUN, StateParameter::ANI_NAME_MOUNT_STAND),
                                   false);
    // Has to be saved before the bone changes its parent, because the local values are set to zero
    // below. ReturnBone puts them back.
    m_bonePosition = mSelfBone->LocalPosition();
    m_boneRotation = mSelfBone->LocalRotation();
    mSelfBone->SetParent(mMountBack.Get(), false);
    mSelfBone->SetLocalPosition({});
    mSelfBone->SetLocalRotation({});
    mSelfBone->SetLocalScale({1, 1, 1});
    ChangeE_Top();
    if (IsMainPlayer()) SceneEfxPool::Play("Effect/zuoqi/Mount_vfx", GetPosition(), 2.5f);
    // The mount was switched on above for its clip and for attaching the bone. Only now does it
    // follow what HideHorse or ShowHorse asked for.
    mount->SetActive(mShowHorse);
}

void ActorObj::ReturnBone() {
    // Makes the call harmless when the character is not riding: a bone already in its place is not
    // overwritten with the values saved for the last ride.
    if (!mSelfBone || mSelfBone->Parent() == &GetTransform()) return;
    mSelfBone->SetParent(&GetTransform(), false);
    mSelfBone->SetLocalPosition(m_bonePosition);
    mSelfBone->SetLocalRotation(m_boneRotation);
}

void ActorObj::GetDownHorse() {
    // Both are cleared before the mount is tested, so that a mount still loading is no longer
    // wanted either.
    mOnHorse = false;
    m_mountWanted = 0;
    if (!mMount) return;
    // Kept and not destroyed, so that LoadMountAsync can hand it out again for the same skin.
    mMount->SetActive(false);
    SetShadow(mMount.Get(), ConfigManager::Instance().Ride().GetModelID(mCurRideSkin), shadowSize);
    ReturnBone();
    ShowPace(*this);
    ChangeE_Top();
}

void ActorObj::ReqRideHorse() {
    const auto& way = MulScenesPathFinder::Instance();
    RideData& rides = RideData::Instance();
    if (!m_AutoPathFind || !rides.CheckMountDistance(way.TargetMapID(), way.TargetPosition())) return;
    m_RideOnOutFight = m_IsInFight;
    if (!m_IsInFight) rides.SendChangeRideStateRequest(1);
}

// --- On its back

void ActorObj::ChangeWing(int32_t id) { ChangeBack(wing, id); }
void ActorObj::ChangeZhanNu(int32_t id) { ChangeBack(zhanNu, id); }

void ActorObj::ChangeBack(const BackSlot& slot, int32_t id) {
    this->*slot.worn = false;
    if (id == this->*slot.wanted || IsMorphed()) return;
    this->*slot.wanted = id;
    // Taking a part off needs no loading. As `wanted` is 0 by now, a model still under way is
    // thrown away by IfWanted when it arrives.
    if (id == 0) {
        Drop(this->*slot.object);
        this->*slot.there = 0;
        ShowPace(*this);
        return ChangeE_Top();
    }
    // The slot can be captured by reference because wing and zhanNu are static members and outlive
    // any loading.
    CoreEntry::gSceneLoader()->LoadModelObjectAsync(
        id, IfWanted(slot.wanted, id, [this, &slot, id](SceneObject* part) { PutOnBack(slot, id, part); }), false);
}

void ActorObj::PutOnBack(const BackSlot& slot, int32_t id, SceneObject* part) {
    if (part) {
        Drop(this->*slot.object);
        this->*slot.object = part;
        this->*slot.there = id;
        // The holder is searched for only once. If the body has no such node, the part hangs on
        // the character's root.
        if (!mBackHolder) mBackHolder = RecursiveFindChild(&GetTransform(), "E_back");
        PutTo(*part, mBackHolder ? mBackHolder.Get() : &GetTransform());
        Resize(*part, id);
        SetOtherPlayerLayer(part);
        SetShadow(part, id, shadowSize);
        PlayClip(this->*slot.object, Pace("run", "stand"));
        if (&slot == &wing) ShowPace(*this);
        if (&slot == &wing) ChangeE_Top();
    } else {
        log::Warning(slot.failure, id);
        // With 3 on its back and 8 failing, `wanted` returns to 3. Left at 8, a second request for
        // 8 would be taken for a repeat and ignored.
        this->*slot.wanted = this->*slot.there;
    }
    // Goes by what is really there, so after a failed load the old part still counts as worn.
    this->*slot.worn = (this->*slot.object).Alive();
    // PutTo has switched the part on. If it was hidden before the change, this hides the new one
    // as well.
    Show(slot, this->*slot.shown);
}

// --- Under its feet

void ActorObj::ChangeZhenFa(int32_t id) {
    // Set before the tables are read, so that an id without a model also makes a disc still
    // loading unwanted.
    m_zhenFaWanted = id;
    int32_t model = Column<int32_t>(RawLuaConfig::Instance().GetRowData("t_zhenfa", id), "ui_show_sen");
    auto path = Column<std::string>(RawLuaConfig::Instance().GetRowData("t_model", model), "skl");
    // The first table leads from the id to a model, the second from the model to its path. If
    // either has nothing to offer, the present disc is taken off.
    if (path.empty()) return Drop(mZhenFa);
    auto whenLoaded = IfWanted(&ActorObj::m_zhenFaWanted, id, [this](SceneObject* disc) {
        if (!disc) return;
        Drop(mZhenFa);
        mZhenFa = disc;
        PutTo(*disc, &GetTransform());
        // The character itself may be hidden when the disc arrives, and the disc must not show up
        // alone.
        disc->SetActive(Visiable);
    });
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [whenLoaded](const engine::Value& data) {
        auto source = engine::FromValue<engine::Ptr<engine::Template>>(data);
        whenLoaded(source ? engine::ToValue(engine::Runtime::Current().Copy(source->Root())) : engine::Value());
    });
}

// --- In its hands

void ActorObj::ChangeWeapon(int32_t id) {
    if (mActorType == AT_PET || id == m_weaponWanted || IsMorphed()) return;
    if (!mRightHand) mRightHand = RecursiveFindChild(&GetTransform(), "DM_R_Hand");
    // Returns before the id is noted, so the same weapon can be asked for again once the hand
    // exists.
    if (!mRightHand) return log::Warning("找不到节点\"DM_R_Hand\"" + Owner().Name());
    m_weaponWanted = id;
    CoreEntry::gSceneLoader()->LoadModelObjectAsync(
        id, IfWanted(&ActorObj::m_weaponWanted, id, [this, id](SceneObject* weapon) { TakeWeapon(id, weapon); }),
        false);
}

void ActorObj::TakeWeapon(int32_t id, SceneObject* weapon) {
    if (!weapon) {
        log::Warning("加载武器id:{0}失败", id);
        // Goes back to the weapon still held; otherwise another request for the failed id would be
        // dismissed as a repeat.
        m_weaponWanted = mCurWeapon;
        return;
    }
    // Done while the loaded model is still whole, since it may be taken apart below.
    SetShadow(weapon, id, shadowSize);
    constexpr int32_t twoWeapons = 4;  // the profession
    // Both hands are emptied in either case, because the weapon before may have been a pair.
    Drop(mRightWeapon);
    Drop(mLeftWeapon);
    if (mBaseAttr && mBaseAttr->Prof() == twoWeapons) {
        if (!mLeftHand) mLeftHand = RecursiveFindChild(&GetTransform(), "DM_L_Hand");
        if (!mLeftHand) log::Warning("找不到节点\"DM_L_Hand\"");
        auto take = [&](const char* half, const engine::Ref<Transform>& hand, engine::Ref<SceneObject>& held) {
            // A half whose hand or node is missing is skipped, and that hand stays empty.
            Transform* found = hand ? weapon->GetTransform().FindChild(half) : nullptr;
            if (found) held = &found->Owner();
            if (found) PutTo(*held, hand.Get());
        };
        take("DM_R_wuqi01", mRightHand, mRightWeapon);
        take("DM_L_wuqi01", mLeftHand, mLeftWeapon);
        // By now the halves that were found hang on the hands. What is left of the loaded model
        // goes; destroyed any earlier, it would take them along.
        engine::Runtime::Current().Destroy(weapon);
    } else {
        mRightWeapon = weapon;
        PutTo(*weapon, mRightHand.Get());
    }
    for (const auto& held : {mRightWeapon, mLeftWeapon}) {
        if (!held) continue;
        held->GetTransform().SetLocalScale({1, 1, 1});
        Resize(*held, id);
    }
    // Noted only after the weapon is in place, because a later failure falls back to this id.
    mCurWeapon = id;
}

void ActorObj::ChangeClothes(int32_t id) {
    if (id == mClothes || IsMorphed()) return;
    CoreEntry::gSceneLoader()->LoadModelObjectAsync(
        id,
        [id](const engine::Value& data) {
            if (data.GetKind() == engine::Value::Kind::None) log::Warning("加载衣服id:{0}失败", id);
        },
        true);
}

// --- Its magic key

void ActorObj::ShowMagicKey(int32_t v) {
    mInMagic = v != 0;
    // Needed by ShowMagicKeyByStar, too, which has to pass through 0 to get the same key loaded
    // again.
    if (v == mMagicKeyId) return;
    mMagicKeyId = v;
    // The id is 0 by now, so a key still loading is no longer wanted.
    if (v == 0) return Drop(MagicKeyModel);
    // The look depends on the key and its stars together, and 0 means that there is no model for
    // them. The key shown so far then stays.
    int32_t model = MagicKeyDataMgr::Instance().GetMagickeyModelByStar(v, mMagicKeyStar);
    if (model == 0) return log::Error("没有找到法宝模型id  : {0} {1}", v, mMagicKeyStar);
    float scale = MagicKeyDataMgr::Instance().GetMagickeyModelScale(v);
    auto whenLoaded = IfWanted(&ActorObj::mMagicKeyId, v, [this, model](SceneObject* key) {
        if (!key) return;
        // With other stars it may look different by now.
        if (MagicKeyDataMgr::Instance().GetMagickeyModelByStar(mMagicKeyId, mMagicKeyStar) != model)
            return engine::Runtime::Current().Destroy(key);
        // The member may already hold the very key that arrives, and dropping it then would
        // destroy the new one.
        if (MagicKeyModel != key) Drop(MagicKeyModel);
        MagicKeyModel = key;
        Show(magic, mShowMagic);
    });
    CoreEntry::gSceneLoader()->LoadMagicKeyAsync(this, whenLoaded, model, GetPosition(), GetTransform().Angles(),
                                                 {scale, scale, scale});
}

void ActorObj::ShowMagicKeyByStar(int32_t v) {
    int32_t key = mMagicKeyId;
    // Compared before the new stars are stored, because the old value is needed for one side.
    bool changes = MagicKeyDataMgr::Instance().GetMagickeyModelByStar(key, mMagicKeyStar) !=
                   MagicKeyDataMgr::Instance().GetMagickeyModelByStar(key, v);
    mMagicKeyStar = v;
    if (key > 0) {
        auto told = EventParameter::Get();
        told->objParameter = engine::ToValue(this);
        // Sent for any key above 0, even if its model stays the same, and before a new model is
        // asked for.
        CoreEntry::gEventMgr()->TriggerEvent(GE_MAGICKEY_INFO_CREATE, told);
    }
    if (!changes) return;
    // ShowMagicKey ignores the id it already has. Going through 0 first drops the old model and
    // makes the second call load the new one.
    ShowMagicKey(0);
    ShowMagicKey(key);
}

// --- Hiding and showing

void ActorObj::Show(const Slot& slot, bool shown) {
    // Remembered even if there is no object yet. A wing hidden while it is still loading therefore
    // stays hidden when it arrives.
    this->*slot.shown = shown;
    if (this->*slot.object) (this->*slot.object)->SetActive(shown && this->*slot.worn);
}

void ActorObj::HideHorse() { Show(horse, false); }
void ActorObj::ShowHorse() { Show(horse, true); }
void ActorObj::HideWing() { Show(wing, false); }
void ActorObj::ShowWing() { Show(wing, true); }
void ActorObj::HideZhanNu() { Show(zhanNu, false); }
void ActorObj::ShowZhanNu() {
    Show(zhanNu, true);
    SetOtherMBackHolderTag();
}
void ActorObj::HideMagic() { Show(magic, false); }
void ActorObj::ShowMagic() { Show(magic, true); }
void ActorObj::HideZhenFa() {
    // Unlike the slots above, this is not remembered: the next disc goes by Visiable alone.
    if (mZhenFa) mZhenFa->SetActive(false);
}
void ActorObj::ShowZhenFa() {
    if (mZhenFa) mZhenFa->SetActive(true);
}

// --- Above its head

void ActorObj::ChangeE_Top() {
    if (!Health) return;
    // The mount comes first: a rider with a wing still uses the mount's node. On foot, the wing
    // decides which of the body's own nodes is used. Has to be called again whenever one of these
    // changes.
    if (IsRiding())
        Health->OnNodeChange(mMount.Get(), "Horse_E_top");
    else
        Health->OnNodeChange(&Owner(), IsWing() ? "Wing_E_top" : "E_top");
}

void ActorObj::ChangeHeroTitle(int32_t id) {
    ConfigRow title = id == 0 ? ConfigRow() : RawLuaConfig::Instance().GetRowData("t_title", id);
    if (Health && (id == 0 || title)) Health->OnHeroTitleChange(Column<std::string>(title, "icon"));
}

void ActorObj::ChangeFaction(int32_t iCamp) {
    if (Health) Health->OnChangeFaction(iCamp);
}

void ActorObj::SetFlyText(const std::string& text, int32_t isGood) {
    // Nothing is drawn here; the text, its kind and the character travel together in one event
    // parameter.
    auto told = EventParameter::Get(4);
    told->intParameter2 = isGood;
    told->goParameter = &Owner();
    told->objParameter = engine::ToValue(text);
    CoreEntry::gEventMgr()->TriggerEvent(GE_FLYTEXT, told);
}

}  // namespace QEND
