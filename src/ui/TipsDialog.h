// A question with one or two buttons that needs no script. No code here asks by it: questions go through UITips.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "ui/PanelBase.h"

namespace QEND {

// Other code uses the static functions; the handlers are for the buttons and need a DoSet before
// them to have an action to call.
class TipsDialog : public PanelBase {
public:
    using Action = engine::Callback<void()>;

    static void Describe(engine::Type<TipsDialog>& type);

    // Uses the standard texts for both buttons. Either action may be empty; its button then only
    // closes the dialog.
    static void SetTipsDialog(const std::string& text, Action okAction, Action cancelAction);
    static void SetTipsDialog(const std::string& text, const std::string& okText, const std::string& cancelText,
                              Action okAction, Action cancelAction);
    static void SetSimpleTipsDialog(const std::string& text, Action clickAction);
    static void SetSimpleTipsDialog(const std::string& text, const std::string& buttonText, Action clickAction);

    void DoSet(const std::string& text, const std::string& okText, const std::string& cancelText, Action okAction,
               Action cancelAction);
    // The form with one button: its text and action go to the middle button, and the other two are
    // hidden.
    void DoSet(const std::string& text, const std::string& buttonText, Action buttonAction);

    void OnClickOK() { HideAndCall(mOKAction); }
    void OnClickCanel() { HideAndCall(mCancelAction); }
    void OnClickMidle() { HideAndCall(mButtonAction); }

    void OnFirstFrame() override;

private:
    void HideAndCall(Action action);
    void ShowButtons(bool hasTwo);

    // The template may leave out any of these labels and buttons; each is checked before use.
    engine::Ref<engine::Text> mContextText, mOKText, mCancelText, mMidleText;
    engine::Ref<engine::Button> mOKButton, mCancelButton, mMidleButton;
    // Each is kept after its click, until the next DoSet of its kind replaces it.
    Action mOKAction, mCancelAction, mButtonAction;
};

}  // namespace QEND
