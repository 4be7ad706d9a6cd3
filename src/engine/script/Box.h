// The Lua objects (userdata) that stand for values of the game, and the functions that make their metatables.
#pragma once

#include <span>

#include "engine/script/ScriptState.h"

namespace engine {

// `self` is the box's own address, which tells a box from other libraries' userdata of the same size.
struct Box {
    explicit Box(Value&& value) : self(this), value(std::move(value)) {}
    Box* self;
    Value value;
};

// Returns the box at this index of the stack, or null when something else is there.
inline Box* BoxAt(lua_State* lua, int index) {
    auto* box = static_cast<Box*>(lua_touserdata(lua, index));
    return box && lua_rawlen(lua, index) == sizeof(Box) && box->self == box ? box : nullptr;
}

// Returns the value in the box at this index. Throws TypeMismatch when something else is there, and ObjectDestroyed
// when the object or record is gone.
Value& ThingAt(lua_State* lua, int index);

// Pushes a new box onto the stack. `metatable` is a reference from `MakeMetatable`.
void PushBox(ScriptState& state, Value value, int metatable);

struct Metamethod {
    const char* name;
    lua_CFunction call;
    const void* with = nullptr;  // its first upvalue; the second is a table that all methods of one metatable share
};

// Creates a metatable and returns its reference in the registry. Boxes that own something need `ReleaseBox` as their
// "__gc".
int MakeMetatable(ScriptState& state, const std::string& name, std::span<const Metamethod> methods);
int ReleaseBox(ScriptState& state, lua_State* lua);

// The metamethods of lists and maps (Lists.cpp).
std::span<const Metamethod> ListMethods();
std::span<const Metamethod> MapMethods();
// Metamethods of all boxes: "__tostring", whose text logs show, and "__eq".
int TextOfThing(ScriptState& state, lua_State* lua);
int SameThing(ScriptState& state, lua_State* lua);

}  // namespace engine
