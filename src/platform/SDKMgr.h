// The channel that sold the game: its login, its payments, its statistics. Without one, nothing of this does anything.
#pragma once

#include <algorithm>

#include "config/ClientSetting.h"
#include "engine/object/Runtime.h"

namespace QEND {

class SDKMgr : public engine::Record {
public:
    static SDKMgr& Instance() { return engine::Shared<SDKMgr>(); }

    // 0 = no channel.
    int32_t GetSdkType() const { return std::max(0, ClientSetting::Instance().GetIntValue("thirdPartyComponent")); }
    void Logout() {}
    void Exit() {}
    void TrackGameLog(const std::string& step, const std::string& text) { (void)step, (void)text; }
    void addBatchDataEvent(int32_t childType, int32_t serverId, const std::string& action, const std::string& text) {
        (void)childType, (void)serverId, (void)action, (void)text;
    }
};

}  // namespace QEND
