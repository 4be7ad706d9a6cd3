// The game's lists: which cells are there, what fills them, and where a drag leaves them.
#include <gmock/gmock.h>

#include "engine/object/Runtime.h"
#include "engine/ui/UiScene.h"
#include "types.h"
#include "ui/LTableView.h"
#include "ui/ReuseTable.h"

namespace QEND {
namespace {

using engine::RectTransform;
using engine::SceneObject;
using engine::Vec2;
using testing::ElementsAre;

// A cell that calls `onHidden` when it is hidden, as its script may use the list then.
class HideCallbackCell : public engine::Component {
public:
    // Names the base class for the runtime's type description, so that the component can be used
    // with AddComponent.
    static void Describe(engine::Type<HideCallbackCell>& type) { type.Base<engine::Component>(); }
    void OnDisabled() override {
        if (onHidden) onHidden();
    }
    // One callback serves all cells, as the component is put on the template and not on single
    // cells. It outlives a test, so a test that sets it has to clear it before the objects that it
    // refers to are gone.
    static inline std::function<void()> onHidden;
};

// Builds lists from bare objects in a runtime of its own and calls their event methods directly,
// without touches or a screen. Time passes only in the calls of Step, so a test decides how many
// frames a list gets to move by itself.
class Lists : public testing::Test {
protected:
    SceneObject* Child(const char* name, SceneObject* parent, Vec2 size) {
        SceneObject* child = runtime.Create(name);
        RectTransform& rect = RectTransform::GetOrConvert(*child);
        if (parent) rect.SetParent(&parent->GetTransform(), false);
        rect.SetSize(size);
        return child;
    }
    // Returns a list of 200 by 200 with a template for its cells.
    template <class View>
    View& Make(int32_t cells, Vec2 size) {
        // The objects are made before the component is added, so the view finds its container and
        // the template in place. Tests reach both by these names, as in "container/cell_tpl".
        SceneObject* object = Child("view", nullptr, {200, 200});
        Child("cell_tpl", Child("container", object, {200, 200}), {10, 10});
        View& view = *object->AddComponent<View>();
        view.cellsCount = cells;
        view.cellsSize = size;
        // The handle notes the order of filling in `filled` and names the cell after its index.
        // Shown relies on these names, so a test that sets a handle of its own has to name the
        // cells too.
        view.SetCellHandle([this](int32_t index, SceneObject* cell) {
            filled.push_back(index);
            cell->SetName(std::to_string(index));
        });
        return view;
    }
    // Reads the scene and not the list's own records, so a cell that the list has forgotten but
    // left active is found. Hidden cells kept for reuse don't count.
    static std::vector<std::string> Shown(const Lui::LScrollView& view) {
        std::vector<std::string> names;
        for (SceneObject* cell : view.GetTransform().FindChild("container")->Owner().Children()) {
            if (cell->ActiveSelf()) names.push_back(cell->Name());
        }
        // Reused cells stand in any order among the children. The order is that of text: "10"
        // would come before "2".
        std::ranges::sort(names);
        return names;
    }
    // Makes the whole distance in one move and lets one frame of 0.02 seconds pass before the
    // release, which gives the list a speed to run on with. A distance of 5 is thus 250 units a
    // second.
    void Drag(Lui::LScrollView& view, Vec2 distance) {
        engine::PointerEvent finger;
        view.OnBeginDrag(finger);
        finger.position = distance;
        view.OnDrag(finger);
        runtime.Step(0.02);
        view.OnEndDrag(finger);
    }
    void Run(float seconds) {
        // Short frames give a list that moves by itself several steps on its way: a second is
        // about twenty of them.
        for (float t = 0; t < seconds; t += 0.05f) runtime.Step(0.05);
    }

    engine::Runtime runtime;
    // The indexes in the order in which cells were filled. It grows over the whole test, so tests
    // clear it before the step they look at.
    std::vector<int32_t> filled;
};

TEST_F(Lists, TableFillsOnlyVisibleCells) {
    auto& table = Make<Lui::LTableView>(10, {200, 50});
    table.direction = Lui::ScrollDirection::VERTICAL;
    table.reloadData();
    // Cells 0 to 3 take up the 200 units of the view. Cell 4 begins at 200, just on the lower
    // edge, and is filled too.
    EXPECT_THAT(filled, ElementsAre(0, 1, 2, 3, 4));
    // The first cell is at the top when the offset is the view's height less that of the content:
    // 200 - 10 * 50 = -300. The last cell is at the bottom at 0.
    EXPECT_EQ(table.getContentOffset(), (Vec2{0, -300}));
    filled.clear();
    SceneObject* first = table.cellAtIndex(0)->Node();
    // The list is now 60 units from its start, and the view covers 60 to 260. Cell 0 ends at 50
    // and leaves, cell 5 begins at 250 and comes in.
    table.setContentOffset({0, -240});
    EXPECT_THAT(filled, ElementsAre(5));
    EXPECT_EQ(table.cellAtIndex(5)->Node(), first) << "the one that scrolled out";
    EXPECT_EQ(table.cellAtIndex(0), nullptr);
    EXPECT_THAT(Shown(table), ElementsAre("1", "2", "3", "4", "5"));
    engine::PointerEvent wheel;
    // A tenth of a wheel unit moves the list by 60 units, here from -240 to -180.
    wheel.wheel = {0, -0.1f};
    table.OnScroll(wheel);
    EXPECT_EQ(table.getContentOffset().y, -180) << "a notch towards the player shows what is below";
    table.setContentOffset({0, -240});

    table.autoRelocate = true;
    // The finger leaves the list at -237. The edges next to it are -250 and -200, and -250 is the
    // nearer one.
    Drag(table, {0, 3});
    Run(1);
    EXPECT_EQ(table.getContentOffset().y, -250) << "at the edge of the nearest cell";
    table.scrollToIdx(9, 0.1f);
    Run(0.3f);
    EXPECT_EQ(table.getContentOffset().y, 0);

    table.cellsCount = 2;
    table.reloadData();
    EXPECT_THAT(Shown(table), ElementsAre("0", "1"));
    table.cellsSize = {};
    table.reloadData();
    EXPECT_THAT(Shown(table), ElementsAre()) << "cells without a size are nowhere";
}

TEST_F(Lists, WheelScrollsUnlessListScrollsBothWays) {
    SceneObject* object = Child("view", nullptr, {200, 200});
    Child("container", object, {200, 200});
    auto& view = *object->AddComponent<Lui::LScrollView>();
    engine::PointerEvent wheel;
    wheel.wheel = {0, 0.1f};
    // The content's size decides the axis, as the view is 200 by 200: only the side that is longer
    // than the view scrolls. Sideways the sign is reversed, so the same turn gives -60 down the
    // list and +60 across it.
    for (auto [size, expectedMove] : {std::pair(Vec2{200, 1000}, Vec2{0, -60}), std::pair(Vec2{1000, 200}, Vec2{60, 0}),
                                      std::pair(Vec2{1000, 1000}, Vec2())}) {
        view.setContainerSize(size);
        view.setContentOffset({-100, -100});
        // The offset is read back, so the comparison holds even if the list has put the given one
        // within its bounds.
        const Vec2 before = view.getContentOffset();
        view.OnScroll(wheel);
        EXPECT_EQ(view.getContentOffset(), before + expectedMove) << size.x << " by " << size.y;
    }
}

TEST_F(Lists, GridFillsVisibleRows) {
    auto& grid = Make<Lui::LGridView>(100, {50, 50});
    grid.spacing = {10, 10};
    grid.reloadData(true);
    EXPECT_TRUE(filled.empty()) << "without columns there is nothing to lay out";
    grid.cols = 3;
    grid.reloadData(true);
    // A row takes 50 units and 10 of spacing, so rows begin at 0, 60, 120 and 180 within the 200
    // units. Four rows of three cells are 12.
    EXPECT_EQ(filled.size(), 12) << "four rows, the last half seen";
    auto positionOf = [&](int32_t index) {
        auto& position = RectTransform::GetOrConvert(*grid.cellAtIndex(index)->Node()).LocalPosition();
        return Vec2{position.x, position.y};
    };
    // Cell 4 is the second one in the second row, so it is one step of 50 + 10 away on both axes.
    // Down is negative.
    EXPECT_EQ(positionOf(4) - positionOf(0), (Vec2{60, -60}));
    // The view now begins at 130. Row 1 ended at 110, while row 2 reaches from 120 to 170 and is
    // partly seen, so its first cell, 2 * 3 = 6, leads the list.
    grid.setContentOffset(grid.getContentOffset() + Vec2{0, 130});
    EXPECT_EQ(grid.getCells().front()->idx, 6);

    grid.isAsyncOnce = true;
    filled.clear();
    grid.reloadData(true);
    // How many cells come at once is measured and not prescribed. What counts is that a frame adds
    // exactly one, and that the mode switches itself off when all 12 are there.
    size_t atOnce = filled.size();
    runtime.Step(0.02);
    EXPECT_EQ(filled.size(), atOnce + 1) << "one in a frame";
    Run(1);
    EXPECT_EQ(filled.size(), 12);
    EXPECT_FALSE(grid.isAsyncOnce);

    grid.isAsyncOnce = true;
    // The reload comes while the list is inactive. The cells still have to be complete some time
    // after it is active again.
    grid.Owner().SetActive(false);
    grid.reloadData(true);
    grid.Owner().SetActive(true);
    Run(1);
    EXPECT_EQ(grid.getCells().size(), 12) << "filled before it is seen";
}

TEST_F(Lists, FailingCellLeavesOtherCellsFilled) {
    auto& table = Make<Lui::LTableView>(3, {50, 200});
    auto& grid = Make<Lui::LGridView>(6, {50, 50});
    grid.cols = 3;
    auto failsAtOne = [this](int32_t index, SceneObject* cell) {
        // The name is set before the exception, so that Shown can tell that cell 1 stays in the
        // list although filling it failed.
        cell->SetName(std::to_string(index));
        if (index == 1) throw std::runtime_error("no such item");
    };
    table.SetCellHandle(failsAtOne);
    grid.SetCellHandle(failsAtOne);
    table.reloadData();
    grid.reloadData(true);
    EXPECT_THAT(Shown(table), ElementsAre("0", "1", "2"));
    EXPECT_THAT(Shown(grid), ElementsAre("0", "1", "2", "3", "4", "5"));
    grid.cellsSize = {};
    grid.reloadData(true);
    EXPECT_THAT(Shown(grid), ElementsAre());
}

TEST_F(Lists, StayConsistentWhenHandlersChangeThem) {
    auto& grid = Make<Lui::LGridView>(30, {50, 50});
    grid.cols = 3;
    grid.onScrollingHandler = [](float) { throw std::runtime_error("no such text"); };
    grid.reloadData(true);
    // Rows of 50 begin at 0, 50, 100, 150 and 200, the last on the lower edge: five rows of three
    // cells.
    EXPECT_EQ(filled.size(), 15) << "a listener that fails keeps no cell away";
    grid.onScrollingHandler = nullptr;
    grid.insertSortableCell(engine::New<Lui::LTableViewCell>(), 14);  // a cell of another kind of list
    // Going to the other end and back makes the grid replace its cells while the foreign cell is
    // among them. Afterwards the usual 15 have to be shown.
    grid.setContentOffset({});
    grid.setContentOffsetToTop();
    EXPECT_EQ(Shown(grid).size(), 15);

    auto& table = Make<Lui::LTableView>(10, {200, 50});
    table.direction = Lui::ScrollDirection::VERTICAL;
    // The component goes onto the template before the first reload, so that the cells made from it
    // have it as well.
    table.GetTransform().FindChild("container/cell_tpl")->Owner().AddComponent<HideCallbackCell>();
    table.reloadData();
    // The callback asks the list for a cell while the list is just taking cells away, so the
    // lookup meets a list in the middle of a change.
    HideCallbackCell::onHidden = [&] { table.cellAtIndex(3); };
    table.setContentOffset({0, -100});
    table.cellsCount = 2;
    table.reloadData();
    EXPECT_THAT(Shown(table), ElementsAre("0", "1"));
    // Here the callback goes further and fills the list again from within its removal. The call
    // has to come to an end all the same.
    HideCallbackCell::onHidden = [&] { table.reloadData(); };
    table.removeAllFromUsed();
    // The callback refers to the local `table`, and cells may still be disabled when the runtime
    // goes away.
    HideCallbackCell::onHidden = nullptr;

    // The list gets other entries during its own move, as one does that loads more entries at its end.
    table.cellsCount = 20;
    table.reloadData();
    table.onScrollingHandler = [&](float share) {
        // The check for 3 makes the change happen once, even if the reload calls this handler
        // again.
        if (share > 0.5f || table.cellsCount == 3) return;
        table.cellsCount = 3;
        table.reloadData();
    };
    // The move is on its way to entry 19 when only three entries are left, so its target no longer
    // exists.
    table.scrollToIdx(19, 0.2f);
    Run(0.5f);
    EXPECT_THAT(Shown(table), ElementsAre("0", "1", "2"));

    // The function that fills the cells shortens the list.
    table.onScrollingHandler = nullptr;
    table.cellsCount = 10;
    table.SetCellHandle([&](int32_t index, SceneObject* cell) {
        cell->SetName(std::to_string(index));
        // The inner reload has only the entries 0 and 1, so it doesn't come here again and the
        // nesting ends. The outer reload must then not go on with cells of the old count.
        if (index != 2) return;
        table.cellsCount = 2;
        table.reloadData();
    });
    table.reloadData();
    EXPECT_THAT(Shown(table), ElementsAre("0", "1"));
}

TEST_F(Lists, DragEndsWithinTheBounds) {
    auto& table = Make<Lui::LTableView>(10, {200, 50});
    table.direction = Lui::ScrollDirection::VERTICAL;
    table.reloadData();
    int restCount = 0;
    table.onDraggingScrollEndedHandler = [&] { ++restCount; };
    Drag(table, {30, 60});
    // The list is vertical, so the 30 units sideways are dropped and -300 + 60 is left.
    EXPECT_EQ(table.getContentOffset(), (Vec2{0, -240}));
    EXPECT_EQ(restCount, 1);
    Drag(table, {0, -100});
    // A full move would end at -340, beyond the start at -300. The list makes only 20 of the 100
    // units, from -240 to -260.
    EXPECT_EQ(table.getContentOffset().y, -260) << "braked beyond its start";
    Drag(table, {0, -500});
    Run(0.5f);
    EXPECT_EQ(table.getContentOffset().y, -300) << "and back";
    // Three drags have been made by now, but two reports have come. The handler isn't called once
    // for each drag.
    EXPECT_EQ(restCount, 2);

    table.inertanceEnable = true;
    Drag(table, {0, 5});
    EXPECT_EQ(restCount, 2);
    Run(8);
    // The finger moved the list by 5 units only, to -295, so the rest of the way is its own run.
    // The report of rest waits until that run is over.
    EXPECT_GT(table.getContentOffset().y, -250) << "it ran on";
    EXPECT_EQ(restCount, 3);
    Drag(table, {0, 20});
    // The reload ends the run and puts the list at its start. A run that is cut short this way
    // gives no report, so the count stays at 3.
    table.reloadData();
    Run(8);
    EXPECT_EQ(table.getContentOffset().y, -300) << "what was still running on stays where its owner put it";
    EXPECT_EQ(restCount, 3);

    // A list that has run beyond its end comes back, also with `autoRelocate`, which lets it stop at the edge of a cell
    // only.
    table.autoRelocate = true;
    // The distances lead beyond both ends and also to places between two cells, where the list has
    // to find an edge by itself.
    for (float dragDistance : {500.0f, 170.0f, -700.0f, -33.0f}) {
        Drag(table, {0, dragDistance});
        Run(20);
        // Rows of 50 units make the edges whole numbers, from -6 at the start (-300) to 0 at the
        // end.
        const float row = table.getContentOffset().y / 50;
        EXPECT_NEAR(row, std::round(row), 1e-3) << dragDistance;
        EXPECT_TRUE(row > -6.01f && row < 0.01f) << dragDistance;
    }
    table.autoRelocate = false;
    table.setContentOffset({0, -250});

    // A second finger doesn't move the list. A list that was hidden during a drag can be dragged when it comes back.
    engine::PointerEvent finger, other;
    other.finger = 1;
    other.position = {0, 90};
    const float rest = table.getContentOffset().y;
    table.OnBeginDrag(finger);
    table.OnBeginDrag(other);
    table.OnDrag(other);
    table.OnEndDrag(other);
    EXPECT_EQ(table.getContentOffset().y, rest);
    // The first finger's drag has no end event. Hiding the list has to forget that finger, or the
    // other one would still be turned away below.
    table.Owner().SetActive(false);
    table.Owner().SetActive(true);
    table.OnBeginDrag(other);
    other.position.y -= 10;
    table.OnDrag(other);
    EXPECT_EQ(table.getContentOffset().y, rest - 10);
    table.OnEndDrag(other);

    // A list that was locked for a moment during a drag follows the finger again, and doesn't jump.
    other.position = {};
    table.OnBeginDrag(other);
    table.dragable = false;
    other.position.y = 70;
    table.OnDrag(other);
    table.dragable = true;
    other.position.y = 60;
    table.OnDrag(other);
    // While locked, the list doesn't move but still notes the finger at 70. Only the way from 70
    // to 60 counts afterwards, which takes it from `rest` - 10 to `rest` - 20. Measured from the
    // beginning at 0, it would have jumped by 60.
    EXPECT_EQ(table.getContentOffset().y, rest - 20);
    table.dragable = false;
    // The end of a drag has to count even while the list is locked. Otherwise it would still wait
    // for finger 1 and ignore the next drag, which is made with finger 0.
    table.OnEndDrag(other);
    table.dragable = true;
    Drag(table, {0, 10});
    EXPECT_EQ(table.getContentOffset().y, rest - 10);

    std::vector<std::string> picks;
    table.pickEnable = true;
    // With an object picked, a drag belongs to that object and the list stays where it is. The
    // object is still set when the end handler runs and is cleared after it.
    table.curPickObj = &table.Owner();
    table.onPickBeginHandler = [&](SceneObject* picked) { picks.push_back("begin " + picked->Name()); };
    table.onPickEndHandler = [&](SceneObject* picked) {
        picks.push_back("end " + picked->Name());
        EXPECT_EQ(table.curPickObj, picked);
    };
    Vec2 before = table.getContentOffset();
    Drag(table, {1, 20});
    EXPECT_EQ(table.getContentOffset(), before);
    EXPECT_THAT(picks, ElementsAre("begin view", "end view"));
    EXPECT_EQ(table.curPickObj, nullptr);

    // The list's tab closes during a drag.
    picks.clear();
    table.curPickObj = &table.Owner();
    finger.position = {};
    table.OnBeginDrag(finger);
    finger.position = {1, 20};
    table.OnDrag(finger);
    table.Owner().SetActive(false);
    table.Owner().SetActive(true);
    // No OnEndDrag has come, so the end is reported because the list was deactivated.
    EXPECT_THAT(picks, ElementsAre("begin view", "end view"));
    table.pickEnable = false;
    table.OnBeginDrag(finger);
    finger.position = {1, -5000};
    table.OnDrag(finger);
    EXPECT_LT(table.getContentOffset().y, -500);
    table.Owner().SetActive(false);
    table.Owner().SetActive(true);
    // No frame has passed since the list was hidden, so it returns at once and not by a movement.
    EXPECT_EQ(table.getContentOffset().y, -300) << "pulled beyond its start, it is back";
}

// Sends touches through a whole UI scene, so that the way from the screen to the list is tested
// too: the threshold of a drag, the scale of the screen and the speed at release.
class DraggedLists : public engine::UiScene {
protected:
    DraggedLists() {
        AddGameTypes(runtime.Types());
        engine::Transform* view = &AddImage("view", {}, {200, 200})->GetTransform();
        content = &Add("container", {}, {200, 4000}, view);
        list = view->Owner().AddComponent<Lui::LScrollView>();
        list->direction = Lui::ScrollDirection::VERTICAL;
        list->inertanceEnable = true;
        RectTransform::GetOrConvert(view->Owner())
            .SetAnchoredPosition({540, 260});  // its position is that of its corner
        // The offset may go from 200 - 4000 = -3800 to 0. Starting near the middle keeps the drags
        // away from both ends, where the list would brake and spoil the numbers.
        list->setContentOffset({0, -2000});
        runtime.Step(0.02);
    }
    float ContentY() const { return content->LocalPosition().y; }
    // Puts the finger down at -50 and moves it nine times by 10 units up to 40, without lifting
    // it. The caller decides how the touch ends.
    void Drag(int32_t finger = 0) {
        Touch(TouchPhase::Began, {0, -50}, finger);
        for (int y = -40; y <= 40; y += 10) Touch(TouchPhase::Moved, {0, float(y)}, finger);
    }
    // Two seconds in frames of 0.02, enough for a list that runs on to come to rest.
    void Wait() {
        for (int frame = 0; frame < 100; ++frame) runtime.Step(0.02);
    }

    using TouchPhase = engine::TouchPhase;
    RectTransform* content;
    Lui::LScrollView* list;
};

TEST_F(DraggedLists, FollowFingerAndStopUnderIt) {
    // Both screens are 16 to 9, 1280 and 1920 wide. The list has to move by the same number of its
    // own units on each.
    for (int32_t height : {720, 1080}) {
        SCOPED_TRACE(height);
        SetScreen(height * 16 / 9, height);
        runtime.Step(0.02);
        const float startY = ContentY();
        Drag();
        EXPECT_NEAR(ContentY() - startY, 80, 0.1f) << "the first ten units began the drag";
        // The finger stays down without moving, so the speed of the drag has to be forgotten
        // before the release.
        Wait();
        Touch(TouchPhase::Ended, {0, 40});
        Wait();
        EXPECT_NEAR(ContentY() - startY, 80, 0.1f) << "the finger had come to rest";

        Drag();
        Touch(TouchPhase::Ended, {0, 40});
        const float releaseY = ContentY();
        runtime.Step(0.02);
        EXPECT_GT(ContentY(), releaseY) << "it runs on";
        // A touch alone catches the running list, and lifting the finger without a move must not
        // set it going again.
        Touch(TouchPhase::Began, {0, 0});
        const float caughtY = ContentY();
        Wait();
        EXPECT_EQ(ContentY(), caughtY);
        Touch(TouchPhase::Ended, {0, 0});
        Wait();
        EXPECT_EQ(ContentY(), caughtY);
    }
}

// The finger lifts while it moves, or a frame later: the list runs on at the same speed.
TEST_F(DraggedLists, KeepTheirSpeedWhenReleased) {
    for (float lastMove : {0.0f, 10.0f}) {
        SCOPED_TRACE(lastMove);
        Drag();
        const float before = ContentY();
        Touch(TouchPhase::Ended, {0, 40 + lastMove});
        // Without the last move itself, the list has gone on by about ten units, as much as one
        // move of the drag made.
        EXPECT_NEAR(ContentY() - before - lastMove, 10, 1);
        // The list comes to rest, so that the next case doesn't begin with the speed of this one.
        Wait();
    }
}

TEST_F(DraggedLists, StopScrollingWhenDeactivated) {
    Drag();
    Touch(TouchPhase::Ended, {0, 40});
    list->Owner().SetActive(false);
    list->Owner().SetActive(true);
    const float before = ContentY();
    Wait();
    EXPECT_EQ(ContentY(), before);
}

TEST_F(DraggedLists, SecondFingerTakesOverWithoutJump) {
    Drag(0);
    Drag(1);
    const float before = ContentY();
    Touch(TouchPhase::Ended, {0, 40}, 0);
    Touch(TouchPhase::Moved, {0, 70}, 1);
    // Finger 1 was at 40 when finger 0 was lifted, so its move to 70 gives 30 units. The place
    // where finger 0 was must not enter into it.
    EXPECT_NEAR(ContentY() - before, 30, 0.1f);
}

TEST_F(Lists, ReuseTableRecyclesItsItems) {
    SceneObject* view = Child("view", nullptr, {200, 400});
    SceneObject* content = Child("content", view, {200, 400});
    auto& scroll = *view->AddComponent<engine::ScrollView>();
    auto& rect = RectTransform::GetOrConvert(*content);
    rect.SetAnchors({0, 1}, {0, 1});
    rect.SetPivot({0, 1});
    scroll.content = &rect;
    // The table gets its count while it is inactive. It makes and fills its items only once it is
    // activated.
    content->SetActive(false);
    auto& table = *content->AddComponent<ReuseTable>();
    table.m_ScrollView = &scroll;
    table.m_ItemPrefab = Child("item", nullptr, {100, 100});
    table.m_CellSize = {100, 100};
    table.m_BasicNumber = 2;
    table.AddItemUpdateListener([this](int32_t index, RectTransform*) { filled.push_back(index); });
    table.SetCount(5);
    EXPECT_THAT(filled, ElementsAre());
    content->SetActive(true);
    // Cells of 100 give two columns and four lines in a view of 200 by 400. With the two lines of
    // m_BasicNumber that makes 6 * 2 = 12 items, even for five entries.
    EXPECT_EQ(content->Children().size(), 12);
    EXPECT_THAT(filled, ElementsAre(0, 1, 2, 3, 4));
    table.SetCount(100);
    Run(0.2f);
    filled.clear();
    table.ScrollToIndex(2);
    Run(0.2f);
    // The 12 items held the entries 0 to 11 and now hold 4 to 15. Only the four that got another
    // entry are filled again.
    EXPECT_THAT(filled, ElementsAre(12, 13, 14, 15)) << "two lines have gone to the other end";
    EXPECT_EQ(table.GetItem(3), nullptr);
    EXPECT_EQ(table.GetItem(4)->AnchoredPosition(), (Vec2{0, -200}));
    // The next scroll begins in the frame in which this one ends.
    table.ScrollToIndex(20);
    // The end is fixed when the callback is registered, so it acts in a single frame, however
    // often it is called.
    runtime.OnPhase(engine::Phase::Simulation, 0, [&, end = runtime.Time().frame + 2] {
        if (runtime.Time().frame == end) table.SetNormalized(0);
    });
    Run(0.4f);
    ASSERT_NE(table.GetItem(99), nullptr);
    EXPECT_EQ(table.GetItem(99)->AnchoredPosition(), (Vec2{100, -4900}));

    // The last rows fill the view, whichever of their items is asked for.
    table.SetNormalized(1);
    Run(0.2f);
    table.ScrollToIndex(99);
    Run(1);
    EXPECT_NE(table.GetItem(92), nullptr);
    EXPECT_NE(table.GetItem(99), nullptr);

    // An item that was destroyed is made anew when its entry is shown again.
    runtime.DestroyNow(&table.GetItem(99)->Owner());
    table.RefreshAllItem();
    ASSERT_NE(table.GetItem(99), nullptr);
    EXPECT_EQ(table.GetItem(99)->AnchoredPosition(), (Vec2{100, -4900}));

    // The number of entries falls while the table scrolls.
    table.SetNormalized(1);
    Run(0.2f);
    // The listener shortens the table from within its own update, when the jump to the end brings
    // up entries above 50.
    table.AddItemUpdateListener([&](int32_t index, RectTransform*) {
        if (index > 50) table.SetCount(6);
    });
    table.SetNormalized(0);
    runtime.Step(0.02);
    for (int32_t index = 0; index < 6; ++index)
        EXPECT_EQ(table.GetItem(index)->AnchoredPosition(), (Vec2{index % 2 * 100.0f, index / 2 * -100.0f})) << index;
}

}  // namespace
}  // namespace QEND
