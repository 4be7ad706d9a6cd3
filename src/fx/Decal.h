// A picture that lies on the ground and follows its ups and downs, as the warnings of skills do. It covers, from above,
// the surfaces of the scene inside a box, which is 1 wide in the space of its object. The MeshRenderer of its object
// draws it.
#pragma once

#include "engine/render/MeshRenderer.h"

namespace QEND {

// The part of the box that is covered: all of it, or a sector around its own x axis.
enum CLIPSHAPE_TYPE : int32_t { CST_SQUARE = 0, CST_SECTOR = 1 };

class Decal : public engine::Component {
public:
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    static void Describe(engine::Type<Decal>& type);

    engine::Vec2 tiling{1, 1}, offset;  // of the picture
    CLIPSHAPE_TYPE shapeType = CST_SQUARE;
    float sectorShapeAngle = 90;  // the whole angle of the sector, in degrees
    float maxSlopeAngle = 180;    // in degrees; steeper surfaces stay free
    float pushDistance = 0.009f;  // how far the picture lies above the surface
    int32_t affectedLayers = -1;  // bit n: objects of layer n
    Objects affectedObjects;      // the objects on which it lies now

    // Builds the picture anew. After a move or a change of size this happens by itself; call it after other changes.
    void UpdateSelf() { BuildDecal(*this); }
    static void BuildDecal(Decal& decal);

    // Returns the box, in the world.
    engine::Bounds GetBounds() const;
    static Objects GetAffectedObjects(const engine::Bounds& bounds, int32_t affectedLayers);
    static bool IsLayerContains(int32_t mask, int32_t layer);

    void OnFrame() override;

private:
    engine::Vec3 oldScale, oldPosition;
};

}  // namespace QEND
