// A dialog that counts down and closes itself, such as the one after the player's death.
#pragma once

#include "engine/ui/Text.h"
#include "ui/PanelBase.h"

namespace QEND {

class TipAutoClose : public PanelBase {
public:
    // Returns the text for the seconds that are left.
    using GetTimerNoteDelegate = engine::Callback<std::string(int32_t seconds)>;

    static void Describe(engine::Type<TipAutoClose>& type);

    // Opens the dialog for `seconds`. `title` is not shown.
    static void Show(int32_t seconds, const std::string& title, GetTimerNoteDelegate getNote);
    // Returns the dialog while it counts down, even if another window has hidden it; else null.
    static TipAutoClose* FindCountingDialog();
    void CloseDialog();
    void Init(int32_t seconds, const std::string& title, GetTimerNoteDelegate getNote);

    engine::Ref<engine::Text> Note;
    float m_Duration = 0;
    float m_Count = 0;
    int32_t m_LastSecond = 0;
    GetTimerNoteDelegate m_NoteCall;

    using PanelBase::Show;
    void OnFrame() override;

private:
    void ShowNote(int32_t secondsLeft);
};

}  // namespace QEND
