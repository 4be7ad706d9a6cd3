// Lists and maps of the game as scripts see them. Lists count from 1, so that Lua's own `#`, `ipairs`, `table.insert`,
// `table.remove`, `table.sort` and `table.concat` work on them.
#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/script/Parts.h"
#include "engine/script/Userdata.h"

namespace engine {
namespace {

const Ptr<Record>& RecordAt(lua_State* lua) { return ValueAt(lua, 1).RecordPtr(); }

PartReference& PartAt(lua_State* lua) {
    auto* reference = dynamic_cast<PartReference*>(RecordAt(lua).Get());
    if (!reference) throw TypeMismatch("expected a list or map");
    return *reference;
}

PartReference& WritablePartAt(lua_State* lua) {
    PartReference& reference = PartAt(lua);
    if (reference.IsReadOnly()) throw TypeMismatch("this can only be read");
    return reference;
}

// Converts an index that a script gives, which counts from 1, to one that counts from 0. The keys of maps stay as they
// are.
Value KeyAt(ScriptState& state, lua_State* lua, const PartReference& reference, int index) {
    if (reference.Type().kind == ValueType::Kind::Map) return state.Read(index);
    int isWhole = 0;
    int64_t number = lua_tointegerx(lua, index, &isWhole);
    if (!isWhole)
        throw TypeMismatch(std::string("a list is indexed by whole numbers, not by ") + luaL_typename(lua, index));
    return std::max<int64_t>(number, 0) - 1;
}

// Pushes the item with this key, or nil when there is none.
void PushItem(ScriptState& state, PartReference& reference, Value key) {
    const ValueType& element = reference.Type().element();
    void* address = reference.Type().at(reference.Address(), key);
    if (!address)
        lua_pushnil(state.Lua());
    else if (element.inPlace && !element.innerType)
        state.Push(Ptr<Record>(new ItemPart(Ptr<PartReference>(&reference), std::move(key))));
    else
        state.Push(element.read(address));
}

int Index(ScriptState& state, lua_State* lua) {
    PartReference& reference = PartAt(lua);
    PushItem(state, reference, KeyAt(state, lua, reference, 2));
    return 1;
}

int SetIndex(ScriptState& state, lua_State* lua) {
    PartReference& reference = WritablePartAt(lua);
    const ValueType& type = reference.Type();
    void* address = reference.Address();
    Value key = KeyAt(state, lua, reference, 2);
    // As in a Lua table, nil removes the last item of a list, or a key of a map.
    bool last = type.kind == ValueType::Kind::Map || key.Int() + 1 == static_cast<int64_t>(type.size(address));
    if (lua_isnil(lua, 3) && last && type.remove)
        type.remove(address, key);
    else
        type.put(address, key, state.Read(3));
    return 0;
}

int LengthOfList(ScriptState&, lua_State* lua) {
    PartReference& reference = PartAt(lua);
    lua_pushinteger(lua, static_cast<lua_Integer>(reference.Type().size(reference.Address())));
    return 1;
}

// The iterator of a list: (list, index) -> the next index and its item.
int NextItem(ScriptState& state, lua_State* lua) {
    PartReference& reference = PartAt(lua);
    int64_t index = lua_tointeger(lua, 2);
    if (index < 0 || static_cast<size_t>(index) >= reference.Type().size(reference.Address())) return 0;
    lua_pushinteger(lua, index + 1);
    PushItem(state, reference, index);
    return 2;
}

int Items(ScriptState&, lua_State* lua) {
    lua_pushcfunction(lua, ScriptState::LuaCallable<NextItem>);
    lua_pushvalue(lua, 1);
    lua_pushinteger(lua, 0);
    return 3;
}

// The iterator of a map. Its upvalues are a table of the keys that the map had at the start, and the position in that
// table.
int NextPair(ScriptState& state, lua_State* lua) {
    PartReference& reference = PartAt(lua);
    while (true) {
        lua_Integer position = lua_tointeger(lua, lua_upvalueindex(2)) + 1;
        lua_pushinteger(lua, position);
        lua_replace(lua, lua_upvalueindex(2));
        if (lua_rawgeti(lua, lua_upvalueindex(1), position) == LUA_TNIL) return 1;
        Value key = state.Read(-1);
        if (!reference.Type().at(reference.Address(), key)) {
            lua_pop(lua, 1);
            continue;  // removed since
        }
        PushItem(state, reference, std::move(key));
        return 2;
    }
}

int Pairs(ScriptState& state, lua_State* lua) {
    PartReference& reference = PartAt(lua);
    auto keys = New<ValueList>();
    keys->items = reference.Type().keys(reference.Address());
    state.Push(Ptr<Record>(keys));
    state.RunProtected(1, 1, [](lua_State* lua) {
        lua_pushinteger(lua, 0);
        lua_pushcclosure(lua, ScriptState::LuaCallable<NextPair>, 2);
        return 1;
    });
    lua_pushvalue(lua, 1);
    return 2;
}

template <int (*pairs)(ScriptState&, lua_State*)>
constexpr Metamethod methods[] = {
    {"__index", ScriptState::LuaCallable<Index>},
    {"__newindex", ScriptState::LuaCallable<SetIndex>},
    {"__len", ScriptState::LuaCallable<LengthOfList>},
    {"__pairs", ScriptState::LuaCallable<pairs>},
    {"__tostring", ScriptState::LuaCallable<UserdataToString>},
    {"__eq", ScriptState::LuaCallable<UserdataEqual>},
    {"__gc", ScriptState::LuaCallable<ReleaseUserdata>},
};

}  // namespace

std::span<const Metamethod> MetamethodsOfLists() { return methods<Items>; }
std::span<const Metamethod> MetamethodsOfMaps() { return methods<Pairs>; }

}  // namespace engine
