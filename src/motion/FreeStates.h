// What a character does of its own accord: it comes into the world, stands, walks, gathers, aims, plays its part in a
// cutscene. Only scripts have it gather, aim or fit.
#pragma once

#include "motion/IActorState.h"

namespace QEND {

// Plays one clip, and nobody can touch the character meanwhile.
class UntouchableState : public IActorState {
public:
    static void Describe(engine::Type<UntouchableState>& type);

    // The clip is over.
    void EndEnterState();

protected:
    using IActorState::IActorState;
    void Play(const std::string& clip, float seconds);
    void Exit(const StateParameter& next) override;
};

class EnterState : public UntouchableState {
public:
    static void Describe(engine::Type<EnterState>& type);
    EnterState();

    // The camera has shown it and goes back to the player.
    void EndEnterStateFromCamera(ActorObj* actorbase);

protected:
    void Enter() override;
};

class FitState : public UntouchableState {
public:
    static void Describe(engine::Type<FitState>& type) { type.Base<UntouchableState>(); }
    FitState();

protected:
    void Enter() override;
};

class StandState : public IActorState {
public:
    static void Describe(engine::Type<StandState>& type) { type.Base<IActorState>(); }
    StandState();

    void FrameUpdate() override;

protected:
    void Enter() override;

private:
    double lastTime = 0;  // when it last thought of moving about a little
    std::string standAin, idleAni;
};

// On its way, at its own speed.
class MovingState : public IActorState {
public:
    static void Describe(engine::Type<MovingState>& type) { type.Base<IActorState>(); }

    void FrameUpdate() override;

protected:
    using IActorState::IActorState;
    void Enter() override;

private:
    void Walk();

    std::string m_castClip;  // of the skill that it casts on the way
};

class RunState : public MovingState {
public:
    static void Describe(engine::Type<RunState>& type) { type.Base<MovingState>(); }
    RunState();

protected:
    void Exit(const StateParameter& next) override;
};

class CollectState : public IActorState {
public:
    static void Describe(engine::Type<CollectState>& type);
    CollectState();

    void AutoExitState();

protected:
    void Enter() override;
};

// Before a cast: the stick turns the character.
class AimingState : public IActorState {
public:
    static void Describe(engine::Type<AimingState>& type) { type.Base<IActorState>(); }
    AimingState();

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;
};

// --- Cutscenes

class StoryState : public IActorState {
public:
    static void Describe(engine::Type<StoryState>& type) { type.Base<IActorState>(); }

protected:
    using IActorState::IActorState;
    void Enter() override;
    virtual std::string Clip() const { return CurParam.animInStory; }
};

class StoryStandState : public StoryState {
public:
    static void Describe(engine::Type<StoryStandState>& type) { type.Base<StoryState>(); }
    StoryStandState();

    void FrameUpdate() override;

protected:
    std::string Clip() const override { return "idle"; }
};

// Plays the clip that was asked for, once.
class StoryPlayAnimState : public StoryState {
public:
    static void Describe(engine::Type<StoryPlayAnimState>& type) { type.Base<StoryState>(); }
    StoryPlayAnimState();
};

// Again and again.
class StoryPlayAnimLoopState : public StoryState {
public:
    static void Describe(engine::Type<StoryPlayAnimLoopState>& type) { type.Base<StoryState>(); }
    StoryPlayAnimLoopState();

    void FrameUpdate() override;
};

}  // namespace QEND
