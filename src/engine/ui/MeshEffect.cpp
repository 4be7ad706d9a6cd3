/*
 * Ties an effect to the graphic beside it: switching the effect on or off marks that graphic's
 * mesh for rebuilding, if there is one.
 */
#include "engine/ui/MeshEffect.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/Graphic.h"

namespace engine {

void MeshEffect::Describe(Type<MeshEffect>& type) { type.Base<Component>().Methods<&MeshEffect::ModifyMesh>(); }

Graphic* MeshEffect::FindGraphic() const { return GetComponent<Graphic>(); }

void MeshEffect::SetVerticesDirty() const {
    if (Graphic* graphic = FindGraphic()) graphic->SetVerticesDirty();
}

}  // namespace engine
