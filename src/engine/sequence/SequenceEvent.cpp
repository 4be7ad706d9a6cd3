#include "engine/sequence/SequenceEvent.h"

namespace engine {

void SequenceEvent::Describe(Type<SequenceEvent>& type) {
    type.Base<Component>()
        .Field("fireTime", &SequenceEvent::fireTime)
        .Field("duration", &SequenceEvent::duration)
        .Field("affectedObject", &SequenceEvent::affectedObject)
        .Method("OnFire", &SequenceEvent::OnFire)
        .Method("OnProcess", &SequenceEvent::OnProcess)
        .Method("OnStop", &SequenceEvent::OnStop);
}

}  // namespace engine
