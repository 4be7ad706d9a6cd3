/*
 * Passes requests for the setting table on to the shared ClientSetting, so that both names lead to
 * the same table.
 */
#include "res/ResSetting.h"

#include "engine/object/Runtime.h"

namespace QEND {

void ResSetting::Describe(engine::Type<ResSetting>& type) {
    type.Base<ClientSetting>().StaticProperty("Instance", &ResSetting::Instance);
}

ResSetting& ResSetting::Instance() { return engine::Shared<ResSetting>(); }

const SettingTable& ResSetting::ConfigData() const { return ClientSetting::Instance().ConfigData(); }

}  // namespace QEND
