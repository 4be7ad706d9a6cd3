// All assets that the running game can reach. `Shared<Assets>()` knows the open bundles, and the resources that come
// with the program.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/thread/ThreadPool.h"

namespace engine {

class Assets {
public:
    // The bundle of these resources in the folder of packaged content, and the folder in which all their paths begin.
    static constexpr std::string_view ResourcesFile = "resources.content";
    static constexpr std::string_view ResourcesFolder = "Resources/";

    Assets();
    Assets(const Assets&) = delete;
    ~Assets();

    // Returns one of the program's resources by its path below `ResourcesFolder`, with or without its extension:
    // "UI/StartFailure.template". They are there before any other bundle is open. None if there is no such resource of
    // this kind.
    Ptr<Asset> LoadResource(std::string_view path, const TypeInfo& kind = TypeOf<Asset>());
    template <class T>
    Ptr<T> LoadResource(std::string_view path) {
        return LoadResource(path, TypeOf<T>()).template As<T>();
    }
    Ptr<AssetRequest> LoadResourceInBackground(std::string_view path, const TypeInfo& kind = TypeOf<Asset>());

    // Returns an asset by its whole path with extension: from an open bundle, or from a closed one if somebody still
    // uses the asset. None if there is none.
    Ptr<Asset> Find(std::string_view path);

    // Makes an asset for this caller alone, as for scenes, which are used up. Looks for the name in the open bundles,
    // then among the program's resources. For an unknown name, an error is logged, and there is no asset and no
    // request.
    Ptr<Asset> LoadOwnCopy(std::string_view name, const TypeInfo& kind);
    Ptr<AssetRequest> RequestOwnCopyOrNull(std::string_view name, const TypeInfo& kind);

    // Drops all loaded assets to which nobody refers any more, and returns how many they were.
    size_t UnloadUnused();
    // All assets that are loaded now.
    std::vector<Ptr<Asset>> Loaded(const TypeInfo& kind = TypeOf<Asset>()) const;

private:
    friend class Bundle;
    friend class BundleRequest;
    friend class AssetRequest;

    using AssetsByPath = std::unordered_map<std::string, Ptr<Asset>>;  // by path in lower case
    struct Location {
        Bundle* bundle = nullptr;
        AssetSlot* slot = nullptr;
    };
    Location FindLocation(std::string_view name, const TypeInfo& kind);
    Location LocateOrLog(std::string_view name, const TypeInfo& kind);
    Bundle* FindOrOpenResources();
    // Makes an asset from the bytes of its file; throws if that fails. Other assets to which the file refers are looked
    // for in `searchedFirst` before all others.
    Ptr<Asset> Read(const BundleFile::Entry& entry, std::string_view bytes,
                    const AssetsByPath* searchedFirst = nullptr);

    std::vector<Bundle*> openBundles_;
    Ptr<Bundle> resources_;
    bool resourcesOpened_ = false;
    AssetsByPath fromClosedBundles_;  // loaded assets whose bundle was closed, for those who still refer to them
    ThreadPool workers_;
};

}  // namespace engine
