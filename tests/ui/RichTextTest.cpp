// Texts with the game's own markup: the text that is shown, its ranges, and clicks on it.
#include <gmock/gmock.h>

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Text.h"
#include "res/LoadModule.h"
#include "types.h"
#include "ui/CircleList.h"
#include "ui/MapPath.h"
#include "ui/RichText.h"
#include "ui/TreeView.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Vec2;
using testing::ElementsAre;

// Returns "shown text|…", with the text that each range covers.
std::string TextAndRanges(std::string_view markup) {
    // The last argument is the size that a picture's scale multiplies: with 20, the scale 2 in
    // "A:b,2,口" gives a size tag of 40.
    RichMarkup read = RichMarkup::Read(markup, "", 20);
    std::string text = read.text;
    auto coveredText = [&](const RichMarkup::Range& range) {
        // Range positions count UTF-16 units and EndIndex is exclusive. Cutting the UTF-8 string
        // by these numbers directly would go wrong after characters such as 哈.
        return std::string(engine::Utf16Part(read.text, range.StartIndex, range.EndIndex - range.StartIndex));
    };
    for (const auto& color : read.colors) text += "|#" + color.hex + " " + coveredText(color);
    for (const auto& link : read.links) text += "|" + link.Param + ">" + coveredText(link);
    for (const auto& image : read.images) text += "|[" + image.Name + "]" + coveredText(image);
    return text;
}

// The ranges refer to the shown text: in "aredb" the red part runs from 1 to 4. Spaces come out as
// no-break ones, even inside tags that stay as text.
TEST(RichTexts, MarkupBecomesTextWithRanges) {
    // A link without an end stays as text. Tags may overlap, as where a color ends outside the
    // link that began within it or the reverse. Links don't nest: the first end tag closes the
    // outer link, and the inner tag is shown as it stands. A picture without a character of its
    // own gets 哈, and a picture's range leaves out the size tags around it.
    const std::pair<const char*, const char*> cases[] = {
        {"plain", "plain"},
        {"a<color=#ff0000>red</color>b", "aredb|#ff0000 red"},
        {"<href param= shop >go <color=#00ff00>now</color></href>!", "go\u00A0now!|#00ff00 now|shop>go\u00A0now"},
        {"<color=#1>x<image name=Item:Apple/>y</color>z", "x哈yz|#1 x哈y|[Item:Apple]哈"},
        {"<image name=A:b,2,口/>!", "<size=40>口</size>!|[A:b]口"},
        {"<href param=x>never ends", "<href\u00A0param=x>never\u00A0ends"},
        {"<b>as it is</b> < 3", "<b>as\u00A0it\u00A0is</b>\u00A0<\u00A03"},
        {"<color=#f00><href param=a>x</color>y</href>", "xy|#f00 x|a>xy"},
        {"<href param=a>x<href param=b>y</href>z</href>", "x<href\u00A0param=b>yz</href>|a>x<href\u00A0param=b>y"},
    };
    for (auto [markup, pieces] : cases) EXPECT_EQ(TextAndRanges(markup), pieces) << markup;
}

class Widgets : public testing::Test {
protected:
    Widgets() { CoreEntry::CoreRootObj()->GetOrAddComponent<LoadModule>(); }
    template <class T>
    T& Make(Vec2 size = {200, 100}) {
        SceneObject* object = runtime.Create("it");
        engine::RectTransform::GetOrConvert(*object).SetSize(size);
        return *object->AddComponent<T>();
    }
    // Clicks the middle of a box given in the rectangle's own coordinates; a box without width and
    // height is a single point. World x and y go into the event unchanged, with no camera in
    // between.
    static engine::PointerEvent ClickIn(const engine::RectTransform& rect, const engine::Rect& box) {
        engine::PointerEvent event;
        engine::Vec3 world = rect.PointToWorld({box.x + box.width / 2, box.y + box.height / 2, 0});
        event.position = {world.x, world.y};
        return event;
    }
    engine::Runtime runtime;
};

TEST_F(Widgets, WrappedLinkIsClickableOnEveryLine) {
    auto& text = Make<RichText>({110, 100});
    text.SetWraps(true);
    std::vector<std::string> clicks;
    text.OnHrefClick->Add(engine::Callback<void(std::string)>([&](std::string param) { clicks.push_back(param); }));
    text.SetText("to <href param=shop>the shop in the village</href> <quad name=ItemIco:Apple />");
    runtime.Step(0.02);
    int lines = 0, pictures = 0;
    for (SceneObject* child : text.Owner().Children()) {
        if (!child->ActiveSelf()) continue;
        if (child->Name() != "line") {
            ++pictures;
            continue;
        }
        ++lines;
        auto& line = engine::RectTransform::GetOrConvert(*child);
        auto area = line.Area();
        // With height 0, the click lies halfway along the underline and 6 units above the bottom
        // of its area. It goes to the text itself, which has to find the link from the position.
        auto event = ClickIn(line, {area.x, area.y + 6, area.width, 0});
        text.OnPointerClick(event);
    }
    EXPECT_EQ(pictures, 1);
    EXPECT_GE(lines, 2) << "it goes over a line break";
    EXPECT_THAT(clicks, testing::AllOf(testing::SizeIs(lines), testing::Each("shop")));
    // Around the middle of a rectangle of 110 by 100, this point is 1 unit inside the right and
    // lower edges. It must add no click.
    auto clickBeside = ClickIn(text.Rectangle(), {54, -49, 0, 0});
    text.OnPointerClick(clickBeside);
    EXPECT_EQ(clicks.size(), lines);
}

// A click on any character of a link opens it, and a click beside it doesn't, wherever the lines break.
TEST_F(Widgets, OnlyLinkCharactersAreClickable) {
    const struct {
        const char *before, *link, *behind;
    } texts[] = {{"Go to ", "the old shop in the village", " for apples."},
                 {"去村里的", "老商店看看有没有新鲜的", "苹果。"}};
    for (bool isLabel : {false, true}) {
        for (auto [before, link, behind] : texts) {
            SCOPED_TRACE(std::string(isLabel ? "label " : "text ") + link);
            engine::Text& text = isLabel ? Make<engine::Text>({110, 200}) : Make<RichText>({110, 200});
            auto* label = isLabel ? text.Owner().AddComponent<RichLable>() : nullptr;
            std::string last;
            const auto& clicked = label ? label->OnHrefClick : static_cast<RichText&>(text).OnHrefClick;
            clicked->Add(engine::Callback<void(std::string)>([&](std::string param) { last = param; }));
            const std::string markup =
                before + ("<image name=A:b/><href param=shop>" + std::string(link)) + "</href>" + behind;
            // The label also gets a picture before the link, so the link's characters stand
            // further back in its text. RichText gets the same markup without the image tag: the
            // bytes of the first part, then everything from the link on.
            label ? label->SetText(markup)
                  : text.SetText(markup.substr(0, strlen(before)) + markup.substr(markup.find("<href")));
            runtime.Step(0.02);

            // A label's text is read back because it includes the picture's character. No-break
            // spaces become ordinary ones, or find would miss the English link.
            const std::string shown =
                engine::ReplaceAll(label ? text.GetText() : before + std::string(link) + behind, "\u00A0", " ");
            // find counts bytes, but the mesh goes by UTF-16 units. Without a label, the English
            // link covers units 6 to 32. The Chinese one covers 4 to 14, though its byte offset is
            // 12.
            const size_t first = engine::Utf16Length(std::string_view(shown).substr(0, shown.find(link)));
            const size_t end = first + engine::Utf16Length(link);
            const engine::UiMesh mesh = text.GetOrBuildMesh();
            size_t hits = 0;
            std::set<int> lines;
            for (size_t unit = 0; unit < engine::Utf16Length(shown); ++unit) {
                // Each UTF-16 unit has six vertices in the mesh, even if nothing is seen of it.
                // Vertices 0 and 2 are opposite corners of its box.
                const engine::Vec3 &corner = mesh[unit * 6].position, &opposite = mesh[unit * 6 + 2].position;
                if (mesh[unit * 6].color.a == 0 || corner.x == opposite.x) continue;  // nothing is seen of it
                last.clear();
                auto event =
                    ClickIn(text.Rectangle(), {corner.x, opposite.y, opposite.x - corner.x, corner.y - opposite.y});
                label ? label->OnPointerClick(event) : static_cast<RichText&>(text).OnPointerClick(event);
                const bool inside = unit >= first && unit < end;
                EXPECT_EQ(last, inside ? "shop" : "") << unit;
                hits += inside;
                // Heights are sorted into bands of 12 units, so 30 gives 2 and 15 gives 1.
                // Different bands stand for different lines.
                if (inside) lines.insert(static_cast<int>(corner.y) / 12);
            }
            EXPECT_GE(hits, 8);
            EXPECT_GE(lines.size(), 2) << "it goes over a line break";
        }
    }
}

// Within a line, a low character after a high one doesn't begin a new piece of the link. A picture belongs to its link.
TEST_F(Widgets, LinkHasOneUnderlinePerLine) {
    // At 400 wide the first two links share a line and have one underline each. At 30 high there
    // is no room for the third line, so the last link adds none.
    auto& text = Make<RichText>({400, 30});
    std::string last;
    text.OnHrefClick->Add(engine::Callback<void(std::string)>([&](std::string param) { last = param; }));
    text.SetText(
        "<href param=a>\"一、 - ..\"</href> <href param=b><quad name=ItemIco:Apple /></href>\n\n"
        "<href param=c><quad name=ItemIco:Pear /></href>");
    runtime.Step(0.02);
    int lines = 0;
    std::vector<Vec2> pictures;
    for (SceneObject* child : text.Owner().Children()) {
        if (!child->ActiveSelf()) continue;
        auto& rect = engine::RectTransform::GetOrConvert(*child);
        if (child->Name() == "line") ++lines;
        if (child->Name() == "ItemIco:Apple") {
            auto event = ClickIn(rect, rect.Area());
            text.OnPointerClick(event);
        }
        // A picture that was cut off is still an active child, but its size is zero, so it appears
        // here as an empty Vec2.
        if (child->Name() != "line") pictures.push_back(rect.Size());
    }
    EXPECT_EQ(lines, 2);
    EXPECT_EQ(last, "b");
    EXPECT_THAT(pictures, ElementsAre(Vec2{20, 20}, Vec2{})) << "the second one was cut off";
}

TEST_F(Widgets, TextWidthCoversLongestLineInAnyAlignment) {
    auto& text = Make<RichText>({400, 100});
    text.SetText("|\n| in the middle |<quad name=ItemIco:Apple />");
    // Measured once in the default alignment and once with the lines placed elsewhere in the 400
    // wide rectangle. The two agree only if the width is that of the line itself, not its distance
    // from an edge.
    const float fromLeft = text.TextWidth();
    text.SetAlignment(engine::Text::Alignment::Upper);
    text.Rebuild();
    EXPECT_NEAR(text.TextWidth(), fromLeft, 2);
    text.SetText("|\n| in the middle |");
    EXPECT_LT(text.TextWidth(), fromLeft - 10) << "without the picture";
}

TEST_F(Widgets, TreeKeepsOneBranchOpen) {
    auto& tree = Make<TreeView>();
    auto& scroll = *tree.Owner().AddComponent<engine::ScrollView>();
    SceneObject* grid = runtime.Create("grid");
    grid->GetTransform().SetParent(&tree.GetTransform(), false);
    scroll.content = &engine::RectTransform::GetOrConvert(*grid);
    for (const char* name : {"a", "b", "c"}) {
        SceneObject* entry = runtime.Create(name);
        entry->GetTransform().SetParent(&grid->GetTransform(), false);
        auto& item = *entry->AddComponent<TreeViewItem>();
        item.grid = runtime.Create("below");
        for (int i = 0; i < 3; ++i) runtime.Create("leaf")->GetTransform().SetParent(&item.grid->GetTransform(), false);
    }
    tree.grid = grid;
    tree.gridItemHeight = 80;
    tree.gridSpaceY = 10;
    tree.itemGridItemHeight = 60;
    tree.itemGridSpaceY = 5;
    auto heights = [&] {
        std::vector<float> y;
        for (SceneObject* entry : grid->Children()) y.push_back(entry->GetTransform().LocalPosition().y);
        return y;
    };
    tree.OpenIndex(0);
    // An entry takes 80 + 10 = 90 and y is its middle, so closed entries are at -40, -130 and
    // -220. Three leaves take 3 * (60 + 5) = 195 and push down what follows: -130 - 195 = -325,
    // then -415.
    EXPECT_THAT(heights(), ElementsAre(-40, -325, -415));
    tree.OpenIndex(2);
    EXPECT_THAT(heights(), ElementsAre(-40, -130, -220));
    tree.OpenIndex(2);
    EXPECT_EQ(scroll.content->SizeDelta().y, 390);
    tree.OpenIndex(3);
    EXPECT_THAT(heights(), ElementsAre(-40, -130, -220)) << "there is none";
    SceneObject* late = runtime.Create("late");
    late->GetTransform().SetParent(&grid->GetTransform(), false);
    late->AddComponent<TreeViewItem>();
    // From here on, index 3 names the late entry. Its height of -310 also shows that entry 2 is
    // closed: with those leaves open it would be at -505.
    tree.EmbaChildList();
    tree.OpenIndex(3);
    EXPECT_THAT(heights(), ElementsAre(-40, -130, -220, -310)) << "one more, and the others once";
}

TEST_F(Widgets, CircleListScalesItemsByDepth) {
    auto& circle = Make<CircleList>();
    circle.IsAutoMove = false;
    CircleList::Items items;
    for (int i = 0; i < 4; ++i) items.push_back(&engine::RectTransform::GetOrConvert(*runtime.Create("item")));
    circle.BatchAddItem(items);
    auto scale = [&](int i) { return items[i]->LocalScale().x; };
    // Item 0 is at the back and item 2 in front. Item 1 lies between them with 0.44, below the
    // mean of 0.6, so the scale doesn't grow evenly.
    EXPECT_NEAR(scale(0), 0.2f, 1e-4);
    EXPECT_NEAR(scale(1), 0.44f, 1e-4);
    EXPECT_NEAR(scale(2), 1, 1e-4);
    EXPECT_EQ(items[2]->SiblingIndex(), 3) << "in front of all";
    circle.IsHideBehind = true;
    // The items are placed again so that the flag takes effect. Item 1 is already far enough back
    // to be hidden.
    circle.ResetItemPosition();
    EXPECT_FALSE(items[1]->Owner().ActiveSelf());
    EXPECT_TRUE(items[2]->Owner().ActiveSelf());
}

TEST_F(Widgets, ShortCircleListStopsAtBothEnds) {
    for (bool isCounterclockwise : {false, true}) {
        SCOPED_TRACE(isCounterclockwise);
        auto& circle = Make<CircleList>();
        circle.IsCCW = isCounterclockwise;
        circle.IsFixIntervalAngle = true;
        CircleList::Items items;
        for (int i = 0; i < 3; ++i) items.push_back(&engine::RectTransform::GetOrConvert(*runtime.Create("item")));
        circle.BatchAddItem(items);
        auto turnBy = [&](float angle) {
            return std::lround(circle.AddToRotateAngle(engine::ToRadians(angle), true) * 180 /
                               std::numbers::pi_v<float>);
        };
        // The first item hangs at the back; the chain follows the finger to the front, and stays there.
        EXPECT_EQ(turnBy(10), 10);
        // These steps would add up to 310 degrees, but the chain stops at its end. What goes
        // beyond isn't stored, so the next step back counts at once.
        for (int i = 0; i < 30; ++i) turnBy(10);
        EXPECT_EQ(turnBy(10), isCounterclockwise ? 240 : 180) << "its last one is 30 degrees from the left side";
        EXPECT_EQ(turnBy(-10), isCounterclockwise ? 230 : 170);
        // Three items have two gaps of 30 degrees, so the chain can move by 60: from 120 to 180,
        // or from 180 to 240 the other way round. It started at 0, outside this range, so the
        // lower end holds only once the chain has come in.
        for (int i = 0; i < 30; ++i) turnBy(-10);
        EXPECT_EQ(turnBy(-10), isCounterclockwise ? 180 : 120);
    }
}

TEST_F(Widgets, MapPathIsDrawnAsDots) {
    auto& path = Make<MapPath>();
    // Six vertices make one dot, which is the pattern: ModifyMesh turns them into one such group
    // for each dot on the path.
    engine::UiMesh dot(6);
    path.PointList = {{0, 0}, {100, 0}};
    path.ModifyMesh(dot);
    EXPECT_EQ(dot.size(), 6 * 6) << "two at the points, four in between";
    EXPECT_NEAR(dot[6].position.x + 8, 7.7f, 0.1f);
    engine::UiMesh nothing;
    path.ModifyMesh(nothing);
    EXPECT_TRUE(nothing.empty());
}

}  // namespace
}  // namespace QEND
