/*
 * Gives scripts their view of native objects, records, structs and classes, and moves values
 * between C++ and the Lua stack. ScriptState::Push hands such values to ScriptClasses, which wraps
 * most of them in a userdata with a metatable for their class. When a script uses a name, the
 * metamethods look the member up, bind it to its declaring class and cache it in a table that
 * belongs to the metatable: functions as closures over CallMember, fields as the address of their
 * binding. ScriptState::Read turns arguments and results back into values.
 */
#include "engine/script/ScriptClasses.h"

#include <memory>
#include <typeinfo>

#include "engine/base/Errors.h"
#include "engine/object/Runtime.h"
#include "engine/script/LastReadTextField.h"
#include "engine/script/LuaFunction.h"
#include "engine/script/Parts.h"
#include "engine/script/ScriptTable.h"

namespace engine {
namespace {

using BoundMember = ScriptClasses::BoundMember;

// Pops a table, a key and a value, and sets the value in the table without calling metamethods.
void SetRaw(ScriptState& state) {
    // The protected function sees only these three values, so the table is at index 1 there.
    // Setting may need memory, and Lua reports a lack of it by raising.
    state.RunProtected(3, 0, [](lua_State* lua) {
        lua_rawset(lua, 1);
        return 0;
    });
}

// Calls `use`, and puts the member's name before the text of errors about wrong values or destroyed objects.
template <class Use>
int CallAndNameErrors(const BoundMember& bound, Use&& use) {
    // The text becomes, for example, `Game.Player.Name: this can't be nil`, with the declaring
    // class in front, which may be a base of the object's own class. Errors of other types pass
    // through unchanged.
    auto named = [&](const std::exception& failure) {
        return bound.declaredIn->Name() + "." + std::string(bound.member->name) + ": " + failure.what();
    };
    try {
        return use();
    } catch (const TypeMismatch& mismatch) {
        throw TypeMismatch(named(mismatch));
    } catch (const ObjectDestroyed& gone) {
        // An error that comes from another script already names its place.
        if (typeid(gone) != typeid(ObjectDestroyed)) throw;
        throw ObjectDestroyed(named(gone));
    } catch (const std::logic_error& mistake) {
        throw std::logic_error(named(mistake));  // the text may be the standard library's, which says little by itself
    }
}

// Returns the object or record whose member a script uses. Throws ObjectDestroyed when it is gone, unless its class has
// a stand-in.
const Value& OwnerAt(lua_State* lua, const BoundMember& bound) {
    // The result can refer to the value inside the userdata, so the userdata has to stay at index
    // 1 while the result is in use.
    Userdata* userdata = UserdataAt(lua, 1);
    if (userdata && !userdata->value.IsNone()) [[likely]]
        return userdata->value;
    bool replaced = userdata && userdata->value.GetKind() == Value::Kind::Object && bound.declaredIn->standIn;
    return replaced ? userdata->value : ValueAt(lua, 1);
}

// Returns whether this field must always hold a record: a new object of the class has one there, and writing nil would
// remove it.
bool NeedsRecord(const BoundMember& bound) {
    // Tries it out on a fresh instance, which is then thrown away: the field must hold a record
    // there, and must read as nil after nil was written. This runs only when a script writes nil.
    const Member& member = *bound.member;
    if (member.kind != Member::Kind::Field || member.type->kind != ValueType::Kind::Record) return false;
    const TypeInfo& type = *bound.declaredIn;
    std::unique_ptr<Object> object(type.makeObject ? type.makeObject() : nullptr);
    const Ptr<Record> record = object ? nullptr : detail::MakeRecordOrNull(type);
    void* fresh = record.Stored() ? static_cast<void*>(record.Get()) : object.get();
    if (!fresh || member.Read(fresh).IsNone()) return false;
    member.Write(fresh, Value());
    return member.Read(fresh).IsNone();
}

bool IsFunction(const Member& member) {
    return member.kind == Member::Kind::Method || member.kind == Member::Kind::StaticMethod;
}

// Calls a function of a class with the values from `first` on, pushes its results and returns their number.
int CallWithStackValues(ScriptState& state, const BoundMember& bound, const Value* owner, int first) {
    // `owner` is null for static functions and constructors. `first` is the index of the first
    // real argument: 2 after an instance or a class object, otherwise 1.
    const Member& named = *bound.member;
    // For a method with one argument, called as `o:Hit(5, 6)`, `first` is 2 and the top is 3, so
    // `last` becomes min(3, 2 - 1 + 1) = 2 and the 6 is not read. With overloads all arguments are
    // read, as their number helps to choose.
    int last = lua_gettop(state.Lua());
    // Surplus arguments are ignored, as Lua's own functions do.
    if (!named.overload) last = std::min(last, first - 1 + named.argumentCount);
    Arguments arguments;
    for (int i = first; i <= last; ++i) arguments.AddResultOf([&] { return state.Read(i); });
    // Too few arguments also lead to ChooseOverload, even when the function has no overloads.
    bool simple = !named.overload && arguments.Count() == named.argumentCount;
    const Member& member = simple ? named : TypeInfo::ChooseOverload(named, arguments);
    void* self = owner ? TypeInfo::SelfAddress(*owner, *bound.declaredIn) : nullptr;
    if (member.callForAddress) {
        auto all = arguments.All();
        Ptr<ResultPart> part(
            new ResultPart(owner ? *owner : Value(), *bound.declaredIn, member, {all.begin(), all.end()}));
        part->Address();  // calls the function, so that its errors appear here
        state.Push(Ptr<Record>(part));
        return 1;
    }
    Value result = member.Call(self, arguments.First());
    int results = member.result != nullptr;
    if (results) state.Push(result);
    // Bit i marks argument i as an output, and outputs follow the result in order. With a result
    // and the mask 5, the script gets the result, argument 0 and argument 2, so three values.
    for (int i = 0; member.outputMask >> i != 0; ++i) {
        if (member.outputMask >> i & 1) {
            state.Push(arguments.First()[i]);
            ++results;
        }
    }
    return results;
}

// Whether a static function was called on an instance, as in `player:Name()`, and doesn't take it: then the first
// argument is left out.
bool HasSurplusInstance(ScriptState& state, lua_State* lua, const BoundMember& bound) {
    // With a colon, Lua passes the instance as the first argument. It is surplus only if it
    // belongs to the declaring class and the function does not accept the arguments as they stand;
    // otherwise it is a real argument.
    const Userdata* userdata = UserdataAt(lua, 1);
    if (!userdata || userdata->value.IsNone()) return false;
    const Value& instance = userdata->value;
    const TypeInfo* type = instance.GetKind() == Value::Kind::Object   ? &instance.ObjectRef()->GetType()
                           : instance.GetKind() == Value::Kind::Record ? instance.RecordPtr()->RuntimeType()
                                                                       : nullptr;
    if (!type || !type->Is(*bound.declaredIn)) return false;
    Arguments all;
    for (int i = 1, last = lua_gettop(lua); i <= last; ++i) all.AddResultOf([&] { return state.Read(i); });
    return !TypeInfo::AcceptsArguments(*bound.member, all);
}

// A function of a class; its upvalue is the BoundMember.
int CallMember(ScriptState& state, lua_State* lua) {
    const auto& bound = *static_cast<const BoundMember*>(lua_touserdata(lua, lua_upvalueindex(1)));
    return CallAndNameErrors(bound, [&] {
        bool method = bound.member->kind == Member::Kind::Method;
        if (method) return CallWithStackValues(state, bound, &OwnerAt(lua, bound), 2);
        return CallWithStackValues(state, bound, nullptr, HasSurplusInstance(state, lua, bound) ? 2 : 1);
    });
}

// Pushes the value of a field or property.
void PushMember(ScriptState& state, const BoundMember& bound, const Value& owner) {
    const Member& member = *bound.member;
    bool isStatic = member.kind == Member::Kind::StaticProperty;
    void* self = isStatic ? nullptr : TypeInfo::SelfAddress(owner, *bound.declaredIn);
    if (member.callForAddress) {
        // The getter does not run here: the part calls it whenever a script uses the result.
        state.Push(
            Ptr<Record>(new ResultPart(isStatic ? Value() : owner, *bound.declaredIn, member, std::vector<Value>())));
    } else if (member.kind == Member::Kind::Field && member.type->inPlace) {
        // A value in place is handed out as a reference, so that `o.Position.x = 1` changes the
        // field itself and not a copy. Where innerAddress finds nothing, the field reads as nil.
        bool hasValue = !member.type->innerAddress || member.type->innerAddress(member.Address(self));
        state.Push(hasValue ? Value(Ptr<Record>(new FieldPart(owner, *bound.declaredIn, member))) : Value());
    } else {
        if (member.kind == Member::Kind::Field && member.type->kind == ValueType::Kind::Text &&
            owner.GetKind() == Value::Kind::Record)
            LastReadTextField::Current().Remember(owner, *bound.declaredIn, member);
        state.Push(member.Read(self));
    }
}

// The metamethods of objects and classes. Their first upvalue is the class, the second a table of the members used so
// far: functions and other values as they are, fields and properties as the address of their BoundMember.

// Pushes the member that the second argument names, in that form, and returns its Lua type. On its first use, `find`
// has to push it.
template <class Find>
int PushCachedMember(ScriptState& state, lua_State* lua, Find&& find) {
    lua_pushvalue(lua, 2);
    int kind = lua_rawget(lua, lua_upvalueindex(2));
    // The key must really be a string from here on: lua_tolstring would turn a number into text in
    // place. Other keys name no member, and the nil from the cache stays on the stack as the
    // answer.
    if (kind != LUA_TNIL || lua_type(lua, 2) != LUA_TSTRING) return kind;
    lua_pop(lua, 1);
    size_t length = 0;
    const char* name = lua_tolstring(lua, 2, &length);
    const auto& type = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    // A failed search is not cached, so a missing name is looked up each time.
    if (!find(type, std::string_view(name, length))) {
        lua_pushnil(lua);
        return LUA_TNIL;
    }
    lua_pushvalue(lua, lua_upvalueindex(2));
    lua_pushvalue(lua, 2);
    lua_pushvalue(lua, -3);
    SetRaw(state);
    return lua_type(lua, -1);
}

bool PushBound(ScriptState& state, const BoundMember* bound) {
    if (!bound) return false;
    lua_pushlightuserdata(state.Lua(), const_cast<BoundMember*>(bound));
    if (IsFunction(*bound->member)) {
        state.RunProtected(1, 1, [](lua_State* lua) {
            lua_pushcclosure(lua, ScriptState::LuaCallable<CallMember>, 1);
            return 1;
        });
    }
    return true;
}

// Pushes a member of an object, as `PushCachedMember` does. An object may have a member that its Lua object's class
// lacks: see `UpdateSelfClassIfChanged`.
int PushObjectMember(ScriptState& state, lua_State* lua) {
    const int kind = PushCachedMember(state, lua, [&](const TypeInfo& type, std::string_view name) {
        return PushBound(state, state.Classes().BindMember(type, name));
    });
    // The metatable belongs to the class that the object had when it was set. If the object now
    // reports another class, its userdata gets that class's metatable and the name is sought
    // there; later uses go through the new metatable's own cache.
    if (kind != LUA_TNIL || lua_type(lua, 2) != LUA_TSTRING) return kind;
    const auto& previousType = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    const TypeInfo* type = state.Classes().UpdateSelfClassIfChanged(previousType);
    if (!type || !PushBound(state, state.Classes().BindMember(*type, state.Read(2).Text()))) return kind;
    return lua_type(lua, -1);
}

// Using a dead object throws ObjectDestroyed even for a member that its class doesn't have; not for a class with a
// stand-in.
void CheckAlive(ScriptState& state, lua_State* lua, const TypeInfo& type) {
    Userdata* userdata = UserdataAt(lua, 1);
    if (userdata && userdata->value.IsNone() && !type.standIn)
        throw ObjectDestroyed(type.Name() + "." + state.Read(2).ToText() + ": object destroyed");
}

int IndexObject(ScriptState& state, lua_State* lua) {
    const int kind = PushObjectMember(state, lua);
    // A function is returned without a look at the object; a method checks it when it is called.
    if (kind == LUA_TFUNCTION) return 1;
    if (kind != LUA_TLIGHTUSERDATA) {
        CheckAlive(state, lua, *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1))));
        return 1;
    }
    const auto& bound = *static_cast<const BoundMember*>(lua_touserdata(lua, -1));
    return CallAndNameErrors(bound, [&] {
        // Comes before the stored value is used, so that a dead object is not answered from it.
        const Value& owner = OwnerAt(lua, bound);
        if (bound.userValueIndex && lua_getiuservalue(lua, 1, bound.userValueIndex) != LUA_TNIL) return 1;
        PushMember(state, bound, owner);
        if (bound.userValueIndex) {
            // lua_setiuservalue pops what it stores, so a copy goes in and the original is
            // returned. Later reads of this userdata find it and skip the getter.
            lua_pushvalue(lua, -1);
            lua_setiuservalue(lua, 1, bound.userValueIndex);
        }
        return 1;
    });
}

int WriteMember(ScriptState& state, lua_State* lua, bool ofClass) {
    // The caller has left the member on top of the stack, and only light userdata stands for
    // something that can be written. Functions, enumeration numbers and nested classes end here
    // just like unknown names.
    if (lua_type(lua, -1) != LUA_TLIGHTUSERDATA) {
        const auto& type = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
        if (!ofClass) CheckAlive(state, lua, type);
        throw TypeMismatch(type.Name() + " has no field " + state.Read(2).ToText());
    }
    const auto& bound = *static_cast<const BoundMember*>(lua_touserdata(lua, -1));
    return CallAndNameErrors(bound, [&] {
        // A class needs no owner, because PushClassMember gives light userdata for static
        // properties only.
        const Value* owner = ofClass ? nullptr : &OwnerAt(lua, bound);
        if (owner && owner->GetKind() == Value::Kind::Record) {
            auto* reference = dynamic_cast<const PartReference*>(owner->RecordPtr().Get());
            if (reference && reference->IsReadOnly()) throw TypeMismatch("this can only be read");
        }
        bool isStatic = bound.member->kind == Member::Kind::StaticProperty;
        void* self = isStatic ? nullptr : TypeInfo::SelfAddress(*owner, *bound.declaredIn);
        Value value = state.Read(3);
        if (value.IsNone() && NeedsRecord(bound)) throw TypeMismatch("this can't be nil");
        bound.member->Write(self, value);
        return 0;
    });
}

int SetObjectMember(ScriptState& state, lua_State* lua) {
    PushObjectMember(state, lua);
    return WriteMember(state, lua, false);
}

// Pushes what a script can use of a class without an instance: the names of its enumeration, static members, functions
// and nested classes.
int PushClassMember(ScriptState& state, lua_State* lua) {
    return PushCachedMember(state, lua, [&](const TypeInfo& type, std::string_view name) {
        // Enumeration names come first, then functions and static properties, then nested classes.
        // Methods of instances are among the functions, so a script can also write
        // `Class.Method(object)`.
        if (auto number = type.NumberOf(name)) {
            lua_pushinteger(lua, *number);
            return true;
        }
        const Member* member = type.Find(name);
        if (member && (IsFunction(*member) || member->kind == Member::Kind::StaticProperty))
            return PushBound(state, state.Classes().BindMember(type, name));
        // A nested class is named after its outer class, so each base is tried as well: with B
        // derived from A, `B.Kind` finds the class A.Kind. The comparison with `full` accepts only
        // a class of exactly this name.
        for (const TypeInfo* outer = &type; outer; outer = outer->Base()) {
            std::string full = outer->Name() + "." + std::string(name);
            const TypeInfo* inner = Runtime::Current().Types().Find(full);
            if (!inner || inner->Name() != full) continue;
            state.Classes().PushClass(*inner);
            return true;
        }
        return false;
    });
}

int IndexClass(ScriptState& state, lua_State* lua) {
    if (PushClassMember(state, lua) == LUA_TLIGHTUSERDATA)
        PushMember(state, *static_cast<const BoundMember*>(lua_touserdata(lua, -1)), Value());
    return 1;
}

int SetClassMember(ScriptState& state, lua_State* lua) {
    PushClassMember(state, lua);
    return WriteMember(state, lua, true);
}

int Construct(ScriptState& state, lua_State* lua) {
    const auto& type = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    if (!type.Constructor()) throw TypeMismatch("scripts cannot make a " + type.Name());
    // Needed only during this call, so it is not kept with the bound members. The arguments start
    // at 2, after the class object that `__call` gets first.
    BoundMember bound{type.Constructor(), &type, 0};
    return CallAndNameErrors(bound, [&] { return CallWithStackValues(state, bound, nullptr, 2); });
}

// Calls a native callback. Scripts have it as a function whose upvalue holds the callback.
int CallFunction(ScriptState& state, lua_State* lua) {
    // The cast holds because PushRecord makes this closure only after testing that the record is a
    // ScriptFunction.
    auto& function = static_cast<ScriptFunction&>(*ValueAt(lua, lua_upvalueindex(1)).RecordPtr());
    Arguments arguments;
    for (int i = 1, last = lua_gettop(lua); i <= last; ++i) arguments.AddResultOf([&] { return state.Read(i); });
    state.Push(function.Call(arguments.First(), arguments.Count()));
    return 1;
}

// --- The table Native

int IndexNamespace(ScriptState& state, lua_State* lua);

void PushNamespace(ScriptState& state, const std::string& prefix) {
    // The prefix becomes the upvalue of `__index`, so each namespace table knows the part of the
    // name that has led to it.
    state.PushText(prefix);
    state.RunProtected(1, 1, [](lua_State* lua) {
        lua_newtable(lua);
        lua_newtable(lua);
        lua_pushvalue(lua, 1);
        lua_pushcclosure(lua, ScriptState::LuaCallable<IndexNamespace>, 1);
        lua_setfield(lua, -2, "__index");
        lua_pushboolean(lua, false);  // hides the metatable from scripts: its function trusts its caller
        lua_setfield(lua, -2, "__metatable");
        lua_setmetatable(lua, -2);
        return 1;
    });
}

// Called when a script uses a name for the first time. It is that of a class, or the first part of the names of several
// classes.
int IndexNamespace(ScriptState& state, lua_State* lua) {
    if (lua_type(lua, 2) != LUA_TSTRING) return 0;
    // With the prefix `Game.`, the name `UI` gives `Game.UI`. If that is no class but
    // `Game.UI.Button` is one, the script gets a table with the prefix `Game.UI.`, where `Button`
    // completes the name.
    std::string full = state.Read(lua_upvalueindex(1)).Text() + state.Read(2).Text();
    const TypeList& types = Runtime::Current().Types();
    const TypeInfo* type = types.Find(full);
    if (type && type->Name() == full) {
        state.Classes().PushClass(*type);
    } else {
        // The dot keeps `Game.UI` from matching a class `Game.UIRoot`.
        full += '.';
        auto inside = [&](const TypeInfo* type) { return type->Name().starts_with(full); };
        if (std::ranges::none_of(types.All(), inside)) return 0;
        PushNamespace(state, full);
    }
    // Stored in the namespace table itself, so `__index` is not called for this name again.
    // Unknown names are not stored and are looked up anew.
    lua_pushvalue(lua, 1);
    lua_pushvalue(lua, 2);
    lua_pushvalue(lua, -3);
    SetRaw(state);
    return 1;
}

int IsAlive(ScriptState&, lua_State* lua) {
    Userdata* userdata = UserdataAt(lua, 1);
    lua_pushboolean(lua, userdata ? !userdata->value.IsNone() : !lua_isnoneornil(lua, 1));
    return 1;
}

}  // namespace

ScriptClasses::ScriptClasses(ScriptState& state) : state_(state) {
    listMetatable_ = MakeMetatable(state, "list", MetamethodsOfLists());
    mapMetatable_ = MakeMetatable(state, "map", MetamethodsOfMaps());
    constexpr Metamethod others[] = {{"__eq", ScriptState::LuaCallable<UserdataEqual>},
                                     {"__gc", ScriptState::LuaCallable<ReleaseUserdata>}};
    otherRecordMetatable_ = MakeMetatable(state, "record", others);
    // This table maps the key of an object or record to its userdata. Its weak values let the
    // collector take a userdata that scripts no longer hold.
    state.RunProtected(0, 1, [](lua_State* lua) {
        lua_newtable(lua);
        lua_newtable(lua);
        lua_pushliteral(lua, "v");
        lua_setfield(lua, -2, "__mode");
        lua_setmetatable(lua, -2);
        return 1;
    });
    objectCache_ = state.AddReference(-1);
    lua_pop(state.Lua(), 1);
    PushNamespace(state, "");
    state.RunProtected(1, 0, [](lua_State* lua) {
        lua_setglobal(lua, "Native");
        lua_pushcfunction(lua, ScriptState::LuaCallable<IsAlive>);
        lua_setglobal(lua, "IsAlive");
        return 0;
    });
}

const BoundMember* ScriptClasses::BindMember(const TypeInfo& type, std::string_view name) {
    const Member* member = type.Find(name);
    if (!member) return nullptr;
    // Goes up as long as the base finds the same member, and so ends at the class that declares
    // it. With C derived from B and B from A, a member of A leads from C to A, while one that B
    // replaces stops at B.
    const TypeInfo* declaredIn = &type;
    while (declaredIn->Base() && declaredIn->Base()->Find(name) == member) declaredIn = declaredIn->Base();
    // Only these two names, as the two basic classes declare them, get a slot for a stored value;
    // a member that a derived class declares under the same name is read each time.
    const bool ofObjects = declaredIn == &TypeOf<Component>() || declaredIn == &TypeOf<SceneObject>();
    const int userValueIndex = ofObjects && name == "transform" ? 1 : ofObjects && name == "gameObject" ? 2 : 0;
    // The address ends up in caches, closures and metatables, so `members_` must not move its
    // items when it grows. Each successful call adds an item, which is why callers cache the
    // result.
    return &members_.emplace_back(BoundMember{member, declaredIn, userValueIndex});
}

ScriptClasses::ClassReferences& ScriptClasses::ReferencesOf(const TypeInfo& type) {
    // The id serves as the index. Growing may move the entries, so a returned reference must not
    // be kept across calls that could add another class.
    if (type.Id() >= classes_.size()) classes_.resize(type.Id() + 1);
    return classes_[type.Id()];
}

int ScriptClasses::MetatableReferenceFor(const TypeInfo& type, bool needsFinaliser) {
    if (int metatable = ReferencesOf(type).instanceMetatable) return metatable;
    std::vector<Metamethod> methods = {{"__index", ScriptState::LuaCallable<IndexObject>, &type},
                                       {"__newindex", ScriptState::LuaCallable<SetObjectMember>, &type},
                                       {"__tostring", ScriptState::LuaCallable<UserdataToString>},
                                       {"__eq", ScriptState::LuaCallable<UserdataEqual>}};
    // Only userdata with a record needs a finaliser (`__gc`), which costs the collector a second pass over it.
    if (needsFinaliser) methods.push_back({"__gc", ScriptState::LuaCallable<ReleaseUserdata>});
    // Lua looks for operators in the metatable itself and not through `__index`, so they are
    // entered here for each class, inherited ones included. The operands arrive as plain
    // arguments, which CallMember takes as usual.
    for (const char* name : {"__add", "__sub", "__mul", "__div", "__unm"}) {
        if (const BoundMember* bound = BindMember(type, name))
            methods.push_back({name, ScriptState::LuaCallable<CallMember>, bound});
    }
    return ReferencesOf(type).instanceMetatable = MakeMetatable(state_, type.Name(), methods);
}

const TypeInfo* ScriptClasses::UpdateSelfClassIfChanged(const TypeInfo& previousType) {
    lua_State* lua = state_.Lua();
    const Userdata* userdata = UserdataAt(lua, 1);
    if (!userdata || userdata->value.GetKind() != Value::Kind::Object || userdata->value.IsNone()) return nullptr;
    const TypeInfo& type = userdata->value.ObjectRef()->GetType();
    if (&type == &previousType) return nullptr;
    // Changing the metatable in place keeps the userdata the same, so scripts that hold it or use
    // it as a table key notice nothing.
    state_.PushReferenced(MetatableReferenceFor(type, false));
    lua_setmetatable(lua, 1);
    return &type;
}

// Replaces the key on top of the stack by the Lua object for this value. While scripts hold that, there is only one for
// each value.
void ScriptClasses::ReplaceTopKeyByLuaObject(const Value& value, const TypeInfo& type, bool needsFinaliser) {
    lua_State* lua = state_.Lua();
    state_.ReserveStack(8);
    state_.PushReferenced(objectCache_);
    lua_pushvalue(lua, -2);
    lua_rawget(lua, -2);
    // The value is compared too, as the key may have stood for another one before. On a hit, the
    // userdata takes the place of the key and the cache is popped.
    if (Userdata* existing = UserdataAt(lua, -1); existing && existing->value == value) {
        lua_replace(lua, -3);
        lua_pop(lua, 1);
        return;
    }
    lua_pop(lua, 1);
    // Puts the cache under the key; the new userdata then goes on top, in the order that setting a
    // table item needs.
    lua_insert(lua, -2);
    PushUserdata(state_, value, MetatableReferenceFor(type, needsFinaliser));
    state_.RunProtected(3, 1, [](lua_State* lua) {
        // Turns cache, key, userdata into userdata, cache, key, userdata: lua_rawset takes the
        // last two, and the first remains as the result.
        lua_pushvalue(lua, 3);
        lua_insert(lua, 1);
        lua_rawset(lua, 2);
        lua_settop(lua, 1);
        return 1;
    });
}

void ScriptClasses::PushObject(const Value& value) {
    const Ref<Object>& object = value.ObjectRef();
    if (!object) return lua_pushnil(state_.Lua());
    // Objects have integers as keys and records light userdata, so both can share one cache
    // without clashes.
    lua_pushinteger(state_.Lua(), static_cast<lua_Integer>(object.Identity()));
    ReplaceTopKeyByLuaObject(value, object->GetType(), false);
}

void ScriptClasses::PushRecord(const Value& value) {
    const Ptr<Record>& record = value.RecordPtr();
    lua_State* lua = state_.Lua();
    if (!record) return lua_pushnil(lua);
    const TypeInfo* type = record->RuntimeType();
    if (type == &TypeOf<ValueList>()) {
        // A list becomes a map with the keys 1, 2, 3 and so on, which then turns into a new Lua
        // table; changes that a script makes there do not reach the list.
        auto* list = static_cast<const ValueList*>(record.Get());
        auto items = New<ValueMap>();
        for (const Value& item : list->items)
            items->items.emplace_back(static_cast<int64_t>(items->items.size() + 1), item);
        return PushRecord(Ptr<Record>(items));
    }
    if (type == &TypeOf<ValueMap>()) {
        auto* map = static_cast<const ValueMap*>(record.Get());
        state_.ReserveStack(8);
        state_.RunProtected(0, 1, [](lua_State* lua) {
            lua_newtable(lua);
            return 1;
        });
        for (const auto& [key, item] : map->items) {
            lua_pushvalue(lua, -1);
            state_.Push(key);
            state_.Push(item);
            SetRaw(state_);
        }
        return;
    }
    if (type) {
        lua_pushlightuserdata(lua, record.Get());
        ReplaceTopKeyByLuaObject(value, *type, true);
    } else if (auto* function = dynamic_cast<const LuaFunction*>(record.Get())) {
        // Functions and tables that came from scripts go back as what they were, without a
        // wrapper.
        function->Push(state_);
    } else if (auto* table = dynamic_cast<const ScriptTable*>(record.Get())) {
        table->Push(state_);
    } else if (auto* reference = dynamic_cast<const PartReference*>(record.Get())) {
        // Parts are not cached, so each push makes another userdata. A struct gets the metatable
        // of its class, which lets scripts use its fields by name; lists share one metatable
        // whatever their items are, and so do maps.
        const ValueType& type = reference->Type();
        bool plain = type.kind == ValueType::Kind::Struct;
        PushUserdata(state_, value,
                     plain                                ? MetatableReferenceFor(type.type(), true)
                     : type.kind == ValueType::Kind::List ? listMetatable_
                                                          : mapMetatable_);
    } else {
        // Scripts can only compare and pass on other records. Callbacks are the exception: their
        // userdata becomes the upvalue of a closure, which makes them callable.
        PushUserdata(state_, value, otherRecordMetatable_);
        if (!dynamic_cast<const ScriptFunction*>(record.Get())) return;
        state_.RunProtected(1, 1, [](lua_State* lua) {
            lua_pushcclosure(lua, ScriptState::LuaCallable<CallFunction>, 1);
            return 1;
        });
    }
}

void ScriptClasses::PushStruct(const Value& value) {
    PushUserdata(state_, value, MetatableReferenceFor(*value.Struct().type, false));
}

void ScriptClasses::PushClass(const TypeInfo& type) {
    if (int existing = ReferencesOf(type).classObject) return state_.PushReferenced(existing);
    const Metamethod methods[] = {{"__index", ScriptState::LuaCallable<IndexClass>, &type},
                                  {"__newindex", ScriptState::LuaCallable<SetClassMember>, &type},
                                  {"__call", ScriptState::LuaCallable<Construct>, &type},
                                  {"__tostring", ScriptState::LuaCallable<UserdataToString>}};
    int metatable = MakeMetatable(state_, "class " + type.Name(), methods);
    PushUserdata(state_, &type, metatable);
    int classObject = state_.AddReference(-1);
    ReferencesOf(type).classObject = classObject;
}

// --- Values on the stack

void ScriptState::Push(const Value& value) {
    switch (value.GetKind()) {
        case Value::Kind::None:
            return lua_pushnil(runningLua_);
        case Value::Kind::Bool:
            return lua_pushboolean(runningLua_, value.Bool());
        case Value::Kind::Int:
            return lua_pushinteger(runningLua_, value.Int());
        case Value::Kind::Number:
            return lua_pushnumber(runningLua_, value.Number());
        case Value::Kind::Text:
            return PushText(value.Text());
        case Value::Kind::Object:
            return classes_->PushObject(value);
        case Value::Kind::Record:
            return classes_->PushRecord(value);
        case Value::Kind::Struct:
            return classes_->PushStruct(value);
        case Value::Kind::Class:
            return classes_->PushClass(*value.Class());
    }
}

Value ScriptState::Read(int index) {
    // Plain values are copied, while tables and functions are held by reference, so native code
    // works with the script's own table. Numbers keep Lua's subtype: 3 is read as an integer and
    // 3.0 as a floating-point number.
    switch (lua_type(runningLua_, index)) {
        case LUA_TNONE:
        case LUA_TNIL:
            return {};
        case LUA_TBOOLEAN:
            return lua_toboolean(runningLua_, index) != 0;
        case LUA_TNUMBER:
            if (lua_isinteger(runningLua_, index)) return static_cast<int64_t>(lua_tointeger(runningLua_, index));
            return lua_tonumber(runningLua_, index);
        case LUA_TSTRING: {
            size_t length = 0;
            // The length is taken along because Lua texts may contain zero bytes.
            const char* text = lua_tolstring(runningLua_, index, &length);
            return std::string(text, length);
        }
        case LUA_TTABLE:
            return Ptr<Record>(new ScriptTable(Ptr<ScriptState>(this), AddReference(index)));
        case LUA_TFUNCTION:
            if (lua_tocfunction(runningLua_, index) == ScriptState::LuaCallable<CallFunction>) {
                // PushRecord made this closure around a native callback. Taking the callback from
                // the upvalue gives native code the original back instead of a wrapper around a
                // wrapper.
                lua_getupvalue(runningLua_, index, 1);
                Value callback = UserdataAt(runningLua_, -1)->value;
                lua_pop(runningLua_, 1);
                return callback;
            }
            return FindOrCreateFunction(index);
        case LUA_TUSERDATA:
            if (Userdata* userdata = UserdataAt(runningLua_, index)) return userdata->value;
            break;
        case LUA_TLIGHTUSERDATA:
            if (!lua_touserdata(runningLua_, index)) return {};  // the null of JSON
            break;
    }
    throw TypeMismatch(std::string("a ") + luaL_typename(runningLua_, index) + " cannot leave the scripts");
}

std::vector<Value> ScriptState::ReadAllFrom(int firstIndex) {
    std::vector<Value> values;
    // `firstIndex` must count from the bottom of the stack, since it is compared with the top.
    // When nothing lies there, the result is empty.
    for (int last = lua_gettop(runningLua_); firstIndex <= last; ++firstIndex) values.push_back(Read(firstIndex));
    return values;
}

}  // namespace engine
