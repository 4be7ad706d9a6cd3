// The settings file through which the server and the games that play on it agree on the key of the packets and on the
// address. Lines of key=value, as in every file of client settings.
#pragma once

#include <string>
#include <vector>

#include "net/PacketUtil.h"

namespace sample {

class SharedSettings {
public:
    // Friends have a copy of the `invitation`: what it tells still holds when the settings are others, as those of a
    // new version or of another world are. Makes up the secrets that neither holds, or holds damaged.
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
