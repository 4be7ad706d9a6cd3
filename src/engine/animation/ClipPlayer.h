// Plays clips by name on its object and what lies below: bodies, props, effects. One clip is the current one; others
// may still fade out. Several players can sit below one actor, each driven alone.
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
    bool Playing() const { return playing_; }

private:
    friend class ClipPlayer;

    Ptr<AnimationClip> clip_;
    Playhead head_;
    bool playing_ = false;
    uint64_t startedIn_ = 0;  // the frame; time passes from the next one on
    float share_ = 0;
    float fade_ = 0;  // change of the share in a second; 0 = none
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

    // These start nothing and say false for a missing clip, or while the player is switched off. The clip that is the
    // current one already just goes on.
    bool Play(std::string_view name);
    bool Play() { return Play(DefaultClip()); }
    // Takes over from the others within this time.
    bool CrossFade(std::string_view name, float seconds = 0.3f);
    // Plays when everything else has ended.
    bool Queue(std::string_view name);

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
    std::vector<Ptr<AnimationClip>> Clips() const;
    void SetClips(std::vector<Ptr<AnimationClip>> clips);
    void End(ClipState& state);

    std::vector<Ptr<ClipState>> states_;
    std::string defaultClip_;
    Ptr<ClipState> current_;
    std::vector<Ptr<ClipState>> queue_;
    ClipMixer mixer_;
};

}  // namespace engine
