// Small parts of panels, each used as a player would.
#include <gmock/gmock.h>

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "fx/AudioMgr.h"
#include "res/LoadModule.h"
#include "types.h"
#include "ui/ButtonParts.h"
#include "ui/CircleDrag.h"
#include "ui/DragParent.h"
#include "ui/RichText.h"
#include "ui/UIWrapContentWithoutActive.h"

namespace QEND {
namespace {

using engine::RectTransform;
using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;
using testing::ElementsAre;

// An entry that has its number as its name.
class NumberChild : public BaseDragChild {
public:
    static void Describe(engine::Type<NumberChild>& type) { type.Base<BaseDragChild>(); }
    // The test of the list reads this name back: shown() turns it into a number with std::stoi, so
    // it has to begin with the digits.
    void Init(const engine::Value& data) override { Owner().SetName(std::to_string(data.Int())); }
    // An entry that is used again for other data has to take on the new number, or shown() would
    // go on reporting the old one.
    void UpdateData(const engine::Value& data) override { Init(data); }
};

class SmallWidgets : public testing::Test {
protected:
    // The members are built before this body runs, so the runtime already exists when the root
    // object gets its loader.
    SmallWidgets() { CoreEntry::CoreRootObj()->GetOrAddComponent<LoadModule>(); }

    RectTransform& Rect(const std::string& name, engine::Transform* parent, Vec2 size, Vec2 pivot = {0.5f, 0.5f}) {
        auto& rect = RectTransform::GetOrConvert(*runtime.Create(name));
        if (parent) rect.SetParent(parent, false);
        rect.SetAnchors(pivot, pivot);
        rect.SetPivot(pivot);
        rect.SetSize(size);
        return rect;
    }
    // Returns a view of 300 by 300 that scrolls its content up and down.
    engine::ScrollView& View(Vec2 content) {
        // Its pivot is its middle, so the view reaches 150 units from there to each side. The
        // limit of 150 in WrappedListScrollsEndlessly rests on this.
        auto& view = Rect("view", nullptr, {300, 300});
        auto& scroll = *view.Owner().AddComponent<engine::ScrollView>();
        scroll.horizontal = false;
        scroll.content = &Rect("content", &view, content, {0, 1});
        return scroll;
    }
    // Half a step of tolerance absorbs the rounding errors of the repeated subtraction: Run(0.3)
    // makes 15 steps of 0.02 and no 16th for a tiny remainder.
    void Run(double seconds, double step = 0.02) {
        for (; seconds > step / 2; seconds -= step) runtime.Step(step);
    }
    // The finger moves in ten equal parts with a frame after each, so that a list can follow the
    // content on its way. With 700 the positions are 70, 140 and so on up to 700. A negative
    // distance drags down.
    void Drag(engine::ScrollView& scroll, float up) {
        engine::PointerEvent finger;
        scroll.OnBeginDrag(finger);
        for (int i = 1; i <= 10; ++i) {
            finger.position = {0, up * static_cast<float>(i) / 10};
            scroll.OnDrag(finger);
            runtime.Step(0.02);
        }
        Run(0.3);  // the finger rests before it is lifted
        scroll.OnEndDrag(finger);
        runtime.Step(0.02);
    }

    engine::Runtime runtime;
    engine::PointerEvent pointer;
};

TEST_F(SmallWidgets, SwipeTurnsCarousel) {
    SceneObject* object = runtime.Create("carousel");
    RectTransform::GetOrConvert(*object).SetSize({600, 200});
    // The carousel is added to an inactive object and its items are filled in before the object is
    // switched on, so it starts with the whole list.
    object->SetActive(false);
    auto& carousel = *object->AddComponent<CircleDrag>();
    std::vector<RectTransform*> items;
    // The sort index that belongs to each slot, from left to right: slot 3 has 0 and slot 0 has 4.
    // It stays with the slot while the items move on, as the loop over the sibling indexes checks.
    const std::array depths{4, 3, 1, 0, 2};
    for (int32_t i = 0; i < 5; ++i) {
        auto item = engine::New<ItemParaStruct>();
        item->sortIndex = depths[i];
        item->rect = items.emplace_back(&Rect("item", &object->GetTransform(), {10, 10}));
        item->rect->SetLocalPosition({i * 50.0f, 0, 0});
        carousel.itemTransformList.push_back(item);
    }
    object->SetActive(true);
    int turns = 0;
    carousel.onCenterChange->Add(engine::Callback<void()>([&] { ++turns; }));
    // Only the distance between begin and end counts here, as no OnDrag comes in between. The half
    // second lets the items reach their new slots before the positions are compared.
    auto swipe = [&](float distance) {
        pointer.position = {0, 0};
        carousel.OnBeginDrag(pointer);
        pointer.position = {distance, 0};
        carousel.OnEndDrag(pointer);
        Run(0.5);
        return carousel.CurSelectIndex();
    };
    EXPECT_EQ(swipe(100), 0) << "not far enough";
    EXPECT_EQ(swipe(-150), 1);
    EXPECT_EQ(items[1]->LocalPosition(), Vec3());
    // The former centre item has gone round to the last slot: slot 4 lies at 4 * 50 = 200.
    EXPECT_EQ(items[0]->LocalPosition(), (Vec3{200, 0, 0}));
    for (size_t i = 0; i < 5; ++i) EXPECT_EQ(items[(i + 1) % 5]->SiblingIndex(), depths[i]) << "in front of slot " << i;
    // Being hidden and shown must not reset the selection: the next swipe to the right goes from 1
    // to 0, and the one after it wraps round to 4.
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(swipe(150), 0);
    EXPECT_EQ(swipe(150), 4);
    EXPECT_EQ(items[4]->LocalPosition(), Vec3());
    // Four swipes so far, but the first was too short to turn anything and must not raise the
    // event.
    EXPECT_EQ(turns, 3);

    // The selected index is still 4 here, beyond the end of the shortened list. The next swipe has
    // to end at one of the two remaining items, and with an empty list at 0.
    carousel.itemTransformList.resize(2);
    EXPECT_EQ(swipe(-150), 1) << "of those that are left";
    carousel.itemTransformList.clear();
    EXPECT_EQ(swipe(-150), 0);
}

TEST_F(SmallWidgets, DragListShowsOnlyNearbyEntries) {
    auto& scroll = View({300, 300});
    auto& list = *scroll.Owner().AddComponent<DragParent>();
    list.mGrid = &scroll.content->Owner();
    SceneObject* child = runtime.Create("child");
    child->AddComponent<NumberChild>();
    DragParent::Data data;
    for (int32_t i = 0; i < 40; ++i) data.emplace_back(i);
    list.Init(child, 12, data, 100, 80, 3, false, false, true);
    // Returns the numbers of the entries a player could see. An entry can be hidden in two ways,
    // by its active flag or by its rendering, so both are asked.
    auto shown = [&] {
        std::vector<int> numbers;
        for (SceneObject* entry : scroll.content->Owner().Children()) {
            if (entry->ActiveSelf() && CommonTools::IsRenderActive(entry->GetTransform()))
                numbers.push_back(std::stoi(entry->Name()));
        }
        // Entries that are used again don't stand in the order of their numbers. Sorting makes two
        // results comparable and puts duplicates side by side for adjacent_find.
        std::ranges::sort(numbers);
        return numbers;
    };
    EXPECT_EQ(shown().size(), 12);
    // With three columns, entry 4 is in row 1 and column 1, so its place is 1 * 100 to the right
    // and 1 * 80 down.
    EXPECT_EQ(scroll.content->Owner().Children()[4]->GetTransform().LocalPosition(), (Vec3{100, -80, 0}));
    Run(0.2);
    Drag(scroll, 700);
    Run(1);
    auto shownNow = shown();
    // These are the first entries of rows 9 to 13, as 27 / 3 = 9 and 39 / 3 = 13. The last row
    // holds 39 alone.
    EXPECT_THAT(shownNow, testing::IsSupersetOf({27, 30, 33, 36, 39})) << "what is in view";
    EXPECT_EQ(std::ranges::count(shownNow, 0), 0);
    EXPECT_LE(scroll.content->Owner().Children().size(), 24) << "they are used again";

    list.UpdateShowData(DragParent::Data(39));
    EXPECT_EQ(shown(), shownNow) << "another number of entries is no update";

    list.Init(child, 12, data, 100, 80, 3, true, false, true);
    EXPECT_EQ(shown().size(), 1) << "one in a frame";
    // The list is asked to look for moved entries while it is still being filled frame by frame.
    // Both ways of showing entries must not create the same one twice.
    list.CheckMoveItem();
    Run(0.5);
    shownNow = shown();
    EXPECT_EQ(std::ranges::adjacent_find(shownNow), shownNow.end()) << "each entry once";

    // The template may be a hidden object of the panel: its copies are shown all the same.
    SceneObject* hidden = runtime.Create("hidden");
    hidden->AddComponent<NumberChild>();
    hidden->SetActive(false);
    for (bool isDisableHide : {false, true, false}) {
        list.Init(hidden, 12, data, 100, 80, 3, false, false, isDisableHide);
        runtime.Step(0.02);
        EXPECT_EQ(shown().size(), 12);
    }

    // The list can also be moved by single steps.
    using Type = DragParent::GetItemType;
    EXPECT_EQ(list.getCenterPosChild()->mIndex, 8);
    EXPECT_THAT(list.GetNextShowItemIndex(Type::Up), ElementsAre());
    // Entries 0 to 11 are shown, so nothing precedes them and 12 is the next one below.
    EXPECT_THAT(list.GetNextShowItemIndex(Type::Down), ElementsAre(12));
    list.OnMoveItem(Type::Down);
    EXPECT_EQ(shown().size(), 12) << "no child is idle";
    list.Init(hidden, 6, data, 100, 80, 3, false, false, false);
    list.OnMoveItem(Type::Down);
    EXPECT_EQ(shown().size(), 7);
    EXPECT_TRUE(list.IsActiveNew(list.getCenterPosChild(), list.getCenterPosChild(), Type::Up));
    EXPECT_EQ(list.DisableItemDis(), 310);
}

TEST_F(SmallWidgets, WrappedListScrollsEndlessly) {
    auto& scroll = View({300, 300});
    auto& content = *scroll.content;
    for (int i = 0; i < 10; ++i)
        Rect(std::to_string(i), &content, {300, 100}, {0, 1}).SetLocalPosition({0, i * -100.0f, 0});
    content.Owner().AddComponent<UIWrapContentWithoutActive>();
    Run(0.1);
    auto inView = [&] {
        std::vector<std::string> names;
        for (SceneObject* child : content.Owner().Children()) {
            // The pivot of a row is its top left corner and a row is 100 high, hence 50 down to
            // the middle.
            const float y = child->GetTransform().Position().y - 50;  // its middle
            if (std::abs(y) < 150 && CommonTools::IsRenderActive(child->GetTransform())) names.push_back(child->Name());
        }
        return names;
    };
    EXPECT_THAT(inView(), testing::UnorderedElementsAre("0", "1", "2"));
    Drag(scroll, 600);
    // Ten rows of 100 repeat after 1000. The second drag makes 1200 in all, which looks like 200
    // and begins with row 2. The last one leads to -300, which looks like 700 and begins with row
    // 7.
    EXPECT_THAT(inView(), testing::UnorderedElementsAre("6", "7", "8"));
    Drag(scroll, 600);
    EXPECT_THAT(inView(), testing::UnorderedElementsAre("2", "3", "4"));
    Drag(scroll, -1500);
    EXPECT_THAT(inView(), testing::UnorderedElementsAre("7", "8", "9"));
}

TEST_F(SmallWidgets, HeldButtonRepeatsItsAction) {
    auto& button = *runtime.Create("plus")->AddComponent<OnButtonPressed>();
    int calls = 0;
    button.action = [&] { ++calls; };
    button.OnPointerDown(pointer);
    Run(1, 1.0 / 60);
    EXPECT_EQ(calls, 5);
    button.OnPointerExit(pointer);
    Run(1, 1.0 / 60);
    EXPECT_EQ(calls, 5);
    // A negative delay must not cause several calls in one frame: 60 frames add about 60 calls to
    // the 5 from before.
    button.delay = -1;
    button.OnPointerDown(pointer);
    Run(1, 1.0 / 60);
    EXPECT_NEAR(calls, 65, 1) << "no more than once a frame";

    SceneObject* reward = runtime.Create("reward");
    auto& clicks = *reward->AddComponent<engine::Button>();
    auto& pause = *reward->AddComponent<GetRewardBtnCommon>();
    pause.OnClick();
    EXPECT_FALSE(clicks.Enabled());
    // The pause runs out while the object is inactive, so the button has to be enabled when the
    // object comes back.
    reward->SetActive(false);
    Run(0.5);
    reward->SetActive(true);
    EXPECT_TRUE(clicks.Enabled()) << "a panel that comes back has no dead buttons";
}

TEST_F(SmallWidgets, SelectedTabHighlightsItsLabel) {
    SceneObject* tab = runtime.Create("tab");
    tab->SetActive(false);
    auto& label = *Rect("Label", &tab->GetTransform(), {80, 20}).Owner().AddComponent<engine::Text>();
    SceneObject& background = Rect("Background", &tab->GetTransform(), {80, 20}).Owner();
    auto& picture = *background.AddComponent<engine::Image>();
    auto& toggle = *tab->AddComponent<engine::Toggle>();
    auto& text = *tab->AddComponent<ToggleText>();
    // Set while the tab is inactive, so that the first report, which comes when it is switched on,
    // already carries index 3.
    text.Index = 3;
    text.SelectColor = {1, 0, 0, 1};
    std::vector<std::pair<int32_t, bool>> changes;
    text.action = [&](int32_t index, bool isOn) { changes.emplace_back(index, isOn); };
    tab->SetActive(true);
    EXPECT_EQ(label.FontSize(), 18);
    toggle.SetIsOn(true);
    EXPECT_EQ(label.FontSize(), 20);
    EXPECT_EQ(label.GetColor(), text.SelectColor);
    EXPECT_FALSE(picture.Enabled());
    EXPECT_TRUE(background.ActiveSelf()) << "the mark on it is to be seen";
    EXPECT_THAT(changes, ElementsAre(std::pair(3, false), std::pair(3, true)));
}

TEST_F(SmallWidgets, SpacingExtendsTextToTheLeft) {
    SceneObject* object = runtime.Create("text");
    RectTransform::GetOrConvert(*object).SetSize({400, 40});
    auto& text = *object->AddComponent<engine::Text>();
    text.SetText("spade");
    const engine::UiMesh before = text.GetOrBuildMesh();
    object->AddComponent<TextSpacing>()->_textSpacing = 2;
    text.Rebuild();
    const engine::UiMesh after = text.GetOrBuildMesh();
    // Five letters have four gaps, so a spacing of 2 moves the first letter 4 * 2 = 8 to the left.
    // The last letter stays: with six vertices for a letter, it begins at vertex 24.
    EXPECT_NEAR(before[0].position.x - after[0].position.x, 8, 0.01);
    EXPECT_NEAR(before[24].position.x - after[24].position.x, 0, 0.01);
}

}  // namespace
}  // namespace QEND
