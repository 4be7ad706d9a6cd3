/*
 * Runs a sequence of sprites as a small state machine that OnFrame drives. Play enters the delay;
 * OnFrame adds up the frame time in _stateCount, and when the time of the current state is used
 * up, StartNextStep shows the next picture, pauses, starts a new round or goes idle. ReLoad swaps
 * the pictures without touching the state or the position.
 */
#include "ui/SpriteAnimation.h"

#include "core/Clock.h"
#include "engine/text/Format.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {

void SpriteAnimation::Describe(engine::Type<SpriteAnimation>& type) {
    using Self = SpriteAnimation;
    type.Base<engine::Component>()
        .Fields<&Self::SpriteName, &Self::StartIndex, &Self::Number, &Self::Frames, &Self::FrameGap, &Self::CycleGap,
                &Self::Delay, &Self::PlayOnAwake, &Self::Loop, &Self::LoopGapShow, &Self::AutoNativeSize, &Self::Show>()
        .Methods<&Self::Load, &Self::ReLoad, &Self::Play, &Self::Stop, &Self::SetShowObj>();
}

void SpriteAnimation::OnInitialized() {
    SetShowObj();
    Load();
    if (PlayOnAwake) Play();
}

void SpriteAnimation::SetShowObj() {
    if (!Show) Show = GetComponent<engine::Image>();
}

// Called again for each round: sprites that were missing may have been downloaded.
void SpriteAnimation::Load() {
    // The first entry stands for the whole list: if it holds a sprite, nothing is looked up, so
    // pictures from the template win over SpriteName. If it is null, the list is built anew.
    if (SpriteName.empty() || (!Frames.empty() && Frames[0])) return;
    Frames.clear();
    // StartIndex 8 and Number 3 give the endings 08, 09 and 10.
    for (int32_t i = 0; i < Number; ++i)
        Frames.push_back(
            AtlasSpriteManager::Instance().GetSprite(engine::Format("{0}{1:D2}", SpriteName, StartIndex + i)));
}

void SpriteAnimation::ReLoad(const std::string& spName) {
    if (spName == SpriteName) return;
    // Load would keep the old pictures if the first of them were still there.
    Frames.clear();
    SpriteName = spName;
    Load();
}

void SpriteAnimation::Play() {
    EnsureInitialized();
    _index = 0;
    EnterState(State::Delay);
    SetShowObj();
    SetImageVisible(true);
}

void SpriteAnimation::Stop() {
    EnsureInitialized();
    EnterState(State::Idle);
    SetImageVisible(false);
}

void SpriteAnimation::EnterState(State state) {
    _state = state;
    _stateCount = 0;
}

void SpriteAnimation::SetImageVisible(bool shown) {
    if (Show) Show->SetEnabled(shown);
}

void SpriteAnimation::ShowFrame(size_t index) {
    _index = index;
    // This may rebuild Frames and even leave it empty, so the index is checked only afterwards.
    if (index == 0) Load();
    if (!Show || index >= Frames.size()) return;
    Show->SetSprite(Frames[index]);
    if (AutoNativeSize) Show->SetNativeSize();
}

void SpriteAnimation::OnFrame() {
    if (Frames.empty()) return;
    _stateCount += FrameTime();
    // After a long frame several pictures are due at once.
    while (_state != State::Idle) {
        const float stateSeconds = _state == State::Frames ? FrameGap : _state == State::Delay ? Delay : CycleGap;
        if (!(_stateCount >= stateSeconds)) return;  // also if the gap is not a number
        // The rest counts for the next step: with a FrameGap of 0.1 and 0.25 seconds collected,
        // two pictures pass and 0.05 remains.
        _stateCount -= stateSeconds;
        StartNextStep();
        // A gap of zero uses up no time, so a looping animation would never leave this loop. It
        // takes one step per frame instead.
        if (stateSeconds <= 0) return;
    }
}

void SpriteAnimation::StartNextStep() {
    if (_state == State::Frames) {
        if (_index + 1 < Frames.size()) return ShowFrame(_index + 1);
        if (CycleGap > 0) {
            _state = State::Pause;
            return SetImageVisible(LoopGapShow);
        }
        if (Loop) return ShowFrame(0);
        _state = State::Idle;
        return SetImageVisible(false);
    }
    SetImageVisible(true);
    // What is left of a long frame is dropped here, so that the first picture gets its full
    // FrameGap.
    if (_state == State::Delay) _stateCount = 0;
    // The first round follows the delay whatever Loop says; after a pause, only Loop starts
    // another.
    _state = _state == State::Delay || Loop ? State::Frames : State::Idle;
    if (_state == State::Frames) ShowFrame(0);
}

}  // namespace QEND
