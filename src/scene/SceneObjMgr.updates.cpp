// What the server tells of those who are here: their figures, their looks, their life, and whose ground is whose.
#include <algorithm>
#include <cmath>

#include "actor/ActorHealth.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/EntityMgr.h"
#include "actor/MorphMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/MapConfig.h"
#include "config/WornModels.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/BagData.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/RideData.h"
#include "data/TeamData.h"
#include "data/Tell.h"
#include "engine/object/Runtime.h"
#include "motion/MoveDispatcher.h"
#include "motion/ServerPositionConverter.h"
#include "net/NetMgr.h"
#include "net/msg/Activity.h"
#include "net/msg/Boss.h"
#include "net/msg/Growth.h"
#include "scene/CampObj.h"
#include "scene/CollectionObj.h"
#include "scene/MapMgr.h"
#include "scene/SceneObjMgr.h"
#include "scene/Trap.h"
#include "session/NetLogicGame.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/TipAutoClose.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

using Human = MsgData_sSceneObjectEnterHuman;
using Copy = MsgData_sSceneObjectEnterVirtualPlayer;

ActorObj* FindActor(int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }

// --- What a player puts on

void WearClothes(ActorObj& actor) {
    if (auto* player = dynamic_cast<OtherPlayer*>(&actor)) CoreEntry::gSceneLoader()->ChangeBody(*player);
}
void WearWing(ActorObj& actor) {
    const BaseAttr& attr = *actor.mBaseAttr;
    int32_t fashion = attr.FashionState != 0 ? 0 : attr.FashionWing;
    const int32_t wing = WornModels::GetWingModelID(fashion, attr.Wing, attr.Prof());
    if (wing != actor.Outfit().Wing.wanted) actor.Outfit().ChangeWing(wing);
}
void WearWeapon(ActorObj& actor) {
    const BaseAttr& attr = *actor.mBaseAttr;
    if (attr.Prof() == 0) return;  // the main player, before he is told who he is
    int32_t fashion = attr.FashionState != 0 ? 0 : attr.FashionWeapon;
    actor.Outfit().ChangeWeapon(
        WornModels::GetWeaponModelID(fashion, attr.HonourWeapon, attr.ShenBing, attr.Weapon, attr.Prof()));
}
void WearAll(ActorObj& actor) {
    WearWing(actor);
    WearWeapon(actor);
    WearClothes(actor);  // which may put another one in his place at once
}

template <auto field>
void Note(Human& record, int32_t value) {
    record.*field = static_cast<std::remove_cvref_t<decltype(record.*field)>>(value);
}

// One part of a player's look: where his attributes have it, where his announcement does, from which he gets another
// body, and what is seen of it.
struct LookChange {
    EModelChange type;
    int32_t BaseAttr::*attr;
    void (*note)(Human& record, int32_t value);
    void (*show)(ActorObj& actor, int32_t value);
};

constexpr LookChange looks[] = {
    {MODEL_CHANGE_DRESS, &BaseAttr::Dress, Note<&Human::Dress>, [](ActorObj& actor, int32_t) { WearClothes(actor); }},
    {MODEL_CHANGE_WEAPON, &BaseAttr::Weapon, Note<&Human::Weapon>, [](ActorObj& actor, int32_t) { WearWeapon(actor); }},
    {MODEL_CHANGE_RIDE, nullptr, Note<&Human::Ride>, [](ActorObj& actor, int32_t ride) { actor.Outfit().Ride(ride); }},
    {MODEL_CHANGE_EQUIP_TITLE, &BaseAttr::HeroTitle, [](Human& record, int32_t title) { record.Title[0] = title; },
     [](ActorObj& actor, int32_t title) { actor.ChangeHeroTitle(title); }},
    {MODEL_CHANGE_UNEQUIP_TITLE, &BaseAttr::HeroTitle, [](Human& record, int32_t) { record.Title[0] = 0; },
     [](ActorObj& actor, int32_t) {
         actor.mBaseAttr->HeroTitle = 0;
         actor.ChangeHeroTitle(0);
     }},
    {MODEL_CHANGE_PK_STATUS, nullptr, Note<&Human::PKStatus>,
     [](ActorObj& actor, int32_t status) { actor.ChangePKStatus(status); }},
    {MODEL_CHANGE_FASHION_WING, &BaseAttr::FashionWing, Note<&Human::FashionWing>,
     [](ActorObj& actor, int32_t) { WearWing(actor); }},
    {MODEL_CHANGE_FASHION_DRESS, &BaseAttr::FashionDress, Note<&Human::FashionDress>,
     [](ActorObj& actor, int32_t) { WearClothes(actor); }},
    {MODEL_CHANGE_FASHION_WEAPON, &BaseAttr::FashionWeapon, Note<&Human::FashionWeapon>,
     [](ActorObj& actor, int32_t) { WearWeapon(actor); }},
    {MODEL_CHANGE_SHENBING, &BaseAttr::ShenBing, Note<&Human::ShenBin>,
     [](ActorObj& actor, int32_t) { WearWeapon(actor); }},
    {MODEL_CHANGE_FACTION, &BaseAttr::Faction, Note<&Human::Faction>,
     [](ActorObj& actor, int32_t camp) {
         actor.Faction = camp;
         actor.ChangeFaction(camp);
     }},
    {MODEL_CHANGE_WING, &BaseAttr::Wing, Note<&Human::Wing>, [](ActorObj& actor, int32_t) { WearWing(actor); }},
    {MODEL_CHANGE_HONOURSUIT_WEAPON, &BaseAttr::HonourWeapon, Note<&Human::HonourWeapon>,
     [](ActorObj& actor, int32_t) { WearWeapon(actor); }},
    {MODEL_CHANGE_MAGICKEY, nullptr, Note<&Human::MagicKey>,
     [](ActorObj& actor, int32_t key) { actor.Outfit().ChangeMagicKey(key); }},
    {MODEL_CHANGE_GUANZHI, &BaseAttr::Lord, Note<&Human::GuanZhi>,
     [](ActorObj& actor, int32_t) {
         if (actor.Health) actor.Health->OnCreateHPBar();
     }},
    {MODEL_CHANGE_ZHANNU, &BaseAttr::ZhanNuLevel, Note<&Human::ZhanNuLevel>,
     [](ActorObj& actor, int32_t level) {
         const int32_t zhanNu = WornModels::GetZhanNuModelID(level, 0);
         if (zhanNu != actor.Outfit().Crossbow.wanted) actor.Outfit().ChangeCrossbow(zhanNu);
     }},
    {MODEL_CHANGE_ZHENFA, &BaseAttr::ZhenFa, Note<&Human::ZhenfaId>,
     [](ActorObj& actor, int32_t disc) { actor.Outfit().ChangeDisc(disc); }},
    {MODEL_CHANGE_FASHION, &BaseAttr::FashionState, Note<&Human::FashionState>,
     [](ActorObj& actor, int32_t) { WearAll(actor); }},
    {MODEL_CHANGE_EQUIPSTAR, &BaseAttr::EquipStarMin, Note<&Human::EquipStarMin>,
     [](ActorObj& actor, int32_t) { WearClothes(actor); }},
    {MODEL_CHANGE_MAGICKEY_STAR, nullptr, Note<&Human::MagicKeyStar>,
     [](ActorObj& actor, int32_t star) { actor.Outfit().ChangeStars(star); }},
};

// Where the announcement of a copied player has them.
constexpr std::pair<EModelChange, int32_t Copy::*> looksOfCopies[] = {
    {MODEL_CHANGE_DRESS, &Copy::Dress},
    {MODEL_CHANGE_WEAPON, &Copy::Weapon},
    {MODEL_CHANGE_RIDE, &Copy::WuHunID},
    {MODEL_CHANGE_FASHION_DRESS, &Copy::FashionDress},
    {MODEL_CHANGE_FASHION_WEAPON, &Copy::FashionWeapon},
    {MODEL_CHANGE_SHENBING, &Copy::ShenBing},
    {MODEL_CHANGE_WING, &Copy::Wing},
    {MODEL_CHANGE_HONOURSUIT_WEAPON, &Copy::HonourWeapon},
    {MODEL_CHANGE_MAGICKEY, &Copy::MagicKey},
    {MODEL_CHANGE_ZHENFA, &Copy::ZhenfaId},
    {MODEL_CHANGE_MAGICKEY_STAR, &Copy::MagicKeyStar},
};

}  // namespace

void SceneObjMgr::ListenForUpdates() {
    using Handler = void (SceneObjMgr::*)(GameEvent, EventParameter*);
    constexpr std::pair<GameEvent, Handler> handlers[] = {
        {GE_SC_ATTRINFO, &SceneObjMgr::OnRoleAttrInfo},
        {GE_SC_PLAYER_SHOW_CHANGED, &SceneObjMgr::OnPlayerShowChanged},
        {GE_MEINFO, &SceneObjMgr::OnProfile},
        {GE_PLAYER_SHOW_CHANGED, &SceneObjMgr::OnProfile},
        {GE_RIDE_INFO, &SceneObjMgr::OnRideInfo},
        {GE_SC_UPDATEMAGICKEYINFO, &SceneObjMgr::OnMagicKeys},
        {GE_BAG_INFO, &SceneObjMgr::OnMagicKeys},
        {GE_STATE_CHANGED, &SceneObjMgr::OnStateChanged},
        {GE_SC_REVIVE, &SceneObjMgr::OnRevive},
        {GE_PLAYER_DEATH, &SceneObjMgr::OnPlayerDeath},
        {GE_PLAYER_PK_MODE, &SceneObjMgr::OnSidesChanged},
        {GE_TEAM_INFO, &SceneObjMgr::OnSidesChanged},
        {GE_TEAM_JOIN, &SceneObjMgr::OnSidesChanged},
        {GE_TEAM_EXIT, &SceneObjMgr::OnSidesChanged},
        {GE_GUILD_MEMBER_LIST, &SceneObjMgr::OnSidesChanged},
        {GE_GUILD_KICK_MEMBER, &SceneObjMgr::OnSidesChanged},
        {GE_GUILD_QUIT, &SceneObjMgr::OnSidesChanged},
        {GE_GUILD_DISMISS, &SceneObjMgr::OnSidesChanged},
        {GS_SC_TRIGGERTRAP, &SceneObjMgr::OnTriggerTrap},
        {GE_CAMP_ENER, &SceneObjMgr::OnCampEnter},
        {GE_CAMP_LEAVE, &SceneObjMgr::OnCampLeave},
        {GE_CAMP_UPDATE, &SceneObjMgr::OnCampUpdate},
        {GE_COLLECTION_UPDATE, &SceneObjMgr::OnCollectionUpdate},
        {GE_OBJ_HONGYAN_LEVEL, &SceneObjMgr::OnSceneObjHongyanLevel},
    };
    for (const auto& [event, handler] : handlers) CoreEntry::gEventMgr()->AddListener(event, {this, handler});
}

// --- Figures and states

void SceneObjMgr::OnRoleAttrInfo(GameEvent ge, EventParameter* parameter) {
    auto info = MessageOf<MsgData_sRoleAttrInfoNotify>(parameter);
    if (!info) return;
    // Who is announced again may stand there already. His record has to know, too.
    auto monster = GetEntityData(info->RoleID).As<MsgData_sSceneObjectEnterMonster>();
    Human* human = HumanRecord(info->RoleID);
    auto copy = GetEntityData(info->RoleID).As<Copy>();
    for (const auto& attr : info->AttrList) {
        if (!attr) continue;
        BasicAttrEnum type = BaseAttr::GetBasicAttrTypeFromStatType(attr->AttrType);
        if (monster && type == BasicAttrEnum::MaxHP) monster->MaxHp = attr->AttrValue;
        if (monster && type == BasicAttrEnum::CurHP) monster->CurHp = attr->AttrValue;
        if (human && type == BasicAttrEnum::MaxHP) human->MaxHp = engine::ToInt(attr->AttrValue);
        if (human && type == BasicAttrEnum::CurHP) human->CurHp = engine::ToInt(attr->AttrValue);
        if (human && type == BasicAttrEnum::Level) human->Level = engine::ToInt(attr->AttrValue);
        if (copy && type == BasicAttrEnum::Level) copy->Level = engine::ToInt(attr->AttrValue);
        if (human && type == BasicAttrEnum::VIPLevel) human->VipLv = engine::ToInt<uint8_t>(attr->AttrValue);
        // Death and revival change his life as well: that stands in his record alone.
        const bool life = type == BasicAttrEnum::MaxHP || type == BasicAttrEnum::CurHP;
        if ((life && (monster || human)) || info->RoleID == PlayerData::Instance().RoleID) continue;
        Keep(info->RoleID, ge, attr->AttrType, [id = info->RoleID, attr] {
            if (ActorObj* actor = FindActor(id)) actor->UpdateAttr({attr});
        });
    }
    ActorObj* actor = FindActor(info->RoleID);
    if (!actor) return;
    if (ArenaMgr::Instance().IsArena()) Tell(GE_ARENA_HP_REFRESH, nullptr);
    actor->UpdateAttr(info->AttrList);
}

void SceneObjMgr::OnStateChanged(GameEvent, EventParameter* parameter) {
    auto change = MessageOf<MsgData_sStateChanged>(parameter);
    ActorObj* actor = change ? FindActor(change->RoleID) : nullptr;
    if (actor && actor->mBaseAttr) actor->mBaseAttr->SetUnitBit(change->State, change->IsSet != 0);
}

void SceneObjMgr::OnSceneObjHongyanLevel(GameEvent, EventParameter* parameter) {
    auto level = MessageOf<MsgData_sSceneObjHoneYanLevel>(parameter);
    if (ActorObj* actor = level ? FindActor(level->RoleID) : nullptr) actor->UpdatePetAttr(*level);
}

// --- Looks

Human* SceneObjMgr::HumanRecord(int64_t id) const {
    auto waiting = mBackgroundPlayer.find(id);
    if (waiting != mBackgroundPlayer.end()) return waiting->second->EnterData.Get();
    return GetEntityData(id).As<Human>().Get();
}

void SceneObjMgr::OnPlayerShowChanged(GameEvent ge, EventParameter* parameter) {
    auto change = MessageOf<MsgData_sPlayerShowChanged>(parameter);
    if (!change) return;
    const auto* look = std::ranges::find(looks, change->Type, &LookChange::type);
    if (look == std::end(looks)) return;
    const bool own = change->RoleID == PlayerData::Instance().RoleID;
    auto show = [change, look] {
        ActorObj* actor = FindActor(change->RoleID);
        if (!actor || !actor->mBaseAttr) return;
        if (look->attr) (*actor->mBaseAttr).*look->attr = change->Value;
        look->show(*actor, change->Value);
    };
    auto copy = GetEntityData(change->RoleID).As<Copy>();
    auto field = std::ranges::find(looksOfCopies, look->type, [](const auto& one) { return one.first; });
    if (Human* record = HumanRecord(change->RoleID))
        look->note(*record, change->Value);
    else if (copy && field != std::end(looksOfCopies))
        (*copy).*field->second = change->Value;
    else if (!own)
        Keep(change->RoleID, ge, look->type, show);
    show();
    // His own body is another one then, with all that he wears.
    if (own) CheckPlayerIsChangeClothes(change->Type);
}

void SceneObjMgr::CheckPlayerIsChangeClothes(int32_t type) {
    const bool body = type == MODEL_CHANGE_DRESS || type == MODEL_CHANGE_FASHION_DRESS ||
                      type == MODEL_CHANGE_FASHION || type == MODEL_CHANGE_EQUIPSTAR;
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    // While he is transformed he keeps that body. Under it are his new clothes.
    if (!body || !player || !bSceneLoaded || CoreEntry::gMorphMgr()->IsMorphing()) return;
    MapMgr& map = MapMgr::Instance();
    if (map.Entering()) return;  // he comes up in them
    map.PlayerInitPos = map.PlayerLastPos();
    const int32_t model = PlayerData::Instance().GetDressModelID();
    if (model == 0) return;  // he gets it with his profile
    if (!CoreEntry::gSceneLoader()->ChangeBody(*player, model)) log::Warning("加载衣服id:{0}失败", model);
    // The server hears of the new body as of one that comes into the map.
    NetLogicGame::Instance().SendReqMainPlayerEnterScene(map.EnterType);
    Tell(GE_CC_AUTO_TASK, nullptr);
}

// Who the player is, and the star of his clothes, may be told when his body stands in the map already.
void SceneObjMgr::OnProfile(GameEvent ge, EventParameter* parameter) {
    if (ge == GE_PLAYER_SHOW_CHANGED && (!parameter || parameter->intParameter != MODEL_CHANGE_EQUIPSTAR)) return;
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player || CoreEntry::gMorphMgr()->IsMorphing()) return;
    const int32_t model = PlayerData::Instance().GetDressModelID();
    auto loader = CoreEntry::gSceneLoader();
    if (model == player->resid || !loader->ChangeBody(*player, model)) StartTask(loader->ChangePlayerShow(player));
}

void SceneObjMgr::OnRideInfo(GameEvent, EventParameter*) {
    const RideData& rides = RideData::Instance();
    if (auto player = CoreEntry::gActorMgr()->MainPlayer)
        player->Outfit().Ride(rides.mRideState == 1 ? rides.mRideID : 0);
}

void SceneObjMgr::OnMagicKeys(GameEvent ge, EventParameter* parameter) {
    if (ge == GE_BAG_INFO && (!parameter || parameter->intParameter != TIEM_BAG_TYPE_MAGICKEY)) return;
    if (auto player = CoreEntry::gActorMgr()->MainPlayer)
        StartTask(CoreEntry::gSceneLoader()->ChangePlayerShow(player));
}

// --- Life and death

namespace {

constexpr const char* countdown = "TipAutoClose";

bool LiesDead() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return player && player->IsDeath();
}

// Of the map that he is in.
int32_t SceneType() { return ConfigManager::Instance().Map().GetSceneType(MapMgr::Instance().EnterMapId); }

// There he gets up by himself when the countdown is over.
bool RevivesByItself(int32_t sceneType) { return sceneType == SCENE_TYPE_DUEL || sceneType == SCENE_TYPE_BATTLE; }

void CountDown(int32_t seconds) {
    TipAutoClose::Show(seconds, "你已死亡！", [](int32_t left) {
        if (left == 0 && RevivesByItself(SceneType()) && LiesDead()) NetLogicGame::Instance().SendReqRevive(1, 1);
        return engine::Format(MyLoc::Get("CS.SceneObjMgr.987.0"), left);
    });
}

// He is alive before its time is up.
void EndCountDown() {
    auto panels = CoreEntry::gMainPanelMgr();
    if (panels && panels->IsShow(countdown)) panels->HideDialog(countdown, true);
}

}  // namespace

void SceneObjMgr::OnRevive(GameEvent ge, EventParameter* parameter) {
    auto revive = MessageOf<MsgData_sRevive>(parameter);
    if (!revive) return;
    constexpr std::pair<int32_t, const char*> refusals[] = {{REVIVE_NOT_NOW, "CS.SceneObjMgr.944.0"},
                                                            {REVIVE_NO_ITEM, "CS.SceneObjMgr.952.0"},
                                                            {REVIVE_TOO_POOR, "CS.SceneObjMgr.956.0"},
                                                            {REVIVE_NO_MORE, "CS.SceneObjMgr.960.0"}};
    for (const auto& [result, text] : refusals) {
        // Who had to ask twice may have got up by the first answer.
        if (revive->Result == result && LiesDead()) return UITips::ShowTips(MyLoc::Get(text));
    }
    if (revive->Result != REVIVE_OK) return;
    // Without a place he gets up where he lies.
    const bool placed =
        std::isfinite(revive->PosX) && std::isfinite(revive->PosY) && (revive->PosX != 0 || revive->PosY != 0);
    // Who is still on his way comes alive, and where he stands now.
    mDeathCache.erase(revive->RoleID);
    if (auto known = mSceneDataList.find(revive->RoleID); known != mSceneDataList.end()) known->second->dead = false;
    // The next map makes the player's body by his own data.
    if (revive->RoleID == PlayerData::Instance().RoleID) {
        BaseAttr& own = *PlayerData::Instance().BaseAttr;
        if (own.CurHP() <= 0) {
            own.SetCurHP(own.MaxHP());
            Tell(GE_PLAYER_HP);  // the server's own word on it is no news any more
        }
    }
    Human* record = HumanRecord(revive->RoleID);
    if (record && record->CurHp <= 0) record->CurHp = record->MaxHp;
    if (const auto coming = ToCome(revive->RoleID); coming && placed) {
        auto units = &ServerPositionConverter::ToServer<double>;
        UpdateObjMove(revive->RoleID, units(revive->PosX), units(revive->PosY), coming->Dir);
    }
    ActorObj* actor = FindActor(revive->RoleID);
    if (!actor) return;
    PlayerData::Instance().ReviceHideLessTime = 0;
    if (actor->IsMainPlayer()) EndCountDown();
    if (placed)
        MoveDispatcher::Instance().Put(*actor, {static_cast<float>(revive->PosX), static_cast<float>(revive->PosY)});
    // Told twice, he has lived since the first time.
    if (actor->IsDeath() || actor->curHp() <= 0) {
        actor->SelectTarget(nullptr);  // or the bar of the boss who has beaten him stays; a second life fights on
        actor->ForceToRevive();
    }
    // Nobody rides in his death.
    if (actor->IsMainPlayer())
        OnRideInfo(ge, nullptr);
    else if (record)
        actor->Outfit().Ride(record->Ride);
    else if (auto copy = GetEntityData(revive->RoleID).As<Copy>())
        actor->Outfit().Ride(copy->WuHunID);
}

namespace {

// A function of the scripts, if there is one.
template <class... A>
void CallScript(const char* function, const A&... arguments) {
    if (auto call = LuaMgr::Instance()->Globals()->GetPath<engine::Callback<void(A...)>>(function)) call(arguments...);
}

// The server has him alive, and its word on that has got lost. Where he stands he knows, or hears when he walks.
void TellRevived() {
    auto revival = engine::New<MsgData_sRevive>();
    revival->RoleID = PlayerData::Instance().RoleID;
    Tell(GE_SC_REVIVE, EventParameter::Get(engine::Ptr<MsgData>(revival)));
}

constexpr const char* question = "UICommonTk";
constexpr double askedAgainAfter = 3;  // seconds; the server has answered by then, or it never will

void AskToRevive() {
    if (RevivesByItself(SceneType())) return NetLogicGame::Instance().SendReqRevive(1, 1);
    auto fighter = CoreEntry::gAutoAIMgr();
    if (fighter->AutoFight() && fighter->Config()->Relive()) return CallScript("CommonRevive");
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    auto killer = player ? player->Hits().By.As<OtherPlayer>() : nullptr;
    if (killer && killer->mBaseAttr) return CallScript<std::string>("CommonPKReviveSimple", killer->mBaseAttr->Name);
    CallScript("CommonReviveSimple");
}

}  // namespace

void SceneObjMgr::OnPlayerDeath(GameEvent, EventParameter* parameter) {
    auto* dead = parameter && parameter->goParameter ? parameter->goParameter->GetComponent<ActorObj>() : nullptr;
    if (!dead || ArenaMgr::Instance().IsArenaFight() || dead->ServerID != MainRole::Instance().serverID) return;
    const ConstsConfig& constants = ConfigManager::Instance().Consts();
    switch (SceneType()) {
        case SCENE_TYPE_DUEL:
        case SCENE_TYPE_BATTLE:
            m_asksSince = UnscaledTime();
            [[fallthrough]];
        case SCENE_TYPE_ZHIYUANFB:
        case 49:
            return CountDown(constants.GetValue<int32_t>("zhiyuanfb", "val1"));
        case SCENE_TYPE_GUILD_WAR:
            return CountDown(constants.GetValue<int32_t>("factfightpowerInfo", "fval") - 1);
        case 19:
        case SCENE_TYPE_ARENA:
        case SCENE_TYPE_CRWON:
        case 45:
            return;  // he is out
        case SCENE_TYPE_PERSONBOSS: {
            auto lost = engine::New<MsgData_sPersonalBossResult>();
            lost->result = 1;
            return Tell(GE_PersonalBossResult, EventParameter::Get(engine::Ptr<MsgData>(lost)));
        }
        default:
            AskToRevive();
            m_asksSince = UnscaledTime();
    }
}

// Whatever has become of the question or of his request: the line was lost, the server has refused, another question
// has taken the place of this one.
void SceneObjMgr::WatchTheDead() {
    if (m_asksSince == 0) return;
    if (!LiesDead() || !bSceneLoaded) {
        m_asksSince = 0;
        return;
    }
    const double now = UnscaledTime();
    const auto panels = CoreEntry::gMainPanelMgr();
    if (panels->IsShow(question) || panels->IsShow(countdown) || !CoreEntry::netMgr()->IsConnected()) {
        m_asksSince = now;
    } else if (now - m_asksSince > askedAgainAfter) {
        m_asksSince = now;
        // His body had none when he fell: what it has now the server has told since.
        const bool lives = CoreEntry::gActorMgr()->MainPlayer->curHp() > 0;
        engine::Guard("how he gets up", [&] { lives ? TellRevived() : AskToRevive(); });
    }
}

// --- Who is with whom

// The bars of all show by their colours whom the player may hurt, and so does the mark of his target.
void SceneObjMgr::OnSidesChanged(GameEvent, EventParameter*) {
    // There is always room for one's own team.
    std::vector<int64_t> mates;
    for (const auto& [id, player] : mBackgroundPlayer) {
        if (TeamData::Instance().IsInTeam(id)) mates.push_back(id);
    }
    for (int64_t id : mates) LetIn(id);
    for (const auto& player : CoreEntry::gActorMgr()->GetAllPlayerActors()) {
        if (player && player->Health) player->Health->OnPKModeStatus();
    }
    if (const auto& own = CoreEntry::gActorMgr()->MainPlayer) own->OnSidesChanged();
}

// --- Things

void SceneObjMgr::OnTriggerTrap(GameEvent, EventParameter* parameter) {
    auto sprung = MessageOf<MsgData_sTriggerTrap>(parameter);
    if (!sprung) return;
    Entity* found = CoreEntry::gEntityMgr()->GetTrapByServerID(static_cast<int64_t>(sprung->TrapRoleID));
    if (auto* trap = dynamic_cast<Trap*>(found)) trap->OnTrigger();
}

namespace {

CampObj* FindCamp(const EventParameter* parameter) {
    return parameter ? dynamic_cast<CampObj*>(CoreEntry::gEntityMgr()->GetCampByServerID(parameter->longParameter))
                     : nullptr;
}

}  // namespace

bool SceneObjMgr::CampsStand(GameEvent ge, const EventParameter& parameter) {
    const MapMgr& maps = MapMgr::Instance();
    if (!maps.Entering()) return true;
    m_camps.push_back({ge, parameter.longParameter, parameter.intParameter, parameter.intParameter1,
                       parameter.intParameter2, parameter.floatParameter, maps.EnterMapId});
    return false;
}

void SceneObjMgr::OnCampEnter(GameEvent ge, EventParameter* parameter) {
    if (!parameter || !CampsStand(ge, *parameter)) return;
    if (CampObj* known = FindCamp(parameter)) Remove(*known);
    const float size = parameter->floatParameter;
    engine::Vec3 place = CommonTools::ServerPosToClient(parameter->intParameter1, parameter->intParameter2);
    engine::SceneObject* mark =
        CoreEntry::gSceneLoader()->LoadCamp(parameter->longParameter, place, {size, size, size});
    if (auto* camp = mark ? mark->GetComponent<CampObj>() : nullptr)
        camp->ChangeType(static_cast<CampType>(parameter->intParameter));
}

void SceneObjMgr::OnCampLeave(GameEvent ge, EventParameter* parameter) {
    if (!parameter || !CampsStand(ge, *parameter)) return;
    if (CampObj* camp = FindCamp(parameter)) Remove(*camp);
}

void SceneObjMgr::OnCampUpdate(GameEvent ge, EventParameter* parameter) {
    if (!parameter || !CampsStand(ge, *parameter)) return;
    if (CampObj* camp = FindCamp(parameter)) camp->ChangeType(static_cast<CampType>(parameter->intParameter));
}

void SceneObjMgr::OnCollectionUpdate(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    Entity* found = CoreEntry::gEntityMgr()->GetCollectionByServerID(parameter->longParameter);
    if (auto* point = dynamic_cast<CollectionObj*>(found))
        return point->Change(static_cast<CollectionType>(parameter->intParameter));
    auto known = mSceneDataList.find(parameter->longParameter);
    if (known != mSceneDataList.end()) known->second->owner = parameter->intParameter;
}

}  // namespace QEND
