/*
 * Maps message ids to record classes, from which Create makes a new record for each call.
 */
#include "net/MsgRegistry.h"

#include "engine/base/Find.h"
#include "engine/type/Type.h"
#include "net/MsgInfo.h"

namespace QEND {

bool MsgRegistry::registerMsgType(int16_t cmd, const engine::TypeInfo* type) {
    // The order matters: a null type stops the chain, and NewMsg relies on the constructor checked
    // here.
    return type && type->Is(engine::TypeOf<MsgData>()) && type->Constructor() && types_.emplace(cmd, type).second;
}

void MsgRegistry::RegisterServerMsgs() {
    for (const MsgInfo& info : AllMsgInfos()) {
        if (!info.fromClient && info.type) registerMsgType(info.cmd, &info.type());
    }
}

engine::Ptr<MsgData> MsgRegistry::Create(int16_t cmd) const {
    const engine::TypeInfo* type = engine::Find(types_, cmd);
    return type ? NewMsg(*type) : nullptr;
}

}  // namespace QEND
