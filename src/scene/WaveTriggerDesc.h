// The condition for the next wave of monsters. Scripts set it for GameLogicMgr.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

enum class WTC_TYPE : int32_t { DEFAULT = 0, LASTWAVEOVER = 1, LASTWAVEBEGAN = 2, ZONE = 3 };

enum class WTL_TYPE : int32_t { NONE = 0, MONSTERUPDATE = 1 };

struct WaveTriggerDesc : engine::Record {
    static void Describe(engine::Type<WaveTriggerDesc>& type);

    int32_t mapID = 0, zoneID = 0, waveSeq = 0;
    float turbulenceTime = 0;  // seconds over which the monsters of a wave come one by one
    WTC_TYPE trigType = WTC_TYPE::DEFAULT;
    WTL_TYPE loopType = WTL_TYPE::NONE;
    int32_t loopMonsterID = 0;
    float loopMonsterIntervalTime = 0, loopTimeRange = 0;
    // For ZONE: the least x, y and z of the area into which the player has to walk, and then the greatest. For
    // LASTWAVEBEGAN, arg1 is the number of seconds until the wave comes.
    float arg1 = 0, arg2 = 0, arg3 = 0, arg4 = 0, arg5 = 0, arg6 = 0;
};

}  // namespace QEND
