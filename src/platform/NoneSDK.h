// The adapter for builds without a channel: the game has its own login. It also has the functions that scripts call in
// all builds.
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

class NoneSDK : public SdkBase {
public:
    static void Describe(engine::Type<NoneSDK>& type);

    void Init(const std::string&) override { InitCallback(std::string(RESULT_SUCCESS)); }
    void SetCurLanguage() override;

    void RoleLogin() {}   // for scripts
    void RoleLogout() {}  // for scripts
    void TrackEvent(const std::string& name) { (void)name; }
    void showPlatformBtn(bool show) { showed = show; }
    void getPlayingFriends() {}  // for scripts
    void inviteFriends(const std::string& title, const std::string& message) { (void)title, (void)message; }

    // The host calls these with its answers: {"state": "0", "datas": [...]}.
    void authorizeLoginCB(const std::string& answer);
    void getPlayingFriendsCB(const std::string& answer);
    void inviteFriendsCB(const std::string& answer);

    int32_t recvLogin = -1;  // for scripts

private:
    bool showed = false;
};

}  // namespace QEND
