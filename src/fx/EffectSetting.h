// Hides parts of an effect or a scene where the player wants a cheaper picture.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace QEND {

class EffectSetting : public engine::Component {
public:
    static void Describe(engine::Type<EffectSetting>& type);
    // The player's setting has changed.
    static void OnChange();

    std::vector<engine::Ref<engine::SceneObject>> LowObjs;  // not with the lowest setting
    std::vector<engine::Ref<engine::SceneObject>> MidObjs;  // only with the highest

    // As the setting is now.
    void Set();

    // From then on it follows the setting, also while it is hidden: it may be among the parts that it hides.
    void OnEnabled() override;
    void OnDestroyed() override { Forget(); }
    // Back in a pool it stays hidden.
    void OnReturned() { Forget(); }

private:
    void Forget();
};

// Templates and scenes carry these two as well; there is nothing to set by them.
class GameEffectSetting : public engine::Component {
public:
    static void Describe(engine::Type<GameEffectSetting>& type) { type.Base<engine::Component>(); }
};
class SetTargetFram : public engine::Component {
public:
    static void Describe(engine::Type<SetTargetFram>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
