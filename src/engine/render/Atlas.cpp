/*
 * Reads an atlas from JSON that names a texture and a rectangle for each sprite, and makes the
 * sprites that FindPart then finds by name. A faulty rectangle is reported and skipped, while the
 * others still load.
 */
#include "engine/render/Atlas.h"

#include "engine/assets/FieldReader.h"
#include "engine/base/Find.h"

namespace engine {

void Atlas::Describe(Type<Atlas>& type) {
    type.Base<Asset>().Property("texture", &Atlas::GetTexture).Property("sprites", &Atlas::Sprites);
}

void Atlas::AddReaders(AssetReaders& readers) { readers.Add(".atlas", &Atlas::Read); }

Ptr<Asset> Atlas::FindPart(std::string_view name) const { return Find(sprites_, name, &Sprite::Name); }

Ptr<Asset> Atlas::Read(const AssetSource& source) {
    Json json = Json::ParseContentFile(source.bytes);
    FieldReader reader(source);
    auto atlas = New<Atlas>();
    atlas->texture_ = source.LoadOrReport<Texture>(json.At("texture").Text());
    // The result is then an atlas without sprites, not null.
    if (!atlas->texture_) return atlas;
    auto width = float(atlas->texture_->Width()), height = float(atlas->texture_->Height());
    for (const auto& [name, rectangle] : json.At("sprites").Members()) {
        // The last two are the pivot, which stays in the middle if the file gives only four
        // numbers.
        std::array<float, 6> numbers{0, 0, 0, 0, 0.5f, 0.5f};
        const auto& items = rectangle.Items();
        if (items.size() != 4 && items.size() != 6) {
            reader.Report(rectangle, name + " must be [x, y, width, height], or have the x and y of a pivot, too");
            continue;
        }
        for (size_t i = 0; i < items.size(); ++i) numbers[i] = float(items[i].Number());
        auto [x, y, wide, high, pivotX, pivotY] = numbers;
        if (x < 0 || y < 0 || wide <= 0 || high <= 0 || x + wide > width || y + high > height) {
            reader.Report(rectangle, name + " lies outside the texture");
            continue;
        }
        // Turns y over, from the top edge to the bottom one: in a texture 256 high, a sprite at y
        // = 0 with height 32 gets 256 - 0 - 32 = 224.
        auto sprite = New<Sprite>(atlas->texture_, Rect{x, height - y - high, wide, high}, Vec2{pivotX, pivotY});
        sprite->SetName(name);
        atlas->sprites_.push_back(sprite);
    }
    return atlas;
}

}  // namespace engine
