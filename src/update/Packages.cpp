/*
 * Installs and removes packages that share one folder. UnpackPackage fills a separate folder, from
 * which InstallPackage moves the files into the shared one. A list per package names its files;
 * comparing these lists shows what an update or UninstallPackage may delete without taking a file
 * from another package.
 */
#include "update/Packages.h"

#include <algorithm>
#include <set>
#include <vector>

#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "res/Downloads.h"
#include "update/Transfer.h"
#include "update/ZipHelper.h"

namespace QEND {
namespace {

namespace files = engine::files;
using Paths = std::set<std::string>;

constexpr std::string_view listSuffix = ".files";

std::string FileListPath(int32_t id, const std::string& folder) { return folder + Downloads::PackageFileListName(id); }

Paths ReadPaths(const std::string& list) {
    // A package that was never installed has no list and thus nothing outdated.
    if (!files::IsFile(list)) return {};
    std::vector<std::string> lines = files::ReadLines(list);
    return {lines.begin(), lines.end()};
}

void CollectPaths(const std::string& folder, const std::string& subfolder, Paths& paths) {
    for (const std::string& name : files::List(folder + subfolder)) {
        // Paths are relative to `folder` and begin with a slash, such as "/ui/a.png", so the lists
        // of different packages can be compared as text.
        const std::string path = subfolder + '/' + name;
        if (files::IsFolder(folder + path))
            CollectPaths(folder, path, paths);
        else
            paths.insert(path);
    }
}

// Deletes files, except those that another package has, too.
void DeleteUnsharedFiles(Paths paths, const std::string& folder, const std::string& ownList) {
    for (const std::string& name : files::List(folder)) {
        const std::string other = folder + '/' + name;
        // The package's own list is skipped, as it would protect the very files that shall go.
        if (!name.ends_with(listSuffix) || other == ownList) continue;
        for (const std::string& path : ReadPaths(other)) paths.erase(path);
    }
    for (const std::string& path : paths) {
        // One line of the list may be damaged; the other files are deleted nevertheless.
        engine::RunAndLogFailure(ownList, [&] {
            const std::string file = files::SafeJoin(folder, path);
            // Also passes over the line for a folder that an interrupted InstallPackage leaves in
            // the list.
            if (files::IsFile(file)) files::Delete(file);
        });
    }
}

}  // namespace

void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& replacedFolder,
                   const std::stop_token& stop) {
    // Checked before the folder is deleted, so a damaged archive doesn't cost the earlier content.
    CheckDigest(archive, md5);
    files::DeleteFolder(replacedFolder);
    files::CreateFolder(replacedFolder);
    ZipHelper::Unpack(archive, replacedFolder, stop);
    files::SyncWholeDisk(replacedFolder);
}

void MergeFolder(const std::string& from, const std::string& to, const std::string& movedLast) {
    if (files::IsFile(to)) files::Delete(to);  // a file of this name has become a folder
    files::CreateFolder(to);
    std::vector<std::string> names = files::List(from);
    // Puts `movedLast` at the end and keeps the order of the rest. The name counts on this level
    // alone; it is not passed on to subfolders.
    std::ranges::stable_partition(names, [&](const std::string& name) { return name != movedLast; });
    for (const std::string& name : names) {
        std::string source = from + '/' + name, target = to + '/' + name;
        if (files::IsFolder(source)) {
            MergeFolder(source, target);
        } else {
            EnsureFileCanBeCreated(target);
            files::Rename(source, target);
        }
    }
    files::DeleteFolder(from);
}

std::string ListFilesBelow(const std::string& folder) {
    Paths paths;
    CollectPaths(folder, "", paths);
    std::string lines;
    for (const std::string& path : paths) lines += path + '\n';
    return lines;
}

// Deletes what the new version no longer has, then moves the new files in. With "/a" and "/b" in
// the old list and "/b" and "/c" in the new one, "/a" is deleted unless another package lists it.
// `unpackedSubfolder` must lie below `packagesFolder`, because its relative path is cut out by
// length.
void InstallPackage(int32_t id, const std::string& unpackedSubfolder, const std::string& packagesFolder) {
    const std::string list = FileListPath(id, packagesFolder);
    const std::string lines = ListFilesBelow(unpackedSubfolder);
    // Must be read before the list is overwritten below.
    Paths outdated = ReadPaths(list);
    for (std::string_view path : engine::Split(std::string_view(lines), '\n')) outdated.erase(std::string(path));
    DeleteUnsharedFiles(std::move(outdated), packagesFolder, list);
    EnsureFileCanBeCreated(list);
    // Until all files are in place, the list also names something that is no file. If the game ends meanwhile, the
    // package counts as incomplete, whatever was recorded of an earlier version.
    files::WriteAtomically(list, lines + unpackedSubfolder.substr(packagesFolder.size()) + '\n');
    MergeFolder(unpackedSubfolder, packagesFolder);
    // Written after the merge, this list without the extra line marks the package as complete.
    files::WriteAtomically(list, lines);
}

void UninstallPackage(int32_t id, const std::string& packagesFolder) {
    const std::string list = FileListPath(id, packagesFolder);
    DeleteUnsharedFiles(ReadPaths(list), packagesFolder, list);
    // The list goes last: if the game ends before, it still names the files, and the removal can
    // be repeated.
    files::Delete(list);
}

}  // namespace QEND
