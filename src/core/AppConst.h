// Constants for scripts: the program's name, its folders, and which parts of the asset system are built in.
#pragma once

#include "engine/assets/BundleNames.h"
#include "engine/type/Type.h"

namespace QEND {

struct AppConst {
    static void Describe(engine::Type<AppConst>& type);

    static constexpr bool DebugMode = true;   // content is read where it was packed, and not copied at the first start
    static constexpr bool UpdateMode = true;  // resources are checked against the content network at the start
    static constexpr bool UseAssetBundle = true;  // assets come out of bundles
    static constexpr bool UseResources = false;
    static constexpr int32_t SyncCount = 1;
    static constexpr float AssetCacheTime = 30;   // seconds
    static constexpr int32_t GameFrameRate = 30;  // frames per second; the game itself doesn't use it
    static constexpr const char* AppName = "Morvast";
    static constexpr const char* ResDataDir = "ResData/";
    static constexpr std::string_view ExtName = engine::BundleExtension;
    static constexpr const char* AssetDir = "StreamingAssets";
};

}  // namespace QEND
