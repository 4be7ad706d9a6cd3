/*
 * Walks the tokens of the scripts by recursive descent and follows what each expression may yield,
 * without running anything. Check first gathers the known names in PrepareCheck, then sends a
 * fresh ScriptReader through the scripts four times. The readers share the sets and maps of
 * ScriptNameChecks, so a later reading knows what an earlier one learned about tables, reassigned
 * variables, module results and path arguments; only the last one reports. Within a reader,
 * statements call expressions, and these end in Read, for a name that is used, or Write, for one
 * that is set. What can't be followed becomes an unknown value, and tables that get there are
 * marked open, which keeps guesses out of the reports.
 */
#include "packer/ScriptNameChecks.h"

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
constexpr const char* namesOfOtherLuas[] = {"bit",      "bit32",      "dofile", "getfenv", "jit",
                                            "loadfile", "loadstring", "module", "setfenv", "unpack"};

}  // namespace

// Goes through one script as Lua does.
class ScriptReader {
public:
    using ReportFunction = std::function<void(size_t line, const std::string& problem)>;

    // Without `report` it only collects names.
    ScriptReader(ScriptNameChecks& names, ScriptNameChecks::Script& script, ReportFunction report)
        : names_(names), script_(script), tokens_(script.tokens), report_(std::move(report)) {}

    void Read() { ReadBlock(); }

private:
    // Lives in the scope that declares it. `paths` points into the map of functions in
    // ScriptNameChecks, so what is learned about a parameter outlasts this reader.
    struct Variable {
        const LuaToken* declared = nullptr;
        ScriptValue value = {};
        std::set<size_t>* paths = nullptr;  // of a parameter: the indexes of those that its function takes for paths
        size_t number = 0;                  // the index of this parameter
    };
    // The result of a part of an expression: a value, or a name that is read or set next.
    struct NameReference {
        // With a null `name`, this is the finished value of the expression. Otherwise it is what
        // the name is looked up in, and it counts only if `isMember` is set.
        ScriptValue owner;
        const LuaToken* name = nullptr;
        bool isMember = false;
        bool isAsked = false;  // the script tests whether it is there
        bool isUsed = true;    // it is called, or asked for a member, rather than handed on
    };

    // --- Words

    bool AtEnd() const { return position_ == tokens_.size(); }
    // Returns false past the last token, so that callers can look ahead without checking for the
    // end.
    bool Is(std::string_view token, size_t ahead = 0) const {
        return position_ + ahead < tokens_.size() && tokens_[position_ + ahead].Is(token);
    }
    bool IsKind(LuaToken::Kind kind) const { return !AtEnd() && tokens_[position_].kind == kind; }
    // Words such as "nil" are names to the tokens but not variables. Throws std::out_of_range at
    // the end of the script, as Next does.
    bool IsVariable(size_t at) const {
        const LuaToken& token = tokens_.at(at);
        return token.kind == LuaToken::Kind::Name && !token.Is("nil") && !token.Is("true") && !token.Is("false");
    }
    // Returns whether two signs make up one, such as "==".
    bool IsPair(std::string_view first, std::string_view second, size_t ahead = 0) const {
        // The tokens hold single signs, so only neighbouring offsets tell "==" at 10 and 11 from
        // two signs with a space between them.
        return Is(first, ahead) && Is(second, ahead + 1) &&
               tokens_[position_ + ahead + 1].offset == tokens_[position_ + ahead].offset + 1;
    }
    // Throws std::out_of_range behind the last token. This also ends the loops that wait for a
    // closing bracket; Check catches it.
    const LuaToken& Next() { return tokens_.at(position_++); }
    bool Accept(std::string_view token) {
        const bool isThis = Is(token);
        position_ += isThis;
        return isThis;
    }
    // Takes a binary operator of one or two signs: "<=" and ".." move on by two tokens, "<" by
    // one. A lone "=" would be taken as well, so the left side of an assignment must be read by
    // ReadSuffixedExpression, which never comes here.
    bool AcceptOperator() {
        if (Accept("and") || Accept("or")) return true;
        constexpr std::string_view signs = "+-*/%^&|~<>=.", doubled = "/<>.";
        if (!IsKind(LuaToken::Kind::Sign) || signs.find(tokens_[position_].text) == signs.npos) return false;
        const std::string& sign = tokens_[position_].text;
        position_ += IsPair(sign, "=") || (doubled.find(sign) != doubled.npos && IsPair(sign, sign)) ? 2 : 1;
        return true;
    }
    bool IsAtBlockEnd() const { return AtEnd() || Is("end") || Is("else") || Is("elseif") || Is("until"); }

    // --- Statements

    void ReadStatements() {
        while (!IsAtBlockEnd()) ReadStatement();
    }
    // Leaves the word that ends the block in place, since the caller has to see whether it is
    // "end", "else" or "elseif".
    void ReadBlock() {
        scopes_.emplace_back();
        ReadStatements();
        scopes_.pop_back();
    }
    void ReadBlockToEnd() {
        ReadBlock();
        Accept("end");
    }

    void ReadStatement() {
        if (Accept(";") || Accept("break")) return;
        if (IsPair(":", ":")) {  // ::label::
            // Five tokens: two colons, the name and two colons.
            position_ += 5;
        } else if (Accept("goto")) {
            ++position_;
        } else if (Accept("return")) {
            if (IsAtBlockEnd() || Is(";")) return;
            const auto values = ReadExpressions();
            // A single value returned outside of all functions is what `require` yields for this
            // script. Several returns are merged. Other returned values go to callers that aren't
            // followed, so their tables become open.
            if (depth_ == 0 && values.size() == 1)
                MergeValue(script_.returnValue, values.front());
            else
                MarkTablesOpen(values);
        } else if (Accept("do")) {
            ReadBlockToEnd();
        } else if (Accept("while")) {
            ReadExpression();
            Accept("do");
            ReadBlockToEnd();
        } else if (Accept("repeat")) {
            // The scope stays open until the condition has been read, because Lua lets the
            // condition behind "until" see the locals of the block. ReadBlock would drop them too
            // early.
            scopes_.emplace_back();
            ReadStatements();
            Accept("until");
            ReadExpression();
            scopes_.pop_back();
        } else if (Accept("if")) {
            do {
                ReadExpression();
                Accept("then");
                ReadBlock();
            } while (Accept("elseif"));
            if (Accept("else")) ReadBlock();
            Accept("end");
        } else if (Accept("for")) {
            ReadLoop();
        } else if (Accept("local")) {
            ReadLocals();
        } else if (Accept("function")) {
            ReadNamedFunction();
        } else {
            ReadAssignment();
        }
    }

    void ReadLoop() {
        // The names are declared only after the expressions have been read: in `for x in pairs(x)`
        // the second x is the outer one. Their values are unknown, as they come from an iterator
        // or a count.
        const auto names = ReadNameList();
        if (!Accept("=")) Accept("in");
        MarkTablesOpen(ReadExpressions());
        scopes_.emplace_back();
        for (const LuaToken* name : names) Declare(*name);
        Accept("do");
        ReadBlockToEnd();
        scopes_.pop_back();
    }

    void ReadLocals() {
        if (Accept("function")) {
            const LuaToken& name = Next();
            // Declared before the body is read, so that the function can call itself.
            Declare(name);
            return ReadFunction(&PathsOf({{}, &name}));
        }
        const auto names = ReadNameList();
        // Read before the names are declared, so that `local x = x` takes the outer x.
        auto values = Accept("=") ? ReadExpressions() : std::vector<ScriptValue>();
        // In `local a, b = f()` the call may return more than one value, so b is unknown. Without
        // any "=" the variables are surely nil. Surplus values are dropped.
        values.resize(names.size(), ScriptValue{values.empty() ? Kind::Nil : Kind::Any});
        for (size_t i = 0; i < names.size(); ++i) Declare(*names[i], values[i]);
    }

    std::vector<const LuaToken*> ReadNameList() {
        std::vector<const LuaToken*> names;
        do {
            names.push_back(&Next());
            if (Accept("<")) position_ += 2;  // <const>
        } while (Accept(","));
        return names;
    }

    // For `function A.B:C()` this reads A, then B in it, and sets C. The extra scope holds the
    // "self" that the colon brings, and encloses the parameters and the body.
    void ReadNamedFunction() {
        NameReference reference{{}, &Next()};
        scopes_.emplace_back();
        while (Is(".") || Is(":")) {
            if (Next().Is(":")) scopes_.back()["self"] = {};
            reference = {Read(reference), &Next(), true};
        }
        // Set before the body is read, so that the name exists for calls from within.
        Write(reference);
        ReadFunction(&PathsOf(reference));
        scopes_.pop_back();
    }

    void ReadAssignment() {
        std::vector<NameReference> places{ReadSuffixedExpression()};
        while (Accept(",")) places.push_back(ReadSuffixedExpression());
        // Without "=" the statement is a call, which has been followed already while its
        // expression was read.
        if (!Accept("=")) {
            Read(places.front());
            return;
        }
        // An object may get its name from here.
        if (places.back().name && places.back().name->Is("name") && IsKind(LuaToken::Kind::Text))
            names_.objects_.insert(tokens_[position_].text);
        // All values are read before any place is written, as in Lua: in `a, b = b, a` both names
        // on the right still have their old meaning. Places without a value of their own become
        // unknown.
        auto values = ReadExpressions();
        values.resize(places.size());
        for (size_t i = 0; i < places.size(); ++i) Write(places[i], values[i]);
    }

    // --- Expressions

    std::vector<ScriptValue> ReadExpressions() {
        std::vector<ScriptValue> values;
        do values.push_back(ReadExpression());
        while (Accept(","));
        return values;
    }

    // Precedence doesn't matter, because the result of any operator counts as unknown. Since `a or
    // b` may hand on either operand, tables among them become open: after `local t = x or {}`
    // nothing is reported as missing in t.
    ScriptValue ReadExpression() {
        ScriptValue value = ReadOperand();
        while (AcceptOperator()) {
            MarkTablesOpen({value, ReadOperand()});
            value = {};
        }
        return value;
    }

    ScriptValue ReadOperand() {
        if (Accept("not") || Accept("-") || Accept("#") || Accept("~")) {
            ReadOperand();
        } else if (Accept("function")) {
            ReadFunction();
        } else if (Is("{")) {
            return ReadTable();
        } else if (Is(".")) {
            position_ += 3;  // ...
        } else if (Is("(") || IsVariable(position_)) {
            // Looks back for `not x` and `type(x)`, where "type" stands two tokens before x.
            // Together with the words behind the expression, this tells a test for existence from
            // a plain use.
            const bool isTested =
                position_ > 1 && (tokens_[position_ - 1].Is("not") || tokens_[position_ - 2].Is("type"));
            NameReference reference = ReadSuffixedExpression();
            // The two tokens before "nil" are the signs of "==" or "~=".
            reference.isAsked = isTested || Is("and") || Is("or") || Is("then") || Is("do") || Is("nil", 2);  // == nil
            reference.isUsed = false;
            return Read(reference);
        } else {
            return {Next().Is("nil") ? Kind::Nil : Kind::Any};
        }
        return {};
    }

    // Returns the last link of a chain unread, so that the caller can decide between Read and
    // Write. For `a.b.c = 1` it reads a, then b in it, and returns c with b's value as its owner.
    NameReference ReadSuffixedExpression() {
        NameReference reference;
        if (Accept("(")) {
            reference.owner = ReadExpression();
            Accept(")");
        } else {
            reference.name = &Next();
        }
        while (true) {
            // Two dots are the operator that joins texts, and belong to ReadExpression.
            if (Is(".") && !IsPair(".", ".")) {
                ++position_;
                reference = {Read(reference), &Next(), true};
            } else if (Accept("[")) {
                const ScriptValue owner = Read(reference);
                const LuaToken* name = ReadKey(owner);
                // A computed key gives an unknown value without a name, so that neither reading
                // nor writing it reports anything.
                reference = {name ? owner : ScriptValue(), name, true};
            } else if (Is(":") && !IsPair(":", ":")) {
                ++position_;
                reference = {Read(reference), &Next(), true};
                // The method gets the table as its "self" and may add members to it.
                MarkTablesOpen({reference.owner});
                reference = {ReadCall(reference, true)};
            } else if (Is("(") || Is("{") || IsKind(LuaToken::Kind::Text)) {
                reference = {ReadCall(reference, false)};
            } else {
                return reference;
            }
        }
    }

    // Reads the key behind "[". Returns its text, or null for anything else, by which one comes to any member.
    const LuaToken* ReadKey(const ScriptValue& owner) {
        // `t["a"]` counts as `t.a`. With `t["a" .. i]` the text isn't followed by "]", so the key
        // is computed and the table becomes open.
        const LuaToken* name = IsKind(LuaToken::Kind::Text) && Is("]", 1) ? &Next() : nullptr;
        if (!name) MarkTablesOpen({owner, ReadExpression()});
        Accept("]");
        return name;
    }

    // Expects the position to be at "(", or at the text or table of a call without brackets. Reads
    // the function first, then its arguments, whose tables become open because the function may
    // change them. Only calls of known functions and classes have a result of known type.
    ScriptValue ReadCall(const NameReference& reference, bool isMethodCall) {
        const ScriptValue function = Read(reference);
        const TypeInfo* given = function.type;
        // The index of the first token of the arguments: the one behind "(" if there is a bracket.
        const size_t module = position_ + Is("(");
        if (!Accept("(")) {
            MarkTablesOpen({ReadOperand()});  // a text or a table
        } else {
            for (size_t number = 0; !Accept(")"); ++number) {
                const size_t first = position_;
                const ScriptValue argument = ReadExpression();
                MarkTablesOpen({argument});
                // A variable that is handed on has to be there: a missing one is a slip.
                if (position_ == first + 1 && IsVariable(first)) Read({{}, &tokens_[first]});
                // A function that gets a class returns an object of that class.
                if (argument.kind == Kind::Class && given && argument.type->Is(*given)) given = argument.type;
                // Only an argument of one token can be checked: a text directly, or a variable
                // that may be a parameter of a function around it.
                if (position_ == first + 1 && reference.name && TakesPath(reference, number, isMethodCall))
                    CheckPathArgument(tokens_[first], !reference.owner.HasNativeMembers());
                Accept(",");
            }
        }
        // True if the argument is one text and nothing else. After `require("A")` the position is
        // `module` + 2, after `require "A"` it is `module` + 1; `require("A" .. b)` ends further
        // on and has an unknown result.
        const bool isWhole = tokens_[module].kind == LuaToken::Kind::Text && position_ <= module + 2;
        if (isWhole && reference.name && !reference.isMember && reference.name->Is("require"))
            return ModuleValue(tokens_[module].text);
        return function.kind == Kind::Function || function.kind == Kind::Class ? InstanceOf(given) : ScriptValue();
    }

    // Reads a function from its parameters on.
    void ReadFunction(std::set<size_t>* paths = nullptr) {
        // The parameters have unknown values, since the calls aren't matched with them. `paths` is
        // null for a function without a name, whose parameters are then not tracked.
        scopes_.emplace_back();
        Accept("(");
        for (size_t number = 0; !Accept(")"); ++number) {
            const LuaToken& parameter = Next();
            if (parameter.Is("."))
                position_ += 2;
            else
                scopes_.back()[parameter.text] = {&parameter, {}, paths, number};
            Accept(",");
        }
        // Tells a "return" in here from one that ends the script.
        ++depth_;
        ReadBlockToEnd();
        --depth_;
        scopes_.pop_back();
    }

    ScriptValue ReadTable() {
        // The opening bracket is the key, so that every reading comes back to the same table and
        // finds the members that earlier ones have added.
        const ScriptValue table{.kind = Kind::Table, .table = &names_.tables_[&Next()]};
        while (!Accept("}")) {
            const LuaToken* name = nullptr;
            if (Accept("[")) {
                name = ReadKey(table);
                Accept("=");
            } else if (Is("=", 1) && !IsPair("=", "=", 1)) {
                name = &Next();
                Accept("=");
            }
            const size_t first = position_;
            const ScriptValue value = ReadExpression();
            // `name = Apple` has lost its quotes if there is no such variable.
            if (position_ == first + 1 && IsVariable(first)) Read({{}, &tokens_[first]});
            // An item without a name isn't recorded, but a table in it becomes open.
            Write({table, name, true}, value);
            if (!Accept(",")) Accept(";");
        }
        return table;
    }

    // --- Names

    void Declare(const LuaToken& name, const ScriptValue& value = {}) {
        // Finds what earlier readings have noted about later assignments to this variable. That is
        // why the first reading knows only the value of the declaration, and the next one what all
        // assignments have in common.
        ScriptValue* changed = engine::Find(names_.reassignedVariables_, &name);
        if (changed) MergeValue(*changed, value);
        if (name.Is("_ENV")) MarkTablesOpen({value});
        scopes_.back()[name.text] = {&name, changed ? *changed : value};
    }
    // Notes that `known` may also be this value from now on.
    static void MergeValue(ScriptValue& known, const ScriptValue& value) {
        // Nil gives way to anything, so a variable that is an object now and nil later still
        // counts as the object. Two different values leave an unknown one, and it stays unknown
        // whatever is merged after that.
        if (known.kind == Kind::Nil) known = value;
        if (value.kind == Kind::Nil || value == known) return;
        MarkTablesOpen({known, value});
        known = {};
    }
    // Notes that these values go where nobody can follow them: tables may get any members there.
    static void MarkTablesOpen(const std::vector<ScriptValue>& values) {
        for (const ScriptValue& value : values) {
            // Marked before its members are visited, so that a table that contains itself doesn't
            // lead to endless recursion.
            if (value.kind != Kind::Table || std::exchange(value.table->isOpen, true)) continue;
            for (const auto& [name, member] : value.table->members) MarkTablesOpen({member});
        }
    }

    // Searches from the innermost scope outwards, so that a local hides an outer one of the same
    // name.
    const Variable* FindVariable(const std::string& name) const {
        for (size_t i = scopes_.size(); i-- > 0;) {
            if (const Variable* variable = engine::Find(scopes_[i], name)) return variable;
        }
        return nullptr;
    }

    // Returns what is known of the script's result so far. If that script comes later in the order
    // of paths, its result is first seen in the next reading.
    ScriptValue ModuleValue(const std::string& module) const {
        for (const char* folder : {"", "Resources/"}) {
            if (const auto* script = engine::Find(names_.scripts_, folder + module + ".lua"))
                return script->returnValue;
        }
        return {};
    }

    // Looks a name up from the nearest meaning to the widest: local variables, the names that the
    // component provides, the script's own globals, then the globals that all scripts see. The
    // order matters, as a local may hide any of the others. Returns nil for a missing name.
    ScriptValue Read(const NameReference& reference) {
        if (!reference.name) return reference.owner;
        const std::string& name = reference.name->text;
        names_.readNames_.insert(name);
        ScriptValue owner = reference.owner;
        if (!reference.isMember) {
            if (const Variable* variable = FindVariable(name)) return variable->value;
            if (name == "Native") return {Kind::Namespace};
            // With exactly one class running the script, "self" has that type. With several there
            // is no single type to give it.
            if (name == "self" && script_.types.size() == 1)
                return InstanceOf(names_.types_.Find(*script_.types.begin()));
            if (script_.objects.contains(name)) return InstanceOf(&engine::TypeOf<engine::SceneObject>());
            if (script_.globals.contains(name) || FindVariable("_ENV")) return {};
            owner = {.kind = Kind::Table, .table = &names_.globals_};
            // Whoever holds the table of globals, or runs text as code, can set any global. From
            // here on a missing one can't be told from one set that way.
            if (name == "_ENV" || name == "load") MarkTablesOpen({owner});
            if (name == "_ENV" || name == "_G") return owner;
        }
        if (auto found = Find(owner, name)) {
            // The owner may count as having any name, since only the running game knows its members. A name that
            // nothing has is reported all the same; where nothing at all is known of the owner, it passes once scripts
            // use it twice.
            if (report_ && !(owner.table ? names_.knownNames_ : names_.usualNames_).contains(name))
                ReportMissingName(reference, false);
            return *found;
        }
        // require("Lua/" .. name).Member = 1 may have been about this table.
        const bool mayBeGiven = owner.table && (reference.isMember || script_.hasOwnGlobals);
        return mayBeGiven && names_.givenNames_.contains(name) ? ScriptValue() : ReportMissingName(reference);
    }

    // Records that a name exists and merges the value into what is known of it: by declaration for
    // a variable, in the table for a member or shared global, otherwise in the script's own
    // globals or the given names.
    void Write(const NameReference& reference, const ScriptValue& value = {}) {
        if (!reference.name) return MarkTablesOpen({value});
        const std::string& name = reference.name->text;
        names_.knownNames_.insert(name);
        const Variable* variable = reference.isMember ? nullptr : FindVariable(name);
        // A new entry starts as nil, so that the first value is taken over as it is.
        auto change = [&](auto& all, const auto& key) {
            MergeValue(all.try_emplace(key, ScriptValue{Kind::Nil}).first->second, value);
        };
        if (variable) return change(names_.reassignedVariables_, variable->declared);
        const bool isGlobal = !reference.isMember && !script_.hasOwnGlobals && !FindVariable("_ENV");
        NamedTable* table = isGlobal ? &names_.globals_ : reference.owner.table;
        // Put into the outermost scope, where every later search for "_ENV" finds it. Names that
        // aren't variables may then be members of any table, so Read no longer reports them.
        if (name == "_ENV" && !reference.isMember) scopes_.front()[name] = {};
        // Nobody can tell who reads the value from such a place.
        if (!table || table->isOpen) MarkTablesOpen({value});
        if (table) return change(table->members, name);
        if (reference.owner.HasNativeMembers()) {
            // Objects of the game get no new members from scripts, so setting one is checked like
            // reading it.
            Read(reference);
        } else if (reference.isMember) {
            names_.givenNames_.insert(name);
            if (report_ && !names_.usualNames_.contains(name)) ReportMissingName(reference, false);
        } else {
            script_.globals.emplace(name, reference.name->line);
        }
    }

    // Returns no value if the owner surely lacks the name, and an unknown value if this can't be
    // told, as for an open table.
    std::optional<ScriptValue> Find(const ScriptValue& owner, const std::string& name) const {
        if (owner.HasNativeMembers()) return FindNativeMember(names_.types_, owner, name);
        if (owner.kind != Kind::Table || owner.table->isOpen) return ScriptValue();
        const ScriptValue* member = engine::Find(owner.table->members, name);
        return member ? std::optional(*member) : std::nullopt;
    }

    // Collects the names that may have been meant. For an owner of unknown kind, a member of the
    // game's classes counts only if some script reads it; otherwise the names come from the table,
    // or from all that is visible at this place.
    std::set<std::string> KnownNamesNear(const NameReference& reference) const {
        std::set<std::string> known;
        if (reference.isMember && !reference.owner.table) {
            auto has = [&](const std::string& name) {
                return reference.owner.HasNativeMembers()
                           ? FindNativeMember(names_.types_, reference.owner, name).has_value()
                           : names_.readNames_.contains(name);
            };
            for (const std::string& name : ClassAndMemberNames(names_.types_)) {
                if (IsSimilar(reference.name->text, name) && has(name)) known.insert(name);
            }
            return known;
        }
        auto add = [&](const auto& all) {
            for (const auto& [name, value] : all) known.insert(name);
        };
        add(reference.isMember ? reference.owner.table->members : names_.globals_.members);
        if (reference.isMember) return known;
        add(script_.globals);
        std::ranges::for_each(scopes_, add);
        known.insert(script_.objects.begin(), script_.objects.end());
        return known;
    }

    // Reports a name that leads nowhere. Returns nil, about which nothing more is said. A name that may well be missing
    // is only reported when a name like it is known.
    ScriptValue ReportMissingName(const NameReference& reference, bool isSure = true) {
        // The readings before the last go on only for names that a script tests. If nothing
        // similar is known, such a name is noted, and the last reading then accepts it elsewhere,
        // too.
        if (!report_ && !reference.isAsked) return {Kind::Nil};
        const std::string& name = reference.name->text;
        const std::string meant = SuggestionText(name, KnownNamesNear(reference));
        if (!report_ && meant.empty()) names_.testedNames_.insert(name);
        // Each of these makes a missing name plausible: the caller isn't sure, a script tests for
        // it, it is merely handed on, or it belongs to a library that differs between versions of
        // Lua. Then only a similar known name leads to a report.
        const bool mayBeMissing = !isSure || names_.testedNames_.contains(name) ||
                                  (!reference.isUsed && !reference.owner.HasNativeMembers()) ||
                                  (reference.owner.table && reference.owner.table->isLibrary);
        const bool isIn = reference.owner.HasNativeMembers() || reference.owner.table;
        const bool isUnused = !isIn && name == "self" && script_.types.empty();
        if (report_ && !(mayBeMissing && meant.empty()))
            report_(reference.name->line, (isIn ? reference.owner.DisplayName() + " has no member \"" + name + '"'
                                                : "the name \"" + name + "\" is unknown here") +
                                              (isUnused ? "; no template or scene runs this script" : meant));
        return {Kind::Nil};
    }

    // --- Paths of objects

    // Returns the indexes of the arguments that a function of a script takes for the path of an object.
    std::set<size_t>& PathsOf(const NameReference& reference) const {
        // Creates the entry if needed, with a set of its own for each definition. References to it
        // stay valid while the map grows, which Variable::paths relies on.
        return names_.functions_[FunctionKey(reference)][reference.name];
    }
    static std::string FunctionKey(const NameReference& function) {
        return (function.isMember ? "." : "") + function.name->text;
    }

    // Calls are matched by name alone, so all functions of that name have to agree. If one `Show`
    // takes a path first and another doesn't, the argument isn't checked.
    bool TakesPath(const NameReference& function, size_t argument, bool isMethodCall) const {
        if (isMethodCall) return function.name->text == "Find";
        const auto* all = engine::Find(names_.functions_, FunctionKey(function));
        return all && std::ranges::all_of(*all, [&](const auto& entry) { return entry.second.contains(argument); });
    }

    void CheckPathArgument(const LuaToken& token, bool mayBeOther) {
        if (token.kind != LuaToken::Kind::Text) {
            // Handing a parameter on as a path makes its function one that takes a path at that
            // index. The next reading then checks the calls of that function as well.
            const Variable* variable = FindVariable(token.text);
            if (variable && variable->paths) variable->paths->insert(variable->number);
            return;
        }
        // "Panel/Row3" gives "Panel" and "Row3". For "Row3" the last character that is no digit is
        // at 2, so the base is "Row", and either name will do. For "3" the base is empty and the
        // part is skipped.
        for (const std::string& name : engine::Split(std::string(token.text), '/')) {
            // "3" and "Row3" are often made by the running game.
            const std::string base = name.substr(0, name.find_last_not_of("0123456789") + 1);
            if (base.empty() || names_.objects_.contains(name) || names_.objects_.contains(base)) continue;
            const std::string meant = SuggestionText(name, names_.objects_);
            if (report_ && !(mayBeOther && meant.empty()))
                report_(token.line, "no template has an object \"" + name + '"' + meant);
        }
    }

    ScriptNameChecks& names_;
    ScriptNameChecks::Script& script_;
    const std::vector<LuaToken>& tokens_;
    ReportFunction report_;
    // The innermost scope is the last. Empty outside of Read.
    std::vector<std::map<std::string, Variable>> scopes_;
    size_t position_ = 0;
    int depth_ = 0;  // how many functions it is in
};

// May come before or after AddScript for the same path, since each fills other fields of the
// entry. Several owners add up.
void ScriptNameChecks::AddOwner(const std::string& scriptPath, const std::string& type,
                                const std::set<std::string>& injectedObjects) {
    Script& script = scripts_[scriptPath];
    script.types.insert(type);
    script.objects.insert(injectedObjects.begin(), injectedObjects.end());
}

// Fills the sets of names from the classes, a fresh Lua environment and the words of all scripts.
// It has to run before the first reading, which looks names up in them and needs to know which
// scripts have globals of their own.
void ScriptNameChecks::PrepareCheck() {
    knownNames_ = ClassAndMemberNames(types_);
    knownNames_.insert(givenNames_.begin(), givenNames_.end());
    engine::ScriptEnvironment lua;
    lua.Globals()->ForEachPair([this](const engine::Value& name, const engine::Value& value) {
        ScriptValue& known = globals_.members[name.Text()];
        // Anything but a table keeps an unknown value: its name exists, but nothing more is said
        // about it.
        if (value.GetKind() != engine::Value::Kind::Record) return;
        auto table = value.RecordPtr().As<engine::ScriptTable>();
        if (!table) return;
        known = {.kind = Kind::Table, .table = &libraries_[name.Text()]};
        known.table->isLibrary = true;
        for (const engine::Value& member : table->Keys()) known.table->members[member.ToText()];
    });
    for (const char* other : namesOfOtherLuas) globals_.members[other];
    for (const auto& [name, value] : globals_.members) {
        knownNames_.insert(name);
        if (!value.table) continue;
        for (const auto& [member, nothing] : value.table->members) knownNames_.insert(member);
    }
    std::set<std::string> objects, texts, tokens;  // of all scripts
    for (const auto& [path, script] : scripts_) {
        objects.insert(script.objects.begin(), script.objects.end());
        for (const LuaToken& token : script.tokens) {
            if (token.kind == LuaToken::Kind::Text) texts.insert(token.text);
            // A word that can't be inserted again has been seen before, in this script or another,
            // so it is probably no slip.
            if (!tokens.insert(token.text).second) usualNames_.insert(token.text);
        }
    }
    knownNames_.insert(objects.begin(), objects.end());
    knownNames_.insert(texts.begin(), texts.end());
    usualNames_.insert(knownNames_.begin(), knownNames_.end());
    for (auto& [path, script] : scripts_) {
        // A script that no component runs can only be loaded by others, so it keeps sharing its
        // globals.
        if (script.types.empty()) continue;
        // A script that `require` names shares its globals.
        script.hasOwnGlobals = !texts.contains(path.substr(0, path.rfind('.')));
        if (script.objects.empty())
            script.objects = objects;  // it may have those of a template that its own is made of
    }
}

void ScriptNameChecks::Check(const ReportFunction& report) {
    PrepareCheck();
    // Each reading uses what those before have found out: a function that hands its argument to one that takes a path
    // takes a path itself.
    constexpr int readings = 4;
    // In the worst order a reading carries a fact only one call further: the first learns that an
    // inner function takes a path, the second that its caller does. Reports wait for the last
    // reading, because earlier ones would complain about names that are set further on.
    for (int reading = 1; reading <= readings; ++reading) {
        for (auto& [path, script] : scripts_) {
            std::set<std::string> reported;
            auto reportOnce = [&](size_t line, const std::string& problem) {
                if (reported.insert(problem).second) report(path, line, problem);
            };
            try {
                ScriptReader(*this, script, reading == readings ? reportOnce : ScriptReader::ReportFunction()).Read();
            } catch (const std::out_of_range&) {
                return;  // Lua has read it, so it is no mistake
            }
        }
    }
    // Needs the globals and the read names that the readings above have collected.
    ReportMistypedCallbacks(report);
}

// Reports mistyped names of functions that the game calls in components' scripts, such as "Awake": other scripts have
// these names, too.
void ScriptNameChecks::ReportMistypedCallbacks(const ReportFunction& report) const {
    std::set<std::string> names, repeatedNames;
    for (const auto& [path, script] : scripts_) {
        // A script has each of its globals once in its map, so a name that is repeated here stands
        // in at least two scripts.
        for (const auto& [name, line] : script.globals)
            (names.insert(name).second ? names : repeatedNames).insert(name);
    }
    for (const auto& [path, script] : scripts_) {
        for (const auto& [name, line] : script.globals) {
            // Only a name that a single script defines and that none reads is suspicious. If two
            // scripts define "Awake" and one defines "Awaek", the latter is compared with the
            // repeated names and reported if one of them is similar.
            const std::string meant =
                repeatedNames.contains(name) || readNames_.contains(name) ? "" : SuggestionText(name, repeatedNames);
            if (!meant.empty()) report(path, line, "nothing uses \"" + name + '"' + meant);
        }
    }
}

}  // namespace packer
