/*
 * Keeps which bundles need which others, and works out the order for opening them. The reader and
 * ToText convert between the map and JSON, in which each bundle's name has a list of names.
 * AllDependencies walks that map depth first.
 */
#include "engine/assets/Manifest.h"

#include <span>
#include <string_view>
#include <unordered_set>

#include "engine/base/Find.h"
#include "engine/text/Json.h"

namespace engine {

void Manifest::Describe(Type<Manifest>& type) {
    type.Base<Asset>().Methods<&Manifest::AllBundles, &Manifest::DirectDependencies, &Manifest::AllDependencies>();
}

void Manifest::AddReaders(AssetReaders& readers) {
    readers.Add(".manifest", [](const AssetSource& source) {
        Bundles bundles;
        Json json = Json::Parse(source.bytes);
        for (const auto& [name, needs] : json.Members()) {
            // Makes the entry even if the list is empty, so that a bundle without needs is still
            // known.
            auto& names = bundles[name];
            for (const Json& other : needs.Items()) names.push_back(other.Text());
        }
        return New<Manifest>(std::move(bundles));
    });
}

std::string Manifest::ToText() const {
    Json json = Json::Object();
    for (const auto& [name, needs] : bundles_) json.Set(name, Json::Array({needs.begin(), needs.end()}));
    return json.Write();
}

std::vector<std::string> Manifest::AllBundles() const {
    std::vector<std::string> names;
    for (const auto& [name, needs] : bundles_) names.push_back(name);
    return names;
}

std::vector<std::string> Manifest::DirectDependencies(const std::string& bundle) const {
    return Lookup(bundles_, bundle);
}

// A bundle is added once all that it needs has been. If a needs b and c, and b needs c, the walk
// finishes c, b and a, and returns [c, b].
std::vector<std::string> Manifest::AllDependencies(const std::string& bundle) const {
    std::vector<std::string> all;
    std::unordered_set<std::string_view> visited{bundle};
    // The chain from `bundle` to the one that is being looked at, each with the dependencies that are still to come.
    // Not recursive, since a list from the web may be deeper than the stack.
    std::vector<std::pair<const std::string*, std::span<const std::string>>> chain;
    auto enter = [&](const std::string& name) {
        auto found = bundles_.find(name);
        chain.emplace_back(&name, found == bundles_.end() ? std::span<const std::string>() : found->second);
    };
    for (enter(bundle); !chain.empty();) {
        auto& [name, dependenciesLeft] = chain.back();
        if (dependenciesLeft.empty()) {
            all.push_back(*name);
            chain.pop_back();
            continue;
        }
        const std::string& other = dependenciesLeft.front();
        // Advanced before `enter`, which can move the chain's storage and leave this reference
        // dangling. `other` stays valid, as it lies in bundles_.
        dependenciesLeft = dependenciesLeft.subspan(1);
        // Marking on entry also ends cycles.
        if (visited.insert(other).second) enter(other);
    }
    all.pop_back();  // the bundle itself
    return all;
}

}  // namespace engine
