// The settings file through which the server and the games that play on it agree on the key of the packets and on the
// address. Lines of key=value, as in every file of client settings.
#pragma once

#include <string>
#include <vector>

#include "net/PacketUtil.h"

namespace sample {

class SharedSettings {
public:
    // The `invitation` is a copy of the settings that friends have got. Its key and ports also hold for other settings,
    // as a new version or another world has them. Secrets that neither file has, or that are damaged, are made anew.
    explicit SharedSettings(std::string path, std::string invitation = {});

    QEND::PacketUtil Key() const;
    std::string Get(const std::string& key) const;
    void Set(const std::string& key, const std::string& value);
    // Writes the files.
    void Publish(const std::string& host, int port);

private:
    std::string path_, invitation_;
    std::vector<std::string> lines_;
};

}  // namespace sample
