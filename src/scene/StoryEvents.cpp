/*
 * Moves and animates characters for a cutscene and puts things back when it stops. Events that
 * name a character by ConfigID call FindActorAndNotePose in OnFire, which notes his pose and
 * m_bAutoMove; StoryActorEvent::OnStop gives an NPC his flag back, and the pose to anybody but the
 * main player if this event was the last to move him. A walk outlasts OnFire in a task that checks
 * for arrival at the end of each frame, so OnStop has to end that task. The events for
 * AffectedObject note no pose, and an object that has walked stays where it is.
 */
#include "scene/StoryEvents.h"

#include "actor/ActorMgr.h"
#include "actor/NpcMgr.h"
#include "actor/NpcObj.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/IsInWorld.h"
#include "core/Log.h"
#include "data/RaiseEvent.h"
#include "engine/navigation/NavigationAgent.h"
#include "motion/ActorState.h"
#include "motion/MoveController.h"
#include "motion/StateParameter.h"
#include "scene/StoryMgr.h"

namespace QEND {

using engine::Vec3;

namespace {

// Takes x and z from the object and the height from the terrain, so a marker may float: one at
// (12, 50, 7) over ground of height 3 gives (12, 3, 7).
Vec3 GroundPositionBelow(const engine::Transform& transform) {
    Vec3 position = transform.Position();
    position.y = CommonTools::GetTerrainHeight(position);
    return position;
}

float RunningTime(const engine::SequenceEvent& event) {
    const auto* sequence = event.Sequence();
    return sequence ? sequence->ElapsedSeconds() : 0;
}

// These are the states that StoryPlayAnim and StandOnArrival ask for. OnStop uses this to leave
// alone a character who has gone on to some other state.
bool IsInStoryState(const ActorObj& actor) {
    const ACTOR_STATE state = actor.curActorState();
    return state == AS_STORY_STAND || state == AS_STORY_PLAY_ANIM || state == AS_STORY_PLAY_ANIM_LOOP;
}

}  // namespace

// --- Events for a character in the world

void StoryActorEvent::Describe(engine::Type<StoryActorEvent>& type) {
    type.Base<engine::SequenceEvent>().Fields<&StoryActorEvent::ConfigID>().ScriptOnlyFields<&StoryActorEvent::actor>();
}

ActorObj* StoryActorEvent::FindActorAndNotePose() {
    if (!CoreEntry::GetInitUI()) return nullptr;
    actor = CoreEntry::gActorMgr()->GetActorByConfigID(ConfigID);
    if (!actor) {
        log::Error("播放动画，找不到角色 cfgid:{0}", ConfigID);
        return nullptr;
    }
    // The pose is noted once for each stay in the world. If the event fires twice for entity 7,
    // the first exchange returns 0 and the pose is noted; the second returns 7 and keeps it, so
    // that OnStop doesn't lead him back to a place the event itself chose. Another EntityID means
    // a new stay and a new pose.
    if (std::exchange(m_entityID, actor->EntityID) == actor->EntityID) return actor.Get();
    m_previousAutoMove = actor->m_bAutoMove;
    m_previousPosition = actor->GetTransform().Position();
    m_previousRotation = actor->GetTransform().Rotation();
    return actor.Get();
}

void StoryActorEvent::OnStop() {
    // Clearing the ID makes a second OnStop leave him alone, and lets the next OnFire note a new
    // pose. The comparison below also skips a character who has come into the world anew since the
    // event fired, as the noted pose isn't his.
    const int32_t entityID = std::exchange(m_entityID, 0);
    if (!IsActiveInWorld(actor) || actor->EntityID != entityID || actor->IsDeath()) return;
    // Has to be asked before anything below stops or shifts him, since the overrides judge by his
    // present position. They also use actor without a check, so the test above must come first.
    const bool moved = WasLastToMoveActor();
    if (moved && actor->IsRunning()) actor->StopMove(true);
    // IsRunning is asked again because StopMove comes in between; he is made to stand if he runs
    // even now.
    if (IsInStoryState(*actor) || (moved && actor->IsRunning())) actor->Stand();
    // This doesn't depend on `moved`: an NPC gets his flag back even if something else has moved
    // him since. InitAutoMove runs only if the flag really differs.
    if (auto* npc = dynamic_cast<NpcObj*>(actor.Get()); npc && npc->m_bAutoMove != m_previousAutoMove) {
        npc->m_bAutoMove = m_previousAutoMove;
        npc->InitAutoMove();
    }
    if (!moved || actor->IsMainPlayer()) return;
    actor->GetTransform().SetPosition(m_previousPosition);
    actor->GetTransform().SetRotation(m_previousRotation);
}

void StoryPlayAnim::Describe(engine::Type<StoryPlayAnim>& type) {
    type.Base<StoryActorEvent>().Fields<&StoryPlayAnim::IsLoop, &StoryPlayAnim::AnimName>();
}

void StoryPlayAnim::OnFire() {
    if (!FindActorAndNotePose()) return;
    // The clip's name travels in the state parameter. There is no OnStop here, because the one of
    // the base recognises both states and ends them with Stand.
    StateParameter state(IsLoop ? AS_STORY_PLAY_ANIM_LOOP : AS_STORY_PLAY_ANIM);
    state.animInStory = AnimName;
    actor->RequestChangeState(state);
}

void StorySetPositoin::Describe(engine::Type<StorySetPositoin>& type) {
    type.Base<StoryActorEvent>().Fields<&StorySetPositoin::DstPos>();
}

void StorySetPositoin::OnFire() {
    if (!FindActorAndNotePose()) return;
    const Vec3 position = GroundPositionBelow(*DstPos);
    actor->GetTransform().SetPosition(position);
    actor->GetTransform().SetAngles(DstPos->Angles());
    // Only the main player, ConfigID 0, is reported. For a place at (10, 2, 10) the step sent goes
    // from (9, 2, 9) to (10, 2, 10), about 1.4 long.
    if (ConfigID != 0) return;
    // The server accepts steps, not leaps: it is told of a short one that ends here.
    if (auto* moveController = actor->GetComponent<MoveController>())
        moveController->SendMoveTo(position - Vec3{1, 0, 1}, position);
}

bool StorySetPositoin::WasLastToMoveActor() const {
    // The place is worked out again from DstPos, not remembered from OnFire. If DstPos is gone, or
    // he is no longer there, the answer is false and OnStop leaves him where he is.
    return DstPos && StoryMgr::IsMoveTo(actor->GetTransform().Position(), GroundPositionBelow(*DstPos));
}

void StoryMoveTo::Describe(engine::Type<StoryMoveTo>& type) {
    type.Base<StoryActorEvent>()
        .Fields<&StoryMoveTo::DstPos>()
        .ScriptOnlyFields<&StoryMoveTo::dstPos, &StoryMoveTo::fireTime>();
}

void StoryMoveTo::OnFire() {
    // This must come before setAutoMove and MoveToPos, so that the flag and the pose are noted as
    // they were before the walk.
    if (!FindActorAndNotePose()) return;
    dstPos = GroundPositionBelow(*DstPos);
    if (auto* npc = dynamic_cast<NpcObj*>(actor.Get())) npc->setAutoMove();
    m_isWalking = actor->MoveToPos(dstPos, true);
    fireTime = RunningTime(*this);
    log::DebugWarning("寻路开始 : {0},   {1}", actor->Owner().Name(), fireTime);
    // A task that still waits from an earlier OnFire is kept. It reads dstPos anew in each frame,
    // so it waits for the new place without a second task.
    if (m_arrivalTask.Ended()) m_arrivalTask = StartTask(StandOnArrival());
}

// Nobody watches any more whether he arrives. If he does so later, he is not put into AS_STORY_STAND.
void StoryMoveTo::OnStop() {
    // The order matters. The task ends first, so that it can't put him into AS_STORY_STAND later.
    // m_isWalking is cleared last, because the base asks WasLastToMoveActor: for somebody stopped
    // halfway, far from dstPos, only this flag tells that he has to go back.
    StopTask(m_arrivalTask);
    StoryActorEvent::OnStop();
    m_isWalking = false;
}

engine::Task StoryMoveTo::StandOnArrival() {
    // Holds on to the one who set out, as a later OnFire may point `actor` to somebody else. The
    // wait ends without a new state if either of them is no longer there.
    const InWorldRef<ActorObj> walker = actor.Get();
    do {
        // Waiting comes before the first look, so even somebody who is already at the place gets
        // his new state at the end of the frame, not within OnFire.
        co_await engine::EndOfFrame();
        if (!walker || !IsActiveInWorld(actor)) co_return;
    } while (!StoryMgr::IsMoveTo(actor->GetTransform().Position(), dstPos));
    m_isWalking = false;
    log::DebugWarning("寻路结束 : {0},   {1}", actor->Owner().Name(), RunningTime(*this));
    actor->StopAll();
    if (auto* agent = actor->GetComponent<engine::NavigationAgent>()) agent->SetEnabled(false);
    actor->RequestChangeState(StateParameter(AS_STORY_STAND));
}

bool StoryMoveTo::WasLastToMoveActor() const {
    // True on the way and also after the arrival, as long as he remains at dstPos. If MoveToPos
    // has refused and he is elsewhere, it is false, and OnStop doesn't shift him.
    return m_isWalking || StoryMgr::IsMoveTo(actor->GetTransform().Position(), dstPos);
}

// --- Events for AffectedObject

void StoryGameObjectMoveTo::Describe(engine::Type<StoryGameObjectMoveTo>& type) {
    type.Base<engine::SequenceEvent>()
        .Fields<&StoryGameObjectMoveTo::DstPos>()
        .ScriptOnlyFields<&StoryGameObjectMoveTo::dst, &StoryGameObjectMoveTo::angle,
                          &StoryGameObjectMoveTo::fireTime>();
}

void StoryGameObjectMoveTo::Loop(const char* clip) const {
    auto* clips = AffectedObject->GetComponent<engine::ClipPlayer>();
    // Without a ClipPlayer the object still walks, only without a clip.
    if (!clips) return;
    clips->SetWrap(engine::AnimationClip::Wrap::Loop);
    clips->Play(clip);
}

void StoryGameObjectMoveTo::OnFire() {
    auto* walker = AffectedObject->GetComponent<ActorObj>();
    if (!walker) return log::Error("{0} needs a component such as NpcObj to walk", AffectedObject->Name());
    dst = GroundPositionBelow(*DstPos);
    // The angle is kept until the arrival; a walk that is cut short doesn't turn the object.
    angle = DstPos->Angles();
    walker->MoveToPos(dst, true);
    Loop("run");
    fireTime = RunningTime(*this);
    log::DebugWarning("{0} sets out at {1}", AffectedObject->Name(), fireTime);
    m_isWalking = true;
    if (m_arrivalTask.Ended()) m_arrivalTask = StartTask(StandOnArrival());
}

void StoryGameObjectMoveTo::OnStop() {
    StopTask(m_arrivalTask);
    // After an arrival m_isWalking is already false, so a stop then changes nothing. The same
    // holds for a second stop.
    if (!std::exchange(m_isWalking, false) || !IsActiveInWorld(AffectedObject)) return;
    if (auto* walker = AffectedObject->GetComponent<ActorObj>()) walker->StopMove(true);
    Loop("stand");
}

engine::Task StoryGameObjectMoveTo::StandOnArrival() {
    do {
        co_await engine::EndOfFrame();
        if (!IsActiveInWorld(AffectedObject)) co_return;
    } while (!StoryMgr::IsMoveTo(AffectedObject->GetTransform().Position(), dst));
    m_isWalking = false;
    log::DebugWarning("{0} has come at {1}", AffectedObject->Name(), RunningTime(*this));
    Loop("stand");
    AffectedObject->GetTransform().SetAngles(angle);
}

void StoryGameObjectPlayAnimEvent::Describe(engine::Type<StoryGameObjectPlayAnimEvent>& type) {
    type.Base<engine::SequenceEvent>()
        .Fields<&StoryGameObjectPlayAnimEvent::animationClip, &StoryGameObjectPlayAnimEvent::wrapMode,
                &StoryGameObjectPlayAnimEvent::playbackSpeed>();
}

void StoryGameObjectPlayAnimEvent::OnFire() {
    if (!animationClip)
        return log::Error("the StoryGameObjectPlayAnimEvent on {0} needs an \"animationClip\"", Owner().Name());
    auto* clips = AffectedObject->GetComponent<engine::ClipPlayer>();
    if (!clips) return log::Error("{0} needs a ClipPlayer", AffectedObject->Name());
    // The clip has to be added before the settings are noted and before it is played, since State
    // finds it by name only once the player has it.
    if (!clips->State(animationClip->Name())) clips->AddClip(animationClip);
    // Notes the settings of all clips before SetWrap and the new speed overwrite them; afterwards
    // OnStop would only get back the event's own values.
    m_previousSettings.clear();
    for (const auto& state : clips->States()) m_previousSettings.push_back({state, state->wrap, state->speed});
    clips->SetWrap(wrapMode);
    clips->Play(animationClip->Name());
    clips->State(animationClip->Name())->speed = playbackSpeed;
    // Sets the duration at once, without waiting for the first regular OnProcess.
    OnProcess(0);
}

// The event lasts as long as the clip, unless that is a loop.
void StoryGameObjectPlayAnimEvent::OnProcess(float) {
    // A clip of 3 seconds at speed 1.5 lasts 2 seconds. The speed is a divisor, so with 0 or less
    // the duration keeps its value.
    if (wrapMode != engine::AnimationClip::Wrap::Loop && animationClip && playbackSpeed > 0)
        duration = animationClip->length / playbackSpeed;
}

void StoryGameObjectPlayAnimEvent::OnStop() {
    // The exchange empties the list, so a second OnStop does nothing. Only wrap and speed go back:
    // the clip isn't stopped here, and one that OnFire added stays in the player.
    for (const ClipSettings& before : std::exchange(m_previousSettings, {})) {
        before.state->wrap = before.wrap;
        before.state->speed = before.speed;
    }
}

// --- Events for the game

void StoryNpcTalkEvent::Describe(engine::Type<StoryNpcTalkEvent>& type) {
    type.Base<engine::SequenceEvent>().Fields<&StoryNpcTalkEvent::NPCTalkID>();
}

void StoryNpcTalkEvent::OnFire() { NpcMgr::Instance().OpenNpcTk(NPCTalkID); }

void StoryBossName::OnFire() { RaiseEvent(GE_CC_StoryBossName); }

void SetInStory::Describe(engine::Type<SetInStory>& type) {
    type.Base<engine::SequenceEvent>().Fields<&SetInStory::IsIn>();
}

void SetInStory::OnFire() { StoryMgr::IsInStory() = IsIn; }

// Always false, not the value from before: that may have come from another sequence, which is over by now.
void SetInStory::OnStop() { StoryMgr::IsInStory() = false; }

void StoryEnableJoyStick::Describe(engine::Type<StoryEnableJoyStick>& type) {
    type.Base<engine::SequenceEvent>().Fields<&StoryEnableJoyStick::IsEnable>();
}

}  // namespace QEND
