// Dressing players part by part, and loading parts by their models.
#include <span>

#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/Looks.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/IsInWorld.h"
#include "core/Log.h"
#include "data/MagicKeyDataMgr.h"
#include "data/PlayerData.h"
#include "data/RideData.h"
#include "engine/object/Runtime.h"
#include "motion/FollowPlayer.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Transform;

// Callers take an empty path to mean that there is no model to load.
std::string ModelPath(int32_t model) {
    return Column<std::string>(ConfigManager::Instance().Common().GetModelConfig(model), "skl");
}

// With isprefab the caller gets the loaded template itself, which others may share; without it, a
// copy of its own that it may move or destroy. A null source is passed on as a null value either
// way.
engine::Value CopyUnlessPrefab(const engine::Ptr<engine::Template>& source, bool isprefab) {
    if (!source || isprefab) return engine::ToValue(source);
    return engine::ToValue(engine::Runtime::Current().Copy(source->Root()));
}

// --- One step in each frame. Each reads what the player wears then: it may have changed meanwhile.

using DressStep = void (*)(ActorObj& player, const BaseAttr& looks);

// Shows the given parts from left to right within one frame. FindLookPart's result is used
// unchecked, so every part named here needs an entry there.
template <EModelChange... parts>
void ShowLooks(ActorObj& player, const BaseAttr& looks) {
    (FindLookPart(parts)->show(player, looks), ...);
}

// One entry is one frame's work, so the six entries spread over six frames. The magic key and its
// star share an entry and appear together, the key first.
constexpr DressStep dressSteps[] = {
    ShowLooks<MODEL_CHANGE_WING>,
    ShowLooks<MODEL_CHANGE_ZHANNU>,
    ShowLooks<MODEL_CHANGE_RIDE>,
    ShowLooks<MODEL_CHANGE_WEAPON>,
    ShowLooks<MODEL_CHANGE_MAGICKEY, MODEL_CHANGE_MAGICKEY_STAR>,
    ShowLooks<MODEL_CHANGE_ZHENFA>,
};

// The player's own ride, weapon and magic key come from the data managers at the moment of the
// step; only wing, zhannu and zhenfa are taken from the looks.
constexpr DressStep ownDressSteps[] = {
    [](ActorObj& player, const BaseAttr&) {
        const RideData& rides = RideData::Instance();
        // In any state other than 1 this step leaves the ride as it is.
        if (rides.mRideState == 1) player.Outfit().Ride(rides.mRideID);
    },
    [](ActorObj& player, const BaseAttr&) { player.Outfit().ChangeWeapon(PlayerData::Instance().GetWeaponModelID()); },
    ShowLooks<MODEL_CHANGE_WING, MODEL_CHANGE_ZHANNU>,
    [](ActorObj& player, const BaseAttr& looks) {
        player.Outfit().ChangeMagicKey(MagicKeyDataMgr::Instance().GetMasterMagicKey());
        player.Outfit().ChangeStars(MagicKeyDataMgr::Instance().GetMasterMagicKeyStar());
        ShowLooks<MODEL_CHANGE_ZHENFA>(player, looks);
    },
};

// Waits a frame before every step, the first included, so the calling frame does no dressing. The
// player may leave the world during a wait, hence the check after each one, which ends the task
// quietly. A step that fails is logged and the next one still runs. The span is only a view: the
// steps must outlive the task, as the constant arrays above do.
engine::Task Dress(InWorldRef<ActorObj> player, engine::Ptr<BaseAttr> looks, std::span<const DressStep> steps) {
    for (DressStep step : steps) {
        co_await engine::NextFrame();
        if (!player) co_return;
        engine::RunAndLogFailure("what a player wears", [&] { step(*player.Get(), *looks); });
    }
}

// Serves both kinds of entering message, since BaseAttr can read either. The looks are a new
// object, apart from the player's own mBaseAttr.
template <class Record>
engine::Ptr<BaseAttr> ReadLooks(const engine::Ptr<Record>& record) {
    if (!record) return nullptr;
    auto looks = engine::New<BaseAttr>();
    looks->Read(*record);
    return looks;
}

}  // namespace

// The QEND:: is needed: inside a member, plain Dress would find this method and hide the
// coroutine. Unlike the Change...Show methods, which hand their task to the caller, this one
// starts it itself.
void SceneLoader::Dress(OtherPlayer& player) { StartTask(QEND::Dress(&player, player.mBaseAttr, dressSteps)); }

engine::Task SceneLoader::ChangePlayerShow(engine::Ref<PlayerObj> player) {
    return QEND::Dress(player.Get(), PlayerData::Instance().BaseAttr, ownDressSteps);
}

engine::Task SceneLoader::ChangeOtherPlayerShow(engine::Ref<OtherPlayer> player,
                                                engine::Ptr<MsgData_sSceneObjectEnterHuman> hes) {
    return QEND::Dress(player.Get(), ReadLooks(hes), dressSteps);
}

engine::Task SceneLoader::ChangeVirtualPlayerShow(engine::Ref<OtherPlayer> player,
                                                  engine::Ptr<MsgData_sSceneObjectEnterVirtualPlayer> hes) {
    return QEND::Dress(player.Get(), ReadLooks(hes), dressSteps);
}

// --- Parts

engine::Value SceneLoader::LoadModelObject(int32_t id, bool isprefab) {
    std::string path = ModelPath(id);
    return path.empty() ? engine::Value() : CopyUnlessPrefab(CoreEntry::gResLoader()->Load(path), isprefab);
}

// Without a path onLoaded is called with an empty value before this method returns, so callers
// must be ready for an answer at once. Otherwise the copy is made only when the template has
// arrived.
void SceneLoader::LoadModelObjectAsync(int32_t id, const LoadedCallback& onLoaded, bool isprefab) {
    std::string path = ModelPath(id);
    if (path.empty()) return onLoaded({});
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [onLoaded, isprefab](const engine::Value& data) {
        onLoaded(CopyUnlessPrefab(engine::FromValue<engine::Ptr<engine::Template>>(data), isprefab));
    });
}

namespace {

void AttachToHand(SceneObject& part, Transform& hand) {
    part.GetTransform().SetParent(&hand, false);
    CommonTools::ResetTransform(part.GetTransform());
}

// Takes over the weapon: it ends up in a hand or is destroyed. A single weapon needs only the
// right hand and is hung there whole. A pair needs both hands; if one is missing, neither half is
// attached. A half that the model lacks is skipped.
void AttachWeapon(Transform& body, SceneObject* weapon, int32_t id, bool hasTwoHalves) {
    if (!weapon) return log::Error("no weapon:id {0}", id);
    Transform* right = ActorObj::RecursiveFindChild(&body, "DM_R_Hand");
    Transform* left = hasTwoHalves ? ActorObj::RecursiveFindChild(&body, "DM_L_Hand") : nullptr;
    if (right && !hasTwoHalves) return AttachToHand(*weapon, *right);
    if (right && left) {
        if (Transform* half = weapon->GetTransform().FindChild("DM_L_wuqi01")) AttachToHand(half->Owner(), *left);
        if (Transform* half = weapon->GetTransform().FindChild("DM_R_wuqi01")) AttachToHand(half->Owner(), *right);
    } else {
        // A single weapon with a right hand has returned by now, so if right is set here, it is
        // the left hand that is missing.
        log::Error(right ? "no DM_L_Hand point!!!" : "no DM_R_Hand point!!!");
    }
    // Reached by a pair whose halves have moved to the hands, leaving just their holder, and by a
    // weapon that found no hand. The halves must change parents before this.
    engine::Runtime::Current().Destroy(weapon);
}

}  // namespace

void SceneLoader::LoadWeapon(Transform* mainBody, int32_t id, bool bDoubleWeapon) {
    if (!mainBody) return;
    // Asks for a copy, not the prefab, because AttachWeapon moves or destroys what it gets.
    auto weapon = engine::FromValue<engine::Ref<SceneObject>>(LoadModelObject(id, false));
    AttachWeapon(*mainBody, weapon.Get(), id, bDoubleWeapon);
}

void SceneLoader::LoadWeaponAsync(Transform* mainBody, int32_t id, bool bDoubleWeapon) {
    // The body is held by a Ref because it may vanish while the model loads. The copy then belongs
    // to nobody and is destroyed.
    auto loaded = [body = engine::Ref(mainBody), id, bDoubleWeapon](const engine::Value& data) {
        auto weapon = engine::FromValue<engine::Ref<SceneObject>>(data);
        if (body)
            AttachWeapon(*body, weapon.Get(), id, bDoubleWeapon);
        else
            engine::Runtime::Current().Destroy(weapon);
    };
    LoadModelObjectAsync(id, loaded, false);
}

// --- Magic keys

namespace {

// A key can come with a FollowPlayer already on it; then its animation names stay, and only the
// master is set anew. The names are read from the model's row just once, when the component is
// added.
void MakeFollowMaster(SceneObject* key, ActorObj& master, int32_t model) {
    if (!key) return;
    auto* follower = key->GetComponent<FollowPlayer>();
    if (!follower) {
        follower = key->AddComponent<FollowPlayer>();
        const ConfigRow& row = ConfigManager::Instance().Common().GetModelConfig(model);
        follower->idle = Column<std::string>(row, "san_idle");
        follower->leisure = Column<std::string>(row, "san_leisure");
    }
    follower->Master = &master;
}

}  // namespace

SceneObject* SceneLoader::LoadMagicKey(ActorObj* master, int32_t magickeyID, const Vec3& position,
                                       const Vec3& eularAngles, const Vec3& scale) {
    if (!master) return nullptr;
    SceneObject* key = CreateGameObject(magickeyID, position, eularAngles, scale, true);
    if (!key) return nullptr;
    MakeFollowMaster(key, *master, magickeyID);
    // The new key takes its place first, then the old one is destroyed. As this comes after the
    // creation, a failed load leaves the master with the key it had.
    engine::Runtime::Current().Destroy(std::exchange(master->Outfit().MagicKey.model, key));
    return key;
}

void SceneLoader::LoadMagicKeyAsync(ActorObj* master, const LoadedCallback& onLoaded, int32_t magickeyID,
                                    const Vec3& position, const Vec3& eularAngles, const Vec3& scale) {
    auto loaded = [master = InWorldRef(master), onLoaded, magickeyID](const engine::Value& data) {
        auto key = engine::FromValue<engine::Ref<SceneObject>>(data);
        // If the master has left the world meanwhile, the key goes back to the pool under its
        // model's id, and onLoaded is never called.
        if (!master) return CoreEntry::gObjPoolMgr()->RecycleObject(magickeyID, key);
        MakeFollowMaster(key.Get(), *master.Get(), magickeyID);
        // The callback may store the key itself or even remove the master, so both are looked at
        // again afterwards. With a callback, the key is stored only if the master's model is still
        // empty; without one, it is always stored.
        if (onLoaded) onLoaded(data);
        // The key belongs to its master, whoever has asked for it.
        if (master && (!onLoaded || !master->Outfit().MagicKey.model)) master->Outfit().MagicKey.model = key;
    };
    CreateGameObjectAsync(magickeyID, loaded, position, eularAngles, scale, true);
}

}  // namespace QEND
