// The way back from a map to the login, in the scene "LoginOut": lets go of what the map had loaded and leads to the
// login screen.
#pragma once

#include "start/WayToLogin.h"

namespace QEND {

class LoginOut : public WayToLogin {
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
