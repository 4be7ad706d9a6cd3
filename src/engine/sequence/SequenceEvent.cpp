/*
 * Registers the fields and hooks of timeline events with the type system, and tells which setting
 * a SequenceShow still lacks.
 */
#include "engine/sequence/SequenceEvent.h"

namespace engine {

void SequenceEvent::Describe(Type<SequenceEvent>& type) {
    type.Base<Component>()
        .Fields<&SequenceEvent::time, &SequenceEvent::duration, &SequenceEvent::AffectedObject>()
        .Property("sequence", &SequenceEvent::Sequence)
        .Methods<&SequenceEvent::OnFire, &SequenceEvent::OnProcess, &SequenceEvent::OnEnd, &SequenceEvent::OnStop>();
}

std::string SequenceShow::MissingSettingText() const {
    if (duration <= 0) return "a \"duration\" above 0";
    // Begin fills in a null AffectedObject only when the sequence plays, so it may still be null
    // here.
    const SceneObject& shown = AffectedObject ? *AffectedObject : Owner();
    return shown.ActiveSelf() ? "\"active\": false on the object that it shows" : "";
}

}  // namespace engine
