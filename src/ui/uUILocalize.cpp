/*
 * Puts the translation that MyLoc has for a key into the text component of the same object, in the
 * first frame and at each later enabling.
 */
#include "ui/uUILocalize.h"

#include "engine/object/SceneObject.h"
#include "engine/ui/Text.h"
#include "ui/MyLoc.h"

namespace QEND {

void uUILocalize::Describe(engine::Type<uUILocalize>& type) {
    type.Base<engine::Component>().Fields<&uUILocalize::key>().Methods<&uUILocalize::OnLocalize>();
}

void uUILocalize::SetValue(const std::string& value) {
    auto* text = GetComponent<engine::Text>();
    if (text && !value.empty()) text->SetText(value);
}

void uUILocalize::OnLocalize() {
    auto* text = GetComponent<engine::Text>();
    // Keeps the original text as the key, so that later calls don't look up a translation.
    if (key.empty() && text) key = text->GetText();
    if (!key.empty()) SetValue(MyLoc::Get(key));
}

void uUILocalize::OnFirstFrame() {
    mStarted = true;
    OnLocalize();
}

void uUILocalize::OnEnabled() {
    // Before the first frame this is left to OnFirstFrame.
    if (mStarted) OnLocalize();
}

}  // namespace QEND
