// Scripts that use every member of the game with senseless arguments: each use is an error or harmless, and the game
// goes on. SEED=number tries others.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/time.h>
#include <unistd.h>

#include <cmath>
#include <iostream>
#include <map>
#include <random>

#include "../sample/SampleGame.h"
#include "Seed.h"
#include "core/LuaMgr.h"
#include "engine/ui/RectTransform.h"

namespace QEND {
namespace {

using engine::Member;
using engine::TypeInfo;
using engine::Value;

// Prints which member was used last when the program crashes or hangs.
char lastUse[300];
void ReportLastUse(int) {
    const char line[] = "\ncrashed or hung in ";
    (void)!write(STDERR_FILENO, line, sizeof line - 1);
    (void)!write(STDERR_FILENO, lastUse, strnlen(lastUse, sizeof lastUse));
    (void)!write(STDERR_FILENO, "\n", 1);
    _exit(1);
}
// Calls Report after so many seconds of processor time, however busy the machine is. 0 switches the limit off.
void LimitWork(int seconds) {
    itimerval limit{};
    limit.it_value.tv_sec = seconds;
    setitimer(ITIMER_PROF, &limit, nullptr);
}

class Misuse : public testing::Test {
protected:
    Misuse() {
        for (int signal : {SIGSEGV, SIGABRT, SIGFPE, SIGPROF}) ::signal(signal, ReportLastUse);
        game.Enter("Fumbler", 1);
        for (int i = 0; i < 60; ++i) game.Step();
        engine::Runtime::Scope scope(game.runtime);
        for (engine::SceneObject* object : game.runtime.Objects()) {
            for (engine::Component* component : object->Components()) AddThing(engine::Ref<engine::Object>(component));
        }
        for (const TypeInfo* type : game.runtime.Types().All()) {
            for (const auto& member : type->Members()) {
                if (member->kind == Member::Kind::StaticProperty) AddValueOf(*member, nullptr);
            }
        }
        // Also collects everything that the members of the known things lead to. The list grows during the loop.
        for (size_t i = 0; i < order.size(); ++i) {
            const Value thing = order[i];
            for (const TypeInfo* type = TypeOf(thing); type; type = type->Base()) {
                for (const auto& member : type->Members()) {
                    if (member->kind == Member::Kind::Field || member->kind == Member::Kind::Property)
                        AddValueOf(*member, TypeInfo::SelfAddress(thing, *type));
                }
            }
        }
        use = engine::FromValue<engine::Ptr<engine::ScriptFunction>>(LuaMgr::Instance()->DoString(R"(
            return function(owner, name, kind, ...)
                if kind == 'set' then owner[name] = ...
                elseif kind == 'static' then owner[name](...)
                else owner[name](owner, ...) end
            end)")[0]);
        arguments = LuaMgr::Instance()->DoString(R"(
            return nil, nil, 0, -1, 1, 7, 1e10, 0/0, 0.5, '', 'x', true, {}, {x = 1}, {1, 2, 3}, function() end,
                Native.engine.Vec3(1, 2, 3), Native.QEND.CoreEntry.gActorMgr.MainPlayer)");
    }

    static const TypeInfo* TypeOf(const Value& thing) {
        return thing.GetKind() == Value::Kind::Object ? &thing.ObjectRef()->GetType()
                                                      : thing.RecordPtr()->RuntimeType();
    }
    void AddThing(const Value& thing) {
        const bool shared = thing.GetKind() == Value::Kind::Object || thing.GetKind() == Value::Kind::Record;
        if (!shared || thing.IsNone() || !TypeOf(thing) || !things.try_emplace(TypeOf(thing), thing).second) return;
        order.push_back(thing);
    }
    void AddValueOf(const Member& member, void* self) {
        try {
            AddThing(member.Read(self));
        } catch (const std::exception&) {
        }
    }
    // Returns an object of this class from the running game, or a new one when there is none. Returns none if it can't
    // be made.
    Value FindOrCreate(const TypeInfo& type) {
        if (auto found = things.find(&type); found != things.end() && !found->second.IsNone()) return found->second;
        for (const Value& thing : order) {
            if (!thing.IsNone() && TypeOf(thing)->Is(type)) return thing;
        }
        try {
            if (type.makeObject && type.Is(engine::TypeOf<engine::Component>()))
                return things[&type] = engine::Ref<engine::Object>(
                           game.runtime.Create("thing", engine::TypeOf<engine::RectTransform>())->AddComponent(type));
            if (type.makeRecord) return things[&type] = type.makeRecord();
        } catch (const std::exception&) {
        }
        return {};
    }
    Value PickRandom(const std::vector<Value>& of) { return of[random() % of.size()]; }
    // Returns a random value of the wanted type, often one at the limits of that type.
    Value RandomValueOf(const engine::ValueType& wanted) {
        using Kind = engine::ValueType::Kind;
        switch (wanted.kind) {
            case Kind::Bool:
                return random() % 2 == 0;
            case Kind::Int:
            case Kind::Enum:
                return PickRandom({int64_t{0}, int64_t{-1}, int64_t{1}, int64_t{INT32_MAX}, int64_t{INT32_MIN},
                                   INT64_MAX, INT64_MIN});
            case Kind::Float:
                return PickRandom({0.0, -1.0, 0.5, 1e30, -1e30, std::nan(""), HUGE_VAL});
            case Kind::Text:
                return PickRandom({"", "x", "-1", "1,2,3", "1#2#3", "99999999999999999999", "{0", "<color=#1"});
            case Kind::Struct:
            case Kind::Object:
            case Kind::Record:
                return wanted.type ? FindOrCreate(wanted.type()) : Value();
            default:
                return PickRandom(arguments);
        }
    }
    // Uses a member once, with a random mix of fitting and senseless arguments. With `nilArgument`, all arguments fit,
    // except that the argument of this number is nil.
    void Use(const TypeInfo& type, const Member& member, int nilArgument = -1) {
        const bool ofClass = member.kind == Member::Kind::StaticMethod || member.kind == Member::Kind::StaticProperty;
        const bool sets = !IsFunction(member);
        const std::string kind = sets ? "set" : ofClass ? "static" : "call";
        std::vector<Value> call = {ofClass ? Value(&type) : FindOrCreate(type), std::string(member.name), kind};
        if (call[0].IsNone()) return;
        std::string text = type.Name() + "." + std::string(member.name) + " (" + kind + ")";
        for (int i = 0; i < (sets ? 1 : member.argumentCount); ++i) {
            if (i == nilArgument)
                call.emplace_back();
            else if (nilArgument >= 0 || random() % 4 > 0)
                call.push_back(RandomValueOf(sets ? *member.type : member.takes[i]()));
            else
                call.push_back(PickRandom(random() % 4 > 0 ? arguments : order));
            text += " " + call.back().KindName() + " " + call.back().ToText().substr(0, 20);
        }
        snprintf(lastUse, sizeof lastUse, "%s, seed %u", text.c_str(), seed);
        LimitWork(5);
        try {
            use->Call(call.data(), call.size());
            ++accepted;
        } catch (const std::exception&) {
            ++refused;
        }
    }
    static bool IsFunction(const Member& member) {
        return member.kind == Member::Kind::Method || member.kind == Member::Kind::StaticMethod;
    }
    // Calls `each` for all members, class by class, and runs a frame after each class.
    template <class Each>
    void UseAll(Each&& each) {
        std::cout << "seed " << seed << "\n";
        for (const TypeInfo* type : game.runtime.Types().All()) {
            {
                engine::Runtime::Scope scope(game.runtime);
                for (const auto& member : type->Members()) each(*type, *member);
            }
            snprintf(lastUse, sizeof lastUse, "a frame after %s, seed %u", type->Name().c_str(), seed);
            game.Step();
        }
        LimitWork(0);
        game.log.Take();
        std::cout << accepted << " uses went through, " << refused << " were refused\n";
        EXPECT_GT(accepted, 500);
        EXPECT_GT(refused, 500);
    }

    const unsigned seed = Seed();
    std::mt19937 random{seed};
    SampleGame game;
    std::map<const TypeInfo*, Value> things;
    std::vector<Value> order, arguments;
    engine::Ptr<engine::ScriptFunction> use;
    int accepted = 0, refused = 0;
};

TEST_F(Misuse, RandomArgumentsDoNotCrashTheGame) {
    UseAll([&](const TypeInfo& type, const Member& member) {
        for (int round = 0; round < 3 && (IsFunction(member) || member.IsWritable()); ++round) Use(type, member);
    });
}

TEST_F(Misuse, NilArgumentsDoNotCrashTheGame) {
    UseAll([&](const TypeInfo& type, const Member& first) {
        if (!IsFunction(first)) return;
        for (const Member* form = &first; form; form = form->overload.get()) {
            for (int nilArgument = 0; nilArgument < form->argumentCount; ++nilArgument) Use(type, *form, nilArgument);
        }
    });
}

}  // namespace
}  // namespace QEND
