// Knows what was downloaded for this version of the program: newer content in the folder "DirVersion", packages in
// "SubPackage". Each folder has a record of what is in it, which only this class changes.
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
    std::string digest{};  // empty when unknown
};

// Main thread only.
class Downloads {
public:
    static constexpr const char* ContentFolder = "DirVersion";
    static constexpr const char* PackageFolder = "SubPackage";
    static constexpr const char* ContentRecord = "resversion.ver";
    // The list of the files in that folder, written like the list of a package.
    static constexpr const char* ContentFiles = "/Files.ver";

    static Downloads& Instance();

    // Returns the version in the program's own settings, whatever the downloaded settings say.
    const std::string& ProgramVersion();
    // Returns the text for the record of newer content, such as "1.5,1001".
    std::string FormatContentRecord(int32_t contentVersion) {
        return ProgramVersion() + ',' + std::to_string(contentVersion);
    }
    // Returns the version of the newer content; 0 when there is none, or when files are missing.
    int32_t DownloadedContentVersion();

    // Returns false also when the site has the package with another digest now, or when a file was missing at the start
    // of the game.
    bool HasPackage(int32_t id, const std::string& publishedDigest);
    void AddPackageRecord(const CLoadedPackageInfo& package);
    std::vector<int32_t> DownloadedPackageIds();
    // Returns the name of the list of a package's files, in the folder of packages. The name begins with "/", like each
    // line of the list.
    static std::string PackageFileListName(int32_t id);
    // Removes the package from the record. Delete its files first.
    void RemovePackageRecord(int32_t id);

    // Returns the downloaded file with this path below one of the folders; empty when there is none. `isIntact` checks
    // the file. A damaged one is deleted, and the content or the package to which it belongs will be downloaded again.
    std::string FindFileDeletingDamaged(const std::string& relativePath,
                                        const std::function<bool(const std::string& file)>& isIntact);

    // Returns the folders that another version of the program has filled. Their files aren't used, and may be deleted.
    std::vector<std::string> OtherVersionFolderNames();
    // Reads the records again at the next call. Call it after a change of the folders.
    void ReloadOnNextUse() { m_folder.clear(); }

private:
    void ReadRecordsIfNeeded();
    bool IsOfThisVersion(const char* folder, const std::vector<std::string>& record);
    void ReadPackageRecords();
    void WritePackageRecords();
    void ClearContentRecord();
    // Removes the packages that list the file, or all packages if none does, since nobody knows which one has brought
    // it.
    void RemoveSuspectPackageRecords(const std::string& damagedPath);

    std::string m_folder;  // the folder from which the fields below were read
    std::string m_programVersion;
    bool m_isReadingSettings = false;  // true while ProgramVersion reads the program's settings
    int32_t m_contentVersion = 0;
    engine::OrderedMap<int32_t, CLoadedPackageInfo> m_packages;
    std::vector<std::string> m_otherVersionFolders;
};

// Both make the folder for the file `path`, on any thread, and delete a file that stands in the place of a folder.
// EnsureFileCanBeCreated also deletes a folder that stands in the place of the file.
void ForceCreateParentFolder(const std::string& path);
void EnsureFileCanBeCreated(const std::string& path);

}  // namespace QEND
