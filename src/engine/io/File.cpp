/*
 * Wraps a buffered C stream and turns each failure it checks for into a FileError with the path.
 * Written bytes may wait in the stream's buffer, so a failed write can show up as late as Flush or
 * Close. After Close the stream is gone, and only Close itself may be called again.
 */
#include "engine/io/File.h"

#include <sys/stat.h>

#include <cerrno>

#include "engine/text/Encoding.h"

namespace engine {
namespace {

const char* OpenMode(File::Mode mode) {
    switch (mode) {
        case File::Mode::Read:
            return "rbe";
        case File::Mode::Write:
            return "wbe";
        case File::Mode::Append:
            break;
    }
    return "abe";
}

}  // namespace

File::File(const std::string& path, Mode mode) : path_(path), file_(std::fopen(path.c_str(), OpenMode(mode))) {
    if (!file_) ThrowError("open");
}

size_t File::Read(std::span<uint8_t> buffer) {
    if (buffer.empty()) return 0;
    size_t count = std::fread(buffer.data(), 1, buffer.size(), file_.get());
    // A short count means either the end of the file or an error; only ferror tells which.
    if (count < buffer.size() && std::ferror(file_.get())) ThrowError("read");
    return count;
}

void File::Write(std::span<const uint8_t> bytes) {
    if (!bytes.empty() && std::fwrite(bytes.data(), 1, bytes.size(), file_.get()) != bytes.size()) ThrowError("write");
}

void File::Write(std::string_view text) { Write(BytesOf(text)); }

void File::Seek(int64_t position) {
    if (fseeko(file_.get(), position, SEEK_SET) != 0) ThrowError("seek in");
}

int64_t File::Length() {
    // fstat counts only what the system has: with 100 bytes there and 20 in the buffer, it would
    // say 100 instead of 120.
    Flush();
    struct stat status;
    if (fstat(fileno(file_.get()), &status) != 0) ThrowError("measure");
    return status.st_size;
}

void File::Flush() {
    if (std::fflush(file_.get()) != 0) ThrowError("write");
}

void File::Close() {
    // release comes first, so that the destructor doesn't close the stream again, even if fclose
    // fails.
    if (file_ && std::fclose(file_.release()) != 0) ThrowError("write");
}

void File::ThrowError(std::string_view action) const { throw FileError(action, path_, errno); }

}  // namespace engine
