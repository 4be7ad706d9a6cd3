// Templates from files: every kind of field, references, other templates inside, and what is wrong in a file.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/assets/TextAsset.h"
#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/scene/ContentFiles.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Each value is a bit of its own, so a file can combine several: Wild and Sly give 2 | 4 = 6.
enum class Mood : int32_t { Calm = 1, Wild = 2, Sly = 4 };

class Body;

// A plain struct with a reference in it, such as the action of a button.
struct Binding {
    static void Describe(Type<Binding>& type) { type.Fields<&Binding::target, &Binding::method>(); }
    Ref<Component> target;
    std::string method;
};

// Being a Record, it is held through Ptr, whereas a Binding lies in its vector by value. That lets
// a list of Loot also hold a RareLoot, which an entry asks for with "class".
struct Loot : Record {
    static void Describe(Type<Loot>& type) { type.Constructor<>().Fields<&Loot::item, &Loot::owner>(); }
    int32_t item = 0;
    Ref<SceneObject> owner;
};

struct RareLoot : Loot {
    static void Describe(Type<RareLoot>& type) { type.Base<Loot>().Constructor<>().Fields<&RareLoot::chance>(); }
    float chance = 0;
};

class Body : public Component {
public:
    // Lists what can be named from outside. Content files may set the plain fields, and height
    // because it is marked as settable. A file that names hits is told that there is no such
    // field, as hits is for scripts only.
    static void Describe(Type<Body>& type) {
        type.Base<Component>()
            .Fields<&Body::strong, &Body::level, &Body::layers, &Body::speed, &Body::title, &Body::mood, &Body::offset,
                    &Body::turn, &Body::color, &Body::area, &Body::curve, &Body::gradient, &Body::script, &Body::shot,
                    &Body::hand, &Body::friendBody, &Body::bindings, &Body::loot, &Body::points, &Body::absent,
                    &Body::prices>()
            .Property("height", &Body::Height, &Body::SetHeight)
            .SettableInContent()
            .ScriptOnlyFields<&Body::hits>();
    }
    float Height() const { return height_; }
    void SetHeight(float height) { height_ = height; }

    bool strong = false;
    uint8_t level = 0;
    int32_t layers = -1;
    float speed = 1;
    std::string title;
    Mood mood = Mood::Calm;
    // The defaults differ from zero so that a file which sets y alone shows whether x and z are
    // left as they were.
    Vec3 offset{7, 8, 9};
    Quat turn;
    Color color;
    Rect area;
    Ptr<Curve> curve;
    Ptr<Gradient> gradient;
    Ptr<TextAsset> script;
    Ptr<Template> shot;
    Ref<SceneObject> hand;
    Ref<Body> friendBody;
    std::vector<Binding> bindings;
    std::vector<Ptr<Loot>> loot;
    std::vector<Vec2> points;
    // Keeps a missing list apart from an empty one: without the field it stays nullopt, while []
    // gives an empty vector.
    std::optional<std::vector<int32_t>> absent;
    std::map<std::string, int32_t> prices;
    int32_t hits = 0;

private:
    float height_ = 0;
};

class Templates : public testing::Test {
protected:
    // Files name classes by text, so the types have to be known before a template is read; an
    // unknown name is reported as a missing class.
    Templates() { runtime.Types().Add<Body>().Add<Loot>().Add<RareLoot>(); }

    Runtime runtime;
    ContentFiles files;
};

TEST_F(Templates, FillEveryKindOfField) {
    files["Lua/a.lua"] = "return 1";
    files["shot.template"] = "{}";
    files["wave.curve"] = R"({"keys": [[0, 0], [1, 2]], "loops": true})";
    // Between them, wolf and its children use every field of Body that content can set. References
    // appear in several forms: a path to an object, a path with the class of a component, "." for
    // the object itself and "/" for the root.
    files["Animation/wolf.template"] = R"({
        // The body of a wolf.
        "tag": "monster", "layer": "UI", "active": false,
        "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": 2,
        "components": [{
            "class": "Body", "enabled": false,
            "strong": true, "level": 200, "layers": ["Default", "wall"], "speed": 3, "title": "Wolf", "mood": ["Wild", "Sly"],
            "offset": {"y": 5}, "turn": [0, 180, 0], "color": "#FF000080", "area": [1, 2, 3, 4],
            "curve": [[0, 1], [2, 3]], "gradient": [[0, "#000000"], [1, [1, 1, 1]]],
            "script": "Lua/a.lua", "shot": "shot.template", "height": 1.5,
            "hand": "Arm/Hand", "friendBody": "Arm",
            "bindings": [{"target": "Arm:Body", "method": "Bark"}, {"target": ".:Body", "method": "Howl"}],
            "loot": [{"item": 3, "owner": "/"}, {"class": "RareLoot", "item": 4, "chance": 0.5}],
            "points": [[1, 2], [3, 4]], "prices": {"fur": 12}
        }],
        "children": [
            {"name": "Arm", "components": [{"class": "Body", "curve": "wave.curve", "absent": []}],
             "children": [{"name": "Hand", "components": [{"class": "Body", "friendBody": "."}]}]}
        ]
    })";
    auto wolf = files.Read<Template>("Animation/wolf.template");
    ASSERT_THAT(files.TakeProblems(), IsEmpty());
    ASSERT_TRUE(wolf);
    EXPECT_EQ(wolf->Name(), "wolf");
    SceneObject* root = wolf->Root();
    // Neither the template nor its root is given a name in the file, so both take it from the file
    // name, without folder and extension.
    EXPECT_EQ(root->Name(), "wolf");
    EXPECT_EQ(root->Tag(), "monster");
    EXPECT_EQ(root->Layer(), 5);
    EXPECT_FALSE(root->ActiveSelf());
    EXPECT_EQ(root->GetTransform().LocalPosition(), (Vec3{1, 2, 3}));
    // 90 degrees about y turn the forward axis from z to x.
    EXPECT_TRUE(NearlyEqual(root->GetTransform().ForwardAxis(), Vec3{1, 0, 0}));
    // A single number scales all three axes.
    EXPECT_EQ(root->GetTransform().LocalScale(), (Vec3{2, 2, 2}));
    EXPECT_EQ(runtime.ObjectCount(), 0u) << "nothing of a template is in the game";

    // A copy has the same values, and refers to its own parts.
    SceneObject* copy = runtime.Copy(root);
    // The same checks run on the template and on its copy. References are compared with parts of
    // the tree at hand, so a copy that still pointed into the template would fail in the second
    // round.
    for (SceneObject* tree : {root, copy}) {
        Body* body = tree->GetComponent<Body>();
        ASSERT_TRUE(body);
        EXPECT_FALSE(body->Enabled());
        EXPECT_TRUE(body->strong);
        EXPECT_EQ(body->level, 200);
        // Each layer name sets the bit of its number: Default is 0 and wall is 2, so 1 + 4 =
        // 0b101. The default of -1 has all bits set and is replaced, not added to.
        EXPECT_EQ(body->layers, 0b101);
        EXPECT_EQ(body->speed, 3);
        EXPECT_EQ(body->title, "Wolf");
        EXPECT_EQ(static_cast<int>(body->mood), 6);
        EXPECT_EQ(body->offset, (Vec3{7, 5, 9})) << "what is not told stays as it is";
        EXPECT_TRUE(NearlyEqual(body->turn * Vec3{0, 0, 1}, Vec3{0, 0, -1}));
        EXPECT_EQ(body->color, (Color{1, 0, 0, 128 / 255.0f}));
        EXPECT_EQ(body->area, (Rect{1, 2, 3, 4}));
        // Halfway between the keys (0, 1) and (2, 3) the value is 2.
        EXPECT_FLOAT_EQ(body->curve->Evaluate(1), 2);
        EXPECT_EQ(body->gradient->Evaluate(0.5f), (Color{0.5f, 0.5f, 0.5f, 1}));
        EXPECT_EQ(body->script->Text(), "return 1");
        EXPECT_EQ(body->shot->Root()->Name(), "shot");
        EXPECT_EQ(body->Height(), 1.5f);
        SceneObject* arm = tree->Children().at(0);
        EXPECT_EQ(body->hand, arm->Children().at(0));
        // The path names just the object; the type of the field picks the Body on it. A Binding's
        // target may be any component, which is why its paths name the class after a colon.
        EXPECT_EQ(body->friendBody, arm->GetComponent<Body>());
        ASSERT_EQ(body->bindings.size(), 2u);
        EXPECT_EQ(body->bindings[0].target, arm->GetComponent<Body>());
        EXPECT_EQ(body->bindings[1].target, body);
        EXPECT_EQ(body->bindings[1].method, "Howl");
        ASSERT_EQ(body->loot.size(), 2u);
        EXPECT_EQ(body->loot[0]->owner, tree);
        EXPECT_EQ(body->loot[1].As<RareLoot>()->chance, 0.5f);
        EXPECT_EQ(body->points, (std::vector<Vec2>{{1, 2}, {3, 4}}));
        EXPECT_EQ(body->prices, (std::map<std::string, int32_t>{{"fur", 12}}));
        EXPECT_EQ(body->absent, std::nullopt);
        EXPECT_EQ(arm->GetComponent<Body>()->absent, std::vector<int32_t>()) << "empty is not absent";
        // This curve came from a file of its own, the root's from a list inside the template. Both
        // ways fill the same field.
        EXPECT_TRUE(arm->GetComponent<Body>()->curve->Loops());
    }
    // Assets are shared between a template and its copies, unlike objects and components, which
    // are made anew.
    EXPECT_EQ(copy->GetComponent<Body>()->script, root->GetComponent<Body>()->script);
}

TEST_F(Templates, NestedTemplatesAcceptChanges) {
    files["button.template"] = R"({
        "name": "Button", "position": [1, 0, 0],
        "components": [{"class": "Body", "title": "plain", "speed": 4}, {"class": "Body", "title": "second"}],
        "children": [{"name": "Label", "components": [{"class": "Body", "title": "Text"}]}]
    })";
    // Uses the button twice: once as it is, and once with a new name, changed components, a change
    // to a child and a child added.
    files["panel.template"] = R"({
        "components": [{"class": "Body", "friendBody": "Ok/Label"}],
        "children": [
            {"template": "button.template"},
            {"template": "button.template", "name": "Ok", "active": false,
             "components": [{"class": "Body", "title": "mine"}],
             "changes": {"Label": {"name": "Text", "components": [{"class": "Body", "title": "OK"}]}},
             "children": [{"name": "Icon"}]}
        ]
    })";
    auto panel = files.Read<Template>("panel.template");
    // References are looked up after the changes have been made. By then Label is called Text, so
    // its old path leads nowhere.
    EXPECT_THAT(files.TakeProblems(),
                ElementsAre("panel.template: panel Body.friendBody: line 2: there is no object Ok/Label"))
        << "the change renamed it";
    auto buttons = panel->Root()->Children();
    ASSERT_EQ(buttons.size(), 2u);
    EXPECT_EQ(buttons[0]->Name(), "Button");
    EXPECT_EQ(buttons[1]->Name(), "Ok");
    EXPECT_EQ(buttons[1]->GetTransform().LocalPosition().x, 1);
    auto bodies = buttons[1]->GetComponents<Body>();
    // Naming the class again changes the first Body that the button already has and doesn't add a
    // third. What isn't mentioned, such as the speed of 4, stays.
    ASSERT_EQ(bodies.size(), 2u);
    EXPECT_EQ(bodies[0]->title, "mine");
    EXPECT_EQ(bodies[0]->speed, 4);
    EXPECT_EQ(bodies[1]->title, "second");
    EXPECT_EQ(buttons[1]->GetTransform().FindChild("Text")->GetComponent<Body>()->title, "OK");
    EXPECT_TRUE(buttons[1]->GetTransform().FindChild("Icon"));
    // Changes apply to one use of the template. If they reached the button itself, its other use
    // would read OK as well.
    EXPECT_EQ(buttons[0]->GetTransform().FindChild("Label")->GetComponent<Body>()->title, "Text");
}

TEST_F(Templates, ErrorsNameFileAndLine) {
    files["wrong.template"] = R"({
        "colour": 1,
        "children": [{
            "name": "Arm", "layer": "groud",
            "components": [
                {"class": "Bodie"},
                {"class": "Body", "speeed": 1, "hits": 2,
                 "speed": "fast",
                 "level": 300,
                 "mood": "Angry",
                 "points": [[1, 2],
                            [1, 2, 3]],
                 "bindings": [{"target": "Leg"}], "friendBody": [1, 0, 2],
                 "script": "Lua/none.lua",
                 "shot": "wave.curve",
                 "title": "still read"}
            ]
        }]
    })";
    // An empty list is a valid curve, so the complaint about shot is about the kind of asset and
    // not about this file's content.
    files["wave.curve"] = "[]";
    auto wrong = files.Read<Template>("wrong.template");
    EXPECT_THAT(
        files.TakeProblems(),
        ElementsAre("wrong.template: wrong: line 2: an object has no field colour",
                    "wrong.template: wrong/Arm: line 4: there is no layer \"groud\"",
                    "wrong.template: wrong/Arm: line 6: there is no class Bodie",
                    "wrong.template: wrong/Arm Body: line 7: Body has no field speeed",
                    "wrong.template: wrong/Arm Body: line 7: Body has no field hits",
                    "wrong.template: wrong/Arm Body.speed: line 8: a text where a number should be",
                    "wrong.template: wrong/Arm Body.level: line 9: 300 is out of range",
                    "wrong.template: wrong/Arm Body.mood: line 10: Mood can't be \"Angry\"; it can be Calm, Wild, Sly",
                    "wrong.template: wrong/Arm Body.points[1]: line 12: this has 3 values, but can have 2 at most",
                    "wrong.template: wrong/Arm Body.bindings[0].target: line 13: there is no object Leg",
                    "wrong.template: wrong/Arm Body.friendBody: line 13: an array where the path of an object should "
                    "be, such as \"Frame/Ok\"",
                    "wrong.template: wrong/Arm Body.script: line 14: there is no Lua/none.lua",
                    "wrong.template: wrong/Arm Body.shot: line 15: wave.curve is no Template"));
    EXPECT_EQ(wrong->Root()->Children().at(0)->GetComponent<Body>()->title, "still read");

    // Now the whole file is refused and null comes back. The text ends too early here; in the next
    // two files the children or the position have the wrong form.
    files["broken.template"] = "{\n\"name\": ";
    EXPECT_FALSE(files.Read("broken.template"));
    EXPECT_THAT(files.TakeProblems(), ElementsAre(testing::StartsWith("broken.template: line 2, column")));
    files["shape.template"] = "{\n\"children\": {}}";
    EXPECT_FALSE(files.Read("shape.template"));
    EXPECT_THAT(files.TakeProblems(), ElementsAre("shape.template: line 2: an object where an array should be"));
    files["place.template"] = "{\n\"position\": \"26.4, 1.7, 52\"}";
    EXPECT_FALSE(files.Read("place.template"));
    EXPECT_THAT(files.TakeProblems(),
                ElementsAre("place.template: line 2: a text where a list of 3 numbers should be, such "
                            "as [1, 2, 3]"));
    // Letting go of a template that was read with mistakes must leave a runtime that can still run
    // a frame.
    wrong = nullptr;
    runtime.Step(0);
}

TEST_F(Templates, ReleasedTemplateKeepsItsCopies) {
    files["a.template"] = "{}";
    auto made = files.Read<Template>("a.template");
    Ref<SceneObject> root = made->Root(), copy = runtime.Copy(made->Root());
    // Release destroys the template's objects at once, even though made still refers to it. From
    // then on made counts as null in a test, and Root gives null. The copy belongs to the game and
    // lives on.
    made->Release();
    EXPECT_FALSE(made);
    EXPECT_FALSE(root);
    EXPECT_EQ(made->Root(), nullptr);
    EXPECT_TRUE(copy);
}

}  // namespace
}  // namespace engine
