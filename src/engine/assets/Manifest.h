// The list of one asset build: every bundle and what it needs. It stays usable after its own bundle is closed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/text/OrderedMap.h"

namespace engine {

class Manifest : public Asset {
public:
    // What the manifest is called in its bundle.
    static constexpr std::string_view AssetName = "manifest";
    using Bundles = OrderedMap<std::string, std::vector<std::string>>;

    static void Describe(Type<Manifest>& type);
    static void AddReaders(AssetReaders& readers);
    // Each bundle with those that it refers to itself.
    explicit Manifest(Bundles bundles) : bundles_(std::move(bundles)) {}
    // The text of the manifest's file.
    std::string Write() const;

    std::vector<std::string> AllBundles() const;
    // Both are empty for a name that the build does not have.
    std::vector<std::string> DirectDependencies(const std::string& bundle) const;
    // Those that others need first; `bundle` itself is not among them.
    std::vector<std::string> AllDependencies(const std::string& bundle) const;

private:
    Bundles bundles_;
};

}  // namespace engine
