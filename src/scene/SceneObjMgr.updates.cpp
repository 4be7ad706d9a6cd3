// Handles the server's messages about those who are here: their attributes and looks, their death and revival, and to
// whom camps and gather points belong.
#include <algorithm>
#include <cmath>

#include "actor/ActorHealth.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/EntityMgr.h"
#include "actor/Looks.h"
#include "actor/MorphMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/MapConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/BagData.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "data/RideData.h"
#include "engine/object/Runtime.h"
#include "motion/MoveDispatcher.h"
#include "motion/ServerPositionConverter.h"
#include "net/NetMgr.h"
#include "net/Send.h"
#include "net/msg/Activity.h"
#include "net/msg/Boss.h"
#include "net/msg/Growth.h"
#include "net/msg/Player.h"
#include "scene/CampObj.h"
#include "scene/CollectionObj.h"
#include "scene/MapMgr.h"
#include "scene/SceneObjMgr.h"
#include "scene/Trap.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/TipAutoClose.h"
#include "ui/UITips.h"

namespace QEND {

void SceneObjMgr::RegisterEntityChangeHandlers() {
    RegisterHandler<&SceneObjMgr::OnRoleAttrInfo>(GE_SC_ATTRINFO, *this);
    RegisterHandler<&SceneObjMgr::OnPlayerShowChanged>(GE_SC_PLAYER_SHOW_CHANGED, *this);
    RegisterHandler<&SceneObjMgr::FinishOwnArrival>(GE_MEINFO, *this);
    RegisterHandler<&SceneObjMgr::UpdateOwnBody>(GE_MEINFO, *this);
    RegisterHandler<&SceneObjMgr::UpdateOwnBody>(GE_PLAYER_SHOW_CHANGED, *this);
    RegisterHandler<&SceneObjMgr::UpdateOwnMount>(GE_RIDE_INFO, *this);
    RegisterHandler<&SceneObjMgr::UpdateOwnMagicKey>(GE_SC_UPDATEMAGICKEYINFO, *this);
    RegisterHandler<&SceneObjMgr::UpdateOwnMagicKey>(GE_BAG_INFO, *this);
    RegisterHandler<&SceneObjMgr::OnStateChanged>(GE_STATE_CHANGED, *this);
    RegisterHandler<&SceneObjMgr::OnRevive>(GE_SC_REVIVE, *this);
    RegisterHandler<&SceneObjMgr::OnPlayerDeath>(GE_PLAYER_DEATH, *this);
    for (GameEvent sides : {GE_PLAYER_PK_MODE, GE_TEAM_INFO, GE_TEAM_JOIN, GE_TEAM_EXIT, GE_GUILD_MEMBER_LIST,
                            GE_GUILD_KICK_MEMBER, GE_GUILD_QUIT, GE_GUILD_DISMISS})
        RegisterHandler<&SceneObjMgr::OnSidesChanged>(sides, *this);
    RegisterHandler<&SceneObjMgr::OnTriggerTrap>(GS_SC_TRIGGERTRAP, *this);
    RegisterHandler<&SceneObjMgr::OnCampEnter>(GE_CAMP_ENER, *this);
    RegisterHandler<&SceneObjMgr::OnCampLeave>(GE_CAMP_LEAVE, *this);
    RegisterHandler<&SceneObjMgr::OnCampUpdate>(GE_CAMP_UPDATE, *this);
    RegisterHandler<&SceneObjMgr::OnCollectionUpdate>(GE_COLLECTION_UPDATE, *this);
    RegisterHandler<&SceneObjMgr::OnSceneObjHongyanLevel>(GE_OBJ_HONGYAN_LEVEL, *this);
}

// --- Figures and states

void SceneObjMgr::OnRoleAttrInfo(MsgData_sRoleAttrInfoNotify& info) {
    ActorObj* actor = FindArrivedActor(info.RoleID);
    if (!actor) {
        BaseAttr& pendingAttributes = *FindOrAddRecord(info.RoleID)->attr;
        for (const auto& attr : info.AttrList) {
            if (attr)
                pendingAttributes.SetBasicAttrValue(BaseAttr::GetBasicAttrTypeFromStatType(attr->AttrType),
                                                    attr->AttrValue);
        }
        return;
    }
    if (ArenaMgr::Instance().IsArena()) RaiseEvent(GE_ARENA_HP_REFRESH, nullptr);
    actor->UpdateAttr(info.AttrList);
}

void SceneObjMgr::OnStateChanged(MsgData_sStateChanged& change) {
    ReplaceMessageForArrival(change.RoleID, GE_STATE_CHANGED, change.State, engine::Ptr<MsgData>(&change));
    ActorObj* actor = FindArrivedActor(change.RoleID);
    if (actor && actor->mBaseAttr) actor->mBaseAttr->SetUnitBit(change.State, change.IsSet != 0);
}

void SceneObjMgr::OnSceneObjHongyanLevel(MsgData_sSceneObjHoneYanLevel& level) {
    if (ActorObj* actor = FindArrivedActor(level.RoleID)) return actor->UpdatePetAttr(level);
    const auto sceneObj = FindRecord(level.RoleID);
    const auto pet = sceneObj ? sceneObj->ObjData.As<MsgData_sSceneObjectEnterPet>() : nullptr;
    if (!pet) return;
    pet->Level = level.Level;
    pet->Qua = level.Qua;
    pet->RoleName = level.RoleName;
}

// --- Looks

void SceneObjMgr::OnPlayerShowChanged(MsgData_sPlayerShowChanged& change) {
    const LookPart* look = FindLookPart(change.Type);
    if (!look) return;
    ActorObj* actor = FindArrivedActor(change.RoleID);
    const auto attributes = actor ? actor->mBaseAttr : FindOrAddRecord(change.RoleID)->attr;
    if (!attributes) return;
    (*attributes).*look->attribute = look->type == MODEL_CHANGE_UNEQUIP_TITLE ? 0 : change.Value;
    if (actor) look->show(*actor, *attributes);
    // New clothes may need another body for the main player.
    if (change.RoleID == PlayerData::Instance().RoleID) CheckPlayerIsChangeClothes(change.Type);
}

void SceneObjMgr::CheckPlayerIsChangeClothes(int32_t type) {
    const bool changesBody = type == MODEL_CHANGE_DRESS || type == MODEL_CHANGE_FASHION_DRESS ||
                             type == MODEL_CHANGE_FASHION || type == MODEL_CHANGE_EQUIPSTAR;
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    // A transformed player keeps that body. He has his new clothes when he changes back.
    if (!changesBody || !player || !bSceneLoaded || CoreEntry::gMorphMgr()->IsMorphing()) return;
    MapMgr& map = MapMgr::Instance();
    map.PlayerInitPos = map.PlayerLastPos();
    const int32_t model = PlayerData::Instance().GetDressModelID();
    if (model == 0) return;  // the body comes with his profile (UpdateOwnBody)
    if (!CoreEntry::gSceneLoader()->ChangeBody(*player, model)) log::Warning("加载衣服id:{0}失败", model);
    // The server expects the same message as when the player comes into the map.
    Send<MsgData_cMainPlayerEnterScene>(map.EnterType);
    RaiseEvent(GE_CC_AUTO_TASK, nullptr);
}

// Before the player's profile has told his id, messages about him were kept for somebody unknown.
void SceneObjMgr::FinishOwnArrival(GameEvent, EventParameter*) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player && bSceneLoaded) FinishArrival(*player);
}

// The player's profile and the star of his clothes may arrive when his body is in the map already.
void SceneObjMgr::UpdateOwnBody(GameEvent ge, EventParameter* parameter) {
    if (ge == GE_PLAYER_SHOW_CHANGED && (!parameter || parameter->intParameter != MODEL_CHANGE_EQUIPSTAR)) return;
    engine::Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player || CoreEntry::gMorphMgr()->IsMorphing()) return;
    const int32_t model = PlayerData::Instance().GetDressModelID();
    auto loader = CoreEntry::gSceneLoader();
    if (model == player->resid || !loader->ChangeBody(*player, model)) StartTask(loader->ChangePlayerShow(player));
}

void SceneObjMgr::UpdateOwnMount(GameEvent, EventParameter*) {
    const RideData& rides = RideData::Instance();
    if (auto player = CoreEntry::gActorMgr()->MainPlayer)
        player->Outfit().Ride(rides.mRideState == 1 ? rides.mRideID : 0);
}

void SceneObjMgr::UpdateOwnMagicKey(GameEvent ge, EventParameter* parameter) {
    if (ge == GE_BAG_INFO && (!parameter || parameter->intParameter != TIEM_BAG_TYPE_MAGICKEY)) return;
    if (auto player = CoreEntry::gActorMgr()->MainPlayer)
        StartTask(CoreEntry::gSceneLoader()->ChangePlayerShow(player));
}

// --- Life and death

namespace {

bool IsPlayerDead() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return player && player->IsDeath();
}

// Returns the "type" of the map that the player is in.
int32_t SceneType() { return ConfigManager::Instance().Map().GetSceneType(MapMgr::Instance().EnterMapId); }

// Returns whether the player is revived in these maps when the countdown is over, without a choice of his.
bool RevivesByItself(int32_t sceneType) { return sceneType == SCENE_TYPE_DUEL || sceneType == SCENE_TYPE_BATTLE; }

void ShowReviveCountdown(int32_t seconds) {
    TipAutoClose::Show(seconds, "你已死亡！", [](int32_t secondsLeft) {
        if (secondsLeft == 0 && RevivesByItself(SceneType()) && IsPlayerDead()) Send<MsgData_cRevive>(1, 1);
        return engine::Format(MyLoc::Get("CS.SceneObjMgr.987.0"), secondsLeft);
    });
}

}  // namespace

void SceneObjMgr::OnRevive(MsgData_sRevive& revive) {
    constexpr std::pair<int32_t, const char*> refusals[] = {{REVIVE_NOT_NOW, "CS.SceneObjMgr.944.0"},
                                                            {REVIVE_NO_ITEM, "CS.SceneObjMgr.952.0"},
                                                            {REVIVE_TOO_POOR, "CS.SceneObjMgr.956.0"},
                                                            {REVIVE_NO_MORE, "CS.SceneObjMgr.960.0"}};
    for (const auto& [result, text] : refusals) {
        // A player who has asked twice may have been revived by the first answer.
        if (revive.Result == result && IsPlayerDead()) return UITips::ShowTips(MyLoc::Get(text));
    }
    if (revive.Result != REVIVE_OK) return;
    // Without a place he is revived where he lies.
    const bool hasPlace =
        std::isfinite(revive.PosX) && std::isfinite(revive.PosY) && (revive.PosX != 0 || revive.PosY != 0);
    if (const auto sceneObj = FindRecord(revive.RoleID)) sceneObj->dead = false;
    // In the next map the player's body is made from PlayerData.
    if (revive.RoleID == PlayerData::Instance().RoleID) {
        BaseAttr& playerAttributes = *PlayerData::Instance().BaseAttr;
        if (playerAttributes.CurHP() <= 0) {
            playerAttributes.SetCurHP(playerAttributes.MaxHP());
            // The server's message about his health brings no change any more, and so no event.
            RaiseEvent(GE_PLAYER_HP);
        }
    }
    if (ActorObj* actor = FindArrivedActor(revive.RoleID)) {
        if (hasPlace)
            MoveDispatcher::Instance().PutAtServerPosition(
                *actor, {static_cast<float>(revive.PosX), static_cast<float>(revive.PosY)});
        ReviveActor(*actor);
    } else if (const auto expected = FindExpectedRecord(revive.RoleID)) {
        if (expected->attr->CurHP() <= 0) expected->attr->SetCurHP(expected->attr->MaxHP());
        auto toServerUnits = &ServerPositionConverter::ToServer<double>;
        if (hasPlace)
            UpdateObjMove(revive.RoleID, toServerUnits(revive.PosX), toServerUnits(revive.PosY),
                          expected->ObjData->Dir);
    }
}

void SceneObjMgr::ReviveActor(ActorObj& actor) {
    PlayerData::Instance().ReviceHideLessTime = 0;
    if (auto* countdown = actor.IsMainPlayer() ? TipAutoClose::FindCountingDialog() : nullptr) countdown->CloseDialog();
    // If the message comes twice, he has been alive since the first one.
    if (actor.IsDeath() || actor.curHp() <= 0) {
        // Else the bar of the boss who has beaten him stays. A buff that revives him keeps his target, as that fight
        // goes on.
        actor.SelectTarget(nullptr);
        actor.ForceToRevive();
        // He gets up where he is by now. Monsters stay dead.
        if (!actor.IsDeath() && actor.IsSeen()) actor.ForceToRebirth();
    }
    // The death has taken the character off its mount.
    if (actor.IsMainPlayer())
        UpdateOwnMount({}, nullptr);
    else if (actor.mBaseAttr)
        actor.Outfit().Ride(actor.mBaseAttr->Ride);
}

namespace {

// Calls a function of the scripts, if there is one.
template <class... A>
void CallScript(const char* function, const A&... arguments) {
    if (auto call = LuaMgr::Instance()->Globals()->GetPath<engine::Callback<void(A...)>>(function)) call(arguments...);
}

// The server has revived the player, but its message was lost: raises it again. It names no place, so he gets up where
// he lies.
void RaiseReviveAgain() {
    auto revival = engine::New<MsgData_sRevive>();
    revival->RoleID = PlayerData::Instance().RoleID;
    RaiseEvent(GE_SC_REVIVE, EventParameter::Get(engine::Ptr<MsgData>(revival)));
}

constexpr const char* revivePanel = "UICommonTk";
constexpr double repeatQuestionSeconds = 3;  // the server has answered by then, or it never will

bool HasWindowOpen() {
    const PanelBase* top = CoreEntry::gMainPanelMgr()->GetTopUI(false);
    return top && top->PanelName() != "UIMain";
}

// Asks the player how he wants to be revived, by the rules of his map. `isRepeated`: nothing has come of it the last
// time.
void AskToRevive(bool isRepeated) {
    const ConstsConfig& constants = ConfigManager::Instance().Consts();
    const int32_t type = SceneType();
    switch (type) {
        case SCENE_TYPE_DUEL:
        case SCENE_TYPE_BATTLE:
        case SCENE_TYPE_ZHIYUANFB:
        case 49:
            if (!isRepeated) return ShowReviveCountdown(constants.GetValue<int32_t>("zhiyuanfb", "val1"));
            if (RevivesByItself(type)) Send<MsgData_cRevive>(1, 1);
            return;
        case SCENE_TYPE_GUILD_WAR:
            if (!isRepeated) ShowReviveCountdown(constants.GetValue<int32_t>("factfightpowerInfo", "fval") - 1);
            return;
        case 19:
        case SCENE_TYPE_ARENA:
        case SCENE_TYPE_CRWON:
        case 45:
            return;  // he is out of the fight
        case SCENE_TYPE_PERSONBOSS: {
            if (isRepeated) return;
            auto defeat = engine::New<MsgData_sPersonalBossResult>();
            defeat->result = 1;
            return RaiseEvent(GE_PersonalBossResult, EventParameter::Get(engine::Ptr<MsgData>(defeat)));
        }
        default:
            break;
    }
    auto autoAI = CoreEntry::gAutoAIMgr();
    if (autoAI->AutoFight() && autoAI->Config()->Relive()) return CallScript("CommonRevive");
    // A window that he has opened since: the question comes when he has closed it.
    if (isRepeated && HasWindowOpen()) return;
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    auto killer = player ? player->Hits().LastAttacker.As<OtherPlayer>() : nullptr;
    if (killer && killer->mBaseAttr) return CallScript<std::string>("CommonPKReviveSimple", killer->mBaseAttr->Name);
    CallScript("CommonReviveSimple");
}

}  // namespace

void SceneObjMgr::OnPlayerDeath(GameEvent, EventParameter* parameter) {
    auto* dead = parameter && parameter->goParameter ? parameter->goParameter->GetComponent<ActorObj>() : nullptr;
    if (!dead || ArenaMgr::Instance().IsArenaFight() || dead->ServerID != MainRole::Instance().serverID) return;
    m_lastReviveQuestionTime = UnscaledTime();
    AskToRevive(false);
}

// Asks again if nothing has come of the question or of his answer: the connection was lost, the server has refused, or
// another question has replaced this one.
void SceneObjMgr::RepeatReviveQuestionIfDue() {
    if (m_lastReviveQuestionTime == 0) return;
    if (!IsPlayerDead() || !bSceneLoaded) {
        m_lastReviveQuestionTime = 0;
        return;
    }
    const double now = UnscaledTime();
    const auto panels = CoreEntry::gMainPanelMgr();
    if (panels->IsShow(revivePanel) || TipAutoClose::FindCountingDialog() || !CoreEntry::netMgr()->IsConnected()) {
        m_lastReviveQuestionTime = now;
    } else if (now - m_lastReviveQuestionTime > repeatQuestionSeconds) {
        m_lastReviveQuestionTime = now;
        // The player's body had no health when he died. If it has some now, the server has revived him.
        const bool isAlive = CoreEntry::gActorMgr()->MainPlayer->curHp() > 0;
        engine::RunAndLogFailure("the question about the revival",
                                 [&] { isAlive ? RaiseReviveAgain() : AskToRevive(true); });
    }
}

// --- Sides

// The colours of all health bars show whom the player may hurt, and so does the mark under his target.
void SceneObjMgr::OnSidesChanged(GameEvent, EventParameter*) {
    for (const auto& player : CoreEntry::gActorMgr()->GetAllPlayerActors()) {
        if (player && player->Health) player->Health->OnPKModeStatus();
    }
    if (const auto& mainPlayer = CoreEntry::gActorMgr()->MainPlayer) mainPlayer->RefreshTargetMark();
}

// --- Things

void SceneObjMgr::OnTriggerTrap(MsgData_sTriggerTrap& trigger) {
    Entity* found = CoreEntry::gEntityMgr()->GetTrapByServerID(static_cast<int64_t>(trigger.TrapRoleID));
    if (auto* trap = dynamic_cast<Trap*>(found)) trap->OnTrigger();
}

namespace {

CampObj* FindCamp(const EventParameter* parameter) {
    return parameter ? dynamic_cast<CampObj*>(CoreEntry::gEntityMgr()->GetCampByServerID(parameter->longParameter))
                     : nullptr;
}

}  // namespace

bool SceneObjMgr::DeferCampEventIfLoading(GameEvent ge, const EventParameter& parameter) {
    if (bSceneLoaded) return false;
    m_deferredCampEvents.emplace_back(ge, engine::New<EventParameter>(parameter));
    return true;
}

void SceneObjMgr::OnCampEnter(GameEvent ge, EventParameter* parameter) {
    if (!parameter || DeferCampEventIfLoading(ge, *parameter)) return;
    if (CampObj* oldCamp = FindCamp(parameter)) RemoveOrPostpone(*oldCamp);
    const float size = parameter->floatParameter;
    engine::Vec3 place = CommonTools::ServerPosToClient(parameter->intParameter1, parameter->intParameter2);
    engine::SceneObject* mark =
        CoreEntry::gSceneLoader()->LoadCamp(parameter->longParameter, place, {size, size, size});
    if (auto* camp = mark ? mark->GetComponent<CampObj>() : nullptr)
        camp->ChangeType(static_cast<CampType>(parameter->intParameter));
}

void SceneObjMgr::OnCampLeave(GameEvent ge, EventParameter* parameter) {
    if (!parameter || DeferCampEventIfLoading(ge, *parameter)) return;
    if (CampObj* camp = FindCamp(parameter)) RemoveOrPostpone(*camp);
}

void SceneObjMgr::OnCampUpdate(GameEvent ge, EventParameter* parameter) {
    if (!parameter || DeferCampEventIfLoading(ge, *parameter)) return;
    if (CampObj* camp = FindCamp(parameter)) camp->ChangeType(static_cast<CampType>(parameter->intParameter));
}

void SceneObjMgr::OnCollectionUpdate(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    const auto sceneObj = FindRecord(parameter->longParameter);
    Entity* found = CoreEntry::gEntityMgr()->GetCollectionByServerID(parameter->longParameter);
    if (sceneObj && sceneObj->stage != SceneObj::InWorld)
        sceneObj->gatherPointOwner = parameter->intParameter;
    else if (auto* point = dynamic_cast<CollectionObj*>(found))
        point->Change(static_cast<CollectionType>(parameter->intParameter));
}

}  // namespace QEND
