/*
 * Keeps the network manager's header out of the templates in RegisterHandler.h.
 */
#include "data/RegisterHandler.h"

#include "net/NetMgr.h"

namespace QEND::detail {

void Bind(int16_t message, MsgHandler handler) { CoreEntry::netMgr()->bindMsgHandler(message, std::move(handler)); }

}  // namespace QEND::detail
