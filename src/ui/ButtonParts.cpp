/*
 * Times the actions of buttons and styles toggles. A press runs its action at once and notes the
 * time, from which OnFrame works out the repeats until the press ends. A reward button disables
 * itself and schedules its own return. A toggle passes its state at creation and each later change
 * through OnToggleClick, which sets the looks first and then calls the action.
 */
#include "ui/ButtonParts.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "fx/AudioMgr.h"

namespace QEND {

void OnButtonPressed::Describe(engine::Type<OnButtonPressed>& type) {
    type.Base<engine::Component>()
        .Fields<&OnButtonPressed::delay>()
        .ScriptOnlyFields<&OnButtonPressed::action>()
        .Fields<&OnButtonPressed::mgw>()
        .Methods<&OnButtonPressed::OnPointerDown, &OnButtonPressed::OnPointerUp, &OnButtonPressed::OnPointerExit>();
}

void OnButtonPressed::CallAction() const {
    if (action) action();
}

void OnButtonPressed::OnPointerDown(engine::PointerEvent&) {
    isDown = true;
    lastIsDownTime = GameTime();
    // A failure of the action is logged here, so that mgw still gets its call.
    engine::RunAndLogFailure("OnButtonPressed", [&] { CallAction(); });
    if (!mgw) return;
    mgw->OnButtonClick();
    log::Info("---------00----------");
}

void OnButtonPressed::OnFrame() {
    constexpr double framesPerSecond = 60, tolerance = 1e-6;
    // Adds one frame even to a whole number of frames, so the interval is never zero and the loop
    // below ends: a delay of 0, or a negative one, gives 1/60 of a second.
    const double interval =
        (std::floor(std::max(0.0, static_cast<double>(delay)) * framesPerSecond) + 1) / framesPerSecond;
    // Makes up for long frames: with an interval of 13/60, half a second gives two calls, and the
    // rest counts towards the next. The time therefore advances by the interval instead of jumping
    // to the present. isDown is read anew each turn, as the action may disable this component. The
    // tolerance lets a difference count that rounding has made slightly too small.
    while (isDown && GameTime() - lastIsDownTime > interval - tolerance) {
        lastIsDownTime += interval;
        CallAction();
    }
}

void GetRewardBtnCommon::Describe(engine::Type<GetRewardBtnCommon>& type) {
    type.Base<engine::Component>()
        .Methods<&GetRewardBtnCommon::OnClick, &GetRewardBtnCommon::SetColliderActive, &GetRewardBtnCommon::SwitchOn>();
}

void GetRewardBtnCommon::OnClick() {
    // Has to come before the scheduling, since it cancels a SwitchOn that is waiting. Another
    // OnClick thus starts the second anew.
    SetColliderActive(false);
    Schedule<&GetRewardBtnCommon::SwitchOn>(1);
}

// A button that is enabled again takes clicks at once, even if its pause isn't over.
void GetRewardBtnCommon::OnEnabled() {
    if (IsScheduled<&GetRewardBtnCommon::SwitchOn>()) SwitchOn();
}

void GetRewardBtnCommon::SetColliderActive(bool takesClicks) {
    // Initialization ends with SwitchOn. Were it to happen after this call, it would enable a
    // button that has just been disabled.
    EnsureInitialized();
    CancelScheduled<&GetRewardBtnCommon::SwitchOn>();
    if (auto button = GetComponent<engine::Button>()) button->SetEnabled(takesClicks);
}

void ToggleText::Describe(engine::Type<ToggleText>& type) {
    using Self = ToggleText;
    type.Base<engine::Component>()
        .Fields<&Self::MarkObj, &Self::SelectOutLin, &Self::SelectColor, &Self::SelectFontSize, &Self::DefaultOutLin,
                &Self::DefaultColor, &Self::DefaultFontSize, &Self::Index, &Self::mText, &Self::mTextOutLine,
                &Self::mCheckEffect>()
        .ScriptOnlyFields<&Self::mToggle, &Self::mEffectAni, &Self::bClickSound, &Self::action>()
        .Methods<&Self::SetText, &Self::OnToggleClick, &Self::DelayClickSound>()
        .Method("OnEnable", &Self::OnEnabled);
}

// Fills only the references that are still null, so those set beforehand stay. SetText calls it
// too, as it may run before OnCreated.
void ToggleText::FindLabel() {
    engine::Transform* label = GetTransform().FindChild("Label");
    if (!label) return;
    if (!mText) mText = label->GetComponent<engine::Text>();
    if (!mTextOutLine) mTextOutLine = label->GetComponent<engine::Outline>();
}

void ToggleText::SetText(const std::string& text) {
    FindLabel();
    if (mText) mText->SetText(text);
}

void ToggleText::OnCreated() {
    FindLabel();
    mToggle = GetComponent<engine::Toggle>();
    if (!mToggle) return;
    mToggle->onChange->Add({this, &ToggleText::OnToggleClick});
    // Gives the label and pictures the looks of the state that the toggle starts in. The action is
    // called for it as well.
    OnToggleClick(mToggle->IsOn());
}

void ToggleText::OnEnabled() {
    bClickSound = false;
    Schedule<&ToggleText::DelayClickSound>(0.01);
}

void ToggleText::OnToggleClick(bool isOn) {
    constexpr int32_t sound = 900003;
    // Switches off only the picture, not its object: the toggle's mark may be a child of it.
    auto background = GetTransform().FindChild("Background");
    if (auto picture = background ? background->GetComponent<engine::Image>() : nullptr) picture->SetEnabled(!isOn);
    if (mCheckEffect) {
        mCheckEffect->Owner().SetActive(isOn);
        if (!mEffectAni) mEffectAni = mCheckEffect->GetComponent<SpriteAnimation>();
    }
    // Only switching on makes a sound, while the action below is called for switching off too.
    if (isOn && bClickSound) CoreEntry::gAudioMgr()->PlayUISound(sound);
    if (mText) {
        mText->SetColor(isOn ? SelectColor : DefaultColor);
        mText->SetFontSize(static_cast<float>(isOn ? SelectFontSize : DefaultFontSize));
    }
    if (mTextOutLine) mTextOutLine->SetColor(isOn ? SelectOutLin : DefaultOutLin);
    if (action) action(Index, isOn);
}

}  // namespace QEND
