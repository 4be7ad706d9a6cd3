// The base of every record that travels in a message. The records are described in src/net/msg/*.msg; each packs and
// unpacks its fields in order, without names or padding. A record carries no id: the packet does.
#pragma once

#include <algorithm>
#include <limits>
#include <string>

#include "engine/base/Record.h"

namespace engine {
template <class T>
class Type;
}

namespace QEND {

class NetReadBuffer;
class NetWriteBuffer;

// Returns the length of a list or text as its count field of type N holds it: at most the largest N.
template <class N, class T>
N CountOf(const T& list) {
    return static_cast<N>(std::min<uint64_t>(list.size(), std::numeric_limits<N>::max()));
}

class MsgData : public engine::Record {
public:
    static void Describe(engine::Type<MsgData>& type);

    // Sets all fields back to those of a new record.
    virtual void reset() {}
    // Writes the fields. Fails with MsgError when they don't fit the buffer, or when a list is shorter than its count.
    virtual void pack(NetWriteBuffer& buffer) const;
    // Reads the fields. Fails with MsgError when the body is too short; then only some of the fields are set.
    virtual void unpack(NetReadBuffer& buffer);

    // Copies the fields that the other record has under the same names.
    void CopyFieldsByName(const MsgData& other);

    // Returns the record's class, also for a record that engine::New didn't create.
    virtual const engine::TypeInfo& GetType() const = 0;
    // Returns name and fields in one line for the log, without secrets and with long lists cut short.
    std::string ToText() const;
};

}  // namespace QEND
