// Marks the object below which the loading window is. It does nothing itself.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class LoadingWindowRoot : public engine::Component {
public:
    static void Describe(engine::Type<LoadingWindowRoot>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
