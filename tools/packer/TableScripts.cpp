/*
 * Runs the table scripts in a Lua environment and finds out where each table literal stands in its
 * source. While a script is loaded, MarkTablePlaces wraps its literals in calls that note a number
 * for the table they make; this number is the index of an entry in tableSources_. The look-ups
 * later ask Lua for the number of a table and read that entry.
 */
#include "packer/TableScripts.h"

#include <array>
#include <utility>

#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "packer/LuaText.h"

namespace packer {
namespace {

// Each table that the scripts write out passes through the first of these functions. It is a method of all texts, so
// `(''):_Note(...)` also works in a script that has replaced its globals.
constexpr const char* noteFunctions = R"(
local written = setmetatable({}, {__mode = "k"})
function string:_Note(number, table)
    written[table] = number
    return table
end
function _NumberOf(table) return written[table] end
function _DefaultsOf(table) return (getmetatable(table) or {}).defaults end
)";

// Returns whether a table right behind this token is the argument of a call: pairs {1, 2}.
bool IsFollowedByArgument(const LuaToken& token) {
    // Behind these words a table is a value; behind other names, as in f {1}, it is an argument.
    constexpr std::array keywords{"return", "in", "and", "or", "not", "if", "elseif", "while", "until"};
    return token.kind == LuaToken::Kind::Text || token.Is(")") || token.Is("]") || token.Is("}") ||
           (token.kind == LuaToken::Kind::Name && !engine::Contains(keywords, token.text));
}

}  // namespace

TableScripts::TableScripts(std::string folder) : folder_(std::move(folder)) {
    // Has to run before the other scripts, since the rewritten ones call _Note.
    scripts_.Run(noteFunctions, "@notes");
    scripts_.AddLoader([this](const std::string& module) -> std::optional<std::string> {
        const std::string path = module + ".lua";
        if (!engine::files::IsFile(folder_ + "/" + path)) return {};
        return MarkTablePlaces(path, engine::files::ReadText(folder_ + "/" + path));
    });
    try {
        scripts_.Run("require '" + std::string(FirstScript) + "'", "@tables");
    } catch (const engine::ScriptError& failure) {
        // The failure is kept and not thrown, so the tables made before it can still be read.
        failure_ = failure.what();
    }
}

std::string TableScripts::MarkTablePlaces(const std::string& path, std::string_view source) {
    const auto tokens = TokenizeLua(source);
    NoteColumnChanges(path, tokens);
    std::map<size_t, std::string> insertions;  // by the places where they go
    for (const LuaTable& table : FindTableLiterals(tokens)) {
        const bool isCalled = table.openIndex > 0 && IsFollowedByArgument(tokens[table.openIndex - 1]);
        // An argument gets brackets around the whole call: f {1} becomes f ((''):_Note(0,{1})).
        // Without them Lua would read f ('') as the call. In f{1}{2} one table ends where the next
        // begins, so the texts for one place are joined. The number is the size before the new
        // entry is added, and so its index.
        insertions[tokens[table.openIndex].offset] +=
            (isCalled ? "((''):_Note(" : "(''):_Note(") + std::to_string(tableSources_.size()) + ",";
        insertions[tokens[table.closeIndex].offset + 1] += isCalled ? "))" : ")";
        tableSources_.push_back(
            {{path, tokens[table.openIndex].line, table.isGenerated}, {table.keys.begin(), table.keys.end()}});
    }
    // No insertion has a line break, so the line numbers in Lua's messages still fit the source.
    std::string script;
    size_t copied = 0;
    for (const auto& [at, insertion] : insertions) {
        script.append(source, copied, at - copied).append(insertion);
        copied = at;
    }
    return script.append(source, copied);
}

// Finds the values that a script gives to rows that are there already: "row.icon = ", "row.sound, row.voice = ".
void TableScripts::NoteColumnChanges(const std::string& path, const std::vector<LuaToken>& tokens) {
    auto is = [&](size_t at, std::string_view sign) { return at < tokens.size() && tokens[at].Is(sign); };
    int depth = 0;  // of brackets: inside them a "," ends something else
    for (size_t i = 1; i < tokens.size(); ++i) {
        if (is(i, "{") || is(i, "(")) ++depth;
        if (is(i, "}") || is(i, ")")) --depth;
        if (depth > 0 || !is(i - 1, ".") || tokens[i].kind != LuaToken::Kind::Name) continue;
        // Passes over further targets: from `sound` in "row.sound, row.voice = " it steps over ",
        // row" and ". voice" to the "=".
        size_t end = i + 1;
        while (is(end, ",") || is(end, ".")) end += 2;
        // Two "=" are a comparison. The place is kept by the column's name alone, and a later
        // change replaces an earlier one.
        if (is(end, "=") && !is(end + 1, "=")) changes_[tokens[i].text] = {path, tokens[i].line};
    }
}

const TableScripts::TableSource* TableScripts::FindSourceOf(const ScriptTable& table) {
    const auto number = Globals()->Get<engine::Callback<std::optional<int32_t>(ScriptTable)>>("_NumberOf")(table);
    // Points into a vector that grows as scripts are loaded, so it must be used before more of
    // them are.
    return number ? &tableSources_.at(*number) : nullptr;
}

SourcePlace TableScripts::PlaceOf(const ScriptTable& table, const std::string& column, const SourcePlace& fallback) {
    const TableSource* written = FindSourceOf(table);
    if (!written) return fallback;
    if (const int* line = engine::Find(written->columns, column))
        return {written->place.path, *line, written->place.isGenerated};
    // A column that isn't in the literal may have been set later; if not, the place of the table
    // itself has to do.
    return engine::Lookup(changes_, column, written->place);
}

bool TableScripts::IsColumnWritten(const ScriptTable& table, const std::string& column) {
    const TableSource* written = FindSourceOf(table);
    return written && written->columns.contains(column);
}

ScriptTable TableScripts::FindDefaultsOf(const ScriptTable& table) {
    return Globals()->Get<engine::Callback<ScriptTable(ScriptTable)>>("_DefaultsOf")(table);
}

}  // namespace packer
