// The skills that the player has learned.
#pragma once

#include "engine/base/Record.h"
#include "engine/text/OrderedMap.h"

namespace QEND {

class SkillData : public engine::Record {
public:
    engine::OrderedMap<int32_t, int32_t> Skills;  // the skill of each group
    int64_t Power = 0;                            // what they add to the strength of the player
};

}  // namespace QEND
