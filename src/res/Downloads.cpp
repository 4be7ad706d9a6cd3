/*
 * Decides which downloaded files the game may use, from text records kept beside them. The records
 * are read lazily: queries go through ReadRecordsIfNeeded, which reads again when the data path
 * differs from the one remembered in m_folder. A folder whose record starts with another program
 * version is set aside, and its files are not offered. When a file proves damaged, the record is
 * changed first and the file is deleted afterwards.
 */
#include "res/Downloads.h"

#include <algorithm>

#include "config/ClientSetting.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "res/FileHelper.h"

namespace QEND {
namespace {

namespace files = engine::files;

// One line for each package: id, type and m_nUrl, separated by commas, such as "7,2,abc".
constexpr const char* packageRecord = "/LoadedPackages.ver";
// This record has the program's version first, then the digest of each package.
constexpr const char* digestRecord = "/Digests.ver";

std::vector<std::string> ReadLinesIfExists(const std::string& file) {
    std::vector<std::string> lines;
    // A file that can't be read gives no lines, so callers treat it like a missing one.
    engine::RunAndLogFailure(file, [&] {
        if (files::IsFile(file)) lines = files::ReadLines(file);
    });
    return lines;
}

// Returns whether all files of the list are there: the player or a cleaning program may have deleted some. Those that
// exist are checked for damage in the background.
bool CheckListedFiles(const std::string& folder, const std::string& list) {
    if (!files::IsFile(folder + list)) return false;  // without the list, nobody knows which files belong to it
    std::vector<std::string> paths = ReadLinesIfExists(folder + list);
    // Lines of a list begin with "/", so the folder goes in front without a separator.
    for (std::string& path : paths) path.insert(0, folder);
    FileHelper::StartIntactChecks(paths);
    return std::ranges::all_of(paths, &files::IsFile);
}

// Whether the folder holds only its record. Nothing was downloaded then: the packaged content has the recorded version.
bool HasOnlyRecord(const std::string& folder) { return files::List(folder).size() == 1; }

}  // namespace

Downloads& Downloads::Instance() { return engine::Shared<Downloads>(); }

const std::string& Downloads::ProgramVersion() {
    // An empty version means that it hasn't been read yet. The flag stops recursion: reading the
    // settings may search for a file, and that search would need the version again. After a
    // failure the version stays empty, and the next call tries again.
    if (!m_programVersion.empty() || m_isReadingSettings) return m_programVersion;
    m_isReadingSettings = true;
    engine::RunAndLogFailure("the program's version", [&] {
        auto packaged = engine::New<ClientSetting>();
        packaged->ReLoadClientSettingData();
        m_programVersion = packaged->GetStringValue("version").value_or("");
    });
    m_isReadingSettings = false;
    return m_programVersion;
}

void Downloads::ReadRecordsIfNeeded() {
    const std::string folder = Util::DataPath();
    if (m_folder == folder) return;
    // Set before the records are read, because IsOfThisVersion and ReadPackageRecords build their
    // paths from it.
    m_folder = folder;
    m_contentVersion = 0;
    m_packages = {};
    m_otherVersionFolders.clear();

    std::vector<std::string> lines = ReadLinesIfExists(folder + ContentFolder + '/' + ContentRecord), fields;
    // "1.5,1001" gives the fields "1.5" and "1001". If the program's version is 1.5 and the listed
    // files exist, the content version becomes 1001; otherwise it stays 0.
    if (!lines.empty()) fields = engine::Split(std::string(engine::Trim(lines[0])), ',');
    if (!IsOfThisVersion(ContentFolder, fields))
        m_otherVersionFolders.push_back(ContentFolder);
    else if (fields.size() > 1 &&
             (HasOnlyRecord(folder + ContentFolder) || CheckListedFiles(folder + ContentFolder, ContentFiles)))
        m_contentVersion = engine::ParseOr<int32_t>(fields[1], 0);
    ReadPackageRecords();
}

// Returns whether this version of the program has filled the folder: the record begins with its version. A folder
// without a record may come from any version.
bool Downloads::IsOfThisVersion(const char* folder, const std::vector<std::string>& record) {
    return record.empty() ? !files::IsFolder(m_folder + folder) : record[0] == ProgramVersion();
}

void Downloads::ReadPackageRecords() {
    const std::string folder = m_folder + PackageFolder;
    std::vector<std::string> digests = ReadLinesIfExists(folder + digestRecord);
    // The packages stay empty here, so HasPackage answers false for each of them until they are
    // downloaded again.
    if (!IsOfThisVersion(PackageFolder, digests)) return m_otherVersionFolders.push_back(PackageFolder);
    for (const std::string& line : ReadLinesIfExists(folder + packageRecord)) {
        std::vector<std::string> fields = engine::Split(std::string(line), ',');
        if (fields.size() < 3) continue;
        auto id = engine::TryParse<int32_t>(fields[0]), type = engine::TryParse<int32_t>(fields[1]);
        if (id && type) m_packages[*id] = {*id, *type, fields[2]};
    }
    // "7,ab12" gives package 7 the digest "ab12". A line without a comma, such as the version at
    // the top, is skipped, and so is a digest whose package isn't in the other record.
    for (const std::string& line : digests) {
        size_t comma = line.find(',');
        auto package = m_packages.find(engine::ParseOr<int32_t>(line.substr(0, comma), 0));
        if (comma != line.npos && package != m_packages.end()) package->second.digest = line.substr(comma + 1);
    }
    for (auto& [id, package] : m_packages) {
        // This text stands in for a digest, so that HasPackage finds no match and the package is
        // fetched again. It is also written out with the next change of the records, and then
        // lasts until AddPackageRecord replaces the entry.
        if (!CheckListedFiles(folder, PackageFileListName(id))) package.digest = "incomplete";
    }
}

int32_t Downloads::DownloadedContentVersion() {
    ReadRecordsIfNeeded();
    return m_contentVersion;
}

std::vector<std::string> Downloads::OtherVersionFolderNames() {
    ReadRecordsIfNeeded();
    return m_otherVersionFolders;
}

// An unknown digest matches whatever is published, so such a package isn't downloaded again just
// for lacking one.
bool Downloads::HasPackage(int32_t id, const std::string& publishedDigest) {
    ReadRecordsIfNeeded();
    auto found = m_packages.find(id);
    return found != m_packages.end() &&
           (found->second.digest.empty() || engine::EqualIgnoringCase(found->second.digest, publishedDigest));
}

void Downloads::AddPackageRecord(const CLoadedPackageInfo& package) {
    // Without this, the write below could replace the records on disk with this one package and
    // lose the others.
    ReadRecordsIfNeeded();
    m_packages[package.m_nID] = package;
    WritePackageRecords();
    // Called only to start the background checks of the new files; the result isn't needed.
    CheckListedFiles(m_folder + PackageFolder, PackageFileListName(package.m_nID));
}

std::vector<int32_t> Downloads::DownloadedPackageIds() {
    ReadRecordsIfNeeded();
    std::vector<int32_t> ids;
    for (const auto& entry : m_packages) ids.push_back(entry.first);
    return ids;
}

// Doesn't read the records itself, so they must have been read before, for example by
// DownloadedPackageIds. Otherwise the write would store an incomplete set.
void Downloads::RemovePackageRecord(int32_t id) {
    m_packages.erase(id);
    WritePackageRecords();
}

void Downloads::WritePackageRecords() {
    std::string digests = ProgramVersion() + '\n', packages;
    for (const auto& [id, loaded] : m_packages) {
        digests += std::to_string(id) + ',' + loaded.digest + '\n';
        packages += std::to_string(id) + ',' + std::to_string(loaded.m_nType) + ',' + loaded.m_nUrl + '\n';
    }
    // The digests go first: if the second write fails, a newly added package has a digest but no
    // entry, and ReadPackageRecords ignores it.
    for (const auto& [record, text] : {std::pair(digestRecord, digests), std::pair(packageRecord, packages)}) {
        EnsureFileCanBeCreated(m_folder + PackageFolder + record);
        files::WriteAtomically(m_folder + PackageFolder + record, text);
    }
}

// Writes a record such as "1.5,0". The folder still belongs to this version, but its content
// counts as not downloaded.
void Downloads::ClearContentRecord() {
    files::WriteAtomically(m_folder + ContentFolder + '/' + ContentRecord, FormatContentRecord(0));
    m_contentVersion = 0;
}

void Downloads::RemoveSuspectPackageRecords(const std::string& damagedPath) {
    std::vector<int32_t> damaged = DownloadedPackageIds();
    // Keeps only the packages whose list has the file. The slash is added because "ui/a.data" is
    // listed as "/ui/a.data".
    std::erase_if(damaged, [&](int32_t id) {
        return !engine::Contains(ReadLinesIfExists(m_folder + PackageFolder + PackageFileListName(id)),
                                 '/' + damagedPath);
    });
    for (int32_t id : damaged.empty() ? DownloadedPackageIds() : damaged) m_packages.erase(id);
    WritePackageRecords();
}

std::string Downloads::PackageFileListName(int32_t id) { return "/package_" + std::to_string(id) + ".files"; }

std::string Downloads::FindFileDeletingDamaged(const std::string& relativePath,
                                               const std::function<bool(const std::string& file)>& isIntact) {
    // While ProgramVersion reads the settings, no download is offered, so that it gets the
    // packaged ones.
    if (m_isReadingSettings) return {};
    ReadRecordsIfNeeded();
    // Newer content comes before packages. After a damaged file in the first folder, the second
    // one may still have a good copy.
    for (const char* folder : {ContentFolder, PackageFolder}) {
        std::string file = m_folder + folder + '/' + relativePath;
        if (engine::Contains(m_otherVersionFolders, folder) || !files::IsFile(file)) continue;
        if (isIntact(file)) return file;
        engine::RunAndLogFailure(file, [&] {
            // Compared as text, since comparing the two pointers would compare addresses.
            if (std::string_view(folder) == ContentFolder)
                ClearContentRecord();
            else
                RemoveSuspectPackageRecords(relativePath);
            files::Delete(file);
        });
    }
    return {};
}

void ForceCreateParentFolder(const std::string& path) {
    const std::string folder = files::FolderOf(path);
    // Climbs until it meets an existing folder, deleting files on the way. For "/data/x/y/f" with
    // a file at "/data/x", it passes "/data/x/y", deletes "/data/x" and stops at "/data"; then the
    // missing folders are created.
    for (std::string ancestor = folder; !ancestor.empty() && !files::IsFolder(ancestor);
         ancestor.resize(ancestor.rfind('/'))) {
        if (files::IsFile(ancestor)) files::Delete(ancestor);
    }
    files::CreateFolder(folder);
}

void EnsureFileCanBeCreated(const std::string& path) {
    ForceCreateParentFolder(path);
    // The folder is deleted with all that is in it.
    if (files::IsFolder(path)) files::DeleteFolder(path);
}

}  // namespace QEND
