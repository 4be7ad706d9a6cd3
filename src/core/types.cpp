#include "types.h"

#include "core/AppConst.h"
#include "core/ApplicationFunction.h"
#include "core/BaseTool.h"
#include "core/ByteToString.h"
#include "core/CGameApp.h"
#include "core/Clone.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/CountDownComponent.h"
#include "core/EventMgr.h"
#include "core/EventToUI.h"
#include "core/GmMgr.h"
#include "core/Helper.h"
#include "core/HomePath.h"
#include "core/InitGame.h"
#include "core/LoginOut.h"
#include "core/LuaBehaviour.h"
#include "core/LuaMgr.h"
#include "core/MainThreadDispatcher.h"
#include "core/Md5Util.h"
#include "core/ModuleServer.h"
#include "core/MonoInstance.h"
#include "core/NumGetString.h"
#include "core/RoleUtility.h"
#include "core/StartFailure.h"
#include "core/TimeMgr.h"
#include "core/TimeScaleCore.h"
#include "core/Tour.h"
#include "core/Util.h"
#include "core/Utils.h"
#include "core/gameMacros.h"
#include "core/sgUtils.h"
#include "engine/type/TypeList.h"

namespace QEND {

void AddCoreTypes(engine::TypeList& types) {
    types.Add<CoreEntry>().Add<MonoInstance>().Add<MainThreadDispatcher>().Add<AppConst>().Add<gameMacros>();
    types.Add<ApplicationFunction>()
        .Add<LuaMgr>()
        .Add<LuaBehaviour>()
        .Add<InjectionObj>()
        .Add<ModuleServer>()
        .Add<GmMgr>();
    types.Add<InitGame>().Add<LoginOut>().Add<UIInitGame>().Add<StartFailure>().Add<Tour>();
    types.Add<GameEvent>().Add<EventMgr>().Add<EventParameter>();
    types.Add<EventToUI>().Add<UIEventArg>().Add<ValueArg>().Add<ValueArg::ValueType>();
    types.Add<LogMgr>().Add<LogMgr::LOG_TYPE>().Add<LOG_TYPE>();
    types.Add<TimeMgr>().Add<TimeScaleCore>().Add<CountDownComponent>().Add<CountDownData>();
    types.Add<Util>().Add<Utils>().Add<CGameApp>().Add<HomePath>().Add<Helper>().Add<Helper::Random>().Add<Md5Util>();
    types.Add<CommonTools>().Add<BaseTool>().Add<ActorType>();
    types.Add<RoleUtility>().Add<sgUtils>().Add<ByteToString>().Add<NumGetString>().Add<Clone>();
}

}  // namespace QEND
