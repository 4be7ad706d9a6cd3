/*
 * Reads markup in one pass from left to right into plain text and ranges, and later maps these
 * ranges onto mesh corners. The Reader writes the text and counts its UTF-16 units, so each range
 * is already in the units by which the mesh is indexed. UpdateLinkBoxes must run on the current
 * mesh before FindLinkUnderPointer can find a link, as the search looks only at the stored boxes.
 * The rest serves the text elements that use the markup: a pool of pictures, the height of link
 * lines and the measuring of a mesh.
 */
#include "ui/RichMarkup.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "engine/ui/Canvas.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {

using engine::Rect;
using engine::UiMesh;
using engine::UiVertex;
using engine::Vec2;

namespace {

// The smallest rectangle around points.
struct BoundingBox {
    explicit BoundingBox(const UiVertex& corner) : low{corner.position.x, corner.position.y}, high(low) {}
    void Add(const UiVertex& corner) {
        low = {std::min(low.x, corner.position.x), std::min(low.y, corner.position.y)};
        high = {std::max(high.x, corner.position.x), std::max(high.y, corner.position.y)};
    }
    operator Rect() const { return {low.x, low.y, high.x - low.x, high.y - low.y}; }
    Vec2 low, high;
};

}  // namespace

// The state of one pass. unitCount has to match the UTF-16 length of result.text, so text goes in
// through Add alone; ranges take their start and end from this count.
struct RichMarkup::Reader {
    RichMarkup& result;
    float fontSize = 0;
    bool linksOnly = false;
    size_t unitCount = 0;
    bool inLink = false, inColor = false;

    void Add(std::string_view text) {
        result.text += text;
        unitCount += engine::Utf16Length(text);
    }

    // Reads the tag that begins or ends a range, and returns its length; 0 if there is none, or if the range never
    // ends. Ranges of one kind don't lie in each other, those of two kinds may overlap.
    template <class Info>
    size_t ReadRange(std::string_view text, std::string_view open, std::string_view close, std::vector<Info>& ranges,
                     std::string Info::*parameter, bool& inside) {
        if (inside && text.starts_with(close)) {
            ranges.back().EndIndex = unitCount;
            inside = false;
            return close.size();
        }
        // A second opening tag inside a range of its kind isn't taken as a tag, so the range to
        // close is the last in the list. An opening tag without a closing one behind it gives 0
        // and stays text.
        size_t tagEnd = !inside && text.starts_with(open) ? text.find('>', open.size()) : text.npos;
        if (tagEnd == text.npos || text.find(close, tagEnd + 1) == text.npos) return 0;
        Info& info = ranges.emplace_back();
        info.StartIndex = unitCount;
        info.*parameter = engine::Trim(text.substr(open.size(), tagEnd - open.size()));
        inside = true;
        return tagEnd + 1;
    }

    void Read(std::string_view text) {
        while (!text.empty()) {
            size_t tag = text.find('<');
            Add(text.substr(0, tag));
            if (tag == text.npos) return;
            text.remove_prefix(tag);
            size_t tagLength = ReadTag(text);
            // No known tag begins here: only the "<" is added and the search goes on behind it.
            // Taking one character also makes sure that the loop moves on.
            if (tagLength == 0) Add(text.substr(0, tagLength = 1));
            text.remove_prefix(tagLength);
        }
    }

    size_t ReadTag(std::string_view text) {
        if (size_t link = ReadRange(text, "<href param=", "</href>", result.links, &HrefInfo::Param, inLink))
            return link;
        // Colour and image tags remain in the text here, for a caller that leaves them to the text
        // element.
        if (linksOnly) return 0;
        if (size_t color = ReadRange(text, "<color=#", "</color>", result.colors, &ColorInfo::hex, inColor))
            return color;
        constexpr std::string_view image = "<image name=";
        size_t end = text.starts_with(image) ? text.find("/>", image.size()) : text.npos;
        if (end == text.npos || end == image.size()) return 0;
        ReadImage(engine::Trim(text.substr(image.size(), end - image.size())));
        return end + 2;
    }

    // name[,size[,placeholder[,scale]]]
    void ReadImage(std::string_view attributes) {
        auto parts = engine::Split(attributes, ",");
        std::string placeholder(engine::Utf16Part(parts.size() > 2 ? parts[2] : "", 0, 1));
        if (placeholder.empty()) placeholder = "哈";
        ImageInfo info;
        info.Name = parts[0];
        if (parts.size() > 3) info.Scale = engine::ParseOr(parts[3], 1.0f);
        float factor = parts.size() > 1 ? engine::ParseOr(parts[1], 1.0f) : 1;
        // A factor of 1 needs no size tag. With font size 20, "ItemIco:Apple,1.5" puts the
        // placeholder between size tags of 30; these count as units too, so StartIndex is taken
        // behind the opening one.
        bool hasSize = std::abs(factor - 1) >= 0.0001f;
        if (hasSize) Add(engine::Format("<size={0}>", engine::ToInt(fontSize * factor)));
        info.StartIndex = unitCount;
        Add(placeholder);
        info.EndIndex = info.StartIndex + 1;
        if (hasSize) Add("</size>");
        result.images.push_back(std::move(info));
    }
};

// Ranges include the prefix: behind one of 16 units, a coloured "Hi" at the start of the text gets
// the range 16 to 18. Both kinds of blank take one UTF-16 unit, so replacing them at the end moves
// no range.
RichMarkup RichMarkup::Read(std::string_view text, std::string_view prefix, float fontSize) {
    RichMarkup read;
    Reader reader{read, fontSize};
    reader.Add(prefix);
    reader.Read(text);
    // Non-breaking blanks: the text isn't wrapped at them.
    read.text = engine::ReplaceAll(read.text, " ", "\u00A0");
    return read;
}

RichMarkup RichMarkup::ReadLinks(std::string_view text) {
    RichMarkup read;
    Reader{read, 0, true}.Read(text);
    return read;
}

void RichMarkup::UpdateLinkBoxes(const UiMesh& mesh, engine::Text& textElement) {
    for (HrefInfo& link : links) {
        // A link whose text was cut off keeps no box, so it can't be hit at a place from an
        // earlier mesh.
        link.Boxes.clear();
        const auto corners = CornersOf(mesh, link);
        if (corners.empty()) continue;
        BoundingBox box(corners.front());
        float line = textElement.PenAt(link.StartIndex).y;
        for (size_t i = 0; i < corners.size(); ++i) {
            // Heights of characters tell no lines apart: "一" lies above a comma.
            float unitLine = i % cornersPerUnit == 0 ? textElement.PenAt(link.StartIndex + i / cornersPerUnit).y : line;
            // The pen is asked once per unit, at its first corner. When its height changes, the
            // box so far is complete and a new one starts at this corner: if a link of 5 units
            // wraps after 2, corners 0 to 11 make one box and 12 to 29 the next.
            if (std::exchange(line, unitLine) != unitLine) {
                link.Boxes.push_back(box);
                box = BoundingBox(corners[i]);
            }
            box.Add(corners[i]);
        }
        link.Boxes.push_back(box);
    }
}

const RichMarkup::HrefInfo* RichMarkup::FindLinkUnderPointer(const engine::RectTransform& rectangle,
                                                             const engine::PointerEvent& event) const {
    // Boxes are in the text's own coordinates, so the pointer is converted first; without a point
    // there is no hit. Edges belong to a box, and where boxes touch, the earlier link wins.
    auto point = rectangle.ScreenToLocal(event.position, event.pressCamera.Get());
    if (!point) return nullptr;
    for (const HrefInfo& link : links) {
        for (const Rect& box : link.Boxes) {
            bool inside = point->x >= box.x && point->x <= box.x + box.width && point->y >= box.y &&
                          point->y <= box.y + box.height;
            if (inside) return &link;
        }
    }
    return nullptr;
}

// The same index gives the same picture again, so callers number theirs from 0 at each refresh and
// then hide the rest with HideImagesFrom.
engine::Image* TextPictures::GetOrMakeVisibleImage(size_t index, engine::Transform& parent) {
    if (index >= images_.size()) images_.resize(index + 1);
    if (!images_[index]) {
        engine::SceneObject* object = engine::Runtime::Current().Create("picture");
        engine::RectTransform::GetOrConvert(*object).SetParent(&parent, false);
        object->SetLayer(parent.Owner().Layer());
        images_[index] = object->AddComponent<engine::Image>();
        // The picture lies over the text and must not catch the clicks meant for its links.
        images_[index]->takesHits = false;
    }
    images_[index]->Owner().SetActive(true);
    return images_[index].Get();
}

void TextPictures::HideImagesFrom(size_t firstIndex) {
    for (size_t index = firstIndex; index < images_.size(); ++index) {
        if (images_[index]) images_[index]->Owner().SetActive(false);
    }
}

void TextPictures::ShowSprite(engine::Image& image, const std::string& spritePath) {
    // The object's name serves as the record of the shown sprite, so renaming the object elsewhere
    // makes the sprite load again.
    if (image.Owner().Name() == spritePath && image.GetSprite()) return;
    image.Owner().SetName(spritePath);
    image.SetSprite(AtlasSpriteManager::Instance().GetSprite(spritePath));
}

float UnderlineHeight(const engine::RectTransform& text, float minHeight) {
    constexpr float maxPixelHeight = 2;  // also while the text is still small
    auto* canvas = text.Owner().FindAbove<engine::Canvas>();
    float unit = engine::Length(text.PointToWorld({0, 1, 0}) - text.PointToWorld({}));
    float pixels = canvas ? unit * canvas->PixelsPerWorldUnit() : 0;
    // `pixels` is the number of screen pixels in one unit of the text. With a minHeight of 1, 0.8
    // pixels give 1.25, while 0.25 would give 4 and is cut to 2. Without a canvas, or at a scale
    // of zero, minHeight is used.
    return pixels > 0 ? std::max(minHeight, std::min(1 / pixels, maxPixelHeight)) : minHeight;
}

Vec2 MeasureText(const UiMesh& mesh, float minSize, bool countsTransparent, float picturesRight) {
    if (mesh.empty()) return {minSize, minSize};
    // The box starts at the first corner even if that one is transparent.
    BoundingBox box(mesh.front());
    for (const UiVertex& corner : mesh) {
        if ((countsTransparent || corner.color.a != 0) && corner.uv != Vec2()) box.Add(corner);
    }
    // The default for picturesRight is so far left that it changes nothing. The 2 added below is a
    // margin: a box of 30 by 10 with a minSize of 20 gives 32 by 20.
    box.high.x = std::max(box.high.x, picturesRight);
    Vec2 size = box.high - box.low + Vec2{2, 2};
    return {std::max(minSize, size.x), std::max(minSize, size.y)};
}

}  // namespace QEND
