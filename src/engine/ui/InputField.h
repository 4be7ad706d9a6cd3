// A field to type into. A click gives it the focus; a press elsewhere, Escape, or Return in a field of one line takes
// it away. Positions count UTF-16 units.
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
    // The caret goes to the end.
    void SetText(const std::string& text);
    // The whole text, after every change, also one made by code.
    Ptr<UiEvent<std::string>> onChange = New<UiEvent<std::string>>();

    // Shows what is typed, without markup.
    Ref<Text> label;
    // Shown while there is no text.
    Ref<SceneObject> placeholder;
    bool multiLine = false;

    bool Focused() const { return focused_; }
    void Focus();
    // Ends the typing, so that the next Return submits nothing here.
    void LeaveFocus();
    size_t Caret() const { return caret_; }
    void SetCaret(size_t position);

    void OnPointerClick(PointerEvent& event) override;
    void OnDeselect() override;
    void OnUpdateSelected() override;
    // Both end the typing, but with `multiLine` Return begins a new line.
    void OnSubmit() override;
    void OnCancel() override;

private:
    // Where the character before a place begins, and where the one behind it ends.
    static size_t Before(std::string_view text, size_t position);
    static size_t Behind(std::string_view text, size_t position);
    void Replace(size_t from, size_t to, std::string_view by);
    void Type(std::string_view typed);
    void Press(Edit key);
    // Keeps the field selected: the Return that ends the typing still submits it.
    void EndTyping();
    // At the caret, or in place of what is chosen.
    void Write(std::string_view text);
    void Erase(size_t from, size_t to);
    void MoveLine(float lines);
    void Paste();
    void Compose(std::string text);
    // The part of the text around the caret that the label has room for.
    void Show();
    void PlaceCaret();
    void Blink();

    std::string text_;
    std::string composing_;  // by an input method; shown at the caret, and no text yet
    size_t caret_ = 0;
    size_t shownFrom_ = 0;
    bool focused_ = false;
    bool chosen_ = false;  // all of the text
    double caretSince_ = 0;
    Ref<Image> caretImage_;
};

}  // namespace engine
