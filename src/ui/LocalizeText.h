// A text of the UI in the player's language: if it begins with "LOC:", it is a key of the localisation tables.
#pragma once

#include "engine/ui/Text.h"

namespace QEND {

class LocalizeText : public engine::Text {
public:
    static void Describe(engine::Type<LocalizeText>& type);

    void SetText(const std::string& text) override;
    // Shows the text as it is, even if it is a key.
    void SetRawText(const std::string& text) { Text::SetText(text); }

    void OnCreated() override;
};

}  // namespace QEND
