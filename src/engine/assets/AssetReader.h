// How each kind of asset is made from the bytes of its file. Every module adds a reader for its own kinds, so that the
// bundles know none of them.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/assets/Asset.h"

namespace engine {

// A file on its way to becoming an asset. What is wrong with the whole file is thrown as an exception; what can be
// passed over is reported. A running game logs both and goes on, the packer fails.
struct AssetSource {
    std::string path;        // within the content, for messages: "UI/Atlas/Common.atlas"
    std::string_view bytes;  // valid during the call only

    // Another asset of this kind by its path with extension, loaded first if need be. One that is missing or of another
    // kind is reported and gives none.
    template <std::derived_from<Asset> T = Asset>
    Ptr<T> Find(std::string_view other) const {
        return FindKind(other, TypeOf<T>()).template As<T>();
    }
    Ptr<Asset> FindKind(std::string_view other, const TypeInfo& kind) const;
    void Report(std::string_view problem) const;

    // Where in the file the reader is, for the messages of Find and Report: "line 12".
    mutable std::string place = {};

    // Filled by whoever has the file loaded. `find` gives none for what is missing.
    std::function<Ptr<Asset>(std::string_view path)> find = {};
    std::function<void(const std::string& problem)> report = {};
};

// `Shared<AssetReaders>()` knows every kind of file that the running game can load.
class AssetReaders {
public:
    // Fails with an exception whose text says what is wrong, with the line where the format has lines.
    using Reader = std::function<Ptr<Asset>(const AssetSource& source)>;

    enum class Runs : uint8_t {
        MainThread,
        AnyThread,  // needs no other asset and touches no object: background loads run it on a worker
    };

    AssetReaders();

    // `extension` in lower case with its dot: ".png".
    void Add(std::string extension, Reader reader, Runs runs = Runs::MainThread);
    bool Knows(std::string_view path) const { return Find(path) != nullptr; }
    // Makes the asset and names it after the file.
    Ptr<Asset> Read(const AssetSource& source) const;

    // The same in two steps: the reader for a worker, empty for files that the main thread has to read.
    Reader ForWorker(std::string_view path) const;
    static Ptr<Asset> Read(const Reader& reader, const AssetSource& source);

private:
    struct Entry {
        Reader reader;
        Runs runs;
    };
    const Entry* Find(std::string_view path) const;

    std::unordered_map<std::string, Entry> readers_;
};

}  // namespace engine
