// Plays the sequence on its object when a script announces a boss (GE_FuBen_BossRefresh).
#pragma once

#include "core/EventMgr.h"

namespace QEND {

class StoryTriggerOnBossBorn : public engine::Component {
public:
    static void Describe(engine::Type<StoryTriggerOnBossBorn>& type);

    // Listens for bosses from now on, for all objects of this class. Before the first call none of them plays.
    static void CheckRegister();
    static void OnBossBornEvent(GameEvent ge, EventParameter* parameter);
    void OnBoss();

    void OnCreated() override;
    void OnDestroyed() override;
};

}  // namespace QEND
