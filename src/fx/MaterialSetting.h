// Other materials for a part of a model while the player wants a cheap picture.
#pragma once

#include <vector>

#include "engine/render/Renderer.h"

namespace QEND {

class MaterialSetting : public engine::Component {
public:
    static void Describe(engine::Type<MaterialSetting>& type);
    // The player's setting has changed.
    static void OnChange();

    std::vector<engine::Ptr<engine::Material>> mats;  // none: the part always looks the same

    // As the player's setting is now.
    void Set();

    // Takes what the part wears now as its own. Call it again after giving it something else to wear.
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Ref<engine::Renderer> theRnd;
    std::vector<engine::Ptr<engine::Material>> originList;
};

}  // namespace QEND
