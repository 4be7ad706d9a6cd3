// How the server's messages reach the games: at once and in order, or, to test the games, late, in bursts, in another
// order, twice or never.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Random;
}
namespace QEND {
class MsgData;
}

namespace sample {

struct Delivery {
    double burstInterval = 0;  // seconds between two bursts, each with all messages of that time; 0: none
    double delay = 0;          // seconds by which each message is delayed
    bool shuffled = false;     // independent messages change places, and the profile may come after the map
    // The next three only affect answers that tell how a request went (`IsRequestResult`), while a role plays.
    bool twice = false;         // each answer is sent two times
    bool losesAnswers = false;  // one answer in three is never sent
    bool refuses = false;       // one request in three is refused

    // Reads names with commas between them: "burst", "late", "shuffle", "twice", "never", "refuse". Throws for others.
    static Delivery Parse(const std::string& names);
};

// Returns whether a message answers a request: it has a result, or only scripts read it. The answer that lets a player
// into a map doesn't count.
bool IsRequestResult(int16_t cmd, const QEND::MsgData& message);

// Changes the order of a frame's messages by chance. The frame has id, length and body of each, one after the other.
// Messages about the same entity keep their order, and so do all that the table in Delivery.cpp doesn't list.
void ShuffleMessages(std::vector<uint8_t>& frame, engine::Random& random);
// Removes the messages that tell a player about himself from `frame`, and returns them.
std::vector<uint8_t> ExtractProfileMessages(std::vector<uint8_t>& frame);

}  // namespace sample
