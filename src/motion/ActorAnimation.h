// Plays the clip with the number `Action`, so that templates and the tracks of cutscenes can choose it. After a clip
// that ends, the default clip follows.
#pragma once

#include <vector>

#include "engine/animation/ClipPlayer.h"

namespace QEND {

class ActorAnimation : public engine::Component {
public:
    static void Describe(engine::Type<ActorAnimation>& type);

    float Action = 0;                                // the number of the clip that plays; a fraction is cut off
    bool IsStop = false;                             // all clips stand still
    bool DisableSelfWhenOnceActionFinished = false;  // when a clip has ended, instead of playing the default clip

    // Sets `Action` to the clip that plays now.
    void UpdateToCurrentAnImation();
    void PlayDefaultAnimation();

    void OnCreated() override;
    void OnFrame() override;

private:
    void PlayChosenClip();

    engine::Ref<engine::ClipPlayer> anim;
    int32_t lastAction = -1;
    bool lastStop = false;
    std::vector<float> timeList;  // the time of each clip when IsStop was set
};

}  // namespace QEND
