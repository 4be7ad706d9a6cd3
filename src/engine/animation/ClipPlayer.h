// Plays clips by name on its object and what lies below: bodies, props, effects. Several players can sit below one
// actor, each driven alone. The life of a clip:
//
// 1. A `ClipState` is the clock of a clip. It runs or rests; only a running one counts as playing. Playing a clip
//    starts its clock where it rests, at 0 unless somebody has set it. The end of a clip that plays once, and a stop,
//    bring it to rest at 0.
// 2. The last clip started is the current one. To play it while it runs changes nothing, neither a fade nor the queue.
//    When its clock has come to rest, by itself or by a stop, the first in the queue starts. Playing another clip or
//    stopping all empties the queue.
// 3. A new clip takes the body over at once, or in a fade: from the pose that the body has, while clocks that run
//    go on. What rests in a fade keeps its last pose there. When the fade is over the others have come to rest.
// 4. What a clip leaves out, below the object, has the pose from before any clip. Without a clip all stays as it is.
//
// A clip that was released is missing: its clock rests.
#pragma once

#include <string_view>

#include "engine/animation/ClipMixer.h"
#include "engine/animation/Playhead.h"

namespace engine {

// How one player plays one clip. Stays the same record for the player's life.
class ClipState : public Record {
public:
    static void Describe(Type<ClipState>& type);
    explicit ClipState(const Ptr<AnimationClip>& clip) : wrap(clip->wrap), clip_(clip) {}

    float speed = 1;
    AnimationClip::Wrap wrap;

    const Ptr<AnimationClip>& Clip() const { return clip_; }
    const std::string& Name() const { return clip_->Name(); }
    float Length() const { return clip_->length; }
    float Time() const { return float(head_.time); }
    // From here the next play starts, or the present one goes on.
    void SetTime(float seconds) { head_.SetTime(seconds); }
    bool Playing() const { return runs_ && clip_; }

private:
    friend class ClipPlayer;

    Ptr<AnimationClip> clip_;
    Playhead head_;
    bool runs_ = false;
    uint64_t startedIn_ = 0;  // the frame; time passes from the next one on
};

class ClipPlayer : public Component {
public:
    static void Describe(Type<ClipPlayer>& type);

    bool playOnStart = true;  // the default clip, each time the component is enabled

    // In a fixed order. The default clip is the one named, else the first.
    const std::vector<Ptr<ClipState>>& States() const { return states_; }
    // None when there is no such clip.
    Ptr<ClipState> State(std::string_view name) const;
    float LengthOf(std::string_view name) const;
    void AddClip(const Ptr<AnimationClip>& clip);
    const std::string& DefaultClip() const;
    void SetDefaultClip(std::string name) { defaultClip_ = std::move(name); }
    void SetWrap(AnimationClip::Wrap wrap);

    // These start nothing and say false for a missing clip, or while the player is switched off.
    bool Play(std::string_view name) { return CrossFade(name, 0); }
    bool Play() { return Play(DefaultClip()); }
    // Takes over from the others within this time.
    bool CrossFade(std::string_view name, float seconds = 0.3f);
    // Plays after the current clip and those that wait already, at once or in a fade.
    bool Queue(std::string_view name, float fade = 0);

    void Stop(std::string_view name);
    void StopAll();
    void Rewind(std::string_view name);
    void Rewind();
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;

    void OnEnabled() override;
    void OnDisabled() override;
    // One frame of game time; events fire at its end.
    void Step(double seconds);

private:
    struct Waiting {
        Ptr<ClipState> state;
        float fade;
    };

    std::vector<Ptr<AnimationClip>> Clips() const;
    void SetClips(std::vector<Ptr<AnimationClip>> clips);
    bool CurrentRuns() const { return current_ && current_->Playing(); }
    // The clip of this name, or none; a missing one is logged.
    Ptr<ClipState> Wanted(std::string_view name) const;
    void Start(const Ptr<ClipState>& state, float fade);
    static void Rest(ClipMixer::Layer& layer);
    void Fade(double seconds);
    void EndFade();
    void StartNext();

    std::vector<Ptr<ClipState>> states_;
    std::string defaultClip_;
    Ptr<ClipState> current_;
    std::vector<Waiting> queue_;
    ClipMixer mixer_;      // the current clip is the last layer
    double fadeLeft_ = 0;  // seconds
    bool posed_ = false;   // since it was enabled: there is something to fade from
};

}  // namespace engine
