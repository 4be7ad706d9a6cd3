// Whether a cutscene has people stroll instead of run, which is all that `IsInStory` says, and whether somebody has
// come to his place in it.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Runtime.h"

namespace QEND {

class StoryMgr : public engine::Record {
public:
    static void Describe(engine::Type<StoryMgr>& type);

    static bool IsInStory() { return engine::Shared<StoryMgr>().m_isInStory; }
    static void SetIsInStory(bool isIn) { engine::Shared<StoryMgr>().m_isInStory = isIn; }
    // For scripts.
    static bool GetDebugTime() { return engine::Shared<StoryMgr>().m_debugTime; }
    static void SetDebugTime(bool on) { engine::Shared<StoryMgr>().m_debugTime = on; }
    // A step more or less in height does not matter.
    static bool IsMoveTo(const engine::Vec3& pos0, const engine::Vec3& pos1);

private:
    bool m_isInStory = false;
    bool m_debugTime = false;
};

}  // namespace QEND
