// Puts an effect somewhere in the world, and ends it in time.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

// For an effect that comes from no pool; scripts add it.
class SceneEfx : public engine::Component {
public:
    static void Describe(engine::Type<SceneEfx>& type);

    void Init(const engine::Vec3& position, float destoryTime);
    void Init(float x, float y, float z, float destoryTime) { Init({x, y, z}, destoryTime); }
    // Ends it now.
    virtual void AutoDestory();
};

class SceneEfxPool : public SceneEfx {
public:
    static void Describe(engine::Type<SceneEfxPool>& type);

    // The effect at this path, if it can be had.
    static engine::SceneObject* Play(const std::string& path, const engine::Vec3& position, float seconds);

    void AutoDestory() override;
    // The pool has it back, whoever gave it.
    void OnReturned() { CancelScheduled<&SceneEfxPool::AutoDestory>(); }
};

}  // namespace QEND
