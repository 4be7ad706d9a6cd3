#include "packer/TableChecks.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "engine/assets/AssetPath.h"
#include "engine/text/Text.h"

namespace packer {
namespace {

constexpr const char* models = "ConfigData.NpcConfig.Model";
constexpr const char* items = "t_item|t_equip";
constexpr const char* sounds = "ConfigData.CommonConfig.AudioDesc";
constexpr const char* aTemplate = "*.template";

// What the columns of the tables refer to: rows of a table, or files when there is a "*" for what the column says. Of
// several with "|" any will do.
struct Column {
    const char* table;
    const char* column;
    const char* refersTo;
    char between = 0;     // several in one text
    char behindEach = 0;  // what else is told of each of them
};
constexpr Column columns[] = {
    // Who lives in the world.
    {"t_monster", "modelId", models},
    {"t_monster", "skill_id", "t_skill", ','},
    {"t_monster", "default_skill_id", "t_skill"},
    {"t_monster", "warkeyReward", items, '#', ','},
    {"t_monster", "drops.item", items},
    {"t_monster", "foot_pfx", aTemplate},
    {"t_monster", "DeathSound", sounds},
    {"t_npc", "look", models},
    {"t_hero", "model1", models},
    {"t_hero", "model2", models},
    {"t_hero", "model3", models},
    {"t_hero", "model4", models},
    {"t_hero", "rarityHalo", aTemplate},
    {"t_change", "model_id", models},
    {"t_collection", "modelId", models},
    {"t_collection", "item", items},
    {"t_playerinfo", "arm", "t_equip"},
    {"t_playerinfo", "dress", "t_equip"},
    {"t_playerinfo", "model", models},
    {"t_playerinfo", "shows", "t_skill", ','},
    {"t_worldboss", "monster", "t_monster"},
    {"t_legends", "monsters", "t_monster", ','},
    {"t_legends", "weapons", models, ','},
    {models, "skl", aTemplate},
    // Skills.
    {"t_skill", "skill_action", "t_skill_action", '#'},
    {"t_skill", "skillDisplayID", "Data/skill/SkillClassDisplayDesc.xml"},
    {"t_skill", "effect_1", "t_effect"},
    {"t_skill", "effect_2", "t_effect"},
    {"t_skill", "effect_3", "t_effect"},
    {"t_skill", "pfx_hurt", aTemplate},
    {"t_skill", "sound_id", sounds},
    {"t_skill", "talk_sound_id", sounds},
    {"t_skill", "behit_sound", sounds},
    {"t_skill", "buff", "t_buff"},
    {"t_skill", "ownBuff", "t_buff"},
    {"t_skill", "helper", "t_monster"},
    {"t_skill", "raises", "t_skill"},
    {"t_skill", "form", "t_change"},
    {"t_skill", "map", "t_map"},
    {"t_skill_action", "skilleffect", aTemplate},
    {"t_skill_action", "remain", aTemplate},
    {"t_monsterskill", "skill_id", "t_skill", ','},
    {"SkillClassDisplayDesc", "skillId", "t_skill"},
    {"SkillClassDisplayDesc", "prefabPath", aTemplate},
    {"SkillClassDisplayDesc", "prefab", aTemplate},
    {"SkillClassDisplayDesc", "efxPrefab", aTemplate},
    {"ComposeSkillDesc", "srcSkillID", "t_skill"},
    {"ComposeSkillDesc", "dstSkillID", "t_skill"},
    {"ComposeSkillDesc", "composeSkillID", "t_skill"},
    {"ChangeSkillDesc", "srcSkillID", "t_skill"},
    {"ChangeSkillDesc", "dstSkillID", "t_skill"},
    {"t_buff", "buff_param3", "Effect/skill/buff/*.template|*.template"},
    {"t_buff", "becomes", "t_change"},
    // Items.
    {"t_equip", "vmesh1", models},
    {"t_equip", "vmesh2", models},
    {"t_equip", "vmesh3", models},
    {"t_equip", "vmesh4", models},
    {"t_equip", "link_param", "t_newwingskin"},
    {"t_equip", "set", "t_equipgroup"},
    {"t_item", "magicKey", "t_magicKeyDataNew"},
    {"t_item", "ride", "t_horseskn"},
    {"t_pifeng", "model", models},
    {"t_fashions", "vmesh1", models},
    {"t_fashions", "vmesh2", models},
    {"t_fashions", "vmesh3", models},
    {"t_fashions", "vmesh4", models},
    {"t_newwing", "modelID", models},
    {"t_newwingskin", "modelID", models},
    {"t_magicKeyDataNew", "model", models},
    {"t_magicKeyDataNew", "model1", models},
    {"t_magicKeyDataNew", "model2", models},
    {"t_magicKeyDataNew", "baseSkillID", "t_skill"},
    {"t_shop", "itemId", items},
    {"t_shop", "npc", "t_npc"},
    {"ConfigData.ItemConfig.Start", "item", items},
    {"t_growth", "item", items},
    // Maps.
    {"t_map", "id", "Data/MapData/*.xml"},
    {"t_map", "res", "Scenes/*.scene"},
    {"t_map", "path", "Data/MapData/*.grid"},
    {"t_map", "ground", "t_ground"},
    {"t_portal", "pfx", aTemplate},
    {"t_portal", "targetMap", "t_map"},
    {"t_portal", "targetActivity", "t_activity"},
    {"t_trap", "model", aTemplate},
    {"t_trap", "caster", aTemplate},
    {"t_camp", "map", "t_map"},
    {"t_camp", "monster", "t_monster"},
    {"t_crownboss", "mapId", "t_map"},
    {"t_crownboss", "bossId", "t_monster"},
    {"t_kuafubiaoche", "model", models},
    {"t_model", "skl", aTemplate},
    {"t_zhenfa", "ui_show_sen", "t_model"},
    {"ConfigData.CommonConfig.Animation", "sceneid", "t_map"},
    {"ConfigData.CommonConfig.Animation", "monsterid", "t_monster"},
    {"ConfigData.CommonConfig.Animation", "questid", "t_quest|t_questlevel|t_dailyquest"},
    {"ConfigData.CommonConfig.Animation", "positionid", "t_position"},
    // What there is to do.
    {"t_fengyao", "monster_id", "t_monster"},
    {"t_fengyao", "place.map", "t_map"},
    {"t_fengyao", "reward.item", items},
    {"t_wantedbox", "reward.item", items},
    {"t_daychest", "reward.item", items},
    {"t_routechest", "reward.item", items},
    {"t_dungeon_quest", "monster", "t_monster", '#', ','},
    {"t_activity", "boss.monster", "t_monster"},
    {"t_activity", "reward.item", items},
    {"t_activity", "treasures.item", items},
    {"t_dungeon", "map", "t_map"},
    {"t_dungeon", "reward.item", items},
    {"t_dungeon", "layers.reward.item", items},
    {"t_dungeon", "waves.monster", "t_monster"},
    {"t_dungeon", "layers.waves.monster", "t_monster"},
    // Whom the server plays.
    {"ConfigData.FightConfig", "protects", "t_buff"},
    {"ConfigData.FightConfig", "pet", "t_hero"},
    {"ConfigData.FightConfig", "petFights", "t_monster"},
    {"t_arena", "map", "t_map"},
    {"t_arena.fighters", "monster", "t_monster"},
    {"t_arena.fighters", "weapon", "t_equip"},
    {"t_arena.fighters", "dress", "t_equip"},
    {"t_guest", "map", "t_map"},
    {"t_guest", "wing", "t_newwingskin"},
    {"t_guest", "magicKey", "t_magicKeyDataNew"},
    {"t_guest", "title", "t_title"},
    {"t_guest", "rank", "t_guanzhi"},
    {"t_guest", "formation", "t_zhenfa"},
    {"t_guest", "crossbow", "ConfigData.ZhanNuConfig.ZhanNu"},
    {"t_guest", "routine.wear", "t_equip"},
    {"t_guest", "routine.ride", "t_horse"},
    {"t_guest", "routine.buff", "t_buff"},
};
// The same in several tables.
constexpr const char* places[] = {"t_map", "t_ground"};
constexpr Column placeColumns[] = {
    {"", "things.npc", "t_npc"},           {"", "things.monster", "t_monster"},
    {"", "things.portal", "t_portal"},     {"", "things.collection", "t_collection"},
    {"", "things.trap", "t_trap"},         {"", "things.skill", "t_skill"},
    {"", "things.cart", "t_kuafubiaoche"}, {"", "things.likeness", "t_monster"},
};
constexpr const char* quests[] = {"t_quest", "t_questlevel", "t_dailyquest", "t_againstquest", "t_guildquest"};
constexpr Column questColumns[] = {
    {"", "finishNpc", "t_npc"}, {"", "reward.item", items}, {"", "place.map", "t_map"}, {"", "gather", "t_collection"}};
// By the group that a row of Data/MapData belongs to.
constexpr Column inhabitants[] = {{"", "npc", "t_npc"}, {"", "monster", "t_monster"}, {"", "portal", "t_portal"}};

// What the player reads of a quest, by its id.
constexpr const char* shownQuests[] = {"t_quest", "t_questlevel", "t_dailyquest"};
constexpr const char *questTitle = "UI.Quest.Title.", *questText = "UI.Quest.Text.";

// By the kind of a quest.
const std::map<std::string, const char*> goals = {
    {"2", "t_monster"}, {"4", "t_collection"}, {"5", items}, {"6", "t_map"}, {"14", "t_dungeon_quest"}};

// Tables whose "id" is that of something else.
constexpr const char* ofOthers[] = {"t_magicgarden"};

// What players read, in their language.
constexpr std::pair<const char*, const char*> shown[] = {{"t_item", "name"},
                                                         {"t_equip", "name"},
                                                         {"t_equipgroup", "name"},
                                                         {"t_equipenum", "nameCh"},
                                                         {"t_monster", "name"},
                                                         {"t_npc", "name"},
                                                         {"t_collection", "name"},
                                                         {"t_collection", "tips"},
                                                         {"t_hero", "name"},
                                                         {"t_map", "name"},
                                                         {"t_skill", "name"},
                                                         {"t_passiveskill", "name"},
                                                         {"t_buff", "name"},
                                                         {"ConfigData.CommonConfig.SysNotice", "text"},
                                                         {"ConfigData.ChatConfig.Notice", "text"}};

// In a folder that is told the last part of a path is enough: "Scene/map/lake" is "Scenes/lake.scene".
std::string FileOf(std::string_view pattern, const std::string& value) {
    const std::string name = pattern.starts_with('*') ? value : value.substr(value.rfind('/') + 1);
    return engine::ReplaceAll(std::string(pattern), "*", name);
}

bool IsOneOf(const auto& list, const std::string& what) {
    return std::ranges::any_of(list, [&](const char* one) { return what == one; });
}

}  // namespace

void TableChecks::ReadScript(const std::string& path, const std::vector<LuaWord>& words) {
    struct Level {
        std::string table, id, column;
        bool isCall = false;  // parentheses: what follows belongs to the same name
        bool isRow = false;   // [id] = {...}
        int items = 0;
    };
    std::vector<Level> levels;
    Level next;  // what the next value belongs to
    auto is = [&](size_t at, std::string_view sign) { return at < words.size() && words[at].Is(sign); };
    auto inherit = [&] { next = levels.empty() ? Level() : levels.back(); };
    // A number, a text, or a list of numbers; none for anything else.
    auto constantAt = [&](size_t at) -> std::optional<std::string> {
        auto isPart = [&](size_t i) {
            return i < words.size() && (words[i].kind == LuaWord::Kind::Number || words[i].kind == LuaWord::Kind::Text);
        };
        if (isPart(at)) return is(at + 1, ",") || is(at + 1, "}") ? std::optional(words[at].text) : std::nullopt;
        std::string list;
        for (size_t i = at; is(i, i == at ? "{" : ",") && isPart(i + 1); i += 2) {
            list += (i == at ? "" : ",") + words[i + 1].text;
            if (is(i + 2, "}")) return list;
        }
        return {};
    };
    auto addCell = [&](size_t value) {
        auto constant = next.table.empty() ? std::nullopt : constantAt(value);
        if (!constant) return;
        Cell cell{path, words[value].line, next.table, next.id, next.column, *constant, next.isRow};
        if (cell.id.empty()) {  // what stands in no row: the end of the name is its column
            const size_t dot = cell.table.rfind('.');
            if (dot == std::string::npos) return;
            cell.column = cell.table.substr(dot + 1);
            cell.table.resize(dot);
        }
        if (cell.inRow || cell.id.empty()) {
            using Kind = SpellingChecks::Kind;
            const auto kind = words[value].kind;
            spelling_.AddColumn({path, static_cast<size_t>(cell.line), cell.table, cell.id}, cell.column,
                                kind == LuaWord::Kind::Text     ? Kind::Text
                                : kind == LuaWord::Kind::Number ? Kind::Number
                                                                : Kind::None);
        }
        cells_.push_back(std::move(cell));
    };
    for (size_t i = 0; i < words.size(); ++i) {
        const LuaWord& word = words[i];
        if (word.kind == LuaWord::Kind::Name && i > 0 && is(i - 1, ".")) spelling_.AddKnown(word.text);
        if (word.Is("(") || word.Is("{")) {
            // A list of rows: they have their numbers.
            if (word.Is("{") && !levels.empty() && !levels.back().isCall && (is(i - 1, "{") || is(i - 1, ",")) &&
                next.id.empty() && !next.table.empty()) {
                next.id = std::to_string(++levels.back().items);
                AddRow(next.table, next.id);
            }
            levels.push_back(next);
            levels.back().isCall = word.Is("(");
            levels.back().items = 0;
        } else if (word.Is(")") || word.Is("}")) {
            if (!levels.empty()) levels.pop_back();
            inherit();
        } else if (levels.empty() && (word.Is("return") || word.Is("for") || word.Is("local") || word.Is("function"))) {
            next = {};
        } else if (word.Is(";") || word.Is(",")) {
            inherit();
        } else if (word.Is("[") && is(i + 2, "]") && is(i + 3, "=") && !levels.empty()) {
            inherit();
            if (next.id.empty()) {
                next.id = words[i + 1].text;
                next.isRow = true;
                if (!next.table.empty()) AddRow(next.table, next.id);
                addCell(i + 4);
            } else {
                next.table.clear();  // nothing that is known
            }
            i += 3;
        } else if (word.kind == LuaWord::Kind::Name && is(i + 1, "=") && !is(i + 2, "=")) {
            std::string name = word.text;
            if (levels.empty()) {
                for (size_t at = i; at > 1 && is(at - 1, "."); at -= 2) name = words[at - 2].text + "." + name;
                next = {name, "", ""};
            } else {
                inherit();
                std::string& longer = next.id.empty() ? next.table : next.column;
                longer += (longer.empty() ? "" : ".") + name;
                addCell(i + 2);
            }
            ++i;
        }
    }
}

void TableChecks::ReadSkills(const std::string& path, const engine::XmlElement& element) {
    const std::string table(engine::Stem(path));
    for (const Column& column : columns) {
        if (table != column.table) continue;
        if (auto value = element.Attribute(column.column))
            cells_.push_back({path, static_cast<int>(element.Line()), table, "", column.column, *value});
    }
    for (const auto& child : element.Children()) {
        spelling_.AddColumn({path, child.Line(), "<" + element.Name() + ">", std::to_string(element.Line())},
                            child.Name(), SpellingChecks::Kind::None);
        ReadSkills(path, child);
    }
}

void TableChecks::AddInhabitant(Inhabitant inhabitant) { inhabitants_.push_back(std::move(inhabitant)); }

void TableChecks::Run(const std::function<bool(const std::string&)>& hasFile, const std::set<std::string>& texts,
                      const Fail& fail) const {
    auto has = [&](const std::string& tables, const std::string& id) {
        bool written = false;
        for (std::string_view table : engine::Split(std::string_view(tables), '|')) {
            if (table.find('*') != table.npos) {
                written = true;
                if (hasFile(FileOf(table, id))) return true;
                continue;
            }
            auto rows = rows_.find(std::string(table));
            if (rows == rows_.end()) continue;
            written = true;
            if (rows->second.contains(id)) return true;
        }
        return !written;
    };
    auto look = [&](const Cell& cell, const Column& column) {
        for (std::string_view each :
             engine::Split(std::string_view(cell.value), column.between ? column.between : '\n')) {
            std::string id(column.behindEach ? each.substr(0, each.find(column.behindEach)) : each);
            if (id.empty() || id == "0" || has(column.refersTo, id)) continue;
            const std::string where = column.refersTo;
            if (where.find('*') != where.npos) {
                fail(cell.path, cell.line, "there is no " + FileOf(where.substr(0, where.find('|')), id));
                continue;
            }
            const std::string row = cell.id.empty() ? "" : "[" + cell.id + "]",
                              name = cell.column.empty() ? "" : "." + cell.column;
            fail(cell.path, cell.line,
                 cell.table + row + name + ": " + engine::ReplaceAll(where, "|", " or ") + " has no " + id);
        }
    };
    auto hasAny = [&](const char* beginning) {
        const auto first = texts.lower_bound(beginning);
        return first != texts.end() && first->starts_with(beginning);
    };
    const bool hasNames = hasAny("LOC:"), hasQuests = hasAny(questTitle);
    std::map<std::pair<std::string, std::string>, std::string> kinds;  // of quests
    for (const Cell& cell : cells_) {
        if (cell.column == "kind") kinds[{cell.table, cell.id}] = cell.value;
    }
    // Rows may have names: "t_growth.cloak".
    auto isOf = [](const Cell& cell, std::string_view table) {
        return cell.table == table || (cell.id.empty() && cell.table.starts_with(table) &&
                                       cell.table.find('.', table.size()) == table.size() &&
                                       cell.table.find('.', table.size() + 1) == cell.table.npos);
    };
    for (const Cell& cell : cells_) {
        for (const Column& column : columns) {
            if (cell.column == column.column && isOf(cell, column.table)) look(cell, column);
        }
        if (IsOneOf(places, cell.table)) {
            for (const Column& column : placeColumns) {
                if (cell.column == column.column) look(cell, column);
            }
        }
        if (IsOneOf(quests, cell.table)) {
            for (const Column& column : questColumns) {
                if (cell.column == column.column) look(cell, column);
            }
            auto kind = kinds.find({cell.table, cell.id});
            auto goal = kind == kinds.end() ? goals.end() : goals.find(kind->second);
            if (cell.column == "questGoals" && goal != goals.end()) look(cell, {"", "", goal->second, '#', ','});
        }
        if (cell.column == "kind" && hasQuests && IsOneOf(shownQuests, cell.table)) {
            for (const char* beginning : {questTitle, questText}) {
                if (!texts.contains(beginning + cell.id))
                    fail(cell.path, cell.line, "no text table has \"" + (beginning + cell.id) + "\"");
            }
        }
        if (cell.column == "id" && cell.inRow && cell.value != cell.id && !IsOneOf(ofOthers, cell.table))
            fail(cell.path, cell.line, cell.table + "[" + cell.id + "] has the id " + cell.value);
        if (cell.column == "icon" || cell.column == "head_icon" || cell.column == "dmeshid") {
            size_t end = cell.value.find('#');
            std::string picture = cell.value.substr(0, end);
            if (size_t colon = picture.find(':'); colon != std::string::npos) {
                std::string atlas = "UI/Atlas/" + picture.substr(0, colon);
                if (!hasFile(atlas + ".template"))
                    fail(cell.path, cell.line, "there is no " + atlas + ".template");
                else if (!has(atlas, picture.substr(colon + 1)))
                    fail(cell.path, cell.line, atlas + ".template has no picture " + picture.substr(colon + 1));
            }
            if (end != std::string::npos && !hasFile(cell.value.substr(end + 1) + ".template"))
                fail(cell.path, cell.line, "there is no " + cell.value.substr(end + 1) + ".template");
        }
        const bool isShown = std::ranges::any_of(
            shown, [&](const auto& each) { return cell.table == each.first && cell.column == each.second; });
        if (isShown && !cell.value.empty() && hasNames && !texts.contains("LOC:" + cell.value))
            fail(cell.path, cell.line, "no text table has \"LOC:" + cell.value + "\", for other languages");
    }
    CheckInhabitants(has, fail);
    spelling_.Run(fail);
}

// What the files of the maps tell of those who stand there is what the tables say.
void TableChecks::CheckInhabitants(const std::function<bool(const std::string&, const std::string&)>& has,
                                   const Fail& fail) const {
    std::map<std::array<std::string, 3>, std::set<std::string>> stand;  // by map, kind and id: where
    std::array<std::string, 3> last;
    for (const Cell& cell : cells_) {
        if (cell.table != "t_map" || !cell.column.starts_with("things.")) continue;
        const std::string column = cell.column.substr(7);
        if (column == "at")
            stand[std::exchange(last, {})].insert(cell.value);
        else if (std::ranges::any_of(inhabitants, [&](const Column& kind) { return column == kind.column; }))
            last = {cell.id, column, cell.value};
    }
    for (const Inhabitant& each : inhabitants_) {
        const auto* kind =
            std::ranges::find_if(inhabitants, [&](const Column& one) { return each.kind == one.column; });
        if (kind == std::end(inhabitants)) continue;
        if (!has(kind->refersTo, each.id)) {
            fail(each.path, each.line, std::string(kind->refersTo) + " has no " + each.id);
            continue;
        }
        auto places = stand.find({each.map, each.kind, each.id});
        if (places != stand.end() && !places->second.contains(each.at))
            fail(each.path, each.line,
                 "t_map[" + each.map + "] has this " + each.kind + " at " + *places->second.begin());
    }
}

}  // namespace packer
