/*
 * Answers login and logout at once by calling the callbacks directly, without a host call, so the
 * result arrives before the method returns.
 */
#include "platform/TestSDK.h"

#include "core/Log.h"
#include "core/Util.h"

namespace QEND {

void TestSDK::Login() {
    log::Info("调用SDK 登入");
    if (userId.empty() || userId == "0") return log::Error("userid 为空");
    LoginCallback("0," + userId + ",," + std::to_string(Util::GetTimeStamp(engine::DateTime::LocalNow())));
}

void TestSDK::LoginOut() {
    log::Info("调用SDK 登出");
    if (isLogin) LoginOutCallback(std::string(RESULT_SUCCESS));
}

}  // namespace QEND
