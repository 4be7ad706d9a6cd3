#include "motion/types.h"

#include "engine/type/TypeList.h"
#include "motion/EventTouchMono.h"

namespace QEND {

void AddMotionTypes(engine::TypeList& types) { types.Add<EventTouchMono>(); }

}  // namespace QEND
