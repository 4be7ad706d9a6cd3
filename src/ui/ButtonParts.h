// What buttons and toggles can do besides, for scripts: repeat while they are held, pause after a reward, dress up
// their label.
#pragma once

#include "engine/object/MadeWhenTold.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Outline.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "ui/GuideWidget.h"
#include "ui/SpriteAnimation.h"

namespace QEND {

class OnButtonPressed : public engine::Component, public engine::PressHandler, public engine::HoverHandler {
public:
    using PressAction = engine::Callback<void()>;
    static void Describe(engine::Type<OnButtonPressed>& type);

    float delay = 0.2f;  // seconds; the next call comes with the first frame after them, at 60 frames a second
    PressAction action;
    engine::Ref<GuideWidget> mgw;  // hears of the press

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent&) override { isDown = false; }
    void OnPointerExit(engine::PointerEvent&) override { isDown = false; }
    void OnFrame() override;
    void OnDisabled() override { isDown = false; }

private:
    void Act() const;

    bool isDown = false;
    double lastIsDownTime = 0;
};

// Takes no click for a second after each.
class GetRewardBtnCommon : public engine::MadeWhenTold<engine::Component> {
public:
    static void Describe(engine::Type<GetRewardBtnCommon>& type);

    void OnClick();
    void SetColliderActive(bool flag);  // that of the button: whether it takes clicks
    void SwitchOn() { SetColliderActive(true); }
    void OnMade() override { SwitchOn(); }
    void OnEnabled() override;
};

class ToggleText : public engine::Component {
public:
    using ToggleAction = engine::Callback<void(int32_t arg, bool b)>;
    static void Describe(engine::Type<ToggleText>& type);

    engine::Ref<engine::SceneObject> MarkObj;  // for scripts
    engine::Color SelectOutLin, SelectColor{1, 1, 1, 1}, DefaultOutLin, DefaultColor{1, 1, 1, 1};
    int32_t SelectFontSize = 20, DefaultFontSize = 18;
    int32_t Index = 0;                // what `action` is told
    engine::Ref<engine::Text> mText;  // none = that of the child "Label"
    engine::Ref<engine::Outline> mTextOutLine;
    engine::Ref<engine::Toggle> mToggle;  // the one on its object
    engine::Ref<engine::Graphic> mCheckEffect;
    engine::Ref<SpriteAnimation> mEffectAni;  // that of mCheckEffect
    ToggleAction action;
    bool bClickSound = false;

    void SetText(const std::string& txt);
    void OnToggleClick(bool b);
    // A panel that comes up is silent.
    void DelayClickSound() { bClickSound = true; }

    void OnCreated() override;
    void OnEnabled() override;

private:
    void FindLabel();
};

}  // namespace QEND
