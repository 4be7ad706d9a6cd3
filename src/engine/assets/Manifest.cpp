#include "engine/assets/Manifest.h"

#include <string_view>
#include <unordered_set>

#include "engine/text/Json.h"

namespace engine {

void Manifest::Describe(Type<Manifest>& type) {
    type.Base<Asset>()
        .Method("AllBundles", &Manifest::AllBundles)
        .Method("DirectDependencies", &Manifest::DirectDependencies)
        .Method("AllDependencies", &Manifest::AllDependencies);
}

void Manifest::AddReaders(AssetReaders& readers) {
    readers.Add(".manifest", [](const AssetSource& source) {
        Bundles bundles;
        Json json = Json::Parse(source.bytes);
        for (const auto& [name, needs] : json.Members()) {
            auto& names = bundles[name];
            for (const Json& other : needs.Items()) names.push_back(other.Text());
        }
        return New<Manifest>(std::move(bundles));
    });
}

std::string Manifest::Write() const {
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
    auto found = bundles_.find(bundle);
    return found == bundles_.end() ? std::vector<std::string>() : found->second;
}

std::vector<std::string> Manifest::AllDependencies(const std::string& bundle) const {
    std::vector<std::string> all;
    std::unordered_set<std::string_view> met{bundle};
    auto visit = [&](auto&& self, const std::string& name) -> void {
        auto found = bundles_.find(name);
        if (found == bundles_.end()) return;
        for (const std::string& other : found->second) {
            if (!met.insert(other).second) continue;
            self(self, other);
            all.push_back(other);
        }
    };
    visit(visit, bundle);
    return all;
}

}  // namespace engine
