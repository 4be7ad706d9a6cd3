// Taps in the world: the player walks there, or selects and attacks whom he has tapped.
#include "MovingFighters.h"
#include "actor/OtherPlayer.h"
#include "combat/AutoAIMgr.h"
#include "data/PlayerData.h"
#include "hud/JoyStickMgr.h"
#include "motion/EventTouchMono.h"
#include "motion/MoveController.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using engine::Vec3;

// Puts the main player on an open map and hands taps straight to EventTouchMono, so that no
// screen, camera or ray is needed. A tap names the object that was hit and the point on it; the
// object's tag and layer, set by AddObject or by the test, tell what it is. Then Play lets time
// pass.
class TouchInput : public MovingFighters {
protected:
    TouchInput() {
        // 50 by 50 cells of one unit, each zero and so walkable, which leaves x = 70 below off the
        // map.
        SceneDataMgr::Instance().SetGrid(Grid(GridFile(50, 50, 1, std::string(50 * 50, '\0'))));
        CoreEntry::gActorMgr()->MainPlayer = player;
        CoreEntry::gJoystickMgr()->SetIsShow(true);
        PlayerData::Instance().BaseAttr->SetSpeed(5);
    }
    engine::SceneObject& AddObject(const char* tag, const char* layer, Vec3 position) {
        auto* object = runtime.Create(tag);
        object->SetTag(tag);
        object->SetLayer(engine::LayerNumber(layer));
        object->GetTransform().SetPosition(position);
        return *object;
    }

    PlayerObj* player = Enter<PlayerObj>(1, AT_LOCAL_PLAYER, {10, 0, 10});
    EventTouchMono& touch = *CoreEntry::CoreRootObj()->AddComponent<EventTouchMono>();
};

TEST_F(TouchInput, GroundTapWalksPlayerThere) {
    engine::SceneObject& ground = AddObject("", "ground", {});
    touch.Tap(ground, {20, 0, 10});
    EXPECT_TRUE(player->IsRunning());
    EXPECT_TRUE(player->AutoPathFind());
    touch.Tap(ground, {10, 0, 20});
    EXPECT_TRUE(touch.cancelAuto) << "the first tap on the way only asks";
    // Half a second at speed 5 carries him about 2.5 units along x, so z still being 10 shows that
    // he keeps to his first way.
    Play(0.5);
    EXPECT_NEAR(player->GetPosition().z, 10, 0.1f);
    MulScenesPathFinder::Instance().IsUnderWay = true;
    touch.Tap(ground, {10, 0, 20});
    EXPECT_FALSE(MulScenesPathFinder::Instance().IsUnderWay) << "in the next map he would go on";
    Play(5);
    EXPECT_NEAR(player->GetPosition().z, 20, 0.01f);
    EXPECT_TRUE(player->IsStanding());
    touch.Tap(AddObject("", "wall", {}), {10, 0, 30});
    touch.Tap(ground, {70, 0, 20});
    EXPECT_TRUE(player->IsStanding()) << "nobody walks on walls, or off the map";
}

TEST_F(TouchInput, SecondTapAttacksMonstersNotPlayers) {
    ActorObj* monster = Enter(2, AT_MONSTER, {20, 0, 10});
    monster->Owner().SetTag("monster");
    touch.Tap(monster->Owner(), monster->GetPosition());
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    // The selection is set here, so the second tap finds its target selected whatever the first
    // one did.
    player->m_SelectTargetObject = monster;
    touch.Tap(monster->Owner(), monster->GetPosition());
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());

    // A tap on another player selects him, and a second one doesn't attack him. On his cart (AT_MECHANICS) the second
    // one does.
    for (ActorType type : {AT_REMOTE_PLAYER, AT_MECHANICS}) {
        // The monster above leaves the automatic fight on, which would hide what the taps here do.
        CoreEntry::gAutoAIMgr()->SetAutoFight(false);
        auto* other = Enter<OtherPlayer>(type, type, {20, 0, 20});
        // Both carry the monster's tag, so the different outcomes come from the type.
        other->Owner().SetTag("monster");
        touch.Tap(other->Owner(), other->GetPosition());
        EXPECT_EQ(player->m_SelectTargetObject, other);
        touch.Tap(other->Owner(), other->GetPosition());
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->AutoFight(), type == AT_MECHANICS);
    }
}

}  // namespace
}  // namespace QEND
