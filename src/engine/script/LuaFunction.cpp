#include "engine/script/LuaFunction.h"

#include "engine/base/Errors.h"

namespace engine {

template <class Take>
auto LuaFunction::CallWith(const Value* arguments, size_t count, int results, Take&& take) {
    ScriptState& state = *state_;  // the call may drop this function
    ScriptState::UseScope use(state);
    state.Reserve(static_cast<int>(count) + 5);
    ScriptState::StackRestorer balance(state.Lua());
    int handler = lua_gettop(state.Lua()) + 1;
    state.PushHandler();
    state.PushReferenced(reference_);
    for (size_t i = 0; i < count; ++i) state.Push(arguments[i]);
    state.CallWithHandler(handler, static_cast<int>(count), results);
    return take(state, handler + 1);
}

Value LuaFunction::Call(const Value* arguments, size_t count) {
    return CallWith(arguments, count, 1, [](ScriptState& state, int first) { return state.Read(first); });
}

std::vector<Value> LuaFunction::CallAll(const Value* arguments, size_t count) {
    return CallWith(arguments, count, LUA_MULTRET, [](ScriptState& state, int first) { return state.ReadFrom(first); });
}

void LuaFunction::Push(ScriptState& to) const {
    if (state_.Get() != &to) throw TypeMismatch("a function of other scripts");
    to.PushReferenced(reference_);
}

}  // namespace engine
