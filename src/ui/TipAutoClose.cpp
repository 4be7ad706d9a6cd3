/*
 * Counts a dialog down and closes it at zero. The static Show opens the panel and Init sets the
 * start values; then OnFrame lowers m_Count and, when the whole second changes, renews the text
 * and the number in PlayerData. An m_Count above zero is what marks the dialog as counting, for
 * OnFrame as well as for FindCountingDialog.
 */
#include "ui/TipAutoClose.h"

#include "core/Clock.h"
#include "data/PlayerData.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

constexpr const char* panel = "TipAutoClose";

// Registers the function that every panel has, beside the static one of the same name.
void ShowItself(TipAutoClose& dialog) { dialog.Show(); }

}  // namespace

void TipAutoClose::Describe(engine::Type<TipAutoClose>& type) {
    type.Base<PanelBase>()
        .Fields<&TipAutoClose::Note>()
        .ScriptOnlyFields<&TipAutoClose::m_Duration, &TipAutoClose::m_Count, &TipAutoClose::m_LastSecond,
                          &TipAutoClose::m_NoteCall>()
        .Static("Show", static_cast<void (*)(int32_t, const std::string&, GetTimerNoteDelegate)>(&TipAutoClose::Show))
        .Static("Show", &ShowItself)
        .Methods<&TipAutoClose::Init>();
}

void TipAutoClose::Show(int32_t seconds, const std::string& title, GetTimerNoteDelegate getNote) {
    auto* dialog = dynamic_cast<TipAutoClose*>(MainPanelMgr::Instance()->ShowDialog(panel, true, 0));
    // If the panel is not there or has another type, no countdown starts and `getNote` is never
    // called.
    if (dialog) dialog->Init(seconds, title, std::move(getNote));
}

TipAutoClose* TipAutoClose::FindCountingDialog() {
    const auto panels = MainPanelMgr::Instance();
    auto* dialog = panels ? dynamic_cast<TipAutoClose*>(panels->GetLoadedPanel(panel)) : nullptr;
    return dialog && dialog->m_Count > 0 && dialog->Owner().ActiveInHierarchy() ? dialog : nullptr;
}

void TipAutoClose::Init(int32_t seconds, const std::string&, GetTimerNoteDelegate getNote) {
    m_Duration = m_Count = static_cast<float>(seconds);
    m_LastSecond = seconds;
    m_NoteCall = std::move(getNote);
    ShowNote(seconds);
    // OnFrame ignores a count that is not above zero, so such a dialog would otherwise stay open.
    if (seconds <= 0) CloseDialog();
}

void TipAutoClose::OnFrame() {
    PanelBase::OnFrame();
    if (m_Count <= 0) return;
    m_Count -= FrameTime();
    // The fraction is cut off: 4.98 gives 4, so a dialog of 5 seconds changes to 4 in the first
    // frame that takes time. A long frame that skips several seconds asks for the text just once.
    auto second = static_cast<int32_t>(m_Count);
    if (second != m_LastSecond) {
        m_LastSecond = second;
        ShowNote(second);
        PlayerData::Instance().ReviceHideLessTime = second;
    }
    if (m_Count <= 0) CloseDialog();
}

void TipAutoClose::ShowNote(int32_t secondsLeft) {
    // The dialog goes on, and closes, even if its text can't be made.
    if (Note)
        engine::RunAndLogFailure(panel, [&] { Note->SetText(m_NoteCall ? m_NoteCall(secondsLeft) : std::string()); });
}

void TipAutoClose::CloseDialog() {
    // From here on FindCountingDialog no longer returns this dialog, even if the panel stays
    // loaded.
    m_Count = 0;
    PlayerData::Instance().ReviceHideLessTime = 0;
    MainPanelMgr::Instance()->HideDialog(panel, true);
}

}  // namespace QEND
