// A text of the UI that takes keys: one that begins with "LOC:" shows in the player's language.
#pragma once

#include "engine/ui/Text.h"

namespace QEND {

class LocalizeText : public engine::Text {
public:
    static void Describe(engine::Type<LocalizeText>& type);

    void SetText(const std::string& text) override;
    // Shown as it is.
    void SetRawText(const std::string& text) { Text::SetText(text); }

    void OnCreated() override;
};

}  // namespace QEND
