/*
 * Asks a question with two buttons or one. The static functions open the panel and pass texts and
 * callbacks to DoSet, which fills the labels, stores the actions and chooses the buttons to show.
 * The buttons get their handlers once, in OnFirstFrame; these read the stored action at the time
 * of the click, so a dialog can be filled again and again.
 */
#include "ui/TipsDialog.h"

#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

// Returns null if the panel can't be had as a TipsDialog. The callers then drop the question, and
// none of its actions is called.
TipsDialog* OpenTipsDialog() {
    return dynamic_cast<TipsDialog*>(MainPanelMgr::Instance()->ShowDialog("TipsDialog", true, 0));
}

constexpr const char* okTextKey = "CS.TipsDialog.95.0";
constexpr const char* cancelTextKey = "CS.TipsDialog.109.1";

void SetLabelText(const engine::Ref<engine::Text>& label, const std::string& text) {
    if (label) label->SetText(text);
}

}  // namespace

void TipsDialog::Describe(engine::Type<TipsDialog>& type) {
    type.Base<PanelBase>()
        .Fields<&TipsDialog::mContextText, &TipsDialog::mOKText, &TipsDialog::mOKButton, &TipsDialog::mCancelText,
                &TipsDialog::mCancelButton, &TipsDialog::mMidleText, &TipsDialog::mMidleButton>();
}

void TipsDialog::SetTipsDialog(const std::string& text, Action okAction, Action cancelAction) {
    // The standard button texts are looked up for each question, not kept.
    SetTipsDialog(text, MyLoc::Get(okTextKey), MyLoc::Get(cancelTextKey), std::move(okAction), std::move(cancelAction));
}
void TipsDialog::SetTipsDialog(const std::string& text, const std::string& okText, const std::string& cancelText,
                               Action okAction, Action cancelAction) {
    if (TipsDialog* dialog = OpenTipsDialog())
        dialog->DoSet(text, okText, cancelText, std::move(okAction), std::move(cancelAction));
}
void TipsDialog::SetSimpleTipsDialog(const std::string& text, Action clickAction) {
    SetSimpleTipsDialog(text, MyLoc::Get(okTextKey), std::move(clickAction));
}
void TipsDialog::SetSimpleTipsDialog(const std::string& text, const std::string& buttonText, Action clickAction) {
    if (TipsDialog* dialog = OpenTipsDialog()) dialog->DoSet(text, buttonText, std::move(clickAction));
}

void TipsDialog::DoSet(const std::string& text, const std::string& okText, const std::string& cancelText,
                       Action okAction, Action cancelAction) {
    SetLabelText(mContextText, text);
    SetLabelText(mOKText, okText);
    SetLabelText(mCancelText, cancelText);
    // Replaces the actions of an earlier question. If that one was still open in this dialog, they
    // are never called.
    mOKAction = std::move(okAction);
    mCancelAction = std::move(cancelAction);
    ShowButtons(true);
}

void TipsDialog::DoSet(const std::string& text, const std::string& buttonText, Action buttonAction) {
    SetLabelText(mContextText, text);
    SetLabelText(mMidleText, buttonText);
    // The actions for OK and cancel keep their old values, but ShowButtons hides the buttons that
    // would call them.
    mButtonAction = std::move(buttonAction);
    ShowButtons(false);
}

// Sets all three buttons each time, because the last question may have used the other kind.
void TipsDialog::ShowButtons(bool hasTwo) {
    auto show = [](const engine::Ref<engine::Button>& button, bool visible) {
        if (button) button->Owner().SetActive(visible);
    };
    show(mOKButton, hasTwo);
    show(mCancelButton, hasTwo);
    show(mMidleButton, !hasTwo);
}

void TipsDialog::OnFirstFrame() {
    // Adding the handlers in DoSet instead would add them again for each question, and one click
    // would then run an action several times.
    if (mOKButton) mOKButton->onClick->Add({this, &TipsDialog::OnClickOK});
    if (mCancelButton) mCancelButton->onClick->Add({this, &TipsDialog::OnClickCanel});
    if (mMidleButton) mMidleButton->onClick->Add({this, &TipsDialog::OnClickMidle});
}

// Takes the action by value: it may ask the next question, and DoSet then replaces the member
// while the action is still running.
void TipsDialog::HideAndCall(Action action) {
    // Comes first, or it would close a question that the action has just opened in this dialog.
    Hide();
    if (action) action();
}

}  // namespace QEND
