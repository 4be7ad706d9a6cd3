#include "data/DataMgr.h"

#include "ui/UiUtil.h"

namespace QEND {

// Doesn't compare local times: they jump when summer time begins and ends.
int32_t SecondsLeft(int32_t secondsAtStart, const engine::DateTime& start) {
    const int64_t passed = (engine::DateTime::UnixMilliseconds() - UiUtil::ConvertDateTimeToUnix(start)) / 1000;
    return static_cast<int32_t>(std::clamp<int64_t>(secondsAtStart - passed, 0, INT32_MAX));
}

}  // namespace QEND
