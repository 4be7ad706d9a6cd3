// Keeps the main player's transformations.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class MorphMgr : public engine::Component {
public:
    static void Describe(engine::Type<MorphMgr>& type) { type.Base<engine::Component>(); }

    // Has the effects of the transformations ready.
    void PreLoad() {}
};

}  // namespace QEND
