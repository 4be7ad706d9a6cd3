// Beside a sequence: it plays once for each account on this device.
#pragma once

#include <string>

#include "engine/sequence/Sequencer.h"

namespace QEND {

class StoryPlayCountSave : public engine::PlayLimit {
public:
    static void Describe(engine::Type<StoryPlayCountSave>& type);

    std::string KeyTag;  // for authors
    std::string StoryName;

    // "9001-StoryPlayCount-boss1"
    std::string GetKeyName() const;
    int32_t Get() const;
    void Set(int32_t v);

    // Only a stored -1 stands for two plays; any other number up to 0 stands for one.
    bool TakePlay() override;
};

}  // namespace QEND
