// Puts an effect out of the pool somewhere in the world, and gives it back in time.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class SceneEfxPool : public engine::Component {
public:
    static void Describe(engine::Type<SceneEfxPool>& type);

    // The effect at this path, if it can be had.
    static engine::SceneObject* Play(const std::string& path, const engine::Vec3& position, float seconds);

    void Init(const engine::Vec3& position, float destoryTime);
    void AutoDestory();
};

}  // namespace QEND
