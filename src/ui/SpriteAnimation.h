// Shows pictures one after another: after a delay, once or again and again, with a pause between the rounds.
#pragma once

#include "engine/object/LazyComponent.h"
#include "engine/ui/Image.h"

namespace QEND {

class SpriteAnimation : public engine::LazyComponent<engine::Component> {
public:
    static void Describe(engine::Type<SpriteAnimation>& type);

    // Set by the template. The pictures are `Frames`, or else `Number` sprites whose names are `SpriteName`
    // ("atlas:name") and a number of at least two digits, from `StartIndex` on. Times are in seconds.
    std::string SpriteName;
    int32_t StartIndex = 0;
    int32_t Number = 0;
    std::vector<engine::Ptr<engine::Sprite>> Frames;
    float FrameGap = 0.1f, CycleGap = 0, Delay = 0;
    bool PlayOnAwake = false;
    bool Loop = false;
    bool LoopGapShow = false;  // the picture stays in view during the pause
    bool AutoNativeSize = true;
    engine::Ref<engine::Image> Show;  // null: the image on the same object

    void Load();
    void ReLoad(const std::string& spName);
    void Play();
    void Stop();
    void SetShowObj();

    void OnInitialized() override;
    void OnFrame() override;

private:
    enum class State : uint8_t { Idle, Delay, Frames, Pause };

    void EnterState(State state);
    void StartNextStep();
    void ShowFrame(size_t index);
    void SetImageVisible(bool shown);

    size_t _index = 0;
    State _state = State::Idle;
    float _stateCount = 0;
};

}  // namespace QEND
