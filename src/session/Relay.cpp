/*
 * Connects messages of the server to events of the game through constant tables, whose rows pair a
 * message ID with an event and may add a log text and a function to call first. HandleRelayMessage
 * runs a row: it logs the message, calls the function, and raises the event unless the function
 * returned false or the event is GE_NONE. These functions filter casts by their caster, store
 * values in shared managers such as PlayerData before listeners hear of the message, or do the
 * whole work themselves. Before wraps a typed function so that it fits in a row.
 */
#include "session/Relay.h"

#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LogMgr.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "data/TeamData.h"
#include "engine/text/Numbers.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/MoveDispatcher.h"
#include "motion/MulScenesPathFinder.h"
#include "net/MsgInfo.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Equip.h"
#include "net/msg/Growth.h"
#include "net/msg/Item.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "net/msg/Skill.h"
#include "net/msg/Team.h"
#include "res/GameObjPoolMgr.h"
#include "scene/SceneObjMgr.h"
#include "scene/StatueMgr.h"
#include "session/RecordLog.h"

namespace QEND {
namespace {

// --- Functions that are called before the event. They return false when it shall not be raised

bool IsMainPlayer(int64_t serverID) { return CoreEntry::gActorMgr()->IsMainPlayer(serverID); }

// Stands before the events for the end of a cast and for the begin and end of its preparation and
// change, so that they are raised for other casters only. It works with any message that has a
// CasterID. The parameter is a plain reference, as in the functions below, because RecordOf
// deduces the message type from it and would deduce a const type from a const reference.
template <class T>
bool IsCastByOthers(T& msg) {
    return !IsMainPlayer(msg.CasterID);
}

// The main player's casts are shown at once, without waiting for the server. Only the effect of worn equipment is shown
// when the server's message comes.
void ShowEquipmentEffect(const MsgData_sCastBegan& msg) {
    // The way to the effect takes two lookups: the skill's row names an action, and the action's
    // row names the effect and its length.
    SkillConfig& tables = ConfigManager::Instance().Skill();
    auto skill = tables.GetSkillConfig(msg.SkillID);
    // Skills of other kinds end here, since their effects were already shown when the player made
    // the cast.
    if (GetSkillKind(skill) != EquipmentSkill) return;
    // The action's ID is kept as text in the skill's row, so it has to be parsed, with 0 as the
    // fallback. An ID without an action is allowed for: the next line then yields an empty name.
    auto action = tables.GetSkillActionConfig(engine::ParseOr(skill->Get<std::string>("skill_action"), 0));
    std::string name = action ? action->Get<std::string>("skilleffect") : "";
    // An action without an effect name is an ordinary case and ends quietly. A name that is set
    // but gives no object is logged as an error below.
    if (name.empty()) return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase(name);
    if (!effect) return log::Error("{0}  装备技能  特效为空 {1}", msg.SkillID, name);
    // The object comes from the pool manager and may already carry this component, so an existing
    // one is taken before a new one is added.
    auto* attachment = effect->GetOrAddComponent<EfxAttachActionPool>();
    // The action can't be null here, because without one the name would have been empty and the
    // function would have returned above. The table holds a whole number, so a length of 3 becomes
    // 3.0f.
    auto seconds = static_cast<float>(action->Get<int32_t>("skillEfxLength"));
    // The effect is tied to the main player without a look at the caster, because OnCastBegin
    // calls this function only after it has found that the caster is the main player.
    attachment->Init(&CoreEntry::gActorMgr()->MainPlayer->GetTransform(), seconds, true);
    attachment->DetachObject();
}

// Splits the message by caster. A cast by someone else goes on to the listeners of
// GE_SC_OTHER_CASTSKILL_BEGIN, while the main player's own cast ends here after the effect of
// equipment, if there is one, has been shown.
bool OnCastBegin(MsgData_sCastBegan& msg) {
    if (!IsMainPlayer(msg.CasterID)) return true;
    ShowEquipmentEffect(msg);
    // Returning true would raise the event for the main player too, and listeners would treat a
    // cast that is already on screen as one of another player.
    return false;
}

// The reverse of IsCastByOthers: a cooldown concerns the main player alone, so one with a
// different caster is reported and goes no further. The relay's own log text is written before
// this function is called, so with debug information on, a rejected message leaves both lines.
bool OnSkillMagicCooldown(MsgData_sCooldown& msg) {
    if (IsMainPlayer(msg.CasterID)) return true;
    // Unlike the relay's text, this call doesn't depend on LogMgr::DebugInfo(). It also names the
    // caster, which the relay's text leaves out.
    log::Error("OnSkillMagicCooldown  CasterID:{0} SkillID:{1} CD:{2} GroupCD:{3} GroupID:{4}", msg.CasterID,
               msg.SkillID, msg.CD, msg.GroupCD, msg.GroupID);
    return false;
}

// Ends a teleport on the client and raises GE_TELEPORT itself, because listeners get the type and
// the result as two values instead of the message. The states are reset whatever the result is, so
// a refused teleport doesn't leave the player marked as teleporting.
bool OnTeleportResult(MsgData_sTeleportResult& msg) {
    // Comes before the event, so that a listener that asks the dispatcher finds the teleport
    // already over.
    MoveDispatcher::Instance().SetTeleporting(false);
    // There may be no main player at this moment. The other steps don't need one and are still
    // carried out.
    if (auto player = CoreEntry::gActorMgr()->MainPlayer) player->SetAutoPathFind(false);
    RaiseEvent(GE_TELEPORT, msg.Type, msg.Result);
    // Reset after the event has been raised, unlike the two states above. Keep this order, since a
    // listener of GE_TELEPORT may read the flag and would find it cleared if this line moved up.
    MulScenesPathFinder::Instance().IsUnderWay = false;
    // The relay's event is GE_NONE, so nothing more would be raised with true either. False states
    // that the message is dealt with.
    return false;
}

// Brings PlayerData up to date before GE_SC_ATTRINFO is raised, so that a listener may read the
// new values from there as well as from the message.
bool OnAttrInfo(MsgData_sRoleAttrInfoNotify& msg) {
    // The message may be about another role. Its attributes must not overwrite those of the
    // player, so they reach listeners through the event alone.
    if (msg.RoleID == PlayerData::Instance().RoleID) PlayerData::Instance().OnUpdateAttr(msg.AttrList);
    return true;
}

// Works like OnAttrInfo, but for a single state: the player's own bit is changed first, and the
// event is raised for each role, whether it is the player's or not.
bool OnStateChanged(MsgData_sStateChanged& msg) {
    if (msg.RoleID == PlayerData::Instance().RoleID)
        PlayerData::Instance().BaseAttr->SetUnitBit(msg.State, msg.IsSet != 0);
    // True in both cases, because listeners need the changes of other roles too, which are not
    // stored here.
    return true;
}

// Works in two passes: it first stores the data of each statue in StatueMgr and then has the scene
// place them. Its relay has GE_NONE as the event, so these two calls are all that the message
// brings about.
bool OnStatueInfo(MsgData_sStatueInfo& msg) {
    for (const auto& statue : msg.Statues) StatueMgr::Instance().SetMsgData(statue);
    // Called once after the loop and not for each statue, so that placing starts from the complete
    // data. It is also called when the message has no statues.
    CoreEntry::gSceneObjMgr()->PlaceStatues();
    return false;
}

// Raises the relay's event itself, because the parameter needs settings that HandleRelayMessage
// doesn't make: a second reference to the message, and no automatic return to the pool.
bool OnUSE_ATTR_DAN(MsgData_sUseAttrDan& msg) {
    // A listener raises the same parameter again within this event. That must not return it to its pool, since others
    // still read it.
    auto parameter = EventParameter::Get(engine::Ptr<MsgData>(&msg));
    // The same message is set a second time, as a record, so that a listener can take it from
    // either place in the parameter.
    parameter->objParameter = engine::Ptr<engine::Record>(&msg);
    // Has to be set before TriggerEvent, since the listener that raises the parameter again does
    // so while that call is still running.
    parameter->autoRecycle = false;
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_USE_ATTR_DAN, parameter);
    // The row of this relay names GE_SC_USE_ATTR_DAN as well, unlike the rows with GE_NONE. With
    // true, HandleRelayMessage would raise the event a second time, with a fresh parameter that
    // lacks the settings above.
    return false;
}

// Copies the team's target and its two limits into TeamData, then tells listeners that something
// has changed. The message itself isn't passed on.
bool OnTeamTargetData(MsgData_sTeamTargetData& msg) {
    TeamData& team = TeamData::Instance();
    // The ID goes through a setter while the limits below are plain fields. All three are written
    // before the event, so that no listener sees the new target together with the old limits.
    team.SetTargetID(msg.teamTargetID);
    team.PowerLimit = msg.powerLimit;
    team.GloryLevelLimit = msg.gloryLevelLimit;
    // Raised without values, so a listener has to read the target and the limits from TeamData.
    RaiseEvent(GE_TEAM_CHANGE_TARGET);
    return false;
}

// Hands the message over to the morph manager and raises nothing here. The row has GE_NONE, so
// other code learns of the change only by way of that manager.
bool OnChangeBegin(MsgData_sChangeBegin& msg) {
    CoreEntry::gMorphMgr()->OnChangeBegin(msg);
    return false;
}

// The counterpart of OnChangeBegin, with the same rule: the manager gets the whole message, and no
// event follows from the relay.
bool OnChangeEnd(MsgData_sChangeEnd& msg) {
    CoreEntry::gMorphMgr()->OnChangeEnd(msg);
    return false;
}

// Logs lists within lists, which the text of a relay can't describe. `logEntry` gets the index and the item, then the
// index and each part of the item.
template <class T, class F>
bool LogItemsAndParts(const T& msg, F&& logEntry) {
    // The debug setting is part of the loop's condition. When it is off, the loop ends before the
    // first item, and a long list costs nothing. It is read again for each item, so switching it
    // off stops the output in the middle of a list.
    for (size_t i = 0; i < msg.items.size() && LogMgr::DebugInfo(); ++i) {
        if (!msg.items[i]) continue;  // scripts may leave gaps
        // The item's own line comes first, so that the lines of its parts follow it in the log.
        logEntry(i, *msg.items[i]);
        // The parts are logged with the index of their item and not with one of their own. If item
        // 2 has three parts, logEntry gets index 2 four times: once with the item and three times
        // with a part.
        for (const auto& part : msg.items[i]->items) {
            if (part) logEntry(i, *part);
        }
    }
    // Logging must not hold back the event, so the result is true for an empty list and with debug
    // information off as well. OnEquipSuper and OnEquipNewSuper return it as their own result.
    return true;
}

// Holds one overload for each type of item and part, and the compiler picks the right one from the
// argument in LogItemsAndParts. This lets a single type serve both equipment messages, with two
// overloads for each. A list of a further type needs its own pair here, or the call won't compile.
struct LogSuperAttributes {
    // The count is the size of the list, gaps included, while superNum is a field that came with
    // the item. With three entries of which one is null, the line says count:3 and two lines of
    // parts follow.
    void operator()(size_t i, const MsgData_sEquipSuperListVO& item) const {
        log::Info("OnEquipSuper i:{0} uid:{1} superNum:{2} count:{3}", i, item.uid, item.superNum, item.items.size());
    }
    // The uid printed here is the part's own and is logged next to the index of the item, so the
    // two can be told apart.
    void operator()(size_t i, const MsgData_sSuperVO& part) const {
        log::Info("SuperVO  i:{0} uid:{1} id:{2} val:{3}", i, part.uid, part.id, part.val);
    }
    // The item's uid appears in this line only. The lines of its parts refer back to it by the
    // index.
    void operator()(size_t i, const MsgData_sEquipNewSuperListVO& item) const {
        log::Info("OnEquipNewSuper i:{0} uid:{1}", i, item.uid);
    }
    // Prints no uid, so the index is what connects this line with the item's line above it.
    void operator()(size_t i, const MsgData_sNewSuperVO& part) const {
        log::Info("NewSuperVO  i:{0} id:{1} wash:{2}", i, part.id, part.wash);
    }
};

// The rows of these two messages have an empty log text, because a template reaches the lists of a
// message but not the lists inside their records. The logging is done here in its place, and the
// event is raised afterwards as usual.
bool OnEquipSuper(MsgData_sEquipSuper& msg) { return LogItemsAndParts(msg, LogSuperAttributes()); }
// Differs from OnEquipSuper only in the message type, which leads to the other two overloads of
// LogSuperAttributes.
bool OnEquipNewSuper(MsgData_sEquipNewSuper& msg) { return LogItemsAndParts(msg, LogSuperAttributes()); }

// Serves only to name the message type that a function takes. It stands inside decltype, where
// nothing is called, and therefore needs no body. For OnCastBegin, T is deduced as
// MsgData_sCastBegan.
template <class T>
T RecordOf(bool (*)(T&));

// Wraps a function that takes a particular message in one that takes MsgData. The function is a
// template argument, so the lambda captures nothing and the value can be a constant in the tables.
// The cast isn't checked at run time: a row must pair the function with the ID of the very message
// it takes. Before<OnTeleportResult>, for example, belongs in the row with S_TELEPORT_RESULT and
// nowhere else.
template <auto function, class M = decltype(RecordOf(function))>
constexpr BeforeEvent<M> Before = {[](MsgData& msg) { return function(static_cast<M&>(msg)); }};

// Fills the place of the ID in rows that have none. The type is void because there is no message
// type to go with it.
constexpr MsgId<void> NoMessage = {0};

}  // namespace

// Relays for logging in, entering and leaving, casts, buffs, movement and the state of objects. A
// row gives the name, the message ID, the event, the log text and the function to call first, in
// this order. The last two may be left out, but a row with a function and no text needs "" to keep
// the places right.
std::span<const Relay> WorldRelays() {
    // Placeholders have to name fields of the row's own message, or "?" is logged. With SkillID
    // 1001 and CD 3, the cooldown row logs "OnSkillMagicCooldown: skillID:1001  CD:3". Among the
    // functions, OnCastBegin and IsCastByOthers keep the main player's casts from listeners, while
    // OnSkillMagicCooldown lets only the main player's through. The row of OnTeleportResult has
    // GE_NONE, since its function raises an event of its own.
    static constexpr Relay relays[] = {
        {"OnLogin", NetMsgDef::S_LOGIN, GE_LOGIN_MSG},
        {"OnRoleInfo", NetMsgDef::S_ROLEINFO, GE_SC_ROLE_INFO},
        {"OnCreateRole", NetMsgDef::S_CREATEROLE, GE_SC_CREATE_ROLE},
        {"OnEnterGame", NetMsgDef::S_ENTERGAME, GE_SC_ENTER_GAME},
        {"OnEnterScene", NetMsgDef::S_ENTERSCENE, GE_SC_ENTER_SCENE,
         "OnEnterScene :  Result "
         ":{Result},PosX:{PosX},PosY:{PosY},Dir:{Dir},MapID:{MapID},FubenID:{FubenID},EnterType:{EnterType},ServerTime:"
         "{ServerTime},MegerServerTime:{MegerServerTime}"},
        {"OnMainPlayerEnterScene", NetMsgDef::S_MAINPLAYERENTERSCENE, GE_SC_MAINPLAYER_ENTER_SCENE},
        {"OnLeaveGame", NetMsgDef::S_LEAVE_GAME, GE_SC_LEAVE_GAME},
        {"OnObjectDead", NetMsgDef::S_OBJDEAD, GE_SC_OBJ_DEAD},
        {"OnCastSkill", NetMsgDef::S_CASTSKILL_FAILD, GE_SC_CASTSKILL,
         "CastMagicResult SkillID:{SkillID} ResultCode:{ResultCode}"},
        {"OnCastBegin", NetMsgDef::S_CASTBEGIN, GE_SC_OTHER_CASTSKILL_BEGIN, "", Before<OnCastBegin>},
        {"OnCastEnd", NetMsgDef::S_CASTEND, GE_SC_OTHER_CASTSKILL_END, "", Before<IsCastByOthers<MsgData_sCastEnd>>},
        {"OnSkillEffect", NetMsgDef::S_CASTEFFECT, GE_SC_SKILLEFFECT},
        {"OnSkillMagicCooldown", NetMsgDef::S_MAGICCOOLDOW, GE_SKILL_MAGICCOLLDOWN,
         "OnSkillMagicCooldown: skillID:{SkillID}  CD:{CD}", Before<OnSkillMagicCooldown>},
        {"OnCastPrepBegan", NetMsgDef::S_CASTPREPBEGAN, GE_SKILL_CASTPREPBEGAN, "",
         Before<IsCastByOthers<MsgData_sCastPrepBegan>>},
        {"OnCastPrepEnded", NetMsgDef::S_CASTPREPENDED, GE_SKILL_CASTPREPENDED, "",
         Before<IsCastByOthers<MsgData_sCastPrepEnd>>},
        {"OnCastChangeBegan", NetMsgDef::S_CASTCHANBEGAN, GE_SKILL_CASTCHANGEBEGAN, "",
         Before<IsCastByOthers<MsgData_sCastChanBegan>>},
        {"OnCastChangeEnd", NetMsgDef::S_CASTCHANENDED, GE_SKILL_CASTCHANGEEND, "",
         Before<IsCastByOthers<MsgData_sCastChanEnd>>},
        {"OnInterpuptCast", NetMsgDef::S_INTERRUPTCAST, GE_SKILL_INTERPUPTCAST},
        {"OnGetSkillTarget", NetMsgDef::S_SKILL_TARGET_LIST, GE_SKILL_TARGETLIST},
        {"OnCastMoveEffect", NetMsgDef::S_MOVE_EFFECT, GE_SC_CAST_MOVE_EFFECRT},
        {"OnHitBack", NetMsgDef::S_KNOCKBACK, GE_SC_KNOCKBACK},
        {"OnAddBuff", NetMsgDef::S_ADDBUFF, GE_SC_ADDBUFF},
        {"OnUpdateBuff", NetMsgDef::S_UPDATEBUFF, GE_SC_UPDATEBUFF},
        {"OnDelBuff", NetMsgDef::S_DELBUFF, GE_SC_DELBUFF},
        {"OnAddBuffList", NetMsgDef::S_ADDBUFFLIST, GE_SC_ADDBUFFList},
        {"OnOtherMoveTo", NetMsgDef::S_OTHERMOVETO, GE_OTHER_MOVE_TO},
        {"OnOtherChangeDir", NetMsgDef::S_OTHERCHANGEDIR, GE_OTHER_CHANGE_DIR},
        {"OnOtherMoveStop", NetMsgDef::S_OTHERMOVESTOP, GE_OTHER_MOVE_STOP},
        {"OnMonsterMoveTo", NetMsgDef::S_MONSTERMOVETO, GE_MONSTER_MOVE_TO},
        {"OnTeleportResult", NetMsgDef::S_TELEPORT_RESULT, GE_NONE, "", Before<OnTeleportResult>},
        {"OnChangePos", NetMsgDef::S_CHANGE_POS, GE_CHANGE_POS},
        {"OnAttrInfo", NetMsgDef::S_ROLEATTRINFO, GE_SC_ATTRINFO, "", Before<OnAttrInfo>},
        {"OnObjLeaveScene", NetMsgDef::S_OBJLEAVESCENE, GE_OBJ_LEAVE_SCENE},
        {"OnObjDisappear", NetMsgDef::S_OBJDISAPPEAR, GE_OBJ_Disapper},
        {"OnStateChanged", NetMsgDef::S_STATECHANGED, GE_STATE_CHANGED, "", Before<OnStateChanged>},
        {"OnPlayerShowChanged", NetMsgDef::S_PLAYER_SHOW_CHANGED, GE_SC_PLAYER_SHOW_CHANGED},
        {"OnRevive", NetMsgDef::S_REVIVE, GE_SC_REVIVE},
    };
    // The array is static, so the span stays valid after the return and callers may keep it or
    // pointers to its rows. The span takes its length from the array, so a new row needs no count
    // to be changed.
    return relays;
}

// Relays for the features built on top of the world, such as quests, equipment, dungeons, mail and
// activities. The rows are laid out as in WorldRelays, and most of them only pass the message on
// to an event, with or without a log text.
std::span<const Relay> FeatureRelays() {
    // A text may hold several lines, as in the row of OnEquipAdd. If its message has two
    // Superitems and no NewSuperitems, three lines are logged: one for the message, then those
    // with i:0 and i:1. Neighbouring string literals are joined without a separator, so a space at
    // the end of one piece is what keeps two fields apart. Rows with GE_NONE, such as those of
    // OnTeamTargetData and OnStatueInfo, leave everything to their function, so taking the
    // function away would make the message go unnoticed.
    static constexpr Relay relays[] = {
        {"OnQueryQuestResult", NetMsgDef::S_QueryQuestResult, GE_SC_QueryQuestResult},
        {"OnQuestAdd", NetMsgDef::S_QuestAdd, GE_SC_QuestAdd},
        {"OnQuestUpdate", NetMsgDef::S_QuestUpdate, GE_SC_QuestUpdate},
        {"OnGiveupQuestResult", NetMsgDef::S_GiveupQuestResult, GE_SC_GiveupQuestResult},
        {"OnFinishQuestResult", NetMsgDef::S_FinishQuestResult, GE_SC_FinishQuestResult},
        {"OnQuestDel", NetMsgDef::S_QuestDel, GE_SC_QuestDel},
        {"OnDailyQuestStar", NetMsgDef::S_DailyQuestStar, GE_SC_DailyQuestStar},
        {"OnDailyQuestFinish", NetMsgDef::S_DailyQuestFinish, GE_SC_DailyQuestFinish},
        {"OnDailyQuestResult", NetMsgDef::S_DailyQuestResult, GE_SC_DailyQuestResult},
        {"OnDQDraw", NetMsgDef::S_DQDraw, GE_SC_DQDraw},
        {"OnAgainstQuestStar", NetMsgDef::S_AgainstQuestStar, GE_SC_AgainstQuestStar},
        {"OnAgainstQuestFinish", NetMsgDef::S_AgainstQuestFinish, GE_SC_AgainstQuestFinish},
        {"OnAgainstQuestResult", NetMsgDef::S_AgainstQuestResult, GE_SC_AgainstQuestResult},
        {"OnAgainstQDraw", NetMsgDef::S_AgainstQDraw, GE_SC_AgainstQDraw},
        {"OnGetAgainstQSkipReward", NetMsgDef::S_GetAgainstQSkipReward, GE_SC_GetAgainstQSkipReward},
        {"OnAgainstQuestSkipResult", NetMsgDef::S_AgainstQuestSkipResult, GE_SC_AgainstQuestSkipResult},
        {"OnAgainstQDrawNotice", NetMsgDef::S_AgainstQDrawNotice, GE_SC_AgainstQDrawNotice},
        {"OnQuestRewardResult", NetMsgDef::S_QuestRewardResult, GE_SC_QuestRewardResult},
        {"OnPickUpItem", NetMsgDef::S_PICKUPITEM, GE_ITEM_PICKUP},
        {"OnEquipPosLevelUp", NetMsgDef::S_EQUIPPOSLEVELUP, GE_EQUIP_POSLEVELUP,
         "OnEquipPosLevelUp  result: {result} pos:{pos}  level:{level} exp :{exp}"},
        {"OnEquipPosInfo", NetMsgDef::S_EQUIPPOSINFO, GE_EQUIP_POSINFO,
         "[items]OnEquipPosInfo  pos: {pos} level : {level} exp : {exp}"},
        {"OnOtherEquipPosInfo", NetMsgDef::S_OTHEREQUIPPOS, GE_EQUIP_OTHER_POSINFO},
        {"OnEquipDecompose", NetMsgDef::S_EQUIPDECOMPOSE, GE_EQUIP_EQUIPDECOMPOSE,
         "[items]OnEquipDecompose num:{num} cid :{cid}"},
        {"OnEquipAdd", NetMsgDef::S_EQUIPADD, GE_EQUIP_EQUIPADD,
         "OnEquipAdd uid:{uid} strenLvl:{strenLvl} strenVal:{strenVal} attrAddLvl:{attrAddLvl} groupId:{groupId} "
         "groupId2:{groupId2} groupId2Bind:{groupId2Bind} group2Level:{group2Level} superNum:{superNum} "
         "isyuangu:{isyuangu} godLevel:{godLevel} blessLevel:{blessLevel}\n"
         "[Superitems]Superitems i:{#} uid:{uid} id:{id} val:{val} \n"
         "[NewSuperitems]NewSuperitems i:{#} id:{id} wash:{wash}"},
        {"OnEquipSuper", NetMsgDef::S_EQUIPSUPER, GE_EQUIP_EQUIPSUPER, "", Before<OnEquipSuper>},
        {"OnEquipExtra", NetMsgDef::S_EQUIPEXTRA, GE_EQUIP_EQUIPEXTRA,
         "[items]OnEquipExtra i:{#} uid:{uid} level:{level}"},
        {"OnEquipNewSuper", NetMsgDef::S_EQUIPNEWSUPER, GE_EQUIP_EQUIPNEWSUPER, "", Before<OnEquipNewSuper>},
        {"OnEquipInfo", NetMsgDef::S_EQUIPINFO, GE_EQUIP_EQUIPINFO,
         "[items]OnEquipInfo uid:{uid} strenLvl:{strenLvl} strenVal:{strenVal} groupId:{groupId} groupId2:{groupId2} "
         "groupId2Bind:{groupId2Bind} group2Level:{group2Level} godLevel:{godLevel} blessLevel:{blessLevel}"},
        {"OnEquipStarSelect", NetMsgDef::S_EQUIPPOSSTARSELECT, GE_EQUIP_STARSELECT,
         "OnEquipStarSelect result:{result} star:{star}"},
        {"OnStructDefResult", NetMsgDef::S_STRUCT_DEF, GE_SC_STRUCT_DEFResult},
        {"OnDungeonQuestStateUpdate", NetMsgDef::S_DungeonQuestStateUpdate, GE_SC_DungeonQuestUpdate},
        {"OnLingShouMuDiInfo", NetMsgDef::S_LingShouMuDiInfo, GE_SC_LingShouMuDiInfo},
        {"OnResetLingShouMuDi", NetMsgDef::S_ResetLingShouMuDi, GE_SC_ResetLingShouMuDi},
        {"OnChallLingShouMuDi", NetMsgDef::S_ChallLingShouMuDi, GE_SC_ChallLingShouMuDi},
        {"OnChallLingShouMuDiResult", NetMsgDef::S_ChallLingShouMuDiResult, GE_SC_ChallLingShouMuDiResult},
        {"OnScanLingShouMuDiResult", NetMsgDef::S_ScanLingShouMuDiResult, GE_SC_SCanLingShouMuDiResult},
        {"OnLingShouMuDiQuit", NetMsgDef::S_LingShouMuDiQuit, GE_SC_LingShouMuDiQuit},
        {"OnLingShouMuDiGetAward", NetMsgDef::S_LingShouMuDiGetAward, GE_SC_LingShouMuDiGetAward},
        {"OnLingShouMuDiMonsterInfo", NetMsgDef::S_LingShouMuDiMonsterInfo, GE_SC_LingShouMuDiMonsterInfo},
        {"OnHunLingXianYuInfo", NetMsgDef::S_HunLingXianYuInfo, GE_SC_HunlingXianYuInfo},
        {"OnResetHunLingXianYu", NetMsgDef::S_ResetHunLingXianYu, GE_SC_ResetHunlingXianYu},
        {"OnChallHunLingXianYu", NetMsgDef::S_ChallHunLingXianYu, GE_SC_ChallHunlingXianYu},
        {"OnChallHunLingXianYuResult", NetMsgDef::S_ChallHunLingXianYuResult, GE_SC_ChallHunlingXianYuResult},
        {"OnScanHunLingXianYuResult", NetMsgDef::S_ScanHunLingXianYuResult, GE_SC_SCanHunlingXianYuResult},
        {"OnHunLingXianYuQuit", NetMsgDef::S_HunLingXianYuQuit, GE_SC_HunlingXianYuQuit},
        {"OnHunLingXianYuGetAward", NetMsgDef::S_HunLingXianYuGetAward, GE_SC_HunlingXianYuGetAward},
        {"OnHunLingXianYuMonsterInfo", NetMsgDef::S_HunLingXianYuMonsterInfo, GE_SC_HunlingXianYuMonsterInfo},
        {"OnSkillCDList", NetMsgDef::S_SKILL_CDLIST, GE_SKILL_CDLIST,
         "[items]OnSkillCDList skillID:{skillID} cdTimes:{cdTime}"},
        {"OnEnterDungeonResult", NetMsgDef::S_EnterDungeonResult, GE_SC_EnterDungeonResult},
        {"OnLeaveDungeonResult", NetMsgDef::S_LeaveDungeonResult, GE_SC_LeaveDungeonResult},
        {"OnStoryEndResult", NetMsgDef::S_StoryEndResult, GE_SC_StoryEndResult},
        {"OnStoryStep", NetMsgDef::S_StoryStep, GE_SC_StoryStep},
        {"OnDungeonGroupUpdate", NetMsgDef::S_DungeonGroupUpdate, GE_SC_DungeonGroupUpdate},
        {"OnDungeonCountDown", NetMsgDef::S_DungeonCountDown, GE_SC_DungeonCountDown},
        {"OnDungeonPassResult", NetMsgDef::S_DungeonPassResult, GE_SC_DungeonPassResult},
        {"OnDianfengInfo", NetMsgDef::S_DianfengInfo, GE_SC_JINGJIE_INFO},
        {"OnDianfengSave", NetMsgDef::S_DianfengSave, GE_SC_JINGJIE_SAVE},
        {"OnDianfengReset", NetMsgDef::S_DianfengReset, GE_SC_JINGJIE_RESET},
        {"OnWingInfo", NetMsgDef::S_WingInfo, GE_SC_WingInfo},
        {"OnUseSkin", NetMsgDef::S_UseSkin, GE_SC_UseSkin},
        {"OnWinAndSkinInfo", NetMsgDef::S_WinAndSkinInfo, GE_SC_WinAndSkinInfo},
        {"OnWingHeCheng", NetMsgDef::S_WingHeCheng, GE_SC_WingHeCheng},
        {"OnUseWingOrginal", NetMsgDef::S_UseWingOrginal, GE_SC_UseWingOrginal},
        {"OnActivateSkin", NetMsgDef::S_ActivateSkin, GE_SC_ActivateSkin},
        {"OnWingExtActive", NetMsgDef::S_WingExtActive, GE_SC_WingExtActive},
        {"OnWingExtActiveInfo", NetMsgDef::S_WingExtActiveInfo, GE_SC_WingExtActiveInfo},
        {"OnWingExtCountInfo", NetMsgDef::S_WingExtCountInfo, GE_SC_WingExtCountInfo},
        {"OnBackAchievementInfo", NetMsgDef::S_BackAchievementInfo, GE_SC_BackAchievementInfo},
        {"OnAchievementUpData", NetMsgDef::S_AchievementUpData, GE_SC_AchievementUpData},
        {"OnReqMagicKeyDecompose", NetMsgDef::S_REQMAGICKEYDECOMPOSE, GE_SC_REQMAGICKEYDECOMPOSE,
         "OnReqMagicKeyDecompose result : {result}"},
        {"OnUpdateMagicKeyInfo", NetMsgDef::S_UPDATEMAGICKEYINFO, GE_SC_UPDATEMAGICKEYINFO,
         "[items] OnUpdateMagicKeyInfo guid:{guid} :magickeyID:{magickeyID} wuxing:{wuxing} level:{level} "
         "totalExp:{totalExp} starCount:{starCount} passiveskill1:{passiveskill1}"},
        {"OnTrainMagicKey", NetMsgDef::S_TRAINMAGICKEY, GE_SC_TRAINMAGICKEY, "OnTrainMagicKey result : {result} "},
        {"OnMagicKeyWashInfo", NetMsgDef::S_MAGICKEYWASHINFO, GE_SC_MagicKeyWashInfo,
         "[items]OnMagicKeyWashInfo MakeOrder: {MagicKeyMakeOrder} WashValue:{MagicKeyWashValue} MaxWashValue: "
         "{MagicKeyMaxWashValue}"},
        {"OnMakeMagicKey", NetMsgDef::S_MAKEMAGICKEY, GE_SC_MAKEMAGICKEY,
         "OnMakeMagicKey result : {result} count:{count} "},
        {"OnReturnMagicKeyGodInfos", NetMsgDef::S_RETURNMAGICKEYGODINFOS, GE_SC_RETURNMAGICKEYGODINFOS,
         "[items]OnReturnMagicKeyGodInfos guid:{guid} wuxing:{wuxing} id:{id} magicGuid:{magicGuid}"},
        {"OnResMaigcKeyGodInset", NetMsgDef::S_RESMAIGCKEYGODINSET, GE_SC_RESMAIGCKEYGODINSET,
         "OnResMaigcKeyGodInset guid : {guid} magicGuid:{magicGuid} "},
        {"OnMagicKeyInsetSkill", NetMsgDef::S_MAGICKEYINSETSKILL, GE_SC_MAGICKEYINSETSKILL,
         "OnMagicKeyInsetSkill guid : {guid} count:{count} "},
        {"OnMagicKeyFeiSheng", NetMsgDef::S_MagicKeyFeiSheng, GE_SC_MAGICKEYFEISHENG},
        {"OnReturnMagickeySKillLingwu", NetMsgDef::S_RETURNMAGICKEYSKILLLINGWU, GE_SC_RETURNMAGICKEYSKILLLINGWU,
         "OnReturnMagickeySKillLingwu result : {result} chengeIndex:{chengeIndex} "},
        {"OnMagicKeyStarLevelUp", NetMsgDef::S_MAGICKEYSTARLEVELUP, GE_SC_MAGICKEYSTARLEVELUP,
         "OnMagicKeyStarLevelUp result : {result} progressNum:{progressNum} "},
        {"OnItemCompose", NetMsgDef::S_ITEMCOMPOSE, GE_ITEM_COMPOSE_RESULT},
        {"OnHONGYANACT", NetMsgDef::S_HONGYANACT, GE_HONGYANACT,
         "OnHONGYANACT : id:{ID} Result:{Result}  State:{State} Jiedian:{Jiedian} JiedianLevel:{JiedianLevel}"},
        {"OnHONGYANFIGHT", NetMsgDef::S_HONGYANFIGHT, GE_HONGYANFIGHT,
         "OnHONGYANFIGHT : id:{ID} Result:{Result}  State:{State}"},
        {"OnBeautyWomanLevelUp", NetMsgDef::S_BeautyWomanLevelUp, GE_BeautyWomanLevelUp,
         "OnBeautyWomanLevelUp : id:{ID} Result:{result}  State:{State} starNum:{starNum} currentExp:{currentExp} "
         ":gradeNum{gradeNum} radExp:{radExp}"},
        {"OnBeautyWomanInfo", NetMsgDef::S_BeautyWomanInfo, GE_BeautyWomanInfo, "OnBeautyWomanInfo : outoid:{ID}"},
        {"OnBeautyWomanUseAtt", NetMsgDef::S_BeautyWomanUseAtt, GE_BeautyWomanUseAtt,
         "OnBeautyWomanUseAtt : id:{ID} result;{result} count:{count}"},
        {"OnBeautyWomanFightingUpdate", NetMsgDef::s_BeautyWomanFightingUpdate, GE_BeautyWomanFightingUpdate,
         "OnBeautyWomanFightingUpdate : id:{ID} fighting;{fighting}"},
        {"OnMagicWeaponInfo", NetMsgDef::S_MagicWeaponInfo, GE_SC_MagicWeaponInfo},
        {"OnMagicWeaponProficiency", NetMsgDef::S_MagicWeaponProficiency, GE_SC_MagicWeaponProficiency},
        {"OnMagicWeaponLevelUp", NetMsgDef::S_MagicWeaponLevelUp, GE_SC_MagicWeaponLevelUp},
        {"OnMagicWeaponChangeModel", NetMsgDef::S_MagicWeaponChangeModel, GE_SC_MagicWeaponChangeModel},
        {"OnPiFengInfo", NetMsgDef::S_PiFengInfo, GE_SC_PiFengUpdateInfo},
        {"OnPiFengLevelUp", NetMsgDef::S_PiFengLevelUp, GE_SC_PiFengLevelUp},
        {"OnPiFengChangeModel", NetMsgDef::S_PiFengChangeModel, GE_SC_PiFengChangeModel},
        {"OnUSE_ATTR_DAN", NetMsgDef::S_USE_ATTR_DAN, GE_SC_USE_ATTR_DAN, "", Before<OnUSE_ATTR_DAN>},
        {"OnDominateRouteData", NetMsgDef::S_DominateRouteData, GE_SC_DominateRouteData,
         "OnDominateRouteData : enterNum:{enterNum} count:{count}"},
        {"OnDominateRouteUpDate", NetMsgDef::S_DominateRouteUpDate, GE_SC_DominateRouteUpDate,
         "OnDominateRouteUpDate : num:{num} state:{state} time:{time}  id:{id} rewardType:{rewardType}"},
        {"OnBackDominateRouteChallenge", NetMsgDef::S_BackDominateRouteChallenge, GE_SC_BackDominateRouteChallenge,
         "OnBackDominateRouteChallenge : result:{result} id:{id}"},
        {"OnBackDominateRouteQuit", NetMsgDef::S_BackDominateRouteQuit, GE_SC_BackDominateRouteQuit,
         "OnBackDominateRouteQuit : result:{result}"},
        {"OnBackDominateRouteInfo", NetMsgDef::S_BackDominateRouteInfo, GE_SC_BackDominateRouteInfo,
         "OnBackDominateRouteInfo : num:{num}"},
        {"OnBackDominateRouteWipe", NetMsgDef::S_BackDominateRouteWipe, GE_SC_BackDominateRouteWipe,
         "OnBackDominateRouteWipe : result:{result} id:{id} num:{num}"},
        {"OnBackDominateRouteVigor", NetMsgDef::S_BackDominateRouteVigor, GE_SC_BackDominateRouteVigor,
         "OnBackDominateRouteVigor : result:{result} "},
        {"OnBackDominateRouteBoxReward", NetMsgDef::S_BackDominateRouteBoxReward, GE_SC_BackDominateRouteBoxReward,
         "OnBackDominateRouteBoxReward : result:{result} id:{id}"},
        {"OnBackDominateRouteEnd", NetMsgDef::S_BackDominateRouteEnd, GE_SC_BackDominateRouteEnd,
         "OnBackDominateRouteEnd : result:{result} level:{level}"},
        {"OnBackDominateRouteMopupEnd", NetMsgDef::S_BackDominateRouteMopupEnd, GE_SC_BackDominateRouteMopupEnd,
         "OnBackDominateRouteMopupEnd : result:{result} id:{id} num:{num}"},
        {"OnPersonalBossList", NetMsgDef::S_PersonalBossList, GE_PersonalBossList,
         "OnPersonalBossList : count:{count}"},
        {"OnBackEnterResultPersonalBoss", NetMsgDef::S_BackEnterResultPersonalBoss, GE_BackEnterResultPersonalBoss,
         "OnBackEnterResultPersonalBoss : result:{result} id:{id} type:{type} num:{num} itemEnterNum:{itemEnterNum}"},
        {"OnBackQuitPersonalBoss", NetMsgDef::S_BackQuitPersonalBoss, GE_BackQuitPersonalBoss,
         "OnBackQuitPersonalBoss : result:{result}"},
        {"OnPersonalBossResult", NetMsgDef::S_PersonalBossResult, GE_PersonalBossResult,
         "OnPersonalBossResult : result:{result}  isfirst:{isfirst}"},
        {"OnTongJiInfo", NetMsgDef::S_TongJiInfo, GE_SC_TongJiInfo},
        {"OnTongJiLvlRefreshResult", NetMsgDef::S_TongJiLvlRefreshResult, GE_SC_TongJiLvlRefreshResult},
        {"OnAcceptTongJiResult", NetMsgDef::S_AcceptTongJiResult, GE_SC_AcceptTongJiResult},
        {"OnFinishTongJi", NetMsgDef::S_FinishTongJi, GE_SC_FinishTongJi},
        {"OnGetTongJiReward", NetMsgDef::S_GetTongJiReward, GE_SC_GetTongJiReward},
        {"OnGiveupTongJiResult", NetMsgDef::S_GiveupTongJiResult, GE_SC_GiveupTongJiResult},
        {"OnRefreshTongJiList", NetMsgDef::S_RefreshTongJiList, GE_SC_RefreshTongJiList},
        {"OnGetTongJiBoxResult", NetMsgDef::S_GetTongJiBoxResult, GE_SC_GetTongJiBoxResult},
        {"OnTongJiRefreshState", NetMsgDef::S_TongJiRefreshState, GE_SC_TongJiRefreshState},
        {"OnTongJiSubTaskRefresh", NetMsgDef::S_TongJiSubTaskRefresh, GE_SC_TongJiSubTaskRefresh},
        {"OnGetMailResult", NetMsgDef::S_GetMailResult, GE_GetMailResult, "OnGetMailResult : count:{count} "},
        {"OnOpenMailResult", NetMsgDef::S_OpenMailResult, GE_OpenMailResult,
         "OnOpenMailResult : id:{id} item:{item} contnet:{contnet}"},
        {"OnGetMailItemResult", NetMsgDef::S_GetMailItemResult, GE_GetMailItemResult,
         "OnGetMailItemResult : count:{count} "},
        {"OnDelMail", NetMsgDef::S_DelMail, GE_DelMail, "OnDelMail : count:{count} "},
        {"OnNotifyMail", NetMsgDef::S_NotifyMail, GE_NotifyMail, "OnNotifyMail : count:{count} "},
        {"OnGuanZhiInfo", NetMsgDef::S_GuanZhiInfo, GE_SC_GuanZhiInfo},
        {"OnGuanZhiLevelUp", NetMsgDef::S_GuanZhiLevelUp, GE_SC_GuanZhiLevelUp},
        {"OnInterServiceContValue", NetMsgDef::S_InterServiceContValue, GE_SC_InterServiceContValue},
        {"OnHuoYueDu", NetMsgDef::S_HuoYueDu, GE_SC_HuoYueDu},
        {"OnHuoYueReward", NetMsgDef::S_HuoYueReward, GE_SC_HuoYueReward},
        {"OnHuoYueDuFinish", NetMsgDef::S_HuoYueDuFinish, GE_SC_HuoYueDuFinish},
        {"OnWaterDungeonEnterResult", NetMsgDef::S_WaterDungeonEnterResult, GE_WaterDungeonEnterResult,
         "WaterDungeonEnterResult : result:{result}  rightTime:{rightTime}"},
        {"OnWaterDungeonExitResult", NetMsgDef::S_WaterDungeonExitResult, GE_WaterDungeonExitResult,
         "WaterDungeonExitResult : result:{result} "},
        {"OnWaterDungeonInfo", NetMsgDef::S_WaterDungeonInfo, GE_WaterDungeonInfo,
         "OnWaterDungeonInfo : wave:{wave} exp:{exp} time:{time} monster:{monster} moreExp:{moreExp} "
         "moreReward:{moreReward}"},
        {"OnWaterDungeonProgress", NetMsgDef::S_WaterDungeonProgress, GE_WaterDungeonProgress,
         "OnWaterDungeonProgress : wave:{wave} monster:{monster} exp: {exp}"},
        {"OnWaterDungeonResult", NetMsgDef::S_WaterDungeonResult, GE_WaterDungeonResult,
         "OnWaterDungeonResult : wave:{wave} result:{result} exp: {exp}"},
        {"OnNeiGongInfo", NetMsgDef::S_NeiGongInfo, GE_NeiGongInfo, "OnNeiGongInfo : count:{count} "},
        {"OnOpenNode", NetMsgDef::S_OpenNode, GE_OpenNode,
         "OnOpenNode : result:{result} id:{id} nodeID :{NodeId} Level:{Level}"},
        {"onResSimpleSecrectDuplInfo", NetMsgDef::S_ResSimpleSecrectDuplInfo, GE_ResSimpleSecrectDuplInfo,
         "onResSimpleSecrectDuplInfo : tili:{tili} counts:{counts} vlaTag :{vlaTag} vlaTagTeam:{vlaTagTeam} "
         "simpleMaxLayerCount:{simpleMaxLayerCount}"},
        {"onResEnterSimpleSecrectDupl", NetMsgDef::S_ResEnterSimpleSecrectDupl, GE_ResEnterSimpleSecrectDupl,
         "onResEnterSimpleSecrectDupl : result:{result} id:{id} type:{type} count:{count}"},
        {"onSimpleSecrectDuplTrace", NetMsgDef::S_SimpleSecrectDuplTrace, GE_SimpleSecrectDuplTrace,
         "onSimpleSecrectDuplTrace : num:{num} value:{value}id:{id}"},
        {"onSimpleSecrectDuplCom", NetMsgDef::S_SimpleSecrectDuplCom, GE_SimpleSecrectDuplCom,
         "onSimpleSecrectDuplCom : result:{result}"},
        {"onResExitSimpleSecrectDupl", NetMsgDef::S_ResExitSimpleSecrectDupl, GE_ResExitSimpleSecrectDupl,
         "onResExitSimpleSecrectDupl"},
        {"onUpdateSecrectDuplTili", NetMsgDef::S_UpdateSecrectDuplTili, GE_UpdateSecrectDuplTili,
         "onUpdateSecrectDuplTili : type:{type} param:{param} vlatag:{vlaTag}"},
        {"onResJiHuoSecrectDupl", NetMsgDef::S_ResJiHuoSecrectDupl, GE_ResJiHuoSecrectDupl,
         "onResJiHuoSecrectDupl : count:{count}"},
        {"onSecretDungeonSweep", NetMsgDef::S_SecretDungeonSweep, GE_SecretDungeonSweep,
         "onSecretDungeonSweep : result:{result} id :{id} num:{num} second:{second}"},
        {"onSecretDungeonSweepReward", NetMsgDef::S_SecretDungeonSweepReward, GE_SecretDungeonSweepReward,
         "onSecretDungeonSweepReward : result:{result} id :{id} num:{num}"},
        {"onSecretDungeonSweepInfo", NetMsgDef::S_SecretDungeonSweepInfo, GE_SecretDungeonSweepInfo,
         "onSecretDungeonSweepInfo : second:{second} id :{id} num:{num}"},
        {"OnWorldBoss", NetMsgDef::S_WorldBoss, GE_WC_WorldBoss},
        {"OnActivityState", NetMsgDef::S_ActivityState, GE_WC_ActivityState},
        {"OnActivityEnter", NetMsgDef::S_ActivityEnter, GE_SC_ActivityEnter},
        {"OnActivityQuit", NetMsgDef::S_ActivityQuit, GE_SC_ActivityQuit},
        {"OnActivity", NetMsgDef::S_Activity, GE_SC_Activity},
        {"OnActivityFinish", NetMsgDef::S_ActivityFinish, GE_SC_ActivityFinish},
        {"OnWorldBossDamage", NetMsgDef::S_WorldBossDamage, GE_SC_WorldBossDamage},
        {"OnFieldBoss", NetMsgDef::S_FieldBoss, GE_SC_FieldBoss},
        {"OnWorldBossHurt", NetMsgDef::S_WorldBossHurt, GE_SC_WorldBossHurt},
        {"OnWaBaoList", NetMsgDef::S_WaBaoList, GE_SC_WaBaoList},
        {"OnGetWaBaoReward", NetMsgDef::S_GetWaBaoReward, GE_SC_GetWaBaoReward},
        {"OnZhenBaoGe", NetMsgDef::S_ZhenBaoGe, GE_SC_ZhenBaoGe},
        {"OnTimeDungeonRoomInfo", NetMsgDef::S_TimeDungeonRoomInfo, GE_SC_TimeDungeonRoomInfo},
        {"OnEnterDulpPrepare", NetMsgDef::S_EnterDulpPrepare, GE_SC_EnterDulpPrepare},
        {"OnTeamTargetData", NetMsgDef::S_TeamTargetData, GE_NONE, "", Before<OnTeamTargetData>},
        {"OnTriggerTrap", NetMsgDef::S_TRAPTRIGGER, GS_SC_TRIGGERTRAP},
        {"onEnterTreasureDupl", NetMsgDef::S_EnterTreasureDupl, GE_EnterTreasureDupl,
         "onEnterTreasureDupl id : {id} result:{result}"},
        {"onQuitTreasureDupl", NetMsgDef::S_QuitTreasureDupl, GE_QuitTreasureDupl,
         "onQuitTreasureDupl result:{result}"},
        {"onFindTreasureInfo", NetMsgDef::S_FindTreasureInfo, GE_FindTreasureInfo,
         "onFindTreasureInfo : mapid:{mapid}  mapid2: {mapid2} wabaoid:{wabaoId} getlvl:{getlvl} lastnum:{lastNum} "
         "lookpoint :{lookPoint}"},
        {"onFindTreasureResult", NetMsgDef::S_FindTreasureResult, GE_FindTreasureResult,
         "onFindTreasureResult : mapid:{mapid}  mapid2: {mapid2} wabaoid:{wabaoId} getlvl:{getlvl} lastnum:{lastNum} "
         "result :{result}"},
        {"onFindTreasureCancel", NetMsgDef::S_FindTreasureCancel, GE_FindTreasureCancel,
         "onFindTreasureCancel : result:{result} "},
        {"onFindTreasureCollect", NetMsgDef::S_FindTreasureCollect, GE_FindTreasureCollect,
         "onFindTreasureCollect : result:{result} mapid:{mapid} restype:{resType} resid:{resId}"},
        {"onTreasureTodayAddedTimer", NetMsgDef::S_TreasureTodayAddedTimer, GE_TreasureTodayAddedTimer,
         "onTreasureTodayAddedTimer : addedTimer:{addedTimer} "},
        {"onTreasureRemainTime", NetMsgDef::S_TreasureRemainTime, GE_TreasureRemainTime,
         "onTreasureRemainTime : remainTime:{remainTime} "},
        {"onTreasureUpdateBoss", NetMsgDef::S_TreasureUpdateBoss, GE_TreasureUpdateBoss,
         "onTreasureUpdateBoss : count:{count} "},
        {"onQueryMonsterByPosition", NetMsgDef::S_QueryMonsterByPosition, GE_QueryMonsterByPosition},
        {"OnEquipGroup", NetMsgDef::S_EquipGroup, GE_SC_EquipGroup},
        {"OnEquipGroupTwo", NetMsgDef::S_EquipGroupTwo, GE_SC_EquipGroupTwo},
        {"OnEquipSmelt", NetMsgDef::S_EquipSmelt, GE_SC_EquipSmelt},
        {"OnEquipGroupLvlUp", NetMsgDef::S_EquipGroupLvlUp, GE_SC_EquipGroupLvlUp},
        {"OnEquipGroupPeel", NetMsgDef::S_EquipGroupPeel, GE_SC_EquipGroupPeel},
        {"OnEquipInherit", NetMsgDef::S_EquipInherit, GE_EquipInherit, "OnEquipInherit {result} "},
        {"OnEquipPeiYang", NetMsgDef::S_EquipPeiYang, GE_EquipPeiYang, "OnEquipPeiYang {result} "},
        {"OnEquipPeiYangSet", NetMsgDef::S_EquipPeiYangSet, GE_EquipPeiYangSet, "OnEquipPeiYangSet {result} "},
        {"OnDailyActivy", NetMsgDef::S_DailyActivy, GE_SC_DailyActivy},
        {"OnGetRechargeOrder", NetMsgDef::S_GETRECHARGEORDER, GE_KADRI_RECHARGE_MSG},
        {"OnRechargeRet", NetMsgDef::S_RechargeRet, GE_KADRI_PAY_MSG},
        {"OnGetRechargeOrder_VORKEL", NetMsgDef::S_GETRECHARGEORDER_VORKEL, GE_VORKEL_RECHARGE_MSG},
        {"OnGuildQuestSweep", NetMsgDef::S_GuildQuestSweep, GE_SC_GuildQuestSweep},
        {"OnChangeBegin", NetMsgDef::S_CHANGEBEGIN, GE_NONE, "", Before<OnChangeBegin>},
        {"OnChangeEnd", NetMsgDef::S_CHANGEEND, GE_NONE, "", Before<OnChangeEnd>},
        {"OnSceneObjHongyanLevel", NetMsgDef::S_SCENE_OBJ_HONGYAN_LEVEL, GE_OBJ_HONGYAN_LEVEL},
        {"OnAddExpInfo", NetMsgDef::S_AddExpInfo, GE_AddExpInfo},
        {"OnStatueInfo", NetMsgDef::S_StatueInfo, GE_NONE, "", Before<OnStatueInfo>},
    };
    // As in WorldRelays, the span refers to a static array and takes its length from it.
    return relays;
}

// Relays that have an event and perhaps a log text but no message ID. The ID can't tell these rows
// apart, since NoMessage is the same in each, so they have to be identified by name or event.
std::span<const Relay> RelaysWithoutMessage() {
    // Neither row has a function to call first, so HandleRelayMessage goes straight from the log
    // text to the event. For OnItemTips, a list of two records gives two log lines and still a
    // single event.
    static constexpr Relay relays[] = {
        {"OnAcceptQuestResult", NoMessage, GE_SC_AcceptQuestResult},
        {"OnItemTips", NoMessage, GE_ITEMTIPS, "[items]OnItemTips type:{type} id:{id} count:{count}"},
    };
    // Valid for as long as the program runs, like the spans of the other two tables.
    return relays;
}

// Carries out one relay for one message, in a fixed order: log, function, event. Take S_CASTBEGIN
// as an example: for another caster OnCastBegin returns true and the event follows, while for the
// main player it returns false and the work ends at the second step.
void HandleRelayMessage(const Relay& relay, engine::Ptr<MsgData> msg) {
    // Comes first, so that the log shows the message as it was handed in, even when the function
    // then holds back the event. An empty log text makes LogRecord return at once.
    LogRecord(relay.logTemplate, msg.Get());
    // The message is dereferenced here, so a relay with a function must be given one, although
    // LogRecord copes with null. A relay without a function skips the test and goes on to its
    // event.
    if (relay.beforeEvent && !relay.beforeEvent(*msg)) return;
    // GE_NONE marks relays whose function has done everything, so not even a parameter is fetched
    // for them. The message is moved into the parameter, which makes this its last use: code added
    // below must not read msg any more.
    if (relay.event != GE_NONE) CoreEntry::gEventMgr()->TriggerEvent(relay.event, EventParameter::Get(std::move(msg)));
}

}  // namespace QEND
