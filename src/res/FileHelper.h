// Which bundle holds the asset at a path, and where that bundle's file lies.
#pragma once

#include <string>
#include <vector>

#include "engine/type/Type.h"

namespace QEND {

class FileHelper {
public:
    static void Describe(engine::Type<FileHelper>& type);

    // Big bundles hold everything whose path has their name in it.
    static void AddBigBundleName(const std::string& name);
    // The first such name in the path, else the path itself.
    static std::string CheckInBigBundles(const std::string& path);
    // The bundle of the asset at this path; the name of a bundle stays.
    static std::string CheckBundleName(const std::string& path);

    // The file of a bundle: from the current update, else from a downloaded part of the game, else from the package,
    // whether it is there or not. Empty when no manifest lists the bundle. A damaged download is dropped, and the
    // updater asks for it again.
    static std::string SearchFilePath(const std::string& manifest, const std::string& subpath);
    // Whether a downloaded bundle is whole; the first question reads all of it. Damage that only shows later would keep
    // the packaged copy from serving.
    static bool IsSound(const std::string& path);
    // Has a thread read files that have just come or been found, so that IsSound knows the answer by the time the game
    // needs them. Those that are no bundles may be among them.
    static void CheckAhead(const std::vector<std::string>& paths);
    // The addresses by which the engine opens a path of the package and any other file.
    static std::string GetAPKPath(const std::string& path);
    static std::string GetWWWPath(const std::string& path);

    // Scripts reach files only in the game's own folders.
    static bool CheckFileExist(const std::string& path, bool isFile);
    // Both are empty when the file cannot be read; only the second says why.
    static std::string LoadFile(const std::string& path);
    static std::vector<uint8_t> LoadFileBytes(const std::string& path);
};

}  // namespace QEND
