/*
 * Keeps track of which parts of the shown text stand for other texts. AddExtraInfo appends a part;
 * OnValueChange compares the new text with the last one, drops the parts that the edit touched and
 * shifts those behind it; GetSendText puts the replacements in. Parts are added only at the end of
 * the text, so the list stays in the order of their places, which GetSendText relies on.
 */
#include "ui/ChatInput.h"

#include <algorithm>

#include "engine/object/SceneObject.h"
#include "engine/text/Encoding.h"
#include "engine/ui/InputField.h"

namespace QEND {

void ChatInput::Describe(engine::Type<ChatInput>& type) {
    type.Base<engine::Component>()
        .Methods<&ChatInput::AddExtraInfo, &ChatInput::OnValueChange, &ChatInput::GetSendText>();
}

void ChatInput::OnCreated() {
    if (auto* field = Owner().GetComponent<engine::InputField>())
        field->onChange->Add({this, &ChatInput::OnValueChange});
}

void ChatInput::AddExtraInfo(const std::string& shownText, const std::string& sentText) {
    auto start = static_cast<int32_t>(engine::Utf16Length(m_LastText));
    m_SendInfo.push_back({start, start + static_cast<int32_t>(engine::Utf16Length(shownText)), sentText});
    // Updated before the field, so that if the field reports the change, OnValueChange finds equal
    // texts and leaves the new part alone.
    m_LastText += shownText;
    if (auto* field = Owner().GetComponent<engine::InputField>()) field->SetText(m_LastText);
}

void ChatInput::OnValueChange(std::string text) {
    const std::u16string before = engine::ToUtf16(m_LastText), after = engine::ToUtf16(text);
    if (before == after) return;
    // The parts that both texts have in common at the beginning and at the end have stayed; the units from
    // `changeStart` to `changeEnd` have gone. When one of two equal smileys was deleted, that doesn't tell which: then
    // the text behind the caret has stayed.
    const auto* field = Owner().GetComponent<engine::InputField>();
    const auto shorter = static_cast<ptrdiff_t>(std::min(before.size(), after.size()));
    const auto commonHead = std::ranges::mismatch(before, after).in1 - before.begin();
    const auto maxTail =
        std::mismatch(before.rbegin(), before.rbegin() + shorter, after.rbegin()).first - before.rbegin();
    const auto unitsAfterCaret =
        static_cast<ptrdiff_t>(after.size() - std::min(after.size(), field ? field->Caret() : 0));
    // The caret decides only where head and tail could both claim the same units. If "AA" becomes
    // "A" with the caret at 0, the tail is 1 and units 0 to 1 have gone; with the caret at 1, the
    // tail is 0 and units 1 to 2 have gone.
    const auto commonTail = std::clamp(unitsAfterCaret, std::min(maxTail, shorter - commonHead), maxTail),
               changeStart = std::min(commonHead, shorter - commonTail);
    const auto changeEnd = static_cast<ptrdiff_t>(before.size()) - commonTail;
    const auto lengthChange = static_cast<int32_t>(after.size()) - static_cast<int32_t>(before.size());
    // Text inserted right before or right behind a part leaves it whole; text inserted within it
    // removes it.
    std::erase_if(m_SendInfo,
                  [&](const ExtraInfo& part) { return changeStart < part.EndIndex && changeEnd > part.StartIndex; });
    for (ExtraInfo& part : m_SendInfo) {
        // The parts left lie wholly before or wholly behind the change, and only the latter move.
        if (part.StartIndex < changeEnd) continue;
        part.StartIndex += lengthChange;
        part.EndIndex += lengthChange;
    }
    m_LastText = std::move(text);
}

std::string ChatInput::GetSendText() const {
    std::string text;
    size_t offset = 0;
    // With "Hi Sword!" and a part from 3 to 8, this yields "Hi ", the part's ExtraData, and then
    // "!".
    for (const ExtraInfo& part : m_SendInfo) {
        text += engine::Utf16Part(m_LastText, offset, part.StartIndex - offset);
        text += part.ExtraData;
        offset = part.EndIndex;
    }
    return text + std::string(engine::Utf16Part(m_LastText, offset));
}

}  // namespace QEND
