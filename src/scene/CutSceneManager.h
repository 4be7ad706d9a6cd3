// Plays the cutscenes of ConfigData.CommonConfig.Animation: each row tells at which moment, how often, and which
// template carries the sequence. During a cutscene the joystick is hidden, the automatic fight is paused, and the panel
// "TipCutScene" is shown, where the player can skip it.
//
// A cutscene ends when its sequence is over, when the player skips it, leaves the map, dies or has to answer a dialog,
// and when another cutscene begins. The joystick and the automatic fight then come back.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "config/ConfigTables.h"
#include "core/EventMgr.h"
#include "engine/object/Runtime.h"
#include "engine/sequence/Sequencer.h"

namespace QEND {

struct MsgData_sDungeonQuestStateUpdate;

class CutSceneManager : public engine::Record {
public:
    static void Describe(engine::Type<CutSceneManager>& type);
    static CutSceneManager& Instance() { return engine::Shared<CutSceneManager>(); }

    static constexpr const char* UI_PATH = "UI/Prefabs/Common/TipCutScene";
    // Values in the columns of a row: "time" says how often the cutscene plays, and "scene", "quest", "monster" or
    // "dungeontype" what starts it.
    enum : int32_t { TRIGGER_TIME_ONCE = 1, TRIGGER_TIME_EVERYTIME = 2 };
    enum : int32_t { SCENE_TYPE_ENTER = 1, SCENE_TYPE_POSITION = 2 };
    enum : int32_t { TASK_TYPE_ACCEPT = 1, TASK_TYPE_COMPLETE = 2, TASK_TYPE_APPLY = 3 };
    enum : int32_t { MONSTER_TYPE_BORN = 1, MONSTER_TYPE_DIE = 2 };
    enum : int32_t { DUNGEON_TYPE_ENTER = 1, DUNGEON_TYPE_COMPLETE = 2 };

    CutSceneManager();
    void RegisterGameEventListener();

    // The id of the row whose cutscene plays now; 0 if none does.
    int32_t CurID() const { return m_CurID; }
    void SkipCutScene();

    void TryPlayerCutScene(const ConfigRow& row);
    // Loads the cutscene that begins when the player enters the map, so that it can start at once.
    void PreloadEntryCutscene();
    // Returns whether the player's role has seen this cutscene. False for those that play every time, unless a script
    // has called SetHavePlay.
    bool IsHavePlay(int32_t id);
    void SetHavePlay(int32_t id);
    // Returns the id of the boss, stage or quest dungeon for which the player is in a map of this type; 0 for all other
    // types of maps.
    static int32_t GetDungeonID(int32_t mapType);
    void CheckDungeon(int32_t trigger);
    static void SetJoystickEnable(bool enable);
    void OpenUI();
    void CloseUI();

private:
    using Rows = std::vector<ConfigRow>;
    using RowsByKey = std::map<int32_t, Rows>;

    static void AddAnimation(RowsByKey& rowsByKey, int32_t key, const ConfigRow& row);
    // Plays the first row under `key` for which `matches` returns true.
    template <class Matches>
    void TryPlayFirstMatch(const RowsByKey& rowsByKey, int32_t key, Matches&& matches);
    template <class Matches>
    static ConfigRow FindFirstMatch(const RowsByKey& rowsByKey, int32_t key, Matches&& matches);
    // Plays the cutscene for the beginning or the end (`trigger`) of the fight in this map. `stageID` is needed for
    // the end: ResLevelData has reset its own id by then.
    void TryPlayDungeonCutscene(int32_t trigger, int32_t stageID);
    // Returns the cutscene for entering this map, also one that the role has seen already; none if there is none.
    ConfigRow FindEntryCutscene() const;
    // Returns whether the cutscene plays only once and the role has seen it.
    bool IsSeenOneTimeCutscene(const ConfigRow& row);

    void OnAniStart(engine::Sequencer& sequence);
    void OnAniEnd(engine::Ref<engine::Sequencer> sequence);

    void OnGameEventEnterScene(GameEvent ge, EventParameter* parameter);
    void OnGameEventMovePosition(GameEvent ge, EventParameter* parameter);
    void OnGameEventMonsterLoad(GameEvent ge, EventParameter* parameter);
    void OnGameEventMonsterDeath(GameEvent ge, EventParameter* parameter);
    void OnGameEventTaskUpdate(GameEvent ge, EventParameter* parameter);
    void OnGameEventDungeonEnter(GameEvent ge, EventParameter* parameter);
    void OnGameEventTaskDungeonUpdate(const MsgData_sDungeonQuestStateUpdate& goal);
    void OnGameEventResLevelEnd(GameEvent ge, EventParameter* parameter);
    void SkipWhenSceneChanges(GameEvent ge, EventParameter* parameter);
    void OnPlayerDeath(GameEvent ge, EventParameter* parameter);
    void SkipWhenQuestionOpens(GameEvent ge, EventParameter* parameter);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    RowsByKey m_CacheMapAnimation, m_CacheTaskAnimation, m_CacheMonsterAnimation, m_CacheDungeonAnimation;
    double m_LastPlayStopTime = 0;  // real time in seconds before which no cutscene starts
    ConfigRow m_nextMapCutscene;    // a quest's cutscene that plays when the next map has been loaded
    engine::Ref<engine::SceneObject> m_CacheUI;
    int32_t m_CurID = 0;
    engine::Ref<engine::Sequencer> m_CurAni;
    std::map<int32_t, bool> m_PlayerAni;  // whether the role has seen a cutscene, by its id; filled when asked
};

}  // namespace QEND
