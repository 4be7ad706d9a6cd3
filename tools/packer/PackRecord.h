// The state of the content at the last packing, kept beside the bundles so that the next packing can pass over what is
// the same.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace packer {

struct FileRecord {
    uint64_t size = 0;
    int64_t modifiedAt = 0;                 // when it was last changed
    std::string kind;                       // the asset's class
    std::vector<std::string> dependencies;  // other files that it refers to

    bool HasSameSizeAndTime(const FileRecord& other) const {
        return size == other.size && modifiedAt == other.modifiedAt;
    }
};

// Returns all files below a folder by their paths, but for hidden ones, and those that desktops and editors leave
// there.
std::map<std::string, FileRecord> FindFiles(const std::string& folder);

struct PackRecord {
    int64_t programTime = 0;  // when the program that packed was built; another one looks at every file anew
    std::map<std::string, FileRecord> files;
    std::vector<std::string> outputs;
    std::vector<std::string> hints;  // each packing tells these until they are mended

    // Returns an empty record when there is none, or none that can be read.
    static PackRecord Load(const std::string& path);
    void Save(const std::string& path) const;
};

}  // namespace packer
