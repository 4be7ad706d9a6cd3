// The virtual joystick.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class JoyStickMgr : public engine::Component {
public:
    static void Describe(engine::Type<JoyStickMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
