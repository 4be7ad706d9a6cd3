// Players get stronger by playing, and their next fight shows it.
#include <gtest/gtest.h>

#include "combat/AutoAIMgr.h"
#include "core/LuaMgr.h"
#include "engine/text/Numbers.h"
#include "sample/SampleGame.h"
#include "server/Bag.h"
#include "server/Maps.h"

namespace QEND {
namespace {

// The things that a player does between two fights: he puts on the best equipment that he has found, and spends his
// gold.
constexpr const char* improve = R"(
    local QEND = Native.QEND
    local player, bags = QEND.PlayerData.Instance, QEND.PlayerData.Instance.BagData
    local Growth, Forge = require "Lua/Model/Growth", require "Lua/Model/Forge"
    local trains = {mount = true, mountPill = true, weapon = true, cloak = true, innerPower = true, treasure = true,
                    magicKey = true, realm1 = true, rank = true}
    for slot = 0, bags:GetBagInfo(0).Size - 1 do
        local item = bags:GetItemInfo(0, slot)
        local row = item and t_equip[item.ID]
        local worn = row and bags:GetItemInfo(1, row.pos)
        if row and (not worn or t_equip[worn.ID].quality < row.quality) then
            bags:SendSwapItemRequest(0, slot, 1, row.pos)
        elseif row then
            bags:SendSellItemRequest(0, slot)
        end
        if item and t_item[item.ID] and t_item[item.ID].main == 6 then Forge.InsertGem(item) end
    end
    for _, row in ipairs(Growth.rows) do
        if trains[row.name] and (not row.isFree or row.isFree()) then row.train() end
    end
    for _, pos in ipairs {0, 2} do Forge.StrengthenAction(pos).call() end
)";

// A place where a player of this level finds his match.
struct Ground {
    // The lowest level for this place. It holds until the level of the next row is reached.
    double level;
    sample::Place place;
};
// The rows must stay sorted by level and begin with level 1, because the search below takes the
// row before the first one that is too high. With no such row for a low level it would step in
// front of the array.
const Ground grounds[] = {
    {1, {1003, {45, 20}, 0}},  {3, {1003, {50, 42}, 0}},  {5, {1002, {38, 16}, 0}},
    {7, {1002, {40, 37}, 0}},  {9, {1008, {26, 18}, 0}},  {11, {1008, {38, 33}, 0}},
    {14, {1008, {53, 41}, 0}}, {16, {1008, {24, 56}, 0}}, {18, {1008, {55, 58}, 0}},
};

// After a quarter of an hour of fights a player is much stronger. GROW_SECONDS makes it longer: the table of an hour
// stands in docs/fights.md.
TEST(Growth, QuarterHourOfFightsStrengthensPlayer) {
    SampleGame game;
    game.Enter("Anna", 1);
    const char* setting = std::getenv("GROW_SECONDS");
    // These are seconds of game time, counted in steps of the loop below, not by a clock.
    const double seconds = setting ? engine::ParseOr(setting, 3600.0) : 900;
    constexpr int32_t strawMan = 110, hall = 110100001;
    sample::Role& role = *game.role;
    // Waits until the map is loaded, as measure() reads the things of role.map straight
    // afterwards.
    auto goTo = [&](const sample::Place& place) {
        sample::EnterMap(*game.world, role, place);
        game.Until("the next map", [&] { return role.hasLoadedMap && role.place.map == place.map; });
    };

    // Returns the average damage of his blows to a straw man.
    auto measure = [&] {
        goTo({hall, {30, 20}, 0});
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        // The health of each straw man when it was last seen, by its id.
        std::map<int64_t, double> health;
        double sum = 0;
        int blows = 0;
        game.Until("twenty blows", [&] {
            for (const sample::Thing& thing : role.map->things) {
                if (thing.configId != strawMan) continue;
                // A straw man seen for the first time has 0 in the table, so it passes as unhurt
                // and only its health is noted. If it then falls from 1000 to 940, that counts as
                // one blow of 60.
                const double before = std::exchange(health[thing.id], thing.Get(eaHp));
                // Health that stayed or rose is no blow, but the new value is already stored, so
                // the next loss is counted from there.
                if (before <= thing.Get(eaHp)) continue;
                sum += before - thing.Get(eaHp);
                ++blows;
            }
            return blows >= 20;
        });
        return sum / blows;
    };
    // The values are set from left to right, so power and life are read after the first
    // measurement, before any fight for growth.
    const double harm = measure(), power = role.Get(eaPower), life = role.Get(eaMaxHp);
    CoreEntry::gAutoAIMgr()->Config()->SetRelive(true);
    const Ground* ground = nullptr;
    double level = 0;
    int deaths = 0;
    std::cout << "| level | minutes | power | attack | life | falls |\n|---|---|---|---|---|---|\n";
    bool wasDead = false;
    // Each pass is a thirtieth of a second, so 900 seconds take 27000 passes. The time that goTo
    // waits isn't added.
    for (double now = 0, next = 0; now < seconds; now += 1.0 / 30) {
        game.Step();
        // A fall lasts many passes but counts once: wasDead is set at the first of them and
        // cleared only when he lives again.
        if (role.dead && !std::exchange(wasDead, true)) ++deaths;
        // While the automatic fight is on, getting up is left to it.
        if (role.dead && !CoreEntry::gAutoAIMgr()->AutoFight()) game.GetUp();
        if (!role.dead) wasDead = false;
        // The exchange returns the level of the last pass, so a row is printed only on a change.
        // As level starts at 0, the first pass prints the starting values.
        if (std::exchange(level, role.Get(eaLevel)) != role.Get(eaLevel))
            std::cout << engine::Format("| {0} | {1:0} | {2} | {3} | {4} | {5} |", role.Get(eaLevel), now / 60,
                                        role.Get(eaPower), role.Get(eaAtk), role.Get(eaMaxHp), deaths)
                      << std::endl;
        // A dead player does nothing here, and next stays in the past, so his turn comes in the
        // first pass after he gets up.
        if (now < next || role.dead) continue;
        next = now + 20;
        // At level 6 the first higher row is that of level 7, so the row of level 5 is taken. From
        // level 18 on none is higher, and the end less one is the last row.
        auto match = std::ranges::find_if(grounds, [&](const Ground& one) { return one.level > level; }) - 1;
        // Comparing maps alone isn't enough: the rows of levels 1 and 3 share map 1003 but differ
        // in position. The map is compared too, in case he is no longer where his ground is.
        if (std::exchange(ground, match) != match || role.place.map != match->place.map) goTo(match->place);
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        CoreEntry::gLuaMgr()->DoString(improve);
    }
    // He returns to the same hall, so both averages come from the same kind of target.
    const double grown = measure();
    std::cout << "level " << role.Get(eaLevel) << ", power " << power << " to " << role.Get(eaPower) << ", life "
              << life << " to " << role.Get(eaMaxHp) << ", a blow " << harm << " to " << grown << "\n";
    EXPECT_GT(role.Get(eaPower), power * 1.5);
    EXPECT_GT(role.Get(eaMaxHp), life * 1.2);
    EXPECT_GT(grown, harm * 1.5);
}

// A stone that another one has pushed out can be set again. There are two pieces for three stones.
TEST(Growth, ReplacedGemCanBeSetAgain) {
    constexpr int32_t ember = 30, frost = 31, sun = 32;
    SampleGame game;
    game.Enter("Anna", 1);
    for (const int32_t stone : {ember, frost, sun}) sample::Give(*game.world, *game.role, stone, 1);
    // Ember and frost fill both pieces, and sun is expected to push out ember. Ember then takes
    // the place of frost, which is set again last.
    for (const int32_t stone : {ember, frost, sun, ember, frost}) {
        const auto isSet = [&] {
            return std::ranges::any_of(game.role->items, [&](const sample::Item& item) {
                return item.bag == sample::BAG_GEMS && item.id == stone;
            });
        };
        // These steps let the game's own bag catch up with the server before the script looks
        // through its slots.
        for (int frame = 0; frame < 10; ++frame) game.Step();
        // Without this check, a stone that was never pushed out would end the wait below at once.
        EXPECT_FALSE(isSet());
        CoreEntry::gLuaMgr()->DoString(
            engine::Format("local bags = Native.QEND.PlayerData.Instance.BagData "
                           "for slot = 0, bags:GetBagInfo(0).Size - 1 do local item = bags:GetItemInfo(0, slot) "
                           "if item and item.ID == {0} then require('Lua/Model/Forge').InsertGem(item) end end",
                           stone));
        game.Until("stone " + std::to_string(stone), isSet, 90);
    }
}

}  // namespace
}  // namespace QEND
