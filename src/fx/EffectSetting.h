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

    void OnCreated() override;
    void OnEnabled() override { Set(); }
    void OnDestroyed() override;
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
