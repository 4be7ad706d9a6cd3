#include "core/TimeMgr.h"

#include "engine/object/Runtime.h"

namespace QEND {

void TimeMgr::Describe(engine::Type<TimeMgr>& type) {
    type.Base<engine::Component>()
        .Property("GlobalScale", &TimeMgr::GlobalScale, &TimeMgr::SetGlobalScale)
        .Property("TimeScale", &TimeMgr::TimeScale, &TimeMgr::SetTimeScale);
}

float TimeMgr::TimeScale() const { return engine::Runtime::Current().Time().scale; }

void TimeMgr::SetTimeScale(float value) { engine::Runtime::Current().SetTimeScale(m_globalScale * value); }

}  // namespace QEND
