// What the sample world is made of, read once from the files in data/.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/text/Json.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace sample {

using Attributes = std::map<QEND::EStatType, double>;

// Positions are client x and z; a facing is a yaw in degrees.
struct Place {
    int32_t map = 0;
    engine::Vec2 at;
    float facing = 0;
};

Place ReadPlace(const engine::Json& json, int32_t map, const char* position = "at");
Attributes ReadAttributes(const engine::Json& json);

struct ThingData {
    QEND::EnEntType kind;
    int32_t config;
    Place at;
    int32_t count;
    float spread;
    std::optional<Place> to;  // where a portal leads
};

struct MapData {
    Place start;
    int32_t activity;  // 0 for the maps of the home server
    std::vector<ThingData> things;
};

struct MonsterData {
    double hp;
    float speed;  // client units a second
};

struct GrowthData {
    int32_t worldLevel;
    double experience;         // a second
    std::vector<double> next;  // what each level asks for, from the first on
    Attributes gains;          // with each new level
};

struct WorldData {
    // Fails with a text that names the file and the line.
    static WorldData Read(const std::string& folder);
    const MapData* FindMap(int32_t id) const;

    std::vector<MapData> maps;
    std::map<int32_t, MonsterData> monsters;
    std::map<int32_t, Attributes> jobs;
    GrowthData growth;
};

}  // namespace sample
