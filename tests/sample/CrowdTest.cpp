// Several whole games on one server, in one map, fighting by themselves: who falls there, falls for everybody who looks
// on. With CROWD_PLAYERS and CROWD_SECONDS it is a longer trial that tells what happened:
//     CROWD_PLAYERS=10 CROWD_SECONDS=300 build/release/bin/test_sample --gtest_filter='*Crowd*'
#include <gmock/gmock.h>

#include <set>

#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/EventNames.h"
#include "data/RegisterHandler.h"
#include "engine/text/Numbers.h"
#include "sample/SampleGame.h"
#include "server/Maps.h"

using namespace QEND;

namespace {

int NumberFromEnvironment(const char* name, int usual) {
    const char* value = std::getenv(name);
    return value ? engine::ParseOr(value, usual) : usual;
}

struct Witness {
    std::unique_ptr<SampleGame> game;
    std::set<int64_t> seenIds = {};          // whom his game has shown at all
    std::set<int64_t> seenDeadIds = {};      // whom it has shown dead
    std::set<int64_t> expectedDeadIds = {};  // whom the server has told him of
    // The characters whose death his game was told of. When messages come once a second, somebody may be up again or
    // gone by then, and is never shown dead.
    std::shared_ptr<std::set<int64_t>> reportedDeadIds = std::make_shared<std::set<int64_t>>();

    std::vector<int64_t> MissedDeaths() const {
        std::vector<int64_t> missed;
        std::ranges::set_difference(expectedDeadIds, seenDeadIds, std::back_inserter(missed));
        // A character who falls before he was shown is never shown.
        std::erase_if(missed, [&](int64_t id) { return !seenIds.contains(id); });
        return missed;
    }
};

class Crowd : public testing::TestWithParam<const char*> {
protected:
    void Join(const std::string& name, int job, const sample::Place& place) {
        crowd.push_back(
            {crowd.empty() ? std::make_unique<SampleGame>() : std::make_unique<SampleGame>(OnServerOf{Host()})});
        SampleGame& game = *crowd.back().game;
        game.Enter(name, job);
        game.Until("the map", [&] { return game.role->hasLoadedMap; });
        sample::EnterMap(*Host().world, *game.role, place);
        game.Until("the fight", [&] { return game.role->hasLoadedMap; });
        engine::Runtime::Scope scope(game.runtime);
        CoreEntry::gEventMgr()->AddListener(
            GE_SC_OBJ_DEAD,
            [reportedDeadIds = crowd.back().reportedDeadIds](GameEvent, EventParameter* parameter) {
                reportedDeadIds->insert(MessageOf<MsgData_sObjDeadInfo>(parameter)->ID);
            },
            false);
        AutoAIMgr& fighter = *CoreEntry::gAutoAIMgr();
        fighter.Config()->SetRelive(true);
        fighter.SetAutoFight(true);
    }
    SampleGame& Host() { return *crowd.front().game; }

    void Step() {
        Host().Step();
        for (const sample::Map& map : Host().world->maps) {
            for (const sample::Thing& thing : map.things) NoteDeath(thing);
            for (const sample::Role* role : map.roles) NoteDeath(*role);
        }
        for (Witness& witness : crowd) {
            engine::Runtime::Scope scope(witness.game->runtime);
            for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
                if (!actor) continue;
                witness.seenIds.insert(actor->ServerID);
                if (actor->IsDeath()) witness.seenDeadIds.insert(actor->ServerID);
            }
            for (int64_t id : *witness.reportedDeadIds) {
                if (*GetParam() && (Host().world->FindRole(id) || !CoreEntry::gActorMgr()->GetActorByServerID(id)))
                    witness.seenDeadIds.insert(id);
            }
        }
    }
    void NoteDeath(const sample::Entity& entity) {
        if (!entity.dead) return void(deadIds.erase(entity.id));
        if (!deadIds.insert(entity.id).second) return;
        ++deaths;
        everDeadIds.insert(entity.id);
        if (!isCounting || entity.owner) return;  // a helper may fall and vanish in one breath
        for (Witness& witness : crowd) {
            const sample::Role& role = *witness.game->role;
            if (role.hasLoadedMap && (&role == &entity || role.knownIds.contains(entity.id)))
                witness.expectedDeadIds.insert(entity.id);
        }
    }

    std::vector<Witness> crowd;
    std::set<int64_t> deadIds, everDeadIds;
    int deaths = 0;
    bool isCounting = false;  // not while somebody arrives, nor for what nobody may have heard of yet
};

TEST_P(Crowd, AllPlayersSeeTheSameDeaths) {
    const int players = NumberFromEnvironment("CROWD_PLAYERS", 3), seconds = NumberFromEnvironment("CROWD_SECONDS", 30);
    for (int i = 0; i < players; ++i) Join(engine::Format("Fighter{0}", i), i % 4 + 1, {1003, {42, 24}, 0});
    Host().server->SetDelivery(sample::Delivery::Parse(GetParam()));
    for (int frame = 0; frame < 60; ++frame) Step();
    isCounting = true;
    for (int frame = 0; frame < seconds * 30; ++frame) Step();
    isCounting = false;
    // On a busy machine the last of it takes its time.
    const auto hasMissed = [](const Witness& witness) { return !witness.MissedDeaths().empty(); };
    for (int frame = 0; frame < 60 || (frame < 2000 && std::ranges::any_of(crowd, hasMissed)); ++frame) Step();

    EXPECT_GT(deaths, 0);
    if (std::getenv("CROWD_SECONDS")) std::printf("%d deaths in %d seconds\n", deaths, seconds);
    for (const Witness& witness : crowd) {
        const std::vector<int64_t> missed = witness.MissedDeaths();
        EXPECT_THAT(missed, testing::IsEmpty()) << witness.game->role->name << " has not seen them fall";
        EXPECT_TRUE(std::ranges::includes(everDeadIds, witness.seenDeadIds))
            << witness.game->role->name << " sees the living dead";
        if (std::getenv("CROWD_SECONDS"))
            std::printf("%s has seen %zu of %zu\n", witness.game->role->name.c_str(),
                        witness.expectedDeadIds.size() - missed.size(), witness.expectedDeadIds.size());
    }
    EXPECT_THAT(crowd.back().game->log.TakeErrors(), testing::IsEmpty());
    while (!crowd.empty()) crowd.pop_back();
}

INSTANTIATE_TEST_SUITE_P(Orders, Crowd, testing::Values("", "burst,late,shuffle"));

}  // namespace
