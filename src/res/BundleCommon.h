// The addresses of the second updater's server, and the paths of its lists and bundles on this device:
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
    static constexpr std::string_view CompressedSuffix = "_Compress";

    static void Describe(engine::Type<BundleCommon>& type);

    // The website that names the server with the bundles. Ends in "/".
    static const std::string& RootUrl();
    static std::string& RootUrlVersion();
    static std::string& RootUrlVersionFileName();
    static std::string RootUrlFileName();
    // The server with the bundles; empty until the website has named it.
    static std::string& BaseUrl();
    static std::string RemoteUrl();
    // The folder of the package.
    static std::string& StreamPath();

    static const std::string& ResVersion();
    // The list of the downloaded bundles.
    static std::string UserVersionPath();
    // The list of the package's bundles, unpacked.
    static std::string StreamUserVersionPath();
    // The list of the package's bundles, as it is in the package.
    static std::string StreamAssetVersionPath();
    static std::string UserVersionMd5FilePath();

    // Returns something that differs each time. Added to an address, it keeps caches on the way from answering.
    static std::string GetRandomUrl();

    static std::string DownloadedFolder();
    static std::string UnpackedFolder();
    // Return the path of a bundle by its relative path. Throw FileError when it would lie outside these folders.
    static std::string DownloadedPath(const std::string& relativePath);
    static std::string UnpackedPath(const std::string& relativePath);
};

}  // namespace Bundle
