// Plays the clip that a number chooses, so that templates and the tracks of cutscenes can choose it. After a clip that
// ends comes the usual one.
#pragma once

#include <vector>

#include "engine/animation/ClipPlayer.h"

namespace QEND {

class ActorAnimation : public engine::Component {
public:
    static void Describe(engine::Type<ActorAnimation>& type);

    float Action = 0;                                // cut to the place among the clips
    bool IsStop = false;                             // all of them hold
    bool DisableSelfWhenOnceActionFinished = false;  // instead of playing the usual one

    // Goes on from what plays now.
    void UpdateToCurrentAnImation();
    void PlayDefaultAnimation();

    void OnCreated() override;
    void OnFrame() override;

private:
    void Play(float offset);

    engine::Ref<engine::ClipPlayer> anim;
    int32_t lastAction = -1;
    bool lastStop = false;
    std::vector<float> timeList;  // of each clip, while they hold
};

}  // namespace QEND
