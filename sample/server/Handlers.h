// The table of all messages that the server answers.
#pragma once

#include "net/RecvBuffer.h"

namespace sample {

class Client;
struct World;

// Fails with MsgError when the message is not one that a game sends, or its body is not as it should be. One that does
// not fit the state of its player is logged and does nothing.
void Handle(World& world, Client& client, const QEND::RecvBuffer& message);

}  // namespace sample
