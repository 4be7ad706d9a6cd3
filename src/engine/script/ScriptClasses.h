// Gives the scripts of one environment access to the game's classes. Keeps the members that they have used so far, and
// one Lua object for each object and record that they hold.
#pragma once

#include <deque>

#include "engine/script/Userdata.h"
#include "engine/type/Type.h"

namespace engine {

class ScriptClasses {
public:
    explicit ScriptClasses(ScriptState& state);

    void PushObject(const Value& value);
    void PushRecord(const Value& value);
    void PushStruct(const Value& value);
    void PushClass(const TypeInfo& type);

    // A member, and the class that declares it: the member needs the address of an object as that class.
    struct BoundMember {
        const Member* member;
        const TypeInfo* declaredIn;
        // The user value in which an object's Lua object keeps this member after the first read: only for "transform"
        // and "gameObject", which stay the same for the object's whole life. 0 = read each time.
        int userValueIndex = 0;
    };
    const BoundMember* BindMember(const TypeInfo& type, std::string_view name);
    // An object's transform changes its class when the object becomes a rectangle. If that happened to the object whose
    // Lua object is the first value on the stack, gives the Lua object the new class and returns it. Returns null if
    // the object still has the class `previousType`.
    const TypeInfo* UpdateSelfClassIfChanged(const TypeInfo& previousType);

private:
    struct ClassReferences {
        int instanceMetatable = 0;
        int classObject = 0;  // the Lua object that stands for the class
    };

    ClassReferences& ReferencesOf(const TypeInfo& type);
    int MetatableReferenceFor(const TypeInfo& type, bool needsFinaliser);
    void ReplaceTopKeyByLuaObject(const Value& value, const TypeInfo& type, bool needsFinaliser);

    ScriptState& state_;
    std::vector<ClassReferences> classes_;  // by the id of their type
    std::deque<BoundMember> members_;
    int objectCache_ = 0;  // weak table: identity or address -> the Lua object
    // Metatables of lists, of maps, and of records without a described class.
    int listMetatable_ = 0;
    int mapMetatable_ = 0;
    int otherRecordMetatable_ = 0;
};

}  // namespace engine
