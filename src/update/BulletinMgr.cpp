#include "update/BulletinMgr.h"

#include "core/CoreEntry.h"
#include "engine/io/Preferences.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"
#include "res/BundleCommon.h"
#include "res/ResourceLoader.h"
#include "update/Md5Tool.h"

namespace QEND {
namespace {

constexpr const char* seenKey = "NotieMd5";

}  // namespace

void BulletinMgr::Describe(engine::Type<BulletinMgr>& type) {
    type.StaticProperties<&BulletinMgr::Instance>()
        .Methods<&BulletinMgr::ReadBulletin, &BulletinMgr::IsNew, &BulletinMgr::WriteBulletin,
                 &BulletinMgr::ReadLocal>();
}

BulletinMgr& BulletinMgr::Instance() { return engine::Shared<BulletinMgr>(); }

std::string BulletinMgr::ReadBulletin() {
    if (mData.empty()) ReadLocal();
    return mData;
}

bool BulletinMgr::IsNew() {
    if (mData.empty()) ReadLocal();
    return isNew;
}

void BulletinMgr::ReadLocal() {
    auto asset = CoreEntry::gResLoader()->LoadTextAsset("Data/Bulletin", ResourceLoader::AssetType::Csv, false);
    if (asset) mData = asset->Text();
    CompareAndSaveDigest(asset && !mData.empty() ? Bundle::Md5Tool::Md5Sum(mData) : "");
}

// If the site has no bulletin, the packaged one is read later, which the player may know already.
void BulletinMgr::WriteBulletin(const std::string& content) {
    isNew = false;
    for (const char* end : {"\r\n", "\n", "\r"}) {
        const std::string address = Bundle::BundleCommon::BaseUrl() + end;
        if (!content.starts_with(address)) continue;
        mData = engine::ReplaceAll(content, address, "");
        if (!mData.empty()) CompareAndSaveDigest(Bundle::Md5Tool::Md5Sum(mData));
        return;
    }
}

void BulletinMgr::CompareAndSaveDigest(const std::string& digest) {
    auto& preferences = engine::Shared<engine::Preferences>();
    isNew = !digest.empty() && digest != preferences.GetText(seenKey);
    preferences.SetText(seenKey, digest);
}

}  // namespace QEND
