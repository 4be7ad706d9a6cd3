// On a field to type into, for scripts: what is shown there may stand for something else in the text that is sent, such
// as an item's name for a link to the item. Editing such a part makes plain text of it.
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

    // At the end of the text.
    void AddExtraInfo(const std::string& shown, const std::string& data);
    // The field's text has changed.
    void OnValueChange(std::string text);
    std::string GetSendText() const;

private:
    std::string m_LastText;
    std::vector<ExtraInfo> m_SendInfo;
};

}  // namespace QEND
