#include "engine/device/Device.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <memory>
#include <thread>

#include "engine/base/Log.h"
#include "engine/codec/Md5.h"
#include "engine/io/Folders.h"

namespace engine {
namespace {

std::string FirstLine(const char* path) {
    std::string line;
    std::getline(std::ifstream(path), line);
    return line;
}

// Returns a digest of the machine's id together with the user, so that nobody gets to know the id itself.
std::string HashedUserId() {
    std::array<char, 256> host{};
    gethostname(host.data(), host.size() - 1);
    return Md5::Of(FirstLine("/etc/machine-id") + host.data() + std::to_string(getuid())).LowerHex();
}

}  // namespace

Device::Device()
    : model(FirstLine("/sys/devices/virtual/dmi/id/product_name")),
      uniqueId(HashedUserId()),
      memoryMegabytes(static_cast<int32_t>(sysconf(_SC_PHYS_PAGES) / 1024 * sysconf(_SC_PAGESIZE) / 1024)),
      processors(static_cast<int32_t>(std::max(1u, std::thread::hardware_concurrency()))) {}

void Device::SetScreenOrientation(Orientation orientation) {
    autoRotates_ = orientation == Orientation::Automatic;
    if (!autoRotates_)
        orientation_ = orientation;
    else if (IsOrientationAllowed(phoneOrientation_))
        orientation_ = phoneOrientation_;
}

void Device::SetOrientationAllowed(Orientation orientation, bool allowed) {
    uint32_t bit = 1u << static_cast<int>(orientation);
    allowedOrientations_ = allowed ? allowedOrientations_ | bit : allowedOrientations_ & ~bit;
}

void Device::Turn(Orientation orientation) {
    phoneOrientation_ = orientation;
    if (autoRotates_ && IsOrientationAllowed(orientation)) orientation_ = orientation;
}

bool Device::HasNetworkAddress() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return false;
    std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> owner(first, freeifaddrs);
    for (const ifaddrs* at = first; at; at = at->ifa_next) {
        bool address = at->ifa_addr && (at->ifa_addr->sa_family == AF_INET || at->ifa_addr->sa_family == AF_INET6);
        if (address && (at->ifa_flags & IFF_RUNNING) && !(at->ifa_flags & IFF_LOOPBACK)) return true;
    }
    return false;
}

void Device::OpenWebAddress(const std::string& address) const {
    if (!IsWebAddress(address)) return log::Warning("not a web address, not opened: " + address);
    log::Info("open outside: " + address);
    if (showAddress) showAddress(address);
}

}  // namespace engine
