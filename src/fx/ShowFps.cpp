/*
 * Counts frames and, once more than UpdateInterval has passed, divides them by the time that
 * really went by. Unscaled time keeps a slowed or hastened game from changing the result.
 */
#include "fx/ShowFps.h"

#include <cmath>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LogMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {
void ShowFps::Describe(engine::Type<ShowFps>& type) {
    type.Base<engine::Component>()
        .Constant("UpdateInterval", UpdateInterval)
        .ScriptOnlyFields<&ShowFps::i_Frames, &ShowFps::f_LastInterval, &ShowFps::f_Fps>();
}

void ShowFps::OnFirstFrame() { f_LastInterval = UnscaledTime(); }

void ShowFps::OnFrame() {
    if (!LogMgr::GMSwitch()) return;
    ++i_Frames;
    const double now = UnscaledTime(), passed = now - f_LastInterval;
    if (passed <= UpdateInterval) return;
    const float before = std::exchange(f_Fps, static_cast<float>(i_Frames / passed));
    i_Frames = 0;
    f_LastInterval = now;
    // Compares whole tenths: 59.92 and 59.98 both give 599, so no event is raised.
    if (std::trunc(before * 10) != std::trunc(f_Fps * 10))
        CoreEntry::gEventMgr()->TriggerEvent(GE_FPS, EventParameter::Get(f_Fps));
}

}  // namespace QEND
