// What is sure of a value in a script: which of the game's classes it is, or is a thing of.
#pragma once

#include <optional>
#include <string>

#include "engine/type/TypeList.h"

namespace packer {

struct ScriptValue {
    enum class Kind : uint8_t { Any, Nil, Names, Class, Thing, Function };

    Kind kind = Kind::Any;
    // The class itself, that of a thing, or that of what a function gives, if it always gives one.
    const engine::TypeInfo* type = nullptr;
    std::string names = {};  // of Native.QEND: "QEND."

    bool operator==(const ScriptValue&) const = default;
    bool IsKnown() const { return kind == Kind::Names || kind == Kind::Class || kind == Kind::Thing; }
    std::string Name() const {
        return kind != Kind::Names ? type->Name()
               : names.empty()     ? "Native"
                                   : "Native." + names.substr(0, names.size() - 1);
    }
};

// Any when there is no class.
ScriptValue ThingOf(const engine::TypeInfo* type);
// Of a field, argument or result. None for what has no class, and for what may be the table of a script.
const engine::TypeInfo* ClassOf(const engine::ValueType& value);
// A member of what is known, or none when it has no such.
std::optional<ScriptValue> FindMember(const engine::TypeList& types, const ScriptValue& owner, const std::string& name);

}  // namespace packer
