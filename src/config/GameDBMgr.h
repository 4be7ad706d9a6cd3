// The data files of skills and maps. Skill files are read when this component is created, those of a map when somebody
// first asks for them. Reached through CoreEntry::gGameDBMgr. The component is enabled in fight mode only (in maps),
// but its functions can be called at any time.
//
// Rows are returned as they are kept, not as copies. A broken row is logged and left out.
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

    // Returns the component that has read its files last.
    static engine::Ref<GameDBMgr> instance();

    // --- Skills

    // Reads the skill files again. The argument is only logged.
    void loadDatas(float timeScal);
    // Reads the four skill files. After a missing one it waits for the next frame before it goes on.
    engine::Task loadFiles(float timeScal);

    engine::Ptr<SkillClassDisplayDesc> GetSkillClassDisplayDesc(int32_t skillID) const;
    // Returns what is cast instead when `dstSkillID` follows `srcSkillID`; null for nothing else. If there are several
    // rows, their order or chance decides.
    engine::Ptr<ComposeSkillDesc> GetComposeSkillDesc(int32_t srcSkillID, int32_t dstSkillID);
    // After this skill was cast, puts it behind the others of the same two skills.
    void SetComposeSkillOrder(int32_t srcSkillID, int32_t dstSkillID, int32_t composeSkillID);
    // Sets the order of all rows for this second skill back to that of the file.
    void ResetComposeSkillOrder(int32_t dstSkillID);
    // Returns the skill that is cast instead; -1 when there is none.
    int32_t GetChangeSkillID(int32_t srcSkillID, int32_t changeType) const;
    engine::Ptr<SkillBehitDisplayDesc> GetSkillBehitDisplayDesc(int32_t weight, int32_t body) const;
    std::vector<int32_t> GetDefaultLearnSkill(int32_t resID) const;

    static int32_t HashCodeForShort2(int16_t value1, int16_t value2, int16_t factor) {
        return value1 * factor + value2;
    }
    // A row of SkillClassDisplayDesc. Throws ParseError.
    static engine::Ptr<SkillClassDisplayDesc> ReadSkillDisplay(const engine::XmlElement& row);
    // Reads the template's path and the stage, which all cells have, and adds the cell to the skill's stage.
    static void DoSkillCellData(const engine::Ptr<ISkillCellData>& cell, const engine::XmlElement& element,
                                SkillClassDisplayDesc& desc);
    // Reads a whole number as a flag. Leaves the flag as it is when there is no such attribute.
    static void ParseBoolFromInt(const engine::XmlElement& element, std::string_view attribute, bool& flag);

    // --- Maps

    using EntitySets = std::optional<std::vector<engine::Ptr<SceneEntitySet>>>;
    // Returns what is placed on a map, by kinds; nothing for a map without a file.
    const EntitySets& GetEnityConfigInfo(int32_t mapID);
    std::vector<engine::Ptr<SpawnMonster>> GetSpawnMonsterInfo(int32_t id);

    // Reads the way points of a map, and the places where players appear. This happens by itself when a map is entered.
    void loadWayPoints(int32_t mapID);
    const std::optional<std::vector<engine::Vec3>>& GetWayPoints() const { return mWayPoints; }
    // Forgets the way points and the player's place.
    void ClearSceneData();
    // Returns the place where the player appears; null until a map's file has been read.
    engine::Ptr<SpawnPlayer> PlayerSpawnPoint() const { return m_playerSpawnPoint; }
    void SetPlayerSpawnPoint(engine::Ptr<SpawnPlayer> point) { m_playerSpawnPoint = std::move(point); }
    engine::Ptr<SpawnPlayer> EnemyPlayerSpawnPoint() const { return m_enemyPlayerSpawnPoint; }
    void SetEnemyPlayerSpawnPoint(engine::Ptr<SpawnPlayer> point) { m_enemyPlayerSpawnPoint = std::move(point); }

    using Formation = std::array<engine::Ptr<SpawnPlayer>, 3>;
    // Returns the places of the player and two companions. All are at the origin while there is no spawn point.
    Formation GetSpawnPlayerPos() const;
    // Returns the places of the opponent and two companions. All are at the origin while he has no spawn point.
    Formation GetSpawnChallengePlayerPos() const;
    // Returns the places of the opponent and two companions, as GetSpawnChallengePlayerPos does, but in one row and
    // further apart.
    Formation GetSpawnChallengePlayerPosEx() const;

    // Returns the zone at this position; null outside of all zones.
    engine::Ptr<OneZoneData> GetAimPosZoneData(int32_t mapID, const engine::Vec3& position) const;
    // Returns the zone with this id; null when there is none.
    engine::Ptr<OneZoneData> GetAimPosZoneData(int32_t mapID, int32_t zoneID) const;
    // Returns the zone at this position; -1 outside of all zones.
    int32_t GetZoneIDByPos(int32_t mapID, const engine::Vec3& position) const;
    // Returns the door of the zone at this position; -1 outside of all zones.
    int32_t GetDoorIDOfZoneByPos(int32_t mapID, const engine::Vec3& position) const;

    // The zones of the maps. No file has any: scripts that use zones put them here.
    std::unordered_map<int32_t, engine::Ptr<MapZoneDesc>> m_mapZoneMap;
    std::vector<engine::Ptr<SpawnPlayer>> OtherPlayerSpawnPointList;

    // Returns whether an element of this name may stand in a skill's row of the file "SkillClassDisplayDesc".
    static bool IsPartOfSkillRow(std::string_view element);

    void OnCreated() override { loadDatas(0); }
    void OnLevelLoaded() override;

private:
    void AddSkillDisplay(const engine::XmlElement& row);
    void AddComposeSkill(const engine::XmlElement& row);
    void AddChangeSkill(const engine::XmlElement& row);
    void AddSkillBehitDisplay(const engine::XmlElement& row);

    std::unordered_map<int32_t, engine::Ptr<SkillClassDisplayDesc>> m_SkillClassDisplayDescMap;
    std::vector<engine::Ptr<ComposeSkillDesc>> m_composeSkillDescList;
    std::vector<engine::Ptr<ChangeSkillDesc>> m_changeSkillDescList;
    std::unordered_map<int32_t, engine::Ptr<SkillBehitDisplayDesc>> m_skillBehitDisplayMap;  // by weight and body

    std::unordered_map<int32_t, EntitySets> m_EnityConfigMap;
    std::unordered_map<int32_t, std::vector<engine::Ptr<SpawnMonster>>> m_spawnMonsterMap;
    std::optional<std::vector<engine::Vec3>> mWayPoints;
    engine::Ptr<SpawnPlayer> m_playerSpawnPoint;
    engine::Ptr<SpawnPlayer> m_enemyPlayerSpawnPoint;
    bool m_isMapInfoRead = false;  // true: OnLevelLoaded has read the file of the present map
};

}  // namespace QEND
