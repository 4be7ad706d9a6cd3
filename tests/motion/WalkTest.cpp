// The main player walks, and the server knows where he is.
#include <gmock/gmock.h>

#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "combat/PositionCell.h"
#include "combat/SkillBase.h"
#include "core/EventNames.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "engine/animation/ClipPlayer.h"
#include "motion/ActorState.h"
#include "motion/ControlParams.h"
#include "motion/MoveController.h"
#include "motion/MoveDispatcher.h"
#include "motion/SceneDataMgr.h"
#include "motion/StateParameter.h"
#include "net/msg/SceneObject.h"
#include "server/World.h"
#include "session/OnlineSession.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

// A plain that knows one way, with a wall where x is 50.
class Plain : public IPathFinder {
public:
    bool IsBlocked(const Vec3& position) override { return position.x >= 50; }
    // Ignores both ends: a test sets `path` before it makes the player move, and an empty one
    // means that there is no way.
    std::vector<Vec3> FindPath(const Vec3&, const Vec3&) override { return path; }
    // Cuts a step off at the wall and keeps its z, so a step from {49, 2, 20} to {52, 2, 21} ends
    // at {50, 2, 21}. The test alone decides through `slides` whether this counts as sliding.
    Vec3 LineSegmentDetection(const Vec3&, const Vec3& segmentEnd, bool& bSlider) override {
        bSlider = slides;
        return {std::min(segmentEnd.x, 50.0f), segmentEnd.y, segmentEnd.z};
    }
    float GetTerrainHeight(const engine::Vec2& xz) override { return GetTerrainHeight(xz.x, xz.y); }
    // The ground rises from 0 to 2 beyond x = 4. A path may have y = 0 there, so the player's y
    // shows whether he follows the terrain.
    float GetTerrainHeight(float x, float) override { return x > 4 ? 2 : 0; }

    std::vector<Vec3> path;
    bool slides = false;
};

// Moves the main player with a MoveController over a Plain, and writes down the requests to walk,
// stop and turn that reach the sample server. Tests that call neither Connect nor EnterMap look
// only at the player himself. The body and the player exist before the constructor's code runs,
// which adds clips, speed, path finder and identity before it calls Init.
class PlayerMovement : public OnlineSession {
protected:
    PlayerMovement() {
        auto* clips = body->AddComponent<engine::ClipPlayer>();
        for (const char* name : {"stand", "run"}) {
            auto clip = engine::New<engine::AnimationClip>();
            clip->SetName(name);
            clip->length = 1;
            clip->wrap = engine::AnimationClip::Wrap::Loop;
            clips->AddClip(clip);
        }
        // Entry 11 is the model that Init is given below, and its san_walk names the clip made
        // above, which lets a test ask for the action "run".
        Run("ConfigData = {NpcConfig = {Model = {[11] = {size = 10000, type = 0, san_born = '', san_walk = 'run'}}}}");
        // Five units a second make 0.5 units for each frame of 0.1 seconds; the distances expected
        // below rest on this.
        PlayerData::Instance().BaseAttr->SetSpeed(5);
        CoreEntry::gActorMgr()->MainPlayer = player;
        auto* controller = body->AddComponent<MoveController>();
        controller->pathFinder = plain;
        MainRole::Instance().serverID = role;
        player->Init(11, 11, role, "", false);
        // Positions arrive in thousandths of a unit, and the Y of a message is the z of the world:
        // x = 5.2 and z = 5 become "5200 5000". A stop gives its direction in thousandths of a
        // radian, a turn in radians. Other requests are not recorded.
        world.onRequest = [this](int16_t cmd, const MsgData* request) {
            if (cmd == NetMsgDef::C_MOVETO) {
                auto& to = static_cast<const MsgData_cMoveTo&>(*request);
                requests.push_back(engine::Format("{0} {1} to {2} {3}", to.SrcX, to.SrcY, to.DestX, to.DestY));
            } else if (cmd == NetMsgDef::C_MOVESTOP) {
                auto& stop = static_cast<const MsgData_cMoveStop&>(*request);
                requests.push_back(engine::Format("stop {0} {1} {2}", stop.StopX, stop.StopY, stop.Dir));
            } else if (cmd == NetMsgDef::C_CHANGEDIR) {
                auto& turn = static_cast<const MsgData_cChangeDir&>(*request);
                requests.push_back(engine::Format("turn {0:F3}", turn.Dir));
            }
        };
    }

    // Logs in, and enters the first map with the player's role.
    void EnterMap() {
        sample::Account& account = world.accounts["anna"];
        account.name = "anna";
        account.roles.push_back(world.MakeRole("Anna", 1));
        // The same id as in MainRole and in the player, so that what the server knows of the role
        // is about this body.
        account.roles[0].id = role;
        account.roles[0].place.at = {};
        Connect();
        // Each answer of the server triggers the next request, so the handlers are registered
        // before the login that starts the chain: role info, entering the game, the scene, then
        // the player in it. `inside` turns true at its end.
        Run(engine::Format("role = {0}", role) + R"(
            On(E.GE_SC_ROLE_INFO, function()
                account:SendReqEnterGame("anna", "127.0.0.1", "mac", "key", "channel", "", 1, 5, 0, 0, role)
            end)
            On(E.GE_SC_ENTER_SCENE, function() game:SendReqMainPlayerEnterScene(0) end)
            On(E.GE_SC_MAINPLAYER_ENTER_SCENE, function() inside = true end)
            inside = false
            account:Init()
            game:SendReqcLogin("anna", "pc", "game", 7, 0, 1, "", "sign", "mac", "1.0", "channel")
        )");
        ASSERT_TRUE(Until([] { return Global<bool>("inside"); }));
    }
    // Waits until the player has sent `count` requests to move, stop or turn since the last call, and returns them.
    std::vector<std::string> TakeRequests(size_t count) {
        // More may have arrived than `count`; all are returned, and the list is left empty for the
        // next call. When they fail to come, the test is marked as failed but goes on with what
        // there is.
        EXPECT_TRUE(Until([&] { return requests.size() >= count; }));
        return std::exchange(requests, {});
    }

    // Runs the game for half a second. Returns whether the player has moved in that time.
    bool WalksOn() {
        const Vec3 before = player->GetPosition();
        for (int i = 0; i < 5; ++i) Frame();
        return player->GetPosition() != before;
    }

    static constexpr int64_t role = 77;
    engine::Ptr<Plain> plain{new Plain};
    engine::SceneObject* body = runtime.Create("body");
    PlayerObj* player = body->AddComponent<PlayerObj>();
    std::vector<std::string> requests;
};

TEST_F(PlayerMovement, ReachesTargetAndTellsServer) {
    EnterMap();
    EXPECT_TRUE(player->IsStanding());
    int positionEvents = 0;
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_MOVE_POSITION, [&](GameEvent, EventParameter*) { ++positionEvents; });
    plain->path = {{5.2f, 0, 0}, {5.2f, 0, 5}};
    EXPECT_TRUE(player->MoveToPos({5.2f, 0, 5}, true));
    EXPECT_TRUE(player->AutoPathFind());
    EXPECT_TRUE(player->IsRunning());
    EXPECT_TRUE(player->IsPlayingAction("run"));
    EXPECT_EQ(player->GetRestPathPos(), plain->path);
    // Eleven steps of 0.5 make 5.5 units: 5.2 to the corner, and the other 0.3 along z within the
    // same step.
    for (int i = 0; i < 11; ++i) Frame();
    EXPECT_NEAR(player->GetPosition().z, 0.3f, 0.01f) << "a step goes around the corner";
    EXPECT_EQ(player->GetPosition().y, 2) << "on the ground";

    EXPECT_THAT(TakeRequests(3), ElementsAre("0 0 to 5200 0", "5200 0 to 5200 5000", "stop 5200 5000 0"));
    EXPECT_EQ(world.accounts["anna"].roles[0].place.at, (engine::Vec2{5.2f, 5}));
    EXPECT_TRUE(player->IsStanding());
    EXPECT_FALSE(player->AutoPathFind());
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_FALSE(player->IsPlayingAction("run"));
    EXPECT_EQ(player->GetPosition(), (Vec3{5.2f, 2, 5}));
    EXPECT_NEAR(positionEvents, 8, 2) << "of each unit or so";
    EXPECT_EQ(MapMgr::Instance().PlayerLastPos().x, 5.2f);
    plain->path = {{5.2f, 0, 5}};
    for (int i = 0; i < 10; ++i) {
        player->MoveToPos(plain->path[0], true);
        Frame();
    }
    EXPECT_THAT(requests, IsEmpty()) << "the server knows that he stands here";
    player->MoveToPos(plain->path[0], true);
    body->GetComponent<MoveController>()->SendPositionIfMainPlayer();  // as after a lost connection
    Frame();
    EXPECT_THAT(TakeRequests(1), ElementsAre("stop 5200 5000 0"));
}

TEST_F(PlayerMovement, FollowsStickAndTellsServer) {
    Connect();
    auto push = [&](Vec3 direction, int frames) {
        for (int i = 0; i < frames; ++i) {
            player->PlayerMoveToDir(direction);
            Frame(0.05);
        }
    };
    for (int i = 0; i < 5; ++i) Frame();
    push({1, 0, 0}, 10);
    EXPECT_NEAR(player->GetPosition().x, 2.5f, 0.01f);
    push(engine::Unit(Vec3{1, 0, 0.1f}), 2);
    EXPECT_EQ(player->GetPosition().z, 0) << "a thumb is never quite still";
    player->PlayerStopMove();
    EXPECT_TRUE(player->IsStanding());
    body->GetComponent<MoveController>()->SendDirection2Server(engine::FromEuler({0, 180, 0}));
    // A stick has no target, so he announces two units ahead and renews that before he gets there:
    // the second request comes after seven steps of 0.25, at 1.75. Twelve steps in all end at 3.
    // He faces along x, a quarter turn of 1.570 radians, until SendDirection2Server turns him to
    // 180 degrees.
    EXPECT_THAT(TakeRequests(4), ElementsAre("0 0 to 2000 0", "1750 0 to 3750 0", "stop 3000 0 1570", "turn 3.142"));

    player->SetPosition({20, 2, 20});
    push({1, 0, 0}, 1);
    EXPECT_GT(player->GetPosition().x, 20) << "from where he was put";
    plain->path = {{23, 2, 20}, {23, 2, 23}};
    player->MoveToPos(plain->path[1], true);
    for (int i = 0; i < 7; ++i) Frame();
    const Vec3 behindCorner = player->GetPosition();
    push({1, 0, 0}, 4);
    EXPECT_EQ(player->GetPosition(), behindCorner + Vec3(1, 0, 0)) << "not where that way led";
    player->PlayerStopMove();
    Frame();
    player->SetPosition(behindCorner + Vec3{0, 0, 1});
    push({1, 0, 0}, 4);
    EXPECT_EQ(player->GetPosition(), behindCorner + Vec3(1, 0, 1)) << "nor to where he was going before";
    player->PlayerStopMove();
    Frame();
    player->SetPosition({20, 2, 20});
    // At full speed two frames would bring him to z = 20.5; sliding leaves a fifth of that way,
    // 0.1.
    plain->slides = true;
    push({0, 0, 1}, 2);
    EXPECT_NEAR(player->GetPosition().z, 20.1f, 0.01f) << "slowly along a wall";

    // He says that he rides on a lift by a walk that ends where it begins. A walk against a wall must never look like
    // that.
    plain->slides = false;
    player->SetPosition({50, 2, 20});
    // The first push goes straight into the wall, where its end is cut off to x = 50, the point
    // where he stands. Sent like that, it would read as a lift ride.
    for (float turn : {0.0f, 0.3f, -0.3f}) push(engine::Unit(Vec3{1, 0, turn}), 1);
    player->SetPosition({50, 2, 20});
    plain->path = {{50, 2, 20}};
    player->MoveToPos(plain->path[0], true);
    for (int i = 0; i < 3; ++i) Frame();
    body->GetComponent<MoveController>()->SendLiftRide();
    EXPECT_TRUE(Until([&] { return !requests.empty() && requests.back().starts_with("turn"); }));
    EXPECT_EQ(std::ranges::count_if(requests,
                                    [](const std::string& line) {
                                        const size_t to = line.find(" to ");
                                        return to != std::string::npos && line.substr(0, to) == line.substr(to + 4);
                                    }),
              1);
}

TEST_F(PlayerMovement, SpeedIsIndependentOfFrameRate) {
    Connect();
    for (double step : {0.01, 0.04, 0.15, 0.3}) {
        player->SetPosition({0, 0, 0});
        double time = 0;
        for (; time < 3; time += step) {
            player->PlayerMoveToDir({1, 0, 0});
            Frame(step);
            EXPECT_TRUE(player->IsRunning()) << step << " after " << time;
        }
        // One frame fewer than the loop ran is expected: if it ends with `time` at 3.15 after
        // steps of 0.15, he has gone 3 * 5 = 15 units.
        EXPECT_NEAR(player->GetPosition().x, (time - step) * 5, 0.1) << step;
        player->PlayerStopMove();
    }
}

TEST_F(PlayerMovement, ServerPlacementMovesPlayer) {
    Connect();
    CoreEntry::gActorMgr()->AddActorObj(player);
    MoveDispatcher::Instance().Init();
    plain->path = {{30, 0, 0}};
    // The third position is not a number: he must keep the place where the second one put him, and
    // go on running, but the teleporting is over all the same.
    for (double x : {7.0, 9.0, std::nan("")}) {
        player->MoveToPos(plain->path[0], true);
        MoveDispatcher::Instance().SetTeleporting(true);
        auto change = engine::New<MsgData_sChangePos>();
        change->RoleID = role;
        change->PosX = x;
        change->PosY = 8;
        CoreEntry::gEventMgr()->TriggerEvent(GE_CHANGE_POS, EventParameter::Get(change));
        EXPECT_FALSE(MoveDispatcher::Instance().IsTeleporting());
        EXPECT_EQ(player->GetPosition(), (Vec3{x == 7 ? 7.0f : 9.0f, 0, 8}));
        EXPECT_EQ(player->curActorState(), std::isnan(x) ? AS_RUN : AS_STAND);
    }
    // Three walks and four stops: each valid placement ends the walk with a stop where he was and
    // one where he is put. From {7, 8} to {30, 0} he faces atan2(23, -8) = 1.905 radians, which is
    // why the second pair has 1905.
    std::vector<std::string> stops = TakeRequests(7);
    std::erase_if(stops, [](const std::string& line) { return !line.starts_with("stop"); });
    EXPECT_THAT(stops,
                ElementsAre("stop 0 0 1570", "stop 7000 8000 1570", "stop 7000 8000 1905", "stop 9000 8000 1905"));
}

TEST_F(PlayerMovement, LeapTellsServerNewPosition) {
    Connect();
    auto leap = engine::New<PositionCellDesc>();
    leap->SyncOwnerPosition = true;
    leap->PointList = {engine::New<PointDesc>()};
    leap->PointList[0]->Point = {0, 0, 3};
    auto* skill = runtime.Create("skill")->AddComponent<SkillBase>();
    skill->Init(player, nullptr, 1, false);
    skill->Owner().AddComponent<PositionCell>()->Init(leap, skill);
    EXPECT_THAT(TakeRequests(1), ElementsAre("stop 0 3000 0"));
}

TEST_F(PlayerMovement, NeedsPathAndUnlockedInput) {
    EXPECT_FALSE(player->MoveToPos({9, 0, 9}, true)) << "no way";
    EXPECT_TRUE(player->IsStanding()) << "he does not run on the spot";
    EXPECT_FALSE(player->CanArrived({50, 0, 0}));
    for (bool* allowed : {&player->CanBeControlledByInput, &player->CanBeControlledByInputFromNormalAttack}) {
        *allowed = false;
        player->PlayerMoveToDir({1, 0, 0});
        EXPECT_TRUE(player->IsStanding());
        *allowed = true;
    }
    player->PlayerMoveToDir({1, 0, 0});
    EXPECT_TRUE(player->IsRunning());
    player->Stand();

    // A silence stops him when it begins, as every state does that follows running. He can set off again at once, and
    // its end does not stop him.
    plain->path = {{30, 0, 0}};
    player->MoveToPos(plain->path[0], true);
    auto silence = engine::New<LimitParam>();
    // Holds last in milliseconds: WalksOn and the twelve frames take 1.7 seconds, so the silence
    // of one second ends while he walks.
    silence->keepTime = 1000;
    silence->iState = LimitParam::Silenced;
    player->Holds().EnterLimit(silence);
    EXPECT_FALSE(WalksOn());
    player->MoveToPos(plain->path[0], true);
    for (int i = 0; i < 12; ++i) Frame();
    EXPECT_EQ(silence->iState, LimitParam::None);
    EXPECT_TRUE(WalksOn());
}

TEST_F(PlayerMovement, ForcedMovementEndsWithFearOrDeath) {
    plain->path = {{30, 0, 0}};
    auto fear = engine::New<FearParam>();
    fear->keepTime = 1500;
    fear->iState = 1;
    player->Holds().EnterFear(fear);
    // After 1.2 seconds the fear has 0.3 left, so it ends within the half second of WalksOn: he
    // has still moved, and stands afterwards.
    for (int i = 0; i < 12; ++i) Frame();
    EXPECT_TRUE(WalksOn());
    EXPECT_TRUE(player->IsStanding());
    EXPECT_FALSE(WalksOn()) << "he does not slide along";

    auto stun = engine::New<DizzyParam>();
    stun->keepTime = 9;
    player->Holds().EnterStun(stun);
    player->MoveToPos(plain->path[0], false);
    EXPECT_TRUE(WalksOn()) << "something drags him";
    player->FallDead();
    EXPECT_FALSE(WalksOn());
}

TEST_F(PlayerMovement, DisplacedPlayerFindsNewPath) {
    plain->path = {{30, 0, 0}};
    player->MoveToPos(plain->path[0], true);
    Frame();
    player->SetPosition({0, 0, 5});
    // The new way leads along z first, so x = 0 with a growing z shows that he does not cut across
    // to the old one. Two steps of 0.5 don't reach its first corner, so the rest is still the
    // whole path.
    plain->path = {{0, 0, 9}, {30, 0, 0}};
    for (int i = 0; i < 2; ++i) Frame();
    EXPECT_EQ(player->GetRestPathPos(), plain->path);
    EXPECT_EQ(player->GetPosition().x, 0);
    EXPECT_GT(player->GetPosition().z, 5);
    plain->path = {{9, 0, 0}, {30, 0, 0}};
    // Plain doesn't look at the grid, and no area is given; the call only reports a change, after
    // which the next frame must ask for a path anew.
    SceneDataMgr::Instance().BlockArea(*body, {});
    Frame();
    EXPECT_EQ(player->GetRestPathPos(), plain->path) << "around a door that has closed";
    // No way leads on from there.
    player->SetPosition({0, 0, 50});
    plain->path = {};
    for (int i = 0; i < 2; ++i) Frame();
    EXPECT_FALSE(WalksOn());
    EXPECT_EQ(player->curActorState(), AS_STAND);
}

TEST_F(PlayerMovement, RootedPlayerStopsRunningToTarget) {
    auto* target = runtime.Create("target")->AddComponent<ActorObj>();
    target->SetPosition({30, 0, 0});
    player->m_SelectTargetObject = target;
    player->m_CancelMonsterTargetDis = 50;
    plain->path = {{30, 0, 0}};
    auto root = [&] {
        auto limit = engine::New<LimitParam>();
        limit->keepTime = 1000;
        limit->iState = LimitParam::Rooted;
        player->Holds().EnterLimit(limit);
    };
    const StateParameter attack(AS_RUN_TO_ATTACK, 1);
    player->RequestChangeState(attack);
    EXPECT_TRUE(WalksOn());
    root();
    EXPECT_FALSE(WalksOn());
    player->RequestChangeState(attack);
    EXPECT_FALSE(WalksOn());
    EXPECT_TRUE(player->IsStanding());
    // The root of one second has lasted for ten frames by now, and this one takes the player past
    // it. Nobody requests the attack again, so he must have kept an earlier request.
    Frame();
    EXPECT_TRUE(WalksOn()) << "he has not forgotten";
}

TEST_F(PlayerMovement, ReusedBodyForgetsPath) {
    Connect();
    plain->path = {{5, 0, 0}, {5, 0, 5}};
    player->MoveToPos({5, 0, 5}, true);
    Frame();
    EXPECT_THAT(TakeRequests(1), ElementsAre("0 0 to 5000 0"));
    // The body is switched off and on and goes through Init again. What was left of the old way
    // must neither move it nor send anything, not even a stop.
    body->SetActive(false);
    Frame();
    body->SetActive(true);
    player->Init(11, 11, role, "", false);
    Vec3 position = player->GetPosition();
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_EQ(player->GetPosition(), position);
    EXPECT_THAT(player->GetRestPathPos(), IsEmpty());
    EXPECT_TRUE(player->IsStanding());
    EXPECT_THAT(requests, IsEmpty());
}

}  // namespace
}  // namespace QEND
