// A script may set up a widget that hasn't been visible yet: in a panel's "Awake", or on a tab that was never opened.
// That has the same effect as later calls.
#include <gmock/gmock.h>

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "res/LoadModule.h"
#include "types.h"
#include "ui/ButtonParts.h"
#include "ui/CurveAnimations.h"
#include "ui/DragParent.h"
#include "ui/LTableView.h"
#include "ui/NumberScroll.h"
#include "ui/ObjectInstance.h"
#include "ui/ReuseTable.h"
#include "ui/RichLable.h"
#include "ui/RichText.h"
#include "ui/TransformAnimation.h"

namespace QEND {
namespace {

using engine::RectTransform;
using engine::SceneObject;
using engine::Vec2;

// The cell of the lists below. It turns the number it is given into its object's name, so that
// ActiveChildren can tell which entry a cell shows.
class NamedByEntry : public BaseDragChild {
public:
    static void Describe(engine::Type<NamedByEntry>& type) { type.Base<BaseDragChild>(); }
    void Init(const engine::Value& data) override { Owner().SetName(std::to_string(data.Int())); }
};

// Builds widgets of fixed sizes in a runtime of its own, which is new for each test.
class HiddenWidgets : public testing::Test {
protected:
    HiddenWidgets() { CoreEntry::CoreRootObj()->GetOrAddComponent<LoadModule>(); }

    // The pivot serves as both anchors too, so the rectangle is tied to a single point of its
    // parent and doesn't stretch with it. Without a parent, the object stays at the top of the
    // scene.
    RectTransform& Rect(const std::string& name, engine::Transform* parent, Vec2 size, Vec2 pivot = {0.5f, 0.5f}) {
        RectTransform& rect = RectTransform::GetOrConvert(*runtime.Create(name));
        if (parent) rect.SetParent(parent, false);
        rect.SetAnchors(pivot, pivot);
        rect.SetPivot(pivot);
        rect.SetSize(size);
        return rect;
    }
    // Each call makes another child of the panel, so a case can have several parts of the same
    // kind.
    template <class T>
    T& AddPart(SceneObject& panel) {
        return *Rect("part", &panel.GetTransform(), {300, 40}).Owner().AddComponent<T>();
    }
    // Puts the component on the object that already holds the other one, for widgets that work on
    // a text, an image or a scroll view of their own object.
    template <class T>
    T& AddBeside(engine::Component& other) {
        return *other.Owner().AddComponent<T>();
    }
    // A view that scrolls only vertically. Its content is tied to a corner instead of the middle.
    engine::ScrollView& MakeView(SceneObject& panel) {
        auto& view = AddPart<engine::ScrollView>(panel);
        view.horizontal = false;
        view.content = &Rect("content", &view.GetTransform(), {300, 40}, {0, 1});
        return view;
    }
    // Describes a list by the name and height of each child that is switched on, in the order of
    // the children. Spare cells that are switched off are left out, as they make no difference to
    // the player.
    static std::string ActiveChildren(const SceneObject& parent) {
        std::string text;
        for (const SceneObject* child : parent.Children()) {
            if (child->ActiveSelf())
                text += engine::Format("{0}@{1} ", child->Name(), child->GetTransform().LocalPosition().y);
        }
        return text;
    }

    engine::Runtime runtime;
};

// Runs each case twice, once with the panel shown before the calls and once after them, and
// expects the same result from both. What that result is doesn't matter here, as long as it isn't
// empty.
TEST_F(HiddenWidgets, KeepSettingsMadeBeforeFirstShow) {
    // The values 0 and 1 are also the places in the array of results.
    enum Moment { Before, After };  // whether the panel is shown before or after the calls
    using Show = std::function<void(Moment)>;
    struct Case {
        const char* widget;
        // Builds the widget, calls show(Before), makes the calls in question, calls show(After)
        // and returns a text that describes their effect. Exactly one of the two calls of show
        // makes the panel visible, so both are needed.
        std::function<std::string(SceneObject& panel, const Show& show)> useWidget;
    };
    // Two of the lists copy this object. It isn't part of any panel, so it outlives the panels
    // that are destroyed after each run, and its size is that of the cells in both lists.
    SceneObject* entry = runtime.Create("entry");
    entry->AddComponent<NamedByEntry>();
    RectTransform::GetOrConvert(*entry).SetSize({100, 20});
    const auto icon =
        engine::New<engine::Template>(*runtime.CreateDetached("icon", engine::TypeOf<engine::Transform>()));
    // 20 frames of 0.02 seconds are 0.4 seconds, which is enough for the scrolling below that
    // takes 0.1 seconds.
    auto run = [this] {
        for (int frame = 0; frame < 20; ++frame) runtime.Step(0.02);
    };
    const Case cases[] = {
        {"a number",
         [&](SceneObject& panel, const Show& show) {
             auto& text = AddPart<engine::Text>(panel);
             auto& number = AddBeside<NumberScroll>(text);
             show(Before);
             number.SetValue(1234, false);
             show(After);
             return text.GetText();
         }},
        {"a rich label",
         [&](SceneObject& panel, const Show& show) {
             auto& label = AddBeside<RichLable>(AddPart<engine::Text>(panel));
             show(Before);
             label.SetText("some <href param=x>words</href>");
             // The size is read before show(After), so a label that was never visible has to
             // measure its text already.
             const std::string size = engine::Format("{0} {1}", label.TextWidth(), label.TextHeight());
             show(After);
             return size;
         }},
        {"a rich text",
         [&](SceneObject& panel, const Show& show) {
             auto& text = AddPart<RichText>(panel);
             show(Before);
             text.SetText("some <href param=x>words</href>");
             const std::string size = engine::Format("{0} {1}", text.TextWidth(), text.TextHeight());
             show(After);
             return size;
         }},
        {"what a template brings",
         [&](SceneObject& panel, const Show& show) {
             auto& object = Rect("part", &panel.GetTransform(), {10, 10}).Owner();
             object.SetActive(false);
             auto& part = *object.AddComponent<ObjectInstance>();
             part.m_Object = icon;
             object.SetActive(true);
             show(Before);
             // The instance has to exist here even if the panel was never shown. If the first show
             // made another one, the result would list two children.
             part.Instance()->SetName("icon");
             show(After);
             return ActiveChildren(object);
         }},
        {"a list of cells",
         [&](SceneObject& panel, const Show& show) {
             auto& view = AddPart<engine::Image>(panel);
             // The list isn't handed the container or the cell to copy, so it has to find both
             // below its own object.
             RectTransform& container = Rect("container", &view.GetTransform(), {300, 40});
             Rect("cell_tpl", &container, {10, 10});
             auto& list = AddBeside<Lui::LTableView>(view);
             list.direction = Lui::ScrollDirection::VERTICAL;
             list.cellsSize = {300, 20};
             // Ten cells of height 20 need 200, but the view has a height of 40, so they can't all
             // be visible at once.
             list.cellsCount = 10;
             list.SetCellHandle([](int32_t index, SceneObject* cell) { cell->SetName(std::to_string(index)); });
             show(Before);
             list.reloadData();
             show(After);
             return ActiveChildren(container.Owner());
         }},
        {"lists that are moved",
         [&](SceneObject& panel, const Show& show) {
             std::vector<Lui::LScrollView*> lists;
             while (lists.size() < 2) {
                 auto& view = AddPart<engine::Image>(panel);
                 // The container is 900 wide and its view 300, which leaves room to scroll.
                 Rect("container", &view.GetTransform(), {900, 40});
                 lists.push_back(&AddBeside<Lui::LScrollView>(view));
                 lists.back()->direction = Lui::ScrollDirection::HORIZONTAL;
             }
             show(Before);
             lists[0]->setContentOffsetToRight();
             // Scrolling that takes time can't advance while the panel is hidden, so the request
             // has to be kept until the panel is shown. The offsets are read only after run() has
             // given it time to finish.
             lists[1]->setContentOffsetInDuration({-50, 0}, 0.1f);
             show(After);
             run();
             return engine::Format("{0} {1}", lists[0]->getContentOffset().x, lists[1]->getContentOffset().x);
         }},
        {"a list of cards",
         [&](SceneObject& panel, const Show& show) {
             auto& view = MakeView(panel);
             auto& list = AddBeside<DragParent>(view);
             list.mGrid = &view.content->Owner();
             show(Before);
             list.Init(entry, 3, {1, 2, 3}, 100, 20, 1, true, false, true);
             show(After);
             run();
             return ActiveChildren(*list.mGrid);
         }},
        {"a list of rows",
         [&](SceneObject& panel, const Show& show) {
             auto& view = MakeView(panel);
             // This table sits on the content itself and is told its view, while the list of cards
             // sits on the view and is told its content.
             auto& list = AddBeside<ReuseTable>(*view.content);
             list.m_ScrollView = &view;
             list.m_ItemPrefab = entry;
             list.m_CellSize = {100, 20};
             show(Before);
             list.SetCount(20);
             list.ScrollToIndex(10);
             show(After);
             run();
             // The heights of the rows are relative to the content, so the content's own position
             // is added to show how far the list was scrolled.
             return ActiveChildren(list.Owner()) + std::to_string(view.content->AnchoredPosition().y);
         }},
        {"pictures that are told to stop",
         [&](SceneObject& panel, const Show& show) {
             auto& image = AddPart<engine::Image>(panel);
             auto& pictures = AddBeside<SpriteAnimation>(image);
             // The first show would start the pictures by itself. A Stop that came earlier must
             // not be undone by that.
             pictures.PlayOnAwake = true;
             show(Before);
             pictures.Stop();
             show(After);
             return std::string(image.Enabled() ? "shown" : "stopped");
         }},
        {"a move that is told to stop",
         [&](SceneObject& panel, const Show& show) {
             auto& move = AddPart<TransformAnimation>(panel);
             // A move that loops doesn't come to its end during run(), which could otherwise hide
             // a Stop without effect.
             move.PlayOnAwake = move.Loop = true;
             show(Before);
             move.Stop();
             show(After);
             run();
             return std::string(move.Enabled() ? "moves" : "stopped");
         }},
        {"moments of a move",
         [&](SceneObject& panel, const Show& show) {
             auto &back = AddPart<TransformAnimation>(panel), &stays = AddPart<TransformAnimation>(panel);
             auto place = [](TransformAnimation& move) -> RectTransform& {
                 return RectTransform::GetOrConvert(move.Owner());
             };
             place(stays).SetAnchoredPosition({30, 0});
             auto& grows = AddPart<ScaleAni>(panel);
             grows.CurveX = CurveUtil::CreateConstantCurve(2);
             show(Before);
             // The start is reset while the object is at 0, and the object is moved to 50 after
             // that. If the panel is shown only later, the first show finds the object at 50, but
             // the start that was reset must still count.
             back.ResetInitPosition();
             place(back).SetAnchoredPosition({50, 0});
             stays.Evaluate(1);
             grows.Evaluate(1);
             show(After);
             // Evaluated when the panel is visible in both runs, unlike the two other parts, whose
             // calls come before show(After).
             back.Evaluate(1);
             return engine::Format("{0} {1} {2}", place(back).AnchoredPosition().x, place(stays).AnchoredPosition().x,
                                   grows.GetTransform().LocalScale().x);
         }},
        {"a reward that is not for now",
         [&](SceneObject& panel, const Show& show) {
             auto& button = AddPart<engine::Button>(panel);
             auto& reward = AddBeside<GetRewardBtnCommon>(button);
             show(Before);
             reward.SetColliderActive(false);
             show(After);
             // Switching the panel off and on again must not bring back a button that was closed.
             panel.SetActive(false);
             panel.SetActive(true);
             return std::string(button.Enabled() ? "open" : "closed");
         }},
    };
    for (const Case& testCase : cases) {
        std::string results[2];
        for (Moment shown : {Before, After}) {
            SceneObject* panel = runtime.Create("panel");
            // Hidden before the widget is built, so that nothing in it has been visible until show
            // picks its moment.
            panel->SetActive(false);
            results[shown] = testCase.useWidget(*panel, [&](Moment now) {
                if (now == shown) panel->SetActive(true);
            });
            // The result is a text of its own, so the panel can go at once and the next run starts
            // with a new one.
            runtime.DestroyNow(panel);
        }
        EXPECT_EQ(results[After], results[Before]) << testCase.widget;
        // Two empty results would be equal as well, but would say nothing about the widget.
        EXPECT_NE(results[Before], "") << testCase.widget;
    }
}

}  // namespace
}  // namespace QEND
