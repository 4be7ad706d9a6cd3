// Writes log lines of messages, from texts with the names of fields in them: "OnOpenNode : result:{result} id:{id}".
//
// There may be several lines. One that begins with "[items]" is written for each record of that list, with the record's
// own fields; "{#}" is its index.
#pragma once

#include <string_view>

#include "net/MsgData.h"

namespace QEND {

// Logs one line for each template, if debug information is on. Without a record, "?" stands in place of the fields.
void LogRecord(std::string_view lineTemplates, MsgData* record);

}  // namespace QEND
