#include "reference/HeaderComments.h"

#include <algorithm>
#include <utility>

#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/text/Pattern.h"
#include "engine/text/Text.h"

namespace reference {
namespace {

using engine::Trim;

// Returns where one of the characters stands outside all brackets, from a place on; npos when none does.
size_t FindOutside(std::string_view text, std::string_view characters, size_t from = 0) {
    int depth = 0;
    for (size_t i = from; i < text.size(); ++i) {
        if (depth == 0 && characters.find(text[i]) != std::string_view::npos) return i;
        depth += std::string_view("<({[").find(text[i]) != std::string_view::npos;
        depth -= std::string_view(">)}]").find(text[i]) != std::string_view::npos && (i == 0 || text[i - 1] != '-');
    }
    return std::string_view::npos;
}

std::vector<std::string_view> SplitOutside(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    while (true) {
        size_t end = FindOutside(text, std::string_view(&separator, 1));
        parts.push_back(Trim(text.substr(0, end)));
        if (end == std::string_view::npos) return parts;
        text.remove_prefix(end + 1);
    }
}

bool IsNameLetter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

std::string LastName(std::string_view text) {
    text = Trim(text);
    size_t begin = text.size();
    while (begin > 0 && IsNameLetter(text[begin - 1])) --begin;
    return std::string(text.substr(begin));
}

// Returns the name of a parameter: "name" for "const std::string& name = {}", and an empty text for "int32_t".
std::string ParameterName(std::string_view parameter) {
    parameter = Trim(parameter.substr(0, FindOutside(parameter, "=")));
    std::string name = LastName(parameter);
    std::string_view type = Trim(parameter.substr(0, parameter.size() - name.size()));
    return type.empty() || type == "const" || type.ends_with("::") ? "" : name;
}

// Returns whether a text ends in a list, whose items begin with "- " or "1. ".
bool EndsInListItem(std::string_view text) {
    static const engine::Pattern item("^(?:-|[0-9]+\\.) ");
    return item.Find(text.substr(text.rfind('\n') + 1)).has_value();
}

// Reads one header from its first line to its last.
class HeaderReader {
public:
    HeaderReader(const std::string& folder, std::string header,
                 std::map<std::string, ClassComments, std::less<>>& classes)
        : folder_(folder), header_(std::move(header)), classes_(classes) {}

    void Read(const std::vector<std::string>& lines) {
        for (const std::string& line : lines) ReadLine(line);
    }

private:
    struct Scope {
        std::string name;
        ClassComments* comments = nullptr;  // null for a namespace
        bool isEnumeration = false;
    };

    void ReadLine(std::string_view line) {
        size_t comment = line.starts_with("//") ? 0 : line.find(" //");
        if (comment != 0 && comment != std::string_view::npos) ++comment;
        std::string_view code = Trim(line.substr(0, comment));
        if (code.starts_with('#') || inDirective_) return ReadDirective(code);
        if (comment != std::string_view::npos) {
            std::string_view text = line.substr(comment + 2);
            const bool indented = text.starts_with("   "), inItem = indented && EndsInListItem(pendingComment_);
            if (code.empty() && indented && !inItem && comment != commentColumn_) {
                // The page leaves out an example. The sentence that introduces it ends there.
                if (pendingComment_.ends_with(':')) pendingComment_.back() = '.';
                return;
            }
            text = Trim(text);
            // A comment below one that stands behind a declaration is the rest of it.
            if (code.empty() && comment == commentColumn_) return AppendComment(*lastComment_, text);
            if (code.empty() && statement_.empty()) {
                if (text.starts_with("---"))
                    pendingComment_.clear();
                else
                    AppendComment(pendingComment_, text, inItem);
                return;
            }
            if (!code.starts_with('}')) AppendComment(pendingComment_, text);
        }
        commentColumn_ = std::string_view::npos;
        if (code.empty()) return pendingComment_.clear();
        static const engine::Pattern macro("^[A-Z][A-Z0-9_]+\\(.*\\)$");
        if (!inTable_ && statement_.empty() && macro.Find(code)) return EndStatement();
        if (!statement_.empty()) statement_ += ' ';
        static const engine::Pattern attribute("\\[\\[[^\\]]*\\]\\] ?");
        statement_ += attribute.Replace(code, [](const auto&) { return ""; });
        if (!inTable_)
            ReadStatement();
        else if (code.ends_with(')'))
            ReadRow();
        if (comment != std::string_view::npos && lastComment_) commentColumn_ = comment;
    }

    void ReadDirective(std::string_view code) {
        if (code == "#pragma once") opening_ = std::exchange(pendingComment_, {});
        inDirective_ = code.ends_with('\\');
        static const engine::Pattern table("^#include \"(.*\\.def)\"$");
        const auto found = table.Find(code);
        if (!found || scopes_.empty() || !scopes_.back().comments) return;
        auto lines = engine::files::ReadLines(folder_ + "/" + std::string((*found)[1]));
        // The comments above the table and at its beginning speak of all rows.
        pendingComment_.clear();
        while (!lines.empty() && lines.front().starts_with("//")) lines.erase(lines.begin());
        inTable_ = true;
        Read(lines);
        inTable_ = false;
    }

    // Reads a row of a table. "REQUEST(SendReqRevive, C_REVIVE, "ReviveType MoneyType", "")" has a member's name, the
    // message that it sends, and what it takes; "GAME_EVENT(GE_SC_REVIVE, MsgData_sRevive)" an event and its record. Of
    // the other tables the name is enough.
    void ReadRow() {
        static const engine::Pattern row("^\\w+\\((\\w+)(?:, (C_\\w+), \"([^\"]*)\")?");
        auto found = row.Find(statement_);
        if (!found) return EndStatement();
        std::vector<std::string> parameters;
        for (std::string_view field : engine::Split((*found)[3], ' ')) {
            if (field.empty() || field.find('=') != field.npos) continue;
            field.remove_prefix(field.find(':') + 1);  // a list with its count
            parameters.emplace_back(field == "-" ? "unused" : field.substr(0, field.find('.')));
        }
        const std::string message((*found)[2]);
        if (!message.empty())
            pendingComment_ = "sends " + message + (pendingComment_.empty() ? "" : ". " + pendingComment_);
        static const engine::Pattern event("^GAME_EVENT\\(\\w+, (\\w+)\\)");
        if (auto record = event.Find(statement_))
            pendingComment_ =
                "msg: " + std::string((*record)[1]) + (pendingComment_.empty() ? "" : ", " + pendingComment_);
        AddMember(std::string((*found)[1]), std::move(parameters), !message.empty());
    }

    void ReadStatement() {
        if (bodyDepth_ > 0) {  // inside a function, whose lines tell nothing
            bodyDepth_ += static_cast<int>(std::ranges::count(statement_, '{') - std::ranges::count(statement_, '}'));
            return statement_.clear();
        }
        const std::string_view text = statement_;
        if (text.starts_with('}')) {
            if (!scopes_.empty()) scopes_.pop_back();
            return EndStatement();
        }
        if (text == "public:" || text == "private:" || text == "protected:") return EndStatement();
        const bool inEnumeration = !scopes_.empty() && scopes_.back().isEnumeration;
        if (inEnumeration) return AddMember(LastName(text.substr(0, text.find_first_of(" =,"))), {});
        const auto open = std::ranges::count(text, '{') - std::ranges::count(text, '}');
        if (open == 0 && !text.ends_with(';') && !text.ends_with('}')) return;  // goes on in the next line
        static const engine::Pattern space("^(?:inline )?namespace ([\\w:]*) ?{$");
        static const engine::Pattern type(
            "^(?:template <[^{]*> )?(class|struct|enum|enum class) (?:alignas\\S+ )?([\\w:]+)"
            "(?: final)?(?: :[^{]*)? ?{");
        if (auto found = space.Find(text)) {
            scopes_.push_back({ScopeName() + engine::ReplaceAll((*found)[1], "::", ".") + "."});
            return EndStatement();
        }
        if (auto found = type.Find(text))
            return ReadClass(engine::ReplaceAll((*found)[2], "::", "."), (*found)[1].starts_with("enum"), open > 0);
        if (!scopes_.empty() && scopes_.back().comments) AddDeclaration(std::string(text));
        bodyDepth_ = static_cast<int>(open);
        EndStatement();
    }

    // Reads the first line of a class or an enumeration. If it `goesOn`, its members follow in the next lines.
    void ReadClass(const std::string& name, bool isEnumeration, bool goesOn) {
        Scope scope{ScopeName() + name + "."};
        scope.comments = &classes_[scope.name.substr(0, scope.name.size() - 1)];
        scope.comments->header = header_;
        scope.comments->commentText = std::exchange(pendingComment_, {});
        scope.isEnumeration = isEnumeration;
        // The opening of a header speaks of the class that it is named after, and of other classes without words.
        std::string& commentText = scope.comments->commentText;
        const bool inside = !scopes_.empty() && scopes_.back().comments;
        if (header_.ends_with("/" + name + ".h") || (commentText.empty() && !inside && !isEnumeration)) {
            std::string ownComment = std::exchange(commentText, opening_);
            AppendComment(commentText, ownComment);
        }
        lastComment_ = &commentText;
        if (goesOn) scopes_.push_back(std::move(scope));
        statement_.clear();
    }

    void AddDeclaration(std::string_view text) {
        size_t end = FindOutside(text, "(={;[");
        if (end == std::string_view::npos || text.starts_with("friend ") || text.starts_with("using ")) return;
        if (text[end] != '(') {
            for (std::string_view name : SplitOutside(text.substr(0, text.find_last_of(";}")), ','))
                AddMember(LastName(name.substr(0, FindOutside(name, "={["))), {});
            return;
        }
        size_t close = FindOutside(text, ")", end + 1);
        std::vector<std::string> parameters;
        std::string_view inside = text.substr(end + 1, close - end - 1);
        if (!Trim(inside).empty()) {
            for (std::string_view parameter : SplitOutside(inside, ',')) parameters.push_back(ParameterName(parameter));
        }
        AddMember(LastName(text.substr(0, end)), std::move(parameters));
    }

    void AddMember(std::string name, std::vector<std::string> parameters, bool sends = false) {
        std::ranges::replace(pendingComment_, '\n', ' ');  // a member has one line
        auto added = scopes_.back().comments->members.emplace(
            std::move(name), Declaration{pendingComment_, std::move(parameters), sends});
        EndStatement();
        lastComment_ = &added->second.commentText;
    }

    void EndStatement() {
        statement_.clear();
        pendingComment_.clear();
        lastComment_ = nullptr;
    }
    std::string ScopeName() const { return scopes_.empty() ? "" : scopes_.back().name; }

    // Adds words to a comment. Each item of a list begins a new line, and the words below the list a new paragraph.
    static void AppendComment(std::string& to, std::string_view text, bool inItem = false) {
        if (!to.empty() && !text.empty())
            to += EndsInListItem(text) ? "\n" : EndsInListItem(to) && !inItem ? "\n\n" : " ";
        to += text;
    }

    const std::string& folder_;
    std::string header_;
    std::map<std::string, ClassComments, std::less<>>& classes_;
    std::vector<Scope> scopes_;
    std::string opening_, pendingComment_, statement_;
    std::string* lastComment_ = nullptr;             // the words of what was declared last
    size_t commentColumn_ = std::string_view::npos;  // where a comment behind it began
    int bodyDepth_ = 0;
    bool inDirective_ = false;
    bool inTable_ = false;  // rows that make members, included where these are declared
};

}  // namespace

HeaderComments::HeaderComments(const std::string& folder) {
    Read(folder, "", ".h");
    Read(folder, "", ".cpp");
}

void HeaderComments::Read(const std::string& folder, const std::string& path, std::string_view ending) {
    for (const std::string& name : engine::files::List(folder + "/" + path)) {
        const std::string inside = path.empty() ? name : path + "/" + name;
        if (engine::files::IsFolder(folder + "/" + inside)) {
            Read(folder, inside, ending);
        } else if (name.ends_with(ending)) {
            const auto lines = engine::files::ReadLines(folder + "/" + inside);
            if (ending == ".h")
                HeaderReader(folder, inside, classes_).Read(lines);
            else
                ReadScriptNames(lines);
        }
    }
}

// Finds the names that scripts know: within "void Buff::Describe(", `.State("mAttack", &Buff::owner)` gives `owner`
// another name.
void HeaderComments::ReadScriptNames(const std::vector<std::string>& sourceLines) {
    static const engine::Pattern space("^namespace (\\w+) {$"), type("^void ([\\w:]+)::Describe\\w*\\(");
    static const engine::Pattern name("\\(\"(\\w+)\", &(?:\\w+::)+(\\w+)\\b");
    std::string prefix;
    ClassComments* comments = nullptr;
    for (const std::string& line : sourceLines) {
        if (auto found = space.Find(line)) {
            prefix = std::string((*found)[1]) + ".";
        } else if (auto described = type.Find(line)) {
            comments = engine::Find(classes_, prefix + engine::ReplaceAll((*described)[1], "::", "."));
        } else if (comments) {
            for (const auto& known : name.FindAll(line)) {
                const std::string own(known[1]), inCode(known[2]);
                if (own == inCode) continue;
                const auto [begin, end] = comments->members.equal_range(inCode);
                const std::vector<std::pair<std::string, Declaration>> same(begin, end);
                for (const auto& [member, declaration] : same) comments->members.emplace(own, declaration);
            }
        }
    }
}

const ClassComments* HeaderComments::Find(std::string_view name) const { return engine::Find(classes_, name); }

}  // namespace reference
