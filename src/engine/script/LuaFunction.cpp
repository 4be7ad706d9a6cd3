/*
 * Calls a Lua function that native code holds by reference. Both call forms go through CallWith,
 * which pushes a message handler, the function and its arguments, runs them and hands the results
 * to a reader.
 */
#include "engine/script/LuaFunction.h"

#include "engine/base/Errors.h"

namespace engine {

template <class ReadResults>
auto LuaFunction::CallWith(const Value* arguments, size_t count, int resultCount, ReadResults&& readResults) {
    ScriptState& state = *state_;  // the call may drop this function
    ScriptState::UseScope use(state);
    state.ReserveStack(static_cast<int>(count) + 5);
    ScriptState::StackRestorer restorer(state.Lua());
    // The results replace the function just above the handler, so the first one is at handler + 1:
    // on an empty stack the handler is at 1 and the results start at 2.
    int handler = lua_gettop(state.Lua()) + 1;
    state.PushMessageHandler();
    state.PushReferenced(reference_);
    for (size_t i = 0; i < count; ++i) state.Push(arguments[i]);
    state.CallWithHandler(handler, static_cast<int>(count), resultCount);
    return readResults(state, handler + 1);
}

Value LuaFunction::Call(const Value* arguments, size_t count) {
    return CallWith(arguments, count, 1, [](ScriptState& state, int first) { return state.Read(first); });
}

std::vector<Value> LuaFunction::CallForAllResults(const Value* arguments, size_t count) {
    return CallWith(arguments, count, LUA_MULTRET,
                    [](ScriptState& state, int first) { return state.ReadAllFrom(first); });
}

void LuaFunction::Push(ScriptState& scripts) const {
    if (state_.Get() != &scripts) throw TypeMismatch("a function of other scripts");
    scripts.PushReferenced(reference_);
}

}  // namespace engine
