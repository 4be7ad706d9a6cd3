// The client settings as the downloaded content reads them: always those that ClientSetting has now.
#pragma once

#include "config/ClientSetting.h"

namespace QEND {

class ResSetting : public ClientSetting {
public:
    static void Describe(engine::Type<ResSetting>& type);

    static ResSetting& Instance();

    void ReLoadClientSettingData() override {}
    const SettingTable& ConfigData() const override;
};

}  // namespace QEND
