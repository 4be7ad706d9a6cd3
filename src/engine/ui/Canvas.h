// The area on which UI graphics are drawn. An outermost canvas fills the view of its camera, or the screen when it has
// none: its pose, size and scale follow from that at every read, and setting them has no effect. A canvas below another
// one is a part of it that can have a sorting order of its own.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/Camera.h"

namespace engine {

class Canvas : public Component {
public:
    static void Describe(Type<Canvas>& type);
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool IsOutermost() const { return &Outermost() == this; }
    const Canvas& Outermost() const;

    // The camera that draws the canvas. Canvases below another one have the camera of the outermost canvas. Null: the
    // canvas is drawn over the whole screen.
    Camera* GetCamera() const { return Outermost().camera_.Get(); }
    void SetCamera(Ref<Camera> camera);
    // The distance of the canvas from its camera, in units of the world.
    float PlaneDistance() const { return Outermost().distance_; }
    void SetPlaneDistance(float distance);

    // All canvases of a camera are sorted together; a higher order is in front. A canvas below another one uses its own
    // order only with `overrideSorting`; else it is drawn where it stands in the hierarchy.
    int32_t sortingOrder = 0;
    bool overrideSorting = false;
    // Puts this outermost canvas in front of the others with the same camera, order and distance. Until then, the one
    // that was enabled last is in front.
    void BringToFrontWithinOrder();

    // The area that the canvas covers, in pixels of the screen or of the texture onto which its camera draws.
    Rect PixelRect() const;
    // Pixels per unit of the canvas.
    float ScaleFactor() const;

    // The pose and size of an outermost canvas, in the space of its parent.
    struct PoseAndSize {
        Vec3 position;
        Quat rotation;
        Vec3 scale{1, 1, 1};
        Vec2 size;
    };
    const PoseAndSize& FindPoseAndSize() const;
    // Pixels per unit of the world at the canvas's distance from its camera; 1 without a camera.
    float PixelsPerWorldUnit() const;
    // Graphics on a canvas without a camera are drawn up to this far before and behind its plane.
    static constexpr float depthWithoutCamera = 10000;
    // Computes the rectangle anew from the camera and the screen.
    void UpdateRectangle();

private:
    // Everything that the canvas's place is computed from. `FindPoseAndSize` runs at every read of the canvas's pose,
    // and computes the place anew only when this has changed, or when the camera has a projection of its own.
    struct PoseInputs {
        const Camera* camera = nullptr;
        const Transform* parent = nullptr;
        uint32_t cameraVersion = 0, parentVersion = 0;
        Vec2 pixels = {};
        bool orthographic = false;
        float sizeOrFieldOfView = 0, distance = 0, factor = 0;
        bool operator==(const PoseInputs&) const = default;
    };

    Vec2 ViewPixelSize() const;
    PoseInputs ReadPoseInputs() const;
    PoseAndSize ComputePoseAndSize(const PoseInputs& inputs) const;

    Ref<Camera> camera_;
    float distance_ = 100;
    mutable PoseInputs poseInputs_;
    mutable PoseAndSize poseAndSize_;
};

}  // namespace engine
