// Components for buttons and toggles, for scripts.
#pragma once

#include "engine/object/LazyComponent.h"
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

// Repeats an action while the button is held.
class OnButtonPressed : public engine::Component, public engine::PressHandler, public engine::HoverHandler {
public:
    using PressAction = engine::Callback<void()>;
    static void Describe(engine::Type<OnButtonPressed>& type);

    float delay = 0.2f;  // seconds between two calls of `action`, raised to the next 60th of a second: 0.2 gives 13/60
    PressAction action;
    engine::Ref<GuideWidget> mgw;  // its OnButtonClick() is called at each press

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent&) override { isDown = false; }
    void OnPointerExit(engine::PointerEvent&) override { isDown = false; }
    void OnFrame() override;
    void OnDisabled() override { isDown = false; }

private:
    void CallAction() const;

    bool isDown = false;
    double lastIsDownTime = 0;
};

// Disables the button on its object for one second after OnClick().
class GetRewardBtnCommon : public engine::LazyComponent<engine::Component> {
public:
    static void Describe(engine::Type<GetRewardBtnCommon>& type);

    void OnClick();
    void SetColliderActive(bool takesClicks);
    void SwitchOn() { SetColliderActive(true); }
    void OnInitialized() override { SwitchOn(); }
    void OnEnabled() override;
};

// Changes a toggle's label and pictures when it is switched, makes the click sound, and calls `action`.
class ToggleText : public engine::Component {
public:
    using ToggleAction = engine::Callback<void(int32_t index, bool isOn)>;
    static void Describe(engine::Type<ToggleText>& type);

    engine::Ref<engine::SceneObject> MarkObj;  // for scripts
    engine::Color SelectOutLin, SelectColor{1, 1, 1, 1}, DefaultOutLin, DefaultColor{1, 1, 1, 1};
    int32_t SelectFontSize = 20, DefaultFontSize = 18;
    int32_t Index = 0;                // the number that `action` gets
    engine::Ref<engine::Text> mText;  // null: the text of the child "Label"
    engine::Ref<engine::Outline> mTextOutLine;
    engine::Ref<engine::Toggle> mToggle;  // the toggle on the same object
    engine::Ref<engine::Graphic> mCheckEffect;
    engine::Ref<SpriteAnimation> mEffectAni;  // the animation on mCheckEffect's object
    ToggleAction action;
    bool bClickSound = false;

    void SetText(const std::string& text);
    void OnToggleClick(bool isOn);
    // Turns the click sound on. Called shortly after the toggle is enabled, so that a panel makes no sound when it
    // opens.
    void DelayClickSound() { bClickSound = true; }

    void OnCreated() override;
    void OnEnabled() override;

private:
    void FindLabel();
};

}  // namespace QEND
