// Things that take the main camera from the player for a while, and how he gets it back: a boss who comes in, the
// cameras around him, shakes, and his own fingers.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "actor/PlayerObj.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/RectTransform.h"
#include "fx/CameraBossProcedure.h"
#include "fx/CameraCircle.h"
#include "fx/CameraEffect.h"
#include "fx/CameraEvent.h"
#include "fx/CameraFollow.h"
#include "fx/CameraLookAtBoss.h"
#include "fx/CameraMgr.h"
#include "fx/FreeCameraControl.h"
#include "fx/MainCameraTouch.h"
#include "res/PackedContent.h"
#include "scene/ExplosionMgr.h"
#include "scene/GameLogicMgr.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;

// Sets up a player at the origin with the follow camera behind him and a boss 15 ahead. The tests
// then let something else take the camera and check who holds it, where it is, and whether the
// game goes on.
class CameraMoves : public PackedContent {
protected:
    CameraMoves() {
        AddGameTypes(runtime.Types());
        Pack({{"Lua/main.lua", R"(
                  t_consts = {[504] = {name = "MCD_Config", val1 = 1, val2 = 25, val3 = 55}})"},
              {"Scene/CameraShakeEditor.template", R"({"components": [
                  {"class": "CameraShakeEditor", "m_AnimationCurve": [[0, 1], [0.5, 1]]}]})"}});
        camera = runtime.Create("Main Camera");
        camera->SetTag("MainCamera");
        camera->AddComponent<engine::Camera>()->fieldOfView = 50;
        auto* follow = camera->AddComponent<CameraFollow>();
        // These three values are what the tests expect to find again when the follow camera comes
        // back.
        follow->m_initDistance = 8;
        follow->m_height = 6;
        follow->m_rotationAngle = 0;

        auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
        CoreEntry::gActorMgr()->MainPlayer = player;
        this->player = &player->Owner();
        // Puts the camera in place at once, so that no test begins in the middle of a smooth
        // approach.
        follow->jumpToTarget(&player->GetTransform());
        boss = runtime.Create("boss");
        boss->SetTag("boss");
        boss->GetTransform().SetPosition({0, 0, 15});
        auto* body = boss->AddComponent<MonsterObj>();
        body->mActorType = AT_BOSS;
        // The qualified name calls Entity's own Init and not one of a derived class. The 77 is the
        // number by which the boss entrances below find him.
        body->Entity::Init(1, 77, 3, "", false);
        CoreEntry::gActorMgr()->AddActorObj(body);
        Step(0.1);
        CoreEntry::SetGameStart(true);
        for (GameEvent event : {GE_TASK_Camera_Focus, GE_TASK_Camera_end}) {
            CoreEntry::gEventMgr()->AddListener(event, [this](GameEvent event, EventParameter*) {
                // Notes the two ends of the ride in order, so the last entry tells whether the
                // camera was sent back.
                events.push_back(event == GE_TASK_Camera_Focus ? "there" : "back");
            });
        }
    }

    void Step(double seconds) { runtime.Step(seconds); }
    void RunFor(double seconds) {
        // Runs in whole steps of 0.1 s and rounds up. Repeated subtraction is not exact, so there
        // may be one step more than expected.
        for (; seconds > 0; seconds -= 0.1) Step(0.1);
    }
    template <class T>
    T* FindOnCamera() {
        // Null when the camera has no such component, which is how the tests tell who is in
        // control of it.
        return camera->GetComponent<T>();
    }

    Ref<SceneObject> camera, player, boss;
    std::vector<std::string> events;
};

TEST_F(CameraMoves, GameContinuesAfterBossEntrance) {
    enum class Gone { Nobody, Boss, Camera };
    // The lost camera comes last because it is not made again: the rides after the loop have to
    // finish without it.
    for (Gone gone : {Gone::Nobody, Gone::Boss, Gone::Camera}) {
        SCOPED_TRACE(static_cast<int>(gone));
        events.clear();
        auto game = CoreEntry::gGameMgr();
        game->StartTask(game->OnBossEnter(77));
        Step(0.1);
        EXPECT_FALSE(CoreEntry::GameStart());
        // The pause is set a second time during the entrance. The end of the entrance must still
        // let the game run, whatever happened to the boss or the camera.
        CoreEntry::SetGameStart(false);  // a script's own pause
        if (gone == Gone::Boss) runtime.DestroyNow(boss);
        if (gone == Gone::Camera) runtime.DestroyNow(camera);
        RunFor(4);
        EXPECT_TRUE(CoreEntry::GameStart());
        EXPECT_EQ(events.back(), "back");
        if (gone != Gone::Boss) continue;
        // The boss is gone, so there is nobody to show.
        game->StartTask(game->OnBossEnter(77));
        // Far less than the ride takes: without a boss the task has to end soon and not leave the
        // game paused.
        RunFor(1);
        EXPECT_TRUE(CoreEntry::GameStart());
        auto* body = runtime.Create("boss")->AddComponent<MonsterObj>();
        // The same number as before, so that later entrances find a boss again.
        body->Entity::Init(1, 77, 3, "", false);
        CoreEntry::gActorMgr()->AddActorObj(body);
    }
    auto cameras = CoreEntry::gCameraMgr();
    CoreEntry::SetGameStart(false);
    cameras->StartTask(cameras->_bossEnter(77));
    RunFor(4.2);
    EXPECT_TRUE(CoreEntry::GameStart());
    // The camera's ride is broken off.
    cameras->StartTask(cameras->_bossEnter(77));
    RunFor(0.3);
    EXPECT_FALSE(CoreEntry::GameStart());
    cameras->StopAllTasks();
    // Checked without a step, so stopping the tasks must itself release the game.
    EXPECT_TRUE(CoreEntry::GameStart());
}

// Follows the camera through its three holders: the circle around the boss, the view of him from
// behind the player, and the follow camera again. At each change the old component must be gone.
TEST_F(CameraMoves, BossCamerasHandOverToFollowCamera) {
    runtime.Create("trigger")->AddComponent<BossCameraTrigger>();
    for (int frame = 0; frame < 2; ++frame) Step(0.1);
    ASSERT_TRUE(FindOnCamera<CameraCircle>() && !FindOnCamera<CameraFollow>());
    Vec3 start = camera->GetTransform().Position();
    // The height is left out of the distance, because the circle of radius 40 is meant on the
    // ground.
    EXPECT_NEAR(engine::Distance({start.x, 0, start.z}, boss->GetTransform().Position()), 40, 1e-3);
    // 120 frames of 0.02 s are 2.4 s, enough for the circling to end by itself.
    for (int frame = 0; frame < 120; ++frame) Step(0.02);
    ASSERT_TRUE(FindOnCamera<CameraLookAtBoss>() && !FindOnCamera<CameraCircle>());

    // The camera stands behind the player and looks at the boss.
    for (int frame = 0; frame < 300; ++frame) Step(0.02);
    Vec3 place = camera->GetTransform().Position();
    // The player is at the origin and the boss at z = 15, so behind the player means the negative
    // z side: 13 back and 13 up.
    EXPECT_NEAR(place.x, 0, 0.1);
    EXPECT_NEAR(place.z, -13, 0.1);
    EXPECT_FLOAT_EQ(place.y, 13);
    EXPECT_GT(camera->GetTransform().ForwardAxis().z, 0.9f);

    // A snap time of 0 turns the smoothing off, so one step must bring the camera to 5 - 13 = -8.
    FindOnCamera<CameraLookAtBoss>()->distanceSnapTime = 0;
    player->GetTransform().SetPosition({0, 0, 5});
    Step(0.02);
    EXPECT_NEAR(camera->GetTransform().Position().z, -8, 0.1) << "at once";
    FindOnCamera<CameraLookAtBoss>()->distanceSnapTime = 0.3f;

    // When the player stands close to the boss, the camera keeps its distance.
    player->GetTransform().SetPosition({0, 0, 14});
    camera->GetTransform().SetPosition({0, 13, 5});
    Step(0.02);
    Step(0.02);
    EXPECT_NE(FindOnCamera<CameraLookAtBoss>()->sta, CameraLookAtBoss::ST::SmoothDamp);

    // The camera goes the shorter way round, also over the north.
    auto* look = FindOnCamera<CameraLookAtBoss>();
    // Seen from the boss the player is about 4 degrees east of north and the camera about 40
    // degrees west of it. Over the north that is some 43 degrees, while the plain difference of
    // the angles, 320 and 4, would send it 317 degrees round.
    player->GetTransform().SetPosition({0.5f, 0, 23});
    camera->GetTransform().SetPosition({-10, 13, 27});
    look->sta = CameraLookAtBoss::ST::Circle;
    // 0.6 s are enough for the short way.
    for (int frame = 0; frame < 30; ++frame) Step(0.02);
    EXPECT_EQ(look->sta, CameraLookAtBoss::ST::SmoothDamp);

    boss->SetActive(false);  // back in his pool
    Step(0.02);
    Step(0.02);
    ASSERT_TRUE(FindOnCamera<CameraFollow>() && !FindOnCamera<CameraLookAtBoss>())
        << "the player gets it back as it was";
    EXPECT_EQ(FindOnCamera<CameraFollow>()->m_target, &player->GetTransform());
    EXPECT_FLOAT_EQ(FindOnCamera<CameraFollow>()->m_distance, 8);
    EXPECT_FLOAT_EQ(FindOnCamera<CameraFollow>()->m_height, 6);
}

// The entrance and the circling camera run at the same time here, and the boss vanishes in the
// middle of both. The camera must come back soon, and the game must go on once the entrance has
// run its time.
TEST_F(CameraMoves, CameraReturnsWhenBossDisappears) {
    // Deactivation comes first, because a destroyed boss could not be used for another round.
    for (bool isDestroyed : {false, true}) {
        SCOPED_TRACE(isDestroyed);
        auto game = CoreEntry::gGameMgr();
        game->StartTask(game->OnBossEnter(77));
        // Asked for twice, the procedure must still hand the camera back with one change.
        CameraBossProcedure::ChangeToCameraCircleProcedure();
        CameraBossProcedure::ChangeToCameraCircleProcedure();  // by his scene and by a script
        RunFor(1);
        ASSERT_TRUE(FindOnCamera<CameraCircle>());
        EXPECT_FALSE(CoreEntry::GameStart());
        isDestroyed ? runtime.DestroyNow(boss) : boss->SetActive(false);
        RunFor(0.3);
        EXPECT_TRUE(FindOnCamera<CameraFollow>() && !FindOnCamera<CameraCircle>());
        RunFor(4);
        EXPECT_TRUE(CoreEntry::GameStart());
        EXPECT_EQ(events.back(), "back");
        EXPECT_FLOAT_EQ(FindOnCamera<CameraFollow>()->m_distance, 8);
        if (!isDestroyed) boss->SetActive(true);
    }
}

TEST_F(CameraMoves, CameraBacksAwayFromClimbingPlayer) {
    auto* height = runtime.Create("height")->AddComponent<CameraEvent>();
    Step(0.1);
    engine::Transform& eye = camera->GetTransform();
    engine::Transform& feet = player->GetTransform();
    // Measured to a point 1 above the feet, the point that the camera looks at.
    auto distance = [&] { return engine::Distance(eye.Position(), feet.Position() + engine::axis::Up); };
    const float firstDistance = distance();
    engine::Quat firstRotation = eye.Rotation();
    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    // Moves the player by the given height in each frame and returns how much farther away the
    // camera is than at the beginning.
    auto climb = [&](float step, int frames) {
        for (; frames > 0; --frames) {
            feet.SetPosition(feet.Position() + Vec3{0, step, 0});
            Step(1 / 60.0);
        }
        return distance() - firstDistance;
    };
    // Ten frames lift the player by 2, and the camera backs away by 0.4. Its rotation stays, so it
    // moves along its line of sight.
    EXPECT_NEAR(climb(0.2f, 10), 0.4f, 1e-3);
    EXPECT_EQ(eye.Rotation(), firstRotation);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    // 20 frames down are 4, which puts the player 2 below his starting height. The extra distance
    // stops at 0, and the second event has not set a new starting height.
    EXPECT_NEAR(climb(-0.2f, 20), 0, 1e-3) << "never nearer than where it began, also when it is told twice";
    // A climb of 100 would add about 20 at the same rate, but the extra distance ends at 15.
    EXPECT_NEAR(climb(0.2f, 500), 15, 1e-3);

    // A blow up there shakes the camera where it is.
    const Vec3 restPosition = eye.Position();
    auto* shake = camera->AddComponent<CameraEffect>();
    shake->ShakeStart();
    for (int frame = 0; frame < 5; ++frame) Step(0.02);
    // 0.1 s into the shake the camera is 1 higher. After 0.6 s more it must be back exactly,
    // without a rest of the shake in its place.
    EXPECT_NEAR(engine::Distance(eye.Position(), restPosition + engine::axis::Up), 0, 1e-3);
    for (int frame = 0; frame < 30; ++frame) Step(0.02);
    EXPECT_EQ(eye.Position(), restPosition);

    // A film holds it where it wants.
    const Vec3 filmPosition = {30, 5, 30};
    // A disabled follow camera means that somebody else places the camera, so climbing must not
    // move it either.
    FindOnCamera<CameraFollow>()->SetEnabled(false);
    eye.SetPosition(filmPosition);
    climb(0.2f, 5);
    EXPECT_EQ(eye.Position(), filmPosition);
    // Turned away on purpose: with the follow camera enabled again, one step has to point it at
    // the player.
    eye.SetRotation({});
    FindOnCamera<CameraFollow>()->SetEnabled(true);
    Step(0.02);
    EXPECT_NEAR(engine::Dot(engine::Unit(feet.Position() + engine::axis::Up - eye.Position()), eye.ForwardAxis()), 1,
                0.01f);

    // A player with a new body is in the picture, though the old one lies in its pool.
    auto* other = runtime.Create("player")->AddComponent<PlayerObj>();
    other->GetTransform().SetPosition(feet.Position());
    // The old body is put far below, so that a camera still bound to it would miss the new player
    // by a wide margin.
    feet.SetPosition({0, -1000, 0});
    player->SetActive(false);
    FindOnCamera<CameraFollow>()->m_target = &other->GetTransform();
    auto isPlayerInPicture = [&] {
        const Vec3 offset = other->GetTransform().Position() + engine::axis::Up - eye.Position();
        // A product of 0.999 allows about 2.6 degrees between the line of sight and the player.
        return engine::Length(offset) < 30 && engine::Dot(engine::Unit(offset), eye.ForwardAxis()) > 0.999f;
    };
    // Checked in each frame, because the camera may not swing over slowly and lose the player on
    // the way.
    for (int frame = 0; frame < 20; ++frame) {
        Step(0.02);
        EXPECT_TRUE(isPlayerInPicture()) << frame;
    }
    // The camera also watches a player who is put up there from far away.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_DISABLE);
    other->GetTransform().SetPosition({80, 5, 40});
    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    Step(0.02);
    EXPECT_TRUE(isPlayerInPicture());
    other->GetTransform().SetPosition({0, 1, 0});

    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_DISABLE);
    Step(0.02);
    // The point above the feet is now {0, 2, 0}. The camera stands 8 behind it and 6 * 8 / 11,
    // about 4.36, above it, which makes 9.11 in a straight line.
    EXPECT_NEAR(engine::Distance(eye.Position(), Vec3{0, 2, 0}), std::hypot(8, 6 * 8 / 11.0), 1e-3)
        << "behind the player again";
    EXPECT_TRUE(height);
}

TEST_F(CameraMoves, ShakenCameraReturnsToItsPlace) {
    Vec3 restPosition = camera->GetTransform().Position();
    auto* effect = camera->AddComponent<CameraEffect>();
    effect->Scale = 2;
    effect->ShakeStart();
    Step(0.3);
    // The curve gives 1 and Scale is 2.
    EXPECT_FLOAT_EQ(camera->GetTransform().Position().y, restPosition.y + 2);
    effect->ShakeStart();
    // 0.7 s after the first start but only 0.4 s after the second, so the half second is not over
    // yet.
    Step(0.4);
    EXPECT_TRUE(FindOnCamera<CameraFollow>()->m_cameraShake) << "the last start counts";
    Step(0.2);
    Step(0.1);
    EXPECT_FALSE(FindOnCamera<CameraFollow>()->m_cameraShake);
    // An exact comparison: two starts in a row must not take the lifted place for the one to
    // return to.
    EXPECT_EQ(camera->GetTransform().Position(), restPosition);
    effect->ShakeStart();
    // Destroyed in the middle of a shake, the effect has to release the follow camera at once, or
    // the flag would stay set for good.
    runtime.DestroyNow(effect);
    EXPECT_FALSE(FindOnCamera<CameraFollow>()->m_cameraShake);

    // Where a film holds the camera, it is shaken there.
    FindOnCamera<CameraFollow>()->SetEnabled(false);
    Vec3 filmPosition = {30, 5, 30};
    camera->GetTransform().SetPosition(filmPosition);
    effect = camera->AddComponent<CameraEffect>();
    effect->ShakeStart();
    Step(0.1);
    Step(0.1);
    // The new effect has the usual Scale, so the camera is lifted by 1.
    EXPECT_EQ(camera->GetTransform().Position(), filmPosition + engine::axis::Up);
    for (int frame = 0; frame < 6; ++frame) Step(0.1);
    EXPECT_EQ(camera->GetTransform().Position(), filmPosition);
    auto* vents = runtime.Create("vents")->AddComponent<ExplosionMgr>();
    vents->mAniCurve = engine::New<engine::Curve>(std::vector<engine::CurveKey>{{.time = 0.5f, .value = 1}});
    vents->DoShake();
    for (int frame = 0; frame < 3; ++frame) Step(0.1);
    // 0.3 s in, before the key of the curve at 0.5 s, this other shake has not moved a camera that
    // a film holds.
    EXPECT_EQ(camera->GetTransform().Position(), filmPosition);

    // A camera that nobody places comes back to where it was.
    SceneObject* other = runtime.Create("other");
    auto* shake = other->AddComponent<CameraEffect>();
    shake->ShakeStart();
    for (int frame = 0; frame < 8; ++frame) Step(0.1);
    EXPECT_EQ(other->GetTransform().Position(), Vec3());
}

// Both controls sit on the camera: MainCameraTouch zooms by the field of view, FreeCameraControl
// turns and raises. Finger positions carry over from one part of the test to the next, so a
// changed touch changes the numbers after it.
TEST_F(CameraMoves, TouchesTurnAndZoomCamera) {
    camera->AddComponent<MainCameraTouch>()->distance = 50;
    camera->AddComponent<FreeCameraControl>();
    Step(0.02);
    auto& input = engine::Shared<engine::Input>();
    auto* view = FindOnCamera<engine::Camera>();
    input.ReportWheel(0.1f);
    Step(0.02);
    // A wheel turn of 0.1 takes 0.5 off the 50 degrees.
    EXPECT_FLOAT_EQ(view->fieldOfView, 49.5f);

    using engine::TouchPhase;
    input.ReportTouch(1, TouchPhase::Began, {100, 100});
    Step(0.02);
    // As long as the finger may still turn the camera, its coming down does not decide anything.
    EXPECT_FALSE(FreeCameraControl::CountsAsTap(input.Touches().front()));
    input.ReportTouch(1, TouchPhase::Moved, {110, 100});
    Step(0.02);
    EXPECT_FLOAT_EQ(FindOnCamera<CameraFollow>()->m_rotationAngle, 0) << "it may be a tap";
    input.ReportTouch(1, TouchPhase::Moved, {150, 80});
    Step(0.02);
    // Only the way from 110 to 150 counts: 40 to the side make 10 degrees, and 20 in height raise
    // m_height from 6 to 8. The first 10, held back as a possible tap, are not made up for.
    EXPECT_FLOAT_EQ(FindOnCamera<CameraFollow>()->m_rotationAngle, 10);
    EXPECT_FLOAT_EQ(FindOnCamera<CameraFollow>()->m_height, 8);

    // The fingers are 100 apart. The first frame with two of them only takes this as the starting
    // distance.
    input.ReportTouch(2, TouchPhase::Began, {250, 80});
    Step(0.02);
    EXPECT_FLOAT_EQ(view->fieldOfView, 49.5f) << "the picture does not jump";
    input.ReportTouch(2, TouchPhase::Moved, {350, 80});
    Step(0.02);
    // The distance grew from 100 to 200, and 12 of it make one degree.
    EXPECT_FLOAT_EQ(view->fieldOfView, 49.5f - 100 / 12.0f);
    input.ReportTouch(1, TouchPhase::Moved, {140, 80});
    input.ReportTouch(2, TouchPhase::Moved, {1150, 80});
    Step(0.02);
    // The fingers are now 1010 apart, 810 more than before. That would be 67.5 degrees, so the
    // zoom stops at its limit of 25.
    EXPECT_FLOAT_EQ(view->fieldOfView, 25);
    EXPECT_FLOAT_EQ(FindOnCamera<CameraFollow>()->m_distance, 8) << "one kind of zoom at a time";

    // With three fingers the first two still zoom, and the picture doesn't jump when one of them is lifted and others
    // become the first two.
    input.ReportTouch(3, TouchPhase::Began, {1150, 180});
    Step(0.02);
    input.ReportTouch(1, TouchPhase::Ended, {140, 80});
    // Fingers 2 and 3 are just 100 apart. Compared with the 1010 of the former pair this would
    // throw the view wide open, so a new pair needs a new starting distance.
    Step(0.02);
    Step(0.02);
    EXPECT_FLOAT_EQ(view->fieldOfView, 25);
    input.ReportTouch(3, TouchPhase::Ended, {1150, 180});
    input.ReportTouch(1, TouchPhase::Began, {150, 80});
    Step(0.02);

    // A finger that has turned or zoomed the camera is no tap on the world when it is lifted.
    input.ReportTouch(2, TouchPhase::Ended, {1150, 80});
    Step(0.02);
    // Lifts finger 1 and asks in the same step, while the lifted touch is still listed. It looks
    // at the first touch, so no other finger may be down. The caller needs another step before the
    // finger can come down again.
    auto liftAndCheckTap = [&] {
        input.ReportTouch(1, TouchPhase::Ended, {150, 80});
        Step(0.02);
        return FreeCameraControl::CountsAsTap(input.Touches().front());
    };
    EXPECT_FALSE(liftAndCheckTap());
    Step(0.02);
    input.ReportTouch(1, TouchPhase::Began, {140, 80});
    Step(0.02);
    // Down at 140 and lifted at 150: a way of 10 is still a tap, as above.
    EXPECT_TRUE(liftAndCheckTap());
    Step(0.02);
    // In the same place, but on a panel that closes under the finger.
    input.SetUi([](engine::Vec2) { return true; }, nullptr);
    input.ReportTouch(1, TouchPhase::Began, {140, 80});
    Step(0.02);
    input.SetUi(nullptr, nullptr);
    EXPECT_FALSE(liftAndCheckTap());
    Step(0.02);
    FindOnCamera<FreeCameraControl>()->SetEnabled(false);
    Step(0.02);
    input.ReportTouch(1, TouchPhase::Began, {140, 80});
    Step(0.02);
    EXPECT_TRUE(FreeCameraControl::CountsAsTap(input.Touches().front())) << "where nothing else can be meant: at once";
    Step(0.02);
    // A new WorldTouches must not report a finger that was already down when it was made.
    EXPECT_TRUE(WorldTouches().Update().empty()) << "it came down in the last map";
}

TEST_F(CameraMoves, OnlyFingersOnPanelControlCamera) {
    auto* surface = runtime.Create("surface");
    // The surface becomes a panel before the control is added, so that the control takes only the
    // fingers handed to it and not the whole screen.
    engine::RectTransform::GetOrConvert(*surface);
    auto* control = surface->AddComponent<FreeCameraControl>();
    auto* follow = FindOnCamera<CameraFollow>();
    const float firstDistance = follow->m_distance;
    auto& input = engine::Shared<engine::Input>();
    using engine::TouchPhase;
    auto move = [&](int32_t finger, engine::Vec2 to) {
        input.ReportTouch(finger, TouchPhase::Moved, to);
        Step(0.02);
    };
    auto pointer = engine::New<engine::PointerEvent>();
    // Reports the finger to the input and also hands it to the control, as no canvas does that
    // here. The one event object is filled anew for each finger.
    auto press = [&](int32_t finger, engine::Vec2 place) {
        input.ReportTouch(finger, TouchPhase::Began, place);
        pointer->finger = finger;
        pointer->position = place;
        control->OnPointDown(pointer);
        Step(0.02);
    };
    input.ReportTouch(1, TouchPhase::Began, {100, 100});  // on the stick, say
    Step(0.02);
    press(2, {500, 100});
    move(2, {540, 100});
    EXPECT_FLOAT_EQ(follow->m_rotationAngle, 10);
    // Finger 1 was never handed to the control. Otherwise its 40 to the left would turn the camera
    // or count as a zoom.
    move(1, {60, 100});
    EXPECT_FLOAT_EQ(follow->m_rotationAngle, 10);
    EXPECT_FLOAT_EQ(follow->m_distance, firstDistance);
    press(3, {600, 100});
    move(3, {640, 100});
    move(2, {500, 100});
    // The two fingers on the panel go from 60 to 140 apart. Without MainCameraTouch the control
    // zooms by itself, through the distance to the player.
    EXPECT_LT(follow->m_distance, firstDistance);
    pointer->finger = 2;
    control->OnPointUp(pointer);
    move(3, {600, 100});
    // Finger 3 moves 40 to the left and takes back the 10 degrees. So the zoom did not turn the
    // camera, and a released finger no longer counts, although the input still has it down.
    EXPECT_FLOAT_EQ(follow->m_rotationAngle, 0) << "the one that is left";
}

}  // namespace
}  // namespace QEND
