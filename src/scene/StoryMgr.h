// Tells whether characters stroll instead of running, as in some cutscenes (`IsInStory`), and whether somebody has come
// to his place (`IsMoveTo`).
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Runtime.h"

namespace QEND {

class StoryMgr : public engine::Record {
public:
    static void Describe(engine::Type<StoryMgr>& type);

    static bool& IsInStory() { return engine::Shared<StoryMgr>().m_isInStory; }
    static bool& DebugTime() { return engine::Shared<StoryMgr>().m_debugTime; }  // for scripts
    // Returns whether two places are the same, within 0.1 across and 1 in height.
    static bool IsMoveTo(const engine::Vec3& pos0, const engine::Vec3& pos1);

private:
    bool m_isInStory = false;
    bool m_debugTime = false;
};

}  // namespace QEND
