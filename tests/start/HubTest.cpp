// The hub: its managers, its switches and fight mode, and the modules of the maps.
#include <gmock/gmock.h>

#include "LogLines.h"
#include "actor/ObjectPoolManager.h"
#include "combat/SkillMgr.h"
#include "config/GameDBMgr.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/ModuleServer.h"
#include "core/TimeMgr.h"
#include "engine/behavior/TreyakSystem.h"
#include "engine/io/Preferences.h"
#include "res/GameObjPoolMgr.h"
#include "scene/GameLogicMgr.h"
#include "scene/SceneMgr.h"

namespace QEND {
namespace {

using testing::ElementsAre;

// Exercises the hub against a runtime that is built anew for each test: which managers come back
// after their destruction, which switches follow the preferences, what fight mode turns on and
// off, and how modules are started. Managers appear on request or through CoreInit, so the order
// of calls inside a test is part of what it checks. The fixture shares one log, one runtime and
// one list of raised events.
class Hub : public testing::Test {
protected:
    // Notes each of these events when it is raised.
    void RecordEvents(std::initializer_list<GameEvent> events) {
        // All listeners append to one list, so it shows the order across different events, and an
        // event raised twice appears twice.
        for (GameEvent event : events) {
            CoreEntry::gEventMgr()->AddListener(event, EventMgr::EventFunction([this](GameEvent ge, EventParameter*) {
                                                    recordedEvents.push_back(ge);
                                                }));
        }
    }

    // Stands before the runtime because members are destroyed in reverse order: the log is still
    // there while the runtime is torn down.
    LogLines log;
    engine::Runtime runtime;
    std::vector<int32_t> recordedEvents;
};

TEST_F(Hub, DestroyedManagersReturnExceptTimeMgr) {
    EXPECT_FALSE(CoreEntry::gSceneMgr()) << "it needs the root";
    EXPECT_FALSE(CoreEntry::gSkillMgr());
    // Asking for the two managers above must not have made the root as a side effect.
    EXPECT_FALSE(runtime.Find("CoreRoot"));

    // These two requests bring the root into being, so gSceneMgr now succeeds where it returned
    // nothing before.
    auto times = CoreEntry::gTimeMgr();
    auto effects = CoreEntry::gGameObjPoolMgr();
    auto scenes = CoreEntry::gSceneMgr();
    ASSERT_TRUE(scenes);
    EXPECT_FALSE(CoreEntry::gSkillMgr()) << "a map has to ask for it";
    for (engine::Ref<engine::Component> manager :
         {engine::Ref<engine::Component>(times), engine::Ref<engine::Component>(effects),
          engine::Ref<engine::Component>(scenes)})
        runtime.DestroyNow(manager);
    EXPECT_FALSE(CoreEntry::gTimeMgr()) << "made once for all";
    EXPECT_TRUE(CoreEntry::gGameObjPoolMgr());
    EXPECT_TRUE(CoreEntry::gSceneMgr());

    CoreEntry::CoreInit();
    auto skills = CoreEntry::gSkillMgr();
    ASSERT_TRUE(skills);
    // A second CoreInit keeps a living SkillMgr; only after its destruction does the next CoreInit
    // make another.
    CoreEntry::CoreInit();
    EXPECT_EQ(CoreEntry::gSkillMgr(), skills);
    runtime.DestroyNow(skills);
    CoreEntry::CoreInit();
    EXPECT_TRUE(CoreEntry::gSkillMgr());
}

TEST_F(Hub, MusicSwitchComesFromPreferences) {
    engine::Shared<engine::Preferences>().SetInt("B_AUDIO", 0);
    // Set to true first, so that the check below proves that the start of the hub has overwritten
    // it.
    CoreEntry::Switches().cfg_bEaxToggle = true;
    engine::Ref<engine::SceneObject> hubObject = &CoreEntry::Instance().Owner();
    EXPECT_FALSE(CoreEntry::bMusicToggle());
    EXPECT_FALSE(CoreEntry::Switches().cfg_bEaxToggle);

    // The hub's own object is destroyed with its scene; the managers stay.
    auto times = CoreEntry::gTimeMgr();
    runtime.SwitchScene("next", [] { return std::vector<engine::SceneObject*>(); });
    runtime.Step(0);
    EXPECT_FALSE(hubObject);
    engine::Shared<engine::Preferences>().SetInt("B_AUDIO", 1);
    // A new hub reads the preference again, now 1, while the TimeMgr is still the same object.
    CoreEntry::Instance();
    EXPECT_TRUE(CoreEntry::bMusicToggle());
    EXPECT_EQ(CoreEntry::gTimeMgr(), times);
}

TEST_F(Hub, FightModeEnablesFightManagers) {
    RecordEvents({GE_FuBen_enter, GE_FuBen_exit, GE_SETTING_ACTORDISPLAYNUM});
    CoreEntry::enterFight();
    EXPECT_FALSE(CoreEntry::InFightScene()) << "there is no stage yet";
    CoreEntry::CoreInit();
    // Cleared so that GameStart below can only be true through enterFight.
    CoreEntry::SetGameStart(false);
    CoreEntry::enterFight();
    EXPECT_TRUE(CoreEntry::InFightScene() && CoreEntry::GameStart());
    EXPECT_TRUE(CoreEntry::gObjPoolMgr()->Enabled());

    // Gives leaveFight a PvP state and a UI flag to reset; otherwise the check after it would
    // prove nothing.
    CoreEntry::gGameMgr()->SetPvpType(PVP_TYPE_ARENA);
    CoreEntry::InitUI();
    CoreEntry::leaveFight();
    EXPECT_FALSE(CoreEntry::InFightScene() || CoreEntry::GetInitUI() || CoreEntry::gGameMgr()->IsPvpState());
    for (engine::Component* manager : std::initializer_list<engine::Component*>{
             CoreEntry::gSkillMgr().Get(), CoreEntry::gGameDBMgr().Get(), CoreEntry::gObjPoolMgr().Get(),
             CoreEntry::gTreyakSystem().Get(), CoreEntry::gGameMgr().Get()})
        EXPECT_FALSE(manager->Enabled()) << manager->GetType().Name();

    // Setting the value it already has raises no event. Only the change on the next line does, so
    // the list ends with a single GE_SETTING_ACTORDISPLAYNUM.
    CoreEntry::SetbModelShow(CoreEntry::bModelShow());
    CoreEntry::SetbModelShow(!CoreEntry::bModelShow());
    EXPECT_THAT(recordedEvents, ElementsAre(GE_FuBen_enter, GE_FuBen_exit, GE_SETTING_ACTORDISPLAYNUM));
}

// Loads successfully and throws only while initializing, so the failure arises in the later of the
// two stages.
class BrokenModule : public IModule {
public:
    static void Describe(engine::Type<BrokenModule>& type) { type.Base<IModule>(); }
    bool LoadSrv(IModuleServer&) override { return true; }
    void InitializeSrv() override { throw std::runtime_error("broken"); }
};

class GoodModule : public BrokenModule {
public:
    static void Describe(engine::Type<GoodModule>& type) { type.Base<BrokenModule>(); }
    void InitializeSrv() override { ++inits; }
    int inits = 0;
};

TEST_F(Hub, ModulesAreCreatedOnce) {
    auto& server = ModuleServer::MS();
    EXPECT_FALSE(server.GSkillCastMgr);
    server.Initialize();  // the list of cooldowns may come before the first map
    auto casts = server.GSkillCastMgr;
    CoreEntry::InitUI();
    // With the flag cleared, InitUI runs again from the state it had the first time, and still
    // must not make the modules twice.
    CoreEntry::Switches().m_bInitUI = false;
    CoreEntry::InitUI();
    EXPECT_TRUE(casts);
    EXPECT_EQ(server.GSkillCastMgr, casts);
    EXPECT_TRUE(server.GDropMgr && server.GFlyTextMgr && server.GFlyAttrMgr && server.GDropTextMgr &&
                server.GFixedFlyMgr && server.GGmMgr);
    // GSkillCastMgr and the six modules checked above make seven; a repeated creation would raise
    // the number.
    EXPECT_EQ(server.mLogicModules.size(), 7u);
}

TEST_F(Hub, BrokenModuleDoesNotStopOthers) {
    IModuleServer server;
    auto* object = runtime.Create();
    auto* good = object->AddComponent<GoodModule>();
    // The broken module is registered first, so the good one shows that the server goes on after
    // an exception.
    server.RegisterClassFactory(*object->AddComponent<BrokenModule>());
    server.RegisterClassFactory(*good);
    server.InitializeAllModules();
    EXPECT_EQ(good->inits, 1);
    EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("broken")));
}

}  // namespace
}  // namespace QEND
