// Puts an effect at a place in the world, and ends it in time.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

// For an effect that doesn't come from a pool. Scripts add this component.
class SceneEfx : public engine::Component {
public:
    static void Describe(engine::Type<SceneEfx>& type);

    void Init(const engine::Vec3& position, float destoryTime);
    void Init(float x, float y, float z, float destoryTime) { Init({x, y, z}, destoryTime); }
    // Ends the effect now.
    virtual void AutoDestory();
};

class SceneEfxPool : public SceneEfx {
public:
    static void Describe(engine::Type<SceneEfxPool>& type);

    // Shows the effect at this path for so many seconds. Returns null if it can't be loaded.
    static engine::SceneObject* Play(const std::string& path, const engine::Vec3& position, float seconds);

    void AutoDestory() override;
    // Called whenever the effect goes back to its pool.
    void OnReturned() { CancelScheduled<&SceneEfxPool::AutoDestory>(); }
};

}  // namespace QEND
