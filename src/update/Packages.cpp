#include "update/Packages.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <stdexcept>
#include <thread>
#include <vector>

#include "engine/codec/Md5.h"
#include "engine/io/File.h"
#include "engine/io/Files.h"
#include "engine/network/HttpStream.h"
#include "engine/text/Text.h"
#include "update/ZipHelper.h"

namespace QEND {

using namespace std::chrono_literals;

namespace {

constexpr size_t longestText = 4 << 20;
constexpr int64_t largestPackage = int64_t{4} << 30;
// A transfer that brings less in this time is given up.
constexpr auto patience = 30s;
constexpr int64_t leastBytes = 30'000;

// So that a version is never recorded before what belongs to it.
void FlushToDisk(const std::string& folder) {
    int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    bool written = handle >= 0 && syncfs(handle) == 0;
    int failure = errno;
    if (handle >= 0) close(handle);
    if (!written) throw engine::FileError("write", folder, failure);
}

}  // namespace

void DownloadText(const std::string& address, WebText& answer, BackgroundJob::Worker& worker) {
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

void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::Worker& worker,
                  std::chrono::milliseconds pause) {
    engine::File file(path, engine::File::Mode::Write);
    std::vector<uint8_t> piece(128 * 1024);
    auto judged = std::chrono::steady_clock::now();
    int64_t doneThen = 0;
    for (bool whole = false; !whole;) {
        int64_t before = worker.done;
        try {
            engine::HttpStream answer(
                worker.connections, address,
                {.offset = before, .responseTimeout = 5s, .readTimeout = 10s, .stop = worker.stop});
            if (answer.Length() >= 0) worker.total = before + answer.Length();
            while (size_t count = answer.Read(piece)) {
                file.Write(std::span(piece).first(count));
                worker.done += static_cast<int64_t>(count);
                if (worker.done > largestPackage) throw std::runtime_error("no package is that large");
                if (auto now = std::chrono::steady_clock::now(); now - judged > patience) {
                    if (worker.done - doneThen < leastBytes) throw std::runtime_error("the transfer crawls");
                    judged = now;
                    doneThen = worker.done;
                }
                if (pause > 0ms) std::this_thread::sleep_for(pause);
            }
            whole = true;
        } catch (const engine::HttpError&) {
            if (worker.stop.stop_requested() || worker.done == before) throw;
        }
    }
    file.Close();
}

void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& folder,
                   const std::stop_token& stop) {
    std::string found = engine::Md5::OfFile(archive).LowerHex();
    if (!engine::EqualIgnoringCase(found, md5))
        throw std::runtime_error(archive + " is damaged: its digest is " + found + ", not \"" + md5 + '"');
    engine::files::DeleteFolder(folder);
    engine::files::CreateFolder(folder);
    if (!ZipHelper::UnCompress(archive, folder, stop)) throw std::runtime_error(archive + " cannot be unpacked");
    FlushToDisk(folder);
}

void MoveIn(const std::string& from, const std::string& to, const std::string& last) {
    if (engine::files::IsFile(to)) engine::files::Delete(to);  // what was a file is a folder now
    engine::files::CreateFolder(to);
    std::vector<std::string> names = engine::files::List(from);
    std::ranges::stable_partition(names, [&](const std::string& name) { return name != last; });
    for (const std::string& name : names) {
        std::string source = from + '/' + name, target = to + '/' + name;
        if (engine::files::IsFolder(source)) {
            MoveIn(source, target);
        } else {
            if (engine::files::IsFolder(target)) engine::files::DeleteFolder(target);
            engine::files::Rename(source, target);
        }
    }
    engine::files::DeleteFolder(from);
}

}  // namespace QEND
