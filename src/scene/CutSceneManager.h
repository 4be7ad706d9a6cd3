// Plays the cutscenes of ConfigData.CommonConfig.Animation: each row tells at which moment, how often, and which
// template carries the sequence. Meanwhile the stick is away, nobody fights for the player, and "TipCutScene" shows the
// way out.
//
// A cutscene ends with its sequence, by a skip, when another one begins, when the player leaves the map, dies or is
// asked something that he has to answer. In each case the player has his game back.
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
    // Columns of a row: how often ("time"), and what starts it ("scene", "quest", "monster", "dungeontype").
    enum : int32_t { TRIGGER_TIME_ONCE = 1, TRIGGER_TIME_EVERYTIME = 2 };
    enum : int32_t { SCENE_TYPE_ENTER = 1, SCENE_TYPE_POSITION = 2 };
    enum : int32_t { TASK_TYPE_ACCEPT = 1, TASK_TYPE_COMPLETE = 2, TASK_TYPE_APPLY = 3 };
    enum : int32_t { MONSTER_TYPE_BORN = 1, MONSTER_TYPE_DIE = 2 };
    enum : int32_t { DUNGEON_TYPE_ENTER = 1, DUNGEON_TYPE_COMPLETE = 2 };

    CutSceneManager();
    void RegisterGameEventListener();

    // The row that plays, 0 without one.
    int32_t CurID() const { return m_CurID; }
    void SkipCutScene();

    void TryPlayerCutScene(const ConfigRow& row);
    // Reads the one that begins when the player enters the map, so that it is there by then.
    void Prepare();
    // Whether the player's role has seen it.
    bool IsHavePlay(int32_t id);
    void SetHavePlay(int32_t id);
    // Which stage or quest is fought out in this kind of map; 0 for maps that serve only one.
    static int32_t GetDungeonID(int32_t mapType);
    void CheckDungeon(int32_t trigger);
    static void SetJoystickEnable(bool enable);
    void OpenUI();
    void CloseUI();

private:
    using Rows = std::vector<ConfigRow>;
    using Index = std::map<int32_t, Rows>;

    static void AddAnimation(Index& index, int32_t key, const ConfigRow& row);
    // Tries the first one that fits.
    template <class Fits>
    void TryFirst(const Index& index, int32_t key, Fits&& fits);
    template <class Fits>
    static ConfigRow FindFirst(const Index& index, int32_t key, Fits&& fits);
    // `stage` is that of ResLevelData, which forgets it before it tells how it has ended.
    void TryDungeon(int32_t trigger, int32_t stage);
    ConfigRow OfEntering() const;
    bool IsOver(const ConfigRow& row);  // plays once, and has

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
    void OnPlayerLeaves(GameEvent ge, EventParameter* parameter);
    void OnPlayerDeath(GameEvent ge, EventParameter* parameter);
    void OnPanelOpens(GameEvent ge, EventParameter* parameter);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    Index m_CacheMapAnimation, m_CacheTaskAnimation, m_CacheMonsterAnimation, m_CacheDungeonAnimation;
    double m_LastPlayStopTime = 0;  // real time: none starts before
    ConfigRow m_waits;              // one that plays when the next map has come
    engine::Ref<engine::SceneObject> m_CacheUI;
    int32_t m_CurID = 0;
    engine::Ref<engine::Sequencer> m_CurAni;
    std::map<int32_t, bool> m_PlayerAni;  // the role's, as far as asked
};

}  // namespace QEND
