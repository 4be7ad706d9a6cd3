// What players say to each other.
#pragma once

#include <string_view>

#include "net/msg/Social.h"

namespace sample {

class Client;
struct Role;
struct World;

// To all who play, in every map.
void Say(World& world, const Role& speaker, std::string_view text);
// At most one line a second, of a length that fits on the screen.
void TakeChat(World& world, Client& client, const QEND::MsgData_cChat& request);

}  // namespace sample
