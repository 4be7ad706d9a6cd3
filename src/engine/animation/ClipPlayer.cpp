/*
 * Plays a component's clips through weighted mixer layers, of which the last belongs to the
 * current clip. CrossFade and Queue look a clip up by name, and Start gives it a layer and sets up
 * the fade. Step then shifts the weights, moves the clocks on, writes the poses, starts a queued
 * clip if the current one has come to rest, and calls the events last. Layers point to clip states
 * without owning them, so they are emptied before the states are replaced.
 */
#include "engine/animation/ClipPlayer.h"

#include <algorithm>
#include <unordered_set>

#include "engine/animation/AnimationSteps.h"
#include "engine/base/Find.h"
#include "engine/base/Log.h"
#include "engine/object/Runtime.h"

namespace engine {

void ClipState::Describe(Type<ClipState>& type) {
    type.Property("clip", &ClipState::Clip)
        .Property("name", &ClipState::Name)
        .Property("length", &ClipState::Length)
        .Property("time", &ClipState::Time, &ClipState::SetTime)
        .Property("playing", &ClipState::Playing)
        .Fields<&ClipState::speed, &ClipState::wrap>();
}

// Default arguments are no part of a method pointer's type, so 0.3 and 0 are given again here and
// have to match the header. Overloads need their signature, since the name alone doesn't pick one.
void ClipPlayer::Describe(Type<ClipPlayer>& type) {
    type.Base<Component>()
        .Property("clips", &ClipPlayer::Clips, &ClipPlayer::SetClips)
        .SettableInContent()
        .Property("defaultClip", &ClipPlayer::DefaultClip, &ClipPlayer::SetDefaultClip)
        .SettableInContent()
        .Fields<&ClipPlayer::playOnStart>()
        .Property("states", &ClipPlayer::States)
        .Methods<&ClipPlayer::State, &ClipPlayer::LengthOf, &ClipPlayer::AddClip, &ClipPlayer::SetWrap>()
        .Method<ClipPlayer, bool>("Play", &ClipPlayer::Play)
        .Method<ClipPlayer, bool, std::string_view>("Play", &ClipPlayer::Play)
        .Methods<&ClipPlayer::CrossFade>()
        .Defaults(0.3)
        .Methods<&ClipPlayer::Queue>()
        .Defaults(0)
        .Methods<&ClipPlayer::Stop, &ClipPlayer::StopAll>()
        .Method<ClipPlayer, void>("Rewind", &ClipPlayer::Rewind)
        .Method<ClipPlayer, void, std::string_view>("Rewind", &ClipPlayer::Rewind)
        .Method<ClipPlayer, bool>("IsPlaying", &ClipPlayer::IsPlaying)
        .Method<ClipPlayer, bool, std::string_view>("IsPlaying", &ClipPlayer::IsPlaying);
}

// --- Clips

std::vector<Ptr<AnimationClip>> ClipPlayer::Clips() const {
    std::vector<Ptr<AnimationClip>> clips;
    for (const auto& state : states_) clips.push_back(state->Clip());
    return clips;
}

// StopAll also drops the queue, which would otherwise start states that are no longer listed. All
// states are made anew, so times, speeds and wraps set before are gone.
void ClipPlayer::SetClips(std::vector<Ptr<AnimationClip>> clips) {
    StopAll();
    current_ = nullptr;
    states_.clear();
    for (const auto& clip : clips) AddClip(clip);
}

// Of two clips with one name, the first stays. State passes over released clips, so their names
// can be added again.
void ClipPlayer::AddClip(const Ptr<AnimationClip>& clip) {
    if (clip && !State(clip->Name())) states_.push_back(New<ClipState>(clip));
}

Ptr<ClipState> ClipPlayer::State(std::string_view name) const {
    // Name reads through the clip, so Clip has to be checked first, here and in the search below.
    if (current_ && current_->Clip() && current_->Name() == name) return current_;  // most callers ask for this one
    return FindIf(states_, [&](const auto& state) { return state->Clip() && state->Name() == name; });
}

float ClipPlayer::LengthOf(std::string_view name) const {
    auto state = State(name);
    return state ? state->Length() : 0;
}

const std::string& ClipPlayer::DefaultClip() const {
    return defaultClip_.empty() && !states_.empty() ? states_.front()->Name() : defaultClip_;
}

// Clips added later begin with the wrap of their own asset.
void ClipPlayer::SetWrap(AnimationClip::Wrap wrap) {
    for (const auto& state : states_) state->wrap = wrap;
}

// --- Playing

namespace {

struct MissingClips {
    std::unordered_set<std::string> logged;
};

}  // namespace

Ptr<ClipState> ClipPlayer::FindOrLog(std::string_view name) const {
    auto state = State(name);
    // DefaultClip is empty for a player without clips, so playing that fails without a warning.
    if (state || name.empty()) return state;
    // Logged once for each name: all copies of a template have the same one, and some ask in each frame.
    std::string line = Owner().Name() + " has no clip \"" + std::string(name) + '"';
    // The set has taken over the text of `line`, so the message is read from the set's entry.
    if (const auto [loggedLine, isNew] = Shared<MissingClips>().logged.insert(std::move(line)); isNew)
        log::Warning(*loggedLine);
    return nullptr;
}

bool ClipPlayer::CrossFade(std::string_view name, float fadeSeconds) {
    auto state = FindOrLog(name);
    if (!state || !Running()) return false;
    if (current_ == state && IsCurrentPlaying()) return true;
    // This is not done in Start, because StartNext uses that too, and the clips behind the next
    // one must go on waiting.
    queue_.clear();
    Start(state, fadeSeconds);
    return true;
}

// Playhead::Advance reports an end only with Wrap::Once. Behind a clip that loops or clamps, the
// queue waits until that clip is stopped or released.
bool ClipPlayer::Queue(std::string_view name, float fadeSeconds) {
    auto state = FindOrLog(name);
    if (!state || !Running()) return false;
    queue_.push_back({state, fadeSeconds});
    if (!IsCurrentPlaying()) StartNext();
    return true;
}

void ClipPlayer::StartNext() {
    while (!queue_.empty()) {
        // A copy, because erasing the entry would leave a reference dangling.
        QueuedClip next = queue_.front();
        queue_.erase(queue_.begin());
        if (next.state->Clip()) return Start(next.state, next.fadeSeconds);
    }
}

void ClipPlayer::Start(const Ptr<ClipState>& state, float fadeSeconds) {
    auto& layers = mixer_.EditLayers();
    auto isMoving = [](const ClipMixer::Layer& layer) { return layer.clipState != nullptr; };
    const bool canFade = hasPosed_ || !layers.empty();
    if (std::ranges::none_of(layers, isMoving)) layers.clear();  // all clips are at rest, and the body keeps their pose

    current_ = state;
    // A clip that is still fading out keeps its start frame, so its clock doesn't pause for a
    // frame when it becomes current again.
    state->startedFrame_ = state->isStarted_ ? state->startedFrame_ : Runtime::Current().Time().frame;
    state->isStarted_ = true;
    auto ownLayer = std::ranges::find_if(layers, [&](const auto& layer) { return layer.clipState == state.Get(); });
    if (ownLayer != layers.end())
        std::rotate(ownLayer, ownLayer + 1, layers.end());  // still fading out: its layer becomes the last one
    else
        layers.push_back({mixer_.FindOrCreateBinding(GetTransform(), state->clip_),
                          state->playhead_.PoseTime(*state->clip_), 0, state.Get()});

    // With an endless fade, UpdateFade would divide infinity by infinity and turn the weights into
    // NaN.
    constexpr float maxFadeSeconds = 1e6f;
    float weight = layers.back().blendWeight;
    // A clip that returns while fading out needs only the rest of the way: at weight 0.4, a fade
    // of 0.3 seconds takes 0.6 * 0.3 = 0.18. Zero, negative and NaN times all end the fade at once
    // below.
    fadeLeft_ = canFade ? double{1 - weight} * std::min(fadeSeconds, maxFadeSeconds) : 0;
    if (!(fadeLeft_ > 0)) return EndFade();
    layers.insert(layers.end() - 1, {mixer_.CaptureUnlayeredParts(*layers.back().binding), 0, 1 - weight, nullptr});
}

void ClipPlayer::StopLayerClip(ClipMixer::Layer& layer) {
    if (ClipState* clipState = std::exchange(layer.clipState, nullptr)) {
        clipState->isStarted_ = false;
        clipState->SetTime(0);
    }
}

// Scales all weights by the share of the fade that remains and gives what is freed to the last
// layer, so its weight rises evenly. With 0.3 seconds left and steps of 0.1, a weight of 0 becomes
// 1/3, then 1/3 * 1/2 + 1/2 = 2/3, and the third step ends the fade.
void ClipPlayer::UpdateFade(double stepSeconds) {
    if (fadeLeft_ <= stepSeconds) return EndFade();
    auto keptShare = float((fadeLeft_ - stepSeconds) / fadeLeft_);
    fadeLeft_ -= stepSeconds;
    auto& layers = mixer_.Layers();
    for (auto& layer : layers) layer.blendWeight *= keptShare;
    layers.back().blendWeight += 1 - keptShare;
}

// Needs at least one layer. Start has just added or moved one when it calls this, and a fade in
// progress has its layers until StopAll sets `fadeLeft_` to 0.
void ClipPlayer::EndFade() {
    auto& layers = mixer_.EditLayers();
    std::for_each(layers.begin(), layers.end() - 1, StopLayerClip);
    layers.erase(layers.begin(), layers.end() - 1);
    layers.back().blendWeight = 1;
    fadeLeft_ = 0;
}

void ClipPlayer::Stop(std::string_view name) {
    auto state = State(name);
    if (!state) return;
    state->SetTime(0);
    for (auto& layer : mixer_.Layers()) {
        if (layer.clipState == state.Get()) StopLayerClip(layer);
    }
}

void ClipPlayer::StopAll() {
    queue_.clear();
    auto& layers = mixer_.EditLayers();
    std::ranges::for_each(layers, StopLayerClip);
    layers.clear();
    fadeLeft_ = 0;
    Rewind();
}

void ClipPlayer::Rewind(std::string_view name) {
    if (auto state = State(name)) state->SetTime(0);
}

void ClipPlayer::Rewind() {
    for (const auto& state : states_) state->SetTime(0);
}

// Each running clock has a layer, so it is enough to look at those: this is asked in every frame.
bool ClipPlayer::IsPlaying() const {
    return std::ranges::any_of(mixer_.Layers(),
                               [](const auto& layer) { return layer.clipState && layer.clipState->Playing(); });
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
    return std::ranges::any_of(mixer_.Layers(), [&](const auto& layer) {
        // Playing also checks that the clip is still there, so it has to come before Name. Clips
        // that are fading out count too.
        return layer.clipState && layer.clipState->Playing() && layer.clipState->Name() == name;
    });
}

// --- The frame

void ClipPlayer::OnEnabled() {
    Shared<AnimationSteps>().players.Add(*this);
    if (playOnStart) Play();
}

void ClipPlayer::OnDisabled() {
    Shared<AnimationSteps>().players.Remove(*this);
    StopAll();
    // The first clip after the next enabling then takes over at once, even if a fade is asked for.
    // StopAll alone leaves this set, so a later clip can fade from the resting pose.
    hasPosed_ = false;
}

void ClipPlayer::Step(double seconds) {
    const uint64_t frame = Runtime::Current().Time().frame;
    std::vector<Ptr<AnimationEvent>> passedEvents;
    bool posesChange = fadeLeft_ > 0, currentAdvanced = false;
    mixer_.RefreshTargets(GetTransform());
    // In the frame of its start the new clip stands still, and so does its fade.
    if (posesChange && current_->startedFrame_ != frame) UpdateFade(seconds);
    for (auto& layer : mixer_.Layers()) {
        if (!layer.clipState) continue;
        ClipState& state = *layer.clipState;
        bool stillPlays = false;
        if (state.clip_) {
            // A step of 0 still shows the first pose and collects an event at exactly that time. A
            // negative speed holds the clip like 0, since Advance doesn't run backwards.
            double step = state.startedFrame_ == frame ? 0 : seconds * state.speed;
            stillPlays = state.playhead_.Advance(*state.clip_, state.wrap, step, passedEvents);
            // Has to be stored before StopLayerClip sets the playhead to 0, or a clip that ends
            // would jump back to its first pose.
            layer.time = state.playhead_.PoseTime(*state.clip_);
            posesChange = true;
            currentAdvanced = &layer == &mixer_.Layers().back();
        }
        if (!stillPlays) StopLayerClip(layer);
    }
    if (posesChange) {
        hasPosed_ = true;
        mixer_.UpdatePoses();
    }
    if (currentAdvanced) mixer_.WriteFields(mixer_.Layers().back());
    if (!queue_.empty() && !IsCurrentPlaying()) StartNext();
    // Called after the loop over the layers, because an event method may play or stop clips and so
    // change them.
    CallEventMethods(Owner(), passedEvents);
}

}  // namespace engine
