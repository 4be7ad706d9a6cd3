// On an input field, for scripts: a part of the shown text can stand for another text that is sent in its place, such
// as an item's name for a link to the item. A part that the player edits becomes plain text.
#pragma once

#include <string>
#include <vector>

#include "engine/object/Component.h"
#include "engine/type/Type.h"

namespace QEND {

class ChatInput : public engine::Component {
public:
    // A part of the shown text, in UTF-16 units, and what is sent in its place.
    struct ExtraInfo {
        int32_t StartIndex = 0, EndIndex = 0;
        std::string ExtraData;
    };

    static void Describe(engine::Type<ChatInput>& type);
    void OnCreated() override;

    // Appends `shownText` to the field's text. GetSendText() returns `sentText` in its place.
    void AddExtraInfo(const std::string& shownText, const std::string& sentText);
    // Called when the field's text has changed.
    void OnValueChange(std::string text);
    std::string GetSendText() const;

private:
    std::string m_LastText;
    std::vector<ExtraInfo> m_SendInfo;
};

}  // namespace QEND
