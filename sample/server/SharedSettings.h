// The settings file through which the server and the games that play on it agree on the key of the packets and on the
// address. Lines of key=value, as in every file of client settings.
#pragma once

#include <string>
#include <vector>

#include "net/PacketUtil.h"

namespace sample {

class SharedSettings {
public:
    // Makes up the secrets that the file does not hold, or holds damaged.
    explicit SharedSettings(std::string path);

    QEND::PacketUtil Key() const;
    std::string Get(const std::string& key) const;
    void Set(const std::string& key, const std::string& value);
    // Writes the file.
    void Publish(const std::string& host, int port);

private:
    std::string path_;
    std::vector<std::string> lines_;
};

}  // namespace sample
