/*
 * Keeps a map from a bundle's relative path to its config row and state, shared through
 * Instance(). Reads and state changes look a path up without inserting it, so only AddABFile makes
 * a bundle known. Rows are held by pointer, and GetABConfig hands out that same row.
 */
#include "res/ABFileMgr.h"

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace Bundle {

void AssetBundleConfig::Describe(engine::Type<AssetBundleConfig>& type) {
    type.Constructor<>()
        .Fields<&AssetBundleConfig::ABName, &AssetBundleConfig::RelativePath, &AssetBundleConfig::MD5Value,
                &AssetBundleConfig::FileSize, &AssetBundleConfig::Build>();
}

void ABFileMgr::Describe(engine::Type<ABFileMgr>& type) {
    type.StaticProperties<&ABFileMgr::Instance>()
        .Methods<&ABFileMgr::AddABFile, &ABFileMgr::SetABFileState, &ABFileMgr::GetABFileState, &ABFileMgr::GetABConfig,
                 &ABFileMgr::SetAllState>();
}

ABFileMgr& ABFileMgr::Instance() { return engine::Shared<ABFileMgr>(); }

void ABFileMgr::AddABFile(engine::Ptr<AssetBundleConfig> config, ABFileState state) {
    // Copied first, because the next line moves `config` away while the key is still needed.
    const std::string path = config->RelativePath;
    m_bundles[path] = {std::move(config), state};
}

void ABFileMgr::SetABFileState(const std::string& abRelative, ABFileState state) {
    auto found = m_bundles.find(abRelative);
    if (found != m_bundles.end()) found->second.state = state;
}

ABFileState ABFileMgr::GetABFileState(const std::string& abRelative) const {
    const auto* found = engine::Find(m_bundles, abRelative);
    return found ? found->state : ABFileState::NONE;
}

engine::Ptr<AssetBundleConfig> ABFileMgr::GetABConfig(const std::string& abRelative) const {
    const auto* found = engine::Find(m_bundles, abRelative);
    return found ? found->config : nullptr;
}

bool ABFileMgr::IsDownloaded(const AssetBundleConfig& row) const {
    const auto* found = engine::Find(m_bundles, row.RelativePath);
    // The MD5 must match as well: if the map holds a path as DOWNLOADED with MD5 "a", a row with
    // the same path and "b" gives false.
    return found && found->state == ABFileState::DOWNLOADED && found->config->MD5Value == row.MD5Value;
}

void ABFileMgr::SetAllState(ABFileState state) {
    for (auto& [path, known] : m_bundles) known.state = state;
}

}  // namespace Bundle
