// An open bundle, which loads assets by name. It closes when the last reference to it is gone, or by Close.
//
//     if (Ptr<Bundle> bundle = Bundle::Open(path)) body = bundle->Load<Template>("wolf");
//
// The same file may be opened several times. An asset finds the others to which it refers in all open bundles, so open
// the bundles that this one needs first; the Manifest lists them.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/assets/AssetRequest.h"
#include "engine/assets/BundleFile.h"

namespace engine {

class BundleRequest;

// One asset of an open bundle.
struct AssetSlot {
    const BundleFile::Entry* entry;
    Ptr<Asset> asset = {};  // null until it is loaded; Assets::UnloadUnused drops it if nobody else refers to it
    bool loading = false;   // it is being made: a file that refers to itself, even through others, is refused
};

class Bundle : public Record {
public:
    static void Describe(Type<Bundle>& type);
    // Opens a bundle by its path, or by an address that leads into the game's folders. Returns none, and logs one line,
    // if there is no bundle or it is damaged.
    static Ptr<Bundle> Open(const std::string& path);
    // Like Open, but in the background. The address may also be one of the web.
    static Ptr<BundleRequest> OpenInBackground(const std::string& address);

    // Loads an asset, unless it is loaded already. `name` is the last part of its path or the whole path, with or
    // without the extension; upper and lower case are the same. None if the bundle has no such asset of this kind or a
    // derived one.
    Ptr<Asset> Load(std::string_view name, const TypeInfo& kind = TypeOf<Asset>());
    template <class T>
    Ptr<T> Load(std::string_view name) {
        return Load(name, TypeOf<T>()).template As<T>();
    }
    // Like Load, but in the background.
    Ptr<AssetRequest> LoadInBackground(std::string_view name, const TypeInfo& kind = TypeOf<Asset>());
    // Loads all assets of this kind.
    std::vector<Ptr<Asset>> LoadAll(const TypeInfo& kind = TypeOf<Asset>());
    Ptr<Asset> LoadMain();

    // The assets' paths in lower case.
    std::vector<std::string> AssetNames() const;
    int32_t AssetCount() const { return static_cast<int32_t>(slots_.size()); }
    bool HoldsScene() const;
    const std::string& Name() const { return file_->Name(); }

    // Closes the bundle. Its loaded assets can still be used, unless `withAssets` is true: then they read as none
    // everywhere.
    void Close(bool withAssets = false);

    explicit Bundle(std::shared_ptr<const BundleFile> file);
    Bundle(const Bundle&) = delete;
    ~Bundle() override { Close(); }

private:
    friend class Assets;
    friend class AssetRequest;

    // Returns null if there is no such asset. The name is in lower case.
    AssetSlot* Find(const std::string& name, const TypeInfo& kind = TypeOf<Asset>());
    Ptr<Asset> Load(AssetSlot& slot);
    // Makes the asset anew, for one caller alone.
    Ptr<Asset> ReadAssetOrLog(AssetSlot& slot);
    void LogFailure(const AssetSlot& slot, std::string_view problem) const;

    std::shared_ptr<const BundleFile> file_;
    std::vector<AssetSlot> slots_;
    // indexes in `slots_` by name and by path in lower case, both with and without the extension
    std::unordered_multimap<std::string, size_t> byName_;
    bool open_ = true;
};

}  // namespace engine
