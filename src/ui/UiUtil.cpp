/*
 * Helpers for the UI: the server's time, texts and numbers, colours, and measures of objects. Most
 * stand alone; the clock functions share one ServerClock, which SetCSTimeOffset() ties to a steady
 * clock and GetNowTimeStamp() reads.
 */
#include "ui/UiUtil.h"

#include <ctime>

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "engine/math/Color.h"
#include "engine/math/Number.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "engine/ui/Canvas.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {
namespace {

// Returns the seconds of a clock that goes on while the device sleeps, and that nobody can set.
int64_t SteadySeconds() {
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return now.tv_sec;
}

// The state behind the clock functions. `aheadOfSteady` is empty until SetCSTimeOffset() is first
// called.
struct ServerClock {
    int64_t offset = 0;
    int64_t zone = 0;
    std::optional<int64_t> aheadOfSteady;  // the server's time minus SteadySeconds(), since the login
};

}  // namespace

void UiUtil::Describe(engine::Type<UiUtil>& type) {
    type.Statics<&UiUtil::GetNowTimeStamp>()
        .StaticProperty<&UiUtil::CSTimeOffset, &UiUtil::SetCSTimeOffset>()
        .StaticProperty<&UiUtil::I8TimeZone, &UiUtil::SetI8TimeZone>()
        .Statics<&UiUtil::GetTimeString, &UiUtil::GetCurTimeString, &UiUtil::GetDateTimeString,
                 &UiUtil::GetDateTimeStrigYMD, &UiUtil::GetDateTimeStringSimple>();
}

// --- The server's clock

int64_t UiUtil::GetNowTimeStamp() {
    const auto& clock = engine::Shared<ServerClock>();
    // Before the first offset arrives, the device's own time has to do. Afterwards a change of the
    // device's clock no longer matters.
    return clock.aheadOfSteady ? SteadySeconds() + *clock.aheadOfSteady : std::time(nullptr);
}

int64_t UiUtil::CSTimeOffset() { return engine::Shared<ServerClock>().offset; }
void UiUtil::SetCSTimeOffset(int64_t seconds) {
    auto& clock = engine::Shared<ServerClock>();
    clock.offset = seconds;
    // With the device at 1000, an offset of 5 and a steady clock at 200, this stores 805. Sixty
    // seconds later GetNowTimeStamp() gives 260 + 805 = 1065, whatever the device's clock says by
    // then.
    clock.aheadOfSteady = std::time(nullptr) + seconds - SteadySeconds();
}
int64_t UiUtil::I8TimeZone() { return engine::Shared<ServerClock>().zone; }
void UiUtil::SetI8TimeZone(int64_t serverZone) { engine::Shared<ServerClock>().zone = serverZone; }

int64_t UiUtil::ConvertDateTimeToUnix(const engine::DateTime& time) {
    // The result is in milliseconds, unlike the seconds of GetNowTimeStamp(). The remainder is the
    // part of the time below one second: 2500000 ticks / 10000 = 250 milliseconds.
    return time.LocalToUnix() * 1000 + time.ticks % engine::DateTime::ticksPerSecond / 10000;
}

std::string UiUtil::GetTimeString(int32_t seconds, bool showsHours) {
    // Negative times show as zero. 3725 seconds give "01:02:05" with hours and "62:05" without;
    // neither hours nor minutes wrap in the leading place, so 90000 seconds give "25:00:00".
    int32_t s = std::max(seconds, 0);
    if (showsHours) return engine::Format("{0:D2}:{1:D2}:{2:D2}", s / 3600, s % 3600 / 60, s % 60);
    return engine::Format("{0:D2}:{1:D2}", s / 60, s % 60);
}

std::string UiUtil::GetCurTimeString() {
    auto now = engine::DateTime::LocalNow();
    // The hour has no leading zero, such as "9:05:07".
    return engine::Format("{0}:{1:D2}:{2:D2}", now.Hour(), now.Minute(), now.Second());
}

std::string UiUtil::GetDateTimeString(int64_t stamp) {
    // The stamp is in seconds and is shown in the device's local time, such as "2024.03.09
    // 08:05:07".
    auto date = engine::DateTime::LocalFromUnix(stamp);
    return engine::Format("{0}.{1:D2}.{2:D2} {3}", date.Year(), date.Month(), date.Day(),
                          GetDateTimeStringSimple(stamp));
}

std::string UiUtil::GetDateTimeStrigYMD(int64_t stamp) {
    auto date = engine::DateTime::LocalFromUnix(stamp);
    // Puts colons between the parts of the date as well: "2024:03:09".
    return engine::Format("{0:D2}:{1:D2}:{2:D2}", date.Year(), date.Month(), date.Day());
}

std::string UiUtil::GetDateTimeStringSimple(int64_t stamp) {
    auto date = engine::DateTime::LocalFromUnix(stamp);
    return engine::Format("{0:D2}:{1:D2}:{2:D2}", date.Hour(), date.Minute(), date.Second());
}

// --- Texts and numbers

std::string UiUtil::GetNetString(std::span<const uint8_t> bytes) {
    // Takes the bytes before the first zero, or the whole buffer if it has none, so a field filled
    // to its last byte needs no terminator.
    return std::string(bytes.begin(), std::ranges::find(bytes, 0));
}
std::string UiUtil::GetNetString(std::span<const int8_t> cbytes) {
    return std::string(cbytes.begin(), std::ranges::find(cbytes, 0));
}

// Counts UTF-16 units, not bytes: a Chinese character usually counts 1, most emoji 2 or more.
int32_t UiUtil::GetCharLength(const std::string& text) { return static_cast<int32_t>(engine::Utf16Length(text)); }

std::vector<int32_t> UiUtil::SplitNumber(const std::string& text, const std::string& separators) {
    std::vector<int32_t> numbers;
    for (std::string_view part : engine::SplitAny(std::string_view(text), separators)) {
        // Parts that are no number are left out, so "1,x,3" split at "," gives {1, 3}, and
        // positions may shift.
        if (auto value = engine::TryParse<int32_t>(part)) numbers.push_back(*value);
    }
    return numbers;
}

std::string UiUtil::NumberToString(double number, int32_t width) {
    std::string text = engine::ToText(number);
    // Fills up with spaces on the left; a text longer than `width` is kept whole, since the count
    // can't fall below 0.
    return std::string(static_cast<size_t>(std::max(0, width - static_cast<int32_t>(text.size()))), ' ') + text;
}

int32_t UiUtil::AlignNumber(int32_t number, int32_t step, int32_t min) {
    // Rounds a positive number up to a multiple of `step`: 13 with step 5 leaves 3 and becomes 13
    // + 5 - 3 = 15, while 15 stays. Negative numbers leave no positive remainder and are
    // unchanged. The test for 0 avoids a division by zero.
    int32_t remainder = step == 0 ? number : number % step;
    int32_t value = remainder >= 1 ? number + step - remainder : number;
    // A `min` below 1 means no lower limit. The limit itself is not rounded: 13 with step 5 and
    // min 17 gives 17.
    return min >= 1 ? std::max(value, min) : value;
}

// Keeps the text from being broken into lines at its spaces.
std::string UiUtil::NoBreakingSpace(const std::string& text) { return engine::ReplaceAll(text, " ", "\u00A0"); }

// --- Colours

std::string UiUtil::GetQualitycolor(int32_t quality) {
    static constexpr const char* colors[] = {"fff4bf", "1fd7ff", "ff4ef5", "ff7109", "ff0000"};
    // A quality outside of 0 to 4 gets white.
    return quality >= 0 && quality < static_cast<int32_t>(std::size(colors)) ? colors[quality] : "ffffff";
}

engine::Color UiUtil::ToColor(const std::string& hex, const engine::Color& fallback) {
    return engine::ParseHexColor(hex).value_or(fallback);
}

std::string UiUtil::ToHexString(const engine::Color& color) { return engine::ToHexText(color); }

engine::Color UiUtil::IntToColor(int32_t rgba) {
    auto channel = [rgba](int shift) {
        // Red is in the highest byte, alpha in the lowest; each byte is scaled from 0..255 to
        // 0..1. 0xFF8000FF gives about (1, 0.5, 0, 1).
        return static_cast<float>(static_cast<uint32_t>(rgba) >> shift & 0xFF) * 0.003921569f;
    };
    return {channel(24), channel(16), channel(8), channel(0)};
}

void UiUtil::SetGrey(engine::Graphic& graphic, bool grey) {
    // Switching grey off clears the material, so a special material set before is not brought
    // back.
    graphic.material = grey ? AtlasSpriteManager::Instance().UIGrey() : nullptr;
}

void UiUtil::SetParentGrey(const engine::Transform& parent, bool grey) {
    // Only images and texts are covered; other kinds of graphics keep their look.
    for (engine::Image* image : parent.Owner().FindAllBelow<engine::Image>()) SetGrey(*image, grey);
    for (engine::Text* text : parent.Owner().FindAllBelow<engine::Text>()) SetGrey(*text, grey);
}

// --- Objects and measures

void UiUtil::ClearAllChild(const engine::Transform& parent) {
    for (engine::SceneObject* child : parent.Owner().Children()) engine::Runtime::Current().Destroy(child);
}

// The loop ends only when no child is left, so it depends on DestroyNow() taking the child off its
// parent at once.
void UiUtil::ClearAllChildImmediate(const engine::Transform& parent) {
    while (parent.ChildCount() > 0) engine::Runtime::Current().DestroyNow(&parent.Child(0)->Owner());
}

engine::SceneObject* UiUtil::CopyWithLayerOf(const engine::SceneObject& layerOwner, const engine::SceneObject& source) {
    engine::SceneObject* copy = engine::Runtime::Current().Copy(&source);
    // The copy takes its layer from `layerOwner`, not from its source.
    CommonTools::SetLayer(copy, layerOwner.Layer());
    return copy;
}

engine::SceneObject* UiUtil::CreatItem(engine::SceneObject* source, engine::SceneObject* parent) {
    engine::SceneObject* copy = engine::Runtime::Current().Copy(source);
    engine::Transform& transform = copy->GetTransform();
    // The parent is set first, because the local position and scale below are relative to it. The
    // rotation is not reset.
    if (parent) transform.SetParent(&parent->GetTransform());
    transform.SetLocalPosition({});
    transform.SetLocalScale({1, 1, 1});
    return copy;
}

float UiUtil::GetHeight(const engine::RectTransform* rect) {
    float margins = 0;
    for (; rect; rect = dynamic_cast<const engine::RectTransform*>(rect->Parent())) {
        // A rect stretched between its anchors has no height of its own, so the search climbs to
        // its parent. It stops at the first rect with a fixed height, or where a parent is no
        // RectTransform.
        if (rect->AnchorMax().y > rect->AnchorMin().y) {
            margins += rect->OffsetMax().y + rect->OffsetMin().y;
            continue;
        }
        const auto* canvas = rect->GetComponent<engine::Canvas>();
        // A canvas gives its height in pixels; the division turns it into UI units, such as 1080 /
        // 1.5 = 720.
        float height = canvas ? canvas->PixelRect().height / canvas->ScaleFactor() : rect->Size().y;
        return height - margins;
    }
    return -margins;
}

int32_t UiUtil::GetTextCurPrefWidht(engine::Text* text) { return text ? engine::ToInt(text->PreferredWidth()) : 0; }
int32_t UiUtil::GetTextCurPrefHeight(engine::Text* text) { return text ? engine::ToInt(text->PreferredHeight()) : 0; }
float UiUtil::GetTextHeight(engine::Text* text) {
    // Includes the text's own vertical scale, unlike GetTextCurPrefHeight(), and isn't turned into
    // a whole number.
    return text ? text->GetTransform().LocalScale().y * text->PreferredHeight() : 0;
}

float UiUtil::GetCameraRotate() {
    auto follow = CoreEntry::gCameraMgr()->FindFollowCamera();
    // Without a follow camera the angle counts as 0.
    return follow ? follow->m_rotationAngle : 0;
}

}  // namespace QEND
