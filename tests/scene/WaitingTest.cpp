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

class WaitingPlayers : public Inhabitants {
protected:
    struct ServerMessage {
        std::string text;
        std::function<void(int64_t id)> send;
    };

    int Any(int least, int most) { return std::uniform_int_distribution(least, most)(random); }

    ServerMessage Figure() {
        constexpr int8_t figures[] = {eaSpeed, eaLevel, eaVipLevel, eaPower, eaPKVal, eaBossShieldValue, eaHp};
        const int8_t figure = figures[Any(0, 6)];
        const int value = Any(3, 9);
        return {engine::Format("figure {0} is {1}", figure, value), [=](int64_t id) {
                    auto told = engine::New<MsgData_sRoleAttrInfoNotify>();
                    told->RoleID = id;
                    told->AttrCount = 1;
                    told->AttrList = {engine::New<MsgData_sClientAttr>()};
                    told->AttrList[0]->AttrType = figure;
                    told->AttrList[0]->AttrValue = value;
                    RaiseEvent(GE_SC_ATTRINFO, *told);
                }};
    }
    ServerMessage State() {
        const int state = Any(UNIT_BIT_MOVING, UNIT_BIT_CLOSE_LINK), set = Any(0, 1);
        return {engine::Format("state {0} is {1}", state, set), [=](int64_t id) {
                    auto told = engine::New<MsgData_sStateChanged>();
                    told->RoleID = id;
                    told->State = state;
                    told->IsSet = set;
                    RaiseEvent(GE_STATE_CHANGED, *told);
                }};
    }
    ServerMessage Look() {
        constexpr std::pair<int, std::array<int, 3>> looks[] = {
            {MODEL_CHANGE_DRESS, {2001, 2002, 9}},   {MODEL_CHANGE_FACTION, {0, 1, 2}},
            {MODEL_CHANGE_PK_STATUS, {0, 1, 2}},     {MODEL_CHANGE_WING, {0, 1001, 0}},
            {MODEL_CHANGE_EQUIP_TITLE, {0, 1, 2}},   {MODEL_CHANGE_GUANZHI, {0, 1, 2}},
            {MODEL_CHANGE_MAGICKEY_STAR, {0, 1, 2}}, {MODEL_CHANGE_FASHION, {0, 1, 0}},
            {MODEL_CHANGE_EQUIPSTAR, {0, 3, 0}},
        };
        const auto& [look, values] = looks[Any(0, std::ssize(looks) - 1)];
        const int value = values[Any(0, 2)];
        return {engine::Format("look {0} is {1}", look, value), [=](int64_t id) { Change(id, look, value); }};
    }
    ServerMessage Buff() {
        const int buff = ++m_buffs, life = Any(0, 1) * 1000;
        m_activeBuffs.push_back(buff);
        return {engine::Format("buff {0} for {1}", buff, life),
                [=](int64_t id) { AddBuff(id, id * 1000 + buff, life); }};
    }
    ServerMessage EndBuff() {
        const int buff = m_activeBuffs.empty() ? 0 : m_activeBuffs[Any(0, std::ssize(m_activeBuffs) - 1)];
        return {engine::Format("buff {0} ends", buff), [=](int64_t id) {
                    auto told = engine::New<MsgData_sDelBuffer>();
                    told->TargetID = id;
                    told->BufferInstanceID = id * 1000 + buff;
                    RaiseEvent(GE_SC_DELBUFF, *told);
                }};
    }
    ServerMessage Move() {
        const int how = Any(0, 3), x = Any(0, 4), z = Any(0, 4), step = ++m_steps;  // never to where he is
        constexpr const char* names[] = {"walks to", "stops at", "is put to", "looks to"};
        return {engine::Format("{0} {1} {2}", names[how], x, z), [=](int64_t id) {
                    if (how == 0) {
                        auto told = engine::New<MsgData_sOtherMoveTo>();
                        told->RoleID = id;
                        told->DestX = x * 1000 + step;
                        told->DestY = z * 1000;
                        RaiseEvent(GE_OTHER_MOVE_TO, *told);
                    } else if (how == 1) {
                        auto told = engine::New<MsgData_sOtherMoveStop>();
                        told->RoleID = id;
                        told->StopX = x * 1000;
                        told->StopY = z * 1000;
                        told->Dir = 700;
                        RaiseEvent(GE_OTHER_MOVE_STOP, *told);
                    } else if (how == 2) {
                        auto told = engine::New<MsgData_sChangePos>();
                        told->RoleID = id;
                        told->PosX = x;
                        told->PosY = z;
                        RaiseEvent(GE_CHANGE_POS, *told);
                    } else {
                        auto told = engine::New<MsgData_sOtherChangeDir>();
                        told->GUID = id;
                        told->Dir = x;
                        RaiseEvent(GE_OTHER_CHANGE_DIR, *told);
                    }
                }};
    }
    // Returns the next random message. A dead player neither walks nor is hurt.
    ServerMessage Next() {
        if (Any(0, 9) == 0) {
            if (std::exchange(m_dead, !m_dead)) return {"is revived", [](int64_t id) { Revive(id, 2); }};
            m_activeBuffs.clear();
            return {"dies", [](int64_t id) { Kill(id); }};
        }
        using Kind = ServerMessage (WaitingPlayers::*)();
        constexpr Kind kinds[] = {&WaitingPlayers::Look,    &WaitingPlayers::State,  &WaitingPlayers::Buff,
                                  &WaitingPlayers::EndBuff, &WaitingPlayers::Figure, &WaitingPlayers::Move};
        return (this->*kinds[Any(0, m_dead ? 3 : 5)])();
    }

    static std::string Read(int64_t id) {
        auto player = Find<OtherPlayer>(id);
        if (!player) return "not there";
        const BaseAttr& attr = *player->mBaseAttr;
        std::string text = engine::Format("at {0:F1} {1:F1}, body {2}, dead {3}, speed {4}, shown {5}, buffs",
                                          player->GetPosition().x, player->GetPosition().z, player->resid,
                                          player->IsDeath(), player->GetSpeed(), player->IsSeen());
        for (int64_t buff : BuffsOf(id)) text += ' ' + std::to_string(buff - id * 1000);
        text += ", figures";
        for (double figure : player->mBaseAttr->Attrs()) text += engine::Format(" {0}", figure);
        text += ", states";
        for (int state = UNIT_BIT_MOVING; state <= UNIT_BIT_CLOSE_LINK; ++state) {
            if (attr.GetUnitBit(state)) text += engine::Format(" {0}", state);
        }
        text += ", looks";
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
    int64_t stands = 100;
    for (int round = 0; round < 300 && !HasFailure(); ++round, stands += 10) {
        const int64_t waits = stands + 5;
        for (int64_t id = stands; id < waits; ++id) Announce(Player(id));
        Settle();
        Announce(Player(waits));
        Settle();
        ASSERT_FALSE(Find(waits));
        m_dead = false;
        m_activeBuffs.clear();
        std::string story;
        for (int words = Any(1, 12); words > 0; --words) {
            const ServerMessage word = Next();
            story += word.text + "; ";
            for (int64_t id : {stands, waits}) word.send(id);
            Frames(40, 0.05);  // he who stands gets there
        }
        Leave(stands + 1, EnEntType_Player);
        Frames(40);
        EXPECT_EQ(Read(stands), Read(waits)) << story;
        const float turned = Find(stands)->GetTransform().Angles().y - Find(waits)->GetTransform().Angles().y;
        EXPECT_NEAR(std::remainder(turned, 360), 0, 1) << story;
        RaiseEvent(GE_OBJ_CLEAR);
        Frames(1);
    }
}

}  // namespace
}  // namespace QEND
