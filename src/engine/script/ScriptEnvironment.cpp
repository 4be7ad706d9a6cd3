/*
 * Runs Lua source and hands out script tables on top of one shared ScriptState. A method that
 * works on Lua takes its own Ptr from State(), opens a UseScope on it and only then touches the
 * stack. Dispose empties state_, so later calls fail in State() before they reach Lua.
 */
#include "engine/script/ScriptEnvironment.h"

#include "engine/base/Errors.h"
#include "engine/script/ScriptState.h"

namespace engine {

ScriptEnvironment::ScriptEnvironment() : state_(ScriptState::Create()) {}
ScriptEnvironment::~ScriptEnvironment() { Dispose(); }

Ptr<ScriptState> ScriptEnvironment::State() const {
    if (!state_.Stored()) throw ObjectDestroyed("the scripts have ended: object destroyed");
    return state_;
}

void ScriptEnvironment::AddLoader(Loader loader) { State()->loaders.push_back(std::move(loader)); }

std::vector<Value> ScriptEnvironment::Run(std::string_view source, const std::string& chunkName,
                                          const Ptr<ScriptTable>& environment) {
    Ptr<ScriptState> state = State();
    ScriptState::UseScope use(*state);
    lua_State* lua = state->Lua();
    state->ReserveStack(8);
    ScriptState::StackRestorer restorer(lua);
    // The call replaces the compiled function by however many values it returns, so the results
    // start just above this height: with 3 values here and 2 results, they lie at 4 and 5.
    int bottom = lua_gettop(lua);
    state->Compile(source, chunkName);
    if (environment) {
        environment->Push(*state);
        lua_setupvalue(lua, -2, 1);  // the environment in which the text finds its globals
    }
    // Starts after compiling, so only running counts. A Run nested in another load shares the
    // outer count.
    ScriptState::LoadLimit limit(*state);
    state->Call(0, LUA_MULTRET);
    return state->ReadAllFrom(bottom + 1);
}

Ptr<ScriptTable> ScriptEnvironment::Globals() {
    Ptr<ScriptState> state = State();
    ScriptState::UseScope use(*state);
    ScriptState::StackRestorer restorer(state->Lua());
    lua_pushglobaltable(state->Lua());
    return FromValue<Ptr<ScriptTable>>(state->Read(-1));
}

Ptr<ScriptTable> ScriptEnvironment::NewTable() {
    Ptr<ScriptState> state = State();
    ScriptState::UseScope use(*state);
    ScriptState::StackRestorer restorer(state->Lua());
    state->Push(Ptr<Record>(New<ValueMap>()));
    return FromValue<Ptr<ScriptTable>>(state->Read(-1));
}

// ReleaseReference only queues numbers under a lock; their Lua registry slots are freed here.
void ScriptEnvironment::FreeReleasedReferences() {
    Ptr<ScriptState> state = State();
    ScriptState::UseScope use(*state);
    state->FreeReleasedReferences();
}

void ScriptEnvironment::StepGarbageCollector() {
    Ptr<ScriptState> state = State();
    ScriptState::UseScope use(*state);
    // 0 is one small step. Any other number is the KB by which the collector is to catch up: a large one makes it
    // finish its round within this call.
    lua_gc(state->Lua(), LUA_GCSTEP, 0);
}

double ScriptEnvironment::MemoryKilobytes() {
    Ptr<ScriptState> state = State();
    ScriptState::UseScope use(*state);
    // The second count is the remainder in bytes, 0 to 1023: 300 KB and 512 bytes give 300.5.
    return lua_gc(state->Lua(), LUA_GCCOUNT) + lua_gc(state->Lua(), LUA_GCCOUNTB) / 1024.0;
}

void ScriptEnvironment::Dispose() {
    // Emptied first, so the destructor finds nothing left to end after an explicit Dispose. While
    // the state is in use, End only marks it, and its self_ keeps it alive until it closes.
    Ptr<ScriptState> state = std::exchange(state_, nullptr);
    if (state.Stored()) state->End();
}

}  // namespace engine
