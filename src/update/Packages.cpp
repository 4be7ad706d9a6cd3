#include "update/Packages.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <vector>

#include "engine/io/Files.h"
#include "update/Transfer.h"
#include "update/ZipHelper.h"

namespace QEND {

void FlushToDisk(const std::string& folder) {
    int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    bool written = handle >= 0 && syncfs(handle) == 0;
    int failure = errno;
    if (handle >= 0) close(handle);
    if (!written) throw engine::FileError("write", folder, failure);
}

void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& folder,
                   const std::stop_token& stop) {
    CheckDigest(archive, md5);
    engine::files::DeleteFolder(folder);
    engine::files::CreateFolder(folder);
    ZipHelper::Unpack(archive, folder, stop);
    FlushToDisk(folder);
}

void MoveIn(const std::string& from, const std::string& to, const std::string& last) {
    if (engine::files::IsFile(to)) engine::files::Delete(to);  // what was a file is a folder now
    engine::files::CreateFolder(to);
    std::vector<std::string> names = engine::files::List(from);
    std::ranges::stable_partition(names, [&](const std::string& name) { return name != last; });
    for (const std::string& name : names) {
        std::string source = from + '/' + name, target = to + '/' + name;
        if (engine::files::IsFolder(source)) {
            MoveIn(source, target);
        } else {
            if (engine::files::IsFolder(target)) engine::files::DeleteFolder(target);
            engine::files::Rename(source, target);
        }
    }
    engine::files::DeleteFolder(from);
}

}  // namespace QEND
