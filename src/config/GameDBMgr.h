// The data files of skills and maps. Skills are read when this component is made, maps when they are first asked for.
// Reached through CoreEntry::gGameDBMgr; runs in fight mode only, but answers always.
//
// Rows are handed out as they are kept. A broken one is logged and passed over.
#pragma once

#include <array>
#include <unordered_map>

#include "config/MapDescs.h"
#include "config/SkillDescs.h"
#include "engine/object/Component.h"

namespace QEND {

class GameDBMgr : public engine::Component {
public:
    static void Describe(engine::Type<GameDBMgr>& type);

    // The one that read its files last.
    static engine::Ref<GameDBMgr> instance();

    // --- Skills

    // Reads the skill files anew. The argument is only logged.
    void loadDatas(float timeScal);
    // A missing file takes a frame; then the next one follows.
    engine::Task loadFiles(float timeScal);

    engine::Ptr<SkillClassDisplayDesc> GetSkillClassDisplayDesc(int32_t skillID) const;
    // What is cast when `dstSkillID` follows `srcSkillID`: where there are several, by their order or by chance.
    engine::Ptr<ComposeSkillDesc> GetComposeSkillDesc(int32_t srcSkillID, int32_t dstSkillID);
    // Puts the one that was cast behind the others of its pair.
    void SetComposeSkillOrder(int32_t srcSkillID, int32_t dstSkillID, int32_t composeSkillID);
    void ResetComposeSkillOrder(int32_t dstSkillID);
    // -1 when nothing takes its place.
    int32_t GetChangeSkillID(int32_t srcSkillID, int32_t changeType) const;
    engine::Ptr<SkillBehitDisplayDesc> GetSkillBehitDisplayDesc(int32_t weight, int32_t body) const;
    std::vector<int32_t> GetDefaultLearnSkill(int32_t resID) const;

    static int32_t HashCodeForShort2(int16_t value1, int16_t value2, int16_t factor) {
        return value1 * factor + value2;
    }
    // A row of SkillClassDisplayDesc. Throws ParseError.
    static engine::Ptr<SkillClassDisplayDesc> ReadDisplay(const engine::XmlElement& row);
    // What all cells have in common: their template, and their place in the skill's stages.
    static void DoSkillCellData(const engine::Ptr<ISkillCellData>& cell, const engine::XmlElement& element,
                                SkillClassDisplayDesc& desc);
    // Leaves the flag as it is when there is no such attribute.
    static void ParseBoolFromInt(const engine::XmlElement& element, std::string_view attribute, bool& flag);

    // --- Maps

    using EntitySets = std::optional<std::vector<engine::Ptr<SceneEntitySet>>>;
    // None for a map without a file.
    const EntitySets& GetEnityConfigInfo(int32_t mapID);
    std::vector<engine::Ptr<SpawnMonster>> GetSpawnMonsterInfo(int32_t id);

    // Way points and the places where players appear. Done by itself when a map is entered.
    void loadWayPoints(int32_t mapID);
    const std::optional<std::vector<engine::Vec3>>& GetWayPoints() const { return mWayPoints; }
    void ClearSceneData();
    // None until a map has told it.
    engine::Ptr<SpawnPlayer> PlayerSpawnPoint() const { return m_playerSpawnPoint; }
    void SetPlayerSpawnPoint(engine::Ptr<SpawnPlayer> point) { m_playerSpawnPoint = std::move(point); }
    engine::Ptr<SpawnPlayer> EnemyPlayerSpawnPoint() const { return m_enemyPlayerSpawnPoint; }
    void SetEnemyPlayerSpawnPoint(engine::Ptr<SpawnPlayer> point) { m_enemyPlayerSpawnPoint = std::move(point); }

    // Where a player and two companions stand; all at the origin while there is no spawn point.
    using Formation = std::array<engine::Ptr<SpawnPlayer>, 3>;
    Formation GetSpawnPlayerPos() const;
    Formation GetSpawnChallengePlayerPos() const;
    Formation GetSpawnChallengePlayerPosEx() const;

    engine::Ptr<OneZoneData> GetAimPosZoneData(int32_t mapID, const engine::Vec3& position) const;
    engine::Ptr<OneZoneData> GetAimPosZoneData(int32_t mapID, int32_t zoneID) const;
    // -1 outside all zones.
    int32_t GetZoneIDByPos(int32_t mapID, const engine::Vec3& position) const;
    int32_t GetDoorIDOfZoneByPos(int32_t mapID, const engine::Vec3& position) const;

    // No file holds zones: scripts that use them put them here, by map.
    std::unordered_map<int32_t, engine::Ptr<MapZoneDesc>> m_mapZoneMap;
    std::vector<engine::Ptr<SpawnPlayer>> OtherPlayerSpawnPointList;

    // Whether skills can have a part that is written so.
    static bool IsSkillPart(std::string_view element);

    void OnCreated() override { loadDatas(0); }
    void OnLevelLoaded() override;

private:
    void AddDisplay(const engine::XmlElement& row);
    void AddCompose(const engine::XmlElement& row);
    void AddChange(const engine::XmlElement& row);
    void AddBehit(const engine::XmlElement& row);

    std::unordered_map<int32_t, engine::Ptr<SkillClassDisplayDesc>> m_SkillClassDisplayDescMap;
    std::vector<engine::Ptr<ComposeSkillDesc>> m_composeSkillDescList;
    std::vector<engine::Ptr<ChangeSkillDesc>> m_changeSkillDescList;
    std::unordered_map<int32_t, engine::Ptr<SkillBehitDisplayDesc>> m_skillBehitDisplayMap;  // by weight and body

    std::unordered_map<int32_t, EntitySets> m_EnityConfigMap;
    std::unordered_map<int32_t, std::vector<engine::Ptr<SpawnMonster>>> m_spawnMonsterMap;
    std::optional<std::vector<engine::Vec3>> mWayPoints;
    engine::Ptr<SpawnPlayer> m_playerSpawnPoint;
    engine::Ptr<SpawnPlayer> m_enemyPlayerSpawnPoint;
    bool m_infoOfMap = false;  // the present map's file was read when it was entered
};

}  // namespace QEND
