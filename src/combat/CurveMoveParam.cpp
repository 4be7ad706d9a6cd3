#include "combat/CurveMoveParam.h"

namespace QEND {

void CurveMoveParam::Describe(engine::Type<CurveMoveParam>& type) {
    type.Constructor<>()
        .States<&CurveMoveParam::isCarryOffTarget, &CurveMoveParam::isStopForTarget,
                &CurveMoveParam::aimActorTypeList>();
}

}  // namespace QEND
