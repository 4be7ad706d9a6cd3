// Log lines of messages, as texts with the names of fields in them: "OnOpenNode : result:{result} id:{id}".
//
// Several lines stand one below the other. One that begins with "[items]" is written for each record of that list, with
// the record's own fields; "{#}" is its index.
#pragma once

#include <string_view>

#include "net/MsgData.h"

namespace QEND {

// Only with debug information on. Without a record the text has to do without fields.
void LogRecord(std::string_view lines, MsgData* record);

}  // namespace QEND
