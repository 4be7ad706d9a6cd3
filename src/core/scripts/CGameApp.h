// The package's and the player's folder, as paths and as addresses.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

// Keeps the strings as fields so that the getters can return references. These last as long as the
// object, and their text changes when InitPath runs again.
class CGameApp : public engine::Record {
public:
    static void Describe(engine::Type<CGameApp>& type);

    static CGameApp& Instance();
    CGameApp() { InitPath(); }

    // The constructor has filled the paths already; calling this again just rebuilds them.
    void Init() { InitPath(); }
    void InitPath();

    const std::string& DataPath() const { return m_sDataPath; }
    const std::string& WWWDataPath() const { return m_sWWWDataPath; }
    const std::string& PersistentDataPath() const { return m_sPersistentDataPath; }
    const std::string& WWWPersistentDataPath() const { return m_sWWWPersistentDataPath; }

private:
    std::string m_sDataPath;
    std::string m_sWWWDataPath;
    std::string m_sPersistentDataPath;
    std::string m_sWWWPersistentDataPath;
};

}  // namespace QEND
