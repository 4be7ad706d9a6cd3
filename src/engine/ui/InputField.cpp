/*
 * Edits a line or block of text with keyboard, clipboard and input method, and shows it through a
 * label and a caret image. While the field is selected and focused, `OnUpdateSelected` fetches the
 * composing and typed text in each call; edits go through `Replace`, the one place that changes
 * `text_`, and then `UpdateDisplay` scrolls the label and places the caret. Positions are UTF-16
 * indices into `text_`, whereas the label counts from `shownFrom_`, so one has to be converted to
 * the other by adding or subtracting it.
 */
#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasView.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerInput.h"

namespace engine {
namespace {

// The caret is shown for this long and then hidden for as long, so a full cycle takes one second.
constexpr double blinkSeconds = 0.5;
constexpr float caretWidth = 0.08f;  // in ems
constexpr size_t maxPastedUnits = 2000;

// Returns the end of the visible letter that begins at `offset`, which may consist of several characters: two halves
// make a flag, and accents, skin tones and joined characters belong to the character before them.
size_t LetterEnd(std::string_view text, size_t offset) {
    constexpr char32_t joiner = 0x200D;
    const auto isHalfFlag = [](char32_t c) { return c >= 0x1F1E6 && c <= 0x1F1FF; };
    const auto isAddition = [](char32_t c) {
        return c == joiner || (c >= 0x300 && c <= 0x36F) || (c >= 0xFE00 && c <= 0xFE0F) ||
               (c >= 0x1F3FB && c <= 0x1F3FF);
    };
    // `NextCharacter` moves `offset` past the first character, which belongs to the letter
    // whatever it is. A character after a joiner is taken unseen: person, joiner, person is one
    // letter. `lacksHalf` is dropped after one more character, so four flag halves in a row make
    // two flags and not one.
    bool lacksHalf = isHalfFlag(NextCharacter(text, offset)), joins = false;
    for (size_t next = offset; next < text.size(); offset = next) {
        const char32_t c = NextCharacter(text, next);
        if (!joins && !isAddition(c) && !(lacksHalf && isHalfFlag(c))) break;
        joins = c == joiner;
        lacksHalf = false;
    }
    return offset;
}

}  // namespace

void InputField::Describe(engine::Type<InputField>& type) {
    using Self = InputField;
    type.Base<Component>()
        .Property("text", &Self::GetText, &Self::SetText)
        .SettableInContent()
        .Fields<&Self::onChange, &Self::label, &Self::placeholder, &Self::multiLine>()
        .Property("focused", &Self::Focused)
        .Property("caret", &Self::Caret, &Self::SetCaret)
        .Methods<&Self::Focus, &Self::LeaveFocus, &Self::OnPointerClick>();
}

void InputField::OnEnabled() { UpdateDisplay(); }
void InputField::OnDisabled() { EndTyping(); }

// --- The text

void InputField::SetText(const std::string& newText) {
    const std::string text = ToValidUtf8(BytesOf(newText));  // scripts may have cut it within a letter
    // Compared after the repair of the encoding, since `text_` holds the repaired form.
    if (text_ == text) return;
    caret_ = 0;
    Replace(0, Utf16Length(text_), text);
}

// Walks from the start of the text, because letters can only be recognised forwards. In "ab" with
// index 2 the steps begin at 0 and 1, so the result is 1; at index 0 it stays 0. An index within a
// letter gives the start of that letter.
size_t InputField::PreviousLetterStart(std::string_view text, size_t utf16Index) {
    const size_t end = ByteOffsetOfUtf16(text, utf16Index);
    size_t begin = 0;
    for (size_t next = 0; next < end; next = LetterEnd(text, next)) begin = next;
    return Utf16Length(text.substr(0, begin));
}

size_t InputField::NextLetterEnd(std::string_view text, size_t utf16Index) {
    size_t offset = ByteOffsetOfUtf16(text, utf16Index);
    if (offset < text.size()) offset = LetterEnd(text, offset);
    return Utf16Length(text.substr(0, offset));
}

void InputField::Replace(size_t from, size_t to, std::string_view replacement) {
    size_t start = ByteOffsetOfUtf16(text_, from), end = ByteOffsetOfUtf16(text_, to);
    // Has to be compared before the replacement. Putting in the same text still moves the caret
    // and drops the selection, but raises no event.
    const bool changes = text_.compare(start, end - start, replacement) != 0;
    text_.replace(start, end - start, replacement);
    caret_ = Utf16Length(std::string_view(text_).substr(0, start)) + Utf16Length(replacement);
    allSelected_ = false;
    if (!InGame()) return;
    UpdateDisplay();
    // Comes last, so that a listener that reads or sets the text finds text, caret and label
    // already in agreement.
    if (changes) onChange->Invoke(text_);
}

void InputField::InsertText(std::string_view text) {
    allSelected_ ? Replace(0, Utf16Length(text_), text) : Replace(caret_, caret_, text);
}

void InputField::EraseSelectionOrRange(size_t from, size_t to) {
    allSelected_ ? InsertText({}) : Replace(from, to, {});
}

void InputField::HandleTypedText(std::string_view textWithEditKeys) {
    // The focus is checked for each character: Return in a one-line field ends the typing, and
    // what follows it in the same batch is dropped.
    for (size_t at = 0; at < textWithEditKeys.size() && focused_;) {
        size_t start = at;
        char32_t character = NextCharacter(textWithEditKeys, at);
        // Edit keys arrive as control characters within the text. Delete is named separately
        // because it doesn't lie below the space; control characters without a case in
        // `HandleEditKey` are ignored.
        if (character < ' ' || character == static_cast<char32_t>(Edit::Delete))
            HandleEditKey(static_cast<Edit>(character));
        else
            InsertText(textWithEditKeys.substr(start, at - start));
    }
}

void InputField::HandleEditKey(Edit key) {
    switch (key) {
        case Edit::Left:
            return SetCaret(PreviousLetterStart(text_, caret_));
        case Edit::Right:
            return SetCaret(NextLetterEnd(text_, caret_));
        case Edit::Home:
            return SetCaret(0);
        case Edit::End:
            return SetCaret(Utf16Length(text_));
        case Edit::Up:
            return MoveCaretUp(1);
        case Edit::Down:
            return MoveCaretUp(-1);
        case Edit::Backspace:
            return EraseSelectionOrRange(PreviousLetterStart(text_, caret_), caret_);
        case Edit::Delete:
            return EraseSelectionOrRange(caret_, NextLetterEnd(text_, caret_));
        case Edit::Return:
            return multiLine ? InsertText("\n") : EndTyping();
        case Edit::SelectAll:
            // `SetCaret` clears `allSelected_`, so the flag can only be set after it, and the
            // display has to be refreshed once more. An empty text is never selected.
            SetCaret(Utf16Length(text_));
            allSelected_ = !text_.empty();
            return ShowCaretOrSelection();
        case Edit::Copy:
            if (allSelected_ && Shared<Device>().setClipboardText) Shared<Device>().setClipboardText(text_);
            return;
        case Edit::Paste:
            return Paste();
    }
}

void InputField::MoveCaretUp(float lines) {
    if (!multiLine || !label) return;
    // The caret may lie before the first shown letter; without `std::min` the unsigned difference
    // would wrap around.
    Vec2 pen = label->PenAt(caret_ - std::min(shownFrom_, caret_));
    // y grows upwards, and a line counts as 1.2 font sizes: at size 20, Up looks for the letter 24
    // units higher.
    pen.y += label->FontSize() * 1.2f * lines;
    SetCaret(shownFrom_ + label->CaretIndexAt(pen));
}

// Pastes at most 2000 UTF-16 units of what was copied. Of control characters only line breaks stay; in a field of one
// line they become spaces.
void InputField::Paste() {
    const auto& copied = Shared<Device>().clipboardText;
    std::string text(Utf16Part(copied ? ToValidUtf8(BytesOf(copied())) : std::string(), 0, maxPastedUnits));
    if (!multiLine) std::ranges::replace(text, '\n', ' ');
    // Where `char` is signed, bytes of longer UTF-8 characters are negative, and `c >= 0` keeps
    // them. Carriage returns go, so a copied "a\r\nb" becomes "a b" in a one-line field.
    std::erase_if(text, [](char c) { return (c >= 0 && c < ' ' && c != '\n') || c == 0x7F; });
    // Without this check, pasting nothing would delete the selected text.
    if (!text.empty()) InsertText(text);
}

void InputField::SetComposingText(std::string text) {
    // Must come before the selection is erased: this is called on each update, mostly with the
    // text unchanged, and would otherwise delete a selection at once.
    if (text == composingText_) return;
    if (allSelected_) InsertText({});
    composingText_ = std::move(text);
    UpdateDisplay();
}

// --- The focus and its keys

void InputField::Focus() {
    if (focused_ || !Running()) return;
    Shared<PointerInput>().Select(&Owner());
    focused_ = true;
    blinkStartedAt_ = Runtime::Current().Time().unscaledTime;
    UpdateDisplay();
}

void InputField::LeaveFocus() {
    // When another object has just been selected, `OnDeselect` ends the typing, and that object stays selected.
    auto& pointer = Shared<PointerInput>();
    if (focused_ && pointer.Selected() == &Owner()) pointer.Select(nullptr);
}

// May be called repeatedly, since disabling, Return and deselecting all lead here. Composing text
// is discarded, so whoever wants to keep it has to insert it first, as `OnDeselect` does.
void InputField::EndTyping() {
    if (!focused_) return;
    focused_ = allSelected_ = false;
    composingText_.clear();
    Shared<Input>().ClearComposingText();
    shownFrom_ = 0;
    UpdateDisplay();
}

// Text that an input method is still composing is kept, since the player has seen it in the field.
void InputField::OnDeselect() {
    // `std::exchange` empties `composingText_` before the insertion redraws the field; otherwise
    // the text would be shown twice.
    if (!composingText_.empty()) InsertText(std::exchange(composingText_, {}));
    EndTyping();
}

void InputField::SetCaret(size_t utf16Index) {
    caret_ = std::min(utf16Index, Utf16Length(text_));
    allSelected_ = false;
    blinkStartedAt_ = Runtime::Current().Time().unscaledTime;
    UpdateDisplay();
}

void InputField::OnPointerClick(PointerEvent& event) {
    Focus();
    if (!label) return;
    // The label knows only the part it shows: with `shownFrom_` at 5, its index 3 means 8 in the
    // text. If the point can't be converted, the field has the focus but the caret stays.
    if (auto point = label->Rectangle().ScreenToLocal(event.position, event.pressCamera.Get()))
        SetCaret(shownFrom_ + label->CaretIndexAt(*point));
}

void InputField::OnUpdateSelected() {
    if (!focused_) return;
    auto& input = Shared<Input>();
    // Set before the typed text is handled, so that redraws caused by typing already show the
    // current composing text.
    SetComposingText(ToValidUtf8(BytesOf(input.ComposingText())));
    HandleTypedText(ToValidUtf8(BytesOf(input.TypedTextWithEditKeys())));
    UpdateCaretVisibility();
    const auto* canvas = caretImage_ ? Owner().FindAbove<Canvas>() : nullptr;
    if (canvas) input.SetCaretArea(CanvasView(canvas->Outermost()).ScreenBounds(caretImage_->Rectangle().Corners()));
}

void InputField::OnSubmit() {
    // Return in a one-line field has ended the typing by now, so the field is deselected. In a
    // field that still has the focus, Return was a line break and the selection stays.
    if (!focused_) Shared<PointerInput>().Select(nullptr);
}

void InputField::OnCancel() { Shared<PointerInput>().Select(nullptr); }

// --- Display

void InputField::UpdateDisplay() {
    std::string text = text_;
    text.insert(ByteOffsetOfUtf16(text, caret_), composingText_);
    if (placeholder) placeholder->SetActive(text.empty());
    if (label) {
        label->SetMarkup(false);
        label->SetWraps(multiLine);
        const size_t caret = caret_ + Utf16Length(composingText_);
        // The letter before the caret stays visible, too, since Backspace deletes it.
        shownFrom_ = std::min(shownFrom_, PreviousLetterStart(text, caret));
        // The label first gets the whole text, because the loops below measure with `PenAt` on
        // indices of the whole text. Only then is it cut at `shownFrom_`.
        label->SetText(text);
        if (!multiLine && focused_) {
            const float room = label->Rectangle().Size().x - label->FontSize() * caretWidth;
            auto fits = [&](size_t from, size_t to) { return label->PenAt(to).x - label->PenAt(from).x <= room; };
            // Scrolls back while the whole rest still fits, so that deleting leaves no gap at the
            // end; the next loop scrolls forward until the caret fits. With room for 10 equal
            // letters and the caret behind the 15th, `shownFrom_` goes from 0 to 5; after one
            // Backspace it returns to 4.
            while (shownFrom_ > 0 && fits(PreviousLetterStart(text, shownFrom_), Utf16Length(text)))
                shownFrom_ = PreviousLetterStart(text, shownFrom_);
            while (shownFrom_ < caret && !fits(shownFrom_, caret)) shownFrom_ = NextLetterEnd(text, shownFrom_);
        }
        if (shownFrom_ > 0) label->SetText(std::string(Utf16Part(text, shownFrom_)));
    }
    ShowCaretOrSelection();
    UpdateCaretVisibility();
}

void InputField::UpdateCaretVisibility() {
    if (!caretImage_) return;
    double elapsed = Runtime::Current().Time().unscaledTime - blinkStartedAt_;
    // A selection doesn't blink. The caret is visible 1.3 seconds after the last restart
    // (remainder 0.3) and hidden after 1.7 (remainder 0.7).
    caretImage_->Owner().SetActive(focused_ && (allSelected_ || std::fmod(elapsed, 2 * blinkSeconds) < blinkSeconds));
}

void InputField::ShowCaretOrSelection() {
    if (!focused_ || !label) return;
    // Made at the first focus, so a field that is never used has no caret object.
    if (!caretImage_) {
        caretImage_ = Image::Make(&label->GetTransform(), "Caret");
        caretImage_->takesHits = false;
    }
    // Also restores the alpha after a selection, so the lower alpha has to be set after this.
    caretImage_->SetColor(label->GetColor());
    RectTransform& rectangle = caretImage_->Rectangle();
    if (allSelected_) {
        // The whole text is selected: the caret's image covers the label.
        const Rect area = label->Rectangle().Area();
        caretImage_->SetAlpha(0.3f);
        rectangle.SetPivot({});
        rectangle.SetSize({area.width, area.height});
        rectangle.SetLocalPosition({area.x, area.y, 0});
        return;
    }
    Vec2 pen = label->PenAt(caret_ + Utf16Length(composingText_) - shownFrom_);
    // The pivot puts a fifth of the caret below the pen: at font size 20 it reaches from 4 units
    // below to 16 above.
    rectangle.SetPivot({0, 0.2f});
    rectangle.SetSize({label->FontSize() * caretWidth, label->FontSize()});
    rectangle.SetLocalPosition({pen.x, pen.y, 0});
}

}  // namespace engine
