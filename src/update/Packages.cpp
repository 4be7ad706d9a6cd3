#include "update/Packages.h"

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

void DownloadFile(const std::string& address, const std::string& path, BackgroundJob::Worker& worker,
                  std::chrono::milliseconds pause) {
    engine::File file(path, engine::File::Mode::Write);
    std::vector<uint8_t> piece(128 * 1024);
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
                if (pause > 0ms) std::this_thread::sleep_for(pause);
            }
            whole = true;
        } catch (const engine::HttpError&) {
            if (worker.stop.stop_requested() || worker.done == before) throw;
        }
    }
    file.Close();
}

void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& folder) {
    std::string found = engine::Md5::OfFile(archive).LowerHex();
    if (!engine::EqualIgnoringCase(found, md5))
        throw std::runtime_error(archive + " is damaged: its digest is " + found + ", not \"" + md5 + '"');
    engine::files::DeleteFolder(folder);
    engine::files::CreateFolder(folder);
    if (!ZipHelper::UnCompress(archive, folder)) throw std::runtime_error(archive + " cannot be unpacked");
}

void MoveIn(const std::string& from, const std::string& to) {
    engine::files::CreateFolder(to);
    for (const std::string& name : engine::files::List(from)) {
        std::string source = from + '/' + name, target = to + '/' + name;
        if (engine::files::IsFolder(source))
            MoveIn(source, target);
        else
            engine::files::Rename(source, target);
    }
    engine::files::DeleteFolder(from);
}

}  // namespace QEND
