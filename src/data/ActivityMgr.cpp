#include "data/ActivityMgr.h"

#include "core/CoreEntry.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Quest.h"

namespace QEND {

void ActivityMgr::Send_CS_ActivityEnter(int32_t id, int32_t param) { Send<MsgData_cActivityEnter>(id, param); }

}  // namespace QEND
