// The fingers that came down beside the UI: what they do is meant for the world, wherever they go. The one that drives
// the stick is none of them.
#pragma once

#include "core/IsOnStick.h"
#include "engine/base/Find.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"

namespace QEND {

class WorldTouches {
public:
    // In each frame.
    const std::vector<const engine::Touch*>& Update() {
        const auto& input = engine::Shared<engine::Input>();
        touches_.clear();
        auto began = [](const engine::Touch& touch) { return touch.phase == engine::TouchPhase::Began; };
        std::erase_if(taken_, [&](int32_t finger) {
            const engine::Touch* touch = input.FindTouch(finger);
            return !touch || began(*touch);
        });
        for (const engine::Touch& touch : input.Touches()) {
            if (engine::Contains(taken_, touch.finger)) continue;
            if ((began(touch) && input.FingerOverUi(touch.finger)) || IsOnStick(touch.finger))
                taken_.push_back(touch.finger);
            else
                touches_.push_back(&touch);
        }
        return touches_;
    }

private:
    std::vector<int32_t> taken_;  // by the UI
    std::vector<const engine::Touch*> touches_;
};

}  // namespace QEND
