// A small film in the world: what the events of its clip do, and that the game is as before when it is over.
#include "scene/PlayAction.h"

#include <gmock/gmock.h>

#include "actor/MonsterObj.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/TimeMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Shader.h"
#include "fx/CameraEffect.h"
#include "fx/CameraFollow.h"
#include "motion/ActorAnimation.h"
#include "res/PackedContent.h"
#include "res/ResourceLoader.h"
#include "types.h"

namespace QEND {
namespace {

// Fixture with a one-second film, packed as text and hung under ObjectRoot, and a tagged main
// camera. The clip calls CameraShake at 0.1 and PlayAnimationWithPath at 0.2 by method name. The
// first argument picks a ParamList entry by its ParamName, and the second is a template path.
// Scene/Rock is inactive in its template, so a test can see that the film switches it on.
class Films : public PackedContent {
protected:
    Films() {
        AddGameTypes(runtime.Types());
        Pack({{"Scene/CameraShakeEditor.template", R"({"components": [
                  {"class": "CameraShakeEditor", "m_AnimationCurve": [[0, 1], [0.5, 1]]}]})"},
              {"Scene/Rock.template", R"({"active": false})"},
              {"Scene/Film.clip", R"({"length": 1, "events": [
                  {"time": 0.1, "method": "CameraShake", "argument": "Roar"},
                  {"time": 0.2, "method": "PlayAnimationWithPath", "argument": "Scene/Rock"}]})"},
              {"Scene/Film.animator", R"({"default": "All", "states": [{"name": "All", "clip": "Scene/Film.clip"}]})"},
              {"Scene/Film.template", R"({"components": [
                  {"class": "Animator", "states": "Scene/Film.animator"},
                  {"class": "PlayAction", "ParamList": [
                      {"ParamName": "Roar", "FloatList": [0, 2]}, {"ParamName": "Weak"},
                      {"ParamName": "Nobody", "ObjectList": ["/"]}]}]})"}});
        camera = runtime.Create("Main Camera");
        camera->SetTag("MainCamera");
        camera->AddComponent<engine::Camera>();
        root = runtime.Create("ObjectRoot");
        root->GetTransform().SetParent(&runtime.Create("scene")->GetTransform());
        film = CoreEntry::gResLoader()->ClonePre("Scene/Film");
        film->GetTransform().SetParent(&root->GetTransform());
    }
    // Advances in steps of 0.05 and overshoots when the time doesn't divide evenly: 0.12 takes
    // three steps, so 0.15 seconds. Rounding can add a step too, so checks have to keep some
    // distance from exact moments.
    void RunFor(double seconds) {
        for (; seconds > 0; seconds -= 0.05) runtime.Step(0.05);
    }

    engine::Ref<engine::SceneObject> camera, root, film;
};

TEST_F(Films, ClipEventsShakeCameraAndAddObjects) {
    CoreEntry::SetGameStart(true);
    // After 0.3 seconds both clip events have fired. The shake curve stays at 1 for half a second
    // and the second number of Roar is the scale, so the camera stands at 1 * 2 = 2.
    RunFor(0.3);
    auto* shake = camera->GetComponent<CameraEffect>();
    ASSERT_TRUE(shake);
    EXPECT_FLOAT_EQ(camera->GetTransform().Position().y, 2);
    ASSERT_EQ(root->GetTransform().Children().size(), 2u);
    EXPECT_TRUE(root->GetTransform().Children().back()->Owner().ActiveSelf());
    RunFor(1);
    EXPECT_FALSE(film->ActiveSelf()) << "it is over";
    EXPECT_FLOAT_EQ(camera->GetTransform().Position().y, 0);

    auto* events = film->GetComponent<PlayAction>();
    // A scale of 5 makes a change visible. Nobody and Unknown leave it alone, while Weak, which
    // has no numbers, falls back to a scale of 1.
    shake->Scale = 5;
    events->CameraShake("Nobody");
    events->CameraShake("Unknown");
    EXPECT_FLOAT_EQ(shake->Scale, 5);
    events->CameraShake("Weak");
    EXPECT_FLOAT_EQ(shake->Scale, 1);
}

TEST_F(Films, ControlActorsAndGameSpeed) {
    auto* events = film->GetComponent<PlayAction>();
    auto clip = engine::New<engine::AnimationClip>();
    clip->SetName("wave");
    clip->length = 5;
    auto param = engine::New<PlayAction::PA_Param>();
    param->ParamName = "Crowd";
    // FloatList is the range in degrees from which an actor's turn about y is drawn; the check
    // allows 0.1 on both sides for rounding.
    param->FloatList = {30, 60};
    param->StringList = {"wave"};
    auto* crowd = runtime.Create("crowd");
    for (int i = 0; i < 3; ++i) {
        auto* actor = runtime.Create("actor");
        actor->AddComponent<engine::ClipPlayer>()->AddClip(clip);
        actor->GetTransform().SetParent(&crowd->GetTransform());
        param->ObjectList.push_back(actor);
    }
    events->ParamList.push_back(param);
    auto allActors = [&](auto&& matches) { return std::ranges::all_of(param->ObjectList, matches); };
    auto isWaving = [](const auto& actor) {
        return actor->template GetComponent<engine::ClipPlayer>()->IsPlaying("wave");
    };
    events->RandomFaceActorPlay("Crowd");
    EXPECT_TRUE(allActors(isWaving));
    EXPECT_TRUE(allActors([](const auto& actor) {
        float angle = actor->GetTransform().LocalAngles().y;
        return angle > 29.9f && angle < 60.1f;
    }));
    events->ResetRotation("Crowd");
    EXPECT_NEAR(param->ObjectList[0]->GetTransform().LocalAngles().y, 0, 1e-3);
    // Stops the clips so that the next check can't pass on what RandomFaceActorPlay started.
    for (const auto& actor : param->ObjectList) actor->template GetComponent<engine::ClipPlayer>()->StopAll();
    // ActorPlayWithRoot needs the parent of the actors in front. The crowd object has no
    // ClipPlayer, and isWaving would call through a null pointer for it, so it is taken out again
    // before the check.
    param->ObjectList.insert(param->ObjectList.begin(), crowd);
    events->ActorPlayWithRoot("Crowd");
    param->ObjectList.erase(param->ObjectList.begin());
    EXPECT_TRUE(allActors(isWaving));

    // When the film is broken off, the game has its usual speed again.
    events->SetPlayingSpeed(0.2f);
    EXPECT_FLOAT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 0.2f);
    film->SetActive(false);
    EXPECT_FLOAT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 1);
}

// A film changes the colour of the picture step by step. The next fade replaces the last one, and the end of the film
// gives the picture back.
TEST_F(Films, FadePictureGraduallyAndRestoreIt) {
    auto* events = film->GetComponent<PlayAction>();
    runtime.Step(0);
    events->FadeOut(1);
    auto* fade = camera->GetComponent<FadeEffect>();
    std::set<float> colours;
    // Gathers the distinct shades of a one-second fade. Steps of 0.05 allow about twenty, so at
    // least 15 rules out a jump. The bound of 100 rounds keeps the test from hanging if the film
    // does not end.
    for (int i = 0; i < 100; ++i) {
        colours.insert(fade->blendColor.r);
        RunFor(0.05);
        if (film->ActiveSelf()) continue;
        EXPECT_EQ(fade->blendColor, (engine::Color{1, 1, 1, 1}));
        break;
    }
    EXPECT_GE(colours.size(), 15u);
    film->SetActive(true);
    events->FadeOut(0);
    EXPECT_EQ(fade->blendColor, (engine::Color{0, 0, 0, 1}));
    // The slow fade to black is replaced at once by a fade-in of no length. Were it still running,
    // 0.3 of its 5 seconds would have darkened the picture by now.
    events->FadeOut(5);
    events->FadeIn(0);
    RunFor(0.3);
    EXPECT_EQ(fade->blendColor, (engine::Color{1, 1, 1, 1}));
}

// A film changes the picture of the camera that it names, or of the main camera if it names none.
TEST_F(Films, TintNamedCameraOrMainCamera) {
    auto* events = film->GetComponent<PlayAction>();
    auto* other = runtime.Create("other");
    other->AddComponent<engine::Camera>();
    constexpr engine::Color frost{0.5f, 0.7f, 1, 1}, white{1, 1, 1, 1}, black{0, 0, 0, 1};
    for (const char* name : {"There", "Here"}) {
        auto param = engine::New<PlayAction::PA_Param>();
        param->ParamName = name;
        if (name == std::string("There")) param->ObjectList = {other};
        param->ColorList = {frost};
        events->ParamList.push_back(param);
    }
    runtime.Step(0);
    // A camera without a FadeEffect counts as white, because the effect is absent until a film
    // first tints that camera.
    auto colour = [&](const auto& object) {
        const auto* fade = object->template GetComponent<FadeEffect>();
        return fade ? fade->blendColor : white;
    };
    events->TweenColor("There");
    EXPECT_EQ(colour(other), frost);
    EXPECT_EQ(colour(camera), white);
    events->FadeOutToGivenCamera("There");
    events->TweenColor("Here");
    EXPECT_EQ(colour(other), black);
    EXPECT_EQ(colour(camera), frost);
    events->FadeInToGivenCamera("Here");
    EXPECT_EQ(colour(camera), white);
    film->SetActive(false);
    EXPECT_EQ(colour(other), white);
}

// When one of two films ends, the camera and the game's speed are those of the film that still plays.
TEST_F(Films, RemainingFilmKeepsCameraAndSpeed) {
    auto* follow = camera->AddComponent<CameraFollow>();
    auto* second = CoreEntry::gResLoader()->ClonePre("Scene/Film");
    runtime.Step(0);
    // Both films ask for the same two things, so the wishes of both have to be remembered. When
    // the second ends, the speed goes from 0.2 to the first one's 0.5 and not to 1, and the
    // follower stays off.
    for (auto [object, speed] : {std::pair(film.Get(), 0.5f), {second, 0.2f}}) {
        object->GetComponent<PlayAction>()->SetMainCameraFollowPlayer(0);
        object->GetComponent<PlayAction>()->SetPlayingSpeed(speed);
    }
    second->SetActive(false);
    EXPECT_FALSE(follow->Enabled());
    EXPECT_FLOAT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 0.5f);
    film->SetActive(false);
    EXPECT_TRUE(follow->Enabled());
    EXPECT_FLOAT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 1);
}

// A film keeps its own colours also while it and a later one fade.
TEST_F(Films, EarlierFilmKeepsItsFade) {
    // At speed 0 the clips stand still, so neither one-second film ends by itself during the two
    // seconds of fading.
    film->GetComponent<engine::Animator>()->speed = 0;
    auto* second = CoreEntry::gResLoader()->ClonePre("Scene/Film");
    second->GetComponent<engine::Animator>()->speed = 0;
    runtime.Step(0);
    film->GetComponent<PlayAction>()->FadeOut(1);
    second->GetComponent<PlayAction>()->FadeOut(0.5f);
    RunFor(2);
    const auto* fade = camera->GetComponent<FadeEffect>();
    // The later film has the shorter fade and ends first. The picture must not turn white at that
    // point, because the earlier film still wants black.
    for (engine::SceneObject* endingFilm : {second, film.Get()}) {
        EXPECT_EQ(fade->blendColor, (engine::Color{0, 0, 0, 1}));
        endingFilm->SetActive(false);
    }
    EXPECT_EQ(fade->blendColor, (engine::Color{1, 1, 1, 1}));
}

TEST_F(Films, ReplayAfterRandomDelay) {
    auto* events = film->GetComponent<PlayAction>();
    auto* animator = film->GetComponent<engine::Animator>();
    animator->States()->FindDefaultState()->clip->wrap = engine::AnimationClip::Wrap::Clamp;
    // With these flags off and the clip clamped, the film stays at its last frame instead of
    // ending, which leaves something to replay.
    events->IsNeedMovieEndEvent = events->IsNeedPauseGame = events->IsNeedShowFlimScreen = false;
    auto param = engine::New<PlayAction::PA_Param>();
    param->ParamName = "Again";
    events->ParamList.push_back(param);
    // A range of zero restarts the clip within the call itself. With 1 to 1.5, nothing may happen
    // in the first 0.9 seconds. After 0.7 more, 1.6 in all, a delay of 1 has the clip near 0.6 and
    // one of 1.5 near 0.1, so the time is below 1 whatever was drawn.
    for (auto [minDelay, maxDelay] : {std::pair{0.0f, 0.0f}, {1.0f, 1.5f}}) {
        param->FloatList = {minDelay, maxDelay};
        RunFor(3);
        EXPECT_FLOAT_EQ(animator->Time(), 1) << "it holds its end";
        events->RandomDelayReplay("Again");
        if (minDelay > 0) {
            RunFor(minDelay - 0.1);
            EXPECT_FLOAT_EQ(animator->Time(), 1);
            RunFor(maxDelay - minDelay + 0.2);
        }
        EXPECT_LT(animator->Time(), 1);
    }
}

// A film without a clip is over at once. Nothing would ever end it, and the fight would stand still for good.
TEST_F(Films, EndImmediatelyWithoutClip) {
    CoreEntry::SetInFightScene(true);
    CoreEntry::SetGameStart(true);
    auto* empty = runtime.Create("empty");
    empty->AddComponent<PlayAction>();
    for (int i = 0; i < 2; ++i) {
        empty->SetActive(true);
        RunFor(0.1);
        EXPECT_FALSE(empty->ActiveSelf());
        // The fixture's own film is still playing after 0.1 seconds and holds the fight by itself,
        // so it has to end before GameStart() can tell anything about the empty one.
        film->SetActive(false);
        EXPECT_TRUE(CoreEntry::GameStart());
    }
}

TEST_F(Films, PassableObjectsTurnBlue) {
    auto* fog = runtime.Create("fog");
    fog->SetTag("Passable");
    auto* part = runtime.Create("part");
    part->GetTransform().SetParent(&fog->GetTransform());
    auto material = engine::New<engine::Material>();
    material->SetShader(engine::Shader::Find("Diffuse"));
    // The renderer sits on the child and the tag on the parent, so AEffect has to search below the
    // tagged object. It colours the renderer's own material and leaves the shared one as it was.
    part->AddComponent<engine::MeshRenderer>()->SetSharedMaterial(material);
    film->GetComponent<PlayAction>()->AEffect();
    EXPECT_EQ(part->GetComponent<engine::Renderer>()->OwnMaterial()->MainColor(), (engine::Color{0, 0, 1, 1}));
    EXPECT_NE(material->MainColor(), (engine::Color{0, 0, 1, 1})) << "others use it, too";
}

// When a film is skipped, everything that it would still have done happens: the wave that waits for it comes, and only
// once.
TEST_F(Films, SkippingStillStartsNextWaveOnce) {
    root->AddComponent<TriggerRoot>()->isTriggerNextWave = true;
    int waves = 0;
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_MONSTER_TIPS,
                                        EventMgr::EventFunction([&](GameEvent, EventParameter*) { ++waves; }));
    for (int i = 0; i < 2; ++i) {
        film->SetActive(true);
        // One step of 0.05 ends before the first clip event at 0.1, so the rock and the wave can
        // only have come from the skip. The template lists no SkipTheAnimation: the film has one
        // by itself once it runs.
        RunFor(0.05);
        film->GetComponent<SkipTheAnimation>()->Skip();
        EXPECT_FALSE(film->ActiveSelf());
        EXPECT_EQ(waves, 1);
    }
    EXPECT_GT(root->GetTransform().ChildCount(), 1) << "what it brings along has come";
}

// A skipped film does nothing behind its end, even if its clip would begin again. The next time it plays as usual.
TEST_F(Films, SkippedLoopingFilmStaysEnded) {
    auto* animator = film->GetComponent<engine::Animator>();
    animator->speed = 2;
    animator->Clip()->wrap = engine::AnimationClip::Wrap::Loop;
    auto slow = engine::New<engine::AnimationEvent>();
    slow->method = "SetPlayingSpeed";
    slow->argument = 0.2f;
    // If the clip ran on or looped after the skip, this event would show as a time scale of 0.2.
    animator->Clip()->AddEvent(slow);
    for (int i = 0; i < 2; ++i) {
        film->SetActive(true);
        RunFor(0.1);
        // Pause(0) leaves the film running at its speed of 2. Pause(1) outlasts the 0.2 seconds
        // that follow, so the skip finds the animator at speed 0 and must bring back 2, not 1.
        film->GetComponent<PlayAction>()->Pause(static_cast<float>(i));
        RunFor(0.2);
        EXPECT_FLOAT_EQ(animator->speed, i == 0 ? 2 : 0);
        film->GetComponent<SkipTheAnimation>()->Skip();
        EXPECT_FALSE(film->ActiveSelf());
        EXPECT_FLOAT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 1);
        EXPECT_FLOAT_EQ(animator->speed, 2);
    }
}

// A film waits for a talk, and goes on after a moment if none comes about.
TEST_F(Films, ResumeWhenNoDialogOpens) {
    CoreEntry::SetInFightScene(true);
    auto* animator = film->GetComponent<engine::Animator>();
    RunFor(0.05);
    film->GetComponent<PlayAction>()->showDialog(1);
    EXPECT_EQ(animator->speed, 0);
    // Nothing here opens a talk, so the film's own waiting time has to start it again, and that
    // must run out within 3.2 seconds.
    RunFor(3.2);
    EXPECT_EQ(animator->speed, 1);
}

TEST_F(Films, BorrowedModelsReturnToTheirParent) {
    auto clip = engine::New<engine::AnimationClip>();
    clip->SetName("die001");
    clip->length = 5;
    auto* model = runtime.Create("hero");
    auto* clips = model->AddComponent<engine::ClipPlayer>();
    clips->AddClip(clip);
    auto* home = runtime.Create("home");
    model->GetTransform().SetParent(&home->GetTransform());
    auto* wrap = runtime.Create("wrap")->AddComponent<ActionWrap>();
    wrap->GetTransform().SetPosition({3, 0, 0});
    wrap->boundModel(model);
    // The model's place is checked after a step, by which time it has moved to where its wrap
    // stands.
    runtime.Step(0.1);
    EXPECT_EQ(model->GetTransform().Position(), (engine::Vec3{3, 0, 0}));
    film->GetComponent<PlayAction>()->m_Player1ActionWrap = wrap;
    film->Call("player1_die");
    EXPECT_TRUE(clips->IsPlaying("die001"));
    wrap->releaseModel();
    EXPECT_EQ(model->Parent(), home);

    // A borrowed model doesn't go with the film that has borrowed it.
    wrap->boundModel(model);
    runtime.Step(0.1);
    // No releaseModel() comes first here. The wrap has to give the model back on its own when it
    // is switched off, and below when it is destroyed, or the model would share its fate.
    wrap->Owner().SetActive(false);
    EXPECT_EQ(model->Parent(), home);
    EXPECT_TRUE(model->ActiveInHierarchy());
    wrap->Owner().SetActive(true);
    wrap->boundModel(model);
    runtime.Step(0.1);
    runtime.Destroy(&wrap->Owner());
    runtime.Step(0.1);
    EXPECT_EQ(model->Parent(), home);
    EXPECT_TRUE(model->ActiveInHierarchy());
}

// Each event of a clip reaches the model that it is about. A film without that model goes on.
TEST_F(Films, ClipEventsAnimateTheirActors) {
    film->GetComponent<engine::Animator>()->speed = 0;
    auto* events = film->GetComponent<PlayAction>();
    const struct {
        // A pointer to member, so that one loop can fill and empty a different slot of PlayAction
        // for each row.
        engine::Ref<ActionWrap> PlayAction::*wrap;
        const char *event, *clip;
        bool takesClipName;  // whether the argument is the clip's name
    } cases[] = {
        {&PlayAction::m_Player1ActionWrap, "player1_stand", "stand", false},
        {&PlayAction::m_Player1ActionWrap, "player1_run", "run", false},
        {&PlayAction::m_Player1ActionWrap, "player1_die", "die001", false},
        {&PlayAction::m_Player1ActionWrap, "player1_Attack001", "attack001", false},
        {&PlayAction::m_Player1ActionWrap, "player1Action", "wave", true},
        {&PlayAction::m_Player2ActionWrap, "player2_stand", "stand", false},
        {&PlayAction::m_Player2ActionWrap, "Player2_run", "run", false},
        {&PlayAction::m_Player2ActionWrap, "Player2_die", "die001", false},
        {&PlayAction::m_Player2ActionWrap, "Player2_Attack001", "attack001", false},
        {&PlayAction::m_Player2ActionWrap, "player2Action", "wave", true},
        {&PlayAction::m_Player3, "player3Action", "wave", true},
        {&PlayAction::m_Monster1ActionWrap, "Monster1_stand", "stand", false},
        {&PlayAction::m_Monster1ActionWrap, "Monster1_run", "run", false},
        {&PlayAction::m_Monster1ActionWrap, "Monster1_die", "die001", false},
        {&PlayAction::m_Monster1ActionWrap, "Monster1_Attack001", "attack001", false},
        {&PlayAction::m_Monster1ActionWrap, "Monster1Action", "wave", true},
        {&PlayAction::m_Monster2, "Monster2Action", "wave", true},
        {&PlayAction::m_Monster6, "Monster6Action", "wave", true},
        {&PlayAction::m_Monster10, "Monster10Action", "wave", true},
    };
    for (const auto& [wrap, event, clip, takesClipName] : cases) {
        const engine::Value argument = takesClipName ? engine::ToValue(std::string(clip)) : engine::Value();
        // The slot is still empty here, and the event has to pass without a model. The second
        // call, made when the slot is filled, is the one whose clip is checked. Emptying the slot
        // at the end of the round prepares this first call for the next row, which may use the
        // same slot.
        film->Call(event, argument);
        auto* model = runtime.Create("model");
        auto* clips = model->AddComponent<engine::ClipPlayer>();
        for (const char* name : {"stand", "run", "die001", "attack001", "idle", "wave"}) {
            auto newClip = engine::New<engine::AnimationClip>();
            newClip->SetName(name);
            newClip->length = 1;
            clips->AddClip(newClip);
        }
        events->*wrap = model->AddComponent<ActionWrap>();
        film->Call(event, argument);
        EXPECT_TRUE(clips->IsPlaying(clip)) << event;
        events->*wrap = nullptr;
    }
}

// A film gives back everything that it has taken from the game, wherever it is broken off.
TEST_F(Films, TurnToBossAndRestoreGameAtEnd) {
    film->GetComponent<engine::Animator>()->speed = 0;
    auto* events = film->GetComponent<PlayAction>();
    auto* follow = camera->AddComponent<CameraFollow>();
    CoreEntry::SetInFightScene(true);
    CoreEntry::SetGameStart(true);
    RunFor(0.05);
    auto* boss = runtime.Create("boss");
    boss->AddComponent<MonsterObj>();
    boss->AddComponent<engine::ClipPlayer>();
    auto* spine = runtime.Create("E_Spine");
    spine->GetTransform().SetParent(&boss->GetTransform());
    boss->GetTransform().SetPosition({10, 0, 0});
    auto* head = runtime.Create("head");
    auto param = engine::New<PlayAction::PA_Param>();
    param->ParamName = "Look";
    param->ObjectList = {head};
    param->FloatList = {1};
    events->ParamList.push_back(param);
    // This call has to pass without harm; the turn is asked for again once SetBoss() has named a
    // target.
    events->TurnToBoss("Look");  // there is none yet
    events->SetBoss(boss);
    events->TurnToBoss("Look");
    // Seen from the origin, the boss at (10, 0, 0) lies at 90 degrees about y. The turn takes the
    // 1 second given in FloatList, so after half of it the angle is somewhere on the way.
    auto turn = [&] { return head->GetTransform().Angles().y; };
    RunFor(0.5);
    EXPECT_GT(turn(), 10);
    EXPECT_LT(turn(), 80);
    RunFor(1);
    EXPECT_NEAR(turn(), 90, 0.5);
    // The turn is complete by now, so the head follows at once: 0.1 seconds are enough for the 90
    // degrees that took a second before.
    boss->GetTransform().SetPosition({0, 0, 10});
    RunFor(0.1);
    EXPECT_NEAR(turn(), 0, 0.5) << "he keeps his eyes on him";
    events->StopTurnToBoss();
    boss->GetTransform().SetPosition({10, 0, 0});
    RunFor(0.1);
    EXPECT_NEAR(turn(), 0, 0.5);

    film->SetActive(false);
    film->SetActive(true);
    EXPECT_FALSE(CoreEntry::GameStart());
    events->StopBossAnimation(1);
    events->SetMainCameraFollowPlayer(0);
    events->Pause(100);
    EXPECT_TRUE(boss->GetComponent<ActorAnimation>()->IsStop);
    EXPECT_FALSE(follow->Enabled());
    // The flag changes while the film plays. What the film took must come back all the same, so it
    // can't go by this flag at its end to decide whether the game starts again.
    CoreEntry::SetInFightScene(false);
    film->SetActive(false);
    EXPECT_FALSE(boss->GetComponent<ActorAnimation>()->IsStop);
    EXPECT_TRUE(follow->Enabled());
    EXPECT_TRUE(CoreEntry::GameStart());
    EXPECT_EQ(film->GetComponent<engine::Animator>()->speed, 1);
}

TEST_F(Films, FightPausesWhileAnyFilmPlays) {
    film->SetActive(false);
    for (bool inFight : {false, true}) {
        CoreEntry::SetInFightScene(inFight);
        CoreEntry::SetGameStart(true);
        film->SetActive(true);
        // A film stops the game only in a fight scene; elsewhere GameStart() stays true while it
        // plays.
        EXPECT_EQ(CoreEntry::GameStart(), !inFight);
        film->SetActive(false);
        EXPECT_TRUE(CoreEntry::GameStart());
    }
    // The fight stands still as long as one of several films plays. The same holds for the picture's colour.
    auto* other = runtime.Copy(film.Get());
    CoreEntry::SetInFightScene(true);
    film->SetActive(true);
    other->SetActive(true);
    for (auto* playing : {film.Get(), other}) playing->GetComponent<PlayAction>()->FadeOut(0);
    const auto& colour = camera->GetComponent<FadeEffect>()->blendColor;
    film->SetActive(false);
    EXPECT_FALSE(CoreEntry::GameStart());
    EXPECT_EQ(colour.r, 0);
    film->SetActive(true);
    film->GetComponent<PlayAction>()->FadeIn(0);
    film->SetActive(false);
    EXPECT_EQ(colour.r, 0) << "the other one is dark still";
    // Destroying a film without switching it off first must give back the game and the colour as
    // well.
    runtime.DestroyNow(other);
    EXPECT_TRUE(CoreEntry::GameStart());
    EXPECT_EQ(colour.r, 1);
}

}  // namespace
}  // namespace QEND
