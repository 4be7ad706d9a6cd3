/*
 * Keeps the game's managers and hands them out through static getters. Most managers are
 * components on one root object that outlives scene loads, and each type has one slot that
 * getters, setters and CoreInit share. A getter returns what its slot holds or, if its creation
 * rule allows, adds the component first. Init sets up what the game needs from its start, CoreInit
 * fills the slots for fights, and enterFight and leaveFight then switch the fight managers on and
 * off and announce it by events. Flags such as the pause and the music live apart from the
 * managers, in the shared GameSwitches.
 */
#include "core/CoreEntry.h"

#include "actor/ActorDisplayMgr.h"
#include "actor/ActorMgr.h"
#include "actor/EntityMgr.h"
#include "actor/MonsterPoolMgr.h"
#include "actor/MorphMgr.h"
#include "actor/ObjectPoolManager.h"
#include "actor/SceneLoader.h"
#include "combat/AutoAIMgr.h"
#include "combat/BuffMgr.h"
#include "combat/SkillMgr.h"
#include "config/GameDBMgr.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/LogMgr.h"
#include "core/LuaMgr.h"
#include "core/MainThreadDispatcher.h"
#include "core/ModuleServer.h"
#include "core/ScriptSetting.h"
#include "core/TimeMgr.h"
#include "data/DungeonMgr.h"
#include "engine/behavior/TreyakSystem.h"
#include "engine/device/Device.h"
#include "engine/io/Preferences.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "fx/AudioMgr.h"
#include "fx/CameraMgr.h"
#include "fx/GameEffectManager.h"
#include "fx/SoundEffectManager.h"
#include "hud/JoyStickMgr.h"
#include "motion/BaseTool.h"
#include "motion/EventTouchMono.h"
#include "motion/MoveDispatcher.h"
#include "net/NetMgr.h"
#include "net/NetReconnect.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"
#include "scene/GameLogicMgr.h"
#include "scene/SceneMgr.h"
#include "scene/SceneObjMgr.h"
#include "start/ApplicationFunction.h"
#include "ui/MainPanelMgr.h"
#include "update/HttpDownloadManager.h"

namespace QEND {
namespace {

struct Root {
    engine::Ref<engine::SceneObject> m_coreRootObj;
};

// Each T makes this a type of its own, so the engine's shared storage keeps a separate slot for
// each manager type.
template <class T>
struct Slot {
    engine::Ref<T> manager;
};

// Returns the slot itself, not a copy, so callers can also assign to it. It creates no manager:
// the slot stays empty until someone fills it.
template <class T>
engine::Ref<T>& ManagerRef() {
    return engine::Shared<Slot<T>>().manager;
}

enum class CreationRule {
    FirstUse,       // created at the first call; not replaced when it is destroyed
    OnRoot,         // as FirstUse, but never creates the root
    Renewed,        // replaced when it is destroyed
    RenewedOnRoot,  // as Renewed, but only while there is a root
};

// The rules differ once a manager has been destroyed while the root lives: gAudioMgr then adds a
// new component, whereas gTimeMgr goes on returning the reference to the dead one, which tests as
// null.
template <class T>
engine::Ref<T> GetOrCreateManager(CreationRule rule) {
    auto& manager = ManagerRef<T>();
    // Stored() stays true after the object is destroyed, while Alive() turns false. The two
    // Renewed rules therefore test Alive(), and the others only ask whether the slot was ever
    // filled.
    bool needsCreation =
        rule == CreationRule::Renewed || rule == CreationRule::RenewedOnRoot ? !manager.Alive() : !manager.Stored();
    if (!needsCreation) [[likely]]
        return manager;
    auto& root = engine::Shared<Root>().m_coreRootObj;
    // This has to come before the call of CoreRootObj, which would create the root. If gMorphMgr
    // is the very first getter called, it returns an empty reference and leaves no root behind.
    if ((rule == CreationRule::OnRoot || rule == CreationRule::RenewedOnRoot) && !root) return manager;
    // The root was created once and is destroyed now. CoreRootObj would return that dead root, so
    // no component may be added to it.
    if (root.Stored() && !root) return nullptr;  // the game is ending
    // The manager may call this function while it is being created. GetOrAddComponent finds it on the root then.
    manager = CoreEntry::CoreRootObj()->GetOrAddComponent<T>();
    return manager;
}

// Tests for a live manager, so a repeated CoreInit adds nothing twice. It also replaces a
// destroyed manager whose own getter would not do so.
template <class T>
void MakeIfMissing() {
    if (!ManagerRef<T>()) ManagerRef<T>() = CoreEntry::CoreRootObj()->AddComponent<T>();
}

// Switches the managers of the fight mode on or off, in this order.
template <class... T>
void SetManagersEnabled(bool enabled) {
    // Reads the slots directly, because a getter could create a manager merely to switch it. Empty
    // slots are skipped, and the comma fold below guarantees the order from left to right.
    auto set = [&](engine::Component* manager) {
        if (manager) manager->SetEnabled(enabled);
    };
    (set(ManagerRef<T>().Get()), ...);
}
// Entering and leaving a fight use the same list in the same order. A manager added here is
// switched in both cases.
void SetFightManagersEnabled(bool enabled) {
    SetManagersEnabled<SkillMgr, BaseTool, GameDBMgr, ObjectPoolManager, TreyakSystem, GameLogicMgr>(enabled);
}

}  // namespace

// Tells the engine which members scripts can reach. StaticProperty pairs a getter with its setter,
// while StaticProperties lists getters alone. The ScriptSetting entries lead to fields of
// GameSwitches, so scripts and C++ code share one value.
void CoreEntry::Describe(engine::Type<CoreEntry>& type) {
    using Self = CoreEntry;
    type.Base<SingletonComponent<CoreEntry>>()
        .StaticProperties<&Self::CoreRootObj, &Self::gEventMgr, &Self::netMgr>()
        .StaticProperty<&Self::gLogMgr, &Self::SetgLogMgr>()
        .StaticProperties<&Self::gResLoader>()
        .StaticProperty<&Self::gTimeMgr, &Self::SetgTimeMgr>()
        .StaticProperties<&Self::gLuaMgr, &Self::gMainThreadDispatcher, &Self::gBaseTool, &Self::gActorMgr,
                          &Self::gEntityMgr, &Self::gSceneLoader, &Self::gSceneObjMgr, &Self::gMorphMgr>()
        .StaticProperty<&Self::gGameMgr, &Self::SetgGameMgr>()
        .StaticProperties<&Self::gBuffMgr>()
        .StaticProperty<&Self::gCameraMgr, &Self::SetgCameraMgr>()
        .StaticProperties<&Self::gMainPanelMgr, &Self::gJoystickMgr, &Self::gHttpDownloadMgr, &Self::gGameObjPoolMgr,
                          &Self::gGameDBMgr, &Self::gAudioMgr, &Self::gSceneMgr, &Self::gAutoAIMgr>()
        .StaticProperty<&Self::gSkillMgr, &Self::SetgSkillMgr>()
        .StaticProperty<&Self::gObjPoolMgr, &Self::SetgObjPoolMgr>()
        .StaticProperty<&Self::gTreyakSystem, &Self::SetgTreyakSystem>()
        .StaticProperties<&Self::Helper, &Self::SoundEffectMgr, &Self::GameEffectMgr, &Self::gMonsterPoolMgr,
                          &Self::GetInitUI>()
        .StaticProperty<&Self::GameStart, &Self::SetGameStart>()
        .StaticProperty<&Self::bMusicToggle, &Self::SetbMusicToggle>()
        .StaticProperty<&Self::bModelShow, &Self::SetbModelShow>()
        .StaticProperty<&Self::bLoadSceneComplete, &Self::SetbLoadSceneComplete>()
        .StaticProperty<&Self::InFightScene, &Self::SetInFightScene>()
        .StaticField<&ScriptSetting<&GameSwitches::m_bUseDistort>>("m_bUseDistort")
        .StaticField<&ScriptSetting<&GameSwitches::m_bUseExEff>>("m_bUseExEff")
        .StaticField<&ScriptSetting<&GameSwitches::PanelNameBeforeEnterGame>>("PanelNameBeforeEnterGame")
        .StaticField<&ScriptSetting<&GameSwitches::g_CurrentSceneMusic>>("g_CurrentSceneMusic")
        .StaticField<&ScriptSetting<&GameSwitches::cfg_bMusicToggle>>("cfg_bMusicToggle")
        .StaticField<&ScriptSetting<&GameSwitches::cfg_bEaxToggle>>("cfg_bEaxToggle")
        .StaticField<&ScriptSetting<&GameSwitches::cfg_bQualityToggle>>("cfg_bQualityToggle")
        .StaticField<&ScriptSetting<&GameSwitches::cfg_bPushToggles>>("cfg_bPushToggles")
        .StaticField<&ScriptSetting<&GameSwitches::lastLoadSceneCompleteTime>>("lastLoadSceneCompleteTime")
        .StaticField<&ScriptSetting<&GameSwitches::gCurrentMapDesc>>("gCurrentMapDesc")
        .StaticField<&ScriptSetting<&GameSwitches::LastMainCameraObject>>("LastMainCameraObject")
        .Statics<&Self::CoreInit, &Self::InitUI, &Self::enterFight, &Self::leaveFight, &Self::SetFrameRate,
                 &Self::SetUIFrameRate, &Self::SetBattleFrameRate, &Self::IsEditor, &Self::IsMobaGamePlay,
                 &Self::RecordMainCameraObject, &Self::GetMainCamera>()
        .Methods<&Self::NeedWaitingForReady, &Self::WaitingForReady>();
}

// Creates the root once only. After its destruction the dead reference is returned, so code that
// may run while the game ends has to test the result.
engine::Ref<engine::SceneObject> CoreEntry::CoreRootObj() {
    auto& root = engine::Shared<Root>().m_coreRootObj;
    if (!root.Stored()) {
        root = engine::Runtime::Current().Create("CoreRoot");
        // Without this a scene load would destroy the root with all its managers, and since the
        // reference counts as stored, no new root would follow.
        root->SurviveSceneLoads();
    }
    return root;
}

engine::Ref<EventMgr> CoreEntry::gEventMgr() { return GetOrCreateManager<EventMgr>(CreationRule::FirstUse); }
engine::Ref<NetMgr> CoreEntry::netMgr() { return GetOrCreateManager<NetMgr>(CreationRule::FirstUse); }
engine::Ref<LogMgr> CoreEntry::gLogMgr() { return GetOrCreateManager<LogMgr>(CreationRule::FirstUse); }
engine::Ref<ResourceLoader> CoreEntry::gResLoader() {
    return GetOrCreateManager<ResourceLoader>(CreationRule::FirstUse);
}
engine::Ref<TimeMgr> CoreEntry::gTimeMgr() { return GetOrCreateManager<TimeMgr>(CreationRule::FirstUse); }
engine::Ref<LuaMgr> CoreEntry::gLuaMgr() { return GetOrCreateManager<LuaMgr>(CreationRule::FirstUse); }
engine::Ref<MainThreadDispatcher> CoreEntry::gMainThreadDispatcher() {
    return GetOrCreateManager<MainThreadDispatcher>(CreationRule::FirstUse);
}
engine::Ref<BaseTool> CoreEntry::gBaseTool() { return GetOrCreateManager<BaseTool>(CreationRule::FirstUse); }
engine::Ref<ActorMgr> CoreEntry::gActorMgr() { return GetOrCreateManager<ActorMgr>(CreationRule::FirstUse); }
engine::Ref<EntityMgr> CoreEntry::gEntityMgr() { return GetOrCreateManager<EntityMgr>(CreationRule::FirstUse); }
engine::Ref<SceneLoader> CoreEntry::gSceneLoader() { return GetOrCreateManager<SceneLoader>(CreationRule::FirstUse); }
// These two return null as long as nothing else has created the root, so callers have to test the
// result.
engine::Ref<SceneObjMgr> CoreEntry::gSceneObjMgr() { return GetOrCreateManager<SceneObjMgr>(CreationRule::OnRoot); }
engine::Ref<MorphMgr> CoreEntry::gMorphMgr() { return GetOrCreateManager<MorphMgr>(CreationRule::OnRoot); }
engine::Ref<GameLogicMgr> CoreEntry::gGameMgr() { return GetOrCreateManager<GameLogicMgr>(CreationRule::FirstUse); }
engine::Ref<BuffMgr> CoreEntry::gBuffMgr() { return GetOrCreateManager<BuffMgr>(CreationRule::FirstUse); }
engine::Ref<CameraMgr> CoreEntry::gCameraMgr() { return GetOrCreateManager<CameraMgr>(CreationRule::FirstUse); }
engine::Ref<MainPanelMgr> CoreEntry::gMainPanelMgr() {
    return GetOrCreateManager<MainPanelMgr>(CreationRule::FirstUse);
}
engine::Ref<JoyStickMgr> CoreEntry::gJoystickMgr() { return GetOrCreateManager<JoyStickMgr>(CreationRule::FirstUse); }
engine::Ref<HttpDownloadManager> CoreEntry::gHttpDownloadMgr() {
    return GetOrCreateManager<HttpDownloadManager>(CreationRule::FirstUse);
}
// This getter and the next two replace a manager that was destroyed, so a reference kept from an
// earlier call can be dead while the getter already returns a new one.
engine::Ref<GameObjPoolMgr> CoreEntry::gGameObjPoolMgr() {
    return GetOrCreateManager<GameObjPoolMgr>(CreationRule::Renewed);
}
engine::Ref<GameDBMgr> CoreEntry::gGameDBMgr() { return GetOrCreateManager<GameDBMgr>(CreationRule::Renewed); }
engine::Ref<AudioMgr> CoreEntry::gAudioMgr() { return GetOrCreateManager<AudioMgr>(CreationRule::Renewed); }
// Null without a root, and again once the root is gone. That is why enterFight tests the result of
// gAutoAIMgr.
engine::Ref<SceneMgr> CoreEntry::gSceneMgr() { return GetOrCreateManager<SceneMgr>(CreationRule::RenewedOnRoot); }
engine::Ref<AutoAIMgr> CoreEntry::gAutoAIMgr() { return GetOrCreateManager<AutoAIMgr>(CreationRule::RenewedOnRoot); }
// CoreInit creates these three.
engine::Ref<SkillMgr> CoreEntry::gSkillMgr() { return ManagerRef<SkillMgr>(); }
engine::Ref<ObjectPoolManager> CoreEntry::gObjPoolMgr() { return ManagerRef<ObjectPoolManager>(); }
engine::Ref<TreyakSystem> CoreEntry::gTreyakSystem() { return ManagerRef<TreyakSystem>(); }

// Hands out the time manager under its base type, and creates it if this is the first call for it.
engine::Ref<engine::Component> CoreEntry::Helper() { return gTimeMgr(); }

namespace {

// Returns a manager that is no component. It is created at the first call.
template <class T>
engine::Ptr<T> GetOrCreatePlainManager() {
    // A local type in a function template is distinct for each T, so each manager gets its own
    // holder. The initializer creates the manager together with the holder. Such managers don't
    // sit on the root and don't end with it.
    struct Holder {
        engine::Ptr<T> manager = engine::New<T>();
    };
    return engine::Shared<Holder>().manager;
}

// Remembers across calls of Init that the first value for sounds has been set.
struct SoundDefault {
    bool isSet = false;
};

}  // namespace

engine::Ptr<QEND::SoundEffectManager> CoreEntry::SoundEffectMgr() {
    return GetOrCreatePlainManager<SoundEffectManager>();
}
engine::Ptr<GameEffectManager> CoreEntry::GameEffectMgr() { return GetOrCreatePlainManager<GameEffectManager>(); }
engine::Ptr<MonsterPoolMgr> CoreEntry::gMonsterPoolMgr() { return GetOrCreatePlainManager<MonsterPoolMgr>(); }

// The setters only redirect the slot. They neither add the new manager to the root nor destroy the
// previous one.
void CoreEntry::SetgLogMgr(engine::Ref<LogMgr> manager) { ManagerRef<LogMgr>() = manager; }
void CoreEntry::SetgTimeMgr(engine::Ref<TimeMgr> manager) { ManagerRef<TimeMgr>() = manager; }
void CoreEntry::SetgGameMgr(engine::Ref<GameLogicMgr> manager) { ManagerRef<GameLogicMgr>() = manager; }
void CoreEntry::SetgCameraMgr(engine::Ref<CameraMgr> manager) { ManagerRef<CameraMgr>() = manager; }
void CoreEntry::SetgSkillMgr(engine::Ref<SkillMgr> manager) { ManagerRef<SkillMgr>() = manager; }
void CoreEntry::SetgObjPoolMgr(engine::Ref<ObjectPoolManager> manager) { ManagerRef<ObjectPoolManager>() = manager; }
void CoreEntry::SetgTreyakSystem(engine::Ref<TreyakSystem> manager) { ManagerRef<TreyakSystem>() = manager; }

GameSwitches& CoreEntry::Switches() { return engine::Shared<GameSwitches>(); }
bool CoreEntry::GetInitUI() { return Switches().m_bInitUI; }
// The game runs only if it was started and nobody holds a pause token. Dropping the last token
// lets it go on without another call, provided that gameStart is still true.
bool CoreEntry::GameStart() { return Switches().gameStart && Switches().pause.expired(); }
// Setting this to true also ends all pauses by films and bosses, which hold a token of GameSwitches::pause.
void CoreEntry::SetGameStart(bool running) {
    Switches().gameStart = running;
    // This only detaches the weak reference. Holders keep their tokens, but these no longer count,
    // and dropping one later changes nothing. Setting false leaves the tokens alone.
    if (running) Switches().pause.reset();
}
bool CoreEntry::bMusicToggle() { return Switches().cfg_bMusicToggle; }
bool CoreEntry::bModelShow() { return Switches().cfg_bModelShowToggle; }
bool CoreEntry::bLoadSceneComplete() { return Switches().m_bLoadSceneComplete; }
void CoreEntry::SetbLoadSceneComplete(bool complete) { Switches().m_bLoadSceneComplete = complete; }
bool CoreEntry::InFightScene() { return Switches().m_inFightScene; }
void CoreEntry::SetInFightScene(bool inside) { Switches().m_inFightScene = inside; }

void CoreEntry::Init() {
    engine::Shader::GlobalMaterial().SetKeyword("_FOG_ON", false);
    engine::Shader::GlobalMaterial().SetKeyword("DISTORT_OFF", false);
    // Without a stored value the default of 1 turns music on. A stored value other than 1 turns it
    // off.
    Switches().cfg_bMusicToggle = engine::Shared<engine::Preferences>().GetInt("B_AUDIO", 1) == 1;
    // Sounds are on at first if music is. Only the first call sets this: afterwards the scripts set what the player has
    // chosen, and they do so only once.
    if (!std::exchange(engine::Shared<SoundDefault>().isSet, true))
        Switches().cfg_bEaxToggle = Switches().cfg_bMusicToggle;
    // Asking for a manager creates it, so these four exist, in this order, before
    // ApplicationFunction is added below.
    gEventMgr()->SetEnabled(true);
    netMgr()->SetEnabled(true);
    gLogMgr()->SetEnabled(true);
    gResLoader()->SetEnabled(true);
    // ApplicationFunction needs this reference to reconnect after a long pause and skips that
    // without it. A repeated Init finds the existing component instead of adding a second one,
    // which would handle each key twice.
    CoreRootObj()->GetOrAddComponent<ApplicationFunction>()->netMgr = netMgr();
    ActorDisplayMgr::Instance().Init();
}

// Has to run before code relies on gSkillMgr, gObjPoolMgr or gTreyakSystem, since those getters
// only read their slots and return null until then.
void CoreEntry::CoreInit() {
    MakeIfMissing<BaseTool>();
    MakeIfMissing<SkillMgr>();
    MakeIfMissing<GameDBMgr>();
    MakeIfMissing<ObjectPoolManager>();
    MakeIfMissing<GameObjPoolMgr>();
    MakeIfMissing<TreyakSystem>();
    MakeIfMissing<GameLogicMgr>();
    MakeIfMissing<EventTouchMono>();
    MakeIfMissing<SceneObjMgr>();
    MakeIfMissing<MorphMgr>();
    gJoystickMgr();  // created here, so that in each frame it runs before the bodies that it moves
    MoveDispatcher::Instance().Init();
}

void CoreEntry::InitUI() {
    if (Switches().m_bInitUI) return;
    // Set before the call, so that a nested InitUI returns at once. leaveFight clears the flag,
    // and the next InitUI then initializes the modules again.
    Switches().m_bInitUI = true;
    ModuleServer::MS().Initialize();
}

void CoreEntry::enterFight() {
    // Reads the slot rather than calling gGameMgr, which would create the manager. Without one,
    // the whole call has no effect: no flag is changed and no event is raised.
    auto gameLogic = ManagerRef<GameLogicMgr>();
    if (!gameLogic) return;
    DungeonMgr::Instance().bLoadFirstUI = true;
    if (auto autoAI = gAutoAIMgr()) autoAI->SetAutoFight(false);
    SetInFightScene(true);
    // The managers are switched on and the game resumed before the event, so its listeners find a
    // running fight.
    SetFightManagersEnabled(true);
    gameLogic->resumeGame();
    gEventMgr()->TriggerEvent(GE_FuBen_enter);
    // leaveFight stores 1 as well, so a scale stored during one fight doesn't carry over into the
    // next.
    gTimeMgr()->StoreGlobalScale(1);
}

void CoreEntry::leaveFight() {
    auto gameLogic = ManagerRef<GameLogicMgr>();
    if (!gameLogic) return;
    // The flag and the managers go off before GE_FuBen_exit is raised, so listeners already see
    // the state outside a fight.
    SetInFightScene(false);
    SetFightManagersEnabled(false);
    Switches().m_bInitUI = false;
    gameLogic->SetPvpType(PVP_TYPE_NOPE);
    gEventMgr()->TriggerEvent(GE_FuBen_exit);
    gTimeMgr()->StoreGlobalScale(1);
    // The pools are released last, after the exit event was raised. The manager is disabled by now
    // but can still be called; its slot is empty if CoreInit never ran.
    if (auto pools = gObjPoolMgr()) pools->ReleaseObjectPool();
}

// Changes the running game only. The preference "B_AUDIO", from which Init reads this flag, isn't
// written here.
void CoreEntry::SetbMusicToggle(bool on) {
    Switches().cfg_bMusicToggle = on;
    PlayOrStopMusic();
}

// Looks the object up by name at each call, so no reference can go stale when a scene changes. If
// there is no such object or it has no audio source, only the flag has changed.
void CoreEntry::PlayOrStopMusic() {
    auto* object = engine::Runtime::Current().Find("Audio1");
    auto* music = object ? object->GetComponent<engine::AudioSource>() : nullptr;
    if (!music) return;
    music->mute = !bMusicToggle();
    if (bMusicToggle()) {
        // Switching music on replaces whatever volume was set before.
        music->volume = 1;
        music->Play();
    } else {
        music->Stop();
    }
}

void CoreEntry::SetbModelShow(bool showOthers) {
    // An unchanged value raises no event. Otherwise the flag is stored first, so that listeners
    // read the new value.
    if (showOthers == bModelShow()) return;
    Switches().cfg_bModelShowToggle = showOthers;
    gEventMgr()->TriggerEvent(GE_SETTING_ACTORDISPLAYNUM);
}

// Has no effect in the development tool, whose own frame rate stays.
void CoreEntry::SetFrameRate(int32_t rate) {
    if (!IsEditor()) engine::Shared<engine::Device>().targetFrameRate = rate;
}

bool CoreEntry::IsEditor() { return engine::Shared<engine::Device>().platform == engine::Platform::DevelopmentTool; }

// Keeps the camera's object for GetMainCamera to fall back on. If there is no main camera at the
// moment, the earlier record stays.
void CoreEntry::RecordMainCameraObject() {
    if (auto camera = gCameraMgr()->MainCamera()) Switches().LastMainCameraObject = &camera->Owner();
}

// Prefers the camera manager's present camera and then tries the recorded object. The result is
// null if neither yields a camera, so callers have to test it.
engine::Ref<engine::Camera> CoreEntry::GetMainCamera() {
    if (auto camera = gCameraMgr()->MainCamera()) return camera;
    auto last = Switches().LastMainCameraObject;
    return last ? last->GetComponent<engine::Camera>() : nullptr;
}

engine::Task CoreEntry::WaitingForReady() {
    // gGameMgr creates the manager if needed, so null means that it was destroyed or the game is
    // ending. The task then finishes without waiting.
    if (auto gameLogic = gGameMgr()) {
        engine::Task waiting = StartTask(gameLogic->WaitingForRemotePlayers());
        co_await waiting;
    }
}

}  // namespace QEND
