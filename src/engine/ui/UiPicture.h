// A part of the UI as a window draws it: triangles in the world, in batches of one texture and material.
// `Shared<Ui>().PaintPictures()` returns the pictures of a frame from back to front.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "engine/render/Camera.h"
#include "engine/render/Material.h"

namespace engine {

struct UiPicture {
    struct Corner {
        Vec3 position;
        Vec2 uv;
        std::array<uint8_t, 4> color;  // red, green, blue, alpha
    };
    struct Batch {
        Ptr<Texture> texture;         // none = plain white
        bool usesGlyphAtlas = false;  // the texture is Shared<GlyphAtlas>()
        Ptr<Material> material;       // none = the colour times the texture, blended by alpha
        std::optional<Rect> clip;     // in pixels from the bottom left of what the camera draws onto
        uint32_t first = 0, count = 0;
        bool operator==(const Batch&) const = default;
    };

    // The corners only change together with `version`, so a window can keep a copy of them on the graphics card for as
    // long as `lifetimeToken` exists.
    struct LifetimeToken {};
    std::shared_ptr<const LifetimeToken> lifetimeToken = std::make_shared<LifetimeToken>();
    uint32_t version = 0;
    std::vector<Corner> corners;
    std::vector<Batch> batches;

    // The camera that draws the picture, sorted by `order` among the other things that it draws. Null: it is drawn over
    // the pictures of all cameras, with positions in pixels of the screen; or, with `inWorld`, among the things of the
    // world by every camera that sees the layer.
    Ref<Camera> camera;
    int32_t order = 0;
    float distance = 0;  // of the canvas from the camera
    bool inWorld = false;
    int32_t layer = 0;
};

}  // namespace engine
