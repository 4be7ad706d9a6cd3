// The whole game beside the sample server: whoever the server shows the player stands in his world exactly once.
#include <gmock/gmock.h>

#include <set>

#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/EntityMgr.h"
#include "actor/PlayerObj.h"
#include "data/BagData.h"
#include "data/PlayerData.h"
#include "sample/SampleGame.h"
#include "scene/CampObj.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Delivery.h"
#include "server/Maps.h"

namespace QEND {
namespace {

// The dead stay for a while when the server has forgotten them, so nobody may die.
constexpr const char* immortal =
    "for _, monster in pairs(t_monster) do monster.attributes.MaxHP = monster.attributes.MaxHP + 1e9 end";

// Runs the client and a sample server together and compares two sets of ids: what stands in the
// client's world, and what the server notes in knownIds as known to the player. The constructor
// sets how messages are delivered before the player enters, so his arrival is already subject to
// it. Each test then advances the game with Until or Step, and ExpectServerObjectsOnce waits for
// the two sets to agree after each change.
class Arrivals : public testing::TestWithParam<const char*> {
protected:
    Arrivals() {
        game.server->SetDelivery(sample::Delivery::Parse(GetParam()));
        game.Enter("Anna", 1);
    }

    // A multiset keeps duplicates, so an object that was created twice makes the comparison fail.
    static std::multiset<int64_t> ClientIds() {
        std::multiset<int64_t> ids;
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
            if (actor != CoreEntry::gActorMgr()->MainPlayer) ids.insert(actor->ServerID);
        }
        for (const auto& object : CoreEntry::gEntityMgr()->GetAllEntities()) {
            if (!object.As<CampObj>()) ids.insert(object->ServerID);  // the scripts place those
        }
        return ids;
    }
    std::multiset<int64_t> ServerIds() const { return {game.role->knownIds.begin(), game.role->knownIds.end()}; }
    void ExpectServerObjectsOnce(const std::string& when) {
        SCOPED_TRACE(when);
        int frames = 0;
        // Giving up after 3000 frames also ends the wait, so that the comparison below can show
        // which ids differ. An empty knownIds doesn't count, or two empty worlds would agree at
        // once.
        game.Until(when,
                   [&] { return ++frames > 3000 || (!game.role->knownIds.empty() && ClientIds() == ServerIds()); });
        EXPECT_THAT(ClientIds(), testing::ElementsAreArray(ServerIds()));
    }

    SampleGame game{immortal};
};

// The player gets his own profession, clothes and weapon, however late the server sends them.
TEST_P(Arrivals, PlayerGetsOwnLookAndSkills) {
    const PlayerData& playerData = PlayerData::Instance();
    auto Player = [] { return CoreEntry::gActorMgr()->MainPlayer; };
    game.Until("his profession", [&] { return playerData.Job() == 1; });
    game.Until(
        "his sword", [&] { return Player()->Outfit().Weapon.loadedID == playerData.GetWeaponModelID(); }, 90);
    EXPECT_EQ(Player()->resid, playerData.GetDressModelID());
    EXPECT_EQ(Player()->ServerID, game.role->id);
    game.Until(
        "his skills", [&] { return !Player()->SkillBindsDict().empty(); }, 90);
}

TEST_P(Arrivals, AnnouncedObjectsAppearOnce) {
    ExpectServerObjectsOnce("after the arrival");
    // The server now believes that the player knows nothing, while his objects still stand in the
    // client. The hundred frames leave time for a second copy to appear before the sets are
    // compared.
    game.role->knownIds.clear();
    for (int frame = 0; frame < 100; ++frame) game.Step();
    ExpectServerObjectsOnce("when all are announced again");
    game.role->client->Close("the line is cut");
    game.Step();
    constexpr int32_t apple = 2;
    // The apples are given while the line is cut, so the client can only learn of them after the
    // way back.
    sample::Give(*game.world, *game.role, apple, 3);
    game.Until("the way back", [&] { return game.role->client && !game.role->client->IsClosed(); });
    game.Until("what he has got meanwhile",
               [&] { return BagData::Instance().GetItemNumber(0, apple) == sample::CountItems(*game.role, apple); });
    ExpectServerObjectsOnce("after the line was cut");
    constexpr int32_t watchman = 2;
    // Looks the actor up at each call, because the frames between may replace him.
    auto place = [] { return CoreEntry::gActorMgr()->GetActorByConfigID(watchman)->GetPosition(); };
    const engine::Vec3 before = place();
    game.Until("the watchman's round", [&] { return place() != before; });

    for (const sample::Map& map : game.world->maps) {
        sample::EnterMap(*game.world, *game.role, map.data->start);
        game.Until("the next map", [&] { return game.role->hasLoadedMap; });
        ExpectServerObjectsOnce("in map " + std::to_string(map.data->start.map));
    }
}

// Each string reaches Delivery::Parse through GetParam, so both tests run three times.
INSTANTIATE_TEST_SUITE_P(, Arrivals, testing::Values("", "late,shuffle", "burst,late,shuffle"));

}  // namespace
}  // namespace QEND
