// The states in which a character acts of its own accord: it comes into the world, stands, walks, gathers, aims, or
// plays its part in a cutscene. Only scripts have it gather or aim, or play the clip "fit" (FitState).
#pragma once

#include "motion/IActorState.h"

namespace QEND {

// Plays one clip, and nobody can touch the character meanwhile.
class UntouchableState : public IActorState {
public:
    static void Describe(engine::Type<UntouchableState>& type);

    // Called when the clip is over: lets the character stand.
    void EndEnterState();

protected:
    using IActorState::IActorState;
    void PlayClipThenStand(const std::string& clip, float seconds);
    void Exit(const StateParameter& next) override;
};

class EnterState : public UntouchableState {
public:
    static void Describe(engine::Type<EnterState>& type);
    EnterState();

    // Called when the camera has shown the character and goes back to the player.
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
    double lastTime = 0;  // game time of the last idle clip, or of the beginning
    std::string standAin, idleAni;
};

// The base of the states in which a character walks.
class MovingState : public IActorState {
public:
    static void Describe(engine::Type<MovingState>& type) { type.Base<IActorState>(); }

    void FrameUpdate() override;

protected:
    using IActorState::IActorState;
    void Enter() override;

private:
    void PlayWalkClipUnlessCasting();

    std::string m_castClip;  // the clip of a skill that it casts on the way; empty: none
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

// The character aims before a cast: the stick only turns it.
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

// Plays the clip that was asked for, again and again.
class StoryPlayAnimLoopState : public StoryState {
public:
    static void Describe(engine::Type<StoryPlayAnimLoopState>& type) { type.Base<StoryState>(); }
    StoryPlayAnimLoopState();

    void FrameUpdate() override;
};

}  // namespace QEND
