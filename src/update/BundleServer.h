// Asks the site which server has the bundles: first for its version, then for the address, with which the bulletin
// comes.
#pragma once

#include "update/DownLoadTask.h"

namespace Bundle {

class AssetUpdateMgr;

struct GetBundleVersion {
    static void Describe(engine::Type<GetBundleVersion>& type);
    static void GetVersion(DownLoadTxtFileCallBack finishCallback, AssetUpdateMgr& parent);
};

struct GetBundleUrl {
    static void Describe(engine::Type<GetBundleUrl>& type);
    static void GetRemoteDownloadUrl(DownLoadTxtFileCallBack finishCallback, AssetUpdateMgr& parent);
};

}  // namespace Bundle
