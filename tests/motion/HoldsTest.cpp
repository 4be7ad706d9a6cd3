// Several holds at once: a character is free when the last one has ended, and nothing of them stays.
#include <random>

#include "MovingFighters.h"
#include "Seed.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "motion/ActorState.h"
#include "motion/ControlStates.h"
#include "motion/GravityMotionBase.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

using Holds = MovingFighters;
using Event = std::function<void(ActorObj&)>;

// Puts characters under holds, throws and deaths, lets time run and checks where they end up and
// what they can do again. The helpers pack a hold and its length into an event, so that tables and
// random sequences can raise holds in varying order on one character. Play advances the time
// between events, and the expectations are placed shortly before and after the moment when the
// longest hold ends. The tests with bridges, lifts and hills add their own ground above the flat
// one of the fixture.
Event Stun(float seconds) {
    return [=](ActorObj& actor) { actor.Holds().EnterStun(MakeHoldParam<DizzyParam>(seconds)); };
}
Event Fear(float seconds) {
    // Fear counts in milliseconds while the helpers take seconds, so 0.5 becomes 500 here. Stun
    // passes its seconds on unchanged.
    return [=](ActorObj& actor) { actor.Holds().EnterFear(MakeHoldParam<FearParam>(seconds * 1000)); };
}
Event Sheep(float seconds) {
    return [=](ActorObj& actor) { actor.Holds().EnterSheep(MakeHoldParam<SheepParam>(seconds * 1000)); };
}
Event Limit(LimitParam::Kind kind, float seconds) {
    return [=](ActorObj& actor) { actor.Holds().EnterLimit(MakeHoldParam<LimitParam>(seconds * 1000, kind)); };
}

// In each row one hold lasts 2 s and the other 0.5 s, the second starting 0.1 s after the first.
// The first check comes at 1.8 s, when the short hold is over but the long one still binds. The
// last ones come at 2.4 s, after even a long second hold, which ends at 2.1 s.
TEST_F(Holds, LongestHoldDecidesRelease) {
    const struct {
        const char* name;
        Event first, second;
    } table[] = {
        {"stunned, then caught", Stun(2), Limit(LimitParam::Stunned, 0.5f)},
        {"caught, then stunned", Limit(LimitParam::Stunned, 2), Stun(0.5f)},
        {"stunned again", Stun(2), Stun(0.5f)},
        {"stunned, then afraid", Stun(2), Fear(0.5f)},
        {"bewitched while afraid", Fear(2), Sheep(0.5f)},
        {"stunned, then silenced", Stun(2), Limit(LimitParam::Silenced, 0.5f)},
        {"lifted, then stunned", Limit(LimitParam::Floating, 2), Stun(0.5f)},
        {"rooted, then lifted", Limit(LimitParam::Rooted, 0.5f), Limit(LimitParam::Floating, 2)},
    };
    // One character goes through all rows, so anything a row leaves behind also disturbs the next
    // one.
    ActorObj* actor = Enter(1);
    for (const auto& row : table) {
        row.first(*actor);
        Play(0.1);
        row.second(*actor);
        Play(1.7);
        EXPECT_FALSE(actor->Run()) << row.name;
        Play(0.6);
        EXPECT_TRUE(actor->IsStanding()) << row.name;
        EXPECT_NEAR(actor->GetPosition().y, 0, 0.01f) << row.name;
        EXPECT_TRUE(actor->CanChangeState(StateParameter(AS_ATTACK, 2))) << row.name;
        EXPECT_TRUE(actor->Run()) << row.name;
        // The Run just above succeeded, so he has to be stopped before the next row starts.
        actor->Stand();
    }
}

// Floating lasts 1 s and silence 3 s, begun in either order. At 0.5 s he cannot run, at 1.5 s he
// runs but is still silenced, and at 3.5 s both are over.
TEST_F(Holds, SilenceAndFloatingEndSeparately) {
    ActorObj* actor = Enter(1);
    for (bool first : {true, false}) {
        if (first) Limit(LimitParam::Silenced, 3)(*actor);
        Limit(LimitParam::Floating, 1)(*actor);
        if (!first) Limit(LimitParam::Silenced, 3)(*actor);
        EXPECT_FALSE(actor->Run()) << "at once";
        Play(0.5);
        EXPECT_FALSE(actor->Run());
        Play(1);
        EXPECT_TRUE(actor->Run()) << "each has its own time";
        EXPECT_FALSE(actor->TestCanDo(2));
        Play(2);
        EXPECT_TRUE(actor->TestCanDo(2));
        actor->Stand();
        // A rooting is expected not to set IsNonControl by itself, so a true value here would be a
        // remnant of the two earlier holds.
        Limit(LimitParam::Rooted, 0.5f)(*actor);
        EXPECT_FALSE(actor->IsNonControl()) << "nothing is left of them";
        // Lets the rooting of 0.5 s run out before the second pass.
        Play(1);
    }
}

TEST_F(Holds, FloatingCharacterLandsWherePlaced) {
    ActorObj* actor = Enter(1);
    Limit(LimitParam::Floating, 2)(*actor);
    Play(1);
    EXPECT_GT(actor->GetPosition().y, 0.5f);
    // He is put at height 0 in the middle of the floating. When it ends at 2 s he must come down
    // here and not return to where he was lifted.
    actor->SetPosition({10, 0, 4});
    Play(1.5);
    EXPECT_NEAR(actor->GetPosition().x, 10, 1);
    EXPECT_NEAR(actor->GetPosition().y, 0, 0.01f);
}

TEST_F(Holds, FloatingOverridesThrows) {
    ActorObj* actor = Enter(1);
    auto* flight = actor->GetComponent<GravityMotionBase>();
    // The throw comes 0.4 s before the floating or 0.4 s into it. Either way he must still be up
    // after 2 s of the floating's 3, and be down and standing 0.2 s after its end.
    for (bool thrownFirst : {true, false}) {
        if (thrownFirst) flight->StartHitToSky(5, 80);
        Play(0.4);
        Limit(LimitParam::Floating, 3)(*actor);
        Play(0.4);
        if (!thrownFirst) flight->StartHitToSky(5, 80);
        Play(1.6);
        EXPECT_GT(actor->GetPosition().y, 0.5f);
        Play(1.2);
        EXPECT_NEAR(actor->GetPosition().y, 0, 0.01f);
        EXPECT_TRUE(actor->IsStanding());
    }
}

// Adds a floor of this thickness with its middle at `position`.
engine::SceneObject* AddGround(const engine::Vec3& position, float thickness) {
    engine::SceneObject* ground = engine::Runtime::Current().Create("ground");
    ground->SetLayer(engine::LayerNumber("ground"));
    ground->GetTransform().SetPosition(position);
    ground->AddComponent<engine::BoxCollider>()->SetSize({4, thickness, 4});
    return ground;
}

// The lift's top starts at 1, under his feet, and rises 20 times 0.05 to 2. The floating ends
// after the lift has stopped, so he must land at 2 and not at the height where he was lifted.
TEST_F(Holds, FloatingCharacterLandsOnMovingLift) {
    engine::SceneObject* lift = AddGround({5, 0.5f, 5}, 1);
    ActorObj* actor = Enter(1, AT_MONSTER, {5, 1, 5});
    Limit(LimitParam::Floating, 2)(*actor);
    for (int frame = 0; frame < 20; ++frame) {
        // Both transforms get the same shift, as if the lift carried him. The floating has to keep
        // this added height without piling it up, which the limit of 3 above the lift's middle
        // checks in each frame.
        for (engine::Transform* moved : {&lift->GetTransform(), &actor->GetTransform()})
            moved->SetPosition(moved->Position() + engine::Vec3{0, 0.05f, 0});
        Play(0.05);
        EXPECT_LT(actor->GetPosition().y - lift->GetTransform().Position().y, 3);
    }
    Play(1.5);
    EXPECT_NEAR(actor->GetPosition().y, 2, 0.01f);
}

// The bridge spans 4.5 to 5.5 in height and 3 to 7 in x and z. Whatever happens beneath it, he
// must come down on the ground at 0 and not on top at 5.5.
TEST_F(Holds, ThrownCharacterStaysBelowBridge) {
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(20, 20, 1, std::string(400, '\0'))));
    AddGround({5, 5, 5}, 1);  // the bridge
    ActorObj* actor = Enter(1);
    const std::pair<const char*, Event> table[] = {
        {"lifted, then pushed there",
         [&](ActorObj& a) {
             Limit(LimitParam::Floating, 2)(a);
             Play(1);
             // Keeps the height he has reached and moves him sideways under the bridge. The later
             // rows rely on this, since they start from where this one leaves him.
             a.SetPosition({5, a.GetPosition().y, 5});
         }},
        {"thrown up", [](ActorObj& a) { a.GetComponent<GravityMotionBase>()->StartHitToSky(5, 80); }},
        {"pushed back", [](ActorObj& a) { a.ForcedMotion().KnockBack(nullptr, 5, 6, 5, 1); }},
        {"killed in the air",
         [](ActorObj& a) {
             // The row with the death stands last because the character is shared and nothing here
             // revives him.
             a.SetPosition({5, 1.5f, 5});
             a.FallDead();
         }},
    };
    for (const auto& [name, event] : table) {
        event(*actor);
        Play(2.5);
        // The tolerance keeps x between 3.9 and 6.1, which is still under the bridge.
        EXPECT_NEAR(actor->GetPosition().x, 5, 1.1f) << name;
        EXPECT_NEAR(actor->GetPosition().y, 0, 0.01f) << name;
    }
}

// The flat ground ends at x = 200, so at 300 there is nothing beneath him. The slab above is then
// the ground, with its top at 3 + 0.05, unlike the bridge, which has ground below it.
TEST_F(Holds, CharacterInsideHillLandsOnTop) {
    AddGround({300, 3, 0}, 0.1f);
    ActorObj* actor = Enter(1, AT_MONSTER, {300, 1.5f, 0});
    actor->ForcedMotion().PutOnGround();
    EXPECT_NEAR(actor->GetPosition().y, 3.05f, 0.01f);
}

// After random holds, hits, deaths and revivals in any order, a character is free again. SEED=number tries others.
TEST_F(Holds, RandomSequencesLeaveCharacterFree) {
    const unsigned seed = Seed();
    std::cout << "seed " << seed << "\n";
    std::mt19937 random(seed);
    // Scales a raw draw to the range from min to max. A draw at half of the generator's maximum
    // gives 1.55 for 0.1 to 3.
    auto randomBetween = [&](double min, double max) {
        return static_cast<float>(min + (max - min) * static_cast<double>(random()) / std::mt19937::max());
    };
    ActorObj* other = Enter(1, AT_MONSTER, {5, 0, 0});
    // Enter gives both characters team 3. The charmer needs another one, so that a team left over
    // from a charm shows in the check for 3 at the end.
    other->m_TeamType = 1;
    ActorObj* actor = Enter(2, AT_REMOTE_PLAYER);
    // Tracks stuns alone. Other holds may also stop him from running, so the loop below demands
    // that Run fails during a stun and demands nothing at other times.
    double stunnedUntil = 0;
    const std::pair<const char*, std::function<void(float)>> events[] = {
        {"stun",
         [&](float time) {
             Stun(time)(*actor);
             // A shorter stun must not shorten a longer one: with an end at 3 s, a stun of 0.5 s
             // at 1 s leaves it at 3. A stun on a dead character does not count.
             if (!actor->IsDeath()) stunnedUntil = std::max(stunnedUntil, runtime.Time().time + time);
         }},
        {"fear", [&](float time) { Fear(time)(*actor); }},
        {"sheep", [&](float time) { Sheep(time)(*actor); }},
        {"limit", [&](float time) { Limit(static_cast<LimitParam::Kind>(1 + random() % 9), time)(*actor); }},
        {"charm",
         [&](float time) {
             actor->Hits().LastAttacker = other;
             actor->Holds().Charm(MakeHoldParam<CharmParam>(time));
         }},
        {"disarm", [&](float time) { actor->Holds().Disarm(MakeHoldParam<DisarmParam>(time)); }},
        {"protection", [&](float time) { actor->Holds().ProtectFromDamage(time); }},
        {"hit", [&](float) { actor->ChangeState(AS_BEHIT); }},
        {"run", [&](float) { actor->Run(); }},
        {"death",
         [&](float) {
             actor->FallDead();
             // Death ends the stun, so after a revival he may run before the old end.
             if (actor->IsDeath()) stunnedUntil = 0;
         }},
        {"revival",
         [&](float) {
             if (actor->IsDeath()) actor->EnterState(StateParameter::ForRevival());
         }},
    };
    for (int life = 0; life < 60 && !HasFailure(); ++life) {
        std::string story = "seed " + std::to_string(seed) + ":";
        for (int event = 0; event < 10; ++event) {
            const auto& [name, raise] = events[random() % std::size(events)];
            const float time = randomBetween(0.1, 3);
            story += engine::Format(" {0} {1}", name, time);
            raise(time);
            for (float secondsLeft = randomBetween(0, 1); secondsLeft > 0; secondsLeft -= 0.05f) {
                runtime.Step(0.05);
                // The margin of 0.1 s, two steps, leaves room for the stun to end slightly early
                // through rounding to steps.
                if (runtime.Time().time < stunnedUntil - 0.1) {
                    EXPECT_FALSE(actor->Run()) << story;
                }
            }
        }
        if (actor->IsDeath()) actor->EnterState(StateParameter::ForRevival());
        // No hold raised above lasts longer than 3 s, so 6 s outlast the last of them.
        Play(6);
        actor->Stand();
        EXPECT_TRUE(actor->IsStanding()) << story;
        EXPECT_TRUE(actor->Run()) << story;
        EXPECT_TRUE(actor->CanChangeState(StateParameter(AS_ATTACK, 1))) << story;
        EXPECT_TRUE(actor->CanChangeState(StateParameter(AS_ATTACK, 2))) << story;
        EXPECT_EQ(actor->m_TeamType, 3) << story;
        EXPECT_FALSE(actor->Holds().IsCharmed || actor->Holds().IsProtectedFromDamage) << story;
        EXPECT_TRUE(actor->CanBeControlledByInput) << story;
        EXPECT_NEAR(actor->GetPosition().y, 0, 0.02f) << story;
    }
}

}  // namespace
}  // namespace QEND
