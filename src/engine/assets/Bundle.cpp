/*
 * Turns the table of a bundle file into slots, one for each entry and in the same order, and loads
 * assets into them. A name leads through `byName_` to a slot; the first load fills it, and later
 * loads share that asset. The slots are all made in the constructor, so a pointer to one stays
 * valid as long as the bundle. Opening adds the bundle to the list in `Assets`, where references
 * between assets are resolved; closing takes it off and empties the slots.
 */
#include "engine/assets/Bundle.h"

#include <algorithm>

#include "engine/assets/AssetPath.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleRequest.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace engine {
namespace {

// An address that the folders can't translate is taken to be a path already.
std::string LocalPath(const std::string& address) { return Shared<Folders>().LocalPath(address).value_or(address); }

}  // namespace

// The functions offered here demand a path within the game, except for web addresses, while `Open`
// itself doesn't check that. Default arguments are lost in a pointer to a method, so they are
// repeated and have to match the header.
void Bundle::Describe(Type<Bundle>& type) {
    using Load = Ptr<Asset> (Bundle::*)(std::string_view, const TypeInfo&);
    type.Static(
            "Open",
            +[](const std::string& address) { return Open(Shared<Folders>().RequirePathInGame(LocalPath(address))); })
        .Static(
            "OpenInBackground",
            +[](const std::string& address) {
                return OpenInBackground(
                    IsWebAddress(address) ? address : Shared<Folders>().RequirePathInGame(LocalPath(address)));
            })
        .Method("Load", static_cast<Load>(&Bundle::Load))
        .Defaults(&TypeOf<Asset>())
        .Methods<&Bundle::LoadInBackground>()
        .Defaults(&TypeOf<Asset>())
        .Methods<&Bundle::LoadAll>()
        .Defaults(&TypeOf<Asset>())
        .Methods<&Bundle::LoadMain, &Bundle::AssetNames, &Bundle::AssetCount, &Bundle::HoldsScene>()
        .Methods<&Bundle::Close>()
        .Defaults(false);
}

Ptr<Bundle> Bundle::Open(const std::string& path) {
    try {
        // The file is read before the bundle exists, so a damaged one never gets into the list of
        // open bundles.
        return New<Bundle>(std::make_shared<const BundleFile>(LocalPath(path)));
    } catch (const std::exception& failure) {
        log::Error("bundle " + path + ": " + failure.what());
        return nullptr;
    }
}

Bundle::Bundle(std::shared_ptr<const BundleFile> file) : file_(std::move(file)) {
    for (const auto& entry : file_->Entries()) {
        std::string path = LowerCase(entry.path);
        std::string_view extension = Extension(path), name = FileName(path);
        // "Units/Wolf.template" can be found as "units/wolf.template", "units/wolf",
        // "wolf.template" and "wolf". A path without a folder adds the same keys twice, which does
        // no harm, as both lead to the same slot.
        for (std::string_view key : {std::string_view(path), name}) {
            byName_.emplace(key, slots_.size());
            byName_.emplace(key.substr(0, key.size() - extension.size()), slots_.size());
        }
        slots_.push_back({&entry});
    }
    Shared<Assets>().openBundles_.push_back(this);
}

void Bundle::Close(bool withAssets) {
    if (!open_) return;
    open_ = false;
    // Without a running game there is no list to leave; the slots then go with the bundle.
    if (!Runtime::HasCurrent()) return;
    Assets& assets = Shared<Assets>();
    std::erase(assets.openBundles_, this);
    for (AssetSlot& slot : slots_) {
        // Taken out of the slot first, so that the count below includes just this reference and
        // those of others. With one other user it is 2, and the asset stays findable by path; with
        // 1 it ends here.
        Ptr<Asset> asset = std::move(slot.asset);
        slot.asset = nullptr;
        if (!asset) continue;
        if (withAssets)
            asset->Release();
        else if (asset->OwnerCount() > 1)
            assets.fromClosedBundles_[LowerCase(slot.entry->path)] = asset;
    }
}

AssetSlot* Bundle::Find(const std::string& name, const TypeInfo& kind) {
    auto [begin, end] = byName_.equal_range(name);
    AssetSlot* found = nullptr;
    for (auto at = begin; at != end; ++at) {
        AssetSlot& slot = slots_[at->second];
        const TypeInfo* type = Runtime::Current().Types().Find(slot.entry->kind);
        // Several assets may share a short name, and the map gives them in no certain order, so
        // the lowest slot wins, which is the first in the file. An entry whose kind isn't known
        // also matches; `Load` checks the finished asset.
        if ((!type || type->Is(kind)) && (!found || found > &slot)) found = &slot;
    }
    return found;
}

Ptr<Asset> Bundle::Load(std::string_view name, const TypeInfo& kind) {
    AssetSlot* slot = Find(LowerCase(name), kind);
    Ptr<Asset> asset = slot ? Load(*slot) : nullptr;
    return asset && asset->RuntimeType()->Is(kind) ? asset : nullptr;
}

Ptr<Asset> Bundle::Load(AssetSlot& slot) {
    if (!slot.asset) {
        Ptr<Asset> asset = ReadAssetOrLog(slot);
        // `Close` has emptied the slots and won't do so again, so nothing may be stored after it.
        if (!open_) return asset;
        slot.asset = asset;
    }
    return slot.asset;
}

Ptr<Asset> Bundle::ReadAssetOrLog(AssetSlot& slot) {
    Ptr<Asset> asset;
    std::string problem;
    if (!open_) {
        problem = "the bundle is closed";
    } else if (slot.loading) {
        // If A refers to B and B to A, loading A comes back here while A is still being made.
        // Without the mark this would go on without end.
        problem = "it refers to itself";
    } else {
        slot.loading = true;
        try {
            // The asset source merely views these bytes; the temporary string lives until `Read`
            // returns.
            asset = Shared<Assets>().Read(*slot.entry, file_->Read(*slot.entry));
        } catch (const std::exception& failure) {
            problem = failure.what();
        }
        slot.loading = false;
    }
    if (!asset) LogFailure(slot, problem);
    return asset;
}

void Bundle::LogFailure(const AssetSlot& slot, std::string_view problem) const {
    log::Error(Name() + ", " + slot.entry->path + ": " + std::string(problem));
}

Ptr<AssetRequest> Bundle::LoadInBackground(std::string_view name, const TypeInfo& kind) {
    // A closed bundle passes no slot, so the failure reaches the caller through the request, like
    // that of an unknown name.
    return AssetRequest::Start(Ptr<Bundle>(this), open_ ? Find(LowerCase(name), kind) : nullptr, name);
}

std::vector<Ptr<Asset>> Bundle::LoadAll(const TypeInfo& kind) {
    std::vector<Ptr<Asset>> assets;
    for (AssetSlot& slot : slots_) {
        const TypeInfo* type = Runtime::Current().Types().Find(slot.entry->kind);
        if (type && !type->Is(kind)) continue;
        Ptr<Asset> asset = Load(slot);
        if (asset && asset->RuntimeType()->Is(kind)) assets.push_back(asset);
    }
    return assets;
}

// The index needs no check: `BundleFile` refuses a table whose main index lies outside its
// entries.
Ptr<Asset> Bundle::LoadMain() { return Load(slots_[file_->MainIndex()]); }

std::vector<std::string> Bundle::AssetNames() const {
    std::vector<std::string> names;
    for (const auto& entry : file_->Entries()) names.push_back(LowerCase(entry.path));
    return names;
}

bool Bundle::HoldsScene() const {
    const auto& entries = file_->Entries();
    // Compares the exact name, so a kind derived from it doesn't count.
    return std::ranges::any_of(entries, [](const auto& entry) { return entry.kind == "engine.Scene"; });
}

}  // namespace engine
