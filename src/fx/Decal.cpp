/*
 * Decides when a decal has to be rebuilt and which objects it covers, and hands these to
 * DecalBuilder, which cuts out the surface and makes the mesh. OnFrame starts this after a move or
 * a change of scale, UpdateSelf on request.
 */
#include "fx/Decal.h"

#include "fx/DecalBuilder.h"

namespace QEND {

using engine::Vec3;

void Decal::Describe(engine::Type<Decal>& type) {
    type.Base<engine::Component>()
        .Fields<&Decal::tiling, &Decal::offset, &Decal::shapeType, &Decal::sectorShapeAngle, &Decal::maxSlopeAngle,
                &Decal::pushDistance, &Decal::affectedLayers>()
        .ScriptOnlyFields<&Decal::affectedObjects, &Decal::oldScale, &Decal::oldPosition>()
        .Methods<&Decal::UpdateSelf, &Decal::GetBounds>()
        .Statics<&Decal::BuildDecal, &Decal::GetAffectedObjects, &Decal::IsLayerContains>();
}

void Decal::OnFrame() {
    Vec3 scale = GetTransform().LocalScale(), position = GetTransform().Position();
    // A turn alone isn't noticed here and needs a call of UpdateSelf.
    if (scale == oldScale && position == oldPosition) return;
    oldScale = scale;
    oldPosition = position;
    UpdateSelf();
}

engine::Bounds Decal::GetBounds() const { return GetTransform().ToWorld() * engine::Bounds{{}, {0.5f, 0.5f, 0.5f}}; }

// A negative mask, such as -1, takes in every layer. With mask 4, layer 2 gives 4 >> 2 & 1 = 1 and
// layer 3 gives 0.
bool Decal::IsLayerContains(int32_t mask, int32_t layer) { return mask < 0 || (mask >> (layer & 31) & 1) != 0; }

Decal::Objects Decal::GetAffectedObjects(const engine::Bounds& bounds, int32_t affectedLayers) {
    Objects found;
    for (engine::Renderer* renderer : engine::Renderer::AllEnabled()) {
        engine::SceneObject& object = renderer->Owner();
        // Objects with a Decal are left out, this one's own included; otherwise the picture would
        // be laid on its own last mesh.
        if (IsLayerContains(affectedLayers, object.Layer()) && dynamic_cast<engine::MeshRenderer*>(renderer) &&
            !object.GetComponent<Decal>() && renderer->GetBounds().Touches(bounds))
            found.emplace_back(&object);
    }
    return found;
}

void Decal::BuildDecal(Decal& decal) {
    auto* renderer = decal.Owner().GetOrAddComponent<engine::MeshRenderer>();
    if (!renderer->SharedMaterial()) return renderer->SetMesh(nullptr);
    decal.affectedObjects = GetAffectedObjects(decal.GetBounds(), decal.affectedLayers);
    for (const auto& object : decal.affectedObjects)
        DecalBuilder::BuildDecalForObject(decal, decal.shapeType, decal.sectorShapeAngle, *object);
    // Comes after all objects, because AddVertex compares new corners with those not yet pushed
    // and still changes the normals they share.
    DecalBuilder::Push(decal.pushDistance);
    if (auto mesh = DecalBuilder::CreateMesh()) renderer->SetMesh(mesh);
}

}  // namespace QEND
