/*
 * Wraps game values in Lua userdata and gives scripts their text and equality. MakeMetatable
 * stores a metatable in Lua's registry, PushUserdata moves a Value into new userdata with that
 * metatable, and ValueAt reads it back for a call from a script. ReleaseUserdata empties the
 * userdata, which UserdataAt still recognises afterwards.
 */
#include "engine/script/Userdata.h"

#include "engine/base/Errors.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

// A component shows the name of its owner. A struct shows its fields alone: texts 1, 2 and 3 give
// "(1, 2, 3)".
std::string TextOf(const Value& value) {
    if (value.IsNone()) return "destroyed object";
    std::string text;
    if (value.GetKind() == Value::Kind::Object) {
        Object* object = value.ObjectRef().Get();
        if (auto* component = dynamic_cast<Component*>(object))
            text = component->Owner().Name();
        else if (auto* scene = dynamic_cast<SceneObject*>(object))
            text = scene->Name();
        return text + " (" + value.KindName() + ")";
    }
    if (value.GetKind() != Value::Kind::Struct) return value.KindName();
    for (const auto& member : value.Struct().type->Members()) {
        if (member->kind != Member::Kind::Field) continue;
        text += text.empty() ? "(" : ", ";
        text += member->Read(const_cast<std::byte*>(value.Struct().bytes.data())).ToText();
    }
    return text + ")";
}

}  // namespace

// The reference points into memory that Lua owns, so it holds only while Lua can still reach the
// userdata, such as on the stack.
Value& ValueAt(lua_State* lua, int index) {
    Userdata* userdata = UserdataAt(lua, index);
    if (!userdata) throw TypeMismatch(std::string("expected an object of the game, got ") + luaL_typename(lua, index));
    if (userdata->value.IsNone()) throw ObjectDestroyed();
    return userdata->value;
}

void PushUserdata(ScriptState& state, Value value, int metatableReference) {
    static_assert(alignof(Userdata) <= 8 && std::is_nothrow_move_constructible_v<Value>);
    state.RunProtected(0, 1, [&value, metatableReference](lua_State* lua) {
        const int userValueCount = value.GetKind() == Value::Kind::Object ? 2 : 0;  // see ScriptClasses::BoundMember
        // The value is moved only once Lua has the memory, so a failed allocation leaves it whole.
        // The metatable follows last, because from then on the collector may run "__gc" on the
        // userdata.
        new (lua_newuserdatauv(lua, sizeof(Userdata), userValueCount)) Userdata(std::move(value));
        lua_rawgeti(lua, LUA_REGISTRYINDEX, metatableReference);
        lua_setmetatable(lua, -2);
        return 1;
    });
}

int ReleaseUserdata(ScriptState&, lua_State* lua) {
    // The member is already empty when the old value's destructor runs, and a second call finds
    // nothing left to release.
    if (Userdata* userdata = UserdataAt(lua, 1)) std::exchange(userdata->value, Value());
    return 0;
}

int MakeMetatable(ScriptState& state, const std::string& name, std::span<const Metamethod> methods) {
    int reference = 0;
    state.RunProtected(0, 0, [&reference, &name, methods](lua_State* lua) {
        lua_newtable(lua);
        lua_newtable(lua);
        // The metatable is at index 1 and the shared table at 2; each turn pops what it pushes, so
        // both indices hold throughout. The closures keep the shared table alive after it leaves
        // the stack.
        for (const Metamethod& method : methods) {
            lua_pushlightuserdata(lua, const_cast<void*>(method.firstUpvalue));
            lua_pushvalue(lua, 2);
            lua_pushcclosure(lua, method.call, 2);
            lua_setfield(lua, 1, method.name);
        }
        lua_pushlstring(lua, name.data(), name.size());
        lua_setfield(lua, 1, "__name");
        lua_pushboolean(lua, false);  // `getmetatable` returns this instead
        lua_setfield(lua, 1, "__metatable");
        lua_settop(lua, 1);
        reference = luaL_ref(lua, LUA_REGISTRYINDEX);
        return 0;
    });
    return reference;
}

int UserdataToString(ScriptState& state, lua_State* lua) {
    Userdata* userdata = UserdataAt(lua, 1);
    state.PushText(userdata ? TextOf(userdata->value) : "");
    return 1;
}

bool AreSame(const Value& a, const Value& b) {
    if (a == b) return true;
    if (a.GetKind() != b.GetKind()) return false;
    if (a.GetKind() == Value::Kind::Struct && a.Struct().type == b.Struct().type) {
        auto bytes = [](const Value& value) { return const_cast<std::byte*>(value.Struct().bytes.data()); };
        const auto& members = a.Struct().type->Members();
        // Goes field by field, since padding bytes may differ between equal structs.
        return std::ranges::all_of(members, [&](const auto& member) {
            return member->kind != Member::Kind::Field || member->Read(bytes(a)) == member->Read(bytes(b));
        });
    }
    if (a.GetKind() != Value::Kind::Record) return false;
    // Two records may lead to the same list, map or part of a record: then they are equal.
    auto* first = dynamic_cast<const PartReference*>(a.RecordPtr().Get());
    auto* second = dynamic_cast<const PartReference*>(b.RecordPtr().Get());
    // The types have to agree too, since a struct and its first field begin at the same address.
    return first && second && &first->Type() == &second->Type() && first->Address() == second->Address();
}

int UserdataEqual(ScriptState&, lua_State* lua) {
    Userdata *a = UserdataAt(lua, 1), *b = UserdataAt(lua, 2);
    lua_pushboolean(lua, a && b && AreSame(a->value, b->value));
    return 1;
}

}  // namespace engine
