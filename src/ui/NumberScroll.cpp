/*
 * Counts a shown number towards its target, frame by frame. SetValue() stores the target and
 * starts a countdown, and OnFrame() works out the number from the share of time left. Both write
 * through SetShownValue(), which asks the virtual ValueToText() for the text; NumberScrollPower
 * overrides that to let scripts have their say.
 */
#include "ui/NumberScroll.h"

#include <charconv>
#include <cmath>

#include "core/CallScriptForText.h"
#include "core/Clock.h"
#include "engine/math/Number.h"
#include "engine/type/Callback.h"

namespace QEND {

void NumberScroll::Describe(engine::Type<NumberScroll>& type) {
    using Self = NumberScroll;
    type.Base<engine::MeshEffect>()
        .Fields<&Self::TextShow, &Self::ScrollTime, &Self::Type>()
        .Property("Value", &Self::Value, static_cast<void (Self::*)(int64_t)>(&Self::SetValue))
        .Method<Self, void, int64_t, bool>("SetValue", &Self::SetValue)
        .Method("Update", &Self::OnFrame);
}

void NumberScroll::OnInitialized() {
    if (!TextShow) TextShow = GetComponent<engine::Text>();
}

void NumberScroll::SetValue(int64_t value, bool animated) {
    // A value may be set before the component was initialised, and TextShow must be known by then.
    EnsureInitialized();
    mOldValue = std::exchange(mValue, value);
    // The lower bound keeps OnFrame() from dividing by zero. It uses the same bound for its total.
    mScrollCount = animated ? std::max(0.1f, ScrollTime) : 0;
    if (!animated) SetShownValue(value);
}

void NumberScroll::OnFrame() {
    if (mScrollCount <= 0) return;
    const float total = std::max(0.1f, ScrollTime);
    mScrollCount = std::max(0.0f, mScrollCount - FrameTime());
    // With 0.2 of 0.5 seconds left, the share is 0.4: from 100 to 200 the difference is -40 and
    // 160 is shown.
    const double shareLeft = static_cast<double>(mScrollCount / total);
    const double difference = (static_cast<double>(mOldValue) - static_cast<double>(mValue)) * shareLeft;
    // Doubles alone would lose the last digits of large values.
    const int64_t shown = mScrollCount > 0 ? engine::ToInt<int64_t>(static_cast<double>(mValue) + difference) : mValue;
    if (shown != mShowValue) SetShownValue(shown);
}

void NumberScroll::SetShownValue(int64_t value) {
    mShowValue = value;
    if (TextShow) TextShow->SetText(ValueToText(value));
}

void NumberScrollPower::Describe(engine::Type<NumberScrollPower>& type) {
    type.Base<NumberScroll>().Methods<&NumberScrollPower::GetPowerText>();
}

std::optional<std::string> NumberScrollPower::GetPowerTextFromScripts(double power) {
    return CallScriptForText("Common.PowerToText", power);
}

// Only a whole integer from the scripts is used, so "007" gives "7". No text, or one that is not
// entirely a number or is too large for 64 bits, gives the power rounded down: 12.7 becomes "12".
// An empty text gives "0".
std::string NumberScrollPower::GetPowerText(double power) const {
    const std::optional<std::string> text = GetPowerTextFromScripts(power);
    int64_t number = 0;
    if (text && text->empty()) return "0";
    if (text) {
        const char* end = text->data() + text->size();
        const auto read = std::from_chars(text->data(), end, number);
        if (read.ec == std::errc() && read.ptr == end) return std::to_string(number);
    }
    return std::to_string(engine::ToInt<int64_t>(std::floor(power)));
}

}  // namespace QEND
