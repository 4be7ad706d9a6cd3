#include "engine/animation/ClipPlayer.h"

#include <algorithm>

#include "engine/animation/AnimationSteps.h"

namespace engine {

void ClipState::Describe(Type<ClipState>& type) {
    type.Property("clip", &ClipState::Clip)
        .Property("name", &ClipState::Name)
        .Property("length", &ClipState::Length)
        .Property("time", &ClipState::Time, &ClipState::SetTime)
        .Property("playing", &ClipState::Playing)
        .Field("speed", &ClipState::speed)
        .Field("wrap", &ClipState::wrap);
}

void ClipPlayer::Describe(Type<ClipPlayer>& type) {
    type.Base<Component>()
        .Property("clips", &ClipPlayer::Clips, &ClipPlayer::SetClips)
        .Stored()
        .Property("defaultClip", &ClipPlayer::DefaultClip, &ClipPlayer::SetDefaultClip)
        .Stored()
        .Field("playOnStart", &ClipPlayer::playOnStart)
        .Property("states", &ClipPlayer::States)
        .Method("State", &ClipPlayer::State)
        .Method("LengthOf", &ClipPlayer::LengthOf)
        .Method("AddClip", &ClipPlayer::AddClip)
        .Method("SetWrap", &ClipPlayer::SetWrap)
        .Method<ClipPlayer, bool>("Play", &ClipPlayer::Play)
        .Method<ClipPlayer, bool, std::string_view>("Play", &ClipPlayer::Play)
        .Method("CrossFade", &ClipPlayer::CrossFade)
        .Defaults(0.3)
        .Method("Queue", &ClipPlayer::Queue)
        .Method("Stop", &ClipPlayer::Stop)
        .Method("StopAll", &ClipPlayer::StopAll)
        .Method<ClipPlayer, bool>("IsPlaying", &ClipPlayer::IsPlaying)
        .Method<ClipPlayer, bool, std::string_view>("IsPlaying", &ClipPlayer::IsPlaying);
}

// --- Clips

std::vector<Ptr<AnimationClip>> ClipPlayer::Clips() const {
    std::vector<Ptr<AnimationClip>> clips;
    for (const auto& state : states_) clips.push_back(state->Clip());
    return clips;
}

void ClipPlayer::SetClips(std::vector<Ptr<AnimationClip>> clips) {
    StopAll();
    states_.clear();
    mixer_ = {};
    for (const auto& clip : clips) AddClip(clip);
}

void ClipPlayer::AddClip(const Ptr<AnimationClip>& clip) {
    if (clip && !State(clip->Name())) states_.push_back(New<ClipState>(clip));
}

Ptr<ClipState> ClipPlayer::State(std::string_view name) const {
    auto found = std::find_if(states_.begin(), states_.end(), [&](const auto& state) { return state->Name() == name; });
    return found == states_.end() ? nullptr : *found;
}

float ClipPlayer::LengthOf(std::string_view name) const {
    auto state = State(name);
    return state ? state->Length() : 0;
}

const std::string& ClipPlayer::DefaultClip() const {
    return defaultClip_.empty() && !states_.empty() ? states_.front()->Name() : defaultClip_;
}

void ClipPlayer::SetWrap(AnimationClip::Wrap wrap) {
    for (const auto& state : states_) state->wrap = wrap;
}

// --- Playing

bool ClipPlayer::Play(std::string_view name) { return CrossFade(name, 0); }

bool ClipPlayer::CrossFade(std::string_view name, float seconds) {
    auto state = State(name);
    if (!state || !Running()) return false;
    queue_.clear();
    if (current_ == state && state->playing_) return true;
    bool alone = !IsPlaying();
    if (!state->playing_) {
        state->playing_ = true;
        state->startedIn_ = Runtime::Current().Time().frame;
        state->share_ = 0;
        mixer_.Prepare(GetTransform(), state->clip_);
    }
    current_ = state;
    for (const auto& other : states_) {
        if (!other->playing_) continue;
        if (seconds > 0 && !alone) {
            other->fade_ = (other == state ? 1 : -1) / seconds;
        } else if (other == state) {
            other->share_ = 1;
            other->fade_ = 0;
        } else {
            End(*other);
        }
    }
    return true;
}

bool ClipPlayer::Queue(std::string_view name) {
    if (!IsPlaying()) return Play(name);
    auto state = State(name);
    if (state) queue_.push_back(state);
    return bool(state);
}

void ClipPlayer::End(ClipState& state) {
    state.playing_ = false;
    state.head_.SetTime(0);
}

void ClipPlayer::Stop(std::string_view name) {
    if (auto state = State(name)) End(*state);
}

void ClipPlayer::StopAll() {
    queue_.clear();
    for (const auto& state : states_) End(*state);
}

void ClipPlayer::Rewind(std::string_view name) {
    if (auto state = State(name)) state->SetTime(0);
}

void ClipPlayer::Rewind() {
    for (const auto& state : states_) state->SetTime(0);
}

bool ClipPlayer::IsPlaying() const {
    return std::any_of(states_.begin(), states_.end(), [](const auto& state) { return state->playing_; });
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
    auto state = State(name);
    return state && state->playing_;
}

// --- The frame

void ClipPlayer::OnEnabled() {
    Shared<AnimationSteps>().players.Add(*this);
    if (playOnStart) Play();
}

void ClipPlayer::OnDisabled() {
    Shared<AnimationSteps>().players.Remove(*this);
    StopAll();
}

void ClipPlayer::Step(double seconds) {
    std::vector<Ptr<AnimationEvent>> passed;
    uint64_t frame = Runtime::Current().Time().frame;
    bool moved = false;
    for (const auto& state : states_) {
        if (!state->playing_) continue;
        moved = true;
        double step = state->startedIn_ == frame ? 0 : seconds;
        if (state->fade_ != 0) {
            state->share_ = Clamp(state->share_ + state->fade_ * float(step), 0, 1);
            if (state->share_ >= 1 && state->fade_ > 0) state->fade_ = 0;
            if (state->share_ <= 0 && state->fade_ < 0) {
                End(*state);
                continue;
            }
        }
        bool goesOn = state->head_.Advance(*state->clip_, state->wrap, step * state->speed, passed);
        float time = state->head_.PoseTime(*state->clip_);
        // The first share of a fade is 0: alone it would be nothing.
        mixer_.Mix(*state->clip_, time, std::max(state->share_, 1e-4f));
        if (state == current_) mixer_.WriteFields(*state->clip_, time);
        if (!goesOn) End(*state);
    }
    if (!moved) return;
    mixer_.Apply();
    if (!queue_.empty() && !IsPlaying()) {
        auto waiting = std::move(queue_);
        Play(waiting.front()->Name());
        queue_.assign(waiting.begin() + 1, waiting.end());
    }
    CallEvents(Owner(), passed);
}

}  // namespace engine
