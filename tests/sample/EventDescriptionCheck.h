// Hears all events of a game and keeps those that brought something which core/GameEvent.def does not name.
#pragma once

#include <map>
#include <set>
#include <string>

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/io/Files.h"
#include "engine/text/Text.h"

namespace QEND {

class EventDescriptionCheck {
public:
    // Listens to all events of the running game. That has to end before this object.
    void ListenToAllEvents() {
        // Points at the description that is being gathered. Entries of a std::map stay where they
        // are when others are added, so it holds until the next event's row.
        std::string* last = nullptr;
        for (const std::string& line : engine::files::ReadLines("src/core/GameEvent.def")) {
            if (line.starts_with("GAME_EVENT(")) {
                // 11 is the length of "GAME_EVENT(". A second entry in the brackets counts as a
                // description of "msg".
                const std::vector<std::string> row = engine::Split(line.substr(11, line.find(')') - 11), ",");
                last = &descriptions_[row[0]];
                if (row.size() > 1) *last = "msg: ";
            }
            // A comment on a later line goes on with the last event's description; those before
            // the first event are passed over.
            const size_t comment = line.find(" //");
            if (last && comment != line.npos) *last += line.substr(comment + 3) + " ";
        }
        for (int32_t event = 0; event < NUM_EVENTS; ++event) {
            auto hear = [this](int32_t ge, EventParameter* parameter) { CheckEvent(ge, parameter); };
            CoreEntry::gEventMgr()->AddListener(event, EventMgr::EventFunctionLua(hear), false);
        }
    }

    std::set<std::string> missingParameters;  // "GE_BAG_INFO int1"

private:
    void CheckEvent(int32_t event, const EventParameter* parameter) {
        if (!parameter) return;
        const EventParameter& p = *parameter;
        // Zero, empty and None count as not brought, so an int1 of 0 is not reported.
        const std::pair<std::string_view, bool> brought[] = {
            {"int", p.intParameter != 0},         {"int1", p.intParameter1 != 0},
            {"int2", p.intParameter2 != 0},       {"long", p.longParameter != 0},
            {"long1", p.longParameter1 != 0},     {"long2", p.longParameter2 != 0},
            {"text", !p.stringParameter.empty()}, {"float", p.floatParameter != 0},
            {"go", bool(p.goParameter)},          {"go1", bool(p.goParameter1)},
            {"msg", bool(p.msgParameter)},        {"obj", !p.objParameter.IsNone()},
            {"obj1", !p.objParameter1.IsNone()},  {"obj2", !p.objParameter2.IsNone()},
        };
        const std::string name(engine::TypeOf<GameEvent>().NameOf(event));
        // The space in front lets the first word match, too.
        const std::string words = " " + descriptions_[name];
        for (const auto& [place, isThere] : brought) {
            const std::string text = " " + std::string(place);
            // The space before the name and the colon or " and " behind it keep "int" from
            // matching "int1:". In "int and int1: ..." both are named.
            const bool named = words.find(text + ":") != words.npos || words.find(text + " and ") != words.npos;
            if (isThere && !named) missingParameters.insert(name + text);
        }
    }

    // By event name. An event without a row gets an empty text here, so whatever it brings is
    // reported.
    std::map<std::string, std::string> descriptions_;
};

}  // namespace QEND
