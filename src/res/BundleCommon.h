// Where the second updater finds its server, and where its lists and bundles lie on this device:
//
//     <persistent>/<ResVersion>/Out/...    what was downloaded
//     <persistent>/<ResVersion>/Inner/...  what came with the package, unpacked
//
// A compressed file is called like the unpacked one, with "_Compress" at the end.
#pragma once

#include <string>
#include <string_view>

#include "engine/type/Type.h"

namespace Bundle {

struct BundleCommon {
    static constexpr const char* AssetBundleManifest = "assetbundle";
    static constexpr const char* BundleVersionFile = "BundleVersionFile";
    static constexpr const char* MainVersionFile = "ABList";
    static constexpr const char* VersionMD5File = "VersionMd5File.txt";
    static constexpr const char* CsvFileRelativePath = "/GameConfig";
    static constexpr std::string_view Compressed = "_Compress";

    static void Describe(engine::Type<BundleCommon>& type);

    // The site that tells which server has the bundles; ends in "/".
    static const std::string& RootUrl();
    static std::string& RootUrlVersion();
    static std::string& RootUrlVersionFileName();
    static std::string RootUrlFileName();
    // The bundles' server, empty until the site has told it.
    static std::string& BaseUrl();
    static std::string RemoteUrl();
    // The packaged folder.
    static std::string& StreamPath();

    static const std::string& ResVersion();
    // The lists: of what was downloaded, of what came with the package, and the latter as it was packaged.
    static std::string UserVersionPath();
    static std::string StreamUserVersionPath();
    static std::string StreamAssetVersionPath();
    static std::string UserVersionMd5FilePath();

    // Keeps caches on the way from answering.
    static std::string GetRandomUrl();

    static std::string OutFolder();
    static std::string InnerFolder();
    // A bundle by its relative path. Throws FileError for one that would lie elsewhere.
    static std::string OutPath(const std::string& relativePath);
    static std::string InnerPath(const std::string& relativePath);
};

}  // namespace Bundle
