// The table of all messages, one row for each constant of NetMsgDef. The client registers the server's messages from
// it, a server looks up the client's, and logs take the names.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "net/MsgData.h"

namespace engine {
class TypeList;
}

namespace QEND {

struct MsgInfo {
    int16_t cmd;
    bool fromClient;
    std::string_view constant;          // "C_LOGIN"
    const engine::TypeInfo& (*type)();  // of the record; none when scripts read the body, or nothing is to be read
};

// In the order of the ids.
std::span<const MsgInfo> AllMsgInfos();
// None for an id that has no constant.
const MsgInfo* FindMsgInfo(int16_t cmd);
// "S_LOGIN 6001", or only the number.
std::string MsgName(int16_t cmd);

// A new record of a class that is derived from MsgData.
engine::Ptr<MsgData> NewMsg(const engine::TypeInfo& type);

// Makes all records known to scripts.
void AddMsgTypes(engine::TypeList& types);

// "MsgData_cLogin.Sign" and the like: what logs leave out.
std::span<const std::string_view> SecretMsgFields();

}  // namespace QEND
