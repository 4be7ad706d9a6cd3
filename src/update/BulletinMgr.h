// The bulletin on the login screen: what the bundles' site sends along with its address, or else the packaged text.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class BulletinMgr : public engine::Record {
public:
    static void Describe(engine::Type<BulletinMgr>& type);
    static BulletinMgr& Instance();

    std::string ReadBulletin();
    // Whether the player has not seen this text yet. It counts as seen from now on, also after a restart.
    bool IsNew();
    // The site's whole file: the address, which stands in BundleCommon already, and the bulletin behind it.
    void WriteBulletin(const std::string& content);
    void ReadLocal();

private:
    void Remember(const std::string& digest);

    std::string mData;  // empty = not read yet
    bool isNew = false;
};

}  // namespace QEND
