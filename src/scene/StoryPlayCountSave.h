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

    // Below 0 there are plays left to give: -1 stands for two.
    bool TakePlay() override;
};

}  // namespace QEND
