// Effects of the whole screen, for scripts: the one at a boss's death. CoreEntry::GameEffectMgr returns this object.
#pragma once

#include "motion/ImbededAnimation.h"
#include "scene/PlayAction.h"

namespace QEND {

class GameEffectManager : public engine::Record {
public:
    static void Describe(engine::Type<GameEffectManager>& type);

    engine::Ptr<ImbededAnimation> BossDeadEffect = engine::New<ImbededAnimation>();

    engine::Ref<PlayAction> BossDeadEffect_PlayAction;

    // Loads the effect and puts it at the main camera, once for each map outside of the main city. It is hidden until a
    // script switches it on.
    void Load();
};

}  // namespace QEND
