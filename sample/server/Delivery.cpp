/*
 * Works on frames, which are whole messages packed one after the other, and reads the options that
 * say how to disturb their delivery. SplitFrame cuts a frame into entries and looks each up in the
 * table of rules. ShuffleMessages then builds a random order in which no message overtakes one
 * that it must follow, while ExtractProfileMessages uses the same table to part a frame in two.
 * IsRequestResult looks at a single message before it is packed, by its type.
 */
#include "server/Delivery.h"

#include <algorithm>
#include <array>
#include <span>
#include <stdexcept>

#include "engine/base/Find.h"
#include "engine/math/Random.h"
#include "engine/text/Text.h"
#include "engine/type/Type.h"
#include "net/LittleEndian.h"
#include "net/MsgData.h"
#include "net/NetMsgDef.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Not 0, because 0 is a real offset: many bodies begin with the id.
constexpr int noId = -1;
// Two bytes for the message id, then two for the length of the body, which doesn't include these
// four.
constexpr size_t headerSize = 4;

struct Rule {
    int16_t cmd;
    int firstIdOffset, secondIdOffset;  // where in the body the ids of the entities stand that the message is about
    bool isProfile = false;             // may also come before or after the change of a map
};

constexpr int16_t purchase = 15001;  // Shop.cpp

// A message listed without ids and not as a profile, such as the purchase, may change places with
// other listed messages, but not with one that is missing here. An offset must match how the
// message packs its body.
constexpr Rule rules[] = {
    {NetMsgDef::S_MEINFO, 0, noId, true},
    {NetMsgDef::S_ROLEATTRINFO, 0, noId, true},
    {NetMsgDef::S_SKILL_LIST_RESULT, noId, noId, true},
    {NetMsgDef::S_SKILL_CDLIST, noId, noId, true},
    {NetMsgDef::S_QUERY_ITEM_RESULT, noId, noId, true},
    {NetMsgDef::S_WORLDLEVEL, noId, noId, true},
    {NetMsgDef::S_RIDE_INFO, noId, noId, true},
    {NetMsgDef::S_SET_PK_RULE, noId, noId, true},
    {purchase, noId, noId},
    {NetMsgDef::S_OBJENTERSCENE, 4, noId},
    {NetMsgDef::S_OBJLEAVESCENE, 0, noId},
    {NetMsgDef::S_OTHERMOVETO, 0, noId},
    {NetMsgDef::S_OTHERMOVESTOP, 0, noId},
    {NetMsgDef::S_OTHERCHANGEDIR, 0, noId},
    {NetMsgDef::S_CASTBEGIN, 0, noId},
    {NetMsgDef::S_CASTEND, 0, noId},
    {NetMsgDef::S_CASTPREPBEGAN, 0, noId},
    {NetMsgDef::S_CASTPREPENDED, 0, noId},
    {NetMsgDef::S_INTERRUPTCAST, 0, noId},
    {NetMsgDef::S_CASTEFFECT, 0, 16},
    {NetMsgDef::S_MAGICCOOLDOW, 0, noId},
    {NetMsgDef::S_STATECHANGED, 0, noId},
    {NetMsgDef::S_PLAYER_SHOW_CHANGED, 0, noId},
    {NetMsgDef::S_CHANGEBEGIN, 0, noId},
    {NetMsgDef::S_CHANGEEND, 0, noId},
    {NetMsgDef::S_ADDBUFF, 0, noId},
    {NetMsgDef::S_DELBUFF, 8, noId},
    {NetMsgDef::S_OBJDEAD, 0, noId},
    {NetMsgDef::S_REVIVE, 4, noId},
};

struct Entry {
    // A copy with the header, so the frame can be cleared and built again from the entries.
    std::vector<uint8_t> bytes;
    const Rule* rule;                       // null: the message keeps its place
    std::array<int64_t, 2> entityIds = {};  // 0 for nobody
};

// The frame must hold whole messages, as the lengths in it decide where each one ends: a body of
// 12 bytes makes an entry of 16. A listed body must also reach past its ids: a second id at 16
// needs 24 bytes.
std::vector<Entry> SplitFrame(std::span<const uint8_t> frame) {
    std::vector<Entry> entries;
    while (!frame.empty()) {
        const auto cmd = QEND::wire::LoadAs<int16_t>(frame.data());
        const size_t size = headerSize + QEND::wire::LoadAs<uint16_t>(frame.data() + 2);
        const Rule* rule = engine::Find(rules, cmd, &Rule::cmd);
        Entry entry{{frame.begin(), frame.begin() + static_cast<ptrdiff_t>(size)}, rule};
        if (rule) {
            const uint8_t* body = frame.data() + headerSize;
            if (rule->firstIdOffset != noId)
                entry.entityIds[0] = QEND::wire::LoadAs<int64_t>(body + rule->firstIdOffset);
            if (rule->secondIdOffset != noId)
                entry.entityIds[1] = QEND::wire::LoadAs<int64_t>(body + rule->secondIdOffset);
        }
        entries.push_back(std::move(entry));
        frame = frame.subspan(size);
    }
    return entries;
}

// Says whether two messages must keep their order. If either is not in the table they must, unless
// one is a profile and the other is S_ENTERSCENE.
bool MustFollow(const Entry& later, const Entry& earlier) {
    if (!later.rule || !earlier.rule) {
        // A profile may come before or after a map, but only behind the answer that lets the player in.
        const Entry& other = later.rule ? earlier : later;
        const bool isMap = QEND::wire::LoadAs<int16_t>(other.bytes.data()) == NetMsgDef::S_ENTERSCENE;
        const Rule* rule = later.rule ? later.rule : earlier.rule;
        return !rule || !rule->isProfile || !isMap;
    }
    // One shared id is enough: an S_CASTEFFECT with the ids 7 and 9 stays behind an earlier
    // S_ADDBUFF for 9, but may overtake one for 5. An id of 0 ties nothing together.
    return std::ranges::any_of(later.entityIds,
                               [&](int64_t id) { return id && std::ranges::count(earlier.entityIds, id) > 0; });
}

}  // namespace

// Names add up, and empty ones are skipped, so an empty text gives the plain delivery.
Delivery Delivery::Parse(const std::string& names) {
    Delivery delivery;
    for (std::string_view name : engine::Split(std::string_view(names), ',')) {
        if (name.empty()) continue;
        if (name == "burst")
            delivery.burstInterval = 1;
        else if (name == "late")
            delivery.delay = 0.4;
        else if (name == "shuffle")
            delivery.shuffled = true;
        else if (name == "twice")
            delivery.twice = true;
        else if (name == "never")
            delivery.losesAnswers = true;
        else if (name == "refuse")
            delivery.refuses = true;
        else
            throw std::runtime_error(
                "--order takes burst, late, shuffle, twice, never, refuse or several with commas, not " +
                std::string(name));
    }
    return delivery;
}

bool IsRequestResult(int16_t cmd, const QEND::MsgData& message) {
    if (cmd == NetMsgDef::S_ENTERSCENE) return false;
    const engine::TypeInfo& type = message.GetType();
    if (&type == &engine::TypeOf<QEND::MsgData>()) return true;  // a message that only scripts read is an answer
    // Messages spell this field either way, so both names are tried.
    return type.Find("Result") || type.Find("result");
}

// Each round picks one of the messages that wait for nothing still left. With A and C about entity
// 7 and B about 9, A or B can come first, but C only after A.
void ShuffleMessages(std::vector<uint8_t>& frame, engine::Random& random) {
    std::vector<Entry> entries = SplitFrame(frame);
    frame.clear();
    std::vector<size_t> candidates;
    while (!entries.empty()) {
        candidates.clear();
        for (size_t i = 0; i < entries.size(); ++i) {
            bool waits = false;
            for (size_t before = 0; before < i && !waits; ++before) waits = MustFollow(entries[i], entries[before]);
            if (!waits) candidates.push_back(i);
        }
        // There is always a candidate, since the first entry left has nothing before it. Erasing
        // keeps the others in their old order, on which the test for waiting relies.
        const size_t next = candidates[static_cast<size_t>(random.Range(0, static_cast<int32_t>(candidates.size())))];
        frame.insert(frame.end(), entries[next].bytes.begin(), entries[next].bytes.end());
        entries.erase(entries.begin() + static_cast<ptrdiff_t>(next));
    }
}

// Both parts keep their order and are frames themselves; either may be empty.
std::vector<uint8_t> ExtractProfileMessages(std::vector<uint8_t>& frame) {
    std::vector<uint8_t> profile, others;
    for (const Entry& entry : SplitFrame(frame)) {
        std::vector<uint8_t>& part = entry.rule && entry.rule->isProfile ? profile : others;
        part.insert(part.end(), entry.bytes.begin(), entry.bytes.end());
    }
    frame = std::move(others);
    return profile;
}

}  // namespace sample
