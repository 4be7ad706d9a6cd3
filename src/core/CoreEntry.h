// The hub, through which code and scripts reach many of the game's managers, and its switches.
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

    // The object that carries the managers; it survives scene loads.
    static engine::Ref<engine::SceneObject> CoreRootObj();

    // Most are components of the root, made at the first call and once for all: a destroyed one is handed out as it is.
    // The rule of each stands beside it in the source.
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
    // The time manager as a host for tasks.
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
    static bool GameStart();  // false while something holds the game
    static void SetGameStart(bool running);
    static bool bMusicToggle();
    // Also silences or starts the scene's music.
    static void SetbMusicToggle(bool on);
    static bool bModelShow();
    static void SetbModelShow(bool show);
    static bool bLoadSceneComplete();
    static void SetbLoadSceneComplete(bool complete);
    static bool InFightScene();  // false in all maps, unless scripts set it
    static void SetInFightScene(bool inside);

    void Init() override;
    // The managers that a map needs; before each map load.
    static void CoreInit();
    // Has the modules built once a map stands.
    static void InitUI();
    // Not for fights: the first is called before each map, the second before the game starts anew.
    static void enterFight();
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

    // The hub's object may go with its scene; the managers stay.
    void OnDestroyed() override {}
};

}  // namespace QEND
