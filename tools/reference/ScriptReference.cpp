/*
 * Builds a Markdown page from two sources: the type list says which classes, members and
 * signatures exist, and the headers' comments add words and parameter names. ScriptReference
 * groups the types by the folder of their header and has ClassSection write each one, with a
 * MemberLine for each form of a member. MemberLine looks for the matching declaration first,
 * because SignatureOf takes the parameter names from it. A type that no header has is left out. No
 * state outlives a call: the declarations that overloads have already taken travel along in a set.
 */
#include "reference/ScriptReference.h"

#include <map>
#include <set>
#include <utility>

#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/text/Text.h"
#include "reference/HeaderComments.h"

namespace reference {
namespace {

using engine::Member;
using engine::TypeInfo;
using engine::ValueType;
using Kind = Member::Kind;

constexpr size_t width = 120;

// A raw string, so the backslash in \* reaches the page, and the text must not contain a
// parenthesis directly followed by a quotation mark. It explains notation that the functions below
// produce, so both have to change together.
constexpr std::string_view opening = R"(# What scripts can use

This page lists every class that scripts can use, in the words of the C++ headers; [scripts.md](scripts.md) explains how to use them. `TimeMgr` on this page is `Native.QEND.TimeMgr` in a script. Classes under "Engine: …" are in `Native.engine`, such as `Native.engine.Text`. Names that begin with `Native.` are complete.

- `Keeper.Add(a: integer): integer` is called on the class, `:Serve(item: Item)` on an object. `mood: integer` is a field of an object.
- `name?` can be omitted. `Item[]` is a list, which counts from 1, and `{[integer]: Item}` a map. Null is `nil` in Lua, and `A::B` means `A.B`.
- `onChange: event(string)` is an event. `field.onChange:Add(listener)` adds a function that gets a text, and `field.onChange:Remove(listener)` removes it.
- Content files can set the fields that are marked with \* ([content.md](content.md)).

The records of the server's messages are classes, too: [src/net/msg](../src/net/msg/README.md) lists their fields and enumerations, such as `EFFECTMASK`. `NetMsgDef` has the messages' numbers.

This page is generated from the code: `scripts/build.sh release script_reference && build/release/bin/script_reference`
)";

// Folders below src/ in the order of the page, with their titles. Those of the engine follow.
constexpr std::pair<std::string_view, std::string_view> subjects[] = {
    {"core", "Global managers, events, time and helpers"},
    {"core/scripts", "Helpers that only scripts use"},
    {"ui", "Panels and their parts"},
    {"hud", "Bars, buttons and texts over the world"},
    {"data", "The player's data"},
    {"actor", "Characters"},
    {"motion", "States and movement of characters"},
    {"combat", "Skills, buffs and fights"},
    {"scene", "Maps and the objects in them"},
    {"fx", "Cameras, effects and sound"},
    {"config", "Settings and tables"},
    {"session", "The login and requests to the server"},
    {"net", "The connection to the server"},
    {"res", "Assets and pools"},
    {"update", "Updates and downloads"},
    {"platform", "The platform and its channels"},
    {"start", "The start of the game"},
};

// Returns the name of a class on the page. Classes outside of these namespaces stand directly in "Native".
std::string NameOf(const TypeInfo& type) {
    std::string_view name = type.Name();
    // A name without a dot has no namespace: "Foo" becomes "Native.Foo", while "QEND.TimeMgr"
    // becomes "TimeMgr" below.
    if (name.find('.') == name.npos) return "Native." + std::string(name);
    for (std::string_view space : {"QEND.", "engine."}) {
        if (name.starts_with(space)) name.remove_prefix(space.size());
    }
    return std::string(name);
}

// The anchor has to equal the one that Markdown viewers derive from the heading in ClassSection:
// lower case without dots, so "Native.Foo" links to "#nativefoo". Both use NameOf for this reason.
std::string LinkTo(const TypeInfo& type) {
    const std::string name = NameOf(type);
    return "[" + name + "](#" + engine::LowerCase(engine::ReplaceAll(name, ".", "")) + ")";
}

// Returns the name of a type as scripts know it.
std::string ScriptTypeOf(const ValueType& type) {
    // An optional type wraps another one: the inner type is written first, as in "integer?".
    if (type.innerType) return ScriptTypeOf(type.innerType()) + "?";
    switch (type.kind) {
        case ValueType::Kind::Bool:
            return "boolean";
        case ValueType::Kind::Int:
            return "integer";
        case ValueType::Kind::Float:
            return "number";
        case ValueType::Kind::Text:
            return "string";
        case ValueType::Kind::List:
            return ScriptTypeOf(type.element()) + "[]";
        case ValueType::Kind::Map:
            return "{[" + ScriptTypeOf(type.key()) + "]: " + ScriptTypeOf(type.element()) + "}";
        case ValueType::Kind::Callback: {
            std::vector<std::string> takes;
            // `takes` is an array of functions that ends with a null pointer; each returns the
            // type of one argument.
            for (auto argument = type.takes; *argument; ++argument) takes.push_back(ScriptTypeOf((*argument)()));
            return "function(" + engine::Join(takes, ", ") + ")" +
                   (type.result ? ": " + ScriptTypeOf(type.result()) : "");
        }
        case ValueType::Kind::Class:
            return "class";
        case ValueType::Kind::Any:
            return "any";
        default: {
            if (!type.type) return "any";
            // The event of a widget is written with what its listeners get: "event(string)".
            const Member* add = NameOf(type.type()).starts_with("UiEvent<") ? type.type().Find("Add") : nullptr;
            // Add takes the listener as its first argument. Its type "function(string)" loses the
            // word "function" and becomes "event(string)".
            return add ? "event" + ScriptTypeOf(add->takes[0]()).substr(std::string_view("function").size())
                       : NameOf(type.type());
        }
    }
}

// A property without a type is a constant, and `defaults` holds its value, so the page shows the
// value instead of a type. For functions the same field holds the default arguments.
std::string ScriptTypeOf(const Member& member) {
    if (member.type) return ScriptTypeOf(*member.type);
    const engine::Value& constant = member.defaults.front();
    if (constant.GetKind() == engine::Value::Kind::Class) return "class " + NameOf(*constant.Class());
    return constant.ToText();
}

bool IsStatic(const Member& member) { return member.kind == Kind::StaticProperty || member.kind == Kind::StaticMethod; }
bool IsFunction(const Member& member) {
    return member.kind == Kind::Constructor || member.kind == Kind::Method || member.kind == Kind::StaticMethod;
}

// Returns how many arguments scripts can give. They can't give objects of template classes, which are the code's own.
size_t CountScriptArguments(const Member& member) {
    // Only arguments at the end are dropped: the loop stops at the first one whose script type has
    // no "<". Lists and maps pass as long as their elements do, since they are written with
    // brackets and braces.
    size_t count = member.argumentCount;
    while (count > 0 && ScriptTypeOf(member.takes[count - 1]()).find('<') != std::string::npos) --count;
    return count;
}

// Returns the declaration of a member. In the code its name may begin with "m_", "m" or "Get", and have other capitals.
// Of overloads with as many arguments each gets the next one that `usedDeclarations` lacks.
const Declaration* FindDeclaration(const ClassComments& comments, std::string_view shortName, const Member& member,
                                   std::set<const Declaration*>& usedDeclarations) {
    // A constructor is declared under the short name of its class.
    const std::string_view known = member.kind == Kind::Constructor ? shortName : member.name;
    const Declaration* found = nullptr;
    // The order matters: the plain name is tried first, and a prefix only counts if all before it
    // found nothing that fits.
    for (std::string_view prefix : {"", "m_", "m", "Get"}) {
        const std::string wanted = std::string(prefix) + std::string(known);
        for (const auto& [name, declaration] : comments.members) {
            if (!engine::EqualIgnoringCase(name, wanted)) continue;
            // Functions must agree in their number of parameters, which lets SignatureOf index
            // them safely. A request is exempt because its parameters are the fields of its
            // message.
            const bool fits = !IsFunction(member) || declaration.parameters.size() == CountScriptArguments(member) ||
                              declaration.isRequest;
            // Without overloads, a declaration with words replaces one without. With overloads the
            // first free one is kept, so that the forms take their declarations in turn.
            const bool isOnly = usedDeclarations.empty() && !member.overload;
            const bool isBetter = !found || (isOnly && found->commentText.empty() && !declaration.commentText.empty());
            if (fits && isBetter && !usedDeclarations.contains(&declaration)) found = &declaration;
        }
        // Marks the declaration as taken, so the next overload gets another one.
        if (found) return *usedDeclarations.insert(found).first;
    }
    return nullptr;
}

// Returns the parameters and results of a member: "(id: integer, name?: string): boolean"
std::string SignatureOf(const Member& member, const Declaration* declaration) {
    std::vector<std::string> parameters, results;
    // The return value comes before the output arguments that the loop appends. A constructor's
    // result is left out, as its line already begins with the class.
    if (member.result && member.kind != Kind::Constructor) results.push_back(ScriptTypeOf(member.result()));
    if (declaration && declaration->isRequest) return "(" + engine::Join(declaration->parameters, ", ") + ")";
    for (size_t i = 0; i < CountScriptArguments(member); ++i) {
        const std::string kind = ScriptTypeOf(member.takes[i]());
        const std::string name = declaration ? declaration->parameters[i] : "";
        // Bit i stands for argument i: a mask of 2 marks the second argument as an output.
        const bool isOutput = member.outputMask >> i & 1;
        // Defaults belong to the last arguments, counted over all that the code takes. With 3
        // arguments and 1 default, i = 2 gives 2 + 1 >= 3 and is optional, but i = 1 is not.
        const bool isOptional = isOutput || i + member.defaults.size() >= member.argumentCount;
        parameters.push_back((name.empty() ? kind : name) + (isOptional ? "?" : "") +
                             (name.empty() ? "" : ": " + kind));
        // An output is listed twice, as a parameter that can be omitted and as a result: "(value?:
        // integer): boolean, integer".
        if (isOutput) results.push_back(kind);
    }
    return "(" + engine::Join(parameters, ", ") + ")" + (results.empty() ? "" : ": " + engine::Join(results, ", "));
}

// Returns words of a comment in the form that the page needs.
std::string EscapeMarkdown(std::string_view text) {
    // Outside of backticks "<" could begin an HTML tag and "*" emphasis. Text within backticks
    // must not pass through here, since the backslashes would show.
    return engine::ReplaceAll(engine::ReplaceAll(text, "<", "\\<"), "*", "\\*");
}

// Joins the signature in backticks, the marks and the comment to one list item. `usedDeclarations`
// must be shared by the overloads of one member, and only by them.
std::string MemberLine(const TypeInfo& type, const Member& member, const ClassComments& comments,
                       std::set<const Declaration*>& usedDeclarations) {
    const Declaration* declaration = FindDeclaration(comments, type.ShortName(), member, usedDeclarations);
    std::string line = "- `";
    if (IsStatic(member)) line += NameOf(type) + ".";
    if (member.kind == Kind::Method) line += ":";
    line += member.kind == Kind::Constructor ? NameOf(type) : std::string(member.name);
    line += IsFunction(member) ? SignatureOf(member, declaration) : ": " + ScriptTypeOf(member);
    line += '`';
    if (member.isSettableInContent) line += " \\*";
    if (!IsFunction(member) && !member.IsWritable()) line += " (read only)";
    if (declaration && !declaration->commentText.empty()) line += ": " + EscapeMarkdown(declaration->commentText);
    return line + "\n";
}

// Returns the names of an enumeration, in lines that are filled.
std::string FillLines(const std::vector<std::string>& items) {
    std::string text, line;
    for (const std::string& item : items) {
        // The 3 characters are the ", " before the item and the comma that ends the line. A line
        // of 100 takes an item of 17, which makes 120, but not one of 18. An item that is too long
        // gets a line of its own.
        if (!line.empty() && line.size() + item.size() + 3 > width) text += std::exchange(line, {}) + ",\n";
        line += (line.empty() ? "" : ", ") + item;
    }
    return text + line + "\n";
}

std::string ClassSection(const TypeInfo& type, const ClassComments& comments) {
    std::string text = "\n### " + NameOf(type) + "\n\n";
    // Items get another mark than the members below: else both would be one list.
    if (!comments.commentText.empty())
        text += engine::ReplaceAll(EscapeMarkdown(comments.commentText), "\n- ", "\n+ ") + "\n\n";

    std::vector<std::string> names;
    for (const auto& [name, number] : type.EnumNames()) {
        // Values of an enumeration are looked up by their exact name, without the prefixes and the
        // loose capitals of FindDeclaration.
        const Declaration* declaration = engine::Find(comments.members, name);
        const bool hasWords = declaration && !declaration->commentText.empty();
        names.push_back("`" + name + "` " + std::to_string(number) +
                        (hasWords ? " (" + EscapeMarkdown(declaration->commentText) + ")" : ""));
    }
    if (!names.empty()) text += FillLines(names);

    // Follows the chain of overloads with a fresh set for each member. A null `form` adds nothing,
    // so a class without a constructor needs no check.
    auto add = [&](const Member* form) {
        std::set<const Declaration*> usedDeclarations;
        for (; form; form = form->overload.get()) text += MemberLine(type, *form, comments, usedDeclarations);
    };
    add(type.Constructor());
    for (const auto& member : type.Members()) add(member.get());
    // Bases that are made for one class are part of it.
    const TypeInfo* base = type.Base();
    // Stops at the first base that is no template, which gets a link instead of a copy of its
    // members. Members of the template bases are written under the name of this class.
    for (; base && base->Name().find('<') != std::string::npos; base = base->Base()) {
        for (const auto& member : base->Members()) add(member.get());
    }
    if (base) text += "- and all of " + LinkTo(*base) + "\n";
    return text;
}

// Folders that `subjects` lacks are titled by their last part: "engine/text" gives "Engine: text".
std::string TitleOf(std::string_view folder) {
    for (const auto& [known, title] : subjects) {
        if (known == folder) return std::string(title);
    }
    return "Engine: " + std::string(folder.substr(folder.rfind('/') + 1));
}

}  // namespace

std::string ScriptReference(const engine::TypeList& types, const std::string& sourceFolder) {
    const HeaderComments headers(sourceFolder);
    // The inner maps sort the classes by their name on the page, and the outer one sorts the
    // folders that `subjects` doesn't list.
    std::map<std::string, std::map<std::string, const TypeInfo*>, std::less<>> folders;
    for (const TypeInfo* type : types.All()) {
        // Messages have no header, and lists of their own.
        if (const ClassComments* comments = headers.Find(type->Name()))
            folders[comments->header.substr(0, comments->header.rfind('/'))].emplace(NameOf(*type), type);
    }
    std::vector<std::string> order;
    for (const auto& [folder, title] : subjects) order.emplace_back(folder);
    for (const auto& [folder, classes] : folders) {
        // Adds the remaining folders behind the subjects, so a new folder shows up on the page
        // without a change here.
        if (!engine::Contains(order, folder)) order.push_back(folder);
    }

    // The links and the sections grow side by side in one loop and are joined at the end, which
    // puts all links before the first section.
    std::string text(opening), pages;
    for (const std::string& folder : order) {
        std::vector<std::string> links;
        pages += "\n## " + TitleOf(folder) + "\n";
        for (const auto& [name, type] : folders[folder]) {
            links.push_back(LinkTo(*type));
            // Find can't return null here, as only types that it knows were put into `folders`.
            pages += ClassSection(*type, *headers.Find(type->Name()));
        }
        text += "\n**" + TitleOf(folder) + "**: " + engine::Join(links, ", ") + "\n";
    }
    return text + pages;
}

}  // namespace reference
