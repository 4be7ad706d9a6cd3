// The states of characters: which may follow which, and that none of them lasts for ever.
#include "MovingFighters.h"
#include "actor/ActorHolds.h"
#include "actor/ActorOutfit.h"
#include "actor/MonsterObj.h"
#include "core/EventNames.h"
#include "engine/navigation/NavigationObstacle.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/BehitState.h"
#include "motion/ControlStates.h"
#include "motion/DeathState.h"
#include "motion/GravityMotionBase.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

using States = MovingFighters;

// Plays characters through their states and checks what may interrupt a state, when it ends and
// what it leaves behind. A test puts a character into the world, starts a state directly or
// through its holds, lets time pass with Play and then looks at the state, the animation and the
// position. Holds such as stun, fear and limits run on timers, so many checks come in pairs, just
// before and just after the end. Deaths also raise events, and throws hand the body over to the
// flight until it lands.
TEST_F(States, AllowOnlyValidTransitions) {
    constexpr struct {
        ACTOR_STATE now, next;
        bool follows;
    } table[] = {{AS_STAND, AS_DEATH, true},  {AS_ENTER, AS_RUN, false},     {AS_ENTER, AS_DEATH, true},
                 {AS_ENTER, AS_STONE, true},  {AS_FIT, AS_RUN, false},       {AS_RUN, AS_BEHIT, true},
                 {AS_RUN, AS_STAND, true},    {AS_ATTACK, AS_DEATH, true},   {AS_ATTACK, AS_RUN, true},
                 {AS_BEHIT, AS_BEHIT, true},  {AS_BEHIT, AS_RUN, true},      {AS_DIZZY, AS_RUN, false},
                 {AS_DIZZY, AS_BEHIT, false}, {AS_DIZZY, AS_DEATH, true},    {AS_AIMING, AS_ATTACK, true},
                 {AS_AIMING, AS_BEHIT, true}, {AS_AIMING, AS_DEATH, false},  {AS_STONE, AS_DEATH, false},
                 {AS_STONE, AS_STAND, false}, {AS_COLLECT, AS_RUN, true},    {AS_DEATH, AS_DEATH, false},
                 {AS_DEATH, AS_STAND, false}, {AS_STORY_STAND, AS_RUN, true}};
    ActorObj* actor = Enter(1);
    for (auto [now, next, follows] : table) {
        // EnterState does not ask whether the change is allowed. The rows need that, since states
        // such as AS_DEATH and AS_STONE would refuse to make way for the next row.
        actor->EnterState(StateParameter(now));
        EXPECT_EQ(actor->curActorState(), now);
        EXPECT_EQ(actor->CanChangeState(StateParameter(next)), follows) << now << " to " << next;
    }
    actor->ForceDeathState();
    // AS_STAND may not follow death, as the table says; the request for revival may.
    EXPECT_TRUE(actor->RequestChangeState(StateParameter::ForRevival()));

    ActorObj* player = Enter(2, AT_LOCAL_PLAYER);
    // The same change is allowed in the table for the character entered there; the local player
    // refuses it while he runs.
    player->Run();
    EXPECT_FALSE(player->ChangeState(AS_BEHIT)) << "nothing stops his legs";
}

TEST_F(States, EndByThemselvesOnTime) {
    // The stun takes its length in seconds, fear and limits in milliseconds: 2 and 2000 both last
    // two seconds.
    const struct {
        const char* name;
        std::function<void(ActorObj&)> begin;
        ACTOR_STATE state;
        double seconds;  // at the latest
    } table[] = {
        {"it comes into the world", [](ActorObj& a) { a.ChangeState(AS_ENTER); }, AS_ENTER, 1.5},
        {"a stun", [](ActorObj& a) { a.Holds().EnterStun(MakeHoldParam<DizzyParam>(2)); }, AS_DIZZY, 2},
        {"fear", [](ActorObj& a) { a.Holds().EnterFear(MakeHoldParam<FearParam>(2000)); }, AS_FEAR, 2},
        {"a hit", [](ActorObj& a) { a.ChangeState(AS_BEHIT); }, AS_BEHIT, 0.5},
        {"a limit", [](ActorObj& a) { a.Holds().EnterLimit(MakeHoldParam<LimitParam>(3000, LimitParam::Floating)); },
         AS_LIMIT, 3},
        {"a skill without a row", [](ActorObj& a) { a.RequestChangeState(StateParameter(AS_ATTACK, 99)); }, AS_ATTACK,
         0.1},
        {"gathering", [](ActorObj& a) { a.ChangeState(AS_COLLECT); }, AS_COLLECT, 0.1},
    };
    // One character goes through all the rows, so a height, a turn or a hold left over from one
    // state would show in the next.
    ActorObj* actor = Enter(1);
    for (const auto& row : table) {
        row.begin(*actor);
        EXPECT_EQ(actor->curActorState(), row.state) << row.name;
        // A hit of 0.5 seconds is looked at after 0.35, when it has to go on, and after 0.6, when
        // it has to be over. Rows of 0.1 seconds are too short for the first look.
        if (row.seconds > 0.2) {
            Play(row.seconds - 0.15);
            EXPECT_EQ(actor->curActorState(), row.state) << row.name;
        }
        Play(0.25);
        EXPECT_TRUE(actor->IsStanding()) << row.name;
        EXPECT_NEAR(actor->GetPosition().y, 0, 0.01f) << row.name;
        EXPECT_NEAR(actor->GetTransform().Angles().y, 0, 0.01f) << row.name << ": nobody has told how he turns";
        // Standing is not enough: a hold that is still there would refuse the run. The next row
        // then begins with a running character.
        EXPECT_TRUE(actor->Run()) << row.name;
    }
    auto* monster = Enter<MonsterObj>(2);
    monster->Holds().EnterFear(MakeHoldParam<FearParam>(2000));
    Play(1.5);
    EXPECT_NE(monster->GetTransform().Angles().y, 0) << "of monsters nobody ever tells it";
    // Fear without a length lasts until EndOpenControl ends it.
    actor->Holds().EnterFear(MakeHoldParam<FearParam>(-1));
    Play(20);
    EXPECT_EQ(actor->curActorState(), AS_FEAR);
    // The end comes at once: he stands without any time passing. The cast needs the state of
    // AS_FEAR to be a TimerState.
    static_cast<TimerState*>(actor->GetActorState(AS_FEAR))->EndOpenControl();
    EXPECT_TRUE(actor->IsStanding());
}

TEST_F(States, RepeatedControlRestartsTimer) {
    ActorObj* actor = Enter(1);
    actor->Holds().EnterFear(MakeHoldParam<FearParam>(3000));
    Play(2);
    // After 2 of 3 seconds the timer begins anew. The look after 4.5 seconds finds him still in
    // fear, with half a second left, and at 5.1 it is over.
    actor->Holds().RestartHoldIfCurrent(AS_FEAR);
    Play(2.5);
    EXPECT_EQ(actor->curActorState(), AS_FEAR);
    EXPECT_FALSE(actor->ChangeState(AS_BEHIT));
    Play(0.6);
    EXPECT_TRUE(actor->IsStanding());

    actor->Holds().EnterStun(MakeHoldParam<DizzyParam>(1));
    Play(0.8);
    // The second stun replaces what was left of the first. It ends 1.8 seconds after the first
    // began; if the lengths were added up, it would last until 2.0 and the look at 1.9 would fail.
    actor->Holds().EnterStun(MakeHoldParam<DizzyParam>(1));
    Play(0.8);
    EXPECT_FALSE(actor->ChangeState(AS_BEHIT)) << "it shows, and the stun goes on";
    EXPECT_EQ(actor->curActorState(), AS_DIZZY);
    Play(0.3);
    EXPECT_TRUE(actor->IsStanding());
}

TEST_F(States, ReusedBodyForgetsStun) {
    ActorObj* actor = Enter(1);
    // The second round shows that the same body can be stunned and hit again after Init.
    for (int life = 0; life < 2; ++life) {
        actor->Holds().EnterStun(MakeHoldParam<DizzyParam>(9));
        actor->ChangeState(AS_BEHIT);
        EXPECT_TRUE(actor->IsPlayingAction("hit001")) << life;
        // Switched off long before the 9 seconds are over, so the stun cannot have run out by
        // itself.
        actor->Owner().SetActive(false);
        Play(0.1);
        actor->Owner().SetActive(true);
        actor->Init(11, 1, 2, "", false);
        EXPECT_TRUE(actor->IsStanding());
    }
}

TEST_F(States, StandingCharacterPlaysIdleAnimation) {
    ActorObj* actor = Enter(1);
    // The other animation has to begin between 9.9 and 11.3 seconds and be over by 11.8.
    Play(9.9);
    EXPECT_EQ(actor->GetCurPlayAction(), "stand");
    Play(1.4);
    EXPECT_EQ(actor->GetCurPlayAction(), "born") << "to its end";
    Play(0.5);
    EXPECT_EQ(actor->GetCurPlayAction(), "stand");
}

TEST_F(States, RootedPlayerStopsFlyingAnimation) {
    ActorObj* actor = Enter(1, AT_LOCAL_PLAYER);
    for (const char* name : {"fly_run", "fly_stand"}) {
        auto clip = engine::New<engine::AnimationClip>();
        clip->SetName(name);
        clip->length = 1;
        // The clips are one second long and the run below lasts 1.2, so they have to loop to be
        // still playing then.
        clip->wrap = engine::AnimationClip::Wrap::Loop;
        actor->GetComponent<engine::ClipPlayer>()->AddClip(clip);
    }
    actor->Outfit().Wing.model = runtime.Create("wings");
    actor->Run();
    Play(1.2);
    EXPECT_EQ(actor->GetCurPlayAction(), "fly_run");
    actor->Stand();
    EXPECT_EQ(actor->GetCurPlayAction(), "fly_stand");
    // No time passes before the next look: the limit itself has to change the animation.
    actor->Holds().EnterLimit(MakeHoldParam<LimitParam>(2000, LimitParam::Rooted));
    EXPECT_EQ(actor->GetCurPlayAction(), "stand");
}

TEST_F(States, LimitsOutlastStateChanges) {
    ActorObj* actor = Enter(1);
    actor->Holds().EnterLimit(MakeHoldParam<LimitParam>(2000, LimitParam::Rooted));
    // Rooted stops the run but not this change of state, so the limit has to be kept apart from
    // the current state.
    EXPECT_TRUE(actor->ChangeState(AS_STORY_STAND));
    EXPECT_FALSE(actor->Run());
    Play(1.9);
    EXPECT_FALSE(actor->Run());
    // 2.1 seconds have passed, and the limit of 2 is over.
    Play(0.2);
    EXPECT_EQ(actor->curActorState(), AS_STORY_STAND) << "its end breaks off nothing";
    EXPECT_TRUE(actor->Run());

    // Skills 1 and 2 are told apart: disarmed bars the first and silenced the second. Skill 99
    // passes under silence, and rows for AS_RUN need no skill.
    constexpr struct {
        LimitParam::Kind kind;
        ACTOR_STATE state;
        int32_t skill;
        bool allowed;
    } table[] = {{LimitParam::Rooted, AS_RUN, 0, false},      {LimitParam::Rooted, AS_ATTACK, 1, true},
                 {LimitParam::Disarmed, AS_ATTACK, 1, false}, {LimitParam::Disarmed, AS_ATTACK, 2, true},
                 {LimitParam::Silenced, AS_ATTACK, 1, true},  {LimitParam::Silenced, AS_ATTACK, 2, false},
                 {LimitParam::Silenced, AS_ATTACK, 99, true}, {LimitParam::Silenced, AS_RUN, 0, true}};
    for (const auto& row : table) {
        // The parameter answers without a character, so its length of 0 does not matter.
        EXPECT_EQ(MakeHoldParam<LimitParam>(0, row.kind)->TestCanDo(StateParameter(row.state, row.skill)), row.allowed)
            << row.kind << " and " << row.skill;
    }
}

TEST_F(States, DeathRaisesEventsAndRevivalRestoresBody) {
    RecordEvents({GE_MONSTER_DEATH, GE_SUMMON_DEATH, GE_TASK_KILL_MONSTER, GE_PLAYER_DEATH});
    ActorObj* monster = Enter(1);
    // Added before the death, so that the state can switch it off and revival can switch it on
    // again.
    auto* obstacle = monster->Owner().AddComponent<engine::NavigationObstacle>();
    monster->FallDead();
    auto* death = monster->GetActorState(AS_DEATH);
    EXPECT_THAT(recordedEvents, ElementsAre(GE_MONSTER_DEATH, GE_TASK_KILL_MONSTER));
    Play(2.9);
    EXPECT_NEAR(monster->GetPosition().y, 0, 0.01f) << "its clip, and a second";
    EXPECT_FALSE(death->IsDeathEnd());
    // Now 4.2 seconds after the death, the body lies 2 units below the ground, and revival has to
    // make up for that.
    Play(1.3);
    EXPECT_NEAR(monster->GetPosition().y, -2, 0.01f) << "it has sunk";
    EXPECT_TRUE(death->IsDeathEnd());
    EXPECT_FALSE(obstacle->Enabled());
    monster->EnterState(StateParameter::ForRevival());
    EXPECT_NEAR(monster->GetPosition().y, 0, 0.01f) << "it rises where it lay";
    EXPECT_TRUE(obstacle->Enabled());

    recordedEvents.clear();
    // Together with the summoned monster below, three deaths raise two events, and
    // GE_TASK_KILL_MONSTER is not among them.
    for (ActorType type : {AT_BOSS, AT_PET}) Enter(2, type)->FallDead();
    ActorObj* summoned = Enter(3);
    summoned->m_bSummonMonster = true;
    summoned->FallDead();
    EXPECT_THAT(recordedEvents, ElementsAre(GE_MONSTER_DEATH, GE_SUMMON_DEATH));

    recordedEvents.clear();
    ActorObj* player = Enter(4, AT_LOCAL_PLAYER);
    player->FallDead();
    // The death of the local player counts as ended at once, while that of the monster was still
    // going on after 2.9 seconds.
    EXPECT_TRUE(player->GetActorState(AS_DEATH)->IsDeathEnd());
    Play(1);
    player->EnterState(StateParameter::ForRevival());
    EXPECT_TRUE(player->Holds().IsProtectedFromDamage);
    // The event comes within 2.1 seconds of a death, as shown below. He was revived after 1
    // second, and 4 have passed by the end of this, so an event still waiting would have been
    // raised.
    Play(3);
    EXPECT_THAT(recordedEvents, IsEmpty()) << "he lives: nobody asks how he wants to come back";
    player->FallDead();
    Play(2.1);
    EXPECT_THAT(recordedEvents, ElementsAre(GE_PLAYER_DEATH));
}

TEST_F(States, KnockbackSkillThrowsKilledMonster) {
    // 400 zero bytes make 20 by 20 free nodes, so no wall can stop the throw.
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(20, 20, 1, std::string(400, '\0'))));
    auto* hill = runtime.Create("hill");
    hill->SetLayer(engine::LayerNumber("ground"));
    // The box is centred on its object: at the origin it reaches from x -6 to 6, and its top is at
    // 0.5.
    hill->AddComponent<engine::BoxCollider>()->SetSize({12, 1, 40});  // half of it above the ground
    ActorObj* killer = Enter(1, AT_LOCAL_PLAYER, {9.5f, 0, 9.5f});
    ActorObj* monster = Enter(2, AT_MONSTER, {7.5f, 0, 9.5f});
    StateParameter death(AS_DEATH, 2);
    // The killer gives the direction: he stands at x 9.5 and the monster at 7.5, so it flies
    // towards lower x, onto the hill.
    death.AttackActor = killer;
    monster->RequestChangeState(death);
    EXPECT_EQ(static_cast<DeathState*>(monster->GetActorState(AS_DEATH))->DieAction(), "die002");
    Play(2.1);
    EXPECT_LT(monster->GetPosition().x, 6);
    EXPECT_EQ(monster->GetPosition().y, 0.5f) << "he lies on the ground there";
}

TEST_F(States, ThrownCharacterLandsAndGetsUp) {
    ActorObj* actor = Enter(1, AT_MONSTER, {3, 0, 3});
    auto* flight = actor->GetComponent<GravityMotionBase>();
    actor->ChangeState(AS_BEHIT);
    // 90 degrees is straight up. With a G_ACCE of about 8, as the numbers of the last test give,
    // he is at 6 * 0.5 - 4 * 0.25 = 2 after half a second.
    flight->StartHitToSky(6, 90);
    Play(0.5);
    EXPECT_GT(actor->GetPosition().y, 1.5f);
    EXPECT_FALSE(actor->Run());
    // Waits 3 seconds at most, so a flight that does not end fails in the next check instead of
    // hanging the test.
    for (int i = 0; i < 60 && flight->isUseGravityState(); ++i) Play(0.05);
    EXPECT_FALSE(flight->isUseGravityState());
    EXPECT_NEAR(actor->GetPosition().y, 0, 0.02f);
    EXPECT_TRUE(actor->IsHitDownState());
    EXPECT_TRUE(actor->IsPlayingAction("hit012"));
    Play(1.1);
    EXPECT_TRUE(actor->IsStanding());
    EXPECT_FALSE(actor->IsHitDownState());

    // 270 degrees points down. Though he stands on the ground already, he has to go through the
    // fall and get up again.
    flight->StartHitToSky(0.1f, 270);
    Play(0.5);
    EXPECT_TRUE(actor->IsPlayingAction("hit012")) << "a fall from where it stands";
    EXPECT_EQ(actor->GetCurPlayAction(), "hit012");
    Play(0.8);
    EXPECT_TRUE(actor->IsStanding());
}

TEST(Flight, VelocityFollowsSpeedAndAngle) {
    GravityMotionBase::Velocity velocity(3, 75);
    // 3 * sin 75 is 2.898 upwards, and 3 * cos 75 is 0.776 forwards.
    EXPECT_NEAR(velocity.vSubY, 2.898f, 0.001f);
    EXPECT_NEAR(velocity.vSubZ, 0.776f, 0.001f);
    // The speed upwards is used up after vSubY / G_ACCE seconds, about 0.36, so this is the
    // highest point. The direction has a length of 2, but the way forward is 0.776 * 0.36 = 0.281:
    // just where it points counts.
    Vec3 top = velocity.OffsetAfter({0, 0, 2}, GravityMotionBase::G_ACCE, velocity.vSubY / GravityMotionBase::G_ACCE);
    EXPECT_NEAR(top.y, 0.525f, 0.001f);
    EXPECT_NEAR(top.z, 0.281f, 0.001f);
    // Full turns are taken off: 630 - 360 = 270.
    EXPECT_EQ(GravityMotionBase::Velocity(1, 630).angle, 270);
}

}  // namespace
}  // namespace QEND
