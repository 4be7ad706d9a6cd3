// The base of everything that shows on a canvas. It keeps a mesh, made when it is needed and kept until something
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
    // None = the default one.
    Ptr<Material> material;
    // Whether pointers meet it. One that draws nothing is met all the same.
    bool takesHits = true;

    RectTransform& Rectangle() const {
        return rectangular_ ? static_cast<RectTransform&>(GetTransform()) : RectTransform::Of(Owner());
    }

    // Something that the mesh is made from has changed; it is made anew when the canvas is next drawn. Also called each
    // time the graphic is enabled.
    virtual void SetVerticesDirty() { dirty_ = true; }
    // Adds the triangles, in the rectangle's own space.
    virtual void BuildMesh(UiMesh& mesh) { (void)mesh; }
    // Makes the mesh now, with all effects.
    void Rebuild();
    // As it is drawn.
    const UiMesh& Mesh();
    // The smallest rectangle around it, in the rectangle's own space.
    const Rect& MeshBounds() const { return bounds_; }
    // Grows whenever the mesh has been made anew.
    uint32_t MeshVersion() const { return meshVersion_; }

    // What the mesh's uv coordinates refer to; none = plain white.
    virtual Ptr<Texture> MainTexture() const { return nullptr; }
    // They refer to the glyph atlas instead.
    virtual bool ShowsGlyphs() const { return false; }
    // Before the canvas uses the mesh: how many pixels a unit of the world has there.
    virtual void OnShow(float pixelsPerWorldUnit) { (void)pixelsPerWorldUnit; }

protected:
    // For setters. A new graphic is dirty anyway.
    void Touch() {
        if (InGame()) SetVerticesDirty();
    }

private:
    Color color_{1, 1, 1, 1};
    UiMesh mesh_;
    Rect bounds_;
    Vec2 builtSize_, builtPivot_;
    uint32_t meshVersion_ = 0;
    uint32_t placeSeen_ = 0;  // the version of the rectangle's pose when its size was last looked at
    bool dirty_ = true;
    bool rectangular_ = false;  // the object's transform has been made a rectangle
};

}  // namespace engine
