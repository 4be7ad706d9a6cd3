// The functions that the network calls, all on the main thread.
#pragma once

#include <string>

#include "engine/type/Callback.h"
#include "net/MsgData.h"
#include "net/NetReadBuffer.h"

namespace QEND {

// The other end of a connection.
struct NetEndPoint {
    static void Describe(engine::Type<NetEndPoint>& type);

    std::string Address;
    int32_t Port = 0;
};

using delegateNetConnected = engine::Callback<void(bool isSuccessfull, const NetEndPoint& remote)>;
using delegateNetClose = engine::Callback<void()>;
using delegateNetError = engine::Callback<void(int32_t errorCode)>;

// Gets a received message, either as its record or as its bytes. The reader is valid during the call only.
using MsgHandler = engine::Callback<void(engine::Ptr<MsgData> msg)>;
using MsgExHandler = engine::Callback<void(NetReadBuffer* reader)>;

}  // namespace QEND
