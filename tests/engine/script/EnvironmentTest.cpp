// The environment itself: tables and functions in native code, failures both ways, modules, and its end.
#include <thread>

#include "ScriptFixture.h"

namespace shop {
namespace {

using Row = Ptr<ScriptTable>;

// Numbers convert between each other, with fractions cut and large values clamped, but no other
// kinds are mixed. An absent key is not an error, whereas a value of the wrong kind is.
TEST_F(Scripts, TableValuesConvertToRequestedType) {
    // The field big is 2^60 + 1, which a double cannot hold, so it shows whether whole numbers
    // keep their 64 bits.
    auto row = Run<Row>(
        "return {id = 7, part = 2.9, big = (1 << 60) + 1, on = true, name = 'x', list = {3, 2.5}, "
        "sub = {1}, text = '5', vast = 3e10, [4] = 'four'}");
    EXPECT_EQ(row->Get<int32_t>("id"), 7);
    EXPECT_EQ(row->Get<int32_t>("part"), 2);
    EXPECT_EQ(row->Get<double>("part"), 2.9);
    EXPECT_EQ(row->Get<float>("id"), 7.0f);
    EXPECT_EQ(row->Get<int64_t>("big"), (int64_t{1} << 60) + 1);
    EXPECT_TRUE(row->Get<bool>("on"));
    EXPECT_EQ(row->Get<std::string>("name"), "x");
    EXPECT_EQ(row->Get<std::vector<int32_t>>("list"), (std::vector<int32_t>{3, 2}));
    EXPECT_EQ(row->Get<Row>("sub")->Length(), 1);
    EXPECT_EQ(row->Get<std::string>(4), "four");

    // An absent key gives the empty value of the requested type: 0, false, an empty text or list,
    // or a null pointer or callback.
    EXPECT_EQ(row->Get<int32_t>("none"), 0);
    EXPECT_EQ(row->Get<int32_t>("vast"), std::numeric_limits<int32_t>::max());
    EXPECT_FALSE(row->Get<bool>("none"));
    EXPECT_EQ(row->Get<std::string>("none"), "");
    EXPECT_TRUE(row->Get<std::vector<int32_t>>("none").empty());
    EXPECT_FALSE(row->Get<Row>("none"));
    EXPECT_FALSE(row->Get<Callback<void()>>("none"));

    // Lua itself would turn the text '5' into a number in arithmetic, but Get does not. Nor does
    // it turn a number into a text, a bool or a list of one item.
    EXPECT_THROW(row->Get<int32_t>("text"), TypeMismatch);
    EXPECT_THROW(row->Get<std::string>("id"), TypeMismatch);
    EXPECT_THROW(row->Get<bool>("id"), TypeMismatch);
    EXPECT_THROW(row->Get<std::vector<int32_t>>("id"), TypeMismatch);
    EXPECT_THROW(row->Get<Row>("id"), TypeMismatch);
}

TEST_F(Scripts, TablesAreReadByPathAndMetatable) {
    Run("ConfigData = {Consts = {NameToValue = {a = 1}}}");
    auto globals = scripts.Globals();
    EXPECT_EQ(globals->GetPath<Row>("ConfigData.Consts.NameToValue")->Get<int>("a"), 1);
    EXPECT_EQ(globals->GetPath<int>("ConfigData.Consts.NameToValue.a"), 1);
    // A missing step ends the path quietly with the empty value. So does a step through something
    // that is not a table: a is the number 1, so a.b gives 0.
    EXPECT_FALSE(globals->GetPath<Row>("ConfigData.Missing.NameToValue"));
    EXPECT_EQ(globals->GetPath<int>("ConfigData.Consts.NameToValue.a.b"), 0);
    globals->SetPath("ConfigData.Consts.Limit", 5);
    EXPECT_EQ(Run<int>("return ConfigData.Consts.Limit"), 5);
    // SetPath writes only the last name and does not create the tables before it, so a missing one
    // is an error here, unlike in GetPath.
    EXPECT_THROW(globals->SetPath("ConfigData.Missing.Limit", 5), TypeMismatch);

    // The script of a component gets its own environment in this way.
    auto own = scripts.NewTable(), meta = scripts.NewTable();
    // Names that own lacks are looked up in the globals through __index, while assignments stay in
    // own. That is how a script can call print and still keep its variables to itself.
    meta->Set("__index", globals);
    own->SetMetatable(meta);
    own->Set("self", keeper);
    // The last argument is the environment of the chunk, so mine and Update land in own and not in
    // the globals. The variable self is found there too, and big is still 0, which Update returns
    // later.
    scripts.Run("mine = self.big; function Update() return mine end", "@Lua.UI.Bag", own);
    EXPECT_TRUE(Run<bool>("return mine == nil and Update == nil"));
    EXPECT_EQ(own->Get<Callback<int()>>("Update")(), 0);
    EXPECT_TRUE(own->Get<Callback<void(std::string)>>("print")) << "globals are found too";
    // Get follows the metatable as well: own has no ConfigData, so this is the global one with its
    // single key, Consts.
    EXPECT_EQ(own->Get<Row>("ConfigData")->Keys().size(), 1u);
    Run("ConfigData = setmetatable({}, {__index = function(_, key) error('no ' .. key) end})");
    // An error raised by a metamethod must come out of GetPath and not be taken for a missing
    // value.
    EXPECT_THROW(globals->GetPath<int>("ConfigData.Consts"), ScriptError);
}

TEST_F(Scripts, EqualTablesListKeysInSameOrder) {
    // The two scripts build equal tables in opposite order. The order in which Lua walks a table
    // can depend on how it was filled, so Keys has to sort.
    const char* forward = "local t = {} for i = 1, 50 do t[i * 7] = i t['k' .. i] = i end t[2.5] = 0 return t";
    const char* backward = "local t = {} t[2.5] = 0 for i = 50, 1, -1 do t['k' .. i] = i t[i * 7] = i end return t";
    auto keys = Run<Row>(forward)->Keys();
    EXPECT_EQ(keys, Run<Row>(backward)->Keys());
    // There are 50 multiples of 7, 50 texts and the key 2.5. Numbers come first by value, so 2.5
    // is at 0, 7 at 1 and 350 at 50, and the texts start at 51.
    ASSERT_EQ(keys.size(), 101u);
    EXPECT_EQ(keys[0], Value(2.5));
    EXPECT_EQ(keys[1], Value(7));
    EXPECT_EQ(keys[51], Value("k1"));
    auto rows = scripts.Run("return {[9] = {name = 'a'}, [4] = {name = 'b'}}")[0];
    auto map = FromValue<std::map<int32_t, Row>>(rows);
    // The std::map sorts its keys, so its first row is the one under 4, although 9 was written
    // first.
    EXPECT_EQ(map.begin()->second->Get<std::string>("name"), "b");
    map.begin()->second->Set("name", "c");
    EXPECT_EQ(FromValue<Row>(rows)->Get<Row>(4)->Get<std::string>("name"), "c") << "live rows";
}

TEST_F(Scripts, SameFunctionGivesEqualCallback) {
    Run(R"(
        function double(n) return n * 2 end
        keeper:Listen(double) keeper:Listen(double)
        keeper:Listen(function(n) return n + 1 end))");
    ASSERT_EQ(keeper->listeners.size(), 2u) << "the same function is one listener";
    // The listeners form a chain: 5 is doubled to 10, and the second one adds 1 to that. The other
    // order would give 12.
    EXPECT_EQ(keeper->Tell(5), 11);
    auto function = scripts.Globals()->Get<Callback<int32_t(int32_t)>>("double");
    // Both callbacks stand for one Lua function and compare equal although they were obtained
    // separately. This must still hold after released references are freed and the collector has
    // run, as the check below shows.
    EXPECT_EQ(function, keeper->listeners[0]);
    scripts.FreeReleasedReferences();
    Run("collectgarbage()");
    EXPECT_EQ(function, scripts.Globals()->Get<Callback<int32_t(int32_t)>>("double"));
    // Forget has to recognise the function by this equality, since the script passes it anew.
    Run("keeper:Forget(double)");
    EXPECT_EQ(keeper->listeners.size(), 1u);

    // A native function in scripts, called there and given back.
    keeper->whenSold = Callback<void(Ptr<Item>)>([this](Ptr<Item> item) { keeper->big = item->id; });
    // The call uses a dot, so the item is the only argument. Reading the field and storing it in
    // sold must give the original callback back, not a wrapper around a wrapper.
    Run("keeper.whenSold(Native.shop.Item(6)) sold = keeper.whenSold");
    EXPECT_EQ(keeper->big, 6);
    EXPECT_EQ(scripts.Globals()->Get<Callback<void(Ptr<Item>)>>("sold"), keeper->whenSold);
}

TEST_F(Scripts, BooleanResultsFollowLuaTruthiness) {
    // In Lua only nil and false count as false, so 0, '' and {} are true. The last, empty answer
    // makes a function that returns nothing, which counts as nil. Lua's own verdict in isYes is
    // the reference for each case.
    for (const char* answer : {"true", "1", "0", "''", "{}", "nil", "false", ""}) {
        Run(std::string("function ask() return ") + answer + " end isYes = ask() and true or false");
        EXPECT_EQ(scripts.Globals()->Get<Callback<bool()>>("ask")(), Run<bool>("return isYes")) << answer;
    }
}

TEST_F(Scripts, ReleasedTablesAndFunctionsAreCollected) {
    // The table holds its values weakly, so an entry disappears once nothing else refers to it.
    // Counting the entries shows what native code still keeps alive.
    Run("held = setmetatable({}, {__mode = 'v'}) held[1] = {} held[2] = function() return held end");
    // The order matters: references released by native code are freed first, because the collector
    // would otherwise still find their values in use.
    auto collect = [&] {
        scripts.FreeReleasedReferences();
        Run("collectgarbage()");
        return Run<int>("local n = 0 for _ in pairs(held) do n = n + 1 end return n");
    };
    auto table = scripts.Globals()->Get<Row>("held")->Get<Row>(1);
    auto function = scripts.Globals()->Get<Row>("held")->Get<Ptr<ScriptFunction>>(2);
    EXPECT_EQ(collect(), 2);
    // Release gives the table up while the pointer variable still exists. The pointer then tests
    // as empty and its use throws, and the next collection removes the entry.
    table->Release();
    EXPECT_FALSE(table);
    EXPECT_THROW(table->Get<int>("a"), ObjectDestroyed);
    EXPECT_EQ(collect(), 1);
    // The last owner may leave on another thread, and the function may be passed again before the next tick.
    std::thread([&] { function = nullptr; }).join();
    function = scripts.Globals()->Get<Row>("held")->Get<Ptr<ScriptFunction>>(2);
    // The release from the other thread may still be waiting when the function is fetched again.
    // Freeing it must not take away the new hold, so the function stays.
    EXPECT_EQ(collect(), 1);
    function = nullptr;
    EXPECT_EQ(collect(), 0);
}

TEST_F(Scripts, ErrorsPassBetweenScriptsAndNativeCode) {
    std::string failure = FailureOf("local function inner() error('broken') end\ninner()");
    EXPECT_TRUE(failure.starts_with("test:1: broken\nstack traceback:\n")) << failure;
    EXPECT_NE(failure.find("test:2: in main chunk"), std::string::npos);
    EXPECT_NE(FailureOf("this is no script").find("test:1: syntax error"), std::string::npos);
    EXPECT_NE(FailureOf("error({})").find("table"), std::string::npos);
    EXPECT_EQ(Run<std::string>("return select(2, pcall(keeper.Fail, keeper))"), "no change left");
    EXPECT_TRUE(FailureOf("\nkeeper:Fail()").starts_with("test:2: no change left\n"));

    // An error that has crossed several layers has only one traceback.
    Run("keeper:Listen(function() error('deep') end)");
    // The error goes from the listener through the native Tell and back into the calling script.
    // The first and last find of the heading agree only if it was not added again on the way.
    failure = FailureOf("keeper:Tell(1)");
    EXPECT_TRUE(failure.starts_with("test:1: deep\n")) << failure;
    EXPECT_EQ(failure.find("stack traceback"), failure.rfind("stack traceback"));
}

TEST_F(Scripts, DestroyedObjectsBecomeNilOrFail) {
    Run("guest = keeper.gameObject; keeper.guests[1] = guest; item = Native.shop.Item()");
    EXPECT_TRUE(Run<bool>("return IsAlive(guest) and IsAlive(item) and not IsAlive(nil)"));
    // This second Keeper belongs to another object, so it outlives the destruction below and can
    // show what a list does with a destroyed item.
    auto* list = runtime.Create("other")->AddComponent<Keeper>();
    scripts.Globals()->Set("other", list);
    list->guests = {object};
    Run("keeper:Listen(function() return guest.name end)");
    // The callback is copied out now because keeper is destroyed together with its object.
    auto listener = keeper->listeners[0];
    runtime.DestroyNow(object);
    EXPECT_TRUE(Run<bool>("return not IsAlive(guest) and other.guests[1] == nil and other:Echo(guest) == nil"));
    // Reading, writing and calling all fail on a destroyed object. The last case uses keeper,
    // which went with its object, and reports the destruction.
    for (const char* use : {"return guest.name", "guest.name = 'x'", "guest:SetActive(true)", "keeper.SetX = 1"})
        EXPECT_THROW(scripts.Run(use), ObjectDestroyed) << use;
    // The error starts in a script and passes through a callback, yet native code still catches it
    // by its own type. A script that uses pcall gets it as text instead.
    EXPECT_THROW(listener(1), ObjectDestroyed);
    EXPECT_NE(Run<std::string>("return select(2, pcall(function() return guest.name end))").find("object destroyed"),
              std::string::npos);
    EXPECT_EQ(Run<std::string>("return tostring(guest)"), "destroyed object");
    scripts.Globals()->Set("copy", Callback<void()>([this] { runtime.Copy(nullptr); }));
    EXPECT_EQ(Run<std::string>("return select(2, pcall(function() copy() end))"),
              "test:1: nothing to copy: object destroyed");
}

TEST_F(Scripts, RequireAsksLoadersInOrder) {
    // Loaders are asked in the order they were added, and nullopt passes the question on to the
    // next.
    scripts.AddLoader([](const std::string& name) -> std::optional<std::string> {
        // The three bytes at the start are the UTF-8 byte order mark, which must be skipped
        // because it is not valid Lua. The chunk receives the module's name through the three
        // dots.
        if (name == "Lua/main") return "\xEF\xBB\xBFlocal name = ... return {name = name, part = require 'part'}";
        if (name == "broken") return "return +";
        return std::nullopt;
    });
    scripts.AddLoader([](const std::string& name) -> std::optional<std::string> {
        return name == "part" ? std::optional("error 'never'") : std::nullopt;
    });
    // The first loader supplies main, which requires part from the second. That one raises an
    // error when run, and the message names part and its line, not main.
    EXPECT_NE(FailureOf("require 'Lua/main'").find("part:1: never"), std::string::npos);
    EXPECT_NE(FailureOf("require 'broken'").find("broken:1: unexpected symbol"), std::string::npos);
    EXPECT_NE(FailureOf("require 'nothing'").find("module 'nothing' not found"), std::string::npos);
    // This loader answers every name, so it has to come last. Added earlier, it would have hidden
    // the failure for 'nothing'.
    scripts.AddLoader([](const std::string& name) { return "return '" + name + "'"; });
    EXPECT_EQ(Run<std::string>("return require 'a' .. require 'b'"), "ab");
}

TEST_F(Scripts, DisposeInvalidatesCallbacks) {
    // The global closed keeps its table reachable, so its finaliser runs only when the environment
    // ends. It writes to keeper, so native objects must still be reachable from scripts at that
    // point.
    Run("function greet() end; closed = setmetatable({}, {__gc = function() keeper.big = 3 end})");
    auto greet = scripts.Globals()->Get<Callback<void()>>("greet");
    auto table = scripts.Globals();
    greet();
    scripts.Dispose();
    EXPECT_EQ(keeper->big, 3) << "finalisers ran";
    // A callback still tests as set after the end, so that test does not tell whether it can be
    // called; the call itself throws.
    EXPECT_TRUE(greet) << "still stored";
    EXPECT_THROW(greet(), ObjectDestroyed);
    EXPECT_THROW(table->Get<int>("a"), ObjectDestroyed);
    EXPECT_THROW(scripts.Run("return 1"), ObjectDestroyed);
    // A second Dispose must do nothing.
    scripts.Dispose();
}

TEST_F(Scripts, DisposeWithinScriptWaitsForItsReturn) {
    scripts.Globals()->Set("finish", Callback<void()>([this] { scripts.Dispose(); }));
    auto run = scripts.Globals()->Get<Ptr<ScriptFunction>>("load");
    // After finish the script goes on to build a text of 1000 characters and to read keeper.big,
    // which is 0. Both need a living environment, so the end has to wait until the outermost call
    // returns.
    Value source = "finish() local text = ('x'):rep(1000) return #text + keeper.big";
    // This calls Lua's load with one argument, the source text, and gets the compiled chunk back
    // as a function.
    auto chunk = FromValue<Ptr<ScriptFunction>>(run->Call(&source, 1));
    EXPECT_EQ(chunk->Call(nullptr, 0), Value(1000));
    EXPECT_THROW(chunk->Call(nullptr, 0), ObjectDestroyed);
}

TEST_F(Scripts, FunctionSurvivesReleaseDuringItsCall) {
    Ptr<ScriptFunction> only;
    scripts.Globals()->Set("finish", Callback<void()>([&] {
                               scripts.Dispose();
                               only = nullptr;
                           }));
    // No other native pointer holds this function, so clearing only inside finish drops its last
    // owner while it is still running.
    only = FromValue<Ptr<ScriptFunction>>(scripts.Run("return function() finish() return keeper.big end").at(0));
    // The call goes through a reference because only is null by the time it returns. The reference
    // must not be used after that.
    ScriptFunction& called = *only;
    EXPECT_EQ(called.Call(nullptr, 0), Value(0));
    EXPECT_EQ(only, nullptr);
}

TEST_F(Scripts, OnlyTheMainThreadMayCall) {
    // This sink discards messages while the forbidden call is made. The empty one set at the end
    // removes it, so later tests are not silenced.
    log::SetSink([](Severity, std::string_view) {});
    // The check stands inside the thread because an exception that leaves a thread's function ends
    // the whole program.
    std::thread([&] { EXPECT_THROW(scripts.Run("return 1"), std::logic_error); }).join();
    log::SetSink({});
}

}  // namespace
}  // namespace shop
