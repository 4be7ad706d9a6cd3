#include "types.h"

#include "engine/type/TypeList.h"
#include "net/CRC.h"
#include "net/GetNetType.h"
#include "net/LatencyEstimate.h"
#include "net/MsgInfo.h"
#include "net/NetCommon.h"
#include "net/NetEncrypt.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/NetMsgLoginDef.h"
#include "net/NetReadBuffer.h"
#include "net/NetReconnect.h"
#include "net/NetWriteBuffer.h"
#include "net/PacketUtil.h"

namespace QEND {

void NetMsgDef::Describe(engine::Type<NetMsgDef>& type) {
    for (const MsgInfo& info : AllMsgInfos()) type.Constant(info.constant, info.cmd);
}

void AddNetTypes(engine::TypeList& types) {
    types.Add<NetMgr>().Add<NetMgr::Page>().Add<NetMgr::ConnectInfo>().Add<NetReconnect>().Add<NetEndPoint>();
    types.Add<PacketUtil>().Add<NetEncrypt>().Add<CRC>().Add<LatencyEstimate>().Add<NetCommon>().Add<GetNetType>();
    types.Add<NetReadBuffer>().Add<NetWriteBuffer>().Add<NetMsgDef>().Add<NetMsgLoginDef>().Add<MsgData>();
    AddMsgTypes(types);
}

}  // namespace QEND
