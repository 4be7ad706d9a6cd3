#include "types.h"

#include "engine/type/TypeList.h"
#include "motion/EventTouchMono.h"
#include "motion/SceneDataMgr.h"

namespace QEND {

void AddMotionTypes(engine::TypeList& types) { types.Add<EventTouchMono>().Add<SceneDataMgr>(); }

}  // namespace QEND
