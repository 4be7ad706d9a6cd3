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

    // Where downloaded content of this version lies, and what came with the package. Both end in "/".
    static std::string DataPath();
    static std::string AppContentPath();
    // The platform's name in download addresses.
    static std::string GetOS() { return "Android"; }

    // In lower case; fails when the file cannot be read.
    static std::string md5file(const std::string& file);

    // False, with no element, for no bytes; fails when they are no XML.
    static bool TryParse(std::string_view bytes, engine::XmlElement& root);
    // These turn "\n" into a line break. A missing element or attribute is an empty text, 0 or false.
    static std::string GetText(const engine::XmlElement& node);
    static std::string GetCureText(const engine::XmlElement& node);  // one line, without white space around it
    static std::string GetValue(const engine::XmlElement& node, const std::string& name);
    static bool GetBool(const engine::XmlElement& node, const std::string& name, bool defValue);
    static int32_t GetInt(const engine::XmlElement& node, const std::string& name) { return node.Number(name, 0); }
    static float GetFloat(const engine::XmlElement& node, const std::string& name) { return node.Number(name, 0.0f); }

    static std::string GetUTF8StringWithoutBom(std::string_view bytes);
    static int32_t GetInt(const std::string& vaule) { return engine::ParseOr<int32_t>(vaule, 0); }
    static bool IsTexture(const std::string& s);
    // Seconds since 1970 of a local date.
    static int32_t GetTimeStamp(const engine::DateTime& date) { return static_cast<int32_t>(date.LocalToUnix()); }
    // "1023B", "1.5KB", "2M", "0.01GB".
    static std::string GetFileLengthStr(int64_t lengthOfDocument);
};

}  // namespace QEND
