// The base of components that rewrite the mesh of the graphic on their object: outlines, letter spacing, rich labels.
#pragma once

#include "engine/object/Component.h"
#include "engine/ui/UiVertex.h"

namespace engine {

class Graphic;

class MeshEffect : public Component {
public:
    static void Describe(Type<MeshEffect>& type);
    void OnEnabled() override { SetVerticesDirty(); }
    void OnDisabled() override { SetVerticesDirty(); }

    // Called with each new mesh, in the order of the components, while the effect is enabled. It may change or replace
    // the triangles.
    virtual void ModifyMesh(UiMesh& mesh) = 0;

    // The graphic on the same object, or null.
    Graphic* FindGraphic() const;
    void SetVerticesDirty() const;
};

}  // namespace engine
