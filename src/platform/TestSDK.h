// Plays the channel for tests on a developer's machine: a player is logged in as the user whose id was set.
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

class TestSDK : public SdkBase {
public:
    static void Describe(engine::Type<TestSDK>& type) { type.Base<SdkBase>(); }

    void Init(const std::string&) override { InitCallback(std::string(RESULT_SUCCESS)); }
    void Login() override;
    void LoginOut() override;
};

}  // namespace QEND
