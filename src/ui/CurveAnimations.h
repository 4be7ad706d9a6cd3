// Small things of the UI that move by themselves: a part that grows and shrinks, a bar that fills, a marker that hops,
// an effect that starts again and again, a picture that changes. Their values come from templates; some wait for
// scripts.
#pragma once

#include "engine/object/LazyComponent.h"
#include "engine/type/Callback.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "ui/CurveUtil.h"

namespace QEND {

// Scales a part by two curves, once.
class ScaleAni : public engine::LazyComponent<engine::Component> {
public:
    static void Describe(engine::Type<ScaleAni>& type);

    engine::Ptr<engine::Curve> CurveX = CurveUtil::CreateConstantCurve(1), CurveY = CurveUtil::CreateConstantCurve(1);
    bool PlayOnAwake = false;
    engine::Ref<engine::RectTransform> Target;  // null: the component's own object

    float Duration() const { return _duration; }
    void Play();
    void Evaluate(float time);

    void OnInitialized() override;
    void OnFrame() override;

private:
    float _count = 0, _duration = 0;
    bool _playing = false;
};

// Fills a picture smoothly, such as an experience bar, which may become full several times on the way.
class GrowAnimation : public engine::Component {
public:
    using FullCallback = engine::Callback<void(int32_t count)>;
    static void Describe(engine::Type<GrowAnimation>& type);

    engine::Ref<engine::Image> ShowImage;  // null: the image on the same object

    // Fills the picture up to the share `targetShare` (0 to 1), after it has become full `timesFull` times. Calls
    // `fullcall` with 1, 2, ... each time that it is full, and with 0 at the end.
    void ShowGrowAnimation(float targetShare, int32_t timesFull, FullCallback fullcall);
    void SetProgress(float share);

    void OnCreated() override;
    void OnFrame() override;

private:
    void InvokeCallback(int32_t timesFull);

    int32_t _fullTime = 0;            // how many times it still becomes full
    float _start = 0, _end = 0;       // shares of the picture, 0 to 1
    float _count = 0, _countMax = 0;  // seconds of the present stretch: those left, and all
    FullCallback _funllCall;
    int32_t _fullCount = 0;
};

// Makes a marker of the UI hop up and down until it is stopped.
class JumpMark : public engine::LazyComponent<engine::Component> {
public:
    static void Describe(engine::Type<JumpMark>& type);

    static engine::Ptr<engine::Curve> DefaultCurve();

    engine::Ptr<engine::Curve> JumpCurve = DefaultCurve();  // the height of one hop over its time, from 0 to 1
    float Range = 5;                                        // the height of a hop, in units of the UI

    // Stops the hopping, and with `resetpos` puts the marker back to its place. When it is enabled again, it goes
    // on.
    void Stop(bool resetpos);

    void OnInitialized() override;
    void OnFrame() override;

private:
    engine::Ref<engine::RectTransform> selfRT;
    engine::Vec3 initPosition;
    float timeCount = 0;
};

// Disables an object for one frame every `LoopTime` seconds, so that its effect or animation starts anew.
class LongLoop : public engine::Component {
public:
    static void Describe(engine::Type<LongLoop>& type);

    float LoopTime = 3;  // seconds
    engine::Ref<engine::SceneObject> Obj;

    void OnEnabled() override;
    void OnFrame() override;

private:
    void SetShown(bool shown);

    double preTime = 0;  // game time of the last start; 0: the object is off and starts in the next frame
};

// Shows one of several pictures by its number.
class SpriteSwith : public engine::Component {
public:
    static void Describe(engine::Type<SpriteSwith>& type);

    std::string mTargetAtlas;  // empty: each sprite's name has its atlas in front, as in "Hud:Boss"
    engine::Ref<engine::Image> mTargetSprite;
    std::vector<std::string> mSelectSpriteNameGroup;

    void SetSpriteByIndex(int32_t index);
    void OnCreated() override;
};

}  // namespace QEND
