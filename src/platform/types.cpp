/*
 * Registers the platform classes in the engine's type list, through which scripts, scenes and
 * templates find them by name. The one function here has to name each class itself.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "platform/AppStore.h"
#include "platform/DataEvent.h"
#include "platform/DeviceUtil.h"
#include "platform/GuangDianTongCall.h"
#include "platform/KestrupSDK.h"
#include "platform/LogCatchMgr.h"
#include "platform/NoneSDK.h"
#include "platform/PlatformListener.h"
#include "platform/PomSDK.h"
#include "platform/PushManager.h"
#include "platform/QuellanSDK.h"
#include "platform/SDKMgr.h"
#include "platform/StandInHost.h"
#include "platform/TestSDK.h"
#include "platform/ThirdPartyEntry.h"
#include "platform/VorkelSDK.h"
#include "platform/ZorvuSDK.h"

namespace QEND {

void AddPlatformTypes(engine::TypeList& types) {
    types.Add<SDKMgr>().Add<SDK_TYPE>().Add<OPERATE_DATA_TYPE>();
    // A new adapter needs its header above and an entry here, or scripts can't name it. The two
    // base classes stand ahead of the adapters that derive from them.
    types.Add<SdkBase>()
        .Add<TwoStepSdk>()
        .Add<NoneSDK>()
        .Add<TestSDK>()
        .Add<VorkelSDK>()
        .Add<ZorvuSDK>()
        .Add<QuellanSDK>()
        .Add<PomSDK>()
        .Add<KestrupSDK>();
    types.Add<PlatformListener>().Add<StandInHost>();
    types.Add<PushManager>()
        .Add<xgPush>()
        .Add<GuangDianTongCall>()
        .Add<Miscellaneous>()
        .Add<DeviceUtil>()
        .Add<AppStore>()
        .Add<DataEvent>()
        .Add<ServerList>()
        .Add<ThirdPartyEntry>()
        .Add<LogCatchMgr>();
}

}  // namespace QEND
