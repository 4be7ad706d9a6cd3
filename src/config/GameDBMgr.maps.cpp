// The part of GameDBMgr that reads the maps' files.
#include "config/GameDBMgr.h"
#include "config/XmlData.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/Log.h"
#include "engine/base/Find.h"
#include "engine/text/ParseError.h"
#include "engine/text/Text.h"
#include "res/ResourceLoader.h"

namespace QEND {

using engine::Ptr;
using engine::Vec3;
using engine::XmlElement;

namespace {

// GetEnityConfigInfo compares these names with the groups below <First>, letter by letter. A group
// whose name isn't listed here is skipped without a log.
constexpr std::pair<std::string_view, EntityConfigType> entityKinds[] = {
    {"monster", ECT_MONSTER}, {"npc", ECT_NPC},     {"collection", ECT_COLLECTION},
    {"portal", ECT_PORTAL},   {"birth", ECT_BIRTH}, {"point", ECT_WAYPOINT},
};

// Neither path has an extension: map 12 gives "Data/MapData/12" here and "Data/MapData/12_Info"
// from InfoFile.
std::string MapFile(int32_t id) { return "Data/MapData/" + std::to_string(id); }
std::string InfoFile(int32_t id) { return MapFile(id) + "_Info"; }

// "3,5" gives {3, 5}. An empty text returns early, so that Parse never sees it.
std::vector<int32_t> ReadIndices(const std::string& text) {
    std::vector<int32_t> indices;
    if (text.empty()) return indices;
    for (std::string_view index : engine::Split(text, ',')) indices.push_back(engine::Parse<int32_t>(index));
    return indices;
}

}  // namespace

// --- Files

const GameDBMgr::EntitySets& GameDBMgr::GetEnityConfigInfo(int32_t mapID) {
    // The result refers to the entry in the map. Entries of an unordered_map stay in place when
    // others are added, so it remains valid while further maps are loaded.
    if (auto loaded = m_EnityConfigMap.find(mapID); loaded != m_EnityConfigMap.end()) return loaded->second;
    static const EntitySets none;
    std::string file = MapFile(mapID);
    XmlData data;
    if (!data.OpenXml(file)) {
        log::Error("Can not load map data. path:{0}", file);
        return none;
    }
    // From here on the map counts as loaded, and later calls no longer open the file, even if no
    // set is added. A file that couldn't be opened leaves no entry, so the next call tries again.
    auto& sets = m_EnityConfigMap[mapID].emplace();
    XmlElement first = data.ReadNode("First");
    if (!first) log::Error(file + ": <First> is missing");
    for (const auto& group : first.Children()) {
        auto kind = std::ranges::find(entityKinds, group.Name(), &std::pair<std::string_view, EntityConfigType>::first);
        if (kind == std::end(entityKinds)) continue;
        // Each group gets a set of its own: two groups of the same name become two sets of the
        // same type.
        auto set = sets.emplace_back(engine::New<SceneEntitySet>());
        set->type = kind->second;
        ForEachXmlRowOrLog(file + " " + group.Name(), group.Children(), [&](const XmlElement& row) {
            auto entity = engine::New<SceneEntityConfig>();
            ReadRecord(*entity, row);
            // Other kinds keep no value here, which differs from a way point with an empty list.
            // The entity joins the set only after this, so a row that throws leaves nothing
            // behind.
            if (set->type == ECT_WAYPOINT) entity->neighbours = ReadIndices(row.Text("pointRalations"));
            set->entityList.push_back(std::move(entity));
        });
    }
    return m_EnityConfigMap[mapID];
}

std::vector<Ptr<SpawnMonster>> GameDBMgr::GetSpawnMonsterInfo(int32_t id) {
    // The list is copied for the caller, but its monsters are shared with the kept one.
    if (auto loaded = m_spawnMonsterMap.find(id); loaded != m_spawnMonsterMap.end()) return loaded->second;
    std::string file = MapFile(id);
    XmlData data;
    if (!data.OpenXml(file)) return {};
    auto& monsters = m_spawnMonsterMap[id];
    ForEachXmlRowOrLog(file, data.ReadAll(), [&](const XmlElement& row) {
        auto monster = engine::New<SpawnMonster>();
        ReadRecord(*monster, row);
        // Set after ReadRecord, so the id that was asked for is the one that counts.
        monster->mapID = id;
        monsters.push_back(std::move(monster));
    });
    return monsters;
}

void GameDBMgr::loadWayPoints(int32_t mapID) {
    OtherPlayerSpawnPointList.clear();
    m_playerSpawnPoint = engine::New<SpawnPlayer>();
    // Marks the points as loaded by a caller. OnLevelLoaded sets the flag again after its own
    // call, and so clears only what it has loaded itself.
    m_isMapInfoRead = false;
    std::string file = InfoFile(mapID);
    XmlData data;
    if (!data.OpenXml(file)) return;

    auto rows = data.ReadAll();
    // Leaves room for gaps in the numbering: 10 rows of whatever kind allow the indices 0 to 19,
    // and 20 is refused below.
    std::vector<Vec3> points(rows.size() * 2);
    ForEachXmlRowOrLog(file, rows, [&](const XmlElement& row) {
        std::string kind = row.Text("typeName");
        if (kind == "WayPoint") {
            int32_t index = 0;
            Vec3 point;
            ReadField(index, row, "index", AttributeRule::Required);
            ReadField(point, row, "x", AttributeRule::Required);
            // The test for negative values comes first, because the cast would turn them into huge
            // ones. Throwing drops this row alone.
            if (index < 0 || static_cast<size_t>(index) >= points.size())
                throw engine::ParseError("index " + std::to_string(index) + " is out of range");
            // When two rows have the same index, the later one wins.
            points[index] = point;
        } else if (kind == "PlayerSpawnPoint") {
            ReadField(m_playerSpawnPoint, row, {}, AttributeRule::Required);
        } else if (kind == "TargetPlayerSpawnPoint") {
            ReadField(m_enemyPlayerSpawnPoint, row, {}, AttributeRule::Required);
        } else if (kind == "OtherPlayerSpawnPoint") {
            ReadField(OtherPlayerSpawnPointList, row, {}, AttributeRule::Required);
        }
    });
    // The list is ordered by index, not by the order of rows. Closing the gaps shifts positions:
    // the indices 0, 2 and 5 end up at 0, 1 and 2.
    std::erase(points, Vec3());  // removes the places that no way point has filled
    mWayPoints = std::move(points);
}

void GameDBMgr::OnLevelLoaded() {
    // Few maps have this file, so a missing one isn't logged.
    int32_t map = CurrentMap::Instance().EnterMapId;
    if (map && CoreEntry::gResLoader()->LoadTextAsset(InfoFile(map), ResourceLoader::AssetType::Xml, true)) {
        loadWayPoints(map);
        // Must follow loadWayPoints, which sets the flag to false. Otherwise the points would
        // outlive a change to a map that has no such file.
        m_isMapInfoRead = true;
    } else if (std::exchange(m_isMapInfoRead, false)) {
        ClearSceneData();  // forgets the last map's points; those that a script has loaded stay
    }
}

void GameDBMgr::ClearSceneData() {
    // Leaves no value at all, which callers of GetWayPoints can tell from an empty list.
    mWayPoints.reset();
    m_playerSpawnPoint = nullptr;
}

// --- Formations

namespace {

// Returns three places: one `ahead` metres along z from the point, the others `distance` metres to the point's sides.
GameDBMgr::Formation FormationAround(const Ptr<SpawnPlayer>& point, float distance, float ahead) {
    // The records are new in each call, so changing a result doesn't move the spawn point.
    GameDBMgr::Formation formation = {engine::New<SpawnPlayer>(), engine::New<SpawnPlayer>(),
                                      engine::New<SpawnPlayer>()};
    if (!point) return formation;
    // The angle is in degrees around y. At 0 the side is +x; at 90 it is -z.
    float sideAngle = engine::ToRadians(point->angle.y + 90);
    Vec3 side = Vec3{std::sin(sideAngle), 0, std::cos(sideAngle)} * distance;
    // `ahead` follows the world's z axis, whatever the point's angle. With the point at (10, 0,
    // 10), angle 0, distance 3 and ahead 2, the places are (10, 0, 12), (7, 0, 10) and (13, 0,
    // 10).
    const Vec3 offsets[] = {{0, 0, ahead}, -side, side};
    for (size_t i = 0; i < formation.size(); ++i) {
        formation[i]->pos = point->pos + offsets[i];
        formation[i]->angle = point->angle;
    }
    return formation;
}

// Only logs and passes the pointer on. FormationAround handles null.
const Ptr<SpawnPlayer>& LogIfMissing(const Ptr<SpawnPlayer>& opponent) {
    if (!opponent) log::Error(" 对战地图没有 找到 敌方 出生点!!!!");
    return opponent;
}

}  // namespace

GameDBMgr::Formation GameDBMgr::GetSpawnPlayerPos() const {
    bool againstPlayers = CurrentMap::Instance().PvpType != PVP_TYPE_NOPE;
    bool wide = againstPlayers || CoreEntry::IsMobaGamePlay();
    // Against players the distance is 3 and the first place is moved by -2 along z. In a Moba game
    // without opponents it is 3 and 0, otherwise 2 and 0.
    return FormationAround(m_playerSpawnPoint, wide ? 3 : 2, againstPlayers ? -2 : 0);
}

GameDBMgr::Formation GameDBMgr::GetSpawnChallengePlayerPos() const {
    // The first place is moved by +2 along z, opposite to the -2 of GetSpawnPlayerPos.
    return FormationAround(LogIfMissing(m_enemyPlayerSpawnPoint), 3, 2);
}

GameDBMgr::Formation GameDBMgr::GetSpawnChallengePlayerPosEx() const {
    // With 0 ahead, all three stand in one line, 4 metres from one to the next and 8 between the
    // outer two.
    return FormationAround(LogIfMissing(m_enemyPlayerSpawnPoint), 4, 0);
}

// --- Zones

namespace {

template <class F>
Ptr<OneZoneData> FindZone(const std::unordered_map<int32_t, Ptr<MapZoneDesc>>& maps, int32_t mapID, F&& matches) {
    auto map = maps.find(mapID);
    if (map == maps.end() || !map->second) return nullptr;
    const auto& zones = map->second->zoneList;
    // Null zones are skipped before `matches` gets a reference. If several zones match, the first
    // in the list wins.
    return engine::FindIf(zones, [&](const auto& zone) { return zone && matches(*zone); });
}

}  // namespace

Ptr<OneZoneData> GameDBMgr::GetAimPosZoneData(int32_t mapID, const Vec3& position) const {
    return FindZone(m_mapZoneMap, mapID, [&](const OneZoneData& zone) {
        // The height y is ignored. startPos must hold the smaller x and z: with x from 10 to 0 no
        // position would match. On a border shared by two zones both match, and the order of the
        // list decides.
        return zone.startPos.x <= position.x && position.x <= zone.endPos.x && zone.startPos.z <= position.z &&
               position.z <= zone.endPos.z;
    });
}

Ptr<OneZoneData> GameDBMgr::GetAimPosZoneData(int32_t mapID, int32_t zoneID) const {
    return FindZone(m_mapZoneMap, mapID, [&](const OneZoneData& zone) { return zone.zoneID == zoneID; });
}

int32_t GameDBMgr::GetZoneIDByPos(int32_t mapID, const Vec3& position) const {
    auto zone = GetAimPosZoneData(mapID, position);
    return zone ? zone->zoneID : -1;
}

int32_t GameDBMgr::GetDoorIDOfZoneByPos(int32_t mapID, const Vec3& position) const {
    auto zone = GetAimPosZoneData(mapID, position);
    // A zone whose door was never set gives 0, the field's default, and not -1.
    return zone ? zone->doorID : -1;
}

}  // namespace QEND
