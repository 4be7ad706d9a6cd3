// Finds the bundle that has the asset at a path, and the file of that bundle.
#pragma once

#include <string>
#include <vector>

#include "engine/type/Type.h"

namespace QEND {

class FileHelper {
public:
    static void Describe(engine::Type<FileHelper>& type);

    // Registers a big bundle. It has all assets whose path contains its name.
    static void AddBigBundleName(const std::string& name);
    // Returns the name of the big bundle for this path, or the path itself when there is none.
    static std::string CheckInBigBundles(const std::string& path);
    // Returns the bundle of the asset at this path. The name of a bundle is returned as it is, in lower case.
    static std::string CheckBundleName(const std::string& path);

    // Returns the file of a bundle: from the current update, else from a downloaded part of the game, else from the
    // package, even if it isn't there. Empty when no manifest lists the bundle. A damaged download is deleted, and the
    // updater downloads it again.
    static std::string SearchFilePath(const std::string& manifest, const std::string& subpath);
    // Returns whether a downloaded bundle is undamaged. The first call reads the whole file, so that damage is found
    // before the game relies on this copy in place of the packaged one.
    static bool IsIntact(const std::string& path);
    // Has a thread check files that were just downloaded or found, so that IsIntact can answer quickly when the game
    // needs them. There may be files among them that are no bundles.
    static void StartIntactChecks(const std::vector<std::string>& paths);
    // Returns the address by which the engine opens a path of the package.
    static std::string GetAPKPath(const std::string& path);
    // Returns the address by which the engine opens a path.
    static std::string GetWWWPath(const std::string& path);

    // Scripts can use this and the functions below only in the game's own folders.
    static bool CheckFileExist(const std::string& path, bool isFile);
    // Returns the file's text; empty when it can't be read.
    static std::string LoadFile(const std::string& path);
    // Returns the file's bytes; empty, with an error in the log, when it can't be read.
    static std::vector<uint8_t> LoadFileBytes(const std::string& path);
};

}  // namespace QEND
