// Cells that let a hit sink in: who is hit moves faster for a moment, or the whole game stands still. Both go by real
// time.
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
    virtual void Release();

    double m_frameStopStartTime = 0;  // 0 while it does not run
    float m_frameStopTime = 0;        // seconds
    engine::Ref<ActorObj> m_actor;    // who was hit

private:
    std::string m_clip;  // what it played then
};

class FrameStopCellEx : public FrameStopCell {
public:
    static void Describe(engine::Type<FrameStopCellEx>& type);

    using ISkillCell::Init;
    void Init(const Data& cellData, SkillBase* skillBase, ActorObj* actorBase) override;
    void SkillFrameStopStart() override;

protected:
    void Release() override;
};

}  // namespace QEND
