// Loads an asset of a bundle in the background. Worker threads read it together with all assets to which it refers, and
// make those that they can; the main thread makes the others, for a few milliseconds in each frame.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/assets/Asset.h"
#include "engine/base/Request.h"

namespace engine {

class Bundle;
struct AssetSlot;

class AssetRequest : public Request {
public:
    static void Describe(Type<AssetRequest>& type);
    ~AssetRequest() override;

    // The loaded asset. None until the request is done, and if the asset could not be loaded.
    Ptr<Asset> Result() const { return Done() ? result_ : nullptr; }
    float Progress() const override;

    // Loads the asset at `slot` for a bundle; without a slot, the request fails in the next frame. With `ownCopy`, the
    // asset is made for this caller alone.
    static Ptr<AssetRequest> Start(Ptr<Bundle> bundle, AssetSlot* slot, std::string_view name, bool ownCopy = false);

protected:
    bool Poll() override;

private:
    struct Job;
    struct Item;

    std::shared_ptr<Job> job_;
    std::vector<Item> items_;  // assets to which others refer come first
    size_t madeCount_ = 0;
    // the assets made so far, by lower-case path; also if their bundle was closed meanwhile
    std::unordered_map<std::string, Ptr<Asset>> assets_;
    bool ownCopy_ = false;
    Ptr<Asset> result_;
};

}  // namespace engine
