/*
 * Turns the type information of the game's classes into the ScriptValues that the script reader
 * follows. A lookup starts at a namespace, a class or an object and yields the value of the named
 * member; members lead through ClassOf to the class of what they hold or return. An unknown value
 * means that the name exists but can't be followed, an empty optional that it doesn't exist.
 */
#include "packer/ScriptValue.h"

#include <algorithm>

#include "engine/script/ScriptTable.h"
#include "engine/text/Text.h"

namespace packer {
namespace {

using engine::Member;
using engine::TypeInfo;
using engine::ValueType;
using Kind = ScriptValue::Kind;

bool IsFunction(const Member& member) {
    return member.kind == Member::Kind::Method || member.kind == Member::Kind::StaticMethod;
}

ScriptValue ValueOfMember(const Member& member) {
    if (!IsFunction(member)) return InstanceOf(member.type ? ClassOf(*member.type) : nullptr);
    const TypeInfo* result = member.result ? ClassOf(member.result()) : nullptr;
    // Which overload a script calls isn't known, so the result counts just if all return the same
    // class: one that returns a number beside one that returns an object gives null.
    for (const Member* overload = &member; overload; overload = overload->overload.get()) {
        if (!overload->result || ClassOf(overload->result()) != result) result = nullptr;
    }
    return {Kind::Function, result};
}

}  // namespace

ScriptValue InstanceOf(const TypeInfo* type) { return type ? ScriptValue{Kind::Instance, type} : ScriptValue(); }

const TypeInfo* ClassOf(const ValueType& value) {
    // Unwraps nested types until the innermost one is reached.
    if (value.innerType) return ClassOf(value.innerType());
    const bool isThing = value.kind == ValueType::Kind::Object || value.kind == ValueType::Kind::Record ||
                         value.kind == ValueType::Kind::Struct;
    const TypeInfo* type = isThing && value.type ? &value.type() : nullptr;
    // Null for ScriptTable and for its base classes, as such a value may be a script's table with
    // any members.
    return type && engine::TypeOf<engine::ScriptTable>().Is(*type) ? nullptr : type;
}

// Needs an owner with a type unless it is a namespace.
std::optional<ScriptValue> FindNativeMember(const engine::TypeList& types, const ScriptValue& owner,
                                            const std::string& name) {
    auto findClass = [&](const std::string& full) -> std::optional<ScriptValue> {
        const TypeInfo* found = types.Find(full);
        return found && found->Name() == full ? std::optional(ScriptValue{Kind::Class, found}) : std::nullopt;
    };
    if (owner.kind == Kind::Namespace) {
        // The prefix is empty at the root and ends with a dot below it: "ui" leads to the prefix
        // "ui.", in which "Button" is looked up as "ui.Button".
        const std::string full = owner.namespacePrefix + name, inside = full + ".";
        if (auto found = findClass(full)) return found;
        auto isInside = [&](const TypeInfo* type) { return type->Name().starts_with(inside); };
        if (std::ranges::any_of(types.All(), isInside)) return ScriptValue{Kind::Namespace, nullptr, inside};
        return {};
    }
    const Member* member = owner.type->Find(name);
    if (owner.kind == Kind::Instance) {
        if (member) return ValueOfMember(*member);
        // The object may be of a class that is derived from the known one.
        auto has = [&](const TypeInfo* type) { return type->Is(*owner.type) && type->Find(name); };
        return std::ranges::any_of(types.All(), has) ? std::optional(ScriptValue()) : std::nullopt;
    }
    if (owner.type->NumberOf(name)) return ScriptValue();
    if (member && (IsFunction(*member) || member->kind == Member::Kind::StaticProperty)) return ValueOfMember(*member);
    // Classes nested in a base class are reachable through the derived one, too.
    for (const TypeInfo* type = owner.type; type; type = type->Base()) {
        if (auto inner = findClass(type->Name() + "." + name)) return inner;
    }
    return {};
}

std::set<std::string> ClassAndMemberNames(const engine::TypeList& types) {
    std::set<std::string> names;
    for (const TypeInfo* type : types.All()) {
        // The name "ui.Button" adds both "ui" and "Button", so namespaces are among the names.
        for (std::string_view part : engine::Split(std::string_view(type->Name()), '.')) names.emplace(part);
        for (const auto& [name, number] : type->EnumNames()) names.insert(name);
        for (const auto& member : type->Members()) names.emplace(member->name);
    }
    return names;
}

}  // namespace packer
