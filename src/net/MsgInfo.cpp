/*
 * Looks up messages by id, names them for logs and creates their records.
 */
#include "net/MsgInfo.h"

#include <algorithm>

#include "engine/type/Type.h"

namespace QEND {

const MsgInfo* FindMsgInfo(int16_t cmd) {
    auto infos = AllMsgInfos();
    // lower_bound gives the first row whose id is not less than `cmd`, perhaps a larger one, hence
    // the comparison below.
    auto found = std::ranges::lower_bound(infos, cmd, {}, &MsgInfo::cmd);
    return found != infos.end() && found->cmd == cmd ? &*found : nullptr;
}

engine::Ptr<MsgData> NewMsg(const engine::TypeInfo& type) {
    return engine::TypeInfo::Call(*type.Constructor(), nullptr, {}).RecordPtr().As<MsgData>();
}

std::string MsgName(int16_t cmd) {
    const MsgInfo* info = FindMsgInfo(cmd);
    return info ? std::string(info->constant) + ' ' + std::to_string(cmd) : std::to_string(cmd);
}

}  // namespace QEND
