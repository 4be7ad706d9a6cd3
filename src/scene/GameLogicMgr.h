// The logic of the stage being played: how the player leaves one map and arrives in the next, pause and resume, the
// kind of fight between players. Its frames run in fight mode only; reached through CoreEntry::gGameMgr.
#pragma once

#include <bitset>

#include "config/MapDescs.h"
#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "engine/object/SceneObject.h"
#include "scene/WaveTriggerDesc.h"

namespace QEND {

class ActorObj;

class GameLogicMgr : public engine::Component {
public:
    static void Describe(engine::Type<GameLogicMgr>& type);

    bool m_bScaleTime = false;  // for testers: everything runs at a fifth of its speed

    float SoundVolume() const;
    void SetSoundVolume(float volume);
    void Init() {}  // for scripts
    // The monsters stand still as well.
    void pauseGame();
    void pauseAllMonsterAction();
    void resumeGame();
    // Pauses the fight for as long as somebody keeps what this gives.
    std::shared_ptr<void> Pause();
    // The camera shows the boss of this configuration and goes back to the player. To be started on a component.
    engine::Task OnBossEnter(int32_t resID);
    // The first boss of the map, or none.
    ActorObj* GetBossActorBase() const;
    engine::SceneObject* GetBossActorObject() const;
    // Of the monsters who are the player's enemies, bosses and machines among them.
    bool HasMonsters() const;
    bool IsMonsterAllDeath() const;
    // All monsters fall where they stand.
    void PlayAllMonsterDeathAction();
    PVP_TYPE PvpType() const { return CurrentMap::Instance().PvpType; }
    void SetPvpType(PVP_TYPE type) { CurrentMap::Instance().PvpType = type; }
    bool IsPvpState() const { return CurrentMap::Instance().IsPvpState(); }
    // The map before this one; 0 when it is the first since the role selection.
    int32_t PreSceneId() const { return preSceneId; }
    // The "type" of the map's row; 0 in the first map.
    int32_t GetCurSceneType() const;

    // The player leaves his map, with an effect and a pause, and then enters the next one.
    engine::Task DoEnterScene();
    // The effect with which he arrives.
    engine::Task LoadInterChuanSongEffect();
    engine::Task WaitingForRemotePlayers();
    // To the login, once the frame with its dialogs is over.
    engine::Task DelayExit();

    // Waves of monsters, of which the next may wait for the player in a zone of its map: SceneMgr::curOpenZoneID among
    // those that GameDBMgr has for this group.
    int32_t CurMonsterGroupId() const { return m_curMonsterGroupId; }
    void SetCurMonsterGroupId(int32_t group) { m_curMonsterGroupId = group; }
    int32_t CurMonsterWaveSeq() const { return m_curMonsterWaveSeq; }
    void SetCurMonsterWaveSeq(int32_t wave);
    WTC_TYPE GetNextWaveTrigType() const;
    void LoadMonster();
    void TriggerNextWave();
    void DelaySpawnMonster();
    // The monsters of a wave that come one by one. The server sends them; this is the order for those who ask.
    using SpawnMonsters = std::vector<engine::Ptr<QEND::SpawnMonster>>;
    SpawnMonsters m_TurbulenceSpawnMonsters;
    void TurbulenceSpawnMonster();
    // Of the present group, in a zone of it.
    SpawnMonsters GetWaveSpawnMonsters(int32_t zoneID, int32_t waveSeq) const;
    static engine::Ptr<QEND::SpawnMonster> GetRandomSpawnMonster(const SpawnMonsters& monsters);
    bool m_isLoadZone = true;                         // only those of the open zone
    engine::Ref<engine::SceneObject> m_CheckZoneObj;  // who has to walk into the zone; none: the player
    // Shows or hides the arrow that leads there.
    static void SetMonsterTips(bool bA);

    // What the scripts still ask: nothing of it is decided here any more.
    int32_t GetCurSceneTaskType() const { return 0; }
    int32_t GetWaveMonsterCount() const { return 0; }
    int32_t CalculateMonstersNum() const { return 0; }
    int32_t GuidScence() const { return 0; }
    void AddObj(engine::SceneObject* object, ActorObj* actor) { (void)object, (void)actor; }
    void RemoveObj(engine::SceneObject* object, ActorObj* actor) { (void)object, (void)actor; }
    void SendFunbenFinsh() {}  // for scripts
    void SendJiaoyanData() {}  // for scripts
    static bool checkValid(engine::SceneObject* target) { return (void)target, true; }
    // Monsters come from the server alone.
    bool SpawnMonster(int32_t resID, const engine::Vec3& position, engine::Ref<engine::SceneObject>& obj, bool isNpc);
    engine::SceneObject* SpawnActor(const engine::Ptr<QEND::SpawnMonster>&) { return nullptr; }
    engine::Ptr<QEND::SpawnMonster> GetNeedSupplyMonsters(const SpawnMonsters&) const { return nullptr; }
    bool IsLoopMonsterAllDeath() const { return true; }
    bool IsOpenZoneFinalWaveMonster() const { return false; }
    void OnAfterLoadScene(int32_t mapID) { (void)mapID; }
    void Send_ALLMONSTER_DEATH();
    // For testers: shows or hides all bodies and effects.
    void RenderMeshSwith();
    void ConnectTimeOut();
    static void actorGameObjectListNullError(int32_t index);

    void OnCreated() override;
    void OnFrame() override;

private:
    void EventFunction(GameEvent ge, EventParameter* parameter);
    static void HideJoystick(bool hide);
    void OnExitFuBen(GameEvent ge, EventParameter* parameter);
    void OnLoadingEnd(GameEvent ge, EventParameter* parameter);
    void OnEventConnectStart(GameEvent ge, EventParameter* parameter);
    void OnEventConnectSuccess(GameEvent ge, EventParameter* parameter);
    void OnServerPushItemData(GameEvent ge, EventParameter* parameter);
    void PressSkillKeys();
    void CheckZone();
    static void DescribeWaves(engine::Type<GameLogicMgr>& type);
    void LeftToTheServer() {}  // for scripts
    static bool& bShowMesh();

    int32_t preSceneId = 0;
    std::bitset<5> m_skillKeys;  // those that are held
    engine::Task m_leaving;
    int32_t m_curMonsterGroupId = 0, m_curMonsterWaveSeq = 0;
    engine::Ptr<WaveTriggerDesc> m_curWaveTriggerInfo = engine::New<WaveTriggerDesc>();
    bool m_bNeedCheckZone = false;  // the next wave waits for the player in its zone
};

}  // namespace QEND
