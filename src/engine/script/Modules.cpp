/*
 * Registers the open functions of the built-in modules in Lua's preload table, where `require`
 * finds them; none of them runs until a script asks for its module.
 */
#include "engine/script/Modules.h"

extern "C" {
#include <lua-lpeg.h>
}

namespace engine {

void AddScriptModules(lua_State* lua) {
    constexpr luaL_Reg modules[] = {{"rapidjson", OpenJsonModule},
                                    {"lpeg", luaopen_lpeg},
                                    {"protobuf.c", OpenProtocolBufferModule},
                                    {nullptr, nullptr}};
    luaL_getsubtable(lua, LUA_REGISTRYINDEX, LUA_PRELOAD_TABLE);
    luaL_setfuncs(lua, modules, 0);
    lua_pop(lua, 1);
}

}  // namespace engine
