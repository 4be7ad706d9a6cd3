#include "actor/SceneLoader.h"

#include "core/CoreEntry.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Player.h"
#include "scene/MapMgr.h"

namespace QEND {

void SceneLoader::LoadPlayer() {
    MsgData_cMainPlayerEnterScene request;
    request.InitGame = MapMgr::Instance().EnterType;
    CoreEntry::netMgr()->send(NetMsgDef::C_MAINPLAYERENTERSCEN, &request);
    MapMgr::Instance().EnterType = 1;
}

}  // namespace QEND
