#include "packer/TableChecks.h"

#include <algorithm>

#include "engine/text/Text.h"

namespace packer {
namespace {

constexpr const char* models = "ConfigData.NpcConfig.Model";
constexpr const char* displays = "Data/skill/SkillClassDisplayDesc.xml";

// What the columns of the tables refer to. Several tables stand with "|": a row of any of them will do.
struct Column {
    const char* table;
    const char* column;
    const char* refersTo;
    char between = 0;     // several ids in one text
    char behindEach = 0;  // what else is told of each of them
};
constexpr const char* items = "t_item|t_equip";
constexpr Column columns[] = {
    {"t_monster", "modelId", models},
    {"t_monster", "skill_id", "t_skill", ','},
    {"t_monster", "default_skill_id", "t_skill"},
    {"t_monster", "warkeyReward", items, '#', ','},
    {"t_npc", "look", models},
    {"t_hero", "model1", models},
    {"t_change", "model_id", models},
    {"t_collection", "modelId", models},
    {"t_collection", "item", items},
    {"t_playerinfo", "arm", "t_equip"},
    {"t_playerinfo", "dress", "t_equip"},
    {"t_playerinfo", "model", models},
    {"t_equip", "vmesh1", models},
    {"t_equip", "vmesh2", models},
    {"t_equip", "vmesh3", models},
    {"t_equip", "vmesh4", models},
    {"t_worldboss", "monster", "t_monster"},
    {"t_skill", "skill_action", "t_skill_action", '#'},
    {"t_skill", "skillDisplayID", displays},
    {"t_skill", "effect_1", "t_effect"},
    {"t_monsterskill", "skill_id", "t_skill", ','},
    {"t_portal", "targetMap", "t_map"},
    {"t_portal", "targetActivity", "t_activity"},
    {"t_camp", "map", "t_map"},
    {"t_camp", "monster", "t_monster"},
    {"t_crownboss", "mapId", "t_map"},
    {"t_crownboss", "bossId", "t_monster"},
    {"t_fengyao", "monster_id", "t_monster"},
    {"t_shop", "itemId", items},
    {"t_dungeon_quest", "monster", "t_monster", '#', ','},
};
constexpr const char* quests[] = {"t_quest", "t_questlevel", "t_dailyquest", "t_againstquest", "t_guildquest"};
constexpr Column questColumns[] = {
    {"", "finishNpc", "t_npc"}, {"", "reward.item", items}, {"", "place.map", "t_map"}, {"", "gather", "t_collection"}};

// What the player reads of a quest, by its id.
constexpr const char* shownQuests[] = {"t_quest", "t_questlevel", "t_dailyquest"};
constexpr const char *questTitle = "UI.Quest.Title.", *questText = "UI.Quest.Text.";

// By the kind of a quest.
const std::map<std::string, const char*> goals = {
    {"2", "t_monster"}, {"4", "t_collection"}, {"5", items}, {"6", "t_map"}, {"14", "t_dungeon_quest"}};

// Paths of templates, without their extension.
constexpr std::pair<const char*, const char*> templates[] = {
    {models, "skl"},         {"t_skill_action", "skilleffect"}, {"t_skill_action", "remain"},
    {"t_skill", "pfx_hurt"}, {"t_monster", "foot_pfx"},         {"t_portal", "pfx"},
    {"t_trap", "model"}};

// Their names are shown to players.
constexpr const char* named[] = {"t_item", "t_equip", "t_monster", "t_npc", "t_collection",
                                 "t_hero", "t_map",   "t_skill",   "t_buff"};

bool IsOneOf(const auto& list, const std::string& what) {
    return std::ranges::any_of(list, [&](const char* one) { return what == one; });
}

}  // namespace

void TableChecks::ReadScript(const std::string& path, const std::vector<LuaWord>& words) {
    struct Level {
        std::string table, id, column;
    };
    std::vector<Level> levels;
    Level next;  // what the next value belongs to
    auto is = [&](size_t at, std::string_view sign) { return at < words.size() && words[at].Is(sign); };
    auto inherit = [&] { next = levels.empty() ? Level() : levels.back(); };
    for (size_t i = 0; i < words.size(); ++i) {
        const LuaWord& word = words[i];
        if (word.Is("{")) {
            levels.push_back(next);
        } else if (word.Is("}")) {
            // The next argument of a call belongs to the same name.
            next = levels.empty() ? Level() : levels.back();
            if (!levels.empty()) levels.pop_back();
        } else if (levels.empty() && (word.Is("return") || word.Is("for") || word.Is("local") || word.Is("function"))) {
            next = {};
        } else if (word.Is(";") || (word.Is(",") && !levels.empty() && !is(i - 1, "}"))) {
            inherit();
        } else if (word.Is("[") && is(i + 2, "]") && is(i + 3, "=") && !levels.empty()) {
            inherit();
            if (next.id.empty()) {
                next.id = words[i + 1].text;
                if (!next.table.empty()) AddRow(next.table, next.id);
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
            }
            ++i;
            bool constant = i + 1 < words.size() &&
                            (words[i + 1].kind == LuaWord::Kind::Number || words[i + 1].kind == LuaWord::Kind::Text);
            if (constant && !next.id.empty() && !next.table.empty() && (is(i + 2, ",") || is(i + 2, "}")))
                cells_.push_back({path, words[i + 1].line, next.table, next.id, next.column, words[i + 1].text});
        }
    }
}

void TableChecks::Run(const std::function<bool(const std::string&)>& hasFile, const std::set<std::string>& texts,
                      const Fail& fail) const {
    auto has = [&](const std::string& tables, const std::string& id) {
        bool written = false;
        for (std::string_view table : engine::Split(std::string_view(tables), '|')) {
            auto rows = rows_.find(std::string(table));
            if (rows == rows_.end()) continue;
            written = true;
            if (rows->second.contains(id)) return true;
        }
        return !written;
    };
    auto look = [&](const Cell& cell, const Column& column) {
        for (std::string_view each :
             engine::Split(std::string_view(cell.value), column.between ? column.between : ' ')) {
            std::string id(column.behindEach ? each.substr(0, each.find(column.behindEach)) : each);
            if (id.empty() || id == "0" || has(column.refersTo, id)) continue;
            std::string where = engine::ReplaceAll(column.refersTo, "|", " or ");
            fail(cell.path, cell.line,
                 cell.table + "[" + cell.id + "]." + cell.column + ": " + where + " has no " + id);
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
    for (const Cell& cell : cells_) {
        for (const Column& column : columns) {
            if (cell.table == column.table && cell.column == column.column) look(cell, column);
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
        auto lacks = [&](const std::string& file) {
            if (!file.empty() && !hasFile(file + ".template"))
                fail(cell.path, cell.line, "there is no " + file + ".template");
        };
        for (const auto& [table, column] : templates) {
            if (cell.table == table && cell.column == column) lacks(cell.value);
        }
        if (cell.column == "icon" || cell.column == "head_icon" || cell.column == "dmeshid") {
            size_t end = cell.value.find('#');
            std::string picture = cell.value.substr(0, end);
            if (size_t colon = picture.find(':'); colon != std::string::npos) {
                std::string atlas = "UI/Atlas/" + picture.substr(0, colon);
                if (!hasFile(atlas + ".template"))
                    lacks(atlas);
                else if (!has(atlas, picture.substr(colon + 1)))
                    fail(cell.path, cell.line, atlas + ".template has no picture " + picture.substr(colon + 1));
            }
            if (end != std::string::npos) lacks(cell.value.substr(end + 1));
        }
        if (cell.column == "name" && !cell.value.empty() && IsOneOf(named, cell.table) && hasNames &&
            !texts.contains("LOC:" + cell.value))
            fail(cell.path, cell.line, "no text table has \"LOC:" + cell.value + "\", for other languages");
    }
}

}  // namespace packer
