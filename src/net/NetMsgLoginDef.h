// Numbers of systems on the login page, for scripts.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class NetMsgLoginDef {
public:
    static void Describe(engine::Type<NetMsgLoginDef>& type) { type.Constant("LoginSystem", LoginSystem); }

    static constexpr uint8_t LoginSystem = 0;
};

}  // namespace QEND
