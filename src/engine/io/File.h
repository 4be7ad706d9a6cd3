// An open file that is read or written piece by piece: downloads, archives, big bundles. Whole files are quicker
// through Files.h. One thread uses one File; any number of them may read the same file at the same time.
#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/io/FileError.h"

namespace engine {

class File {
public:
    enum class Mode {
        Read,
        Write,   // makes the file, or empties it
        Append,  // makes the file, or goes on at its end
    };

    File(const std::string& path, Mode mode);

    // Fills `buffer` and returns how many bytes came; fewer than asked for only at the end of the file.
    size_t Read(std::span<uint8_t> buffer);
    void Write(std::span<const uint8_t> bytes);
    void Write(std::string_view text);
    void Seek(int64_t position);
    int64_t Length();

    // Hands everything written so far to the system, so that other readers see it.
    void Flush();
    // Has to be called after the last write: only then is a full disk noticed. The destructor ignores failures.
    void Close();

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    [[noreturn]] void ThrowError(std::string_view action) const;

    std::string path_;
    std::unique_ptr<std::FILE, Closer> file_;
};

}  // namespace engine
