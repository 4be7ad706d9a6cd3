// The skills that the player has learned.
#pragma once

#include "engine/text/OrderedMap.h"
#include "engine/type/Type.h"

namespace QEND {

class SkillData : public engine::Record {
public:
    static void Describe(engine::Type<SkillData>& type) {
        type.State("Skills", &SkillData::Skills).State("Power", &SkillData::Power);
    }

    engine::OrderedMap<int32_t, int32_t> Skills;  // the skill of each group
    int64_t Power = 0;                            // what they add to the strength of the player
};

}  // namespace QEND
