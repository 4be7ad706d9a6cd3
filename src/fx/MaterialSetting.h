// Gives a part of a model other materials while the player wants a cheap picture.
#pragma once

#include <vector>

#include "engine/render/Renderer.h"

namespace QEND {

class MaterialSetting : public engine::Component {
public:
    static void Describe(engine::Type<MaterialSetting>& type);
    // Updates all of these components after a change of the picture setting.
    static void OnChange();

    std::vector<engine::Ptr<engine::Material>> mats;  // empty: the part always looks the same

    // Sets the materials by the present picture setting.
    void Set();

    // Notes the part's present materials as its own. Has to be called again after the part has got others.
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Ref<engine::Renderer> theRnd;
    std::vector<engine::Ptr<engine::Material>> originList;
};

}  // namespace QEND
