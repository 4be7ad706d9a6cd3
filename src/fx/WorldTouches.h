// The fingers that came down beside the UI: what they do is meant for the world, wherever they go. Whoever holds the
// stick has one finger left for the camera.
#pragma once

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
        std::erase_if(onUi_, [&](int32_t finger) { return !input.FindTouch(finger); });
        for (const engine::Touch& touch : input.Touches()) {
            if (touch.phase == engine::TouchPhase::Began && input.FingerOverUi(touch.finger))
                onUi_.push_back(touch.finger);
            if (!engine::Contains(onUi_, touch.finger)) touches_.push_back(&touch);
        }
        return touches_;
    }

private:
    std::vector<int32_t> onUi_;
    std::vector<const engine::Touch*> touches_;
};

}  // namespace QEND
