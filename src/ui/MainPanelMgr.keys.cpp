// Functions of the panel manager that scripts call, and that other classes carry out.
#include "ui/MainPanelMgr.h"
#include "core/ModuleServer.h"
#include "fx/CameraKeys.h"
#include "hud/WalkKeys.h"
#include "session/GmMgr.h"

namespace QEND {

void MainPanelMgr::UpdateCameraControl() { engine::Shared<CameraKeys>().Update(); }
void MainPanelMgr::UpdateCameraRotate() { engine::Shared<CameraKeys>().HandleRotationKeys(); }
void MainPanelMgr::UpdateCameraFarNear() { engine::Shared<CameraKeys>().HandleDistanceKeys(); }
void MainPanelMgr::UpdateCameraFocus() { engine::Shared<CameraKeys>().HandleFocusKeys(); }
void MainPanelMgr::UpdateMainPlayerPos() { engine::Shared<WalkKeys>().Update(); }

void MainPanelMgr::CreateItem(int32_t itemId) {
    if (auto gm = ModuleServer::MS().GGmMgr) gm->GmReq("/createitem/" + std::to_string(itemId) + "/1");
}

}  // namespace QEND
