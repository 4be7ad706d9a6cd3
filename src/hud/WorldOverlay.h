// The base of everything that hangs on the screen over something in the world: bars, names, figures. All of it is
// placed once everything has moved in a frame, the camera too, so that nothing lags behind.
#pragma once

#include <optional>

#include "engine/object/SceneObject.h"

namespace QEND {

class WorldOverlay : public engine::Component {
public:
    static void Describe(engine::Type<WorldOverlay>& type) {
        type.Base<engine::Component>().Methods<&WorldOverlay::UpdatePosition>();
    }

    void OnEnabled() override;
    virtual void UpdatePosition() {}

    // Returns where on the UI a point of the world is seen; none without a camera.
    static std::optional<engine::Vec3> WorldToUiEvenBehindCamera(const engine::Vec3& worldPoint);
    // Returns whether the object lies behind the camera. WorldToUiEvenBehindCamera has a place for it, too, but nobody
    // sees it there.
    static bool IsBehindCamera(const engine::SceneObject* object);
    // Puts an element of the UI where the main camera shows a point of the world. Does nothing without a camera.
    static void PlaceOnScreen(engine::Transform& item, const engine::Vec3& worldPoint);
};

}  // namespace QEND
