// Leads a camera, or whatever else it affects, through the air with its eyes on something.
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

    // Points as this event's object has them, or as its parent does when the object leads itself. They are passed in a
    // smooth line; with one point it stands still.
    std::vector<Vec3> way, eyes;
    std::vector<float> view;  // of a camera: its fields of view on the way, in degrees
    Easing easing = Easing::QuadraticInOut;
    // It arrives where the main camera is, so that the player has his own picture again without a jump.
    bool goesHome = false;

    std::string Missing() const override;
    void OnFire() override { OnProcess(0); }
    void OnProcess(float seconds) override;
};

}  // namespace engine
