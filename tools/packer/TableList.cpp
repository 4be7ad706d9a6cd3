/*
 * Turns the lines of .table files into descriptions of tables and records, and checks the names in
 * them. Each line is split into words, and a LineReader takes these from left to right; an
 * unindented line opens one or more tables, and the indented lines below it add columns to them.
 * Read can run for many files, which all fill the same map. FindMistakes belongs after the last of
 * them, because a column may name a table that a later file describes.
 */
#include "packer/TableList.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/base/Find.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/text/ParseError.h"

namespace packer {
namespace {

constexpr std::array plainKinds{"int32", "float", "bool", "text", "attributes", "function", "any"};
constexpr std::array groups{TableList::Pictures, TableList::Clips, TableList::Panels};

// Returns the words of a line, up to a comment. A text in quotes is one word and keeps the first of them. Commas only
// please the eye.
std::vector<std::string> SplitWords(std::string_view line) {
    std::vector<std::string> words;
    // The loop has no step of its own: its body moves `at` behind the word. A "#" begins a comment
    // just where a word could begin, so "a#b" stays one word and a "#" in quotes is kept.
    for (size_t at = 0; (at = line.find_first_not_of(" \t\r,", at)) != line.npos && line[at] != '#';) {
        const bool isQuoted = line[at] == '"';
        // Without a closing quote, find returns npos and the word runs to the end of the line. The
        // closing quote is dropped, so the last character of a quoted sign such as "," is the sign
        // itself, which ReadRest relies on.
        const size_t end = std::min(isQuoted ? line.find('"', at + 1) : line.find_first_of(" \t\r,", at), line.size());
        words.emplace_back(line.substr(at, end - at));
        at = end + (isQuoted ? 1 : 0);
    }
    return words;
}

// Returns the names that "model1..4" stands for.
std::vector<std::string> ExpandNameRange(const std::string& name) {
    const size_t dots = name.find("..");
    if (dots == name.npos) return {name};
    // In "model1..4" the dots are at 6 and the digits before them begin at 5, so "model" is put
    // before 1, 2, 3 and 4. If the second number is smaller than the first, no name comes out.
    const size_t first = name.find_last_not_of("0123456789", dots - 1) + 1;
    std::vector<std::string> names;
    for (int i = engine::Parse<int>(name.substr(first, dots - first)); i <= engine::Parse<int>(name.substr(dots + 2));
         ++i)
        names.push_back(name.substr(0, first) + std::to_string(i));
    return names;
}

// Walks through the words of one line. Accept moves on only if the word fits, so a caller can try
// one word after another; Next takes whatever comes and throws at the end of the line.
class LineReader {
public:
    explicit LineReader(std::string_view line) : words_(SplitWords(line)) {}

    bool AtEnd() const { return at_ == words_.size(); }
    // `what` names the word that is missing when the line ends here.
    const std::string& Next(const char* what) {
        // There is a word before `at_`, because Read passes over lines without words before it
        // asks for anything.
        if (AtEnd()) ThrowParseError(engine::Format("{0} is missing after {1}", what, words_[at_ - 1]));
        return words_[at_++];
    }
    bool Accept(std::string_view word) {
        const bool isThis = !AtEnd() && words_[at_] == word;
        if (isThis) ++at_;
        return isThis;
    }

    // Reads a type such as "float[2][]" or "int32|float".
    void ReadKind(Column& column) {
        std::string kind = Next("a type");
        // Takes the brackets off from the right and puts each length in front: "float[2][]" gives
        // 0, then 2 before it, so {2, 0}, and "float" is left. In "int32|float[]" the list holds
        // for both kinds.
        for (size_t open; kind.ends_with(']') && (open = kind.rfind('[')) != kind.npos; kind.resize(open))
            column.listLengths.insert(column.listLengths.begin(),
                                      engine::ParseOr<size_t>(kind.substr(open + 1, kind.size() - open - 2), 0));
        column.kinds = engine::Split(std::move(kind), '|');
    }

    // Reads the words behind the name. `advice` tells what to do about a word that can't stand there.
    void ReadRest(Column& column, const char* advice) {
        // The "|" between names has to be a word of its own, with blanks around it, unlike the one
        // between kinds.
        auto readNames = [&](std::vector<std::string>& names) {
            do names.push_back(Next("a name"));
            while (Accept("|"));
        };
        while (!AtEnd()) {
            if (Accept("->")) {
                readNames(column.refersTo);
            } else if (Accept("by") || Accept("then")) {
                column.separators += Next("a sign such as \",\"").back();
            } else if (Accept("shown")) {
                if (Accept("as"))
                    readNames(column.shownAs);
                else
                    column.shownAs = {"LOC:*"};
            } else if (Accept("if")) {
                column.whenColumn = Next("a column");
                // Whatever follows the column's name is taken as the value, even a word such as
                // needed. A condition without a value must therefore end the line.
                if (!AtEnd()) column.whenValue = Next("a value");
            } else if (Accept("is")) {
                readNames(column.values);
            } else if (Accept("from")) {
                column.min = engine::Parse<double>(Next("a number"));
                if (Accept("to")) column.max = engine::Parse<double>(Next("a number"));
            } else if (Accept("needed")) {
                column.isNeeded = true;
            } else if (Accept("placed")) {
                column.mustBeOnMap = true;
            } else {
                ThrowParseError("unknown word \"" + words_[at_] + "\"; " + advice);
            }
        }
    }

private:
    [[noreturn]] static void ThrowParseError(const std::string& problem) { throw engine::ParseError(problem); }

    std::vector<std::string> words_;
    size_t at_ = 0;
};

}  // namespace

void TableList::Read(const std::string& path, std::string_view text) {
    std::vector<std::string> openTables;  // the tables whose columns follow
    bool isServerPart = false;
    size_t lineNumber = 0;
    for (std::string_view line : engine::Split(text, '\n')) {
        ++lineNumber;
        try {
            LineReader words(line);
            // Blank lines and comments count for the line number but leave the open tables and the
            // server part as they are.
            if (words.AtEnd()) continue;
            const bool isIndented = line.starts_with(' ') || line.starts_with('\t');
            if (words.Accept("server:")) {
                if (!isIndented) throw engine::ParseError("\"server:\" must be indented, as columns are");
                isServerPart = true;
                continue;
            }
            if (isIndented) {
                Column column;
                words.ReadKind(column);
                if (words.AtEnd()) throw engine::ParseError("a column needs a type and a name, such as int32 price");
                column.name = words.Next("a name");
                column.line = lineNumber;
                column.isServerOnly = isServerPart;
                words.ReadRest(column, "here can stand ->, by, then, shown, if, is, from, needed or placed");
                // The names are made before the loop overwrites column.name. Each open table gets
                // its own copy of the column.
                for (const std::string& name : ExpandNameRange(column.name)) {
                    column.name = name;
                    for (const std::string& table : openTables) all_[table].columns.push_back(column);
                }
                continue;
            }
            TableDescription description{.path = path, .rowColumn = {}, .columns = {}};
            description.isOneRow = words.Accept("row") || words.Accept("record");
            openTables.clear();
            isServerPart = false;
            do openTables.push_back(words.Next("a name"));
            while (words.Accept("and"));
            if (words.Accept(":")) {
                const std::string& first = words.Next("a record");
                // The columns are copied as they are known now, so the record has to stand above
                // or in a file that was read before. Columns on the lines below are added behind
                // the copied ones.
                if (!all_.contains(first)) throw engine::ParseError("there is no record " + first + " above this line");
                description.columns = all_[first].columns;
            }
            description.rowColumn.line = lineNumber;
            if (words.Accept("of")) words.ReadKind(description.rowColumn);
            words.ReadRest(description.rowColumn, "here can stand and, of, ->, shown or if. A column must be indented");
            for (const std::string& table : openTables) {
                // emplace leaves an existing description alone, so a second one for a name is an
                // error, also when one line names a table twice.
                if (!all_.emplace(table, description).second)
                    throw engine::ParseError(table + " is already described in " + all_[table].path +
                                             "; remove one of them");
            }
        } catch (const engine::ParseError& failure) {
            throw engine::ParseError(engine::Format("line {0}: {1}", lineNumber, failure.what()));
        }
    }
}

std::set<std::string> TableList::FindMistakes() const {
    // Columns made from one line, by a range such as "model1..4" or for several tables in one
    // file, give the same text; the set keeps it once.
    std::set<std::string> mistakes;
    auto check = [&](const std::string& path, const Column& column) {
        auto addMistake = [&](const std::string& problem) {
            mistakes.insert(engine::Format("{0}: line {1}: {2}", path, column.line, problem));
        };
        for (const std::string& kind : column.kinds) {
            if (!engine::Contains(plainKinds, kind) && !Find(kind))
                addMistake("\"" + kind + "\" is no type; use " + engine::Join(plainKinds, ", ") + " or a record");
        }
        for (const std::string& target : column.refersTo) {
            const bool isFile = target.find('*') != target.npos;
            if (!isFile && !engine::Contains(groups, target) && !Find(target))
                addMistake("no .table file describes a table \"" + target + "\"");
        }
    };
    for (const auto& [name, description] : all_) {
        check(description.path, description.rowColumn);
        for (const Column& column : description.columns) check(description.path, column);
    }
    return mistakes;
}

const TableDescription* TableList::Find(const std::string& name) const { return engine::Find(all_, name); }

}  // namespace packer
