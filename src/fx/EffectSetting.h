// Hides parts of an effect or a scene when the player has chosen a lower picture setting.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace QEND {

class EffectSetting : public engine::Component {
public:
    static void Describe(engine::Type<EffectSetting>& type);
    // Updates all of these components after a change of the picture setting.
    static void OnChange();

    std::vector<engine::Ref<engine::SceneObject>> LowObjs;  // hidden with the lowest setting
    std::vector<engine::Ref<engine::SceneObject>> MidObjs;  // shown only with the highest

    // Shows or hides the parts by the present setting.
    void Set();

    // Follows the setting from now on, also while its own object is hidden: that may be among the parts that it hides.
    void OnEnabled() override;
    void OnDestroyed() override { RemoveFromList(); }
    // Called when the effect goes back to its pool, where it stays hidden.
    void OnReturned() { RemoveFromList(); }

private:
    void RemoveFromList();
};

// Templates and scenes contain these two components as well. They do nothing.
class GameEffectSetting : public engine::Component {
public:
    static void Describe(engine::Type<GameEffectSetting>& type) { type.Base<engine::Component>(); }
};
class SetTargetFram : public engine::Component {
public:
    static void Describe(engine::Type<SetTargetFram>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
