// Monsters that come into a crowd may not take much more time than in an empty place.
#include "Compare.h"
#include "actor/ActorMgr.h"
#include "actor/ObjectPoolManager.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/RaiseEvent.h"
#include "engine/base/Log.h"
#include "engine/object/Runtime.h"
#include "res/LoadModule.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

// A runtime with the managers of a scene, filled with `others` monsters that stay. Two of these
// live side by side in the test, so methods called later first make their own runtime the current
// one.
struct TestWorld {
    explicit TestWorld(int64_t others) {
        // `Enter` gives its monsters ConfigID 1, and that row leads by `modelId` to row 11 of the
        // models.
        CoreEntry::gLuaMgr()->DoString(R"(
            ConfigData = {NpcConfig = {Model = {[11] = {skl = "", size = 10000, type = 2, san_born = "", castShadow = ""}}}}
            t_monster = {[1] = {modelId = 11, scale = 1, name = "Wolf", level = 3, hpCount = 0, foot_pfx = ""}})");
        CoreEntry::CoreRootObj()->AddComponent<LoadModule>();
        CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
        CoreEntry::gObjPoolMgr()->PushPortalToPool(11);
        CoreEntry::gSceneObjMgr();
        RaiseEvent(GE_AFTER_LOADSCENE);
        Enter(1, others);
    }

    // Queues `count` monsters with ids from `from` upwards, then runs a frame for each, since one
    // appears per frame. With a count of 0 it does nothing.
    void Enter(int64_t from, int64_t count) {
        engine::Runtime::Scope scope(runtime);
        auto manager = CoreEntry::gSceneObjMgr();
        for (int64_t id = from; id < from + count; ++id) {
            auto monster = engine::New<MsgData_sSceneObjectEnterMonster>();
            monster->ObjType = EnEntType_Monster;
            monster->Guid = id;
            monster->ConfigID = 1;
            manager->CacheSceneObj(EnEntType_Monster, id, monster);
        }
        for (int64_t i = 0; i < count; ++i) manager->OnFrame();
    }
    void EnterAndLeave() {
        // The ids 1000 to 1009 stay clear of the residents, who have 1 to 200 in the crowded
        // world.
        constexpr int64_t first = 1000, count = 10;
        Enter(first, count);
        engine::Runtime::Scope scope(runtime);
        // The same ids return in the next call, so all ten have to leave here. Each must have an
        // actor by now, which is why `Enter` runs as many frames as it queues monsters.
        for (int64_t id = first; id < first + count; ++id)
            CoreEntry::gSceneObjMgr()->RemoveOrPostpone(*CoreEntry::gActorMgr()->GetActorByServerID(id));
    }

    // Built before the body of the constructor, which already needs it.
    engine::Runtime runtime;
};

TEST(Crowds, ArrivalsCostNoMoreBesideManyOthers) {
    // The monsters have no models here, and each would be reported.
    engine::log::SetSink([](engine::Severity, std::string_view) {});
    TestWorld empty(0), crowded(200);
    EXPECT_LE(MeasureRatio(
                  "10 monsters come and go beside 200 others", [&] { empty.EnterAndLeave(); },
                  [&] { crowded.EnterAndLeave(); }),
              1.5);
}

}  // namespace
}  // namespace QEND
