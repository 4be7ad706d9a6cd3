// The time to lay out labels, as a HUD full of names and numbers does when they change.
#include <unordered_map>

#include "Compare.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "engine/ui/TextLayout.h"

namespace engine {
namespace {

// Sets full text layout against the least that could give the same widths, a table lookup for each
// character.
TEST(Labels, ChangedLabelsAreLaidOutFast) {
    Runtime runtime;
    const Ptr<Font>& font = Font::Standard();
    std::vector<std::string> labels;
    for (int i = 0; i < 1000; ++i) labels.push_back(Format("Snowling of the meadow, level {0}", i));
    std::unordered_map<char32_t, float> advances;
    // Covers ASCII only. The plain side uses what it finds without a check, so labels must not
    // contain other characters.
    for (char32_t c = 0; c < 128; ++c) advances[c] = font->GetGlyph(c).advance;

    float plainWidth = 0, width = 0;
    TextLayout layout;
    const double ratio = MeasureRatio(
        "1,000 labels",
        [&] {
            // Starts from zero in each call, so that after all rounds the sum belongs to a single
            // pass, as width does.
            plainWidth = 0;
            for (const std::string& label : labels) {
                // The factor 20 is the font size that Read gets below; the two must agree.
                for (char c : label) plainWidth += advances.find(static_cast<unsigned char>(c))->second * 20;
            }
        },
        [&] {
            width = 0;
            for (const std::string& label : labels) {
                layout.Read(label, font, 20, false, true);
                layout.BreakLines(1000);
                width += layout.Width();
            }
        });
    // Over 1,000 labels this leaves 0.01 per label on average, which shows that both sides
    // measured the same text.
    EXPECT_NEAR(width, plainWidth, 10);
    EXPECT_LT(ratio, 3.2);
}

}  // namespace
}  // namespace engine
