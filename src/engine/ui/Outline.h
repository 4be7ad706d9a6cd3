// Draws the edge of a text or image in another colour, behind it.
#pragma once

#include "engine/ui/MeshEffect.h"

namespace engine {

class Outline : public MeshEffect {
public:
    static void Describe(Type<Outline>& type);

    const Color& GetColor() const { return color_; }
    void SetColor(const Color& color);
    // How far the outline reaches beyond the graphic, in units.
    Vec2 Reach() const { return reach_; }
    void SetReach(Vec2 reach);

    void ModifyMesh(UiMesh& mesh) override;

private:
    Color color_{0, 0, 0, 0.5f};
    Vec2 reach_{1, 1};
};

}  // namespace engine
