// What UI graphics are drawn on. An outermost canvas fills the view of its camera, or the screen when it has none: its
// pose, size and scale follow from that at every read, whatever was written. A canvas below another is a part of it
// that can be sorted on its own.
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

    // Of the outermost canvas, whichever is asked; none when there is no camera that lives.
    Camera* GetCamera() const { return Outermost().camera_.Get(); }
    void SetCamera(Ref<Camera> camera);
    // How far before the camera the canvas stands.
    float PlaneDistance() const { return Outermost().distance_; }
    void SetPlaneDistance(float distance);

    // All canvases of a camera sort together, higher ones in front. A canvas below another takes part with its own
    // order only when it overrides the sorting; else it lies where it hangs among its siblings.
    int32_t sortingOrder = 0;
    bool overrideSorting = false;
    // Of outermost canvases with the same order the one that was enabled last is in front. From now on it is this one.
    void BringToFront();

    // The part of the screen, or of the camera's picture, that the canvas covers.
    Rect PixelRect() const;
    // Pixels a unit.
    float ScaleFactor() const;

    // Where an outermost canvas stands in the space of its parent.
    struct Place {
        Vec3 position;
        Quat rotation;
        Vec3 scale{1, 1, 1};
        Vec2 size;
    };
    const Place& FindPlace() const;
    // How many of its pixels lie in a unit of the world.
    float PixelsPerWorldUnit() const;
    // How far before and behind the plane of a canvas without a camera things still show.
    static constexpr float depthWithoutCamera = 10000;
    // Brings the rectangle in line with the camera and the screen.
    void Refresh();

private:
    // All that the place follows from. It is asked for at every read, so it is worked out only when this has changed.
    struct Basis {
        const Camera* camera = nullptr;
        const Transform* parent = nullptr;
        uint32_t cameraVersion = 0, parentVersion = 0;
        Vec2 pixels = {};
        bool orthographic = false;
        float lens = 0, distance = 0, factor = 0;
        bool operator==(const Basis&) const = default;
    };

    Vec2 PixelSize() const;
    Basis FindBasis() const;
    Place WorkOutPlace(const Basis& basis) const;

    Ref<Camera> camera_;
    float distance_ = 100;
    mutable Basis basis_;
    mutable Place place_;
};

}  // namespace engine
