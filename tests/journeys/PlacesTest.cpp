// Special places of the sample world: a camp that changes hands, and the ring of duels with its copies of heroes.
#include <gmock/gmock.h>

#include <set>

#include "actor/ActorMgr.h"
#include "actor/EntityMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/PlayerObj.h"
#include "combat/ArenaMgr.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "engine/input/Input.h"
#include "net/NetMsgDef.h"
#include "net/msg/Skill.h"
#include "sample/SampleGame.h"
#include "scene/CampObj.h"
#include "scene/CollectionObj.h"
#include "scene/MapMgr.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "server/View.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"

using namespace QEND;

namespace {

class Places : public testing::Test {
protected:
    Places() { game.Enter("Anna", 1); }
    // Waits for the current map first, so that the new journey doesn't run into one still under
    // way. Afterwards the map is checked along with the flag, which alone could still speak of the
    // old map. This is the server's view: the client may still be loading.
    void GoToMap(const sample::Place& place) {
        game.Until("the map", [&] { return game.role->hasLoadedMap; });
        sample::EnterMap(*game.world, *game.role, place);
        game.Until("the place",
                   [&] { return game.role->hasLoadedMap && game.role->map->data->start.map == place.map; });
    }
    // The pointers lead into the map's own list and hold only until it changes. Callers use them
    // at once and search anew after each fight.
    std::vector<sample::Thing*> FindLivingMonsters(int32_t config) {
        std::vector<sample::Thing*> found;
        for (sample::Thing& thing : game.role->map->things) {
            if (thing.monster && thing.configId == config && thing.isPresent && !thing.dead) found.push_back(&thing);
        }
        return found;
    }
    // Lets the player kill a monster with one blow.
    void KillMonster(sample::Thing& thing) {
        // With one point of health and a dodge far below zero, the first blow is enough.
        sample::SetAttributes(thing, {{eaHp, 1}, {eaDodge, -1000}});
        // He is set onto the monster's place, so reach doesn't matter. His waiting times and a
        // cast under way are cleared, as they could hold up the new one.
        game.role->place.at = thing.place.at;
        game.role->readyAt.clear();
        game.role->cast.reset();
        while (!game.role->buffs.empty()) sample::EndBuff(*game.role, 0);  // he may have been disarmed
        sample::StartCast(*game.world, *game.role, {.skill = &game.world->data.skills.at(3000001), .target = thing.id});
        // Looks for the monster by its id: when others come or go, it moves in memory.
        game.Until("the end of one", [&, id = thing.id] {
            // A monster that is no longer in the map counts as fallen too, as its body may vanish
            // between two looks.
            const sample::Entity* now = sample::FindEntity(*game.role->map, id);
            return !now || now->dead;
        });
    }

    // The script gives every job this much health, so that a player survives the fights in these
    // tests.
    SampleGame game{"for _, job in pairs(t_playerinfo) do job.attributes.MaxHP = 900000 end"};
};

TEST_F(Places, CampChangesSidesWhenRaidersDie) {
    constexpr int32_t raider = 104;
    GoToMap({1003, {20, 61}, 0});
    // Takes the game as a parameter because two clients are compared, and opens the scope of the
    // one that is asked. It joins the sides of the camps and of the gathering points near the
    // place into one list.
    auto sidesIn = [](SampleGame& seenBy) {
        engine::Runtime::Scope scope(seenBy.runtime);
        std::vector<int> now;
        for (const auto& camp : CoreEntry::gEntityMgr()->GetAllCamps())
            now.push_back(static_cast<int>(camp.As<CampObj>()->CampObjType()));
        for (const auto& point : CoreEntry::gEntityMgr()->GetAllCollections()) {
            auto place = point->GetPosition();
            // Leaves out points elsewhere on the map: just those within 8 units of (20, 61) belong
            // to this camp.
            if (std::hypot(place.x - 20, place.z - 61) < 8)
                now.push_back(static_cast<int>(point.As<CollectionObj>()->Type()));
        }
        // Sorted, as the order in which a client lists its objects may differ from one client to
        // another.
        std::ranges::sort(now);
        return now;
    };
    auto sides = [&] { return sidesIn(game); };
    const int me = static_cast<int>(CampType::ME), enemy = static_cast<int>(CampType::ENEMY),
              free = static_cast<int>(CampType::NEUTRAL);
    const std::vector theirs{enemy, enemy, enemy, enemy};
    game.Until("the raiders' camp", [&] { return sides() == theirs; });
    // Searches again after each fall, because the earlier pointers may no longer hold.
    for (auto raiders = FindLivingMonsters(raider); !raiders.empty(); raiders = FindLivingMonsters(raider))
        KillMonster(*raiders.front());
    // Compared with a sorted list, so the values must stand in rising order here as well.
    const std::vector ours{me, me, free, free};
    game.Until("a free camp", [&] { return sides() == ours; });
    game.Until("a word of it", [] {
        const auto& tip = MainPanelMgr::Instance()->GetPanel("TipShowUI")->GetTransform();
        return CommonTools::FindComponent<engine::Text>(tip, "Frame/Text")->GetText() == MyLoc::Get("UI.Camp.Yours");
    });
    SampleGame later(OnServerOf{game});
    {
        engine::Runtime::Scope scope(later.runtime);
        later.Enter("Bert", 1);
    }
    // A friend who comes when nothing is left of the raiders sees the same.
    auto rest = [&](double until) {
        for (sample::Thing& thing : game.role->map->things) {
            if (thing.configId == raider && !thing.isPresent) thing.restsUntil = until;
        }
    };
    game.Until("an empty camp", [&] {
        // Called anew at each look, since the bodies vanish one after another, and a raider can be
        // held back only once he is gone.
        rest(1e9);
        return std::ranges::none_of(game.role->map->things,
                                    [](const auto& thing) { return thing.configId == raider && thing.isPresent; });
    });
    sample::EnterMap(*game.world, *later.role, {1003, {20, 56}, 0});
    // This client has seen nothing of the fight, so it can know the banners only from what the
    // server tells on arrival.
    game.Until("the same banners", [&] { return sidesIn(later) == ours; });
    rest(0);
    game.Until("their return", [&] { return sides() == theirs; });
}

TEST_F(Places, DuelRingRewardsVictoryAndLetsPlayerGo) {
    int entered = 0;
    // Counts how often the client reports that its player has entered. The steps at the end of the
    // test are told apart by this number.
    game.world->onRequest = [&](int16_t cmd, const MsgData*) { entered += cmd == NetMsgDef::C_MAINPLAYERENTERSCEN; };
    GoToMap({110100001, {30, 50}, 0});
    sample::SetAttributes(*game.role, {{eaLevel, 3}});
    game.Until("the ring", [&] {
        const auto& player = CoreEntry::gActorMgr()->MainPlayer;
        if (game.role->map->data->start.map == 1005) return true;
        // Sends him on again whenever he stands still, since the walk may be broken off before he
        // is taken to the ring.
        if (player && !player->IsRunning()) player->MoveToPos({30, 0, 57}, true);
        return false;
    });
    // The list holds the player herself as well, so three heroes make four.
    game.Until("three heroes", [] { return CoreEntry::gActorMgr()->GetAllPlayerActors().size() == 4; });
    auto fighters = FindLivingMonsters(121);
    ASSERT_EQ(fighters.size(), 1u);
    auto hero = engine::Ref(CoreEntry::gActorMgr()->GetActorByServerID(fighters[0]->id));
    // The server keeps the hero among its monsters, while the client must show him as a player.
    EXPECT_EQ(hero->mActorType, AT_PVP_PLAYER);
    EXPECT_EQ(hero->mBaseAttr->Name, "Aldric");
    // An attack without a target finds the hero.
    sample::SetAttributes(*fighters[0], {{eaHp, 1}, {eaDodge, -1000}});
    // Read before the fight, as the prize can come right after the fall.
    const double gold = game.role->Get(eaUnbindGold);
    CoreEntry::gActorMgr()->MainPlayer->MoveToPos({25, 0, 17}, true);
    game.Until("a step into the ring", [] { return CoreEntry::gActorMgr()->MainPlayer->GetPosition().z > 16.5f; });
    game.Until("his fall", [&] {
        // Taps again at each look, because a single blow may find nobody or come too early.
        game.Tap("UIMain", "Skills/Own/Attack");
        return hero->IsDeath();
    });
    game.Until("his prize", [&] { return game.role->Get(eaUnbindGold) > gold; });
    game.Until("a word of it", [] {
        CoreEntry::gLuaMgr()->DoString("told = require('Lua/Model/Chat').Latest(3)");
        return CoreEntry::gLuaMgr()->Globals()->Get<std::string>("told").find("Aldric") != std::string::npos;
    });

    // Each new body makes the client report once more: one for the dress here, a second for the
    // dress put on just before the journey, and a third on the meadow. If a change of clothes held
    // up the journey, the third would not come.
    const int before = entered;
    sample::ChangeLook(*game.role, game.role->look.dress, MODEL_CHANGE_DRESS, 2002);
    game.Until("a word of the new body", [&] { return entered == before + 1; });

    // New clothes on the way to another map don't hold him back.
    sample::ChangeLook(*game.role, game.role->look.dress, MODEL_CHANGE_DRESS, 2001);
    sample::EnterMap(*game.world, *game.role, {1003, {30, 40}, 0});
    game.Until("the word of that body", [&] { return entered == before + 2; });
    sample::ChangeLook(*game.role, game.role->look.dress, MODEL_CHANGE_DRESS, 2002);
    game.Until("the meadow", [&] { return entered == before + 3; });
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // The last dress was put on while he was travelling, so the body must match it and not the one
    // he set out with.
    EXPECT_EQ(player->resid, PlayerData::Instance().GetDressModelID());
    EXPECT_NEAR(player->GetPosition().x, 30, 1);
}

// The countdown after a death goes on behind a window. The player gets up by himself when it is over, and not before.
TEST_F(Places, ReviveCountdownContinuesBehindWindow) {
    GoToMap({1005, {25, 10}, 0});
    // GoToMap knows only that the server has him there. The client must have finished its change
    // too, before he dies.
    game.Until("the ring", [] { return !MapMgr::Instance().IsChangingMap(); });
    bool asks = false;
    game.world->onRequest = [&](int16_t cmd, const MsgData*) { asks |= cmd == NetMsgDef::C_REVIVE; };
    // The death is put together by hand: health, flag and message must agree, or server and client
    // would hold different views of him.
    sample::SetAttributes(*game.role, {{eaHp, 0}});
    game.role->dead = true;
    MsgData_sObjDeadInfo death;
    death.ID = game.role->id;
    death.ObjectType = static_cast<int8_t>(game.role->kind);
    sample::SendToViewers(*game.role, NetMsgDef::S_OBJDEAD, death);
    game.Until("the countdown", [] { return MainPanelMgr::Instance()->IsShow("TipAutoClose"); });
    const double since = UnscaledTime();
    MainPanelMgr::Instance()->ShowPanel("UIMap", false, nullptr);
    // The window hides the countdown, so from here on nothing on the screen drives it.
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("TipAutoClose"));
    game.Until("his request", [&] { return asks; });
    // A request sent as soon as the countdown is hidden would also end the wait above, so the time
    // passed has to be checked too.
    EXPECT_GT(UnscaledTime() - since, 4) << "it has come to 0";
}

// Takes a new player of this job into the arena, to the last fighter, a warrior.
void EnterArena(SampleGame& game, int job) {
    game.Enter("Anna", job);
    const ArenaMgr& arena = ArenaMgr::Instance();
    CoreEntry::gLuaMgr()->DoString("require('Lua/Model/Arena').RequestState()");
    game.Until("the opponents", [&] { return !arena.mChallengeList.empty(); });
    // A failure here leaves this function but not the test that called it.
    ASSERT_EQ(arena.mChallengeList.back()->Job, 1);
    game.role->attributes[eaPower] = 0;  // the server lets the stronger one win more often
    // Lua counts from 1, so this is the same last entry that was checked above.
    CoreEntry::gLuaMgr()->DoString(
        "local list = Native.QEND.ArenaMgr.Instance.ChallengeList require('Lua/Model/Arena').Challenge(list[#list])");
    game.Until("the fight", [&] { return !arena.isFightOver; });
}

// A warrior comes to a mage, who strikes from afar: else he could never win. Meanwhile the player is asked whether she
// gives up.
TEST(Arena, OpponentReachesAndBeatsPlayer) {
    SampleGame game;
    std::set<int32_t> sentSkills;
    // Notes the skills that the client asks the server to cast. The cast to the message type rests
    // on the number checked before it.
    game.world->onRequest = [&](int16_t cmd, const MsgData* request) {
        if (cmd == NetMsgDef::C_CASTSKILL) sentSkills.insert(static_cast<const MsgData_cCastMagic*>(request)->SkillID);
    };
    EnterArena(game, 2);
    const ArenaMgr& arena = ArenaMgr::Instance();
    const auto isAsked = [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); };
    // The key stays down until the question is there, and the fight goes on behind it.
    engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, true);
    game.Until("the question", isAsked, 30);
    engine::Shared<engine::Input>().ReportKey(engine::Key::Escape, false);
    game.Until(
        "its end", [&] { return arena.isFightOver; }, 30 * 20);
    // One more frame lets the question close after the fight has ended.
    game.Step();
    EXPECT_FALSE(isAsked()) << "nothing is left to give up";
    // The player comes first in this list and the opponent second: she has fallen, and he still
    // stands.
    EXPECT_EQ(arena.fighterHP[0], 0);
    EXPECT_GT(arena.fighterHP[1], 0);
    EXPECT_FALSE(sentSkills.contains(3000001)) << "the server would take his blows for hers";
}

// Two warriors leap at each other, and stand face to face then, also on a slow phone.
TEST(Arena, FightersKeepApart) {
    SampleGame game;
    EnterArena(game, 1);
    // 40 steps of a tenth of a second make 4 seconds at ten frames a second. In such long frames a
    // leap covers much ground at once, and could carry a fighter into or past the other.
    for (int frame = 0; frame < 40; ++frame) game.Step(0.1);
    const ArenaMgr& arena = ArenaMgr::Instance();
    const ActorObj* opponent = CoreEntry::gActorMgr()->GetPlayerActorByServerID(arena.ArenaFighters[1]->RoleID);
    const engine::Vec3 apart = opponent->GetPosition() - CoreEntry::gActorMgr()->MainPlayer->GetPosition();
    // Height is left out. Below 1 they would stand in each other, and above 3 they wouldn't have
    // met.
    EXPECT_GT(std::hypot(apart.x, apart.z), 1);
    EXPECT_LT(std::hypot(apart.x, apart.z), 3);
}

// A warrior whom the server steers charges again when he already stands before the player.
TEST(Arena, ChargeEndsBesidePlayer) {
    SampleGame game;
    EnterArena(game, 2);
    sample::Role& role = *game.role;
    // A copy, so that the new place doesn't change the fighter in the world's data.
    sample::ThingData warrior = game.world->data.arena.fighters.at(4).likeness;
    warrior.spawnPlace.at = {role.place.at.x, role.place.at.y + 7};
    // Kept as an id and looked up again at the end, since things move in memory when others come
    // or go.
    const int64_t id = sample::Summon(*game.world, *role.map, warrior);
    for (int frame = 0; frame < 20 * 30; ++frame) {
        // Filled up before each of the 600 frames, so that she outlives the charges and he keeps
        // his target.
        role.attributes[eaHp] = role.Get(eaMaxHp);
        game.Step();
    }
    // Measured between the places on the server, which steers him here, and not between the bodies
    // in the client.
    const float apart = sample::Distance(sample::FindThing(*role.map, id)->place.at, role.place.at);
    EXPECT_GT(apart, 1);
    EXPECT_LT(apart, 3);
}

}  // namespace
