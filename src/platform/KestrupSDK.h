// The channel "Kestrup", which follows what its players reach. Its names of these events have a token each, in the
// scripts' table "t_adjustevent".
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

class KestrupSDK : public SdkBase {
public:
    static void Describe(engine::Type<KestrupSDK>& type);

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
    void RoleLogin();
    void UpdateRoleInfo();
    // An OPERATE_DATA_TYPE from RECHARGE to LOGIN.
    void OnOperateDataChange(int32_t operation, int64_t value);
    // Scripts may add a table of options, which the channel does not take.
    void TrackEvent(const std::string& name, const engine::Value& options = {});

private:
    engine::Ptr<engine::ScriptTable> _events;
};

}  // namespace QEND
