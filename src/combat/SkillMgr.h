// Turns skill events into casts, hits and figures. Runs in fight mode only.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class SkillMgr : public engine::Component {
public:
    static void Describe(engine::Type<SkillMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
