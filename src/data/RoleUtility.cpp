/*
 * Stores preferences for each role by putting the role's id before the key and passing the call on
 * to one shared preferences object. The key is built anew on every call, so after a change of role
 * the same name leads to the other role's value. The setters do not call Save.
 */
#include "data/RoleUtility.h"

#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "engine/io/Preferences.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// One object serves all roles, so Save is not limited to the current one.
engine::Preferences& GetPreferences() { return engine::Shared<engine::Preferences>(); }

}  // namespace

void RoleUtility::Describe(engine::Type<RoleUtility>& type) {
    using Self = RoleUtility;
    type.StaticProperties<&Self::CurRoleID>()
        .Statics<&Self::GetRoleKey, &Self::HasKey, &Self::DeleteKey, &Self::GetInt, &Self::SetInt, &Self::GetFloat,
                 &Self::SetFloat, &Self::GetString, &Self::SetString, &Self::GetBool, &Self::SetBool, &Self::Save>();
}

int64_t RoleUtility::CurRoleID() {
    // The server may tell the role's id only when the player is in the map.
    const int64_t serverRoleId = PlayerData::Instance().RoleID;
    // Until the server's id is there, the role chosen by the player stands in, so early reads
    // already use his keys. With 0 from the server and 1234 chosen, the prefix is "1234_".
    return serverRoleId != 0 ? serverRoleId : MainRole::Instance().chosenID;
}

std::string RoleUtility::GetRoleKey(const std::string& key) { return std::to_string(CurRoleID()) + "_" + key; }

// Looks at the current role's key alone; the same name stored for another role does not count.
bool RoleUtility::HasKey(const std::string& key) { return GetPreferences().Has(GetRoleKey(key)); }
void RoleUtility::DeleteKey(const std::string& key) { GetPreferences().Delete(GetRoleKey(key)); }

int32_t RoleUtility::GetInt(const std::string& key, int32_t defaultValue) {
    return GetPreferences().GetInt(GetRoleKey(key), defaultValue);
}
void RoleUtility::SetInt(const std::string& key, int32_t value) { GetPreferences().SetInt(GetRoleKey(key), value); }

float RoleUtility::GetFloat(const std::string& key, float defaultValue) {
    return GetPreferences().GetFloat(GetRoleKey(key), defaultValue);
}
void RoleUtility::SetFloat(const std::string& key, float value) { GetPreferences().SetFloat(GetRoleKey(key), value); }

std::string RoleUtility::GetString(const std::string& key, const std::string& defaultValue) {
    return GetPreferences().GetText(GetRoleKey(key), defaultValue);
}
void RoleUtility::SetString(const std::string& key, const std::string& value) {
    GetPreferences().SetText(GetRoleKey(key), value);
}

void RoleUtility::Save() { GetPreferences().Save(); }

}  // namespace QEND
