// Every asset that the running game can reach: `Shared<Assets>()` knows the open bundles and the resources that are
// built into the program.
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
    // The bundle of the built-in resources, in the folder of packaged content, and the folder of their paths.
    static constexpr std::string_view ResourcesFile = "resources.content";
    static constexpr std::string_view ResourcesFolder = "Resources/";

    Assets();
    Assets(const Assets&) = delete;
    ~Assets();

    // A built-in resource by its path below the folder of resources, with or without extension:
    // "UI/StartFailure.template". They are there before any other bundle is. None when there is no such resource of
    // this kind.
    Ptr<Asset> Resource(std::string_view path, const TypeInfo& kind = TypeOf<Asset>());
    template <class T>
    Ptr<T> Resource(std::string_view path) {
        return Resource(path, TypeOf<T>()).template As<T>();
    }
    Ptr<AssetRequest> ResourceInBackground(std::string_view path, const TypeInfo& kind = TypeOf<Asset>());

    // An asset by its whole path with extension, from whichever open bundle has it.
    Ptr<Asset> Find(std::string_view path);

    // An asset that its user uses up, such as a scene, made for this caller alone: by name, first from the open
    // bundles, then from the built-in resources. None, and no request, for an unknown name.
    Ptr<Asset> Make(std::string_view name, const TypeInfo& kind);
    Ptr<AssetRequest> MakeInBackground(std::string_view name, const TypeInfo& kind);

    // Drops every loaded asset that nobody refers to any more, and tells how many those were.
    size_t Sweep();
    // All that are loaded now.
    std::vector<Ptr<Asset>> Loaded(const TypeInfo& kind = TypeOf<Asset>()) const;

private:
    friend class Bundle;
    friend class BundleRequest;
    friend class AssetRequest;

    using ByPath = std::unordered_map<std::string, Ptr<Asset>>;  // in lower case
    struct Place {
        Bundle* bundle = nullptr;
        AssetSlot* slot = nullptr;
    };
    Place Locate(std::string_view name, const TypeInfo& kind);
    Place LocateOrLog(std::string_view name, const TypeInfo& kind);
    Bundle* Resources();
    // Makes an asset from its unpacked file; throws when that cannot be. `near` is searched first for what the file
    // refers to.
    Ptr<Asset> Read(const BundleFile::Entry& entry, std::string_view bytes, const ByPath* near = nullptr);

    std::vector<Bundle*> open_;
    Ptr<Bundle> resources_;
    bool resourcesOpened_ = false;
    ByPath left_;  // loaded assets whose bundle was closed, for those who still refer to them
    ThreadPool workers_;
};

}  // namespace engine
