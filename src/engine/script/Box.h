// The Lua objects that stand for values of the game, and the making of their metatables.
#pragma once

#include <span>

#include "engine/script/ScriptState.h"

namespace engine {

// Objects of other libraries do not contain their own address.
struct Box {
    explicit Box(Value&& value) : self(this), value(std::move(value)) {}
    Box* self;
    Value value;
};

// None for anything else.
inline Box* BoxAt(lua_State* lua, int index) {
    auto* box = static_cast<Box*>(lua_touserdata(lua, index));
    return box && lua_rawlen(lua, index) == sizeof(Box) && box->self == box ? box : nullptr;
}

// Throws when it is something else or no longer there.
Value& ThingAt(lua_State* lua, int index);

// Leaves a new object on the stack.
void PushBox(ScriptState& state, Value value, int metatable);

struct Metamethod {
    const char* name;
    lua_CFunction call;
    const void* with = nullptr;  // its first upvalue; the second is a table that all methods of one metatable share
};

// Gives the reference of a new metatable. Objects that own something need `ReleaseBox` as their "__gc".
int MakeMetatable(ScriptState& state, const std::string& name, std::span<const Metamethod> methods);
int ReleaseBox(ScriptState& state, lua_State* lua);

// The metamethods of lists and maps (Lists.cpp).
std::span<const Metamethod> ListMethods();
std::span<const Metamethod> MapMethods();
// Metamethods of everything: the text that logs show, and equality.
int TextOfThing(ScriptState& state, lua_State* lua);
int SameThing(ScriptState& state, lua_State* lua);

}  // namespace engine
