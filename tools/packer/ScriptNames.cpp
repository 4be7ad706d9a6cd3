/*
 * Reads each script's words by recursive descent and follows a ScriptValue through expressions,
 * assignments and calls instead of running the script. The AddX calls fill ScriptNames first;
 * Check then gathers the names that exist, reads all scripts several times and has only the last
 * reading report. What one reading learns stays in ScriptNames and Script: tables, reassigned
 * variables, path parameters, tested names, return values. A value that can no longer be followed
 * becomes unknown and its tables become open, which silences reports about their members.
 */
#include "packer/ScriptNames.h"

#include <algorithm>
#include <optional>

#include "engine/base/Find.h"
#include "engine/object/SceneObject.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/text/Text.h"
#include "packer/Similar.h"

namespace packer {
namespace {

using engine::Member;
using engine::TypeInfo;
using Kind = ScriptValue::Kind;

// Names of other versions of Lua, for which scripts that run anywhere test.
constexpr const char* otherLuas[] = {"bit",      "bit32",      "dofile", "getfenv", "jit",
                                     "loadfile", "loadstring", "module", "setfenv", "unpack"};

}  // namespace

// Goes through one script as Lua does.
class ScriptReader {
public:
    using ReportFunction = std::function<void(size_t line, const std::string& problem)>;

    // Without `tell` it only collects names.
    ScriptReader(ScriptNames& names, ScriptNames::Script& script, ReportFunction tell)
        : names_(names), script_(script), words_(script.words), tell_(std::move(tell)) {}

    // Block pushes the outermost scope, on which Write relies when it uses scopes_.front().
    void Read() { Block(); }

private:
    struct Variable {
        const LuaToken* declared = nullptr;
        ScriptValue value = {};
        // Points into names_.functions_, whose map nodes stay in place while others are added. It
        // is null for variables that are no parameters and for parameters of functions without a
        // name.
        std::set<size_t>* paths = nullptr;  // of a parameter: the indexes of those that its function takes for paths
        size_t number = 0;                  // the index of this parameter
    };
    // The result of a part of an expression: a value, or a name that is read or set next.
    struct NameReference {
        // With a name, this is what the name is looked up in. Without one, it is the finished
        // value itself, as after a call or a bracketed expression.
        ScriptValue owner;
        const LuaToken* name = nullptr;
        bool isMember = false;
        bool isAsked = false;  // the script tests whether it is there
        bool isUsed = true;    // it is called, or asked for a member, rather than handed on
    };

    // --- Words

    bool AtEnd() const { return at_ == words_.size(); }
    // False past the last word, so callers may look ahead without a check of their own.
    bool Is(std::string_view word, size_t ahead = 0) const {
        return at_ + ahead < words_.size() && words_[at_ + ahead].Is(word);
    }
    bool IsKind(LuaToken::Kind kind) const { return !AtEnd() && words_[at_].kind == kind; }
    bool IsVariable(size_t at) const {
        const LuaToken& word = words_.at(at);
        return word.kind == LuaToken::Kind::Name && !word.Is("nil") && !word.Is("true") && !word.Is("false");
    }
    // Returns whether two signs make up one, such as "==".
    bool IsPair(std::string_view first, std::string_view second, size_t ahead = 0) const {
        // Words hold one sign each, so the positions have to be adjacent: "==" is a pair, "= =" is
        // not.
        return Is(first, ahead) && Is(second, ahead + 1) && words_[at_ + ahead + 1].at == words_[at_ + ahead].at + 1;
    }
    // Throws std::out_of_range behind the last word, which Check catches.
    const LuaToken& Next() { return words_.at(at_++); }
    bool Accept(std::string_view word) {
        const bool isThis = Is(word);
        at_ += isThis;
        return isThis;
    }
    // Steps over one binary operator of one or two words: "<" takes one, "<=", "//" and ".." take
    // two. A single "=" doesn't get here in valid Lua, since no expression is followed by one.
    bool TakeOperator() {
        if (Accept("and") || Accept("or")) return true;
        constexpr std::string_view signs = "+-*/%^&|~<>=.", doubled = "/<>.";
        if (!IsKind(LuaToken::Kind::Sign) || signs.find(words_[at_].text) == signs.npos) return false;
        const std::string& sign = words_[at_].text;
        at_ += IsPair(sign, "=") || (doubled.find(sign) != doubled.npos && IsPair(sign, sign)) ? 2 : 1;
        return true;
    }
    // The end of the script counts as the end of a block, so the outermost block needs no closing
    // word.
    bool IsAtBlockEnd() const { return AtEnd() || Is("end") || Is("else") || Is("elseif") || Is("until"); }

    // --- Statements

    void Statements() {
        while (!IsAtBlockEnd()) Statement();
    }
    // Leaves the closing word in place, because "end", "else", "elseif" and "until" each go on
    // differently in the caller.
    void Block() {
        scopes_.emplace_back();
        Statements();
        scopes_.pop_back();
    }
    void BlockToEnd() {
        Block();
        Accept("end");
    }

    void Statement() {
        if (Accept(";") || Accept("break")) return;
        if (IsPair(":", ":")) {  // ::label::
            // Two colons, the name and two colons again make five words.
            at_ += 5;
        } else if (Accept("goto")) {
            ++at_;
        } else if (Accept("return")) {
            if (IsAtBlockEnd() || Is(";")) return;
            const auto values = Expressions();
            // Outside of functions, a single returned value is what `require` gives to other
            // scripts. Several values, or those that a function returns, aren't followed, so their
            // tables become open.
            if (depth_ == 0 && values.size() == 1)
                MergeValue(script_.returnValue, values.front());
            else
                MarkTablesOpen(values);
        } else if (Accept("do")) {
            BlockToEnd();
        } else if (Accept("while")) {
            Expression();
            Accept("do");
            BlockToEnd();
        } else if (Accept("repeat")) {
            // The condition behind "until" still sees the locals of the body, so the scope has to
            // outlast Statements; Block would drop it too early.
            scopes_.emplace_back();
            Statements();
            Accept("until");
            Expression();
            scopes_.pop_back();
        } else if (Accept("if")) {
            // An "if" with all its "elseif" parts has one common "end", which is why Block and not
            // BlockToEnd reads each part.
            do {
                Expression();
                Accept("then");
                Block();
            } while (Accept("elseif"));
            if (Accept("else")) Block();
            Accept("end");
        } else if (Accept("for")) {
            Loop();
        } else if (Accept("local")) {
            Locals();
        } else if (Accept("function")) {
            NamedFunction();
        } else {
            Assignment();
        }
    }

    void Loop() {
        const auto names = Names();
        if (!Accept("=")) Accept("in");
        // The expressions come before the names are declared, so `for x in pairs(x)` reads the
        // outer x. Their tables become open because the loop variables, of which nothing is known,
        // may hand out what is in them.
        MarkTablesOpen(Expressions());
        scopes_.emplace_back();
        for (const LuaToken* name : names) Declare(*name);
        Accept("do");
        BlockToEnd();
        scopes_.pop_back();
    }

    void Locals() {
        if (Accept("function")) {
            const LuaToken& name = Next();
            // Declared ahead of the body, so that the function can call itself.
            Declare(name);
            return Function(&PathsOf({{}, &name}));
        }
        const auto names = Names();
        auto values = Accept("=") ? Expressions() : std::vector<ScriptValue>();
        // `local a` alone leaves a nil, whereas in `local a, b = f()` the call may return more
        // than one value, so b is unknown. Surplus values are cut off.
        values.resize(names.size(), ScriptValue{values.empty() ? Kind::Nil : Kind::Any});
        // Declared after the values are read: in `local x = x` the right one is the outer
        // variable.
        for (size_t i = 0; i < names.size(); ++i) Declare(*names[i], values[i]);
    }

    std::vector<const LuaToken*> Names() {
        std::vector<const LuaToken*> names;
        do {
            names.push_back(&Next());
            if (Accept("<")) at_ += 2;  // <const>
        } while (Accept(","));
        return names;
    }

    void NamedFunction() {
        NameReference place{{}, &Next()};
        // This extra scope holds `self` for functions with a colon, outside of the scope that
        // Function opens for the parameters.
        scopes_.emplace_back();
        while (Is(".") || Is(":")) {
            if (Next().Is(":")) scopes_.back()["self"] = {};
            // Each step reads what stands so far and makes it the owner of the next name: in
            // `function A.B.c()` A and B are read and just c is written.
            place = {Read(place), &Next(), true};
        }
        // Written before the body is read, so that calls to itself inside find the name.
        Write(place);
        Function(&PathsOf(place));
        scopes_.pop_back();
    }

    void Assignment() {
        std::vector<NameReference> places{SuffixedExpression()};
        while (Accept(",")) places.push_back(SuffixedExpression());
        // Without "=" the statement was a call, which SuffixedExpression has gone through already.
        if (!Accept("=")) {
            Read(places.front());
            return;
        }
        // An object may get its name from here.
        if (places.back().name && places.back().name->Is("name") && IsKind(LuaToken::Kind::Text))
            names_.objects_.insert(words_[at_].text);
        auto values = Expressions();
        // Places without a value of their own get an unknown one, since the last expression may be
        // a call with several results.
        values.resize(places.size());
        for (size_t i = 0; i < places.size(); ++i) Write(places[i], values[i]);
    }

    // --- Expressions

    std::vector<ScriptValue> Expressions() {
        std::vector<ScriptValue> values;
        do values.push_back(Expression());
        while (Accept(","));
        return values;
    }

    // Ignores precedence and reads operands from left to right: the result of an operator counts
    // as unknown either way, so `a + b * c` needs no grouping. The tables of both sides become
    // open, as `a or b` may hand on either.
    ScriptValue Expression() {
        ScriptValue value = Operand();
        while (TakeOperator()) {
            MarkTablesOpen({value, Operand()});
            value = {};
        }
        return value;
    }

    ScriptValue Operand() {
        if (Accept("not") || Accept("-") || Accept("#") || Accept("~")) {
            Operand();
        } else if (Accept("function")) {
            Function();
        } else if (Is("{")) {
            return Table();
        } else if (Is(".")) {
            at_ += 3;  // ...
        } else if (Is("(") || IsVariable(at_)) {
            // Looks back for `not x` and for `type(x)`, where "type" stands two words before x.
            const bool isTested = at_ > 1 && (words_[at_ - 1].Is("not") || words_[at_ - 2].Is("type"));
            NameReference place = SuffixedExpression();
            // After `x == nil` or `x ~= nil`, at_ is on the first sign of the operator, so "nil"
            // is two words ahead.
            place.isAsked = isTested || Is("and") || Is("or") || Is("then") || Is("do") || Is("nil", 2);  // == nil
            // Concerns just the last name: in `a.b`, a has been read as used by
            // SuffixedExpression, while b is merely handed on.
            place.isUsed = false;
            return Read(place);
        } else {
            return {Next().Is("nil") ? Kind::Nil : Kind::Any};
        }
        return {};
    }

    // Reads a name or a bracketed expression with the members, keys and calls behind it. The last
    // name is returned unread, so that the caller can decide between Read and Write; a call leaves
    // a value without a name.
    NameReference SuffixedExpression() {
        NameReference place;
        if (Accept("(")) {
            place.owner = Expression();
            Accept(")");
        } else {
            place.name = &Next();
        }
        while (true) {
            // Two dots in a row join texts, so they end the expression here.
            if (Is(".") && !IsPair(".", ".")) {
                ++at_;
                place = {Read(place), &Next(), true};
            } else if (Accept("[")) {
                const ScriptValue owner = Read(place);
                const LuaToken* name = Key(owner);
                // With a computed key there is no name to follow, so the owner is dropped and the
                // result is unknown.
                place = {name ? owner : ScriptValue(), name, true};
            } else if (Is(":") && !IsPair(":", ":")) {
                ++at_;
                place = {Read(place), &Next(), true};
                // The function gets the owner as `self` and may add members to it.
                MarkTablesOpen({place.owner});
                place = {Call(place, true)};
            } else if (Is("(") || Is("{") || IsKind(LuaToken::Kind::Text)) {
                place = {Call(place, false)};
            } else {
                return place;
            }
        }
    }

    // Reads the key behind "[". Returns its text, or null for anything else, by which one comes to any member.
    const LuaToken* Key(const ScriptValue& owner) {
        // The bracket has to close right behind the text: `["a"]` is a name, `["a" .. b]` is
        // computed.
        const LuaToken* name = IsKind(LuaToken::Kind::Text) && Is("]", 1) ? &Next() : nullptr;
        // A computed key may reach or create any member, so from now on no name can be called
        // missing from this table.
        if (!name) MarkTablesOpen({owner, Expression()});
        Accept("]");
        return name;
    }

    // Goes through the arguments and returns what the call gives: an object if the function or
    // class is known to yield one, the value of a module for `require`, otherwise something
    // unknown.
    ScriptValue Call(const NameReference& place, bool isMethodCall) {
        const ScriptValue function = Read(place);
        const TypeInfo* given = function.type;
        // The index of the first argument's first word, with or without a bracket: at_ + 1 for
        // `f("x")`, at_ for `f"x"`.
        const size_t module = at_ + Is("(");
        if (!Accept("(")) {
            MarkTablesOpen({Operand()});  // a text or a table
        } else {
            for (size_t number = 0; !Accept(")"); ++number) {
                const size_t first = at_;
                const ScriptValue argument = Expression();
                // The called function may keep the table or add members to it, so it is no longer
                // followed.
                MarkTablesOpen({argument});
                // A variable that is handed on has to be there: a missing one is a slip.
                if (at_ == first + 1 && IsVariable(first)) Read({{}, &words_[first]});
                // A function that gets a class returns an object of that class.
                if (argument.kind == Kind::Class && given && argument.type->Is(*given)) given = argument.type;
                // Just arguments of a single word are checked: a text, or a variable that may be a
                // parameter of the function around.
                if (at_ == first + 1 && place.name && TakesPath(place, number, isMethodCall))
                    CheckPathArgument(words_[first], !place.owner.IsOfGame());
                Accept(",");
            }
        }
        // True if the one text is the whole argument: `require("x")` ends at module + 2 and
        // `require"x"` at module + 1, while `require("x" .. y)` goes on further.
        const bool isWhole = words_[module].kind == LuaToken::Kind::Text && at_ <= module + 2;
        if (isWhole && place.name && !place.isMember && place.name->Is("require"))
            return ModuleValue(words_[module].text);
        return function.kind == Kind::Function || function.kind == Kind::Class ? InstanceOf(given) : ScriptValue();
    }

    // Reads a function from its parameters on.
    void Function(std::set<size_t>* paths = nullptr) {
        scopes_.emplace_back();
        Accept("(");
        for (size_t number = 0; !Accept(")"); ++number) {
            const LuaToken& parameter = Next();
            if (parameter.Is("."))
                at_ += 2;
            else
                scopes_.back()[parameter.text] = {&parameter, {}, paths, number};
            Accept(",");
        }
        // Keeps `return` inside the body from counting as the return value of the script.
        ++depth_;
        BlockToEnd();
        --depth_;
        scopes_.pop_back();
    }

    // The address of the opening bracket identifies the table, so all readings add to the same
    // NamedTable, and members found in one are known in the next.
    ScriptValue Table() {
        const ScriptValue table{.kind = Kind::Table, .table = &names_.tables_[&Next()]};
        while (!Accept("}")) {
            const LuaToken* name = nullptr;
            if (Accept("[")) {
                name = Key(table);
                Accept("=");
            } else if (Is("=", 1) && !IsPair("=", "=", 1)) {
                name = &Next();
                Accept("=");
            }
            const size_t first = at_;
            const ScriptValue value = Expression();
            // `name = Apple` has lost its quotes if there is no such variable.
            if (at_ == first + 1 && IsVariable(first)) Read({{}, &words_[first]});
            // For an entry without a name Write has nothing to file it under, so it opens the
            // table of the value and leaves this one closed.
            Write({table, name, true}, value);
            if (!Accept(",")) Accept(";");
        }
        return table;
    }

    // --- Names

    void Declare(const LuaToken& name, const ScriptValue& value = {}) {
        ScriptValue* changed = engine::Find(names_.reassignedVariables_, &name);
        if (changed) MergeValue(*changed, value);
        // Names without a variable become members of this value, which aren't followed.
        if (name.Is("_ENV")) MarkTablesOpen({value});
        scopes_.back()[name.text] = {&name, changed ? *changed : value};
    }
    // Notes that `known` may also be this value from now on.
    static void MergeValue(ScriptValue& known, const ScriptValue& value) {
        // Nil gives way to whatever else is set, so `local x` followed by `x = {}` still is that
        // table. Two different values make the variable unknown, and the tables of both become
        // open because either may be meant.
        if (known.kind == Kind::Nil) known = value;
        if (value.kind == Kind::Nil || value == known) return;
        MarkTablesOpen({known, value});
        known = {};
    }
    // Notes that these values go where nobody can follow them: tables may get any members there.
    static void MarkTablesOpen(const std::vector<ScriptValue>& values) {
        for (const ScriptValue& value : values) {
            // The flag is set before going into the members, so tables that contain each other
            // don't recurse forever.
            if (value.kind != Kind::Table || std::exchange(value.table->isOpen, true)) continue;
            for (const auto& [name, member] : value.table->members) MarkTablesOpen({member});
        }
    }

    const Variable* FindVariable(const std::string& name) const {
        // From the innermost scope outwards, so that an inner variable hides an outer one of the
        // same name.
        for (size_t i = scopes_.size(); i-- > 0;) {
            if (const Variable* variable = engine::Find(scopes_[i], name)) return variable;
        }
        return nullptr;
    }

    ScriptValue ModuleValue(const std::string& module) const {
        for (const char* folder : {"", "Resources/"}) {
            // A module that comes later in the order of paths has no value yet in the first
            // reading; later readings find the one that was merged before.
            if (const auto* script = engine::Find(names_.scripts_, folder + module + ".lua"))
                return script->returnValue;
        }
        return {};
    }

    // Looks a name up in the order in which it can be hidden: local variables, what the game
    // provides, globals of this script, then the globals that all scripts share. Returns an
    // unknown value where the name may exist, and nil after it was found missing.
    ScriptValue Read(const NameReference& place) {
        if (!place.name) return place.owner;
        const std::string& name = place.name->text;
        names_.readNames_.insert(name);
        ScriptValue owner = place.owner;
        if (!place.isMember) {
            if (const Variable* variable = FindVariable(name)) return variable->value;
            if (name == "Native") return {Kind::Namespace};
            // With several classes it isn't clear whose object `self` is, so it is followed for
            // exactly one.
            if (name == "self" && script_.types.size() == 1)
                return InstanceOf(names_.types_.Find(*script_.types.begin()));
            if (script_.objects.contains(name)) return InstanceOf(&engine::TypeOf<engine::SceneObject>());
            if (script_.globals.contains(name) || FindVariable("_ENV")) return {};
            owner = {.kind = Kind::Table, .table = &names_.globals_};
            // Through `_ENV` or loaded code a script can set globals under any name, so the shared
            // ones become open.
            if (name == "_ENV" || name == "load") MarkTablesOpen({owner});
            if (name == "_ENV" || name == "_G") return owner;
        }
        if (auto found = Find(owner, name)) {
            // The owner may count as having any name, since only the running game knows its members. A name that
            // nothing has is reported all the same; where nothing at all is known of the owner, it passes once scripts
            // use it twice.
            if (tell_ && !(owner.table ? names_.knownNames_ : names_.usualNames_).contains(name))
                ReportMissingName(place, false);
            return *found;
        }
        // require("Lua/" .. name).Member = 1 may have been about this table.
        const bool mayBeGiven = owner.table && (place.isMember || script_.hasOwnGlobals);
        return mayBeGiven && names_.givenNames_.contains(name) ? ScriptValue() : ReportMissingName(place);
    }

    // Notes that a name gets a value, in the place where later Reads look: the merged values of a
    // local variable, the members of a table, or the globals of this script. Members of the game's
    // classes take no note; for them the name just has to exist.
    void Write(const NameReference& place, const ScriptValue& value = {}) {
        if (!place.name) return MarkTablesOpen({value});
        const std::string& name = place.name->text;
        names_.knownNames_.insert(name);
        const Variable* variable = place.isMember ? nullptr : FindVariable(name);
        auto change = [&](auto& all, const auto& key) {
            // Starts from nil, so the first value is taken as it is and just later ones are
            // merged.
            MergeValue(all.try_emplace(key, ScriptValue{Kind::Nil}).first->second, value);
        };
        if (variable) return change(names_.reassignedVariables_, variable->declared);
        const bool isGlobal = !place.isMember && !script_.hasOwnGlobals && !FindVariable("_ENV");
        NamedTable* table = isGlobal ? &names_.globals_ : place.owner.table;
        // From here on FindVariable("_ENV") succeeds, so names without a variable are no longer
        // taken for shared globals.
        if (name == "_ENV" && !place.isMember) scopes_.front()[name] = {};
        // A value put where it isn't followed could be changed through that place, so its table
        // becomes open as well.
        if (!table || table->isOpen) MarkTablesOpen({value});
        if (table) return change(table->members, name);
        if (place.owner.IsOfGame()) {
            // Called for its check alone: a member that the class lacks is reported on writing as
            // on reading.
            Read(place);
        } else if (place.isMember) {
            names_.givenNames_.insert(name);
            if (tell_ && !names_.usualNames_.contains(name)) ReportMissingName(place, false);
        } else {
            // Keeps the line of the first assignment, which CheckCalledNames reports.
            script_.globals.emplace(name, place.name->line);
        }
    }

    // An empty optional means that the name is certainly missing; an unknown value means that it
    // may be there.
    std::optional<ScriptValue> Find(const ScriptValue& owner, const std::string& name) const {
        if (owner.IsOfGame()) return FindMember(names_.types_, owner, name);
        if (owner.kind != Kind::Table || owner.table->isOpen) return ScriptValue();
        const ScriptValue* member = engine::Find(owner.table->members, name);
        return member ? std::optional(*member) : std::nullopt;
    }

    std::set<std::string> KnownNamesNear(const NameReference& place) const {
        std::set<std::string> known;
        if (place.isMember && !place.owner.table) {
            auto has = [&](const std::string& name) {
                return place.owner.IsOfGame() ? FindMember(names_.types_, place.owner, name).has_value()
                                              : names_.readNames_.contains(name);
            };
            for (const std::string& name : NamesOf(names_.types_)) {
                // The comparison of names comes first, since `has` may search all classes for each
                // one.
                if (IsSimilar(place.name->text, name) && has(name)) known.insert(name);
            }
            return known;
        }
        auto add = [&](const auto& all) {
            for (const auto& [name, value] : all) known.insert(name);
        };
        add(place.isMember ? place.owner.table->members : names_.globals_.members);
        if (place.isMember) return known;
        add(script_.globals);
        std::ranges::for_each(scopes_, add);
        known.insert(script_.objects.begin(), script_.objects.end());
        return known;
    }

    // Reports a name that leads nowhere. Returns nil, about which nothing more is said. A name that may well be missing
    // is only reported when a name like it is known.
    ScriptValue ReportMissingName(const NameReference& place, bool isSure = true) {
        if (!tell_ && !place.isAsked) return {Kind::Nil};
        const std::string& name = place.name->text;
        const std::string meant = SuggestionText(name, KnownNamesNear(place));
        // Remembered for the last reading: a script that tests a name expects that it can be
        // missing, so it is then reported just with a suggestion.
        if (!tell_ && meant.empty()) names_.testedNames_.insert(name);
        const bool mayBeMissing = !isSure || names_.testedNames_.contains(name) ||
                                  (!place.isUsed && !place.owner.IsOfGame()) ||
                                  (place.owner.table && place.owner.table->isLibrary);
        const bool isIn = place.owner.IsOfGame() || place.owner.table;
        const bool isUnused = !isIn && name == "self" && script_.types.empty();
        // A name that should be there is reported in any case, a doubtful one just if something
        // similar is known.
        if (tell_ && !(mayBeMissing && meant.empty()))
            tell_(place.name->line, (isIn ? place.owner.Name() + " has no member \"" + name + '"'
                                          : "the name \"" + name + "\" is unknown here") +
                                        (isUnused ? "; no template or scene runs this script" : meant));
        return {Kind::Nil};
    }

    // --- Paths of objects

    // Returns the indexes of the arguments that a function of a script takes for the path of an object.
    std::set<size_t>& PathsOf(const NameReference& place) const { return names_.functions_[KeyOf(place)][place.name]; }
    static std::string KeyOf(const NameReference& function) {
        return (function.isMember ? "." : "") + function.name->text;
    }

    // A call with a colon takes paths if it is named Find. Otherwise all functions known by this
    // name have to take a path at this index, as the key doesn't tell whose member is meant.
    bool TakesPath(const NameReference& function, size_t argument, bool onOne) const {
        if (onOne) return function.name->text == "Find";
        const auto* all = engine::Find(names_.functions_, KeyOf(function));
        return all && std::ranges::all_of(*all, [&](const auto& one) { return one.second.contains(argument); });
    }

    void CheckPathArgument(const LuaToken& word, bool mayBeOther) {
        if (word.kind != LuaToken::Kind::Text) {
            const Variable* variable = FindVariable(word.text);
            // How the knowledge spreads: after `function Get(p) return self:Find(p) end`, index 0
            // is noted for Get, and `Get("Arm/Hand")` has its text checked from then on.
            if (variable && variable->paths) variable->paths->insert(variable->number);
            return;
        }
        for (const std::string& name : engine::Split(std::string(word.text), '/')) {
            // "3" and "Row3" are often made by the running game.
            const std::string kind = name.substr(0, name.find_last_not_of("0123456789") + 1);
            if (kind.empty() || names_.objects_.contains(name) || names_.objects_.contains(kind)) continue;
            const std::string meant = SuggestionText(name, names_.objects_);
            if (tell_ && !(mayBeOther && meant.empty()))
                tell_(word.line, "no template has an object \"" + name + '"' + meant);
        }
    }

    ScriptNames& names_;
    ScriptNames::Script& script_;
    // The addresses of these words are keys in the maps of ScriptNames, so they have to stay in
    // place until Check is done.
    const std::vector<LuaToken>& words_;
    ReportFunction tell_;
    // The innermost scope is at the back.
    std::vector<std::map<std::string, Variable>> scopes_;
    size_t at_ = 0;
    int depth_ = 0;  // how many functions it is in
};

// May come before or after AddScript for the same path. Several owners add up their classes and
// objects.
void ScriptNames::AddOwner(const std::string& path, const std::string& type, const std::set<std::string>& objects) {
    Script& script = scripts_[path];
    script.types.insert(type);
    script.objects.insert(objects.begin(), objects.end());
}

// Has to run before the first reading, which depends on the shared globals and on hasOwnGlobals.
void ScriptNames::AddKnownNames() {
    knownNames_ = NamesOf(types_);
    knownNames_.insert(givenNames_.begin(), givenNames_.end());
    engine::ScriptEnvironment lua;
    lua.Globals()->ForEachPair([this](const engine::Value& name, const engine::Value& value) {
        // Creates an entry for each global of a fresh Lua environment, so that it counts as
        // present even if it isn't a table.
        ScriptValue& known = globals_.members[name.Text()];
        if (value.GetKind() != engine::Value::Kind::Record) return;
        auto table = value.RecordPtr().As<engine::ScriptTable>();
        if (!table) return;
        known = {.kind = Kind::Table, .table = &libraries_[name.Text()]};
        known.table->isLibrary = true;
        for (const engine::Value& member : table->Keys()) known.table->members[member.ToText()];
    });
    for (const char* other : otherLuas) globals_.members[other];
    for (const auto& [name, value] : globals_.members) {
        knownNames_.insert(name);
        if (!value.table) continue;
        for (const auto& [member, nothing] : value.table->members) knownNames_.insert(member);
    }
    std::set<std::string> objects, texts, words;  // of all scripts
    for (const auto& [path, script] : scripts_) {
        objects.insert(script.objects.begin(), script.objects.end());
        for (const LuaToken& word : script.words) {
            if (word.kind == LuaToken::Kind::Text) texts.insert(word.text);
            // insert fails for a word seen before, so a word becomes usual from its second
            // occurrence on. One that stands in a single place may be a slip.
            if (!words.insert(word.text).second) usualNames_.insert(word.text);
        }
    }
    knownNames_.insert(objects.begin(), objects.end());
    knownNames_.insert(texts.begin(), texts.end());
    usualNames_.insert(knownNames_.begin(), knownNames_.end());
    for (auto& [path, script] : scripts_) {
        if (script.types.empty()) continue;
        // A script that `require` names shares its globals.
        script.hasOwnGlobals = !texts.contains(path.substr(0, path.rfind('.')));
        if (script.objects.empty())
            script.objects = objects;  // it may have those of a template that its own is made of
    }
}

void ScriptNames::Check(const ReportFunction& tell) {
    AddKnownNames();
    // Each reading uses what those before have found out: a function that hands its argument to one that takes a path
    // takes a path itself.
    constexpr int readings = 4;
    // Scripts are read in the order of their paths, so a finding may come too late for scripts
    // already read and reaches them one reading later.
    for (int reading = 1; reading <= readings; ++reading) {
        for (auto& [path, script] : scripts_) {
            // Starts empty for each script, so the same problem is still reported once in each of
            // several scripts.
            std::set<std::string> told;
            auto tellOnce = [&](size_t line, const std::string& problem) {
                if (told.insert(problem).second) tell(path, line, problem);
            };
            try {
                ScriptReader(*this, script, reading == readings ? tellOnce : ScriptReader::ReportFunction()).Read();
            } catch (const std::out_of_range&) {
                return;  // Lua has read it, so it is no mistake
            }
        }
    }
    CheckCalledNames(tell);
}

// Reports mistyped names of functions that the game calls in components' scripts, such as "Awake": other scripts have
// these names, too.
void ScriptNames::CheckCalledNames(const ReportFunction& tell) const {
    std::set<std::string> once, usual;
    for (const auto& [path, script] : scripts_) {
        // The first script with a name puts it into `once`, the second one into `usual`. Within a
        // script the map holds each name one time, so repeated assignments don't count.
        for (const auto& [name, line] : script.globals) (once.insert(name).second ? once : usual).insert(name);
    }
    for (const auto& [path, script] : scripts_) {
        for (const auto& [name, line] : script.globals) {
            const std::string meant =
                usual.contains(name) || readNames_.contains(name) ? "" : SuggestionText(name, usual);
            if (!meant.empty()) tell(path, line, "nothing uses \"" + name + '"' + meant);
        }
    }
}

}  // namespace packer
