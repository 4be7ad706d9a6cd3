// The way of a package of content onto this device: fetched, checked against the digest that was published with it,
// unpacked beside its target and moved in when it is whole. All of this blocks; it runs in a BackgroundJob.
#pragma once

#include <chrono>
#include <string>

#include "update/BackgroundJob.h"

namespace QEND {

// The rest of a transfer that breaks is asked for, as long as each part gets on. `pause` after each piece leaves the
// network to the game.
void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::Worker& worker,
                  std::chrono::milliseconds pause = {});

// Into an empty folder. Throws for a package with another MD5 digest or none, and for one that would write elsewhere.
void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& folder);

// Moves all files over those of the other folder. It may be called again after an interruption.
void MoveIn(const std::string& from, const std::string& to);

}  // namespace QEND
