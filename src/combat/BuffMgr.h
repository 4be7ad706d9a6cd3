// Applies what the server says about buffs to the characters.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class BuffMgr : public engine::Component {
public:
    static void Describe(engine::Type<BuffMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
