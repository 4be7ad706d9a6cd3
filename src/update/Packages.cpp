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

std::string FileListPath(int32_t id, const std::string& folder) { return folder + Downloads::FileListName(id); }

Paths ReadPaths(const std::string& list) {
    if (!files::IsFile(list)) return {};
    std::vector<std::string> lines = files::ReadLines(list);
    return {lines.begin(), lines.end()};
}

void FindPaths(const std::string& folder, const std::string& below, Paths& paths) {
    for (const std::string& name : files::List(folder + below)) {
        const std::string path = below + '/' + name;
        if (files::IsFolder(folder + path))
            FindPaths(folder, path, paths);
        else
            paths.insert(path);
    }
}

// Deletes files, except those that another package has, too.
void DeleteFiles(Paths gone, const std::string& folder, const std::string& list) {
    for (const std::string& name : files::List(folder)) {
        const std::string other = folder + '/' + name;
        if (!name.ends_with(listSuffix) || other == list) continue;
        for (const std::string& path : ReadPaths(other)) gone.erase(path);
    }
    for (const std::string& path : gone) {
        // One line of the list may be damaged; the other files are deleted nevertheless.
        engine::RunAndLogFailure(list, [&] {
            const std::string file = files::SafeJoin(folder, path);
            if (files::IsFile(file)) files::Delete(file);
        });
    }
}

}  // namespace

void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& folder,
                   const std::stop_token& stop) {
    CheckDigest(archive, md5);
    files::DeleteFolder(folder);
    files::CreateFolder(folder);
    ZipHelper::Unpack(archive, folder, stop);
    files::SyncDisk(folder);
}

void MoveFiles(const std::string& from, const std::string& to, const std::string& last) {
    if (files::IsFile(to)) files::Delete(to);  // a file of this name has become a folder
    files::CreateFolder(to);
    std::vector<std::string> names = files::List(from);
    std::ranges::stable_partition(names, [&](const std::string& name) { return name != last; });
    for (const std::string& name : names) {
        std::string source = from + '/' + name, target = to + '/' + name;
        if (files::IsFolder(source)) {
            MoveFiles(source, target);
        } else {
            PrepareFilePlace(target);
            files::Rename(source, target);
        }
    }
    files::DeleteFolder(from);
}

std::string ListFilesBelow(const std::string& folder) {
    Paths paths;
    FindPaths(folder, "", paths);
    std::string lines;
    for (const std::string& path : paths) lines += path + '\n';
    return lines;
}

void InstallPackage(int32_t id, const std::string& unpacked, const std::string& folder) {
    const std::string list = FileListPath(id, folder);
    const std::string lines = ListFilesBelow(unpacked);
    Paths gone = ReadPaths(list);
    for (std::string_view path : engine::Split(std::string_view(lines), '\n')) gone.erase(std::string(path));
    DeleteFiles(std::move(gone), folder, list);
    PrepareFilePlace(list);
    // Until all files are in place, the list also names something that is no file. If the game ends meanwhile, the
    // package counts as incomplete, whatever was recorded of an earlier version.
    files::WriteAtomically(list, lines + unpacked.substr(folder.size()) + '\n');
    MoveFiles(unpacked, folder);
    files::WriteAtomically(list, lines);
}

void RemovePackage(int32_t id, const std::string& folder) {
    const std::string list = FileListPath(id, folder);
    DeleteFiles(ReadPaths(list), folder, list);
    files::Delete(list);
}

}  // namespace QEND
