// A function of the scripts as native code holds it; see ScriptFunction.
#pragma once

#include "engine/script/ScriptState.h"

namespace engine {

class LuaFunction : public ScriptFunction {
public:
    LuaFunction(Ptr<ScriptState> state, int reference) : state_(std::move(state)), reference_(reference) {}
    ~LuaFunction() override { state_->ReleaseReference(reference_, this); }
    LuaFunction(const LuaFunction&) = delete;

    Value Call(const Value* arguments, size_t count) override;
    std::vector<Value> CallForAllResults(const Value* arguments, size_t count) override;
    bool HaveScriptsEnded() const override { return state_->Ended(); }
    // Pushes the function onto the stack of its scripts. Throws TypeMismatch when `scripts` is another environment.
    void Push(ScriptState& scripts) const;

private:
    template <class ReadResults>
    auto CallWith(const Value* arguments, size_t count, int resultCount, ReadResults&& readResults);

    Ptr<ScriptState> state_;
    int reference_;
};

}  // namespace engine
