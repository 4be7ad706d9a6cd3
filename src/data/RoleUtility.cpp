#include "data/RoleUtility.h"

#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "engine/io/Preferences.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

engine::Preferences& Stored() { return engine::Shared<engine::Preferences>(); }

}  // namespace

void RoleUtility::Describe(engine::Type<RoleUtility>& type) {
    using Self = RoleUtility;
    type.StaticProperties<&Self::CurRoleID>()
        .Statics<&Self::GetRoleKey, &Self::HasKey, &Self::DeleteKey, &Self::GetInt, &Self::SetInt, &Self::GetFloat,
                 &Self::SetFloat, &Self::GetString, &Self::SetString, &Self::GetBool, &Self::SetBool, &Self::Save>();
}

int64_t RoleUtility::CurRoleID() {
    // The server may tell the role's id only when the player is in the map.
    const int64_t told = PlayerData::Instance().RoleID;
    return told != 0 ? told : MainRole::Instance().chosenID;
}

std::string RoleUtility::GetRoleKey(const std::string& key) { return std::to_string(CurRoleID()) + "_" + key; }

bool RoleUtility::HasKey(const std::string& key) { return Stored().Has(GetRoleKey(key)); }
void RoleUtility::DeleteKey(const std::string& key) { Stored().Delete(GetRoleKey(key)); }

int32_t RoleUtility::GetInt(const std::string& key, int32_t defaultValue) {
    return Stored().GetInt(GetRoleKey(key), defaultValue);
}
void RoleUtility::SetInt(const std::string& key, int32_t value) { Stored().SetInt(GetRoleKey(key), value); }

float RoleUtility::GetFloat(const std::string& key, float defaultValue) {
    return Stored().GetFloat(GetRoleKey(key), defaultValue);
}
void RoleUtility::SetFloat(const std::string& key, float value) { Stored().SetFloat(GetRoleKey(key), value); }

std::string RoleUtility::GetString(const std::string& key, const std::string& defaultValue) {
    return Stored().GetText(GetRoleKey(key), defaultValue);
}
void RoleUtility::SetString(const std::string& key, const std::string& value) {
    Stored().SetText(GetRoleKey(key), value);
}

void RoleUtility::Save() { Stored().Save(); }

}  // namespace QEND
