// The pictures and texts of an item's cell, by their number, which templates fill and scripts read.
#pragma once

#include <vector>

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace QEND {

class ItemCfg : public engine::Component {
public:
    static void Describe(engine::Type<ItemCfg>& type) {
        type.Base<engine::Component>().Fields<&ItemCfg::ImageCfgs, &ItemCfg::TextCfgs>();
    }
    std::vector<engine::Ref<engine::Image>> ImageCfgs;
    std::vector<engine::Ref<engine::Text>> TextCfgs;
};

}  // namespace QEND
