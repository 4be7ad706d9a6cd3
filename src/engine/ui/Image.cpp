#include "engine/ui/Image.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

// Adds the part of a rectangle over which a clock hand moves when it starts at the top, as triangles around the middle.
// `turn` is the angle, as a share of the full circle.
void AddSector(UiMesh& mesh, const Rect& area, const Rect& uv, const Color& color, float turn, bool clockwise) {
    // `at` is 0 to 1 within the rectangle.
    auto corner = [&](Vec2 at) {
        if (!clockwise) at.x = 1 - at.x;
        return UiVertex{{area.x + area.width * at.x, area.y + area.height * at.y, 0},
                        {uv.x + uv.width * at.x, uv.y + uv.height * at.y},
                        color};
    };
    // The corners and the middles of the sides, clockwise from the top. Each is 45 degrees from the next one.
    constexpr Vec2 edge[] = {{0.5f, 1}, {1, 1}, {1, 0.5f}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 0.5f}, {0, 1}, {0.5f, 1}};
    for (int i = 0; i < 8 && turn * 8 > i; ++i) {
        Vec2 end = edge[i + 1];
        if (float part = turn * 8 - i; part < 1) {
            // The tangent of the angle tells where the hand meets the edge, counted from the middle of the side.
            float reach = std::tan(ToRadians(45 * (i % 2 == 0 ? part : 1 - part)));
            end = edge[i] + (edge[i + 1] - edge[i]) * (i % 2 == 0 ? reach : 1 - reach);
        }
        mesh.insert(mesh.end(), {corner({0.5f, 0.5f}), corner(edge[i]), corner(end)});
    }
}

}  // namespace

void Image::Describe(Type<Image>& type) {
    type.Base<Graphic>()
        .Property("sprite", &Image::GetSprite, &Image::SetSprite)
        .SettableInContent()
        .Property("preserveAspect", &Image::PreserveAspect, &Image::SetPreserveAspect)
        .SettableInContent()
        .Property("fill", &Image::GetFillDirection, &Image::SetFillDirection)
        .SettableInContent()
        .Property("fillAmount", &Image::FillAmount, &Image::SetFillAmount)
        .SettableInContent()
        .Methods<&Image::SetNativeSize>()
        .Statics<&Image::Make>()
        .Defaults("Image");
}

Image* Image::Make(Transform* parent, std::string name) {
    SceneObject* object = Runtime::Current().Create(std::move(name), TypeOf<RectTransform>());
    if (parent) {
        object->SetLayer(parent->Owner().Layer());
        object->GetTransform().SetParent(parent, false);
    }
    return object->AddComponent<Image>();
}

void Image::SetSprite(Ptr<Sprite> sprite) {
    if (sprite_ == sprite || Runtime::RefuseOtherThread("change a picture")) return;
    sprite_ = std::move(sprite);
    MarkChanged();
}

void Image::SetNativeSize() {
    if (sprite_) Rectangle().SetSize(sprite_->SizeInPixels());
}

void Image::SetPreserveAspect(bool preserve) {
    preserveAspect_ = preserve;
    MarkChanged();
}

void Image::SetFillDirection(Fill direction) {
    fill_ = direction;
    MarkChanged();
}

void Image::SetFillAmount(float amount) {
    amount = amount > 0 ? std::min(amount, 1.0f) : 0;  // NaN counts as 0
    if (amount_ == amount || Runtime::RefuseOtherThread("fill a picture")) return;
    amount_ = amount;
    MarkChanged();
}

void Image::BuildMesh(UiMesh& mesh) {
    Rect area = Rectangle().Area();
    Rect uv = sprite_ ? sprite_->UvArea() : Rect{0, 0, 1, 1};
    if (preserveAspect_ && sprite_) {
        Vec2 native = sprite_->SizeInPixels();
        if (native.x > 0 && native.y > 0) {
            float scale = std::min(area.width / native.x, area.height / native.y);
            Vec2 pivot = Rectangle().Pivot(), size = native * scale;
            area = {area.x + (area.width - size.x) * pivot.x, area.y + (area.height - size.y) * pivot.y, size.x,
                    size.y};
        }
    }
    if (fill_ != Fill::Whole && amount_ < 1) {
        if (amount_ <= 0) return;
        if (fill_ == Fill::Clockwise || fill_ == Fill::CounterClockwise) {
            AddSector(mesh, area, uv, GetColor(), amount_, fill_ == Fill::Clockwise);
            return;
        }
        bool isHorizontal = fill_ == Fill::FromLeft || fill_ == Fill::FromRight;
        float start = fill_ == Fill::FromRight || fill_ == Fill::FromTop ? 1 - amount_ : 0;
        for (Rect* rectangle : {&area, &uv}) {
            (isHorizontal ? rectangle->x : rectangle->y) +=
                start * (isHorizontal ? rectangle->width : rectangle->height);
            (isHorizontal ? rectangle->width : rectangle->height) *= amount_;
        }
    }
    AddQuad(mesh, area, uv, GetColor());
}

}  // namespace engine
