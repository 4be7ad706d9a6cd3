// What was downloaded for this version of the program, and the records that tell it: newer content in "DirVersion",
// packages of their own in "SubPackage". The updater, and whoever finds a damaged file, change them here alone.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/text/OrderedMap.h"

namespace QEND {

struct CLoadedPackageInfo {
    int32_t m_nID = 0;
    int32_t m_nType = 0;
    std::string m_nUrl;
    std::string digest{};  // may be unknown
};

// Main thread only.
class Downloads {
public:
    static constexpr const char* ContentFolder = "DirVersion";
    static constexpr const char* PackageFolder = "SubPackage";
    static constexpr const char* ContentRecord = "resversion.ver";
    // The files in its folder, listed as those of a package.
    static constexpr const char* ContentFiles = "/Files.ver";

    static Downloads& Instance();

    // The version that the program's own settings name, whatever downloaded ones say.
    const std::string& ProgramVersion();
    // What the record of newer content says: "1.5,1001".
    std::string ContentText(int32_t version) { return ProgramVersion() + ',' + std::to_string(version); }
    // 0 when there is none, or not all of it.
    int32_t ContentVersion();

    // One that is published with another digest now is not there, nor is one that lacks a file when the game starts.
    bool HasPackage(int32_t id, const std::string& digest);
    void AddPackage(const CLoadedPackageInfo& package);
    std::vector<int32_t> Packages();
    // The list of the files that a package has brought, in the folder of packages. Its lines begin with a slash.
    static std::string FilesOf(int32_t id);
    // The record alone, once its files are gone.
    void RemovePackage(int32_t id);

    // The downloaded file with this path below one of the folders; empty when there is none. `isSound` judges it: a
    // damaged one is dropped, and the content or the package that it came with will be fetched again.
    std::string Find(const std::string& path, const std::function<bool(const std::string& file)>& isSound);

    // The folders that another version of the program has filled. They don't count, and may be deleted.
    std::vector<std::string> Foreign();
    // After a change of the folders.
    void Reread() { m_folder.clear(); }

private:
    void Read();
    bool IsOwn(const char* folder, const std::vector<std::string>& record);
    void ReadPackages();
    void WritePackages();
    void DropContent();
    // Those that list the file; all when none does, as nobody knows which one brought it.
    void DropPackagesWith(const std::string& path);

    std::string m_folder;  // that the rest was read from
    std::string m_program;
    bool m_asking = false;  // for the program's own version
    int32_t m_contentVersion = 0;
    engine::OrderedMap<int32_t, CLoadedPackageInfo> m_packages;
    std::vector<std::string> m_foreign;
};

// Both make the folder for a downloaded file, on any thread. What an older list had in the way goes: a file in the
// place of the folder, and with MakeWay also a folder in that of the file.
void MakeFolderFor(const std::string& path);
void MakeWay(const std::string& path);

}  // namespace QEND
