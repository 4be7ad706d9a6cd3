// Downloads for the updaters: short texts, packages, lists and bundles, with limits to what a server may send, and the
// check against published digests. All of this blocks; it runs in a BackgroundJob.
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

// The answer to a request for a short text.
struct WebText {
    std::string text{};
    std::string error{};  // why there is no text; CVersionManager::FetchText sets it, DownloadText doesn't
    int status = 0;       // the HTTP status, if the server answered with a failure
};
// Fetches a short text: one that is long, or takes long, is a failure. Throws on any failure; `answer.status` is set
// before.
void DownloadText(const std::string& address, WebText& answer, BackgroundJob::JobContext& context);

struct TransferLimits {
    int64_t maxBytes = int64_t{4} << 30;
    // The size that a list gives, or 0. Lists are written by hand, too, so this size only ends a transfer whose server
    // tells no length.
    int64_t listedBytes = 0;
    // A pause after `bytesPerPause` bytes, or after each piece, which leaves the network to the game.
    std::chrono::milliseconds pause{};
    int64_t bytesPerPause = 0;
    int64_t resumeOffset = 0;  // bytes that came earlier: only the rest is asked for
};
// Returns a size that a list gives, limited so that it can be added up with others.
inline int64_t ClampDownloadSize(int64_t listedSize) {
    return std::clamp<int64_t>(listedSize, 0, TransferLimits{}.maxBytes);
}

// Fetch a file. After a lost connection they ask for the rest, as long as each attempt brings something. A transfer
// that is too slow fails.
void Download(const std::string& address, const engine::ByteTarget& target, BackgroundJob::JobContext& context,
              const TransferLimits& limits = {});
void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::JobContext& context,
                  const TransferLimits& limits = {});
// One of the files for DownloadFiles(), which fetches them one after the other and makes their folders. `received`
// grows with every piece.
struct WantedFile {
    std::string address, path;
    TransferLimits limits{};
};
void DownloadFiles(const std::vector<WantedFile>& files, BackgroundJob::JobContext& context,
                   std::atomic<int64_t>& received);
// Fetches a file into memory. Fails if it is larger than 64 MB.
std::vector<uint8_t> DownloadBytes(const std::string& address, BackgroundJob::JobContext& context);

// Returns whether the digests are equal. Published ones are written in either case, and some leave out the zero of a
// byte below 16.
bool IsSameDigest(const engine::Md5& actual, std::string_view published);
// Throws if the file has another digest, or if none was published for it.
void CheckDigest(const std::string& path, std::string_view published);

// Deletes a file or folder at the end of its scope: the work with it is over then, whether it has succeeded or failed.
struct TemporaryPath {
    const std::string path;
    ~TemporaryPath();
};

}  // namespace QEND
