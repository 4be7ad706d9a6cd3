// The script binding against the same work through the bare Lua C interface.
#include <lua.hpp>

#include "Compare.h"
#include "engine/object/Runtime.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/type/Callback.h"

namespace engine::bench {

class Adder : public Component {
public:
    // Makes Add, Sum and total known to scripts. The plus before the lambda turns it into a plain
    // function pointer.
    static void Describe(Type<Adder>& type) {
        type.Base<Component>()
            .Methods<&Adder::Add>()
            .Static(
                "Sum", +[](int32_t a, int32_t b) { return a + b; })
            .Fields<&Adder::total>();
    }
    int32_t Add(int32_t a, int32_t b) { return total += a + b; }
    int32_t total = 0;
};

namespace {

// Gives scripts the class Adder by hand through the Lua C interface, for comparison.
class BareLua {
public:
    BareLua() : lua_(luaL_newstate()) {
        luaL_openlibs(lua_);
        // The metatable is kept in Lua's registry under this name, which Add checks later on.
        luaL_newmetatable(lua_, "Adder");
        lua_newtable(lua_);
        lua_pushcfunction(lua_, Add);
        lua_setfield(lua_, -2, "Add");
        // Through __index, adder:Add finds the method although the userdata has no fields of its
        // own.
        lua_setfield(lua_, -2, "__index");
        *static_cast<Adder**>(lua_newuserdatauv(lua_, sizeof(Adder*), 0)) = &adder_;
        // The stack holds the metatable below the new userdata. Swapping them puts the metatable
        // on top, where lua_setmetatable takes it; the userdata then remains for lua_setglobal,
        // which leaves the stack empty. The userdata stores just a pointer to adder_, so this
        // object must stay in place while scripts use it.
        lua_insert(lua_, -2);
        lua_setmetatable(lua_, -2);
        lua_setglobal(lua_, "adder");
        lua_register(lua_, "Sum", Sum);
    }
    ~BareLua() { lua_close(lua_); }

    // Returns a reference to the value that `source` returns.
    int Take(const char* source) {
        if (luaL_dostring(lua_, source) != LUA_OK) throw std::runtime_error(lua_tostring(lua_, -1));
        // Takes the value off the stack and keeps it from being collected; nothing releases the
        // reference before the state closes.
        return luaL_ref(lua_, LUA_REGISTRYINDEX);
    }
    // Calls a function that Take has stored, with one argument and one result. The result is
    // popped after reading, so the stack is as high afterwards as before.
    int64_t Call(int function, int64_t number) {
        lua_rawgeti(lua_, LUA_REGISTRYINDEX, function);
        lua_pushinteger(lua_, number);
        if (lua_pcall(lua_, 1, 1, 0) != LUA_OK) throw std::runtime_error(lua_tostring(lua_, -1));
        int64_t result = lua_tointeger(lua_, -1);
        lua_pop(lua_, 1);
        return result;
    }
    // Here row is a reference from Take. Both the row and the field are popped at the end.
    int64_t Column(int row, const char* name) {
        lua_rawgeti(lua_, LUA_REGISTRYINDEX, row);
        lua_getfield(lua_, -1, name);
        int64_t result = luaL_checkinteger(lua_, -1);
        lua_pop(lua_, 2);
        return result;
    }

private:
    static int Add(lua_State* lua) {
        // Raises a Lua error unless the first argument carries the metatable "Adder"; only then is
        // the stored pointer read.
        auto* adder = *static_cast<Adder**>(luaL_checkudata(lua, 1, "Adder"));
        auto a = static_cast<int32_t>(luaL_checkinteger(lua, 2)), b = static_cast<int32_t>(luaL_checkinteger(lua, 3));
        lua_pushinteger(lua, adder->Add(a, b));
        return 1;
    }
    static int Sum(lua_State* lua) {
        auto a = static_cast<int32_t>(luaL_checkinteger(lua, 1)), b = static_cast<int32_t>(luaL_checkinteger(lua, 2));
        lua_pushinteger(lua, a + b);
        return 1;
    }

    lua_State* lua_;
    Adder adder_;
};

// Offers the same script text to both sides: bare.Take compiles it for the plain state, Take for
// the engine's.
class Scripts : public testing::Test {
protected:
    Scripts() {
        // Registers the type before an object of it goes to the scripts.
        runtime.Types().Add<Adder>();
        scripts.Globals()->Set("adder", runtime.Create()->AddComponent<Adder>());
    }
    using Function = Callback<int64_t(int64_t)>;
    Function Take(const char* source) { return FromValue<Function>(scripts.Run(source).at(0)); }

    // Members end in reverse order, so the script environment is gone before the runtime whose
    // objects it refers to.
    Runtime runtime;
    ScriptEnvironment scripts;
    BareLua bare;
};

TEST_F(Scripts, NativeCallsAreNearlyAsFastAsBareLua) {
    // The loop runs inside the script, so a single entry into Lua is spread over 1,000 native
    // calls and hardly counts.
    const char* method = "return function(n) for i = 1, n do adder:Add(i, 2) end return 0 end";
    auto plain = bare.Take(method);
    auto measured = Take(method);
    EXPECT_LE(MeasureRatio(
                  "1,000 scripted calls of a method with two numbers", [&] { bare.Call(plain, 1000); },
                  [&] { measured(1000); }),
              3);
    EXPECT_EQ(CountAllocations([&] { measured(1000); }), 0);

    plain = bare.Take("return function(n) for i = 1, n do Sum(i, 2) end return 0 end");
    // Keeps Sum in a local outside the function, so the long path of names is resolved once. The
    // bare side looks up its global Sum in each pass.
    measured =
        Take("local Sum = Native.engine.bench.Adder.Sum return function(n) for i = 1, n do Sum(i, 2) end return 0 end");
    EXPECT_LE(MeasureRatio(
                  "1,000 scripted calls of a function with two numbers", [&] { bare.Call(plain, 1000); },
                  [&] { measured(1000); }),
              3);
}

// Scripts turn their objects and move them, as behaviours do in each frame.
TEST_F(Scripts, TurningObjectsFromScriptsIsFast) {
    // The plain side stays entirely within Lua: each thing is a table with a method from its
    // metatable, and no native call takes place.
    auto plain = bare.Take(R"(
        local Thing = {}
        Thing.__index = Thing
        function Thing:Rotate(x, y, z) self.y = self.y + y end
        local things = {}
        for i = 1, 100 do things[i] = setmetatable({y = 0}, Thing) end
        return function(n) for i = 1, 100 do things[i]:Rotate(0, n, 0) end return 0 end)");
    // The vector is made once and shared by all calls, so its creation is not measured, while
    // reading transform from each object is.
    auto measured = Take(R"(
        local things, turn = {}, Native.engine.Vec3(0, 1, 0)
        for i = 1, 100 do things[i] = adder.gameObject:AddComponent(Native.engine.bench.Adder) end
        return function(n) for i = 1, 100 do things[i].transform:Rotate(turn) end return 0 end)");
    EXPECT_LE(MeasureRatio(
                  "100 objects that scripts turn", [&] { bare.Call(plain, 1); }, [&] { measured(1); }),
              15);
    // The garbage collector keeps its pace, however many tables are passed as vectors.
    auto make = bare.Take("return function(n) for i = 1, 100 do t = {x = n, y = 1, z = 1} end return 0 end");
    auto place = Take(R"(
        local transform = adder.transform
        return function(n) for i = 1, 100 do transform.localScale = {x = n, y = 1, z = 1} end return 0 end)");
    EXPECT_LE(MeasureRatio(
                  "100 tables taken for vectors", [&] { bare.Call(make, 1); }, [&] { place(1); }),
              15);
}

TEST_F(Scripts, ScriptCallsAreNearlyAsFastAsBareLua) {
    // The function does hardly anything, so this measures the way from C++ into a script and back.
    const char* source = "return function(n) return n + 1 end";
    auto plain = bare.Take(source);
    auto measured = Take(source);
    EXPECT_LE(MeasureRatio(
                  "a script function with a number", [&] { bare.Call(plain, 5); }, [&] { measured(5); }),
              3);
    EXPECT_EQ(CountAllocations([&] { measured(5); }), 0);
}

TEST_F(Scripts, ReadingRowsIsNearlyAsFastAsBareLua) {
    std::vector<int> plain;
    std::vector<Ptr<ScriptTable>> rows;
    // Each row is a separate table made from the same text in both states: held by a registry
    // reference here, by a ScriptTable there.
    for (int i = 0; i < 100; ++i) {
        std::string row = "return {id = " + std::to_string(i) + ", val1 = 5, level = 7, name = 'row', fval = 2.5}";
        plain.push_back(bare.Take(row.c_str()));
        rows.push_back(FromValue<Ptr<ScriptTable>>(scripts.Run(row).at(0)));
    }
    int64_t total = 0;
    // 100 rows, five passes and two columns make the 1,000 reads.
    auto readPlain = [&] {
        for (int row : plain) {
            for (int i = 0; i < 5; ++i) total += bare.Column(row, "val1") + bare.Column(row, "level");
        }
    };
    auto read = [&] {
        for (const auto& row : rows) {
            for (int i = 0; i < 5; ++i) total += row->Get<int32_t>("val1") + row->Get<int32_t>("level");
        }
    };
    EXPECT_LE(MeasureRatio("1,000 columns of table rows", readPlain, read), 2);
    EXPECT_EQ(CountAllocations(read), 0);
}

}  // namespace
}  // namespace engine::bench
