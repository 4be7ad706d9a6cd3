// The camera behind the player: where it stands, how it gets to somebody else, what it does about things in the way.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "core/EventNames.h"
#include "core/LogMgr.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/render/MeshRenderer.h"
#include "fx/CameraBossProcedure.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "ui/PanelWorld.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;

// Checks the follow camera, its manager and the panels that switch the world's drawing off. A View
// supplies the tagged camera object, CreateTarget somebody to look at, and Step lets time pass,
// after which the tests compare places, angles and distances. The camera aims at a point 1 above
// its target, and mLastCameraPosition holds this point, not the place of the camera. Events, the
// camera manager and the input are shared, so a change made through them reaches the view without
// a direct call. This matcher allows a distance below 0.01, as the places come from float
// arithmetic.
MATCHER_P(Near, place, "") {
    *result_listener << arg.x << ", " << arg.y << ", " << arg.z;
    return engine::Distance(arg, place) < 0.01f;
}

// Creates its object in the current Runtime, so a runtime must exist first. The struct has no
// destructor that removes the object: it lives on in the runtime until that one destroys it.
struct View {
    explicit View(float angle = 0) {
        auto* object = engine::Runtime::Current().Create("Main Camera");
        object->SetTag("MainCamera");
        camera = object->AddComponent<engine::Camera>();
        follow = object->AddComponent<CameraFollow>();
        follow->m_rotationAngle = angle;
    }
    Vec3 Position() const { return follow->GetTransform().Position(); }

    engine::Ref<engine::Camera> camera;
    engine::Ref<CameraFollow> follow;
};

class Cameras : public testing::Test {
protected:
    // The runtime owns the object, and the reference is good until the object is destroyed.
    // Several targets may share the name, because they are told apart by their transforms.
    engine::Transform& CreateTarget(const Vec3& place) {
        auto& transform = runtime.Create("somebody")->GetTransform();
        transform.SetPosition(place);
        return transform;
    }
    void Step(double seconds) { runtime.Step(seconds); }

    engine::Runtime runtime;
};

TEST_F(Cameras, FollowCameraStaysBehindTarget) {
    View view(50);
    engine::Transform& player = CreateTarget({3, 2, 1});
    view.follow->jumpToTarget(&player);
    Step(0.1);
    // A yaw of 50 degrees turns the offset of 5 units behind the target, so the camera stands
    // behind in its own direction and not along the z axis.
    Vec3 behind = engine::FromEuler({0, 50, 0}) * Vec3{0, 0, -5};
    // The target is at y = 2, so the point looked at is at y = 3. The camera is 50 / 11, about
    // 4.55, above that point.
    EXPECT_THAT(view.Position(), Near(Vec3{3, 3 + 50 / 11.0f, 1} + behind));
    EXPECT_THAT(view.follow->GetTransform().ForwardAxis(), Near(engine::Unit(Vec3{3, 3, 1} - view.Position())));
    // The listener stands at the point looked at and not at the camera, so sounds are heard from
    // the target's place.
    auto ears = engine::Runtime::Current().Find("audioListener");
    EXPECT_THAT(ears->GetTransform().Position(), Near(Vec3{3, 3, 1}));

    view.follow->m_horizontal = true;
    player.SetPosition({});
    // The event moves the camera at once, since there is no step before the checks. With the
    // target at the origin the point looked at rises to 11, and the camera stands 10 higher, at
    // 21.
    CoreEntry::gEventMgr()->TriggerEvent(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
    EXPECT_FLOAT_EQ(view.Position().y, 21);
    EXPECT_THAT(ears->GetTransform().Position(), Near(Vec3{0, 11, 0}));

    // The camera stays where it is when its target goes, and while others hold it.
    runtime.DestroyNow(&player.Owner());
    Vec3 last = view.Position();
    Step(0.1);
    EXPECT_THAT(view.Position(), Near(last));
    view.follow->jumpToTarget(&CreateTarget({50, 0, 0}));
    // Each flag alone must hold the camera. It stays at the old place although jumpToTarget has
    // already chosen a target at x = 50.
    for (bool* flag : {&view.follow->m_cameraShake, &view.follow->m_cameraZoom}) {
        *flag = true;
        Step(0.1);
        EXPECT_THAT(view.Position(), Near(last));
        *flag = false;
    }
    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    Step(0.1);
    EXPECT_THAT(view.Position(), Near(last));
    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_DISABLE);
    Step(0.1);
    // The old place was near x = 0, so anything beyond 40 shows that the camera has gone to the
    // new target after its release.
    EXPECT_GT(view.Position().x, 40);
}

TEST_F(Cameras, FrameRateIsReportedWithGmSwitch) {
    View view;
    std::vector<float> reportedRates;
    CoreEntry::gEventMgr()->AddListener(
        GE_FPS, [&](GameEvent, EventParameter* parameter) { reportedRates.push_back(parameter->floatParameter); });
    LogMgr::SetGMSwitch(true);
    // Each pass lasts about a second: steps of 0.05 give 20 frames per second and steps of 0.02
    // give 50. The fast pass runs with the game's time stopped, so the rate has to be measured in
    // real time.
    for (double step : {0.05, 0.05, 0.02, 0.05}) {
        runtime.SetTimeScale(step == 0.02 ? 0 : 1);
        // The limit is a little below 1, so that rounding in the sum can't add a step. With 0.05
        // the loop makes exactly 20 steps.
        for (double elapsed = 0; elapsed < 0.98; elapsed += step) Step(step);
    }
    ASSERT_GE(reportedRates.size(), 3u);
    EXPECT_NEAR(reportedRates.front(), 20, 1.5f);
    EXPECT_NEAR(*std::ranges::max_element(reportedRates), 50, 1);
    EXPECT_NEAR(reportedRates.back(), 20, 1);
    LogMgr::SetGMSwitch(false);
    // The count is taken after the switch is off. Five more seconds must add no report.
    size_t count = reportedRates.size();
    for (int frame = 0; frame < 50; ++frame) Step(0.1);
    EXPECT_EQ(reportedRates.size(), count);
}

TEST_F(Cameras, FollowCameraMovesToNewTarget) {
    View view;
    // The targets here lie at y = -1, which puts the point looked at at y = 0 and keeps the
    // expected places simple.
    view.follow->jumpToTarget(&CreateTarget({0, -1, 0}));
    Step(0.1);
    engine::Transform& other = CreateTarget({20, -1, 0});
    // A speed of 0 would give an endless way. The returned duration is 0.001 instead.
    EXPECT_FLOAT_EQ(view.follow->moveToTargetBySpeed(&other, 0), 0.001f);
    view.follow->jumpToTarget(&CreateTarget({0, -1, 0}));
    Step(0.1);
    view.follow->moveToTarget(&other, 2);
    // These steps cover 1.6 of the 2 seconds. An even movement would be at x = 16, but 19 is
    // expected, so the way is not travelled at constant speed.
    for (int i = 0; i < 16; ++i) Step(0.1);
    EXPECT_THAT(view.follow->mLastCameraPosition, Near(Vec3{19, 0, 0}));
    // With these the time is 2.1 seconds, past the end of the way. From then on the camera follows
    // the target without delay, so a leap to x = 40 is complete after one step.
    for (int i = 0; i < 5; ++i) Step(0.1);
    other.SetPosition({40, -1, 0});
    Step(0.1);
    EXPECT_THAT(view.follow->mLastCameraPosition, Near(Vec3{40, 0, 0}));
    // The raise of 1 does not count in this distance. With it the result would be the root of 10,
    // about 3.16.
    EXPECT_NEAR(view.follow->getDistance(CreateTarget({40, 0, 3})), 3, 0.01);

    // The time of the game may stand still on the way.
    runtime.SetTimeScale(0);
    view.follow->moveToTarget(&CreateTarget({0, -1, 0}), 1);
    // Without this call the way would need game time, which is stopped here. The twelve steps are
    // 1.2 seconds, enough for a way of 1 second.
    view.follow->SetIgnoreTimeScale(true);
    for (int i = 0; i < 12; ++i) Step(0.1);
    EXPECT_THAT(view.follow->mLastCameraPosition, Near(Vec3()));
}

TEST_F(Cameras, CameraMgrReturnsCameraToPlayer) {
    CameraMgr& manager = *CoreEntry::gCameraMgr();
    EXPECT_FALSE(manager.MainCamera());
    int ended = 0;
    CoreEntry::gEventMgr()->AddListener(GE_TASK_Camera_end, [&](GameEvent, EventParameter*) { ++ended; });
    // Without a camera there is nothing to move, so the call finishes at once: the game runs and
    // the end is reported, which lets those who wait for the event go on.
    manager.moveToPlayer();
    EXPECT_TRUE(CoreEntry::GameStart());
    EXPECT_EQ(ended, 1);

    View view(30);
    view.follow->m_initDistance = 8;
    engine::Transform& player = CreateTarget({5, 0, 5});
    CoreEntry::gActorMgr()->MainPlayer = player.Owner().AddComponent<PlayerObj>();
    Step(0.05);
    EXPECT_EQ(manager.MainCamera(), view.camera);
    // A camera that is switched off, as behind a full view panel, must still be found.
    view.camera->SetEnabled(false);
    EXPECT_EQ(manager.MainCamera(), view.camera);

    view.follow->m_rotationAngle = 410;  // the same as 50
    view.follow->m_distance = 4;
    view.follow->m_height = 2;
    manager.moveToPlayer();
    EXPECT_FALSE(CoreEntry::GameStart());
    EXPECT_EQ(view.follow->m_target, &player);
    // After 0.35 seconds the ride is about half done: the angle is near 40, between 50 and 30, and
    // the distance near 6, between 4 and 8. If 410 were not taken as 50, the angle would be near
    // 220.
    for (int i = 0; i < 7; ++i) Step(0.05);
    EXPECT_NEAR(view.follow->m_rotationAngle, 40, 3);
    EXPECT_NEAR(view.follow->m_distance, 6, 0.5);
    for (int i = 0; i < 10; ++i) Step(0.05);
    // The end values must be exact and not just close. The distance returns to m_initDistance.
    EXPECT_EQ(view.follow->m_rotationAngle, 30);
    EXPECT_EQ(view.follow->m_distance, 8);
    EXPECT_EQ(view.follow->m_height, 10);
    EXPECT_TRUE(CoreEntry::GameStart());
    EXPECT_EQ(ended, 2);

    // A scene that ends on the way does not leave the game paused.
    manager.moveToPlayer();
    // Only 0.2 seconds pass, less than half of the ride, so the camera object is destroyed while
    // the game is still paused.
    for (int i = 0; i < 4; ++i) Step(0.05);
    runtime.DestroyNow(&view.camera->Owner());
    for (int i = 0; i < 4; ++i) Step(0.05);
    EXPECT_TRUE(CoreEntry::GameStart());
    EXPECT_EQ(ended, 3);
    EXPECT_FALSE(manager.MainCamera());
}

TEST_F(Cameras, ObstructingTreesFadeAndReturn) {
    View view;
    engine::Transform& player = CreateTarget({});
    view.follow->jumpToTarget(&player);
    // The trees share one material. Fading may not change it, or the tree behind the player would
    // fade as well.
    auto leaves = engine::New<engine::Material>(engine::Shader::Find("Diffuse"));
    std::vector<engine::Renderer*> trees;
    // The camera is 5 behind the origin, so the trees at -2 and -3 stand in between and the one at
    // 10 does not. The boxes reach from y = -1 to 5, and the line of sight crosses them at about
    // 2.8 and 3.7.
    for (float z : {-2.0f, -3.0f, 10.0f}) {
        auto* tree = runtime.Create("tree");
        tree->SetLayer(engine::LayerNumber("tree"));
        tree->GetTransform().SetPosition({0, 2, z});
        tree->AddComponent<engine::BoxCollider>()->SetSize({1, 6, 0.5f});
        trees.push_back(tree->AddComponent<engine::MeshRenderer>());
        trees.back()->SetSharedMaterial(leaves);
    }
    // Reads the alpha in whole percent through the material that each tree has at the moment,
    // which may be a replacement for the shared one.
    auto alphas = [&] {
        std::vector<int> percent;
        for (auto* tree : trees) percent.push_back(int(std::lround(tree->SharedMaterial()->MainColor().a * 100)));
        return percent;
    };
    auto wait = [&](double seconds) {
        for (double i = 0; i < seconds; i += 0.1) Step(0.1);
    };
    wait(2);
    EXPECT_THAT(alphas(), ElementsAre(0, 0, 100));
    EXPECT_EQ(trees[2]->SharedMaterial(), leaves);

    // The player goes behind the trees again before these are fully visible.
    player.SetPosition({5, 0, 0});
    // Now the line of sight passes at x = 5, beside the trees. In 0.9 seconds they have begun to
    // return, and the next move interrupts that.
    wait(0.9);
    EXPECT_GT(alphas()[0], 0);
    player.SetPosition({});
    wait(2);
    EXPECT_THAT(alphas(), ElementsAre(0, 0, 100));
    player.SetPosition({5, 0, 0});
    wait(2);
    EXPECT_THAT(alphas(), ElementsAre(100, 100, 100));
    // Full alpha is not enough: the trees must have their original shader back too.
    for (auto* tree : trees) EXPECT_EQ(tree->SharedMaterial()->ShaderName(), "Diffuse");

    // When something else takes the camera over, the trees are visible again.
    player.SetPosition({});
    wait(2);
    // Just the follow component goes, the camera object stays. The trees must therefore finish
    // their return without its updates.
    runtime.DestroyNow(view.follow);
    wait(1.2);
    EXPECT_THAT(alphas(), ElementsAre(100, 100, 100));
    EXPECT_EQ(trees[0]->SharedMaterial()->ShaderName(), "Diffuse");
}

TEST_F(Cameras, PinchOnRightHalfZoomsCamera) {
    engine::Shared<engine::Device>().screenWidth = 1000;
    View view;
    Step(0.1);
    view.follow->m_initDistance = 10;
    view.follow->m_distance = 8;
    auto& input = engine::Shared<engine::Input>();
    // Spreads two fingers from 100 to 200 pixels apart around the given middle, then lifts them
    // and updates once more, so that the next pinch starts anew. Returns the distance of the
    // camera afterwards.
    auto pinch = [&](float middle) {
        for (auto [phase, halfDistance] :
             {std::pair{engine::TouchPhase::Began, 50.0f}, {engine::TouchPhase::Moved, 100.0f}}) {
            input.ReportTouch(0, phase, {middle - halfDistance, 300});
            input.ReportTouch(1, phase, {middle + halfDistance, 300});
            Step(0.1);
            view.follow->UpdateInputCameraDistance();
        }
        for (int finger : {0, 1}) input.ReportTouch(finger, engine::TouchPhase::Ended, {middle, 300});
        Step(0.1);
        view.follow->UpdateInputCameraDistance();
        return view.follow->m_distance;
    };
    // The screen is 1000 wide, so 300 is on the left half and changes nothing. At 700 the same
    // spread brings the camera 1 nearer, from 8 to 7.
    EXPECT_FLOAT_EQ(pinch(300), 8);
    EXPECT_FLOAT_EQ(pinch(700), 7);
    view.follow->m_minDistance = 7;
    // The distance is already at its minimum, so the pinch can't make it 6.
    EXPECT_FLOAT_EQ(pinch(700), 7);

    // Two fingers are lifted while nobody calls UpdateInputCameraDistance. The next two, on the left, don't zoom.
    view.follow->m_minDistance = 5;
    for (auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
        for (int finger : {0, 1}) input.ReportTouch(finger, phase, {700, 300});
        Step(0.1);
        if (phase == engine::TouchPhase::Began) view.follow->UpdateInputCameraDistance();
    }
    // The minimum is 5 again, so a pinch that wrongly counted would show here as 6.
    EXPECT_FLOAT_EQ(pinch(300), 7);
}

class CamerasWithPanels : public PanelWorld {};

TEST_F(CamerasWithPanels, WorldIsNotDrawnBehindFullViewPanels) {
    Begin(
        "panel 'UIMain' {} panel 'Map' {type = 2, fullview = true} panel 'Shop' {type = 2, fullview = true} "
        "panel 'TipShowUI' {type = 2, ignoreguide = true}");
    panels->Init();
    View view;
    panels->Open("Map");
    EXPECT_FALSE(view.camera->Enabled());
    panels->Open("Shop");
    panels->Close("Map");
    // Closing one full view panel must not turn the camera on while another one is still open.
    EXPECT_FALSE(view.camera->Enabled());
    panels->Close("Shop");
    EXPECT_TRUE(view.camera->Enabled());

    // "Leave the shop?" closes after the shop.
    panels->Open("Shop");
    panels->Open("TipShowUI");
    panels->Close("Shop");
    Step(0.1);
    // The shop is closed, but the question opened over it is still there, so the world stays
    // undrawn until that one closes too.
    EXPECT_FALSE(view.camera->Enabled());
    panels->Close("TipShowUI");
    Step(0.1);
    EXPECT_TRUE(view.camera->Enabled());
}

TEST_F(CamerasWithPanels, WorldReturnsAfterBossCameraBehindPanel) {
    Begin("panel 'UIMain' {} panel 'Map' {type = 2, fullview = true}");
    panels->Init();
    View view;
    panels->Open("Map");
    // The camera changes its procedure while the panel covers the world. Closing the panel must
    // still turn the drawing on again.
    CameraBossProcedure::ChangeToCameraCircleProcedure();
    Step(0.1);
    panels->Close("Map");
    Step(0.1);
    EXPECT_TRUE(view.camera->Enabled());
    panels->Open("Map");
    // The way back is tested too: the change to the follow camera must not turn the drawing on
    // behind an open panel.
    CameraBossProcedure::ChangeToCameraFllowProcedure();
    Step(0.1);
    EXPECT_FALSE(view.camera->Enabled());
    panels->Close("Map");
    EXPECT_TRUE(view.camera->Enabled());
}

TEST_F(CamerasWithPanels, DebugKeysMoveCamera) {
    Begin("panel 'UIMain' {}");
    View view;
    auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
    CoreEntry::gActorMgr()->MainPlayer = player;
    view.follow->jumpToTarget(&player->GetTransform());
    Step(0.1);
    auto& input = engine::Shared<engine::Input>();
    // The key is down for one step and released in the next, so two calls with the same key are
    // two separate presses.
    auto hold = [&](engine::Key key) {
        input.ReportKey(key, true);
        Step(0.1);
        panels->UpdateCameraControl();
        input.ReportKey(key, false);
        Step(0.1);
    };
    hold(engine::Key::Delete);
    EXPECT_FLOAT_EQ(UiUtil::GetCameraRotate(), 4.5f);
    hold(engine::Key::End);
    EXPECT_FLOAT_EQ(view.follow->m_distance, 6);
    hold(engine::Key::Home);
    hold(engine::Key::Home);
    // End added 1 to the distance, and each Home takes 1 away: 6 becomes 4 after two presses.
    EXPECT_FLOAT_EQ(view.follow->m_distance, 4);
    hold(engine::Key::Keypad5);
    Vec3 last = view.follow->mLastCameraPosition;
    // Between the two presses of Keypad5 the point looked at can be moved by hand, here by one
    // unit along the camera's own right axis. The second press gives the camera back to the
    // player.
    hold(engine::Key::Keypad6);
    EXPECT_THAT(view.follow->mLastCameraPosition, Near(last + view.follow->GetTransform().RightAxis()));
    hold(engine::Key::Keypad5);
    EXPECT_EQ(view.follow->m_target, &player->GetTransform());
}

}  // namespace
}  // namespace QEND
