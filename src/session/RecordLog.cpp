/*
 * Builds log lines from text templates by looking up fields by name in the message's runtime type.
 * LogRecord splits the text and decides whether a piece is written once for the message or once
 * for each record of a list. LogLine fills in the placeholders and writes the line.
 */
#include "session/RecordLog.h"

#include <algorithm>

#include "core/Log.h"
#include "core/LogMgr.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

void LogLine(std::string_view lineTemplate, MsgData* record, size_t index) {
    std::string line;
    while (!lineTemplate.empty()) {
        size_t open = lineTemplate.find('{');
        line += lineTemplate.substr(0, open);
        if (open == lineTemplate.npos) break;
        size_t close = lineTemplate.find('}', open);
        std::string_view name = lineTemplate.substr(open + 1, close - open - 1);
        // Null for a missing record or an unknown name, which then prints as "?". With an id of 7,
        // "id:{id}" becomes "id:7".
        const engine::Member* field = record ? record->GetType().Find(name) : nullptr;
        if (name == "#")
            line += std::to_string(index);
        else
            line += field ? field->Read(static_cast<engine::Record*>(record)).ToText() : "?";
        lineTemplate.remove_prefix(close + 1);
    }
    // Line breaks are replaced, so that a text of the server can't write log lines of its own.
    std::ranges::replace_if(
        line, [](unsigned char byte) { return byte < ' '; }, ' ');
    log::Info(line);
}

}  // namespace

void LogRecord(std::string_view lineTemplates, MsgData* record) {
    if (lineTemplates.empty() || !LogMgr::DebugInfo()) return;
    for (std::string_view line : engine::Split(lineTemplates, '\n')) {
        if (line.front() != '[') {
            LogLine(line, record, 0);
            continue;
        }
        size_t close = line.find(']');
        // For "[items]" close is 6, so the name is the 5 characters after the bracket.
        const engine::Member* list = record ? record->GetType().Find(line.substr(1, close - 1)) : nullptr;
        // A list that can't be found drops its line, and an empty one writes nothing.
        if (!list) continue;
        line.remove_prefix(close + 1);
        void* items = list->Address(static_cast<engine::Record*>(record));
        for (size_t i = 0; i < list->type->size(items); ++i) {
            auto item = list->type->element().read(list->type->at(items, static_cast<int64_t>(i)));
            LogLine(line, engine::FromValue<engine::Ptr<MsgData>>(item).Get(), i);
        }
    }
}

}  // namespace QEND
