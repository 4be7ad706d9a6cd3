// Records of the files below "Data/MapData/", which say what stands on a map.
#pragma once

#include "config/DataFields.h"

namespace QEND {

enum EntityConfigType : int32_t {
    ECT_MONSTER = 0,
    ECT_NPC = 1,
    ECT_COLLECTION = 2,
    ECT_PORTAL = 3,
    ECT_BIRTH = 4,
    ECT_WAYPOINT = 5
};

struct SceneEntityConfig : engine::Record {
    static DataFields<SceneEntityConfig> Fields();

    int32_t configID = 0;  // its row in the table of its kind
    int32_t modelID = 0;
    int32_t waveSeq = 0;
    engine::Vec3 position;
    int32_t index = 0;
    std::optional<std::vector<int32_t>> neighbours;  // for a way point: the indices of those to which it leads
};

struct SceneEntitySet : engine::Record {
    static DataFields<SceneEntitySet> Fields();

    EntityConfigType type = ECT_MONSTER;
    std::vector<engine::Ptr<SceneEntityConfig>> entityList;
};

struct SpawnMonster : engine::Record {
    static DataFields<SpawnMonster> Fields();

    int32_t mapID = 0;
    int32_t resID = 0;
    engine::Vec3 pos;
    engine::Vec3 angle;
    int32_t waveSequence = 0;
    bool bIsPatrol = false;
    std::optional<std::vector<engine::Vec3>> patrolPathList;
    std::optional<std::string> strAssertPath;
    bool enable = false;
    std::optional<std::string> strEnterAction;
};

struct SpawnPlayer : engine::Record {
    static DataFields<SpawnPlayer> Fields();

    engine::Vec3 pos;
    engine::Vec3 angle;
};

// A rectangle on the ground, its borders included.
struct OneZoneData : engine::Record {
    static DataFields<OneZoneData> Fields();

    int32_t zoneID = 0;
    int32_t doorID = 0;
    engine::Vec3 startPos;
    engine::Vec3 endPos;
};

struct MapZoneDesc : engine::Record {
    static DataFields<MapZoneDesc> Fields();

    int32_t mapID = 0;
    std::vector<engine::Ptr<OneZoneData>> zoneList;
};

}  // namespace QEND
