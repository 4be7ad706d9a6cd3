// What somebody wears, part after part, and parts by their models.
#include <span>

#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/WornModels.h"
#include "core/CoreEntry.h"
#include "core/IsHere.h"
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

std::string PathOf(int32_t model) {
    return Column<std::string>(ConfigManager::Instance().Common().GetModelConfig(model), "skl");
}

engine::Value Part(const engine::Ptr<engine::Template>& source, bool isprefab) {
    if (!source || isprefab) return engine::ToValue(source);
    return engine::ToValue(engine::Runtime::Current().Copy(source->Root()));
}

// A profession without weapons has nothing to put into its hands.
void TakeUp(ActorObj& player, int32_t weapon) {
    if (weapon != 0) player.Outfit().ChangeWeapon(weapon);
}

// Who is told to put on what he wears would take it off.
void PutOnWing(ActorObj& player, int32_t wing) {
    if (player.Outfit().Wing.wanted != wing) player.Outfit().ChangeWing(wing);
}
void PutOnZhanNu(ActorObj& player, int32_t zhanNu) {
    if (player.Outfit().Crossbow.wanted != zhanNu) player.Outfit().ChangeCrossbow(zhanNu);
}

// --- Each with what it needs of the record

using Human = MsgData_sSceneObjectEnterHuman;
using Copy = MsgData_sSceneObjectEnterVirtualPlayer;

template <class R>
using Step = void (*)(ActorObj& player, const R& record);

constexpr Step<Human> humanSteps[] = {
    [](ActorObj& player, const Human& looks) {
        int32_t fashion = looks.FashionState != 0 ? 0 : looks.FashionWing;
        PutOnWing(player, WornModels::GetWingModelID(fashion, looks.Wing, looks.Prof));
    },
    [](ActorObj& player, const Human& looks) {
        PutOnZhanNu(player, WornModels::GetZhanNuModelID(looks.ZhanNuLevel, 0));
    },
    [](ActorObj& player, const Human& looks) { player.Outfit().Ride(looks.Ride); },
    [](ActorObj& player, const Human& looks) {
        int32_t fashion = looks.FashionState != 0 ? 0 : looks.FashionWeapon;
        TakeUp(player,
               WornModels::GetWeaponModelID(fashion, looks.HonourWeapon, looks.ShenBin, looks.Weapon, looks.Prof));
    },
    [](ActorObj& player, const Human& looks) {
        player.Outfit().ChangeMagicKey(looks.MagicKey);
        player.Outfit().ChangeStars(looks.MagicKeyStar);
    },
    [](ActorObj& player, const Human& looks) { player.Outfit().ChangeDisc(looks.ZhenfaId); },
};

constexpr Step<Copy> copySteps[] = {
    [](ActorObj& player, const Copy& looks) {
        PutOnWing(player, WornModels::GetWingModelID(0, looks.Wing, looks.Job));
    },
    [](ActorObj& player, const Copy& looks) { player.Outfit().Ride(looks.WuHunID); },
    [](ActorObj& player, const Copy& looks) {
        TakeUp(player, WornModels::GetWeaponModelID(looks.FashionWeapon, looks.HonourWeapon, looks.ShenBing,
                                                    looks.Weapon, looks.Job));
    },
    [](ActorObj& player, const Copy& looks) {
        player.Outfit().ChangeMagicKey(looks.MagicKey);
        player.Outfit().ChangeStars(looks.MagicKeyStar);
    },
    [](ActorObj& player, const Copy& looks) { player.Outfit().ChangeDisc(looks.ZhenfaId); },
};

constexpr Step<PlayerData> ownSteps[] = {
    [](ActorObj& player, const PlayerData&) {
        const RideData& rides = RideData::Instance();
        if (rides.mRideState == 1) player.Outfit().Ride(rides.mRideID);
    },
    [](ActorObj& player, const PlayerData& own) { TakeUp(player, own.GetWeaponModelID()); },
    [](ActorObj& player, const PlayerData& own) {
        PutOnWing(player, own.GetWingModelID());
        PutOnZhanNu(player, own.GetZhanNuModelID());
    },
    [](ActorObj& player, const PlayerData& own) {
        player.Outfit().ChangeMagicKey(MagicKeyDataMgr::Instance().GetMasterMagicKey());
        player.Outfit().ChangeStars(MagicKeyDataMgr::Instance().GetMasterMagicKeyStar());
        player.Outfit().ChangeDisc(own.BaseAttr->ZhenFa);
    },
};

// One in each frame. The record is looked at then: it may have changed meanwhile.
template <class R>
engine::Task Dress(Stay<ActorObj> player, engine::Ptr<R> record, std::span<const Step<R>> steps) {
    for (Step<R> step : steps) {
        co_await engine::NextFrame();
        if (!player) co_return;
        engine::Guard("what a player wears", [&] { step(*player.Get(), *record); });
    }
}

}  // namespace

engine::Task SceneLoader::ChangePlayerShow(engine::Ref<PlayerObj> player) {
    return Dress<PlayerData>(player.Get(), engine::Ptr(&PlayerData::Instance()), ownSteps);
}

engine::Task SceneLoader::ChangeOtherPlayerShow(engine::Ref<OtherPlayer> player, engine::Ptr<Human> hes) {
    return Dress<Human>(player.Get(), hes, humanSteps);
}

engine::Task SceneLoader::ChangeVirtualPlayerShow(engine::Ref<OtherPlayer> player, engine::Ptr<Copy> hes) {
    return Dress<Copy>(player.Get(), hes, copySteps);
}

// --- Parts

engine::Value SceneLoader::LoadModelObject(int32_t id, bool isprefab) {
    std::string path = PathOf(id);
    return path.empty() ? engine::Value() : Part(CoreEntry::gResLoader()->Load(path), isprefab);
}

void SceneLoader::LoadModelObjectAsync(int32_t id, const LoadedCallback& onLoaded, bool isprefab) {
    std::string path = PathOf(id);
    if (path.empty()) return onLoaded({});
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, [onLoaded, isprefab](const engine::Value& data) {
        onLoaded(Part(engine::FromValue<engine::Ptr<engine::Template>>(data), isprefab));
    });
}

namespace {

void Hold(SceneObject& part, Transform& hand) {
    part.GetTransform().SetParent(&hand, false);
    part.GetTransform().SetLocalPosition({});
    part.GetTransform().SetLocalRotation({});
    part.GetTransform().SetLocalScale({1, 1, 1});
}

void TakeWeapon(Transform& body, SceneObject* weapon, int32_t id, bool two) {
    if (!weapon) return log::Error("no weapon:id {0}", id);
    Transform* right = ActorObj::RecursiveFindChild(&body, "DM_R_Hand");
    Transform* left = two ? ActorObj::RecursiveFindChild(&body, "DM_L_Hand") : right;
    if (right && left && !two) return Hold(*weapon, *right);
    if (!right || !left) log::Error(right ? "no DM_L_Hand point!!!" : "no DM_R_Hand point!!!");
    const std::pair<const char*, Transform*> halves[] = {{"DM_L_wuqi01", left}, {"DM_R_wuqi01", right}};
    for (const auto& [name, hand] : halves) {
        Transform* half = right && left ? weapon->GetTransform().FindChild(name) : nullptr;
        if (half) Hold(half->Owner(), *hand);
    }
    engine::Runtime::Current().Destroy(weapon);
}

}  // namespace

void SceneLoader::LoadWeapon(Transform* mainBody, int32_t id, bool bDoubleWeapon) {
    if (!mainBody) return;
    auto weapon = engine::FromValue<engine::Ref<SceneObject>>(LoadModelObject(id, false));
    TakeWeapon(*mainBody, weapon.Get(), id, bDoubleWeapon);
}

void SceneLoader::LoadWeaponAsync(Transform* mainBody, int32_t id, bool bDoubleWeapon) {
    auto loaded = [body = engine::Ref(mainBody), id, bDoubleWeapon](const engine::Value& data) {
        auto weapon = engine::FromValue<engine::Ref<SceneObject>>(data);
        if (body)
            TakeWeapon(*body, weapon.Get(), id, bDoubleWeapon);
        else
            engine::Runtime::Current().Destroy(weapon);
    };
    LoadModelObjectAsync(id, loaded, false);
}

// --- Magic keys

namespace {

void Follow(SceneObject* key, ActorObj& master, int32_t model) {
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
    Follow(key, *master, magickeyID);
    engine::Runtime::Current().Destroy(std::exchange(master->Outfit().MagicKey.model, key));
    return key;
}

void SceneLoader::LoadMagicKeyAsync(ActorObj* master, const LoadedCallback& onLoaded, int32_t magickeyID,
                                    const Vec3& position, const Vec3& eularAngles, const Vec3& scale) {
    auto loaded = [master = Stay(master), onLoaded, magickeyID](const engine::Value& data) {
        auto key = engine::FromValue<engine::Ref<SceneObject>>(data);
        if (!master) return CoreEntry::gObjPoolMgr()->RecycleObject(magickeyID, key);
        Follow(key.Get(), *master.Get(), magickeyID);
        if (onLoaded) onLoaded(data);
        // It goes with him, whoever asked for it.
        if (master && (!onLoaded || !master->Outfit().MagicKey.model)) master->Outfit().MagicKey.model = key;
    };
    CreateGameObjectAsync(magickeyID, loaded, position, eularAngles, scale, true);
}

}  // namespace QEND
