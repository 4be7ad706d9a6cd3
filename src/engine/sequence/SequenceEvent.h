// The base of what happens on a sequence's timeline. Sits on or below the object with the sequencer.
#pragma once

#include <string>

#include "engine/object/SceneObject.h"
#include "engine/sequence/Sequencer.h"

namespace engine {

class SequenceEvent : public Component {
public:
    static void Describe(Type<SequenceEvent>& type);

    float time = 0;  // both in seconds of the sequence
    float duration = 0;

    Ref<SceneObject> AffectedObject;  // whom it is about; its own object, unless another one is named
    // None outside a sequence.
    Sequencer* Sequence() const { return Owner().FindAbove<Sequencer>(); }
    // What its author has forgotten, for whoever packs it, as the end of "the event needs ...". Empty when all is
    // there.
    virtual std::string Missing() const { return {}; }

    // When the sequence reaches the event, then in each frame while it lasts, and when its time is over.
    virtual void OnFire() {}
    virtual void OnProcess(float seconds) { (void)seconds; }
    virtual void OnEnd() {}
    // The sequence is over, whatever has ended it. For all that have begun.
    virtual void OnStop() {}
};

// Its object is there for a while: a line of text, a sound, an effect, somebody who plays a part. Saved inactive.
class SequenceShow : public SequenceEvent {
public:
    static void Describe(Type<SequenceShow>& type) { type.Base<SequenceEvent>(); }

    std::string Missing() const override;
    void OnFire() override { AffectedObject->SetActive(true); }
    void OnEnd() override { AffectedObject->SetActive(false); }
    void OnStop() override { AffectedObject->SetActive(false); }
};

}  // namespace engine
