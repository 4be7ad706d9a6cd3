// The markup of rich texts: reads it once into a plain text with ranges, and finds the places of these ranges in the
// mesh. The markup is
//
//     <color=#RRGGBB>...</color>  <href param=shop>...</href>  <image name=ItemIco:Apple,1.5/>
//
// Broken tags are shown as text. Positions count UTF-16 units, as texts do: each has six corners in the mesh.
#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/Text.h"

namespace QEND {

// How many corners the mesh of a text has for each UTF-16 unit.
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

    // Reads a text with `prefix` put before it. The sizes of images are multiples of `fontSize`.
    static RichMarkup Read(std::string_view text, std::string_view prefix, float fontSize);
    // Reads the links only; other markup stays in the text.
    static RichMarkup ReadLinks(std::string_view text);

    std::string text;
    std::vector<ColorInfo> colors;
    std::vector<HrefInfo> links;
    std::vector<ImageInfo> images;

    // Finds the boxes of each link in `mesh`, the mesh of the text `textElement`.
    void UpdateLinkBoxes(const engine::UiMesh& mesh, engine::Text& textElement);
    // Returns the link under the pointer, or null.
    const HrefInfo* FindLinkUnderPointer(const engine::RectTransform& rectangle,
                                         const engine::PointerEvent& event) const;

private:
    struct Reader;
};

// Returns the corners that the mesh of a text has for a range; fewer, or none, if the text was cut off.
template <class Mesh>
auto CornersOf(Mesh& mesh, const RichMarkup::Range& range) {
    const size_t first = std::min(range.StartIndex * cornersPerUnit, mesh.size());
    const size_t end = std::clamp(range.EndIndex * cornersPerUnit, first, mesh.size());
    return std::span(mesh).subspan(first, end - first);
}

// Pictures over a text, made when they are needed and then used again.
class TextPictures {
public:
    engine::Image* GetOrMakeVisibleImage(size_t index, engine::Transform& parent);
    void HideImagesFrom(size_t firstIndex);
    // Shows the sprite at `spritePath` ("atlas:sprite"), unless the image shows it already, and names the image's
    // object after it.
    static void ShowSprite(engine::Image& image, const std::string& spritePath);

private:
    std::vector<engine::Ref<engine::Image>> images_;
};

// Returns the height of the line below a link, in the units of `text`: `minHeight`, or more if a coarse screen would
// leave the line out.
float UnderlineHeight(const engine::RectTransform& text, float minHeight);

// Returns the size of the visible part of a text, at least the font size. `countsTransparent` counts transparent
// characters, too; `picturesRight` is the right end of the pictures beside the text.
engine::Vec2 MeasureText(const engine::UiMesh& mesh, float minSize, bool countsTransparent = false,
                         float picturesRight = -1e9f);

}  // namespace QEND
