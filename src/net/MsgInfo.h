// The table of all messages, one row for each constant of NetMsgDef. The client finds the records of the server's
// messages in it, a server those of the client's, and logs take the names.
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
    const engine::TypeInfo& (*type)();  // the record's class; null when scripts read the body, or when it is empty
};

// Returns all rows, ordered by their ids.
std::span<const MsgInfo> AllMsgInfos();
// Returns null for an id without a constant.
const MsgInfo* FindMsgInfo(int16_t cmd);
// Returns "S_LOGIN 6001", or only the number when the id has no constant.
std::string MsgName(int16_t cmd);

// Creates a record of a class that is derived from MsgData.
engine::Ptr<MsgData> NewMsg(const engine::TypeInfo& type);

// Lets scripts use all records.
void AddMsgTypes(engine::TypeList& types);

// Returns the fields that logs leave out, such as "MsgData_cLogin.Sign".
std::span<const std::string_view> SecretMsgFields();

}  // namespace QEND
