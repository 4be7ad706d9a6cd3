#include "core/TimeMgr.h"

#include "core/Clock.h"
#include "engine/object/Runtime.h"

namespace QEND {

void TimeMgr::Describe(engine::Type<TimeMgr>& type) {
    type.Base<engine::Component>()
        .Property<&TimeMgr::GlobalScale, &TimeMgr::StoreGlobalScale>()
        .Property<&TimeMgr::TimeScale, &TimeMgr::SetTimeScale>()
        // Seconds since the start, at whatever speed time runs: for scripts that wait.
        .StaticProperty("RealTime", &RealTime);
}

float TimeMgr::TimeScale() const { return engine::Runtime::Current().Time().scale; }

void TimeMgr::SetTimeScale(float value) { engine::Runtime::Current().SetTimeScale(m_globalScale * value); }

}  // namespace QEND
