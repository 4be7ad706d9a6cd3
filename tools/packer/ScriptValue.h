// What is sure of a value in a script: which of the game's classes it is, or is a thing of.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "engine/type/TypeList.h"

namespace packer {

struct NamedTable;

struct ScriptValue {
    enum class Kind : uint8_t { Any, Nil, Names, Class, Thing, Function, Table };

    Kind kind = Kind::Any;
    // The class itself, that of a thing, or that of what a function gives, if it always gives one.
    const engine::TypeInfo* type = nullptr;
    std::string names = {};  // of Native.QEND: "QEND."
    NamedTable* table = nullptr;

    bool operator==(const ScriptValue&) const = default;
    bool IsOfGame() const { return kind == Kind::Names || kind == Kind::Class || kind == Kind::Thing; }
    std::string Name() const {
        return kind == Kind::Table   ? "this table"
               : kind != Kind::Names ? type->Name()
               : names.empty()       ? "Native"
                                     : "Native." + names.substr(0, names.size() - 1);
    }
};

// A table of scripts. All names in it stand there, until it comes to where anything can be done with it: then it is
// open.
struct NamedTable {
    std::map<std::string, ScriptValue> members;
    bool isOpen = false;
    bool isLibrary = false;  // of Lua, which may have more elsewhere
};

// Any when there is no class.
ScriptValue ThingOf(const engine::TypeInfo* type);
// Of a field, argument or result. None for what has no class, and for what may be the table of a script.
const engine::TypeInfo* ClassOf(const engine::ValueType& value);
// A member of what belongs to the game, or none when it has no such.
std::optional<ScriptValue> FindMember(const engine::TypeList& types, const ScriptValue& owner, const std::string& name);
// All that the game's classes and their members are called.
std::set<std::string> NamesOf(const engine::TypeList& types);

}  // namespace packer
