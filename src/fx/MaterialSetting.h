// Other materials for a part of a model while the player wants a cheap picture.
#pragma once

#include <vector>

#include "engine/object/Component.h"
#include "engine/render/Material.h"

namespace QEND {

class MaterialSetting : public engine::Component {
public:
    static void Describe(engine::Type<MaterialSetting>& type) {
        type.Base<engine::Component>().Field("mats", &MaterialSetting::mats).Method("Set", &MaterialSetting::Set);
    }

    std::vector<engine::Ptr<engine::Material>> mats;

    // As the player's setting is now.
    void Set() {}
};

}  // namespace QEND
