// Gives code and scripts access to many of the game's managers, and to its switches. Most managers are components of
// CoreRootObj() and are created at the first call, but gSkillMgr, gObjPoolMgr and gTreyakSystem are null until the
// first map loads.
#pragma once

#include "core/SingletonComponent.h"

namespace engine {
class Camera;
class TreyakSystem;
}  // namespace engine

namespace QEND {

using engine::TreyakSystem;

class ActorMgr;
class AudioMgr;
class AutoAIMgr;
class BaseTool;
class BuffMgr;
class CameraMgr;
class EntityMgr;
class EventMgr;
class GameDBMgr;
class GameLogicMgr;
class GameObjPoolMgr;
class HttpDownloadManager;
class JoyStickMgr;
class LogMgr;
class LuaMgr;
class MainPanelMgr;
class MainThreadDispatcher;
class MorphMgr;
class NetMgr;
class ObjectPoolManager;
class ResourceLoader;
class SceneLoader;
class SceneMgr;
class SceneObjMgr;
class SkillMgr;
class TimeMgr;
class GameEffectManager;
struct GameSwitches;
class MonsterPoolMgr;
class SoundEffectManager;

class CoreEntry : public SingletonComponent<CoreEntry> {
public:
    static void Describe(engine::Type<CoreEntry>& type);

    // Returns the object with the managers. It survives scene loads.
    static engine::Ref<engine::SceneObject> CoreRootObj();

    // --- The managers. A destroyed one isn't replaced, unless CoreEntry.cpp has another rule for it.

    static engine::Ref<EventMgr> gEventMgr();
    static engine::Ref<NetMgr> netMgr();
    static engine::Ref<LogMgr> gLogMgr();
    static engine::Ref<ResourceLoader> gResLoader();
    static engine::Ref<TimeMgr> gTimeMgr();
    static engine::Ref<LuaMgr> gLuaMgr();
    static engine::Ref<MainThreadDispatcher> gMainThreadDispatcher();
    static engine::Ref<BaseTool> gBaseTool();
    static engine::Ref<ActorMgr> gActorMgr();
    static engine::Ref<EntityMgr> gEntityMgr();
    static engine::Ref<SceneLoader> gSceneLoader();
    static engine::Ref<SceneObjMgr> gSceneObjMgr();
    static engine::Ref<MorphMgr> gMorphMgr();
    static engine::Ref<GameLogicMgr> gGameMgr();
    static engine::Ref<BuffMgr> gBuffMgr();
    static engine::Ref<CameraMgr> gCameraMgr();
    static engine::Ref<MainPanelMgr> gMainPanelMgr();
    static engine::Ref<JoyStickMgr> gJoystickMgr();
    static engine::Ref<HttpDownloadManager> gHttpDownloadMgr();
    static engine::Ref<GameObjPoolMgr> gGameObjPoolMgr();
    static engine::Ref<GameDBMgr> gGameDBMgr();
    static engine::Ref<AudioMgr> gAudioMgr();
    static engine::Ref<SceneMgr> gSceneMgr();
    static engine::Ref<AutoAIMgr> gAutoAIMgr();
    static engine::Ref<SkillMgr> gSkillMgr();
    static engine::Ref<ObjectPoolManager> gObjPoolMgr();
    static engine::Ref<TreyakSystem> gTreyakSystem();
    // Returns the time manager, as a component on which tasks can be started.
    static engine::Ref<engine::Component> Helper();
    static engine::Ptr<QEND::SoundEffectManager> SoundEffectMgr();
    static engine::Ptr<GameEffectManager> GameEffectMgr();
    static engine::Ptr<MonsterPoolMgr> gMonsterPoolMgr();

    static void SetgLogMgr(engine::Ref<LogMgr> manager);
    static void SetgTimeMgr(engine::Ref<TimeMgr> manager);
    static void SetgGameMgr(engine::Ref<GameLogicMgr> manager);
    static void SetgCameraMgr(engine::Ref<CameraMgr> manager);
    static void SetgSkillMgr(engine::Ref<SkillMgr> manager);
    static void SetgObjPoolMgr(engine::Ref<ObjectPoolManager> manager);
    static void SetgTreyakSystem(engine::Ref<TreyakSystem> manager);

    static GameSwitches& Switches();
    static bool GetInitUI();
    // Returns false while the game is paused: by SetGameStart(false) or by GameLogicMgr::PauseFightWhileHeld(). Setting
    // it to true ends all pauses.
    static bool GameStart();
    static void SetGameStart(bool running);
    // Whether music is on. Setting it also starts the music of the present scene anew, or stops it.
    static bool bMusicToggle();
    static void SetbMusicToggle(bool on);
    // Starts the music of the present scene anew, or stops it if music is off.
    static void PlayOrStopMusic();
    static bool bModelShow();
    static void SetbModelShow(bool showOthers);
    static bool bLoadSceneComplete();
    static void SetbLoadSceneComplete(bool complete);
    // Returns false, unless scripts have set it to true: MapMgr switches it off for each map.
    static bool InFightScene();
    static void SetInFightScene(bool inside);

    void Init() override;
    // Creates the managers that a map needs, where they are missing. Called before each map load.
    static void CoreInit();
    // Has ModuleServer create its modules. Called once a map is loaded.
    static void InitUI();
    // Enables the managers that work in maps only. Called before each map load; it has nothing to do with fights.
    static void enterFight();
    // Disables the managers that work in maps only. Called before the game starts anew.
    static void leaveFight();

    static void SetFrameRate(int32_t rate);
    static void SetUIFrameRate() {}
    static void SetBattleFrameRate() {}
    static bool IsEditor();
    static bool IsMobaGamePlay() { return false; }
    static void RecordMainCameraObject();
    static engine::Ref<engine::Camera> GetMainCamera();
    bool NeedWaitingForReady() { return false; }
    engine::Task WaitingForReady();

    // This component may end with its scene. The managers stay: they are on CoreRootObj().
    void OnDestroyed() override {}
};

}  // namespace QEND
