// Message handlers that do more than raise an event.
#include "actor/ActorMgr.h"
#include "config/ConfigManager.h"
#include "core/EventNames.h"
#include "core/LogMgr.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/MoveDispatcher.h"
#include "motion/MulScenesPathFinder.h"
#include "net/msg/Boss.h"
#include "net/msg/Equip.h"
#include "net/msg/Growth.h"
#include "net/msg/Item.h"
#include "net/msg/MagicKey.h"
#include "net/msg/SceneObject.h"
#include "net/msg/Skill.h"
#include "net/msg/Team.h"
#include "session/OnlineSession.h"
#include "session/RecordLog.h"
#include "session/Relay.h"

namespace QEND {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr int64_t me = 5, other = 6;

// Records every event in the order in which it is raised. The player has the id `me` but isn't the
// main player until a test sets it, so that handlers can be tried in both states.
class MessageHandlers : public OnlineSession {
protected:
    MessageHandlers() {
        player = runtime.Create("player")->AddComponent<PlayerObj>();
        player->ServerID = me;
        // Handlers find out in two ways whether a message is about the own player: by the actor's
        // ServerID and by this RoleID. Both must agree.
        PlayerData::Instance().RoleID = me;
        // Starts at 1 and ends before NUM_EVENTS, so an unexpected event also shows up in the
        // lists that the tests compare.
        for (int32_t event = 1; event < NUM_EVENTS; ++event)
            CoreEntry::gEventMgr()->AddListener(static_cast<GameEvent>(event),
                                                [this](GameEvent ge, EventParameter*) { events.push_back(ge); });
    }
    // Hands out the events since the last call and empties the list, so each check sees only what
    // its own messages have raised.
    std::vector<int32_t> TakeEvents() { return std::exchange(events, {}); }

    engine::Ref<PlayerObj> player;
    std::vector<int32_t> events;
};

// Works for every record with a CasterID; the other fields keep their defaults.
template <class T>
engine::Ptr<T> Cast(int64_t caster) {
    auto msg = engine::New<T>();
    msg->CasterID = caster;
    return msg;
}

TEST_F(MessageHandlers, MainPlayerCastsRaiseNoEvents) {
    auto sendCastMessages = [](int64_t caster) {
        CallSession("OnCastBegin", Cast<MsgData_sCastBegan>(caster));
        CallSession("OnCastEnd", Cast<MsgData_sCastEnd>(caster));
        CallSession("OnCastPrepBegan", Cast<MsgData_sCastPrepBegan>(caster));
        CallSession("OnCastPrepEnded", Cast<MsgData_sCastPrepEnd>(caster));
        CallSession("OnCastChangeBegan", Cast<MsgData_sCastChanBegan>(caster));
        CallSession("OnCastChangeEnd", Cast<MsgData_sCastChanEnd>(caster));
    };
    // ElementsAre demands exactly these six events in this order, one for each message of the
    // lambda above.
    const auto castEvents = ElementsAre(GE_SC_OTHER_CASTSKILL_BEGIN, GE_SC_OTHER_CASTSKILL_END, GE_SKILL_CASTPREPBEGAN,
                                        GE_SKILL_CASTPREPENDED, GE_SKILL_CASTCHANGEBEGAN, GE_SKILL_CASTCHANGEEND);
    // Without a main player even the id `me` counts as somebody else's.
    sendCastMessages(me);
    EXPECT_THAT(TakeEvents(), castEvents) << "there is no main player yet";
    CoreEntry::gActorMgr()->MainPlayer = player;
    sendCastMessages(other);
    EXPECT_THAT(TakeEvents(), castEvents);
    // Same messages and same id as in the first round; only the main player has been set since.
    sendCastMessages(me);
    EXPECT_THAT(TakeEvents(), IsEmpty());

    // Cooldowns are only passed on for the main player.
    log.Take();
    CallSession("OnSkillMagicCooldown", Cast<MsgData_sCooldown>(me));
    EXPECT_THAT(TakeEvents(), ElementsAre(GE_SKILL_MAGICCOLLDOWN));
    EXPECT_THAT(Problems(), IsEmpty());
    // A cooldown of another caster is the opposite case: no event, but a logged problem that names
    // the caster.
    CallSession("OnSkillMagicCooldown", Cast<MsgData_sCooldown>(other));
    EXPECT_THAT(TakeEvents(), IsEmpty());
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("CasterID:6")));
}

// Only a skill with showtype 96, a numeric action and an effect that can be loaded shows
// something. Each row of the tables but the first breaks one of these conditions.
TEST_F(MessageHandlers, EquipmentSkillShowsEffectAtPlayer) {
    CoreEntry::gActorMgr()->MainPlayer = player;
    player->GetTransform().SetPosition({1, 2, 3});
    Run(R"(
        t_skill = {[1] = {showtype = 96, skill_action = "10"}, [2] = {showtype = 95, skill_action = "10"},
                   [3] = {showtype = 96, skill_action = "none"}, [4] = {showtype = 96, skill_action = "11"},
                   [5] = {showtype = 96, skill_action = "12"}}
        t_skill_action = {[10] = {skilleffect = "Effect/glow", skillEfxLength = 2}, [11] = {skilleffect = ""},
                          [12] = {skilleffect = "Effect/none"}}
    )");
    // Asks for the skill table once before the casts, so that warnings raised by loading are
    // dropped with the next line and don't disturb the checks of Problems.
    ConfigManager::Instance().Skill();
    log.Take();  // drops the warnings about missing tables
    auto cast = Cast<MsgData_sCastBegan>(me);
    // Skill 2 has another showtype, 3 an action that is no number, 4 an action with an empty
    // effect, and 99 has no row. All four are skipped without a word.
    for (int32_t skill : {2, 3, 4, 99}) {
        cast->SkillID = skill;
        CallSession("OnCastBegin", cast);
    }
    EXPECT_FALSE(runtime.FindComponent<EfxAttachActionPool>());
    EXPECT_THAT(Problems(), IsEmpty());
    // Skill 5 names an effect that the fixture hasn't packed. Unlike the cases above, this one is
    // logged.
    cast->SkillID = 5;
    CallSession("OnCastBegin", cast);
    EXPECT_THAT(Problems(), Contains(HasSubstr("5  装备技能  特效为空 Effect/none")));

    cast->SkillID = 1;
    CallSession("OnCastBegin", cast);
    engine::Ref<EfxAttachActionPool> effect = runtime.FindComponent<EfxAttachActionPool>();
    ASSERT_TRUE(effect);
    // Moves the player away after the cast, to tell an effect placed once from one that follows
    // him.
    player->GetTransform().SetPosition({9, 9, 9});
    runtime.Step(1);
    EXPECT_EQ(effect->GetTransform().Position(), (engine::Vec3{1, 2, 3})) << "it stays where it began";
    runtime.Step(1);
    // The effect's skillEfxLength is 2, and 1 + 1 + 0.1 = 2.1 seconds have now passed. The
    // reference stays usable because the object is only switched off, not destroyed.
    runtime.Step(0.1);
    EXPECT_FALSE(effect->Owner().ActiveInHierarchy()) << "back in the pool";
    // The casts themselves have raised nothing, since the caster is the main player.
    EXPECT_THAT(TakeEvents(), ElementsAre(GE_PLAYER_MOVE_POSITION));
}

TEST_F(MessageHandlers, DataIsUpdatedBeforeItsEvent) {
    auto state = engine::New<MsgData_sStateChanged>();
    state->RoleID = me;
    state->State = UNIT_BIT_IN_PK;
    state->IsSet = 1;
    bool seen = false;
    const auto& attributes = *PlayerData::Instance().BaseAttr;
    // Looks at the data while the event is being raised. `seen` becomes true only if the handler
    // has updated PlayerData before.
    CoreEntry::gEventMgr()->AddListener(
        GE_STATE_CHANGED, [&](GameEvent, EventParameter*) { seen = attributes.GetUnitBit(UNIT_BIT_IN_PK); });
    CallSession("OnStateChanged", state);
    EXPECT_TRUE(seen);
    // The event is raised for other roles too, but their state must not touch the own attributes:
    // the bit stays set although IsSet is 0.
    state->RoleID = other;
    state->IsSet = 0;
    CallSession("OnStateChanged", state);
    EXPECT_TRUE(attributes.GetUnitBit(UNIT_BIT_IN_PK));
    state->RoleID = me;
    // An invalid state still raises its event, which makes three events for three messages.
    state->State = -1;  // no valid state
    CallSession("OnStateChanged", state);
    EXPECT_THAT(TakeEvents(), ElementsAre(GE_STATE_CHANGED, GE_STATE_CHANGED, GE_STATE_CHANGED));

    auto figures = engine::New<MsgData_sRoleAttrInfoNotify>();
    figures->AttrList = {engine::New<MsgData_sClientAttr>()};
    figures->AttrList[0]->AttrType = eaLevel;
    figures->AttrList[0]->AttrValue = 30;
    // For another role the list must be ignored, so the own level stays 0 and only GE_SC_ATTRINFO
    // comes.
    figures->RoleID = other;
    CallSession("OnAttrInfo", figures);
    EXPECT_EQ(attributes.Level(), 0);
    figures->RoleID = me;
    CallSession("OnAttrInfo", figures);
    EXPECT_EQ(attributes.Level(), 30);
    // The first event belongs to the other role. The own one brings the two player events first
    // and the message's event last, when the data is already in place.
    EXPECT_THAT(TakeEvents(), ElementsAre(GE_SC_ATTRINFO, GE_PLAYER_INFO, GE_PLAYER_EXP, GE_SC_ATTRINFO));

    auto target = engine::New<MsgData_sTeamTargetData>();
    target->powerLimit = 7;
    target->gloryLevelLimit = 8;
    TeamData& team = TeamData::Instance();
    // Starts from another value than the 1000 expected below, so that the handler's change can be
    // seen.
    team.SetTargetID(3);
    CallSession("OnTeamTargetData", target);
    EXPECT_EQ(team.TargetID(), 1000);
    // Checks both limits at once: 7 * 10 + 8 = 78, while exchanged values would give 87.
    EXPECT_EQ(team.PowerLimit * 10 + team.GloryLevelLimit, 78);
    EXPECT_THAT(TakeEvents(), ElementsAre(GE_TEAM_CHANGE_TARGET));
}

TEST_F(MessageHandlers, TeleportAnswerEndsPlayerTravel) {
    CoreEntry::gActorMgr()->MainPlayer = player;
    // Sets the three marks of a journey under way: automatic walking, the pending teleport and the
    // path over several maps.
    player->SetAutoPathFind(true);
    MoveDispatcher::Instance().SetTeleporting(true);
    MulScenesPathFinder::Instance().IsUnderWay = true;
    int32_t type = 0, result = 0;
    // Starts as true, so the check fails as well if the event never comes.
    bool hasRecord = true;
    CoreEntry::gEventMgr()->AddListener(GE_TELEPORT, [&](GameEvent, EventParameter* parameter) {
        type = parameter->intParameter;
        result = parameter->intParameter1;
        // Also becomes true if the path has already been ended when the event is raised. The
        // expected false thus proves two things: the event carries plain numbers without a record,
        // and its listeners still find the path under way.
        hasRecord = parameter->msgParameter.Stored() || !MulScenesPathFinder::Instance().IsUnderWay;
    });
    auto answer = engine::New<MsgData_sTeleportResult>();
    answer->Type = 3;
    answer->Result = -4;
    CallSession("OnTeleportResult", answer);
    EXPECT_EQ(type, 3);
    EXPECT_EQ(result, -4);
    EXPECT_FALSE(hasRecord);
    // Once the handler has returned, all three marks are gone, although the result was negative.
    EXPECT_FALSE(player->AutoPathFind() || MoveDispatcher::Instance().IsTeleporting() ||
                 MulScenesPathFinder::Instance().IsUnderWay);
}

TEST_F(MessageHandlers, SomeMessagesRaiseOtherEventsOrNone) {
    // Finds the record's type through the message id, so the test needn't name it.
    CallSession("OnStatueInfo", NewMsg(FindMsgInfo(NetMsgDef::S_StatueInfo)->type()));
    EXPECT_THAT(TakeEvents(), IsEmpty());
    CallSession("OnChangeBegin", engine::New<MsgData_sChangeBegin>());
    EXPECT_THAT(TakeEvents(), ElementsAre(GE_EU_MOSHENCHANGE_CD));

    // A listener of GE_SC_USE_ATTR_DAN raises another event with the same parameter.
    int raised = 0;
    CoreEntry::gEventMgr()->AddListener(GE_SC_USE_ATTR_DAN, [&](GameEvent, EventParameter* parameter) {
        // The record is reachable by two fields of the parameter, and both must lead to the same
        // object.
        EXPECT_EQ(parameter->objParameter.RecordPtr(), parameter->msgParameter);
        // The inner event must not clear or recycle the parameter, because the outer one is still
        // using it.
        CoreEntry::gEventMgr()->TriggerEvent(GE_CC_USE_ATTR_DAN, engine::Ptr<EventParameter>(parameter));
        EXPECT_TRUE(parameter->msgParameter) << "still whole";
        ++raised;
    });
    CallSession("OnUSE_ATTR_DAN", engine::New<MsgData_sUseAttrDan>());
    // Proves that the listener, and with it the checks inside, has really run.
    EXPECT_EQ(raised, 1);

    // Scripts may pass anything: wrong arguments raise an error.
    EXPECT_THROW(CallSession("OnCastEnd", engine::New<MsgData_sUseAttrDan>()), engine::TypeMismatch);
    EXPECT_THROW(CallSession("OnCastEnd", engine::Value()), engine::TypeMismatch);
    EXPECT_THROW(CallSession("OnCastEnd", Cast<MsgData_sCastEnd>(other), 1), engine::TypeMismatch);
    EXPECT_THROW(Run("game:OnCastEnd(Q.MsgData_sCastEnd(), {})"), engine::ScriptError);
}

TEST_F(MessageHandlers, LogLinesContainAllMessageFields) {
    // Drops older lines first, so the result holds just what this one handler logs.
    auto lines = [&](const char* handler, auto msg) {
        log.Take();
        CallSession(handler, msg);
        return log.Take();
    };
    auto sweep = engine::New<MsgData_sSecretDungeonSweepInfo>();
    sweep->id = 4, sweep->num = 2, sweep->second = 30;
    EXPECT_THAT(lines("onSecretDungeonSweepInfo", sweep),
                ElementsAre("L onSecretDungeonSweepInfo : second:30 id :4 num:2"));

    auto keys = engine::New<MsgData_sUpdateMagicKeyInfo>();
    // This handler logs by item, so an empty list gives no line and the two items below give two.
    EXPECT_THAT(lines("OnUpdateMagicKeyInfo", keys), IsEmpty());
    for (int i = 0; i < 2; ++i) {
        keys->items.push_back(engine::New<MsgData_sMagickeyinfo>());
        keys->items[i]->guid = 70 + i;
        keys->items[i]->totalExp = 1.5;
    }
    EXPECT_THAT(lines("OnUpdateMagicKeyInfo", keys), ElementsAre(HasSubstr("guid:70 "), HasSubstr("totalExp:1.5 ")));

    EXPECT_EQ(lines("OnEquipAdd", engine::New<MsgData_sEquipAdd>()).size(), 14u);
    auto supers = engine::New<MsgData_sEquipSuper>();
    supers->items = {engine::New<MsgData_sEquipSuperListVO>(), engine::New<MsgData_sEquipSuperListVO>()};
    for (auto& item : supers->items) {
        // `part` is a reference, so the new record lands in the item itself and not in a copy.
        for (auto& part : item->items) part = engine::New<MsgData_sSuperVO>();
    }
    auto superLines = lines("OnEquipSuper", supers);
    ASSERT_EQ(superLines.size(), 16u);
    EXPECT_THAT(superLines[15], HasSubstr("SuperVO  i:1 "));

    // Each relay that logs a message finds all fields that its line names. Lists have one item here.
    for (auto relays : {WorldRelays(), FeatureRelays()}) {
        for (const Relay& relay : relays) {
            if (relay.logTemplate.empty()) continue;
            auto record = NewMsg(FindMsgInfo(relay.cmd)->type());
            for (const auto& member : record->GetType().Members()) {
                const engine::ValueType& type = *member->type;
                // Leaves out fields that aren't lists and lists whose elements have no maker
                // function.
                if (type.kind != engine::ValueType::Kind::List || !type.element().make) continue;
                void* list = member->Address(static_cast<engine::Record*>(record.Get()));
                // A list that already has elements, such as one of fixed size, is filled
                // completely. An empty one gets a single element: max(1, 0) = 1.
                const auto count = static_cast<int64_t>(std::max<size_t>(1, type.size(list)));
                for (int64_t i = 0; i < count; ++i) type.put(list, i, type.element().make());
            }
            log.Take();
            // Logs the record directly, without the handler, so no event or other work of the
            // relay takes part.
            LogRecord(relay.logTemplate, record.Get());
            // Each template must give at least one line, and none may contain a question mark. The
            // method's name tells which relay failed.
            EXPECT_THAT(log.Take(), AllOf(Not(IsEmpty()), Each(Not(HasSubstr("?"))))) << relay.scriptMethod;
        }
    }

    // Comes last because the setting stays off for the rest of the test. Both handlers have logged
    // lines with the same records above.
    LogMgr::SetDebugInfo(false);
    EXPECT_THAT(lines("OnEquipSuper", supers), IsEmpty());
    EXPECT_THAT(lines("onSecretDungeonSweepInfo", sweep), IsEmpty());
}

}  // namespace
}  // namespace QEND
