/*
 * Shows the impact of a hit for a short time, by a faster clip or by halting the game. OnUse
 * starts the effect, OnFrame ends it when its time is up, and OnUseEnd can end it sooner; the
 * derived cell replaces only the settings, the start and the undoing.
 */
#include "combat/FrameStopCells.h"

#include "actor/ActorObj.h"
#include "core/Clock.h"
#include "core/TimeScaleCore.h"
#include "engine/object/Runtime.h"

namespace QEND {
void FrameStopCell::Describe(engine::Type<FrameStopCell>& type) {
    type.Base<ISkillCell>()
        .ScriptOnlyFields<&FrameStopCell::m_frameStopStartTime, &FrameStopCell::m_frameStopTime,
                          &FrameStopCell::m_actor>()
        .Methods<&FrameStopCell::SkillFrameStopStart>();
}

void FrameStopCell::Init(const Data& cellData, SkillBase* skillBase, ActorObj* actorBase) {
    ISkillCell::Init(cellData, skillBase);
    m_actor = actorBase;
    m_frameStopStartTime = 0;
    m_frameStopTime = 0.2f;
}

void FrameStopCell::OnUse() {
    if (m_frameStopTime > 0) SkillFrameStopStart();
}

void FrameStopCell::SkillFrameStopStart() {
    if (!m_actor) return;
    m_clip = m_actor->GetCurPlayAction();
    m_actor->SetActionSpeed(m_clip, 1.5f);
    m_frameStopStartTime = UnscaledTime();
}

void FrameStopCell::OnFrame() {
    // Measured in unscaled time, because the derived cell sets the time scale to 0 and a scaled
    // clock would stand still.
    if (m_frameStopStartTime > 0 && m_frameStopTime > 0 && UnscaledTime() - m_frameStopStartTime > m_frameStopTime)
        OnUseEnd();
}

void FrameStopCell::OnUseEnd() {
    // Both times are zeroed afterwards, so a second call, after OnFrame has ended the effect,
    // undoes nothing again.
    if (m_frameStopStartTime > 0 || m_frameStopTime > 0) EndFrameStop();
    m_frameStopStartTime = 0;
    m_frameStopTime = 0;
}

void FrameStopCell::EndFrameStop() {
    // Names the clip that was made faster: the actor may play another one by now.
    if (m_actor) m_actor->SetActionSpeed(std::exchange(m_clip, {}), 1);
}

// --- The whole game

void FrameStopCellEx::Describe(engine::Type<FrameStopCellEx>& type) {
    type.Base<FrameStopCell>().Property("m_frameStopCellDesc", &FrameStopCellEx::Desc);
}

void FrameStopCellEx::Init(const Data& cellData, SkillBase* skillBase, ActorObj* actorBase) {
    FrameStopCell::Init(cellData, skillBase, actorBase);
    // Must follow the base Init, which sets 0.2. Without settings the time is 0 and OnUse doesn't
    // start the stop.
    m_frameStopTime = m_cellData ? DescOrDefaults().frameStopTime : 0;
}

void FrameStopCellEx::SkillFrameStopStart() {
    // If the time scale isn't taken, the start time stays 0 and OnFrame has nothing to end.
    if (TimeScaleCore::SetValue(0)) m_frameStopStartTime = UnscaledTime();
}

void FrameStopCellEx::EndFrameStop() { TimeScaleCore::ResetValue(); }

}  // namespace QEND
