// The systems that speak on the login page.
#pragma once

#include <cstdint>

namespace QEND {

class NetMsgLoginDef {
public:
    static constexpr uint8_t LoginSystem = 0;
};

}  // namespace QEND
