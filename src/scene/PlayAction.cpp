/*
 * Runs a film from the events in its animator's clip: an event passes a number or the name of an
 * entry in ParamList, and the method looks the entry up and acts on cameras, actors, colours or
 * time. OnEnabled takes the fight's pause, and MovieEnd switches the object off, which leads to
 * OnDisabled, where what the film holds is given back. Several films can run at once and share the
 * follow camera, the boss, the game's speed and a camera's tint. Each film therefore keeps its own
 * claims in its members, and a film that ends looks at the claims of the others before it restores
 * anything.
 */
#include "scene/PlayAction.h"

#include "actor/ActorObj.h"
#include "actor/NpcMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/TimeMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "fx/CameraEffect.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "motion/ActorAnimation.h"
#include "motion/AnimationEventFromScript.h"
#include "res/ResourceLoader.h"
#include "scene/GameLogicMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

constexpr engine::Color white{1, 1, 1, 1}, black{0, 0, 0, 1};

template <class T>
T ItemAt(const std::vector<T>& list, int32_t index, T fallback = {}) {
    // Event data is often shorter than a method expects, so a bad index is an ordinary case: index
    // 2 of a list with two items gives the fallback.
    return index >= 0 && static_cast<size_t>(index) < list.size() ? list[static_cast<size_t>(index)] : fallback;
}

// Turns an object about its upright axis by a random angle between the first two numbers.
void TurnRandomly(engine::Transform& transform, const PlayAction::PA_Param& param) {
    float minAngle = param.GetFloat(0), maxAngle = param.GetFloat(1);
    // Equal or reversed bounds leave the object as it is. An entry without numbers gives 0 and 0,
    // and one with only 90 gives 90 and 0, so neither turns anything.
    if (minAngle >= maxAngle) return;
    float angle = engine::Random::OfThread().Range(minAngle, maxAngle);
    // The turn is added to the present rotation, so an event that comes twice turns the object
    // twice.
    transform.SetLocalRotation(transform.LocalRotation() * engine::FromAngleAxis(angle, engine::axis::Up));
}

}  // namespace

void PlayAction::PA_Param::Describe(engine::Type<PA_Param>& type) {
    using Self = PA_Param;
    type.Fields<&Self::ParamName, &Self::Desp, &Self::ObjectList, &Self::FloatList, &Self::StringList, &Self::IntList,
                &Self::ColorList>()
        .Methods<&Self::GetGameObject, &Self::GetFloat, &Self::GetString, &Self::GetInt, &Self::GetColor>();
}

engine::SceneObject* PlayAction::PA_Param::GetGameObject(int32_t index) const {
    return ItemAt(ObjectList, index).Get();
}
float PlayAction::PA_Param::GetFloat(int32_t index) const { return ItemAt(FloatList, index); }
std::string PlayAction::PA_Param::GetString(int32_t index) const { return ItemAt(StringList, index); }
int32_t PlayAction::PA_Param::GetInt(int32_t index) const { return ItemAt(IntList, index); }
engine::Color PlayAction::PA_Param::GetColor(int32_t index) const { return ItemAt(ColorList, index, {1, 1, 1, 1}); }

void PlayAction::Describe(engine::Type<PlayAction>& type) {
    using Self = PlayAction;
    type.Base<Common_Base>()
        .Fields<&Self::m_Player1ActionWrap, &Self::m_Player2ActionWrap, &Self::m_Player3, &Self::m_Monster1ActionWrap,
                &Self::m_Monster2, &Self::m_Monster3, &Self::m_Monster4, &Self::m_Monster5, &Self::m_Monster6,
                &Self::m_Monster7, &Self::m_Monster8, &Self::m_Monster9, &Self::m_Monster10>()
        .Methods<&Self::player1Action, &Self::player2Action, &Self::player3Action, &Self::Monster1Action,
                 &Self::Monster2Action, &Self::Monster3Action, &Self::Monster4Action, &Self::Monster5Action,
                 &Self::Monster6Action, &Self::Monster7Action, &Self::Monster8Action, &Self::Monster9Action,
                 &Self::Monster10Action, &Self::player1_stand, &Self::player1_run, &Self::player1_die,
                 &Self::player1_Attack001, &Self::player2_stand, &Self::Player2_run, &Self::Player2_die,
                 &Self::Player2_Attack001, &Self::Monster1_stand, &Self::Monster1_run, &Self::Monster1_die,
                 &Self::Monster1_Attack001>();
    type.Fields<&Self::IsOverrideTextSkipping, &Self::OffsetTextSkipping, &Self::DefaultLayer, &Self::m_playerWraps>()
        .ScriptOnlyFields<&Self::m_animator, &Self::skiper, &Self::boss, &Self::needPauseGame,
                          &Self::m_triggerNextWaveTimes>()
        .Methods<&Self::GetCameraFromParam, &Self::PlayAnimationInPrefab, &Self::TweenColor, &Self::FadeIn,
                 &Self::FadeOut, &Self::FadeInToGivenCamera, &Self::FadeOutToGivenCamera, &Self::TurnToBoss,
                 &Self::StopTurnToBoss, &Self::SetBoss, &Self::GetBoss, &Self::StopBossAnimation, &Self::AEffect,
                 &Self::showDialog, &Self::OnDialogEnd, &Self::BeginFilmEffect, &Self::EndFilmEffect,
                 &Self::SetStoryBackgroundHight, &Self::ShowUI, &Self::HideTeamPlayers, &Self::ShowTeamPlayers,
                 &Self::releasePlayers, &Self::TweenColorInternal, &Self::FadeScreen, &Self::TuningToObject,
                 &Self::LookingAtObject>();
    type.Fields<&Self::IsNeedShowFlimScreen, &Self::IsNeedMovieEndEvent, &Self::IsNeedPauseGame, &Self::ParamList>()
        .Methods<&Self::FindParam, &Self::MovieEnd, &Self::CameraShake, &Self::SetMainCameraFollowPlayer,
                 &Self::PlayAnimationWithPath, &Self::PlayAnimation, &Self::Replay, &Self::RandomDelayReplay,
                 &Self::SetPlayingSpeed, &Self::ActorPlay, &Self::ActorPlayWithRoot, &Self::RandomFaceActorPlay,
                 &Self::RandomFaceActorPlayWithRoot, &Self::ResetRotation, &Self::Pause, &Self::Resume>();
}

void TriggerRoot::Describe(engine::Type<TriggerRoot>& type) {
    type.Base<engine::Component>()
        .Fields<&TriggerRoot::prefabPath, &TriggerRoot::isTriggerNextWave>()
        .Methods<&TriggerRoot::showFilm, &TriggerRoot::hideFilm>();
}

// --- From its beginning to its end

void PlayAction::OnFirstFrame() {
    // Until this has run, m_animator is null, and Replay, Pause and Resume leave the animator
    // alone.
    m_animator = GetComponent<engine::Animator>();
    if (!IsNeedMovieEndEvent) return;
    // The method is named by a text, which the compiler doesn't check: whoever renames MovieEnd
    // must change it here too.
    Owner().GetOrAddComponent<AnimationEventFromScript>()->AddAnimationFinishedEvent<PlayAction>("MovieEnd");
    skiper = Owner().AddComponent<SkipTheAnimation>();
    skiper->SetPos(IsOverrideTextSkipping, OffsetTextSkipping);
}

void PlayAction::OnEnabled() {
    // The fight's pause lasts until the object is switched off, so a film that pauses must also
    // end by itself. OnFirstFrame reads this flag and has to run after this line to see the
    // change.
    if (IsNeedPauseGame || IsNeedShowFlimScreen) IsNeedMovieEndEvent = true;
    needPauseGame = CoreEntry::InFightScene() && (IsNeedShowFlimScreen || IsNeedPauseGame);
    // The pause lasts as long as the returned handle is held. OnDisabled lets go of it.
    if (needPauseGame) m_fightPause = CoreEntry::gGameMgr()->PauseFightWhileHeld();
    if (IsNeedMovieEndEvent) StartTask(EndIfNoClipPlays());
}

// Ends a film that has no clip to play: no event would end it.
engine::Task PlayAction::EndIfNoClipPlays() {
    // The check waits for the end of the frame, so that an animator which starts in this frame
    // already counts as running.
    co_await engine::EndOfFrame();
    // The component is fetched here instead of read from m_animator, so the check doesn't depend
    // on OnFirstFrame.
    const auto* animator = GetComponent<engine::Animator>();
    if (animator && animator->Running() && animator->Clip()) co_return;
    log::Error("the PlayAction on {0} needs an Animator that plays a clip", Owner().Name());
    MovieEnd();
}

// Comes from the clip's end or from EndIfNoClipPlays. The count of triggered waves isn't reset in
// OnDisabled, so a film that is switched on again doesn't begin another wave.
void PlayAction::MovieEnd() {
    auto* root = Owner().FindAbove<TriggerRoot>();
    if (root && root->isTriggerNextWave && m_triggerNextWaveTimes <= 0) {
        // The count is set before the call, so a second MovieEnd during the call can't begin the
        // wave again.
        m_triggerNextWaveTimes = 1;
        engine::RunAndLogFailure("the wave after a film", [] { CoreEntry::gGameMgr()->TriggerNextWave(); });
    }
    // This must be reached even if the wave fails to start, or the fight would stay paused. Hence
    // the guarded call above.
    Owner().SetActive(false);
}

// Gives back everything the film has taken, however it was switched off. Each step also works if
// the film never took the thing in question.
void PlayAction::OnDisabled() {
    CancelScheduled<&PlayAction::Replay>();
    CancelScheduled<&PlayAction::Resume>();
    // Lets a paused animator go on, so that the film isn't still at speed 0 when it is switched on
    // again.
    OnDialogEnd();
    ReleaseCamera();
    ResumeBossAnimation();
    for (const auto& effect : std::exchange(m_fadeEffects, {})) {
        if (!effect) continue;
        const auto ownFade = FindOwnFade(*effect);
        // Hands the colour from before this film to whoever needs it next. Say film A found white
        // and set red, and then B saved red and set blue. If A ends first, B's saved colour
        // becomes white and the picture stays blue; when B ends, the picture turns white. The
        // entry may be erased only afterwards, since its place in the list decides where the
        // colour goes.
        OwnFadeColour(*effect) = ownFade->second;
        effect->films.erase(ownFade);
    }
    if (std::exchange(m_gameSpeed, {})) {
        // If this film had set 0.5 and another that still runs had set 2, the speed becomes 2.
        // Without another claim it returns to 1.
        const PlayAction* other = FindOtherFilm([](const PlayAction& film) { return film.m_gameSpeed.has_value(); });
        CoreEntry::gTimeMgr()->SetTimeScale(other ? *other->m_gameSpeed : 1);
    }
    needPauseGame = false;
    m_fightPause = nullptr;
}

// Finds claims by searching the loaded films, so there is no separate count to keep in step. It
// works only if a film clears its claim as soon as it gives the thing up.
template <class F>
const PlayAction* PlayAction::FindOtherFilm(F&& matches) const {
    for (engine::Component* component : engine::Runtime::Current().FindComponents(engine::TypeOf<PlayAction>())) {
        const auto& film = static_cast<const PlayAction&>(*component);
        if (&film != this && matches(film)) return &film;
    }
    return nullptr;
}

void PlayAction::ReleaseCamera() {
    // The claim is cleared whether or not the camera is switched on here. If another film still
    // claims the camera, that film will switch it on.
    const auto camera = std::exchange(m_detachedCamera, nullptr);
    if (camera && !FindOtherFilm([&](const PlayAction& film) { return film.m_detachedCamera == camera; }))
        camera->SetEnabled(true);
}

void PlayAction::ResumeBossAnimation() {
    const auto heldBoss = std::exchange(m_heldBoss, nullptr);
    if (heldBoss && !FindOtherFilm([&](const PlayAction& film) { return film.m_heldBoss == heldBoss; }))
        heldBoss->IsStop = false;
}

// --- Events of the clip

engine::Ptr<PlayAction::PA_Param> PlayAction::FindParam(const std::string& name) const {
    // If two entries have the same name, the first one counts. Empty entries are skipped.
    for (const auto& param : ParamList) {
        if (param && param->ParamName == name) return param;
    }
    log::Error("can not find param with name: {0}, please check", name);
    return nullptr;
}

engine::Camera* PlayAction::GetCameraFromParam(const PA_Param& param, int32_t index) const {
    engine::SceneObject* object = param.GetGameObject(index);
    auto* camera = object ? object->GetComponent<engine::Camera>() : nullptr;
    // The result can still be null when there is no main camera, so callers have to check it.
    return camera ? camera : CoreEntry::gCameraMgr()->MainCamera().Get();
}

void PlayAction::CameraShake(const std::string& paramName) {
    auto param = FindParam(paramName);
    if (!param || param->GetGameObject(0)) return;
    engine::Camera* camera = GetCameraFromParam(*param, 1);
    if (!camera) return;
    auto* shake = camera->Owner().GetOrAddComponent<CameraEffect>();
    float scale = param->GetFloat(1);
    shake->Scale = scale > 0 ? scale : 1;
    shake->ShakeStart();
}

void PlayAction::SetMainCameraFollowPlayer(int32_t follows) {
    auto camera = CoreEntry::gCameraMgr()->FindFollowCamera();
    if (!camera) return;
    const bool isDetachedByOther =
        FindOtherFilm([&](const PlayAction& film) { return film.m_detachedCamera == camera; });
    // The film claims a camera only if it is on now or if a film has switched it off. A camera
    // that is off for another reason isn't claimed, so the end of the film doesn't switch it on by
    // mistake.
    m_detachedCamera = follows == 0 && (camera->Enabled() || isDetachedByOther || m_detachedCamera) ? camera : nullptr;
    // A call with 1 gives up only this film's claim. While another film holds the camera, it stays
    // off.
    camera->SetEnabled(follows != 0 && !isDetachedByOther);
}

void PlayAction::PlayAnimationWithPath(const std::string& path) {
    if (auto source = CoreEntry::gResLoader()->Load(path)) PlayAnimationInPrefab(source->Root());
}

void PlayAction::PlayAnimation(const std::string& paramName) {
    if (auto param = FindParam(paramName)) PlayAnimationInPrefab(param->GetGameObject(0));
}

void PlayAction::PlayAnimationInPrefab(const engine::SceneObject* source) {
    if (!source) return;
    // Climbs to the nearest object named "ObjectRoot", or to the topmost one if there is none. A
    // copy placed above the film isn't switched off together with it.
    engine::Transform* parent = &GetTransform();
    while (parent->Parent() && parent->Owner().Name() != "ObjectRoot") parent = parent->Parent();
    // The template may be switched off, so the copy is switched on explicitly.
    engine::Runtime::Current().Copy(source, parent)->SetActive(true);
}

void PlayAction::Replay() {
    if (m_animator) m_animator->Restart();
}

void PlayAction::RandomDelayReplay(const std::string& paramName) {
    auto param = FindParam(paramName);
    if (!param) return;
    float minSeconds = param->GetFloat(0), maxSeconds = param->GetFloat(1);
    // Without a usable range, such as 2 and 2 or no numbers at all, the clip starts again at once.
    if (minSeconds >= maxSeconds) return Replay();
    Schedule<&PlayAction::Replay>(engine::Random::OfThread().Range(minSeconds, maxSeconds));
}

void PlayAction::SetPlayingSpeed(float speed) {
    CoreEntry::gTimeMgr()->SetTimeScale(speed);
    // Kept as an optional value, so that a speed of 0 still counts as a claim when films end.
    m_gameSpeed = speed;
}

// --- Actors

void PlayAction::ActorPlay(const std::string& paramName) {
    auto param = FindParam(paramName);
    if (!param || param->GetString(0).empty()) return;
    for (const auto& object : param->ObjectList) {
        // Empty entries and objects without a ClipPlayer are passed over, and the others still
        // play.
        if (auto* clips = object ? object->GetComponent<engine::ClipPlayer>() : nullptr)
            clips->Play(param->GetString(0));
    }
}

void PlayAction::ActorPlayWithRoot(const std::string& paramName) {
    auto param = FindParam(paramName);
    if (!param || param->GetString(0).empty() || !param->GetGameObject(0)) return;
    for (auto* clips : param->GetGameObject(0)->FindAllBelow<engine::ClipPlayer>()) clips->Play(param->GetString(0));
}

void PlayAction::RandomFaceActorPlay(const std::string& paramName) {
    auto param = FindParam(paramName);
    if (!param) return;
    for (const auto& object : param->ObjectList) {
        if (object) TurnRandomly(object->GetTransform(), *param);
    }
    // The objects have been turned by now, even if the entry names no clip and nothing plays.
    ActorPlay(paramName);
}

void PlayAction::RandomFaceActorPlayWithRoot(const std::string& paramName) {
    auto param = FindParam(paramName);
    if (!param || !param->GetGameObject(0)) return;
    // Parents and children each get their own angle, and the angles add up: a child turned by 20
    // degrees below a parent turned by 30 about the same axis ends up turned by 50.
    for (auto* child : param->GetGameObject(0)->FindAllBelow<engine::Transform>()) TurnRandomly(*child, *param);
}

void PlayAction::ResetRotation(const std::string& paramName) {
    auto param = FindParam(paramName);
    if (param && param->GetGameObject(0)) param->GetGameObject(0)->GetTransform().SetLocalRotation({});
}

// --- Colours

FadeEffect::Films::iterator PlayAction::FindOwnFade(FadeEffect& effect) const {
    // Gives the end of the list if this film hasn't coloured the picture. OnDisabled may use the
    // result unchecked because FadeTo adds an entry for each effect it puts into m_fadeEffects.
    return std::ranges::find(effect.films, this, [](const auto& film) { return film.first.Get(); });
}

// Returns the colour that this film sets: the picture's own, or, while a later film colours the picture, the colour
// that the later film will restore.
engine::Color& PlayAction::OwnFadeColour(FadeEffect& effect) const {
    // Entries stand in the order in which the films joined, each with the colour found at that
    // time. With A: white, B: red and a blue picture, A's own colour is the red in B's entry, and
    // B's is the blue of the picture.
    const auto ownFade = FindOwnFade(effect), end = effect.films.end();
    return ownFade == end || ownFade + 1 == end ? effect.blendColor : ownFade[1].second;
}

void PlayAction::FadeTo(engine::Camera* camera, const engine::Color& tint, float seconds) {
    if (!camera) return;
    auto* effect = camera->Owner().GetOrAddComponent<FadeEffect>();
    // The colour is saved at the film's first fade on this camera only. Saving it again later
    // would make the end of the film restore the film's own tint.
    if (m_fadeEffects.insert(effect).second) effect->films.emplace_back(this, effect->blendColor);
    TweenColorInternal(effect, OwnFadeColour(*effect), tint, seconds);
}

void PlayAction::TweenColorInternal(FadeEffect* effect, const engine::Color& from, const engine::Color& to,
                                    float seconds) {
    // A film has one fade at a time, even across cameras: a new fade leaves the old one at the
    // colour it had reached.
    StopTask(m_fadeTask);
    if (seconds != 0)
        m_fadeTask = StartTask(FadeScreen(effect, from, to, seconds));
    else if (effect)
        OwnFadeColour(*effect) = to;
}

// Changes the colour in twenty steps. After a long frame, all steps that are due come at once.
engine::Task PlayAction::FadeScreen(FadeEffect* effect, engine::Color from, engine::Color to, float seconds) {
    constexpr int32_t steps = 20;
    const double start = GameTime();
    // The camera can disappear during a wait. The reference shows that before the next step, which
    // a plain pointer couldn't.
    const engine::Ref<FadeEffect> target = effect;
    for (int32_t step = 1; target && step <= steps; ++step) {
        // Each step starts from the colour of the last one, so the fade is fast at first and slow
        // later: after 5 of 20 steps about 56 percent of the change is done, not 25. The last step
        // has the weight 1 and lands exactly on the target.
        from = engine::Lerp(from, to, float(step) / steps);
        // The place of the colour is looked up at each step, because other films may join or leave
        // during the waits.
        OwnFadeColour(*target) = from;
        // Waits are measured from the start, so delays don't add up: in a fade of 2 seconds, the
        // wait after step 5 ends at 0.5 seconds.
        const double secondsLeft = start + seconds * step / steps - GameTime();
        if (secondsLeft > 0) co_await engine::Seconds(secondsLeft);
    }
}

void PlayAction::TweenColor(const std::string& paramName) {
    // Missing data has a plain effect here: no colour means white, as in FadeIn, and no number
    // means at once.
    if (auto param = FindParam(paramName))
        FadeTo(GetCameraFromParam(*param, 0), param->GetColor(0), param->GetFloat(0));
}

void PlayAction::FadeIn(float seconds) { FadeTo(CoreEntry::gCameraMgr()->MainCamera().Get(), white, seconds); }
void PlayAction::FadeOut(float seconds) { FadeTo(CoreEntry::gCameraMgr()->MainCamera().Get(), black, seconds); }

void PlayAction::FadeInToGivenCamera(const std::string& paramName) {
    if (auto param = FindParam(paramName)) FadeTo(GetCameraFromParam(*param, 0), white, param->GetFloat(0));
}

void PlayAction::FadeOutToGivenCamera(const std::string& paramName) {
    if (auto param = FindParam(paramName)) FadeTo(GetCameraFromParam(*param, 0), black, param->GetFloat(0));
}

void PlayAction::AEffect() {
    engine::SceneObject* passable = engine::Runtime::Current().FindWithTag("Passable");
    if (!passable) return;
    for (auto* renderer : passable->FindAllBelow<engine::Renderer>()) {
        auto material = renderer->OwnMaterial();
        // The end of the film doesn't undo this colour.
        if (material && material->HasProperty("_Color")) material->SetMainColor({0, 0, 1, 1});
    }
}

// --- The boss

engine::SceneObject* PlayAction::GetBoss() const {
    return boss ? boss.Get() : CoreEntry::gGameMgr()->GetBossActorObject();
}

void PlayAction::TurnToBoss(const std::string& paramName) {
    auto param = FindParam(paramName);
    engine::SceneObject* turned = param ? param->GetGameObject(0) : nullptr;
    engine::SceneObject* body = GetBoss();
    const auto* actor = body ? body->GetComponent<ActorObj>() : nullptr;
    engine::Transform* middle = actor ? actor->GetChildTransform("E_Spine") : nullptr;
    if (!turned || !middle) return;
    // The old turn is stopped only when everything for the new one has been found, so an event
    // with bad data leaves a running turn alone.
    StopTurnToBoss();
    m_turnTask = StartTask(TuningToObject(turned, middle, param->GetFloat(0)));
}

engine::Task PlayAction::TuningToObject(engine::SceneObject* object, engine::Transform* target, float seconds) {
    constexpr int32_t steps = 20;
    const engine::Ref<engine::SceneObject> turned = object;
    const engine::Ref<engine::Transform> goal = target;
    if (!turned || !goal) co_return;
    const engine::Quat from = turned->GetTransform().LocalRotation();
    // Looks at the goal for a moment, just to read the final rotation. The first step below sets
    // the rotation back near the start before the task waits.
    turned->GetTransform().LookAt(goal->Position());
    const engine::Quat to = turned->GetTransform().LocalRotation();
    const double start = GameTime();
    for (int32_t step = 1; turned && step <= steps; ++step) {
        // Start and goal stay fixed, so the turn is even: step 5 of 20 is a quarter of the way. If
        // the boss moves meanwhile, LookingAtObject makes up the difference at the end.
        turned->GetTransform().SetLocalRotation(engine::Slerp(from, to, float(step) / steps));
        const double secondsLeft = start + seconds * step / steps - GameTime();
        if (secondsLeft > 0) co_await engine::Seconds(secondsLeft);
    }
    engine::Task looking = LookingAtObject(turned.Get(), goal.Get());
    co_await looking;
}

engine::Task PlayAction::LookingAtObject(engine::SceneObject* object, engine::Transform* target) {
    const engine::Ref<engine::SceneObject> turned = object;
    const engine::Ref<engine::Transform> goal = target;
    // Runs until one of the two objects is gone or the task is stopped.
    while (turned && goal) {
        turned->GetTransform().LookAt(goal->Position());
        co_await engine::NextFrame();
    }
}

void PlayAction::StopBossAnimation(int32_t stops) {
    engine::SceneObject* body = GetBoss();
    if (!body) return;
    auto* clips = body->GetOrAddComponent<ActorAnimation>();
    clips->DisableSelfWhenOnceActionFinished = true;
    // The claim is made even for 0, so that ResumeBossAnimation below has a boss to let go. It
    // still leaves him held if another film claims him.
    m_heldBoss = clips;
    if (stops == 0) return ResumeBossAnimation();
    clips->SetEnabled(true);
    // The pose is brought up to date before the stop, so that the boss is held in his current
    // animation and not in an older pose.
    clips->UpdateToCurrentAnImation();
    clips->IsStop = true;
}

// --- Dialogs

void PlayAction::showDialog(int32_t dialogId) {
    // A film without a skip button has no skiper and counts as not skipped.
    if (CoreEntry::InFightScene() && !(skiper && skiper->IsSkiped)) StartTask(PlayNpcDialog(dialogId));
}

// Holds the film while the player talks. If the panel doesn't come up within 3 seconds, the film goes on.
engine::Task PlayAction::PlayNpcDialog(int32_t npcId) {
    constexpr const char* panel = "NPCCommonTkPanel";
    constexpr double maxWaitSeconds = 3;
    const auto panels = CoreEntry::gMainPanelMgr();
    auto isPanelShown = [&] { return panels && panels->IsShow(panel); };
    if (skiper) skiper->ShowTextIfHas(false);
    PauseAnimator();
    // If opening the talk fails, the film isn't stuck: no panel comes up, the time limit runs out,
    // and the animator goes on.
    engine::RunAndLogFailure("a talk in a film", [&] { NpcMgr::Instance().OpenNpcTk(npcId); });
    // The limit uses unscaled time, since SetPlayingSpeed may have slowed the game's time. It
    // covers only the wait for the panel; the talk itself may last as long as the player likes.
    const double startTime = UnscaledTime();
    while (!isPanelShown() && UnscaledTime() - startTime < maxWaitSeconds) co_await engine::NextFrame();
    while (isPanelShown()) co_await engine::NextFrame();
    OnDialogEnd();
}

// OnDisabled calls this too, so it must do no harm when no dialog was open. The arguments aren't
// used.
void PlayAction::OnDialogEnd(GameEvent, EventParameter*) {
    if (skiper) skiper->ShowTextIfHas(true);
    Resume();
}

void PlayAction::Pause(float seconds) {
    PauseAnimator();
    // Without this, the end of an earlier pause would cut the new one short: with a pause of 5
    // seconds at 0 and another at 3, the film goes on at 8 and not at 5.
    CancelScheduled<&PlayAction::Resume>();
    Schedule<&PlayAction::Resume>(seconds);
}

void PlayAction::PauseAnimator() {
    // A second pause must not save the speed 0, or Resume would put 0 back and the film would
    // stand still. With speed 2, two pauses in a row still keep 2.
    if (m_animator && m_animator->speed != 0) m_speedBeforePause = std::exchange(m_animator->speed, 0.0f);
}

void PlayAction::Resume() {
    // Speed 0 is the only sign of a pause, so a call without one changes nothing.
    if (m_animator && m_animator->speed == 0) m_animator->speed = m_speedBeforePause;
}

}  // namespace QEND
