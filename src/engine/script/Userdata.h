// The Lua objects (userdata) that stand for values of the game, and the functions that make their metatables.
#pragma once

#include <span>

#include "engine/script/ScriptState.h"

namespace engine {

// `self` is the struct's own address, which tells our userdata from other libraries' of the same size.
struct Userdata {
    explicit Userdata(Value&& value) : self(this), value(std::move(value)) {}
    Userdata* self;
    Value value;
};

// Returns the userdata at this index of the stack, or null when something else is there.
inline Userdata* UserdataAt(lua_State* lua, int index) {
    auto* userdata = static_cast<Userdata*>(lua_touserdata(lua, index));
    return userdata && lua_rawlen(lua, index) == sizeof(Userdata) && userdata->self == userdata ? userdata : nullptr;
}

// Returns the value in the userdata at this index. Throws TypeMismatch when something else is there, and
// ObjectDestroyed when the object or record is gone.
Value& ValueAt(lua_State* lua, int index);

// Pushes new userdata onto the stack. `metatableReference` comes from `MakeMetatable`.
void PushUserdata(ScriptState& state, Value value, int metatableReference);

struct Metamethod {
    const char* name;
    lua_CFunction call;
    // The first upvalue of `call`; the second is a table that all methods of one metatable share.
    const void* firstUpvalue = nullptr;
};

// Creates a metatable and returns its reference in the registry. Userdata that owns something needs `ReleaseUserdata`
// as its "__gc".
int MakeMetatable(ScriptState& state, const std::string& name, std::span<const Metamethod> methods);
int ReleaseUserdata(ScriptState& state, lua_State* lua);

// The metamethods of lists and maps (Lists.cpp).
std::span<const Metamethod> MetamethodsOfLists();
std::span<const Metamethod> MetamethodsOfMaps();
// Metamethods of all userdata: "__tostring", whose text logs show, and "__eq".
int UserdataToString(ScriptState& state, lua_State* lua);
int UserdataEqual(ScriptState& state, lua_State* lua);

}  // namespace engine
