// Texts: measures, lines, markup, and the mesh that rich labels rely on.
#include "engine/ui/Text.h"

#include "engine/math/Color.h"
#include "engine/text/Encoding.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/Outline.h"
#include "engine/ui/UiScene.h"

namespace engine {
namespace {

// Checks the layout and the mesh of a text through a fixture that puts a label of 400 by 100 with
// font size 20 into the middle of the canvas. The tests set content and options, then read the
// mesh, the pen positions or the preferred size, which are worked out on demand; those about
// screen pixels and the glyph atlas run frames first. Mesh, pen and caret share one index, the
// UTF-16 unit of the content, and markup and line breaks count in it too. The last test uses fonts
// without a label.
class Texts : public UiScene {
protected:
    Texts() {
        text = Add("text", {}, {400, 100}).Owner().AddComponent<Text>();
        text->SetFont(Font::FromFile("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"));
        text->SetFontSize(20);
    }
    // Returns a corner of a UTF-16 unit, in the order of the mesh.
    const UiVertex& Corner(size_t unit, int corner = 0) { return text->GetOrBuildMesh().at(unit * 6 + corner); }
    // A unit that draws nothing still has its six vertices, but without texture coordinates or
    // without extent.
    bool Shows(size_t unit) { return Corner(unit).uv != Vec2{} && Corner(unit).position != Corner(unit, 2).position; }
    // Returns the text of each line. A line begins where the pen moves down.
    std::vector<std::string> Lines(const std::string& content) {
        // This replaces the text of the fixture, so options such as wrapping must be set before
        // the call.
        text->SetText(content);
        std::vector<std::string> lines(1);
        float base = text->PenAt(0).y;
        for (size_t i = 0; i < Utf16Length(content); ++i) {
            // The slack of one unit keeps rounding from counting as a new line. The pen at a line
            // break still stands on the old line, so the break is added to the line it ends.
            if (text->PenAt(i).y < base - 1) lines.emplace_back();
            base = text->PenAt(i).y;
            lines.back() += Utf16Part(content, i, 1);
        }
        return lines;
    }

    Text* text = nullptr;
};

using TextLines = std::vector<std::string>;

TEST_F(Texts, EachUtf16UnitHasSixVertices) {
    std::string content = "A <b>中\n😀</b>g";
    text->SetText(content);
    const UiMesh& mesh = text->GetOrBuildMesh();
    ASSERT_EQ(mesh.size(), Utf16Length(content) * 6);
    std::string shown;
    for (size_t i = 0; i < mesh.size() / 6; ++i) shown += Shows(i) ? 'x' : '.';
    // The 14 units are A, a blank, three of markup, 中, the line break, two for the emoji, four of
    // markup and g. Only 0, 5, 7 and 13 draw something.
    EXPECT_EQ(shown, "x....x.x.....x") << "the second half of a character shows nothing";
    const UiVertex* a = &mesh[0];
    EXPECT_TRUE(a[0].position.x == a[4].position.x && a[0].position.y == a[1].position.y) << "top left first";
    EXPECT_TRUE(a[1].position.x > a[0].position.x && a[2].position.y < a[1].position.y);
    EXPECT_TRUE(a[2] == a[3] && a[5] == a[0]);
    EXPECT_EQ(Corner(1).position, Corner(1, 2).position);
    EXPECT_NEAR(Corner(1).position.x, text->PenAt(1).x, 0.5f) << "a blank has no size and stands at the pen";
    EXPECT_EQ(Corner(1).uv, Vec2{});
    text->SetText("");
    EXPECT_TRUE(text->GetOrBuildMesh().empty());
}

TEST_F(Texts, OnlyLettersOfSameLineOverlapInHeight) {
    text->SetText("'._\"-g\n'._\"-g");
    float bottom = Corner(0, 2).position.y, top = Corner(0).position.y;
    // The marks sit at very different heights, such as the quote and the underscore, yet each must
    // begin above the lowest bottom so far. Whoever groups quads into lines by height can thus
    // keep them together.
    for (size_t i = 1; i < 6; ++i) {
        EXPECT_GT(Corner(i).position.y, bottom) << i;
        bottom = std::min(bottom, Corner(i, 2).position.y);
        top = std::max(top, Corner(i).position.y);
    }
    // Unit 6 is the line break, so the second line has units 7 to 12. Each of them begins below
    // the lowest bottom of the first line.
    for (size_t i = 7; i < 13; ++i) EXPECT_LT(Corner(i).position.y, bottom) << i;
}

TEST_F(Texts, MarkupSetsColorsSizesAndSquares) {
    text->SetColor({1, 1, 1, 0.5f});
    // The indices below count the markup: the first tag takes units 1 to 15, so b is 16; the
    // second takes 17 to 33, so c is 34; d is 43 and e is 52.
    text->SetText("a<color=#FF0000>b<color=#00FF0080>c</color>d</color>e");
    EXPECT_EQ(Corner(0).color, (Color{1, 1, 1, 0.5f}));
    EXPECT_EQ(Corner(16).color, (Color{1, 0, 0, 0.5f}));
    // The alpha of the tag, 0x80 or 128 of 255, is multiplied by the 0.5 of the text. A closing
    // tag brings back the colour of the tag around it, which is why d is red again.
    EXPECT_EQ(Corner(34).color, (Color{0, 1, 0, 0.5f * 128 / 255}));
    EXPECT_EQ(Corner(43).color, (Color{1, 0, 0, 0.5f}));
    EXPECT_EQ(Corner(52).color, Corner(0).color);

    float plain = (text->SetText("MM"), text->PreferredWidth());
    text->SetText("M<size=40>M</size>");
    // One letter at size 20 is half of the plain width, and one at size 40 is as wide as both,
    // which makes 1.5 times.
    EXPECT_NEAR(text->PreferredWidth(), plain * 1.5f, 0.01f);
    text->SetText("<quad name=a:b />");
    // The square has the font size as its side and belongs to the first unit of its tag; the next
    // unit shows nothing.
    EXPECT_NEAR(Corner(0, 1).position.x - Corner(0).position.x, 20, 0.01f);
    EXPECT_NEAR(Corner(0).position.y - Corner(0, 2).position.y, 20, 0.01f);
    EXPECT_FALSE(Shows(1));
    EXPECT_EQ(text->PreferredWidth(), 20);

    // A tag with a value that can't be read, without its end, with an unknown name or closing what
    // was not opened is ordinary text, so its last character must be visible.
    for (const char* content : {"1<2", "<color=red>x", "<size=big>", "</b>", "a<b", "<c>"}) {
        text->SetText(content);
        EXPECT_TRUE(Shows(Utf16Length(content) - 1)) << content << " is no markup";
    }
    text->SetMarkup(false);
    text->SetText("<b>");
    EXPECT_TRUE(Shows(0));
}

TEST_F(Texts, LinesBreakWhereTheirLanguageAllows) {
    // Without a font of its own the text still draws Chinese characters, each as wide as the font
    // size: 100 / 20 gives five a line.
    text->SetFont(nullptr);
    text->Rectangle().SetSize({100, 400});  // five Chinese characters
    EXPECT_EQ(Lines("一二三四五六七"), (TextLines{"一二三四五", "六七"}));
    // Five characters would fit, but then the comma would begin the next line, so 五 goes down with
    // it.
    EXPECT_EQ(Lines("一二三四五，六"), (TextLines{"一二三四", "五，六"})) << "no line starts with a comma";
    EXPECT_EQ(Lines("一二三四（五）"), (TextLines{"一二三四", "（五）"})) << "none ends with an open bracket";
    EXPECT_EQ(Lines("one two three four"), (TextLines{"one two ", "three four"}));
    // The no-break spaces leave no allowed place in the whole text, so the line is filled and cut
    // between two letters.
    EXPECT_EQ(Lines("two\u00A0three\u00A0four"), (TextLines{"two\u00A0three\u00A0f", "our"}))
        << "nowhere else, so anywhere";
    EXPECT_EQ(Lines("一\n\n二"), (TextLines{"一\n", "\n", "二"}));
    EXPECT_EQ(Lines("一二三四五 \n六"), (TextLines{"一二三四五 \n", "六"})) << "a blank beyond the edge makes no line";
    EXPECT_EQ(Lines("<b>一二三四五 </b>"), (TextLines{"<b>一二三四五 </b>"}));
    // The second line is too long for the width and has no good place to break. In the marked text
    // the closing tag stands before it, and breaking behind that tag would add a line without a
    // visible character, and so height.
    text->SetText("一\n（nowheretobreak");
    const float height = text->PreferredHeight();
    text->SetText("<color=#FF0000>一\n</color>（nowheretobreak");
    EXPECT_EQ(text->PreferredHeight(), height) << "no line of markup alone";
    text->SetWraps(false);
    EXPECT_EQ(Lines("一二三四五六七"), (TextLines{"一二三四五六七"}));
}

TEST_F(Texts, PreferredSizeFollowsEachChange) {
    text->SetText("word word");
    float width = text->PreferredWidth(), height = text->PreferredHeight();
    EXPECT_NEAR(height, 20 * text->FontIfSet()->LineHeightInEms(), 0.01f);
    // One unit less than the text needs forces a break at the blank. The preferred height depends
    // on the width of the rectangle, while the preferred width ignores it.
    text->Rectangle().SetSize({width - 1, 100});
    EXPECT_NEAR(text->PreferredHeight(), 2 * height, 0.01f);
    EXPECT_EQ(text->PreferredWidth(), width) << "whatever the rectangle";
    text->SetFontSize(40);
    EXPECT_NEAR(text->PreferredWidth(), 2 * width, 0.01f);
    text->SetText("");
    EXPECT_EQ(text->PreferredWidth(), 0);
    EXPECT_EQ(text->PreferredHeight(), 0);
}

TEST_F(Texts, OverflowingLinesAreCutOff) {
    text->Rectangle().SetSize({400, 50});  // two lines
    text->SetText("a\nb\nc");
    // The mesh ends with the last line that is shown: a, b and their two line breaks make four
    // units. The third line gets no vertices at all, not empty ones.
    EXPECT_EQ(text->GetOrBuildMesh().size(), 4 * 6u);
    text->Rectangle().SetSize({400, 5});
    EXPECT_EQ(text->GetOrBuildMesh().size(), 2 * 6u) << "one line always shows";
    text->SetCutsOffLines(false);
    EXPECT_EQ(text->GetOrBuildMesh().size(), 5 * 6u);
}

TEST_F(Texts, AlignmentPlacesLettersAndCaret) {
    text->SetText("MM");
    text->SetAlignment(Text::Alignment::LowerRight);
    // The rectangle reaches from -200 to 200 and from -50 to 50 around its pivot. The pen behind
    // the last letter touches the right edge, and the base line stands one descent above the lower
    // edge.
    EXPECT_NEAR(text->PenAt(2).x, 200, 0.01f);
    EXPECT_NEAR(text->PenAt(0).y, -50 + 20 * text->FontIfSet()->DescentInEms(), 0.01f);
    text->SetAlignment(Text::Alignment::Center);
    EXPECT_NEAR(text->PenAt(1).x, 0, 0.01f);
    float base = text->PenAt(0).y;
    text->SetText("");
    EXPECT_TRUE(Near(text->PenAt(0), {0, base})) << "where the first character will come";
    text->SetText("MM");
    EXPECT_EQ(text->CaretIndexAt({-100, 0}), 0u);
    // The letters meet at x = 0, so a point just right of it is nearest to the gap between them,
    // which is index 1.
    EXPECT_EQ(text->CaretIndexAt({1, 0}), 1u);
    EXPECT_EQ(text->CaretIndexAt({100, 0}), 2u);
    text->SetAlignsByGeometry(true);
    // By geometry the drawn shapes are centred rather than the pen's advance, so the left edge of
    // the first quad mirrors the right edge of the second.
    EXPECT_NEAR(Corner(0).position.x, -Corner(1, 1).position.x, 1);
    text->SetAlignsByGeometry(false);
    // The width is read while the text is still "MM", so each later line fits exactly and its
    // blank has no room.
    text->Rectangle().SetSize({text->PreferredWidth(), 100});
    text->SetText("MM \nMM ");
    EXPECT_NEAR(text->PenAt(1).x, 0, 0.01f) << "the blanks hang beyond the edge";
    EXPECT_NEAR(text->PenAt(5).x, 0, 0.01f);
}

TEST_F(Texts, GlyphResolutionMatchesScreen) {
    auto glyphPixelWidth = [&] {
        const UiMesh& mesh = text->GetOrBuildMesh();
        // Texture coordinates are shares of the atlas, so the difference is multiplied by the
        // atlas width to get pixels.
        return (mesh[1].uv.x - mesh[0].uv.x) * static_cast<float>(runtime.Shared<GlyphAtlas>().Width());
    };
    text->SetText("M");
    runtime.Step(0.02);
    float widthBefore = glyphPixelWidth();
    EXPECT_NEAR(Corner(0, 1).position.x - Corner(0).position.x, widthBefore, 0.01f) << "one pixel a unit here";
    SetScreen(2560, 1440);
    runtime.Step(0.02);
    runtime.Step(0.02);
    // Twice the screen size doubles the scale of the canvas, and the glyph is drawn with twice the
    // pixels. The tolerance leaves room for widths that are whole pixels.
    EXPECT_NEAR(glyphPixelWidth(), 2 * widthBefore, 2.5f);
    uint32_t version = text->MeshVersion();
    for (int i = 1; i <= 10; ++i) {
        text->GetTransform().SetLocalScale({1 + i * 0.02f, 1 + i * 0.02f, 1});
        runtime.Step(0.02);
    }
    EXPECT_LE(text->MeshVersion(), version + 1) << "a growing text stretches its glyphs";
    runtime.Step(0.02);
    EXPECT_EQ(text->MeshVersion(), version + 1) << "and gets new ones when it stands";
    // At a scale of zero nothing can be seen, and the mesh must not be made again for it.
    text->GetTransform().SetLocalScale({0, 0, 1});
    for (int i = 0; i < 3; ++i) runtime.Step(0.02);
    EXPECT_EQ(text->MeshVersion(), version + 1);
}

TEST_F(Texts, GlyphsAlignWithScreenPixels) {
    text->SetText("Meet");
    // The position lies between pixels on purpose, so the corners are whole only if painting
    // rounds them.
    text->Rectangle().SetAnchoredPosition({0.3f, 0.6f});
    runtime.Step(0.02);
    for (const auto& corner : runtime.Shared<Ui>().PaintPictures()[0]->corners) {
        Vec3 screenPosition = camera->WorldToScreen(corner.position);
        EXPECT_NEAR(screenPosition.x, std::round(screenPosition.x), 0.01f);
        EXPECT_NEAR(screenPosition.y, std::round(screenPosition.y), 0.01f);
    }
}

TEST_F(Texts, ClipAreaDoesNotCutFirstLetter) {
    RectTransform& area = Add("area", {230, 58}, {440, 124});
    area.Owner().AddComponent<ClipArea>();
    text->Rectangle().SetParent(&area, false);
    text->Rectangle().SetSize({440, 124});
    // By geometry the ink of the letter begins right at the left edge of the area, where moving it
    // by part of a pixel to the left would cut it.
    text->SetAlignsByGeometry(true);
    // The uneven step gives 18 screen sizes, with scales that put the edge of the area at
    // different fractions of a pixel.
    for (int32_t height = 700; height < 1500; height += 47) {
        SetScreen(height * 16 / 9, height);
        for (const char* letter : {"B", "J", "T", "e"}) {
            text->SetText(letter);
            for (int i = 0; i < 2; ++i) runtime.Step(0.02);
            const UiPicture& picture = *runtime.Shared<Ui>().PaintPictures()[0];
            EXPECT_GE(camera->WorldToScreen(picture.corners[0].position).x, picture.batches[0].clip->x - 0.01f)
                << letter << " on " << height << " pixels";
        }
    }
}

TEST_F(Texts, FullGlyphAtlasIsRebuilt) {
    text->SetFont(nullptr);
    text->SetFontSize(200);
    text->Rectangle().SetSize({1200, 800});
    auto& atlas = runtime.Shared<GlyphAtlas>();
    uint32_t first = atlas.Generation();
    for (int i = 0; i < 40; ++i) {
        std::string content;
        // Each round brings 15 characters that were not used before, 600 in all, which at this
        // size are more than the atlas can hold at once.
        for (int k = 0; k < 15; ++k) AppendCharacter(content, 0x4E00 + i * 15 + k);
        text->SetText(content);
        runtime.Step(0.02);
        uint32_t version = text->MeshVersion();
        runtime.Step(0.02);
        // If a rebuilt atlas left the text with old coordinates until the next frame, the second
        // step would have to make the mesh again and raise its version.
        EXPECT_EQ(text->MeshVersion(), version) << "made anew in the same frame";
        EXPECT_TRUE(Shows(14));
    }
    EXPECT_GT(atlas.Generation(), first + 3);
    EXPECT_LE(atlas.Height(), 4096);
}

TEST_F(Texts, OutlinesAreDrawnBehindText) {
    text->SetText("ab");
    text->SetColor(color::White);
    auto* outline = text->Owner().AddComponent<Outline>();
    outline->SetColor({1, 0, 0, 1});
    const UiMesh& mesh = text->GetOrBuildMesh();
    // An outline puts four moved copies before the text: 5 times 2 letters times 6 vertices. What
    // comes later is drawn on top, so the text itself starts at 4 * 12 = 48.
    ASSERT_EQ(mesh.size(), 5 * 12u);
    EXPECT_EQ(mesh[0].color, color::Red);
    EXPECT_EQ(mesh[48].color, color::White);
    EXPECT_EQ(mesh[0].position, (mesh[48].position + Vec3{1, 1, 0}));
    outline->SetEnabled(false);
    EXPECT_EQ(text->GetOrBuildMesh().size(), 12u);
}

TEST(Fonts, MissingGlyphsComeFromFallbackFont) {
    Runtime runtime;
    auto latin = Font::FromFile("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
    auto chinese = Font::FromFile("/usr/share/fonts/truetype/wqy/wqy-microhei.ttc");
    // The order of the list matters: a glyph comes from the first font that has it, and the line
    // height comes from the first font.
    auto both = Font::FromFonts({latin, chinese});
    EXPECT_EQ(both->GetGlyph('A').font, latin.Get());
    EXPECT_EQ(both->GetGlyph(U'中').font, chinese.Get());
    EXPECT_EQ(both->GetGlyph(U'中').advance, 1);
    EXPECT_EQ(both->LineHeightInEms(), latin->LineHeightInEms());
    EXPECT_GT(both->GetGlyph(0x10FFFF).advance, 0) << "a box";
    EXPECT_THROW(Font::FromBytes("no font"), std::runtime_error);
    EXPECT_THROW(Font::FromFile("/missing.ttf"), std::runtime_error);

    const auto& readers = runtime.Shared<AssetReaders>();
    AssetSource source{.path = "UI/Main.font",
                       .bytes = R"(["Latin.ttf", "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc"])"};
    // The loader knows one name and returns null for the absolute path, so the reader has to find
    // that font by itself.
    source.loadByPath = [&](std::string_view path) { return path == "Latin.ttf" ? latin : nullptr; };
    auto read = readers.Read(source).As<Font>();
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetGlyph('A').font, latin.Get());
    EXPECT_NE(read->GetGlyph(U'中').font, nullptr);
}

}  // namespace
}  // namespace engine
