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
    int32_t refined = 0;
};

struct Letter {
    int64_t id = 0;
    std::string title, text;
    std::vector<LetterItem> items = {};
    std::vector<LetterItem> unknown = {};  // as those of a role
    int64_t sent = 0;                      // Unix time
    bool read = false;
    int32_t textId = 0;  // 0 for one that somebody has written, who can be answered
};

extern const Feature letters;

// The server's own letters also reach a full box: rewards wait in them.
void SendLetter(World& world, Role& to, Letter letter);
// "letter ROLE BAG SLOT COUNT TEXT": players have no message of their own for it. Without a thing, COUNT is 0.
void WriteLetter(World& world, Client& client, const QEND::MsgData_GMCommand& request);

}  // namespace sample
