/*
 * Sorts the first answer of a two-step login from the final one, which the base class handles.
 */
#include "platform/TwoStepSdk.h"

#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/text/Text.h"

namespace QEND {

void TwoStepSdk::Describe(engine::Type<TwoStepSdk>& type) {
    type.Base<SdkBase>()
        .Constant("LOGIN_FIRST_STEP_RETURN_SUCCESS", std::string(LOGIN_FIRST_STEP_RETURN_SUCCESS))
        .Methods<&TwoStepSdk::OnLoginRsp>();
}

void TwoStepSdk::LoginCallback(const std::string& result) {
    std::vector<std::string> fields = engine::Split(std::string(result), ',');
    if (fields[0] != LOGIN_FIRST_STEP_RETURN_SUCCESS) return SdkBase::LoginCallback(result);
    // Once logged in, a repeated first step is ignored.
    if (isLogin) return;
    // For "2,a,b" this appends "a" and "b", without the code.
    sdk_params.insert(sdk_params.end(), fields.begin() + 1, fields.end());
    RaiseResultEvent(GE_THIRDPARTY_LOGIN, 2);
}

void TwoStepSdk::OnLoginRsp(const std::string& text) {
    log::Info("call {0} OnLoginRsp---", GetType().ShortName());
    // Only a failed call is reported here.
    if (!CallHost("onLoginRsp", {text})) RaiseResultEvent(GE_THIRDPARTY_LOGIN, 1);
}

}  // namespace QEND
