// Facts about the phone, for scripts: battery, maker, identifiers, network.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

// Asks the host application at each call. Fails with HostError without a host application, or when that fails.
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
    // 0 = no network, 1 = Wi-Fi or cable, 2 = mobile data.
    static int32_t GetNetState();
    // Returns the mean of the last round trips to the game server, in milliseconds; 0 before the first one.
    static int32_t GetNetDelay();
};

}  // namespace QEND
