// How the updaters fetch: short texts, packages, lists and bundles, each with limits to what a server may send, and
// checked against the digest that was published for it. All of this blocks; it runs in a BackgroundJob.
#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <string>
#include <string_view>
#include <vector>

#include "engine/codec/Compression.h"
#include "engine/codec/Md5.h"
#include "update/BackgroundJob.h"

namespace QEND {

// A short text of the web.
struct WebText {
    std::string text{};
    std::string error{};
    int status = 0;  // of a server that answered with a failure
};
// Only for short texts: one that is long, or takes long, is a failure.
void DownloadText(const std::string& address, WebText& answer, BackgroundJob::Worker& worker);

struct TransferLimits {
    int64_t largest = int64_t{4} << 30;
    // The size in a list, or 0. Lists are written by hand, too: it only ends a transfer whose server tells no length.
    int64_t listed = 0;
    // Leaves the network to the game: a pause after so many bytes, or after each piece.
    std::chrono::milliseconds pause{};
    int64_t perPause = 0;
    int64_t have = 0;  // that came earlier: only the rest is asked for
};
// A size as a list tells it, which can be added up with others.
inline int64_t ListedSize(int64_t told) { return std::clamp<int64_t>(told, 0, TransferLimits{}.largest); }

// The rest of a transfer that breaks is asked for, as long as each part gets on; one that crawls fails.
void Download(const std::string& address, const engine::ByteTarget& target, BackgroundJob::Worker& worker,
              const TransferLimits& limits = {});
void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::Worker& worker,
                  const TransferLimits& limits = {});
// Several, one after the other, each into its folder. `received` grows with every piece.
struct WantedFile {
    std::string address, path;
    TransferLimits limits{};
};
void DownloadFiles(const std::vector<WantedFile>& files, BackgroundJob::Worker& worker, std::atomic<int64_t>& received);
// Lists, which fit into memory.
std::vector<uint8_t> DownloadBytes(const std::string& address, BackgroundJob::Worker& worker);

// Published digests are written in either case, and some leave out the zero of a byte below 16.
bool SameDigest(const engine::Md5& found, std::string_view published);
// Throws for a file with another digest, and for one that no digest was published for.
void CheckDigest(const std::string& path, std::string_view published);

// Deletes a file or folder at the end of its scope: the work with it is over then, whether it has succeeded or failed.
struct Passing {
    const std::string path;
    ~Passing();
};

}  // namespace QEND
