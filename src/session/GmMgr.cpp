#include "session/GmMgr.h"

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Connection.h"

namespace QEND {

void GmMgr::Describe(engine::Type<GmMgr>& type) {
    type.Base<IModule>().Method("GmReq", &GmMgr::GmReq).Static("SendGMCommand", &GmMgr::SendGMCommand);
}

bool GmMgr::LoadSrv(IModuleServer& server) {
    static_cast<ModuleServer&>(server).GGmMgr = this;
    return true;
}

void GmMgr::GmReq(const std::string& strGMCmd) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player) SendGMCommand(static_cast<uint64_t>(player->ServerID), strGMCmd);
}

void GmMgr::SendGMCommand(uint64_t uid, const std::string& command) {
    MsgData_GMCommand request;
    request.uid = uid;
    request.length = static_cast<int32_t>(command.size());
    request.command = command;
    CoreEntry::netMgr()->send(NetMsgDef::C_GMCOMMAND, &request);
}

}  // namespace QEND
