// The game's tables against the same reads through the bare Lua C interface.
#include <lua.hpp>

#include "Compare.h"
#include "config/ActorConfig.h"
#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// Ids run from 7 to 7000 in steps of 7. Such sparse keys lie in the hash part of a Lua table, so a
// lookup by id is no plain array access. Both sides run this same text.
constexpr const char* script =
    "t_monster = {} for i = 1, 1000 do t_monster[i * 7] = {id = i, level = i, hpCount = 5, name = 'wolf'} end";

// Reads the rows of `script` by hand through the Lua C interface, for comparison.
class BareTable {
public:
    BareTable() : lua_(luaL_newstate()) {
        if (luaL_dostring(lua_, script) != LUA_OK) throw std::runtime_error(lua_tostring(lua_, -1));
        // The table stays at stack index 1 for the life of the state, where Column expects it.
        lua_getglobal(lua_, "t_monster");
    }
    ~BareTable() { lua_close(lua_); }

    int64_t Column(int32_t id, const char* name) {
        lua_rawgeti(lua_, 1, id);
        lua_getfield(lua_, -1, name);
        // The column must exist and hold an integer, because no protected call is active here to
        // catch a Lua error.
        int64_t value = luaL_checkinteger(lua_, -1);
        // Drops the value and the row but keeps the table at index 1, so that repeated reads do
        // not fill the stack.
        lua_settop(lua_, 1);
        return value;
    }

private:
    lua_State* lua_;
};

TEST(Tables, ReadingRowsByIdIsNearlyAsFastAsBareLua) {
    engine::log::SetSink([](engine::Severity, std::string_view) {});
    BareTable bare;
    engine::Runtime runtime;
    CoreEntry::gLuaMgr()->DoString(script);
    ActorConfig actors;
    int64_t total = 0;
    auto readPlain = [&] {
        for (int32_t i = 1; i <= 500; ++i) total += bare.Column(i * 7, "level") + bare.Column(i * 7, "hpCount");
    };
    // Looks each row up once and reads two columns from it, while the bare side fetches the row
    // anew for each column. Both make 1,000 reads.
    auto read = [&] {
        for (int32_t i = 1; i <= 500; ++i) {
            const ConfigRow& monster = actors.GetMonsterConfig(i * 7);
            total += monster->Get<int32_t>("level") + monster->Get<int32_t>("hpCount");
        }
    };
    EXPECT_LE(MeasureRatio("1,000 columns of 500 rows by id", readPlain, read), 2);
    EXPECT_EQ(CountAllocations(read), 0);
}

}  // namespace
}  // namespace QEND
