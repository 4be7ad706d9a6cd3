// While one thing is under way the next one happens: another map, a lost connection, a death, the way to the roles, the
// same once more. In the end game and server agree where the player is, and whether he lives. SEED=number tries other
// moments.
#include <gtest/gtest.h>

#include <iostream>
#include <random>

#include "Seed.h"
#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/Clock.h"
#include "core/LuaMgr.h"
#include "engine/ui/InputField.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/Send.h"
#include "net/msg/Login.h"
#include "net/msg/Player.h"
#include "sample/SampleGame.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/MapMgr.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/View.h"
#include "session/NetLogicGame.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

class Interruptions : public testing::Test {
protected:
    Interruptions() {
        game.Enter("Anna", 2);
        WaitForAgreement();
    }

    // --- What may happen

    // Sends the player to another map. The server may do so while his connection is lost.
    void SendToMap(int32_t map) {
        if (game.role->map) sample::EnterMap(*game.world, *game.role, game.world->FindMap(map)->data->start);
    }
    void CutConnection() {
        if (game.role->client) game.role->client->Close("its line is lost");
    }
    void KillPlayer() {
        sample::Role& role = *game.role;
        if (!role.hasLoadedMap || role.dead) return;
        sample::SetAttributes(role, {{eaHp, 0}});
        role.dead = role.diedSinceLastMove = true;
        MsgData_sObjDeadInfo death;
        death.ID = role.id;
        death.ObjectType = static_cast<int8_t>(role.kind);
        sample::SendToViewers(role, NetMsgDef::S_OBJDEAD, death);
    }

    void LeaveToRoleSelection() {
        engine::Runtime::Scope scope(game.runtime);
        if (CoreEntry::netMgr()->IsConnected()) Send<MsgData_cLeaveGame>();
    }

    // --- How it ends

    // Returns how game and server differ; an empty text when they agree.
    std::string DescribeDifference() {
        engine::Runtime::Scope scope(game.runtime);
        auto panels = MainPanelMgr::Instance();
        const MapMgr& maps = MapMgr::Instance();
        const sample::Role& role = *game.role;
        auto player = CoreEntry::gActorMgr()->MainPlayer;
        if (!panels || !CoreEntry::netMgr()->IsConnected()) return "there is no line";
        if (panels->IsShow("UIWaitDialog")) return "somebody waits";
        if (maps.IsChangingMap() || LoadingWindowImpl::IsLoadingMap()) return "a map is under way";
        if (!role.map)
            return panels->IsShow("UIRoleSelect") ? "" : "the server has him among the roles, the game has not";
        if (!role.client || !role.hasLoadedMap) return "the server waits for him";
        if (maps.GetCurSceneID() != role.place.map || !panels->IsShow("UIMain") || !player)
            return engine::Format("he stands in map {0}, the server has him in {1}", maps.GetCurSceneID(),
                                  role.place.map);
        if (player->IsDeath() != role.dead) return role.dead ? "the game has him alive" : "the game has him dead";
        if (panels->IsShow("UICommonTk") != role.dead)
            return role.dead ? "nobody asks how he gets up" : "a question has outlived its reason";
        const engine::Vec3 at = player->GetTransform().Position();
        const float away = sample::Distance(role.place.at, {at.x, at.z});
        if (!role.dead && away > 1) return engine::Format("the server has him {0} away", away);
        return "";
    }
    // Answers questions with yes: after a second loss, whether he wants to come back, and after a death, whether he
    // gets up.
    void AcceptQuestions() {
        for (const char* button : {"Frame/Ok", "Frame/Single"}) {
            engine::Runtime::Scope scope(game.runtime);
            auto panels = MainPanelMgr::Instance();
            auto* part = panels->IsShow("UICommonTk") ? panels->GetPanel("UICommonTk")->GetTransform().FindChild(button)
                                                      : nullptr;
            if (part && part->Owner().ActiveInHierarchy()) Tour::Instance().Tap(&part->Owner());
        }
    }
    std::string WaitForAgreement() {
        std::string difference;
        int agree = 0;
        for (int frame = 0; frame < 2500 && agree < 30; ++frame) {
            game.Step();
            difference = DescribeDifference();
            if (frame % 100 == 99 && !CoreEntry::netMgr()->IsConnected()) AcceptQuestions();
            agree = difference.empty() ? agree + 1 : 0;
        }
        return agree < 30 ? difference : "";
    }
    void ReturnToFirstMap() {
        if (!game.role->map) game.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
        WaitForAgreement();
        if (game.role->dead) sample::ReviveRole(*game.world, *game.role);
        if (game.role->place.map != 1001) SendToMap(1001);
        ASSERT_EQ(WaitForAgreement(), "");
        game.log.Take();
    }

    SampleGame game;
};

TEST_F(Interruptions, GameAndServerAgreeAfterwards) {
    const unsigned seed = Seed();
    std::cout << "seed " << seed << "\n";
    std::mt19937 random(seed);
    int maps = 0;
    const std::pair<const char*, std::function<void()>> events[] = {
        {"another map", [&] { SendToMap(1002 + ++maps % 2); }},
        {"the line is lost", [&] { CutConnection(); }},
        {"he falls", [&] { KillPlayer(); }},
        {"to the roles", [&] { LeaveToRoleSelection(); }}};
    for (const auto& [first, begins] : events) {
        for (const auto& [second, follows] : events) {
            const int frames = random() % 3 == 0 ? 0 : static_cast<int>(random() % 60);
            game.hurries = true;
            begins();
            for (int i = 0; i < frames; ++i) game.Step();
            follows();
            game.hurries = false;
            const std::string story =
                engine::Format("seed {0}: {1}, and {2} frames later: {3}", seed, first, frames, second);
            ASSERT_EQ(WaitForAgreement(), "") << story << testing::PrintToString(game.log.Take());
            ReturnToFirstMap();
            ASSERT_FALSE(HasFatalFailure()) << story;
        }
    }
}

// The server learns where the player has walked without a connection, and he stands where the server has put him while
// his map was loading.
TEST_F(Interruptions, GameAndServerShareLatestPosition) {
    const float from = game.role->place.at.x;
    {
        engine::Runtime::Scope scope(game.runtime);
        EXPECT_TRUE(CoreEntry::gActorMgr()->MainPlayer->MoveToPos({from + 1.7f, 0, game.role->place.at.y}, true));
    }
    CutConnection();
    EXPECT_EQ(WaitForAgreement(), "");
    EXPECT_GT(game.role->place.at.x, from + 1);

    SendToMap(1003);
    EXPECT_EQ(WaitForAgreement(), "");
    {
        engine::Runtime::Scope scope(game.runtime);
        for (int32_t x : {20, 33}) NetLogicGame::Instance().SendTeleportRequest(0, 1001, x, 24);
    }
    EXPECT_EQ(WaitForAgreement(), "");
    EXPECT_EQ(game.role->place.at.x, 33);
}

// A player whose revival was lost on its way, so that only the server has him alive, gets up.
TEST_F(Interruptions, LostRevivalMessageStillRevivesPlayer) {
    for (int32_t map : {1001, 1005, 1043}) {  // where he is asked, where he gets up by himself, and where he is out
        SendToMap(map);
        ASSERT_EQ(WaitForAgreement(), "");
        KillPlayer();
        for (int frame = 0; frame < 90; ++frame) game.Step();
        game.role->dead = false;
        sample::SetAttributes(*game.role, {{eaHp, game.role->Get(eaMaxHp)}});
        AcceptQuestions();
        EXPECT_EQ(WaitForAgreement(), "") << map;
    }
}

// A player whose revival the server refuses for now lies there, and is asked again. The server may also tell of a death
// without a health of 0.
TEST_F(Interruptions, RefusedRevivalIsOfferedAgain) {
    engine::Runtime::Scope scope(game.runtime);
    const auto panels = MainPanelMgr::Instance();
    MsgData_sObjDeadInfo death;
    death.ID = game.role->id;
    death.ObjectType = EnEntType_Player;
    game.role->client->Send(NetMsgDef::S_OBJDEAD, death);
    for (int time = 0; time < 3; ++time) {
        game.Until("the question", [&] { return panels->IsShow("UICommonTk"); });
        EXPECT_TRUE(CoreEntry::gActorMgr()->MainPlayer->IsDeath());
        if (time == 1) {  // who he is, as after a lost line, says nothing of that
            MsgData_sMeInfo profile;
            profile.RoleID = game.role->id;
            profile.Job = game.role->job;
            game.role->look.WriteTo(profile);
            game.role->client->Send(NetMsgDef::S_MEINFO, profile);
        }
        game.Tap("UICommonTk", "Frame/Single");
        game.Until("its end", [&] { return !panels->IsShow("UICommonTk"); });
        if (time == 0) {  // whoever looks at something meanwhile is left in peace
            ASSERT_TRUE(panels->Open("UIBag"));
            const double until = UnscaledTime() + 8;
            while (UnscaledTime() < until) game.Step();
            EXPECT_FALSE(panels->IsShow("UICommonTk"));
            panels->Close("UIBag");
        }
    }
    // The server has told the player's health since then, which says that he lives.
    sample::SetAttributes(*game.role, {{eaHp, game.role->Get(eaMaxHp) - 1}});
    EXPECT_EQ(WaitForAgreement(), "");
}

// A player who fights automatically gets up by himself, though he has to ask more than once, and fights on.
TEST_F(Interruptions, AutomaticFightContinuesAfterRevival) {
    const auto fighter = CoreEntry::gAutoAIMgr();
    fighter->SetAutoFight(true);
    game.server->SetDelivery({.delay = 4});
    KillPlayer();
    for (int frame = 0; frame < 300; ++frame) game.Step();
    game.server->SetDelivery({});
    EXPECT_EQ(WaitForAgreement(), "");
    EXPECT_FALSE(game.role->dead);
    EXPECT_TRUE(fighter->AutoFight());
}

TEST_F(Interruptions, LostChatTextReturnsToField) {
    engine::Runtime::Scope scope(game.runtime);
    const auto& chat = MainPanelMgr::Instance()->ShowDialog("UIChat", true, 0)->GetTransform();
    auto& words = *chat.FindChild("Frame/Words")->Owner().GetComponent<engine::InputField>();
    game.serves = false;
    game.Type("UIChat", "Frame/Words", "Where are you?");
    game.Tap("UIChat", "Frame/Say");
    EXPECT_EQ(words.GetText(), "");
    CutConnection();
    game.serves = true;
    EXPECT_EQ(WaitForAgreement(), "");
    EXPECT_EQ(words.GetText(), "Where are you?");

    // A line to somebody who isn't there comes back into the field, too.
    LuaMgr::Instance()->DoString(
        "Native.QEND.MainPanelMgr.Instance:GetPanel('UIChat'):GetEnvTable().TalkTo(999, 'Nobody')");
    words.SetText("");
    game.Type("UIChat", "Frame/Words", "Hello?");
    game.Tap("UIChat", "Frame/Say");
    game.Until("it is known that nobody has heard it", [] {
        return LuaMgr::Instance()->DoString("return require('Lua/Model/Chat').Latest(1)")[0].ToText() ==
               MyLoc::Get("UI.Chat.NotHeard");
    });
    EXPECT_EQ(words.GetText(), "Hello?");
}

}  // namespace
}  // namespace QEND
