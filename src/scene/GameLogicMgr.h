// The logic of the map being played: how the player leaves one map and arrives in the next, pause and resume, the kind
// of fight between players. OnFrame runs in fight mode only. CoreEntry::gGameMgr returns this object.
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

    // The volume of the main player's own sounds, from 0 to 1.
    float SoundVolume() const;
    void SetSoundVolume(float mainPlayerVolume);
    void Init() {}  // for scripts
    // Stops the fight, and makes all monsters stand still.
    void pauseGame();
    void pauseAllMonsterAction();
    void resumeGame();
    // Pauses the fight for as long as the returned object exists, unless resumeGame() ends all pauses before.
    std::shared_ptr<void> PauseFightWhileHeld();
    // Moves the camera to the boss of this configuration, and then back to the player. Start the task on a component.
    engine::Task OnBossEnter(int32_t resID);
    // Returns the first boss of the map, or null.
    ActorObj* GetBossActorBase() const;
    engine::SceneObject* GetBossActorObject() const;
    // Returns whether there are enemies of the player among the monsters, bosses and machines; IsMonsterAllDeath,
    // whether all of these are dead.
    bool HasMonsters() const;
    bool IsMonsterAllDeath() const;
    // Makes all monsters fall dead where they stand.
    void PlayAllMonsterDeathAction();
    PVP_TYPE PvpType() const { return CurrentMap::Instance().PvpType; }
    void SetPvpType(PVP_TYPE mapPvpType) { CurrentMap::Instance().PvpType = mapPvpType; }
    bool IsPvpState() const { return CurrentMap::Instance().IsPvpState(); }
    // The id of the last map; 0 in the first map since the role selection.
    int32_t PreSceneId() const { return preSceneId; }
    // The "type" of the map's row; 0 for map 1.
    int32_t GetCurSceneType() const;

    // Leaves the map with an effect and a pause, and then enters the next one.
    engine::Task DoEnterScene();
    // Shows the effect with which the player arrives.
    engine::Task LoadInterChuanSongEffect();
    engine::Task WaitingForRemotePlayers();
    // Goes to the login in the next frame, once the dialogs of this one are done.
    engine::Task DelayExit();

    // The group whose monsters come in waves. They stand in the zone SceneMgr::curOpenZoneID, one of those that
    // GameDBMgr has for the group. The next wave may wait until the player walks into the area of
    // `m_curWaveTriggerInfo`.
    int32_t CurMonsterGroupId() const { return m_curMonsterGroupId; }
    void SetCurMonsterGroupId(int32_t group) { m_curMonsterGroupId = group; }
    int32_t CurMonsterWaveSeq() const { return m_curMonsterWaveSeq; }
    void SetCurMonsterWaveSeq(int32_t wave);  // raises GE_FuBen_WaveChange if the wave is another one
    WTC_TYPE GetNextWaveTrigType() const;
    // Begins the wave: raises its events and prepares the next one. The monsters themselves come from the server.
    void LoadMonster();
    void TriggerNextWave();
    void DelaySpawnMonster();
    // The monsters of a wave that come one by one, in this order. For scripts: the monsters themselves come from the
    // server.
    using SpawnMonsters = std::vector<engine::Ptr<QEND::SpawnMonster>>;
    SpawnMonsters m_TurbulenceSpawnMonsters;
    void TurbulenceSpawnMonster();
    // Returns the monsters of a wave of the present group that stand in this zone. If the group has no such zone, as
    // for -1, it returns the whole wave.
    SpawnMonsters GetWaveSpawnMonsters(int32_t zoneID, int32_t waveSeq) const;
    static engine::Ptr<QEND::SpawnMonster> GetRandomSpawnMonster(const SpawnMonsters& monsters);
    bool m_isLoadZone = true;  // LoadMonster takes the monsters of the open zone only
    // The object that has to walk into the area for the next wave; null: the player.
    engine::Ref<engine::SceneObject> m_CheckZoneObj;
    // Shows or hides the arrow that leads to the next wave.
    static void SetMonsterTips(bool shown);

    // Always returns 0. Old scripts call this function; the empty ones below are for them, too.
    int32_t GetCurSceneTaskType() const { return 0; }
    int32_t GetWaveMonsterCount() const { return 0; }
    int32_t CalculateMonstersNum() const { return 0; }
    int32_t GuidScence() const { return 0; }
    void AddObj(engine::SceneObject* object, ActorObj* actor) { (void)object, (void)actor; }
    void RemoveObj(engine::SceneObject* object, ActorObj* actor) { (void)object, (void)actor; }
    void SendFunbenFinsh() {}  // for scripts
    void SendJiaoyanData() {}  // for scripts
    static bool checkValid(engine::SceneObject* target) { return (void)target, true; }
    // Makes nothing, since monsters come from the server only: `obj` is empty, and the result is true.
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
    static void HideJoystick();
    static void ShowJoystickUnlessInCutscene();
    void OnExitFuBen(GameEvent ge, EventParameter* parameter);
    void OnLoadingEnd(GameEvent ge, EventParameter* parameter);
    void OnEventConnectStart(GameEvent ge, EventParameter* parameter);
    void OnEventConnectSuccess(GameEvent ge, EventParameter* parameter);
    void OnServerPushItemData(GameEvent ge, EventParameter* parameter);
    void HandleSkillKeys();
    void TriggerNextWaveIfInZone();
    static void DescribeWaves(engine::Type<GameLogicMgr>& type);
    void DoNothing() {}  // for scripts
    static bool& bShowMesh();

    int32_t preSceneId = 0;
    std::bitset<5> m_skillKeys;  // which skill keys are held
    engine::Task m_leaveMapTask;
    int32_t m_curMonsterGroupId = 0, m_curMonsterWaveSeq = 0;
    engine::Ptr<WaveTriggerDesc> m_curWaveTriggerInfo = engine::New<WaveTriggerDesc>();
    bool m_bNeedCheckZone = false;  // the next wave waits until the player walks into its area
};

}  // namespace QEND
