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

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace QEND
