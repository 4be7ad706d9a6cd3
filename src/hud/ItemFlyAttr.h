// A text about one change of an attribute, which flies over the screen.
#pragma once

#include "actor/BaseAttr.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/NumberScroll.h"
#include "ui/SpriteAnimation.h"
#include "ui/TipCurve.h"

namespace QEND {

class FlyAttrCurve : public TipCurve {
public:
    static void Describe(engine::Type<FlyAttrCurve>& type);

    // Set by the template.
    engine::Ref<engine::CanvasGroup> AlphaShow;
    engine::Ref<engine::RectTransform> SelfRT;

    // Starts the flight at this place, after `delay` seconds.
    void Init(float x, float y, float delay);
    void Evaluate(float time);
    void OnFrame() override;

private:
    engine::Vec2 mStart;
    float mDuration = 0, mCount = 0, mDelay = 0;
    bool mEnd = true;
};

class ItemFlyAttr : public engine::Component {
public:
    static void Describe(engine::Type<ItemFlyAttr>& type);

    // Set by the template. Texts about power have the running number, all others a name and a value.
    engine::Ref<engine::Text> NameText, ValueText;
    engine::Ref<FlyAttrCurve> AniCurve;
    engine::Ref<NumberScroll> Scroll;
    engine::Ref<engine::Text> ChangeText;
    engine::Ref<SpriteAnimation> EffectFire;
    engine::Ref<engine::SceneObject> Effect;
    engine::Ref<engine::RectTransform> PowerBackLeft, PowerBackRight;

    int32_t ShowType = 0;  // the index of its template
    BasicAttrEnum mType = BasicAttrEnum::Power;

    void Init(BasicAttrEnum type, int64_t oldValue, int64_t newValue, float x, float y, float delay);

private:
    void ShowPower(int64_t oldValue, int64_t newValue, const std::string& changeText);
};

}  // namespace QEND
