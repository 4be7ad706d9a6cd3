// Which record each received message is unpacked into. Ids that are missing here go to the scripts.
#pragma once

#include <unordered_map>

#include "net/MsgData.h"

namespace QEND {

class MsgRegistry {
public:
    // The first registration of an id stays. False when there is one, or when the class is no record of a message.
    bool registerMsgType(int16_t cmd, const engine::TypeInfo* type);
    // All messages of the server that have a record; what is registered already stays.
    void RegisterServerMsgs();
    void Clear() { types_.clear(); }

    size_t Count() const { return types_.size(); }
    // A new record for the message, or none.
    engine::Ptr<MsgData> Create(int16_t cmd) const;

private:
    std::unordered_map<int16_t, const engine::TypeInfo*> types_;
};

}  // namespace QEND
