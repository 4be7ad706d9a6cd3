// Class descriptions: reading, writing and calling members by name, with every kind of value.
#include "engine/type/Type.h"

#include <gtest/gtest.h>

#include "engine/object/Runtime.h"
#include "engine/type/Callback.h"

namespace engine {
namespace {

// The numbers have a gap, so a lookup that used the position in the list instead of the value
// would find 1 for Wild and fail.
enum class Mood : int32_t { Calm = 0, Wild = 7 };

struct Item : Record {
    static void Describe(Type<Item>& type) { type.Constructor<>().Fields<&Item::id, &Item::name>(); }
    int32_t id = 0;
    std::string name;
};

struct Chest : Record {
    // Order matters here: Defaults belongs to the entry before it, so 10 becomes the last argument
    // of Add. The casts choose one overload each for the shared name Take, and the plus sign turns
    // the lambda into a plain function pointer.
    static void Describe(Type<Chest>& type) {
        type.Fields<&Chest::items, &Chest::counts, &Chest::mood, &Chest::place, &Chest::big>()
            .Method("Take", static_cast<Ptr<Item> (Chest::*)(int32_t)>(&Chest::Take))
            .Method("Take", static_cast<Ptr<Item> (Chest::*)(const std::string&)>(&Chest::Take))
            .Methods<&Chest::Split, &Chest::Each>()
            .Static(
                "Add", +[](int a, int b) { return a + b; })
            .Defaults(10)
            .Constant("Limit", 20);
    }
    // An index out of range throws, while an unknown name in the overload below gives null. Of
    // several items with one name, the first is returned.
    Ptr<Item> Take(int32_t index) { return items.at(index); }
    Ptr<Item> Take(const std::string& name) {
        for (auto& item : items) {
            if (item->name == name) return item;
        }
        return nullptr;
    }
    // Gives its results through the references: a total of 7 writes 3 and 1 and returns false,
    // because there is a remainder.
    bool Split(int32_t total, int32_t& half, int32_t& rest) {
        half = total / 2;
        rest = total % 2;
        return rest == 0;
    }
    void Each(const Callback<void(Ptr<Item>)>& call) {
        for (auto& item : items) call(item);
    }
    std::vector<Ptr<Item>> items;
    std::map<int32_t, int64_t> counts;
    Mood mood = Mood::Calm;
    Vec3 place;
    int64_t big = 0;
};

// Calls a member by name, as a caller without the C++ type would. The name must be one that
// Describe lists, since the found member is used without a check. Pass writtenArguments to receive
// what the call wrote to its reference parameters.
Value Invoke(const Ptr<Chest>& chest, const char* name, std::vector<Value> arguments,
             std::vector<Value>* writtenArguments = nullptr) {
    const TypeInfo& type = TypeOf<Chest>();
    const Member* member = type.Find(name);
    // Only methods need an object. A static such as Add is called with a null self.
    void* self = member->kind == Member::Kind::Method ? TypeInfo::SelfAddress(ToValue(chest), type) : nullptr;
    return TypeInfo::Call(*member, self, arguments, writtenArguments);
}

TEST(TypeDescriptions, TypesKnowTheirNamesAndBases) {
    EXPECT_EQ(TypeOf<SceneObject>().Name(), "engine.SceneObject");
    EXPECT_EQ(TypeOf<Transform>().ShortName(), "Transform");
    EXPECT_TRUE(TypeOf<Transform>().Is(TypeOf<Component>()));
    // Names and numbers translate both ways. An unknown name gives an empty optional, which can't
    // be mistaken for Calm's 0.
    EXPECT_EQ(TypeOf<Mood>().NumberOf("Wild"), 7);
    EXPECT_EQ(TypeOf<Mood>().NameOf(7), "Wild");
    EXPECT_EQ(TypeOf<Mood>().NumberOf("Sad"), std::nullopt);
}

TEST(TypeDescriptions, FieldsAreReadAndWrittenByName) {
    auto chest = New<Chest>();
    const TypeInfo& type = TypeOf<Chest>();
    Value self = ToValue(chest);
    // Takes the value's object address anew for each write, after checking that it holds the
    // described type.
    auto write = [&](const char* name, const Value& value) {
        type.Find(name)->Write(TypeInfo::SelfAddress(self, type), value);
    };
    // This is 2^53 + 1, the first whole number that a double can't hold. It survives only if
    // 64-bit integers are never passed through floating point.
    write("big", int64_t{9007199254740993});
    write("mood", 7);
    write("place", ToValue(Vec3{1, 2, 3}));
    EXPECT_EQ(chest->big, 9007199254740993);
    EXPECT_EQ(chest->mood, Mood::Wild);
    EXPECT_EQ(FromValue<Vec3>(type.Find("place")->Read(TypeInfo::SelfAddress(self, type))), (Vec3{1, 2, 3}));
    // A value of the wrong kind is rejected, and so is another structure, such as a Color for a
    // Vec3. SelfAddress likewise refuses an Item where a Chest is expected.
    EXPECT_THROW(write("big", "text"), TypeMismatch);
    EXPECT_THROW(write("place", ToValue(Color{})), TypeMismatch);
    EXPECT_THROW(TypeInfo::SelfAddress(ToValue(New<Item>()), type), TypeMismatch);
}

TEST(TypeDescriptions, CallsResolveOverloadsAndDefaults) {
    auto chest = New<Chest>();
    chest->items = {New<Item>(), New<Item>()};
    chest->items[1]->name = "sword";
    // The argument's type picks the overload. Index 1 and the name "sword" lead to the same item,
    // so the two results are equal.
    EXPECT_EQ(Invoke(chest, "Take", {1}), Invoke(chest, "Take", {"sword"}));
    // A null pointer comes back as the value None.
    EXPECT_TRUE(Invoke(chest, "Take", {"none"}).IsNone());
    // A boolean doesn't pass for an index, and Take has no default to stand in for an argument
    // left out.
    EXPECT_THROW(Invoke(chest, "Take", {true}), TypeMismatch);
    EXPECT_THROW(Invoke(chest, "Take", {}), TypeMismatch);
    std::vector<Value> writtenArguments;
    // The two empty values hold the places of the reference parameters. Only those two come back
    // in writtenArguments: 7 / 2 = 3 and 7 % 2 = 1, without the total.
    EXPECT_EQ(Invoke(chest, "Split", {7, Value(), Value()}, &writtenArguments), Value(false));
    EXPECT_EQ(writtenArguments, (std::vector<Value>{3, 1}));
    EXPECT_EQ(Invoke(chest, "Add", {1}), Value(11));
    // A constant belongs to no object, so it is read with a null address.
    EXPECT_EQ(TypeOf<Chest>().Find("Limit")->Read(nullptr), Value(20));
}

TEST(TypeDescriptions, ListsAndMapsAreChangedByReference) {
    Chest chest;
    const ValueType& items = ValueTypeOf<std::vector<Ptr<Item>>>();
    auto item = New<Item>();
    // Putting at the index just past the end appends. Index 5 in a list of one would leave a gap
    // and throws, while reading at -1 gives null.
    items.put(&chest.items, 0, ToValue(item));
    EXPECT_EQ(chest.items.size(), 1u);
    EXPECT_THROW(items.put(&chest.items, 5, ToValue(item)), std::out_of_range);
    EXPECT_EQ(items.at(&chest.items, -1), nullptr);
    const ValueType& counts = ValueTypeOf<std::map<int32_t, int64_t>>();
    // The number needs more than 32 bits, so it would be lost if map values were narrowed to the
    // type of the keys.
    counts.put(&chest.counts, 3, int64_t{1} << 40);
    EXPECT_EQ(chest.counts[3], int64_t{1} << 40);
    auto list = New<ValueList>();
    list->items = {1, 2.9, 3};
    // Elements are converted one by one, and 2.9 is cut to 2, not rounded to 3.
    EXPECT_EQ(FromValue<std::vector<int32_t>>(ToValue(list)), (std::vector<int32_t>{1, 2, 3}));
    EXPECT_EQ((FromValue<std::array<int32_t, 3>>(ToValue(list))), (std::array<int32_t, 3>{1, 2, 3}));
}

// Its two methods share one signature, so callbacks to them differ in nothing but the method.
class Listener : public Component {
public:
    static void Describe(Type<Listener>& type) { type.Base<Component>(); }
    void Hear(int value) { heard += value; }
    void Other(int) {}
    int heard = 0;
};

TEST(Callbacks, CompareByTargetAndRejectDestroyedObjects) {
    Runtime runtime;
    auto* a = runtime.Create()->AddComponent<Listener>();
    auto* b = runtime.Create()->AddComponent<Listener>();
    using Call = Callback<void(int)>;
    // Two callbacks are equal only if both the object and the method agree; the checks below
    // change one of them at a time.
    Call hear(a, &Listener::Hear);
    EXPECT_EQ(hear, Call(a, &Listener::Hear));
    EXPECT_FALSE(hear == Call(b, &Listener::Hear));
    EXPECT_FALSE(hear == Call(a, &Listener::Other));
    hear(5);
    EXPECT_EQ(a->heard, 5);
    // The callback notices that its object is gone and throws instead of using the old pointer. It
    // still converts to true, so a true callback is no promise that the call will succeed.
    runtime.DestroyNow(a);
    EXPECT_THROW(hear(1), ObjectDestroyed);
    EXPECT_TRUE(hear) << "still stored";
    // A plain function has no object and method to compare. A copy equals its source, but another
    // lambda doesn't, even with the same body.
    Call function([](int) {});
    EXPECT_EQ(function, Call(function));
    EXPECT_FALSE(function == Call([](int) {}));
    EXPECT_NO_THROW(Call()(1)) << "nobody wants to be told";
    EXPECT_THROW(Callback<int()>()(), ObjectDestroyed) << "nobody can give an answer";
}

}  // namespace
}  // namespace engine
