/*
 * Builds the triangles of a UI element only when they are asked for and keeps them until they go
 * stale. Setters and enabling just set the dirty flag, while `GetOrBuildMesh` also notices a
 * changed size or pivot. `Rebuild` then lets `BuildMesh` fill the emptied mesh, passes it through
 * the running mesh effects in component order and measures the result.
 */
#include "engine/ui/Graphic.h"

#include <algorithm>

#include "engine/object/Runtime.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/Ui.h"

namespace engine {
namespace {

Rect BoundsOf(const UiMesh& mesh) {
    if (mesh.empty()) return {};
    // Starting at the first vertex and not at zero keeps a mesh far from the origin from being
    // stretched to it.
    Vec3 low = mesh[0].position, high = low;
    for (const UiVertex& vertex : mesh) {
        low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y), 0};
        high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y), 0};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace

void Describe(Type<UiVertex>& type) { type.Fields<&UiVertex::position, &UiVertex::uv, &UiVertex::color>(); }

void AddQuad(UiMesh& mesh, const Rect& area, const Rect& uv, const Color& color) {
    float right = area.x + area.width, top = area.y + area.height;
    float uvRight = uv.x + uv.width, uvTop = uv.y + uv.height;
    UiVertex bottomLeft{{area.x, area.y, 0}, {uv.x, uv.y}, color}, topLeft{{area.x, top, 0}, {uv.x, uvTop}, color};
    UiVertex topRight{{right, top, 0}, {uvRight, uvTop}, color},
        bottomRight{{right, area.y, 0}, {uvRight, uv.y}, color};
    // Two triangles that share no entries, so each quad adds six vertices.
    mesh.insert(mesh.end(), {bottomLeft, topLeft, topRight, topRight, bottomRight, bottomLeft});
}

void Graphic::Describe(Type<Graphic>& type) {
    type.Base<Component>()
        .Property("color", &Graphic::GetColor, &Graphic::SetColor)
        .SettableInContent()
        .Fields<&Graphic::material, &Graphic::takesHits>()
        .Property("alpha", &Graphic::Alpha, &Graphic::SetAlpha)
        .Property("rectTransform", &Graphic::Rectangle)
        .Methods<&Graphic::SetVerticesDirty, &Graphic::Rebuild>();
}

void Graphic::OnCreated() {
    RectTransform::GetOrConvert(Owner());
    hasRectTransform_ = true;
}

void Graphic::OnEnabled() {
    SetVerticesDirty();
    Shared<Ui>().AddIfWithoutCanvas(*this);
}

void Graphic::SetColor(const Color& color) {
    if (color_ == color || Runtime::RefuseOtherThread("colour a picture")) return;
    color_ = color;
    MarkChanged();
}

void Graphic::Rebuild() {
    // Cleared first, so that a `SetVerticesDirty` called by `BuildMesh` or by an effect survives
    // and causes another build next time.
    dirty_ = false;
    RectTransform& rectangle = Rectangle();
    builtSize_ = rectangle.Size();
    builtPivot_ = rectangle.Pivot();
    mesh_.clear();
    meshVersion_ = Shared<Ui>().NextMeshVersion();
    BuildMesh(mesh_);
    const auto& components = Owner().Components();
    for (size_t i = 0; i < components.size(); ++i) {
        if (components[i]->Running() && components[i]->GetType().Is(TypeOf<MeshEffect>()))
            RunAndLogFailure(components[i]->GetType().Name(),
                             [&] { static_cast<MeshEffect*>(components[i])->ModifyMesh(mesh_); });
    }
    // Measured after the effects, so that whatever they add or move counts.
    bounds_ = BoundsOf(mesh_);
}

const UiMesh& Graphic::GetOrBuildMesh() {
    const RectTransform& rectangle = Rectangle();
    const Vec2 size = rectangle.Size();  // read before the version, which this may change
    // A new pose version alone doesn't force a build: if size and pivot are still those of the
    // last build, the mesh stays, and noting the version saves the comparison next time.
    if (!dirty_ && rectangle.PoseVersion() != checkedPoseVersion_) {
        if (size != builtSize_ || rectangle.Pivot() != builtPivot_) SetVerticesDirty();
        checkedPoseVersion_ = rectangle.PoseVersion();
    }
    if (dirty_) Rebuild();
    return mesh_;
}

}  // namespace engine
