// Small helpers of panels and game logic: the server's clock, times and dates as texts, colours, grey pictures, and the
// measures of the UI.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/time/DateTime.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"

namespace QEND {

class UiUtil {
public:
    static void Describe(engine::Type<UiUtil>& type);

    // --- The server's clock. All stamps are seconds since 1970.

    // Returns the present time: by the server's clock since the login, by the device's before.
    static int64_t GetNowTimeStamp();
    // Returns how many seconds the server's clock was ahead of the device's at the login. If the device's clock is set
    // afterwards, GetNowTimeStamp stays right.
    static int64_t CSTimeOffset();
    static void SetCSTimeOffset(int64_t seconds);
    // Returns the server's time zone from the answer to the login. Times are shown in that of the device.
    static int64_t I8TimeZone();
    static void SetI8TimeZone(int64_t serverZone);
    // Returns the milliseconds since 1970 of a local date.
    static int64_t ConvertDateTimeToUnix(const engine::DateTime& time);

    // Returns a duration as "01:02:05", or as "62:05" without hours.
    static std::string GetTimeString(int32_t seconds, bool showsHours);
    static std::string GetCurTimeString();
    // Returns a stamp as local time: "2021.05.01 12:30:00".
    static std::string GetDateTimeString(int64_t stamp);
    // Returns the local date of a stamp: "2021:05:01".
    static std::string GetDateTimeStrigYMD(int64_t stamp);
    // Returns the local time of a stamp without the date: "12:30:00".
    static std::string GetDateTimeStringSimple(int64_t stamp);

    // --- Texts and numbers

    // Returns a text field of a server record, up to its first zero byte.
    static std::string GetNetString(std::span<const uint8_t> bytes);
    static std::string GetNetString(std::span<const int8_t> cbytes);
    // The first two return the length in UTF-16 units, GetStringWidth that in bytes.
    static int32_t GetCharLength(const std::string& text);
    static int32_t GetStringLength(const std::string& text) { return GetCharLength(text); }
    static int32_t GetStringWidth(const std::string& text) { return static_cast<int32_t>(text.size()); }
    // Returns the whole numbers between the characters of `separators`; other parts are skipped.
    static std::vector<int32_t> SplitNumber(const std::string& text, const std::string& separators);
    // Returns the number with blanks before it, up to a width of `width` characters.
    static std::string NumberToString(double number, int32_t width);
    // Rounds up to the next multiple of `step`, and to at least `min` if that is above 0.
    static int32_t AlignNumber(int32_t number, int32_t step, int32_t min);
    // Replaces blanks by non-breaking ones, so that the text isn't wrapped at them.
    static std::string NoBreakingSpace(const std::string& text);

    // --- Colours

    // Returns the colour of an item's quality, as RRGGBB.
    static std::string GetQualitycolor(int32_t quality);
    // Reads RRGGBB or RRGGBBAA; returns `fallback` for any other text.
    static engine::Color ToColor(const std::string& hex, const engine::Color& fallback);
    static std::string ToHexString(const engine::Color& color);
    static engine::Color IntToColor(int32_t rgba);
    static void SetTextColor(engine::Text& text, float r, float g, float b, float a) { text.SetColor({r, g, b, a}); }
    static void SetImageColor(engine::Image& image, float r, float g, float b, float a) {
        image.SetColor({r, g, b, a});
    }
    static void SetImageGrey(engine::Image& image, bool grey) { SetGrey(image, grey); }
    static void SetRawImageGrey(engine::RawImage& image, bool grey) { SetGrey(image, grey); }
    // Makes all images and texts on and below an object grey, or normal again.
    static void SetParentGrey(const engine::Transform& parent, bool grey);

    // --- Objects and measures

    static void ClearAllChild(const engine::Transform& parent);
    // Destroys the children at once: there are none left when the function returns.
    static void ClearAllChildImmediate(const engine::Transform& parent);
    // Returns a copy of `source` that has no parent yet. It gets the layer of `layerOwner`, below which it will lie, so
    // that both are seen and hidden together.
    static engine::SceneObject* CopyWithLayerOf(const engine::SceneObject& layerOwner,
                                                const engine::SceneObject& source);
    // Returns a copy in the middle of `parent`.
    static engine::SceneObject* CreatItem(engine::SceneObject* source, engine::SceneObject* parent);
    static void SetAnchoredPosition(engine::RectTransform& rect, float x, float y) { rect.SetAnchoredPosition({x, y}); }
    static void SetRotate(engine::RectTransform& rect, float x, float y, float z) { rect.SetLocalAngles({x, y, z}); }
    // Returns the true height, also of a rectangle that stretches with its parent.
    static float GetHeight(const engine::RectTransform* rect);
    // These three return 0 for null.
    static int32_t GetTextCurPrefWidht(engine::Text* text);
    static int32_t GetTextCurPrefHeight(engine::Text* text);
    static float GetTextHeight(engine::Text* text);
    // Returns from which side the camera follows the player, in degrees; 0 if no camera follows him.
    static float GetCameraRotate();

private:
    // Gives the graphic the grey material, or none.
    static void SetGrey(engine::Graphic& graphic, bool grey);
};

}  // namespace QEND
