// The base of the events on a sequence's timeline. Has to be on or below the object with the Sequencer.
#pragma once

#include <string>

#include "engine/object/SceneObject.h"
#include "engine/sequence/Sequencer.h"

namespace engine {

class SequenceEvent : public Component {
public:
    static void Describe(Type<SequenceEvent>& type);

    float time = 0;  // when the event begins, in seconds from the start of the sequence
    float duration = 0;

    Ref<SceneObject> AffectedObject;  // the object that the event acts on; null = its own object
    // The sequencer that plays the event; null outside of a sequence.
    Sequencer* Sequence() const { return Owner().FindAbove<Sequencer>(); }
    // Returns what the event's author has forgotten to set, as the end of "the event needs ..."; empty when nothing is
    // missing. The content packer shows it.
    virtual std::string MissingSettingText() const { return {}; }

    // Called when the sequence reaches the event, then in each frame while it lasts, with the seconds since its
    // beginning, and when its time is over.
    virtual void OnFire() {}
    virtual void OnProcess(float elapsedSeconds) { (void)elapsedSeconds; }
    virtual void OnEnd() {}
    // Called when the sequence is over for any reason, on all events that have begun. Puts back what the event has
    // changed.
    virtual void OnStop() {}
};

// Makes its object active for the time of the event: a line of text, a sound, an effect or an actor. The object has to
// be saved inactive.
class SequenceShow : public SequenceEvent {
public:
    static void Describe(Type<SequenceShow>& type) { type.Base<SequenceEvent>(); }

    std::string MissingSettingText() const override;
    void OnFire() override { AffectedObject->SetActive(true); }
    void OnEnd() override { AffectedObject->SetActive(false); }
    void OnStop() override { AffectedObject->SetActive(false); }
};

}  // namespace engine
