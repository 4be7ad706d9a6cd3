// Preferences that belong to one character: several of them on one device keep their own choices.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

class RoleUtility {
public:
    static void Describe(engine::Type<RoleUtility>& type);

    static int64_t CurRoleID();
    // Returns the key with the role's id before it: "1234_AUTOAI_RELIVE".
    static std::string GetRoleKey(const std::string& key);

    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);
    static int32_t GetInt(const std::string& key, int32_t defaultValue);
    static void SetInt(const std::string& key, int32_t value);
    static float GetFloat(const std::string& key, float defaultValue);
    static void SetFloat(const std::string& key, float value);
    static std::string GetString(const std::string& key, const std::string& defaultValue);
    static void SetString(const std::string& key, const std::string& value);
    // Kept as 1 and 0.
    static bool GetBool(const std::string& key, bool defaultValue) { return GetInt(key, defaultValue) != 0; }
    static void SetBool(const std::string& key, bool value) { SetInt(key, value); }
    static void Save();
};

}  // namespace QEND
