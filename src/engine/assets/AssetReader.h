// Makes assets from the bytes of their files. Each module adds readers for its own kinds of assets, so that bundles
// need not know them.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/assets/Asset.h"

namespace engine {

// A file from which a reader makes an asset. The reader throws an exception if the whole file is wrong, and reports
// problems that can be passed over. A running game logs both and goes on; the packer fails.
struct AssetSource {
    std::string path;        // within the content, for messages: "UI/Atlas/Common.atlas"
    std::string_view bytes;  // valid during the call only

    // Returns another asset of this kind by its path with extension, and loads it first if need be. If it is missing or
    // of another kind, that is reported, and the result is none.
    template <std::derived_from<Asset> T = Asset>
    Ptr<T> LoadOrReport(std::string_view assetPath) const {
        return LoadOfKindOrReport(assetPath, TypeOf<T>()).template As<T>();
    }
    Ptr<Asset> LoadOfKindOrReport(std::string_view assetPath, const TypeInfo& kind) const;
    void Report(std::string_view problem) const;

    // The place in the file that is being read, for the messages of Find and Report: "line 12".
    mutable std::string positionInFile = {};

    // Set by the caller of the reader. `loadByPath` returns none for a missing asset.
    std::function<Ptr<Asset>(std::string_view path)> loadByPath = {};
    std::function<void(const std::string& problem)> onProblem = {};
};

// `Shared<AssetReaders>()` knows every kind of file that the running game can load.
class AssetReaders {
public:
    // Returns the asset, or throws an exception whose text says what is wrong, with the line if the format has lines.
    using Reader = std::function<Ptr<Asset>(const AssetSource& source)>;

    enum class ReaderThread : uint8_t {
        MainThread,
        AnyThread,  // the reader needs no other asset and touches no object: background loads run it on a worker thread
    };

    AssetReaders();

    // `extension` in lower case with its dot: ".png".
    void Add(std::string extension, Reader reader, ReaderThread thread = ReaderThread::MainThread);
    bool CanRead(std::string_view path) const { return Find(path) != nullptr; }
    // Makes the asset, and names it after its file if it has no name yet.
    Ptr<Asset> Read(const AssetSource& source) const;

    // Like Read, but in two steps for background loads. FindWorkerReader returns the reader for a worker thread, which
    // is empty if the main thread has to read this file.
    Reader FindWorkerReader(std::string_view path) const;
    static Ptr<Asset> Read(const Reader& reader, const AssetSource& source);

private:
    struct Entry {
        Reader reader;
        ReaderThread thread;
    };
    const Entry* Find(std::string_view path) const;

    std::unordered_map<std::string, Entry> readers_;
};

}  // namespace engine
