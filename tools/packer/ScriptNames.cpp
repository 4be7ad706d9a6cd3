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

}  // namespace

// Goes through one script as Lua does.
class ScriptReader {
public:
    using Tell = std::function<void(size_t line, const std::string& problem)>;

    // Without `tell` it only finds out what there is.
    ScriptReader(ScriptNames& names, ScriptNames::Script& script, Tell tell)
        : names_(names), script_(script), words_(script.words), tell_(std::move(tell)) {}

    void Read() { Block(); }

private:
    struct Variable {
        const LuaWord* declared = nullptr;
        ScriptValue value = {};
        std::set<size_t>* paths = nullptr;  // of the function whose parameter of this number it is
        size_t number = 0;
    };
    // What an expression leads to: a value, or a name that is read or set next.
    struct Place {
        ScriptValue owner;
        const LuaWord* name = nullptr;
        bool isMember = false;
    };

    // --- Words

    bool AtEnd() const { return at_ == words_.size(); }
    bool Is(std::string_view word, size_t ahead = 0) const {
        return at_ + ahead < words_.size() && words_[at_ + ahead].Is(word);
    }
    bool IsKind(LuaWord::Kind kind) const { return !AtEnd() && words_[at_].kind == kind; }
    // Two signs that make up one, such as "==".
    bool IsPair(std::string_view first, std::string_view second, size_t ahead = 0) const {
        return Is(first, ahead) && Is(second, ahead + 1) && words_[at_ + ahead + 1].at == words_[at_ + ahead].at + 1;
    }
    const LuaWord& Next() { return words_.at(at_++); }
    bool Take(std::string_view word) {
        const bool isThis = Is(word);
        at_ += isThis;
        return isThis;
    }
    bool TakeOperator() {
        if (Take("and") || Take("or")) return true;
        constexpr std::string_view signs = "+-*/%^&|~<>=.", doubled = "/<>.";
        if (!IsKind(LuaWord::Kind::Sign) || signs.find(words_[at_].text) == signs.npos) return false;
        const std::string& sign = words_[at_].text;
        at_ += IsPair(sign, "=") || (doubled.find(sign) != doubled.npos && IsPair(sign, sign)) ? 2 : 1;
        return true;
    }
    bool EndsBlock() const { return AtEnd() || Is("end") || Is("else") || Is("elseif") || Is("until"); }

    // --- Statements

    void Statements() {
        while (!EndsBlock()) Statement();
    }
    void Block() {
        scopes_.emplace_back();
        Statements();
        scopes_.pop_back();
    }
    void BlockToEnd() {
        Block();
        Take("end");
    }

    void Statement() {
        if (Take(";") || Take("break")) return;
        if (IsPair(":", ":")) {  // ::label::
            at_ += 5;
        } else if (Take("goto")) {
            ++at_;
        } else if (Take("return")) {
            if (!EndsBlock() && !Is(";")) Expressions();
        } else if (Take("do")) {
            BlockToEnd();
        } else if (Take("while")) {
            Expression();
            Take("do");
            BlockToEnd();
        } else if (Take("repeat")) {
            scopes_.emplace_back();
            Statements();
            Take("until");
            Expression();
            scopes_.pop_back();
        } else if (Take("if")) {
            do {
                Expression();
                Take("then");
                Block();
            } while (Take("elseif"));
            if (Take("else")) Block();
            Take("end");
        } else if (Take("for")) {
            Loop();
        } else if (Take("local")) {
            Locals();
        } else if (Take("function")) {
            NamedFunction();
        } else {
            Assignment();
        }
    }

    void Loop() {
        const auto names = Names();
        if (!Take("=")) Take("in");
        Expressions();
        scopes_.emplace_back();
        for (const LuaWord* name : names) Declare(*name);
        Take("do");
        BlockToEnd();
        scopes_.pop_back();
    }

    void Locals() {
        if (Take("function")) {
            const LuaWord& name = Next();
            Declare(name);
            return Function(&PathsOf({{}, &name}));
        }
        const auto names = Names();
        auto values = Take("=") ? Expressions() : std::vector<ScriptValue>();
        values.resize(names.size(), ScriptValue{values.empty() ? Kind::Nil : Kind::Any});
        for (size_t i = 0; i < names.size(); ++i) Declare(*names[i], values[i]);
    }

    std::vector<const LuaWord*> Names() {
        std::vector<const LuaWord*> names;
        do {
            names.push_back(&Next());
            if (Take("<")) at_ += 2;  // <const>
        } while (Take(","));
        return names;
    }

    void NamedFunction() {
        Place place{{}, &Next()};
        scopes_.emplace_back();
        while (Is(".") || Is(":")) {
            if (Next().Is(":")) scopes_.back()["self"] = {};
            place = {Read(place), &Next(), true};
        }
        Write(place);
        Function(&PathsOf(place));
        scopes_.pop_back();
    }

    void Assignment() {
        std::vector<Place> places{Suffixed()};
        while (Take(",")) places.push_back(Suffixed());
        if (!Take("=")) {
            Read(places.front());
            return;
        }
        // An object may get its name from here.
        if (places.back().name && places.back().name->Is("name") && IsKind(LuaWord::Kind::Text))
            names_.objects_.insert(words_[at_].text);
        auto values = Expressions();
        values.resize(places.size());
        for (size_t i = 0; i < places.size(); ++i) Write(places[i], values[i]);
    }

    // --- Expressions

    std::vector<ScriptValue> Expressions() {
        std::vector<ScriptValue> values;
        do values.push_back(Expression());
        while (Take(","));
        return values;
    }

    ScriptValue Expression() {
        ScriptValue value = Operand();
        while (TakeOperator()) {
            Operand();
            value = {};
        }
        return value;
    }

    ScriptValue Operand() {
        if (Take("not") || Take("-") || Take("#") || Take("~")) {
            Operand();
        } else if (Take("function")) {
            Function();
        } else if (Is("{")) {
            Table();
        } else if (Is(".")) {
            at_ += 3;  // ...
        } else if (Is("(") || (IsKind(LuaWord::Kind::Name) && !Is("nil") && !Is("true") && !Is("false"))) {
            const Place place = Suffixed();
            // What is asked for may be missing.
            const bool isAsked = Is("and") || Is("or") || Is("then") || Is("nil", 2);  // == nil
            if (place.isMember && isAsked) names_.members_.insert(place.name->text);
            return Read(place);
        } else {
            return {Next().Is("nil") ? Kind::Nil : Kind::Any};
        }
        return {};
    }

    Place Suffixed() {
        Place place;
        if (Take("(")) {
            place.owner = Expression();
            Take(")");
        } else {
            place.name = &Next();
        }
        while (true) {
            if (Is(".") && !IsPair(".", ".")) {
                ++at_;
                place = {Read(place), &Next(), true};
            } else if (Is("[")) {
                Read(place);
                ++at_;
                Expression();
                Take("]");
                place = {};
            } else if (Is(":") && !IsPair(":", ":")) {
                ++at_;
                place = {Read(place), &Next(), true};
                place = {Call(place, true)};
            } else if (Is("(") || Is("{") || IsKind(LuaWord::Kind::Text)) {
                place = {Call(place, false)};
            } else {
                return place;
            }
        }
    }

    ScriptValue Call(const Place& place, bool onOne) {
        const ScriptValue function = Read(place);
        const TypeInfo* given = function.type;
        if (!Take("(")) {
            Operand();  // a text or a table
        } else {
            for (size_t number = 0; !Take(")"); ++number) {
                const size_t first = at_;
                const ScriptValue argument = Expression();
                // Who asks for something by its class gets one of that class.
                if (argument.kind == Kind::Class && given && argument.type->Is(*given)) given = argument.type;
                if (at_ == first + 1 && place.name && TakesPath(place, number, onOne)) PassPath(words_[first]);
                Take(",");
            }
        }
        return function.kind == Kind::Function || function.kind == Kind::Class ? ThingOf(given) : ScriptValue();
    }

    // From its parameters on.
    void Function(std::set<size_t>* paths = nullptr) {
        scopes_.emplace_back();
        Take("(");
        for (size_t number = 0; !Take(")"); ++number) {
            const LuaWord& parameter = Next();
            if (parameter.Is("."))
                at_ += 2;
            else
                scopes_.back()[parameter.text] = {&parameter, {}, paths, number};
            Take(",");
        }
        BlockToEnd();
        scopes_.pop_back();
    }

    void Table() {
        Take("{");
        while (!Take("}")) {
            if (Take("[")) {
                Expression();
                Take("]");
                Take("=");
            } else if (Is("=", 1) && !IsPair("=", "=", 1)) {
                names_.members_.insert(Next().text);
                Take("=");
            }
            Expression();
            if (!Take(",")) Take(";");
        }
    }

    // --- Names

    void Declare(const LuaWord& name, const ScriptValue& value = {}) {
        auto changed = names_.changed_.find(&name);
        if (changed != names_.changed_.end()) Change(changed->second, value);
        scopes_.back()[name.text] = {&name, changed == names_.changed_.end() ? value : changed->second};
    }
    // It may be this from now on, too.
    static void Change(ScriptValue& known, const ScriptValue& value) {
        if (known.kind == Kind::Nil) known = value;
        if (value.kind != Kind::Nil && value != known) known = {};
    }

    const Variable* FindVariable(const std::string& name) const {
        for (size_t i = scopes_.size(); i-- > 0;) {
            if (const Variable* variable = engine::Find(scopes_[i], name)) return variable;
        }
        return nullptr;
    }

    ScriptValue Read(const Place& place) {
        if (!place.name) return place.owner;
        const std::string& name = place.name->text;
        if (place.isMember) return MemberOf(place.owner, *place.name);
        if (const Variable* variable = FindVariable(name)) return variable->value;
        if (name == "Native") return {Kind::Names};
        if (name == "self" && script_.types.size() == 1) return ThingOf(names_.types_.Find(*script_.types.begin()));
        if (script_.objects.contains(name)) return ThingOf(&engine::TypeOf<engine::SceneObject>());
        names_.read_.insert(name);
        if (names_.globals_.contains(name) || script_.globals.contains(name)) return {};
        std::set<std::string> known = names_.globals_;
        known.insert(script_.objects.begin(), script_.objects.end());
        for (const auto& [global, line] : script_.globals) known.insert(global);
        for (const auto& scope : scopes_) {
            for (const auto& [variable, value] : scope) known.insert(variable);
        }
        return Complain(*place.name, "nobody sets " + name + Meant(name, known));
    }

    void Write(const Place& place, const ScriptValue& value = {}) {
        if (!place.name) return;
        const std::string& name = place.name->text;
        if (place.isMember && place.owner.IsKnown()) {
            MemberOf(place.owner, *place.name);
            return;
        }
        const Variable* variable = place.isMember ? nullptr : FindVariable(name);
        if (variable) {
            Change(names_.changed_.try_emplace(variable->declared, ScriptValue{Kind::Nil}).first->second, value);
            return;
        }
        names_.members_.insert(name);  // also of the table that holds the script's own globals
        if (place.isMember) return;
        if (script_.hasOwnGlobals)
            script_.globals.emplace(name, place.name->line);
        else
            names_.globals_.insert(name);
    }

    std::optional<ScriptValue> Find(const ScriptValue& owner, const std::string& name) const {
        if (owner.IsKnown()) return FindMember(names_.types_, owner, name);
        if (owner.kind == Kind::Nil) return owner;
        // Any class or table may be there, also one with functions for Lua, such as "__index".
        const bool isKnown = names_.hasOtherTables_ || names_.members_.contains(name) || name.starts_with("__");
        return isKnown ? std::optional(ScriptValue()) : std::nullopt;
    }

    ScriptValue MemberOf(const ScriptValue& owner, const LuaWord& word) {
        names_.read_.insert(word.text);
        if (auto found = Find(owner, word.text)) return *found;
        std::vector<std::string> known;
        std::ranges::copy_if(names_.members_, std::back_inserter(known),
                             [&](const std::string& name) { return IsSimilar(word.text, name) && Find(owner, name); });
        const std::string who = owner.IsKnown() ? owner.Name() + " has no " : "nothing has a member ";
        return Complain(word, who + word.text + Meant(word.text, known));
    }

    // --- Paths of objects

    // The arguments that a function of a script takes for such.
    std::set<size_t>& PathsOf(const Place& place) const { return names_.functions_[KeyOf(place)][place.name]; }
    static std::string KeyOf(const Place& function) { return (function.isMember ? "." : "") + function.name->text; }

    bool TakesPath(const Place& function, size_t argument, bool onOne) const {
        if (onOne) return function.name->text == "Find";
        const auto* all = engine::Find(names_.functions_, KeyOf(function));
        return all && std::ranges::all_of(*all, [&](const auto& one) { return one.second.contains(argument); });
    }

    void PassPath(const LuaWord& word) {
        if (word.kind != LuaWord::Kind::Text) {
            const Variable* variable = FindVariable(word.text);
            if (variable && variable->paths) variable->paths->insert(variable->number);
            return;
        }
        for (const std::string& name : engine::Split(std::string(word.text), '/')) {
            // "3" and "Row3" are often made by the running game.
            const std::string kind = name.substr(0, name.find_last_not_of("0123456789") + 1);
            if (!kind.empty() && !names_.objects_.contains(name) && !names_.objects_.contains(kind))
                Complain(word, "no template has an object " + name + Meant(name, names_.objects_));
        }
    }

    // Gives what is there then, about which nothing more is said.
    ScriptValue Complain(const LuaWord& word, const std::string& problem) {
        if (tell_) tell_(word.line, problem);
        return {Kind::Nil};
    }

    ScriptNames& names_;
    ScriptNames::Script& script_;
    const std::vector<LuaWord>& words_;
    Tell tell_;
    std::vector<std::map<std::string, Variable>> scopes_;
    size_t at_ = 0;
};

void ScriptNames::AddOwner(const std::string& path, const std::string& type, const std::set<std::string>& objects) {
    Script& script = scripts_[path];
    script.types.insert(type);
    script.objects.insert(objects.begin(), objects.end());
}

// Its members, and those of all that leads on from there.
void ScriptNames::AddClass(const TypeInfo* type) {
    if (!type || !classes_.insert(type).second) return;
    AddClass(type->Base());
    for (const std::string& part : engine::Split(std::string(type->Name()), '.')) members_.insert(part);
    for (const auto& [name, number] : type->Names()) members_.insert(name);
    for (const auto& member : type->Members()) {
        members_.emplace(member->name);
        if (member->type) AddClass(ClassOf(*member->type));
        for (const Member* form = member.get(); form; form = form->overload.get()) {
            if (form->gives) AddClass(ClassOf(form->result()));
        }
    }
}

void ScriptNames::AddKnownNames() {
    for (const TypeInfo* type : types_.All()) AddClass(type);
    engine::ScriptEnvironment lua;
    lua.Globals()->ForEachPair([this](const engine::Value& name, const engine::Value& value) {
        globals_.insert(name.Text());
        if (value.GetKind() != engine::Value::Kind::Record) return;
        auto table = value.RecordPtr().As<engine::ScriptTable>();
        if (!table) return;
        for (const engine::Value& member : table->Keys()) members_.insert(member.ToText());
    });
    std::set<std::string> objects;  // of all scripts
    for (const auto& [path, script] : scripts_) {
        objects.insert(script.objects.begin(), script.objects.end());
        for (const LuaWord& word : script.words) {
            if (word.kind == LuaWord::Kind::Text) members_.insert(word.text);  // tables are asked by texts, too
        }
    }
    for (auto& [path, script] : scripts_) {
        if (script.types.empty()) continue;
        script.hasOwnGlobals = !members_.contains(path.substr(0, path.rfind('.')));  // which `require` would name
        if (script.objects.empty())
            script.objects = objects;  // it may have those of a template that its own is made of
    }
}

void ScriptNames::Check(const Tell& tell) {
    AddKnownNames();
    // What one reading finds out, the next ones know: functions that call such as take the path of an object.
    constexpr int readings = 4;
    for (int reading = 1; reading <= readings; ++reading) {
        for (auto& [path, script] : scripts_) {
            std::set<std::string> told;
            auto tellOnce = [&](size_t line, const std::string& problem) {
                if (told.insert(problem).second) tell(path, line, problem);
            };
            ScriptReader(*this, script, reading == readings ? tellOnce : ScriptReader::Tell()).Read();
        }
    }
    CheckCalledNames(tell);
}

// The game calls functions of a component's script, such as "Awake", by names that others have, too.
void ScriptNames::CheckCalledNames(const Tell& tell) const {
    std::set<std::string> once, usual;
    for (const auto& [path, script] : scripts_) {
        for (const auto& [name, line] : script.globals) (once.insert(name).second ? once : usual).insert(name);
    }
    for (const auto& [path, script] : scripts_) {
        for (const auto& [name, line] : script.globals) {
            const std::string meant = usual.contains(name) || read_.contains(name) ? "" : Meant(name, usual);
            if (!meant.empty()) tell(path, line, "nobody asks for " + name + meant);
        }
    }
}

}  // namespace packer
