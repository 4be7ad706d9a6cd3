/*
 * Starts, tracks and ends one cutscene at a time. The constructor sorts the Animation rows by map,
 * quest, monster and dungeon; event handlers look up a key there and hand the first matching row
 * to TryPlayerCutScene. That decides whether it may play, copies the template and calls
 * OnAniStart, which takes the controls away and runs the sequence. Natural ends, skips and
 * replacements all go through OnAniEnd, which acts only on the sequence in m_CurAni and so cleans
 * up once. The events arrive only after RegisterGameEventListener has been called.
 */
#include "scene/CutSceneManager.h"

#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "combat/AutoAIMgr.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/BossFuBenDataMgr.h"
#include "data/RegisterHandler.h"
#include "data/ResLevelData.h"
#include "data/RideData.h"
#include "data/RoleUtility.h"
#include "data/TaskMgr.h"
#include "engine/base/Find.h"
#include "fx/EffectParts.h"
#include "motion/HoldingState.h"
#include "res/ResourceLoader.h"
#include "scene/MapMgr.h"
#include "ui/MainPanelMgr.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

// Returns whether a dialog is open that the player has to answer.
bool IsQuestionOpen() {
    const auto panels = CoreEntry::gMainPanelMgr();
    return panels && (panels->IsShow("UICommonTk") || panels->IsShow("UIWaitDialog"));
}

bool PlaysOnlyOnce(const ConfigRow& row) { return row->Get<int32_t>("time") == CutSceneManager::TRIGGER_TIME_ONCE; }

bool IsOnThisMap(const ConfigRow& row) {
    const auto map = row->Get<int32_t>("sceneid");
    // A row whose sceneid is 0 fits every map.
    return map == 0 || map == MapMgr::Instance().EnterMapId;
}

// Returns whether `place` lies within the row's position: "1,10,20,5" is a circle around x 10 and z 20 with a radius of
// 5, which is 3 if it is left out.
bool IsInPositionOfRow(const ConfigRow& row, const engine::Vec3& place) {
    const auto& position = ConfigManager::Instance().Map().GetPositionConfig(row->Get<int32_t>("positionid"));
    const auto numbers = UiUtil::SplitNumber(Column<std::string>(position, "pos"), ",");
    // The first number is not used here, so x and z need at least three; a shorter text matches
    // nowhere.
    if (numbers.size() < 3) return false;
    const float x = place.x - float(numbers[1]), z = place.z - float(numbers[2]);
    const float radius = numbers.size() > 3 ? float(numbers[3]) : 3;
    // Height is ignored and the edge counts as inside. For "1,10,20,5", a player at x 13 and z 24
    // gives 9 + 16 = 25, which is just within 5 * 5.
    return x * x + z * z <= radius * radius;
}

}  // namespace

void CutSceneManager::Describe(engine::Type<CutSceneManager>& type) {
    using Self = CutSceneManager;
    type.StaticProperties<&Self::Instance>()
        .Properties<&Self::CurID>()
        .ScriptOnlyFields<&Self::m_CurAni, &Self::m_CacheUI>()
        .Methods<&Self::RegisterGameEventListener, &Self::SkipCutScene, &Self::TryPlayerCutScene, &Self::IsHavePlay,
                 &Self::SetHavePlay>()
        .Statics<&Self::GetDungeonID>()
        .Methods<&Self::CheckDungeon>()
        .Statics<&Self::SetJoystickEnable>()
        .Methods<&Self::OpenUI, &Self::CloseUI, &Self::OnAniStart, &Self::OnAniEnd>();
}

// A row goes into each map for which it has a key, so one row can have several triggers. Rows
// under the same key keep the order in which they are visited, and that order decides which one is
// the first match.
CutSceneManager::CutSceneManager() {
    ForEachRowOrLog("Animation", ConfigManager::Instance().Common().Animations(), [&](int32_t, const ConfigRow& row) {
        auto add = [&](RowsByKey& rowsByKey, const char* column) {
            AddAnimation(rowsByKey, row->Get<int32_t>(column), row);
        };
        add(m_CacheMapAnimation, "sceneid");
        add(m_CacheTaskAnimation, "questid");
        add(m_CacheMonsterAnimation, "monsterid");
        // The dungeonid column is a combined key, not a plain id; TryPlayDungeonCutscene builds
        // the same number for its lookup.
        if (row->Get<int32_t>("dungeontype") != 0) add(m_CacheDungeonAnimation, "dungeonid");
    });
}

void CutSceneManager::AddAnimation(RowsByKey& rowsByKey, int32_t key, const ConfigRow& row) {
    // Key 0 means that the row has no trigger of this kind. As such rows are left out, a lookup
    // with key 0 finds nothing.
    if (key != 0) rowsByKey[key].push_back(row);
}

void CutSceneManager::RegisterGameEventListener() {
    using Self = CutSceneManager;
    RegisterHandler<&Self::OnGameEventEnterScene>(GE_AFTER_LOADSCENE);
    RegisterHandler<&Self::OnGameEventMovePosition>(GE_PLAYER_MOVE_POSITION);
    RegisterHandler<&Self::OnGameEventMonsterLoad>(GE_MONSTER_LOADED);
    RegisterHandler<&Self::OnGameEventMonsterDeath>(GE_MONSTER_DEATH);
    RegisterHandler<&Self::OnGameEventTaskUpdate>(GE_CC_TaskUpdate);
    // The second handler for GE_AFTER_LOADSCENE beside OnGameEventEnterScene: one load can ask for
    // the map's entry cutscene, a dungeon's and a quest's that was put off.
    RegisterHandler<&Self::OnGameEventDungeonEnter>(GE_AFTER_LOADSCENE);
    RegisterHandler<&Self::OnGameEventTaskDungeonUpdate>(GE_CC_DungeonQuestUpdate);
    RegisterHandler<&Self::OnGameEventResLevelEnd>(GE_RESLEVEL_END);
    // These events end a cutscene.
    RegisterHandler<&Self::SkipWhenSceneChanges>(GE_BEFORE_LOADSCENE);
    RegisterHandler<&Self::SkipWhenSceneChanges>(GE_BEGIN_LOADSCENE);
    RegisterHandler<&Self::SkipWhenSceneChanges>(GE_BEGIN_LOADSCENE_LOGIN);
    RegisterHandler<&Self::SkipWhenSceneChanges>(GE_BEGIN_LOADSCENE_CREATE_ROLE);
    RegisterHandler<&Self::OnPlayerDeath>(GE_PLAYER_DEATH);
    RegisterHandler<&Self::SkipWhenQuestionOpens>(GE_UI_OPEN);
    RegisterHandler<&Self::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// --- Events that start a cutscene

template <class Matches>
void CutSceneManager::TryPlayFirstMatch(const RowsByKey& rowsByKey, int32_t key, Matches&& matches) {
    // Only the first match gets a chance. If TryPlayerCutScene turns it down, for instance because
    // the role has seen it, the later rows under the key are not tried.
    if (const ConfigRow row = FindFirstMatch(rowsByKey, key, matches)) TryPlayerCutScene(row);
}

template <class Matches>
ConfigRow CutSceneManager::FindFirstMatch(const RowsByKey& rowsByKey, int32_t key, Matches&& matches) {
    // An unknown key and a key without a fitting row both end as an empty ConfigRow, which callers
    // test like a null pointer.
    const auto* rows = engine::Find(rowsByKey, key);
    const ConfigRow* row = rows ? engine::FindIf(*rows, matches) : nullptr;
    return row ? *row : ConfigRow();
}

ConfigRow CutSceneManager::FindEntryCutscene() const {
    return FindFirstMatch(m_CacheMapAnimation, MapMgr::Instance().EnterMapId,
                          [](const ConfigRow& row) { return row->Get<int32_t>("scene") == SCENE_TYPE_ENTER; });
}

void CutSceneManager::PreloadEntryCutscene() {
    // Reads EnterMapId, so this is useful only once that holds the map about to be entered.
    const ConfigRow row = FindEntryCutscene();
    if (row && !IsSeenOneTimeCutscene(row)) CoreEntry::gResLoader()->Load(row->Get<std::string>("animation"));
}

void CutSceneManager::OnGameEventEnterScene(GameEvent, EventParameter*) {
    if (const ConfigRow row = FindEntryCutscene()) TryPlayerCutScene(row);
}

void CutSceneManager::OnGameEventMovePosition(GameEvent, EventParameter* parameter) {
    if (!parameter || parameter->objParameter.IsNone()) return;
    const auto place = engine::FromValue<engine::Vec3>(parameter->objParameter);
    // Runs for each move event, so a player who stays in the area matches again and again;
    // TryPlayerCutScene has to filter out the repeats.
    TryPlayFirstMatch(m_CacheMapAnimation, MapMgr::Instance().EnterMapId, [&](const ConfigRow& row) {
        return row->Get<int32_t>("scene") == SCENE_TYPE_POSITION && IsInPositionOfRow(row, place);
    });
}

void CutSceneManager::OnGameEventMonsterLoad(GameEvent, EventParameter* parameter) {
    if (!parameter || parameter->objParameter.IsNone()) return;
    const auto* monster = engine::FromValue<MonsterObj*>(parameter->objParameter);
    if (!monster) return;
    TryPlayFirstMatch(m_CacheMonsterAnimation, monster->ConfigIDInStories(), [](const ConfigRow& row) {
        return row->Get<int32_t>("monster") == MONSTER_TYPE_BORN && IsOnThisMap(row);
    });
}

void CutSceneManager::OnGameEventMonsterDeath(GameEvent, EventParameter* parameter) {
    if (!parameter || !parameter->goParameter) return;
    const auto* monster = parameter->goParameter->GetComponent<MonsterObj>();
    if (!monster) return;
    TryPlayFirstMatch(m_CacheMonsterAnimation, monster->ConfigIDInStories(), [](const ConfigRow& row) {
        return row->Get<int32_t>("monster") == MONSTER_TYPE_DIE && IsOnThisMap(row);
    });
}

void CutSceneManager::OnGameEventTaskUpdate(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    // Stays 0 for changes that start nothing, such as an update of a quest that is not yet Done.
    int32_t questTrigger = 0;
    if (parameter->intParameter == TaskMgr::add) questTrigger = TASK_TYPE_ACCEPT;
    if (parameter->intParameter == TaskMgr::finish) questTrigger = TASK_TYPE_APPLY;
    if (parameter->intParameter == TaskMgr::update) {
        auto quest = MessageOf<MsgData_sQuestInfo>(parameter);
        if (quest && quest->state == TaskMgr::Done) questTrigger = TASK_TYPE_COMPLETE;
    }
    if (questTrigger == 0) return;
    // The event's intParameter1 is the key here and is compared with the questid column.
    TryPlayFirstMatch(m_CacheTaskAnimation, parameter->intParameter1,
                      [&](const ConfigRow& row) { return row->Get<int32_t>("quest") == questTrigger; });
}

void CutSceneManager::OnGameEventDungeonEnter(GameEvent, EventParameter*) {
    CheckDungeon(DUNGEON_TYPE_ENTER);
    // Runs after CheckDungeon, so a dungeon's cutscene goes first and the waiting one is kept for
    // a later load. The field is emptied before the call because TryPlayerCutScene may fill it
    // again if a dialog is open.
    if (m_nextMapCutscene && !m_CurAni) TryPlayerCutScene(std::exchange(m_nextMapCutscene, {}));
}

void CutSceneManager::OnGameEventTaskDungeonUpdate(const MsgData_sDungeonQuestStateUpdate& goal) {
    if (goal.state == 0) CheckDungeon(DUNGEON_TYPE_COMPLETE);
}

void CutSceneManager::OnGameEventResLevelEnd(GameEvent, EventParameter* parameter) {
    if (parameter && parameter->intParameter == 1)
        TryPlayDungeonCutscene(DUNGEON_TYPE_COMPLETE, parameter->intParameter1);
}

int32_t CutSceneManager::GetDungeonID(int32_t mapType) {
    switch (mapType) {
        case SCENE_TYPE_PERSONBOSS:
            return BossFuBenDataMgr::Instance().EnterId;
        case SCENE_TYPE_ZHIYUANFB:
            return ResLevelData::Instance().mCurID;
        case SCENE_TYPE_DUNGEON_QUEST:
            return TaskMgr::Instance().GetCurTaskFbId();
        default:
            return 0;
    }
}

void CutSceneManager::CheckDungeon(int32_t trigger) {
    // Reads the stage id at the moment of the call, so it suits only moments when ResLevelData
    // still holds it.
    TryPlayDungeonCutscene(trigger, ResLevelData::Instance().mCurID);
}

void CutSceneManager::TryPlayDungeonCutscene(int32_t trigger, int32_t stageID) {
    const ConfigRow& map = ConfigManager::Instance().Map().GetMapConfig(MapMgr::Instance().EnterMapId);
    if (!map) return;
    const auto type = map->Get<int32_t>("type");
    // On maps of other types the passed stageID has no effect, and GetDungeonID supplies the id.
    const int32_t dungeonID = type == SCENE_TYPE_ZHIYUANFB ? stageID : GetDungeonID(type);
    // Packs both numbers into one key: type 7 with dungeon 12 gives 12007. Types must stay below
    // 1000, or two pairs could share a key. Without a dungeon id the key is the type alone.
    TryPlayFirstMatch(m_CacheDungeonAnimation, type + 1000 * dungeonID,
                      [&](const ConfigRow& row) { return row->Get<int32_t>("dungeontype") == trigger; });
}

// --- From its start to its end

void CutSceneManager::TryPlayerCutScene(const ConfigRow& row) {
    // Only one row can wait, so a second quest cutscene that is put off replaces the first.
    if (MapMgr::Instance().IsChangingMap() || IsQuestionOpen()) {
        // The player would not see the cutscene. A quest's cutscene plays in the next map; the others fit only this
        // moment.
        if (row->Get<int32_t>("questid") != 0) m_nextMapCutscene = row;
        return;
    }
    // This time was set when the last cutscene started and is not moved up by a skip, so a skipped
    // cutscene still holds back the next one until then.
    if (RealTime() < m_LastPlayStopTime) return;
    const auto id = row->Get<int32_t>("id");
    if (id == m_CurID && m_CurAni) return;  // it plays already, and may move the player within the area that starts it
    if (IsSeenOneTimeCutscene(row)) return;

    const auto path = row->Get<std::string>("animation");
    // Loading and the search for the Sequencer come before OnAniEnd, so a bad template leaves the
    // cutscene that is playing untouched.
    auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) return log::Error("加载过场动画失败 path:{0}", path);
    engine::SceneObject* scene = engine::Runtime::Current().Copy(source->Root());
    auto* sequence = scene->GetComponent<engine::Sequencer>();
    if (!sequence) {
        // The copy is in the world already and would stay there if it were not destroyed.
        engine::Runtime::Current().Destroy(scene);
        return log::Error("{0}.template needs a Sequencer on its first object", path);
    }
    // Ends the cutscene that is playing, if any, so that its GE_CC_StoryEnd comes before the
    // GE_CC_StoryStart of the new one.
    OnAniEnd(m_CurAni);
    scene->SetActive(true);
    sequence->SetEnabled(true);
    sequence->finished.emplace_back(engine::Ptr(this), &CutSceneManager::OnAniEnd);
    // Must follow the OnAniEnd above, which sets the id back to 0.
    m_CurID = id;
    const auto* autoDestroy = scene->GetComponent<AutoDestroy>();
    // With a Delay of 8 and a start at 100, no cutscene starts before 108. Without AutoDestroy, or
    // with a negative Delay, the limit is the present moment, and another cutscene may replace
    // this one straight away.
    m_LastPlayStopTime = RealTime() + (autoDestroy ? std::max(autoDestroy->Delay, 0.0f) : 0);
    // Recorded at the start, so a cutscene that the player skips counts as seen too.
    if (PlaysOnlyOnce(row)) SetHavePlay(id);
    OnAniStart(*sequence);
}

void CutSceneManager::OnAniStart(engine::Sequencer& sequence) {
    // Set before anything else, because a handler that skips the cutscene during GE_CC_StoryStart
    // does so through m_CurAni.
    m_CurAni = &sequence;
    RideData::Instance().SendChangeRideStateRequest(0);
    SetJoystickEnable(false);
    OpenUI();
    if (auto autoAI = CoreEntry::gAutoAIMgr()) autoAI->SetPaused(AutoAIMgr::Film, true);
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) {
        // Nothing may hold the player in the film: frightened, he would run about. A limit that lasts beside another
        // state, such as a silence while he runs, goes on.
        if (auto* hold = dynamic_cast<HoldingState*>(player->mActorState().Get())) hold->EndHold();
        while (auto* hold = player->Holds().FindCurrentOrNextHold()) hold->EndHold();
        player->StopMove(true);
    }
    RaiseEvent(GE_CC_StoryStart);
    if (m_CurAni != &sequence) return;  // a handler of GE_CC_StoryStart has skipped it
    // The first events of the sequence may end it at once.
    sequence.Play();
    // If the finished handler has already run within Play, m_CurAni is empty or holds another
    // sequence, and this call does nothing.
    if (!sequence.IsPlaying()) OnAniEnd(&sequence);
}

// The argument is a copy of the reference on purpose of the callers that pass m_CurAni: clearing
// the field below must not empty it.
void CutSceneManager::OnAniEnd(engine::Ref<engine::Sequencer> sequence) {
    // A second call, or a late one from a sequence that has been replaced, stops here and cannot
    // give the controls back too early.
    if (!sequence || sequence != m_CurAni) return;
    // Cleared before Stop and before the event, so that a call back into OnAniEnd or SkipCutScene
    // from there finds nothing left to end.
    m_CurAni = nullptr;
    m_CurID = 0;
    sequence->Stop();
    // The delay keeps the sequence alive for callers further up, such as OnAniStart, which still
    // uses it after Play.
    engine::Runtime::Current().Destroy(&sequence->Owner(), 0.1);
    if (!CoreEntry::gEventMgr()) return;  // the whole game ends
    SetJoystickEnable(true);
    CloseUI();
    if (auto autoAI = CoreEntry::gAutoAIMgr()) autoAI->SetPaused(AutoAIMgr::Film, false);
    // Raised last, so handlers find the controls restored and CurID at 0, and may start another
    // cutscene.
    RaiseEvent(GE_CC_StoryEnd);
}

void CutSceneManager::SkipCutScene() { OnAniEnd(m_CurAni); }
void CutSceneManager::SkipWhenSceneChanges(GameEvent, EventParameter*) { SkipCutScene(); }

void CutSceneManager::OnPlayerDeath(GameEvent, EventParameter* parameter) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // The event can concern other players as well; their deaths leave the cutscene running.
    if (parameter && player && parameter->goParameter == &player->Owner()) SkipCutScene();
}

void CutSceneManager::SkipWhenQuestionOpens(GameEvent, EventParameter*) {
    // The event does not say here which panel has opened, so the open dialogs are checked instead.
    if (m_CurID != 0 && IsQuestionOpen()) SkipCutScene();
}

// The event's first number is the reverse of the flag: 0 brings the joystick back and 1 hides it.
void CutSceneManager::SetJoystickEnable(bool enable) { RaiseEvent(GE_JOYSTICK_STATE, enable ? 0 : 1, 1); }

void CutSceneManager::OpenUI() {
    // The panel is created at the first cutscene and then reused, as CloseUI only hides it.
    if (!m_CacheUI) m_CacheUI = CommonTools::AddSubChild(nullptr, UI_PATH);
    if (m_CacheUI) m_CacheUI->SetActive(true);
}

void CutSceneManager::CloseUI() {
    if (m_CacheUI) m_CacheUI->SetActive(false);
}

// --- Cutscenes that the role has seen

bool CutSceneManager::IsSeenOneTimeCutscene(const ConfigRow& row) {
    return PlaysOnlyOnce(row) && IsHavePlay(row->Get<int32_t>("id"));
}

bool CutSceneManager::IsHavePlay(int32_t id) {
    // The stored flag is read once for each id; later calls answer from the map, including a
    // false.
    auto [entry, isNew] = m_PlayerAni.try_emplace(id, false);
    if (isNew) entry->second = RoleUtility::GetBool("CUT_SCENE_" + std::to_string(id), false);
    return entry->second;
}

void CutSceneManager::SetHavePlay(int32_t id) {
    // Both places are written: the map because IsHavePlay may already have kept a false there, and
    // the stored flag so that it outlasts the map.
    m_PlayerAni[id] = true;
    RoleUtility::SetBool("CUT_SCENE_" + std::to_string(id), true);
}

void CutSceneManager::OnCleanupUserData(GameEvent, EventParameter*) {
    SkipCutScene();
    // The flags belong to one role. Emptying the map makes IsHavePlay read them afresh for the
    // next, and the two lines below keep the old role's time limit and waiting cutscene from
    // carrying over.
    m_PlayerAni.clear();
    m_LastPlayStopTime = 0;
    m_nextMapCutscene = {};
}

}  // namespace QEND
