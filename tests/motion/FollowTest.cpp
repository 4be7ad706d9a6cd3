// Characters go where the server says, and companions where their master is.
#include "MovingFighters.h"
#include "WalkGrid.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHolds.h"
#include "actor/OtherPlayer.h"
#include "combat/SkillMgr.h"
#include "core/EventNames.h"
#include "motion/ActorState.h"
#include "motion/ControlParams.h"
#include "motion/FollowPlayer.h"
#include "motion/GravityMotionBase.h"
#include "motion/MoveDispatcher.h"
#include "motion/SceneDataMgr.h"
#include "net/msg/Activity.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"
#include "net/msg/Skill.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

// Plays the server's part: the helpers build its messages and raise them as game events, Play or a
// runtime step lets time pass, and the tests then read where a body stands, how it is turned or
// which state it is in. The constructor initialises MoveDispatcher before a test can raise an
// event. AddWalker gives a body the speed and the agent that a walk needs. The companion tests
// send no messages: they move the master and watch the distance or the height.
class CharacterMovement : public MovingFighters {
protected:
    CharacterMovement() { MoveDispatcher::Instance().Init(); }

    // Enters a remote player that walks 5 units a second. The times in the tests follow from this:
    // 3 units take 0.6 seconds. The same id may be entered twice.
    ActorObj* AddWalker(int64_t id, Vec3 position = {}) {
        ActorObj* actor = Enter(id, AT_REMOTE_PLAYER, position);
        actor->mBaseAttr->SetSpeed(5);
        actor->m_move = actor->Owner().GetOrAddComponent<ServerMoveAgent>();
        actor->m_move->DoInit(actor);
        return actor;
    }
    template <class T>
    void Receive(GameEvent event, engine::Ptr<T> message) {
        CoreEntry::gEventMgr()->TriggerEvent(event, EventParameter::Get(message));
    }
    // The message counts in whole thousandths of a unit, and its Y is the world's z: a target of
    // (3, 0) becomes DestX 3000, DestY 0.
    void ReceiveMoveTo(int64_t id, float fromX, float fromZ, float x, float z) {
        auto move = engine::New<MsgData_sOtherMoveTo>();
        move->RoleID = id;
        move->SrcX = int32_t(fromX * 1000), move->SrcY = int32_t(fromZ * 1000);
        move->DestX = int32_t(x * 1000), move->DestY = int32_t(z * 1000);
        Receive(GE_OTHER_MOVE_TO, move);
    }
    // `dir` goes out as it is, in thousandths of a radian: 1570 is a quarter turn, thus 90
    // degrees.
    void ReceiveStop(int64_t id, float x, float z, int32_t dir) {
        auto stop = engine::New<MsgData_sOtherMoveStop>();
        stop->RoleID = id;
        stop->StopX = int32_t(x * 1000), stop->StopY = int32_t(z * 1000), stop->Dir = dir;
        Receive(GE_OTHER_MOVE_STOP, stop);
    }
};

TEST_F(CharacterMovement, WalkStaysSteadyBetweenMessages) {
    ActorObj* actor = AddWalker(7);
    // A walk of ten units, told a piece ahead five times a second. The messages of one second come late, all at once.
    float slowest = 9, fastest = 0, last = 0;
    for (int frame = 0; frame < 100; ++frame) {
        // The messages of frames 40 and 50 are held back. The last one before them, at frame 30,
        // leads only to x = 5.
        bool late = frame >= 40 && frame < 60;
        if (frame % 10 == 0 && !late) {
            // Normally this sends one piece. At frame 60 it starts from 4 and sends 4, 5 and 6 in
            // a row, so that targets 6, 7 and 8 arrive within one frame.
            for (int piece = frame == 60 ? 4 : frame / 10; piece <= frame / 10; ++piece)
                ReceiveMoveTo(7, float(piece), 0, float(piece + 2), 0);
        }
        runtime.Step(0.02);
        float x = actor->GetPosition().x;
        // The pace is measured only while messages come on time. Frame 0 is left out, as there is
        // no earlier position to compare it with.
        if (frame > 0 && frame < 40) {
            slowest = std::min(slowest, x - last);
            fastest = std::max(fastest, x - last);
        }
        // Holds for all 100 frames, also when the late pieces name starting points that lie behind
        // the character.
        EXPECT_GE(x, last) << "never back";
        last = x;
    }
    // A speed of 5 makes 0.1 in a frame of 0.02 seconds, so 0.11 is a tenth faster than the plain
    // walk. Slowest and fastest must both match it, which rules out jerks at each new message.
    EXPECT_NEAR(slowest, 0.11f, 0.002f);
    EXPECT_NEAR(fastest, 0.11f, 0.002f);
    ReceiveStop(7, 10, 0, 1570);
    Play(0.6);
    EXPECT_NEAR(actor->GetPosition().x, 10, 0.001f);
    EXPECT_NEAR(actor->GetTransform().Angles().y, 90, 0.1f);
    EXPECT_TRUE(actor->IsStanding());
}

TEST_F(CharacterMovement, DelayedCharacterCatchesUp) {
    ActorObj* actor = AddWalker(7);
    // At its own speed the character would cover 2.5 units in the half second that follows. To be
    // near 5 by then it has to hurry.
    ReceiveStop(7, 5, 0, 0);
    Play(0.5, 0.02);
    EXPECT_GT(actor->GetPosition().x, 4.9f) << "the server's own stands there already";
    // A blow throws it aside on its way.
    ReceiveMoveTo(7, 5, 0, 15, 0);
    runtime.Step(0.02);
    actor->SetPosition({6, 0, 4});
    // From (6, 4) to (15, 0) it is about 9.8 units, or 2 seconds at normal speed, so 3 seconds
    // suffice without a jump.
    Play(3, 0.02);
    EXPECT_LT(engine::Distance(actor->GetPosition(), {15, 0, 0}), 0.01f);
}

// Of two living bodies with one id, the first one entered gets the message. Once that one is dead,
// the id has to lead to a body that came later.
TEST_F(CharacterMovement, MessagesMoveSingleBodyPerId) {
    ActorObj* first = AddWalker(7);
    ActorObj* second = AddWalker(7);
    ReceiveMoveTo(7, 0, 0, 3, 0);
    Play(1);
    EXPECT_NEAR(first->GetPosition().x, 3, 0.01f);
    EXPECT_EQ(second->GetPosition().x, 0);
    first->FallDead();
    ActorObj* next = AddWalker(7);
    first->Owner().SetActive(false);
    ReceiveMoveTo(7, 0, 0, 0, 3);
    Play(1);
    EXPECT_NEAR(next->GetPosition().z, 3, 0.01f) << "it came while the other one lay there";
    EXPECT_NEAR(first->GetPosition().x, 3, 0.01f);
}

TEST_F(CharacterMovement, CompanionStaysNearMaster) {
    ActorObj* master = Enter(1, AT_LOCAL_PLAYER);
    auto* companion = runtime.Create("companion")->AddComponent<FollowPlayer>();
    companion->Master = master;
    Play(0.2);
    auto distance = [&] { return engine::Distance(companion->GetTransform().Position(), master->GetPosition()); };
    EXPECT_NEAR(distance(), 1, 0.01f) << "above the ground";
    master->SetPosition({5, 0, 0});
    Play(0.15);
    EXPECT_GT(distance(), 4.9f) << "it has not noticed yet";
    Play(1.5);
    // The companion's limit is kept as a square, hence the root. It stops at that distance and
    // doesn't walk into its master, as the next check shows.
    EXPECT_LT(distance(), std::sqrt(companion->MinSquareDistance) + 0.01f);
    EXPECT_GT(distance(), 2);
    auto* hill = runtime.Create("hill");
    hill->SetLayer(engine::LayerNumber("ground"));
    hill->GetTransform().SetPosition({50, 1, 0});
    // The top of the box lies at 1 + 4 / 2 = 3, the height at which the master is placed.
    hill->AddComponent<engine::BoxCollider>()->SetSize({10, 4, 10});
    master->SetPosition({50, 3, 0});
    Play(0.15);
    EXPECT_NEAR(distance(), 1, 0.01f) << "too far to run";
}

TEST_F(CharacterMovement, CompanionStandsOnGroundAndLifts) {
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(64, 64, 1, std::string(64 * 64, '\0'))));
    auto addGround = [&](Vec3 middle, Vec3 size) {
        auto* ground = runtime.Create("ground");
        ground->SetLayer(engine::LayerNumber("ground"));
        ground->GetTransform().SetPosition(middle);
        ground->AddComponent<engine::BoxCollider>()->SetSize(size);
    };
    // This floor has its top at 0. The next box is a ledge with its top at 3, which ends at x =
    // 10.
    addGround({32, -0.5f, 32}, {64, 1, 64});
    addGround({5, 1.5f, 32}, {10, 3, 64});
    ActorObj* master = Enter(1, AT_LOCAL_PLAYER);
    master->SetPosition({7, 3, 5});
    auto* companion = runtime.Create("companion")->AddComponent<FollowPlayer>();
    companion->Master = master;
    Play(0.2);
    master->SetPosition({14, 0, 5});
    auto companionPosition = [&] { return companion->GetTransform().Position(); };
    for (int frame = 0; frame < 60; ++frame) {
        Play(0.05, 0.05);
        // The companion floats 1 above the ground: 4 on the ledge and 1 on the floor, less 0.1 of
        // tolerance. The limit changes at x = 9, one unit before the edge, so it may begin to sink
        // there.
        EXPECT_GE(companionPosition().y, companionPosition().x < 9 ? 3.9f : 0.9f) << companionPosition().x;
    }
    EXPECT_NEAR(companionPosition().y, 1, 0.01f);
    // A plate over the companion's head, with its top at 3.9 + 0.1 = 4. The master stands on it,
    // and the companion has to come up to 4 + 1 = 5.
    addGround({companionPosition().x, 3.9f, 5}, {4, 0.2f, 4});
    master->SetPosition({companionPosition().x + 1, 4, 5});
    Play(1.5);
    EXPECT_NEAR(companionPosition().y, 5, 0.01f);
}

TEST_F(CharacterMovement, ServerPlacementOverridesEarlierMovement) {
    const std::pair<const char*, std::function<void(ActorObj&)>> table[] = {
        {"a blow", [](ActorObj& a) { a.ForcedMotion().KnockBack(nullptr, 10, 7, 1, 1); }},
        {"a blow that killed him",
         [](ActorObj& a) {
             a.ForcedMotion().KnockBack(nullptr, 10, 7, 1, 1);
             a.FallDead();
         }},
        {"a blow at the dead",
         [](ActorObj& a) {
             a.FallDead();
             a.ForcedMotion().KnockBack(nullptr, 10, 7, 1, 1);
         }},
        {"his flight as he died", [](ActorObj& a) { a.RequestChangeState(StateParameter(AS_DEATH, 2)); }},
        {"a throw into the air", [](ActorObj& a) { a.GetComponent<GravityMotionBase>()->StartHitToSky(6, 75); }},
        {"a word that came after his death",
         [this](ActorObj& a) {
             a.FallDead();
             ReceiveStop(a.ServerID, 3, 1, 0);
         }},
    };
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(64, 64, 1, std::string(64 * 64, '\0'))));
    CoreEntry::gSceneObjMgr();  // this one hears of revivals, once it exists
    int64_t id = 20;
    for (const auto& [name, applyEarlierMovement] : table) {
        auto* actor = Enter<OtherPlayer>(++id, AT_REMOTE_PLAYER, {1, 0, 1});
        CoreEntry::gActorMgr()->AddActorObj(actor);
        applyEarlierMovement(*actor);
        // Short, so that the server's word comes soon after the earlier movement has begun.
        Play(0.2);
        // The state after the blow decides which message follows: the dead are placed by a
        // revival, the living by a change of position.
        if (actor->IsDeath()) {
            auto revival = engine::New<MsgData_sRevive>();
            revival->RoleID = id;
            // These two messages count in whole units, unlike those for walking.
            revival->PosX = revival->PosY = 20;
            Receive(GE_SC_REVIVE, revival);
        } else {
            auto change = engine::New<MsgData_sChangePos>();
            change->RoleID = id;
            change->PosX = change->PosY = 20;
            Receive(GE_CHANGE_POS, change);
        }
        // Long enough for a leftover of the earlier movement to show itself by carrying him away
        // from (20, 20).
        Play(4);
        EXPECT_LT(engine::Distance(actor->GetPosition(), {20, 0, 20}), 0.1f) << name;
        EXPECT_TRUE(actor->IsStanding()) << name;
    }
}

TEST_F(CharacterMovement, LateCastEndKeepsStun) {
    runtime.Create("skills")->AddComponent<SkillMgr>();
    Play(0.1);  // from then on it hears events
    auto* actor = Enter<OtherPlayer>(30, AT_REMOTE_PLAYER, {1, 0, 1});
    CoreEntry::gActorMgr()->AddActorObj(actor);
    actor->RequestChangeState(StateParameter(AS_ATTACK, 1));
    auto stun = engine::New<DizzyParam>();
    // The stun far outlasts the 0.1 seconds played after the cast's end, so it can't have run out
    // by itself when the state is checked.
    stun->keepTime = 3;
    actor->Holds().EnterStun(stun);
    auto end = engine::New<MsgData_sCastEnd>();
    end->CasterID = 30;
    end->SkillID = 1;
    Receive(GE_SC_OTHER_CASTSKILL_END, end);
    Play(0.1);
    EXPECT_EQ(actor->curActorState(), AS_DIZZY);
}

// The rest of his way is still known while he is stunned: when his clothes change, the new body takes it over.
TEST_F(CharacterMovement, StunnedCharacterRemembersPath) {
    ActorObj* actor = AddWalker(7);
    ReceiveMoveTo(7, 0, 0, 5, 0);
    Play(0.2);
    actor->Holds().EnterStun(MakeHoldParam<DizzyParam>(1));
    Play(0.2);
    // Stops the test here if the path is empty, since the next line reads its first point.
    ASSERT_EQ(actor->GetRestPathPos().size(), 1u);
    EXPECT_EQ(actor->GetRestPathPos()[0].x, 5);
    Play(4);
    EXPECT_TRUE(actor->GetRestPathPos().empty());
}

TEST_F(CharacterMovement, LatestDirectionMessageDecidesFacing) {
    ActorObj* actor = AddWalker(7);
    ReceiveStop(7, 2, 0, 0);
    Play(0.1);
    auto turn = engine::New<MsgData_sOtherChangeDir>();
    turn->GUID = 7;
    // Plain radians here, while the stop message has thousandths. The stop asked for direction 0,
    // so 90 degrees at the end can only come from this later message.
    turn->Dir = 1.5708;
    Receive(GE_OTHER_CHANGE_DIR, turn);
    Play(1);
    EXPECT_NEAR(actor->GetPosition().x, 2, 0.01f);
    EXPECT_NEAR(actor->GetTransform().Angles().y, 90, 0.1f) << "it was told while he still went there";
}

TEST_F(CharacterMovement, HitMonsterResumesWalk) {
    ActorObj* monster = AddWalker(9);
    // AddWalker enters remote players, so the type is changed afterwards.
    monster->mActorType = AT_MONSTER;
    auto* agent = monster->GetComponent<ServerMoveAgent>();
    agent->OnMonsterMoveTo({10, 0});
    Play(0.5);
    monster->ChangeState(AS_BEHIT);
    const float hitAt = monster->GetPosition().x;
    Play(0.2);
    // Exactly equal: while the hit lasts, the monster doesn't move at all.
    EXPECT_EQ(monster->GetPosition().x, hitAt);
    // No new order is given. The monster has to remember its target of 10 through the hit.
    Play(5);
    EXPECT_NEAR(monster->GetPosition().x, 10, 0.01f);
    EXPECT_TRUE(monster->IsStanding());

    // Thrown somewhere, it ends there; who is put somewhere stays.
    agent->SetExpectedPosition({12, 0});
    Play(3);
    EXPECT_NEAR(monster->GetPosition().x, 12, 0.01f);
    agent->OnMonsterMoveTo({20, 0});
    // This call takes thousandths, so 5000 is x = 5, while the two calls before it take units. It
    // also drops the walk to 20: two seconds later the monster still stands at 5.
    agent->SetServerPosition({5000, 0});
    Play(2);
    EXPECT_NEAR(monster->GetPosition().x, 5, 0.01f);
}

}  // namespace
}  // namespace QEND
