// Cameras, films, effects and lifts do the same in a second, however many frames it has.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/PlayerObj.h"
#include "core/EventNames.h"
#include "engine/input/Input.h"
#include "engine/render/MeshRenderer.h"
#include "fx/CameraBossProcedure.h"
#include "fx/CameraCircle.h"
#include "fx/CameraEvent.h"
#include "fx/CameraFollow.h"
#include "fx/CameraLookAtBoss.h"
#include "fx/EffectMaterialScript.h"
#include "fx/FadeEffect.h"
#include "fx/MainCameraTouch.h"
#include "fx/TextureAnimators.h"
#include "res/PackedContent.h"
#include "scene/Lift.h"
#include "scene/PlayAction.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Vec3;

// A player before the main camera, in a game of its own.
struct Stage : PackedContent {
    // The player exists and is the main player before CameraFollow jumps to him, and the single
    // step at the end runs the finished scene once before a measurement begins.
    explicit Stage(double rate) : frame(1 / rate) {
        AddGameTypes(runtime.Types());
        Pack({{"Lua/main.lua", R"(t_consts = {[504] = {name = "MCD_Config", val1 = 1, val2 = 10, val3 = 90}})"}});
        camera = runtime.Create("Main Camera");
        camera->SetTag("MainCamera");
        camera->AddComponent<engine::Camera>();
        player = runtime.Create("player")->AddComponent<PlayerObj>();
        CoreEntry::gActorMgr()->MainPlayer = player;
        camera->AddComponent<CameraFollow>()->jumpToTarget(&player->GetTransform());
        runtime.Step(frame);
    }
    // Lets a Stage be built as a plain local variable, since gtest leaves TestBody abstract.
    void TestBody() override {}
    using PackedContent::runtime;

    // Runs the game for `seconds`. `step` is called before each frame, with the part of the time that has passed after
    // it.
    template <class F>
    void Pass(double seconds, F&& step) {
        // Rounded because the frame length is inexact: 5.5 seconds at 10 frames a second must give
        // 55 frames, where truncation could give 54.
        const auto frames = std::lround(seconds / frame);
        for (long i = 1; i <= frames; ++i) {
            step(static_cast<float>(i) / static_cast<float>(frames));
            runtime.Step(frame);
        }
    }
    // Runs the game until `done` returns true, for 20 seconds at most. Returns the seconds that it took.
    template <class F>
    double Until(F&& done) {
        // Time passes in whole frames, so the result can be late by up to one of them. A condition
        // that already holds gives 0, and one that never comes true gives about 20.
        const double start = runtime.Time().time;
        while (!done() && runtime.Time().time < start + 20) runtime.Step(frame);
        return runtime.Time().time - start;
    }

    const double frame;
    engine::SceneObject* camera;
    PlayerObj* player;
};

// The new CameraEvent gets one frame before the event is raised. The player then climbs 3 metres
// in 2 seconds, which is 0.15 a frame at 10 frames a second and 0.025 at 60. The tolerance in the
// table equals the larger step.
double CameraDistanceWhileClimbing(Stage& stage) {
    stage.runtime.Create("height")->AddComponent<CameraEvent>();
    stage.runtime.Step(stage.frame);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    stage.Pass(2, [&](float progress) { stage.player->GetTransform().SetPosition({0, 3 * progress, 0}); });
    return engine::Distance(stage.camera->GetTransform().Position(), stage.player->GetPosition());
}

double ViewAngleAfterPinch(Stage& stage) {
    auto* touch = stage.camera->AddComponent<MainCameraTouch>();
    touch->distance = 50;
    auto& input = engine::Shared<engine::Input>();
    // Both fingers land on the same point, so the pinch opens from 0 to 120. Finger 2 covers that
    // in 5 moves of 24 at 10 frames a second, or in 30 moves of 4 at 60, and the view must end up
    // equally wide.
    for (int finger : {1, 2}) input.ReportTouch(finger, engine::TouchPhase::Began, {500, 400});
    stage.runtime.Step(stage.frame);
    stage.Pass(0.5, [&](float progress) {
        input.ReportTouch(2, engine::TouchPhase::Moved, {500 + 120 * progress, 400});
    });
    return stage.camera->GetComponent<engine::Camera>()->fieldOfView;
}

double SecondsOfFilmFade(Stage& stage) {
    auto* object = stage.runtime.Create("film");
    // Switched off while the component is added and its flags are cleared, so that it wakes with
    // these values and not with its defaults.
    object->SetActive(false);
    auto* film = object->AddComponent<PlayAction>();
    film->IsNeedMovieEndEvent = film->IsNeedPauseGame = film->IsNeedShowFlimScreen = false;
    object->SetActive(true);
    film->FadeOut(0.4f);
    const auto* fade = stage.camera->GetComponent<FadeEffect>();
    return stage.Until([&] { return fade->blendColor.r < 0.001f; });
}

double SecondsOfCameraCircle(Stage& stage) {
    stage.runtime.Create("boss")->SetTag("boss");
    CameraBossProcedure::ChangeToCameraCircleProcedure();
    return stage.Until([&] { return stage.camera->GetComponent<CameraLookAtBoss>(); });
}

double SecondsUntilBehindPlayer(Stage& stage) {
    stage.runtime.Create("boss")->SetTag("boss");
    stage.player->GetTransform().SetPosition({0, 0, 10});
    stage.camera->GetTransform().SetPosition({1, 13, -15});
    // Removed at once, so that CameraFollow does not go on moving the camera while
    // CameraLookAtBoss circles.
    stage.runtime.DestroyNow(stage.camera->GetComponent<CameraFollow>());
    auto* look = stage.camera->AddComponent<CameraLookAtBoss>();
    look->sta = CameraLookAtBoss::ST::Circle;
    return stage.Until([&] { return look->sta != CameraLookAtBoss::ST::Circle; });
}

double SpriteSheetPicture(Stage& stage) {
    auto* object = stage.runtime.Create("fire");
    object->SetActive(false);
    object->AddComponent<engine::MeshRenderer>();
    auto* fire = object->AddComponent<EffectMaterialScript>();
    fire->AlphaBlendShader = engine::Shader::Find("Unlit/Transparent");
    fire->tileCol = 100;
    fire->seqValue = 0.08f;
    object->SetActive(true);
    stage.Pass(4, [](float) {});
    // With 100 columns a picture is 0.01 of the sheet wide, so the factor turns the offset back
    // into a picture number.
    return fire->material->GetVector("_UVTile").x * 100;
}

double TextureOffset(Stage& stage) {
    auto* object = stage.runtime.Create("water");
    auto* water = object->AddComponent<engine::MeshRenderer>();
    water->SetSharedMaterial(engine::New<engine::Material>(engine::Shader::Find("Unlit")));
    auto* flow = object->AddComponent<OffsetChange>();
    flow->LoopCount = 0;
    flow->AYSpeed = 3.1f;
    flow->Reset();
    stage.Pass(3, [](float) {});
    return water->SharedMaterial()->TextureOffset("_MainTex").y;
}

double LiftHeight(Stage& stage) {
    const auto [floor, elevator] = AddLift(stage.runtime);
    elevator->m_fTime = 3;
    // Delay, ride and stop add up to 0.55 + 3 + 0.45 = 4 seconds, so the height is read 1.5
    // seconds into the way down. At 10 frames a second both waits end in the middle of a frame,
    // and a lift that dropped the remainder would come out at another height.
    elevator->m_fStartDelayTime = 0.55f;
    elevator->m_bLoop = true;
    elevator->m_fLoopStopTime = 0.45f;
    // Slopes of 6 at both ends of a rise from 0 to 6 make a straight line. The lift moves 6 / 3 =
    // 2 metres a second, or 0.2 in a tenth of a second, just inside the tolerance of 0.21.
    elevator->m_ElevatorYCurve = engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, 0, 6, 6}, {1, 6, 6, 6}});
    CoreEntry::gActorMgr()->AddActorObj(stage.runtime.Create("friend")->AddComponent<OtherPlayer>());
    stage.Pass(5.5, [](float) {});  // on its way back
    return floor->GetTransform().Position().y;
}

TEST(FrameRates, DoNotChangeSpeedsOrDurations) {
    struct Case {
        const char* name;
        double (*measure)(Stage&);
        double tolerance;  // what a frame of a tenth of a second may change
    };
    for (const Case& c :
         {Case{"metres of a wide view", CameraDistanceWhileClimbing, 0.15},
          Case{"degrees of a pinch", ViewAngleAfterPinch, 0.01}, Case{"seconds of a fade", SecondsOfFilmFade, 0.1},
          Case{"seconds of a ride", SecondsOfCameraCircle, 0.3},
          Case{"seconds of a way round", SecondsUntilBehindPlayer, 0.35},
          Case{"pictures of a sheet", SpriteSheetPicture, 1}, Case{"place of a flow", TextureOffset, 0.01},
          Case{"metres of a lift", LiftHeight, 0.21}}) {
        // Each measurement gets its own Stage, destroyed before the next is built, so the rates
        // share no camera, player or clock.
        auto measureAt = [&](double rate) {
            Stage stage(rate);
            return c.measure(stage);
        };
        const double expected = measureAt(60);
        for (double rate : {10.0, 30.0, 144.0})
            EXPECT_NEAR(measureAt(rate), expected, c.tolerance) << c.name << " at " << rate << " frames a second";
    }
}

}  // namespace
}  // namespace QEND
