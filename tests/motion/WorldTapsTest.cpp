// Taps in the sample world: the player goes there, and does what is done there.
#include <gtest/gtest.h>

#include "actor/ActorCasts.h"
#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "combat/SkillMgr.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/object/RealSeconds.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/ui/Ui.h"
#include "hud/JoyStickMgr.h"
#include "motion/ActorState.h"
#include "motion/MulScenesPathFinder.h"
#include "motion/SceneDataMgr.h"
#include "motion/StateParameter.h"
#include "net/NetMsgDef.h"
#include "net/msg/Player.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/View.h"

namespace QEND {
namespace {

using engine::Vec2;
using engine::Vec3;

class WorldTaps : public testing::Test, protected SampleGame {
protected:
    // Without guests: their questions to the player lie over the world.
    WorldTaps() : SampleGame("t_guest = {}") {}
    void SetUp() override {
        Enter("Anna", 1);
        Until("the village", [this] { return role->hasLoadedMap; });
        sample::EnterMap(*world, *role, {1003, {40, 9}, 0});
        Until("the meadow", [this] { return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap(); });
        player = CoreEntry::gActorMgr()->MainPlayer;
    }

    // Returns the first one of this kind in the player's map that is alive and has no owner; with a `config`, only of
    // that one.
    sample::Thing& Find(EnEntType kind, int32_t config = 0) {
        for (sample::Thing& thing : role->map->things) {
            if (thing.kind == kind && !thing.owner && thing.isPresent && !thing.dead &&
                (config == 0 || thing.configId == config))
                return thing;
        }
        throw std::runtime_error("there is nobody of that kind");
    }
    void Wait(double seconds) {
        for (double end = runtime.Time().time + seconds; runtime.Time().time < end;) Step(0.05);
    }
    // Returns the point of the screen where a finger touches this place in the world; nothing when it is out of the
    // picture, or behind a panel.
    std::optional<Vec2> FindTouchPoint(const Vec3& position) {
        engine::Ref<engine::Camera> camera = CoreEntry::GetMainCamera();
        const Vec3 point = camera->WorldToScreen(position);
        const auto& device = engine::Shared<engine::Device>();
        const Vec2 finger{point.x, point.y};
        const bool inside = point.z > 0 && finger.x > 0 && finger.y > 0 &&
                            finger.x < static_cast<float>(device.screenWidth) &&
                            finger.y < static_cast<float>(device.screenHeight);
        return inside && engine::Shared<engine::Ui>().HitTest(finger).empty() ? std::optional(finger) : std::nullopt;
    }
    // Puts the player some steps away, so that the camera shows the place.
    void StandBefore(Vec2 position, float distance = 8) {
        for (float side : {0.0f, 2.0f, -2.0f, 4.0f, -4.0f}) {
            const Vec2 standPosition = position + Vec2{side, -distance};
            if (SceneDataMgr::Instance().IsBlocked({standPosition.x, 0, standPosition.y})) continue;
            sample::PlaceRole(*world, *role, standPosition);
            Wait(2);
            if (FindTouchPoint({position.x, 1, position.y})) return;
        }
        FAIL() << "nobody sees " << position.x << ' ' << position.y;
    }
    void Touch(const Vec3& position) {
        auto finger = FindTouchPoint(position);
        ASSERT_TRUE(finger);
        auto& input = engine::Shared<engine::Input>();
        input.ReportTouch(0, engine::TouchPhase::Began, *finger);
        Step(0.05);
        input.ReportTouch(0, engine::TouchPhase::Ended, *finger);
        Step(0.05);
    }
    static std::optional<engine::RayHit> CastRay(Vec2 finger) {
        return engine::Shared<engine::Physics>().Cast(CoreEntry::GetMainCamera()->ScreenRay(finger),
                                                      engine::Physics::unlimited);
    }
    // Touches a character. The player is moved first if somebody else stands in front of that one.
    void Touch(const ActorObj& actor) {
        for (float side : {0.0f, 3.0f, -3.0f, 5.0f, -5.0f}) {
            for (float height : {1.0f, 1.5f, 0.5f}) {
                const Vec3 position = actor.GetPosition() + Vec3{0, height, 0};
                const auto finger = FindTouchPoint(position);
                const auto hit = finger ? CastRay(*finger) : std::nullopt;
                if (hit && hit->collider->Owner().FindAbove<ActorObj>() == &actor) return Touch(position);
            }
            const Vec3 standPosition = actor.GetPosition() + Vec3{side, 0, -6};
            if (SceneDataMgr::Instance().IsBlocked(standPosition)) continue;
            sample::PlaceRole(*world, *role, {standPosition.x, standPosition.z});
            Wait(1);
        }
        FAIL() << "somebody always stands before it";
    }
    // Returns a place on the ground at this distance from the player that can be walked on and that nothing hides.
    Vec2 FindFreeGround(float distance) {
        for (int yaw = 90; yaw < 450; yaw += 30) {
            const Vec3 direction = engine::FromEuler({0, static_cast<float>(yaw), 0}) * engine::axis::Forward;
            const Vec3 position = player->GetPosition() + direction * distance;
            const auto finger = FindTouchPoint(position);
            if (!finger || SceneDataMgr::Instance().IsBlocked(position)) continue;
            const auto hit = CastRay(*finger);
            if (hit && engine::Distance(hit->point, position) < 0.5f) return {position.x, position.z};
        }
        throw std::runtime_error("there is no free ground");
    }
    float DistanceTo(Vec2 position) const {
        return std::hypot(player->GetPosition().x - position.x, player->GetPosition().z - position.y);
    }

    engine::Ref<PlayerObj> player;
};

TEST_F(WorldTaps, LeadToGroundNpcsPlantsAndEnemies) {
    // A touch on the ground.
    const Vec2 from = role->place.at, ground = from + Vec2{2, 4};
    Wait(2);
    Touch({ground.x, 0, ground.y});
    EXPECT_TRUE(player->IsRunning());
    Wait(3);
    EXPECT_LT(DistanceTo(ground), 0.75f);
    EXPECT_TRUE(player->IsStanding());
    // A touch on the ground where a finger could also take the joystick.
    const auto besideStick = CastRay({400, 60});
    ASSERT_TRUE(besideStick);
    Touch(besideStick->point);
    Wait(3);
    EXPECT_LT(DistanceTo({besideStick->point.x, besideStick->point.z}), 0.75f);

    // A touch on an NPC who talks.
    const Vec2 npc = Find(EnEntType_NPC).place.at;
    constexpr const char* talk = "NPCCommonTkPanel";
    StandBefore(npc);
    Touch({npc.x, 1, npc.y});
    player->MoveToPos({npc.x + 2, 0, npc.y - 2}, true);  // she changes her mind
    Until("the end of the other way", [&] { return player->IsStanding(); });
    Wait(1);
    EXPECT_FALSE(CoreEntry::gMainPanelMgr()->IsShow(talk));
    StandBefore(npc);
    Touch({npc.x, 1, npc.y});
    Until("the end of the way", [&] { return player->IsStanding(); });
    EXPECT_LT(DistanceTo(npc), 4.3f);
    Until("the talk", [&] { return CoreEntry::gMainPanelMgr()->IsShow(talk); });
    Tap(talk, "Shade");
    Until("the way back", [&] { return CoreEntry::gMainPanelMgr()->IsShow("UIMain"); });
    StandBefore(npc);
    Touch({npc.x, 1, npc.y});
    ActorObj* walker = CoreEntry::gActorMgr()->GetActorByServerID(Find(EnEntType_NPC).id);
    walker->SetPosition(npc.x + 7, npc.y);
    Until("the talk with one who has walked on", [&] { return CoreEntry::gMainPanelMgr()->IsShow(talk); });
    Tap(talk, "Shade");
    Until("the way back", [&] { return CoreEntry::gMainPanelMgr()->IsShow("UIMain"); });

    // A touch on a plant that can be gathered.
    const Vec2 herb = Find(EnEntType_GatherObj).place.at;
    auto herbs = [&] { return std::ranges::count(role->items, 4, &sample::Item::id); };
    EXPECT_EQ(herbs(), 0);
    StandBefore(herb);
    Touch({herb.x, 0.5f, herb.y});
    Wait(6);
    EXPECT_EQ(herbs(), 1);

    // The first touch on an enemy selects it, and the next one attacks it.
    sample::Thing& enemy = Find(EnEntType_Monster);
    const int64_t id = enemy.id;
    auto stopThing = [](sample::Thing& thing) {
        sample::StopAt(thing, thing.place.at);
        sample::SetAttributes(thing, {{eaSpeed, 0}});
    };
    stopThing(enemy);
    sample::SetAttributes(enemy, {{eaMaxHp, 1e6}, {eaHp, 1e6}});
    for (sample::Thing& other : role->map->things) {
        // Nobody stands before it, not even her own pet.
        if (other.owner == role->id)
            stopThing(other);
        else if (other.monster && other.id != id)
            other.staysUntil = 0;
    }
    StandBefore(enemy.place.at, 6);
    ActorObj* monster = CoreEntry::gActorMgr()->GetActorByServerID(id);
    ASSERT_TRUE(monster);
    const auto stick = CoreEntry::gJoystickMgr();
    stick->SetIsShow(false);  // only the ground asks for it
    Touch(*monster);
    EXPECT_EQ(player->m_SelectTargetObject, monster);
    CoreEntry::gAutoAIMgr()->SetPaused(AutoAIMgr::Film, true);
    Touch(*monster);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    CoreEntry::gAutoAIMgr()->SetPaused(AutoAIMgr::Film, false);
    stick->SetIsShow(true);
    Touch(*monster);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    const int64_t before = monster->curHp();
    Wait(4);
    monster = CoreEntry::gActorMgr()->GetActorByServerID(id);
    EXPECT_TRUE(!monster || monster->curHp() < before);

    // A tap on the ground doesn't end the automatic fight, but the player walks there first.
    const Vec2 freeGround = FindFreeGround(3);
    Touch({freeGround.x, 0, freeGround.y});
    Until(
        "the place", [&] { return DistanceTo(freeGround) < 1; }, 300);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_THAT(log.TakeErrors(), testing::IsEmpty());
}

// A player who touches an NPC beside him stays there and talks, though he was about to run to an enemy farther away.
TEST_F(WorldTaps, TalkingCancelsRunToEnemy) {
    const Vec2 npc = Find(EnEntType_NPC).place.at;
    StandBefore(npc, 3);
    sample::Thing& enemy = Find(EnEntType_Monster);
    sample::StopAt(enemy, npc + Vec2{0, -15});
    sample::SetAttributes(enemy, {{eaSpeed, 0}, {eaMaxHp, 1e6}, {eaHp, 1e6}});
    ActorObj* monster = nullptr;
    Until("the enemy", [&] { return (monster = CoreEntry::gActorMgr()->GetActorByServerID(enemy.id)) != nullptr; });
    player->SelectTarget(monster);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    player->RequestChangeState(StateParameter(AS_RUN_TO_ATTACK, 3000001));
    ASSERT_TRUE(player->Casts().RunsToAttack);
    MulScenesPathFinder::Instance().IsUnderWay = true;
    Touch({npc.x, 1, npc.y});
    Wait(3);
    EXPECT_TRUE(CoreEntry::gMainPanelMgr()->IsShow("NPCCommonTkPanel"));
    EXPECT_LT(DistanceTo(npc), 4.3f);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight()) << "as after a touch from afar";
    EXPECT_FALSE(MulScenesPathFinder::Instance().IsUnderWay);
}

// A player whom a script leads goes his own way again with the first thing that he does, or that happens to him.
TEST_F(WorldTaps, AnyActionEndsScriptedWalk) {
    const Vec3 start = player->GetPosition(), ground = start + Vec3{2, 0, 4}, ahead = engine::axis::Forward;
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"a touch", [&] { Touch(ground); }},
        {"the stick", [&] { player->PlayerMoveToDir(ahead); }},
        {"a blow", [&] { player->ChangeState(AS_ATTACK); }},
        {"the script's word", [&] { player->SetScriptedWalk(false); }},
        {"his fall", [&] { player->FallDead(); }},
    };
    Wait(2);
    player->MoveToPos(start + ahead * 9, true);  // that way is over as well
    for (const auto& [name, interrupt] : interruptions) {
        SCOPED_TRACE(name);
        player->NavigateTo(start + Vec3{8, 0, 0});
        player->ReqirueCanNotBeControlledByInput();
        player->PlayerMoveToDir(ahead);
        player->ReleaseCanNotBeControlledByInput();
        Wait(0.5);
        EXPECT_GT(player->GetPosition().x, start.x + 2) << "a locked stick leaves him to the script";
        interrupt();
        Wait(0.1);
        player->PlayerStopMove();
        Wait(2);
        EXPECT_LT(player->GetPosition().x, start.x + 6);
        EXPECT_FALSE(player->NavGate());
        EXPECT_LT(DistanceTo(role->place.at), 0.3f) << "the server has him there, too";
        sample::PlaceRole(*world, *role, {start.x, start.z});
        Wait(1);
    }
}

// When a monster bites the player, the game strikes back for him if he has just touched a window, but not if he has
// touched the world.
TEST_F(WorldTaps, WindowTouchesKeepAutomaticDefence) {
    const auto autoFight = CoreEntry::gAutoAIMgr();
    Until("somebody who bites", [] { return !CoreEntry::gActorMgr()->GetAllMonsterActors().empty(); });
    const engine::Ref<ActorObj> wolf = CoreEntry::gActorMgr()->GetAllMonsterActors().front();
    auto& input = engine::Shared<engine::Input>();
    for (bool window : {false, true}) {
        if (window) MainPanelMgr::Instance()->ShowDialog("UIBag", true, 0);
        for (int touches = 0; touches < 4; ++touches) {
            for (auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
                input.ReportTouch(0, phase, window ? Vec2{500, 300} : Vec2{640, 700});
                Step(0.05);
            }
            engine::SkipRealTime(2);
        }
        auto bite = CoreEntry::gSkillMgr()->NewDamage(3000001, wolf.Get(), player.Get());
        bite->Damage = 1;
        CoreEntry::gSkillMgr()->OnSkillDamage(bite);
        EXPECT_EQ(autoFight->StrikesBack(), window);
    }
    // If he dies all the same, the advice appears in front of the window.
    MsgData_sObjDeadInfo death;
    death.ID = role->id;
    death.ObjectType = EnEntType_Player;
    role->client->Send(NetMsgDef::S_OBJDEAD, death);
    Until(
        "the advice", [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); }, 300);
}

}  // namespace
}  // namespace QEND
