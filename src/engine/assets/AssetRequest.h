// An asset on its way out of a bundle. Workers read it together with everything it refers to, and make what they can;
// the main thread makes the others, a few milliseconds a frame.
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

    // None until the request is done, and when there is no such asset.
    Ptr<Asset> Result() const { return Done() ? result_ : nullptr; }
    float Progress() const override;

    // For bundles: starts to load the asset at `slot`. When that is none, the request fails in the next frame.
    static Ptr<AssetRequest> Start(Ptr<Bundle> bundle, AssetSlot* slot, std::string_view name, bool anew = false);

protected:
    bool Poll() override;

private:
    struct Job;
    struct Item;

    std::shared_ptr<Job> job_;
    std::vector<Item> items_;  // those that others refer to first
    size_t made_ = 0;
    std::unordered_map<std::string, Ptr<Asset>> assets_;  // by lower-case path, also when their bundle was closed
    bool anew_ = false;
    Ptr<Asset> result_;
};

}  // namespace engine
