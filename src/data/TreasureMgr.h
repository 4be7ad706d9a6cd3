// The treasures of the pavilion: how much the main player has handed in for each, and whether he can hand in more.
#pragma once

#include "config/ConfigTables.h"
#include "data/DataMgr.h"
#include "net/msg/Dungeon.h"

namespace QEND {

class TreasureMgr : public DataMgr<TreasureMgr> {
public:
    using Treasure = engine::Ptr<MsgData_sZhenBaoGeList>;

    static void Describe(engine::Type<TreasureMgr>& type);

    void RegisterNetMsg();

    engine::OrderedMap<int32_t, Treasure> list;
    engine::OrderedMap<int32_t, std::vector<int32_t>> mapIdsList;  // the treasures of each map of the pavilion
    int64_t Power = 0;

    // Returns null before the server has told of the treasure.
    Treasure GetCurMsg(int32_t id) const { return Lookup(list, id); }
    // Returns the treasures of a map; nothing for an unknown one.
    std::optional<std::vector<int32_t>> GetCurMapInfo(int32_t zhenbaoMapId);
    bool IsHaveSubmitItem(int32_t mapId);

    // Hands in items for all treasures of a map.
    void Send_CS_ZhenBaoGeSubmit(int32_t mapId);
    void Send_CS_ZhenBaoGeSpeItem(int32_t id, int32_t itemId);

    void OnZhenBaoGe(MsgData_sZhenBaoGe& msg);
};

}  // namespace QEND
