// The base of adapters whose channel has a login in two steps: it first answers with "2" and some fields, the scripts
// send these to the game's back end, and OnLoginRsp gives the back end's answer to the channel.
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
