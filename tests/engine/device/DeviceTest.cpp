#include "engine/device/Device.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Device, ScreenRotatesOnlyToAllowedOrientations) {
    Device device;
    device.Turn(Orientation::LandscapeRight);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeLeft) << "fixed until told to follow";
    device.SetOrientationAllowed(Orientation::Portrait, false);
    device.SetScreenOrientation(Orientation::Automatic);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeRight);
    device.Turn(Orientation::Portrait);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeRight);
    device.SetOrientationAllowed(Orientation::LandscapeRight, false);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeRight) << "stays until the phone is turned";
    device.Turn(Orientation::LandscapeLeft);
    device.Turn(Orientation::LandscapeRight);
    EXPECT_EQ(device.ScreenOrientation(), Orientation::LandscapeLeft);
}

TEST(Device, OnlyWebAddressesAreOpenedOutside) {
    Device device;
    std::string opened;
    device.showAddress = [&](const std::string& address) { opened = address; };
    for (const char* refused : {"file:///etc/passwd", "javascript:alert(1)", "HTTPX://a", ""}) {
        device.OpenWebAddress(refused);
        EXPECT_EQ(opened, "") << refused;
    }
    device.OpenWebAddress("https://example.com/?a=b");
    EXPECT_EQ(opened, "https://example.com/?a=b");
}

TEST(Device, ReportsMemoryProcessorsAndStableId) {
    Device device;
    EXPECT_GT(device.memoryMegabytes, 100);
    EXPECT_GE(device.processors, 1);
    EXPECT_EQ(device.uniqueId.size(), 32u);
    EXPECT_EQ(device.uniqueId, Device().uniqueId);
    device.network = Reachability::Carrier;
    EXPECT_EQ(device.NetworkReachability(), Reachability::Carrier);
}

}  // namespace
}  // namespace engine
