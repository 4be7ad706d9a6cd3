// The bulletin on the login screen: the text that the bundles' site sends with its address, or else the packaged one.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class BulletinMgr : public engine::Record {
public:
    static void Describe(engine::Type<BulletinMgr>& type);
    static BulletinMgr& Instance();

    std::string ReadBulletin();
    // Returns whether the text is new to the player. After the next start it counts as known.
    bool IsNew();
    // Takes over the site's whole file: the address, which is in BundleCommon already, and the bulletin behind it.
    void WriteBulletin(const std::string& content);
    void ReadLocal();

private:
    void CompareAndSaveDigest(const std::string& digest);

    std::string mData;  // empty: not read yet
    bool isNew = false;
};

}  // namespace QEND
