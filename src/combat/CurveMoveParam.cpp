/*
 * Registers the dash settings so that scripts can create them and read the three fields.
 */
#include "combat/CurveMoveParam.h"

namespace QEND {

void CurveMoveParam::Describe(engine::Type<CurveMoveParam>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&CurveMoveParam::isCarryOffTarget, &CurveMoveParam::isStopForTarget,
                          &CurveMoveParam::aimActorTypeList>();
}

}  // namespace QEND
