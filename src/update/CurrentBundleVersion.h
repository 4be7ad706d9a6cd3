// The versions of this installation and the addresses of its updates, by the present client settings.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

struct CurrentBundleVersion {
    static void Describe(engine::Type<CurrentBundleVersion>& type);

    // The first two addresses end in the channel's folder and "/".
    static std::string ResUpdateCdnUrl();
    static std::string ResUpdateHostUrl();     // used when the first address does not answer
    static std::string ResUpdateTestCdnUrl();  // ends in "normal_test/"
    static std::string ChannelName();
    static std::string ChannelNameUrl() { return ChannelName() + "/"; }

    static std::string AppVersion();
    static int32_t ResVersion();  // of the content that came with the program
    static std::string AppVersionClient();
    static std::string productName();
};

}  // namespace QEND
