// The events that objects of the UI get from touches, the mouse and keys.
#include "engine/ui/PointerInput.h"

#include "engine/ui/Button.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiScene.h"

namespace engine {
namespace {

using Lines = std::vector<std::string>;

// Notes every event that reaches its object.
class Listener : public EventTrigger {
public:
    static void Describe(Type<Listener>& type) { type.Base<EventTrigger>(); }
    void OnPointerEnter(PointerEvent&) override { Note("enter"); }
    void OnPointerExit(PointerEvent&) override { Note("exit"); }
    void OnPointerDown(PointerEvent&) override { Note("down"); }
    void OnPointerUp(PointerEvent&) override { Note("up"); }
    void OnPointerClick(PointerEvent& event) override {
        Note("click");
        // Names the object that was actually hit, which may be a child of the one that handles the
        // click.
        pressHit = event.pressHit->Name();
    }
    void OnBeginDrag(PointerEvent&) override { Note("begin"); }
    void OnDrag(PointerEvent& event) override {
        Note("drag");
        // Adds up the movement of all drag events, so that a test can tell how much of the
        // finger's way was reported.
        totalMovement += event.movement;
    }
    void OnEndDrag(PointerEvent&) override { Note("end"); }
    void OnDrop(PointerEvent& event) override { Note("drop of " + event.dragged->Name()); }
    void OnScroll(PointerEvent&) override { Note("scroll"); }
    void OnSelect() override { Note("select"); }
    void OnDeselect() override { Note("deselect"); }
    // Counted and not noted, since it arrives again at every step while the object is selected and
    // would flood the journal.
    void OnUpdateSelected() override { ++updates; }
    // Only straight up is told apart; all other directions are noted alike.
    void OnMove(AxisEvent& event) override { Note(event.direction == Vec2{0, 1} ? "move up" : "move"); }
    void OnSubmit() override { Note("submit"); }
    void OnCancel() override { Note("cancel"); }
    void Note(const std::string& what) { Journal().push_back(Owner().Name() + " " + what); }
    // All listeners write to one list, so the order of events is kept across objects too. That
    // lets a test see, for example, that a drop on one object comes before the end of the drag on
    // another.
    static Lines& Journal() {
        struct Storage {
            Lines lines;
        };
        return Shared<Storage>().lines;
    }

    std::string pressHit;
    Vec2 totalMovement;
    int updates = 0;
};

class PointerEvents : public UiScene {
protected:
    // The listener needs an image on its object: the image gives it an area that can be hit.
    Listener* AddListener(const char* name, Vec2 position, Vec2 size, Transform* parent = nullptr) {
        return AddImage(name, position, size, parent)->Owner().AddComponent<Listener>();
    }
    // Empties the journal as well, so some tests call it only to discard the events of their
    // preparation.
    Lines TakeEvents() { return std::exchange(Listener::Journal(), {}); }
    // Reports the key down and up before any step, so a press shorter than a frame must not get
    // lost. Each call takes two steps, which tests that count updates have to allow for.
    void PressKey(Key key) {
        runtime.Shared<Input>().ReportKey(key, true);
        runtime.Shared<Input>().ReportKey(key, false);
        runtime.Step(0.02);
        runtime.Step(0.02);
    }
};

TEST_F(PointerEvents, TapClicksUnlessCancelled) {
    AddListener("a", {}, {100, 100});
    Tap({});
    // The exit comes last: a lifted finger is over nothing, unlike a mouse, which stays where it
    // is.
    EXPECT_EQ(TakeEvents(), (Lines{"a enter", "a select", "a down", "a up", "a click", "a exit"}));
    // A touch beside everything takes the selection away, which leads to the single event below.
    Tap({200, 0});
    EXPECT_EQ(TakeEvents(), (Lines{"a deselect"}));
    Touch(TouchPhase::Began, {});
    // A cancelled touch still releases what it pressed, so that nothing stays held down, but it
    // doesn't click.
    Touch(TouchPhase::Cancelled, {});
    EXPECT_EQ(TakeEvents(), (Lines{"a enter", "a select", "a down", "a up", "a exit"})) << "the system took the finger";
}

TEST_F(PointerEvents, EventsReachNearestAncestorWithHandler) {
    Listener* panel = AddListener("panel", {}, {300, 300});
    Image* plain = AddImage("plain", {}, {50, 50}, &panel->GetTransform());
    Image* button = AddImage("button", {100, 0}, {50, 50}, &panel->GetTransform());
    int clicks = 0;
    button->Owner().AddComponent<Button>()->onClick->Add(Callback<void()>([&] { ++clicks; }));
    // The touch hits the plain image, which handles nothing. The events go up to the panel, and
    // pressHit still names the image.
    Tap({});
    EXPECT_EQ(TakeEvents(),
              (Lines{"panel enter", "panel select", "panel down", "panel up", "panel click", "panel exit"}));
    EXPECT_EQ(panel->pressHit, "plain");
    Tap({100, 0});
    EXPECT_EQ(TakeEvents(), (Lines{"panel enter", "panel exit"})) << "press and click stay with the button";
    EXPECT_EQ(clicks, 1);
    // Without an enabled handler on the button, the press goes on to the panel again. There are
    // five events and not six because the panel is still selected from its first tap.
    button->GetComponent<Button>()->SetEnabled(false);
    runtime.Step(1);
    Tap({100, 0});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(TakeEvents().size(), 5u) << "a disabled handler is none";
    // An image that takes no hits lets the touch through, so now the panel itself is hit.
    plain->takesHits = false;
    Tap({});
    EXPECT_EQ(panel->pressHit, "panel");
}

TEST_F(PointerEvents, MovedPressBecomesDrag) {
    Listener* a = AddListener("a", {}, {100, 100});
    AddListener("b", {200, 0}, {100, 100});
    Touch(TouchPhase::Began, {});
    TakeEvents();
    Touch(TouchPhase::Moved, {6, 0});  // ten pixels at a height of 1080 are 6.7 here
    EXPECT_EQ(TakeEvents(), Lines{});
    // This is past the threshold of 6.7, so the drag begins and reports its first movement at
    // once. The finger that then rests adds no event.
    Touch(TouchPhase::Moved, {8, 0});
    Touch(TouchPhase::Stationary, {8, 0});
    EXPECT_EQ(TakeEvents(), (Lines{"a begin", "a drag"}));
    // Enter and exit follow what lies under the finger, while the drag stays with the object that
    // was pressed.
    Touch(TouchPhase::Moved, {200, 0});
    EXPECT_EQ(TakeEvents(), (Lines{"a exit", "b enter", "a drag"}));
    // The six pixels before the threshold aren't reported: 8 - 6 = 2 and 200 - 8 = 192 make 194.
    EXPECT_EQ(a->totalMovement, (Vec2{194, 0}));
    // The release goes to the pressed object first, then the drop to the object below the finger,
    // and only then does the drag end. A receiver of the drop can thus still rely on a running
    // drag.
    Touch(TouchPhase::Ended, {200, 0});
    EXPECT_EQ(TakeEvents(), (Lines{"a up", "b drop of a", "a end", "b exit"}));

    Touch(TouchPhase::Began, {});
    // Goes past the threshold and back to the start. Once a press has become a drag, it stays one.
    Touch(TouchPhase::Moved, {50, 0});
    Touch(TouchPhase::Moved, {});
    TakeEvents();
    Touch(TouchPhase::Ended, {});
    EXPECT_EQ(TakeEvents(), (Lines{"a up", "a drop of a", "a end", "a exit"})) << "no click, though it came back";
}

TEST_F(PointerEvents, SlidingFingerClicksWithoutDragHandler) {
    int clicks = 0;
    AddImage("button", {}, {200, 100})->Owner().AddComponent<Button>()->onClick->Add(Callback<void()>([&] {
        ++clicks;
    }));
    // The button covers x from -100 to 100. The finger slides 100 pixels but ends on it, and since
    // nothing here handles drags, the press is still a click.
    Touch(TouchPhase::Began, {-50, 0});
    Touch(TouchPhase::Moved, {50, 0});
    Touch(TouchPhase::Ended, {50, 0});
    EXPECT_EQ(clicks, 1);
    Touch(TouchPhase::Began, {50, 0});
    Touch(TouchPhase::Moved, {150, 0});
    Touch(TouchPhase::Ended, {150, 0});
    EXPECT_EQ(clicks, 1) << "released beside it";
}

// A player may touch twice when nothing seems to happen. The second touch doesn't press a button that the first one has
// uncovered.
TEST_F(PointerEvents, SecondTapIgnoresUncoveredButton) {
    int below = 0, beside = 0, above = 0;
    // Each button counts into the variable it is given. The variable is held by reference, so it
    // has to outlive the button.
    auto add = [&](Vec2 position, int& clicks) {
        auto* button = AddImage("button", position, {100, 40})->Owner().AddComponent<Button>();
        button->onClick->Add(Callback<void()>([&] { ++clicks; }));
        return button;
    };
    add({}, below);
    // The buttons are 40 high: this one covers y from 22 to 62, and those at the centre cover -20
    // to 20. A touch at 18 hits the centre and one at 24 hits the neighbour, although they are
    // only six pixels apart.
    add({0, 42}, beside);
    Button* window = add({}, above);
    // Closes the window at its third click and uncovers the button that lies at the same place.
    window->onClick->Add(Callback<void()>([&] { window->Owner().SetActive(above < 3); }));
    // Three touches are clicks of the window. The fourth comes right after it has closed and must
    // not reach the button below.
    for (int touch = 0; touch < 4; ++touch) Tap({0, 18});
    EXPECT_EQ(above, 3) << "the same one at each touch";
    EXPECT_EQ(below, 0);
    // After half a second the place is free again, so the next touch counts for the button below.
    runtime.Step(0.5);
    Tap({0, 18});
    Tap({0, 24});
    EXPECT_EQ(below, 1);
    EXPECT_EQ(beside, 1) << "its neighbour, however near";

    // A list is filled anew by each touch. Its next row can be pressed at once, too.
    int chosen = 0;
    std::vector<Button*> rows;
    // Replaces all rows, and is itself what each new row calls when clicked. The old list is
    // emptied before the new rows are added. The rows are removed with Destroy and not DestroyNow,
    // because the clicked row is still in its own callback.
    std::function<void()> fill = [&] {
        for (Button* row : std::exchange(rows, {})) runtime.Destroy(&row->Owner());
        for (int i = 0; i < 2; ++i) {
            rows.push_back(add({-200, 42.0f * i}, chosen));
            rows.back()->onClick->Add(Callback<void()>(fill));
        }
    };
    fill();
    // Hits the first row, which covers y from -20 to 20. The touch at 24 then hits the second of
    // the new rows, although that row has only just appeared.
    Tap({-200, 18});
    Tap({-200, 24});
    EXPECT_EQ(chosen, 2);

    // Several windows have the same button at one place: each touch closes one of them.
    runtime.Step(0.5);
    int closed = 0;
    for (int i = 0; i < 3; ++i) {
        Button* cross = add({200, 0}, closed);
        // All three bind a method of the same name, whereas the window and the button below it
        // further up have only callbacks. Here the next one may be pressed at once.
        cross->onClick->bindings = {{cross, "SetEnabled"}};
        cross->onClick->Add(Callback<void()>([cross] { cross->Owner().SetActive(false); }));
    }
    for (int touch = 0; touch < 3; ++touch) Tap({200, 0});
    EXPECT_EQ(closed, 3);
    auto* choice = AddImage("choice", {200, 0}, {100, 40})->Owner().AddComponent<Toggle>();
    Tap({200, 0});
    EXPECT_TRUE(choice->IsOn()) << "one more touch takes it back";

    // The world lies behind a question that has closed. For a moment, touches at its place still count as touches of
    // the UI.
    Button* question = add({0, 200}, closed);
    question->onClick->Add(Callback<void()>([&] { question->Owner().SetActive(false); }));
    Tap({0, 200});
    // Asks while the finger is down, since the answer belongs to a running touch. The touch is
    // ended before returning, so calls don't affect each other through a finger left down.
    auto isOverUi = [&](Vec2 position) {
        Touch(TouchPhase::Began, position);
        const bool isOver = runtime.Shared<Input>().FingerOverUi(0);
        Touch(TouchPhase::Ended, position);
        return isOver;
    };
    EXPECT_TRUE(isOverUi({0, 200}));
    // The closed button covered y from 180 to 220, so a touch at 280 was never on it and isn't
    // held back.
    EXPECT_FALSE(isOverUi({0, 280}));
    runtime.Step(0.5);
    EXPECT_FALSE(isOverUi({0, 200}));
}

TEST_F(PointerEvents, ClicksQueueUntilActionFinishes) {
    int above = 0, below = 0;
    auto add = [&](int& clicks) {
        auto* button = AddImage("button", {}, {100, 40})->Owner().AddComponent<Button>();
        button->onClick->Add(Callback<void()>([&] { ++clicks; }));
        return button;
    };
    const Button* behind = add(below);
    Button* busyButton = add(above);
    // A weak reference, because the button is destroyed further down and Wait is still called for
    // it afterwards.
    const Ref<SceneObject> clicked(&busyButton->Owner());
    // Each click makes the button wait for up to ten seconds, as if it had started an action.
    // Clicks that come meanwhile are kept and not handled.
    busyButton->onClick->Add(Callback<void()>([&] { Button::Wait(clicked, 10); }));
    for (int touch = 0; touch < 4; ++touch) Tap({});
    EXPECT_EQ(above, 1) << "the others are kept";
    // Ends the wait and gives the kept clicks three frames. The handler waits again, so just one
    // of them is handled at each call.
    const auto finishAction = [&] {
        Button::Wait(clicked, 0);
        for (int frame = 0; frame < 3; ++frame) runtime.Step(0.02);
        return above;
    };
    EXPECT_EQ(finishAction(), 2);
    EXPECT_EQ(finishAction(), 3);
    // One click of the four is still kept. A rest drops it, and it doesn't come back when the rest
    // is over.
    busyButton->Rest(1);
    EXPECT_EQ(finishAction(), 3) << "what rests has no more of them";
    runtime.Step(1);
    EXPECT_EQ(finishAction(), 3);

    // The first of these clicks brings the count to 4 and starts a wait, and three are kept. The
    // new handler doesn't wait, so all three are handled in one go: 4 + 3 = 7.
    for (int touch = 0; touch < 4; ++touch) Tap({});
    busyButton->onClick->RemoveAll();
    busyButton->onClick->Add(Callback<void()>([&] { ++above; }));
    EXPECT_EQ(finishAction(), 7) << "none of them needs an answer any more";
    busyButton->onClick->Add(Callback<void()>([&] { Button::Wait(clicked, 10); }));
    runtime.Step(0.5);

    // The first click makes 8 and the second is kept. A new button then covers the place, so the
    // kept click is dropped and isn't passed to the cover either.
    Tap({});
    Tap({});
    Button* question = add(below);
    EXPECT_EQ(finishAction(), 8) << "it is covered";
    EXPECT_EQ(below, 0);
    runtime.DestroyNow(&question->Owner());
    runtime.Step(0.5);
    Tap({});
    // Destroys the button while its wait of ten seconds is still running. The place stays taken
    // for that wait: two seconds later the button behind doesn't even show a press.
    runtime.DestroyNow(clicked.Get());
    runtime.Step(2);
    Touch(TouchPhase::Began, {});
    EXPECT_EQ(behind->GetTransform().LocalScale(), (Vec3{1, 1, 1}));
    Touch(TouchPhase::Ended, {});
    // Ends the wait, although the object is gone. The touch right after it is still ignored, and
    // after another half second the button behind works.
    Button::Wait(clicked, 0);
    Tap({});
    EXPECT_EQ(below, 0) << "what has come into its place";
    runtime.Step(0.5);
    Tap({});
    EXPECT_EQ(below, 1);
}

TEST_F(PointerEvents, FingersWorkIndependently) {
    Listener* a = AddListener("a", {}, {100, 100});
    AddListener("b", {200, 0}, {100, 100});
    Touch(TouchPhase::Began, {}, 1);
    Touch(TouchPhase::Began, {200, 0}, 2);
    // Lifting the first finger and removing its object must not disturb the second finger, whose
    // press still ends in a click.
    Touch(TouchPhase::Ended, {}, 1);
    TakeEvents();
    runtime.Destroy(&a->Owner());
    Touch(TouchPhase::Ended, {200, 0}, 2);
    EXPECT_EQ(TakeEvents(), (Lines{"b up", "b click", "b exit"}));
}

TEST_F(PointerEvents, ReleaseAfterTargetIsDestroyedClicksNothing) {
    Listener* a = AddListener("a", {}, {100, 100});
    // Puts b behind a, so the press goes to a and b is uncovered when a is destroyed.
    AddListener("b", {}, {100, 100})->Owner().GetTransform().SetSiblingIndex(0);
    Touch(TouchPhase::Began, {});
    runtime.DestroyNow(&a->Owner());
    TakeEvents();
    Touch(TouchPhase::Ended, {});
    // The finger now lies over b, which gets enter and exit, but neither up nor click.
    EXPECT_EQ(TakeEvents(), (Lines{"b enter", "b exit"})) << "the press was not on b";
}

TEST_F(PointerEvents, MouseHoversScrollsAndClicks) {
    AddListener("a", {}, {100, 100});
    auto& input = runtime.Shared<Input>();
    // Reports are only collected here; the events follow at the next step.
    input.ReportMouse(Pixel({}));
    runtime.Step(0.02);
    EXPECT_EQ(TakeEvents(), Lines{"a enter"});
    EXPECT_TRUE(input.MouseOverUi());
    input.ReportWheel(0.1f);
    runtime.Step(0.02);
    EXPECT_EQ(TakeEvents(), Lines{"a scroll"});
    for (MouseButton button : {MouseButton::Right, MouseButton::Left}) {
        for (bool down : {true, false}) {
            input.ReportButton(button, down);
            runtime.Step(0.02);
        }
        // The right button causes no events. The left one gives no enter, because the mouse was
        // already over the object.
        EXPECT_EQ(TakeEvents(),
                  button == MouseButton::Left ? (Lines{"a select", "a down", "a up", "a click"}) : Lines{});
    }
    input.ReportMouse(Pixel({200, 0}));
    runtime.Step(0.02);
    EXPECT_EQ(TakeEvents(), Lines{"a exit"});
    EXPECT_FALSE(input.MouseOverUi());

    // The mouse counts as finger 0, and doesn't press twice.
    input.SetMouseTouches(true);
    input.ReportMouse(Pixel({}));
    runtime.Step(0.02);
    EXPECT_EQ(TakeEvents(), Lines{"a enter"});
    input.ReportButton(MouseButton::Left, true);
    runtime.Step(0.02);
    // One more step with the button held must not repeat the press.
    runtime.Step(0.02);
    EXPECT_EQ(TakeEvents(), Lines{"a down"}) << "it is still where it was";
    input.ReportButton(MouseButton::Left, false);
    runtime.Step(0.02);
    runtime.Step(0.02);
    EXPECT_EQ(TakeEvents(), (Lines{"a up", "a click"}));
}

TEST_F(PointerEvents, KeysReachSelectedObject) {
    Listener* a = AddListener("a", {}, {100, 100});
    // Nothing is selected yet, so the key reaches nobody.
    PressKey(Key::Return);
    EXPECT_EQ(TakeEvents(), Lines{});
    runtime.Shared<PointerInput>().Select(&a->Owner());
    PressKey(Key::Up);
    PressKey(Key::Return);
    PressKey(Key::Escape);
    EXPECT_EQ(TakeEvents(), (Lines{"a select", "a move up", "a submit", "a cancel"}));
    // Three keys at two steps each, all of them after the selection.
    EXPECT_EQ(a->updates, 6);
    // An object that is no longer active loses the selection at the next step.
    a->Owner().SetActive(false);
    runtime.Step(0.02);
    EXPECT_EQ(runtime.Shared<PointerInput>().Selected(), nullptr);
}

TEST_F(PointerEvents, FailingHandlerDoesNotStopOthers) {
    // Fails in its click handler while a second handler sits on the same object.
    class Broken : public Component, public ClickHandler {
    public:
        static void Describe(Type<Broken>& type) { type.Base<Component>(); }
        void OnPointerClick(PointerEvent&) override { throw std::runtime_error("broken"); }
    };
    Listener* a = AddListener("a", {}, {100, 100});
    // Removes only the listener component; the object and its image stay. A new listener is then
    // added after the broken one, so the failing handler comes first.
    runtime.DestroyNow(a);
    SceneObject& object = root->Child(0)->Owner();
    object.AddComponent<Broken>();
    object.AddComponent<Listener>();
    // Keeps the expected failure out of the log during the tap. The sink is reset right after it,
    // so that later messages are seen again.
    log::SetSink([](Severity, std::string_view) {});
    Tap({});
    log::SetSink({});
    Lines lines = TakeEvents();
    EXPECT_EQ(std::ranges::count(lines, "a click"), 1);
}

// Its methods are listed in Describe, since bindings find them by name. One takes the event and
// the other nothing, and both can be bound.
class Stick : public Component {
public:
    static void Describe(Type<Stick>& type) { type.Base<Component>().Methods<&Stick::OnPull, &Stick::OnLeave>(); }
    void OnPull(PointerEvent& event) { totalMovement += event.movement; }
    void OnLeave() { ++leaveCount; }
    Vec2 totalMovement;
    int leaveCount = 0;
};

TEST_F(PointerEvents, EventTriggerCallsBoundMethods) {
    runtime.Types().Add<Stick>();
    SceneObject& object = AddImage("a", {}, {100, 100})->Owner();
    auto* stick = object.AddComponent<Stick>();
    auto* trigger = object.AddComponent<EventTrigger>();
    // The first binding names a method that doesn't exist. It must not keep the next one, for the
    // same event, from being called.
    trigger->bindings = {{{stick, "Missing"}, EventTrigger::Event::Drag},
                         {{stick, "OnPull"}, EventTrigger::Event::Drag},
                         {{stick, "OnLeave"}, EventTrigger::Event::Up}};
    Touch(TouchPhase::Began, {});
    Touch(TouchPhase::Moved, {30, 0});
    Touch(TouchPhase::Ended, {30, 0});
    // The first move is already past the drag threshold, so its whole length is reported.
    EXPECT_EQ(stick->totalMovement, (Vec2{30, 0}));
    EXPECT_EQ(stick->leaveCount, 1);
    auto* copy = runtime.Copy(&object)->GetComponent<EventTrigger>();
    ASSERT_EQ(copy->bindings.size(), 3u);
    // The copied trigger must call the component on its own object. A target copied as it stands
    // would still move the original.
    EXPECT_EQ(copy->bindings[1].target, copy->GetComponent<Stick>());
}

}  // namespace
}  // namespace engine
