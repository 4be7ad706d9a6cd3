// The names of events for statistics, in the player's language. Only scripts use them, and may change them.
#pragma once

#include <map>
#include <string>

#include "engine/object/Runtime.h"

namespace QEND {

class DataEvent {
public:
    static void Describe(engine::Type<DataEvent>& type);
    DataEvent();

    std::string DE_LAST_ENTER_SCENE, DE_COUNT_FICTITIOUS_COIN, DE_YUANBAO, DE_TILI, DE_JINLI, DE_GOLD,
        DE_KOF_1V1_FINISH, DE_KOF_3V3_FINISH;
    std::map<int32_t, std::string> m_ItemType;
};

// Empty: it exists only because scripts may ask for it.
class ServerList : public engine::Record {
public:
    static void Describe(engine::Type<ServerList>& type) { type.StaticProperties<&ServerList::Instance>(); }
    static ServerList& Instance() { return engine::Shared<ServerList>(); }
};

}  // namespace QEND
