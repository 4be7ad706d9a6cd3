// Leads from a map back to the login, in the scene "LoginOut": unloads what the map has loaded, and opens the login
// screen.
#pragma once

#include "start/LoginTransition.h"

namespace QEND {

class LoginOut : public LoginTransition {
public:
    static void Describe(engine::Type<LoginOut>& type);

    void ClearScene();
    engine::Task InitProcess() override;

    void OnFirstFrame() override;
    void OnDestroyed() override;

private:
    engine::Ref<engine::RawImage> _bgImg;
};

}  // namespace QEND
