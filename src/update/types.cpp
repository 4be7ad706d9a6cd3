/*
 * Enters the types of the update code in the engine's type list, through one chain of Add calls.
 * It names just the types: what a type offers is told elsewhere, for WinUpdate, XMLTool and ZipMgr
 * in their static Describe functions. The headers are needed in full, because nested types such as
 * UpdateHelper::UpdateStep can't be named from a forward declaration.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "update/ABProcessor.h"
#include "update/AssetCopy.h"
#include "update/AssetDownload.h"
#include "update/AssetUpdateMgr.h"
#include "update/AssetUpdateUI.h"
#include "update/BackUpdate.h"
#include "update/BulletinMgr.h"
#include "update/BundleServer.h"
#include "update/CVersionManager.h"
#include "update/CheckUpdateDll.h"
#include "update/ConfigBase.h"
#include "update/CurrentBundleVersion.h"
#include "update/DownLoadTask.h"
#include "update/DownloadAssetSizeCaculate.h"
#include "update/DownloadHelper.h"
#include "update/DownloadThread.h"
#include "update/HttpDownloadManager.h"
#include "update/LZMATool.h"
#include "update/Md5Tool.h"
#include "update/UpdateHelper.h"
#include "update/WinUpdate.h"
#include "update/XMLTool.h"
#include "update/ZipMgr.h"

namespace QEND {

// Each Add returns something that has Add again, which carries the chain. Nested types and enums
// have entries of their own: UpdateHelper is followed by its UpdateStep, UpdateResult and
// FileInfo, and VersionProgressEvent by EVersionState, the type of its state. The function lies in
// QEND, so types of the other namespace are written with Bundle:: in front.
void AddUpdateTypes(engine::TypeList& types) {
    types.Add<HttpDownloadManager>()
        .Add<Bundle::HttpDownload>()
        .Add<Bundle::HttpDownloadTask>()
        .Add<Bundle::ABProcessor>()
        .Add<Bundle::AssetVersionCompare>()
        .Add<Bundle::AssetCleaner>()
        .Add<Bundle::AssetDecompress>()
        .Add<Bundle::DecompressThread>()
        .Add<Bundle::XMLTool>()
        .Add<Bundle::Md5Tool>()
        .Add<Bundle::LZMATool>()
        .Add<Bundle::DownLoadTask>()
        .Add<Bundle::BundleDownLoadTask>()
        .Add<Bundle::TextDownLoadTask>()
        .Add<Bundle::WWWDownloadTask>()
        .Add<Bundle::DownLoadType>()
        .Add<Bundle::DownloadAssetSizeCaculate>()
        .Add<Bundle::GetBundleVersion>()
        .Add<Bundle::GetBundleUrl>()
        .Add<Bundle::AssetDownload>()
        .Add<Bundle::AssetUpdateMgr>()
        .Add<Bundle::AssetUpdateUI>()
        .Add<Bundle::AssetUpdateUIMsgTips>()
        .Add<Bundle::LoadAssetUpdateRoot>()
        .Add<AssetCopy>()
        .Add<BackUpdate>()
        .Add<BulletinMgr>()
        .Add<CheckUpdateDll>()
        .Add<DllUpdateScene>()
        .Add<ResUpdateScene>()
        .Add<ConfigBase>()
        .Add<ConfigMgr>()
        .Add<ConfigDownLoads>()
        .Add<DownloadHelper>()
        .Add<DownloadThread>()
        .Add<UpdateHelper>()
        .Add<UpdateHelper::UpdateStep>()
        .Add<UpdateHelper::UpdateResult>()
        .Add<UpdateHelper::FileInfo>()
        .Add<CVersionManager>()
        .Add<VersionProgressEvent>()
        .Add<EVersionState>()
        .Add<CurrentBundleVersion>()
        .Add<WinUpdate>()
        .Add<ZipMgr>();
}

}  // namespace QEND
