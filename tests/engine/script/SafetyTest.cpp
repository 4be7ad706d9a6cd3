// Broken and hostile scripts: each ends with an error, and the game goes on.
#include "ScriptFixture.h"
#include "engine/audio/AudioSource.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"

namespace shop {
namespace {

// Each case runs as its own chunk in the same environment, and the error has to contain the given
// part. A call with a dot passes its first argument as the object, so keeper.Sum(1, 2) fails on
// the object before the numbers are looked at. For precompiled code load returns nil, which is why
// that message speaks of calling nil.
TEST_F(Scripts, WrongUseRaisesClearError) {
    Run("item = Native.shop.Item()");
    const std::pair<const char*, const char*> cases[] = {
        {"keeper.Sum(1, 2)", "shop.Keeper.Sum: expected an object of the game, got number"},
        {"keeper.Sum(item, 1, 2)", "shop.Keeper.Sum: expected shop.Keeper, got shop.Item"},
        {"keeper.Sum(io.stdout, 1, 2)", "got userdata"},
        {"keeper.Sum(require('lpeg').P('x'), 1, 2)", "got userdata"},
        {"keeper.Sum()", "got no value"},
        {"keeper:Sum(1)", "Sum takes 2 arguments, got 1"},
        {"keeper:Sum(1, {})", "expected number, got table"},
        {"keeper:Sum(1, io.stdout)", "a userdata cannot leave the scripts"},
        {"keeper:Echo(coroutine.create(print))", "a thread cannot leave the scripts"},
        {"keeper:Which(true)", "no form of Which takes (bool)"},
        {"keeper.items[1] = keeper", "expected shop.Item, got shop.Keeper"},
        {"keeper.gameObject = nil", "cannot be written"},
        {"keeper:Take(nil, keeper.gameObject)", "test:1: shop.Keeper.Take: expected shop.Item, got none"},
        {"keeper:Take(item, nil)", "test:1: shop.Keeper.Take: expected engine.SceneObject, got none"},
        {"keeper:Praise(nil)", "test:1: shop.Keeper.Praise: used a record that is not there"},
        {"keeper.mood = 3", "test:1: shop.Keeper.mood: shop.Mood has no 3"},
        {"keeper.found = nil; keeper.till = nil", "test:1: shop.Keeper.till: this can't be nil"},
        {"Native.shop.Keeper()", "scripts cannot make a shop.Keeper"},
        {"Native.shop.Item(1, 2)", "no form of new takes (number, number)"},
        {"keeper.gameObject:GetComponent(nil)", "expected class, got none"},
        {"keeper.gameObject:AddComponent(Native.shop.Item)", "is no component"},
        {"keeper:nothing()", "attempt to call a nil value (method 'nothing')"},
        {"setmetatable(keeper, {})", "table expected"},
        {"load(string.dump(function() end))()", "attempt to call a nil value"},
        {"keeper:Echo(('x'):rep(1 << 50))", "resulting string too large"},
        {"return table.unpack({}, 1, 1e7)", "too many results to unpack"},
        {"keeper:Sum(table.unpack({}, 1, 1e5))", "expected number, got none"},
        {"keeper:Which(table.unpack({}, 1, 1e5))", "too many arguments"},
        {"error(setmetatable({}, {__tostring = function() error('again') end}))", "again"},
        {"error()", "nil"},
    };
    // A source that raises no error yields an empty text, in which the expected part is not found,
    // so it fails here as well.
    for (auto [source, expected] : cases) {
        std::string failure = FailureOf(source);
        EXPECT_NE(failure.find(expected), std::string::npos) << source << ": " << failure;
    }
    // After all these failures the same environment and the same keeper still answer.
    EXPECT_EQ(Run<int>("return keeper:Sum(1, 2)"), 3);
}

TEST_F(Scripts, CannotEscapeTheSandbox) {
    // Metatables of game objects are hidden, so a script cannot get at them and change them.
    // getinfo gives no function value for the native print, but still does for the running chunk.
    // PATH has to be set where the tests run, or the getenv check fails.
    EXPECT_TRUE(Run<bool>(R"(
        assert(not getmetatable(keeper) and not getmetatable(keeper.items) and not getmetatable(Native))
        for _, name in ipairs{'getmetatable', 'setmetatable', 'getregistry', 'setupvalue', 'setlocal'} do
            assert(debug[name] == nil)
        end
        assert(debug.getinfo(print).func == nil and debug.getinfo(1, 'f').func)
        assert(not os.execute and not io.popen and not os.tmpname and os.getenv('PATH'))
        return os.exit == nil and package.loadlib == nil and #package.searchers == 2)"));
}

TEST_F(Scripts, OpenOnlyFilesInGameFolders) {
    TempFolder folder;
    auto& folders = runtime.Shared<Folders>();
    folders.persistent = folder / "data";
    files::CreateFolder(folders.persistent);
    // The file lies one level above the permitted folder and does exist, so a use of
    // data/../secret has to fail because of the folder and not because nothing is there.
    files::Write(folder / "secret", "x");
    files::Write(folders.persistent + "/mine", "one\ntwo");
    scripts.Globals()->Set("data", folders.persistent);
    // The lines are joined without their line break, hence "onetwo". The file is closed before it
    // is renamed, so that its text is written out before the last line reads it.
    EXPECT_EQ(Run<std::string>(R"(
        local text = ''
        for line in io.lines(data .. '/mine') do text = text .. line end
        local out = assert(io.open(data .. '/new', 'w'))
        out:write(text)
        out:close()
        os.rename(data .. '/new', data .. '/newer')
        return io.open(data .. '/newer'):read('a'))"),
              "onetwo");
    // Looking for "folder" tells these refusals from ordinary file errors. The rename starts from
    // a permitted file, so it shows that the target is checked as well. The bundle functions of
    // the engine follow the same rule as io and os.
    for (const char* use :
         {"io.open('/etc/passwd')", "io.open(data .. '/../secret')", "io.lines('secret')", "io.input(7)",
          "io.output(data .. '/../new')", "os.remove(data .. '/../secret')", "os.rename(data .. '/mine', '/tmp/mine')",
          "Native.engine.Bundle.Open('/etc/passwd')", "Native.engine.Bundle.OpenInBackground('file:///etc/passwd')"})
        EXPECT_NE(FailureOf(use).find("folder"), std::string::npos) << use << FailureOf(use);
    // The refused os.remove must not have deleted the file before raising its error.
    EXPECT_TRUE(files::Exists(folder / "secret"));
}

TEST_F(Scripts, DestroyedObjectsRaiseErrorsExceptSounds) {
    // The sound sits on the same object as the keeper, so both are destroyed together below.
    scripts.Globals()->Set("source", object->AddComponent<AudioSource>());
    Run("kept = keeper");
    runtime.DestroyNow(object);
    // Reading, writing, calling and asking for an unknown member give the same error: a destroyed
    // object is noticed before the member is looked up.
    for (const char* use : {"return kept.big", "kept.big = 1", "kept:Fail()", "return kept.nothing"}) {
        std::string failure = FailureOf(use);
        EXPECT_TRUE(failure.starts_with("test:1: shop.Keeper.") && failure.ends_with("object destroyed")) << failure;
    }
    // On a destroyed sound, calls and writes do nothing and isPlaying reads false, so a script
    // need not check for it first.
    EXPECT_EQ(Run<bool>("source:Play(); source.volume = 0.5; return source.isPlaying"), false);
}

TEST_F(Scripts, EndlessNativeRecursionRaisesError) {
    // Tell calls the listener and the listener calls Tell, so native and script frames alternate
    // until the stack limit ends it.
    Run("depth = 0; keeper:Listen(function(n) depth = depth + 1 return keeper:Tell(n) end)");
    std::string failure = FailureOf("keeper:Tell(1)");
    EXPECT_NE(failure.find("stack overflow"), std::string::npos) << failure;
    // The count shows that a fair number of nested calls is still allowed before the error comes.
    EXPECT_GT(Run<int>("return depth"), 10);
    EXPECT_EQ(Run<int>("return keeper:Sum(1, 2)"), 3);
}

TEST_F(Scripts, CoroutinesCanCallNativeCode) {
    // Tell has returned before its result is yielded, so no native call is suspended: the listener
    // adds one and the three steps give 2, 3 and 4. A fourth step leaves the loop and fails in
    // SetActive.
    Run(R"(
        keeper:Listen(function(n) return n + 1 end)
        steps = coroutine.wrap(function()
            for i = 1, 3 do coroutine.yield(keeper:Tell(i)) end
            keeper.gameObject:SetActive(nil)
        end))");
    // scripts.Run is used directly because the fixture's Run keeps just the first result.
    EXPECT_EQ(scripts.Run("return steps(), steps(), steps()"), (std::vector<Value>{2, 3, 4}));
    EXPECT_NE(FailureOf("steps()").find("expected bool, got none"), std::string::npos);
    // This listener joins the earlier one. It yields while Tell is still running in C++, and a
    // coroutine cannot be suspended across that call.
    Run("keeper:Listen(function(n) coroutine.yield(n) end)");
    EXPECT_NE(FailureOf("coroutine.wrap(function() keeper:Tell(1) end)()").find("attempt to yield"), std::string::npos);
}

TEST_F(Scripts, FinalisersMayFailAndUseTheGame) {
    std::vector<std::string> lines;
    log::SetSink([&](Severity, std::string_view line) { lines.emplace_back(line); });
    Run(R"(
        setmetatable({}, {__gc = function() error('too late') end})
        setmetatable({}, {__gc = function() keeper.big = keeper:Sum(3, 4); keeper:Fail() end})
        print('one', 2, nil))");
    // Errors in finalisers go to the log and not to the caller, so this Run does not throw.
    Run("collectgarbage()");
    // The sink refers to the local lines, so it has to be taken out before the test returns.
    log::SetSink({});
    EXPECT_EQ(keeper->big, 7);
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(lines[0], "one\t2\tnil");
    // The two messages are joined because their order does not matter here.
    EXPECT_NE((lines[1] + lines[2]).find("test:2: too late"), std::string::npos);
    EXPECT_NE((lines[1] + lines[2]).find("test:3: no change left"), std::string::npos);
}

TEST_F(Scripts, ObjectCanBeDestroyedDuringItsCall) {
    scripts.Globals()->Set("destroy", Callback<void(SceneObject*)>([this](SceneObject* o) { runtime.DestroyNow(o); }));
    // Tell goes through a copy of the listeners and touches no member after the call, so it can
    // still return 5 when its keeper is destroyed halfway.
    Run("keeper:Listen(function(n) destroy(keeper.gameObject) collectgarbage() return n end)");
    EXPECT_EQ(Run<int>("return keeper:Tell(5)"), 5);
    EXPECT_FALSE(Run<bool>("return IsAlive(keeper)"));
    runtime.Step(0.1);
    EXPECT_THROW(scripts.Run("return keeper.big"), ObjectDestroyed);
}

TEST_F(Scripts, RepeatedCallsDoNotLeakMemory) {
    auto round = [&] {
        // Forget gets another function than Listen did, so it removes nothing and what Listen
        // stored stays until the clear below.
        Run(R"(
            for i = 1, 1000 do
                local item = Native.shop.Item(i)
                keeper.items[1] = item
                keeper:Listen(function() end)
                keeper:Forget(function() end)
                keeper.place = keeper.place + Native.engine.Vec3(1, 0, 0)
                pcall(keeper.Sum, keeper, {})
            end)");
        // The order matters: C++ lets go of the functions first, then the environment drops its
        // references to them, and after that the collector can free them.
        keeper->listeners.clear();
        scripts.FreeReleasedReferences();
        Run("collectgarbage() collectgarbage()");  // objects with a finaliser go in the second round
        return scripts.MemoryKilobytes();
    };
    // The first round fills caches and buffers, the second gives the base value. Six more rounds
    // follow, 6000 passes in all, so even a leak of one byte per pass would exceed the tolerance
    // of one kilobyte.
    round();
    double before = round();
    for (int i = 0; i < 5; ++i) round();
    EXPECT_NEAR(round(), before, 1);
}

}  // namespace
}  // namespace shop
