#include "types.h"

#include "engine/type/TypeList.h"
#include "update/BundleCommon.h"
#include "update/CVersionManager.h"
#include "update/CurrentBundleVersion.h"
#include "update/DownLoadTask.h"
#include "update/DownloadAssetSizeCaculate.h"
#include "update/HttpDownloadManager.h"
#include "update/LZMATool.h"
#include "update/Md5Tool.h"
#include "update/WinUpdate.h"
#include "update/XMLTool.h"
#include "update/ZipMgr.h"

namespace QEND {

void AddUpdateTypes(engine::TypeList& types) {
    types.Add<Bundle::HttpDownloadManager>()
        .Add<Bundle::HttpDownload>()
        .Add<Bundle::HttpDownloadTask>()
        .Add<Bundle::BundleCommon>()
        .Add<Bundle::XMLTool>()
        .Add<Bundle::Md5Tool>()
        .Add<Bundle::LZMATool>()
        .Add<Bundle::DownLoadTask>()
        .Add<Bundle::BundleDownLoadTask>()
        .Add<Bundle::TextDownLoadTask>()
        .Add<Bundle::WWWDownloadTask>()
        .Add<Bundle::DownLoadType>()
        .Add<Bundle::DownloadAssetSizeCaculate>()
        .Add<CVersionManager>()
        .Add<VersionProgressEvent>()
        .Add<EVersionState>()
        .Add<CurrentBundleVersion>()
        .Add<WinUpdate>()
        .Add<ZipMgr>();
}

}  // namespace QEND
