/*
 * Turns the path of an asset into the name of its bundle, and that name into a file to open.
 * SearchFilePath asks Downloads first, which calls back IsIntact for each candidate, and then
 * falls back to the data folder and the package. StartIntactChecks does the same check ahead of
 * time on a background thread. Both share one DownloadedFile for each path, so a file that was
 * found intact isn't read again until it is rewritten.
 */
#include "res/FileHelper.h"

#include <filesystem>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <tuple>
#include <unordered_map>

#include "core/AppConst.h"
#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/assets/BundleFile.h"
#include "engine/assets/BundleNames.h"
#include "engine/base/Find.h"
#include "engine/io/FileError.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "engine/thread/ThreadPool.h"
#include "res/Downloads.h"
#include "res/LoadModule.h"

namespace QEND {
namespace {

// Kept in the order of registration, which decides between names that match the same path.
struct BigBundles {
    std::vector<std::string> names;
};

// A downloaded file. It is read once, by the checking thread or by the game's thread; the other one waits meanwhile.
class DownloadedFile {
public:
    explicit DownloadedFile(std::string path) : m_path(std::move(path)) {}

    // Throws when the file is damaged.
    void Check(const std::stop_token& stop = {}) {
        std::lock_guard reading(m_lock);
        // Taken before reading: if the file is rewritten during the check, the stored time is
        // older and the next call reads it again.
        const auto written = std::filesystem::last_write_time(m_path);
        if (m_intactWriteTime == written) return;
        engine::BundleFile bundle(m_path);
        for (const auto& entry : bundle.Entries()) {
            // Returns without storing the time, so a check that was cut short doesn't count as
            // passed.
            if (stop.stop_requested()) return;
            (void)bundle.Read(entry);
        }
        m_intactWriteTime = written;
    }

private:
    const std::string m_path;
    // Held during the whole read, so that the second thread finds the stored time instead of
    // reading the file too.
    std::mutex m_lock;
    // When the file was last written, as of the check that found it intact; if it is written again, it is checked
    // again.
    std::optional<std::filesystem::file_time_type> m_intactWriteTime;
};

struct DownloadChecks {
    // Called on the game's thread only.
    const std::shared_ptr<DownloadedFile>& FindOrAdd(const std::string& path) {
        auto& file = files[path];
        if (!file) file = std::make_shared<DownloadedFile>(path);
        return file;
    }

    // The map has no lock. The checking thread gets its own shared pointers and doesn't touch the
    // map.
    std::unordered_map<std::string, std::shared_ptr<DownloadedFile>> files;
    engine::ThreadPool thread{"downloads", 1, std::numeric_limits<size_t>::max()};
};

}  // namespace

// Functions that take a free path are wrapped for scripts with GameFile or CheckedGamePath, which
// keep them to the game's folders. C++ code calls the plain functions without that check, so a new
// function for scripts that takes a path needs such a wrapper.
void FileHelper::Describe(engine::Type<FileHelper>& type) {
    type.Statics<&FileHelper::AddBigBundleName, &FileHelper::CheckInBigBundles, &FileHelper::CheckBundleName>()
        .Static(
            "SearchFilePath",
            +[](const std::string& manifest, const std::string& subpath) {
                // Checked first, since SearchFilePath deletes damaged files.
                CheckedGamePath(Util::DataPath() + manifest + "/" + subpath);
                return SearchFilePath(manifest, subpath);
            })
        .Statics<&FileHelper::GetAPKPath, &FileHelper::GetWWWPath>()
        .Static(
            "CheckFileExist", +[](GameFile path, bool isFile) { return CheckFileExist(path, isFile); })
        .Static(
            "LoadFile", +[](GameFile path) { return LoadFile(path); })
        .Static(
            "LoadFileBytes", +[](GameFile path) { return LoadFileBytes(path); });
}

void FileHelper::AddBigBundleName(const std::string& name) {
    auto& names = engine::Shared<BigBundles>().names;
    if (!engine::Contains(names, name)) names.push_back(name);
}

std::string FileHelper::CheckInBigBundles(const std::string& path) {
    // The first registered name found anywhere in the path wins. With "ui" registered before
    // "ui/login", the path "ui/login/a.png" gives "ui", so the longer name must be registered
    // first.
    for (const std::string& name : engine::Shared<BigBundles>().names) {
        if (path.find(name) != path.npos) return name;
    }
    return path;
}

std::string FileHelper::CheckBundleName(const std::string& path) {
    // A bundle's own name is returned here: BundleNameOf would remove its last folder.
    if (path.ends_with(AppConst::ExtName)) return engine::LowerCase(path);
    return engine::BundleNameOf(CheckInBigBundles(path));
}

// Game's thread only, because of FindOrAdd. It returns at once if the background check has
// finished, and waits if that check is reading the file. A missing file also counts as damaged.
bool FileHelper::IsIntact(const std::string& path) {
    try {
        engine::Shared<DownloadChecks>().FindOrAdd(path)->Check();
        return true;
    } catch (const std::exception& failure) {
        log::Error(path + " is damaged and will be fetched again: " + failure.what());
        return false;
    }
}

void FileHelper::StartIntactChecks(const std::vector<std::string>& paths) {
    if (paths.empty()) return;
    auto& checks = engine::Shared<DownloadChecks>();
    std::vector<std::shared_ptr<DownloadedFile>> files;
    // Looked up here and not in the task, since FindOrAdd belongs to the game's thread.
    for (const std::string& path : paths) files.push_back(checks.FindOrAdd(path));
    // Without a thread, the game's thread checks each file when it needs it.
    std::ignore = checks.thread.Post([files = std::move(files)](const std::stop_token& stop) {
        for (const auto& file : files) {
            if (stop.stop_requested()) return;
            // Caught for each file, so that a damaged one doesn't keep the rest from being
            // checked.
            try {
                file->Check(stop);
            } catch (const std::exception&) {
                // The game's thread finds the same when it needs the file, and deletes it.
            }
        }
    });
}

std::string FileHelper::SearchFilePath(const std::string& manifest, const std::string& subpath) {
    auto loadModule = LoadModule::Instance();
    // Before there is a LoadModule, the manifest can't be asked, and the search goes on without
    // it.
    if (loadModule && !loadModule->ManifestHasBundleInfo(subpath)) {
        log::Warning("SearchFilePath: null");
        return {};
    }
    const std::string file = manifest + "/" + subpath, data = Util::DataPath();
    if (std::string path = Downloads::Instance().FindFileDeletingDamaged(file, &IsIntact); !path.empty()) {
        log::Info("SearchFilePath: {0}", path);
        return path;
    }
    // Both folders must end with a slash. For "m" and "ui/a.data", this gives the data path plus
    // "m/ui/a.data" if that file exists, else the same path below the package. Neither is checked
    // for damage here.
    return (engine::files::IsFile(data + file) ? data : Util::AppContentPath()) + file;
}

std::string FileHelper::GetAPKPath(const std::string& path) {
    const auto& folders = engine::Shared<engine::Folders>();
    // With the packaged folder "P" and the application's data "D", "P/ui/a.data" becomes
    // "D!assets/ui/a.data". A path outside the package stays as it is.
    return engine::ReplaceAll(path, folders.packaged, folders.applicationData + "!assets");
}

std::string FileHelper::GetWWWPath(const std::string& path) {
    bool packaged = path.find(engine::Shared<engine::Folders>().packaged) != path.npos;
    return packaged ? path : "file:///" + path;
}

bool FileHelper::CheckFileExist(const std::string& path, bool isFile) {
    return isFile ? engine::files::IsFile(path) : engine::files::IsFolder(path);
}

std::string FileHelper::LoadFile(const std::string& path) {
    try {
        return engine::files::ReadText(path);
    } catch (const engine::FileError&) {
        return {};
    }
}

std::vector<uint8_t> FileHelper::LoadFileBytes(const std::string& path) {
    try {
        return engine::files::ReadBytes(path);
    } catch (const engine::FileError& failure) {
        log::Error(failure.what());
        return {};
    }
}

}  // namespace QEND
