// What a player gains by playing shows in his next fight.
#include <gtest/gtest.h>

#include "combat/AutoAIMgr.h"
#include "core/LuaMgr.h"
#include "engine/text/Numbers.h"
#include "sample/SampleGame.h"
#include "server/Maps.h"

namespace QEND {
namespace {

// What a player would do between two fights: he puts on the best that he has found, and spends his gold.
constexpr const char* improve = R"(
    local QEND = Native.QEND
    local player, bags = QEND.PlayerData.Instance, QEND.PlayerData.Instance.BagData
    local Growth, Forge = require "Lua/Model/Growth", require "Lua/Model/Forge"
    local trains = {mount = true, mountPill = true, weapon = true, cloak = true, innerPower = true, treasure = true}
    for slot = 0, bags:GetBagInfo(0).Size - 1 do
        local item = bags:GetItemInfo(0, slot)
        local row = item and t_equip[item.ID]
        local worn = row and bags:GetItemInfo(1, row.pos)
        if row and (not worn or t_equip[worn.ID].quality < row.quality) then bags:SendSwapItemRequest(0, slot, 1, row.pos) end
        if item and t_item[item.ID] and t_item[item.ID].main == 6 then Forge.SetGem(item) end
    end
    for _, row in ipairs(Growth.rows) do
        if trains[row.name] then row.train() end
    end
    for _, pos in ipairs {0, 2} do Forge.Strengthen(pos).call() end
)";

// A quarter of an hour of fights makes somebody else of him, and he feels it. GROW_SECONDS makes it longer.
TEST(Growth, IsFeltInTheNextFight) {
    SampleGame game;
    game.Enter("Anna", 1);
    const char* wish = std::getenv("GROW_SECONDS");
    const double lasts = wish ? engine::ParseOr(wish, 1800.0) : 900;
    constexpr int32_t strawMan = 110, hall = 110100001;
    sample::Role& role = *game.role;

    // What each of his blows does to a straw man.
    auto measure = [&] {
        sample::EnterMap(*game.world, role, {hall, {30, 20}, 0});
        game.Until("the hall", [&] { return role.shown && role.place.map == hall; });
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        std::map<int64_t, double> health;
        double sum = 0;
        int blows = 0;
        game.Until("twenty blows", [&] {
            for (const sample::Thing& thing : role.map->things) {
                if (thing.config != strawMan) continue;
                const double before = std::exchange(health[thing.id], thing.Get(eaHp));
                if (before <= thing.Get(eaHp)) continue;
                sum += before - thing.Get(eaHp);
                ++blows;
            }
            return blows >= 20;
        });
        return sum / blows;
    };
    const double harm = measure(), power = role.Get(eaPower), life = role.Get(eaMaxHp);
    sample::EnterMap(*game.world, role, {1003, {45, 20}, 0});
    game.Until("the meadow", [&] { return role.shown && role.place.map == 1003; });
    CoreEntry::gAutoAIMgr()->Config()->SetRelive(true);
    for (double now = 0, next = 0; now < lasts; now += 1.0 / 30) {
        game.Step();
        if (now < next) continue;
        next = now + 20;
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        CoreEntry::gLuaMgr()->DoString(improve);
    }
    const double grown = measure();
    std::cout << "level " << role.Get(eaLevel) << ", power " << power << " to " << role.Get(eaPower) << ", life "
              << life << " to " << role.Get(eaMaxHp) << ", a blow " << harm << " to " << grown << "\n";
    EXPECT_GT(role.Get(eaPower), power * 1.5);
    EXPECT_GT(role.Get(eaMaxHp), life * 1.2);
    EXPECT_GT(grown, harm * 1.5);
}

}  // namespace
}  // namespace QEND
