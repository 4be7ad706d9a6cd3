// Classes of the game in scripts: fields, calls, lists and maps, and the life of their objects.
#include "ScriptFixture.h"
#include "engine/scene/Template.h"

namespace shop {
namespace {

// A second argument left out of Add counts as 10, so Add(1) gives 11 where Add(1, 2) gives 3.
// Reading an unknown name gives nil, but writing one fails with a message that names the class and
// the field, so a misspelt assignment is noticed.
TEST_F(Scripts, NativeNamesReachClassesAndConstants) {
    EXPECT_EQ(Run<int>("return Native.shop.Keeper.Add(1, 2)"), 3);
    EXPECT_EQ(Run<int>("return Native.shop.Keeper.Add(1)"), 11);
    EXPECT_EQ(Run<int>("return Native.shop.Keeper.Limit"), 20);
    EXPECT_EQ(Run<int>("return Native.shop.Mood.Wild"), 7);
    EXPECT_EQ(Run<int>("Native.shop.Keeper.Opened = 8 return Native.shop.Keeper.Opened"), 8);
    EXPECT_EQ(Run<std::string>("local n = Native.shop.Keeper.Note() n.text = 'hi' return n.text"), "hi");
    EXPECT_EQ(Run<int>("return Native.shop.Item(5).id"), 5);
    // The or chain moves on only while a read gives nil or false, so the expression runs through
    // the three unknown names without an error and ends in nil.
    EXPECT_TRUE(Run("return Native.shop.Nothing or Native.nothing or keeper.nothing").IsNone());
    EXPECT_NE(FailureOf("keeper.nothing = 1").find("shop.Keeper has no field nothing"), std::string::npos);
    EXPECT_NE(FailureOf("Native.shop.Keeper.Limit = 1").find("cannot be written"), std::string::npos);
}

TEST_F(Scripts, FieldsAndPropertiesKeepTheirValue) {
    // This is 2^53 + 1, the first whole number that a double cannot hold. A detour through a
    // double would round it to 9007199254740992, and adding 2 would then give an even result
    // instead of 9007199254740995.
    keeper->big = 9007199254740993;
    EXPECT_EQ(Run<int64_t>("keeper.big = keeper.big + 2 return keeper.big"), 9007199254740995);
    EXPECT_EQ(keeper->big, 9007199254740995);
    Run("keeper.mood = Native.shop.Mood.Wild; keeper.enabled = false; keeper.gameObject.name = 'Bäckerei'");
    EXPECT_EQ(keeper->mood, Mood::Wild);
    EXPECT_FALSE(keeper->Enabled());
    EXPECT_EQ(object->Name(), "Bäckerei");
    // The doubled backslash leaves the escape to Lua, so the script's text has three bytes: A,
    // zero, B. The zero must not end the copy, and the other five of the eight bytes are expected
    // to be zero.
    Run("keeper.sign = 'A\\0B'");  // bytes
    EXPECT_EQ(keeper->sign, (std::array<uint8_t, 8>{'A', 0, 'B'}));
}

TEST_F(Scripts, CallsSelectOverloadAndReturnAllResults) {
    // One call may give several results, and their order matters: Split(7) returns a bool, a
    // number and a text. Comparing whole vectors also checks that nothing extra is returned.
    EXPECT_EQ(scripts.Run("return keeper:Split(7)"), (std::vector<Value>{false, 3, "1"}));
    EXPECT_EQ(scripts.Run("return keeper:Halve(9)"), (std::vector<Value>{4}));
    // The argument's script type picks the overload: 1 is whole while 1.5 is a fraction. Nil picks
    // the overload for an item, since neither a number nor a text can be absent.
    EXPECT_EQ(scripts.Run("return keeper:Which(1), keeper:Which(1.5), keeper:Which('a'), "
                          "keeper:Which(Native.shop.Item()), keeper:Which(nil)"),
              (std::vector<Value>{"whole", "fraction", "text", "item", "item"}));
    // The explicit length 3 is needed because a std::string built from the literal alone would
    // stop at the zero byte. In Lua 2^53 is a float even though it is whole, so a double is
    // expected, while math.mininteger is an integer and comes back as int64_t.
    EXPECT_EQ(scripts.Run("return keeper:Echo('a\\0b'), keeper:Echo(2^53), keeper:Echo(math.mininteger)"),
              (std::vector<Value>{std::string("a\0b", 3), 9007199254740992.0, std::numeric_limits<int64_t>::min()}));
    // A table, a function, a class and an object come back as themselves.
    EXPECT_TRUE(Run<bool>(R"(
        for _, value in ipairs{{}, print, Native.shop.Item, keeper, keeper.Sum} do
            if keeper:Echo(value) ~= value then return false end
        end
        return true)"));
}

// Adds an overload to a method of its base, and replaces another one.
class Baker : public Keeper {
public:
    // Starts from the methods of Keeper and adds to them by parameter types. The overload for bool
    // is new, the one for text takes the place of Keeper's, and those not named here, such as the
    // one for whole numbers, stay.
    static void Describe(Type<Baker>& type) {
        // Which is overloaded, so its address is ambiguous without the casts. The plus before each
        // lambda turns it into a plain function pointer, from which the parameter types can be
        // read.
        type.Base<Keeper>()
            .Method("Which", static_cast<std::string (Baker::*)(bool)>(&Baker::Which))
            .Method("Which", static_cast<std::string (Baker::*)(const std::string&)>(&Baker::Which))
            .Static(
                "Weigh", +[](int32_t grams) { return grams; })
            .Static(
                "Weigh", +[](SceneObject&, int32_t grams) { return -grams; });
    }
    // In C++ a Which declared here hides inherited ones of the same name. Scripts still reach
    // those, as baker:Which(1) gives "whole".
    std::string Which(bool) { return "truth"; }
    std::string Which(const std::string&) { return "dough"; }
};

// Both components sit on one object, and keeper:Which('a') must still give "text": the replacement
// holds for Baker only. A colon call passes the object first, so baker:Weigh(2) drops it to fit
// the overload with one number, while baker:Weigh(baker.gameObject, 3) picks the other overload
// and gives -3.
TEST_F(Scripts, OverloadsExtendAndReplaceBaseMethods) {
    scripts.Globals()->Set("baker", object->AddComponent<Baker>());
    EXPECT_EQ(scripts.Run("return baker:Which(true), baker:Which(1), baker:Which('a'), keeper:Which('a')"),
              (std::vector<Value>{"truth", "whole", "dough", "text"}));
    // A static method may also be called on an object.
    EXPECT_EQ(scripts.Run("return baker.Weigh(1), baker:Weigh(2), baker:Weigh(baker.gameObject, 3)"),
              (std::vector<Value>{1, 2, -3}));
}

TEST_F(Scripts, TemplateCanBePassedAsSceneObject) {
    // The template is made from a detached object that has a plain Transform.
    auto body = New<Template>(*runtime.CreateDetached("body", TypeOf<Transform>()));
    scripts.Globals()->Set("body", body);
    EXPECT_EQ(Run<int>("return keeper:Take(Native.shop.Item(5), body)"), 5);
    // Only the second argument differs from the call above, so the failure comes from an Item
    // where a scene object is wanted.
    EXPECT_NE(FailureOf("keeper:Take(Native.shop.Item(5), Native.shop.Item(5))"), "");
}

TEST_F(Scripts, VectorsSupportArithmetic) {
    // Each V(...) makes a new value, so == has to compare components, not identity. A table may
    // leave components out: {x = 5, z = 6} has no y, which becomes 0. The rotation is only checked
    // to change the vector, which avoids comparing rounded results.
    EXPECT_TRUE(Run<bool>(R"(
        local V = Native.engine.Vec3
        local a, b = V(1, 2, 3), V(0, 1, 0)
        keeper.place = a
        a.x = 9   -- a copy
        assert(keeper.place == V(1, 2, 3))
        assert(keeper.place + b == V(1, 3, 3) and -b == V(0, -1, 0) and b - b == V())
        assert(keeper.place * 2 == V(2, 4, 6) and 2 * b == V(0, 2, 0) and b / 2 == V(0, 0.5, 0))
        assert(Native.engine.Quat.Euler(0, 90, 0) * V(0, 0, 1) ~= V(0, 0, 1))
        keeper.place = {x = 5, z = 6}
        return keeper.place == V(5, 0, 6) and tostring(b) == '(0, 1, 0)')"));
    EXPECT_NE(FailureOf("return Native.engine.Vec3() + 1"), "");
}

TEST_F(Scripts, CurvesGradientsAndRaysAreUsable) {
    // The keys are given out of order, at times 1, 0 and then 2, and must end up sorted: the value
    // at time 0 is 2, the second key has value 4 and the last time is 2. Halfway from black to
    // red, the red part is 0.5.
    EXPECT_EQ(Run<std::vector<float>>(R"(
        local Key, Colour, Shade = Native.engine.CurveKey, Native.engine.GradientKey, Native.engine.Color
        local curve = Native.engine.Curve{Key(1, 4), Key(0, 2)}
        curve:AddKey(Key(2, 8))
        local colours = Native.engine.Gradient{Colour(0, Shade(0, 0, 0, 1)), Colour(1, Shade(1, 0, 0, 1))}
        return {curve:Evaluate(0), curve.keys[2].value, curve.lastTime, colours:Evaluate(0.5).r})"),
              (std::vector<float>{2, 4, 2, 0.5f}));
    // The camera is stored as a global because the next line runs as a separate script. An
    // orthographic camera casts parallel rays, so even the screen's corner gives the direction
    // straight ahead.
    Run("camera = keeper.gameObject:AddComponent(Native.engine.Camera); camera.orthographic = true");
    EXPECT_EQ(Run<Vec3>("return camera:ScreenRay(Native.engine.Vec2(0, 0)).direction"), (Vec3{0, 0, 1}));
    EXPECT_EQ(Run<float>("local renderer = keeper.gameObject:AddComponent(Native.engine.MeshRenderer) "
                         "return renderer.bounds.extent.x"),
              0);
}

TEST_F(Scripts, NumbersAreClampedToTheirType) {
    // The second argument is 0, so the result is the clamped first argument itself: 1e10 becomes
    // 2147483647 instead of wrapping round.
    EXPECT_EQ(Run<int64_t>("return keeper:Sum(1e10, 0)"), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(Run<int64_t>("return keeper:Sum(-1e10, 0)"), std::numeric_limits<int32_t>::min());
    // Each item is clamped to a byte on its own: 300.5 becomes 255 and -3 becomes 0, so the sum is
    // 255.
    EXPECT_EQ(Run<int64_t>("keeper.sign = {300.5, -3}; return keeper.sign[1] + keeper.sign[2]"), 255);
    // A byte above 127 keeps its bits in a signed type.
    EXPECT_EQ(FromValue<int8_t>(Value(int64_t{0xe4})), static_cast<int8_t>(0xe4));
}

TEST_F(Scripts, NativeListsAndMapsAreEditedInPlace) {
    keeper->ids = {5, 6, 7};
    // The standard table functions work on the native list. From 5 6 7 the edits give 5 6 7 8,
    // then 4 5 6 7 8, then 4 6 7 8, then 4 6 7 8 1, which is sorted. The two loops cancel out only
    // if ipairs and pairs visit the same items under the same indices.
    EXPECT_TRUE(Run<bool>(R"(
        local ids = keeper.Ids
        assert(#ids == 3 and ids[1] == 5 and ids[3] == 7 and ids[0] == nil and ids[4] == nil)
        table.insert(ids, 8) table.insert(ids, 1, 4) table.remove(ids, 2) ids[#ids + 1] = 1
        table.sort(ids)
        assert(table.concat(ids, ' ') == '1 4 6 7 8')
        local sum = 0
        for i, id in ipairs(ids) do sum = sum + i * id end
        for i, id in pairs(ids) do sum = sum - i * id end
        return sum == 0)"));
    EXPECT_EQ(keeper->ids, (std::vector<int32_t>{1, 4, 6, 7, 8}));
    EXPECT_NE(FailureOf("keeper.FixedIds[1] = 2").find("only be read"), std::string::npos);
    // Writing one past the end appends, as ids[#ids + 1] did above, but index 9 in a list of five
    // would leave a gap and fails. Reading outside the list just gives nil.
    EXPECT_NE(FailureOf("keeper.Ids[9] = 2").find("out of range"), std::string::npos);
    EXPECT_NE(FailureOf("keeper.Ids[1] = 'x'").find("expected number"), std::string::npos);
    EXPECT_NE(FailureOf("return keeper.Ids.x").find("whole numbers"), std::string::npos);

    // The value 1 << 40 needs 64 bits. The map is walked in key order, so 1 comes first and
    // removes 3 before the loop gets there; iteration has to survive that. Assigning nil removes
    // an entry.
    EXPECT_TRUE(Run<bool>(R"(
        local prices = keeper.prices
        prices[3] = 1 << 40; prices[1] = 10; prices[2] = 20; prices[2] = nil
        local text = ''
        for id, price in pairs(prices) do
            text = text .. id .. '=' .. price .. ';'
            prices[3] = nil   -- removed on the way
        end
        return text == '1=10;' and #prices == 1 and prices[9] == nil)"));
    // The read of prices[9] must not have added an entry, as operator[] of a std::map would.
    EXPECT_EQ(keeper->prices, (std::map<int32_t, int64_t>{{1, 10}}));

    // Tables fill typed lists and maps. A list that is absent is nil.
    Run("keeper.prices = {[7] = 1, [8] = 2}; keeper.items = {Native.shop.Item(1), Native.shop.Item(2)}");
    EXPECT_EQ(keeper->prices.size(), 2u);
    // Index 1 counts from zero here, so this is the second item of the script's table.
    EXPECT_EQ(keeper->items.at(1)->id, 2);
    EXPECT_TRUE(
        Run<bool>("local none = keeper.window == nil; keeper.window = {}; return none and #keeper.window == 0"));
    EXPECT_EQ(Run<int>("keeper.window[1] = 4 return keeper.window[1]"), 4);
}

TEST_F(Scripts, MethodsAcceptTablesAndNativeLists) {
    keeper->ids = {1};
    // 2.9 is cut to 2, and 2 - 1 leaves 1 above 2^60. A sum kept in a double would lose that 1.
    EXPECT_EQ(Run<int64_t>("return keeper:Total{1 << 60, 2.9, -1}"), (int64_t{1} << 60) + 1);
    // Fill appends 42. Given the native list it changes that list, which grows from one item to
    // two; given a table it fills a new list, so 42 stands third after 1 and 2.
    EXPECT_EQ(Run<int>("keeper:Fill(keeper.Ids) return #keeper.Ids"), 2) << "by reference";
    EXPECT_EQ(Run<int>("return keeper:Fill({1, 2})[3]"), 42) << "a new list comes back";
    EXPECT_EQ(Run<int>("return keeper:Fill()[1]"), 42);
    EXPECT_EQ(Run<Vec2>("return keeper:Shift{{x = 1, y = 2}, Native.engine.Vec2(3, 4)}"), (Vec2{4, 6}));
    EXPECT_NE(FailureOf("keeper:Total{1, 'two'}").find("shop.Keeper.Total: expected number, got text"),
              std::string::npos);
}

TEST_F(Scripts, NestedReferencesNeverDangle) {
    keeper->branches.resize(2);
    // The references are kept in globals so that the scripts below can use them after the native
    // side has changed. A write to floors has to reach the item through first, down into keeper's
    // own list.
    Run(R"(
        first = keeper.branches[1]
        floors = first.floors
        second = keeper.branches[2]
        first.street = 'Long Road'
        floors[1] = 3
        keeper.address = first)");
    EXPECT_EQ(keeper->branches[0].street, "Long Road");
    EXPECT_EQ(keeper->address.floors, (std::vector<int32_t>{3}));
    keeper->branches.reserve(100);  // the items move
    // The vector has new storage now, so an address remembered earlier would be invalid. The write
    // must find the item again from its owner, and floors then holds 3 and 4.
    EXPECT_EQ(Run<int>("floors[2] = 4 return #floors"), 2);
    keeper->branches.pop_back();
    // The second item no longer exists, so its reference fails instead of reading old memory. The
    // same holds below for floors once the object that owns everything is destroyed.
    EXPECT_THROW(scripts.Run("return second.street"), ObjectDestroyed);
    runtime.DestroyNow(object);
    EXPECT_THROW(scripts.Run("floors[1] = 1"), ObjectDestroyed);
}

TEST_F(Scripts, EachObjectHasSingleScriptValue) {
    Run("kept = {[keeper] = 'same'}; item = Native.shop.Item(1); keeper.items[1] = item");
    Run("collectgarbage()");
    // A table finds an object key by identity, so GetComponent must hand out the very value that
    // was used as the key, even after a collection.
    EXPECT_EQ(Run<std::string>("return kept[keeper.gameObject:GetComponent(Native.shop.Keeper)]"), "same");
    // rawequal ignores an __eq metamethod, so this passes only if both are one and the same value.
    EXPECT_TRUE(Run<bool>("return rawequal(item, keeper.items[1])"));
    // A record that scripts keep outlives its replacement.
    keeper->items.clear();
    Run("collectgarbage()");
    EXPECT_EQ(Run<int>("return item.id"), 1);
    EXPECT_EQ(Run<std::string>("return tostring(keeper)"), "shop (shop.Keeper)");
}

// A script's variables and tables go on with the transform of an object that becomes a rectangle.
TEST_F(Scripts, ConvertedTransformKeepsScriptReferences) {
    // One object is only read before the change and the other is written to, so both kinds of
    // earlier use are covered.
    for (const char* name : {"read", "written"}) scripts.Globals()->Set(name, runtime.Create(name));
    Run("place, names = read.transform, {[read.transform] = 'same'} written.transform.localScale = {x = 2, y = 2, z = "
        "2}");
    EXPECT_TRUE(Run("return place.pivot").IsNone());
    // Adding an Image makes the object's transform a RectTransform. The variable place was set
    // before that and must now show the new fields.
    Run("for _, it in ipairs({read, written}) do it:AddComponent(Native.engine.Image) end");
    EXPECT_EQ(Run<Vec2>("return place.pivot"), Vec2(0.5f, 0.5f));
    EXPECT_EQ(Run<std::string>("return names[read:GetComponent(Native.engine.RectTransform)]"), "same");
    EXPECT_EQ(Run<Vec2>("written.transform.sizeDelta = {x = 30, y = 20} return written.transform.sizeDelta"),
              Vec2(30, 20));
    // The scale was written before the change and has to be carried over.
    EXPECT_EQ(Run<Vec3>("return written.transform.localScale"), Vec3(2, 2, 2));
    EXPECT_TRUE(Run("return keeper.transform.pivot").IsNone()) << "other transforms stay what they are";
}

}  // namespace
}  // namespace shop
