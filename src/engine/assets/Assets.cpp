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
    static auto* known = new AssetRegistry;
    return *known;
}

}  // namespace

Assets::Assets() : workers_("assets", 2, std::numeric_limits<size_t>::max()) {}

// The resources close first, since closing a bundle still needs the other members.
Assets::~Assets() { resources_ = nullptr; }

Bundle* Assets::Resources() {
    if (!resourcesOpened_) {
        resourcesOpened_ = true;
        std::string file = Shared<Folders>().packaged + "/" + std::string(ResourcesFile);
        if (files::IsFile(file)) resources_ = Bundle::Open(file);
        std::erase(open_, resources_.Get());  // not among the others, as it is searched last
    }
    return resources_.Get();
}

Ptr<Asset> Assets::Resource(std::string_view path, const TypeInfo& kind) {
    return Resources() ? resources_->Load(std::string(ResourcesFolder) + std::string(path), kind) : nullptr;
}

Ptr<AssetRequest> Assets::ResourceInBackground(std::string_view path, const TypeInfo& kind) {
    std::string whole = std::string(ResourcesFolder) + std::string(path);
    if (Resources()) return resources_->LoadInBackground(whole, kind);
    return AssetRequest::Start(nullptr, nullptr, whole);
}

Assets::Location Assets::Locate(std::string_view name, const TypeInfo& kind) {
    std::string lower = LowerCase(name);
    for (auto bundle = open_.rbegin(); bundle != open_.rend(); ++bundle) {
        if (AssetSlot* slot = (*bundle)->Find(lower, kind)) return {*bundle, slot};
    }
    AssetSlot* slot = Resources() ? resources_->Find(lower, kind) : nullptr;
    return {slot ? resources_.Get() : nullptr, slot};
}

Assets::Location Assets::LocateOrLog(std::string_view name, const TypeInfo& kind) {
    Location place = Locate(name, kind);
    if (!place.slot) log::Error("there is no " + std::string(kind.ShortName()) + " " + std::string(name));
    return place;
}

Ptr<Asset> Assets::Find(std::string_view path) {
    if (Location place = Locate(path, TypeOf<Asset>()); place.slot) return place.bundle->Load(*place.slot);
    return engine::Find(fromClosedBundles_, LowerCase(path));
}

Ptr<Asset> Assets::LoadOwnCopy(std::string_view name, const TypeInfo& kind) {
    Location place = LocateOrLog(name, kind);
    return place.slot ? place.bundle->ReadAsset(*place.slot) : nullptr;
}

Ptr<AssetRequest> Assets::LoadOwnCopyInBackground(std::string_view name, const TypeInfo& kind) {
    Location place = LocateOrLog(name, kind);
    return place.slot ? AssetRequest::Start(Ptr<Bundle>(place.bundle), place.slot, name, true) : nullptr;
}

Ptr<Asset> Assets::Read(const BundleFile::Entry& entry, std::string_view bytes, const ByPath* near) {
    AssetSource source{.path = entry.path, .bytes = bytes};
    source.loadByPath = [this, near](std::string_view path) {
        if (near) {
            auto found = near->find(LowerCase(path));
            if (found != near->end() && found->second) return found->second;
        }
        return Find(path);
    };
    source.onProblem = [](const std::string& problem) { log::Warning(problem); };
    return Shared<AssetReaders>().Read(source);
}

size_t Assets::UnloadUnused() {
    size_t dropped = 0, before = 0;
    auto unused = [&](const Ptr<Asset>& asset) { return asset.Stored() && (asset->OwnerCount() == 1 || !asset); };
    auto sweep = [&](Bundle& bundle) {
        for (AssetSlot& slot : bundle.slots_) {
            if (!unused(slot.asset)) continue;
            slot.asset = nullptr;
            ++dropped;
        }
    };
    // Repeated, since a dropped asset may have been the last one to refer to another.
    do {
        before = dropped;
        for (Bundle* bundle : open_) sweep(*bundle);
        if (resources_) sweep(*resources_);
        dropped += std::erase_if(fromClosedBundles_, [&](const auto& entry) { return unused(entry.second); });
    } while (dropped != before);
    return dropped;
}

Asset::Registration::Registration(Asset& asset) : game(Runtime::Exists() ? &Runtime::Current() : nullptr) {
    std::lock_guard lock(AllAssets().lock);
    place = AllAssets().assets.size();
    AllAssets().assets.push_back(&asset);
}

Asset::Registration::~Registration() {
    std::lock_guard lock(AllAssets().lock);
    auto& assets = AllAssets().assets;
    assets[place] = assets.back();
    assets[place]->listed_.place = place;
    assets.pop_back();
}

std::vector<Ptr<Asset>> Assets::Loaded(const TypeInfo& kind) const {
    std::vector<Ptr<Asset>> loaded;
    std::unordered_set<const Asset*> seen;
    auto add = [&](const Ptr<Asset>& asset) {
        bool asked = asset && asset->RuntimeType() && asset->RuntimeType()->Is(kind);
        if (asked && seen.insert(asset.Get()).second) loaded.push_back(asset);
    };
    auto addAll = [&](const Bundle& bundle) {
        for (const AssetSlot& slot : bundle.slots_) add(slot.asset);
    };
    if (resources_) addAll(*resources_);
    for (const Bundle* bundle : open_) addAll(*bundle);
    for (const auto& [path, asset] : fromClosedBundles_) add(asset);
    // The assets that this game has made itself. `IfOwned` gives none for an asset whose last reference has just gone.
    std::vector<Ptr<Asset>> made;
    {
        std::lock_guard lock(AllAssets().lock);
        for (Asset* asset : AllAssets().assets) {
            if (asset->listed_.game == &Runtime::Current()) made.push_back(Ptr<Asset>::IfOwned(asset));
        }
    }
    for (const auto& asset : made) add(asset);
    return loaded;
}

}  // namespace engine
