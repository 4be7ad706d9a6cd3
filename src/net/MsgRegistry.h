// Knows for each message the record into which it is unpacked. Messages without one go to the scripts.
#pragma once

#include <unordered_map>

#include "net/MsgData.h"

namespace QEND {

class MsgRegistry {
public:
    // Returns false, and changes nothing, when the id is registered already or the class isn't a message's record.
    bool registerMsgType(int16_t cmd, const engine::TypeInfo* type);
    // Registers all messages of the server that have a record, but for ids that are registered already.
    void RegisterServerMsgs();
    void Clear() { types_.clear(); }

    size_t Count() const { return types_.size(); }
    // Creates the record for a message; null when its id isn't registered.
    engine::Ptr<MsgData> Create(int16_t cmd) const;

private:
    std::unordered_map<int16_t, const engine::TypeInfo*> types_;
};

}  // namespace QEND
