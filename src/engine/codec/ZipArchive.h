// The entries of a ZIP archive, one by one or all at once. An archive that is damaged or missing throws CodecError, a
// file that can't be written FileError.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/codec/Compression.h"

namespace engine {

class ZipArchive {
public:
    struct Entry {
        std::string name;  // with "/" between folders, whatever the archive was made with
        uint64_t size = 0;
        bool isFolder = false;
    };

    explicit ZipArchive(const std::string& path);

    const std::vector<Entry>& Entries() const { return entries_; }
    // Passes the content of the entry with this index to `to`, piece by piece.
    void Read(size_t index, const ByteTarget& to) const;

    // Writes all entries below the folder, in their order, over the files that are there. Throws for an entry whose
    // path leads out of the folder; the entries before it stay. `beforeWrite` gets each piece before it is written, and
    // an empty one before each entry; it may throw, too.
    void ExtractTo(const std::string& folder, const ByteTarget& beforeWrite = {}) const;

private:
    struct Handle;
    std::shared_ptr<Handle> handle_;
    std::vector<Entry> entries_;
};

}  // namespace engine
