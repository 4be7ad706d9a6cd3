// All that is sure of a value in a script: which of the game's classes it is, or of which class it is an object.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "engine/type/TypeList.h"

namespace packer {

struct NamedTable;

struct ScriptValue {
    enum class Kind : uint8_t { Any, Nil, Namespace, Class, Instance, Function, Table };

    Kind kind = Kind::Any;
    // The class itself, that of an object, or that of a function's results, if it always returns such an object.
    const engine::TypeInfo* type = nullptr;
    std::string namespacePrefix = {};  // for Native.QEND: "QEND."
    NamedTable* table = nullptr;

    bool operator==(const ScriptValue&) const = default;
    bool HasNativeMembers() const { return kind == Kind::Namespace || kind == Kind::Class || kind == Kind::Instance; }
    // Returns how messages name a table, or a value with native members. Other values have no such name.
    std::string DisplayName() const {
        return kind == Kind::Table       ? "this table"
               : kind != Kind::Namespace ? type->Name()
               : namespacePrefix.empty() ? "Native"
                                         : "Native." + namespacePrefix.substr(0, namespacePrefix.size() - 1);
    }
};

// A table of the scripts with its known members. Once it is handed to something that may add others, it is open.
struct NamedTable {
    std::map<std::string, ScriptValue> members;
    bool isOpen = false;
    bool isLibrary = false;  // a library of Lua, which may have more members in other versions
};

// Returns an object of this class; for null, a value of which nothing is known.
ScriptValue InstanceOf(const engine::TypeInfo* type);
// Returns the class of a field, argument or result. Null for values without a class, and for those that may be tables
// of scripts.
const engine::TypeInfo* ClassOf(const engine::ValueType& value);
// Returns a member of something that belongs to the game, or nothing when it has no such member.
std::optional<ScriptValue> FindNativeMember(const engine::TypeList& types, const ScriptValue& owner,
                                            const std::string& name);
// Returns the names of all the game's classes and of their members.
std::set<std::string> ClassAndMemberNames(const engine::TypeList& types);

}  // namespace packer
