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

void ClipPlayer::SetClips(std::vector<Ptr<AnimationClip>> clips) {
    StopAll();
    current_ = nullptr;
    states_.clear();
    for (const auto& clip : clips) AddClip(clip);
}

void ClipPlayer::AddClip(const Ptr<AnimationClip>& clip) {
    if (clip && !State(clip->Name())) states_.push_back(New<ClipState>(clip));
}

Ptr<ClipState> ClipPlayer::State(std::string_view name) const {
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
    if (state || name.empty()) return state;
    // Logged once for each name: all copies of a template have the same one, and some ask in each frame.
    std::string line = Owner().Name() + " has no clip \"" + std::string(name) + '"';
    if (const auto [told, first] = Shared<MissingClips>().logged.insert(std::move(line)); first) log::Warning(*told);
    return nullptr;
}

bool ClipPlayer::CrossFade(std::string_view name, float seconds) {
    auto state = FindOrLog(name);
    if (!state || !Running()) return false;
    if (current_ == state && IsCurrentPlaying()) return true;
    queue_.clear();
    Start(state, seconds);
    return true;
}

bool ClipPlayer::Queue(std::string_view name, float fade) {
    auto state = FindOrLog(name);
    if (!state || !Running()) return false;
    queue_.push_back({state, fade});
    if (!IsCurrentPlaying()) StartNext();
    return true;
}

void ClipPlayer::StartNext() {
    while (!queue_.empty()) {
        QueuedClip next = queue_.front();
        queue_.erase(queue_.begin());
        if (next.state->Clip()) return Start(next.state, next.fade);
    }
}

void ClipPlayer::Start(const Ptr<ClipState>& state, float fade) {
    auto& layers = mixer_.EditLayers();
    auto runs = [](const ClipMixer::Layer& layer) { return layer.clipState != nullptr; };
    const bool fades = posed_ || !layers.empty();
    if (std::ranges::none_of(layers, runs)) layers.clear();  // all clips are at rest, and the body keeps their pose

    current_ = state;
    state->startedFrame_ = state->runs_ ? state->startedFrame_ : Runtime::Current().Time().frame;
    state->runs_ = true;
    auto own = std::ranges::find_if(layers, [&](const auto& layer) { return layer.clipState == state.Get(); });
    if (own != layers.end())
        std::rotate(own, own + 1, layers.end());  // still fading out: its layer becomes the last one
    else
        layers.push_back(
            {mixer_.Bind(GetTransform(), state->clip_), state->head_.PoseTime(*state->clip_), 0, state.Get()});

    constexpr float longest = 1e6f;
    float share = layers.back().blendWeight;
    fadeLeft_ = fades ? double{1 - share} * std::min(fade, longest) : 0;
    if (!(fadeLeft_ > 0)) return EndFade();
    layers.insert(layers.end() - 1, {mixer_.CaptureCurrentPose(*layers.back().binding), 0, 1 - share, nullptr});
}

void ClipPlayer::StopLayer(ClipMixer::Layer& layer) {
    if (ClipState* clock = std::exchange(layer.clipState, nullptr)) {
        clock->runs_ = false;
        clock->SetTime(0);
    }
}

void ClipPlayer::Fade(double seconds) {
    if (fadeLeft_ <= seconds) return EndFade();
    auto kept = float((fadeLeft_ - seconds) / fadeLeft_);
    fadeLeft_ -= seconds;
    auto& layers = mixer_.Layers();
    for (auto& layer : layers) layer.blendWeight *= kept;
    layers.back().blendWeight += 1 - kept;
}

void ClipPlayer::EndFade() {
    auto& layers = mixer_.EditLayers();
    std::for_each(layers.begin(), layers.end() - 1, StopLayer);
    layers.erase(layers.begin(), layers.end() - 1);
    layers.back().blendWeight = 1;
    fadeLeft_ = 0;
}

void ClipPlayer::Stop(std::string_view name) {
    auto state = State(name);
    if (!state) return;
    state->SetTime(0);
    for (auto& layer : mixer_.Layers()) {
        if (layer.clipState == state.Get()) StopLayer(layer);
    }
}

void ClipPlayer::StopAll() {
    queue_.clear();
    auto& layers = mixer_.EditLayers();
    std::ranges::for_each(layers, StopLayer);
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
    posed_ = false;
}

void ClipPlayer::Step(double seconds) {
    const uint64_t frame = Runtime::Current().Time().frame;
    std::vector<Ptr<AnimationEvent>> passed;
    bool moves = fadeLeft_ > 0, currentMoves = false;
    mixer_.RefreshTargets(GetTransform());
    if (moves && current_->startedFrame_ != frame) Fade(seconds);
    for (auto& layer : mixer_.Layers()) {
        if (!layer.clipState) continue;
        ClipState& state = *layer.clipState;
        bool goesOn = false;
        if (state.clip_) {
            double step = state.startedFrame_ == frame ? 0 : seconds * state.speed;
            goesOn = state.head_.Advance(*state.clip_, state.wrap, step, passed);
            layer.time = state.head_.PoseTime(*state.clip_);
            moves = true;
            currentMoves = &layer == &mixer_.Layers().back();
        }
        if (!goesOn) StopLayer(layer);
    }
    if (moves) {
        posed_ = true;
        mixer_.QueuePoses();
    }
    if (currentMoves) mixer_.WriteFields(mixer_.Layers().back());
    if (!queue_.empty() && !IsCurrentPlaying()) StartNext();
    CallEvents(Owner(), passed);
}

}  // namespace engine
