// Moves a camera, or another object, along a line, and keeps it turned towards a point that may move, too.
//
//     {"class": "SequenceShot", "time": 4, "duration": 6, "way": [[10, 8, 2], [14, 3, 9]], "eyes": [[20, 1, 20]]}
#pragma once

#include <vector>

#include "engine/sequence/SequenceEvent.h"
#include "engine/tween/Easing.h"

namespace engine {

class SequenceShot : public SequenceEvent {
public:
    static void Describe(Type<SequenceShot>& type);

    // Points in the local space of this event's object, or of its parent when the object moves itself. `way` and `eyes`
    // are smooth lines through their points; a single point stands still.
    std::vector<Vec3> way, eyes;
    std::vector<float> view;  // of a camera: its fields of view on the way, in degrees
    Easing easing = Easing::QuadraticInOut;
    // Whether the shot ends at the main camera, so that the picture does not jump when the player sees through that one
    // again.
    bool goesHome = false;

    std::string MissingSettingText() const override;
    void OnFire() override { OnProcess(0); }
    void OnProcess(float elapsedSeconds) override;
};

}  // namespace engine
