// The record of a hit, kept by the character who was hit.
#pragma once

#include "combat/DamageParam.h"

namespace QEND {

struct BehitParam : engine::Record {
    static void Describe(engine::Type<BehitParam>& type);

    int32_t hp = 0;  // the health that it takes; below 0 it heals
    DamageDisplayType displayType = {};
    engine::Ptr<DamageParam> damgageInfo;

    void clean();
};

}  // namespace QEND
