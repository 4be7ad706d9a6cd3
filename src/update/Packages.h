// The way of a package of content onto this device: fetched, checked against the digest that was published with it,
// unpacked beside its target and moved in when it is whole. All of this blocks; it runs in a BackgroundJob.
#pragma once

#include <chrono>
#include <string>

#include "update/BackgroundJob.h"

namespace QEND {

// A short text of the web.
struct WebText {
    std::string text{};
    std::string error{};
    int status = 0;  // of a server that answered with a failure
};
// Nobody needs more time or longer texts than it grants.
void DownloadText(const std::string& address, WebText& answer, BackgroundJob::Worker& worker);

// The rest of a transfer that breaks is asked for, as long as each part gets on; one that crawls fails. `pause` after
// each piece leaves the network to the game.
void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::Worker& worker,
                  std::chrono::milliseconds pause = {});

// Into an empty folder, and to the disk. Throws for a package with another MD5 digest or none, for one that would write
// elsewhere or grows beyond measure, and when it is stopped.
void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& folder,
                   const std::stop_token& stop = {});

// Moves all files over those of the other folder, the one called `last` at the end. It may be called again after an
// interruption.
void MoveIn(const std::string& from, const std::string& to, const std::string& last = {});

}  // namespace QEND
