// The everyday states of a character, and those of a cutscene.
#pragma once

#include "motion/IActorState.h"

namespace QEND {

class StandState : public IActorState {
public:
    static void Describe(engine::Type<StandState>& type) { type.Base<IActorState>(); }

    void OnEnter() override;
    void FrameUpdate() override;

private:
    double lastTime = 0;  // when it last thought of moving about a little
    std::string standAin, idleAni;
};

class RunState : public IActorState {
public:
    static void Describe(engine::Type<RunState>& type) { type.Base<IActorState>(); }

    void OnEnter() override;
    void OnExit(const StateParameter& next) override;
    // Nothing but a hit is refused, and that by the main player alone.
    bool CanChangeState(const StateParameter& next) const override;
};

class StoryStandState : public IActorState {
public:
    static void Describe(engine::Type<StoryStandState>& type) { type.Base<IActorState>(); }

    void OnEnter() override { FrameUpdate(); }
    void FrameUpdate() override;
};

// Plays the clip that was asked for, once.
class StoryPlayAnimState : public IActorState {
public:
    static void Describe(engine::Type<StoryPlayAnimState>& type) { type.Base<IActorState>(); }

    void OnEnter() override;
};

// Again and again.
class StoryPlayAnimLoopState : public StoryPlayAnimState {
public:
    static void Describe(engine::Type<StoryPlayAnimLoopState>& type) { type.Base<StoryPlayAnimState>(); }

    void FrameUpdate() override { OnEnter(); }
};

}  // namespace QEND
