/*
 * Finds assets by name across bundles, and makes them from the bytes of their files. A lookup goes
 * through the open bundles, the last opened first, then through the program's resources; `Find`
 * also tries the assets left from closed bundles. Reading can start further lookups, since a file
 * may refer to others by path. Apart from this, each asset enters a registry of the whole process
 * when it is made and leaves it when it is destroyed. `Loaded` joins both sources, and
 * `UnloadUnused` empties the slots that nobody else needs.
 */
#include "engine/assets/Assets.h"

#include <mutex>
#include <unordered_set>

#include "engine/assets/AssetReader.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace engine {
namespace {

// All assets of the process, also those that code has made. They come and go on any thread.
struct AssetRegistry {
    std::mutex lock;
    std::vector<Asset*> assets;
};

AssetRegistry& AllAssets() {
    // It is never deleted, so an asset that is destroyed while the process ends can still take
    // itself off the list.
    static auto* registry = new AssetRegistry;
    return *registry;
}

}  // namespace

Assets::Assets() : workers_("assets", 2, std::numeric_limits<size_t>::max()) {}

// The resources close first, since closing a bundle still needs the other members.
Assets::~Assets() { resources_ = nullptr; }

Bundle* Assets::FindOrOpenResources() {
    if (!resourcesOpened_) {
        // Set before the attempt, so a missing or damaged file is tried once and not again at each
        // lookup.
        resourcesOpened_ = true;
        std::string file = Shared<Folders>().packaged + "/" + std::string(ResourcesFile);
        if (files::IsFile(file)) resources_ = Bundle::Open(file);
        std::erase(openBundles_, resources_.Get());  // not among the others, as it is searched last
    }
    return resources_.Get();
}

Ptr<Asset> Assets::LoadResource(std::string_view path, const TypeInfo& kind) {
    return FindOrOpenResources() ? resources_->Load(std::string(ResourcesFolder) + std::string(path), kind) : nullptr;
}

Ptr<AssetRequest> Assets::LoadResourceInBackground(std::string_view path, const TypeInfo& kind) {
    std::string fullPath = std::string(ResourcesFolder) + std::string(path);
    if (FindOrOpenResources()) return resources_->LoadInBackground(fullPath, kind);
    // Without the resources, the caller still gets a request, which then ends with an error that
    // names the full path.
    return AssetRequest::Start(nullptr, nullptr, fullPath);
}

Assets::Location Assets::FindLocation(std::string_view name, const TypeInfo& kind) {
    std::string lower = LowerCase(name);
    // Backwards, as a new bundle is added at the end: if A and then B were opened and both hold
    // "wolf", the one in B is found.
    for (auto bundle = openBundles_.rbegin(); bundle != openBundles_.rend(); ++bundle) {
        if (AssetSlot* slot = (*bundle)->Find(lower, kind)) return {*bundle, slot};
    }
    AssetSlot* slot = FindOrOpenResources() ? resources_->Find(lower, kind) : nullptr;
    // The bundle is null whenever the slot is, so callers need to test the slot alone.
    return {slot ? resources_.Get() : nullptr, slot};
}

Assets::Location Assets::LocateOrLog(std::string_view name, const TypeInfo& kind) {
    Location location = FindLocation(name, kind);
    if (!location.slot) log::Error("there is no " + std::string(kind.ShortName()) + " " + std::string(name));
    return location;
}

Ptr<Asset> Assets::Find(std::string_view path) {
    if (Location location = FindLocation(path, TypeOf<Asset>()); location.slot)
        return location.bundle->Load(*location.slot);
    // These are kept by whole path, so a short name that works for an open bundle finds nothing
    // here.
    return engine::Find(fromClosedBundles_, LowerCase(path));
}

Ptr<Asset> Assets::LoadOwnCopy(std::string_view name, const TypeInfo& kind) {
    Location location = LocateOrLog(name, kind);
    // This goes past the slot: a shared asset that is already loaded is neither returned nor
    // replaced.
    return location.slot ? location.bundle->ReadAssetOrLog(*location.slot) : nullptr;
}

Ptr<AssetRequest> Assets::RequestOwnCopyOrNull(std::string_view name, const TypeInfo& kind) {
    Location location = LocateOrLog(name, kind);
    return location.slot ? AssetRequest::Start(Ptr<Bundle>(location.bundle), location.slot, name, true) : nullptr;
}

Ptr<Asset> Assets::Read(const BundleFile::Entry& entry, std::string_view bytes, const AssetsByPath* searchedFirst) {
    AssetSource source{.path = entry.path, .bytes = bytes};
    source.loadByPath = [this, searchedFirst](std::string_view path) {
        if (searchedFirst) {
            auto found = searchedFirst->find(LowerCase(path));
            // A path may be listed with null, if a background request failed to make that asset.
            // The usual search then gets its turn.
            if (found != searchedFirst->end() && found->second) return found->second;
        }
        return Find(path);
    };
    source.onProblem = [](const std::string& problem) { log::Warning(problem); };
    return Shared<AssetReaders>().Read(source);
}

size_t Assets::UnloadUnused() {
    size_t droppedCount = 0, countBefore = 0;
    // A count of 1 is the reference in the slot or map itself. One that still stores an asset but
    // reads as none is dropped as well.
    auto isUnused = [&](const Ptr<Asset>& asset) { return asset.Stored() && (asset->OwnerCount() == 1 || !asset); };
    auto sweep = [&](Bundle& bundle) {
        for (AssetSlot& slot : bundle.slots_) {
            if (!isUnused(slot.asset)) continue;
            slot.asset = nullptr;
            ++droppedCount;
        }
    };
    // Repeated, since a dropped asset may have been the last one to refer to another.
    do {
        // If A alone refers to B and B's slot comes first, the first round drops A, the second
        // drops B, and the third finds nothing and ends the loop.
        countBefore = droppedCount;
        for (Bundle* bundle : openBundles_) sweep(*bundle);
        if (resources_) sweep(*resources_);
        droppedCount += std::erase_if(fromClosedBundles_, [&](const auto& entry) { return isUnused(entry.second); });
    } while (droppedCount != countBefore);
    return droppedCount;
}

// Remembers the game that is current at this moment, or null if there is none; `Loaded` later
// picks by it.
Asset::Registration::Registration(Asset& asset) : game(Runtime::HasCurrent() ? &Runtime::Current() : nullptr) {
    std::lock_guard lock(AllAssets().lock);
    index = AllAssets().assets.size();
    AllAssets().assets.push_back(&asset);
}

Asset::Registration::~Registration() {
    std::lock_guard lock(AllAssets().lock);
    auto& assets = AllAssets().assets;
    // The last asset moves into the gap, so nothing else has to shift: removing A from [A, B, C]
    // leaves [C, B], and C gets index 0. As this changes the index of another asset, indexes may
    // be used only under the lock.
    assets[index] = assets.back();
    assets[index]->registration_.index = index;
    assets.pop_back();
}

std::vector<Ptr<Asset>> Assets::Loaded(const TypeInfo& kind) const {
    std::vector<Ptr<Asset>> loaded;
    std::unordered_set<const Asset*> added;
    auto add = [&](const Ptr<Asset>& asset) {
        bool isWanted = asset && asset->RuntimeType() && asset->RuntimeType()->Is(kind);
        // An asset in a slot may be in the registry too, so each one is listed once, by its
        // address.
        if (isWanted && added.insert(asset.Get()).second) loaded.push_back(asset);
    };
    auto addAll = [&](const Bundle& bundle) {
        for (const AssetSlot& slot : bundle.slots_) add(slot.asset);
    };
    if (resources_) addAll(*resources_);
    for (const Bundle* bundle : openBundles_) addAll(*bundle);
    for (const auto& [path, asset] : fromClosedBundles_) add(asset);
    // The assets that this game has made itself. `ShareIfOwned` gives none for an asset whose last reference has just
    // gone.
    std::vector<Ptr<Asset>> madeByGame;
    {
        // The references are collected in a list that outlives the lock. If one of them turned out
        // to be the last, destroying the asset under the lock would wait for the same lock in
        // `~Registration` and never end.
        std::lock_guard lock(AllAssets().lock);
        for (Asset* asset : AllAssets().assets) {
            if (asset->registration_.game == &Runtime::Current()) madeByGame.push_back(Ptr<Asset>::ShareIfOwned(asset));
        }
    }
    for (const auto& asset : madeByGame) add(asset);
    return loaded;
}

}  // namespace engine
