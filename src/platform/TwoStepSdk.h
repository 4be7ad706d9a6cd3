// The base of adapters whose channel logs in in two steps: it first answers with "2" and some fields, the scripts ask
// the game's back end about them, and the channel then wants the back end's answer.
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

class TwoStepSdk : public SdkBase {
public:
    static constexpr std::string_view LOGIN_FIRST_STEP_RETURN_SUCCESS = "2";

    static void Describe(engine::Type<TwoStepSdk>& type);

    void LoginCallback(const std::string& result) override;
    void OnLoginRsp(const std::string& text);
};

}  // namespace QEND
