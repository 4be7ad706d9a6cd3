// Begins a scene of the story, the sequence of its object, when a script announces a boss.
#pragma once

#include "core/EventMgr.h"

namespace QEND {

class StoryTriggerOnBossBorn : public engine::Component {
public:
    static void Describe(engine::Type<StoryTriggerOnBossBorn>& type);

    // They hear of bosses from the first call on.
    static void CheckRegister();
    static void OnBossBornEvent(GameEvent ge, EventParameter* parameter);
    void OnBoss();

    void OnCreated() override;
    void OnDestroyed() override;
};

}  // namespace QEND
