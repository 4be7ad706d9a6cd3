// Cells that stress a hit: FrameStopCell plays the target's clip faster for a moment, FrameStopCellEx stops the whole
// game. Both measure real time.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class FrameStopCell : public SkillCell<FrameStopCellDesc> {
public:
    static void Describe(engine::Type<FrameStopCell>& type);

    using ISkillCell::Init;
    void Init(const Data& cellData, SkillBase* skillBase, ActorObj* actorBase) override;
    virtual void SkillFrameStopStart();

    void OnFrame() override;

protected:
    void OnUse() override;
    void OnUseEnd() override;
    virtual void EndFrameStop();

    double m_frameStopStartTime = 0;  // 0 while it does not run
    float m_frameStopTime = 0;        // seconds
    engine::Ref<ActorObj> m_actor;    // who was hit

private:
    std::string m_clip;  // the clip that was made faster
};

class FrameStopCellEx : public FrameStopCell {
public:
    static void Describe(engine::Type<FrameStopCellEx>& type);

    using ISkillCell::Init;
    void Init(const Data& cellData, SkillBase* skillBase, ActorObj* actorBase) override;
    void SkillFrameStopStart() override;

protected:
    void EndFrameStop() override;
};

}  // namespace QEND
