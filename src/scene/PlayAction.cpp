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
T At(const std::vector<T>& list, int32_t index, T otherwise = {}) {
    return index >= 0 && static_cast<size_t>(index) < list.size() ? list[static_cast<size_t>(index)] : otherwise;
}

// About its own axis, by an angle between the first two numbers.
void TurnRandomly(engine::Transform& place, const PlayAction::PA_Param& param) {
    float least = param.GetFloat(0), most = param.GetFloat(1);
    if (least >= most) return;
    float angle = engine::Random::OfThread().Range(least, most);
    place.SetLocalRotation(place.LocalRotation() * engine::FromAngleAxis(angle, engine::axis::Up));
}

}  // namespace

void PlayAction::PA_Param::Describe(engine::Type<PA_Param>& type) {
    type.Field("ParamName", &PA_Param::ParamName)
        .Field("Desp", &PA_Param::Desp)
        .Field("ObjectList", &PA_Param::ObjectList)
        .Field("FloatList", &PA_Param::FloatList)
        .Field("StringList", &PA_Param::StringList)
        .Field("IntList", &PA_Param::IntList)
        .Field("ColorList", &PA_Param::ColorList)
        .Method("GetGameObject", &PA_Param::GetGameObject)
        .Method("GetFloat", &PA_Param::GetFloat)
        .Method("GetString", &PA_Param::GetString)
        .Method("GetInt", &PA_Param::GetInt)
        .Method("GetColor", &PA_Param::GetColor);
}

engine::SceneObject* PlayAction::PA_Param::GetGameObject(int32_t index) const { return At(ObjectList, index).Get(); }
float PlayAction::PA_Param::GetFloat(int32_t index) const { return At(FloatList, index); }
std::string PlayAction::PA_Param::GetString(int32_t index) const { return At(StringList, index); }
int32_t PlayAction::PA_Param::GetInt(int32_t index) const { return At(IntList, index); }
engine::Color PlayAction::PA_Param::GetColor(int32_t index) const { return At(ColorList, index, {1, 1, 1, 1}); }

void PlayAction::Describe(engine::Type<PlayAction>& type) {
    type.Base<Common_Base>()
        .Field("m_Player1ActionWrap", &PlayAction::m_Player1ActionWrap)
        .Field("m_Player2ActionWrap", &PlayAction::m_Player2ActionWrap)
        .Field("m_Player3", &PlayAction::m_Player3)
        .Field("m_Monster1ActionWrap", &PlayAction::m_Monster1ActionWrap)
        .Field("m_Monster2", &PlayAction::m_Monster2)
        .Field("m_Monster3", &PlayAction::m_Monster3)
        .Field("m_Monster4", &PlayAction::m_Monster4)
        .Field("m_Monster5", &PlayAction::m_Monster5)
        .Field("m_Monster6", &PlayAction::m_Monster6)
        .Field("m_Monster7", &PlayAction::m_Monster7)
        .Field("m_Monster8", &PlayAction::m_Monster8)
        .Field("m_Monster9", &PlayAction::m_Monster9)
        .Field("m_Monster10", &PlayAction::m_Monster10)
        .Method("player1Action", &PlayAction::player1Action)
        .Method("player2Action", &PlayAction::player2Action)
        .Method("player3Action", &PlayAction::player3Action)
        .Method("Monster1Action", &PlayAction::Monster1Action)
        .Method("Monster2Action", &PlayAction::Monster2Action)
        .Method("Monster3Action", &PlayAction::Monster3Action)
        .Method("Monster4Action", &PlayAction::Monster4Action)
        .Method("Monster5Action", &PlayAction::Monster5Action)
        .Method("Monster6Action", &PlayAction::Monster6Action)
        .Method("Monster7Action", &PlayAction::Monster7Action)
        .Method("Monster8Action", &PlayAction::Monster8Action)
        .Method("Monster9Action", &PlayAction::Monster9Action)
        .Method("Monster10Action", &PlayAction::Monster10Action)
        .Method("player1_stand", &PlayAction::player1_stand)
        .Method("player1_run", &PlayAction::player1_run)
        .Method("player1_die", &PlayAction::player1_die)
        .Method("player1_Attack001", &PlayAction::player1_Attack001)
        .Method("player2_stand", &PlayAction::player2_stand)
        .Method("Player2_run", &PlayAction::Player2_run)
        .Method("Player2_die", &PlayAction::Player2_die)
        .Method("Player2_Attack001", &PlayAction::Player2_Attack001)
        .Method("Monster1_stand", &PlayAction::Monster1_stand)
        .Method("Monster1_run", &PlayAction::Monster1_run)
        .Method("Monster1_die", &PlayAction::Monster1_die)
        .Method("Monster1_Attack001", &PlayAction::Monster1_Attack001);
    type.Field("IsOverrideTextSkipping", &PlayAction::IsOverrideTextSkipping)
        .Field("OffsetTextSkipping", &PlayAction::OffsetTextSkipping)
        .Field("DefaultLayer", &PlayAction::DefaultLayer)
        .Field("m_playerWraps", &PlayAction::m_playerWraps)
        .State("m_animator", &PlayAction::m_animator)
        .State("skiper", &PlayAction::skiper)
        .State("boss", &PlayAction::boss)
        .State("needPauseGame", &PlayAction::needPauseGame)
        .State("m_triggerNextWaveTimes", &PlayAction::m_triggerNextWaveTimes)
        .Method("GetCameraFromParam", &PlayAction::GetCameraFromParam)
        .Method("PlayAnimationInPrefab", &PlayAction::PlayAnimationInPrefab)
        .Method("TweenColor", &PlayAction::TweenColor)
        .Method("FadeIn", &PlayAction::FadeIn)
        .Method("FadeOut", &PlayAction::FadeOut)
        .Method("FadeInToGivenCamera", &PlayAction::FadeInToGivenCamera)
        .Method("FadeOutToGivenCamera", &PlayAction::FadeOutToGivenCamera)
        .Method("TurnToBoss", &PlayAction::TurnToBoss)
        .Method("StopTurnToBoss", &PlayAction::StopTurnToBoss)
        .Method("SetBoss", &PlayAction::SetBoss)
        .Method("GetBoss", &PlayAction::GetBoss)
        .Method("StopBossAnimation", &PlayAction::StopBossAnimation)
        .Method("AEffect", &PlayAction::AEffect)
        .Method("showDialog", &PlayAction::showDialog)
        .Method("OnDialogEnd", &PlayAction::OnDialogEnd)
        .Method("BeginFilmEffect", &PlayAction::BeginFilmEffect)
        .Method("EndFilmEffect", &PlayAction::EndFilmEffect)
        .Method("SetStoryBackgroundHight", &PlayAction::SetStoryBackgroundHight)
        .Method("ShowUI", &PlayAction::ShowUI)
        .Method("HideTeamPlayers", &PlayAction::HideTeamPlayers)
        .Method("ShowTeamPlayers", &PlayAction::ShowTeamPlayers)
        .Method("releasePlayers", &PlayAction::releasePlayers)
        .Method("TweenColorInternal", &PlayAction::TweenColorInternal)
        .Method("FadeScreen", &PlayAction::FadeScreen)
        .Method("TuningToObject", &PlayAction::TuningToObject)
        .Method("LookingAtObject", &PlayAction::LookingAtObject);
    type.Field("IsNeedShowFlimScreen", &PlayAction::IsNeedShowFlimScreen)
        .Field("IsNeedMovieEndEvent", &PlayAction::IsNeedMovieEndEvent)
        .Field("IsNeedPauseGame", &PlayAction::IsNeedPauseGame)
        .Field("ParamList", &PlayAction::ParamList)
        .Method("FindParam", &PlayAction::FindParam)
        .Method("MovieEnd", &PlayAction::MovieEnd)
        .Method("CameraShake", &PlayAction::CameraShake)
        .Method("SetMainCameraFollowPlayer", &PlayAction::SetMainCameraFollowPlayer)
        .Method("PlayAnimationWithPath", &PlayAction::PlayAnimationWithPath)
        .Method("PlayAnimation", &PlayAction::PlayAnimation)
        .Method("Replay", &PlayAction::Replay)
        .Method("RandomDelayReplay", &PlayAction::RandomDelayReplay)
        .Method("SetPlayingSpeed", &PlayAction::SetPlayingSpeed)
        .Method("ActorPlay", &PlayAction::ActorPlay)
        .Method("ActorPlayWithRoot", &PlayAction::ActorPlayWithRoot)
        .Method("RandomFaceActorPlay", &PlayAction::RandomFaceActorPlay)
        .Method("RandomFaceActorPlayWithRoot", &PlayAction::RandomFaceActorPlayWithRoot)
        .Method("ResetRotation", &PlayAction::ResetRotation)
        .Method("Pause", &PlayAction::Pause)
        .Method("Resume", &PlayAction::Resume);
}

void TriggerRoot::Describe(engine::Type<TriggerRoot>& type) {
    type.Base<engine::Component>()
        .Field("prefabPath", &TriggerRoot::prefabPath)
        .Field("isTriggerNextWave", &TriggerRoot::isTriggerNextWave)
        .Method("showFilm", &TriggerRoot::showFilm)
        .Method("hideFilm", &TriggerRoot::hideFilm);
}

// --- From its beginning to its end

void PlayAction::OnFirstFrame() {
    m_animator = GetComponent<engine::Animator>();
    if (!IsNeedMovieEndEvent) return;
    Owner().GetOrAddComponent<AnimationEventFromScript>()->AddAnimationFinishedEvent<PlayAction>("MovieEnd");
    skiper = Owner().AddComponent<SkipTheAnimation>();
    skiper->SetPos(IsOverrideTextSkipping, OffsetTextSkipping);
}

void PlayAction::OnEnabled() {
    if (IsNeedPauseGame || IsNeedShowFlimScreen) IsNeedMovieEndEvent = true;
    needPauseGame = CoreEntry::InFightScene() && (IsNeedShowFlimScreen || IsNeedPauseGame);
    if (needPauseGame) m_pause = CoreEntry::gGameMgr()->Pause();
    if (IsNeedMovieEndEvent) StartTask(EndWithoutClip());
}

// Where nothing plays, no event ends it either.
engine::Task PlayAction::EndWithoutClip() {
    co_await engine::EndOfFrame();
    const auto* animator = GetComponent<engine::Animator>();
    if (animator && animator->Running() && animator->Clip()) co_return;
    log::Error("{0} has no clip to play", Owner().Name());
    MovieEnd();
}

void PlayAction::MovieEnd() {
    auto* root = Owner().FindAbove<TriggerRoot>();
    if (root && root->isTriggerNextWave && m_triggerNextWaveTimes <= 0) {
        m_triggerNextWaveTimes = 1;
        engine::Guard("the wave after a film", [] { CoreEntry::gGameMgr()->TriggerNextWave(); });
    }
    Owner().SetActive(false);
}

void PlayAction::OnDisabled() {
    CancelScheduled("Replay");
    CancelScheduled("Resume");
    OnDialogEnd();
    GiveCameraBack();
    LetBossGoOn();
    for (const auto& effect : std::exchange(m_faded, {})) {
        if (!effect) continue;
        const auto own = FindOn(*effect);
        ColourOn(*effect) = own->second;
        effect->films.erase(own);
    }
    if (std::exchange(m_speed, {})) {
        const PlayAction* other = Other([](const PlayAction& film) { return film.m_speed.has_value(); });
        CoreEntry::gTimeMgr()->SetTimeScale(other ? *other->m_speed : 1);
    }
    needPauseGame = false;
    m_pause = nullptr;
}

template <class F>
const PlayAction* PlayAction::Other(F&& has) const {
    for (engine::Component* component : engine::Runtime::Current().FindComponents(engine::TypeOf<PlayAction>())) {
        const auto& film = static_cast<const PlayAction&>(*component);
        if (&film != this && has(film)) return &film;
    }
    return nullptr;
}

void PlayAction::GiveCameraBack() {
    const auto camera = std::exchange(m_leftCamera, nullptr);
    if (camera && !Other([&](const PlayAction& film) { return film.m_leftCamera == camera; })) camera->SetEnabled(true);
}

void PlayAction::LetBossGoOn() {
    const auto held = std::exchange(m_heldBoss, nullptr);
    if (held && !Other([&](const PlayAction& film) { return film.m_heldBoss == held; })) held->IsStop = false;
}

// --- What events name

engine::Ptr<PlayAction::PA_Param> PlayAction::FindParam(const std::string& name) const {
    for (const auto& param : ParamList) {
        if (param && param->ParamName == name) return param;
    }
    log::Error("can not find param with name: {0}, please check", name);
    return nullptr;
}

engine::Camera* PlayAction::GetCameraFromParam(const PA_Param& param, int32_t index) const {
    engine::SceneObject* object = param.GetGameObject(index);
    auto* camera = object ? object->GetComponent<engine::Camera>() : nullptr;
    return camera ? camera : CoreEntry::gCameraMgr()->MainCamera().Get();
}

void PlayAction::CameraShake(const std::string& name) {
    auto param = FindParam(name);
    if (!param || param->GetGameObject(0)) return;
    engine::Camera* camera = GetCameraFromParam(*param, 1);
    if (!camera) return;
    auto* shake = camera->Owner().GetOrAddComponent<CameraEffect>();
    float scale = param->GetFloat(1);
    shake->Scale = scale > 0 ? scale : 1;
    shake->ShakeStart();
}

void PlayAction::SetMainCameraFollowPlayer(int32_t follows) {
    auto camera = CoreEntry::gCameraMgr()->Follow();
    if (!camera) return;
    const bool isLeft = Other([&](const PlayAction& film) { return film.m_leftCamera == camera; });
    m_leftCamera = follows == 0 && (camera->Enabled() || isLeft || m_leftCamera) ? camera : nullptr;
    camera->SetEnabled(follows != 0 && !isLeft);
}

void PlayAction::PlayAnimationWithPath(const std::string& path) {
    if (auto source = CoreEntry::gResLoader()->Load(path)) PlayAnimationInPrefab(source->Root());
}

void PlayAction::PlayAnimation(const std::string& name) {
    if (auto param = FindParam(name)) PlayAnimationInPrefab(param->GetGameObject(0));
}

void PlayAction::PlayAnimationInPrefab(const engine::SceneObject* source) {
    if (!source) return;
    engine::Transform* place = &GetTransform();
    while (place->Parent() && place->Owner().Name() != "ObjectRoot") place = place->Parent();
    engine::Runtime::Current().Copy(source, place)->SetActive(true);
}

void PlayAction::Replay() {
    if (m_animator) m_animator->Restart();
}

void PlayAction::RandomDelayReplay(const std::string& name) {
    auto param = FindParam(name);
    if (!param) return;
    float least = param->GetFloat(0), most = param->GetFloat(1);
    if (least >= most) return Replay();
    Schedule("Replay", engine::Random::OfThread().Range(least, most));
}

void PlayAction::SetPlayingSpeed(float speed) {
    CoreEntry::gTimeMgr()->SetTimeScale(speed);
    m_speed = speed;
}

// --- Who plays in it

void PlayAction::ActorPlay(const std::string& name) {
    auto param = FindParam(name);
    if (!param || param->GetString(0).empty()) return;
    for (const auto& object : param->ObjectList) {
        if (auto* clips = object ? object->GetComponent<engine::ClipPlayer>() : nullptr)
            clips->Play(param->GetString(0));
    }
}

void PlayAction::ActorPlayWithRoot(const std::string& name) {
    auto param = FindParam(name);
    if (!param || param->GetString(0).empty() || !param->GetGameObject(0)) return;
    for (auto* clips : param->GetGameObject(0)->FindAllBelow<engine::ClipPlayer>()) clips->Play(param->GetString(0));
}

void PlayAction::RandomFaceActorPlay(const std::string& name) {
    auto param = FindParam(name);
    if (!param) return;
    for (const auto& object : param->ObjectList) {
        if (object) TurnRandomly(object->GetTransform(), *param);
    }
    ActorPlay(name);
}

void PlayAction::RandomFaceActorPlayWithRoot(const std::string& name) {
    auto param = FindParam(name);
    if (!param || !param->GetGameObject(0)) return;
    for (auto* place : param->GetGameObject(0)->FindAllBelow<engine::Transform>()) TurnRandomly(*place, *param);
}

void PlayAction::ResetRotation(const std::string& name) {
    auto param = FindParam(name);
    if (param && param->GetGameObject(0)) param->GetGameObject(0)->GetTransform().SetLocalRotation({});
}

// --- Its colours

FadeEffect::Films::iterator PlayAction::FindOn(FadeEffect& effect) const {
    return std::ranges::find(effect.films, this, [](const auto& film) { return film.first.Get(); });
}

// Under a later film it is what that one has found.
engine::Color& PlayAction::ColourOn(FadeEffect& effect) const {
    const auto own = FindOn(effect), end = effect.films.end();
    return own == end || own + 1 == end ? effect.blendColor : own[1].second;
}

void PlayAction::FadeTo(engine::Camera* camera, const engine::Color& color, float seconds) {
    if (!camera) return;
    auto* effect = camera->Owner().GetOrAddComponent<FadeEffect>();
    if (m_faded.insert(effect).second) effect->films.emplace_back(this, effect->blendColor);
    TweenColorInternal(effect, ColourOn(*effect), color, seconds);
}

void PlayAction::TweenColorInternal(FadeEffect* effect, const engine::Color& from, const engine::Color& to,
                                    float seconds) {
    StopTask(m_fading);
    if (seconds != 0)
        m_fading = StartTask(FadeScreen(effect, from, to, seconds));
    else if (effect)
        ColourOn(*effect) = to;
}

// In twenty steps, each nearer to the colour than the one before. What came due in a long frame comes at once.
engine::Task PlayAction::FadeScreen(FadeEffect* effect, engine::Color from, engine::Color to, float seconds) {
    constexpr int32_t steps = 20;
    const double start = GameTime();
    const engine::Ref<FadeEffect> faded = effect;
    for (int32_t step = 1; faded && step <= steps; ++step) {
        from = engine::Lerp(from, to, float(step) / steps);
        ColourOn(*faded) = from;
        const double left = start + seconds * step / steps - GameTime();
        if (left > 0) co_await engine::Seconds(left);
    }
}

void PlayAction::TweenColor(const std::string& name) {
    if (auto param = FindParam(name)) FadeTo(GetCameraFromParam(*param, 0), param->GetColor(0), param->GetFloat(0));
}

void PlayAction::FadeIn(float seconds) { FadeTo(CoreEntry::gCameraMgr()->MainCamera().Get(), white, seconds); }
void PlayAction::FadeOut(float seconds) { FadeTo(CoreEntry::gCameraMgr()->MainCamera().Get(), black, seconds); }

void PlayAction::FadeInToGivenCamera(const std::string& name) {
    if (auto param = FindParam(name)) FadeTo(GetCameraFromParam(*param, 0), white, param->GetFloat(0));
}

void PlayAction::FadeOutToGivenCamera(const std::string& name) {
    if (auto param = FindParam(name)) FadeTo(GetCameraFromParam(*param, 0), black, param->GetFloat(0));
}

void PlayAction::AEffect() {
    engine::SceneObject* passable = engine::Runtime::Current().FindWithTag("Passable");
    if (!passable) return;
    for (auto* renderer : passable->FindAllBelow<engine::Renderer>()) {
        auto material = renderer->OwnMaterial();
        if (material && material->HasProperty("_Color")) material->SetMainColor({0, 0, 1, 1});
    }
}

// --- The boss

engine::SceneObject* PlayAction::GetBoss() const {
    return boss ? boss.Get() : CoreEntry::gGameMgr()->GetBossActorObject();
}

void PlayAction::TurnToBoss(const std::string& name) {
    auto param = FindParam(name);
    engine::SceneObject* turned = param ? param->GetGameObject(0) : nullptr;
    engine::SceneObject* body = GetBoss();
    const auto* actor = body ? body->GetComponent<ActorObj>() : nullptr;
    engine::Transform* middle = actor ? actor->GetChildTransform("E_Spine") : nullptr;
    if (!turned || !middle) return;
    StopTurnToBoss();
    m_turning = StartTask(TuningToObject(turned, middle, param->GetFloat(0)));
}

engine::Task PlayAction::TuningToObject(engine::SceneObject* object, engine::Transform* target, float seconds) {
    constexpr int32_t steps = 20;
    const engine::Ref<engine::SceneObject> turned = object;
    const engine::Ref<engine::Transform> seen = target;
    if (!turned || !seen) co_return;
    const engine::Quat from = turned->GetTransform().LocalRotation();
    turned->GetTransform().LookAt(seen->Position());
    const engine::Quat to = turned->GetTransform().LocalRotation();
    const double start = GameTime();
    for (int32_t step = 1; turned && step <= steps; ++step) {
        turned->GetTransform().SetLocalRotation(engine::Slerp(from, to, float(step) / steps));
        const double left = start + seconds * step / steps - GameTime();
        if (left > 0) co_await engine::Seconds(left);
    }
    engine::Task looking = LookingAtObject(turned.Get(), seen.Get());
    co_await looking;
}

engine::Task PlayAction::LookingAtObject(engine::SceneObject* object, engine::Transform* target) {
    const engine::Ref<engine::SceneObject> turned = object;
    const engine::Ref<engine::Transform> seen = target;
    while (turned && seen) {
        turned->GetTransform().LookAt(seen->Position());
        co_await engine::NextFrame();
    }
}

void PlayAction::StopBossAnimation(int32_t stops) {
    engine::SceneObject* body = GetBoss();
    if (!body) return;
    auto* clips = body->GetOrAddComponent<ActorAnimation>();
    clips->DisableSelfWhenOnceActionFinished = true;
    if (stops != 0) {
        clips->SetEnabled(true);
        clips->UpdateToCurrentAnImation();
    }
    m_heldBoss = clips;
    if (stops != 0)
        clips->IsStop = true;
    else
        LetBossGoOn();
}

// --- A talk in the middle of it

void PlayAction::showDialog(int32_t dialogId) {
    if (CoreEntry::InFightScene() && !(skiper && skiper->IsSkiped)) StartTask(Talk(dialogId));
}

// A panel that does not come up holds nobody.
engine::Task PlayAction::Talk(int32_t person) {
    constexpr const char* panel = "NPCCommonTkPanel";
    constexpr double patience = 3;  // seconds
    const auto panels = CoreEntry::gMainPanelMgr();
    auto shows = [&] { return panels && panels->IsShow(panel); };
    auto now = [] { return UnscaledTime(); };
    if (skiper) skiper->ShowTextIfHas(false);
    if (m_animator) m_animator->speed = 0;
    engine::Guard("a talk in a film", [&] { NpcMgr::Instance().OpenNpcTk(person); });
    const double since = now();
    while (!shows() && now() - since < patience) co_await engine::NextFrame();
    while (shows()) co_await engine::NextFrame();
    OnDialogEnd();
}

void PlayAction::OnDialogEnd(GameEvent, EventParameter*) {
    if (skiper) skiper->ShowTextIfHas(true);
    Resume();
}

void PlayAction::Pause(float seconds) {
    if (!m_animator) return;
    m_animator->speed = 0;
    CancelScheduled("Resume");
    Schedule("Resume", seconds);
}

void PlayAction::Resume() {
    if (m_animator) m_animator->speed = 1;
}

}  // namespace QEND
