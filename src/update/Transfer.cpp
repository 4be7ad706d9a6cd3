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

constexpr size_t longestText = 4 << 20;
constexpr int64_t largestList = 64 << 20;
// A transfer that brings less than `leastBytes` in this time is given up.
constexpr auto speedCheckInterval = 30s;
constexpr int64_t leastBytes = 30'000;

}  // namespace

void DownloadText(const std::string& address, WebText& answer, BackgroundJob::JobContext& worker) {
    try {
        engine::HttpStream stream(
            worker.connections, address,
            {.responseTimeout = 10s, .readTimeout = 10s, .totalTimeout = 20s, .stop = worker.stop});
        answer.text = stream.ReadText(longestText);
    } catch (const engine::HttpError& failure) {
        answer.status = failure.Status();
        throw;
    }
}

void Download(const std::string& address, const engine::ByteTarget& target, BackgroundJob::JobContext& worker,
              const TransferLimits& limits) {
    constexpr int64_t least = 128, most = 128 * 1024;
    std::vector<uint8_t> piece(
        static_cast<size_t>(limits.bytesPerPause > 0 ? std::clamp(limits.bytesPerPause, least, most) : most));
    int64_t sincePause = 0;
    auto lastSpeedCheck = std::chrono::steady_clock::now();
    worker.done = limits.fetchedBytes;
    int64_t doneThen = limits.fetchedBytes;
    for (bool whole = false; !whole;) {
        int64_t before = worker.done;
        try {
            engine::HttpStream answer(
                worker.connections, address,
                {.offset = before, .responseTimeout = 5s, .readTimeout = 10s, .stop = worker.stop});
            int64_t largest = limits.maxBytes;
            if (answer.Length() >= 0)
                worker.total = before + answer.Length();
            else if (limits.listedBytes > 0 && limits.listedBytes < largest)
                largest = std::min(largest, limits.listedBytes + limits.listedBytes / 10 + (1 << 20));
            while (size_t count = answer.Read(piece)) {
                if (worker.done + static_cast<int64_t>(count) > largest)
                    throw std::runtime_error("more comes than was announced");
                target(std::span(piece).first(count));
                worker.done += static_cast<int64_t>(count);
                if (auto now = std::chrono::steady_clock::now(); now - lastSpeedCheck > speedCheckInterval) {
                    if (worker.done - doneThen < leastBytes) throw std::runtime_error("the transfer crawls");
                    lastSpeedCheck = now;
                    doneThen = worker.done;
                }
                sincePause += static_cast<int64_t>(count);
                if (limits.pause > 0ms && !worker.isUrgent && sincePause >= limits.bytesPerPause) {
                    std::this_thread::sleep_for(limits.pause);
                    sincePause = 0;
                }
            }
            whole = true;
        } catch (const engine::HttpError&) {
            if (worker.stop.stop_requested() || worker.done == before) throw;
        }
    }
}

void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::JobContext& worker,
                  const TransferLimits& limits) {
    engine::File file(path, limits.fetchedBytes > 0 ? engine::File::Mode::Append : engine::File::Mode::Write);
    Download(
        address, [&](std::span<const uint8_t> bytes) { file.Write(bytes); }, worker, limits);
    file.Close();
}

void DownloadFiles(const std::vector<WantedFile>& files, BackgroundJob::JobContext& worker,
                   std::atomic<int64_t>& received) {
    for (const WantedFile& wanted : files) {
        engine::files::CreateFolder(engine::files::FolderOf(wanted.path));
        engine::File file(wanted.path, engine::File::Mode::Write);
        auto write = [&](std::span<const uint8_t> bytes) {
            file.Write(bytes);
            received += static_cast<int64_t>(bytes.size());
        };
        Download(wanted.address, write, worker, wanted.limits);
        file.Close();
    }
}

std::vector<uint8_t> DownloadBytes(const std::string& address, BackgroundJob::JobContext& worker) {
    std::vector<uint8_t> all;
    auto keep = [&](std::span<const uint8_t> bytes) { all.insert(all.end(), bytes.begin(), bytes.end()); };
    Download(address, keep, worker, {.maxBytes = largestList});
    return all;
}

bool SameDigest(const engine::Md5& found, std::string_view published) {
    std::string whole = found.LowerHex(), brief;
    for (size_t i = 0; i < whole.size(); i += 2)
        brief += whole.substr(whole[i] == '0' ? i + 1 : i, 2 - (whole[i] == '0'));
    return engine::EqualIgnoringCase(whole, published) || engine::EqualIgnoringCase(brief, published);
}

void CheckDigest(const std::string& path, std::string_view published) {
    const engine::Md5 found = engine::Md5::OfFile(path);
    if (!SameDigest(found, published))
        throw std::runtime_error(path + " is damaged: its digest is " + found.LowerHex() + ", not \"" +
                                 std::string(published) + '"');
}

TemporaryPath::~TemporaryPath() {
    engine::RunAndLogFailure(path, [&] {
        if (engine::files::IsFolder(path))
            engine::files::DeleteFolder(path);
        else
            engine::files::Delete(path);
    });
}

}  // namespace QEND
