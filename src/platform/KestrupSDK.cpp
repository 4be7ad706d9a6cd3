#include "platform/KestrupSDK.h"

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "platform/SDKMgr.h"

namespace QEND {
namespace {

constexpr HostField kestrupPayment[] = {{"roleId", facts::RoleId},       {"roleName", facts::RoleName},
                                        {"serverId", facts::ServerId},   {"productId", facts::ProductId},
                                        {"orderID", facts::OrderId},     {"partnerId", facts::PartnerId},
                                        {"shopId", facts::ProductBuyId}, {"price", facts::Price}};

constexpr HostField roleAtLogin[] = {{"roleId", facts::LoginRoleId},
                                     {"roleName", facts::LoginRoleName},
                                     {"roleLevel", facts::LoginRoleLevel},
                                     {"serverId", facts::ServerId}};

constexpr HostField kestrupRole[] = {{"roleId", facts::RoleId},
                                     {"roleName", facts::RoleName},
                                     {"roleLevel", facts::RoleLevel},
                                     {"serverId", facts::ServerId}};

// The names of the events that the channel wants for an operation. All rows that fit are reported, in this order; a row
// without a value fits every value.
struct Operation {
    OPERATE_DATA_TYPE type;
    std::optional<int64_t> value;
    const char* name;
};
constexpr Operation operations[] = {
    {OPERATE_DATA_TYPE::RECHARGE, 1, "Unlocked Achievement"},
    {OPERATE_DATA_TYPE::RECHARGE, 1, "Paying Users"},
    {OPERATE_DATA_TYPE::CONSUME, {}, "Spent Credicts"},
    {OPERATE_DATA_TYPE::ARENA, 5, "Reach Achievement_3"},
    {OPERATE_DATA_TYPE::CALL_MOSHEN, 1, "Unlocked Achievement_1"},
    {OPERATE_DATA_TYPE::CALL_MOCHONG, 1, "Unlocked Achievement_2"},
    {OPERATE_DATA_TYPE::EXP_FUEBN, 1, "Unlocked Achievement_3"},
    {OPERATE_DATA_TYPE::ZIYUAN_FUBEN, 1, "Unlocked Achievement_4"},
    {OPERATE_DATA_TYPE::BOSS, 1, "Unlocked Achievement_5"},
    {OPERATE_DATA_TYPE::KING_VIP, {}, "VIP_16"},
    {OPERATE_DATA_TYPE::SUPREME_VIP, {}, "VIP_17"},
    {OPERATE_DATA_TYPE::TEAM, 1, "Team Up"},
    {OPERATE_DATA_TYPE::LOGIN, 1, "Login"},
    {OPERATE_DATA_TYPE::LOGIN, 2, "Day2 Retention"},
    {OPERATE_DATA_TYPE::LOGIN, 3, "Day3 Retention"},
    {OPERATE_DATA_TYPE::LOGIN, 7, "Day7 Retention"},
    {OPERATE_DATA_TYPE::LOGIN, 30, "Day30 Retention"},
};

std::string FieldsToJson(std::span<const HostField> fields) {
    engine::Json json = engine::Json::Object();
    AddFields(json, fields);
    return json.Write();
}

}  // namespace

void KestrupSDK::Describe(engine::Type<KestrupSDK>& type) {
    type.Base<SdkBase>()
        .Methods<&KestrupSDK::RoleLogin, &KestrupSDK::UpdateRoleInfo, &KestrupSDK::OnOperateDataChange>()
        .Methods<&KestrupSDK::TrackEvent>()
        .Defaults(engine::Value());
}

void KestrupSDK::SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) {
    Pay({"t_diamondtnlw", "payerror t_diamondtnlw is null", "t_diamondtnlw payerror: {0}", kestrupPayment}, orderId,
        payId, extra);
}

void KestrupSDK::RoleLogin() { CallHost("roleLogin", {FieldsToJson(roleAtLogin)}); }
void KestrupSDK::UpdateRoleInfo() { CallHost("updateRoleInfo", {FieldsToJson(kestrupRole)}); }

void KestrupSDK::OnOperateDataChange(int32_t operation, int64_t value) {
    for (const Operation& row : operations) {
        if (static_cast<int32_t>(row.type) == operation && row.value.value_or(value) == value) TrackEvent(row.name);
    }
}

void KestrupSDK::TrackEvent(const std::string& name, const engine::Value&) {
    if (!_events) _events = CoreEntry::gLuaMgr()->Globals()->Get<engine::Ptr<engine::ScriptTable>>("t_adjustevent");
    if (!_events) return log::Error("t_adjustevent is null");
    for (const engine::Value& key : _events->Keys()) {
        auto row = _events->Get<engine::Ptr<engine::ScriptTable>>(key.ToInt());
        if (!row || row->Get<std::string>("name") != name) continue;
        std::string token = row->Get<std::string>("token");
        if (token.empty()) break;
        CallHost("trackEvent", {token});
        return;
    }
    log::Error("不存在对应的事件 {0}", name);
}

}  // namespace QEND
