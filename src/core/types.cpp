/*
 * Fills the type list it is given with the core types: singletons and their base, events, logging,
 * time, Lua support and helpers. It has one function and no state of its own, so the whole effect
 * lies in the list that the caller passes in. Nested types and enumerations are entered one by
 * one, next to the types that they belong to.
 */
#include "types.h"

#include "core/AppConst.h"
#include "core/ByteToString.h"
#include "core/CommonTools.h"
#include "core/Common_Base.h"
#include "core/Converter.h"
#include "core/EventMgr.h"
#include "core/EventToUI.h"
#include "core/Helper.h"
#include "core/HomePath.h"
#include "core/LogMgr.h"
#include "core/LuaBehaviour.h"
#include "core/LuaMgr.h"
#include "core/MainThreadDispatcher.h"
#include "core/MonoInstance.h"
#include "core/ProfilerData.h"
#include "core/TimeMgr.h"
#include "core/TimeScaleCore.h"
#include "core/Util.h"
#include "core/scripts/CGameApp.h"
#include "core/scripts/Clone.h"
#include "core/scripts/CountDownComponent.h"
#include "core/scripts/Md5Util.h"
#include "core/scripts/SGMath.h"
#include "core/scripts/Utils.h"
#include "core/scripts/gameMacros.h"
#include "engine/type/TypeList.h"

namespace QEND {

void AddCoreTypes(engine::TypeList& types) {
    types.Add<MonoInstance>().Add<MainThreadDispatcher>().Add<AppConst>().Add<gameMacros>();
    types.Add<LuaMgr>().Add<LuaBehaviour>().Add<InjectionObj>();
    types.Add<GameEvent>().Add<EventMgr>().Add<EventParameter>();
    types.Add<EventToUI>().Add<UIEventArg>().Add<ValueArg>().Add<ValueArg::ValueType>();
    // LogMgr::LOG_TYPE and LOG_TYPE are two different types despite the shared name, so each needs
    // its own entry.
    types.Add<LogMgr>().Add<LogMgr::LOG_TYPE>().Add<LOG_TYPE>().Add<LogLevel>();
    types.Add<TimeMgr>().Add<TimeScaleCore>().Add<CountDownComponent>().Add<CountDownData>();
    types.Add<Util>().Add<Utils>().Add<CGameApp>().Add<HomePath>().Add<Helper>().Add<Helper::Random>().Add<Md5Util>();
    types.Add<CommonTools>()
        .Add<BaseUITransformShow>()
        .Add<Common_Base>()
        .Add<ByteToString>()
        .Add<Converter>()
        .Add<Clone>();
    types.Add<SGMath>().Add<SGMath::SinTableElement>().Add<ProfilerData>().Add<ProfilerData::Result>();
}

}  // namespace QEND
