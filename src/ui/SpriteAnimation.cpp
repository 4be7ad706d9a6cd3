#include "ui/SpriteAnimation.h"

#include "core/Clock.h"
#include "engine/text/Format.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {

void SpriteAnimation::Describe(engine::Type<SpriteAnimation>& type) {
    using Self = SpriteAnimation;
    type.Base<engine::Component>()
        .Field("SpriteName", &Self::SpriteName)
        .Field("StartIndex", &Self::StartIndex)
        .Field("Number", &Self::Number)
        .Field("Frames", &Self::Frames)
        .Field("FrameGap", &Self::FrameGap)
        .Field("CycleGap", &Self::CycleGap)
        .Field("Delay", &Self::Delay)
        .Field("PlayOnAwake", &Self::PlayOnAwake)
        .Field("Loop", &Self::Loop)
        .Field("LoopGapShow", &Self::LoopGapShow)
        .Field("AutoNativeSize", &Self::AutoNativeSize)
        .Field("Show", &Self::Show)
        .Method("Load", &Self::Load)
        .Method("ReLoad", &Self::ReLoad)
        .Method("Play", &Self::Play)
        .Method("Stop", &Self::Stop)
        .Method("SetShowObj", &Self::SetShowObj);
}

void SpriteAnimation::OnCreated() {
    SetShowObj();
    Load();
    if (PlayOnAwake) Play();
}

void SpriteAnimation::SetShowObj() {
    if (!Show) Show = GetComponent<engine::Image>();
}

void SpriteAnimation::Load() {
    if (!Frames.empty() || SpriteName.empty()) return;
    for (int32_t i = 0; i < Number; ++i)
        Frames.push_back(
            AtlasSpriteManager::Instance().GetSprite(engine::Format("{0}{1:D2}", SpriteName, StartIndex + i)));
}

void SpriteAnimation::ReLoad(const std::string& spName) {
    if (spName == SpriteName) return;
    Frames.clear();
    SpriteName = spName;
    Load();
}

void SpriteAnimation::Play() {
    isPlaying = true;
    _index = 0;
    Enter(State::Delay);
    SetShowObj();
    ShowImage(true);
}

void SpriteAnimation::Stop() {
    isPlaying = false;
    Enter(State::Delay);
    ShowImage(false);
}

void SpriteAnimation::Enter(State state) {
    _state = state;
    _stateCount = 0;
}

void SpriteAnimation::ShowImage(bool shown) {
    if (Show) Show->SetEnabled(shown);
}

void SpriteAnimation::ShowFrame(size_t index) {
    _index = index;
    if (!Show || index >= Frames.size()) return;
    Show->SetSprite(Frames[index]);
    if (AutoNativeSize) Show->SetNativeSize();
}

void SpriteAnimation::OnFrame() {
    if (!isPlaying || Frames.empty() || _state == State::Idle) return;
    _stateCount += FrameTime();
    if (_state == State::Frames) {
        if (_stateCount < FrameGap) return;
        _stateCount -= FrameGap;
        if (_index + 1 < Frames.size()) return ShowFrame(_index + 1);
        if (CycleGap > 0) {
            Enter(State::Pause);
            return ShowImage(LoopGapShow);
        }
        if (Loop) return ShowFrame(0);
        Enter(State::Idle);
        return ShowImage(false);
    }
    if (_stateCount < (_state == State::Delay ? Delay : CycleGap)) return;
    ShowImage(true);
    if (_state == State::Pause && !Loop) return Enter(State::Idle);
    Enter(State::Frames);
    ShowFrame(0);
}

}  // namespace QEND
