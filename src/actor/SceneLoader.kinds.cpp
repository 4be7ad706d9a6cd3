// The kinds of objects that the server announces: the class and the model of each, and how it joins the world.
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
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "core/Log.h"
#include "data/RaiseEvent.h"
#include "data/RoleUtility.h"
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

// The row and the body with which an announced object comes.
struct SpawnPlan {
    int32_t configID = 0;  // the row of its kind's table
    int32_t modelID = 0;   // without one, and without an effect, nobody comes but a portal
    float scale = 1;       // where the kind has no scale of its own
    std::string effect{};  // in place of a model

    bool operator==(const SpawnPlan&) const = default;
};

struct AnnouncedKind {
    EnEntType type;
    // Creates the body if the model can't be loaded; null: nobody comes then.
    SceneObject* (*substitute)(int32_t model);
    GameEvent loadedEvent;  // tells scripts that one is here
    bool grounded;
    bool isNpc;  // for Init
    bool (*matchesRecord)(const SceneLoader::Announcement& record) = nullptr;
    // Reads the attributes from the record.
    void (*read)(BaseAttr& attr, const MsgData_sSceneObjectEnterHead& record) = nullptr;
    SpawnPlan (*plan)(const SceneObj& sceneObj) = nullptr;
    // Returns the body's component of this kind, which the body gets if it has none of exactly this class.
    Entity& (*getOrAddEntity)(SceneObject& body) = nullptr;
    bool (*isSameClass)(const Entity& entity) = nullptr;
    Entity* (*find)(int64_t id) = nullptr;
    // Sets what a body shows besides its attributes: at first, and whenever the server announces it again.
    void (*fill)(Entity& entity, const MsgData_sSceneObjectEnterHead& record) = nullptr;
    // Adds the new object to the lists of its manager.
    void (*addToManager)(Entity& entity, const MsgData_sSceneObjectEnterHead& record) = nullptr;
};

namespace {

SceneObject* CreatePlainMonster(int32_t) {
    return CoreEntry::gResLoader()->ClonePre("Animation/monster/mon012_xueren_pre");
}
SceneObject* CreatePlainPlayer(int32_t) {
    return CoreEntry::gResLoader()->ClonePre("Animation/player/zhanshi/zhanshi_M_1_pre");
}
// For portals without a model: only their effects are seen.
SceneObject* CreateEmptyBody(int32_t model) {
    CoreEntry::gObjPoolMgr()->PushPortalToPool(model);
    return CoreEntry::gObjPoolMgr()->ObtainObject(model);
}

// Returns the model of a player's clothes. If the tables don't know them, he comes in the first ones of his profession.
int32_t ClothesModelID(const BaseAttr& looks) {
    const int32_t fashion = looks.FashionState != 0 ? 0 : looks.FashionDress;
    const int32_t model = WornModels::GetClothesModelID(fashion, looks.Dress, looks.Prof(), looks.EquipStarMin);
    return model != 0 ? model : WornModels::GetClothesModelID(0, 0, looks.Prof(), 0);
}

bool HasRowElseLog(const ConfigRow& row, const char* table, int32_t id) {
    if (!row) log::Error("{0} has no row {1}, so what the server announced with this id is not shown", table, id);
    return static_cast<bool>(row);
}

// Particles with a scaler of their own get the size of their body, too.
void ScaleParticles(const Entity& entity, float scale) {
    for (auto* particles : entity.Owner().FindAllBelow<engine::ParticleScaler>(true)) particles->SetScale(scale);
}

Entity* FindActor(int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }

// --- The kinds. Their functions are gathered in the table below.

struct Monster {
    using Record = MsgData_sSceneObjectEnterMonster;
    using Object = MonsterObj;

    static const ConfigRow& Row(int32_t id) { return ConfigManager::Instance().Actor().GetMonsterConfig(id); }
    static void Read(BaseAttr& attr, const Record& record) {
        attr.Name = Column<std::string>(Row(record.ConfigID), "name");
        attr.SetLevel(Column<int32_t>(Row(record.ConfigID), "level"));
        attr.Faction = record.Faction;
        attr.InitMonsterAttr(record);
    }
    static SpawnPlan Plan(const Record& record, const BaseAttr&) {
        if (CoreEntry::gMainPanelMgr()->bInsertStatus) return {};
        const ConfigRow& row = Row(record.ConfigID);
        if (!HasRowElseLog(row, "t_monster", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("modelId")};
    }
    static void AddToManager(Object& monster, const Record&) {
        ScaleParticles(monster, monster.GetTransform().LocalScale().x);
        CoreEntry::gActorMgr()->AddActorObj(&monster);
        StoryTriggerOnBossBorn::CheckRegister();
    }
};

struct Npc {
    using Record = MsgData_sSceneObjectEnterNPC;
    using Object = NpcObj;

    static const ConfigRow& Row(int32_t id) { return ConfigManager::Instance().Actor().GetNPCConfig(id); }
    static void Read(BaseAttr& attr, const Record& record) {
        attr.Name = Column<std::string>(Row(record.ConfigID), "name");
        attr.SetMaxHP(1);
    }
    static SpawnPlan Plan(const Record& record, const BaseAttr&) {
        const ConfigRow& row = Row(record.ConfigID);
        if (!HasRowElseLog(row, "t_npc", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("look")};
    }
    static void AddToManager(Object& npc, const Record& record) {
        ScaleParticles(npc, npc.GetTransform().LocalScale().x);
        npc.Health->OnCreateHPBar();
        CoreEntry::gActorMgr()->AddActorObj(&npc);
        if (!NpcMgr::isAutoMove(record.ConfigID)) return;
        NpcMgr& patrols = NpcMgr::Instance();
        patrols.GetConfigPathData(Row(record.ConfigID)->Get<std::string>("potrolId"), record.ConfigID);
        patrols.AdddicNpc(record.ConfigID, &npc.Owner());
        patrols.SetAutoMovePos(record.ConfigID, record.Guid, true);
    }
};

struct Pet {
    using Record = MsgData_sSceneObjectEnterPet;
    using Object = PetObj;

    static void Read(BaseAttr& attr, const Record& record) {
        attr.SetSpeed(CommonTools::ServerValueToClient(static_cast<float>(record.Speed)));
        // The announcement does not tell the pet's health: the pet is well until the server says otherwise.
        if (attr.MaxHP() == 0) attr.SetMaxHP(1);
        if (attr.CurHP() == 0) attr.SetCurHP(attr.MaxHP());
    }
    static SpawnPlan Plan(const Record& record, const BaseAttr&) {
        const HeroConfig& pets = ConfigManager::Instance().HeroConfig();
        const ConfigRow& row = pets.GetHeroConfig(record.ConfigID);
        if (!HasRowElseLog(row, "t_hero", record.ConfigID) || record.Job == 0) return {};
        // A pet has another model at higher levels.
        const ConfigRow& grown = pets.GetHeroShengjieConfig(record.Level + record.ConfigID * 100);
        const std::string column = "model" + std::to_string(record.Job);
        return {record.ConfigID, Column<int32_t>(record.Level > 0 && grown ? grown : row, column)};
    }
    static void Fill(Object& pet, const Record& record) {
        pet.Starlevel = record.Level;
        pet.Qua = record.Qua;
        pet.OwnName = record.RoleName;
        pet.SetMaster(record.Owner);
        pet.InitSpeed(pet.mBaseAttr->Speed());
    }
    static void AddToManager(Object& pet, const Record&) {
        CoreEntry::gActorMgr()->AddActorObj(&pet);
        pet.Health->OnCreateHPBar();
        if (CoreEntry::gActorMgr()->IsMainPlayer(pet.m_MasterServerID)) pet.InitPetAgent();
        pet.CopyMasterVisibility();
    }
};

const ConfigRow& FindMorphRow(const BaseAttr& looks) {
    return ConfigManager::Instance().Actor().GetChangeConfig(looks.MorphID);
}

// Another player, or a copy of one.
template <class R>
struct Player {
    using Record = R;
    using Object = OtherPlayer;

    static void Read(BaseAttr& attr, const Record& record) { attr.Read(record); }
    static SpawnPlan Plan(const Record&, const BaseAttr& looks) {
        const ConfigRow& shape = FindMorphRow(looks);
        const auto model = shape ? shape->template Get<int32_t>("model_id") : ClothesModelID(looks);
        return {model, model};
    }
    static void Fill(Object& player, const Record& record) {
        CoreEntry::gMorphMgr()->ForgetMorph(record.Guid);
        if (player.mBaseAttr->MorphID != 0) CoreEntry::gMorphMgr()->SetInMorph(record.Guid);
        if (const ConfigRow& shape = FindMorphRow(*player.mBaseAttr)) {
            const auto scale = shape->template Get<float>("scale");
            player.GetTransform().SetLocalScale({scale, scale, scale});
        }
        CoreEntry::gSceneLoader()->Dress(player);
    }
    static void AddToManager(Object& player, const Record& record) {
        CoreEntry::gActorMgr()->AddActorObj(&player);
        player.Health->OnCreateHPBar();
        if constexpr (requires { record.MoShenID; })
            SceneLoader::LinkPetsTo(player, record.MoShenID);
        else
            SceneLoader::LinkPetsTo(player);
    }
};

struct Cart {
    using Record = MsgData_sSceneObjectEnterBiaoChe;
    using Object = OtherPlayer;

    static void Read(BaseAttr& attr, const Record& record) {
        attr.Name = record.LeaderName.Str() + MyLoc::Get("CS.SceneLoader.434.0");
        attr.SetLevel(record.Level);
        attr.SetMaxHP(record.HP);
        attr.SetCurHP(record.HP);
        attr.SetSpeed(CommonTools::ServerValueToClient(static_cast<float>(record.Speed)));
        attr.Faction = record.Camp;
    }
    static SpawnPlan Plan(const Record& record, const BaseAttr&) {
        const ConfigRow& row = RawLuaConfig::Instance().GetRowData("t_kuafubiaoche", record.DartID);
        if (!HasRowElseLog(row, "t_kuafubiaoche", record.DartID)) return {};
        auto model = row->Get<int32_t>("model");
        return {model, model};
    }
    static void Fill(Object& cart, const Record&) {
        cart.SetSpeed(cart.mBaseAttr->Speed());
        cart.mActorType = AT_MECHANICS;
    }
    static void AddToManager(Object& cart, const Record&) {
        CoreEntry::gActorMgr()->AddActorObj(&cart);
        cart.Health->OnCreateHPBar();
    }
};

struct GatherPoint {
    using Record = MsgData_sSceneObjectEnterCollection;
    using Object = CollectionObj;

    static SpawnPlan Plan(const Record& record, const BaseAttr&) {
        const ConfigRow& row = ConfigManager::Instance().Map().GetCollectionConfig(record.ConfigID);
        if (!HasRowElseLog(row, "t_collection", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("modelId"), row->Get<float>("scale")};
    }
    static Entity* Find(int64_t id) { return CoreEntry::gEntityMgr()->GetCollectionByServerID(id); }
    static void AddToManager(Object& point, const Record& record) {
        point.Owner().SetName(std::to_string(record.Guid));
        ScaleParticles(point, point.GetTransform().LocalScale().x);
        CoreEntry::gEntityMgr()->AddCollection(&point);
    }
};

struct Portal {
    using Record = MsgData_sSceneObjectEnterStaticObj;
    using Object = PortalObj;

    static SpawnPlan Plan(const Record& record, const BaseAttr&) {
        const ConfigRow& row = ConfigManager::Instance().Map().GetPortalConfig(record.ConfigID);
        if (!HasRowElseLog(row, "t_portal", record.ConfigID)) return {};
        return {record.ConfigID, row->Get<int32_t>("modelId")};
    }
    static Entity* Find(int64_t id) { return CoreEntry::gEntityMgr()->GetPortalByServerID(id); }
    static void AddToManager(Object& portal, const Record&) { CoreEntry::gEntityMgr()->AddPortal(&portal); }
};

struct AnyTrap {
    using Record = MsgData_sSceneObjectEnterTrap;
    using Object = Trap;

    static SpawnPlan Plan(const Record& record, const BaseAttr&) {
        const ConfigRow& row = ConfigManager::Instance().Map().GetTrapConfig(record.ConfigID);
        if (!HasRowElseLog(row, "t_trap", record.ConfigID)) return {};
        const bool mine = record.Owner == RoleUtility::CurRoleID();
        return {record.ConfigID, 0, 1, row->Get<std::string>(mine ? "caster" : "model")};
    }
    static Entity* Find(int64_t id) { return CoreEntry::gEntityMgr()->GetTrapByServerID(id); }
    static void AddToManager(Object& trap, const Record&) { CoreEntry::gEntityMgr()->AddTrap(&trap); }
};

// Returns the body's component of class T. Removes any other entity from the body, as it has only one owner.
template <class T>
Entity& GetOrAddEntity(SceneObject& body) {
    auto* entity = body.GetComponent<Entity>();
    if (entity && typeid(*entity) == typeid(T)) return *entity;
    engine::Runtime::Current().DestroyNow(entity);
    return *body.AddComponent<T>();
}

template <class K>
constexpr AnnouncedKind MakeKind(EnEntType type, SceneObject* (*substitute)(int32_t), GameEvent loaded = GE_NONE,
                                 bool grounded = true, bool npc = false) {
    using Head = MsgData_sSceneObjectEnterHead;
    using Record = typename K::Record;
    using Object = typename K::Object;
    AnnouncedKind kind{type, substitute, loaded, grounded, npc};
    kind.matchesRecord = [](const SceneLoader::Announcement& record) { return record.As<Record>() != nullptr; };
    kind.read = [](BaseAttr& attr, const Head& record) {
        if constexpr (requires { K::Read; }) K::Read(attr, static_cast<const Record&>(record));
    };
    kind.plan = [](const SceneObj& sceneObj) {
        return K::Plan(static_cast<const Record&>(*sceneObj.ObjData), *sceneObj.attr);
    };
    kind.getOrAddEntity = GetOrAddEntity<Object>;
    kind.isSameClass = [](const Entity& entity) { return typeid(entity) == typeid(Object); };
    if constexpr (requires { K::Find(0); })
        kind.find = K::Find;
    else
        kind.find = FindActor;
    kind.fill = [](Entity& entity, const Head& record) {
        if constexpr (requires { K::Fill; }) K::Fill(static_cast<Object&>(entity), static_cast<const Record&>(record));
    };
    kind.addToManager = [](Entity& entity, const Head& record) {
        K::AddToManager(static_cast<Object&>(entity), static_cast<const Record&>(record));
    };
    return kind;
}

constexpr AnnouncedKind kinds[] = {
    MakeKind<Monster>(EnEntType_Monster, CreatePlainMonster, GE_MONSTER_LOADED),
    MakeKind<Npc>(EnEntType_NPC, CreatePlainPlayer),
    MakeKind<Player<MsgData_sSceneObjectEnterHuman>>(EnEntType_Player, CreatePlainPlayer, GE_OTHERPLAYER_LOAD_OVER),
    MakeKind<Portal>(EnEntType_StaticObj, CreateEmptyBody),
    MakeKind<GatherPoint>(EnEntType_GatherObj, nullptr),
    MakeKind<AnyTrap>(EnEntType_Trap, nullptr),
    MakeKind<Pet>(EnEntType_Pet, CreatePlainMonster),
    MakeKind<Cart>(EnEntType_BiaoChe, CreatePlainMonster, GE_NONE, false),
    MakeKind<Player<MsgData_sSceneObjectEnterVirtualPlayer>>(EntType_VirtualPlayer, CreatePlainPlayer, GE_NONE, true,
                                                             true),
};

// Returns the object with this id that is here already; null for the id 0.
Entity* Find(const AnnouncedKind& kind, int64_t id) { return id == 0 ? nullptr : kind.find(id); }

const AnnouncedKind* FindKind(int32_t type) { return engine::Find(kinds, type, &AnnouncedKind::type); }

void PlaceBody(SceneObject& body, const MsgData_sSceneObjectEnterHead& record, bool grounded) {
    engine::Vec3 place = CommonTools::ServerPosToClient(record.PosX, record.PosY);
    if (grounded) place.y = CommonTools::GetTerrainHeight(place);
    body.GetTransform().SetPosition(place);
    body.GetTransform().SetAngles(CommonTools::ServerDirToClient(record.Dir));
}

// There is no body, so nobody comes, and he no longer counts among the players who are let in.
SceneObject* CancelArrival(SceneObj& sceneObj) {
    sceneObj.stage = SceneObj::Unannounced;
    return nullptr;
}

// Gives the character the attributes of its announcement, which later messages of the server change.
void Fill(const AnnouncedKind& kind, Entity& entity, const SceneObj& sceneObj) {
    auto* actor = dynamic_cast<ActorObj*>(&entity);
    if (actor) actor->mBaseAttr = sceneObj.attr;
    if (actor) actor->Faction = sceneObj.attr->Faction;
    const auto record = sceneObj.ObjData;  // scripts may have him announced anew meanwhile
    kind.fill(entity, *record);
    if (actor && actor->Health) actor->Health->OnResetHP();
}

// Takes over what is new about somebody who is here already.
SceneObject* UpdateExisting(const AnnouncedKind& kind, Entity& existing, SceneObj& sceneObj) {
    // An NPC who patrols stays where he has come to on his route.
    const bool patrols = kind.type == EnEntType_NPC && NpcMgr::isAutoMove(existing.ConfigID);
    if (!patrols) PlaceBody(existing.Owner(), *sceneObj.ObjData, kind.grounded);
    Fill(kind, existing, sceneObj);
    // The bar over his head may have to show something new. Monsters have one in a fight only.
    auto* actor = dynamic_cast<ActorObj*>(&existing);
    if (actor && kind.type != EnEntType_Monster && actor->Health) actor->Health->OnCreateHPBar();
    CoreEntry::gSceneObjMgr()->FinishArrival(existing, sceneObj);
    return &existing.Owner();
}

}  // namespace

// A pet may be here before its master, and stays when he gets another body.
void SceneLoader::LinkPetsTo(ActorObj& master, int64_t extraPetID) {
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPetActors()) {
        auto pet = actor.As<PetObj>();
        if (!pet || (pet->m_MasterServerID != master.ServerID && pet->ServerID != extraPetID)) continue;
        pet->SetMaster(&master);
        pet->CopyMasterVisibility();
    }
}

int32_t SceneLoader::ModelIDOf(const SceneObj& sceneObj) { return FindKind(sceneObj.ObjType)->plan(sceneObj).modelID; }

bool SceneLoader::AcceptsRecord(EnEntType type, const Announcement& record) {
    const AnnouncedKind* kind = FindKind(type);
    return record && (!kind || kind->matchesRecord(record));
}

void SceneLoader::ReadAnnouncedAttributes(SceneObj& sceneObj) {
    if (const AnnouncedKind* kind = FindKind(sceneObj.ObjType)) kind->read(*sceneObj.attr, *sceneObj.ObjData);
}

SceneObject* SceneLoader::Load(EnEntType type, const Announcement& record, bool now) {
    return record ? Load(CoreEntry::gSceneObjMgr()->AddOrUpdateRecord(type, record->Guid, record), now) : nullptr;
}

SceneObject* SceneLoader::Load(const engine::Ptr<SceneObj>& sceneObj, bool now) {
    sceneObj->stage = SceneObj::BodyLoading;
    const AnnouncedKind* kind = FindKind(sceneObj->ObjType);
    if (!kind || !kind->matchesRecord(sceneObj->ObjData)) return nullptr;
    Entity* existing = Find(*kind, sceneObj->ObjGuid);
    const SpawnPlan plan = kind->plan(*sceneObj);
    const bool portal = kind->type == EnEntType_StaticObj && plan.configID != 0;
    if (plan.modelID == 0 && plan.effect.empty() && !portal) return CancelArrival(*sceneObj);
    auto* actor = dynamic_cast<ActorObj*>(existing);
    // A character that lies here and is announced as dead is the same one.
    const bool isCorpse = actor && actor->IsDeath() && !sceneObj->dead;
    if (existing && !isCorpse && kind->isSameClass(*existing) && existing->resid == plan.modelID &&
        existing->ConfigID == plan.configID)
        return UpdateExisting(*kind, *existing, *sceneObj);
    if (kind->type == EnEntType_NPC && NpcMgr::Instance().IsHaveNpc(plan.configID)) return nullptr;
    if (existing) {
        CoreEntry::gSceneObjMgr()->RemoveOrPostpone(*existing);
        // A character that is still dying stays for a moment, but its id belongs to the new one.
        if (actor) CoreEntry::gActorMgr()->Unlist(*actor);
        NpcMgr::Instance().ForgetPatrolOf(existing->Owner());
    }

    if (!plan.effect.empty())
        return SpawnWithBody(*kind, *sceneObj, plan, CoreEntry::gGameObjPoolMgr()->InstantiateEffect(plan.effect));
    if (now) return SpawnWithBody(*kind, *sceneObj, plan, CreateGameObject(plan.modelID));
    auto loaded = [self = engine::Ref(this), kind, sceneObj, plan](const engine::Value& data) {
        auto body = engine::FromValue<engine::Ref<SceneObject>>(data);
        const bool expected = CoreEntry::gSceneObjMgr()->IsWaitingForBody(sceneObj);
        // He may have been asked for twice, or have changed his clothes or his shape meanwhile.
        if (expected && !Find(*kind, sceneObj->ObjGuid) && kind->plan(*sceneObj) == plan) {
            self->SpawnWithBody(*kind, *sceneObj, plan, body.Get());
            return;
        }
        if (body) CoreEntry::gObjPoolMgr()->RecycleObject(plan.modelID, body);
        if (expected) self->Load(sceneObj, false);
    };
    CreateGameObjectAsync(plan.modelID, loaded);
    return nullptr;
}

SceneObject* SceneLoader::SpawnWithBody(SceneObj& sceneObj, SceneObject& body) {
    const AnnouncedKind& kind = *FindKind(sceneObj.ObjType);
    return SpawnWithBody(kind, sceneObj, kind.plan(sceneObj), &body);
}

SceneObject* SceneLoader::SpawnWithBody(const AnnouncedKind& kind, SceneObj& sceneObj, const SpawnPlan& plan,
                                        SceneObject* body) {
    const auto announced = sceneObj.ObjData;  // scripts may have him announced anew meanwhile
    const auto& record = *announced;
    if (!body) {
        body = kind.substitute ? kind.substitute(plan.modelID) : nullptr;
        if (kind.type != EnEntType_StaticObj)
            log::Error("{0} can't be loaded, so the being {1} (the server's id) {2}",
                       plan.effect.empty() ? engine::Format("model {0}", plan.modelID) : plan.effect, record.Guid,
                       body ? "gets a plain body" : "stays invisible");
        if (!body) return CancelArrival(sceneObj);
    }
    PlaceBody(*body, record, kind.grounded);
    body->GetTransform().SetLocalScale({plan.scale, plan.scale, plan.scale});
    if (auto* agent = body->GetComponent<engine::BehaviorAgent>()) agent->SetEnabled(false);
    Entity& entity = kind.getOrAddEntity(*body);
    entity.Init(plan.modelID, plan.configID, record.Guid, {}, kind.isNpc);
    Fill(kind, entity, sceneObj);
    kind.addToManager(entity, record);
    const InWorldRef entityInWorld(&entity);
    CoreEntry::gSceneObjMgr()->FinishArrival(entity, sceneObj);
    if (kind.loadedEvent != GE_NONE && entityInWorld) {
        auto parameter = EventParameter::Get();
        parameter->goParameter = body;
        parameter->objParameter = engine::ToValue(&entity);
        RaiseEvent(kind.loadedEvent, parameter);
    }
    return body;
}

}  // namespace QEND
