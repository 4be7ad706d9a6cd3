#include "update/VersionProgressEvent.h"

#include "core/Blank.h"

namespace QEND {

void VersionProgressEvent::Describe(engine::Type<VersionProgressEvent>& type) {
    type.Fields<&VersionProgressEvent::state, &VersionProgressEvent::curPro, &VersionProgressEvent::dataLength,
                &VersionProgressEvent::info>();
}

VersionProgressEvent* VersionProgressEvent::StandIn() { return Blank<VersionProgressEvent>(); }

}  // namespace QEND
