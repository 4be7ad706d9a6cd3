// A game with scripts and a few classes for them to use.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/type/Callback.h"

namespace shop {

using namespace engine;

// The values leave a gap, so a number such as 3 lies between them without naming a mood and can be
// used to test the refusal.
enum class Mood : int32_t { Calm = 0, Wild = 7 };

struct Item : Record {
    static void Describe(Type<Item>& type) {
        // Scripts can make an item without arguments or from one number; two numbers match neither
        // form.
        type.Constructor<>().Constructor<int32_t>().Fields<&Item::id, &Item::name>();
    }
    Item() = default;
    explicit Item(int32_t id) : id(id) {}
    int32_t id = 0;
    std::string name;
};

// A struct that is too large to be passed to scripts as a copy.
struct Address {
    std::string street;
    std::vector<int32_t> floors;
    Vec3 place;
};

// Address is described by a free function next to it, whereas the other types here carry Describe
// as a member.
inline void Describe(Type<Address>& type) { type.Fields<&Address::street, &Address::floors, &Address::place>(); }

// Offers scripts one example of each kind of member they may meet: containers, references that are
// written to, overloads, callbacks, and pointers that may or may not be null. Scripts see what
// Describe lists; ids is reached through its two properties and listeners through Listen, Forget
// and Tell.
class Keeper : public Component {
public:
    // A class inside another.
    struct Note : Record {
        static void Describe(Type<Note>& type) { type.Constructor<>().Fields<&Note::text>(); }
        std::string text;
    };

    // Which is entered four times under one name, and the casts pick the overload. The plus signs
    // turn the lambdas into plain function pointers. Opened is kept in the shared Hours and not in
    // a keeper, so all keepers see the same value.
    static void Describe(Type<Keeper>& type) {
        type.Base<Component>()
            .Fields<&Keeper::items, &Keeper::prices, &Keeper::address, &Keeper::branches, &Keeper::guests,
                    &Keeper::window, &Keeper::sign, &Keeper::big, &Keeper::mood, &Keeper::place, &Keeper::whenSold,
                    &Keeper::till, &Keeper::found>()
            .Properties<&Keeper::Ids, &Keeper::FixedIds>()
            .Methods<&Keeper::Sum, &Keeper::Split, &Keeper::Halve, &Keeper::Total, &Keeper::Fill, &Keeper::Shift,
                     &Keeper::Listen, &Keeper::Forget, &Keeper::Tell, &Keeper::Fail, &Keeper::Take, &Keeper::Praise,
                     &Keeper::Echo>()
            .Method("Which", static_cast<std::string (Keeper::*)(int64_t)>(&Keeper::Which))
            .Method("Which", static_cast<std::string (Keeper::*)(float)>(&Keeper::Which))
            .Method("Which", static_cast<std::string (Keeper::*)(const std::string&)>(&Keeper::Which))
            .Method("Which", static_cast<std::string (Keeper::*)(Item*)>(&Keeper::Which))
            .Static(
                "Add", +[](int32_t a, int32_t b) { return a + b; })
            .Defaults(10)
            .StaticProperty(
                "Opened", +[] { return Shared<Hours>().open; }, +[](int32_t hour) { Shared<Hours>().open = hour; })
            .Constant("Limit", 20);
    }

    int32_t Sum(int32_t a, int32_t b) { return a + b; }
    // Gives back three values, two of them through references: a total of 7 returns false and sets
    // half to 3 and rest to "1".
    bool Split(int32_t total, int32_t& half, std::string& rest) {
        half = total / 2;
        rest = std::to_string(total % 2);
        return total % 2 == 0;
    }
    void Halve(int32_t& number) { number /= 2; }
    int64_t Total(const std::vector<int64_t>& numbers) {
        int64_t total = 0;
        for (int64_t number : numbers) total += number;
        return total;
    }
    // Changes the caller's list in place.
    void Fill(std::vector<int32_t>& list) { list.push_back(42); }
    Vec2 Shift(const std::vector<Vec2>& points) {
        Vec2 total;
        for (const Vec2& point : points) total += point;
        return total;
    }
    // A listener that is already there is not added again. This and Forget rely on two callbacks
    // made from the same function being equal.
    void Listen(const Callback<int32_t(int32_t)>& listener) {
        if (!engine::Contains(listeners, listener)) listeners.push_back(listener);
    }
    void Forget(const Callback<int32_t(int32_t)>& listener) { std::erase(listeners, listener); }
    // Each listener receives the result of the one before: with two that add one, 5 becomes 7, and
    // with none the number comes back unchanged. The loop uses a copy, so a listener may change
    // the list or destroy this object during the call.
    int32_t Tell(int32_t number) {
        for (auto& listener : std::vector(listeners)) number = listener(number);
        return number;
    }
    void Fail() { throw std::runtime_error("no change left"); }
    // Both parameters are references, so a missing object has to be refused before the call gets
    // here.
    int32_t Take(Item& item, SceneObject& from) { return from.Name().empty() ? 0 : item.id; }
    // The item is used without a check; a null one surfaces as an error of the pointer itself.
    int32_t Praise(const Ptr<Item>& item) { return item->id; }
    Value Echo(const Value& value) { return value; }
    // The returned words tell which overload was chosen.
    std::string Which(int64_t) { return "whole"; }
    std::string Which(float) { return "fraction"; }
    std::string Which(const std::string&) { return "text"; }
    std::string Which(Item*) { return "item"; }
    const std::vector<int32_t>& FixedIds() const { return ids; }
    std::vector<int32_t>& Ids() { return ids; }

    struct Hours {
        int32_t open = 9;
    };
    std::vector<Ptr<Item>> items;
    std::map<int32_t, int64_t> prices;
    Address address;
    std::vector<Address> branches;
    std::vector<Ref<SceneObject>> guests;
    // Having no window differs from having an empty list.
    std::optional<std::vector<int32_t>> window;
    std::array<uint8_t, 8> sign{};
    int64_t big = 0;
    Mood mood = Mood::Calm;
    Vec3 place;
    Callback<void(Ptr<Item>)> whenSold;
    Ptr<Item> till = New<Item>(1);  // never null
    Ptr<Item> found;                // may be null
    std::vector<int32_t> ids;
    std::vector<Callback<int32_t(int32_t)>> listeners;
};

class Scripts : public testing::Test {
protected:
    Scripts() {
        runtime.Types().Add<Mood>().Add<Item>().Add<Address>().Add<Keeper>().Add<Keeper::Note>();
        object = runtime.Create("shop");
        keeper = object->AddComponent<Keeper>();
        scripts.Globals()->Set("keeper", keeper);
    }
    // Returns the first result of a script.
    template <class T = Value>
    T Run(std::string_view source) {
        // Lua shows a chunk name that begins with = as it stands, so errors start with "test:" and
        // the line.
        auto results = scripts.Run(source, "=test");
        // A script without results gives a default value of T.
        return results.empty() ? T{} : T(FromValue<T>(results[0]));
    }
    // Returns the error's text, or an empty text when the script succeeds.
    std::string FailureOf(std::string_view source) {
        try {
            scripts.Run(source, "=test");
        } catch (const std::exception& failure) {
            return failure.what();
        }
        return {};
    }

    // Members are destroyed in reverse order, so the scripts go while the runtime they use still
    // exists.
    Runtime runtime;
    ScriptEnvironment scripts;
    SceneObject* object;
    Keeper* keeper;
};

}  // namespace shop
