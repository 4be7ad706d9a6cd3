/*
 * Registers the fields of a progress report by name, and words its byte counts for the player.
 */
#include "update/VersionProgressEvent.h"

#include "core/SharedEmptyRecord.h"
#include "core/Util.h"

namespace QEND {

void VersionProgressEvent::Describe(engine::Type<VersionProgressEvent>& type) {
    type.Fields<&VersionProgressEvent::state, &VersionProgressEvent::curPro, &VersionProgressEvent::dataLength,
                &VersionProgressEvent::info>();
}

std::string VersionProgressEvent::SizeText() const {
    const std::string done = Util::GetFileLengthStr(curPro);
    // A length of 0 or -1 leaves only the bytes so far, without a slash.
    return dataLength > 0 ? done + " / " + Util::GetFileLengthStr(dataLength) : done;
}

VersionProgressEvent* VersionProgressEvent::StandIn() { return SharedEmptyRecord<VersionProgressEvent>(); }

}  // namespace QEND
