// The list of one asset build: all its bundles, each with the bundles that it needs. The manifest can still be used
// when its own bundle is closed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/text/OrderedMap.h"

namespace engine {

class Manifest : public Asset {
public:
    // The manifest's name in its bundle.
    static constexpr std::string_view AssetName = "manifest";
    using Bundles = OrderedMap<std::string, std::vector<std::string>>;

    static void Describe(Type<Manifest>& type);
    static void AddReaders(AssetReaders& readers);
    // `bundles` has each bundle with those to which its own assets refer.
    explicit Manifest(Bundles bundles) : bundles_(std::move(bundles)) {}
    // The text of the manifest's file.
    std::string ToText() const;

    std::vector<std::string> AllBundles() const;
    // The bundles to which assets in this one refer. Like AllDependencies, empty for a bundle that the build does not
    // have.
    std::vector<std::string> DirectDependencies(const std::string& bundle) const;
    // All bundles that this one needs, directly or through others, in the order in which they have to be opened. The
    // bundle itself is not among them.
    std::vector<std::string> AllDependencies(const std::string& bundle) const;

private:
    Bundles bundles_;
};

}  // namespace engine
