/*
 * Reads, writes, lists and checks whole files and folders, and turns error codes and errno into
 * FileError. Plain reads and writes go through File, while WriteAtomically fills an UnfinishedCopy
 * beside the target and renames it only once its content is on the disk. SafeJoin checks a path
 * first as text and then against the links on the disk. The functions share no state of their own,
 * only the file system.
 */
#include "engine/io/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <system_error>
#include <utility>

#include "engine/io/File.h"
#include "engine/text/Encoding.h"

namespace engine::files {
namespace {

namespace fs = std::filesystem;

void ThrowIfFailed(const std::error_code& error, std::string_view action, std::string_view path) {
    if (error) throw FileError(action, path, error.value());
}

// For a file of 100 bytes the buffer has 101, so a read that leaves room proves the end. If the
// file has grown meanwhile, the full buffer doubles to 202 and reading goes on. The extra byte
// also keeps the size above 0, without which doubling would get nowhere.
template <class Content>
Content ReadWhole(const std::string& path) {
    File file(path, File::Mode::Read);
    // One byte more than the file says, so that the first read already meets the end.
    Content content(static_cast<size_t>(file.Length()) + 1, 0);
    size_t size = 0;
    while (true) {
        size += file.Read({reinterpret_cast<uint8_t*>(content.data()) + size, content.size() - size});
        if (size < content.size()) break;
        content.resize(content.size() * 2);
    }
    content.resize(size);
    return content;
}

// Removes slashes at the end. With one, the path of a link means the folder that the link leads to, and a path has one
// more, empty part when it is compared.
std::string WithoutEndSlash(const std::string& path) { return path.substr(0, path.find_last_not_of('/') + 1); }

// Compares whole parts of the paths, not letters: /a/bc is not below /a/b. A folder counts as
// below itself.
bool IsBelow(const fs::path& folder, const fs::path& path) {
    return std::mismatch(folder.begin(), folder.end(), path.begin(), path.end()).first == folder.end();
}

// An unfinished copy has the name of its file with this and the number of the writing thread behind it. Nobody else
// uses such names, so `DeleteUnfinishedCopiesOf` may delete them.
constexpr std::string_view unfinishedSuffix = ".unfinished";

// A new copy of a file, which is written beside it. The destructor deletes the copy, unless MoveTo has put it in place.
class UnfinishedCopy {
public:
    explicit UnfinishedCopy(const std::string& target)
        // The thread's number keeps two writers of one file apart, also in two processes.
        : path_(target + std::string(unfinishedSuffix) + std::to_string(gettid())),
          handle_(open(path_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666)) {
        // The destructor doesn't run after a throw here, and there is no handle to close.
        if (handle_ < 0) throw FileError("write", path_, errno);
    }
    UnfinishedCopy(const UnfinishedCopy&) = delete;
    UnfinishedCopy& operator=(const UnfinishedCopy&) = delete;
    // Each member tells what is left to do: handle_ is -1 once MoveTo has closed it, and path_ is
    // empty once the rename has worked. After a failed rename the copy is therefore still deleted.
    ~UnfinishedCopy() {
        if (handle_ >= 0) close(handle_);
        if (!path_.empty()) unlink(path_.c_str());
    }

    void Write(std::span<const uint8_t> bytes) {
        while (!bytes.empty()) {
            // The system may take only a part of the bytes, or none if a signal interrupts it, so
            // the loop goes on with the rest.
            ssize_t count = write(handle_, bytes.data(), bytes.size());
            if (count < 0 && errno == EINTR) continue;
            if (count < 0) throw FileError("write", path_, errno);
            bytes = bytes.subspan(static_cast<size_t>(count));
        }
    }

    void MoveTo(const std::string& target) {
        // fsync has to come before the rename, or a power cut could leave the new name with
        // content that never reached the disk. The handle is set to -1 before the result of close
        // is known, so that it is never closed twice.
        if (fsync(handle_) != 0 || close(std::exchange(handle_, -1)) != 0) throw FileError("write", path_, errno);
        Rename(path_, target);
        path_.clear();
    }

private:
    std::string path_;
    int handle_;
};

}  // namespace

bool IsFile(const std::string& path) {
    // stat follows links, so a link to a file counts as one, and a broken link as neither file nor
    // folder.
    struct stat status;
    return stat(path.c_str(), &status) == 0 && !S_ISDIR(status.st_mode);
}

bool IsFolder(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

std::string SafeJoin(const std::string& folder, std::string_view path) {
    // Slashes at the front must go, since joining an absolute path would replace the folder.
    // Normalizing turns "a/../b" into "b", which is fine, and "a/../../b" into "../b", which the
    // check of the first part refuses.
    fs::path relative = fs::path(path.substr(std::min(path.find_first_not_of('/'), path.size()))).lexically_normal();
    fs::path joined = fs::path(folder) / relative;
    bool isInside = path.find('\0') == path.npos && (relative.empty() || *relative.begin() != "..");
    if (isInside) {
        std::error_code error;
        // Both sides are resolved, since the folder may itself be reached through a link. The weak
        // form accepts parts that don't exist yet, so paths for new files pass too.
        fs::path root = fs::weakly_canonical(WithoutEndSlash(folder), error);
        ThrowIfFailed(error, "find", folder);
        fs::path target = fs::weakly_canonical(joined, error);
        // Another thread may have deleted a part of the path just now.
        if (error == std::errc::no_such_file_or_directory) target = fs::weakly_canonical(joined, error);
        ThrowIfFailed(error, "find", joined.native());
        // A link to a missing file can't be resolved, yet writing to it would create that file.
        isInside = IsBelow(root, target) && (!fs::is_symlink(joined) || fs::exists(joined));
    }
    if (!isInside) throw FileError(std::string("path leaves the folder ").append(folder).append(": ").append(path));
    return joined;
}

std::vector<std::string> List(const std::string& folder) {
    std::error_code error;
    std::vector<std::string> names;
    for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator();
         entry.increment(error))
        names.push_back(entry->path().filename());
    // The loop also stops on an error, so only this check tells a failure from the end of the
    // folder.
    ThrowIfFailed(error, "list", folder);
    std::sort(names.begin(), names.end());
    return names;
}

void CreateFolder(const std::string& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    ThrowIfFailed(error, "create the folder", folder);
}

void DeleteFolder(const std::string& folder) {
    std::error_code error;
    fs::remove_all(WithoutEndSlash(folder), error);
    ThrowIfFailed(error, "delete the folder", folder);
}

void Delete(const std::string& path) {
    // A missing file is no failure, also if another thread deletes it just before.
    if (unlink(path.c_str()) != 0 && errno != ENOENT) throw FileError("delete", path, errno);
}

void Copy(const std::string& from, const std::string& to) {
    std::error_code error;
    fs::copy_file(from, to, fs::copy_options::overwrite_existing, error);
    // Together with the path this reads "cannot copy a to b: ..."; Rename builds its message in
    // the same way.
    ThrowIfFailed(error, "copy " + from + " to", to);
}

void Rename(const std::string& from, const std::string& to) {
    if (std::rename(from.c_str(), to.c_str()) != 0) throw FileError("rename " + from + " to", to, errno);
}

int64_t Length(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) throw FileError("measure", path, errno);
    return status.st_size;
}

std::vector<uint8_t> ReadBytes(const std::string& path) { return ReadWhole<std::vector<uint8_t>>(path); }

std::string ReadText(const std::string& path) {
    std::string text = ReadWhole<std::string>(path);
    // The difference in size is the length of the mark, and 0 without one, so then nothing is
    // erased.
    text.erase(0, text.size() - WithoutByteOrderMark(text).size());
    return text;
}

std::vector<std::string> ReadLines(const std::string& path) {
    std::string text = ReadText(path);
    std::vector<std::string> lines;
    for (size_t start = 0; start < text.size();) {
        // For "a\r\nb" the first end is 1, and CRLF moves the start to 3. The second end is the
        // size, 4, and the start becomes 5, which stops the loop. A line end at the very end of
        // the text adds no empty line.
        size_t end = std::min(text.find_first_of("\r\n", start), text.size());
        lines.push_back(text.substr(start, end - start));
        start = end + (text.compare(end, 2, "\r\n") == 0 ? 2 : 1);
    }
    return lines;
}

void Write(const std::string& path, std::span<const uint8_t> bytes) {
    // Opening empties the file at once, so a failure after this leaves it cut short;
    // WriteAtomically avoids that.
    File file(path, File::Mode::Write);
    file.Write(bytes);
    file.Close();
}

void Write(const std::string& path, std::string_view text) { Write(path, BytesOf(text)); }

void Append(const std::string& path, std::string_view text) {
    File file(path, File::Mode::Append);
    file.Write(text);
    file.Close();
}

void WriteAtomically(const std::string& path, std::span<const uint8_t> bytes) {
    // If anything throws, the destructor removes the copy and the old file stays. The file that
    // takes its place is a new one: it doesn't take over the old permissions, and a link at `path`
    // is itself replaced.
    UnfinishedCopy file(path);
    file.Write(bytes);
    file.MoveTo(path);
}

void WriteAtomically(const std::string& path, std::string_view text) { WriteAtomically(path, BytesOf(text)); }

void DeleteUnfinishedCopiesOf(const std::string& path) {
    // Made absolute, since a bare file name has no parent folder that could be listed.
    const fs::path file = fs::absolute(path);
    const std::string start = file.filename().string() + std::string(unfinishedSuffix);
    std::error_code error;
    for (fs::directory_iterator entry(file.parent_path(), error); !error && entry != fs::directory_iterator();
         entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        // Only digits may follow the suffix: "save.unfinished123" goes, "save.unfinished.txt"
        // stays.
        if (name.starts_with(start) && name.find_first_not_of("0123456789", start.size()) == name.npos)
            unlink(entry->path().c_str());
    }
}

void SyncWholeDisk(const std::string& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool isSafe = handle >= 0 && syncfs(handle) == 0;
    // Kept before close, which may overwrite errno.
    const int error = errno;
    if (handle >= 0) close(handle);
    if (!isSafe) throw FileError("save", folder, error);
}

}  // namespace engine::files
