/*
 * Enters the types of the resource code into the type list that the caller passes in. AddResTypes
 * does this in one chain of Add calls per group and keeps nothing itself.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "res/ABDependsLoad.h"
#include "res/ABFileMgr.h"
#include "res/AssetBundleLoadManager.h"
#include "res/BundleCommon.h"
#include "res/BundleManager.h"
#include "res/FileHelper.h"
#include "res/GameObjPoolMgr.h"
#include "res/GameObjectPool.h"
#include "res/LoadBundle.h"
#include "res/LoadModule.h"
#include "res/LoadedBundle.h"
#include "res/LoadedBundleCtrl.h"
#include "res/LoadingWindowRoot.h"
#include "res/NoUsePool.h"
#include "res/PrefabPoolUtils.h"
#include "res/PrefabTracer.h"
#include "res/RecordeBundles.h"
#include "res/ResSetting.h"
#include "res/ResourceLoader.h"
#include "res/sgUtils.h"

namespace QEND {

void AddResTypes(engine::TypeList& types) {
    // Nested types need entries of their own beside their class. AssetType, for one, is a
    // parameter of methods that ResourceLoader describes.
    types.Add<LoadModule>().Add<LoadModule::ManifestType>().Add<LoadModule::AssetType>().Add<LoadedBundle>();
    types.Add<FileHelper>().Add<ResourceLoader>().Add<ResSetting>();
    types.Add<LoadedBundleCtrl>().Add<GameObjectPool>().Add<RecordeBundles>();
    types.Add<GameObjPoolMgr>().Add<PrefabPoolUtils>().Add<NoUsePool>();
    types.Add<Bundle::AssetBundleConfig>()
        .Add<Bundle::BundleCommon>()
        .Add<Bundle::ABFileMgr>()
        .Add<Bundle::ABFileState>();
    types.Add<Bundle::ABDependsLoad>().Add<Bundle::AssetBundleData>().Add<Bundle::AssetBundleLoadManager>();
    types.Add<BundleManager>().Add<LoadBundle>();
    // PrefabTracer is declared outside the namespace QEND; the plain name still finds it, as long
    // as QEND has no type of that name.
    types.Add<PrefabTracer>().Add<LoadingWindowRoot>().Add<sgUtils>();
}

}  // namespace QEND
