// How each kind of asset is made from the bytes of its file. Every module adds a reader for its own kinds, so that the
// bundles know none of them.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/assets/Asset.h"

namespace engine {

// A file on its way to becoming an asset.
struct AssetSource {
    std::string path;        // within the content, for messages: "UI/Atlas/Common.atlas"
    std::string_view bytes;  // valid during the call only
    // Another asset by its path, loaded first if need be; none (and one log line naming this file) when it is missing.
    std::function<Ptr<Asset>(std::string_view path)> find;
};

class AssetReaders {
public:
    // Fails with an exception whose text says what is wrong, with the line where the format has lines.
    using Reader = std::function<Ptr<Asset>(const AssetSource& source)>;

    // `extension` in lower case with its dot: ".png".
    void Add(std::string extension, Reader reader) { readers_[std::move(extension)] = std::move(reader); }
    const Reader* Find(std::string_view extension) const {
        auto found = readers_.find(std::string(extension));
        return found == readers_.end() ? nullptr : &found->second;
    }

private:
    std::unordered_map<std::string, Reader> readers_;
};

}  // namespace engine
