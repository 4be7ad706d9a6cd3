// Plays clips by name on its object and the objects below it: on bodies, props and effects. There may be several
// players below one actor; each is controlled by itself. How clips play:
//
// 1. Each clip of the player has a `ClipState`, which keeps its time. Play starts the clip at that time, which is 0
//    unless somebody has set it. When a clip that plays once ends, or a clip is stopped, it no longer counts as
//    playing, and its time is 0 again.
// 2. The clip that was started last is the current one. Playing it again while it runs changes nothing: no fade
//    begins, and the queue stays as it is. When it has ended or was stopped, the first clip of the queue starts.
//    Playing another clip empties the queue, and so does StopAll.
// 3. A new clip takes over at once, or in a fade that begins with the pose that the body has at that time. Clips that
//    were playing go on during the fade, and stop when it is over. One that ends before keeps its last pose until
//    then.
// 4. An object below that a clip leaves out gets the pose from before any clip moved it. When no clip plays, all poses
//    stay as they are.
//
// A clip whose content was released counts as missing, and stops playing.
#pragma once

#include <string_view>

#include "engine/animation/ClipMixer.h"
#include "engine/animation/Playhead.h"

namespace engine {

// The time, speed and wrap with which one player plays one clip. The record stays the same until the player's `clips`
// are set anew.
class ClipState : public Record {
public:
    static void Describe(Type<ClipState>& type);
    explicit ClipState(const Ptr<AnimationClip>& clip) : wrap(clip->wrap), clip_(clip) {}

    float speed = 1;  // 1 = normal, 0 = paused
    AnimationClip::Wrap wrap;

    const Ptr<AnimationClip>& Clip() const { return clip_; }
    const std::string& Name() const { return clip_->Name(); }
    float Length() const { return clip_->length; }
    // The time of the clip in seconds. If it is set, a clip that plays goes on from there; another one starts there
    // when it is played next.
    float Time() const { return float(playhead_.time); }
    void SetTime(float seconds) { playhead_.SetTime(seconds); }
    bool Playing() const { return isStarted_ && clip_; }

private:
    friend class ClipPlayer;

    Ptr<AnimationClip> clip_;
    Playhead playhead_;
    bool isStarted_ = false;
    uint64_t startedFrame_ = 0;  // the frame in which it was started; its time passes from the next one on
};

class ClipPlayer : public Component {
public:
    static void Describe(Type<ClipPlayer>& type);

    bool playOnStart = true;  // plays the default clip each time the component is enabled

    // One state for each clip, in the order in which the clips were added.
    const std::vector<Ptr<ClipState>>& States() const { return states_; }
    // Returns the state of the clip with this name; none if there is no such clip.
    Ptr<ClipState> State(std::string_view name) const;
    // Returns the length of the clip in seconds; 0 if there is no such clip.
    float LengthOf(std::string_view name) const;
    // Changes nothing if the player has a clip with this name already.
    void AddClip(const Ptr<AnimationClip>& clip);
    // The name of the clip that `Play` starts without a name; the first clip, if none was set.
    const std::string& DefaultClip() const;
    void SetDefaultClip(std::string name) { defaultClip_ = std::move(name); }
    // Sets how all present clips go on when they get to their end.
    void SetWrap(AnimationClip::Wrap wrap);

    // Plays a clip from now on. Like CrossFade and Queue, it starts nothing and returns false if there is no such clip,
    // or while the player is disabled or its object inactive.
    bool Play(std::string_view name) { return CrossFade(name, 0); }
    bool Play() { return Play(DefaultClip()); }
    // Plays a clip, which takes over from the others within `fadeSeconds`.
    bool CrossFade(std::string_view name, float fadeSeconds = 0.3f);
    // Plays a clip after the current one and those that are waiting already. `fadeSeconds`: in how many seconds it
    // takes over; 0 = at once.
    bool Queue(std::string_view name, float fadeSeconds = 0);

    // Stops a clip and sets its time to 0. Its last pose stays.
    void Stop(std::string_view name);
    // Stops all clips and empties the queue.
    void StopAll();
    // Sets the time of a clip to 0. If the clip plays, it goes on from there.
    void Rewind(std::string_view name);
    void Rewind();
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;

    void OnEnabled() override;
    void OnDisabled() override;
    // Moves all clips on by one frame of so many seconds, and then calls the events on the way.
    void Step(double seconds);

private:
    struct QueuedClip {
        Ptr<ClipState> state;
        float fadeSeconds;
    };

    std::vector<Ptr<AnimationClip>> Clips() const;
    // Stops all clips, and replaces them.
    void SetClips(std::vector<Ptr<AnimationClip>> clips);
    bool IsCurrentPlaying() const { return current_ && current_->Playing(); }
    // Returns null if there is no such clip. A missing one is logged once.
    Ptr<ClipState> FindOrLog(std::string_view name) const;
    void Start(const Ptr<ClipState>& state, float fadeSeconds);
    // The layer stays, and keeps the last pose.
    static void StopLayerClip(ClipMixer::Layer& layer);
    void UpdateFade(double stepSeconds);
    void EndFade();
    void StartNext();

    std::vector<Ptr<ClipState>> states_;
    std::string defaultClip_;
    Ptr<ClipState> current_;
    std::vector<QueuedClip> queue_;
    ClipMixer mixer_;        // the current clip is the last layer
    double fadeLeft_ = 0;    // seconds
    bool hasPosed_ = false;  // a clip has set a pose since the player was enabled, so there is something to fade from
};

}  // namespace engine
