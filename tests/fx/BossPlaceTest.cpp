// The entrance of the sample world's boss. The player gets the camera and the game back afterwards.
#include <gtest/gtest.h>

#include "actor/ActorMgr.h"
#include "engine/input/Input.h"
#include "fx/CameraCircle.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "net/NetMgr.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Maps.h"

namespace QEND {
namespace {

// Plays the boss's entrance in the sample world and checks that camera, UI and running game come
// back however it ends. StartEntrance brings the player to the boss and returns during the ride,
// with the game paused and the UI hidden. Each test then lets the ride end or interrupts it in its
// own way. ExpectCameraAndUiBack is the common last step, so it must follow StartEntrance.
class BossEntrances : public testing::Test, protected SampleGame {
protected:
    sample::Thing& Boss() {
        for (sample::Map& map : world->maps) {
            for (sample::Thing& thing : map.things) {
                if (thing.kind == EnEntType_Monster && thing.configId == 201) return thing;
            }
        }
        // There is no Thing to refer to in this case, so the search throws instead of returning.
        throw std::runtime_error("there is no boss");
    }
    // Brings the player near the boss, and waits until the camera rides around that one.
    void StartEntrance() {
        const sample::Place at = Boss().place;  // he himself may move in memory
        Enter("Anna", 1);
        CutSceneManager::Instance().SetHavePlay(2);  // the film that shows the boss once
        Until("the first map", [this] { return role->hasLoadedMap; });
        // The player arrives 23 units from the boss, where the ride must not have begun yet. The
        // later move to 17 units starts it, so the trigger distance lies between the two.
        sample::EnterMap(*world, *role, {at.map, at.at - engine::Vec2{0, 23}, 0});
        Until("the boss", [this] {
            return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap() && CoreEntry::gActorMgr()->GetBoss() &&
                   CoreEntry::GameStart();
        });
        EXPECT_FALSE(OnCamera<CameraCircle>());
        sample::PlaceRole(*world, *role, at.at - engine::Vec2{0, 17});
        Until("the ride", [] { return OnCamera<CameraCircle>(); });
        EXPECT_TRUE(!CoreEntry::GameStart() && !UiShows());
    }
    // Waits until the game runs with the follow camera, then steps 20 more frames, so that a late
    // remainder of the ride would show up as a failure.
    void ExpectCameraAndUiBack() {
        Until("its end", [] { return CoreEntry::GameStart() && OnCamera<CameraFollow>(); });
        for (int frame = 0; frame < 20; ++frame) Step();
        EXPECT_TRUE(OnCamera<CameraFollow>() && !OnCamera<CameraCircle>() && UiShows());
        EXPECT_EQ(OnCamera<CameraFollow>()->m_target, &CoreEntry::gActorMgr()->MainPlayer->GetTransform());
    }
    // Returns null both without a main camera and without that component, so it can be polled
    // while a map is loading.
    template <class T>
    static T* OnCamera() {
        auto camera = CoreEntry::gCameraMgr()->MainCamera();
        return camera ? camera->GetComponent<T>() : nullptr;
    }
    static bool UiShows() { return MainPanelMgr::Instance()->uiCamera()->Enabled(); }
};

TEST_F(BossEntrances, CameraAndUiReturnAfterEntrance) {
    StartEntrance();
    ExpectCameraAndUiBack();
    EXPECT_TRUE(CoreEntry::gActorMgr()->GetBoss());
}

// A touch on the screen shows the skip button, and that one ends the camera's ride.
TEST_F(BossEntrances, SkipButtonEndsEntrance) {
    StartEntrance();
    auto& input = engine::Shared<engine::Input>();
    input.ReportTouch(0, engine::TouchPhase::Began, {600, 400});
    // The step between Began and Ended puts the two phases of the touch into different frames.
    Step();
    input.ReportTouch(0, engine::TouchPhase::Ended, {600, 400});
    Step();
    const engine::SceneObject* button = runtime.Find("skipText(Clone)");
    ASSERT_TRUE(button);
    EXPECT_EQ(Tour::Instance().Tap(&button->GetTransform().FindChild("Skip")->Owner()), "");
    // The skip must take effect within four frames. The general wait in ExpectCameraAndUiBack
    // would also accept a ride that simply ran to its end.
    for (int frame = 0; frame < 4; ++frame) Step();
    EXPECT_TRUE(CoreEntry::GameStart());
    ExpectCameraAndUiBack();
}

TEST_F(BossEntrances, CameraAndUiReturnWhenBossDisappears) {
    StartEntrance();
    // The boss goes while the camera is still riding around him, so the ride loses its centre.
    CoreEntry::gActorMgr()->GetBoss()->SetToRecycle();
    ExpectCameraAndUiBack();
}

TEST_F(BossEntrances, CameraAndUiReturnWhenPlayerDies) {
    StartEntrance();
    CoreEntry::gActorMgr()->MainPlayer->FallDead();
    ExpectCameraAndUiBack();
}

TEST_F(BossEntrances, CameraAndUiReturnWhenConnectionIsLost) {
    StartEntrance();
    CoreEntry::netMgr()->forceClose();
    ExpectCameraAndUiBack();
}

TEST_F(BossEntrances, MapChangeEndsEntrance) {
    StartEntrance();
    sample::EnterMap(*world, *role, {1001, {30, 30}, 0});
    Until("the next map", [this] {
        return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap() && OnCamera<CameraFollow>() && UiShows();
    });
    // Nothing left over from the old map's entrance may pause the game or hide the UI again.
    // Checking each of 120 frames also catches a change that lasts for a single one.
    for (int frame = 0; frame < 120; ++frame) {
        Step();
        ASSERT_TRUE(CoreEntry::GameStart() && UiShows()) << frame;
    }
    ExpectCameraAndUiBack();
}

}  // namespace
}  // namespace QEND
