#include "combat/CurveMoveParam.h"

namespace QEND {

void CurveMoveParam::Describe(engine::Type<CurveMoveParam>& type) {
    type.Constructor<>()
        .State("isCarryOffTarget", &CurveMoveParam::isCarryOffTarget)
        .State("isStopForTarget", &CurveMoveParam::isStopForTarget)
        .State("aimActorTypeList", &CurveMoveParam::aimActorTypeList);
}

}  // namespace QEND
