#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerInput.h"

namespace engine {
namespace {

constexpr double blink = 0.5;        // seconds
constexpr float caretWidth = 0.08f;  // in ems

}  // namespace

void InputField::Describe(engine::Type<InputField>& type) {
    type.Base<Component>()
        .Property("text", &InputField::GetText, &InputField::SetText)
        .Stored()
        .Field("onChange", &InputField::onChange)
        .Field("label", &InputField::label)
        .Field("placeholder", &InputField::placeholder)
        .Field("multiLine", &InputField::multiLine)
        .Property("focused", &InputField::Focused)
        .Property("caret", &InputField::Caret, &InputField::SetCaret)
        .Method("Focus", &InputField::Focus)
        .Method("LeaveFocus", &InputField::LeaveFocus)
        .Method("OnPointerClick", &InputField::OnPointerClick);
}

void InputField::OnEnabled() { Show(); }
void InputField::OnDisabled() { LeaveFocus(); }

// --- The text

void InputField::SetText(const std::string& text) {
    if (text_ == text) return;
    caret_ = 0;
    Replace(0, Utf16Length(text_), text);
}

void InputField::Replace(size_t from, size_t to, std::string_view by) {
    size_t start = OffsetOfUtf16(text_, from), end = OffsetOfUtf16(text_, to);
    if (text_.compare(start, end - start, by) == 0) return;
    text_.replace(start, end - start, by);
    caret_ = Utf16Length(std::string_view(text_).substr(0, start)) + Utf16Length(by);
    if (!InGame()) return;
    Show();
    onChange->Invoke(text_);
}

void InputField::Type(std::string_view typed) {
    for (size_t at = 0; at < typed.size() && focused_;) {
        size_t start = at;
        char32_t character = NextCharacter(typed, at);
        if (character == '\b') {
            size_t offset = OffsetOfUtf16(text_, caret_);
            if (offset == 0) continue;
            do {
                --offset;
            } while (offset > 0 && (text_[offset] & 0xC0) == 0x80);
            Replace(Utf16Length(std::string_view(text_).substr(0, offset)), caret_, {});
        } else if (character == '\n' || character == '\r') {
            if (multiLine)
                Replace(caret_, caret_, "\n");
            else
                LeaveFocus();
        } else if (character >= ' ' && character != 0x7F) {
            Replace(caret_, caret_, typed.substr(start, at - start));
        }
    }
}

// --- The focus and its keys

void InputField::Focus() {
    if (focused_ || !Running()) return;
    Shared<PointerInput>().Select(&Owner());
    focused_ = true;
    caretSince_ = Runtime::Current().Time().unscaledTime;
    Show();
}

void InputField::LeaveFocus() {
    if (!focused_) return;
    focused_ = false;
    shownFrom_ = 0;
    Show();
}

void InputField::SetCaret(size_t position) {
    caret_ = std::min(position, Utf16Length(text_));
    caretSince_ = Runtime::Current().Time().unscaledTime;
    Show();
}

void InputField::OnPointerClick(PointerEvent& event) {
    Focus();
    if (!label) return;
    if (auto point = label->Rectangle().ScreenToLocal(event.position, event.pressCamera.Get()))
        SetCaret(shownFrom_ + label->UnitAt(*point));
}

void InputField::OnUpdateSelected() {
    if (!focused_) return;
    MoveCaret();
    Type(Shared<Input>().Typed());
    Blink();
}

void InputField::MoveCaret() {
    const auto& input = Shared<Input>();
    std::string_view text = text_;
    size_t offset = OffsetOfUtf16(text, caret_), next = offset;
    if (offset < text.size()) NextCharacter(text, next);
    size_t behind = Utf16Length(text.substr(0, next));
    if (input.WentDown(Key::Left) && caret_ > 0) {
        // One character back, which may be two units.
        do {
            --offset;
        } while (offset > 0 && (text[offset] & 0xC0) == 0x80);
        SetCaret(Utf16Length(text.substr(0, offset)));
    } else if (input.WentDown(Key::Right)) {
        SetCaret(behind);
    } else if (input.WentDown(Key::Home)) {
        SetCaret(0);
    } else if (input.WentDown(Key::End)) {
        SetCaret(Utf16Length(text));
    } else if (input.WentDown(Key::Delete)) {
        size_t caret = caret_;
        Replace(caret, behind, {});
        SetCaret(caret);
    } else if (multiLine && label && (input.WentDown(Key::Up) || input.WentDown(Key::Down))) {
        Vec2 pen = label->PenAt(caret_ - std::min(shownFrom_, caret_));
        pen.y += label->FontSize() * (input.WentDown(Key::Up) ? 1.2f : -1.2f);
        SetCaret(shownFrom_ + label->UnitAt(pen));
    }
}

// --- What is to be seen

void InputField::Show() {
    if (placeholder) placeholder->SetActive(text_.empty());
    if (label) {
        label->SetMarkup(false);
        label->SetWraps(multiLine);
        shownFrom_ = std::min(shownFrom_, caret_);
        label->SetText(text_);
        if (!multiLine && focused_) {
            float room = label->Rectangle().Size().x - label->FontSize() * caretWidth;
            float caret = label->PenAt(caret_).x;
            while (shownFrom_ < caret_ && caret - label->PenAt(shownFrom_).x > room) ++shownFrom_;
        }
        if (shownFrom_ > 0) label->SetText(std::string(Utf16Part(text_, shownFrom_)));
    }
    PlaceCaret();
    Blink();
}

void InputField::Blink() {
    if (!caretImage_) return;
    double since = Runtime::Current().Time().unscaledTime - caretSince_;
    caretImage_->Owner().SetActive(focused_ && std::fmod(since, 2 * blink) < blink);
}

void InputField::PlaceCaret() {
    if (!focused_ || !label) return;
    if (!caretImage_) {
        caretImage_ = Image::Make(&label->GetTransform(), "Caret");
        caretImage_->takesHits = false;
    }
    caretImage_->SetColor(label->GetColor());
    RectTransform& rectangle = caretImage_->Rectangle();
    Vec2 pen = label->PenAt(caret_ - shownFrom_);
    rectangle.SetPivot({0, 0.2f});
    rectangle.SetSize({label->FontSize() * caretWidth, label->FontSize()});
    rectangle.SetLocalPosition({pen.x, pen.y, 0});
}

}  // namespace engine
