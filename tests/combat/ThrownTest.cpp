// A monster that is thrown, pulled or carried is let go when it dies or leaves, and when the server has put it
// elsewhere.
#include "Fighters.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ObjectPoolManager.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "motion/ActorState.h"
#include "motion/GravityMotionBase.h"
#include "motion/MoveDispatcher.h"
#include "motion/SceneDataMgr.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using engine::Vec3;

// Starts each kind of forced movement, interrupts it halfway in a different way per test, and
// checks where the monster comes to rest. The constructor prepares the skills, a ground to land on
// and a walk grid; `Throw` then enters a monster and returns while the movement is still going on.
// The test acts on that monster, lets time pass and recycles it before the next kind. `last` grows
// with each monster, so no server id is used twice in a test.
class ThrownMonsters : public Fighters {
protected:
    ThrownMonsters() {
        const std::string cell = R"({"components": [{"class": ")",
                          skill = R"(<skill prefabPath="Skill/SkillBase" skillID=)";
        // Skills 1 and 2 share this ending and differ only in their prefab, and so in the cell
        // that moves the monster.
        const std::string near =
            R"( hitTime="0.1" type="1"><fun angle="360" radius="6" offDistance="2"/></damage></skill>)";
        Begin(skill + R"("1"><damage prefabPath="Skill/Focus")" + near + skill +
                  R"("2"><damage prefabPath="Skill/Over")" + near + skill +
                  R"("3"><fireFlyAttack flySpeed="0.6" flyTime="1.5" firePosObj="E_Spine" fireTime="0"
                  neerDistance="0" bThroughFlag="1" prefabPath="Skill/FireflyCell"><bullet prefab="Skill/Net" num="1" angle="0"
                  bTakeAwayTarget="1" bCanNotMoveWhenTakenAway="1"/></fireFlyAttack></skill>)",
              "",
              {{"Skill/Focus.template", cell + "FocusAttackCell\"}]}"},
               {"Skill/Over.template", cell + "ThrowCell\"}]}"},
               {"Skill/Net.template",
                cell + R"(SphereCollider", "isTrigger": true, "radius": 0.9}, {"class": "Bullet"}]})"}});
        auto* ground = runtime.Create("ground");
        ground->SetLayer(engine::LayerNumber("ground"));
        // The box is 1 high with its centre at -0.5, so its top lies at y = 0, the height at which
        // `DeathEndsThrowOnGround` expects the body.
        ground->GetTransform().SetPosition({0, -0.5f, 0});
        ground->AddComponent<engine::BoxCollider>()->SetSize({400, 1, 400});
        SceneDataMgr::Instance().SetGrid(Grid(GridFile(64, 64, 1, std::string(64 * 64, '\0'))));
        player->SetPosition(Vec3{30, 0, 30});
        player->m_CancelMonsterTargetDis = 40;
        CoreEntry::gObjPoolMgr()->PushToPool(11, 10);
        Play(0.05);
    }
    engine::Ref<MonsterObj> Throw(int32_t skill) {
        const engine::Ref<MonsterObj> monster = Enter(++last, {30, 0, 33});
        // The monster starts three units in front of the player. Kinds 1 to 3 are cast as skills;
        // 4 has no skill and starts the motion in the air directly.
        if (skill == 4) {
            monster->ForcedMotion().AirMotion->StartHitToSky(4, 80);
        } else {
            // The net is cast without a selected target, so the player has to face the monster for
            // it to be caught.
            player->GetTransform().LookAt(monster->GetPosition());
            player->m_SelectTargetObject = skill == 3 ? nullptr : monster.Get();
            Cast(skill);
        }
        // The net must first fly to the monster, and 0.9 seconds leave it within its `flyTime` of
        // 1.5. The skills that hit at 0.1 seconds are well under way after 0.25.
        Play(skill == 3 ? 0.9 : 0.25);
        // A throw that never began would let the tests below pass without showing anything.
        EXPECT_NE(monster->GetPosition(), (Vec3{30, 0, 33})) << skill;
        return monster;
    }

    static constexpr int32_t throwKinds[] = {1, 2, 3, 4};  // pulled, thrown over the player, in a net, up in the air
    const Vec3 elsewhere{50, 0, 50};
    int64_t last = 10;
};

TEST_F(ThrownMonsters, ServerPlacementEndsThrow) {
    for (int32_t throwKind : throwKinds) {
        const auto monster = Throw(throwKind);
        MoveDispatcher::Instance().PutAtServerPosition(*monster, {elsewhere.x, elsewhere.z});
        // Longer than the net's whole flight, so a movement still in force would have carried the
        // monster off by now.
        Play(3);
        EXPECT_LT(engine::Distance(monster->GetPosition(), elsewhere), 0.02f) << throwKind;
        EXPECT_TRUE(monster->IsStanding()) << throwKind;
        monster->RecycleObj();
    }
}

TEST_F(ThrownMonsters, ReusedBodyDoesNotContinueThrow) {
    for (int32_t throwKind : throwKinds) {
        const auto monster = Throw(throwKind);
        // Kept only to compare addresses, since the monster gives its body back on the next line.
        const auto* body = &monster->Owner();
        monster->RecycleObj();
        const engine::Ref<MonsterObj> next = Enter(++last, elsewhere);
        // With a different body the rest would prove nothing, so the test stops here.
        ASSERT_EQ(&next->Owner(), body);
        Play(2);
        // Exact equality: the old throw may not shift the new monster even slightly.
        EXPECT_EQ(next->GetPosition(), elsewhere) << throwKind;
        next->RecycleObj();
    }
}

TEST_F(ThrownMonsters, DeathEndsThrowOnGround) {
    for (int32_t throwKind : throwKinds) {
        const auto monster = Throw(throwKind);
        monster->FallDead();
        // Taken after the death but before time passes. From here the body may only drop straight
        // down: x and z stay, y becomes 0.
        const Vec3 place = monster->GetPosition();
        Play(0.5);
        EXPECT_LT(engine::Distance(monster->GetPosition(), {place.x, 0, place.z}), 0.01f) << throwKind;
        monster->RecycleObj();
        Play(2);
    }
}

}  // namespace
}  // namespace QEND
