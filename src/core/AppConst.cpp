/*
 * Adds the compile-time constants of AppConst to its type description, each under its name as
 * text, so a new or renamed constant needs a change here as well.
 */
#include "core/AppConst.h"

namespace QEND {

void AppConst::Describe(engine::Type<AppConst>& type) {
    type.Constant("DebugMode", DebugMode)
        .Constant("UpdateMode", UpdateMode)
        .Constant("UseAssetBundle", UseAssetBundle)
        .Constant("UseResources", UseResources)
        .Constant("SyncCount", SyncCount)
        .Constant("AssetCacheTime", AssetCacheTime)
        .Constant("GameFrameRate", GameFrameRate)
        .Constant("AppName", AppName)
        .Constant("ResDataDir", ResDataDir)
        .Constant("ExtName", ExtName)
        .Constant("AssetDir", AssetDir);
}

}  // namespace QEND
