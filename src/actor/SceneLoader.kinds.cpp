// Everybody whom the server announces: for each kind what it is, which model it has, and what is told of it.
#include <typeinfo>

#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/EntityMgr.h"
#include "actor/MonsterObj.h"
#include "actor/MorphMgr.h"
#include "actor/NpcMgr.h"
#include "actor/NpcObj.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "actor/SceneLoader.h"
#include "config/ActorConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/HeroConfig.h"
#include "config/MapConfig.h"
#include "config/RawLuaConfig.h"
#include "config/WornModels.h"
#include "core/CommonTools.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/RoleUtility.h"
#include "data/Tell.h"
#include "engine/base/Find.h"
#include "engine/behavior/BehaviorAgent.h"
#include "engine/render/ParticleScaler.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"
#include "scene/CollectionObj.h"
#include "scene/PortalObj.h"
#include "scene/SceneObjMgr.h"
#include "scene/StoryTriggerOnBossBorn.h"
#include "scene/Trap.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"

namespace QEND {

using engine::SceneObject;

// How one of them comes.
struct Coming {
    int32_t config = 0;    // the row of its kind's table
    int32_t model = 0;     // without one, and without an effect, nobody comes but a portal
    float scale = 1;       // where the kind has no scale of its own
    std::string effect{};  // in place of a model
};

struct AnnouncedKind {
    EnEntType type;
    // The body where the model cannot be had; without one nobody comes then.
    SceneObject* (*substitute)(int32_t model);
    bool grounded;
    bool npc;  // for Init
    Coming (*plan)(const MsgData_sSceneObjectEnterHead& record) = nullptr;
    // The component, the one that the body has already if it is of this class.
    Entity& (*take)(SceneObject& body) = nullptr;
    bool (*owns)(const Entity& entity) = nullptr;
    Entity* (*find)(int64_t id) = nullptr;
    // What the record says of it: at first, and whenever the server announces it again.
    void (*fill)(Entity& entity, const SceneLoader::Announcement& record) = nullptr;
    // Everybody learns of it.
    void (*join)(Entity& entity, const SceneLoader::Announcement& record) = nullptr;
};

namespace {

SceneObject* PlainMonster(int32_t) { return CoreEntry::gResLoader()->ClonePre("Animation/monster/mon012_xueren_pre"); }
SceneObject* PlainPlayer(int32_t) {
    return CoreEntry::gResLoader()->ClonePre("Animation/player/zhanshi/zhanshi_M_1_pre");
}
// What one sees of portals are their effects.
SceneObject* EmptyBody(int32_t model) {
    CoreEntry::gObjPoolMgr()->PushPortalToPool(model);
    return CoreEntry::gObjPoolMgr()->ObtainObject(model);
}

// Clothes that these tables don't know keep nobody away: he comes in the first ones of his profession.
int32_t Dressed(int32_t fashion, int32_t dress, int32_t job, int32_t star) {
    const int32_t model = WornModels::GetClothesModelID(fashion, dress, job, star);
    return model != 0 ? model : WornModels::GetClothesModelID(0, 0, job, 0);
}

bool Known(const ConfigRow& row, const char* table, int32_t id) {
    if (!row) log::Error("{0} has no row {1}: what the server announces stays away", table, id);
    return static_cast<bool>(row);
}

// Particles do not follow the scale of their body.
void ScaleParticles(const Entity& entity, float scale) {
    for (auto* particles : entity.Owner().FindAllBelow<engine::ParticleScaler>(true)) particles->SetScale(scale);
}

Entity* FindActor(int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }

// --- The kinds. Their functions are gathered in the table below.

struct Monster {
    using Record = MsgData_sSceneObjectEnterMonster;
    using Object = MonsterObj;

    static const ConfigRow& Row(int32_t id) { return ConfigManager::Instance().Actor().GetMonsterConfig(id); }
    static Coming Plan(const Record& record) {
        if (CoreEntry::gMainPanelMgr()->bInsertStatus) return {};
        const ConfigRow& row = Row(record.ConfigID);
        if (!Known(row, "t_monster", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("modelId")};
    }
    static void Fill(Object& monster, const engine::Ptr<Record>& record) {
        const ConfigRow& row = Row(record->ConfigID);
        monster.mBaseAttr->Name = row->Get<std::string>("name");
        monster.mBaseAttr->SetLevel(row->Get<int32_t>("level"));
        monster.Faction = record->Faction;
        monster.InitAttr(*record);
    }
    static void Join(Object& monster, const engine::Ptr<Record>&) {
        ScaleParticles(monster, monster.GetTransform().LocalScale().x);
        CoreEntry::gActorMgr()->AddActorObj(&monster);
        StoryTriggerOnBossBorn::CheckRegister();
        auto parameter = EventParameter::Get();
        parameter->goParameter = &monster.Owner();
        parameter->objParameter = engine::ToValue(&monster);
        Tell(GE_MONSTER_LOADED, parameter);
    }
};

struct Npc {
    using Record = MsgData_sSceneObjectEnterNPC;
    using Object = NpcObj;

    static const ConfigRow& Row(int32_t id) { return ConfigManager::Instance().Actor().GetNPCConfig(id); }
    static Coming Plan(const Record& record) {
        const ConfigRow& row = Row(record.ConfigID);
        if (!Known(row, "t_npc", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("look")};
    }
    static void Fill(Object& npc, const engine::Ptr<Record>& record) {
        npc.mBaseAttr->Name = Row(record->ConfigID)->Get<std::string>("name");
        npc.mBaseAttr->SetMaxHP(1);
    }
    static void Join(Object& npc, const engine::Ptr<Record>& record) {
        ScaleParticles(npc, npc.GetTransform().LocalScale().x);
        npc.Health->OnCreateHPBar();
        CoreEntry::gActorMgr()->AddActorObj(&npc);
        if (!NpcMgr::isAutoMove(record->ConfigID)) return;
        NpcMgr& patrols = NpcMgr::Instance();
        patrols.GetConfigPathData(Row(record->ConfigID)->Get<std::string>("potrolId"), record->ConfigID);
        patrols.AdddicNpc(record->ConfigID, &npc.Owner());
        patrols.SetAutoMovePos(record->ConfigID, record->Guid, true);
    }
};

struct Pet {
    using Record = MsgData_sSceneObjectEnterPet;
    using Object = PetObj;

    static Coming Plan(const Record& record) {
        const HeroConfig& pets = ConfigManager::Instance().HeroConfig();
        const ConfigRow& row = pets.GetHeroConfig(record.ConfigID);
        if (!Known(row, "t_hero", record.ConfigID) || record.Job == 0) return {};
        // It grows with its level.
        const ConfigRow& grown = pets.GetHeroShengjieConfig(record.Level + record.ConfigID * 100);
        const std::string column = "model" + std::to_string(record.Job);
        return {record.ConfigID, Column<int32_t>(record.Level > 0 && grown ? grown : row, column)};
    }
    static void Fill(Object& pet, const engine::Ptr<Record>& record) {
        pet.Starlevel = record->Level;
        pet.Qua = record->Qua;
        pet.OwnName = record->RoleName;
        pet.SetMaster(record->Owner);
        // Its announcement does not tell of its health. It is well until the server says otherwise.
        if (pet.maxHp() == 0) {
            pet.SetmaxHp(1);
            pet.SetcurHp(1);
        }
        pet.InitSpeed(CommonTools::ServerValueToClient(static_cast<float>(record->Speed)));
    }
    static void Join(Object& pet, const engine::Ptr<Record>&) {
        CoreEntry::gActorMgr()->AddActorObj(&pet);
        pet.Health->OnCreateHPBar();
        if (CoreEntry::gActorMgr()->IsMainPlayer(pet.m_MasterServerID)) pet.InitPetAgent();
        pet.HideWithMaster();
    }
};

struct Player {
    using Record = MsgData_sSceneObjectEnterHuman;
    using Object = OtherPlayer;

    static Coming Plan(const Record& record) {
        int32_t fashion = record.FashionState != 0 ? 0 : record.FashionDress;
        int32_t model = Dressed(fashion, record.Dress, record.Prof, record.EquipStarMin);
        CoreEntry::gMorphMgr()->Forget(record.Guid);
        if (record.ChangeID != 0) {
            CoreEntry::gMorphMgr()->SetInMorph(record.Guid);
            const ConfigRow& morph =
                ConfigManager::Instance().Actor().GetChangeConfig(static_cast<int32_t>(record.ChangeID));
            if (morph) model = morph->Get<int32_t>("model_id");
        }
        return {model, model};
    }
    static void Fill(Object& player, const engine::Ptr<Record>& record) {
        player.InitAttr(*record);
        const ConfigRow& morph =
            ConfigManager::Instance().Actor().GetChangeConfig(static_cast<int32_t>(record->ChangeID));
        if (morph) {
            auto scale = morph->Get<float>("scale");
            player.GetTransform().SetLocalScale({scale, scale, scale});
        }
        auto loader = CoreEntry::gSceneLoader();
        loader->StartTask(loader->ChangeOtherPlayerShow(&player, record));
    }
    static void Join(Object& player, const engine::Ptr<Record>& record) {
        CoreEntry::gActorMgr()->AddActorObj(&player);
        player.Health->OnCreateHPBar();
        SceneLoader::JoinPets(player, record->MoShenID);
        if (record->MaxHp > 0 && record->CurHp <= 0) player.LieDead();
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(&player);
        Tell(GE_OTHERPLAYER_LOAD_OVER, parameter);
    }
};

struct VirtualPlayer {
    using Record = MsgData_sSceneObjectEnterVirtualPlayer;
    using Object = OtherPlayer;

    static Coming Plan(const Record& record) {
        int32_t model = Dressed(record.FashionDress, record.Dress, record.Job, 0);
        return {model, model};
    }
    static void Fill(Object& player, const engine::Ptr<Record>& record) {
        player.InitEnterHumanAttr(*record);
        auto loader = CoreEntry::gSceneLoader();
        loader->StartTask(loader->ChangeVirtualPlayerShow(&player, record));
    }
    static void Join(Object& player, const engine::Ptr<Record>&) {
        CoreEntry::gActorMgr()->AddActorObj(&player);
        player.Health->OnCreateHPBar();
        SceneLoader::JoinPets(player);
    }
};

struct Cart {
    using Record = MsgData_sSceneObjectEnterBiaoChe;
    using Object = OtherPlayer;

    static Coming Plan(const Record& record) {
        const ConfigRow& row = RawLuaConfig::Instance().GetRowData("t_kuafubiaoche", record.DartID);
        if (!Known(row, "t_kuafubiaoche", record.DartID)) return {};
        auto model = row->Get<int32_t>("model");
        return {model, model};
    }
    static void Fill(Object& cart, const engine::Ptr<Record>& record) {
        BaseAttr& attr = *cart.mBaseAttr;
        attr.Name = record->LeaderName.Str() + MyLoc::Get("CS.SceneLoader.434.0");
        attr.SetLevel(record->Level);
        attr.SetMaxHP(record->HP);
        attr.SetCurHP(record->HP);
        attr.SetSpeed(CommonTools::ServerValueToClient(static_cast<float>(record->Speed)));
        cart.SetSpeed(attr.Speed());
        cart.Faction = record->Camp;
        cart.mActorType = AT_MECHANICS;
    }
    static void Join(Object& cart, const engine::Ptr<Record>&) {
        CoreEntry::gActorMgr()->AddActorObj(&cart);
        cart.Health->OnCreateHPBar();
    }
};

struct Gathering {
    using Record = MsgData_sSceneObjectEnterCollection;
    using Object = CollectionObj;

    static Coming Plan(const Record& record) {
        const ConfigRow& row = ConfigManager::Instance().Map().GetCollectionConfig(record.ConfigID);
        if (!Known(row, "t_collection", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("modelId"), row->Get<float>("scale")};
    }
    static Entity* Find(int64_t id) { return CoreEntry::gEntityMgr()->GetCollectionByServerID(id); }
    static void Fill(Object&, const engine::Ptr<Record>&) {}
    static void Join(Object& point, const engine::Ptr<Record>& record) {
        point.Owner().SetName(std::to_string(record->Guid));
        ScaleParticles(point, point.GetTransform().LocalScale().x);
        CoreEntry::gEntityMgr()->AddCollection(&point);
    }
};

struct Portal {
    using Record = MsgData_sSceneObjectEnterStaticObj;
    using Object = PortalObj;

    static Coming Plan(const Record& record) {
        const ConfigRow& row = ConfigManager::Instance().Map().GetPortalConfig(record.ConfigID);
        if (!Known(row, "t_portal", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("modelId")};
    }
    static Entity* Find(int64_t id) { return CoreEntry::gEntityMgr()->GetPortalByServerID(id); }
    static void Fill(Object&, const engine::Ptr<Record>&) {}
    static void Join(Object& portal, const engine::Ptr<Record>&) { CoreEntry::gEntityMgr()->AddPortal(&portal); }
};

struct AnyTrap {
    using Record = MsgData_sSceneObjectEnterTrap;
    using Object = Trap;

    static Coming Plan(const Record& record) {
        const ConfigRow& row = ConfigManager::Instance().Map().GetTrapConfig(record.ConfigID);
        if (!Known(row, "t_trap", record.ConfigID)) return {};
        const bool mine = record.Owner == RoleUtility::CurRoleID();
        return {record.ConfigID, 0, 1, row->Get<std::string>(mine ? "caster" : "model")};
    }
    static Entity* Find(int64_t id) { return CoreEntry::gEntityMgr()->GetTrapByServerID(id); }
    static void Fill(Object&, const engine::Ptr<Record>&) {}
    static void Join(Object& trap, const engine::Ptr<Record>&) { CoreEntry::gEntityMgr()->AddTrap(&trap); }
};

// A body has one owner.
template <class T>
Entity& Take(SceneObject& body) {
    auto* entity = body.GetComponent<Entity>();
    if (entity && typeid(*entity) == typeid(T)) return *entity;
    engine::Runtime::Current().DestroyNow(entity);
    return *body.AddComponent<T>();
}

template <class K>
constexpr AnnouncedKind Row(EnEntType type, SceneObject* (*substitute)(int32_t), bool grounded = true,
                            bool npc = false) {
    using Head = MsgData_sSceneObjectEnterHead;
    using Announcement = SceneLoader::Announcement;
    AnnouncedKind kind{type, substitute, grounded, npc};
    kind.plan = [](const Head& record) { return K::Plan(static_cast<const typename K::Record&>(record)); };
    kind.take = Take<typename K::Object>;
    kind.owns = [](const Entity& entity) { return typeid(entity) == typeid(typename K::Object); };
    if constexpr (requires { K::Find(0); })
        kind.find = K::Find;
    else
        kind.find = FindActor;
    kind.fill = [](Entity& entity, const Announcement& record) {
        K::Fill(static_cast<typename K::Object&>(entity), record.As<typename K::Record>());
    };
    kind.join = [](Entity& entity, const Announcement& record) {
        K::Join(static_cast<typename K::Object&>(entity), record.As<typename K::Record>());
    };
    return kind;
}

constexpr AnnouncedKind kinds[] = {
    Row<Monster>(EnEntType_Monster, PlainMonster),
    Row<Npc>(EnEntType_NPC, PlainPlayer),
    Row<Player>(EnEntType_Player, PlainPlayer),
    Row<Portal>(EnEntType_StaticObj, EmptyBody),
    Row<Gathering>(EnEntType_GatherObj, nullptr),
    Row<AnyTrap>(EnEntType_Trap, nullptr),
    Row<Pet>(EnEntType_Pet, PlainMonster),
    Row<Cart>(EnEntType_BiaoChe, PlainMonster, false),
    Row<VirtualPlayer>(EntType_VirtualPlayer, PlainPlayer, true, true),
};

// Without an id it is nobody who stands there already.
Entity* Find(const AnnouncedKind& kind, int64_t id) { return id == 0 ? nullptr : kind.find(id); }

const AnnouncedKind* FindKind(int32_t type) { return engine::Find(kinds, type, &AnnouncedKind::type); }

// SceneObjMgr still wants it to come. Of those without an id it knows the last one only.
bool IsExpected(const SceneLoader::Announcement& record) {
    return record->Guid != 0 && CoreEntry::gSceneObjMgr()->GetEntityData(record->Guid) == record;
}

void PutTo(SceneObject& body, const MsgData_sSceneObjectEnterHead& record, bool grounded) {
    engine::Vec3 place = CommonTools::ServerPosToClient(record.PosX, record.PosY);
    if (grounded) place.y = CommonTools::GetTerrainHeight(place);
    body.GetTransform().SetPosition(place);
    body.GetTransform().SetAngles(CommonTools::ServerDirToClient(record.Dir));
}

}  // namespace

// A pet may be here before its master, and stays when he gets another body.
void SceneLoader::JoinPets(ActorObj& master, int64_t pet) {
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPetActors()) {
        auto found = actor.As<PetObj>();
        if (!found || (found->m_MasterServerID != master.ServerID && found->ServerID != pet)) continue;
        found->SetMaster(&master);
        found->HideWithMaster();
    }
}

int32_t SceneLoader::BodyOf(const MsgData_sSceneObjectEnterHead& player) {
    return FindKind(player.ObjType)->plan(player).model;
}

void SceneLoader::Load(const Announcement& record) {
    if (record) Load(static_cast<EnEntType>(record->ObjType), record, record->ObjType == EnEntType_Trap);
}

SceneObject* SceneLoader::Load(EnEntType type, const Announcement& record, bool now) {
    const AnnouncedKind* kind = FindKind(type);
    if (!kind || !record) return nullptr;
    Entity* known = Find(*kind, record->Guid);
    // The main player is no guest in his world, not even before he is there.
    const int64_t own = RoleUtility::CurRoleID();
    if (known ? known->mActorType == AT_LOCAL_PLAYER : type == EnEntType_Player && own != 0 && record->Guid == own)
        return nullptr;
    Coming coming = kind->plan(*record);
    const bool portal = type == EnEntType_StaticObj && coming.config != 0;
    if (coming.model == 0 && coming.effect.empty() && !portal) return nullptr;
    auto* actor = dynamic_cast<ActorObj*>(known);
    // One who lies there and is announced as dead is the same, too.
    const bool dead = actor && actor->IsDeath() && !CoreEntry::gSceneObjMgr()->IsDead(record->Guid);
    if (known && !dead && kind->owns(*known) && known->resid == coming.model && known->ConfigID == coming.config) {
        // Who goes his rounds stands where he has come to.
        const bool patrols = type == EnEntType_NPC && NpcMgr::isAutoMove(coming.config);
        if (!patrols) PutTo(known->Owner(), *record, kind->grounded);
        kind->fill(*known, record);
        if (type == EnEntType_Player && actor->maxHp() > 0 && actor->curHp() <= 0 && !actor->IsDeath())
            actor->LieDead();
        // What stands over his head may be new, too. Monsters show it in a fight only.
        if (actor && type != EnEntType_Monster && actor->Health) actor->Health->OnCreateHPBar();
        CoreEntry::gSceneObjMgr()->Arrive(*known);
        return &known->Owner();
    }
    if (type == EnEntType_NPC && NpcMgr::Instance().IsHaveNpc(coming.config)) return nullptr;
    if (known) {
        CoreEntry::gSceneObjMgr()->Remove(*known);
        // One who is still dying stays for a moment, but the id is the new one's.
        if (dead) CoreEntry::gActorMgr()->Forget(*actor);
        NpcMgr::Instance().Forget(known->Owner());
    }

    if (!coming.effect.empty())
        return Enter(*kind, record, coming, CoreEntry::gGameObjPoolMgr()->InstantiateEffect(coming.effect));
    if (now) return Enter(*kind, record, coming, CreateGameObject(coming.model));
    auto loaded = [self = engine::Ref(this), kind, record, coming, journey = CurrentMap::Instance().Journey(),
                   expected = IsExpected(record)](const engine::Value& data) {
        auto body = engine::FromValue<engine::Ref<SceneObject>>(data);
        const bool gone = journey != CurrentMap::Instance().Journey() || (expected && !IsExpected(record));
        const bool here = !gone && Find(*kind, record->Guid);  // asked for twice
        if (gone || here) {
            if (body) CoreEntry::gObjPoolMgr()->RecycleObject(coming.model, body);
            if (here) self->Load(kind->type, record, false);
            return;
        }
        SceneObject* entered = self->Enter(*kind, record, coming, body.Get());
        // He may have changed his clothes or his shape while this body was loading.
        auto* player = entered && expected ? entered->GetComponent<OtherPlayer>() : nullptr;
        if (player) self->ChangeBody(*player);
    };
    CreateGameObjectAsync(coming.model, loaded);
    return nullptr;
}

SceneObject* SceneLoader::Enter(const Announcement& player, SceneObject& body) {
    const AnnouncedKind& kind = *FindKind(player->ObjType);
    return Enter(kind, player, kind.plan(*player), &body);
}

SceneObject* SceneLoader::Enter(const AnnouncedKind& kind, const Announcement& record, const Coming& coming,
                                SceneObject* body) {
    if (!body) {
        if (kind.type != EnEntType_StaticObj)
            log::Error("no body for {0}: model {1} {2}", record->Guid, coming.model, coming.effect);
        body = kind.substitute ? kind.substitute(coming.model) : nullptr;
        if (!body) return nullptr;
    }
    PutTo(*body, *record, kind.grounded);
    body->GetTransform().SetLocalScale({coming.scale, coming.scale, coming.scale});
    if (auto* agent = body->GetComponent<engine::BehaviorAgent>()) agent->SetEnabled(false);
    Entity& entity = kind.take(*body);
    entity.Init(coming.model, coming.config, record->Guid, {}, kind.npc);
    kind.fill(entity, record);
    kind.join(entity, record);
    CoreEntry::gSceneObjMgr()->Arrive(entity);
    return body;
}

}  // namespace QEND
