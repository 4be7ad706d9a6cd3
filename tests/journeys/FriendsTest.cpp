// Two friends in one village: each sees what happens to the other, but nothing of the film that the other one watches.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "combat/BuffTrigger.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CommonTools.h"
#include "core/LuaMgr.h"
#include "data/ChatData.h"
#include "data/TeamData.h"
#include "engine/physics/RigidBody.h"
#include "motion/ActorState.h"
#include "net/NetMsgDef.h"
#include "net/msg/Skill.h"
#include "net/msg/Team.h"
#include "sample/SampleGame.h"
#include "scene/Broked.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Hits.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/TeamBook.h"

namespace QEND {
namespace {

// Both games share one server, so whatever is done to anna.world reaches Bert too. The tests step
// only Anna's game and rely on Bert's moving on with it.
class TwoPlayers : public testing::Test {
protected:
    TwoPlayers() {
        Enter(bert, "Bert");
        // Bert is put where Anna stands, so that she is near enough to be shown in his game.
        sample::PlaceRole(*anna.world, *bert.role, anna.role->place.at);
        anna.Until("a friend", [&] { return IsAnnaShownAs(bert, [](const ActorObj&) { return true; }); });
    }
    // The scope makes this game's runtime the current one, as CoreEntry and the Instance() calls
    // answer for whichever is current. The game is returned so that the call fits into bert's
    // initializer.
    static SampleGame& Enter(SampleGame& game, const char* name) {
        engine::Runtime::Scope scope(game.runtime);
        game.Enter(name, 1);
        return game;
    }
    // Returns whether `is` is true of Anna as the game `viewer` shows her.
    template <class F>
    bool IsAnnaShownAs(SampleGame& viewer, F&& is) {
        // The answer is also false while the viewer has no actor for her, so a wait for "not shown
        // as" ends when she is out of sight as well.
        engine::Runtime::Scope scope(viewer.runtime);
        const ActorObj* annasActor = CoreEntry::gActorMgr()->GetPlayerActorByServerID(anna.role->id);
        return annasActor && is(*annasActor);
    }

    // Anna has to be declared before Bert: his game is built on her server, and members are
    // destroyed in reverse order, so his goes first.
    SampleGame anna{"t_guest = {} t_buff[80].seconds = 60"};  // long enough to travel
    // Anna enters the game here, before Bert's is built. He enters later, in the constructor's
    // body.
    SampleGame bert{OnServerOf{Enter(anna, "Anna")}};
};

TEST_F(TwoPlayers, SeeEachOthersTransformationAndTitle) {
    // The same id as in the setting for `anna`, which makes this buff last for 60 seconds.
    constexpr int32_t bewitched = 80;
    sample::GiveBuff(*anna.world, *anna.role, bewitched);
    const auto isFox = [](const ActorObj& actor) { return actor.curActorState() == AS_SHEEP; };
    const auto twoFoxes = [&] { return IsAnnaShownAs(anna, isFox) && IsAnnaShownAs(bert, isFox); };
    anna.Until("two foxes", twoFoxes);
    for (sample::Role* role : {anna.role, bert.role}) sample::EnterMap(*anna.world, *role, {1003, {30, 20}, 0});
    // The foxes have to vanish first. Otherwise the next wait could end at once with the ones
    // still shown in the old map.
    anna.Until("their way", [&] { return !IsAnnaShownAs(anna, isFox) && !IsAnnaShownAs(bert, isFox); });
    anna.Until("two foxes in the next map", twoFoxes);
    sample::RewardData reward;
    reward.vip = 1;
    EXPECT_TRUE(sample::GiveReward(*anna.world, *anna.role, reward));
    anna.Until("a VIP's title", [&] {
        return IsAnnaShownAs(bert, [](const ActorObj& actor) {
            return actor.mBaseAttr->VIPLevel() == 1 && actor.mBaseAttr->HeroTitle == sample::titleOfVips;
        });
    });
}

TEST_F(TwoPlayers, SeeShrineBlessingUntilTaken) {
    const engine::Vec2 shrine{20.5, 13};
    // They arrive about 6.7 away from the shrine, so that nobody takes the blessing on arrival.
    for (sample::Role* role : {anna.role, bert.role}) sample::EnterMap(*anna.world, *role, {1004, {25, 8}, 0});
    const auto shows = [](SampleGame& game) {
        engine::Runtime::Scope scope(game.runtime);
        // A trigger whose animation root has no children counts as taken, just like a missing one.
        const auto* blessing = game.runtime.FindComponent<BuffTrigger>();
        return blessing && !blessing->m_AnimationRoot->Children().empty();
    };
    // Both must have seen the blessing, or the wait for its end would be over before it began.
    // Only Anna then steps into it, and it has to go in both games.
    anna.Until("a blessing", [&] { return shows(anna) && shows(bert); });
    sample::PlaceRole(*anna.world, *anna.role, shrine);
    anna.Until(
        "its end", [&] { return !shows(anna) && !shows(bert); }, 300);
}

// An arrow doesn't break the crates beside its way. A leap that comes down among them does.
TEST_F(TwoPlayers, LeapBreaksCratesButArrowDoesNot) {
    constexpr int32_t arrow = 1041, leap = 1033;
    const engine::Vec2 place{22, 64};
    for (sample::Role* role : {anna.role, bert.role}) sample::EnterMap(*anna.world, *role, {1003, place, 0});
    // Bert's game must show Anna near the place before she casts, because the messages below name
    // her as the caster.
    anna.Until("a friend in the meadow", [&] {
        return IsAnnaShownAs(bert, [&](const ActorObj& actor) {
            return engine::Distance(actor.GetPosition(), {22, 0, 64}) < 2;
        });
    });
    // The arrow has to come first: after the leap there is no whole crate left to show that an
    // arrow spares it.
    for (const int32_t skill : {arrow, leap}) {
        MsgData_sCastBegan cast;
        cast.CasterID = anna.role->id;
        cast.SkillID = skill;
        // The message holds whole thousandths, so 22 is sent as 22000 and 64 as 64000.
        cast.CasterPosX = static_cast<int32_t>(place.x * 1000);
        cast.CasterPosY = static_cast<int32_t>(place.y * 1000);
        // The cast goes straight to Bert's client, so his game has to work out by itself what
        // happens to the crates.
        bert.role->client->Send(NetMsgDef::S_CASTBEGIN, cast);
        for (int frame = 0; frame < 30; ++frame) anna.Step();
        engine::Runtime::Scope scope(bert.runtime);
        // A crate's body is kinematic as long as it is whole, and physics moves it only once it is
        // broken.
        const bool isWhole =
            bert.runtime.FindComponent<Broked>()->Owner().FindBelow<engine::RigidBody>()->IsKinematic();
        EXPECT_EQ(isWhole, skill == arrow);
    }
}

TEST_F(TwoPlayers, ReviveQuestionAppearsAfterKillerLeaves) {
    // With this attack a hit kills quickly, and the loop goes on until she is dead. Bert then
    // leaves before the wait begins, so the question has to come without the killer in her map.
    bert.role->attributes[eaAtk] = 1e7;
    while (!anna.role->dead) sample::Hit(*anna.world, *bert.role, *anna.role, anna.world->data.skills.at(3000001));
    sample::EnterMap(*anna.world, *bert.role, {1003, {30, 20}, 0});
    anna.Until(
        "the question",
        [&] {
            engine::Runtime::Scope scope(anna.runtime);
            return MainPanelMgr::Instance()->IsShow("UICommonTk");
        },
        200);
}

// Anna is asked by a guest, then by Bert, and has somebody else in her team by then.
TEST_F(TwoPlayers, InvitationIsAnsweredWhenItCantBeAcceptedAnyMore) {
    const auto has = [](const std::string& text, const char* words) { return text.find(words) != text.npos; };
    // The text is read only while the panel is shown, and the name in it tells the guest's
    // question from Bert's.
    const auto isAsked = [&](const char* name) {
        engine::Runtime::Scope scope(anna.runtime);
        const auto panels = MainPanelMgr::Instance();
        if (!panels->IsShow("UIAsk")) return false;
        const engine::Transform& panel = panels->GetPanel("UIAsk")->GetTransform();
        return has(CommonTools::FindComponent<engine::Text>(panel, "Frame/Text")->GetText(), name);
    };
    const auto reads = [&](SampleGame& game, const char* name, const char* reason) {
        engine::Runtime::Scope scope(game.runtime);
        return std::ranges::any_of(ChatData::Instance().GetAllMessages(5), [&](const auto& line) {
            return has(line->Text(), name) && has(line->Text(), reason);
        });
    };
    // The words searched for below are English, and each game has its own Lua state, so the
    // language is set in both.
    for (SampleGame* game : {&anna, &bert}) {
        engine::Runtime::Scope scope(game->runtime);
        CoreEntry::gLuaMgr()->DoString("require('Lua/Settings').language.Set('English')");
    }
    MsgData_sTeamInviteRequest guestsInvitation;
    guestsInvitation.TeamID = 900'002;
    guestsInvitation.LeaderName = "Emil";
    guestsInvitation.Type = 1;
    anna.role->client->Send(NetMsgDef::S_TEAM_INVITE_REQUEST, guestsInvitation);
    anna.Until("a guest's question", [&] { return isAsked("Emil"); });
    {
        // The block ends Bert's scope before Anna's game goes on.
        engine::Runtime::Scope scope(bert.runtime);
        TeamData::Instance().SendInviteRequest(anna.role->id, 0);
    }
    // Nobody answers the guest, so Bert's question has to wait until the first one has run out.
    // That needs a longer limit than usual.
    constexpr int soon = 600;  // frames; a question without an answer ends later
    anna.Until(
        "her friend's question", [&] { return isAsked("Bert"); }, soon);
    // Cleo is only a role in the world, without a game of her own. Her joining gives Anna a team
    // while Bert's question is still open.
    sample::Role& other = anna.world->accounts["Cleo"].roles.emplace_back(anna.world->MakeRole("Cleo", 1));
    sample::JoinTeam(*anna.world, other, *anna.role);
    anna.Until("both to hear it", [&] { return reads(anna, "Bert", "in a team") && reads(bert, "Anna", "already"); });
}

TEST_F(TwoPlayers, FilmsAffectOnlyTheirViewer) {
    constexpr int32_t film = 4;  // it puts the player somewhere else
    // The whole test looks through Anna's game. IsAnnaShownAs opens Bert's scope inside this one
    // and leaves it again when it returns.
    engine::Runtime::Scope scope(anna.runtime);
    const auto seesHim = [&] {
        const ActorObj* other = CoreEntry::gActorMgr()->GetPlayerActorByServerID(bert.role->id);
        return other && other->IsSeen();
    };
    const auto place = [] { return CoreEntry::gActorMgr()->MainPlayer->GetPosition(); };
    const engine::Vec3 before = place();
    const auto turned = [] { return CoreEntry::gActorMgr()->MainPlayer->GetTransform().Angles().y; };
    // She is turned first, so that the server's facing at the end can be compared with a direction
    // that the test has chosen.
    CoreEntry::gActorMgr()->MainPlayer->TurnAround(90.0f);
    anna.Until("her friend", seesHim);
    CutSceneManager::Instance().TryPlayerCutScene(FindRow(ConfigManager::Instance().Common().Animations(), film));
    anna.Until("the film", [&] { return engine::Distance(place(), before) > 1; });
    EXPECT_FALSE(seesHim());
    const auto stands = [&](const ActorObj& actor) { return engine::Distance(actor.GetPosition(), before) < 0.1f; };
    // The place in the film may be told alone for a moment, and her own place after it.
    for (int frame = 0; frame < 15; ++frame) anna.Step();
    // Each of the 30 frames is checked, because even one frame at the film's place would show Bert
    // a leap.
    for (int frame = 0; frame < 30; ++frame, anna.Step())
        EXPECT_TRUE(IsAnnaShownAs(bert, stands)) << "in frame " << frame;
    CutSceneManager::Instance().SkipCutScene();
    // No frame passes after the skip, so her own game has to be restored within that call. Only
    // the server gets time to follow.
    EXPECT_TRUE(seesHim());
    EXPECT_LT(engine::Distance(place(), before), 0.1f);
    anna.Until("the server to know", [&] {
        // The server's place is flat, so x and z are compared. The remainder brings the difference
        // of the angles into -180 to 180: 359.5 against 0.2 gives -0.7, which is near enough.
        return engine::Distance(anna.role->place.at, {before.x, before.z}) < 0.1f &&
               std::abs(std::remainder(anna.role->place.facing - turned(), 360.0f)) < 1;
    });
}

}  // namespace
}  // namespace QEND
