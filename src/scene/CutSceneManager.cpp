#include "scene/CutSceneManager.h"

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
bool IsAsked() {
    const auto panels = CoreEntry::gMainPanelMgr();
    return panels && (panels->IsShow("UICommonTk") || panels->IsShow("UIWaitDialog"));
}

bool IsOnce(const ConfigRow& row) { return row->Get<int32_t>("time") == CutSceneManager::TRIGGER_TIME_ONCE; }

bool IsOnThisMap(const ConfigRow& row) {
    const auto map = row->Get<int32_t>("sceneid");
    return map == 0 || map == MapMgr::Instance().EnterMapId;
}

// Returns whether `place` lies within the row's position: "1,10,20,5" is a circle around x 10 and z 20 with a radius of
// 5, which is 3 if it is left out.
bool IsAt(const ConfigRow& row, const engine::Vec3& place) {
    const auto& position = ConfigManager::Instance().Map().GetPositionConfig(row->Get<int32_t>("positionid"));
    const auto numbers = UiUtil::SplitNumber(Column<std::string>(position, "pos"), ",");
    if (numbers.size() < 3) return false;
    const float x = place.x - float(numbers[1]), z = place.z - float(numbers[2]);
    const float radius = numbers.size() > 3 ? float(numbers[3]) : 3;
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

CutSceneManager::CutSceneManager() {
    ForEachRowOrLog("Animation", ConfigManager::Instance().Common().Animations(), [&](int32_t, const ConfigRow& row) {
        auto add = [&](Index& index, const char* column) { AddAnimation(index, row->Get<int32_t>(column), row); };
        add(m_CacheMapAnimation, "sceneid");
        add(m_CacheTaskAnimation, "questid");
        add(m_CacheMonsterAnimation, "monsterid");
        if (row->Get<int32_t>("dungeontype") != 0) add(m_CacheDungeonAnimation, "dungeonid");
    });
}

void CutSceneManager::AddAnimation(Index& index, int32_t key, const ConfigRow& row) {
    if (key != 0) index[key].push_back(row);
}

void CutSceneManager::RegisterGameEventListener() {
    using Self = CutSceneManager;
    RegisterHandler<&Self::OnGameEventEnterScene>(GE_AFTER_LOADSCENE);
    RegisterHandler<&Self::OnGameEventMovePosition>(GE_PLAYER_MOVE_POSITION);
    RegisterHandler<&Self::OnGameEventMonsterLoad>(GE_MONSTER_LOADED);
    RegisterHandler<&Self::OnGameEventMonsterDeath>(GE_MONSTER_DEATH);
    RegisterHandler<&Self::OnGameEventTaskUpdate>(GE_CC_TaskUpdate);
    RegisterHandler<&Self::OnGameEventDungeonEnter>(GE_AFTER_LOADSCENE);
    RegisterHandler<&Self::OnGameEventTaskDungeonUpdate>(GE_CC_DungeonQuestUpdate);
    RegisterHandler<&Self::OnGameEventResLevelEnd>(GE_RESLEVEL_END);
    // These events end a cutscene.
    RegisterHandler<&Self::OnPlayerLeaves>(GE_BEFORE_LOADSCENE);
    RegisterHandler<&Self::OnPlayerLeaves>(GE_BEGIN_LOADSCENE);
    RegisterHandler<&Self::OnPlayerLeaves>(GE_BEGIN_LOADSCENE_LOGIN);
    RegisterHandler<&Self::OnPlayerLeaves>(GE_BEGIN_LOADSCENE_CREATE_ROLE);
    RegisterHandler<&Self::OnPlayerDeath>(GE_PLAYER_DEATH);
    RegisterHandler<&Self::OnPanelOpens>(GE_UI_OPEN);
    RegisterHandler<&Self::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// --- What starts a cutscene

template <class Fits>
void CutSceneManager::PlayFirstFitting(const Index& index, int32_t key, Fits&& fits) {
    if (const ConfigRow row = FindFirst(index, key, fits)) TryPlayerCutScene(row);
}

template <class Fits>
ConfigRow CutSceneManager::FindFirst(const Index& index, int32_t key, Fits&& fits) {
    const auto* rows = engine::Find(index, key);
    const ConfigRow* row = rows ? engine::FindIf(*rows, fits) : nullptr;
    return row ? *row : ConfigRow();
}

ConfigRow CutSceneManager::FindEntryCutscene() const {
    return FindFirst(m_CacheMapAnimation, MapMgr::Instance().EnterMapId,
                     [](const ConfigRow& row) { return row->Get<int32_t>("scene") == SCENE_TYPE_ENTER; });
}

void CutSceneManager::Prepare() {
    const ConfigRow row = FindEntryCutscene();
    if (row && !IsOver(row)) CoreEntry::gResLoader()->Load(row->Get<std::string>("animation"));
}

void CutSceneManager::OnGameEventEnterScene(GameEvent, EventParameter*) {
    if (const ConfigRow row = FindEntryCutscene()) TryPlayerCutScene(row);
}

void CutSceneManager::OnGameEventMovePosition(GameEvent, EventParameter* parameter) {
    if (!parameter || parameter->objParameter.IsNone()) return;
    const auto place = engine::FromValue<engine::Vec3>(parameter->objParameter);
    PlayFirstFitting(m_CacheMapAnimation, MapMgr::Instance().EnterMapId, [&](const ConfigRow& row) {
        return row->Get<int32_t>("scene") == SCENE_TYPE_POSITION && IsAt(row, place);
    });
}

void CutSceneManager::OnGameEventMonsterLoad(GameEvent, EventParameter* parameter) {
    if (!parameter || parameter->objParameter.IsNone()) return;
    const auto* monster = engine::FromValue<MonsterObj*>(parameter->objParameter);
    if (!monster) return;
    PlayFirstFitting(m_CacheMonsterAnimation, monster->SharedConfigID(), [](const ConfigRow& row) {
        return row->Get<int32_t>("monster") == MONSTER_TYPE_BORN && IsOnThisMap(row);
    });
}

void CutSceneManager::OnGameEventMonsterDeath(GameEvent, EventParameter* parameter) {
    if (!parameter || !parameter->goParameter) return;
    const auto* monster = parameter->goParameter->GetComponent<MonsterObj>();
    if (!monster) return;
    PlayFirstFitting(m_CacheMonsterAnimation, monster->SharedConfigID(), [](const ConfigRow& row) {
        return row->Get<int32_t>("monster") == MONSTER_TYPE_DIE && IsOnThisMap(row);
    });
}

void CutSceneManager::OnGameEventTaskUpdate(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    int32_t wanted = 0;
    if (parameter->intParameter == TaskMgr::add) wanted = TASK_TYPE_ACCEPT;
    if (parameter->intParameter == TaskMgr::finish) wanted = TASK_TYPE_APPLY;
    if (parameter->intParameter == TaskMgr::update) {
        auto quest = MessageOf<MsgData_sQuestInfo>(parameter);
        if (quest && quest->state == TaskMgr::Done) wanted = TASK_TYPE_COMPLETE;
    }
    if (wanted == 0) return;
    PlayFirstFitting(m_CacheTaskAnimation, parameter->intParameter1,
                     [&](const ConfigRow& row) { return row->Get<int32_t>("quest") == wanted; });
}

void CutSceneManager::OnGameEventDungeonEnter(GameEvent, EventParameter*) {
    CheckDungeon(DUNGEON_TYPE_ENTER);
    if (m_nextMapCutscene && !m_CurAni) TryPlayerCutScene(std::exchange(m_nextMapCutscene, {}));
}

void CutSceneManager::OnGameEventTaskDungeonUpdate(const MsgData_sDungeonQuestStateUpdate& goal) {
    if (goal.state == 0) CheckDungeon(DUNGEON_TYPE_COMPLETE);
}

void CutSceneManager::OnGameEventResLevelEnd(GameEvent, EventParameter* parameter) {
    if (parameter && parameter->intParameter == 1) PlayDungeonCutscene(DUNGEON_TYPE_COMPLETE, parameter->intParameter1);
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

void CutSceneManager::CheckDungeon(int32_t trigger) { PlayDungeonCutscene(trigger, ResLevelData::Instance().mCurID); }

void CutSceneManager::PlayDungeonCutscene(int32_t trigger, int32_t stage) {
    const ConfigRow& map = ConfigManager::Instance().Map().GetMapConfig(MapMgr::Instance().EnterMapId);
    if (!map) return;
    const auto type = map->Get<int32_t>("type");
    const int32_t fought = type == SCENE_TYPE_ZHIYUANFB ? stage : GetDungeonID(type);
    PlayFirstFitting(m_CacheDungeonAnimation, type + 1000 * fought,
                     [&](const ConfigRow& row) { return row->Get<int32_t>("dungeontype") == trigger; });
}

// --- From its start to its end

void CutSceneManager::TryPlayerCutScene(const ConfigRow& row) {
    if (MapMgr::Instance().IsChangingMap() || IsAsked()) {
        // The player would not see the cutscene. A quest's cutscene plays in the next map; the others fit only this
        // moment.
        if (row->Get<int32_t>("questid") != 0) m_nextMapCutscene = row;
        return;
    }
    if (RealTime() < m_LastPlayStopTime) return;
    const auto id = row->Get<int32_t>("id");
    if (id == m_CurID && m_CurAni) return;  // it plays already, and may move the player within the area that starts it
    if (IsOver(row)) return;

    const auto path = row->Get<std::string>("animation");
    auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) return log::Error("加载过场动画失败 path:{0}", path);
    engine::SceneObject* scene = engine::Runtime::Current().Copy(source->Root());
    auto* sequence = scene->GetComponent<engine::Sequencer>();
    if (!sequence) {
        engine::Runtime::Current().Destroy(scene);
        return log::Error("{0}.template needs a Sequencer on its first object", path);
    }
    OnAniEnd(m_CurAni);
    scene->SetActive(true);
    sequence->SetEnabled(true);
    sequence->finished.emplace_back(engine::Ptr(this), &CutSceneManager::OnAniEnd);
    m_CurID = id;
    const auto* lasts = scene->GetComponent<AutoDestroy>();
    m_LastPlayStopTime = RealTime() + (lasts ? std::max(lasts->Delay, 0.0f) : 0);
    if (IsOnce(row)) SetHavePlay(id);
    OnAniStart(*sequence);
}

void CutSceneManager::OnAniStart(engine::Sequencer& sequence) {
    m_CurAni = &sequence;
    RideData::Instance().SendChangeRideStateRequest(0);
    SetJoystickEnable(false);
    OpenUI();
    if (auto fighter = CoreEntry::gAutoAIMgr()) fighter->SetPaused(AutoAIMgr::Film, true);
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) {
        // Ends whatever holds the player: frightened, he would run about in the film.
        if (auto* hold = dynamic_cast<HoldingState*>(player->mActorState().Get())) hold->OnTimeOver();
        player->StopMove(true);
    }
    RaiseEvent(GE_CC_StoryStart);
    if (m_CurAni != &sequence) return;  // a handler of GE_CC_StoryStart has skipped it
    // The first events of the sequence may end it at once.
    sequence.Play();
    if (!sequence.IsPlaying()) OnAniEnd(&sequence);
}

void CutSceneManager::OnAniEnd(engine::Ref<engine::Sequencer> sequence) {
    if (!sequence || sequence != m_CurAni) return;
    m_CurAni = nullptr;
    m_CurID = 0;
    sequence->Stop();
    engine::Runtime::Current().Destroy(&sequence->Owner(), 0.1);
    if (!CoreEntry::gEventMgr()) return;  // the whole game ends
    SetJoystickEnable(true);
    CloseUI();
    if (auto fighter = CoreEntry::gAutoAIMgr()) fighter->SetPaused(AutoAIMgr::Film, false);
    RaiseEvent(GE_CC_StoryEnd);
}

void CutSceneManager::SkipCutScene() { OnAniEnd(m_CurAni); }
void CutSceneManager::OnPlayerLeaves(GameEvent, EventParameter*) { SkipCutScene(); }

void CutSceneManager::OnPlayerDeath(GameEvent, EventParameter* parameter) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (parameter && player && parameter->goParameter == &player->Owner()) SkipCutScene();
}

void CutSceneManager::OnPanelOpens(GameEvent, EventParameter*) {
    if (m_CurID != 0 && IsAsked()) SkipCutScene();
}

void CutSceneManager::SetJoystickEnable(bool enable) { RaiseEvent(GE_JOYSTICK_STATE, enable ? 0 : 1, 1); }

void CutSceneManager::OpenUI() {
    if (!m_CacheUI) m_CacheUI = CommonTools::AddSubChild(nullptr, UI_PATH);
    if (m_CacheUI) m_CacheUI->SetActive(true);
}

void CutSceneManager::CloseUI() {
    if (m_CacheUI) m_CacheUI->SetActive(false);
}

// --- What a role has seen

bool CutSceneManager::IsOver(const ConfigRow& row) { return IsOnce(row) && IsHavePlay(row->Get<int32_t>("id")); }

bool CutSceneManager::IsHavePlay(int32_t id) {
    auto [known, asked] = m_PlayerAni.try_emplace(id, false);
    if (asked) known->second = RoleUtility::GetBool("CUT_SCENE_" + std::to_string(id), false);
    return known->second;
}

void CutSceneManager::SetHavePlay(int32_t id) {
    m_PlayerAni[id] = true;
    RoleUtility::SetBool("CUT_SCENE_" + std::to_string(id), true);
}

void CutSceneManager::OnCleanupUserData(GameEvent, EventParameter*) {
    SkipCutScene();
    m_PlayerAni.clear();
    m_LastPlayStopTime = 0;
    m_nextMapCutscene = {};
}

}  // namespace QEND
