#include "engine/sequence/SequenceEvent.h"

namespace engine {

void SequenceEvent::Describe(Type<SequenceEvent>& type) {
    type.Base<Component>()
        .Field("time", &SequenceEvent::time)
        .Field("duration", &SequenceEvent::duration)
        .Field("AffectedObject", &SequenceEvent::AffectedObject)
        .Property("sequence", &SequenceEvent::Sequence)
        .Method("OnFire", &SequenceEvent::OnFire)
        .Method("OnProcess", &SequenceEvent::OnProcess)
        .Method("OnEnd", &SequenceEvent::OnEnd)
        .Method("OnStop", &SequenceEvent::OnStop);
}

std::string SequenceShow::Missing() const {
    if (duration <= 0) return "a duration";
    const SceneObject& shown = AffectedObject ? *AffectedObject : Owner();
    return shown.ActiveSelf() ? "\"active\": false at its object, which shows from the start" : "";
}

}  // namespace engine
