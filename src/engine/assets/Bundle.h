// An open bundle: assets by name. Dropping the last reference closes it, like Close.
//
//     if (Ptr<Bundle> bundle = Bundle::Open(path)) body = bundle->Load<Template>("wolf");
//
// Any number of users may open the same file. Assets that refer to others find them in all bundles that are open, so
// open what a bundle depends on first; the manifest tells.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/assets/AssetRequest.h"
#include "engine/assets/BundleFile.h"

namespace engine {

class BundleRequest;

// The place of an asset in an open bundle.
struct AssetSlot {
    const BundleFile::Entry* entry;
    Ptr<Asset> asset = {};  // kept for the next who asks, until a sweep finds that nobody else has it
    bool loading = false;   // a file that refers to itself, by whatever way, cannot be made
};

class Bundle : public Record {
public:
    static void Describe(Type<Bundle>& type);
    // None, with one line in the log, when there is no sound bundle. Addresses that lead into the game's folders are
    // fine too.
    static Ptr<Bundle> Open(const std::string& path);
    // The same in the background, also from the web.
    static Ptr<BundleRequest> OpenInBackground(const std::string& address);

    // `name` is the last part of the asset's path, with or without its extension, or the whole path; upper and lower
    // case are the same. None when the bundle has no such asset of this kind, or a derived one.
    Ptr<Asset> Load(std::string_view name, const TypeInfo& kind = TypeOf<Asset>());
    template <class T>
    Ptr<T> Load(std::string_view name) {
        return Load(name, TypeOf<T>()).template As<T>();
    }
    Ptr<AssetRequest> LoadInBackground(std::string_view name, const TypeInfo& kind = TypeOf<Asset>());
    std::vector<Ptr<Asset>> LoadAll(const TypeInfo& kind = TypeOf<Asset>());
    Ptr<Asset> LoadMain();

    // The assets' paths in lower case.
    std::vector<std::string> AssetNames() const;
    int32_t AssetCount() const { return static_cast<int32_t>(slots_.size()); }
    bool HoldsScene() const;
    const std::string& Name() const { return file_->Name(); }

    // Loaded assets stay usable, unless they are to go with the bundle: then they read as none everywhere.
    void Close(bool withAssets = false);

    explicit Bundle(std::shared_ptr<const BundleFile> file);
    Bundle(const Bundle&) = delete;
    ~Bundle() override { Close(); }

private:
    friend class Assets;
    friend class AssetRequest;

    // The place of an asset, or none. The name is in lower case.
    AssetSlot* Find(const std::string& name, const TypeInfo& kind = TypeOf<Asset>());
    Ptr<Asset> Load(AssetSlot& slot);
    // The same for one caller alone.
    Ptr<Asset> Make(AssetSlot& slot);
    void LogFailure(const AssetSlot& slot, std::string_view problem) const;

    std::shared_ptr<const BundleFile> file_;
    std::vector<AssetSlot> slots_;
    std::unordered_multimap<std::string, size_t> byName_;  // lower-case names and paths
    bool open_ = true;
};

}  // namespace engine
