// The facade over bundles and assets: templates, text, materials and sounds by their path. Reached through
// CoreEntry::gResLoader.
#pragma once

#include "engine/assets/TextAsset.h"
#include "engine/object/Component.h"

namespace QEND {

class ResourceLoader : public engine::Component {
public:
    static void Describe(engine::Type<ResourceLoader>& type) { type.Base<engine::Component>(); }

    // None when it is missing, which is logged unless the caller only checks.
    engine::Ptr<engine::TextAsset> LoadTextAsset(const std::string& path, bool bCheck = false);
};

}  // namespace QEND
