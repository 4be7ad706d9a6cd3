// What a script environment knows of the game's classes: the members that its scripts have used so far, and one Lua
// object for each living thing that they hold.
#pragma once

#include <deque>

#include "engine/script/Box.h"
#include "engine/type/Type.h"

namespace engine {

class ScriptClasses {
public:
    explicit ScriptClasses(ScriptState& state);

    void PushObject(const Value& value);
    void PushRecord(const Value& value);
    void PushStruct(const Value& value);
    void PushClass(const TypeInfo& type);

    // A member together with the class that declares it, whose address it takes.
    struct Bound {
        const Member* member;
        const TypeInfo* declaredIn;
        // An object has the same "transform" and "gameObject" all its life, so its Lua object keeps them after the
        // first question: in its user value of this number. 0 = asked for each time.
        int kept = 0;
    };
    const Bound* Find(const TypeInfo& type, std::string_view name);

private:
    struct Class {
        int instances = 0;  // the metatable of its instances
        int itself = 0;     // the class as scripts name it
    };

    Class& Of(const TypeInfo& type);
    int InstancesOf(const TypeInfo& type, bool owning);
    void PushKnown(const Value& value, const TypeInfo& type, bool owning);

    ScriptState& state_;
    std::vector<Class> classes_;  // by the id of their type
    std::deque<Bound> members_;
    int things_ = 0;  // weak table: identity or address -> the Lua object
    // Metatables of what has no class.
    int lists_ = 0;
    int maps_ = 0;
    int others_ = 0;
};

}  // namespace engine
