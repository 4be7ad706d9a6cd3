/*
 * Holds the changeable addresses and folders of the second updater in one shared object, and
 * builds the paths from them anew at each call. Accessors that return a non-const reference also
 * serve to set a value, which later calls then use. The paths of lists and bundles on this device
 * contain the resource version, so asking for one of them may be what settles that version.
 */
#include "res/BundleCommon.h"

#include <chrono>
#include <cmath>

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "res/ResSetting.h"

namespace Bundle {
namespace {

namespace log = QEND::log;

struct Values {
    // Read from the settings when this object is first created; a missing setting leaves it empty.
    std::string rootUrl = Setting("RootUrl");
    std::string rootUrlVersion = "1.0.0";
    std::string versionFile = "Version.txt";
    std::string baseUrl;
    std::string streamPath = engine::Shared<engine::Folders>().packaged;
    // Empty means not settled yet; ResVersion fills it on its first call.
    std::string resVersion;

    static std::string Setting(const char* key) {
        return QEND::ResSetting::Instance().GetStringValue(key).value_or("");
    }
};

Values& State() { return engine::Shared<Values>(); }

std::string PathInVersionFolder(const char* name) {
    return engine::Shared<engine::Folders>().persistent + '/' + BundleCommon::ResVersion() + '/' + name;
}

}  // namespace

void BundleCommon::Describe(engine::Type<BundleCommon>& type) {
    using Self = BundleCommon;
    type.StaticProperties<&Self::RootUrl>()
        .StaticField<&Self::RootUrlVersion>("RootUrlVersion")
        .StaticField<&Self::RootUrlVersionFileName>("RootUrlVersionFileName")
        .StaticProperties<&Self::RootUrlFileName>()
        .StaticField<&Self::BaseUrl>("BaseUrl")
        .StaticProperties<&Self::RemoteUrl>()
        .StaticProperty(
            "StreamPath", &Self::StreamPath,
            +[](std::string path) {
                // The result is dropped, as the call is there for its check. It comes before the
                // assignment, so if it throws, the old folder stays in use.
                QEND::CheckedGamePath(path + '/' + MainVersionFile);
                StreamPath() = std::move(path);
            })
        .StaticProperties<&Self::ResVersion, &Self::UserVersionPath, &Self::StreamUserVersionPath,
                          &Self::StreamAssetVersionPath, &Self::UserVersionMd5FilePath>()
        .Constant("AssetBundleManifest", std::string(AssetBundleManifest))
        .Constant("BundleVersionFile", std::string(BundleVersionFile))
        .Constant("MainVersionFile", std::string(MainVersionFile))
        .Constant("VersionMD5File", std::string(VersionMD5File))
        .Constant("CsvFileRelativePath", std::string(CsvFileRelativePath))
        .Statics<&Self::GetRandomUrl>();
}

const std::string& BundleCommon::RootUrl() { return State().rootUrl; }
std::string& BundleCommon::RootUrlVersion() { return State().rootUrlVersion; }
std::string& BundleCommon::RootUrlVersionFileName() { return State().versionFile; }
// With the initial version "1.0.0" this gives "RootUrl1.0.0.txt".
std::string BundleCommon::RootUrlFileName() { return "RootUrl" + State().rootUrlVersion + ".txt"; }
std::string& BundleCommon::BaseUrl() { return State().baseUrl; }
// A base address that already ends in "/" doesn't get a second one.
std::string BundleCommon::RemoteUrl() { return BaseUrl() + (BaseUrl().ends_with('/') ? "Android" : "/Android"); }
std::string& BundleCommon::StreamPath() { return State().streamPath; }

const std::string& BundleCommon::ResVersion() {
    std::string& version = State().resVersion;
    // Once settled, the version is never empty, so the setting is consulted a single time. "1.2.3"
    // is kept, while an empty value, ".." and "a/b" become "0.0.0".
    if (version.empty()) {
        version = Values::Setting("resversion");
        if (version.empty()) log::Info("ReSetting contains no key:resversion");
        // The version becomes a folder's name, and a website may have set it.
        if (version.empty() || version.starts_with('.') || version.find('/') != version.npos) version = "0.0.0";
        log::Info("res version:" + version);
    }
    return version;
}

// Gives "<persistent>/<version>/Out/ABList". The slash belongs to the argument because the list's
// name is appended directly.
std::string BundleCommon::UserVersionPath() { return PathInVersionFolder("Out/") + MainVersionFile; }
std::string BundleCommon::StreamUserVersionPath() { return PathInVersionFolder("Inner/") + MainVersionFile; }
std::string BundleCommon::StreamAssetVersionPath() {
    // The package holds its list compressed, so the file is "ABList_Compress" there, while the
    // unpacked copy under "Inner" has no suffix.
    return StreamPath() + '/' + MainVersionFile + std::string(CompressedSuffix);
}
std::string BundleCommon::UserVersionMd5FilePath() { return PathInVersionFolder(VersionMD5File); }

std::string BundleCommon::DownloadedFolder() { return PathInVersionFolder("Out"); }
std::string BundleCommon::UnpackedFolder() { return PathInVersionFolder("Inner"); }
std::string BundleCommon::DownloadedPath(const std::string& relativePath) {
    return engine::files::SafeJoin(PathInVersionFolder("Out"), relativePath);
}
std::string BundleCommon::UnpackedPath(const std::string& relativePath) {
    return engine::files::SafeJoin(PathInVersionFolder("Inner"), relativePath);
}

std::string BundleCommon::GetRandomUrl() {
    std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    // Seconds since the clock's epoch, rounded to the nearest: 1000.6 gives "?1001". The leading
    // "?" makes it a query, to be put right behind an address.
    return '?' + std::to_string(std::llrint(now.count()));
}

}  // namespace Bundle
