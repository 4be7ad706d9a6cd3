// Which versions this installation has and where their updates come from, by the client settings of the moment.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

struct CurrentBundleVersion {
    static void Describe(engine::Type<CurrentBundleVersion>& type);

    // The first two addresses end in the channel's folder and "/".
    static std::string ResUpdateCdnUrl();
    static std::string ResUpdateHostUrl();     // for when the first does not answer
    static std::string ResUpdateTestCdnUrl();  // ends in "normal_test/"
    static std::string ChannelName();
    static std::string ChannelNameUrl() { return ChannelName() + "/"; }

    static std::string AppVersion();
    static int32_t ResVersion();  // of the content that came with the program
    static std::string AppVersionClient();
    static std::string productName();
};

}  // namespace QEND
