/*
 * Gives Lua scripts a module that turns JSON text into tables and back. A Lua table does not tell
 * an empty array from an empty object, so decoded tables carry one of two metatables as a mark,
 * and `ToJson` asks for the mark before it judges a table by its contents. Scripts can set the
 * marks themselves with `array` and `object`. `OpenJsonModule` has to run first, since it
 * registers the metatables that the other functions find by name.
 */
#include "engine/base/Errors.h"
#include "engine/script/Modules.h"
#include "engine/script/ScriptState.h"
#include "engine/text/Json.h"
#include "engine/text/ParseError.h"

namespace engine {
namespace {

constexpr int maxTableDepth = 200;
constexpr const char* ArrayMark = "json.array";  // metatables in the registry
constexpr const char* ObjectMark = "json.object";

// Pushes a JSON value onto the stack, as scripts see it. Raises.
void PushJson(lua_State* lua, const Json& json) {
    // Asked for at each level, because the tables of the outer levels stay on the stack during the
    // recursion.
    luaL_checkstack(lua, 4, "JSON is nested too deeply");
    switch (json.GetKind()) {
        case Json::Kind::None:
            // A null light userdata instead of nil, since a table cannot hold nil and the member
            // would vanish.
            return lua_pushlightuserdata(lua, nullptr);
        case Json::Kind::Bool:
            return lua_pushboolean(lua, json.Bool());
        case Json::Kind::Int:
            return lua_pushinteger(lua, json.Int());
        case Json::Kind::Number:
            return lua_pushnumber(lua, json.Number());
        case Json::Kind::Text:
            lua_pushlstring(lua, json.Text().data(), json.Text().size());
            return;
        case Json::Kind::Array: {
            const auto& items = json.Items();
            lua_createtable(lua, static_cast<int>(items.size()), 0);
            for (size_t i = 0; i < items.size(); ++i) {
                PushJson(lua, items[i]);
                lua_rawseti(lua, -2, static_cast<lua_Integer>(i + 1));
            }
            luaL_setmetatable(lua, ArrayMark);
            return;
        }
        case Json::Kind::Object: {
            const auto& members = json.Members();
            lua_createtable(lua, 0, static_cast<int>(members.size()));
            for (const Json::Member& member : members) {
                lua_pushlstring(lua, member.name.data(), member.name.size());
                PushJson(lua, member.value);
                lua_rawset(lua, -3);
            }
            luaL_setmetatable(lua, ObjectMark);
            return;
        }
    }
}

int Decode(ScriptState& state, lua_State* lua) {
    Value text = state.Read(1);
    if (text.GetKind() != Value::Kind::Text) throw TypeMismatch("decode takes a text");
    try {
        Json json = Json::Parse(text.Text());
        // Pushing can raise a Lua error, which must not jump past the C++ objects of this
        // function.
        state.RunProtected(0, 1, [&json](lua_State* lua) {
            PushJson(lua, json);
            return 1;
        });
        return 1;
    } catch (const ParseError& error) {
        // Malformed text is an expected result: the script gets nil and a message. A decoded null
        // is not nil, so the two can be told apart.
        lua_pushnil(lua);
        state.PushText(error.what());
        return 2;
    }
}

// Returns 'a' for a table that is marked as an array and 'o' for one that is marked as an object, by this module or by
// the field `__jsontype` of its metatable; else 0.
char MarkOf(lua_State* lua, int index) {
    if (!lua_getmetatable(lua, index)) return 0;
    lua_pushlstring(lua, "__jsontype", 10);
    // The first letter is enough: "array" gives 'a' and "object" gives 'o'. `ToJson` treats other
    // letters like no mark.
    char mark = lua_rawget(lua, -2) == LUA_TSTRING ? *lua_tostring(lua, -1) : 0;
    lua_pop(lua, 2);
    return mark;
}

// Converts the value at `index`, and tables by recursion. `index` must count from the bottom of
// the stack, as 1 and `lua_gettop` do, because a negative one would shift with each push.
Json ToJson(ScriptState& state, int index, bool emptyAsArray, int level) {
    lua_State* lua = state.Lua();
    if (lua_type(lua, index) != LUA_TTABLE) {
        Value value = state.Read(index);
        switch (value.GetKind()) {
            case Value::Kind::None:
                return {};
            case Value::Kind::Bool:
                return value.Bool();
            case Value::Kind::Int:
                return value.Int();
            case Value::Kind::Number:
                return value.Number();
            case Value::Kind::Text:
                return value.Text();
            default:
                throw TypeMismatch("JSON cannot hold a " + value.KindName());
        }
    }
    // The outermost table has level 0, so 200 nested tables pass and the next one throws. This
    // also ends the recursion for a table that contains itself.
    if (level == maxTableDepth) throw TypeMismatch("nested too deeply for JSON");
    state.ReserveStack(8);
    char mark = MarkOf(lua, index);
    auto length = static_cast<lua_Integer>(lua_rawlen(lua, index));
    std::vector<Value> keys;
    // The keys matter here only to tell an empty table from one with named fields, so a table with
    // a length is spared the search.
    if (mark != 'a' && length == 0) keys = state.Keys(index);
    // Without a mark, {1, 2} becomes an array and {a = 1} an object, while {} is an object unless
    // `emptyAsArray` is set. A mark wins over both the length and that option. An unmarked {1, 2,
    // x = 3} is written as an array, without x.
    if (mark == 'a' || (mark != 'o' && (length > 0 || (keys.empty() && emptyAsArray)))) {
        Json array = Json::Array();
        for (lua_Integer i = 1; i <= length; ++i) {
            lua_rawgeti(lua, index, i);
            array.Add(ToJson(state, lua_gettop(lua), emptyAsArray, level + 1));
            lua_pop(lua, 1);
        }
        return array;
    }
    // Only a table marked as an object gets here with a length; its keys were not read above.
    if (length > 0) keys = state.Keys(index);
    std::vector<Json::Member> members;
    for (const Value& key : keys) {
        state.Push(key);
        // Raw access, so that no metamethod of the script's table runs.
        lua_rawget(lua, index);
        members.push_back({key.ToText(), ToJson(state, lua_gettop(lua), emptyAsArray, level + 1)});
        lua_pop(lua, 1);
    }
    return Json::Object(std::move(members));
}

int Encode(ScriptState& state, lua_State* lua) {
    bool emptyAsArray = false;
    // The options are a table such as {empty_table_as_array = true}; anything else in second place
    // is ignored.
    if (lua_type(lua, 2) == LUA_TTABLE) {
        lua_pushlstring(lua, "empty_table_as_array", 20);
        lua_rawget(lua, 2);
        emptyAsArray = lua_toboolean(lua, -1);
    }
    state.PushText(ToJson(state, 1, emptyAsArray, 0).Write());
    return 1;
}

// Marks the first argument as an array or an object; without an argument, a new table. Raises.
template <const char* const& mark>
int Mark(lua_State* lua) {
    if (lua_isnoneornil(lua, 1)) {
        lua_settop(lua, 0);
        lua_newtable(lua);
    }
    luaL_checktype(lua, 1, LUA_TTABLE);
    // Drops further arguments, so that the table is on top, where `luaL_setmetatable` expects it.
    // The mark replaces a metatable that the table had.
    lua_settop(lua, 1);
    luaL_setmetatable(lua, mark);
    return 1;
}

}  // namespace

int OpenJsonModule(lua_State* lua) {
    for (const char* mark : {ArrayMark, ObjectMark}) {
        luaL_newmetatable(lua, mark);
        // Skips "json.", so "json.array" gives "array", the text whose first letter `MarkOf`
        // reads.
        lua_pushstring(lua, mark + 5);
        lua_setfield(lua, -2, "__jsontype");
        lua_pop(lua, 1);
    }
    constexpr luaL_Reg functions[] = {{"decode", ScriptState::LuaCallable<Decode>},
                                      {"encode", ScriptState::LuaCallable<Encode>},
                                      {"array", Mark<ArrayMark>},
                                      {"object", Mark<ObjectMark>},
                                      {nullptr, nullptr}};
    luaL_newlib(lua, functions);
    // The same value that `PushJson` gives for null, so scripts can compare decoded values with
    // the module's `null`.
    lua_pushlightuserdata(lua, nullptr);
    lua_setfield(lua, -2, "null");
    return 1;
}

}  // namespace engine
