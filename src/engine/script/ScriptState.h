// The Lua state of one script environment, shared by it and by the records that refer to its tables and functions.
// Inside this folder only; everybody else uses ScriptEnvironment, ScriptTable and Callback.
//
// Lua reports its errors by longjmp, which skips destructors, and knows nothing of exceptions. So the two never meet.
// Native code calls only those Lua functions that cannot fail, and runs the others inside RunProtected or Call, whose
// failures come back as exceptions. C++ functions that Lua calls are wrapped in LuaCallable<...>, which turns an
// exception into a Lua error after the last destructor ran.
// Functions marked "raises" may leave by longjmp: they own nothing.
#pragma once

#include <lua.hpp>

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Record.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/type/Value.h"

namespace engine {

class LuaFunction;
class ScriptClasses;

class ScriptState : public Record {
public:
    static Ptr<ScriptState> Create();
    ~ScriptState() override;

    // Has to exist while native code uses the state. Throws when the scripts have ended, or on another thread than
    // theirs. The state is closed only when no `UseScope` is left, and lives until then, even if all others have
    // released it.
    class UseScope {
    public:
        explicit UseScope(ScriptState& state) : state_(state) {
            if (state.ended_ || state.thread_ != ThisThread()) [[unlikely]]
                state.ThrowNotUsable();
            ++state.useCount_;
        }
        ~UseScope() {
            if (--state_.useCount_ == 0 && state_.ended_) state_.Close();
        }
        UseScope(const UseScope&) = delete;

    private:
        ScriptState& state_;
    };

    // Restores the height of the Lua stack at the end of its scope.
    class StackRestorer {
    public:
        explicit StackRestorer(lua_State* lua) : lua_(lua), top_(lua_gettop(lua)) {}
        ~StackRestorer() { lua_settop(lua_, top_); }
        StackRestorer(const StackRestorer&) = delete;

    private:
        lua_State* lua_;
        int top_;
    };

    static ScriptState& FromLua(lua_State* lua) { return **static_cast<ScriptState**>(lua_getextraspace(lua)); }
    // The running coroutine.
    lua_State* Lua() const { return runningLua_; }
    void End();
    bool Ended() const { return ended_; }

    // Calls the function below its arguments on the stack. A failure is thrown as ScriptError with its traceback, or as
    // ObjectDestroyed when its text ends in "object destroyed".
    void Call(int argumentCount, int resultCount);
    // Do what `Call` does, in two steps: PushMessageHandler pushes the message handler, then the function and its
    // arguments have to follow above it. The handler is still on the stack after the call.
    void PushMessageHandler();
    void CallWithHandler(int handlerIndex, int argumentCount, int resultCount) {
        if (lua_pcall(runningLua_, argumentCount, resultCount, handlerIndex) != LUA_OK) ThrowLuaError();
    }
    // Exists while a script is being loaded, and ends it with an error after 100 million instructions: it must be in an
    // endless loop.
    class LoadLimit {
    public:
        explicit LoadLimit(ScriptState& state);
        ~LoadLimit();
        LoadLimit(const LoadLimit&) = delete;

    private:
        ScriptState& state_;
        lua_State* lua_;
    };
    // Compiles source text and pushes the resulting function. Throws ScriptError when the text has a mistake.
    void Compile(std::string_view source, const std::string& chunkName);
    // Calls `work` with the topmost values as its only stack; the values that it leaves on top are the results. `work`
    // may raise, so it must not own anything; its errors are thrown as exceptions.
    template <class F>
    void RunProtected(int argumentCount, int resultCount, const F& work) {
        static_assert(std::is_trivially_destructible_v<F>);
        lua_State* lua = runningLua_;
        ReserveStack(4);
        lua_pushcfunction(lua, [](lua_State* lua) -> int {
            auto* work = static_cast<const F*>(lua_touserdata(lua, -1));
            lua_pop(lua, 1);
            return (*work)(lua);
        });
        lua_insert(lua, -argumentCount - 1);
        lua_pushlightuserdata(lua, const_cast<F*>(&work));
        if (lua_pcall(lua, argumentCount + 1, resultCount, 0) != LUA_OK) ThrowLuaError();
    }
    // Makes room for so many more values on the stack.
    void ReserveStack(int count);

    // Push a value onto the stack as scripts see it, and read one from there (ScriptClasses.cpp).
    void Push(const Value& value);
    Value Read(int index);
    std::vector<Value> ReadAllFrom(int firstIndex);
    void PushText(std::string_view text);
    // Returns the keys of the table at `index`: numbers, then texts, both sorted, so that their order follows from the
    // content alone; then all others.
    std::vector<Value> Keys(int index);
    // Returns the keys as `Keys` does, with their values.
    std::vector<std::pair<Value, Value>> Pairs(int index);

    // Keep values of the scripts for native code: `AddReference` returns a reference to one, `ReleaseReference`
    // gives it back. `ReleaseReference` may be called on any thread; the value is freed by the next
    // FreeReleasedReferences.
    int AddReference(int index);
    void PushReferenced(int reference) { lua_rawgeti(runningLua_, LUA_REGISTRYINDEX, reference); }
    void ReleaseReference(int reference);
    void ReleaseReference(int reference, const LuaFunction* function);
    void FreeReleasedReferences();

    // Makes a C++ function callable by Lua. `body` finds its arguments on the stack, and returns the number of results
    // that it has pushed.
    template <int (*body)(ScriptState&, lua_State*)>
    static int LuaCallable(lua_State* lua) {
        ScriptState& state = FromLua(lua);
        lua_State* before = std::exchange(state.runningLua_, lua);
        int results;
        try {
            results = body(state, lua);
        } catch (...) {
            state.StoreCurrentException();
            results = -1;
        }
        state.runningLua_ = before;
        return results >= 0 ? results : state.RaiseStoredException(lua);
    }

    // Called by `require`, in this order.
    std::vector<ScriptEnvironment::Loader> loaders;

    ScriptClasses& Classes() { return *classes_; }

private:
    ScriptState();

    static const void* ThisThread() {
        static thread_local char mark;
        return &mark;
    }
    [[noreturn]] void ThrowNotUsable() const;
    [[noreturn]] void ThrowLuaError();
    static void StopEndlessLoad(lua_State* lua, lua_Debug*);  // raises
    // Keep the text of an exception, and raise a Lua error with it: no exception may pass through Lua.
    void StoreCurrentException() noexcept;
    int RaiseStoredException(lua_State* lua);  // raises
    void Close();
    Ptr<Record> FindOrCreateFunction(int index);
    // Calls `visit` with each key and its value on top of the stack.
    template <class Visit>
    void ForEachPair(int index, Visit&& visit);

    // A function that native code holds, or has let go of since the last FreeReleasedReferences.
    struct HeldFunction {
        LuaFunction* record = nullptr;
        int userCount = 0;
        bool dropped = false;
    };

    Ptr<ScriptState> self_;  // keeps the state alive until it is closed
    lua_State* mainLua_ = nullptr;
    lua_State* runningLua_ = nullptr;
    const void* thread_ = ThisThread();
    int useCount_ = 0, loadsRunning_ = 0;
    bool ended_ = false;
    std::string warning_;
    std::string failure_;
    bool failureHasPlace_ = false;
    int referencesByFunction_ = 0;  // table: function -> its reference
    std::unique_ptr<ScriptClasses> classes_;

    std::mutex lock_;  // for the members below
    std::unordered_map<int, HeldFunction> heldFunctions_;
    std::vector<int> droppedFunctions_;
    std::vector<int> droppedTables_;
};

}  // namespace engine
