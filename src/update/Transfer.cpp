/*
 * Fetches content over HTTP piece by piece and compares files with published MD5 digests. Download
 * holds the loop that the variants for one file, several files and memory share; they differ in
 * the target that takes each piece. Progress is kept in the job's context, where it doubles as the
 * offset for the next request after a lost connection. Failures leave as exceptions, so a file may
 * be incomplete then.
 */
#include "update/Transfer.h"

#include <algorithm>
#include <stdexcept>
#include <thread>

#include "engine/io/File.h"
#include "engine/io/Files.h"
#include "engine/network/HttpStream.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace QEND {

using namespace std::chrono_literals;

namespace {

constexpr size_t maxTextBytes = 4 << 20;
constexpr int64_t maxBytesInMemory = 64 << 20;
// A transfer that brings less than `minBytesPerInterval` in this time is given up.
constexpr auto speedCheckInterval = 30s;
// Over 30 seconds this comes to 1000 bytes per second.
constexpr int64_t minBytesPerInterval = 30'000;

}  // namespace

void DownloadText(const std::string& address, WebText& answer, BackgroundJob::JobContext& context) {
    try {
        engine::HttpStream stream(
            context.connections, address,
            {.responseTimeout = 10s, .readTimeout = 10s, .totalTimeout = 20s, .stop = context.stop});
        answer.text = stream.ReadAllText(maxTextBytes);
    } catch (const engine::HttpError& failure) {
        answer.status = failure.FailureStatus();
        throw;
    }
}

void Download(const std::string& address, const engine::ByteTarget& target, BackgroundJob::JobContext& context,
              const TransferLimits& limits) {
    constexpr int64_t minPiece = 128, maxPiece = 128 * 1024;
    // The buffer follows the bytes per pause, so that pauses come on time: 50,000 give a buffer of
    // that size, 1,000,000 give 131,072 and a pause after eight full pieces. With 0, the sum since
    // the last pause is enough after each piece.
    std::vector<uint8_t> piece(static_cast<size_t>(
        limits.bytesPerPause > 0 ? std::clamp(limits.bytesPerPause, minPiece, maxPiece) : maxPiece));
    int64_t sincePause = 0;
    auto lastSpeedCheck = std::chrono::steady_clock::now();
    // Bytes from earlier count towards the offset and the limit, but not towards the speed.
    context.receivedBytes = limits.resumeOffset;
    int64_t receivedAtLastCheck = limits.resumeOffset;
    for (bool isComplete = false; !isComplete;) {
        int64_t receivedBefore = context.receivedBytes;
        try {
            engine::HttpStream answer(
                context.connections, address,
                {.offset = receivedBefore, .responseTimeout = 5s, .readTimeout = 10s, .stop = context.stop});
            int64_t maxBytes = limits.maxBytes;
            // The announced length covers the rest only: 500 bytes announced after 1000 make a
            // total of 1500. Without one, a listed size of 10,000,000 caps the transfer at
            // 12,048,576, a tenth and 1 MiB more.
            if (answer.AnnouncedLength() >= 0)
                context.totalBytes = receivedBefore + answer.AnnouncedLength();
            else if (limits.listedBytes > 0 && limits.listedBytes < maxBytes)
                maxBytes = std::min(maxBytes, limits.listedBytes + limits.listedBytes / 10 + (1 << 20));
            while (size_t count = answer.Read(piece)) {
                // Checked before the target gets the piece. The exception is no HttpError, so it
                // ends the download without another attempt.
                if (context.receivedBytes + static_cast<int64_t>(count) > maxBytes)
                    throw std::runtime_error("more comes than was announced");
                target(std::span(piece).first(count));
                context.receivedBytes += static_cast<int64_t>(count);
                if (auto now = std::chrono::steady_clock::now(); now - lastSpeedCheck > speedCheckInterval) {
                    if (context.receivedBytes - receivedAtLastCheck < minBytesPerInterval)
                        throw std::runtime_error("the transfer crawls");
                    lastSpeedCheck = now;
                    receivedAtLastCheck = context.receivedBytes;
                }
                sincePause += static_cast<int64_t>(count);
                if (limits.pause > 0ms && !context.isUrgent && sincePause >= limits.bytesPerPause) {
                    std::this_thread::sleep_for(limits.pause);
                    sincePause = 0;
                }
            }
            isComplete = true;
        } catch (const engine::HttpError&) {
            // An attempt that broke off at 5000 is followed by one from there; if that brings
            // nothing, its failure goes to the caller.
            if (context.stop.stop_requested() || context.receivedBytes == receivedBefore) throw;
        }
    }
}

void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::JobContext& context,
                  const TransferLimits& limits) {
    // To append, the file must hold exactly `resumeOffset` bytes already.
    engine::File file(path, limits.resumeOffset > 0 ? engine::File::Mode::Append : engine::File::Mode::Write);
    Download(
        address, [&](std::span<const uint8_t> bytes) { file.Write(bytes); }, context, limits);
    file.Close();
}

void DownloadFiles(const std::vector<WantedFile>& files, BackgroundJob::JobContext& context,
                   std::atomic<int64_t>& received) {
    for (const WantedFile& wanted : files) {
        engine::files::CreateFolder(engine::files::FolderOf(wanted.path));
        engine::File file(wanted.path, engine::File::Mode::Write);
        // `received` adds up over the files, while the context's count starts again with each:
        // after 300 and 200 bytes they stand at 500 and 200.
        auto write = [&](std::span<const uint8_t> bytes) {
            file.Write(bytes);
            received += static_cast<int64_t>(bytes.size());
        };
        Download(wanted.address, write, context, wanted.limits);
        file.Close();
    }
}

std::vector<uint8_t> DownloadBytes(const std::string& address, BackgroundJob::JobContext& context) {
    std::vector<uint8_t> content;
    auto append = [&](std::span<const uint8_t> bytes) { content.insert(content.end(), bytes.begin(), bytes.end()); };
    Download(address, append, context, {.maxBytes = maxBytesInMemory});
    return content;
}

bool IsSameDigest(const engine::Md5& actual, std::string_view published) {
    // Each byte's leading zero is dropped on its own: 0a1f00 becomes a1f0. An empty published
    // digest equals neither form.
    std::string allDigits = actual.LowerHex(), withoutZeros;
    for (size_t i = 0; i < allDigits.size(); i += 2)
        withoutZeros += allDigits.substr(allDigits[i] == '0' ? i + 1 : i, 2 - (allDigits[i] == '0'));
    return engine::EqualIgnoringCase(allDigits, published) || engine::EqualIgnoringCase(withoutZeros, published);
}

void CheckDigest(const std::string& path, std::string_view published) {
    const engine::Md5 actual = engine::Md5::OfFile(path);
    if (!IsSameDigest(actual, published))
        throw std::runtime_error(path + " is damaged: its digest is " + actual.LowerHex() + ", not \"" +
                                 std::string(published) + '"');
}

TemporaryPath::~TemporaryPath() {
    // An exception that left a destructor would end the program, so a failed deletion is only
    // logged.
    engine::RunAndLogFailure(path, [&] {
        if (engine::files::IsFolder(path))
            engine::files::DeleteFolder(path);
        else
            engine::files::Delete(path);
    });
}

}  // namespace QEND
