#include "data/TeamData.h"

#include "core/CoreEntry.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Team.h"

namespace QEND {

void TeamData::SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) {
    MsgData_cEnterDulpPrepare request;
    request.Prepare = prepare;
    request.Type = type;
    CoreEntry::netMgr()->send(NetMsgDef::C_TEAM_ENTER_DUNGEON_PREPARRE, &request);
}

}  // namespace QEND
