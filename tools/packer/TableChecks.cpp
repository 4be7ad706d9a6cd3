/*
 * Loads the scripts of a folder and compares the tables they leave with the descriptions of their
 * columns, and with the files, texts, skills and scenes that go with them. A walk over the global
 * tables goes down through rows, values, lists and nested records. On its way it notes which rows
 * are placed, which must be and which tables are missing, and the checks after it need these
 * notes. Most problems pass through Report, which drops repeats and holds back those at generated
 * places until the end. When a script has failed, checks that need the complete data are left out.
 */
#include "packer/TableChecks.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/assets/AssetPath.h"
#include "engine/base/Find.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "packer/Similar.h"

namespace packer {
namespace {

using engine::Value;

// The place that is told for a table that no script has written out.
const SourcePlace unwrittenPlace{std::string(TableScripts::FirstScript) + ".lua", 1};

// The names of all attributes, those of BaseAttr.
const std::vector<std::string> attributes = {
#define BASIC_ATTR(name, property, type, stat) #name,
#include "actor/BasicAttr.def"
#undef BASIC_ATTR
};

// Returns the file that a value names. In a folder that the pattern tells, the last part of a path is enough:
// "Scene/map/lake" is "Scenes/lake.scene".
std::string FileOf(std::string_view pattern, const std::string& value) {
    // The pattern "*.png" keeps the folders of "UI/Cross" and gives "UI/Cross.png". For a value
    // without a slash, rfind returns npos and npos + 1 is 0, so the whole value stays.
    const std::string name = pattern.starts_with('*') ? value : value.substr(value.rfind('/') + 1);
    return engine::ReplaceAll(pattern, "*", name);
}

int LineOf(const engine::XmlElement& element) { return static_cast<int>(element.Line()); }

// Null stands for "no table" throughout these checks, so callers can pass on what they have looked
// up and test it once at the end.
ScriptTable TableOf(const Value& value) {
    return value.GetKind() == Value::Kind::Record ? value.RecordPtr().As<engine::ScriptTable>() : nullptr;
}

// A row that is no table gives an empty value instead of a failure. So lookups can be chained, as
// in ColumnOf(FindRow(table, id), column), without a test in between.
Value ColumnOf(const Value& row, std::string_view column) {
    const ScriptTable table = TableOf(row);
    return table ? table->Get<Value>(column) : Value();
}

std::vector<Value> ItemsOf(const Value& row, std::string_view list) {
    std::vector<Value> items;
    const ScriptTable found = TableOf(ColumnOf(row, list));
    if (found) found->ForEachArrayItem([&](const Value& item) { items.push_back(item); });
    return items;
}

// Returns "[5]" or ".name".
std::string KeySuffix(const Value& key) { return key.IsNumber() ? "[" + key.ToText() + "]" : "." + key.ToText(); }

// Returns a hint at the known name that is like this one, or else the advice.
std::string SuggestionTextOr(const std::string& advice, const std::string& name,
                             const std::vector<std::string>& known) {
    const std::string meant = SuggestionText(name, known);
    return meant.empty() ? "; " + advice : meant;
}

// Names the kind of a value, as in "a text where a number should be".
std::string DescribeKind(const Value& value) {
    // Only whole numbers are called "a number". HasKind relies on this text to tell an int32 from
    // a fraction, so a change of the wording changes the check, too.
    if (value.IsNumber()) return value.ToNumber() == std::trunc(value.ToNumber()) ? "a number" : "a fraction";
    if (value.GetKind() == Value::Kind::Text) return "a text";
    if (value.GetKind() == Value::Kind::Bool) return "true or false";
    return TableOf(value) ? "a table" : "a function";
}
std::string DescribeKind(const std::string& kind) {
    // Kinds that are not listed here, such as "attributes" or the name of a described record, are
    // written as tables.
    constexpr std::array<std::pair<const char*, const char*>, 5> names{{{"int32", "a whole number"},
                                                                        {"float", "a number"},
                                                                        {"bool", "true or false"},
                                                                        {"text", "a text"},
                                                                        {"function", "a function"}}};
    const auto* known = engine::Find(names, kind, &std::pair<const char*, const char*>::first);
    return known ? known->second : "a table";
}

// Returns "from 0 to 1", or "at least 1".
std::string DescribeLimits(const Column& column) {
    // Without an upper limit, max is infinite, which makes no readable text, so the lower limit is
    // told alone.
    const std::string min = Value(column.min).ToText();
    return std::isinf(column.max) ? "at least " + min : "from " + min + " to " + Value(column.max).ToText();
}

// Returns a record as a script writes it, such as "{item = 22, chance = 0.9}".
std::string WriteEntry(const TableDescription& record, const ScriptTable& entry) {
    std::vector<std::string> columns;
    for (const Column& column : record.columns) {
        const Value value = entry->Get<Value>(column.name);
        if (value.IsNone()) continue;
        const std::string text = value.GetKind() == Value::Kind::Text ? '"' + value.ToText() + '"' : value.ToText();
        const std::string written = column.name + " = " + (TableOf(value) ? "{...}" : text);
        // A description can have several columns of one name that apply under different
        // conditions. They would write the same text twice.
        if (!engine::Contains(columns, written)) columns.push_back(written);
    }
    return "{" + engine::Join(columns, ", ") + "}";
}

// Returns whether a value is more than nothing: ids begin with 1.
bool IsSet(const Value& value) {
    return !value.IsNone() && value != Value(0) && value != Value("") && value != Value(false);
}

// Decides whether a described column counts in this row. With whenColumn alone, that column has to
// be set to more than nothing. With whenValue, its text has to be the same, capitals aside. So one
// column name can mean different things in different rows.
bool AppliesToRow(const Column& column, const ScriptTable& row) {
    if (column.whenColumn.empty()) return true;
    const Value value = row->Get<Value>(column.whenColumn);
    return column.whenValue.empty() ? IsSet(value) : engine::EqualIgnoringCase(value.ToText(), column.whenValue);
}

bool IsPictureFile(std::string_view name) {
    return engine::Contains(std::array<std::string_view, 3>{".png", ".jpg", ".jpeg"},
                            engine::LowerCase(engine::Extension(name)));
}

}  // namespace

// Chooses the one target that the message is about, then words it by the kind of that target:
// picture, file, skill display or table. There has to be at least one target, since the first is
// taken when nothing fits better. Only for plain tables does the message name all of them.
std::string TableChecks::MissingIdMessage(const std::vector<std::string>& targets, const std::string& id) const {
    if (IsPictureFile(id) && engine::Contains(targets, TableList::Pictures))
        return engine::Format("{0} can't stand here; write a picture as Atlas:Picture, such as ItemIco:Apple", id);
    auto isFile = [](const std::string& target) { return target.find('*') != target.npos; };
    // Where a picture or a file can stand, "Effect/Glow" names a file and "ItemIco:Apple" a picture.
    const auto file = id.find('/') == id.npos ? targets.end() : std::ranges::find_if(targets, isFile);
    const std::string& first = file == targets.end() ? targets.front() : *file;
    // The target "Face:*" and the id "Smile" give "Face:Smile". The part before the colon leads to
    // the atlas "UI/Atlas/Face.template", and the message depends on whether that file is there.
    const std::string name = isFile(first) ? FileOf(first, id) : id;
    const size_t colon = name.find(':');
    const bool isPicture = first == TableList::Pictures || first.find(':') != first.npos;  // "Face:*"
    if (isPicture && colon != name.npos) {
        const std::string atlas = engine::Format("UI/Atlas/{0}.template", name.substr(0, colon));
        return hasFile_(atlas) ? engine::Format("there is no picture {0}; {1} lists the pictures", name, atlas)
                               : "there is no " + atlas;
    }
    if (isFile(first)) return "there is no " + name;
    if (first == TableList::Pictures || first == TableList::Clips || first == TableList::Panels)
        return "there is no " + first + ' ' + id;
    if (first == TableList::SkillDisplays)
        return engine::Format("Data/skill/{0}.xml has no <skill skillID=\"{1}\">", first, id);
    // A number is written bare and other ids in quotes, as FindRow looks them up as numbers and
    // texts, too.
    const std::string row = engine::TryParse<int64_t>(id) ? id : '"' + id + '"';
    return targets.size() == 1 ? first + " has no row " + row
                               : "neither " + engine::Join(targets, " nor ") + " has a row " + row;
}

namespace {

// Text comparison would refuse 1.5 as a "float", because it is described as "a fraction" there, so
// numbers are tested first. An "int32" takes 5.0 as well as 5, since its value is whole.
bool HasKind(const Value& value, const std::string& kind) {
    if (kind == "int32") return DescribeKind(value) == "a number";
    if (kind == "float") return value.IsNumber();
    return kind == "any" || DescribeKind(value) == DescribeKind(kind);
}

}  // namespace

// Takes a problem once for each file, line, column and wording. When one line of a script writes
// the price of many rows, t_item[1].price and t_item[2].price both shorten to "price", and the
// first of them stands for all.
void TableChecks::Report(const ValuePlace& place, const std::string& problem) {
    const auto& [path, line, isGenerated] = place.source;
    const std::string column = place.name.substr(place.name.rfind('.') + 1);
    if (!reportedProblems_.insert(path + std::to_string(line) + column + problem).second) return;
    (isGenerated ? consequences_ : problems_).insert({problem, {path, line, place.name + ": " + problem}});
}

// Runs everything in a fixed order: scripts, checks, then the collected reports. The failure of a
// script is thrown at the very end, so that what was found in the tables until then is told
// nevertheless.
void TableChecks::Run(const std::string& folder) {
    scripts_.emplace(folder);
    areScriptsComplete_ = scripts_->Failure().empty();
    RunChecks();
    // A problem at a generated place is dropped when the same wording was found at a written one,
    // as that is where it can be mended. The others are told like ordinary problems.
    for (const auto& [problem, found] : problems_) consequences_.erase(problem);
    problems_.merge(consequences_);
    for (const auto& [problem, found] : problems_) reportHint_(found.path, found.line, found.text);
    if (!areScriptsComplete_) throw engine::ScriptError(scripts_->Failure());
}

// Has its answer from the notes of RunChecks, so it is of use only after Run. A table counts as
// reported, too, when the scripts have one with a similar name that no description fits.
bool TableChecks::IsReportedMissing(const std::string& table) const {
    return missingTables_.contains(table) || !SuggestionText(table, undescribedTables_).empty();
}

// Needs the tables that Run has loaded. Several maps may share one scene, so their types are
// gathered in one set: two rows with the res "Scene/map/lake" both add to "Scenes/lake.scene".
std::map<std::string, std::set<std::string>> TableChecks::MapTypesByScene() {
    std::map<std::string, std::set<std::string>> scenes;
    for (const auto& [map, row] : RowsOf("t_map"))
        scenes[FileOf("Scenes/*.scene", ColumnOf(row, "res").ToText())].insert(ColumnOf(row, "type").ToText());
    return scenes;
}

void TableChecks::RunChecks() {
    // The walk comes first, because the checks below use what it notes in placedRows_,
    // mustBePlaced_ and undescribedTables_.
    scripts_->Globals()->ForEachPair([&](const Value& key, const Value& value) {
        const std::string name = key.ToText();
        if (name.starts_with("t_") || name == "ConfigData") CheckTables(name, value);
    });
    // The checks below ask for rows that should be there. After a failure they would complain
    // about what the scripts had no chance to write.
    if (!areScriptsComplete_) return;
    for (const auto& [place, thing] : mustBePlaced_) {
        // A reported row is entered as if it were placed, so it is told once even when many values
        // ask for it.
        if (placedRows_.insert(thing).second)
            Report(place, thing.first + '[' + thing.second + "] is not placed on any map; add it to the things of one");
    }
    for (const auto& [path, root] : skills_) {
        // The name of a skill file without its ending is the name of its description. Files
        // without one are not checked for references.
        if (const TableDescription* known = list_.Find(std::string(engine::Stem(path))))
            CheckSkillReferences(*known, path, root);
    }
    // Needs the parts that CheckSkillReferences has gathered from the skill files in the loop
    // above.
    CheckSkillPartSpelling();
    CheckSkillValuesMatch();
    CheckSharedIds();
    CheckMapsBehindPortals();
    CheckStoryActors();
    CheckStoryNpcPresence();
    CheckInhabitants();
    std::set<std::string> unloadedScripts;
    for (const auto& [table, path] : unreferencedScripts_) {
        // The table is there if the script is loaded by a path that is put together, or is a copy of another script.
        if (scripts_->Globals()->GetPath<Value>(table).IsNone()) unloadedScripts.insert(path);
    }
    for (const std::string& path : unloadedScripts) {
        reportHint_(path, 1,
                    engine::Format("this script is never loaded; add require \"{0}\" to {1}.lua",
                                   path.substr(0, path.rfind('.')), TableScripts::FirstScript));
    }
    // This has to stay last, since the checks above add to missingTables_ whenever they look into
    // a described table that isn't there. Tables whose scripts are never loaded were told just
    // before.
    for (const std::string& table : missingTables_) {
        // A table that stands there with a similar name is told with that name.
        if (SuggestionText(table, undescribedTables_).empty() && !unreferencedScripts_.contains(table))
            Report({table, unwrittenPlace},
                   "this table is missing; a world that needs no rows in it has " + table + " = {}");
    }
}

// --- Tables

void TableChecks::CheckTables(const std::string& name, const Value& value) {
    // Finds the description for a global table, or goes one level down to find some. Names grow on
    // the way: "ConfigData" has no description of its own when there are only such as
    // "ConfigData.CommonConfig.Animation", so its entries are checked under their longer names.
    const ScriptTable table = TableOf(value);
    const ValuePlace place{name, scripts_->PlaceOf(table, "", unwrittenPlace)};
    if (const TableDescription* known = list_.Find(name)) {
        if (!table) return Report(place, DescribeKind(value) + " where a table should be");
        return known->isOneRow ? CheckRow(*known, table, place) : CheckTable(*known, table, place);
    }
    auto isInside = [&](const auto& each) { return each.first.starts_with(name + "."); };
    if (table && std::ranges::any_of(list_.All(), isInside)) {
        table->ForEachPair([&](const Value& key, const Value& item) { CheckTables(name + KeySuffix(key), item); });
        return;
    }
    std::vector<std::string> names;
    for (const auto& [each, description] : list_.All()) names.push_back(each);
    const std::string meant = SuggestionText(name, names);
    // Remembered so that the table meant is not reported as missing as well: with "t_itme" in the
    // scripts, the message about it already names "t_item".
    undescribedTables_.insert(name);
    Report(place, meant.empty() ? "no .table file describes this table; add it to the one beside its script"
                                : "there is no table \"" + name + '"' + meant);
}

// Checks the rows of a table, with their keys as ids. Default values, if there are any, are
// checked once as a row without an id. They are not tested for required columns, because the rows
// may supply these.
void TableChecks::CheckTable(const TableDescription& description, const ScriptTable& rows, const ValuePlace& place) {
    const ScriptTable defaults = scripts_->FindDefaultsOf(rows);
    if (defaults) CheckRow(description, defaults, {place.name, scripts_->PlaceOf(defaults, "", place.source)});
    rows->ForEachPair([&](const Value& key, const Value& item) {
        const ScriptTable row = TableOf(item);
        ValuePlace rowPlace{place.name + KeySuffix(key), scripts_->PlaceOf(rows, KeySuffix(key), place.source),
                            key.ToText()};
        // Here the entries are plain values or lists rather than rows with columns, so they are
        // checked like the value of a single column.
        if (!description.rowColumn.kinds.empty())
            return CheckValue(description.rowColumn, item, rowPlace, description.rowColumn.listLengths.size());
        if (!row) return Report(rowPlace, DescribeKind(item) + " where a row should be");
        // The place where the row itself was written is more exact than that of its entry, which
        // serves when the former isn't known.
        rowPlace.source = scripts_->PlaceOf(row, "", rowPlace.source);
        CheckRow(description, row, rowPlace, defaults);
        CheckRequiredColumns(description, row, rowPlace);
        for (const Column& column : description.columns) {
            if (column.name == "[id]" && AppliesToRow(column, row)) CheckValueHasTexts(column, rowPlace.id, rowPlace);
        }
        // The id of a row can itself name something, such as a row of another table, and may need
        // texts of its own.
        if (!AppliesToRow(description.rowColumn, row)) return;
        CheckReferences(description.rowColumn, rowPlace.id, rowPlace);
        CheckValueHasTexts(description.rowColumn, rowPlace.id, rowPlace);
    });
}

// Checks what stands in a row, column by column, but not what is absent from it, which is up to
// CheckRequiredColumns. An empty id in the place marks default values or a nested record. The
// row's own positions are checked after its columns.
void TableChecks::CheckRow(const TableDescription& description, const ScriptTable& row, const ValuePlace& place,
                           const ScriptTable& defaults) {
    // Descriptions are told apart by their address in list_, so a copy of one would not be
    // recognised here or in MapOf.
    const bool areThings = &description == list_.Find("Thing");
    // Nested rows take their map from currentMap_, so it is set for the time of this row and put
    // back below. The early returns that follow leave only the lambda and don't skip that.
    const std::string outerMap = std::exchange(currentMap_, MapOf(description, row, place.id));
    row->ForEachPair([&](const Value& key, const Value& value) {
        const std::string name = key.ToText();
        // Values that were filled in are told once, with the defaults.
        if (defaults && !scripts_->IsColumnWritten(row, name) && defaults->Get<Value>(name) == value) return;
        if (defaults && key.IsNumber() && !defaults->Get<Value>(key.ToInt()).IsNone()) return;
        const ValuePlace cellPlace{place.name + KeySuffix(key),
                                   scripts_->PlaceOf(row, key.IsNumber() ? KeySuffix(key) : name, place.source)};
        bool isKnown = false;
        for (const Column& column : description.columns) {
            if (column.name != name) continue;
            // The name is known even when the column doesn't apply to this row. Otherwise it would
            // be told as a column that doesn't exist.
            isKnown = true;
            if (!AppliesToRow(column, row)) continue;
            CheckValue(column, value, cellPlace, column.listLengths.size());
            // Things on maps are noted as pairs of target and id, in the same form as
            // mustBePlaced_ has them, so that RunChecks can compare the two.
            if (areThings && !column.refersTo.empty()) placedRows_.insert({column.refersTo.front(), value.ToText()});
        }
        if (isKnown) return;
        // A row may repeat its key as an id although the description has no such column. Then both
        // have to agree.
        if (name == "id" && !place.id.empty()) {
            if (value.ToText() != place.id)
                Report(cellPlace,
                       "this is " + value.ToText() + ", but the row is [" + place.id + "]; write the same in both");
            return;
        }
        // Only default values are a row of such a table and have no id.
        if (key.IsNumber() && TableOf(value) && !description.isOneRow && place.id.empty())
            return Report(cellPlace, "this row stands among the default values; move it into the second braces");
        // A script reads "price = 2,5" as price = 2 and a second entry, 5, with the key 1. That
        // entry arrives here as a number without a column.
        if (key.IsNumber())  // price = 2,5
            return Report(cellPlace, DescribeKind(value) + " without a column before it" +
                                         (value.IsNumber() ? "; write fractions with a point, such as 2.5" : ""));
        std::vector<std::string> names;
        for (const Column& column : description.columns) names.push_back(column.name);
        Report(cellPlace, "there is no column \"" + name + '"' +
                              SuggestionTextOr(description.path + " lists the columns", name, names));
    });
    // currentMap_ has to be still that of this row, so this comes before it is put back. Positions
    // are compared with t_map and t_portal, which have to be loaded completely.
    if (areScriptsComplete_) CheckPlaces(row, place);
    currentMap_ = outerMap;
}

// Checks a value against its column and calls itself for each level of lists. At level zero a
// table is checked as attributes or as a record, and other values for kind, limits, allowed
// values, references and texts, in this order. The first failure ends the check, so that one
// mistake isn't told in several ways.
void TableChecks::CheckValue(const Column& column, const Value& value, const ValuePlace& place, size_t listLevelsLeft) {
    const ScriptTable table = TableOf(value);
    if (listLevelsLeft > 0) {
        // Lengths are kept from the inside out. With two levels, the outer list is checked by
        // listLengths[1] and the lists in it by listLengths[0]. A length of 0 allows any count.
        const size_t requiredCount = column.listLengths[listLevelsLeft - 1];
        if (!table) return Report(place, DescribeKind(value) + " where a list should be");
        const TableDescription* record = list_.Find(column.kinds.front());
        // For a list of records, {item = 22, chance = 0.9} is one entry without braces of its own.
        // Its first key is a name, not a number, and the message writes {{item = 22, chance =
        // 0.9}} instead.
        if (record && !table->Keys().empty() && !table->Keys().front().IsNumber())
            return Report(place, "a list should be here; put the entry in braces of its own: {" +
                                     WriteEntry(*record, table) + "}");
        if (requiredCount > 0 && static_cast<size_t>(table->Length()) != requiredCount)
            return Report(place, engine::Format("this needs {0} values, but has {1}", requiredCount, table->Length()));
        table->ForEachPair([&](const Value& key, const Value& item) {
            const std::string step = KeySuffix(key);
            CheckValue(column, item, {place.name + step, scripts_->PlaceOf(table, step, place.source)},
                       listLevelsLeft - 1);
        });
        return;
    }
    // The first kind that describes a record decides for a table, and later kinds are not tried.
    // The kind "any" is passed over here and accepted by HasKind below.
    for (const std::string& kind : column.kinds) {
        if (!table || kind == "any") continue;
        if (kind == "attributes") return CheckAttributes(column, table, place);
        if (const TableDescription* record = list_.Find(kind)) {
            const ValuePlace at{place.name, scripts_->PlaceOf(table, "", place.source)};
            CheckRow(*record, table, at);
            return CheckRequiredColumns(*record, table, at);
        }
    }
    if (std::ranges::none_of(column.kinds, [&](const std::string& kind) { return HasKind(value, kind); }))
        return Report(place, DescribeKind(value) + " where " + DescribeKind(column.kinds.front()) + " should be");
    if (table || value.GetKind() == Value::Kind::Bool) return;
    if (value.IsNumber() && (value.ToNumber() < column.min || value.ToNumber() > column.max))
        return Report(place,
                      engine::Format("{0} can't stand here; it must be {1}", value.ToText(), DescribeLimits(column)));
    // Allowed values are compared as texts, so the number 3 and the text "3" count as the same.
    if (!column.values.empty() && !engine::Contains(column.values, value.ToText()))
        return Report(place, '"' + value.ToText() + "\" can't stand here" +
                                 SuggestionTextOr("it can be " + engine::Join(column.values, ", "), value.ToText(),
                                                  column.values));
    CheckReferences(column, value.ToText(), place);
    CheckValueHasTexts(column, value.ToText(), place);
}

// Tells columns that are needed but absent, or that hold an empty text. Columns that don't apply
// to the row may be absent. A missing column is told at the row, as it has no place of its own.
void TableChecks::CheckRequiredColumns(const TableDescription& description, const ScriptTable& row,
                                       const ValuePlace& place) {
    if (!areScriptsComplete_) return;
    for (const Column& column : description.columns) {
        if (!column.isNeeded || !AppliesToRow(column, row)) continue;
        const Value value = row->Get<Value>(column.name);
        if (value.IsNone()) Report(place, column.name + " is missing");
        if (value == Value(""))
            Report({place.name + '.' + column.name, scripts_->PlaceOf(row, column.name, place.source)},
                   "this text can't be empty");
    }
}

// Checks attributes: {MaxHP = 5}, or {{"MaxHP", 5}} where the order is shown.
void TableChecks::CheckAttributes(const Column& column, const ScriptTable& table, const ValuePlace& place) {
    table->ForEachPair([&](const Value& key, const Value& item) {
        // In {{"MaxHP", 5}} the key is 1 and the item is the pair, so name and value come from
        // inside it. In {MaxHP = 5} they are key and item. A bare {5} gives the name "1", which is
        // told as an unknown attribute.
        const ScriptTable pair = key.IsNumber() ? TableOf(item) : nullptr;
        const std::string name = pair ? pair->Get<Value>(1).ToText() : key.ToText();
        const Value value = pair ? pair->Get<Value>(2) : item;
        const ValuePlace at{place.name + "." + name, scripts_->PlaceOf(table, name, place.source)};
        if (!engine::Contains(attributes, name))
            Report(at, "there is no attribute \"" + name + '"' +
                           SuggestionTextOr("src/actor/BasicAttr.def lists the attributes", name, attributes));
        else if (!value.IsNumber())
            Report(at, DescribeKind(value) + " where a number should be");
        else
            CheckValueHasTexts(column, name, at);
    });
}

// --- Rows, files and texts that values name

bool TableChecks::TargetMayExist(const std::string& target, const std::string& id) {
    // When a described table is missing altogether, its rows are taken as present and the table is
    // noted. RunChecks then reports one missing table instead of each value that refers to it.
    const bool isMissing =
        target.starts_with("t_") && list_.Find(target) && scripts_->Globals()->Get<Value>(target).IsNone();
    if (isMissing) missingTables_.insert(target);
    return isMissing || TargetExists(target, id);
}

// A target is one of three things: a pattern of file names with a star, a named group of ids, or a
// table. A pattern such as "Face:*" can also give the name of a picture, so pictures are asked
// when there is no such file.
bool TableChecks::TargetExists(const std::string& target, const std::string& id) {
    if (target.find('*') != target.npos) {
        const std::string name = FileOf(target, id);
        return hasFile_(name) || MayHaveName(TableList::Pictures, name);
    }
    if (groups_.contains(target)) return MayHaveName(target, id);
    return !FindRow(target, id).IsNone();
}

Value TableChecks::FindRow(const std::string& table, const std::string& id) {
    const ScriptTable rows = TableOf(scripts_->Globals()->GetPath<Value>(table));
    if (!rows) return {};
    // Scripts keep number keys and text keys apart. The id "5" looks for the row [5], and "lake"
    // for the row named lake.
    const auto number = engine::TryParse<int64_t>(id);
    return number ? rows->Get<Value>(*number) : rows->Get<Value>(id);
}

std::vector<std::pair<std::string, Value>> TableChecks::RowsOf(const std::string& table) {
    std::vector<std::pair<std::string, Value>> rows;
    // The name may be a path with points, such as "ConfigData.CommonConfig.Animation". A table
    // that isn't there gives no rows.
    if (const ScriptTable found = TableOf(scripts_->Globals()->GetPath<Value>(table)))
        found->ForEachPair([&](const Value& key, const Value& row) { rows.emplace_back(key.ToText(), row); });
    return rows;
}

// Splits a text into ids and looks each one up. With the separators ";," the text "22,5;23,1"
// falls into "22,5" and "23,1", and what follows the comma is cut off, which leaves the ids 22 and
// 23. An id is good when one of the targets has it.
void TableChecks::CheckReferences(const Column& column, const std::string& text, const ValuePlace& place) {
    if (column.refersTo.empty() || !areScriptsComplete_) return;
    for (std::string_view each :
         engine::Split(std::string_view(text), column.separators.empty() ? '\n' : column.separators[0])) {
        const std::string id(column.separators.size() > 1 ? each.substr(0, each.find(column.separators[1])) : each);
        auto has = [&](const std::string& target) { return TargetMayExist(target, id); };
        // The id 0 means "none" unless the column is needed. Then it is looked up like the others
        // and told when no row has it.
        if (id.empty() || (id == "0" && !column.isNeeded)) continue;
        if (!std::ranges::any_of(column.refersTo, has))
            Report(place, MissingIdMessage(column.refersTo, id));
        else if (column.mustBeOnMap)
            mustBePlaced_.push_back({place, {column.refersTo.front(), id}});
    }
}

void TableChecks::CheckValueHasTexts(const Column& column, const std::string& value, const ValuePlace& place) {
    if (!areScriptsComplete_) return;
    for (const std::string& pattern : column.shownAs) {
        // The pattern "Item*Name" and the value 5 give the key "Item5Name" and the group "Item".
        const std::string key = engine::ReplaceAll(pattern, "*", value), group = pattern.substr(0, pattern.find('*'));
        // A world may do without all texts of a kind.
        const auto any = textKeys_.lower_bound(group);
        // lower_bound finds the first key that isn't below the group. If that key doesn't begin
        // with the group, no text of this kind exists, and nothing is told.
        if (value.empty() || textKeys_.contains(key) || any == textKeys_.end() || !any->starts_with(group)) continue;
        Report(place, "no table in Data/Localization/ has the text \"" + key + "\"");
    }
}

// Finds ids that stand in two tables, although a column may name rows of both.
void TableChecks::CheckSharedIds() {
    // Targets {A, B, C} of one column give the pairs A and B, A and C, B and C. The set keeps a
    // pair once, however many columns name it.
    std::set<std::pair<std::string, std::string>> pairs;
    for (const auto& [name, description] : list_.All()) {
        for (const Column& column : description.columns) {
            for (size_t i = 1; i < column.refersTo.size(); ++i) {
                for (size_t j = 0; j < i; ++j) pairs.emplace(column.refersTo[j], column.refersTo[i]);
            }
        }
    }
    for (const auto& [first, second] : pairs) {
        // Targets that are files or groups have no description and no rows to compare.
        if (!list_.Find(first) || !list_.Find(second)) continue;
        for (const auto& [id, row] : RowsOf(second)) {
            if (TargetExists(first, id))
                Report({second + '[' + id + ']', scripts_->PlaceOf(TableOf(row), "", unwrittenPlace)},
                       first + " has this id, too; an id can be in only one of the two tables");
        }
    }
}

// Collects the maps of dungeons from two sides: those that a row of t_dungeon names, and those
// whose own row in t_map has a ground.
std::set<std::string> TableChecks::DungeonMaps() {
    std::set<std::string> maps;
    for (const auto& [id, dungeon] : RowsOf("t_dungeon")) maps.insert(ColumnOf(dungeon, "map").ToText());
    for (const auto& [id, map] : RowsOf("t_map")) {
        if (!ColumnOf(map, "ground").IsNone()) maps.insert(id);
    }
    return maps;
}

// Checks the maps to which portals lead. Players enter a dungeon by its panel, which begins a run of it: who came by a
// portal would stand in an empty map. Maps of activities may have another way out.
void TableChecks::CheckMapsBehindPortals() {
    auto hasThings = [](const auto& row) { return !ColumnOf(row.second, "things").IsNone(); };
    // If no map at all has things in its row, the tables don't say what stands where, and missing
    // things mean nothing.
    const bool arePlacedByTables = std::ranges::any_of(RowsOf("t_map"), hasThings);
    const std::set<std::string> dungeonMaps = DungeonMaps();
    for (const auto& [id, portal] : RowsOf("t_portal")) {
        const std::string map = ColumnOf(portal, "targetMap").ToText(), name = "t_map[" + map + "]";
        const Value target = FindRow("t_map", map);
        if (dungeonMaps.contains(map))
            Report({"t_portal[" + id + "].targetMap", scripts_->PlaceOf(TableOf(portal), "targetMap", unwrittenPlace)},
                   name + " belongs to a dungeon; players enter it by the panel of the dungeons, not by a portal");
        else if (arePlacedByTables && TableOf(target) && !hasThings(std::pair(map, target)) &&
                 ColumnOf(target, "activity").IsNone())
            Report({name, scripts_->PlaceOf(TableOf(target), "", unwrittenPlace)},
                   "things is missing; players who come by a portal need one back, such as things = {{portal = 2, at = "
                   "{30, 2.5}, to = {30, 17}}}");
    }
}

// --- Files beside the tables

void TableChecks::CheckSkillReferences(const TableDescription& description, const std::string& path,
                                       const engine::XmlElement& element) {
    // The same description holds for the elements of all depths, so an attribute is checked
    // wherever its name occurs. Places have the line of the element, as attributes have none of
    // their own.
    for (const Column& column : description.columns) {
        if (auto value = element.Attribute(column.name))
            CheckReferences(column, *value, {"<" + element.Name() + "> " + column.name, {path, LineOf(element)}});
    }
    for (const auto& child : element.Children()) {
        // Parts are gathered by the name of the element around them, across all files, for
        // CheckSkillPartSpelling.
        skillParts_[element.Name()][child.Name()].push_back(
            {"<" + element.Name() + "> " + child.Name(), {path, LineOf(child)}});
        CheckSkillReferences(description, path, child);
    }
}

// No list says which parts skills may have. So one that occurs once, and differs by a letter from a usual one, is
// reported as mistyped.
void TableChecks::CheckSkillPartSpelling() {
    for (const auto& [parent, parts] : skillParts_) {
        std::vector<std::string> usual;
        for (const auto& [name, places] : parts) {
            if (places.size() > 1) usual.push_back(name);
        }
        for (const auto& [name, places] : parts) {
            const std::string meant = places.size() == 1 ? SuggestionText(name, usual) : "";
            if (!meant.empty()) Report(places[0], "there is no part \"" + name + '"' + meant);
        }
    }
}

// Tells where t_skill, by which the server decides how long a skill is prepared and how much damage interrupts it, says
// something else than Data/skill, by which the game shows this to players.
void TableChecks::CheckSkillValuesMatch() {
    // Each entry has a column of t_skill, then the element and the attribute of the skill file
    // that have to hold the same number.
    constexpr std::array<std::array<const char*, 3>, 2> pairs{
        {{"prepares", "prepareStage", "keepTime"}, {"breaks", "attackBreak", "breakDamageHP"}}};
    std::map<std::string, engine::XmlElement> displays;
    for (const auto& [path, root] : skills_) {
        if (engine::Stem(path) != TableList::SkillDisplays) continue;
        for (const auto& skill : root.Children()) displays.emplace(skill.Text("skillID"), skill);
    }
    for (const auto& [id, row] : RowsOf("t_skill")) {
        const std::string display = ColumnOf(row, "skillDisplayID").ToText();
        const engine::XmlElement* skill = engine::Find(displays, display);
        if (!skill) continue;
        for (const auto& [column, part, attribute] : pairs) {
            const Value tableValue = ColumnOf(row, column);
            // The range is worked out with the outer `part`, the name of the element. In the body,
            // `part` is the element itself.
            for (const auto& part : skill->Children(part)) {
                const auto number = engine::TryParse<double>(part.Text(attribute));
                // Both sides are compared as numbers, so "1.50" agrees with 1.5. If one of them is
                // absent or no number, there is nothing to compare.
                if (!tableValue.IsNumber() || !number || *number == tableValue.ToNumber()) continue;
                Report(
                    {engine::Format("t_skill[{0}].{1}", id, column),
                     scripts_->PlaceOf(TableOf(row), column, unwrittenPlace)},
                    engine::Format("Data/skill/{0}.xml has {1}=\"{2}\" in the skill {3}; write the same number in both",
                                   TableList::SkillDisplays, attribute, part.Text(attribute), display));
            }
        }
    }
}

// Returns the map that a row lies on: its own, or that of the row around it.
std::string TableChecks::MapOf(const TableDescription& description, const ScriptTable& row, const std::string& id) {
    // A map number in the row itself goes before everything else. A row of t_map is its own map,
    // and a row of t_ground belongs to the first map that names it. Other rows, such as the things
    // of a map, take the map of the row around them.
    if (const Value map = row->Get<Value>("map"); map.IsNumber()) return map.ToText();
    if (&description == list_.Find("t_map")) return id;
    if (&description != list_.Find("t_ground")) return currentMap_;
    for (const auto& [map, other] : RowsOf("t_map")) {
        if (ColumnOf(other, "ground").ToText() == id) return map;
    }
    return "";
}

// Checks the columns of a row that hold positions. Columns that are absent are passed over, so it
// can be called for a row of any table.
void TableChecks::CheckPlaces(const ScriptTable& row, const ValuePlace& place) {
    auto has = [&](const char* column) { return !row->Get<Value>(column).IsNone(); };
    const ScriptTable portal = TableOf(FindRow("t_portal", row->Get<Value>("portal").ToText()));
    constexpr int32_t intoActivity = 3;  // an activity has its own way in
    if (portal && !has("to") && portal->Get<Value>("type") != Value(intoActivity))
        Report(place, "\"to\" is missing; write where on its target map the portal leads, such as to = {40, 8}");
    // NPCs and the like stand behind a counter or in a wall, and the corners of a room may lie there, too.
    const bool mustBeWalkable = std::ranges::none_of(std::array{"npc", "cart", "trap", "from"}, has);
    for (const std::string column : {"at", "start", "opponent", "walk", "path", "from", "to"}) {
        const ScriptTable position = TableOf(row->Get<Value>(column));
        if (!position) continue;
        // A portal's "to" lies on the map that it leads to, and the other positions on the map of
        // the row.
        const std::string map = portal && column == "to" ? portal->Get<Value>("targetMap").ToText() : currentMap_;
        const ValuePlace columnPlace{place.name + '.' + column, scripts_->PlaceOf(row, column, place.source)};
        // A column can hold one point, {3, 4}, or a list of them, {{3, 4}, {5, 6}}. Both readings
        // are tried, and CheckPosition passes over the wrong one: the list has no numbers for x
        // and z, and the parts of a point are no tables.
        CheckPosition(map, position, mustBeWalkable, columnPlace);
        position->ForEachPair([&](const Value& key, const Value& point) {
            const std::string step = KeySuffix(key);
            CheckPosition(map, TableOf(point), mustBeWalkable,
                          {columnPlace.name + step, scripts_->PlaceOf(position, step, columnPlace.source)});
        });
    }
    CheckPosition(currentMap_, row, false, place);
}

// Checks a place: {3, 4.5}, or a row with x and z.
void TableChecks::CheckPosition(const std::string& map, const ScriptTable& point, bool mustBeWalkable,
                                const ValuePlace& place) {
    const Value target = FindRow("t_map", map), size = ColumnOf(target, "size");
    // No point, or a map that isn't in t_map, ends the check without a report.
    if (!point || !TableOf(target)) return;
    const bool isList = point->Length() == 2;
    const Value x = isList ? point->Get<Value>(1) : point->Get<Value>("x");
    const Value z = isList ? point->Get<Value>(2) : point->Get<Value>("z");
    if (!x.IsNumber() || !z.IsNumber()) return;
    // The y of this vector holds z, as a place on the ground is told by x and z.
    const engine::Vec2 at(static_cast<float>(x.ToNumber()), static_cast<float>(z.ToNumber()));
    const std::string grid = FileOf("Data/MapData/*.grid", ColumnOf(target, "path").ToText());
    // The edges belong to the map: with the size 60, both 0 and 60 are allowed. Ground is looked
    // at only for places inside, and only when the map has a grid file.
    if (size.IsNumber() && (std::min(at.x, at.y) < 0 || std::max(at.x, at.y) > size.ToNumber()))
        Report(place, engine::Format("this lies beyond the edge of t_map[{0}]; x and z can be 0 to {1} there", map,
                                     size.ToText()));
    else if (mustBeWalkable && hasFile_(grid) && !isGround_(grid, at))
        Report(place, "this place is not on walkable ground of t_map[" + map + "]");
}

// Checks that the tables have the people who act in scripted scenes.
void TableChecks::CheckStoryActors() {
    const std::vector<std::string> tables{"t_npc", "t_monster", "t_hero"};
    for (const auto& [path, line, id] : storyActors_) {
        const std::string row = std::to_string(id);
        // An id of 0 names nobody and is passed over. One of the three tables is enough, and a
        // table that is missing as a whole counts as having the id.
        if (id && std::ranges::none_of(tables, [&](const std::string& table) { return TargetMayExist(table, row); }))
            reportHint_(path, line, "ConfigID: " + MissingIdMessage(tables, row));
    }
}

// Checks that people who act in a scripted scene of a map stand on that map. Those who stand on no map at all come in
// another way.
void TableChecks::CheckStoryNpcPresence() {
    const std::set<std::string> dungeonMaps = DungeonMaps();
    std::map<std::string, std::set<std::string>> mapsByNpc;
    for (const auto& [map, row] : RowsOf("t_map")) {
        for (const Value& thing : ItemsOf(row, "things")) mapsByNpc[ColumnOf(thing, "npc").ToText()].insert(map);
    }
    for (const auto& [id, scene] : RowsOf("ConfigData.CommonConfig.Animation")) {
        const std::string map = ColumnOf(scene, "sceneid").ToText();
        // Scenes are passed over when they have no value for "scene", when their map isn't in
        // t_map, or when it belongs to a dungeon.
        if (!IsSet(ColumnOf(scene, "scene")) || !TableOf(FindRow("t_map", map)) || dungeonMaps.contains(map)) continue;
        const std::string file = ColumnOf(scene, "animation").ToText() + ".template";
        for (const StoryActor& actor : storyActors_) {
            const auto* maps = engine::Find(mapsByNpc, std::to_string(actor.id));
            // An actor is told only if he stands on some other map. An id that t_monster has as
            // well may mean the monster, so it is left alone.
            if (actor.path != file || !maps || maps->contains(map) ||
                TargetExists("t_monster", std::to_string(actor.id)))
                continue;
            reportHint_(actor.path, actor.line,
                        engine::Format("ConfigID: npc {0} does not stand on t_map[{1}], where this is played; add him "
                                       "to its things",
                                       actor.id, map));
        }
    }
}

// Checks that the files of maps say the same of their characters as the tables.
void TableChecks::CheckInhabitants() {
    for (const Inhabitant& inhabitant : inhabitants_) {
        const std::string table = "t_" + inhabitant.kind;
        // The kind "npc" leads to the table t_npc. Kinds whose table has no description are not
        // compared.
        if (!list_.Find(table)) continue;
        if (!TargetMayExist(table, inhabitant.id)) {
            reportHint_(inhabitant.path, inhabitant.line, MissingIdMessage({table}, inhabitant.id));
            continue;
        }
        std::vector<std::string> places;
        for (const Value& item : ItemsOf(FindRow("t_map", inhabitant.map), "things")) {
            const ScriptTable thing = TableOf(item);
            if (!thing || thing->Get<Value>(inhabitant.kind).ToText() != inhabitant.id) continue;
            std::string at;
            // Positions are compared as texts: at = {30, 2.5} becomes "30,2.5", and the map file
            // has to have it in the same form.
            for (const Value& number : ItemsOf(item, "at")) at += (at.empty() ? "" : ",") + number.ToText();
            if (!at.empty()) places.push_back(at);
        }
        // The same character may be in the things several times, and one matching place is enough.
        // Without a place in the tables there is nothing to contradict the file.
        if (!places.empty() && !engine::Contains(places, inhabitant.position))
            reportHint_(
                inhabitant.path, inhabitant.line,
                engine::Format("{0} {1} stands at {2} here, but at {3} in t_map[{4}]; write the same place in both",
                               inhabitant.kind, inhabitant.id, inhabitant.position, engine::Join(places, " or "),
                               inhabitant.map));
    }
}

}  // namespace packer
