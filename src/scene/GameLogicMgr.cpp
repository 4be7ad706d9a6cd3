/*
 * Leads the player from one map to the next, and offers scripts the means to pause the fight, ask
 * about its monsters and show a boss. On GE_BEFORE_LOADSCENE, EventFunction puts the panels away
 * and starts DoEnterScene, which shows the leave effect and then has MapMgr enter the map.
 * LoadInterChuanSongEffect shows the arrival effect; both tasks depend on preSceneId, which
 * DoEnterScene sets. In each frame the object also turns keys into skill buttons and checks
 * whether the next wave is due.
 */
#include "scene/GameLogicMgr.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "combat/SkillCastMgr.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/MapConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "core/ModuleServer.h"
#include "core/TimeMgr.h"
#include "data/MainRole.h"
#include "data/RegisterHandler.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/text/Text.h"
#include "fx/CameraMgr.h"
#include "fx/SoundEffectManager.h"
#include "res/ResourceLoader.h"
#include "scene/CutSceneManager.h"
#include "scene/MapMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

// Scripts reach these members by name. Two names have no method of their own:
// "SpawnMonsterWithoutUsingObjectPool" leads to SpawnMonster, and "DetectionLoadingEnd" does
// nothing when called.
void GameLogicMgr::Describe(engine::Type<GameLogicMgr>& type) {
    using Self = GameLogicMgr;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::m_bScaleTime>()
        .StaticField<&Self::bShowMesh>("bShowMesh")
        .Property<&Self::SoundVolume, &Self::SetSoundVolume>()
        .Property<&Self::PvpType, &Self::SetPvpType>()
        .Properties<&Self::PreSceneId>()
        .Methods<&Self::Init, &Self::pauseGame, &Self::pauseAllMonsterAction, &Self::resumeGame, &Self::OnBossEnter,
                 &Self::GetBossActorObject, &Self::GetBossActorBase, &Self::HasMonsters, &Self::IsMonsterAllDeath,
                 &Self::PlayAllMonsterDeathAction>()
        .Statics<&Self::actorGameObjectListNullError>()
        .Methods<&Self::IsPvpState, &Self::GetCurSceneType, &Self::DoEnterScene, &Self::LoadInterChuanSongEffect,
                 &Self::WaitingForRemotePlayers, &Self::DelayExit>()
        .Statics<&Self::checkValid>()
        .Methods<&Self::GetCurSceneTaskType, &Self::GetWaveMonsterCount, &Self::CalculateMonstersNum, &Self::GuidScence,
                 &Self::AddObj, &Self::RemoveObj, &Self::SendFunbenFinsh, &Self::SendJiaoyanData, &Self::SpawnMonster>()
        .Method("SpawnMonsterWithoutUsingObjectPool", &Self::SpawnMonster)
        .Methods<&Self::Send_ALLMONSTER_DEATH, &Self::RenderMeshSwith, &Self::ConnectTimeOut>()
        .Static(
            "DetectionLoadingEnd", +[] {});
    type.Property<&Self::CurMonsterGroupId, &Self::SetCurMonsterGroupId>()
        .Property<&Self::CurMonsterWaveSeq, &Self::SetCurMonsterWaveSeq>()
        .ScriptOnlyFields<&Self::m_curWaveTriggerInfo>()
        .Methods<&Self::GetNextWaveTrigType, &Self::LoadMonster, &Self::TriggerNextWave, &Self::DelaySpawnMonster>()
        .Statics<&Self::SetMonsterTips>();
    DescribeWaves(type);
}

namespace {

// The effect with which the player leaves a map (part 0) or arrives in the next (part 1), and how many seconds he waits
// for it.
struct TeleportEffect {
    // "param" holds the paths of both parts, separated by a comma. If the part has no path, the
    // wait stays 0, whatever the row says. Otherwise milliseconds become seconds within limits:
    // 2500 gives 2.5, 60000 gives 10, and a negative value gives 0.
    explicit TeleportEffect(size_t part) {
        const auto& row = ConfigManager::Instance().Consts().GetLuaTable(10004);
        auto paths = engine::Split(Column<std::string>(row, "param"), ',');
        if (part < paths.size()) path = paths[part];
        constexpr int32_t maxMilliseconds = 10000;
        if (!path.empty())
            waitSeconds = std::clamp(Column<int32_t>(row, part == 0 ? "val1" : "val2"), 0, maxMilliseconds) / 1000.0;
    }
    std::string path;
    double waitSeconds = 0;
};

// Returns null if the resource can't be loaded. The caller has to destroy the effect.
engine::SceneObject* ShowEffect(const std::string& path, const engine::Vec3& place) {
    auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) return nullptr;
    engine::SceneObject* effect = engine::Runtime::Current().Copy(source->Root(), place, engine::Quat());
    effect->GetTransform().SetLocalScale({1, 1, 1});
    effect->SetActive(true);
    return effect;
}

}  // namespace

void GameLogicMgr::HideJoystick() { CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_STATE, EventParameter::Get(1)); }

// While a cutscene plays, the joystick stays hidden: the end of the cutscene shows it.
void GameLogicMgr::ShowJoystickUnlessInCutscene() {
    if (CutSceneManager::Instance().CurID() == 0)
        CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_STATE, EventParameter::Get(0));
}

// Listens as soon as it is created: it leads the player into his first map while it is still disabled.
void GameLogicMgr::OnCreated() {
    RegisterHandler<&GameLogicMgr::EventFunction>(GE_BEFORE_LOADSCENE, *this);
    RegisterHandler<&GameLogicMgr::OnExitFuBen>(GE_FuBen_exit, *this);
    RegisterHandler<&GameLogicMgr::OnLoadingEnd>(GE_FuBen_loading_end, *this);
    RegisterHandler<&GameLogicMgr::OnEventConnectStart>(GE_UI_PANEL_CONNECT_START, *this);
    RegisterHandler<&GameLogicMgr::OnEventConnectSuccess>(GE_UI_PANEL_CONNECT_SUCCESS, *this);
    RegisterHandler<&GameLogicMgr::OnServerPushItemData>(GE_MSG_FUBEN_SYNRESULT, *this);
}

void GameLogicMgr::OnFrame() {
    // Set anew in each frame, so while m_bScaleTime is on, a scale set elsewhere doesn't last.
    if (m_bScaleTime) CoreEntry::gTimeMgr()->SetTimeScale(0.2f);
    HandleSkillKeys();
    TriggerNextWaveIfInZone();
}

// --- From one map to the next

void GameLogicMgr::EventFunction(GameEvent, EventParameter*) {
    // DoEnterScene finds out at its end which map to enter, so a newer map needs no task of its own.
    if (!m_leaveMapTask.Ended()) return;
    // A failure in the panels is only logged, so that the task below starts in any case.
    engine::RunAndLogFailure("the panels of the last map", [] {
        CoreEntry::gMainPanelMgr()->Release(false);
        CoreEntry::gMainPanelMgr()->SetUIVisible(false);
    });
    m_leaveMapTask = StartTask<&GameLogicMgr::DoEnterScene>();
}

engine::Task GameLogicMgr::DoEnterScene() {
    const uint32_t mapChangeNumber = MapMgr::Instance().MapChangeNumber();
    // 0 means that the player comes from no map; then neither the leave effect nor the arrival
    // effect is shown.
    preSceneId = MapMgr::Instance().GetCurSceneID() > 0 ? MainRole::Instance().m_mapid : 0;
    engine::Ref<engine::SceneObject> effect;
    // Unscaled time, so that slow motion or a stopped game doesn't prolong the wait.
    double end = UnscaledTime();
    // Even if this fails, the player enters the next map.
    engine::RunAndLogFailure("the leave effect", [&] {
        auto player = CoreEntry::gActorMgr()->MainPlayer;
        if (preSceneId <= 0 || !player) return;
        player->StopMove(true);
        TeleportEffect leaving(0);
        if (leaving.path.empty()) return;
        // Moved before the effect is loaded: the wait is the same if ShowEffect returns null.
        end += leaving.waitSeconds;
        HideJoystick();
        effect = ShowEffect(leaving.path, player->GetTransform().Position());
    });
    // A player who has gone to another scene meanwhile has nothing more to wait for.
    auto isSameMapChange = [&] { return MapMgr::Instance().MapChangeNumber() == mapChangeNumber; };
    // Waits at least one frame, even without an effect.
    do co_await engine::NextFrame();
    while (UnscaledTime() < end && isSameMapChange());
    engine::Runtime::Current().Destroy(effect);
    ShowJoystickUnlessInCutscene();
    CoreEntry::gMainPanelMgr()->SetUIVisible(true);
    // If the map changed again during the wait, EventFunction started no second task, because this
    // one was still running. So this one enters the newer map, as long as MapMgr is still leaving
    // the previous one; otherwise there is nothing left to enter.
    if (isSameMapChange() || MapMgr::Instance().IsLeavingPreviousMap()) MapMgr::Instance().DoEnterScene();
}

// Counterpart of the leave effect in DoEnterScene, but it waits out its time even if the map
// changes meanwhile.
engine::Task GameLogicMgr::LoadInterChuanSongEffect() {
    engine::Ref<engine::SceneObject> effect;
    double end = UnscaledTime();
    engine::RunAndLogFailure("the arrival effect", [&] {
        if (preSceneId <= 0) return;
        TeleportEffect arriving(1);
        if (arriving.path.empty()) return;
        end += arriving.waitSeconds;
        HideJoystick();
        const engine::Vec2& place = MapMgr::Instance().PlayerInitPos;
        // The start place is a point on the ground plan: its y is the z of the world, and the
        // height comes from the terrain.
        effect = ShowEffect(arriving.path, {place.x, CommonTools::GetTerrainHeight(place), place.y});
    });
    do co_await engine::NextFrame();
    while (UnscaledTime() < end);
    ShowJoystickUnlessInCutscene();
    engine::Runtime::Current().Destroy(effect);
}

engine::Task GameLogicMgr::WaitingForRemotePlayers() { co_await engine::NextFrame(); }

engine::Task GameLogicMgr::DelayExit() {
    co_await engine::NextFrame();
    MapMgr::Instance().EnterLoginOutScene();
}

// --- The fight

void GameLogicMgr::pauseGame() {
    CoreEntry::SetGameStart(false);
    pauseAllMonsterAction();
}

// The pause lasts as long as somebody holds the returned pointer. Switches keeps only a weak
// reference, so callers who overlap share one pause, and it ends when the last of them lets go. A
// caller who drops the result at once gets no lasting pause. The char is a mere placeholder; only
// its lifetime counts.
std::shared_ptr<void> GameLogicMgr::PauseFightWhileHeld() {
    auto& currentPause = CoreEntry::Switches().pause;
    auto pause = currentPause.lock();
    if (!pause) currentPause = pause = std::make_shared<char>();
    pauseAllMonsterAction();
    return pause;
}

void GameLogicMgr::pauseAllMonsterAction() {
    // A copy, so that the loop holds even if the list changes while the monsters are told to
    // stand.
    const auto monsters = CoreEntry::gActorMgr()->GetAllMonsterActors();
    for (const auto& monster : monsters) {
        if (monster && !monster->IsDeath()) monster->Stand();
    }
}

namespace {

bool IsMonster(const engine::Ref<ActorObj>& actor) {
    if (!actor) return false;
    ActorType type = actor->mActorType;
    return type == AT_MONSTER || type == AT_BOSS || type == AT_MECHANICS;
}
// Monsters of other teams count neither in HasMonsters nor in IsMonsterAllDeath.
bool IsEnemy(const engine::Ref<ActorObj>& actor) { return IsMonster(actor) && actor->m_TeamType == 3; }

}  // namespace

// Returns the first boss in the list, dead or alive, or null if there is none.
ActorObj* GameLogicMgr::GetBossActorBase() const {
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
        if (actor && actor->mActorType == AT_BOSS) return actor.Get();
    }
    return nullptr;
}

engine::SceneObject* GameLogicMgr::GetBossActorObject() const {
    ActorObj* boss = GetBossActorBase();
    return boss ? &boss->Owner() : nullptr;
}

// Dead enemies count as long as they are in the list. With two dead ones still listed, both this
// and IsMonsterAllDeath return true.
bool GameLogicMgr::HasMonsters() const {
    return std::ranges::any_of(CoreEntry::gActorMgr()->GetAllMonsterActors(), IsEnemy);
}

// Also true when the list has no enemies, as before the first of them appears; ask HasMonsters to
// tell the cases apart.
bool GameLogicMgr::IsMonsterAllDeath() const {
    return std::ranges::none_of(CoreEntry::gActorMgr()->GetAllMonsterActors(),
                                [](const auto& actor) { return IsEnemy(actor) && !actor->IsDeath(); });
}

// Takes monsters of whatever team, unlike the two questions above.
void GameLogicMgr::PlayAllMonsterDeathAction() {
    const auto monsters = CoreEntry::gActorMgr()->GetAllMonsterActors();
    for (const auto& monster : monsters) {
        if (IsMonster(monster) && !monster->IsDeath()) monster->FallDead();
    }
}

void GameLogicMgr::actorGameObjectListNullError(int32_t index) {
    log::Error("actorGameObjectListNullError index:{0}", index);
}

void GameLogicMgr::resumeGame() { CoreEntry::SetGameStart(true); }

// The way back to the player begins only when the move to the boss has ended.
engine::Task GameLogicMgr::OnBossEnter(int32_t resID) {
    engine::Task moveToBoss = CoreEntry::gCameraMgr()->_moveToTarget(resID);
    co_await moveToBoss;
    engine::Task moveToPlayer = CoreEntry::gCameraMgr()->_moveToPlayer();
    co_await moveToPlayer;
}

// Map 1 has type 0 without a look at the configuration.
int32_t GameLogicMgr::GetCurSceneType() const {
    int32_t map = MainRole::Instance().m_mapid;
    return map == 1 ? 0 : ConfigManager::Instance().Map().GetSceneType(map);
}

bool GameLogicMgr::SpawnMonster(int32_t, const engine::Vec3&, engine::Ref<engine::SceneObject>& obj, bool) {
    obj = nullptr;
    return true;
}

void GameLogicMgr::Send_ALLMONSTER_DEATH() { CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_ALLMONSTER_DEATH); }

void GameLogicMgr::OnExitFuBen(GameEvent, EventParameter*) {
    CoreEntry::gActorMgr()->ClearActor();
    // Stops whatever this object has scheduled, so a pending ConnectTimeOut is dropped, too.
    CancelAllScheduled();
    m_TurbulenceSpawnMonsters.clear();
    m_bNeedCheckZone = false;
}

void GameLogicMgr::OnLoadingEnd(GameEvent, EventParameter*) {
    // Looks for the door only if the map has a description.
    if (CoreEntry::Switches().gCurrentMapDesc && !engine::Runtime::Current().Find("door"))
        log::Error("can not find door or it is hidden");
}

void GameLogicMgr::OnEventConnectStart(GameEvent, EventParameter*) {
    log::Info("OnEventConnectStart");
    // A new start replaces the old deadline: with starts at 0 and 6 s, the timeout comes at 16 s,
    // not at 10.
    CancelScheduled<&GameLogicMgr::ConnectTimeOut>();
    Schedule<&GameLogicMgr::ConnectTimeOut>(10);
}

void GameLogicMgr::OnEventConnectSuccess(GameEvent, EventParameter*) {
    log::Info("OnEventConnectSuccess");
    CancelScheduled<&GameLogicMgr::ConnectTimeOut>();
}

void GameLogicMgr::ConnectTimeOut() { log::Info("ConnectTimeOut"); }

void GameLogicMgr::OnServerPushItemData(GameEvent, EventParameter*) {
    log::DebugError("---------------OnServerPushItemData");
}

// The volume is kept in the sound manager alone, so there is no second value here to keep in step.
float GameLogicMgr::SoundVolume() const { return CoreEntry::SoundEffectMgr()->SoundVolume; }
void GameLogicMgr::SetSoundVolume(float mainPlayerVolume) {
    CoreEntry::SoundEffectMgr()->SoundVolume = mainPlayerVolume;
}

// --- Keys on a desktop

void GameLogicMgr::HandleSkillKeys() {
    // Works by changes: m_skillKeys remembers for each key whether its button is down, and a skill
    // call goes out only when that differs from the present state.
    const auto& input = engine::Shared<engine::Input>();
    auto skillCasts = ModuleServer::MS().GSkillCastMgr;
    if (!skillCasts || engine::Shared<engine::Device>().IsMobile()) return;
    // While a text is typed or a cutscene plays, held keys count as released.
    const bool acceptsKeys = !input.TextFieldTakesKeys() && CutSceneManager::Instance().CurID() == 0;
    constexpr engine::Key keys[] = {engine::Key::H, engine::Key::J, engine::Key::K, engine::Key::L, engine::Key::U};
    for (size_t i = 0; i < std::size(keys); ++i) {
        // A button goes down only in the frame in which its key does, and then stays down while
        // the key is held. So if H is held when a cutscene begins, its button is released, and it
        // stays so after the cutscene until H is pressed anew.
        const bool isHeld = acceptsKeys && (m_skillKeys[i] ? input.Held(keys[i]) : input.WentDown(keys[i]));
        if (isHeld == m_skillKeys[i]) continue;
        m_skillKeys[i] = isHeld;
        // Buttons count from 1 in the order of the keys: H is 1, U is 5.
        const auto button = static_cast<int32_t>(i + 1);
        // PressingButton tells that the button has gone down, PressedButton that it has been
        // released.
        isHeld ? skillCasts->PressingButton(button) : skillCasts->PressedButton(button);
    }
    // A player who holds a skill key fights himself, however long he holds it.
    if (m_skillKeys.any()) CoreEntry::gAutoAIMgr()->NotePlayerInputTime();
}

// One value for the whole program, not one for each object; it is returned by reference so that
// RenderMeshSwith can flip it.
bool& GameLogicMgr::bShowMesh() {
    struct Meshes {
        bool shown = true;
    };
    return engine::Shared<Meshes>().shown;
}

// Reaches the renderers that are found at this moment; one that is created later isn't changed by
// this call.
void GameLogicMgr::RenderMeshSwith() {
    bShowMesh() = !bShowMesh();
    for (engine::Component* body : engine::Runtime::Current().FindComponents(engine::TypeOf<engine::Renderer>()))
        body->SetEnabled(bShowMesh());
}

}  // namespace QEND
