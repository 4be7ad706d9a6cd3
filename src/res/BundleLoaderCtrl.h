// Knows the loaders of all bundles that are being loaded.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/base/Record.h"

namespace QEND {

class BundleLoader;

class BundleLoaderCtrl {
public:
    static BundleLoaderCtrl& Instance();

    void AddBundleLoader(const std::string& abName, engine::Ptr<BundleLoader> loader);
    void RemoveBundleLoader(const std::string& abName);
    // Returns null when the bundle isn't being loaded.
    engine::Ptr<BundleLoader> GetBundleLoader(const std::string& abName) const;

private:
    std::unordered_map<std::string, engine::Ptr<BundleLoader>> m_BundleLoaders;
};

}  // namespace QEND
