// A picture that lies on the ground and follows its ups and downs: warnings of skills. Its place is a box, 1 wide in
// the space of its object; what of the scene's surfaces is inside takes the picture, from above. It shows through the
// MeshRenderer of its object.
#pragma once

#include "engine/render/MeshRenderer.h"

namespace QEND {

// How much of the box: all of it, or a sector around its own x axis.
enum CLIPSHAPE_TYPE : int32_t { CST_SQUARE = 0, CST_SECTOR = 1 };

class Decal : public engine::Component {
public:
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    static void Describe(engine::Type<Decal>& type);

    engine::Vec2 tiling{1, 1}, offset;  // of the picture
    CLIPSHAPE_TYPE shapeType = CST_SQUARE;
    float sectorShapeAngle = 90;  // from side to side, in degrees
    float maxSlopeAngle = 180;    // what is steeper stays free
    float pushDistance = 0.009f;  // above the surface
    int32_t affectedLayers = -1;  // bit n: objects of layer n
    Objects affectedObjects;      // on which it lies now

    // It follows by itself when it is moved or scaled. After other changes call this.
    void UpdateSelf() { BuildDecal(*this); }
    static void BuildDecal(Decal& decal);

    // In the world.
    engine::Bounds GetBounds() const;
    static Objects GetAffectedObjects(const engine::Bounds& bounds, int32_t affectedLayers);
    static bool IsLayerContains(int32_t mask, int32_t layer);

    void OnFrame() override;

private:
    engine::Vec3 oldScale, oldPosition;
};

}  // namespace QEND
