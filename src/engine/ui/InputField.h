// A field to type into. It gets the focus by a click, and loses it by a press elsewhere, by Escape, or by Return if it
// has one line only. Positions count UTF-16 units.
#pragma once

#include "engine/input/Input.h"
#include "engine/ui/PointerHandlers.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiEvent.h"

namespace engine {

class Image;

class InputField : public Component, public ClickHandler, public SelectHandler {
public:
    static void Describe(Type<InputField>& type);
    void OnEnabled() override;
    void OnDisabled() override;

    const std::string& GetText() const { return text_; }
    // Setting another text moves the caret to its end.
    void SetText(const std::string& newText);
    // Raised with the whole text after every change, also when code has changed it.
    Ptr<UiEvent<std::string>> onChange = New<UiEvent<std::string>>();

    // Shows the text. Its markup is switched off.
    Ref<Text> label;
    // Shown while there is no text.
    Ref<SceneObject> placeholder;
    bool multiLine = false;

    bool Focused() const { return focused_; }
    void Focus();
    // Takes the focus away and deselects the field, so that the next Return submits nothing here.
    void LeaveFocus();
    size_t Caret() const { return caret_; }
    void SetCaret(size_t utf16Index);

    void OnPointerClick(PointerEvent& event) override;
    void OnDeselect() override;
    void OnUpdateSelected() override;
    // Called for Return and for Escape, which deselect the field. With `multiLine`, Return begins a new line instead.
    void OnSubmit() override;
    void OnCancel() override;

private:
    // Return where the letter before a position begins, and where the letter behind it ends.
    static size_t PreviousLetterStart(std::string_view text, size_t utf16Index);
    static size_t NextLetterEnd(std::string_view text, size_t utf16Index);
    void Replace(size_t from, size_t to, std::string_view replacement);
    void HandleTypedText(std::string_view textWithEditKeys);
    void HandleEditKey(Edit key);
    // Ends the typing, but keeps the field selected: the Return that has ended it still has to submit it.
    void EndTyping();
    // Inserts text at the caret, or in place of the selected text.
    void InsertText(std::string_view text);
    void EraseSelectionOrRange(size_t from, size_t to);
    void MoveCaretUp(float lines);
    void Paste();
    void SetComposingText(std::string text);
    // Updates what the field shows: the label gets the part of the text around the caret for which it has room.
    void UpdateDisplay();
    void ShowCaretOrSelection();
    void UpdateCaretVisibility();

    std::string text_;
    // Text that an input method is composing: shown at the caret, but not part of `text_` yet.
    std::string composingText_;
    size_t caret_ = 0;
    size_t shownFrom_ = 0;
    bool focused_ = false;
    bool allSelected_ = false;  // whether the whole text is selected
    double blinkStartedAt_ = 0;
    Ref<Image> caretImage_;
};

}  // namespace engine
