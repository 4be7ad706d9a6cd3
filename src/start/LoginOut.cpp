/*
 * Shows the loading window in the first frame, clears what the map has left, then preloads two
 * scenes one after the other and enters the login. The clearing comes before the transition's task
 * starts, and a failure in it is only logged, so the player still gets to the login.
 */
#include "start/LoginOut.h"

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Helper.h"
#include "engine/ui/RawImage.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"

namespace QEND {

void LoginOut::Describe(engine::Type<LoginOut>& type) { type.Base<LoginTransition>().Methods<&LoginOut::ClearScene>(); }

void LoginOut::OnFirstFrame() {
    CreateLoadingWindow();
    _bgImg = InitUI->FindBackdrop();
    if (_bgImg) CommonTools::SetLoadImage(*_bgImg, "Bg_loading", 0);
    InitUI->SetProgress(0);
    engine::RunAndLogFailure("clearing the last map", [&] { ClearScene(); });
    StartTransition();
}

void LoginOut::ClearScene() {
    CoreEntry::gMainPanelMgr()->Release(true);
    LoadingScreen::ClearScene();
}

engine::Task LoginOut::InitProcess() {
    InitUI->SetLoadTip(MyLoc::Get("CS.LoginOut.51.0"));
    // The limit for the first scene is random, from 0.5 to 0.7, and the second scene carries the
    // bar on from there.
    engine::Task roles = PreloadScene("Scene/ui/RoleUI", std::lerp(0.5f, 0.7f, Helper::Random::NextFloat()), 0.1f);
    co_await roles;
    engine::Task login = PreloadScene("Scene/ui/LoginUI", 0.99f, 0.2f);
    co_await login;
    InitUI->SetProgress(1);
    engine::Task entry = EnterLogin();
    co_await entry;
}

void LoginOut::OnDestroyed() {
    if (_bgImg) _bgImg->SetTexture(nullptr);
}

}  // namespace QEND
