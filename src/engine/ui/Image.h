// Shows a sprite, whole or filled up to a point like a health bar or a cooldown. Without a sprite it is a plain
// rectangle in its colour.
#pragma once

#include "engine/render/Sprite.h"
#include "engine/ui/Graphic.h"

namespace engine {

class Image : public Graphic {
public:
    static void Describe(Type<Image>& type);

    // Creates an object with an image of 100 by 100 units in the middle of `parent`, on the parent's layer.
    static Image* Make(Transform* parent, std::string name = "Image");

    const Ptr<Sprite>& GetSprite() const { return sprite_; }
    void SetSprite(Ptr<Sprite> sprite);
    // Gives the rectangle the size of the sprite: one unit for each of its pixels.
    void SetNativeSize();
    // Whether the sprite keeps its proportions within the rectangle. Else it is stretched to fill it.
    bool PreserveAspect() const { return preserveAspect_; }
    void SetPreserveAspect(bool preserve);

    // Where a partly filled image begins. `Clockwise` and `CounterClockwise` go round from the top.
    enum class Fill : uint8_t { Whole, FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise };
    Fill GetFillDirection() const { return fill_; }
    void SetFillDirection(Fill direction);
    float FillAmount() const { return amount_; }
    // Sets how much of the image is shown, from 0 to 1; other values are clamped to that.
    void SetFillAmount(float amount);

    void BuildMesh(UiMesh& mesh) override;
    Ptr<Texture> MainTexture() const override { return sprite_ ? sprite_->GetTexture() : nullptr; }

private:
    Ptr<Sprite> sprite_;
    bool preserveAspect_ = false;
    Fill fill_ = Fill::Whole;
    float amount_ = 1;
};

}  // namespace engine
