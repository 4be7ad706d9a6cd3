#include "update/VersionProgressEvent.h"

#include "core/Blank.h"

namespace QEND {

void VersionProgressEvent::Describe(engine::Type<VersionProgressEvent>& type) {
    type.Field("state", &VersionProgressEvent::state)
        .Field("curPro", &VersionProgressEvent::curPro)
        .Field("dataLength", &VersionProgressEvent::dataLength)
        .Field("info", &VersionProgressEvent::info);
}

VersionProgressEvent* VersionProgressEvent::StandIn() { return Blank<VersionProgressEvent>(); }

}  // namespace QEND
