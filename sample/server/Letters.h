// Letters with things in them, which wait until their reader takes them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace QEND {
struct MsgData_GMCommand;
}

namespace sample {

class Client;
struct Feature;
struct Role;
struct World;

struct LetterItem {
    int32_t id, count;
    int32_t refinePoints = 0;
};

struct Letter {
    int64_t id = 0;
    std::string title, text;
    std::vector<LetterItem> items = {};
    std::vector<LetterItem> itemsSetAside = {};  // things whose rows the tables lack today
    int64_t sentAt = 0;                          // Unix time
    bool read = false;
    int32_t textId = 0;  // 0: written by somebody who can be answered
};

extern const Feature letters;

// Puts a letter into somebody's box. The server's own letters also reach a full box: rewards wait in them.
void SendLetter(World& world, Role& to, Letter letter);
// Sends a player's letter, which comes as "letter ROLE BAG SLOT COUNT TEXT": the protocol has no message for it. COUNT
// is 0 without an item.
void SendPlayerLetter(World& world, Client& client, const QEND::MsgData_GMCommand& request);

}  // namespace sample
