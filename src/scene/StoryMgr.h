// Whether a cutscene has people stroll instead of run, which is all that `IsInStory` says, and whether somebody has
// come to his place in it.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Runtime.h"

namespace QEND {

class StoryMgr : public engine::Record {
public:
    static void Describe(engine::Type<StoryMgr>& type);

    static bool& IsInStory() { return engine::Shared<StoryMgr>().m_isInStory; }
    static bool& DebugTime() { return engine::Shared<StoryMgr>().m_debugTime; }  // for scripts
    // A step more or less in height does not matter.
    static bool IsMoveTo(const engine::Vec3& pos0, const engine::Vec3& pos1);

private:
    bool m_isInStory = false;
    bool m_debugTime = false;
};

}  // namespace QEND
