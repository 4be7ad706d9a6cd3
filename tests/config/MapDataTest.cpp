// The files of maps, where players appear, and zones.
#include "config/GameDBMgr.h"
#include "res/PackedContent.h"
#include "scene/GameLogicMgr.h"
#include "scene/MapMgr.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Optional;

// Checks what `GameDBMgr` reads from map files and what it answers about spawn points, way points
// and zones. `PackMapFile` has to come first in a test: it packs one map file, fetches the manager
// into `db` and clears the log, so that `Problems()` tells only of what follows. Entities and
// monsters are read when asked for, whereas way points and spawn points arrive with a change of
// scene, for the map in `EnterMapId`. Formations and zones are tested on points and areas that the
// test sets by hand.
class MapData : public PackedContent {
protected:
    void PackMapFile(const std::string& name, const std::string& rows) {
        std::vector<Text> files = {{"Data/MapData/" + name + ".xml", "<root>" + rows + "</root>"}};
        for (const char* file :
             {"SkillClassDisplayDesc", "ComposeSkillDesc", "ChangeSkillDesc", "SkillBehitDisplayDesc"})
            files.push_back({std::string("Data/skill/") + file + ".xml", "<root/>"});
        Pack(files);
        db = CoreEntry::gGameDBMgr();
        log.Take();
    }
    static std::string PointElement(const char* kind, const std::string& attributes) {
        return std::string("<a typeName=\"") + kind + "\" " + attributes + "/>";
    }
    static void ExpectPositions(const GameDBMgr::Formation& places, const std::array<Vec3, 3>& expected) {
        // Turning a formation by an angle leaves rounding errors, so places are compared by
        // distance and not for equality.
        for (size_t i = 0; i < 3; ++i) EXPECT_LT(Distance(places[i]->pos, expected[i]), 1e-4f) << i;
    }

    engine::Ref<GameDBMgr> db;
};

TEST_F(MapData, ReadsEntitiesByKind) {
    std::string entity = R"( modelId="5" wave_index="1" x="1" y="2" z="3" index="4")";
    // Only the exact names below <First> make a set: <other/> and the capitalised <Monster/> are
    // passed over, which leaves monster, npc and point.
    PackMapFile("100", "<other/><First><monster><a id=\"7\"" + entity + "/><b id=\"8\"/></monster><Monster/><npc/>" +
                           "<point><a id=\"0\" pointRalations=\"3,5\"" + entity + "/><a id=\"0\"" + entity +
                           "/></point></First>");
    const auto& sets = db->GetEnityConfigInfo(100);
    ASSERT_EQ(sets->size(), 3u);
    EXPECT_EQ(sets->at(0)->type, ECT_MONSTER);
    // The entry <b> lacks a `modelId`. It is left out and reported, while its neighbour is kept.
    ASSERT_EQ(sets->at(0)->entityList.size(), 1u);
    const SceneEntityConfig& monster = *sets->at(0)->entityList[0];
    EXPECT_EQ(monster.configID, 7);
    EXPECT_EQ(monster.position, (Vec3{1, 2, 3}));
    // Monsters have no list of neighbours at all. A point always has one, which is empty if
    // `pointRalations` is missing.
    EXPECT_EQ(monster.neighbours, std::nullopt);
    EXPECT_EQ(sets->at(1)->type, ECT_NPC);
    EXPECT_THAT(sets->at(2)->entityList.at(0)->neighbours, Optional(ElementsAre(3, 5)));
    EXPECT_THAT(sets->at(2)->entityList.at(1)->neighbours, Optional(IsEmpty()));
    EXPECT_THAT(Problems(), ElementsAre("E Data/MapData/100 monster: line 1: <b> modelId: missing"));
    // The same address means that the second call returns the stored result and does not read the
    // file again.
    EXPECT_EQ(&db->GetEnityConfigInfo(100), &sets);

    // A map without a file gives no result, and the second request must still report it.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(db->GetEnityConfigInfo(101), std::nullopt);
        EXPECT_THAT(Problems(), testing::Contains("E Can not load map data. path:Data/MapData/101"));
    }
}

TEST_F(MapData, ReadsSpawnedMonsters) {
    PackMapFile("9", R"(<a resid="5" x="1" y="2" z="3" angleX="0" angleY="90" angleZ="0" waveseq="2" enable="true"/>)");
    auto monsters = db->GetSpawnMonsterInfo(9);
    ASSERT_EQ(monsters.size(), 1u);
    EXPECT_EQ(monsters[0]->mapID, 9);
    EXPECT_EQ(monsters[0]->angle, (Vec3{0, 90, 0}));
    EXPECT_TRUE(monsters[0]->enable);
    EXPECT_EQ(db->GetSpawnMonsterInfo(9), monsters);
    EXPECT_THAT(db->GetSpawnMonsterInfo(8), IsEmpty());
}

TEST_F(MapData, ReadsWayPointsAndSpawnPoints) {
    const std::string attributes = R"(x="1" y="2" z="3" angleX="0" angleY="0" angleZ="0")";
    // The points are written out of order, and two have an index outside the accepted range.
    PackMapFile("7_Info", PointElement("WayPoint", R"(x="5" y="0" z="5" index="2")") +
                              PointElement("WayPoint", R"(x="0" y="0" z="0" index="1")") +
                              PointElement("WayPoint", R"(x="6" y="0" z="6" index="0")") +
                              PointElement("WayPoint", R"(x="1" y="0" z="1" index="16")") +
                              PointElement("WayPoint", R"(x="1" y="0" z="1" index="-1")") +
                              PointElement("PlayerSpawnPoint", attributes) +
                              PointElement("OtherPlayerSpawnPoint", attributes) + PointElement("Tree", ""));
    EXPECT_FALSE(db->PlayerSpawnPoint());
    // Set before the scene changes, because the points read with the new scene are those of this
    // map.
    MapMgr::Instance().EnterMapId = 7;
    runtime.SwitchScene("map", [] { return std::vector<engine::SceneObject*>(); });
    // The change is not finished when `SwitchScene` returns; two steps let it take place and the
    // points be read.
    runtime.Step(0.01);
    runtime.Step(0.01);
    // Sorted by index: 0 at (6, 0, 6), then 2 at (5, 0, 5). The point with index 1 lies at the
    // origin and is left out, as are 16 and -1, which are reported.
    EXPECT_THAT(db->GetWayPoints(), Optional(ElementsAre(Vec3{6, 0, 6}, Vec3{5, 0, 5})));
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("line 1: index 16"), HasSubstr("line 1: index -1")));
    EXPECT_EQ(db->PlayerSpawnPoint()->pos, (Vec3{1, 2, 3}));
    EXPECT_EQ(db->OtherPlayerSpawnPointList.size(), 1u);
    EXPECT_FALSE(db->EnemyPlayerSpawnPoint());

    // There is no file for map 8, so everything read for map 7 has to be gone afterwards.
    MapMgr::Instance().EnterMapId = 8;
    runtime.SwitchScene("other", [] { return std::vector<engine::SceneObject*>(); });
    runtime.Step(0.01);
    runtime.Step(0.01);
    EXPECT_FALSE(db->PlayerSpawnPoint()) << "another map's";
    EXPECT_EQ(db->GetWayPoints(), std::nullopt);

    // `EnterMapId` is still 8, so only this call can be the source of the way points, and they
    // must survive the change of scene.
    db->loadWayPoints(7);
    runtime.SwitchScene("third", [] { return std::vector<engine::SceneObject*>(); });
    runtime.Step(0.01);
    runtime.Step(0.01);
    EXPECT_TRUE(db->GetWayPoints()) << "a script has loaded them";
    EXPECT_THAT(Problems(), testing::SizeIs(2));
}

TEST_F(MapData, PlayersSpawnInFormation) {
    PackMapFile("1", "");
    // Without a spawn point all three places are the origin. Of the two calls, only the one for
    // the enemy side leaves a message.
    ExpectPositions(db->GetSpawnPlayerPos(), {});
    ExpectPositions(db->GetSpawnChallengePlayerPos(), {});
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("敌方")));

    auto point = engine::New<SpawnPlayer>();
    point->pos = {10, 0, 20};
    db->SetPlayerSpawnPoint(point);
    db->SetEnemyPlayerSpawnPoint(point);
    // The first player stands on the point and the others beside it, 2 to each side: x = 8 and 12.
    // A challenge moves the first 2 ahead in z and the others 3 aside; the Ex variant puts them 4
    // aside.
    ExpectPositions(db->GetSpawnPlayerPos(), {{{10, 0, 20}, {8, 0, 20}, {12, 0, 20}}});
    ExpectPositions(db->GetSpawnChallengePlayerPos(), {{{10, 0, 22}, {7, 0, 20}, {13, 0, 20}}});
    ExpectPositions(db->GetSpawnChallengePlayerPosEx(), {{{10, 0, 20}, {6, 0, 20}, {14, 0, 20}}});
    CoreEntry::gGameMgr()->SetPvpType(PVP_TYPE_ARENA);
    // In the arena the first player stands 2 behind the point. The second call must give the same
    // places, so the offsets may not be added to the stored point itself.
    for (int i = 0; i < 2; ++i) ExpectPositions(db->GetSpawnPlayerPos(), {{{10, 0, 18}, {7, 0, 20}, {13, 0, 20}}});
    CoreEntry::gGameMgr()->SetPvpType(PVP_TYPE_NOPE);
    point->angle = {0, 90, 0};
    // A quarter turn about y swings the sideways offsets into z: what was x - 2 becomes z + 2, and
    // x + 2 becomes z - 2.
    ExpectPositions(db->GetSpawnPlayerPos(), {{{10, 0, 20}, {10, 0, 22}, {10, 0, 18}}});
    EXPECT_EQ(db->GetSpawnPlayerPos()[1]->angle, point->angle);
}

TEST_F(MapData, FindsZonesByPosition) {
    PackMapFile("1", "");
    EXPECT_EQ(db->GetZoneIDByPos(1, {}), -1);
    auto map = engine::New<MapZoneDesc>();
    for (int32_t id : {1, 2}) {
        auto zone = map->zoneList.emplace_back(engine::New<OneZoneData>());
        zone->zoneID = id;
        zone->doorID = 10 * id;
        // Zone 1 covers x from 10 to 20 and zone 2 from 20 to 30, both with z from 0 to 5. Their
        // doors are 10 and 20.
        zone->startPos = {id * 10.0f, 0, 0};
        zone->endPos = {id * 10.0f + 10, 0, 5};
    }
    db->m_mapZoneMap[1] = map;
    // x = 20 lies in both zones and the first in the list wins. The height of 99 plays no part,
    // though both zones have y = 0.
    EXPECT_EQ(db->GetZoneIDByPos(1, {20, 99, 5}), 1) << "the border belongs to both";
    EXPECT_EQ(db->GetDoorIDOfZoneByPos(1, {21, 0, 0}), 20);
    // Just past the edge at z = 5 there is no zone, hence no door and -1.
    EXPECT_EQ(db->GetDoorIDOfZoneByPos(1, {21, 0, 5.5f}), -1);
    // The second argument is the zone's id, not its place in the list: id 2 is at index 1. An
    // unknown zone or an unknown map gives an empty result.
    EXPECT_EQ(db->GetAimPosZoneData(1, 2), map->zoneList[1]);
    EXPECT_FALSE(db->GetAimPosZoneData(1, 3));
    EXPECT_FALSE(db->GetAimPosZoneData(2, 1));
}

}  // namespace
}  // namespace QEND
