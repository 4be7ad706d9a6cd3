// How what the server has to say reaches the games: at once and in its order, or as badly as the protocol allows, so
// that games are tried with all of it.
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
    double every = 0;       // seconds between two packets: all of that time comes in one burst
    double late = 0;        // seconds on the way
    bool shuffled = false;  // what does not depend on each other comes in any order, and the profile after the map
    // Of what tells how a request went, while somebody plays:
    bool twice = false;    // it comes two times
    bool silent = false;   // one in three never comes
    bool refuses = false;  // one request in three is refused

    // Names with commas between them: "burst", "late", "shuffle", "twice", "never", "refuse". Fails for others.
    static Delivery Parse(const std::string& names);
};

// Whether a message tells how a request went, and nothing else.
bool IsVerdict(int16_t cmd, const QEND::MsgData& message);

// One moment's messages, as a bundle holds them: id, length and body, one after the other. Those about one being keep
// their order, and so do all that the table in the source does not know.
void Shuffle(std::vector<uint8_t>& frame, engine::Random& random);
// Takes out what tells a player about himself.
std::vector<uint8_t> TakeProfile(std::vector<uint8_t>& frame);

}  // namespace sample
