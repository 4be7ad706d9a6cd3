/*
 * Turns raw bytes, XML elements and sizes into plain values, and names the folders of the game's
 * content. Bytes lose their byte order mark on the way into the XML parser, and texts read from
 * elements get their written line breaks turned into real ones. Nothing is kept between calls: the
 * folders and the platform come from the engine's shared objects.
 */
#include "core/Util.h"

#include "core/AppConst.h"
#include "core/ByteToString.h"
#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "engine/codec/Md5.h"
#include "engine/device/Device.h"
#include "engine/io/FileError.h"
#include "engine/io/Folders.h"
#include "engine/math/Number.h"
#include "engine/object/Runtime.h"
#include "engine/text/Encoding.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

// Scripts may pass nil, when there is no such element.
using MaybeNode = std::optional<engine::XmlElement>;

// The search text is two characters, a backslash and an "n", so the four characters a\nb become
// three.
std::string WithLineBreaks(std::string_view text) { return engine::ReplaceAll(text, "\\n", "\n"); }

}  // namespace

// The lambdas adapt script arguments to the C++ ones. A nil node becomes an empty element, so that
// the getters return their defaults instead of failing.
void Util::Describe(engine::Type<Util>& type) {
    type.StaticProperties<&Util::DataPath, &Util::AppContentPath>()
        .Statics<&Util::GetOS>()
        .Static(
            "md5file", +[](GameFile file) { return md5file(file); })
        .Static(
            "GetUTF8StringWithoutBom",
            +[](const ByteToString::Bytes& bytes) { return GetUTF8StringWithoutBom(ByteToString::ViewOf(bytes)); })
        .Static(
            "TryParse", +[](const ByteToString::Bytes& bytes,
                            engine::XmlElement& root) { return TryParse(ByteToString::ViewOf(bytes), root); })
        .Static(
            "GetText", +[](const MaybeNode& node) { return GetText(node.value_or(engine::XmlElement())); })
        .Static(
            "GetCureText", +[](const MaybeNode& node) { return GetCureText(node.value_or(engine::XmlElement())); })
        .Static(
            "GetValue", +[](const MaybeNode& node,
                            const std::string& name) { return GetValue(node.value_or(engine::XmlElement()), name); })
        .Static(
            "GetBool", +[](const MaybeNode& node, const std::string& name,
                           bool defValue) { return GetBool(node.value_or(engine::XmlElement()), name, defValue); })
        .Static(
            "GetFloat", +[](const MaybeNode& node,
                            const std::string& name) { return GetFloat(node.value_or(engine::XmlElement()), name); })
        .Static(
            "GetInt", +[](const MaybeNode& node,
                          const std::string& name) { return GetInt(node.value_or(engine::XmlElement()), name); })
        .Static("GetInt", static_cast<int32_t (*)(const std::string&)>(&Util::GetInt))
        .Statics<&Util::IsTexture, &Util::GetTimeStamp, &Util::GetFileLengthStr>()
        .Static(
            "Log", +[](const std::string& text) { log::Info(text); })
        .Static(
            "LogWarning", +[](const std::string& text) { log::DebugWarning(text); })
        .Static(
            "LogError", +[](const std::string& text) { log::Error(text); });
}

std::string Util::DataPath() {
    const auto& device = engine::Shared<engine::Device>();
    const auto& folders = engine::Shared<engine::Folders>();
    if (!device.IsMobile()) return folders.packaged + "/";
    // The version is part of the folder's name, so each version of the app reads and writes its
    // own folder.
    return folders.persistent + "/" + engine::LowerCase(AppConst::AppName) + device.appVersion + "/";
}

std::string Util::AppContentPath() {
    const auto& folders = engine::Shared<engine::Folders>();
    switch (engine::Shared<engine::Device>().platform) {
        case engine::Platform::Android:
            // In a jar address, "!/" separates the archive from the path inside it.
            return "jar:file://" + folders.applicationData + "!/assets/";
        case engine::Platform::IPhone:
            return folders.applicationData + "/Raw/";
        default:
            return folders.packaged + "/";
    }
}

std::string Util::md5file(const std::string& file) {
    try {
        return engine::Md5::OfFile(file).LowerHex();
    } catch (const engine::FileError& failure) {
        // Throws the same type again with a prefix, so callers that catch FileError still do.
        throw engine::FileError(std::string("md5file() fail, error:") + failure.what());
    }
}

// --- XML

bool Util::TryParse(std::string_view bytes, engine::XmlElement& root) {
    // Without bytes the parser isn't called. When it throws, the assignment hasn't happened yet,
    // and `root` keeps its former content.
    root = bytes.empty() ? engine::XmlElement() : engine::XmlElement::Parse(GetUTF8StringWithoutBom(bytes));
    return !bytes.empty();
}

std::string Util::GetText(const engine::XmlElement& node) { return WithLineBreaks(node.InnerText()); }

std::string Util::GetCureText(const engine::XmlElement& node) {
    std::string text = GetText(node);
    // Runs after GetText, so written and real line breaks both go. No space takes their place:
    // "a\nb" becomes "ab".
    std::erase_if(text, [](char character) { return character == '\r' || character == '\n'; });
    return engine::Trim(std::move(text));
}

std::string Util::GetValue(const engine::XmlElement& node, const std::string& name) {
    return WithLineBreaks(node.Text(name));
}

bool Util::GetBool(const engine::XmlElement& node, const std::string& name, bool defValue) {
    // A missing element gives false here, before `defValue` is looked at.
    return node && node.Bool(name, defValue);
}

// --- Texts

std::string Util::GetUTF8StringWithoutBom(std::string_view bytes) {
    // A mark with nothing behind it stays a character.
    if (bytes.size() > 3) bytes = engine::WithoutByteOrderMark(bytes);
    return engine::ToValidUtf8(engine::BytesOf(bytes));
}

bool Util::IsTexture(const std::string& s) {
    // Just the last three letters count, in upper or lower case: "A.PNG" passes, "a.jpeg" doesn't.
    for (const char* end : {"tga", "png", "jpg", "bmp"}) {
        if (engine::EndsWithIgnoringCase(s, end)) return true;
    }
    return false;
}

std::string Util::GetFileLengthStr(int64_t lengthOfDocument) {
    constexpr int64_t kilo = 1 << 10, mega = 1 << 20, giga = 1 << 30;
    // Whole bytes need no rounding. A negative length ends here as well.
    if (lengthOfDocument < kilo) return std::to_string(lengthOfDocument) + "B";
    auto in = [&](int64_t unit, const char* name) {
        double size = static_cast<double>(lengthOfDocument) / static_cast<double>(unit);
        // Rounding the hundredfold leaves two decimals at most: 1300 bytes are 1.2695 units of
        // 1024, then 126.95, 127 and "1.27KB".
        return engine::ToText(engine::RoundHalfToEven(size * 100) / 100) + name;
    };
    // Exactly 1024 of a unit stay in that unit.
    return lengthOfDocument <= mega ? in(kilo, "KB") : lengthOfDocument <= giga ? in(mega, "M") : in(giga, "GB");
}

}  // namespace QEND
