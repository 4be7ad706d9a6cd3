// The base of everything that is drawn on a canvas. Its mesh is built when it is needed and kept until something
// changes; mesh effects on the same object may rewrite it.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/Material.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiVertex.h"

namespace engine {

class Graphic : public Component {
public:
    static void Describe(Type<Graphic>& type);
    void OnCreated() override;
    void OnEnabled() override;

    const Color& GetColor() const { return color_; }
    void SetColor(const Color& color);
    float Alpha() const { return color_.a; }
    void SetAlpha(float alpha) { SetColor({color_.r, color_.g, color_.b, alpha}); }
    // Null = the default material.
    Ptr<Material> material;
    // Whether pointers can hit the graphic. This also works when it draws nothing.
    bool takesHits = true;

    RectTransform& Rectangle() const {
        return hasRectTransform_ ? static_cast<RectTransform&>(GetTransform()) : RectTransform::GetOrConvert(Owner());
    }

    // Has to be called when something has changed that the mesh is built from: it is built anew before the canvas is
    // next drawn. Also called each time the graphic is enabled.
    virtual void SetVerticesDirty() { dirty_ = true; }
    // Adds the graphic's triangles to `mesh`, in the rectangle's own space.
    virtual void BuildMesh(UiMesh& mesh) { (void)mesh; }
    // Builds the mesh at once, with all mesh effects.
    void Rebuild();
    // Returns the mesh as it is drawn, with all effects. Builds it first if something has changed.
    const UiMesh& GetOrBuildMesh();
    // The smallest rectangle around the mesh, in the rectangle's own space.
    const Rect& MeshBounds() const { return bounds_; }
    // Changes whenever the mesh is built anew. No other graphic's mesh has the same number.
    uint32_t MeshVersion() const { return meshVersion_; }

    // The texture to which the mesh's uv coordinates refer; null = plain white.
    virtual Ptr<Texture> MainTexture() const { return nullptr; }
    // Whether the mesh's uv coordinates refer to the glyph atlas and not to `MainTexture`.
    virtual bool UsesGlyphAtlas() const { return false; }
    // Called in each frame before the mesh is used. `pixelsPerWorldUnit`: how many pixels a unit of the world has on
    // the screen at the graphic's distance.
    virtual void OnBeforeDrawing(float pixelsPerWorldUnit) { (void)pixelsPerWorldUnit; }

protected:
    // For setters, after a change of something that the mesh is built from. A graphic that isn't in the game yet has no
    // mesh to renew.
    void MarkChanged() {
        if (InGame()) SetVerticesDirty();
    }

private:
    Color color_{1, 1, 1, 1};
    UiMesh mesh_;
    Rect bounds_;
    Vec2 builtSize_, builtPivot_;
    uint32_t meshVersion_ = 0;
    // Version of the rectangle's pose when its size was last compared with `builtSize_`.
    uint32_t checkedPoseVersion_ = 0;
    bool dirty_ = true;
    bool hasRectTransform_ = false;  // the object's transform has been made a rectangle
};

}  // namespace engine
