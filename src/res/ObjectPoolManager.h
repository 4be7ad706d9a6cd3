// Models of characters that wait for reuse. Runs in fight mode only.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class ObjectPoolManager : public engine::Component {
public:
    static void Describe(engine::Type<ObjectPoolManager>& type) { type.Base<engine::Component>(); }

    // Lets every pooled model go.
    void ReleaseObjectPool() {}
};

}  // namespace QEND
