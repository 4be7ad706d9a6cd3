// Effects of the whole screen, for scripts: the one at a boss's death. Reached through CoreEntry::GameEffectMgr.
#pragma once

#include "motion/ImbededAnimation.h"
#include "scene/PlayAction.h"

namespace QEND {

class GameEffectManager : public engine::Record {
public:
    static void Describe(engine::Type<GameEffectManager>& type);

    engine::Ptr<ImbededAnimation> BossDeadEffect = engine::New<ImbededAnimation>();

    engine::Ref<PlayAction> BossDeadEffect_PlayAction;

    // Has it ready at the main camera, once for each map outside of the main city. Whoever plays it switches it on.
    void Load();
};

}  // namespace QEND
