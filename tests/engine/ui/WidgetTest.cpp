// Images, buttons, toggles, sliders, layouts, scroll views and text fields.
#include <gmock/gmock.h>

#include <thread>

#include "engine/io/Files.h"
#include "engine/scene/ContentFiles.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Layout.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiScene.h"

namespace engine {
namespace {

// Checks widgets from the outside: the tests put them on the canvas of UiScene, feed touches, text
// and keys into the input, run frames and compare what was reported or drawn. Widgets adds helpers
// for pictures, and two fixtures built on it hold a ready scroll view and a ready text field.
// CallRecorder counts what buttons and toggles call through bindings by name. The last tests go
// the whole way from a script or a template file to a working panel, for which classes of the
// tests must be known to the runtime before the file is read.
class Widgets : public UiScene {
protected:
    Ptr<Sprite> MakeSprite(int32_t width, int32_t height) {
        // The sprite is a part of a larger texture that starts at x = 50, so its texture
        // coordinates begin at 50 / 200 = 0.25 and a mix-up of sprite and texture is noticed.
        return New<Sprite>(New<Texture>(200, 100), Rect{50, 0, float(width), float(height)});
    }
    // Returns the area that the triangles cover.
    static float CoveredArea(const UiMesh& mesh) {
        float sum = 0;
        for (size_t i = 0; i + 2 < mesh.size(); i += 3) {
            Vec3 a = mesh[i + 1].position - mesh[i].position, b = mesh[i + 2].position - mesh[i].position;
            // Half the cross product is the area of a triangle. The absolute value makes the order
            // of its corners irrelevant, and triangles that overlap count twice.
            sum += std::abs(a.x * b.y - a.y * b.x) / 2;
        }
        return sum;
    }
};

TEST_F(Widgets, ImageDrawsSpriteAsQuad) {
    Image* image = AddImage("image", {}, {100, 60});
    image->SetSprite(MakeSprite(100, 50));
    const UiMesh& mesh = image->GetOrBuildMesh();
    ASSERT_EQ(mesh.size(), 6u);
    std::vector<Vec2> positions, uvs;
    for (const UiVertex& vertex : mesh) {
        positions.push_back({vertex.position.x, vertex.position.y});
        uvs.push_back(vertex.uv);
    }
    // The quad starts at the lower left and goes up first, unlike the quads of a text, which start
    // at the top left.
    EXPECT_EQ(positions, (std::vector<Vec2>{{-50, -30}, {-50, 30}, {50, 30}, {50, 30}, {50, -30}, {-50, -30}}));
    EXPECT_EQ(uvs[0], (Vec2{0.25f, 0}));
    EXPECT_EQ(uvs[2], (Vec2{0.75f, 0.5f}));
    image->SetPreserveAspect(true);
    // The sprite is twice as wide as high, so in 100 by 60 it is 100 by 50, and the top edge falls
    // from 30 to 25.
    EXPECT_EQ(image->GetOrBuildMesh()[2].position, (Vec3{50, 25, 0}));
    image->SetNativeSize();
    EXPECT_EQ(image->Rectangle().Size(), (Vec2{100, 50}));
}

TEST_F(Widgets, FilledImageCoversItsFillAmount) {
    Image* image = AddImage("image", {}, {100, 100});
    image->SetSprite(MakeSprite(100, 100));
    using Fill = Image::Fill;
    for (Fill fill :
         {Fill::FromLeft, Fill::FromRight, Fill::FromBottom, Fill::FromTop, Fill::Clockwise, Fill::CounterClockwise}) {
        image->SetFillDirection(fill);
        for (float amount : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
            image->SetFillAmount(amount);
            // The whole square is 100 * 100, so at 0.25 the triangles must cover 2500, whichever
            // side or corner the filling starts from.
            EXPECT_NEAR(CoveredArea(image->GetOrBuildMesh()), 10000 * amount, 1) << int(fill);
        }
    }
    image->SetFillDirection(Fill::Clockwise);
    // Three tenths of a turn are 108 degrees from the top, which stays within the right half.
    image->SetFillAmount(0.3f);
    for (const UiVertex& vertex : image->GetOrBuildMesh()) {
        EXPECT_GE(vertex.position.x, 0) << "from the top to the right";
        // Filling cuts the picture and doesn't squeeze it: a vertex has the coordinates of its
        // place in the full sprite. At x = 0 that is 0.25 + 50 / 200 = 0.5.
        EXPECT_NEAR(vertex.uv.x, 0.25f + (vertex.position.x + 50) / 200, 1e-5f) << "the picture stays where it is";
    }
    image->SetFillAmount(7);
    EXPECT_EQ(image->FillAmount(), 1);
    image->SetFillAmount(-1);
    EXPECT_EQ(image->FillAmount(), 0);
    // The hit test goes by the rectangle, not by the triangles, of which nothing is left here.
    EXPECT_EQ(HitAt({}).size(), 1u) << "an empty one is still hit";
}

TEST_F(Widgets, RawImagesShowWholeTextures) {
    RawImage* image = Add("image", {}, {10, 10}).Owner().AddComponent<RawImage>();
    auto texture = New<Texture>(4, 4);
    image->SetTexture(texture);
    runtime.Step(0);
    auto pictures = runtime.Shared<Ui>().PaintPictures();
    EXPECT_EQ(pictures[0]->batches.at(0).texture, texture);
    EXPECT_EQ(pictures[0]->corners[2].uv, (Vec2{1, 1}));
}

class CallRecorder : public Component {
public:
    static void Describe(Type<CallRecorder>& type) {
        // Bindings and templates name a method by its text, so it has to be listed here. The two
        // fields are not listed, and a copy of the component starts with them empty.
        type.Base<Component>().Methods<&CallRecorder::RecordCall, &CallRecorder::RecordState>();
    }
    void RecordCall() { ++callCount; }
    void RecordState(bool on) { states.push_back(on); }
    int callCount = 0;
    std::vector<bool> states;
};

TEST_F(Widgets, RefuseChangesFromOtherThreads) {
    auto* image = AddImage("image", {}, {100, 50});
    auto* text = Add("text", {}, {100, 50}).Owner().AddComponent<Text>();
    int refusals = 0;
    // Each refused setter writes one message, which the sink counts. The count is read after join,
    // so the two threads don't touch it at the same time.
    log::SetSink([&](Severity, std::string_view) { ++refusals; });
    std::thread([&] {
        image->SetColor({1, 0, 0, 1});
        image->SetFillAmount(0.5f);
        image->Rectangle().SetSizeDelta({1, 1});
        text->SetText("late news");
    }).join();
    // The sink refers to a local variable and must be taken away before the test ends.
    log::SetSink({});
    EXPECT_EQ(refusals, 4);
    EXPECT_EQ(image->GetColor(), (Color{1, 1, 1, 1}));
    EXPECT_EQ(image->Rectangle().Size(), (Vec2{100, 50}));
    EXPECT_EQ(text->GetText(), "");
}

TEST_F(Widgets, ButtonCallsBindingsAndListeners) {
    SceneObject& object = AddImage("button", {}, {100, 100})->Owner();
    auto* button = object.AddComponent<Button>();
    auto* recorder = object.AddComponent<CallRecorder>();
    // A binding names its target and method and is part of what gets copied, while a listener
    // belongs to this one button. Both run for a tap, hence two calls.
    button->onClick->bindings = {{recorder, "RecordCall"}};
    Callback<void()> listener(recorder, &CallRecorder::RecordCall);
    button->onClick->Add(listener);
    Tap({});
    EXPECT_EQ(recorder->callCount, 2);

    // The copy is made while the button is held down, when the button's own scale may differ from
    // 1.
    Touch(TouchPhase::Began, {});
    SceneObject* copy = runtime.Copy(&object, root);
    EXPECT_EQ(copy->GetTransform().LocalScale(), (Vec3{1, 1, 1})) << "nobody holds the copy";
    // A cancelled touch ends the press without a click, so the count stays at 2.
    Touch(TouchPhase::Cancelled, {});
    // Moved by 200, the two buttons of 100 units no longer overlap and each tap reaches one of
    // them.
    copy->GetTransform().SetLocalPosition({200, 0, 0});
    Tap({200, 0});
    EXPECT_EQ(recorder->callCount, 2) << "a copy keeps its binding to itself and takes no listeners";
    // The copied binding points to the recorder of the copy, which starts at zero and gets this
    // one tap.
    EXPECT_EQ(copy->GetComponent<CallRecorder>()->callCount, 1);

    button->onClick->Remove(listener);
    Tap({});
    EXPECT_EQ(recorder->callCount, 3);
    button->onClick->bindings.clear();
    button->onClick->Add(listener);
    // The listener now refers to a destroyed component. The tap has to pass it over instead of
    // calling it.
    runtime.DestroyNow(recorder);
    Tap({});
}

TEST_F(Widgets, ToggleGroupKeepsSingleToggleOn) {
    RectTransform& tabs = Add("tabs", {}, {});
    std::vector<Toggle*> toggles;
    std::vector<std::string> changes;
    for (int i = 0; i < 3; ++i) {
        Image* image = AddImage("tab", {i * 100.0f, 0}, {50, 50}, &tabs);
        auto* toggle = image->Owner().AddComponent<Toggle>();
        toggle->group = &tabs.Owner();
        toggle->mark = &AddImage("mark", {}, {10, 10}, &image->GetTransform())->Owner();
        // The index is captured by value since the loop changes it; the list is shared, so it
        // shows the order across the toggles.
        toggle->onChange->Add(Callback<void(bool)>(
            [&changes, i](bool on) { changes.push_back(std::to_string(i) + (on ? " on" : " off")); }));
        toggles.push_back(toggle);
    }
    toggles[0]->SetIsOn(true);
    Tap({100, 0});
    // The toggle that was on reports its end before the new one reports its start, and a change
    // made by code is reported like a tap.
    EXPECT_EQ(changes, (std::vector<std::string>{"0 on", "0 off", "1 on"}));
    EXPECT_TRUE(toggles[1]->mark->ActiveSelf());
    EXPECT_FALSE(toggles[0]->mark->ActiveSelf());
    Tap({100, 0});
    EXPECT_TRUE(toggles[1]->IsOn()) << "one of a group stays on";
    // Without a group nothing holds the toggle, so the same tap now turns it off.
    toggles[1]->group = nullptr;
    Tap({100, 0});
    EXPECT_FALSE(toggles[1]->IsOn());
}

TEST_F(Widgets, SlidersFollowTheFinger) {
    Image* track = AddImage("track", {}, {200, 20});
    auto* slider = track->Owner().AddComponent<Slider>();
    slider->handle = &AddImage("handle", {}, {20, 20}, &track->GetTransform())->Rectangle();
    slider->fill = &AddImage("fill", {}, {0, 0}, &track->GetTransform())->Rectangle();
    std::vector<float> reportedValues;
    slider->onChange->Add(Callback<void(float)>([&](float value) { reportedValues.push_back(value); }));
    Touch(TouchPhase::Began, {50, 0});
    // The track reaches from -100 to 100, so the finger at 50 stands at 150 / 200. The width of
    // the handle plays no part in it.
    EXPECT_NEAR(slider->Value(), 0.75f, 1e-3f);
    // The finger has left the track on both axes, but the slider holds it since the press and
    // limits the value to 0.
    Touch(TouchPhase::Moved, {-500, 30});
    EXPECT_EQ(slider->Value(), 0);
    Touch(TouchPhase::Ended, {-500, 30});
    slider->SetValue(0.5f);
    // The three are 0.75, 0 and 0.5: lifting the finger where it was reports nothing, and setting
    // by code does.
    EXPECT_EQ(reportedValues.size(), 3u);
    EXPECT_EQ(slider->handle->LocalPosition().x, 0);
    EXPECT_EQ(slider->fill->Size().x, 100);
    auto* bar = AddImage("bar", {}, {100, 10})->Owner().AddComponent<ProgressBar>();
    Image* filled = AddImage("filled", {}, {100, 10});
    // An image with a fill direction gets the value as its fill amount, whereas the fill of the
    // slider above, which has none, changes its width.
    filled->SetFillDirection(Image::Fill::FromLeft);
    bar->fill = &filled->Rectangle();
    bar->SetValue(2);
    EXPECT_EQ(bar->Value(), 1);
    bar->SetValue(0.25f);
    EXPECT_EQ(filled->FillAmount(), 0.25f);
}

TEST_F(Widgets, LayoutsPlaceTheirActiveChildren) {
    RectTransform& list = Add("list", {}, {250, 400});
    // With the pivot at the top left, child positions count from that corner and go down into
    // negative y.
    list.SetPivot({0, 1});
    auto* layout = list.Owner().AddComponent<Layout>();
    layout->spacing = {10, 5};
    layout->margin = {2, 3};
    std::vector<RectTransform*> items;
    for (float height : {20.0f, 30.0f, 40.0f}) items.push_back(&Add("item", {}, {100, height}, &list));
    auto topLeftCorners = [&] {
        // The layout does its work during a frame, so a step without time is needed before the
        // places are read.
        runtime.Step(0);
        std::vector<Vec2> corners;
        for (RectTransform* item : items) {
            Rect area = item->Area();
            Vec3 position = item->LocalPosition();
            // The area is measured from the item's own pivot, so position plus area gives the
            // corner whatever that pivot is.
            corners.push_back({position.x + area.x, position.y + area.y + area.height});
        }
        return corners;
    };
    // The first item starts at the margin; the next one at -3 - 20 - 5 = -28 and the third at -28
    // - 30 - 5 = -63.
    EXPECT_EQ(topLeftCorners(), (std::vector<Vec2>{{2, -3}, {2, -28}, {2, -63}}));
    items[0]->Owner().SetActive(false);
    // An inactive child takes neither room nor spacing, so the second one moves up to the margin.
    EXPECT_EQ(topLeftCorners()[1], (Vec2{2, -3}));
    items[0]->Owner().SetActive(true);
    layout->kind = Layout::Kind::Row;
    EXPECT_EQ(topLeftCorners(), (std::vector<Vec2>{{2, -3}, {112, -3}, {222, -3}}));
    layout->kind = Layout::Kind::Grid;
    // Two cells and a gap need 210, three would need 320. The second row starts at -3 - 100 - 5 =
    // -108.
    EXPECT_EQ(topLeftCorners(), (std::vector<Vec2>{{2, -3}, {112, -3}, {2, -108}})) << "two cells of 100 fit into 250";
    EXPECT_EQ(items[0]->Size(), (Vec2{100, 100}));
}

// Prepares a window 100 high over content 500 high, which leaves 400 units to scroll. The content
// hangs at its top left corner, so its anchored y is the distance scrolled, while the position of
// the view runs from 1 at the top to 0 at the bottom.
class ScrollViews : public Widgets {
protected:
    ScrollViews() {
        Image* window = AddImage("window", {}, {200, 100});
        view = window->Owner().AddComponent<ScrollView>();
        content = &Add("content", {}, {200, 500}, &window->GetTransform());
        content->SetAnchors({0, 1}, {0, 1});
        content->SetPivot({0, 1});
        view->content = content;
        view->SetPosition({0, 1});
        view->onChange->Add(Callback<void(Vec2)>([this](Vec2 position) { reportedPositions.push_back(position.y); }));
        // The frame lets the view report what the setup changed, and the list is emptied
        // afterwards so that the tests see their own reports alone.
        runtime.Step(0.02);
        reportedPositions.clear();
    }
    void Wait(float seconds) {
        for (float t = 0; t < seconds; t += 0.02f) runtime.Step(0.02);
    }

    ScrollView* view;
    RectTransform* content;
    std::vector<float> reportedPositions;
};

TEST_F(ScrollViews, PositionChangeIsReportedOncePerFrame) {
    EXPECT_EQ(view->Position(), (Vec2{0, 1}));
    content->SetAnchoredPosition({0, 100});
    // Read directly, the position follows the content without a frame: 1 - 100 / 400 = 0.75. The
    // report waits for the frame and thus knows only the last value, 1 - 200 / 400.
    EXPECT_FLOAT_EQ(view->VerticalPosition(), 0.75f);
    content->SetAnchoredPosition({0, 200});
    runtime.Step(0.02);
    runtime.Step(0.02);
    EXPECT_EQ(reportedPositions, std::vector<float>{0.5f});
    view->SetVerticalPosition(0);
    EXPECT_EQ(content->AnchoredPosition(), (Vec2{0, 400}));
    // A script that divides zero by zero gets this value. It must be ignored, as a position that
    // is not a number would spread to the content.
    view->SetVerticalPosition(NAN);
    EXPECT_EQ(content->AnchoredPosition(), (Vec2{0, 400})) << "the share of a row in none";
    // Content smaller than the window leaves nothing to divide by, and the answer is fixed at 1,
    // the top.
    content->SetSize({200, 50});
    EXPECT_EQ(view->VerticalPosition(), 1) << "all of it is to be seen";
}

TEST_F(ScrollViews, DraggedContentKeepsRollingAfterRelease) {
    Touch(TouchPhase::Began, {0, -40});
    // The finger goes 60 units in steps of 10. The step that begins the drag doesn't move the
    // content, so 50 remain.
    for (int y = -30; y <= 20; y += 10) Touch(TouchPhase::Moved, {0, float(y)});
    EXPECT_NEAR(content->AnchoredPosition().y, 50, 0.1f) << "the first ten units began the drag";
    Touch(TouchPhase::Ended, {0, 20});
    Wait(0.3f);
    float rolled = content->AnchoredPosition().y;
    EXPECT_GT(rolled, 70);
    EXPECT_EQ(content->AnchoredPosition().x, 0);
    view->Stop();
    Wait(0.1f);
    EXPECT_EQ(content->AnchoredPosition().y, rolled);
}

TEST_F(ScrollViews, SlippingTapDoesNotStartRolling) {
    Touch(TouchPhase::Began, {0, -40});
    // These 12 units are enough to begin a drag but are not scrolled themselves; the 3 until the
    // release are. Without a roll the content stays there.
    Touch(TouchPhase::Moved, {0, -28});
    Touch(TouchPhase::Ended, {0, -25});
    Wait(0.5f);
    EXPECT_NEAR(content->AnchoredPosition().y, 3, 0.1f);
}

TEST_F(ScrollViews, FlickWithinLongFrameKeepsRolling) {
    auto& input = runtime.Shared<Input>();
    // Press, move and release are reported before a single step, as when one frame takes longer
    // than the gesture. No touch comes after them, so the distance must be made from these alone.
    input.ReportTouch(0, TouchPhase::Began, Pixel({0, -40}));
    for (TouchPhase phase : {TouchPhase::Moved, TouchPhase::Ended}) input.ReportTouch(0, phase, Pixel({0, 20}));
    runtime.Step(0.1);
    runtime.Step(0.1);
    runtime.Step(0.1);
    EXPECT_GT(content->AnchoredPosition().y, 30);
}

TEST_F(ScrollViews, TouchStopsRollingWithoutClick) {
    // The helper leaves the finger on the screen, so each caller decides how long it rests and
    // when it lifts.
    auto fling = [&] {
        Touch(TouchPhase::Began, {0, -40});
        for (int y = -30; y <= 20; y += 10) Touch(TouchPhase::Moved, {0, float(y)});
    };
    fling();
    // The rest of one second has to wear off the speed of the fling, or the release would still
    // start a roll.
    Wait(1);
    float stoppedAt = content->AnchoredPosition().y;
    Touch(TouchPhase::Ended, {0, 20});
    Wait(1);
    EXPECT_NEAR(content->AnchoredPosition().y, stoppedAt, 0.1f) << "the finger had come to rest";
    int clicks = 0;
    // The button sits on the view itself, so the same press may both stop the roll and count as a
    // click.
    view->Owner().AddComponent<Button>()->onClick->Add(Callback<void()>([&] { ++clicks; }));
    fling();
    Touch(TouchPhase::Ended, {0, 20});
    Touch(TouchPhase::Began, {0, 0});
    // The content is read right after the press, and no later frame may move it, neither while the
    // finger rests nor after it lifts.
    stoppedAt = content->AnchoredPosition().y;
    Wait(1);
    Touch(TouchPhase::Ended, {0, 0});
    Wait(1);
    EXPECT_EQ(content->AnchoredPosition().y, stoppedAt);
    EXPECT_EQ(clicks, 0) << "he meant to stop it, not what came along";
    // With nothing rolling, the same touch is an ordinary click.
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Ended, {0, 0});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollViews, FirstFingerControlsScrolling) {
    // The handlers are called directly, so the distance that begins a drag is not needed here and
    // counts from the first unit. The event is returned so that a test can go on with the same
    // finger.
    auto drag = [&](int32_t finger, float from, float to) {
        auto event = New<PointerEvent>();
        event->finger = finger;
        event->pressCamera = camera;
        event->position = Pixel({0, from});
        view->OnBeginDrag(*event);
        event->position = Pixel({0, to});
        view->OnDrag(*event);
        return event;
    };
    auto first = drag(0, -40, -20);
    // The second finger comes while the first one drags and must change nothing: the content has
    // followed the first from -40 to -10, which is 30.
    auto second = drag(1, 40, 45);
    first->position = Pixel({0, -10});
    view->OnDrag(*first);
    EXPECT_NEAR(content->AnchoredPosition().y, 30, 0.1f);
    view->OnEndDrag(*first);
    second->position = Pixel({0, 50});
    view->OnDrag(*second);
    // The second finger takes over at its last place, 45, so its move to 50 adds 5. Starting from
    // its press at 40 would make the content jump.
    EXPECT_NEAR(content->AnchoredPosition().y, 35, 0.1f) << "the next one goes on from where it is";
}

TEST_F(ScrollViews, OverscrolledContentSpringsBack) {
    Touch(TouchPhase::Began, {0, 40});
    Touch(TouchPhase::Moved, {0, 20});
    // The view is already at its top, so pulling down 60 more units shows empty room. The content
    // follows by less than the finger goes.
    Touch(TouchPhase::Moved, {0, -40});
    EXPECT_LT(content->AnchoredPosition().y, -5);
    EXPECT_GT(content->AnchoredPosition().y, -50) << "it resists";
    Touch(TouchPhase::Ended, {0, -40});
    Wait(2);
    EXPECT_NEAR(content->AnchoredPosition().y, 0, 0.01f);
    reportedPositions.clear();
    // Once it is back in place the content must be truly at rest, as an endless tiny movement
    // would report a position each frame.
    Wait(0.1f);
    EXPECT_EQ(reportedPositions.size(), 0u);
    // The wheel acts on what lies under the mouse, so the mouse is put over the window first.
    runtime.Shared<Input>().ReportMouse(Pixel({}));
    runtime.Shared<Input>().ReportWheel(-0.1f);
    runtime.Step(0.02);
    EXPECT_GT(content->AnchoredPosition().y, 20) << "the wheel towards the player shows what is below";
}

// Prepares a single-line field with a label and a hint, and collects each reported text. Type and
// Press feed the input like a keyboard does, not the field, so a field must have been tapped
// before it gets anything.
class InputFields : public Widgets {
protected:
    InputFields() {
        Image* frame = AddImage("frame", {}, {200, 40});
        field = frame->Owner().AddComponent<InputField>();
        field->label = Add("label", {}, {200, 40}, &frame->GetTransform()).Owner().AddComponent<Text>();
        field->placeholder = &Add("hint", {}, {10, 10}, &frame->GetTransform()).Owner();
        field->onChange->Add(
            Callback<void(std::string)>([this](const std::string& text) { reportedTexts.push_back(text); }));
    }
    void Type(std::string_view text) {
        runtime.Shared<Input>().ReportText(text);
        runtime.Step(0.02);
    }
    void Press(Edit key) {
        runtime.Shared<Input>().ReportText(key);
        runtime.Step(0.02);
    }

    InputField* field;
    std::vector<std::string> reportedTexts;
};

TEST_F(InputFields, OnlyFocusedFieldReceivesText) {
    Type("x");
    EXPECT_EQ(field->GetText(), "");
    EXPECT_TRUE(field->placeholder->ActiveSelf());
    Tap({});
    EXPECT_TRUE(field->Focused());
    EXPECT_TRUE(runtime.Shared<Input>().TextFieldTakesKeys());
    Type("a<b>中");
    EXPECT_EQ(field->GetText(), "a<b>中");
    EXPECT_EQ(field->label->GetText(), "a<b>中");
    // The label must not read markup, or a typed <b> would vanish from view.
    EXPECT_FALSE(field->label->Markup());
    EXPECT_FALSE(field->placeholder->ActiveSelf());
    Tap({300, 0});
    EXPECT_FALSE(field->Focused());
    Type("y");
    EXPECT_EQ(field->GetText(), "a<b>中");
    field->SetText("set by code");
    field->SetText("set by code");
    // Each typed character is reported by itself, even when several arrive in one frame. Setting
    // the same text again by code reports nothing.
    EXPECT_EQ(reportedTexts, (std::vector<std::string>{"a", "a<", "a<b", "a<b>", "a<b>中", "set by code"}));
}

TEST_F(InputFields, EditsAtTheCaret) {
    Tap({});
    Type("ab😀");
    Press(Edit::Left);
    // The caret counts UTF-16 units. The emoji takes units 2 and 3, so one step to the left goes
    // from 4 to 2.
    EXPECT_EQ(field->Caret(), 2u) << "over both halves";
    Type("\bc");
    EXPECT_EQ(field->GetText(), "ac😀");
    Press(Edit::Home);
    Press(Edit::Delete);
    Type("X");
    Press(Edit::End);
    Type("\b\bY");
    EXPECT_EQ(field->GetText(), "XY");
    // There is one backspace more than there are characters; at the start of the text it does
    // nothing.
    Type("\b\b\b");
    EXPECT_EQ(field->GetText(), "");
    // Several characters that are seen as one letter are deleted at once: flags, a shade of skin, a family, an accent.
    for (const char* letter : {"🇫🇷", "👍🏽", "👩‍👧", "e\u0301"}) {
        // The flag in front checks where the deletion stops. Two flags are four code points of the
        // same kind, which pair up only when counted from the start.
        Type(std::string("🇨🇳") + letter + "\b");
        EXPECT_EQ(field->GetText(), "🇨🇳");
        Type("\b");
        EXPECT_EQ(field->GetText(), "");
    }
    Type("1\n2");
    // The line break takes the focus away, so the 2 behind it in the same input goes nowhere.
    EXPECT_EQ(field->GetText(), "1") << "Return ends a single line";
    EXPECT_FALSE(field->Focused());
    field->multiLine = true;
    // Return has ended the focus, so the field is tapped again, to the right of the 1, which puts
    // the caret behind it.
    Tap({90, 0});
    Type("\n2");
    EXPECT_EQ(field->GetText(), "1\n2");
    Press(Edit::Up);
    Type("0");
    // From behind the 2 the caret goes up to the same place in the line above, behind the 1.
    EXPECT_EQ(field->GetText(), "10\n2");
}

TEST_F(InputFields, ReturnAndEscapeDeselectField) {
    auto& input = runtime.Shared<Input>();
    // Return arrives both as a key and as text, Escape only as a key. In both cases a single frame
    // has to clear the focus and the selected object.
    for (auto [key, text] : {std::pair{Key::Return, "\n"}, {Key::Escape, ""}}) {
        Tap({});
        input.ReportKey(key, true);
        input.ReportKey(key, false);
        Type(text);
        EXPECT_FALSE(field->Focused());
        EXPECT_EQ(runtime.Shared<PointerInput>().Selected(), nullptr);
    }
}

TEST_F(InputFields, SupportsSelectAllCopyAndPaste) {
    std::string clipboard = "a\nb\t你";
    runtime.Shared<Device>().clipboardText = [&] { return clipboard; };
    runtime.Shared<Device>().setClipboardText = [&](const std::string& text) { clipboard = text; };
    Tap({});
    Type("xy");
    // Nothing is selected yet, and the clipboard must keep its content, which is pasted next.
    Press(Edit::Copy);
    Press(Edit::Left);
    Press(Edit::Paste);
    // A field of a single line takes no line break from the clipboard; a blank stands in its
    // place.
    EXPECT_EQ(field->GetText(), "xa b你y");
    Press(Edit::SelectAll);
    Press(Edit::Copy);
    EXPECT_EQ(clipboard, "xa b你y");
    // With the whole text selected, typing replaces it and a backspace deletes it at once instead
    // of its last character.
    for (const char* next : {"z", "\b"}) {
        Press(Edit::SelectAll);
        Type(next);
        EXPECT_EQ(field->GetText(), *next == 'z' ? "z" : "");
    }
    Press(Edit::Paste);
    Press(Edit::SelectAll);
    Press(Edit::End);
    Type("!");
    EXPECT_EQ(field->GetText(), "xa b你y!") << "a move ends the choice";
}

TEST_F(InputFields, DeletingKeepsFieldVisiblyFilled) {
    Tap({});
    // One letter takes a single UTF-16 unit and the other takes two, so the cut at the left edge
    // could also fall within a character.
    for (const char* letter : {"m", "😀"}) {
        for (int i = 0; i < 40; ++i) Type(letter);
        const size_t shownBytes = field->label->GetText().size();
        ASSERT_LT(shownBytes, field->GetText().size());
        while (field->GetText().size() > shownBytes) {
            Type("\b");
            // As letters go at the end, hidden ones must come back at the front. The slack of 4
            // bytes is one emoji in UTF-8, the most that may be missing at the edge.
            EXPECT_GE(field->label->GetText().size() + 4, std::min(shownBytes, field->GetText().size()));
            EXPECT_TRUE(field->GetText().ends_with(field->label->GetText())) << "no half of a pair";
        }
        field->SetText("");
    }
}

TEST_F(InputFields, LongLineScrollsToCaret) {
    Tap({});
    std::string text;
    for (int i = 0; i < 60; ++i) text += static_cast<char>('a' + i % 26);
    Type(text);
    const std::string& shown = field->label->GetText();
    EXPECT_LT(shown.size(), text.size());
    // The caret stands at the end, so the label leaves out the beginning of the text.
    EXPECT_TRUE(text.ends_with(shown));
    Press(Edit::Home);
    EXPECT_EQ(field->label->GetText(), text);
    // At the left edge the tap meets the first letter, as the label begins with the start of the
    // text again.
    Tap({-95, 0});
    EXPECT_EQ(field->Caret(), 0u);
}

// Scripts that count bytes may cut a text within a letter.
TEST_F(InputFields, IncompleteUtf8CanBeEdited) {
    Tap({});
    // The long text has scrolled the label; the short one that replaces it must not be read at the
    // old offset.
    Type(std::string(60, 'm'));
    // The text holds three of the four bytes of a character. The literal is split because the b
    // would otherwise be read as another digit of the escape before it.
    field->SetText(
        "a\xF0\x9F\x98"
        "bc");
    // The three backspaces remove c, b and the incomplete bytes as one, which leaves the a.
    Type("\b\b\b!");
    EXPECT_EQ(field->GetText(), "a!");
    Type("\xE4\xBD");
    Type("\b?");
    EXPECT_EQ(field->GetText(), "a!?");
}

TEST_F(InputFields, ComposedTextAppearsAtCaretAndIsKept) {
    auto& input = runtime.Shared<Input>();
    auto compose = [&](const char* text) {
        input.ReportComposing(text);
        runtime.Step(0.02);
    };
    Tap({});
    compose("ni hao");
    // The text of the field is still empty, but composed letters are visible and the hint would
    // lie under them.
    EXPECT_FALSE(field->placeholder->ActiveSelf());
    const float end = input.CaretArea().x;
    compose("");
    EXPECT_TRUE(field->placeholder->ActiveSelf());
    EXPECT_GT(end, input.CaretArea().x);
    Type("ab");
    Press(Edit::Left);
    compose("ni hao");
    // Composed letters are shown between a and b without being part of the text, which changes
    // when the input method delivers its result.
    EXPECT_EQ(field->label->GetText(), "ani haob");
    EXPECT_EQ(field->GetText(), "ab");
    // The composition is cleared without a frame between, so the finished characters take its
    // place in the same step.
    input.ReportComposing("");
    Type("你好");
    EXPECT_EQ(field->GetText(), "a你好b");
    compose("ma");
    Tap({300, 0});
    // Leaving the field keeps what was being composed: ma goes in at the caret, between 好 and b.
    EXPECT_EQ(field->GetText(), "a你好mab");
    EXPECT_EQ(input.ComposingText(), "") << "the next field begins anew";
}

TEST_F(Widgets, ScriptsHandleClicksAndChangeText) {
    SceneObject& object = AddImage("button", {}, {100, 100})->Owner();
    object.AddComponent<Button>();
    object.AddComponent<Toggle>();
    auto* text = Add("text", {}, {100, 100}, &object.GetTransform()).Owner().AddComponent<Text>();
    ScriptEnvironment scripts;
    scripts.Globals()->Set("button", &object);
    scripts.Run(R"(
        local engine = Native.engine
        text = button.transform:Find("text").gameObject:GetComponent(engine.Text)
        clicks, states = 0, ""
        function Click() clicks = clicks + 1; text.text = "clicked " .. clicks end
        button:GetComponent(engine.Button).onClick:Add(Click)
        button:GetComponent(engine.Toggle).onChange:Add(function(on) states = states .. tostring(on) end)
        button:GetComponent(engine.Image).color = engine.Color(1, 0, 0, 1)
        button.transform.sizeDelta = engine.Vec2(80, 60)
    )");
    Tap({});
    Tap({});
    // The function is global in the first script, so this second one can name the same function
    // for removal.
    scripts.Run("button:GetComponent(Native.engine.Button).onClick:Remove(Click)");
    Tap({});
    EXPECT_EQ(text->GetText(), "clicked 2");
    // The toggle sits on the same object and gets the third tap too, while the text stays at the
    // second click.
    EXPECT_EQ(scripts.Run("return states, text.preferredWidth > 10, button.transform.size.x"),
              (std::vector<Value>{"truefalsetrue", true, 80.0}));
}

TEST_F(Widgets, PanelLoadsFromTemplateFile) {
    // The class must be registered before the file is read, since the file names it as a component
    // and as a target.
    runtime.Types().Add<CallRecorder>();
    ContentFiles files;
    files["UI/Shop.template"] = R"({
        "rect": {}, "active": false,
        "components": [{"class": "Canvas"}, {"class": "CanvasScaler", "referenceResolution": [1280, 720]},
                       {"class": "Raycaster"}, {"class": "CallRecorder"}],
        "children": [
            {"name": "Frame", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [-80, -20]},
             "components": [{"class": "Image", "color": "#00000080"}], "children": [
                {"name": "Ok", "rect": {"anchorMin": [1, 0], "anchorMax": [1, 0], "pivot": [1, 0], "sizeDelta": [100, 40]},
                 "components": [{"class": "Image"}, {"class": "Button", "onClick": {"bindings": [{"target": "/:CallRecorder", "method": "RecordCall"}]}}],
                 "children": [{"name": "Text", "rect": {}, "components": [
                    {"class": "Text", "text": "<b>OK</b>", "fontSize": 24, "alignment": "Center", "font": "UI/Main.font"}]}]},
                {"name": "Auto", "rect": {"anchoredPosition": [0, 100]},
                 "components": [{"class": "Image"}, {"class": "Toggle", "isOn": true, "mark": "./Mark",
                                          "onChange": {"bindings": [{"target": "/:CallRecorder", "method": "RecordState"}]}}],
                 "children": [{"name": "Mark", "active": false, "rect": {}}]}
            ]}
        ]
    })";
    files["UI/Main.font"] = R"(["/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"])";
    auto shop = files.Read<Template>("UI/Shop.template");
    ASSERT_THAT(files.TakeProblems(), testing::IsEmpty());
    SceneObject* panel = runtime.Copy(shop->Root());
    // The panel is inactive in its file, so the camera can be set before the first frame in which
    // it shows.
    panel->GetComponent<Canvas>()->SetCamera(camera);
    panel->SetActive(true);
    runtime.Step(0.02);

    Transform& frame = *panel->GetTransform().FindChild("Frame");
    // The frame is stretched over the canvas, with 80 and 20 taken off: 1280 - 80 and 720 - 20.
    EXPECT_EQ(RectTransform::GetOrConvert(frame.Owner()).Size(), (Vec2{1200, 700}));
    // Anchor and pivot are both the lower right corner, so the button sits in that corner of the
    // frame, at half of 1200 and half of 700.
    EXPECT_TRUE(Near(RectTransform::GetOrConvert(frame.FindChild("Ok")->Owner()).LocalPosition(), {600, -350, 0}));
    // The file has the mark inactive but the toggle on, and the toggle decides.
    EXPECT_TRUE(frame.FindChild("Auto/Mark")->Owner().ActiveSelf());
    EXPECT_EQ(frame.FindChild("Ok/Text")->GetComponent<Text>()->FontIfSet()->Name(), "Main");
    Tap({550, -330});
    Tap({0, 100});
    auto* recorder = panel->GetComponent<CallRecorder>();
    EXPECT_EQ(recorder->callCount, 1);
    // The toggle starts on, so the tap turns it off. That is the single report; being on from the
    // file calls nothing.
    EXPECT_EQ(recorder->states, std::vector<bool>{false});
    // The targets were found anew in the copy, so the template itself has counted nothing.
    EXPECT_EQ(shop->Root()->GetComponent<CallRecorder>()->callCount, 0);
}

// Takes the place of the game's class of that name.
class PanelBase : public Component {
public:
    struct Injection {
        std::string name;
        Ref<SceneObject> value;
    };
    static void Describe(Type<PanelBase>& type) {
        // The fields and the method must carry the names used in the template, which finds them by
        // text.
        type.Base<Component>().Fields<&PanelBase::LuaPath, &PanelBase::Injections>().Methods<&PanelBase::Close>();
    }
    void Close() { Owner().SetActive(false); }
    std::string LuaPath;
    std::vector<Injection> Injections;
};

// The items of the list are plain structs, and they need their own description before a file can
// fill them.
void Describe(Type<PanelBase::Injection>& type) {
    type.Fields<&PanelBase::Injection::name, &PanelBase::Injection::value>();
}

TEST_F(Widgets, PanelExampleInUiManualWorks) {
    runtime.Types().Add<PanelBase>();
    // The path is relative, so the test has to run in the directory that holds docs.
    std::string manual = files::ReadText("docs/ui.md");
    // The seven added characters skip the mark itself; the example then goes up to the next
    // closing mark.
    size_t start = manual.find("```json") + 7;
    ContentFiles content;
    content["UI/Shop.template"] = manual.substr(start, manual.find("```", start) - start);
    auto shop = content.Read<Template>("UI/Shop.template");
    // The pictures and the font of the example don't exist here, so messages about them are
    // expected and other messages fail the test.
    EXPECT_THAT(content.TakeProblems(), testing::Each(testing::HasSubstr("there is no UI/")))
        << "only its pictures and its font are missing";
    ASSERT_TRUE(shop);
    SceneObject* panel = runtime.Copy(shop->Root());
    panel->GetComponent<Canvas>()->SetCamera(camera);
    panel->SetActive(true);
    runtime.Step(0.02);
    EXPECT_EQ(panel->FindBelow<ScrollView>()->VerticalPosition(), 1);
    // The example has its close button at this place. Its binding calls Close, which makes the
    // panel inactive.
    Tap({270, 270});
    EXPECT_FALSE(panel->ActiveSelf());
}

}  // namespace
}  // namespace engine
