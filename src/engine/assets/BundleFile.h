// A packed file of assets: a table, then the bytes of each asset. Any thread may read, and any number of readers may
// have the same file open. Reading a file that is damaged or cut off throws, and never takes more memory than the
// file's own size allows.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/io/File.h"

namespace engine {

class BundleFile {
public:
    struct Entry {
        std::string path;                            // within the content: "UI/Atlas/Common.atlas"
        std::string kind;                            // the asset's class: "engine.Texture"
        std::vector<std::string> dependencies = {};  // the paths of other assets that the file refers to
        uint64_t offset = 0;                         // from the end of the table
        uint32_t packedSize = 0, size = 0, checksum = 0;
    };

    explicit BundleFile(const std::string& path);
    // Reads a bundle that is in memory; `name` is for messages.
    BundleFile(std::vector<uint8_t> bytes, std::string name);

    const std::string& Name() const { return name_; }
    const std::vector<Entry>& Entries() const { return entries_; }
    // The index of the main asset in `Entries`.
    size_t MainIndex() const { return mainIndex_; }
    std::string Read(const Entry& entry) const;

    struct Content {
        Entry entry;
        std::string bytes;
    };
    // Writes a new file at `path`. Somebody who has the old file open goes on reading that one.
    static void Write(const std::string& path, const std::vector<Content>& contents, size_t main = 0);

private:
    std::vector<uint8_t> ReadBytes(uint64_t offset, size_t length) const;
    void ReadTable();

    std::string name_;
    mutable std::mutex lock_;
    mutable std::optional<File> file_;
    std::vector<uint8_t> memory_;
    uint64_t length_ = 0;
    uint64_t assetsOffset_ = 0;  // where the assets begin, in bytes
    std::vector<Entry> entries_;
    size_t mainIndex_ = 0;
};

}  // namespace engine
