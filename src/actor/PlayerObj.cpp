/*
 * Turns input, game events and the passing of frames into what the main player does, sounds like
 * and shows. The stick, taps and stories all move him, and m_bNavGate, m_bAutoMove and mDestPos
 * record which of them leads. OnFrame looks after his target, his arrow, his reported position and
 * the sound of his steps, but rests while a story leads him. Init must come before setMainPlayer,
 * which connects the stick only once the actor type is set. Effects are fetched when needed and
 * hung on him or on the main panel.
 */
#include "actor/PlayerObj.h"

#include "actor/ActorCasts.h"
#include "actor/ActorHealth.h"
#include "actor/ActorOutfit.h"
#include "combat/SkillCastMgr.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/ModuleServer.h"
#include "data/MainRole.h"
#include "data/RideData.h"
#include "data/SkillData.h"
#include "data/TaskMgr.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Layers.h"
#include "engine/physics/Physics.h"
#include "fx/AudioMgr.h"
#include "fx/SceneEfxPool.h"
#include "hud/JoyStickMgr.h"
#include "motion/ActorState.h"
#include "motion/MoveController.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Vec3;

// SetListeningToEvents adds and removes exactly these. A new entry also needs its own case in
// OnEvent, or it ends in the default branch.
constexpr GameEvent playerEvents[] = {GE_PLAYER_RECOVER, GE_PLAYER_RESET_HP, GE_BOSS_SKILL, GE_BOSS_SKILL_END,
                                      GE_PLAYER_LV};

}  // namespace

void PlayerObj::Describe(engine::Type<PlayerObj>& type) {
    using Self = PlayerObj;
    type.Base<PersonObj>()
        .Constant("IS_TOUCH_CONTROL", false)
        .StaticField<&Self::EqupChangeEffect>("EqupChangeEffect")
        .ScriptOnlyFields<&Self::m_CancelPlayerTargetDis, &Self::m_CancelMonsterTargetDis, &Self::m_SkillSelectDis,
                          &Self::m_bWuDi, &Self::m_EditTest, &Self::m_bUseAI, &Self::m_bBossSkill,
                          &Self::m_skillBindsDict, &Self::m_skillGiftsMgr>()
        .Properties<&Self::SkillBindsDict>()
        .Property<&Self::IsEscapeBoss, &Self::SetIsEscapeBoss>()
        .Properties<&Self::RideClip, &Self::RunClip>()
        .Methods<&Self::setMainPlayer, &Self::setAudioListenerEnabled, &Self::PlayerMoveToDir, &Self::PlayerStopMove,
                 &Self::ShowMoveArrow, &Self::HideMoveArrow, &Self::ReBindSkill, &Self::RebindSkillButton,
                 &Self::CheckSkillTarget, &Self::FindTarget, &Self::GetNearestActor, &Self::StartRide,
                 &Self::ShowEquipChange, &Self::ShowEnterEfx, &Self::OnTaskFinish, &Self::HideTaskEffect,
                 &Self::ResetEscapeBoss, &Self::PlayerRunSound, &Self::OnLevelUp, &Self::OnAccelerator>();
}

// --- His stay

void PlayerObj::OnCreated() {
    PersonObj::OnCreated();
    SetListeningToEvents(true);
}

void PlayerObj::OnDestroyed() {
    PersonObj::OnDestroyed();
    SetListeningToEvents(false);
    // Neither hangs on his body: the arrow stands in the scene and the task effect belongs on the
    // main panel. So they have to be destroyed by themselves.
    for (const auto& effect : {arrowObj, finishTaskEffectObj}) engine::Runtime::Current().Destroy(effect);
}

void PlayerObj::Init(int32_t resID, int32_t configID, int64_t, const std::string& strEnterAction, bool isNpc) {
    // The server ID passed in is ignored; his own comes from MainRole.
    PersonObj::Init(resID, configID, MainRole::Instance().serverID, strEnterAction, isNpc);
    mActorType = AT_LOCAL_PLAYER;
    mBaseAttr->InitFromPlayerData();
    BodyType = 3;
    m_TeamType = 1;
    m_move = Owner().GetOrAddComponent<MoveController>();
    m_move->DoInit(this);
    // A speed of 0 or less would leave him unable to walk, so he gets the default of 4.
    if (mBaseAttr->Speed() <= 0) mBaseAttr->SetSpeed(defaultSpeed);
    SetSpeed(mBaseAttr->Speed());
    if (mBaseAttr->GetUnitBit(UNIT_BIT_MOVING)) RequestChangeState(AS_RUN);
    StandIfRunEnded();  // he does not run on into the next map
    // Dropping the old manager makes the next line build a fresh one for this stay.
    m_skillGiftsMgr = nullptr;
    GetOrCreateSkillGifts().OnEnter(this);
    // As an NPC he gets no skill buttons, no health bar made here, no distances from the constants
    // and no check for running from a boss.
    if (isNpc) return;

    ReBindSkill();
    if (Health) Health->OnCreateHPBar();
    const ConstsConfig& constants = ConfigManager::Instance().Consts();
    m_CancelPlayerTargetDis = constants.GetValue<float>("playerDistance", "val1");
    m_CancelMonsterTargetDis = constants.GetValue<float>("monsterDistance", "val1");
    m_SkillSelectDis = constants.GetValue<float>("attackDistance", "val1");
    lastTime = GameTime();
    Schedule<&PlayerObj::PlayerRunSound>(1, 0.1);
}

void PlayerObj::RecycleObj() {
    SetListeningToEvents(false);
    HideMoveArrow();
    PersonObj::RecycleObj();
}

void PlayerObj::OnFrame() {
    PersonObj::OnFrame();
    // While a story leads him, his target is not checked, no position is reported and no step
    // sound is started.
    if (m_bNavGate) return;
    // At most one check a second. lastTime stands still while he has no target, so one chosen
    // after a longer pause is checked in the very next frame.
    if (m_SelectTargetObject && GameTime() - lastTime > 1) {
        lastTime = GameTime();
        UpdateSelectTarget();
    }
    // Only the arrow goes. mDestPos stays, and WasLastGoalTapped still returns true after he has
    // arrived.
    if (!IsRunning()) HideMoveArrow();
    CheckMovePosition();
    CheckRunState();
}

// --- Where he goes

void PlayerObj::setMainPlayer(bool isMainPlayer) {
    // This is set for every actor type, before the check below, and InitAutoMove comes after it.
    // Passing false does not take the callbacks away from the stick.
    m_bAutoMove = !isMainPlayer;
    if (mActorType != AT_LOCAL_PLAYER) return;
    if (isMainPlayer) {
        auto stick = CoreEntry::gJoystickMgr();
        stick->SetMoveCallbackFunc({this, &PlayerObj::PlayerMoveToDir});
        stick->SetStopCallbackFunc({this, &PlayerObj::PlayerStopMove});
    }
    InitAutoMove();
    for (const auto& voice : {AudioSource1, AudioSourceBody}) {
        if (voice) voice->volume = isMainPlayer ? 1 : 0.4f;
    }
}

bool PlayerObj::PlayerMoveToDir(const Vec3& dir) {
    HideMoveArrow();
    // The stick overrules an attack for which he was still running up.
    Casts().RunsToAttack = false;
    isJoystickMove = true;
    MoveToDir(dir);
    return true;
}

void PlayerObj::PlayerStopMove() {
    isJoystickMove = false;
    if (!IsNonControl()) StopMove(true);  // fear goes on
}

void PlayerObj::EndScriptedWalk() {
    m_bNavGate = false;
    // If he was not walking by the navigation mesh, lowering the gate is all there is to do.
    // Otherwise the flag must be cleared before InitAutoMove, in the same order as in
    // setMainPlayer.
    if (!std::exchange(m_bAutoMove, false)) return;
    InitAutoMove();
    // The server has heard nothing of that way.
    SendPositionIfMainPlayer();
}

bool PlayerObj::MoveToPos(const Vec3& pos, bool bChangeState) {
    // A way to the very place of the arrow keeps it; any other goal makes him forget the tap. With
    // the arrow at (5, 0, 5), a move to (5, 0, 5) changes nothing here, while one to (9, 0, 5)
    // hides it and resets mDestPos.
    if (mDestPos != Vec3() && mDestPos != pos) {
        HideMoveArrow();
        mDestPos = {};
    }
    // An ordinary move ends the story's walk first, so that his position is sent before he sets
    // out again.
    if (m_bNavGate) EndScriptedWalk();
    return PersonObj::MoveToPos(pos, bChangeState);
}

void PlayerObj::ShowMoveArrow(const Vec3& pos) {
    // Kept even if the arrow can't be loaded, since MoveToPos and WasLastGoalTapped depend on the
    // place and not on the object.
    mDestPos = pos;
    if (!arrowObj) arrowObj = CoreEntry::gResLoader()->ClonePre("Effect/scence/uf_zhilingjiantou");
    if (!arrowObj) return;
    arrowObj->GetTransform().SetPosition(pos);
    arrowObj->SetActive(true);
}

void PlayerObj::HideMoveArrow() {
    if (arrowObj) arrowObj->SetActive(false);
}

void PlayerObj::CheckMovePosition() {
    Vec3 position = GetPosition();
    // Adds up the ways along x and z and leaves out the height. From (0, 0) to (0.5, 0.5) the sum
    // is 1 and nothing is raised; to (0.6, 0.6) it is 1.2 and the event comes, though the straight
    // way is only about 0.85.
    if (std::abs(position.x - m_LastMovePosition.x) + std::abs(position.z - m_LastMovePosition.z) <= 1) return;
    m_LastMovePosition = position;
    auto parameter = EventParameter::Get();
    parameter->objParameter = engine::ToValue(position);
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_MOVE_POSITION, parameter);
    CurrentMap::Instance().SetPlayerLastPos({position.x, position.z});
}

float PlayerObj::GetColliderRadius() const {
    auto* body = GetComponent<engine::CharacterController>();
    // The radius grows with the body's scale along x: 0.4 at a scale of 1.5 gives 0.6.
    return body ? body->Radius() * GetTransform().LocalScale().x : 0.5f;
}

// --- His skills

void PlayerObj::ReBindSkill() {
    m_skillBindsDict.clear();
    for (const auto& [group, skill] : SkillData::Instance().Skills) {
        auto button =
            Column<int32_t>(ConfigManager::Instance().Skill().GetSkillGroupIndexConfig(group), "bindSkillButtonID");
        // Skills without a button above 0 stay out of the map. If two groups name the same button,
        // the one that comes later wins.
        if (button > 0) m_skillBindsDict[button] = skill;
    }
}

void PlayerObj::RebindSkillButton() {
    // Hands over the map as it is, so ReBindSkill has to run first when the skills have changed.
    // Without the cast manager nothing is passed on, and nothing is made up for later.
    auto casts = ModuleServer::MS().GSkillCastMgr;
    if (!casts) return;
    for (const auto& [button, skill] : m_skillBindsDict) casts->SetBtnSkillID(EntityID, button, skill);
}

SkillGiftsMgr& PlayerObj::GetOrCreateSkillGifts() {
    // Made at first need, so that Recover works even when Init has not made one yet.
    if (!m_skillGiftsMgr) {
        m_skillGiftsMgr = engine::New<SkillGiftsMgr>();
        m_skillGiftsMgr->Init(this, false);
    }
    return *m_skillGiftsMgr;
}

void PlayerObj::Recover() { GetOrCreateSkillGifts().Recover(this); }

// --- What is heard of him

const std::string& PlayerObj::RideClip() {
    // If no file name comes back, the string stays empty and the next call asks again.
    if (mRideClip.empty()) AudioCore::GenerateAudio(200006, mRideClip);
    return mRideClip;
}

const std::string& PlayerObj::RunClip() {
    if (mRunClip.empty()) AudioCore::GenerateAudio(200005, mRunClip);
    return mRunClip;
}

void PlayerObj::CheckRunState() {
    // Looks at his steps about five times a second, not in every frame.
    if (GameTime() - lastCheckTime <= 0.2) return;
    lastCheckTime = GameTime();
    if (!CoreEntry::Switches().cfg_bEaxToggle) {
        // The exchange makes this stop the sound just once after the switch is turned off.
        // Stopping at each check would also cut off the sounds of skills, which share
        // AudioSource1.
        if (std::exchange(RunType, StepSound::None) != StepSound::None) StopStepSound();
        return;
    }
    if (!IsRunning()) return;
    // A mount counts before wings, so a winged rider sounds like a rider.
    const StepSound sound = Outfit().IsRiding()  ? StepSound::Riding
                            : Outfit().HasWing() ? StepSound::Flying
                                                 : StepSound::OnFoot;
    // Another sound has taken their place until it is over.
    const bool isPlaying = sound == StepSound::Flying || !AudioSource1 || AudioSource1->loops || IsPlayingSound();
    // Steps start anew when their kind changes, or when a sound that took their place has ended.
    // Suppose a skill sounds while he runs on foot: the source no longer loops but still plays, so
    // the check returns here. Once it is silent, the loop begins again.
    if (RunType == sound && isPlaying) return;
    RunType = sound;
    if (sound == StepSound::Flying)
        StopStepSound();
    else
        LoopStepSound(sound == StepSound::Riding ? RideClip() : RunClip());
}

void PlayerObj::LoopStepSound(const std::string& soundFile) {
    PlaySound(soundFile);
    // CheckRunState takes a looping source as a sign that his steps still have it.
    if (AudioSource1) AudioSource1->loops = true;
}

void PlayerObj::StopStepSound() {
    if (!AudioSource1) return;
    AudioSource1->Stop();
    // Without this, the next sound on the same source would repeat without end.
    AudioSource1->loops = false;
}

void PlayerObj::OnExitState(ACTOR_STATE state) {
    // `state` is the one that ends. Stopping may have led on to another one already.
    if (state != AS_RUN) return;
    // With the kind forgotten, the next run starts its loop at the next check, even if it sounds
    // the same as the last.
    RunType = StepSound::None;
    StopStepSound();
}

// --- What he hears of

void PlayerObj::SetListeningToEvents(bool enabled) {
    auto events = CoreEntry::gEventMgr();
    if (!events) return;
    for (GameEvent event : playerEvents) {
        // Adding and removing must name the same object and method, or the listener would stay
        // behind.
        if (enabled)
            events->AddListener(event, {this, &PlayerObj::OnEvent});
        else
            events->RemoveListener(event, {this, &PlayerObj::OnEvent});
    }
}

void PlayerObj::OnEvent(GameEvent ge, EventParameter* parameter) {
    switch (ge) {
        case GE_PLAYER_RECOVER:
            // The event names the one who is to revive, so he compares it with his own EntityID.
            // The other cases don't look at the parameter.
            if (parameter && parameter->intParameter == EntityID) DoRevive();
            break;
        case GE_PLAYER_RESET_HP:
            // This is the overload taken over from PersonObj, not his own Recover(), which renews
            // the gifts.
            Recover(true);
            break;
        case GE_BOSS_SKILL:
            m_bBossSkill = true;
            break;
        case GE_BOSS_SKILL_END:
            m_bBossSkill = false;
            // The flag falls together with the skill and doesn't wait for its four seconds.
            SetIsEscapeBoss(false);
            break;
        case GE_PLAYER_LV:
            OnLevelUp();
            break;
        default:
            break;
    }
}

void PlayerObj::SetIsEscapeBoss(bool escapes) {
    m_bEscapeBoss = escapes;
    // The old timer must go before a new one starts. Set at second 0 and again at second 3, the
    // flag lapses at second 7; with the first timer still there, it would fall at second 4.
    CancelScheduled<&PlayerObj::ResetEscapeBoss>();
    if (escapes) Schedule<&PlayerObj::ResetEscapeBoss>(4);
}

void PlayerObj::PlayerRunSound() {
    // Each check that finds him running starts the four seconds again, so the flag outlasts his
    // last step for that long.
    if (!m_EditTest && m_bBossSkill && IsRunning()) SetIsEscapeBoss(true);
}

void PlayerObj::OnLevelUp() {
    SceneObject* effect = SceneEfxPool::Play("Effect/skill/buff/fx_buff_shengji", GetPosition(), 1.5f);
    // The sound is played on the effect, so without one there is no sound either.
    if (!effect) return;
    AttachEffect(*effect, GetTransform());
    CoreEntry::gAudioMgr()->PlayUISound(900007, effect);
}

void PlayerObj::AttachEffect(SceneObject& effect, engine::Transform& holder, const Vec3& offset) {
    effect.GetTransform().SetParent(&holder, false);
    // The reset comes before the offset, which it would otherwise wipe out.
    CommonTools::ResetTransform(effect.GetTransform());
    effect.GetTransform().SetLocalPosition(offset);
}

std::string& PlayerObj::EqupChangeEffect() {
    struct EffectSetting {
        std::string effect = "Effect/skill/remain/fx_zhuangzhuangbei";
    };
    // Returns a reference to the one shared string, so a script that sets the static field changes
    // the effect for every later change of equipment.
    return engine::Shared<EffectSetting>().effect;
}
void PlayerObj::ShowEquipChange() {
    if (SceneObject* effect = SceneEfxPool::Play(EqupChangeEffect(), GetPosition(), 1.6f))
        AttachEffect(*effect, GetTransform());
}

void PlayerObj::ShowEnterEfx() {
    if (SceneObject* effect = SceneEfxPool::Play("Effect/scence/sf_effect/sf_playstart_vfx", GetPosition(), 2.5f))
        AttachEffect(*effect, GetTransform());
}

void PlayerObj::OnTaskFinish(GameEvent, EventParameter* parameter) {
    // Other states of a task are ignored, and so is a call without a parameter.
    if (!parameter || parameter->intParameter != TaskMgr::finish) return;
    // The effect is made once and then only shown and hidden again. HideTaskEffect switches it off
    // after 1.5 seconds and keeps it for the next task.
    if (!finishTaskEffectObj) {
        finishTaskEffectObj = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/ui/uf_wanchengrenwu");
        PanelBase* main = CoreEntry::gMainPanelMgr()->GetLoadedPanel("UIMain");
        if (finishTaskEffectObj && main) AttachEffect(*finishTaskEffectObj, main->GetTransform(), {0, 200, 0});
    }
    if (!finishTaskEffectObj) return;
    finishTaskEffectObj->SetActive(true);
    Schedule<&PlayerObj::HideTaskEffect>(1.5);
}

void PlayerObj::HideTaskEffect() {
    if (finishTaskEffectObj) finishTaskEffectObj->SetActive(false);
}

void PlayerObj::StartRide() {
    RideData& rides = RideData::Instance();
    // Does nothing unless the state is 0, so a second call can't mount him twice.
    if (rides.mRideState != 0) return;
    Outfit().Ride(rides.mRideID);
    rides.mRideState = 1;
}

void PlayerObj::ChangePKStatus(int32_t) {
    // The new value is not used here; the health display is just told that something has changed.
    if (Health) Health->OnPKModeStatus();
}

// --- For testers

bool PlayerObj::OnAccelerator() {
    using engine::Key;
    // Works in two ways. Normally W walks ahead and the other keys turn him; the result is true
    // while he turns or when Z is released. With m_EditTest it moves the body directly, past the
    // usual movement, and the result is always false.
    const auto& input = engine::Shared<engine::Input>();
    const float step = FrameTime();
    engine::Transform& body = GetTransform();
    if (!m_EditTest) {
        if (IsDeath() || !IsMainPlayer()) return false;
        if (input.Held(Key::W)) MoveToDir(body.Rotation() * engine::axis::Forward);
        // Degrees a second: a frame of 0.02 seconds turns him by 2 degrees. S turns like A, and
        // both win over D.
        const float turn = input.Held(Key::S) || input.Held(Key::A) ? -100.0f : input.Held(Key::D) ? 100.0f : 0;
        if (turn == 0) return input.WentUp(Key::Z);
        Vec3 angles = body.Angles();
        angles.y += turn * step;
        body.SetAngles(angles);
        return true;
    }
    constexpr std::pair<Key, Vec3> directions[] = {
        {Key::W, {1, 0, 0}}, {Key::S, {-1, 0, 0}}, {Key::A, {0, 0, 1}}, {Key::D, {0, 0, -1}}};
    for (const auto& [key, direction] : directions) {
        if (!input.Held(key)) continue;
        // Ten units a second, in a direction that turns with the body. Only the first held key in
        // the order of the table counts, so there is no slanting way.
        body.SetPosition(body.Position() + body.Rotation() * direction * (step * 10));
        Vec3 position = body.Position();
        // The ray starts 5 units above him and is 20 long, so it finds ground down to 15 units
        // below. Without a hit he keeps his height.
        if (auto hit = engine::Shared<engine::Physics>().Cast({position + engine::axis::Up * 5, -engine::axis::Up}, 20,
                                                              engine::LayerMask({"ground"}))) {
            position.y = hit->collider->GetTransform().Position().y;
            body.SetPosition(position);
        }
        break;
    }
    return false;
}

}  // namespace QEND
