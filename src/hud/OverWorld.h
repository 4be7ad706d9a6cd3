// The base of what hangs on the screen over something in the world: bars, names, figures. All of them are placed once
// the frame's moves are done, the camera's too, so that none lags behind its bearer.
#pragma once

#include <optional>

#include "engine/object/SceneObject.h"

namespace QEND {

class OverWorld : public engine::Component {
public:
    static void Describe(engine::Type<OverWorld>& type) {
        type.Base<engine::Component>().Methods<&OverWorld::UpdatePosition>();
    }

    void OnEnabled() override;
    virtual void UpdatePosition() {}

    // Where the UI has a point of the world; nowhere without a camera.
    static std::optional<engine::Vec3> OnScreen(const engine::Vec3& point);
    // Whether it lies behind the camera. Such a thing has a place on the screen, too, but nobody sees it there.
    static bool IsBehind(const engine::SceneObject* object);
    // Puts something of the UI where the main camera shows a point of the world. Nothing happens without a camera.
    static void Place(engine::Transform& item, const engine::Vec3& point);
};

}  // namespace QEND
