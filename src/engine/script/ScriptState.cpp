#include "engine/script/ScriptState.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/script/LuaFunction.h"
#include "engine/script/Modules.h"
#include "engine/script/ScriptClasses.h"
#include "engine/script/ScriptTable.h"

namespace engine {
namespace {

constexpr std::string_view Destroyed = "object destroyed";
constexpr const char* TracebackTitle = "\nstack traceback:\n";

// An ObjectDestroyed that came out of a script: its text already names the script's file and line.
class DestroyedInScript : public ObjectDestroyed {
    using ObjectDestroyed::ObjectDestroyed;
};

// The message handler of all calls: runs where the error happened. Raises.
int AddTraceback(lua_State* lua) {
    size_t length = 0;
    const char* text = luaL_tolstring(lua, 1, &length);
    // No traceback is added where native code in between has already added one, which covers the whole stack. Nor is
    // one added to the use of a destroyed object, which callers recognise by the end of its text.
    if (!std::string_view(text, length).ends_with(Destroyed) && !std::strstr(text, TracebackTitle))
        luaL_traceback(lua, lua, text, 1);
    return 1;
}

// Logs Lua's warnings: failures of finalisers, and the scripts' own `warn`. A warning may come in several parts.
void LogWarningPart(void* pending, const char* text, int more) {
    auto& line = *static_cast<std::string*>(pending);
    try {
        line += text;
        if (more) return;
        if (!line.starts_with('@')) log::Warning("script: " + line);  // those switch warnings on and off
        line.clear();
    } catch (const std::exception&) {
        line.clear();
    }
}

// Stops the garbage collector while it exists. At its end the collector begins a whole step, even if little memory was
// used meanwhile.
class CollectorPause {
public:
    explicit CollectorPause(lua_State* lua) : lua_(lua), wasRunning_(lua_gc(lua, LUA_GCISRUNNING)) {
        lua_gc(lua, LUA_GCSTOP);
    }
    ~CollectorPause() {
        if (wasRunning_) lua_gc(lua_, LUA_GCRESTART);
    }
    CollectorPause(const CollectorPause&) = delete;

private:
    lua_State* lua_;
    bool wasRunning_;
};

int LogLine(ScriptState&, lua_State* lua) {
    size_t length = 0;
    const char* text = lua_tolstring(lua, 1, &length);
    log::Info(std::string_view(text, length));
    return 0;
}

// The scripts' `print`, which writes to the log. Raises.
int Print(lua_State* lua) {
    int count = lua_gettop(lua);
    luaL_Buffer line;
    luaL_buffinit(lua, &line);
    for (int i = 1; i <= count; ++i) {
        if (i > 1) luaL_addchar(&line, '\t');
        luaL_tolstring(lua, i, nullptr);
        luaL_addvalue(&line);
    }
    luaL_pushresult(&line);
    lua_replace(lua, 1);
    lua_settop(lua, 1);
    return ScriptState::LuaCallable<LogLine>(lua);
}

// The searcher of `require` that asks the loaders.
int LoadModule(ScriptState& state, lua_State* lua) {
    Value name = state.Read(1);
    for (size_t i = 0; i < state.loaders.size(); ++i) {
        auto loader = state.loaders[i];  // it may add loaders
        std::optional<std::string> source = loader(FromValue<std::string>(name));
        if (!source) continue;
        state.Compile(*source, "@" + name.Text());
        lua_pushvalue(lua, 1);
        return 2;
    }
    return 0;
}

// `load` for source text only: made-up byte code could do anything to the program. Raises.
int LoadText(lua_State* lua) {
    if (lua_gettop(lua) < 3) lua_settop(lua, 3);
    lua_pushstring(lua, "t");
    lua_replace(lua, 3);
    lua_pushvalue(lua, lua_upvalueindex(1));
    lua_insert(lua, 1);
    lua_call(lua, lua_gettop(lua) - 1, LUA_MULTRET);
    return lua_gettop(lua);
}

// `debug.getinfo` without the functions of the binding, which trust whoever calls them. Raises.
int GetInfo(lua_State* lua) {
    if (lua_isinteger(lua, 1)) {  // a level: this function is one more
        lua_pushinteger(lua, lua_tointeger(lua, 1) + (lua_tointeger(lua, 1) > 0));
        lua_replace(lua, 1);
    }
    lua_pushvalue(lua, lua_upvalueindex(1));
    lua_insert(lua, 1);
    lua_call(lua, lua_gettop(lua) - 1, 1);
    if (!lua_istable(lua, -1)) return 1;
    if (lua_getfield(lua, -1, "func") == LUA_TFUNCTION && lua_iscfunction(lua, -1)) {
        lua_pushnil(lua);
        lua_setfield(lua, -3, "func");
    }
    lua_pop(lua, 1);
    return 1;
}

// Refuses names of files that lie elsewhere than in the game's folders. The first `count` arguments may be such names.
template <int count>
int CheckFileNames(ScriptState& state, lua_State* lua) {
    for (int i = 1; i <= count; ++i) {
        if (lua_isstring(lua, i)) Shared<Folders>().RequirePathInGame(state.Read(i).ToText());
    }
    return 0;
}

// Calls a function of Lua on files, which is the upvalue, after a check of the file names. Raises.
template <int count>
int CallAfterNameCheck(lua_State* lua) {
    ScriptState::LuaCallable<CheckFileNames<count>>(lua);
    lua_pushvalue(lua, lua_upvalueindex(1));
    lua_insert(lua, 1);
    lua_call(lua, lua_gettop(lua) - 1, LUA_MULTRET);
    return lua_gettop(lua);
}

// Lua's own library without what could break the program's memory, run other programs or reach foreign files. Raises.
void OpenLibraries(lua_State* lua) {
    luaL_openlibs(lua);
    auto remove = [lua](const char* library, std::initializer_list<const char*> names) {
        lua_getglobal(lua, library);
        for (const char* name : names) {
            lua_pushnil(lua);
            lua_setfield(lua, -2, name);
        }
        lua_pop(lua, 1);
    };
    remove("_G", {"dofile", "loadfile"});
    remove("os", {"execute", "exit", "tmpname"});
    remove("io", {"popen", "tmpfile"});
    remove("debug", {"debug", "getlocal", "getmetatable", "getregistry", "getupvalue", "getuservalue", "setcstacklimit",
                     "setlocal", "setmetatable", "setupvalue", "setuservalue", "upvalueid", "upvaluejoin"});
    remove("package", {"loadlib", "searchpath"});
    lua_getglobal(lua, "package");
    for (const char* path : {"path", "cpath"}) {
        lua_pushliteral(lua, "");
        lua_setfield(lua, -2, path);
    }
    // Modules are built in or come from the environment's loaders, never from where the program happens to run.
    lua_getfield(lua, -1, "searchers");
    lua_pushcfunction(lua, ScriptState::LuaCallable<LoadModule>);
    lua_rawseti(lua, -2, 2);
    for (int i = 3; i <= 4; ++i) {
        lua_pushnil(lua);
        lua_rawseti(lua, -2, i);
    }
    lua_pop(lua, 2);
    auto wrap = [lua](const char* library, const char* name, lua_CFunction around) {
        lua_getglobal(lua, library);
        lua_getfield(lua, -1, name);
        lua_pushcclosure(lua, around, 1);
        lua_setfield(lua, -2, name);
        lua_pop(lua, 1);
    };
    wrap("_G", "load", LoadText);
    wrap("debug", "getinfo", GetInfo);
    for (const char* name : {"open", "lines", "input", "output"}) wrap("io", name, CallAfterNameCheck<1>);
    wrap("os", "remove", CallAfterNameCheck<1>);
    wrap("os", "rename", CallAfterNameCheck<2>);
    lua_pushcfunction(lua, Print);
    lua_setglobal(lua, "print");
}

}  // namespace

Ptr<ScriptState> ScriptState::Create() {
    Ptr<ScriptState> state(new ScriptState);
    state->mainLua_ = state->runningLua_ = luaL_newstate();
    if (!state->mainLua_) throw std::bad_alloc();
    lua_State* lua = state->mainLua_;
    *static_cast<ScriptState**>(lua_getextraspace(lua)) = state.Get();
    // The collector takes a small step for each 2 KB that is used, and does a fifth of the usual work in it: else the
    // tables of a large world would take whole frames.
    lua_gc(lua, LUA_GCINC, 0, 20, 11);
    // Called only when the system has no memory left.
    lua_atpanic(lua, [](lua_State* lua) -> int {
        log::Error(lua_type(lua, -1) == LUA_TSTRING ? lua_tostring(lua, -1) : "scripts failed outside any call");
        std::abort();
    });
    lua_setwarnf(lua, LogWarningPart, &state->warning_);
    state->RunProtected(0, 1, [](lua_State* lua) {
        OpenLibraries(lua);
        AddScriptModules(lua);
        lua_newtable(lua);
        return 1;
    });
    state->referencesByFunction_ = luaL_ref(lua, LUA_REGISTRYINDEX);
    state->classes_ = std::make_unique<ScriptClasses>(*state);
    return state->self_ = state;
}

ScriptState::ScriptState() = default;
ScriptState::~ScriptState() { End(); }

void ScriptState::End() {
    if (ended_) return;
    ended_ = true;
    if (useCount_ == 0) Close();
}

void ScriptState::Close() {
    if (!mainLua_) return;
    const Ptr<ScriptState> last = std::move(self_);
    ++useCount_;  // finalisers may still call native code, and are refused
    lua_close(std::exchange(mainLua_, nullptr));
    runningLua_ = nullptr;
}

void ScriptState::ThrowNotUsable() const {
    if (!ended_) {
        log::Error("scripts were called from another thread");
        throw std::logic_error("scripts run on the main thread only");
    }
    throw ObjectDestroyed("the scripts have ended: object destroyed");
}

void ScriptState::ReserveStack(int count) {
    if (!lua_checkstack(runningLua_, count)) throw ScriptError("stack overflow");
}

void ScriptState::PushMessageHandler() { lua_pushcfunction(runningLua_, AddTraceback); }

void ScriptState::Call(int argumentCount, int resultCount) {
    int handler = lua_gettop(runningLua_) - argumentCount;
    PushMessageHandler();
    lua_insert(runningLua_, handler);
    int status = lua_pcall(runningLua_, argumentCount, resultCount, handler);
    lua_remove(runningLua_, handler);
    if (status != LUA_OK) ThrowLuaError();
}

// The limit counts Lua's instructions and not time, since a slow machine needs longer; 100 million take about a second.
// Only loading has it: while Lua counts, it takes half as long again, and there are many later calls.
ScriptState::LoadLimit::LoadLimit(ScriptState& state) : state_(state), lua_(state.runningLua_) {
    constexpr int maxInstructions = 100'000'000;
    if (state.loadsRunning_++ > 0) return;
    lua_sethook(lua_, StopEndlessLoad, LUA_MASKCOUNT, maxInstructions);
}
ScriptState::LoadLimit::~LoadLimit() {
    if (--state_.loadsRunning_ == 0 && lua_gethook(lua_) == StopEndlessLoad) lua_sethook(lua_, nullptr, 0, 0);
}

void ScriptState::StopEndlessLoad(lua_State* lua, lua_Debug*) {
    // Coroutines keep the hook of the script that has made them.
    if (FromLua(lua).loadsRunning_ == 0) return lua_sethook(lua, nullptr, 0, 0);
    luaL_where(lua, 0);
    lua_pushliteral(lua, "this goes on without end");
    lua_concat(lua, 2);
    lua_error(lua);
}

void ScriptState::Compile(std::string_view source, const std::string& chunkName) {
    if (source.starts_with("\xEF\xBB\xBF")) source.remove_prefix(3);
    if (luaL_loadbufferx(runningLua_, source.data(), source.size(), chunkName.c_str(), "t") != LUA_OK) ThrowLuaError();
}

void ScriptState::ThrowLuaError() {
    std::string text = "unknown error";
    if (lua_type(runningLua_, -1) == LUA_TSTRING) {
        size_t length = 0;
        const char* bytes = lua_tolstring(runningLua_, -1, &length);
        text.assign(bytes, length);
    }
    lua_pop(runningLua_, 1);
    if (text.ends_with(Destroyed)) throw DestroyedInScript(text);
    throw ScriptError(text);
}

void ScriptState::StoreCurrentException() noexcept {
    failureHasPlace_ = false;
    try {
        throw;
    } catch (const ObjectDestroyed& failure) {
        failure_ = failure.what();
        if (!failure_.ends_with(Destroyed)) failure_.append(": ").append(Destroyed);
        failureHasPlace_ = dynamic_cast<const DestroyedInScript*>(&failure);
    } catch (const std::exception& failure) {
        failure_ = failure.what();
        failureHasPlace_ = dynamic_cast<const ScriptError*>(&failure);
    } catch (...) {
        failure_ = "unknown failure";
    }
}

int ScriptState::RaiseStoredException(lua_State* lua) {
    lua_settop(lua, 0);  // room for the text
    if (!failureHasPlace_) luaL_where(lua, 1);
    lua_pushlstring(lua, failure_.data(), failure_.size());
    if (!failureHasPlace_) lua_concat(lua, 2);
    return lua_error(lua);
}

void ScriptState::PushText(std::string_view text) {
    RunProtected(0, 1, [&text](lua_State* lua) {
        lua_pushlstring(lua, text.data(), text.size());
        return 1;
    });
}

template <class Visit>
void ScriptState::ForEachPair(int index, Visit&& visit) {
    index = lua_absindex(runningLua_, index);
    ReserveStack(4);
    std::optional<CollectorPause> pause;
    lua_pushnil(runningLua_);
    while (lua_next(runningLua_, index)) {
        // Reading a value of any other kind takes memory of the scripts. Without the pause, that could run a finaliser
        // which changes the table.
        for (int part : {-1, -2}) {
            int kind = lua_type(runningLua_, part);
            bool plain = kind == LUA_TSTRING || kind == LUA_TNUMBER || kind == LUA_TBOOLEAN;
            if (!plain && !pause) pause.emplace(runningLua_);
        }
        visit();
        lua_pop(runningLua_, 1);
    }
}

namespace {

bool IsKeyBefore(const Value& a, const Value& b) {
    auto rank = [](const Value& key) { return key.IsNumber() ? 0 : key.GetKind() == Value::Kind::Text ? 1 : 2; };
    if (rank(a) != rank(b)) return rank(a) < rank(b);
    if (a.GetKind() == Value::Kind::Int && b.GetKind() == Value::Kind::Int) return a.Int() < b.Int();
    if (rank(a) == 0) return a.ToNumber() < b.ToNumber();
    return rank(a) == 1 && a.Text() < b.Text();
}

}  // namespace

std::vector<Value> ScriptState::Keys(int index) {
    std::vector<Value> keys;
    ForEachPair(index, [&] { keys.push_back(Read(-2)); });
    if (!std::ranges::is_sorted(keys, IsKeyBefore)) std::ranges::stable_sort(keys, IsKeyBefore);
    return keys;
}

std::vector<std::pair<Value, Value>> ScriptState::Pairs(int index) {
    std::vector<std::pair<Value, Value>> pairs;
    ForEachPair(index, [&] { pairs.emplace_back(Read(-2), Read(-1)); });
    auto before = [](const auto& a, const auto& b) { return IsKeyBefore(a.first, b.first); };
    if (!std::ranges::is_sorted(pairs, before)) std::ranges::stable_sort(pairs, before);
    return pairs;
}

// --- References

int ScriptState::AddReference(int index) {
    lua_pushvalue(runningLua_, index);
    int reference = 0;
    RunProtected(1, 0, [&reference](lua_State* lua) {
        reference = luaL_ref(lua, LUA_REGISTRYINDEX);
        return 0;
    });
    return reference;
}

Ptr<Record> ScriptState::FindOrCreateFunction(int index) {
    index = lua_absindex(runningLua_, index);
    ReserveStack(3);
    PushReferenced(referencesByFunction_);
    lua_pushvalue(runningLua_, index);
    lua_rawget(runningLua_, -2);
    int reference = static_cast<int>(lua_tointeger(runningLua_, -1));
    lua_pop(runningLua_, 1);
    if (reference == 0) {
        lua_pushvalue(runningLua_, index);
        RunProtected(2, 0, [&reference](lua_State* lua) {
            lua_pushvalue(lua, 2);
            int newReference = luaL_ref(lua, LUA_REGISTRYINDEX);
            lua_pushinteger(lua, newReference);
            lua_rawset(lua, 1);
            reference = newReference;
            return 0;
        });
    } else {
        lua_pop(runningLua_, 1);
    }
    std::lock_guard lock(lock_);
    HeldFunction& function = heldFunctions_[reference];
    if (auto record = Ptr<LuaFunction>::ShareIfOwned(function.record); record.Stored()) return record;
    Ptr<LuaFunction> newFunction(new LuaFunction(Ptr<ScriptState>(this), reference));
    function.record = newFunction.Get();
    ++function.userCount;
    return newFunction;
}

void ScriptState::ReleaseReference(int reference) {
    std::lock_guard lock(lock_);
    droppedTables_.push_back(reference);
}

void ScriptState::ReleaseReference(int reference, const LuaFunction* function) {
    std::lock_guard lock(lock_);
    HeldFunction& heldFunction = heldFunctions_[reference];
    if (heldFunction.record == function) heldFunction.record = nullptr;
    if (--heldFunction.userCount > 0 || heldFunction.dropped) return;
    heldFunction.dropped = true;
    droppedFunctions_.push_back(reference);
}

void ScriptState::FreeReleasedReferences() {
    std::vector<int> tables, functions;
    {
        std::lock_guard lock(lock_);
        tables.swap(droppedTables_);
        for (int reference : droppedFunctions_) {
            HeldFunction& function = heldFunctions_[reference];
            function.dropped = false;
            if (function.userCount > 0) continue;  // native code holds it again
            heldFunctions_.erase(reference);
            functions.push_back(reference);
        }
        droppedFunctions_.clear();
    }
    // None of this takes memory, so none of it can fail.
    for (int reference : tables) luaL_unref(runningLua_, LUA_REGISTRYINDEX, reference);
    for (int reference : functions) {
        PushReferenced(referencesByFunction_);
        PushReferenced(reference);
        lua_pushnil(runningLua_);
        lua_rawset(runningLua_, -3);
        lua_pop(runningLua_, 1);
        luaL_unref(runningLua_, LUA_REGISTRYINDEX, reference);
    }
}

}  // namespace engine
