// What the phone tells of itself, for scripts: battery, maker, identifiers, network.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

// Asked of the host application each time; without one, or when it fails, the caller gets a HostError.
struct Miscellaneous {
    static void Describe(engine::Type<Miscellaneous>& type);

    static int32_t GetBatteryLevel();
    static std::string GetBrand();
    static std::string GetModel();
    static std::string GetSecureID();
    static std::string GetDeveiceId();
    static std::string GetMac();
};

struct DeviceUtil {
    static void Describe(engine::Type<DeviceUtil>& type);

    static int32_t GetBatteryLevel() { return Miscellaneous::GetBatteryLevel(); }
    // 0 without a network, 1 by a local one, 2 by the carrier's.
    static int32_t GetNetState();
    // The mean of the last answers of the game server, in milliseconds; 0 before the first.
    static int32_t GetNetDelay();
};

}  // namespace QEND
