#include "server/WorldData.h"

#include <algorithm>
#include <stdexcept>

#include "engine/io/Files.h"
#include "engine/text/Json.h"
#include "engine/text/Numbers.h"
#include "engine/type/Type.h"

namespace sample {
namespace {

using engine::Json;

[[noreturn]] void Refuse(const Json& where, const std::string& what) {
    throw std::runtime_error("line " + std::to_string(where.Line()) + ": " + what);
}

template <class E>
E Named(const std::string& name, const Json& where) {
    auto number = engine::TypeOf<E>().NumberOf(name);
    if (!number) Refuse(where, "there is no " + name);
    return static_cast<E>(*number);
}

bool IsOneOf(QEND::EnEntType kind, std::initializer_list<QEND::EnEntType> kinds) {
    return std::ranges::find(kinds, kind) != kinds.end();
}

template <class T>
std::map<int32_t, T> ReadNumbered(const Json& json, T (*read)(const Json&)) {
    std::map<int32_t, T> all;
    for (const auto& [name, value] : json.Members()) all[engine::Parse<int32_t>(name)] = read(value);
    return all;
}

MonsterData ReadMonster(const Json& json) {
    return {json.At("hp").Number(), static_cast<float>(json.At("speed").Number() * 0.001)};
}

MapData ReadMap(const Json& json, const WorldData& world) {
    auto id = static_cast<int32_t>(json.At("id").Int());
    MapData map{ReadPlace(json, id, "start"), static_cast<int32_t>(json.Int("activity", 0)), {}};
    for (const Json& item : json.At("things").Items()) {
        ThingData thing{Named<QEND::EnEntType>(item.At("kind").Text(), item),
                        static_cast<int32_t>(item.At("config").Int()),
                        ReadPlace(item, id, "at"),
                        static_cast<int32_t>(item.Int("count", 1)),
                        static_cast<float>(item.Number("spread", 0)),
                        {}};
        if (!IsOneOf(thing.kind, {QEND::EnEntType_Monster, QEND::EnEntType_NPC, QEND::EnEntType_StaticObj,
                                  QEND::EnEntType_GatherObj}))
            Refuse(item, "no map holds a " + item.At("kind").Text());
        if (thing.kind == QEND::EnEntType_Monster && !world.monsters.contains(thing.config))
            Refuse(item, "there is no monster " + std::to_string(thing.config));
        if (const Json* to = item.Find("to"))
            thing.to = ReadPlace(*to, static_cast<int32_t>(to->At("map").Int()), "at");
        map.things.push_back(std::move(thing));
    }
    return map;
}

GrowthData ReadGrowth(const Json& json) {
    GrowthData growth{static_cast<int32_t>(json.At("worldLevel").Int()),
                      json.At("experience").Number(),
                      {},
                      ReadAttributes(json.At("gains"))};
    for (const Json& next : json.At("next").Items()) growth.next.push_back(next.Number());
    return growth;
}

template <class F>
void ReadFile(const std::string& path, F&& read) {
    try {
        read(Json::ParseContent(engine::files::ReadText(path)));
    } catch (const std::exception& failure) {
        throw std::runtime_error(path + ": " + failure.what());
    }
}

}  // namespace

Place ReadPlace(const Json& json, int32_t map, const char* position) {
    const auto& at = json.At(position).Items();
    if (at.size() != 2) Refuse(json, std::string(position) + " needs two numbers");
    return {map,
            {static_cast<float>(at[0].Number()), static_cast<float>(at[1].Number())},
            static_cast<float>(json.Number("facing", 0))};
}

Attributes ReadAttributes(const Json& json) {
    Attributes attributes;
    for (const auto& [name, value] : json.Members()) attributes[Named<QEND::EStatType>(name, value)] = value.Number();
    return attributes;
}

WorldData WorldData::Read(const std::string& folder) {
    WorldData world;
    ReadFile(folder + "/jobs.json", [&](const Json& json) { world.jobs = ReadNumbered(json, ReadAttributes); });
    ReadFile(folder + "/growth.json", [&](const Json& json) { world.growth = ReadGrowth(json); });
    ReadFile(folder + "/monsters.json", [&](const Json& json) { world.monsters = ReadNumbered(json, ReadMonster); });
    ReadFile(folder + "/maps.json", [&](const Json& json) {
        for (const Json& map : json.Items()) world.maps.push_back(ReadMap(map, world));
        if (world.maps.empty()) Refuse(json, "a world needs a map");
        for (const MapData& map : world.maps) {
            for (const ThingData& thing : map.things) {
                if (thing.to && !world.FindMap(thing.to->map))
                    Refuse(json, "a portal leads to the missing map " + std::to_string(thing.to->map));
            }
        }
    });
    return world;
}

const MapData* WorldData::FindMap(int32_t id) const {
    auto found = std::ranges::find(maps, id, [](const MapData& map) { return map.start.map; });
    return found == maps.end() ? nullptr : &*found;
}

}  // namespace sample
