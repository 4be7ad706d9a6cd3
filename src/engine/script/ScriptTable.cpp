/*
 * Reads and writes one table of the scripts from native code through a reference into the Lua
 * registry. A read puts the table on the stack inside a use scope, looks the key up, converts the
 * value on top to a C++ one and then restores the stack height. Steps that may raise or run
 * scripts go through `Call` or `RunProtected`, so that their errors arrive as exceptions.
 */
#include "engine/script/ScriptTable.h"

#include "engine/base/Errors.h"
#include "engine/script/ScriptState.h"

namespace engine {
namespace {

// Lua keeps texts up to this length once each, so that a known one is pushed without taking memory.
constexpr size_t LongestName = 40;

void PushKey(ScriptState& state, std::string_view key) {
    if (key.size() <= LongestName)
        lua_pushlstring(state.Lua(), key.data(), key.size());
    else
        state.PushText(key);
}

// Pushes the value that the table on top of the stack has under a key, and returns its Lua type.
template <class PushKey>
int PushValue(ScriptState& state, PushKey&& pushKey) {
    lua_State* lua = state.Lua();
    // `pushKey` may run twice, as the raw lookup consumes the first key. The table stays below the
    // result in either case.
    pushKey();
    int kind = lua_rawget(lua, -2);
    if (kind != LUA_TNIL || !lua_getmetatable(lua, -2)) return kind;
    // The metatable may run scripts.
    lua_pop(lua, 2);
    lua_pushcfunction(lua, [](lua_State* lua) {
        lua_gettable(lua, 1);
        return 1;
    });
    lua_pushvalue(lua, -2);
    pushKey();
    state.Call(2, 1);
    return lua_type(lua, -1);
}

int PushValue(ScriptState& state, std::string_view key) {
    return PushValue(state, [&] { PushKey(state, key); });
}

// Pushes a table onto the stack of its scripts, and restores the height of the stack at the end of its scope.
struct TableOnStack {
    // `use` comes first, so the stack is restored before the state may close. If `Push` throws,
    // both members are still undone.
    TableOnStack(const ScriptTable& table, ScriptState& state) : use(state), restorer(state.Lua()) {
        table.Push(state);
    }

    ScriptState::UseScope use;
    ScriptState::StackRestorer restorer;
};

}  // namespace

// Takes over the reference; the destructor or `Release` gives it back once.
ScriptTable::ScriptTable(Ptr<ScriptState> state, int reference) : state_(std::move(state)), reference_(reference) {}

ScriptTable::~ScriptTable() {
    if (!IsReleased()) state_->ReleaseReference(reference_);
}

void ScriptTable::Release() {
    if (IsReleased()) return;
    // Marked first, so that the destructor does not give the reference back again.
    MarkReleased();
    state_->ReleaseReference(reference_);
}

void ScriptTable::Push(ScriptState& scripts) const {
    if (IsReleased()) throw ObjectDestroyed();
    // A reference is only an index into the registry of its own state; in another one it could
    // name a different value.
    if (state_.Get() != &scripts) throw TypeMismatch("a table of other scripts");
    scripts.PushReferenced(reference_);
}

void ScriptTable::ThrowMismatch(std::string_view context, const TypeMismatch& mismatch) {
    throw TypeMismatch(std::string(context) + ": " + mismatch.what());
}

template <class T, class ConvertTop>
T ScriptTable::ReadOfType(std::string_view key, int expected, ConvertTop&& convertTop) const {
    const TableOnStack self(*this, *state_);
    lua_State* lua = state_->Lua();
    int kind = PushValue(*state_, key);
    // Compares the exact type, so Lua's own conversions never apply: the text "5" is no number
    // here.
    if (kind == expected) return convertTop(lua);
    if (kind == LUA_TNIL) return T{};
    throw TypeMismatch(std::string(key) + ": expected " + lua_typename(lua, expected) + ", got " +
                       lua_typename(lua, kind));
}

int64_t ScriptTable::Int(std::string_view key) const {
    return ReadOfType<int64_t>(key, LUA_TNUMBER, [](lua_State* lua) {
        int isWhole = 0;
        int64_t number = lua_tointegerx(lua, -1, &isWhole);
        // 3.0 converts exactly and returns 3; 2.5 leaves `isWhole` at 0 and goes through `Value`.
        return isWhole ? number : Value(lua_tonumber(lua, -1)).ToInt();
    });
}

double ScriptTable::Number(std::string_view key) const {
    return ReadOfType<double>(key, LUA_TNUMBER, [](lua_State* lua) { return lua_tonumber(lua, -1); });
}

bool ScriptTable::Bool(std::string_view key) const {
    return ReadOfType<bool>(key, LUA_TBOOLEAN, [](lua_State* lua) { return lua_toboolean(lua, -1) != 0; });
}

std::string ScriptTable::Text(std::string_view key) const {
    return ReadOfType<std::string>(key, LUA_TSTRING, [](lua_State* lua) {
        size_t length = 0;
        const char* text = lua_tolstring(lua, -1, &length);
        // Copied while the value is still on the stack, which keeps the characters alive; the
        // length preserves embedded zero bytes.
        return std::string(text, length);
    });
}

Value ScriptTable::At(std::string_view key) const {
    const TableOnStack self(*this, *state_);
    PushValue(*state_, key);
    return state_->Read(-1);
}

Value ScriptTable::At(int64_t key) const {
    const TableOnStack self(*this, *state_);
    PushValue(*state_, [&] { lua_pushinteger(state_->Lua(), key); });
    return state_->Read(-1);
}

Value ScriptTable::AtPath(std::string_view path) const {
    const TableOnStack self(*this, *state_);
    lua_State* lua = state_->Lua();
    while (true) {
        size_t dot = path.find('.');
        int kind = PushValue(*state_, path.substr(0, dot));
        if (dot == std::string_view::npos) return state_->Read(-1);
        if (kind != LUA_TTABLE) return Value();
        // The inner table takes the place of the outer one, so the stack does not grow with the
        // path. For "a.b", the table under "a" replaces the start, and "b" is then looked up in
        // it.
        lua_replace(lua, -2);
        path.remove_prefix(dot + 1);
    }
}

void ScriptTable::SetValue(const Value& key, const Value& value) {
    ScriptState::UseScope use(*state_);
    lua_State* lua = state_->Lua();
    ScriptState::StackRestorer restorer(lua);
    // Pushed before the table, as `Call` expects the function below its arguments. The assignment
    // may run a metamethod or raise, for example on a nil key.
    lua_pushcfunction(lua, [](lua_State* lua) {
        lua_settable(lua, 1);
        return 0;
    });
    Push(*state_);
    state_->Push(key);
    state_->Push(value);
    state_->Call(3, 0);
}

int64_t ScriptTable::Length() const {
    const TableOnStack self(*this, *state_);
    // Ignores a `__len` metamethod. With gaps in the array, Lua may count up to any one of them.
    return static_cast<int64_t>(lua_rawlen(state_->Lua(), -1));
}

std::vector<Value> ScriptTable::Keys() const {
    const TableOnStack self(*this, *state_);
    return state_->Keys(-1);
}

void ScriptTable::ForEachArrayItem(const std::function<void(const Value&)>& each) const {
    // The length is read once, so items that `each` appends are not visited.
    for (int64_t i = 1, length = Length(); i <= length; ++i) each(At(i));
}

void ScriptTable::ForEachPair(const std::function<void(const Value&, const Value&)>& each) const {
    std::vector<std::pair<Value, Value>> pairs;
    {
        const TableOnStack self(*this, *state_);
        pairs = state_->Pairs(-1);
    }
    // Runs on a copy, with the stack already restored, so `each` may change the table without
    // disturbing the traversal.
    for (const auto& [key, item] : pairs) each(key, item);
}

void ScriptTable::SetMetatable(const Ptr<ScriptTable>& metatable) {
    const TableOnStack self(*this, *state_);
    lua_State* lua = state_->Lua();
    if (metatable)
        metatable->Push(*state_);
    else
        lua_pushnil(lua);
    // Consumes both the table and its new metatable; nil removes the present one.
    state_->RunProtected(2, 0, [](lua_State* lua) {
        lua_setmetatable(lua, 1);
        return 0;
    });
}

}  // namespace engine
