// What rich texts share: their markup, read once into a plain text with ranges, and the places of those ranges in the
// mesh. The markup is
//
//     <color=#RRGGBB>...</color>  <href param=shop>...</href>  <image name=ItemIco:Apple,1.5/>
//
// What is broken shows as text. Positions count UTF-16 units, as texts do: each has six corners in the mesh.
#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/Text.h"

namespace QEND {

// In the mesh of a text.
constexpr size_t cornersPerUnit = 6;

struct RichMarkup {
    struct Range {
        size_t StartIndex = 0, EndIndex = 0;
    };
    struct ColorInfo : Range {
        std::string hex;
    };
    struct HrefInfo : Range {
        std::string Param;
        std::vector<engine::Rect> Boxes;  // one for each line that the link covers
        engine::Color color;
    };
    struct ImageInfo : Range {
        std::string Name;  // "atlas:sprite"
        float Scale = 1;
        engine::Vec2 Position, Size;
    };

    // With `prefix` before everything. `fontSize` is what the sizes of images refer to.
    static RichMarkup Read(std::string_view text, std::string_view prefix, float fontSize);
    // Takes the links alone out of the text.
    static RichMarkup ReadLinks(std::string_view text);

    std::string text;
    std::vector<ColorInfo> colors;
    std::vector<HrefInfo> links;
    std::vector<ImageInfo> images;

    // The boxes of each link, by the corners that the mesh of this text has for it.
    void PlaceLinks(const engine::UiMesh& mesh, engine::Text& shownBy);
    // None when the pointer meets no link of the rectangle.
    const HrefInfo* LinkAt(const engine::RectTransform& rectangle, const engine::PointerEvent& event) const;

private:
    struct Reader;
};

// The corners that the mesh of a text has for a range; fewer, or none, where the text was cut off.
template <class Mesh>
auto CornersOf(Mesh& mesh, const RichMarkup::Range& range) {
    const size_t first = std::min(range.StartIndex * cornersPerUnit, mesh.size());
    const size_t end = std::clamp(range.EndIndex * cornersPerUnit, first, mesh.size());
    return std::span(mesh).subspan(first, end - first);
}

// Pictures over a text, made when they are needed and then used again.
class TextPictures {
public:
    engine::Image* At(size_t index, engine::Transform& parent);
    void HideFrom(size_t index);
    // Nothing when it shows that already.
    static void ShowSprite(engine::Image& image, const std::string& name);

private:
    std::vector<engine::Ref<engine::Image>> images_;
};

// The height of a line below a link: never so fine that a coarse screen leaves it out.
float LineHeight(const engine::RectTransform& text, float wanted);

// The size of what is to be seen, and the font size at least. `withClear` counts what is transparent, too, and `right`
// is where pictures beside it end.
engine::Vec2 MeasureText(const engine::UiMesh& mesh, float fontSize, bool withClear = false, float right = -1e9f);

}  // namespace QEND
