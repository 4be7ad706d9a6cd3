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

class Arrivals : public testing::TestWithParam<const char*> {
protected:
    Arrivals() {
        game.server->SetDelivery(sample::Delivery::Parse(GetParam()));
        game.Enter("Anna", 1);
    }

    static std::multiset<int64_t> Here() {
        std::multiset<int64_t> ids;
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
            if (actor != CoreEntry::gActorMgr()->MainPlayer) ids.insert(actor->ServerID);
        }
        for (const auto& object : CoreEntry::gEntityMgr()->GetAllEntities()) {
            if (!object.As<CampObj>()) ids.insert(object->ServerID);  // the scripts place those
        }
        return ids;
    }
    std::multiset<int64_t> Shown() const { return {game.role->seen.begin(), game.role->seen.end()}; }
    void EverybodyStandsOnce(const std::string& when) {
        SCOPED_TRACE(when);
        int frames = 0;
        game.Until(when, [&] { return ++frames > 3000 || (!game.role->seen.empty() && Here() == Shown()); });
        EXPECT_THAT(Here(), testing::ElementsAreArray(Shown()));
    }

    SampleGame game{immortal};
};

// The player gets his own profession, clothes and weapon, however late the server sends them.
TEST_P(Arrivals, ThePlayerIsHimself) {
    const PlayerData& own = PlayerData::Instance();
    auto Player = [] { return CoreEntry::gActorMgr()->MainPlayer; };
    game.Until("his profession", [&] { return own.Job() == 1; });
    game.Until(
        "his sword", [&] { return Player()->Outfit().Weapon.there == own.GetWeaponModelID(); }, 90);
    EXPECT_EQ(Player()->resid, own.GetDressModelID());
    EXPECT_EQ(Player()->ServerID, game.role->id);
    game.Until(
        "his skills", [&] { return !Player()->SkillBindsDict().empty(); }, 90);
}

TEST_P(Arrivals, EverybodyStandsOnce) {
    EverybodyStandsOnce("after the arrival");
    game.role->seen.clear();
    for (int frame = 0; frame < 100; ++frame) game.Step();
    EverybodyStandsOnce("when all are announced again");
    game.role->client->Close("the line is cut");
    game.Step();
    constexpr int32_t apple = 2;
    sample::Give(*game.world, *game.role, apple, 3);
    game.Until("the way back", [&] { return game.role->client && !game.role->client->IsClosed(); });
    game.Until("what he has got meanwhile",
               [&] { return BagData::Instance().GetItemNumber(0, apple) == sample::CountItems(*game.role, apple); });
    EverybodyStandsOnce("after the line was cut");
    constexpr int32_t watchman = 2;
    auto place = [] { return CoreEntry::gActorMgr()->GetActorByConfigID(watchman)->GetPosition(); };
    const engine::Vec3 before = place();
    game.Until("the watchman's round", [&] { return place() != before; });

    for (const sample::Map& map : game.world->maps) {
        sample::EnterMap(*game.world, *game.role, map.data->start);
        game.Until("the next map", [&] { return game.role->shown; });
        EverybodyStandsOnce("in map " + std::to_string(map.data->start.map));
    }
}

INSTANTIATE_TEST_SUITE_P(, Arrivals, testing::Values("", "late,shuffle", "burst,late,shuffle"));

}  // namespace
}  // namespace QEND
