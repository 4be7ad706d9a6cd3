#include "ui/LocalizeText.h"

#include "ui/MyLoc.h"

namespace QEND {

void LocalizeText::Describe(engine::Type<LocalizeText>& type) {
    type.Base<engine::Text>().Property("rawText", &LocalizeText::GetText, &LocalizeText::SetRawText);
}

// A template keeps the key: its copies may be made in another language.
void LocalizeText::SetText(const std::string& text) { Text::SetText(InGame() ? MyLoc::Cfg(text) : text); }

void LocalizeText::OnCreated() {
    Text::OnCreated();
    SetText(GetText());
}

}  // namespace QEND
