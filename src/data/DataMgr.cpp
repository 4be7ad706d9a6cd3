#include "data/DataMgr.h"

#include "net/NetMgr.h"

namespace QEND::detail {

void Send(int16_t id, const MsgData& request) { CoreEntry::netMgr()->sendAs(id, &request); }

void Bind(int16_t message, MsgHandler handler) { CoreEntry::netMgr()->bindMsgHandler(message, std::move(handler)); }

}  // namespace QEND::detail
