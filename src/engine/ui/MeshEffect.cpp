#include "engine/ui/MeshEffect.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/Graphic.h"

namespace engine {

void MeshEffect::Describe(Type<MeshEffect>& type) { type.Base<Component>().Methods<&MeshEffect::ModifyMesh>(); }

Graphic* MeshEffect::GetGraphic() const { return GetComponent<Graphic>(); }

void MeshEffect::SetVerticesDirty() const {
    if (Graphic* graphic = GetGraphic()) graphic->SetVerticesDirty();
}

}  // namespace engine
