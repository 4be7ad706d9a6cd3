#include "res/FileHelper.h"

#include <unordered_set>

#include "core/AppConst.h"
#include "core/Log.h"
#include "core/OwnPath.h"
#include "core/Util.h"
#include "engine/assets/BundleFile.h"
#include "engine/assets/BundleNames.h"
#include "engine/base/Find.h"
#include "engine/io/FileError.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "res/Downloads.h"
#include "res/LoadModule.h"

namespace QEND {
namespace {

struct BigBundles {
    std::vector<std::string> names;
};

struct SoundBundles {
    std::unordered_set<std::string> files;
};

}  // namespace

void FileHelper::Describe(engine::Type<FileHelper>& type) {
    type.Static("AddBigBundleName", &FileHelper::AddBigBundleName)
        .Static("CheckInBigBundles", &FileHelper::CheckInBigBundles)
        .Static("CheckBundleName", &FileHelper::CheckBundleName)
        .Static(
            "SearchFilePath",
            +[](const std::string& manifest, const std::string& subpath) {
                OwnPath(Util::DataPath() + manifest + "/" + subpath);  // it takes damaged files away
                return SearchFilePath(manifest, subpath);
            })
        .Static("GetAPKPath", &FileHelper::GetAPKPath)
        .Static("GetWWWPath", &FileHelper::GetWWWPath)
        .Static(
            "CheckFileExist",
            +[](const std::string& path, bool isFile) { return CheckFileExist(OwnPath(path), isFile); })
        .Static(
            "LoadFile", +[](const std::string& path) { return LoadFile(OwnPath(path)); })
        .Static(
            "LoadFileBytes", +[](const std::string& path) { return LoadFileBytes(OwnPath(path)); });
}

void FileHelper::AddBigBundleName(const std::string& name) {
    auto& names = engine::Shared<BigBundles>().names;
    if (!engine::Contains(names, name)) names.push_back(name);
}

std::string FileHelper::CheckInBigBundles(const std::string& path) {
    for (const std::string& name : engine::Shared<BigBundles>().names) {
        if (path.find(name) != path.npos) return name;
    }
    return path;
}

std::string FileHelper::CheckBundleName(const std::string& path) {
    // The rules for paths would take the last folder off a bundle's own name.
    if (path.ends_with(AppConst::ExtName)) return engine::LowerCase(path);
    return engine::BundleOf(CheckInBigBundles(path));
}

bool FileHelper::IsSound(const std::string& path) {
    auto& known = engine::Shared<SoundBundles>().files;
    if (known.contains(path)) return true;
    try {
        engine::BundleFile bundle(path);
        for (const auto& entry : bundle.Entries()) (void)bundle.Read(entry);
        known.insert(path);
        return true;
    } catch (const std::exception& failure) {
        log::Error(path + " is damaged and will be fetched again: " + failure.what());
        return false;
    }
}

std::string FileHelper::SearchFilePath(const std::string& manifest, const std::string& subpath) {
    auto loads = LoadModule::Instance();
    if (loads && !loads->ManifestHasBundleInfo(subpath)) {
        log::Warning("SearchFilePath: null");
        return {};
    }
    const std::string file = manifest + "/" + subpath, data = Util::DataPath();
    if (std::string path = Downloads::Instance().Find(file, &IsSound); !path.empty()) {
        log::Info("SearchFilePath: {0}", path);
        return path;
    }
    return (engine::files::IsFile(data + file) ? data : Util::AppContentPath()) + file;
}

std::string FileHelper::GetAPKPath(const std::string& path) {
    const auto& folders = engine::Shared<engine::Folders>();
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
