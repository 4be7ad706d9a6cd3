// The settings file through which the server and the games that play on it agree on the key of the packets and on the
// address. Lines of key=value, as in every file of client settings.
#pragma once

#include <string>
#include <vector>

#include "net/PacketUtil.h"

namespace sample {

class SharedSettings {
public:
    // `invitationPath` is a copy of the settings that friends have got, or empty. Its key and ports replace those in
    // the settings at `path`, which may be those of a new version or another world. Secrets that neither file has, or
    // that are damaged, are made anew.
    explicit SharedSettings(std::string path, std::string invitationPath = {});

    QEND::PacketUtil Key() const;
    std::string Get(const std::string& key) const;
    void Set(const std::string& key, const std::string& value);
    // Writes the address of the game server and all settings into both files.
    void Publish(const std::string& host, int port);

private:
    std::string path_, invitationPath_;
    std::vector<std::string> lines_;
};

}  // namespace sample
