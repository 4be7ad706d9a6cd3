// What part of the world is drawn, from where, and onto what. Its fields are plain settings; a window reads them in
// each frame.
#pragma once

#include <optional>
#include <vector>

#include "engine/math/Frustum.h"
#include "engine/math/Ray.h"
#include "engine/object/SceneObject.h"
#include "engine/render/RenderTexture.h"

namespace engine {

class Camera : public Component {
public:
    static void Describe(Type<Camera>& type);

    // What is wiped before drawing. With `Sky`, the scene's background; without one, the colour.
    enum class Clear : uint8_t { Sky, Color, Depth, Nothing };
    enum class DepthMode : uint8_t { None, Depth, DepthNormals };

    // The first enabled camera on an active object tagged "MainCamera", or none.
    static Camera* Main();
    // Those that draw in this frame, in the order of drawing. For the window, once a frame: it uses up the requests.
    static const std::vector<Ref<Camera>>& TakeDrawing();

    void OnEnabled() override;
    void OnDisabled() override;

    bool orthographic = false;
    float fieldOfView = 60;  // vertical, in degrees
    float size = 5;          // half the height of the orthographic view
    float nearPlane = 0.3f, farPlane = 1000;
    int32_t layers = -1;  // bit n: objects on layer n are drawn
    Clear clear = Clear::Sky;
    Color background{0.19f, 0.3f, 0.47f, 0};
    float order = 0;            // higher ones draw over lower ones
    Ptr<RenderTexture> target;  // none = the window
    DepthMode depthMode = DepthMode::None;
    // Instead of the one that follows from the fields above.
    std::optional<Matrix4> ownProjection;

    // Its target was released: it draws nothing until it gets another one.
    bool LostTarget() const { return target.Stored() && !target; }
    bool Sees(int32_t layer) const { return layers >> (layer & 31) & 1; }
    // Of what it draws onto.
    Vec2 PixelSize() const;
    float Aspect() const;
    Matrix4 Projection() const;
    Matrix4 View() const;
    Frustum ViewedSpace() const { return Frustum(Projection() * View()); }

    // Screen points are in pixels from the bottom left, with the distance from the camera along its view in z.
    Vec3 WorldToScreen(const Vec3& point) const;
    Vec3 ScreenToWorld(const Vec3& point) const;
    // How many pixels a unit of the world has at this distance along the view.
    float PixelsPerUnit(float distance) const;
    // From the near plane on.
    Ray ScreenRay(Vec2 point) const;

    // From then on it also shows the canvases of that camera, on the layers that it sees.
    void CopySettings(const Camera& from);
    bool Shows(const Camera* canvasCamera, int32_t layer) const {
        return canvasCamera == this || (canvasCamera && canvasCamera == copied_ && Sees(layer));
    }
    // Draws at once into its target, enabled or not. Without a target it takes part in the next picture of the window.
    void Render();

private:
    Ref<Camera> copied_;
};

}  // namespace engine
