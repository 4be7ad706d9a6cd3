// Looks at the game's tables as the game has them: each value has to be what its column is described as (TableList.h),
// and what it names has to be there: other rows, models, pictures, effects, skills of Data/skill, maps and texts. The
// files in Data/skill and Data/MapData that belong to the tables are looked at, too.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Find.h"
#include "engine/math/Vector.h"
#include "engine/text/XmlElement.h"
#include "packer/TableList.h"
#include "packer/TableScripts.h"

namespace packer {

class TableChecks {
public:
    using HintFunction = std::function<void(const std::string& path, size_t line, const std::string& problem)>;
    // Somebody or something on a map, by its row in Data/MapData.
    struct Inhabitant {
        std::string path;
        size_t line;
        std::string map, kind, id;
        std::string position;  // "34,36.5"
    };

    // An actor of a scripted scene. The id 0 is the main player.
    struct StoryActor {
        std::string path;
        size_t line;
        int64_t id;
    };

    // Returns whether one can stand at this place of a walk grid.
    using IsGroundFunction = std::function<bool(const std::string& grid, engine::Vec2 at)>;

    // `hasFile` is asked for whole paths; `texts` are the keys of all text tables.
    TableChecks(std::function<bool(const std::string&)> hasFile, IsGroundFunction isGround,
                const std::set<std::string>& texts, HintFunction hint)
        : hasFile_(std::move(hasFile)),
          isGround_(std::move(isGround)),
          textKeys_(texts),
          reportHint_(std::move(hint)) {}

    TableList& Descriptions() { return list_; }
    // Names outside of the tables that columns refer to: pictures, clips, skills. `AnyName` stands for those that only
    // the running game knows.
    static constexpr const char* AnyName = "*";
    void AddName(std::string_view group, const std::string& name) { groups_[std::string(group)].insert(name); }
    bool MayHaveName(std::string_view group, const std::string& name) const {
        const auto* names = engine::Find(groups_, std::string(group));
        return names && (names->contains(name) || names->contains(AnyName));
    }
    void AddSkillFile(const std::string& path, engine::XmlElement root) { skills_.emplace_back(path, std::move(root)); }
    void AddInhabitant(Inhabitant inhabitant) { inhabitants_.push_back(std::move(inhabitant)); }
    void AddStoryActor(StoryActor actor) { storyActors_.push_back(std::move(actor)); }
    // Notes a script whose path stands in no other script, with one of the tables that it makes.
    void AddUnreferencedScript(const std::string& path, const std::string& writtenTable) {
        unreferencedScripts_[writtenTable] = path;
    }
    // Checks all tables. Throws ScriptError when their scripts can't run.
    void Run(const std::string& folder);
    // Returns whether a hint has told that this table is missing, or is written with another name.
    bool IsReportedMissing(const std::string& table) const;
    // After `Run`: the scenes of all maps, each with the types of the maps that use it.
    std::map<std::string, std::set<std::string>> MapTypesByScene();

private:
    struct ValuePlace {
        std::string name;  // "t_monster[101].drops[2].item"
        SourcePlace source;
        std::string id = {};  // of a row of a table
    };

    void RunChecks();
    void CheckTables(const std::string& name, const engine::Value& value);
    void CheckTable(const TableDescription& description, const ScriptTable& rows, const ValuePlace& place);
    // Checks the values of a row, but those that it takes over from `defaults`: they are told with the defaults.
    void CheckRow(const TableDescription& description, const ScriptTable& row, const ValuePlace& place,
                  const ScriptTable& defaults = nullptr);
    void CheckRequiredColumns(const TableDescription& description, const ScriptTable& row, const ValuePlace& place);
    void CheckValue(const Column& column, const engine::Value& value, const ValuePlace& place, size_t listLevelsLeft);
    void CheckAttributes(const Column& column, const ScriptTable& table, const ValuePlace& place);
    void CheckReferences(const Column& column, const std::string& text, const ValuePlace& place);
    void CheckValueHasTexts(const Column& column, const std::string& value, const ValuePlace& place);
    void CheckSkillReferences(const TableDescription& description, const std::string& path,
                              const engine::XmlElement& element);
    void CheckSkillPartSpelling();
    void CheckSkillValuesMatch();
    void CheckSharedIds();
    // Returns the maps of which each run of a dungeon gets a copy. Those with a `ground` are there for nothing else.
    std::set<std::string> DungeonMaps();
    void CheckMapsBehindPortals();
    void CheckStoryActors();
    void CheckStoryNpcPresence();
    void CheckInhabitants();
    std::string MapOf(const TableDescription& description, const ScriptTable& row, const std::string& id);
    // Checks that each place in a row lies on its map, and that there is ground where players come out or have to get
    // to.
    void CheckPlaces(const ScriptTable& row, const ValuePlace& place);
    void CheckPosition(const std::string& map, const ScriptTable& point, bool mustBeWalkable, const ValuePlace& place);

    // Returns that no target has this id, and in which form it can be written.
    std::string MissingIdMessage(const std::vector<std::string>& targets, const std::string& id) const;
    bool TargetExists(const std::string& target, const std::string& id);
    // Like `TargetExists`, but also true for a table that no script has written: that is told once, and not with each
    // value that names a row.
    bool TargetMayExist(const std::string& target, const std::string& id);
    // Returns the rows of a table with their ids.
    std::vector<std::pair<std::string, engine::Value>> RowsOf(const std::string& table);
    engine::Value FindRow(const std::string& table, const std::string& id);
    void Report(const ValuePlace& place, const std::string& problem);

    std::function<bool(const std::string&)> hasFile_;
    IsGroundFunction isGround_;
    const std::set<std::string>& textKeys_;
    HintFunction reportHint_;
    TableList list_;
    std::optional<TableScripts> scripts_;
    std::map<std::string, std::set<std::string>> groups_;
    std::vector<std::pair<std::string, engine::XmlElement>> skills_;
    // Parts of skills, by the elements around them.
    std::map<std::string, std::map<std::string, std::vector<ValuePlace>>> skillParts_;
    std::vector<Inhabitant> inhabitants_;
    std::vector<StoryActor> storyActors_;
    using RowKey = std::pair<std::string, std::string>;        // a table, and the id of a row
    std::set<RowKey> placedRows_;                              // rows that stand on some map, or come to one
    std::vector<std::pair<ValuePlace, RowKey>> mustBePlaced_;  // rows that have to, with the places that name them
    std::set<std::string> undescribedTables_;                  // tables that no list describes
    std::set<std::string> missingTables_;  // tables that no script has written, though rows refer to them
    std::map<std::string, std::string> unreferencedScripts_;  // scripts whose paths no other one has, by their tables
    std::string currentMap_;                                  // the map of the row that is looked at
    bool areScriptsComplete_ = true;  // false: a script has failed, so rows that others refer to may be missing
    struct Problem {
        std::string path;
        int line;
        std::string text;
    };
    // Problems by their texts. `consequences_` are those of tables that scripts have made of others: they repeat what
    // is wrong with these.
    std::multimap<std::string, Problem> problems_, consequences_;
    std::set<std::string> reportedProblems_;  // problems that were told: one line may be wrong in many rows
};

}  // namespace packer
