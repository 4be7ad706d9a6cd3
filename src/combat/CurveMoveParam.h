// The settings of a dash that a skill makes its caster do. Only scripts read them.
#pragma once

#include <vector>

#include "actor/ActorType.h"
#include "engine/type/Type.h"

namespace QEND {

struct CurveMoveParam : engine::Record {
    static void Describe(engine::Type<CurveMoveParam>& type);

    bool isCarryOffTarget = false;
    bool isStopForTarget = false;
    std::vector<ActorType> aimActorTypeList;
};

}  // namespace QEND
