// Marks a scene's own object in content files, and does nothing.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class CurentScene : public engine::Component {
public:
    static void Describe(engine::Type<CurentScene>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
