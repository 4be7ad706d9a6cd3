// The base of what happens on a sequence's timeline. Sits below the object with the sequencer.
#pragma once

#include "engine/object/SceneObject.h"
#include "engine/sequence/Sequencer.h"

namespace engine {

class SequenceEvent : public Component {
public:
    static void Describe(Type<SequenceEvent>& type);

    float fireTime = 0;  // both in seconds of the sequence
    float duration = 0;
    Ref<SceneObject> affectedObject;

    // None outside a sequence.
    Sequencer* Sequence() const { return Owner().FindAbove<Sequencer>(); }

    // When the sequence reaches the event, then in each frame while it lasts, and when the sequence stops.
    virtual void OnFire() {}
    virtual void OnProcess(float seconds) { (void)seconds; }
    virtual void OnStop() {}
};

}  // namespace engine
