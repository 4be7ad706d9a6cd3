/*
 * Turns the tables of the server's content into one `WorldData`. `WorldData::Read` drives the
 * work: it opens the tables, then hands rows to small readers that return plain structs, and it
 * stores these under their ids or in lists. Where one row names another by id, a reader checks it
 * against `Tables`, not against the world read so far, so most tables can be read in any order.
 * Maps are the exception: dungeons, quests, the arena, activities and guests look up their map in
 * the unfinished world, so the maps must be in it before them. A value that can't be used ends the
 * reading with an exception that tells where it stands, while notices without a text bring just a
 * warning.
 */
#include "server/WorldData.h"

#include <algorithm>
#include <ranges>
#include <stdexcept>

#include "data/EquipRecords.h"
#include "engine/base/Find.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"
#include "engine/text/XmlElement.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Tables.h"

namespace sample {
namespace {

// Names both tables because `Read` puts their rows into the one map `items`. An id may therefore
// come from either. An equipment row with the id of an item row replaces that item, as t_equip is
// read second.
constexpr const char* itemTables = "t_item|t_equip";

// `read` is a plain function pointer that gets nothing but the row, so it suits readers such as
// `ReadAttributes`. Those that also need `Tables` have loops of their own.
template <class T>
std::map<int32_t, T> ReadRows(const Row& table, T (*read)(const Row&)) {
    std::map<int32_t, T> all;
    for (const auto& [id, row] : table.Rows()) all.emplace(id, read(row));
    return all;
}

// Keeps the order of the list. An empty result means that nothing was written; `ReadHits` relies
// on that to look for a time elsewhere.
std::vector<double> ReadNumberList(const Row& list) {
    std::vector<double> numbers;
    for (const Row& number : list.Items()) numbers.push_back(number.Number());
    return numbers;
}

// Returns the numbers of a list such as "1108,1101". A failure names `cell` as its place.
std::vector<int32_t> ParseIds(const Row& cell, const std::string& list) try {
    std::vector<int32_t> ids;
    for (std::string_view id : engine::Split(std::string_view(list), ',')) {
        // Empty pieces are skipped, so an empty text gives an empty list, and "103,,4" gives the
        // same two numbers as "103,4". Callers that read by position must check the size first.
        if (!id.empty()) ids.push_back(engine::Parse<int32_t>(id));
    }
    return ids;
} catch (const engine::ParseError& failure) {
    // This handler has to leave by an exception: running off its end would be undefined behaviour,
    // as the function returns a value.
    cell.ThrowError(std::string(failure.what()) + "; write numbers with commas, such as \"1108,1101\"");
}

// Returns "103,4" for "103,4#104,2".
std::string FirstGroup(const std::string& groups) { return groups.substr(0, groups.find('#')); }

// Reads how many monsters or other things come at once; 1 when the column is missing.
int32_t ReadCount(const Row& row, std::string_view column) {
    // Tests the upper end alone: 1000 passes and 1001 is refused. Zero and negative numbers get
    // through, which is why `ReadEnemy` checks for at least 1 itself.
    const int32_t count = row.Int(column, 1);
    if (count > 1000)
        row.At(column).ThrowError("this is " + engine::ToText(row.Number(column)) + ", but can be 1000 at most");
    return count;
}

// Returns "a, b or c" for three names.
std::string JoinWithOr(std::vector<std::string> names) {
    // Needs two names or more: an empty list has no last name, and a single one would come out as
    // " or a". The list is taken by value because the last name is removed from it.
    const std::string last = names.back();
    names.pop_back();
    return engine::Join(names, ", ") + " or " + last;
}

// Translates a word of the content by a table of pairs, whose length the compiler deduces. A
// missing cell counts as the empty word. None of the tables here has that, so a missing word fails
// like a misspelt one, with the allowed words in the message.
template <class T, size_t count>
T ReadEnum(const Row& cell, const std::pair<std::string_view, T> (&words)[count]) {
    const std::string word = cell ? cell.Text() : "";
    const auto* found = engine::Find(words, word, &std::pair<std::string_view, T>::first);
    if (!found) {
        const auto names = std::views::keys(words);
        cell.ThrowInvalidValue(JoinWithOr({names.begin(), names.end()}));
    }
    return found->second;
}

// Reads attributes by the names of BaseAttr: {Attack = 5}, or {{"Attack", 5}} where the game shows them in this order.
Attributes ReadAttributes(const Row& row) {
    // The included list is expanded with BASIC_ATTR defined for the moment, so that its entries
    // become pairs of a name and a stat. An attribute added to that list can be used in the
    // content without a change here.
    constexpr std::pair<std::string_view, QEND::EStatType> names[] = {
#define BASIC_ATTR(name, property, type, stat) {#name, QEND::stat},
#include "actor/BasicAttr.def"
#undef BASIC_ATTR
    };
    Attributes attributes;
    // Both ways of writing attributes end here. A later value for the same attribute replaces the
    // earlier one, and the list is read after the named columns: {Attack = 5, {"Attack", 8}} gives
    // 8.
    auto add = [&](const Row& cell, const std::string& name, double value) {
        const auto* found = engine::Find(names, name, &std::pair<std::string_view, QEND::EStatType>::first);
        if (!found) cell.ThrowError("there is no attribute \"" + name + '"');
        attributes[found->second] = value;
    };
    for (const auto& [name, value] : row.Columns()) add(value, name, value.Number());
    for (const Row& gain : row.Items()) {
        const auto parts = gain.Items();
        // Must come before the parts are used by index below, since a shorter entry has no second
        // part.
        if (parts.size() != 2) gain.ThrowError("this must be a name and a number, such as {\"Crit\", 8}");
        add(gain, parts[0].Text(), parts[1].Number());
    }
    return attributes;
}

// --- Fights

// Reads the attributes of an entity that can be hurt. It begins with full health.
Attributes ReadFighterAttributes(const Row& row) {
    // Both checks apply only to a row that exists. Without one the attributes stay empty, and the
    // last step sets health and maximum health to 0, so a monster without `attributes` can be read
    // and is one that can't be hurt.
    Attributes attributes = ReadAttributes(row);
    if (row && !attributes.contains(QEND::eaMaxHp))
        row.ThrowError("MaxHP is missing; write one above 0, such as MaxHP = 100");
    if (row && attributes[QEND::eaMaxHp] <= 0)
        row.ThrowError("MaxHP is " + engine::ToText(attributes[QEND::eaMaxHp]) + ", but must be above 0");
    // Comes after the checks and replaces any health that the row itself gives: MaxHP = 100 leads
    // to a health of 100.
    attributes[QEND::eaHp] = attributes[QEND::eaMaxHp];
    return attributes;
}

ShieldData ReadShield(const Row& monster) {
    // "10000,1500,20": below 10000 ten-thousandths of his health, the bar of the boss shows a shield of 1500 for 20
    // seconds. The bar can show several such steps, with '#' between them. On this server a boss has only the first of
    // them.
    const auto parts = ParseIds(monster.At("boss_shield"), FirstGroup(monster.Text("boss_shield")));
    // Also the way out for a monster without a shield: an empty text gives no numbers at all.
    if (parts.size() < 3) return {};
    // The divisor has a decimal point because a division of integers would turn everything below
    // 10000 into 0. With it 5000 becomes 0.5. The monster's own column `shieldBelow`, when
    // present, goes before this share.
    return {monster.Number("shieldBelow", parts[0] / 10000.0), static_cast<double>(parts[1]),
            static_cast<double>(parts[2])};
}

// Fills most of the monster from single columns, then adds what comes in lists. Ids that stand in
// a text, such as `skill_id`, are parsed first and checked against their table afterwards, so that
// an unknown skill stops the start instead of a fight.
MonsterData ReadMonster(const Tables& tables, const Row& row) {
    MonsterData monster{.name = row.Text("name"),
                        .attributes = ReadFighterAttributes(row.At("attributes")),
                        .skills = ParseIds(row.At("skill_id"), row.Text("skill_id")),
                        .scale = row.Float("scale", 1),
                        .sightRange = row.Float("sees"),
                        .spares = row.Int("spares"),
                        .leash = row.Float("leash", 20),
                        .experience = row.Number("experience"),
                        .respawnSeconds = row.Number("returns", 15),
                        .drops = {},
                        .trophies = {},
                        .shield = ReadShield(row),
                        .baseMonster = tables.OptionalId(row, "young", "t_monster")};
    // Levels are kept among the attributes. This is set after they are read, so the column
    // `level`, or 1 without it, wins over a level written there.
    monster.attributes[QEND::eaLevel] = row.Number("level", 1);
    for (int32_t skill : monster.skills) tables.CheckRowExists(row.At("skill_id"), skill, "t_skill");
    // A drop needs just its item: {item = 5} stands for one piece of item 5 with a chance of 1.
    for (const Row& drop : row.At("drops").Items())
        monster.drops.push_back({tables.RequiredId(drop, "item", itemTables), drop.Number("chance", 1),
                                 drop.Int("least", 1), drop.Int("most", 1)});
    for (const Row& trophy : row.At("trophies").Items()) {
        monster.trophies.push_back(trophy.Int());
        tables.CheckRowExists(trophy, trophy.Int(), itemTables);
    }
    return monster;
}

// A skill without `sweeps` gets the empty displacement. Once the row is there, `way` is
// compulsory, because `ReadEnum` refuses a missing word.
DisplacementData ReadDisplacement(const Row& row) {
    constexpr std::pair<std::string_view, Displacement> kinds[] = {
        {"together", Displacement::Together}, {"behind", Displacement::Behind}, {"along", Displacement::Along}};
    if (!row) return {};
    return {ReadEnum(row.At("way"), kinds), row.Number("at"), row.Float("size"), row.Float("ahead")};
}

// Returns the area that the "range" of a row of t_effect stands for.
Area AreaOfEffect(const Row& effect) {
    // The position in this array is the number in the table: 0 and 1 both mean the target, 3 the
    // fan, 5 the surroundings. A new area has to go at the end, and the text of the error below
    // must follow.
    constexpr Area areas[] = {Area::Target, Area::Target, Area::Aim, Area::Fan, Area::Line, Area::Around};
    // The conversion to an unsigned type turns a negative number into a huge one, so the single
    // comparison below refuses -1 as well as 6.
    const auto range = static_cast<size_t>(effect.Int("range"));
    if (range >= std::size(areas)) effect.At("range").ThrowInvalidValue("0 to 5");
    return areas[range];
}

// The seconds after which the last hit of each skill lands, by its skillDisplayID.
using HitTimes = std::map<int32_t, double>;

// Relative to the content's directory. The error messages name it, too, so that the reader of a
// message knows which file to open.
constexpr const char* hitTimesFile = "Data/skill/SkillClassDisplayDesc.xml";

// Makes a lookup for `ReadHits`, once for all skills. The try block spans the whole function, as
// parsing the file and converting its numbers can both throw a `ParseError`.
HitTimes ReadHitTimes(const std::string& content) try {
    HitTimes times;
    const auto cells = engine::XmlElement::Parse(engine::files::ReadText(content + '/' + hitTimesFile));
    for (const auto& skill : cells.Children("skill")) {
        // Every further <damage> overwrites the time before it. A skill with the hit times 0.2 and
        // 0.6, in this order, keeps 0.6. A skill without <damage> gets no entry, which `ReadHits`
        // tells apart from a hit at 0.
        for (const auto& cell : skill.Children("damage"))
            times[skill.Number("skillID", 0)] = cell.Number("hitTime", 0.0);
    }
    return times;
} catch (const engine::ParseError& failure) {
    // Puts the file's name in front of the parser's message. Exceptions of other types pass
    // through unchanged.
    throw std::runtime_error(hitTimesFile + (": " + std::string(failure.what())));
}

// Decides when a skill hits. Times in the row itself come first; otherwise the game's display data
// gives a single hit. If display 1101 has its last hit at 0.4, a row with `power` and that display
// gets {0.4}.
std::vector<double> ReadHits(const Row& row, const HitTimes& times) {
    auto hits = ReadNumberList(row.At("hits"));
    // A skill with neither power nor buff has nothing to land, so it may stay without hits and
    // needs no display. This lets skills that just call a helper or raise another skill do without
    // both.
    if (!hits.empty() || !(row.Has("power") || row.Has("buff"))) return hits;
    const int32_t display = row.Int("skillDisplayID");
    if (display == 0) row.ThrowError("this needs a skillDisplayID, or when it hits, in seconds, such as hits = {0.4}");
    // Null means that the display has no time. A time of 0 is valid, so the pointer is tested and
    // not the number.
    const double* time = engine::Find(times, display);
    if (!time)
        row.ThrowError(
            engine::Format("{0} has no <damage hitTime=\"...\"> for its skillDisplayID {1}; add one, or write in "
                           "this row when it hits, in seconds, such as hits = {{0.4}}",
                           hitTimesFile, display));
    return {*time};
}

// Builds a skill in layers. First the game's own columns `e_type_1` and `e_type_2` give the area
// and the dash, partly by way of t_effect. Then the server's columns, such as `area`, `size` and
// `most`, replace what they name. The order matters, since the values of the first layer serve as
// defaults for the second.
SkillData ReadSkill(const Tables& tables, const HitTimes& times, int32_t id, const Row& row) {
    constexpr std::pair<std::string_view, Area> areas[] = {
        {"target", Area::Target}, {"caster", Area::Caster}, {"around", Area::Around}, {"fan", Area::Fan},
        {"aim", Area::Aim},       {"line", Area::Line},     {"chain", Area::Chain},   {"friends", Area::Friends}};
    // Values of the columns `e_type_1` and `e_type_2`.
    constexpr int32_t damagesArea = 1, affectsCaster = 2, movesCaster = 3;
    SkillData skill{};
    skill.id = id;
    // Holds for skills that do not damage an area: they work on the caster or on one target. For
    // `damagesArea` the effect's row replaces the area, the size, the angle and the number of
    // targets.
    skill.area = row.Int("e_type_1") == affectsCaster ? Area::Caster : Area::Target;
    skill.maxTargets = 1;
    if (row.Int("e_type_1") == damagesArea) {
        const Row effect = tables.RequiredRow(row, "effect_1", "t_effect");
        skill.area = AreaOfEffect(effect);
        skill.size = effect.Float("distance");
        skill.angle = effect.Float("angle", 360);
        skill.maxTargets = effect.Int("max_num", 1);
    }
    // Looks at the second effect, whatever the first is, so a skill can both strike and dash. A
    // `skill_param` that is not a number gives a dash of 0 rather than an error.
    if (row.Int("e_type_2") == movesCaster)
        skill.dashDistance =
            engine::ParseOr<float>(tables.RequiredRow(row, "effect_2", "t_effect").Text("skill_param"), 0);
    if (row.Has("area")) skill.area = ReadEnum(row.At("area"), areas);
    // The value found so far is the default: with a distance of 6 in t_effect and no `size` here,
    // the size stays 6.
    skill.size = row.Float("size", skill.size);
    skill.angle = row.Float("angle", skill.angle);
    skill.maxTargets = row.Int("most", skill.maxTargets);
    // Three sources in turn: the server's `reach`, then the game's `min_dispk`, then 3.
    skill.reach = row.Float("reach", row.Float("min_dispk", 3));
    skill.job = row.Int("job");
    skill.requiredForm = tables.OptionalId(row, "form", "t_change");
    skill.requiredVipLevel = row.Int("vip");
    skill.map = tables.OptionalId(row, "map", "t_map");
    skill.level = row.Int("needLvl", 1);
    skill.isFollowUp = row.Bool("follows");
    skill.group = row.Int("group_cd_id");
    // The game's columns `cd`, `group_cd` and `skill_end` hold milliseconds, while the world
    // counts in seconds: 5000 becomes 5. The server's own columns, such as `lasts`, are in seconds
    // already.
    skill.cooldown = row.Number("cd") / 1000;
    skill.groupCooldown = row.Number("group_cd") / 1000;
    skill.power = row.Number("power");
    skill.hits = ReadHits(row, times);
    const double ends = row.Number("skill_end") / 1000;
    // `lasts` wins; then a `skill_end` above 0, so 1200 gives 1.2; otherwise a cast takes 1
    // second. A `skill_end` of 0 counts as not given, so such a skill doesn't end the moment it
    // begins.
    skill.castSeconds = row.Number("lasts", ends > 0 ? ends : 1);
    skill.prepares = row.Number("prepares");
    skill.breaks = row.Number("breaks");
    skill.buff = tables.OptionalId(row, "buff", "t_buff");
    skill.ownBuff = tables.OptionalId(row, "ownBuff", "t_buff");
    skill.pushDistance = row.Float("push");
    // The second part of the text is the one that counts: "1#2.5" gives 2.5, and a second part
    // that is no number gives 0. With a single part the field keeps the value from `skill{}`.
    if (const auto knockbacks = engine::Split(row.Text("knockback"), '#'); knockbacks.size() > 1)
        skill.deathKnockback = engine::ParseOr(knockbacks[1], 0.0f);
    skill.falls = row.Number("falls");
    skill.helper = tables.OptionalId(row, "helper", "t_monster");
    skill.helpers = ReadCount(row, "helpers");
    skill.helpersStay = row.Number("helpersStay", 20);
    skill.projectileSpeed = row.Number("travels");
    skill.displacement = ReadDisplacement(row.At("sweeps"));
    skill.isMagicKeySkill = row.Bool("ofKey");
    // Has to follow the reading of the hits. `ReadHits` allows an empty list for skills without
    // power and buff, but for a magic key's skill that is an error.
    if (skill.isMagicKeySkill && skill.hits.empty()) row.ThrowError("a magic key's skill needs \"power\" or \"buff\"");
    skill.raises = tables.OptionalId(row, "raises", "t_skill");
    skill.price = row.Price("price");
    skill.gains = ReadAttributes(row.At("gains"));
    return skill;
}

// The defaults describe a buff that lasts a second and changes nothing. The speed is a factor, so
// its default is 1 and not 0.
BuffData ReadBuff(const Tables& tables, const Row& row) {
    return {.seconds = row.Number("seconds", 1),
            .stuns = row.Bool("holds"),
            .roots = row.Bool("roots"),
            .silences = row.Bool("idles"),
            .disarms = row.Bool("disarms"),
            .hides = row.Bool("hides"),
            .speedFactor = row.Number("speed", 1),
            .guards = row.Number("guards"),
            .hurts = row.Number("hurts"),
            .reviveHealthShare = row.Number("revives"),
            .transformationId = tables.OptionalId(row, "becomes", "t_change")};
}

FightRules ReadFight(const Tables& tables, const Row& row) {
    auto number = [&](std::string_view name) { return row.At(name).Number(); };
    // The row itself isn't needed, just the check. A pet is optional, but once one is set,
    // `petFights` becomes compulsory, which the `OptionalId` below would not enforce.
    if (row.Int("pet")) tables.RequiredRow(row, "petFights", "t_monster");  // throws if the pet has no row to fight by
    return {.hitChance = number("hitChance"),
            .hitChancePerPoint = number("hitShare"),
            .critChancePerPoint = number("critShare"),
            .critFactor = number("critTimes"),
            .damageSpread = number("spread"),
            .halvingDefence = number("defence"),
            .recoveryPerSecond = number("recovers"),
            .fightSeconds = number("fightLasts"),
            .bodySeconds = number("bodyStays"),
            .dropSeconds = number("dropStays"),
            .pickUpReach = static_cast<float>(number("pickUpReach")),
            .stunImmunitySeconds = row.Number("steady"),
            .revivalBuff = tables.OptionalId(row, "protects", "t_buff"),
            .pet = tables.OptionalId(row, "pet", "t_hero"),
            .petMonster = tables.OptionalId(row, "petFights", "t_monster")};
}

// --- Items

ItemData ReadItem(const Tables& tables, const Row& row, bool isWorn) {
    // Reads rows of both item tables; `isWorn` tells that this one is from t_equip.
    constexpr int32_t money = 3, gem = 6;  // values of the column "main"
    // Things that aren't worn get the slot -1, so 0 remains a real slot. The check below compares
    // just the upper end and lets -1 pass.
    const int32_t slot = isWorn ? row.Int("pos") : -1;
    if (slot >= QEND::PlayerEquipPos::Count) row.At("pos").ThrowInvalidValue("0 to 9");
    const int32_t stack = row.Int("repeats", 1);
    if (stack < 1) row.At("repeats").ThrowInvalidValue("1 or more");
    // `use_param_1` is a percentage, so 30 becomes a share of 0.3 of the health, and `cd` is in
    // milliseconds. The remaining numbers are taken as they stand.
    return {.maxStack = stack,
            .price = engine::ToInt(row.Price("price")),
            .isMoney = row.Int("main") == money,
            .healShare = row.Number("use_param_1") / 100,
            .cooldown = row.Number("cd") / 1000,
            .cooldownGroup = row.Int("groupcd"),
            .slot = slot,
            .requiredLevel = row.Int("level", 1),
            .gains = ReadAttributes(row.At("gains")),
            .magicKey = tables.OptionalId(row, "magicKey", "t_magicKeyDataNew"),
            .wing = row.Int("link_param"),
            .set = tables.OptionalId(row, "set", "t_equipgroup"),
            .isGem = row.Int("main") == gem,
            .mount = tables.OptionalId(row, "ride", "t_horseskn"),
            .mountSeconds = row.Int("rideLasts")};
}

void ReadBags(const Tables& tables, WorldData& world) {
    const Row row = tables.At("ConfigData.ItemConfig");
    // Sets the whole map, so it must come before the loop over `Sizes`, which adds bags or
    // replaces these two sizes.
    world.startBagSizes = {{BAG_COMMON, row.Int("BagInitSize")}, {BAG_STORAGE, row.Int("StorageInitSize")}};
    for (const auto& [bag, size] : row.At("Sizes").Rows()) world.startBagSizes[bag] = size.Int();
    for (const Row& item : row.At("Start").Items())
        world.startItems.push_back({tables.RequiredId(item, "item", itemTables), item.Int("count", 1)});
    world.slotPrice = row.Price("SlotPrice");
    // Every row writes the same field, so the last one read decides. `autoTime` is in minutes: 5
    // gives 300 seconds for each slot.
    for (const auto& [id, slot] : tables.At("t_packetcost").Rows())
        world.secondsPerBagSlot = slot.Number("autoTime") * 60;
}

// Fills the attributes with which a role of each profession begins. They go through the same
// checks as a monster's, so a profession without MaxHP is refused.
void ReadJobs(const Tables& tables, WorldData& world) {
    const Row items = tables.At("ConfigData.ItemConfig");
    for (const auto& [job, info] : tables.At("t_playerinfo").Rows()) {
        Attributes& first = world.jobAttributes[job] = ReadFighterAttributes(info.At("attributes"));
        // Leaves a speed from the row alone and puts in 4 where none is given. Gold and gems below
        // are assigned instead, so the values of ItemConfig always win over the row.
        first.try_emplace(QEND::eaSpeed, 4);
        first[QEND::eaUnbindGold] = items.Number("StartGold");
        first[QEND::eaUnbindMoney] = items.Number("StartGems");
    }
    if (world.jobAttributes.empty())
        throw std::runtime_error("t_playerinfo is missing or has no rows; add at least one profession");
}

EquipmentData ReadEquipment(const Tables& tables) {
    EquipmentData data;
    // Without t_forge the data keep their initial values. This assignment replaces the whole
    // struct, so the sets have to be filled after it or they would be lost.
    if (const Row row = tables.At("t_forge"); !row.Columns().empty())
        data = {.slotLevelDivisor = row.At("strengthens").Number(),
                .slotLevelPrice = row.At("price").Price(),
                .maxSlotLevel = row.Int("most"),
                .gainsPerRefinePoint = ReadAttributes(row.At("refines")),
                .refinePrice = row.At("refinePrice").Price(),
                .maxRefinePoints = row.At("refineMost").Number()};
    // Two levels of keys: the id of the set, then the number of the row within its `gains`.
    for (const auto& [id, set] : tables.At("t_equipgroup").Rows())
        data.sets[id] = ReadRows(set.At("gains"), ReadAttributes);
    return data;
}

// --- How roles grow

CrownData ReadCrown(const Tables& tables, int32_t id, const Row& row) {
    // Puts a crown together from three places under one id: the crown that must come before it
    // from CrownConfig, map and boss from its row of t_crownboss, and the gifts from t_growth.
    CrownData crown{.requiredCrown = tables.At("ConfigData.CrownConfig.CrownCfg").At(id).Int("FrontID"),
                    .map = tables.RequiredId(row, "mapId", "t_map"),
                    .boss = tables.RequiredId(row, "bossId", "t_monster"),
                    .gifts = {}};
    // The part's name is made from the id: crown 3 has its gifts in t_growth.crown3.
    crown.gifts = ReadRows(tables.At("t_growth.crown" + std::to_string(id)).At("gifts"), ReadAttributes);
    return crown;
}

GrowthData ReadGrowth(const Tables& tables) {
    GrowthData growth;
    const Row levels = tables.At("ConfigData.LevelConfig"), trained = tables.At("t_growth");
    growth.worldLevel = levels.Int("worldLevel");
    growth.gains = ReadAttributes(levels.At("gains"));
    growth.powerPerPoint = ReadAttributes(levels.At("power"));
    // The costs go into a plain list without their level, so a cost is known by its position and
    // the rows must have no gaps.
    for (const auto& [level, row] : tables.At("t_lvup").Rows())
        growth.levelExperience.push_back(row.At("exp").Number());
    // With 100 rows, 99 costs remain. The test is needed because `pop_back` on an empty list is
    // undefined.
    if (!growth.levelExperience.empty()) growth.levelExperience.pop_back();  // nobody grows beyond the last
    for (const auto& [name, row] : trained.Columns()) {
        // t_growth also has parts of other shapes, such as `companion`, which are read by name
        // further down. A part counts as training when it has `most`.
        if (!row.Has("most")) continue;
        // The steps are the distance between the first and the highest value: `first` = 1 and
        // `most` = 10 leave 9 steps. The part's name becomes the key.
        growth.training[name] = {.requiredLevel = row.Int("level"),
                                 .maxSteps = row.Int("most") - row.Int("first"),
                                 .price = row.Price("price"),
                                 .priceIncrease = row.Number("dearer"),
                                 .item = tables.OptionalId(row, "item", itemTables),
                                 .rankPoints = row.Int("points"),
                                 .gains = ReadAttributes(row.At("gains")),
                                 .powerModule = row.Int("power")};
    }
    growth.companionGains = ReadAttributes(trained.At("companion").At("out"));
    // Pairs each list with the part of t_growth that fills it, so one loop serves both. The
    // pointers lead into the local `growth`, which outlives the loop.
    for (auto [steps, table] :
         {std::pair(&growth.weaponLookSteps, "weaponLook"), std::pair(&growth.cloakLookSteps, "cloakLook")}) {
        for (double step : ReadNumberList(trained.At(table).At("looks"))) steps->push_back(engine::ToInt(step));
    }
    for (const auto& [node, row] : tables.At("t_dianfengnode").Rows())
        growth.realmGains[node] = ReadAttributes(trained.At("realm" + std::to_string(node)).At("gains"));
    for (const auto& [id, row] : tables.At("t_crownboss").Rows()) growth.crowns[id] = ReadCrown(tables, id, row);
    return growth;
}

// --- Quests, the day's work, and guilds

// Returns the start of the map that a row has to name.
const Place& RequiredMapStart(const WorldData& world, const Tables& tables, const Row& row) {
    // Fails unless the table has the map, so the pointer from `FindMap` on the next line can be
    // followed without a test. This holds only when all rows of t_map are in `world.maps`. The
    // result is a reference into that list: copy it before maps are added.
    tables.RequiredRow(row, "map", "t_map");
    return world.FindMap(row.Int("map"))->start;
}

// Calls itself for the entries of `grown`. Each of them is a complete reward that takes nothing
// over from the first: an entry with just a level and gold brings no item, even if the first
// reward has one.
RewardData ReadReward(const Tables& tables, const Row& row) {
    if (!row) return {};
    RewardData reward{.gold = row.Number("gold"),
                      .experience = row.Number("experience"),
                      .item = tables.OptionalId(row, "item", itemTables),
                      .items = row.Int("items", 1),
                      .vip = row.Number("vip"),
                      .level = row.Int("level", 1)};
    for (const Row& later : row.At("grown").Items()) reward.grown.push_back(ReadReward(tables, later));
    return reward;
}

// Reads the "questGoals" of a row: "103,4".
void ReadGoal(const Tables& tables, const Row& row, QuestData& quest) {
    // Each goal, with the table in which its ids stand.
    constexpr std::pair<Goal, const char*> kinds[] = {{Goal::Talk, nullptr},          {Goal::Kill, "t_monster"},
                                                      {Goal::Gather, "t_collection"}, {Goal::Bring, itemTables},
                                                      {Goal::Reach, "t_map"},         {Goal::Dungeon, "t_monster"}};
    // Any number can be cast to `Goal`, so the value means nothing until the search below has
    // found it among the kinds.
    quest.goal = static_cast<Goal>(row.Int("kind"));
    const auto* kind = engine::Find(kinds, quest.goal, &std::pair<Goal, const char*>::first);
    if (!kind) {
        // The message lists the kinds from the table itself, so it stays right when a kind is
        // added.
        std::vector<std::string> numbers;
        for (const auto& [goal, table] : kinds) numbers.push_back(std::to_string(static_cast<int>(goal)));
        row.At("kind").ThrowInvalidValue(JoinWithOr(numbers) + " on this server");
    }
    Row goals = row.At("questGoals");
    if (goals.Text().find('#') != std::string::npos)
        goals.ThrowError("this has several goals, but on this server a quest can have only one, such as \"103,4\"");
    auto parts = ParseIds(goals, goals.Text());
    // A dungeon quest names its monster indirectly. "7" leads to row 7 of t_dungeon_quest, and a
    // `monster` of "103,4#104,2" there makes 103 the target and 4 the count. `goals` moves to that
    // cell as well, so the errors below point to the text that was really parsed.
    if (quest.goal == Goal::Dungeon) {
        if (parts.empty()) goals.ThrowError("this is empty; write the id of a row of t_dungeon_quest");
        tables.CheckRowExists(goals, parts[0], "t_dungeon_quest");
        goals = tables.At("t_dungeon_quest").At(parts[0]).At("monster");
        parts = ParseIds(goals, FirstGroup(goals.Text()));  // the game loads the monsters of all groups ahead
    }
    // A quest of talking may do without a target; it then keeps the 0 that `ReadQuests` has put
    // in.
    if (quest.goal != Goal::Talk && parts.empty())
        goals.ThrowError("this is empty; write an id and how many, such as \"103,4\"");
    if (!parts.empty()) quest.targetId = parts[0];
    quest.count = parts.size() > 1 ? parts[1] : 1;
    // The goal of talking has no table, so its target is not checked.
    if (kind->second) tables.CheckRowExists(goals, quest.targetId, kind->second);
}

// Reads one of the quest tables and appends to `quests` in the order of the rows. The goal is read
// before `given` and `place`, because it decides whether they are allowed or needed.
void ReadQuests(const Tables& tables, const char* table, const WorldData& world, std::vector<QuestData>& quests) {
    for (const auto& [id, row] : tables.At(table).Rows()) {
        QuestData quest{.id = id,
                        .requiredLevel = row.Int("level", 1),
                        .goal = Goal::Talk,
                        .targetId = 0,
                        .count = 1,
                        .givesItem = row.Bool("given"),
                        .place = {},
                        .radius = 0,
                        .finishNpc = tables.OptionalId(row, "finishNpc", "t_npc"),
                        .reward = ReadReward(tables, row.At("reward"))};
        ReadGoal(tables, row, quest);
        if (quest.givesItem && quest.goal != Goal::Bring)
            row.At("given").ThrowError("only quests of kind 5 (bring) can have \"given\"");
        if (quest.goal == Goal::Reach || quest.goal == Goal::Dungeon) {
            const Row place = row.At("place");
            // First the whole start of the map, with its facing. For `Goal::Reach` the point is
            // then replaced by x and z, while a dungeon quest keeps the start itself. Other goals
            // have no place and a radius of 0.
            quest.place = RequiredMapStart(world, tables, place);
            quest.radius = place.Float("within", 5);
            if (quest.goal == Goal::Reach) quest.place.at = {place.At("x").Float(), place.At("z").Float()};
        }
        quests.push_back(quest);
    }
}

// Reads chests that open at a number of points, which stands in the column `points`.
std::vector<ChestData> ReadChests(const Tables& tables, const char* table, const char* points) {
    // The column is a parameter because the tables differ: t_wantedbox counts in `score`,
    // t_daychest and t_routechest in `points`.
    std::vector<ChestData> chests;
    for (const Row& row : tables.At(table).Items())
        chests.push_back({row.Int("id"), row.Int(points), ReadReward(tables, row.At("reward"))});
    return chests;
}

void ReadDailyTasks(const Tables& tables, WorldData& world) {
    // A row without `count` and `score` counts as 1 for both, and `monster_id` may be left out,
    // but one that is given must exist.
    for (const auto& [id, row] : tables.At("t_fengyao").Rows())
        world.wanted.push_back({.id = id,
                                .requiredLevel = row.Int("level", 1),
                                .monster = tables.OptionalId(row, "monster_id", "t_monster"),
                                .count = row.Int("count", 1),
                                .score = row.Int("score", 1),
                                .reward = ReadReward(tables, row.At("reward"))});
    for (const auto& [id, row] : tables.At("t_dailyActivy").Rows())
        world.dailyTasks.push_back({id, row.Int("openMaxNum", 1), row.Int("points", 1)});
    world.wantedBoxes = ReadChests(tables, "t_wantedbox", "score");
    world.chests = ReadChests(tables, "t_daychest", "points");
}

void ReadGuildRules(const Tables& tables, WorldData& world) {
    for (const Row& row : tables.At("t_guildpray").Items())
        world.prayers.push_back({row.Price("price"), ReadReward(tables, row.At("reward"))});
    for (const Row& row : tables.At("t_guildlesson").Items())
        world.guildLessons.push_back(ReadAttributes(row.At("gains")));
    const Row cost = tables.At("t_guildcost");
    // `raise`, `teach` and `daily` have prices to fall back on, so a content without t_guildcost
    // still gets 500, 200 and 20 for them.
    world.guildCost = {.foundGuild = cost.Price("found"),
                       .refineAid = cost.Price("refineAid"),
                       .raiseAid = cost.Price("raiseAid"),
                       .raiseGuild = cost.Price("raise", 500),
                       .raiseSkill = cost.Price("teach", 200),
                       .learnSkill = engine::ToInt(cost.Price("lesson")),
                       .dailyGold = cost.Price("daily", 20)};
}

// --- Places

engine::Vec2 ReadPoint(const Row& row) {
    // Tested apart from the length, so that somebody who forgot the point gets another message
    // than somebody who wrote three numbers.
    if (!row) row.ThrowError("this is missing; write x and z, such as {30, 7}");
    const auto numbers = row.Items();
    if (numbers.size() != 2) row.ThrowError("this must be x and z, such as {47, 27}");
    return {numbers[0].Float(), numbers[1].Float()};
}

// The map comes from the caller and the point from the column `position`, but the facing is always
// the column `facing` of the same row. Two places read from one row therefore share it.
Place ReadPlace(const Row& row, int32_t map, const char* position = "at") {
    return {map, ReadPoint(row.At(position)), row.Float("facing")};
}

ThingData ReadThing(const Tables& tables, const Row& row, int32_t map) {
    struct Kind {
        const char *column, *table;  // a row with this column is such a thing, and names a row of this table
        QEND::EnEntType kind;
    };
    // The order counts: the first column that the row has decides what it is. A row with both
    // `npc` and `monster` is an npc. A likeness takes its data from t_monster, but appears as a
    // virtual player.
    constexpr Kind kinds[] = {{"npc", "t_npc", QEND::EnEntType_NPC},
                              {"monster", "t_monster", QEND::EnEntType_Monster},
                              {"portal", "t_portal", QEND::EnEntType_StaticObj},
                              {"collection", "t_collection", QEND::EnEntType_GatherObj},
                              {"trap", "t_trap", QEND::EnEntType_Trap},
                              {"cart", "t_kuafubiaoche", QEND::EnEntType_BiaoChe},
                              {"likeness", "t_monster", QEND::EntType_VirtualPlayer}};
    // Points into `kinds`, or is null when the row has none of the columns; the error below then
    // ends the function before the pointer is used.
    const Kind* kind = engine::FindIf(kinds, [&](const Kind& each) { return row.Has(each.column); });
    if (!kind) row.ThrowError("this needs one of npc, monster, portal, collection, trap, cart, likeness");
    ThingData thing{};
    thing.kind = kind->kind;
    thing.config = tables.OptionalId(row, kind->column, kind->table);
    thing.spawnPlace = ReadPlace(row, map);
    thing.count = ReadCount(row, "count");
    thing.spread = row.Float("spread");
    thing.name = row.Text("name");
    thing.job = row.Int("job", 1);
    for (const Row& point : row.At("path").Items()) thing.path.push_back(ReadPoint(point));
    thing.speed = row.Number("speed");
    thing.reuseSeconds = row.Number("rests", 10);
    thing.trapAttack = row.Number("attack");
    thing.skill = tables.OptionalId(row, "skill", "t_skill");
    // Makes sure that the row behind the id exists, whatever the kind. Gathered things and portals
    // take further values from it, while `row` describes this one copy in its map.
    const Row data = tables.RequiredRow(row, kind->column, kind->table);
    if (thing.kind == QEND::EnEntType_Trap && !thing.skill)
        row.ThrowError("a trap needs \"skill\", the id of a row of t_skill");
    if (thing.kind == QEND::EnEntType_GatherObj) {
        thing.item = tables.OptionalId(data, "item", itemTables);
        // Milliseconds in the table: 3000 becomes 3 seconds of gathering.
        thing.gatherSeconds = data.Number("cast_time") / 1000;
    }
    if (thing.kind == QEND::EnEntType_StaticObj) {
        thing.requiredLevel = data.Int("limitLv");
        thing.spawnPlace.facing = 0;  // the row's facing is for players who arrive at `to`
        // A portal may lack `to`. When it has one, the map of arrival comes from the portal's own
        // row in t_portal, and the point from here.
        if (row.Has("to")) thing.to = ReadPlace(row, tables.RequiredId(data, "targetMap", "t_map"), "to");
    }
    return thing;
}

std::vector<ThingData> ReadThings(const Tables& tables, const Row& row, int32_t map) {
    std::vector<ThingData> things;
    for (const Row& thing : row.Items()) things.push_back(ReadThing(tables, thing, map));
    return things;
}

// Reads a monster or a likeness that players have to defeat.
ThingData ReadEnemy(const Tables& tables, const Row& row, int32_t map) {
    // Catches the plain mistake before anything is read. The second check is still needed: a row
    // with both `npc` and `monster` passes this one, but `ReadThing` makes it an npc.
    if (!row.Has("monster") && !row.Has("likeness")) row.ThrowError("this needs monster or likeness");
    ThingData enemy = ReadThing(tables, row, map);
    if (!UsesMonsterData(enemy.kind) || enemy.count < 1)
        row.ThrowError("this must be a monster or a likeness, and count at least 1");
    return enemy;
}

MapData ReadMap(const Tables& tables, int32_t id, const Row& row) {
    const bool isDungeon = row.Has("ground");
    // The ground of a dungeon stands in t_ground and brings start, things, gates and rooms. The
    // rest, such as `pkMode` and `path`, stays in the map's own row. Places get the map's id, not
    // the ground's, so several maps can share one ground.
    const Row ground = isDungeon ? tables.RequiredRow(row, "ground", "t_ground") : row;
    MapData map{.start = ReadPlace(ground, id, "start"),
                .pkMode = row.Int("pkMode"),
                .activityId = row.Int("activity"),
                .things = ReadThings(tables, ground.At("things"), id)};
    map.peaceful = row.Bool("peaceful");
    map.isDungeon = isDungeon;
    map.gridFile = row.Text("path");
    for (const Row& gate : ground.At("gates").Items())
        map.gates.push_back({gate.Int("after"), ReadPoint(gate.At("from")), ReadPoint(gate.At("to"))});
    for (const Row& room : ground.At("rooms").Items())
        map.rooms.push_back({ReadPoint(room.At("from")), ReadPoint(room.At("to"))});
    return map;
}

// Reads the waves of monsters that wait in a dungeon.
void ReadWaves(const Tables& tables, const Row& row, DungeonData& dungeon) {
    // Needed for the grown dungeons, which begin as copies of the first one: without it their
    // waves would be added to the copied ones.
    dungeon.waves.clear();
    for (const Row& wave : row.At("waves").Items()) {
        auto& enemies = dungeon.waves.emplace_back();
        // Takes the map from the dungeon's start, so the start must be set before this is called.
        for (const Row& enemy : wave.Items()) enemies.push_back(ReadEnemy(tables, enemy, dungeon.start.map));
        if (enemies.empty()) wave.ThrowError("a wave is a list, such as {{monster = 101, at = {9, 9}}}");
    }
    if (dungeon.waves.empty()) row.ThrowError("\"waves\" is missing or empty; write who is to be fought");
}

// Returns whether a message has room for this chest of the route, or this chapter for resources.
bool FitsInMessage(int32_t number) { return number >= 1 && number <= 11; }

// `layer` is a part of the row with ground of its own, or the row itself.
DungeonData ReadDungeon(const Tables& tables, const Row& row, const Row& layer, int32_t id, const WorldData& world) {
    // Reads kind, map, level and tries from `row`, but time, stars, reward and waves from `layer`.
    // For a dungeon without layers both are the same row.
    constexpr std::pair<std::string_view, DungeonKind> kinds[] = {
        {"route", DungeonKind::Route},   {"boss", DungeonKind::Boss},         {"waves", DungeonKind::Waves},
        {"secret", DungeonKind::Secret}, {"treasure", DungeonKind::Treasure}, {"resources", DungeonKind::Resources},
        {"rides", DungeonKind::Rides},   {"beasts", DungeonKind::Beasts}};
    DungeonData dungeon{.kind = ReadEnum(row.At("kind"), kinds),
                        .id = id,
                        .start = RequiredMapStart(world, tables, row),
                        .level = row.Int("level", 1),
                        .tries = row.Int("tries", 3),
                        .timeLimit = layer.Number("lasts", 300),
                        .starTimes = ReadNumberList(layer.At("stars")),
                        .reward = ReadReward(tables, layer.At("reward")),
                        .waves = {}};
    // The chapter is what remains of the id after the division: 10001 belongs to chapter 1. Other
    // kinds have no such limit.
    if (dungeon.kind == DungeonKind::Resources && !FitsInMessage(id / idsPerChapter))
        row.ThrowError("its id is " + std::to_string(id) +
                       ", but must be a chapter from 1 to 11 with four more digits, such as 10001");
    // Ids are unique within a kind, so a route and a boss may both have the id 1. The test sees
    // just the dungeons already in the world, so the caller has to add each one before it reads
    // the next.
    auto isSame = [&](const DungeonData& other) { return other.kind == dungeon.kind && other.id == id; };
    if (std::ranges::any_of(world.dungeons, isSame))
        row.ThrowError("another dungeon of this kind has the id " + std::to_string(id) + ", too; each needs its own");
    if (layer.Has("at")) dungeon.start = ReadPlace(layer, dungeon.start.map);
    ReadWaves(tables, layer, dungeon);
    // Copied while `grown` is still empty. Copying `dungeon` itself in the loop would nest the
    // earlier grown versions in the later ones. Time limit, stars and reward carry over from this
    // copy; level and waves are replaced.
    const DungeonData first = dungeon;
    for (const Row& later : layer.At("grown").Items()) {
        DungeonData& grown = dungeon.grown.emplace_back(first);
        grown.level = later.Int("level");
        ReadWaves(tables, later, grown);
    }
    return dungeon;
}

void ReadDungeons(const Tables& tables, WorldData& world) {
    for (const Row& row : tables.At("t_dungeon").Items()) {
        // Layers are numbered from 1 in the order of the list, so a row with three of them gives
        // the ids 1, 2 and 3. If it stays 0, the row has no layers and is read as its own, with
        // the id from its column.
        int32_t id = 0;
        for (const Row& layer : row.At("layers").Items())
            world.dungeons.push_back(ReadDungeon(tables, row, layer, ++id, world));
        if (id == 0) world.dungeons.push_back(ReadDungeon(tables, row, row, row.Int("id", 1), world));
    }
    world.routeChests = ReadChests(tables, "t_routechest", "points");
    for (const Row& row : tables.At("t_routechest").Items())
        if (!FitsInMessage(row.Int("id"))) row.At("id").ThrowInvalidValue("1 to 11");
}

// Reads the activities that have a boss; most have none.
void ReadActivities(const Tables& tables, WorldData& world) {
    for (const auto& [id, row] : tables.At("t_activity").Rows()) {
        if (!row.Has("boss")) continue;
        // The link runs from the map to the activity, by the map's column `activity`. The boss is
        // then placed in the map that was found.
        const MapData* map = engine::Find(world.maps, id, &MapData::activityId);
        if (!map) row.ThrowError(engine::Format("its boss needs a map; write activity = {0} in a row of t_map", id));
        ActivityData& activity = world.activities.emplace_back();
        activity.id = id;
        activity.requiredLevel = row.Int("level", 1);
        activity.boss = ReadEnemy(tables, row.At("boss"), map->start.map);
        // The boss itself stands under level 0, below every elder of level 1 or higher, so the
        // table has an entry even without `elders`.
        activity.monstersByLevel[0] = activity.boss.config;
        for (const Row& elder : row.At("elders").Items())
            activity.monstersByLevel[elder.Int("level")] = tables.RequiredId(elder, "monster", "t_monster");
        activity.respawnSeconds = row.Number("returns", 300);
        activity.announceSeconds = row.Number("announced", 60);
        activity.reward = ReadReward(tables, row.At("reward"));
        for (const Row& digs : row.At("digs").Items()) activity.digsByRank.push_back(digs.Int());
        for (const Row& treasure : row.At("treasures").Items())
            activity.treasures.push_back(ReadReward(tables, treasure));
        if (activity.digsByRank.empty() || activity.treasures.empty())
            row.ThrowError("\"digs\" and \"treasures\" each need at least one entry");
    }
}

// --- Fighters of the arena, and guests

ArenaData ReadArena(const Tables& tables, const WorldData& world) {
    const Row row = tables.At("t_arena");
    // Without t_arena there is no arena: the result is empty and has no fighters.
    if (row.Columns().empty()) return {};
    // Takes just the id of the map from its start. The point where the player stands is the
    // arena's own `at`.
    ArenaData arena{.start = ReadPlace(row, RequiredMapStart(world, tables, row).map),
                    .triesPerDay = row.Int("tries", 3),
                    .cooldown = row.Number("cooldown"),
                    .fightSeconds = row.Number("lasts", 60),
                    .winReward = ReadReward(tables, row.At("win")),
                    .loseReward = ReadReward(tables, row.At("lose")),
                    .fighters = {}};
    for (const Row& each : row.At("fighters").Items()) {
        FighterData fighter{.likeness = {},
                            .level = each.Int("level", 1),
                            .power = each.Int("power"),
                            .weapon = tables.OptionalId(each, "weapon", "t_equip"),
                            .dress = tables.OptionalId(each, "dress", "t_equip"),
                            .steered = each.Bool("steered")};
        fighter.likeness.kind = QEND::EntType_VirtualPlayer;
        // A monster's row is compulsory for steered fighters alone; the others keep the initial
        // value here.
        if (fighter.steered) fighter.likeness.config = tables.RequiredId(each, "monster", "t_monster");
        // Comes from the arena's row, not the fighter's: all opponents begin at the same spot.
        fighter.likeness.spawnPlace = ReadPlace(row, arena.start.map, "opponent");
        fighter.likeness.count = 1;
        fighter.likeness.name = each.At("name").Text();
        fighter.likeness.job = each.Int("job", 1);
        arena.fighters.push_back(std::move(fighter));
    }
    return arena;
}

GuestStep ReadGuestStep(const Row& row) {
    // The order decides here, too: a step with both `walk` and `rest` is a walk, and `rest` is
    // ignored.
    constexpr std::pair<std::string_view, GuestAct> acts[] = {
        {"walk", GuestAct::Walk},   {"rest", GuestAct::Rest}, {"fight", GuestAct::Fight},
        {"team", GuestAct::Team},   {"wear", GuestAct::Wear}, {"ride", GuestAct::Ride},
        {"leave", GuestAct::Leave}, {"say", GuestAct::Say},   {"buff", GuestAct::Buff}};
    for (auto [name, act] : acts) {
        const Row value = row.At(name);
        if (!value) continue;
        // The column `seconds` gives the duration, 1 without it. For rest, fight and leave, the
        // value of the act itself is the duration and replaces it: {rest = 5} takes 5 seconds. For
        // a team step it is enough that the column is there.
        GuestStep step{act, {}, 0, row.Number("seconds", 1)};
        if (act == GuestAct::Walk)
            step.to = ReadPoint(value);
        else if (act == GuestAct::Rest || act == GuestAct::Fight || act == GuestAct::Leave)
            step.seconds = value.Number();
        else if (act == GuestAct::Say)
            for (const Row& words : value.Items()) step.words.push_back(words.Text());
        else if (act != GuestAct::Team)
            step.number = value.Int();
        return step;
    }
    // Also ends the function for steps without a known act, as there is nothing to return.
    row.ThrowError("this needs one of walk, rest, fight, team, wear, ride, leave, say, buff");
}

GuestData ReadGuest(const Tables& tables, const Row& row, const WorldData& world) {
    GuestData guest{.name = row.At("name").Text(),
                    .job = tables.RequiredId(row, "job", "t_playerinfo"),
                    .start = ReadPlace(row, RequiredMapStart(world, tables, row).map),
                    .routine = {},
                    .wing = row.Int("wing"),
                    .magicKey = row.Int("magicKey"),
                    .vip = row.Number("vip"),
                    .crossbow = row.Int("crossbow"),
                    .formation = row.Int("formation"),
                    .title = row.Int("title"),
                    .rank = row.Int("rank")};
    for (const Row& step : row.At("routine").Items()) guest.routine.push_back(ReadGuestStep(step));
    // A guest keeps an index into its routine, so an empty routine would give it no step to stand
    // at.
    if (guest.routine.empty()) row.ThrowError("\"routine\" is missing or empty");
    return guest;
}

// Takes the last entry whose level the role has reached, so `grown` must be in rising order. With
// levels 20 and 40, a role of level 30 gets the first of them, and one of level 10 gets `first`,
// whose own level is not looked at. The result refers into `first` and lives no longer than it.
template <class Data>
const Data& FindForLevel(const Data& first, double roleLevel) {
    const Data* fitting = &first;
    for (const Data& later : first.grown) {
        if (later.level <= roleLevel) fitting = &later;
    }
    return *fitting;
}

// Collects the missing notices into one warning instead of failing, as the server can run without
// the texts. The loop covers the ids from NOTICE_NOT_HERE up to, but without, NOTICES_END.
void CheckNotices(const Row& texts) {
    std::string missing;
    for (int32_t notice = NOTICE_NOT_HERE; notice < NOTICES_END; ++notice)
        if (!texts.At(notice)) missing += ' ' + std::to_string(notice);
    if (!missing.empty())
        engine::log::Warning("server: ConfigData.CommonConfig.SysNotice has no texts for the notices" + missing +
                             "; players won't see them");
}

}  // namespace

// Returns a reference to this reward or to one of its `grown` entries, so the caller must not keep
// it longer than the reward.
const RewardData& RewardData::ForLevel(double roleLevel) const { return FindForLevel(*this, roleLevel); }
const DungeonData& DungeonData::ForLevel(double roleLevel) const { return FindForLevel(*this, roleLevel); }

WorldData WorldData::Read(const std::string& content) {
    const Tables tables(content);
    // Checked before the rows of other tables, which would each miss their map.
    if (tables.At("t_map").Rows().empty())
        throw std::runtime_error("t_map is missing or has no rows; add at least one map");
    WorldData world;
    for (const auto& [id, row] : tables.At("t_monster").Rows()) world.monsters[id] = ReadMonster(tables, row);
    // Read ahead of the skills, which may take the times of their hits from it.
    const HitTimes times = ReadHitTimes(content);
    // Both tables fill one map, so an id that stands in both ends up with the row of
    // t_passiveskill.
    for (const char* table : {"t_skill", "t_passiveskill"})
        for (const auto& [id, row] : tables.At(table).Rows()) world.skills[id] = ReadSkill(tables, times, id, row);
    for (const auto& [id, row] : tables.At("t_buff").Rows()) world.buffs[id] = ReadBuff(tables, row);
    world.fight = ReadFight(tables, tables.At("ConfigData.FightConfig"));
    for (const auto& [id, row] : tables.At("t_item").Rows()) world.items[id] = ReadItem(tables, row, false);
    for (const auto& [id, row] : tables.At("t_equip").Rows()) world.items[id] = ReadItem(tables, row, true);
    for (const auto& [id, row] : tables.At("t_shop").Rows())
        world.goods[id] = {tables.RequiredId(row, "itemId", itemTables), row.At("price").Price(),
                           tables.OptionalId(row, "npc", "t_npc")};
    ReadBags(tables, world);
    ReadJobs(tables, world);
    world.equipment = ReadEquipment(tables);
    world.growth = ReadGrowth(tables);
    // From here on `FindMap` works. The readers below that place something in a map depend on
    // this, and so does the loop over the portals.
    for (const auto& [id, row] : tables.At("t_map").Rows()) world.maps.push_back(ReadMap(tables, id, row));
    for (const auto& [id, row] : tables.At("t_portal").Rows()) {
        // The level that a map requires is the highest that any portal to it asks for: portals
        // with 10 and 30 make it 30. A portal whose target is not among the maps is passed over.
        MapData* map = engine::Find(world.maps, tables.OptionalId(row, "targetMap", "t_map"),
                                    [](const MapData& each) { return each.start.map; });
        if (map) map->requiredLevel = std::max(map->requiredLevel, row.Int("limitLv"));
    }
    ReadDungeons(tables, world);
    ReadQuests(tables, "t_quest", world, world.story);
    ReadQuests(tables, "t_questlevel", world, world.sideQuests);
    ReadQuests(tables, "t_dailyquest", world, world.dailyQuests);
    ReadDailyTasks(tables, world);
    ReadGuildRules(tables, world);
    world.arena = ReadArena(tables, world);
    ReadActivities(tables, world);
    for (const Row& row : tables.At("t_guest").Items()) world.guests.push_back(ReadGuest(tables, row, world));
    CheckNotices(tables.At("ConfigData.CommonConfig.SysNotice"));
    return world;
}

// Compares the map's id in its start, which `ReadMap` sets from the row's id. Returns null for an
// unknown id; otherwise the pointer leads into `maps` and holds as long as that list doesn't
// change.
const MapData* WorldData::FindMap(int32_t id) const {
    return engine::Find(maps, id, [](const MapData& map) { return map.start.map; });
}

}  // namespace sample
