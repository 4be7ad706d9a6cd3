// The channel "Kestrup", which wants to know what its players achieve. It has a token for each of its events; the
// scripts' table "t_adjustevent" lists them.
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

class KestrupSDK : public SdkBase {
public:
    static void Describe(engine::Type<KestrupSDK>& type);

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
    // Reports the role at the login.
    void RoleLogin();
    // Reports the role's present data.
    void UpdateRoleInfo();
    // Reports an OPERATE_DATA_TYPE from RECHARGE to LOGIN.
    void OnOperateDataChange(int32_t operation, int64_t value);
    // Reports an event by its name. Scripts may add a table of options, which is ignored.
    void TrackEvent(const std::string& name, const engine::Value& options = {});

private:
    engine::Ptr<engine::ScriptTable> _events;
};

}  // namespace QEND
