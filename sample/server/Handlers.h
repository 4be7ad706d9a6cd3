// Finds who answers a message: a feature, or the table of what every game needs.
#pragma once

#include "net/RecvBuffer.h"

namespace sample {

class Client;
struct World;

// Answers a message. Throws MsgError when it is not one that a game sends, or its body is not as it should be. A
// request that does not fit the state of its player is logged and does nothing.
void Handle(World& world, Client& client, const QEND::RecvBuffer& message);

}  // namespace sample
