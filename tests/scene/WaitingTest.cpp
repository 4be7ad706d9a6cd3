// The same messages about a player who is shown and about one who waits for room: in the end both are alike.
#include <random>

#include "Seed.h"
#include "actor/ActorOutfit.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "motion/MoveDispatcher.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "scene/Inhabitants.h"

namespace QEND {
namespace {

// Draws random messages and applies each to two players, one shown and one waiting. DescribePlayer
// then turns each player into text, so that comparing them is comparing two strings.
class WaitingPlayers : public Inhabitants {
protected:
    // The random values are drawn when the message is made and captured by copy, so calling `send`
    // for two ids gives both players the same message. `text` names it in the report of a failure.
    struct ServerMessage {
        std::string text;
        std::function<void(int64_t id)> send;
    };

    // Both ends are included, so an index into an array needs its length minus 1 as `max`.
    int RandomInt(int min, int max) { return std::uniform_int_distribution(min, max)(random); }

    ServerMessage RandomAttribute() {
        constexpr int8_t attributes[] = {eaSpeed, eaLevel, eaVipLevel, eaPower, eaPKVal, eaBossShieldValue, eaHp};
        const int8_t attribute = attributes[RandomInt(0, 6)];
        // Starts at 3, so that a message about eaHp never sets it to 0. Death comes from
        // RandomMessage alone, which keeps `m_dead` true to the game.
        const int value = RandomInt(3, 9);
        return {engine::Format("figure {0} is {1}", attribute, value), [=](int64_t id) {
                    auto message = engine::New<MsgData_sRoleAttrInfoNotify>();
                    message->RoleID = id;
                    message->AttrCount = 1;
                    message->AttrList = {engine::New<MsgData_sClientAttr>()};
                    message->AttrList[0]->AttrType = attribute;
                    message->AttrList[0]->AttrValue = value;
                    RaiseEvent(GE_SC_ATTRINFO, *message);
                }};
    }
    ServerMessage RandomStateChange() {
        const int state = RandomInt(UNIT_BIT_MOVING, UNIT_BIT_CLOSE_LINK), set = RandomInt(0, 1);
        return {engine::Format("state {0} is {1}", state, set), [=](int64_t id) {
                    auto message = engine::New<MsgData_sStateChanged>();
                    message->RoleID = id;
                    message->State = state;
                    message->IsSet = set;
                    RaiseEvent(GE_STATE_CHANGED, *message);
                }};
    }
    ServerMessage RandomLook() {
        // Three values for each look, drawn with equal chance. A repeated value is simply
        // likelier: a wing message carries 0 in two cases out of three.
        constexpr std::pair<int, std::array<int, 3>> looks[] = {
            {MODEL_CHANGE_DRESS, {2001, 2002, 9}},   {MODEL_CHANGE_FACTION, {0, 1, 2}},
            {MODEL_CHANGE_PK_STATUS, {0, 1, 2}},     {MODEL_CHANGE_WING, {0, 1001, 0}},
            {MODEL_CHANGE_EQUIP_TITLE, {0, 1, 2}},   {MODEL_CHANGE_GUANZHI, {0, 1, 2}},
            {MODEL_CHANGE_MAGICKEY_STAR, {0, 1, 2}}, {MODEL_CHANGE_FASHION, {0, 1, 0}},
            {MODEL_CHANGE_EQUIPSTAR, {0, 3, 0}},
        };
        const auto& [look, values] = looks[RandomInt(0, std::ssize(looks) - 1)];
        const int value = values[RandomInt(0, 2)];
        return {engine::Format("look {0} is {1}", look, value), [=](int64_t id) { Change(id, look, value); }};
    }
    ServerMessage RandomBuff() {
        // Numbers go up through the whole test and are not used twice. The instance id adds the
        // player's own id: buff 7 is 100007 for player 100 and 105007 for player 105.
        // DescribePlayer takes that part off again, so that the two lists can be compared.
        const int buff = ++m_buffs, life = RandomInt(0, 1) * 1000;
        m_activeBuffs.push_back(buff);
        return {engine::Format("buff {0} for {1}", buff, life),
                [=](int64_t id) { AddBuff(id, id * 1000 + buff, life); }};
    }
    ServerMessage RandomBuffEnd() {
        // Buffs stay in the list after they end, so this may name one that is already gone. With
        // an empty list it names 0, which no buff has, as the numbers start at 1. Such messages
        // must leave both players alike too.
        const int buff = m_activeBuffs.empty() ? 0 : m_activeBuffs[RandomInt(0, std::ssize(m_activeBuffs) - 1)];
        return {engine::Format("buff {0} ends", buff), [=](int64_t id) {
                    auto message = engine::New<MsgData_sDelBuffer>();
                    message->TargetID = id;
                    message->BufferInstanceID = id * 1000 + buff;
                    RaiseEvent(GE_SC_DELBUFF, *message);
                }};
    }
    ServerMessage RandomMove() {
        // `step` makes each place another one than the last.
        const int how = RandomInt(0, 3), x = RandomInt(0, 4), z = RandomInt(0, 4), step = ++m_steps;
        constexpr const char* names[] = {"walks to", "stops at", "is put to", "looks to"};
        return {engine::Format("{0} {1} {2}", names[how], x, z), [=](int64_t id) {
                    if (how == 0) {
                        auto message = engine::New<MsgData_sOtherMoveTo>();
                        message->RoleID = id;
                        // Walking and stopping carry thousandths, so 3 is sent as 3000, plus
                        // `step` for a walk. The message that puts a player somewhere carries
                        // whole units.
                        message->DestX = x * 1000 + step;
                        message->DestY = z * 1000;
                        RaiseEvent(GE_OTHER_MOVE_TO, *message);
                    } else if (how == 1) {
                        auto message = engine::New<MsgData_sOtherMoveStop>();
                        message->RoleID = id;
                        message->StopX = x * 1000;
                        message->StopY = z * 1000;
                        message->Dir = 700;
                        RaiseEvent(GE_OTHER_MOVE_STOP, *message);
                    } else if (how == 2) {
                        auto message = engine::New<MsgData_sChangePos>();
                        message->RoleID = id;
                        message->PosX = x;
                        message->PosY = z;
                        RaiseEvent(GE_CHANGE_POS, *message);
                    } else {
                        auto message = engine::New<MsgData_sOtherChangeDir>();
                        message->GUID = id;
                        message->Dir = x;
                        RaiseEvent(GE_OTHER_CHANGE_DIR, *message);
                    }
                }};
    }
    // Returns the next random message. A dead player neither walks nor is hurt.
    ServerMessage RandomMessage() {
        if (RandomInt(0, 9) == 0) {
            // The exchange flips `m_dead` and returns the old value: a dead player is revived, a
            // living one dies. As the change happens on drawing, messages must be sent in the
            // order in which they were drawn.
            if (std::exchange(m_dead, !m_dead)) return {"is revived", [](int64_t id) { Revive(id, 2); }};
            m_activeBuffs.clear();
            return {"dies", [](int64_t id) { Kill(id); }};
        }
        using Kind = ServerMessage (WaitingPlayers::*)();
        // The order matters: a dead player draws from the first four, so RandomAttribute and
        // RandomMove must stay last. A new kind also needs the limits below adjusted.
        constexpr Kind kinds[] = {&WaitingPlayers::RandomLook,      &WaitingPlayers::RandomStateChange,
                                  &WaitingPlayers::RandomBuff,      &WaitingPlayers::RandomBuffEnd,
                                  &WaitingPlayers::RandomAttribute, &WaitingPlayers::RandomMove};
        return (this->*kinds[RandomInt(0, m_dead ? 3 : 5)])();
    }

    // Lists what the messages can change, except the direction, which the test compares with a
    // tolerance. Positions are rounded to a tenth, so tiny differences in walking do not count.
    static std::string DescribePlayer(int64_t id) {
        auto player = Find<OtherPlayer>(id);
        if (!player) return "not there";
        const BaseAttr& attr = *player->mBaseAttr;
        std::string text = engine::Format("at {0:F1} {1:F1}, body {2}, dead {3}, speed {4}, shown {5}, buffs",
                                          player->GetPosition().x, player->GetPosition().z, player->resid,
                                          player->IsDeath(), player->GetSpeed(), player->IsSeen());
        for (int64_t buff : BuffsOf(id)) text += ' ' + std::to_string(buff - id * 1000);
        text += ", figures";
        for (double attribute : player->mBaseAttr->Attrs()) text += engine::Format(" {0}", attribute);
        text += ", states";
        for (int state = UNIT_BIT_MOVING; state <= UNIT_BIT_CLOSE_LINK; ++state) {
            if (attr.GetUnitBit(state)) text += engine::Format(" {0}", state);
        }
        text += ", looks";
        // Faction appears twice, once from the attributes and once from the player himself, so a
        // message that reached just one of the two places shows up.
        for (int32_t look :
             {attr.Dress, attr.Wing, attr.FashionState, attr.EquipStarMin, attr.HeroTitle, attr.Lord, attr.Faction,
              player->Faction, player->PKStatus(), player->Outfit().Wing.wantedID, player->Outfit().Stars})
            text += engine::Format(" {0}", look);
        return text;
    }

    std::mt19937 random{Seed()};
    int m_buffs = 0, m_steps = 0;
    std::vector<int> m_activeBuffs;
    bool m_dead = false;
};

TEST_F(WaitingPlayers, MatchShownPlayersOnAppearance) {
    MoveDispatcher::Instance().Init();
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    int64_t shownId = 100;
    for (int round = 0; round < 300 && !HasFailure(); ++round, shownId += 10) {
        const int64_t waitingId = shownId + 5;
        // Five players take up the room, 100 to 104 in the first round, and 105 has to wait.
        // Settling before the sixth is announced makes sure that he is the one left out, which the
        // assertion below confirms.
        for (int64_t id = shownId; id < waitingId; ++id) Announce(Player(id));
        Settle();
        Announce(Player(waitingId));
        Settle();
        ASSERT_FALSE(Find(waitingId));
        // The new players are alive and have no buffs, so what was noted about the last pair must
        // go.
        m_dead = false;
        m_activeBuffs.clear();
        std::string sentMessages;
        for (int messages = RandomInt(1, 12); messages > 0; --messages) {
            const ServerMessage message = RandomMessage();
            sentMessages += message.text + "; ";
            for (int64_t id : {shownId, waitingId}) message.send(id);
            // 40 frames of 0.05 are 2 seconds for each message to take effect before the next is
            // drawn.
            Frames(40, 0.05);  // he who stands gets there
        }
        // One of the four bystanders leaves and makes room. The waiting player now appears and
        // must show everything that he was sent in the meantime.
        Leave(shownId + 1, EnEntType_Player);
        Frames(40);
        EXPECT_EQ(DescribePlayer(shownId), DescribePlayer(waitingId)) << sentMessages;
        const float turnDifference =
            Find(shownId)->GetTransform().Angles().y - Find(waitingId)->GetTransform().Angles().y;
        // Angles wrap around: 359.8 and 0.3 differ by 359.5, which the remainder turns into -0.5,
        // within the tolerance of 1.
        EXPECT_NEAR(std::remainder(turnDifference, 360), 0, 1) << sentMessages;
        // Empties the scene, so that the next five players find room. They get new ids, as
        // `shownId` goes up by 10 and a round uses six.
        RaiseEvent(GE_OBJ_CLEAR);
        Frames(1);
    }
}

}  // namespace
}  // namespace QEND
