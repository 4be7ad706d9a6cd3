#include "platform/DeviceUtil.h"

#include <numeric>

#include "core/CoreEntry.h"
#include "engine/device/Device.h"
#include "engine/host/Host.h"
#include "engine/host/HostError.h"
#include "engine/object/Runtime.h"
#include "net/NetMgr.h"

namespace QEND {
namespace {

template <class T>
T CallDeviceHelper(const char* method, bool passActivity = false) {
    auto& host = engine::Shared<engine::Host>();
    auto helper = host.RequireClass("com.dorbin.marnloft.MiddleCS");
    if (!passActivity) return engine::ConvertHostResult<T>(helper->Call(method));
    auto activity = host.Activity();
    if (!activity) throw engine::HostError("there is no host application");
    const engine::Value argument = engine::ToValue(activity);
    return engine::ConvertHostResult<T>(helper->Call(method, {&argument, 1}));
}

}  // namespace

void Miscellaneous::Describe(engine::Type<Miscellaneous>& type) {
    type.Statics<&Miscellaneous::GetBatteryLevel, &Miscellaneous::GetBrand, &Miscellaneous::GetModel,
                 &Miscellaneous::GetSecureID, &Miscellaneous::GetDeveiceId, &Miscellaneous::GetMac>();
}

int32_t Miscellaneous::GetBatteryLevel() { return CallDeviceHelper<int32_t>("GetAndroidBatteryLevel", true); }
std::string Miscellaneous::GetBrand() { return CallDeviceHelper<std::string>("GetBrand"); }
std::string Miscellaneous::GetModel() { return CallDeviceHelper<std::string>("GetModel"); }
std::string Miscellaneous::GetSecureID() { return CallDeviceHelper<std::string>("GetSecureID", true); }
std::string Miscellaneous::GetDeveiceId() { return CallDeviceHelper<std::string>("GetDeveiceId", true); }
std::string Miscellaneous::GetMac() { return CallDeviceHelper<std::string>("GetMac"); }

void DeviceUtil::Describe(engine::Type<DeviceUtil>& type) {
    type.Statics<&DeviceUtil::GetBatteryLevel, &DeviceUtil::GetNetState, &DeviceUtil::GetNetDelay>();
}

int32_t DeviceUtil::GetNetState() {
    return static_cast<int32_t>(engine::Shared<engine::Device>().NetworkReachability());
}

int32_t DeviceUtil::GetNetDelay() {
    const auto& delays = CoreEntry::netMgr()->HearBeatDelay();
    if (delays.empty()) return 0;
    return std::accumulate(delays.begin(), delays.end(), 0) / static_cast<int32_t>(delays.size());
}

}  // namespace QEND
