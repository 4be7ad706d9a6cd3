// The game's data folders, digests and XML attributes, for the update, the bundles and scripts.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/text/XmlElement.h"
#include "engine/time/DateTime.h"

namespace QEND {

class Util {
public:
    static void Describe(engine::Type<Util>& type);

    // Returns the folder with this version's downloaded content; on a computer, the packaged folder. It ends in "/".
    static std::string DataPath();
    // Returns the folder, or on Android the address, of the content that came with the package. It ends in "/".
    static std::string AppContentPath();
    // The platform's name in download addresses.
    static std::string GetOS() { return "Android"; }

    // Returns the file's MD5 in lower case. Fails when the file can't be read.
    static std::string md5file(const std::string& file);

    // Parses XML into `root`. Returns false, with an empty `root`, when there are no bytes; fails when they are no XML.
    static bool TryParse(std::string_view bytes, engine::XmlElement& root);
    // Returns the element's text; empty for a missing element. A backslash with an "n" behind it becomes a line break.
    static std::string GetText(const engine::XmlElement& node);
    static std::string GetCureText(const engine::XmlElement& node);  // one line, without white space around it
    // Returns an attribute, with line breaks as in GetText; empty when it is missing.
    static std::string GetValue(const engine::XmlElement& node, const std::string& name);
    // Returns an attribute that is "true", "false" or a number; `defValue` when it is missing, but false without the
    // element.
    static bool GetBool(const engine::XmlElement& node, const std::string& name, bool defValue);
    // Returns an attribute; 0 when it is missing.
    static int32_t GetInt(const engine::XmlElement& node, const std::string& name) { return node.Number(name, 0); }
    static float GetFloat(const engine::XmlElement& node, const std::string& name) { return node.Number(name, 0.0f); }

    static std::string GetUTF8StringWithoutBom(std::string_view bytes);
    static int32_t GetInt(const std::string& digits) { return engine::ParseOr<int32_t>(digits, 0); }
    static bool IsTexture(const std::string& s);
    // Returns the seconds since 1970 of a local date.
    static int32_t GetTimeStamp(const engine::DateTime& date) { return static_cast<int32_t>(date.LocalToUnix()); }
    // Returns a file's size as a text for the player: "1023B", "1.5KB", "2M", "1.25GB".
    static std::string GetFileLengthStr(int64_t lengthOfDocument);
};

}  // namespace QEND
