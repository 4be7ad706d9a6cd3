// Limits the sequence on its object: it plays once for each account on this device.
#pragma once

#include <string>

#include "engine/sequence/Sequencer.h"

namespace QEND {

class StoryPlayCountSave : public engine::PlayLimit {
public:
    static void Describe(engine::Type<StoryPlayCountSave>& type);

    std::string KeyTag;  // for authors
    std::string StoryName;

    // Returns the key under which the plays are stored, as "9001-StoryPlayCount-boss1".
    std::string GetKeyName() const;
    int32_t Get() const;
    void Set(int32_t count);

    // Returns whether the sequence may play now, and counts the play. A stored -1 allows two plays, any other number up
    // to 0 allows one.
    bool TryCountPlay() override;
};

}  // namespace QEND
