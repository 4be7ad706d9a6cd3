/*
 * Builds the game's folder paths and their address forms once from the engine's shared folders.
 */
#include "core/scripts/CGameApp.h"

#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"

namespace QEND {

void CGameApp::Describe(engine::Type<CGameApp>& type) {
    type.StaticProperties<&CGameApp::Instance>()
        .Methods<&CGameApp::Init, &CGameApp::InitPath>()
        .Properties<&CGameApp::DataPath, &CGameApp::WWWDataPath, &CGameApp::PersistentDataPath,
                    &CGameApp::WWWPersistentDataPath>();
}

// The shared object's constructor runs InitPath, so the paths are filled before anybody reads
// them.
CGameApp& CGameApp::Instance() { return engine::Shared<CGameApp>(); }

void CGameApp::InitPath() {
    const auto& folders = engine::Shared<engine::Folders>();
    m_sDataPath = folders.applicationData + "!assets/";
    // Each address is built from the path assigned just before it, so the order matters.
    m_sWWWDataPath = "jar:file://" + m_sDataPath;
    m_sPersistentDataPath = folders.persistent + "/";
    m_sWWWPersistentDataPath = "file://" + m_sPersistentDataPath;
}

}  // namespace QEND
