// Things that makers of maps place: doors, lifts, fog, traps, explosions, the countdown of dungeons.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/PlayerObj.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "data/DungeonMgr.h"
#include "data/RaiseEvent.h"
#include "engine/physics/BoxCollider.h"
#include "fx/RenderManager.h"
#include "motion/MoveDispatcher.h"
#include "motion/ServerMoveAgent.h"
#include "motion/WalkGrid.h"
#include "net/msg/SceneObject.h"
#include "res/PackedContent.h"
#include "scene/Door.h"
#include "scene/DungeonMono.h"
#include "scene/FogDoor.h"
#include "scene/Lift.h"
#include "scene/SpawnMarks.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Vec3;

// Builds small maps from a few objects, lets time pass in steps of 0.05 seconds, and checks where
// things and players have got to. The tests place actors directly or raise the messages by which
// the server reports the moves of others, with places in thousandths. Much of the state lies in
// shared managers: the walk grid in SceneDataMgr, the actors and the main player in the actor
// manager. Objects therefore have to be registered there before the time in which they should
// matter.
class MapObjects : public PackedContent {
protected:
    MapObjects() {
        AddGameTypes(runtime.Types());
        Pack({{"Lua/main.lua", ""}});
    }
    // Run(0) takes no step at all, which the fog test uses to go on without a pause.
    void Run(double seconds) {
        for (; seconds > 0; seconds -= 0.05) runtime.Step(0.05);
    }
    template <class T>
    T* Add(const char* name) {
        return runtime.Create(name)->AddComponent<T>();
    }
};

// The grid has 10 by 10 free cells of size 1. The door's box of 6 by 1 around (5, 5) covers x from
// 2 to 8 and z from 4.5 to 5.5, so (2.5, 5) near its end is blocked and (2.5, 7) is free.
TEST_F(MapObjects, DoorBlocksPathUntilOpened) {
    SceneDataMgr& ground = SceneDataMgr::Instance();
    ground.SetGrid(Grid(GridFile(10, 10, 1, std::string(100, '\0'))));
    auto* door = Add<Door>("door");
    door->GetTransform().SetPosition({5, 0, 5});
    door->Owner().AddComponent<engine::BoxCollider>()->SetSize({6, 3, 1});
    auto blocksOnlyDoorArea = [&] { return ground.IsBlocked({2.5f, 0, 5}) && !ground.IsBlocked({2.5f, 0, 7}); };
    Run(0.1);
    EXPECT_TRUE(blocksOnlyDoorArea());
    // No step runs between the new grid and the check, so the door's area has to be blocked in it
    // at once.
    ground.SetGrid(Grid(GridFile(10, 10, 1, std::string(100, '\0'))));  // the ground may come later than its doors
    EXPECT_TRUE(blocksOnlyDoorArea());
    auto* obstacle = door->Owner().FindBelow<engine::NavigationObstacle>(true);
    ASSERT_TRUE(obstacle);
    EXPECT_TRUE(obstacle->carving);
    EXPECT_FALSE(door->IsOpen());
    door->Open();
    EXPECT_TRUE(door->IsOpen());
    // The grid and the obstacle for navigation have to open together, or one kind of path finding
    // would still go round the door.
    EXPECT_FALSE(obstacle->carving || ground.IsBlocked({2.5f, 0, 5}));
    door->Close();
    EXPECT_FALSE(door->IsOpen());
    door->isUsed = false;
    // Switching the object off and on makes the door set itself up again, now with isUsed false.
    door->Owner().SetActive(false);
    door->Owner().SetActive(true);
    EXPECT_TRUE(door->IsOpen());  // one that is not used never closes
}

TEST_F(MapObjects, RotatedDoorBlocksOnlyItsOwnArea) {
    SceneDataMgr& ground = SceneDataMgr::Instance();
    ground.SetGrid(Grid(GridFile(10, 10, 0.5f, std::string(400, '\0'))));
    auto* door = Add<Door>("door");
    door->GetTransform().SetPosition({5, 0, 5});
    door->GetTransform().SetAngles({0, 45, 0});
    door->Owner().AddComponent<engine::BoxCollider>()->SetSize({6, 3, 1});
    Run(0.1);
    // Places along the door and across it.
    for (float at : {-1.9f, -1.0f, 0.0f, 1.0f, 1.9f}) EXPECT_TRUE(ground.IsBlocked({5 + at, 0, 5 - at})) << at;
    for (float at : {-1.5f, 1.5f}) EXPECT_FALSE(ground.IsBlocked({5 + at, 0, 5 + at})) << at;
}

TEST_F(MapObjects, FogChangesWhenPlayerPassesDoor) {
    auto* fog = Add<RenderManager>("fog");
    fog->Owner().SetTag("fogManager");
    fog->far = 100;
    auto* door = Add<FogDoor>("fog door");
    door->far = 20;
    door->Owner().AddComponent<engine::BoxCollider>()->SetSize({6, 4, 1});
    auto* player = Add<PlayerObj>("visitor");
    // Goes to z in ten small steps from wherever the player stands, then waits and returns how far
    // one can see. It sets the main player each time because the variable is given another body
    // later.
    auto walk = [&](float z, double seconds = 4) {
        CoreEntry::gActorMgr()->MainPlayer = player;
        const float from = player->GetPosition().z;
        for (float progress = 0.1f; progress < 1.05f; progress += 0.1f) {
            player->GetTransform().SetPosition({0, 0, std::lerp(from, z, progress)});
            Run(0.1);
        }
        Run(seconds);
        return fog->far;
    };
    walk(-3);
    // Half a second after the walk the view is on its way from 100 to 20, and 60 is the middle.
    EXPECT_NEAR(walk(3, 0.5), 60, 10);
    EXPECT_FLOAT_EQ(walk(-3), 100) << "back again before it has changed";
    // The door's box reaches from z -0.5 to 0.5, so he stops inside it and leaves on the side
    // where he came in.
    walk(0.2f);
    EXPECT_FLOAT_EQ(walk(-3), 100) << "he turns round in it";
    EXPECT_FLOAT_EQ(walk(3), 20);
    // In new clothes he has another body.
    player = Add<PlayerObj>("visitor");
    // The new body never walked through the door. It is placed on the inner side, and the fog has
    // to stay as it was.
    player->GetTransform().SetPosition({0, 0, 3});
    EXPECT_FLOAT_EQ(walk(4), 20);
    // A player who falls behind the door, and gets up where the map begins, is outside again.
    player->GetTransform().SetPosition({0, 0, -30});
    Run(3);
    EXPECT_FLOAT_EQ(fog->far, 100);

    // A second one right behind it, while the air still changes for the first.
    auto* secondDoor = Add<FogDoor>("next fog door");
    // The second door covers z from 3.5 to 4.5. He reaches it while the view is still changing to
    // 20, so its outer side must take the first door's target and not a value on the way. On the
    // way back the view is 20 between the doors and 100 outside.
    secondDoor->far = 60;
    secondDoor->GetTransform().SetPosition({0, 0, 4});
    secondDoor->Owner().AddComponent<engine::BoxCollider>()->SetSize({6, 4, 1});
    walk(-3);
    walk(2, 0);
    EXPECT_FLOAT_EQ(walk(6), 60);
    EXPECT_FLOAT_EQ(walk(2), 20);
    EXPECT_FLOAT_EQ(walk(-3), 100);
}

// Walks along the axes of the map through a door that is turned by 40 degrees, so each path
// crosses it at a slant. The first path leads in, the second out. The jump from the end of one to
// the start of the next stays on the same side of the door and changes nothing.
TEST_F(MapObjects, RotatedFogDoorChangesFog) {
    auto* fog = Add<RenderManager>("fog");
    fog->Owner().SetTag("fogManager");
    fog->far = 100;
    auto* door = Add<FogDoor>("fog door");
    door->far = 20;
    door->GetTransform().SetPosition({50, 0, 50});
    door->GetTransform().SetAngles({0, 40, 0});
    door->Owner().AddComponent<engine::BoxCollider>()->SetSize({8, 4, 1});
    auto* player = Add<PlayerObj>("visitor");
    CoreEntry::gActorMgr()->MainPlayer = player;
    // Walks the player straight through the door, and returns how far he can see afterwards.
    auto walk = [&](const Vec3& from, const Vec3& to) {
        // Each step covers 0.4, less than the door's thickness of 1, so the player isn't carried
        // over the door in one jump.
        for (float progress = 0; progress < 1.02f; progress += 0.05f) {
            player->GetTransform().SetPosition(Vec3{50, 0, 50} + engine::Lerp(from, to, progress));
            Run(0.05);
        }
        Run(3);
        return fog->far;
    };
    for (float aside : {-2.0f, 0.0f, 2.0f}) {
        EXPECT_FLOAT_EQ(walk({-4, 0, aside}, {4, 0, aside}), 20) << aside;
        EXPECT_FLOAT_EQ(walk({aside, 0, 4}, {aside, 0, -4}), 100) << aside;
    }
}

TEST_F(MapObjects, LoopingLiftCarriesAllRidersBothWays) {
    const auto [floor, elevator] = AddLift(runtime);
    elevator->m_fTime = 2;
    elevator->m_fStartDelayTime = 0.5f;
    elevator->m_bLoop = true;
    elevator->m_fLoopStopTime = 1;
    // The curve gives the height over the course of a ride: 4 halfway and 3 at the end. With the
    // delay of 0.5 and the ride of 2 seconds, the lift is up after 2.5 seconds, stands for 1, and
    // then starts back.
    elevator->m_ElevatorYCurve = engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, 0}, {0.5f, 4}, {1, 3}});
    std::vector<ActorObj*> riders;
    // Ids count up from 1 in the order of the list, so riders[1] has id 2. The reports further
    // down find him by it.
    auto addRider = [&](auto* actor, Vec3 at) {
        actor->ServerID = static_cast<int64_t>(riders.size()) + 1;
        actor->GetTransform().SetPosition(at);
        CoreEntry::gActorMgr()->AddActorObj(actor);
        riders.push_back(actor);
    };
    addRider(Add<PlayerObj>("own"), {1, 0.1f, 0});
    CoreEntry::gActorMgr()->MainPlayer = static_cast<PlayerObj*>(riders[0]);
    Run(0.7);  // it is on its way already
    // The lift is already moving, so his height is taken from the floor at this moment.
    addRider(Add<OtherPlayer>("other"), {-1, floor->GetTransform().Position().y + 0.1f, 0});
    Run(1.9);
    // By now 2.6 seconds have passed and the lift is above, so this player stands on the ground
    // under it.
    addRider(Add<OtherPlayer>("below"), {0, 0, 1});
    float lowest = 9;
    for (const auto* rider : {riders[0], riders[1]}) EXPECT_NEAR(rider->GetPosition().y, 3.1f, 0.2f);
    Run(1);
    // Covers about the first half of the way back. The curve runs in reverse, so the lift first
    // rises from 3 to 4 again; on a straight way down the rider would soon be below 3.
    for (int i = 0; i < 20; ++i) {
        Run(0.05);
        lowest = std::min(lowest, riders[0]->GetPosition().y);
    }
    EXPECT_GT(lowest, 3) << "it leads back the way it came, above the upper floor";
    Run(1.4);
    for (const auto* rider : {riders[0], riders[1]}) EXPECT_NEAR(rider->GetPosition().y, 0.1f, 0.2f);
    EXPECT_NEAR(riders[2]->GetPosition().y, 0.1f, 0.01f) << "he stands on what has landed where he was";

    // The lift waits below, also for somebody who is about to step on it, and comes up for a player who wants to go
    // down.
    auto height = [&] { return floor->GetTransform().Position().y; };
    // With everybody far away the lift can come to rest below before the next part.
    for (auto* rider : riders) rider->GetTransform().SetPosition({0, 0, 50});
    Run(20);
    EXPECT_NEAR(height(), 0, 0.01f);
    riders[0]->GetTransform().SetPosition({0, 0.1f, 0});
    // At 2.5 from the middle he isn't on the lift yet but is near enough to hold it. It stays for
    // the 2 seconds, four times its delay, and leaves once he stands on it.
    riders[1]->GetTransform().SetPosition({0, 0, 2.5f});
    Run(2);
    EXPECT_NEAR(height(), 0, 0.01f) << "somebody is about to step on it";
    riders[1]->GetTransform().SetPosition({0, 0.1f, 1});
    Run(2.5);
    EXPECT_NEAR(riders[1]->GetPosition().y, 3.1f, 0.2f);
    riders[1]->GetTransform().SetPosition({0, 3, 30});
    riders[0]->GetTransform().SetPosition({0, 3, 1.5f});
    Run(20);
    riders[0]->GetTransform().SetPosition({0, 3, 30});
    Run(20);
    EXPECT_NEAR(height(), 0, 0.01f);
    // Delay and ride take 2.5 seconds, so after 3 the lift has arrived above and is still in its
    // stop of 1 second.
    riders[0]->GetTransform().SetPosition({0, 3, 1.5f});
    Run(3);
    EXPECT_NEAR(height(), 3, 0.01f);
    riders[0]->GetTransform().SetPosition({0, 3, 30});
    Run(20);

    // When a friend rides, his own game says so, with a walk that ends where it begins. His steps may come later.
    auto reportFriendWalk = [&](int32_t to) {
        // The start stays at 0, so 1000 is a real walk and leaves the lift where it is, while 0 is
        // a walk on the spot and tells that he rides.
        auto move = engine::New<MsgData_sOtherMoveTo>();
        move->RoleID = riders[1]->ServerID;
        move->DestX = to;
        RaiseEvent(GE_OTHER_MOVE_TO, *move);
        Run(0.5);
    };
    // In this game he still stands 12 away. The report alone has to start the lift and bring him
    // onto it.
    riders[1]->GetTransform().SetPosition({0, 0, 12});
    reportFriendWalk(1000);
    EXPECT_NEAR(height(), 0, 0.01f);
    reportFriendWalk(0);
    Run(2);
    EXPECT_NEAR(riders[1]->GetPosition().y, 3.1f, 0.2f);
}

// A lift that doesn't come back waits for the player himself, not for others: each game has its own.
TEST_F(MapObjects, LiftWithoutReturnWaitsForMainPlayer) {
    const auto [floor, elevator] = AddLift(runtime);
    elevator->m_fTime = 2;
    elevator->m_ElevatorYCurve = engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, 0}, {1, 6}});
    auto addActor = [&](ActorObj* actor, int64_t id, Vec3 at) {
        actor->ServerID = id;
        actor->GetTransform().SetPosition(at);
        CoreEntry::gActorMgr()->AddActorObj(actor);
        return actor;
    };
    auto* mainPlayer = Add<PlayerObj>("own");
    // The main player is far away at first, so nothing but the reports of others could start the
    // lift.
    addActor(mainPlayer, 1, {0, 0, 30});
    CoreEntry::gActorMgr()->MainPlayer = mainPlayer;
    ActorObj* rider = addActor(Add<OtherPlayer>("rider"), 2, {0, 0.1f, 0});
    ActorObj* above = addActor(Add<OtherPlayer>("above"), 3, {3, 6, 0});
    auto reportRide = [](const ActorObj& actor) {
        auto move = engine::New<MsgData_sOtherMoveTo>();
        move->RoleID = actor.ServerID;
        // Start and end are the same place, the form in which another player's game reports a
        // ride.
        move->SrcX = move->DestX = static_cast<int32_t>(actor.GetPosition().x * 1000);
        RaiseEvent(GE_OTHER_MOVE_TO, *move);
    };
    for (ActorObj* actor : {above, rider}) {
        reportRide(*actor);
        // A ride takes 2 seconds and this lift doesn't return by itself, so after 9 seconds a
        // wrong start would show in its height.
        Run(9);
        EXPECT_NEAR(floor->GetTransform().Position().y, 0, 0.01f);
    }
    // Both players ride together when both stand on the lift.
    mainPlayer->GetTransform().SetPosition({0, 0.1f, 1});
    // The main player's own presence sets the lift going. The report of the other arrives a little
    // later and must still take him along.
    Run(0.2);
    reportRide(*rider);
    Run(2.2);
    for (const ActorObj* actor : {static_cast<ActorObj*>(mainPlayer), rider})
        EXPECT_NEAR(actor->GetPosition().y, 6.1f, 0.2f);
}

// A friend who steps aside on a moving lift stays on it, though it has left the place that his game reports.
TEST_F(MapObjects, OtherPlayerStaysOnMovingLift) {
    // The dispatcher has to listen before the first report, and the rider needs an initialised
    // agent, which carries out the moves that it passes on.
    MoveDispatcher::Instance().Init();
    const auto [floor, elevator] = AddLift(runtime);
    elevator->m_fTime = 4;
    elevator->m_fRadius = 2;
    // The lift moves 20 along z in 4 seconds, so a reported place soon lies behind it.
    elevator->m_ElevatorZCurve = engine::New<engine::Curve>(std::vector<engine::CurveKey>{{0, 0}, {1, 20}});
    auto* rider = Add<OtherPlayer>("other");
    rider->ServerID = 7;
    rider->m_move = rider->Owner().GetOrAddComponent<ServerMoveAgent>();
    rider->m_move->DoInit(rider);
    rider->GetTransform().SetPosition({0, 0.1f, 0});
    CoreEntry::gActorMgr()->AddActorObj(rider);
    Run(0.1);
    // Starts the lift by hand, so this test doesn't depend on who is waiting.
    elevator->Open();
    auto move = engine::New<MsgData_sOtherMoveTo>();
    move->RoleID = rider->ServerID;
    RaiseEvent(GE_OTHER_MOVE_TO, *move);  // that he rides
    Run(2);
    auto offsetFromLift = [&] { return rider->GetPosition().z - floor->GetTransform().Position().z; };
    // He is carried and doesn't walk after the lift: he keeps his place on it and still counts as
    // standing.
    ASSERT_NEAR(offsetFromLift(), 0, 0.1f);
    EXPECT_TRUE(rider->IsStanding());
    // A step of 0.8 to the side, reported at z 7 to 7.5, which the moving lift has passed. Within
    // its radius of 2 he is still aboard, so his z has to follow the lift and not the report.
    move->SrcY = move->DestY = 7000;
    move->DestX = 800;
    RaiseEvent(GE_OTHER_MOVE_TO, *move);
    Run(0.4);
    auto stop = engine::New<MsgData_sOtherMoveStop>();
    stop->RoleID = rider->ServerID;
    stop->StopX = 800;
    stop->StopY = 7500;
    RaiseEvent(GE_OTHER_MOVE_STOP, *stop);
    Run(2);
    EXPECT_NEAR(offsetFromLift(), 0, 0.1f);
    // Where the lift has landed, the places that his game reports count again.
    stop->StopY = 21000;
    RaiseEvent(GE_OTHER_MOVE_STOP, *stop);
    Run(2);
    EXPECT_NEAR(rider->GetPosition().z, 21, 0.1f);

    // A player who stands beside the place that the lift has left isn't taken along.
    auto* bystander = Add<OtherPlayer>("late");
    bystander->ServerID = 8;
    // The place is 2.3 from where the lift started, beyond its radius of 2, and the lift itself is
    // at z 20. His report on the spot must therefore not pull him there.
    bystander->GetTransform().SetPosition({0, 0, -2.3f});
    CoreEntry::gActorMgr()->AddActorObj(bystander);
    move->RoleID = bystander->ServerID;
    move->SrcX = move->DestX = 0;
    move->SrcY = move->DestY = -2300;
    RaiseEvent(GE_OTHER_MOVE_TO, *move);
    Run(0.2);
    EXPECT_NEAR(bystander->GetPosition().z, -2.3f, 0.01f);

    // A player who jumps off as the lift leaves stays behind.
    rider->GetTransform().SetPosition({0, 0.1f, 20});
    // Sends the lift back the other way.
    elevator->m_iUp = -1;
    elevator->Open();
    Run(0.4);
    // This stop lies 5 to the side, well outside the radius, unlike the 0.8 before. It means that
    // he has left the lift, so he goes to that place and isn't carried on.
    stop->StopX = 5000;
    stop->StopY = 20000;
    RaiseEvent(GE_OTHER_MOVE_STOP, *stop);
    Run(3);
    EXPECT_NEAR(rider->GetPosition().x, 5, 0.1f);
}

TEST_F(MapObjects, DungeonStartsAfterCountdown) {
    std::vector<int32_t> secondsLeft;
    CoreEntry::gEventMgr()->AddListener(GE_CC_DungeonStartTimeDown, [&](GameEvent, EventParameter* parameter) {
        secondsLeft.push_back(parameter->intParameter);
    });
    // Has to be set before the dungeon is added, as it asks for the countdown. The second dungeon
    // comes without setting it again and counts nothing.
    DungeonMgr::Instance().bLoadFirstUI = true;
    auto* dungeon = Add<DungeonMono>("dungeon");
    Run(2.5);
    EXPECT_FALSE(dungeon->bStart);
    Run(2.5);
    // The 0 is announced too, and the dungeon has started by then, while after the first 2.5
    // seconds it had not.
    EXPECT_THAT(secondsLeft, testing::ElementsAre(3, 2, 1, 0));
    EXPECT_TRUE(dungeon->bStart);
    secondsLeft.clear();
    Add<DungeonMono>("the next one");  // without a new fight
    Run(2);
    EXPECT_TRUE(secondsLeft.empty());
}

TEST_F(MapObjects, SelectedSpawnZoneShowsItsArea) {
    auto* mark = Add<SpawnZone>("zone");
    auto* zone = mark->Owner().AddComponent<RectangleZone>();
    // The mark hands its corner on to the zone beside it on the same object. Both this field and
    // the selection are set directly, so the mark has to look at them as time passes.
    mark->maximumPos = {4, 0, 6};
    Run(0.1);
    EXPECT_FALSE(zone->IsShown());
    mark->selectInEditor = true;
    Run(0.1);
    EXPECT_TRUE(zone->IsShown());
    EXPECT_EQ(zone->maxPoint, (Vec3{4, 0, 6}));
}

}  // namespace
}  // namespace QEND
