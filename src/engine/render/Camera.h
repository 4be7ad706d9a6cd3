// Draws a part of the world, as seen from its object, onto the window or a texture. Its fields are settings, which the
// window reads in each frame.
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

    // The parts of the picture that are wiped before drawing: with `Sky` the picture gets the scene's sky, with `Color`
    // the colour `background`, with `Depth` it stays and only the depths are wiped.
    enum class Clear : uint8_t { Sky, Color, Depth, Nothing };
    enum class DepthMode : uint8_t { None, Depth, DepthNormals };

    // The first enabled camera on an active object tagged "MainCamera", or none.
    static Camera* Main();
    // The cameras that draw in this frame, in drawing order. For the window, once a frame: it empties the list of
    // cameras that `Render` has asked for.
    static const std::vector<Ref<Camera>>& TakeCamerasToDraw();

    void OnEnabled() override;
    void OnDisabled() override;

    bool orthographic = false;
    float fieldOfView = 60;  // vertical, in degrees
    float size = 5;          // half the height of the orthographic view
    float nearPlane = 0.3f, farPlane = 1000;
    int32_t layers = -1;  // bit n: objects on layer n are drawn
    Clear clear = Clear::Sky;
    Color background{0.19f, 0.3f, 0.47f, 0};
    float order = 0;            // cameras with a higher order draw over those with a lower one
    Ptr<RenderTexture> target;  // none = the window
    DepthMode depthMode = DepthMode::None;
    // Used instead of the projection that follows from the fields above.
    std::optional<Matrix4> ownProjection;

    // Whether the camera's target was released: then it draws nothing until it gets another one.
    bool HasLostTarget() const { return target.Stored() && !target; }
    bool Sees(int32_t layer) const { return layers >> (layer & 31) & 1; }
    // The size of the window or texture onto which the camera draws, in pixels.
    Vec2 SizeInPixels() const;
    float Aspect() const;
    Matrix4 Projection() const;
    Matrix4 View() const;
    Frustum ViewedSpace() const { return Frustum(Projection() * View()); }

    // Returns where a point of the world is on the screen: x and y in pixels from the bottom left, z in units in front
    // of the camera.
    Vec3 WorldToScreen(const Vec3& point) const;
    // Returns the point of the world at a screen point: x and y in pixels from the bottom left, z in units in front of
    // the camera.
    Vec3 ScreenToWorld(const Vec3& pixelAndDepth) const;
    // Returns how many pixels a unit of the world has at this distance in front of the camera.
    float PixelsPerUnit(float distance) const;
    // Returns the ray that begins on the near plane at a point of the screen, in pixels from the bottom left.
    Ray ScreenRay(Vec2 pixel) const;

    // Takes over all settings of another camera. From then on this one also shows the other's canvases, on the layers
    // that it sees.
    void CopySettings(const Camera& source);
    bool ShowsCanvasesOf(const Camera* canvasCamera, int32_t layer) const {
        return canvasCamera == this || (canvasCamera && canvasCamera == settingsSource_ && Sees(layer));
    }
    // Draws into the camera's target at once, even if the camera is disabled. Without a target, the camera takes part
    // in the next picture of the window.
    void Render();

private:
    Ref<Camera> settingsSource_;
};

}  // namespace engine
