// Effects on bodies and in the world: where they hang, when they end, what the next user of a pooled one finds.
#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "engine/render/Camera.h"
#include "engine/render/LineRenderer.h"
#include "fx/EffectParts.h"
#include "fx/EfxAttachActionPool.h"
#include "fx/EfxLightningChain.h"
#include "fx/EfxSetAttachPoint.h"
#include "fx/SceneEfxPool.h"
#include "res/GameObjPoolMgr.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;

// Runs pooled effects, timed parts and lightning chains in a small packed world and checks their
// place and lifetime. Spawn takes an effect from the pool, a component on it receives a target and
// a duration through Init, and steps of the runtime then move it or end it. An ended effect is
// normally switched off and kept for reuse, so the tests look at ActiveSelf and at what the next
// user would inherit. The chain tests add a cell that records the strikes.
constexpr const char *glow = "Effect/glow", *leap = "Effect/scence/fx_shandian";

// Stands for the cell of a skill, and notes whom the lightning strikes.
class Cell : public engine::Component {
public:
    // Registers CalculateDamage with the engine's type description. The tests never call it
    // themselves: the strikes arrive from the chain, which gets the cell through Init.
    static void Describe(engine::Type<Cell>& type) { type.Base<engine::Component>().Methods<&Cell::CalculateDamage>(); }
    void CalculateDamage(SceneObject* target) { hitNames.push_back(target->Name()); }
    std::vector<std::string> hitNames;
};

class Effects : public PackedContent {
protected:
    Effects() {
        AddGameTypes(runtime.Types());
        // Each glow has a child named hand that looks for the body point E_Hand_R, so tests of
        // whole effects run with such a part as well.
        Pack({{"Lua/main.lua", ""},
              {"Effect/glow.template", R"({"children": [
                  {"name": "hand", "components": [{"class": "EfxSetAttachPoint", "m_attachPointEnum": "E_Hand_R"}]}]})"},
              {"Effect/scence/fx_shandian.template", R"({"components": [{"class": "LineRenderer"}]})"}});
    }

    SceneObject* CreateBody(const std::string& name, const Vec3& place) {
        SceneObject* body = runtime.Create(name);
        body->GetTransform().SetPosition(place);
        return body;
    }
    Ref<SceneObject> Spawn() { return CoreEntry::gGameObjPoolMgr()->InstantiateEffect(glow); }
    void Step(double seconds) { runtime.Step(seconds); }
};

TEST_F(Effects, AttachToBodyForTheirDuration) {
    SceneObject* body = CreateBody("body", {1, 0, 0});
    // A yaw of 90 degrees points the body's forward axis along x. The x of the effect's forward
    // axis therefore tells whether it took over the rotation.
    body->GetTransform().SetAngles({0, 90, 0});
    struct Row {
        bool remains, follows;
        Vec3 place;
        bool turned;
    };
    // Following decides the place: 5 with it, 1 without. InitRemain takes the body's rotation even
    // without following, and Init takes it only when it follows.
    for (const Row& row : {Row{false, false, {1, 0, 0}, false}, Row{false, true, {5, 0, 0}, true},
                           Row{true, false, {1, 0, 0}, true}, Row{true, true, {5, 0, 0}, true}}) {
        SCOPED_TRACE(testing::Message() << row.remains << row.follows);
        body->GetTransform().SetPosition({1, 0, 0});
        auto effect = Spawn();
        auto* place = effect->GetOrAddComponent<EfxAttachActionPool>();
        row.remains ? place->InitRemain(&body->GetTransform(), 1, row.follows)
                    : place->Init(&body->GetTransform(), 1, row.follows);
        body->GetTransform().SetPosition({5, 0, 0});
        Step(0.5);
        EXPECT_EQ(effect->GetTransform().Position(), row.place);
        EXPECT_NEAR(effect->GetTransform().ForwardAxis().x, row.turned ? 1 : 0, 1e-4);
        // The last call of Init counts, and an effect that was detached stays for its time.
        place->Init(nullptr, 1, false);
        place->DetachObject();
        // By now 1.4 seconds have passed since the first Init, whose duration was 1. The effect is
        // still active because the second Init started its time anew, and it ends at 1.1 seconds
        // after that.
        Step(0.9);
        EXPECT_TRUE(effect->ActiveSelf());
        Step(0.2);
        EXPECT_FALSE(effect->ActiveSelf());
    }
}

TEST_F(Effects, PermanentEffectsEndWithTheirBody) {
    SceneObject* body = CreateBody("body", {1, 0, 0});
    auto effect = Spawn();
    effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&body->GetTransform(), EfxAttachActionPool::Forever, true);
    // A single step of a million seconds must not end an effect that lasts Forever.
    Step(1e6);
    EXPECT_TRUE(effect->ActiveSelf());
    body->SetActive(false);  // back in its pool
    Step(0.1);
    EXPECT_FALSE(effect->ActiveSelf());

    // An effect that has a time keeps it, and doesn't go with the next owner of the body.
    body->SetActive(true);
    effect = Spawn();
    effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&body->GetTransform(), 1, true);
    body->SetActive(false);
    Step(0.1);
    body->SetActive(true);
    body->GetTransform().SetPosition({9, 0, 0});
    Step(0.1);
    // The body was switched off and on again at another place. The effect stays where the body
    // left it, at x = 1, and does not follow the new owner.
    EXPECT_EQ(effect->GetTransform().Position(), (Vec3{1, 0, 0}));
    Step(1);
    EXPECT_FALSE(effect->ActiveSelf());
}

// An effect ends in time also when the scene has changed, as on a panel, which the player takes along.
TEST_F(Effects, EndOnTimeAfterMapChange) {
    SceneObject* body = CreateBody("body", {});
    body->SurviveSceneLoads();
    auto attached = Spawn(), placed = Spawn();
    attached->GetOrAddComponent<EfxAttachActionPool>()->Init(&body->GetTransform(), 1, true);
    placed->GetOrAddComponent<SceneEfxPool>()->Init({}, 1);
    // The pool forgets its objects, as at a change of map, while both effects are still running.
    CoreEntry::gGameObjPoolMgr()->ClearPool();
    Step(0.5);
    EXPECT_TRUE(attached && placed);
    Step(0.6);
    // The references are empty, so the effects were destroyed and not just switched off: the
    // cleared pool does not take them back.
    EXPECT_FALSE(attached || placed);
}

TEST_F(Effects, FollowHiddenBodyParts) {
    SceneObject *body = CreateBody("body", {1, 0, 0}), *hand = CreateBody("hand", {1, 0, 0});
    body->AddComponent<ActorObj>();
    hand->GetTransform().SetParent(&body->GetTransform());
    auto effect = Spawn();
    effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&hand->GetTransform(), EfxAttachActionPool::Forever, true);
    // The effect hangs on the hand, yet hiding the hand neither ends it nor stops it from
    // following. It ends when the body that carries the ActorObj is switched off.
    hand->SetActive(false);
    body->GetTransform().SetPosition({5, 0, 0});
    Step(0.1);
    EXPECT_TRUE(effect->ActiveSelf());
    EXPECT_EQ(effect->GetTransform().Position(), (Vec3{5, 0, 0}));
    body->SetActive(false);
    Step(0.1);
    EXPECT_FALSE(effect->ActiveSelf());
}

TEST_F(Effects, PooledEffectsForgetPreviousUser) {
    SceneObject* body = CreateBody("body", {1, 0, 0});
    auto effect = Spawn();
    effect->GetOrAddComponent<EfxAttachActionPool>()->Init(&body->GetTransform(), 1, true);
    effect->GetOrAddComponent<SceneEfxPool>()->Init({}, 1);
    auto* follower = effect->GetComponent<EfxAttachActionPool>();
    // These values differ from the defaults, so that the checks after Destroy can tell a reset
    // from values that were never touched.
    follower->m_offset = {0, 5, 0};
    follower->m_followRotation = false;
    auto* part = effect->FindBelow<EfxSetAttachPoint>();
    part->m_aimPoint = &body->GetTransform();
    part->Init(false);
    CoreEntry::gGameObjPoolMgr()->Destroy(effect);
    EXPECT_EQ(follower->m_offset, Vec3());
    EXPECT_TRUE(follower->m_followRotation);
    EXPECT_TRUE(part->m_isSelfAttach);

    // The pool must hand out the very same object, otherwise the following checks would say
    // nothing about traces of its previous user.
    ASSERT_EQ(SceneEfxPool::Play(glow, {7, 0, 0}, 3), effect.Get());
    // Both earlier components had a duration of 1. The effect is active after 2 seconds, so just
    // the new 3 seconds count.
    Step(2);
    EXPECT_TRUE(effect->ActiveSelf());
    EXPECT_EQ(effect->GetTransform().Position(), (Vec3{7, 0, 0}));
    // The part is at the effect's new place and not at the body, so its old aim point is forgotten
    // too.
    EXPECT_EQ(effect->GetTransform().FindChild("hand")->Position(), (Vec3{7, 0, 0}));
    Step(1.1);
    EXPECT_FALSE(effect->ActiveSelf());
}

TEST_F(Effects, PartsAttachToBodyPoints) {
    // The second object is found by its name, which must match the attach point in the template.
    // It is 1 above the body, so the part shows by its height where it went.
    SceneObject *body = CreateBody("body", {1, 0, 0}), *hand = CreateBody("E_Hand_R", {1, 1, 0});
    hand->GetTransform().SetParent(&body->GetTransform());
    auto effect = Spawn();
    effect->GetTransform().SetParent(&body->GetTransform(), false);
    Step(0.1);
    engine::Transform* part = effect->GetTransform().FindChild("hand");
    EXPECT_EQ(part->Position(), (Vec3{1, 1, 0}));
    // After Init(false) somebody else places the part.
    part->GetComponent<EfxSetAttachPoint>()->Init(false);
    hand->GetTransform().SetPosition({3, 3, 3});
    Step(0.1);
    EXPECT_EQ(part->Position(), (Vec3{1, 1, 0}));
}

TEST_F(Effects, PartsAppearAndDisappearOnTime) {
    Ref<SceneObject> ends = runtime.Create("ends"), stays = runtime.Create("stays"), later = runtime.Create("later");
    ends->AddComponent<AutoDestroy>()->Delay = 1;
    // A delay of 0 means no end at all: this object is still there after 1.7 seconds.
    stays->AddComponent<AutoDestroy>()->Delay = 0;
    later->AddComponent<Delay>()->delayTime = 1;
    // The times add up to 0.6, 1.2 and 1.7 seconds, so the checks lie on both sides of the delay
    // of 1.
    Step(0.6);
    EXPECT_TRUE(ends && !later->ActiveSelf());
    Step(0.6);
    EXPECT_FALSE(ends);
    Step(0.5);
    EXPECT_TRUE(stays && later->ActiveSelf());
    // The delay begins anew each time that the object is shown.
    later->SetActive(false);
    later->SetActive(true);
    Step(0.6);
    EXPECT_FALSE(later->ActiveSelf());
    Step(0.6);
    EXPECT_TRUE(later->ActiveSelf());
}

TEST_F(Effects, DetailsShowOnlyNearCamera) {
    SceneObject* details = runtime.Create("details");
    // The two things stand on both sides of the limit: seen from the origin, 40 is still shown and
    // 41 is not. From x = 2 the distances are 38 and 39, so both appear.
    for (float x : {40.0f, 41.0f}) CreateBody("detail", {x, 0, 0})->GetTransform().SetParent(&details->GetTransform());
    details->AddComponent<DetailObject>();
    // There is no camera during this step. The component has to get through it and find the camera
    // that comes later.
    Step(0.4);
    SceneObject* camera = runtime.Create("camera");  // comes with the scene, after its things
    camera->SetTag("MainCamera");
    camera->AddComponent<engine::Camera>();
    auto shown = [&](int32_t child) { return details->GetTransform().Child(child)->Owner().ActiveSelf(); };
    Step(0.4);
    EXPECT_TRUE(shown(0) && !shown(1));
    camera->GetTransform().SetPosition({2, 0, 0});
    Step(0.4);
    EXPECT_TRUE(shown(0) && shown(1));
}

// Adds a chain, a cell and three bodies in a row, the caster first. The references in bodies
// become empty when a body is destroyed, which a chain has to cope with.
class LightningChains : public Effects {
protected:
    LightningChains() {
        cell = runtime.Create("cell")->AddComponent<Cell>();
        chain = runtime.Create("chain")->AddComponent<EfxLightningChain>();
        for (const char* name : {"caster", "first", "second"}) {
            // The size is read before the body is added, so the three stand at x = 0, 3 and 6.
            SceneObject* body = CreateBody(name, {static_cast<float>(bodies.size()) * 3, 0, 0});
            body->AddComponent<ActorObj>();
            bodies.emplace_back(body);
        }
    }
    // Counts the lines whose objects are active. Lines on hidden objects are found as well but add
    // 0.
    size_t VisibleBolts() {
        size_t count = 0;
        for (auto* line : runtime.FindComponents(engine::TypeOf<engine::LineRenderer>()))
            count += line->Owner().ActiveInHierarchy();
        return count;
    }

    Ref<Cell> cell;
    Ref<EfxLightningChain> chain;
    EfxLightningChain::Objects bodies;
};

TEST_F(LightningChains, TargetIsHitWhenItsBoltAppears) {
    using Names = std::vector<std::string>;
    chain->Init(cell.Get(), bodies);
    EXPECT_EQ(VisibleBolts(), 0);
    // The first bolt appears and strikes within 0.1 seconds, and the second one between 0.2 and
    // 0.4. At 0.8 one of them has ended, and at 1.3 both have.
    Step(0.1);
    EXPECT_EQ(cell->hitNames, Names{"first"});
    auto* line = chain->Owner().FindBelow<engine::LineRenderer>();
    ASSERT_TRUE(line);
    bodies[1]->GetTransform().SetPosition({3, 4, 0});
    Step(0.1);
    // The points are the caster's place at the origin and the first target's new place, so the
    // bolt is updated after its strike.
    EXPECT_EQ(line->points, (std::vector<Vec3>{{}, {3, 4, 0}})) << "it follows the bodies";
    Step(0.2);
    EXPECT_EQ(cell->hitNames, (Names{"first", "second"}));
    EXPECT_EQ(VisibleBolts(), 2);
    Step(0.4);
    EXPECT_EQ(VisibleBolts(), 1);
    Step(0.5);
    EXPECT_EQ(VisibleBolts(), 0);
    EXPECT_EQ(cell->hitNames.size(), 2);
}

TEST_F(LightningChains, ExpiredBoltsAndPooledBodiesAreSkipped) {
    // The caster alone is no target, so there are no leaps.
    chain->Init(cell.Get(), {bodies[0]});
    Step(0.1);
    EXPECT_EQ(VisibleBolts(), 0) << "nobody to leap to";
    chain->Init(cell.Get(), bodies);
    Step(0.1);
    // The leaps of an older chain strike no more, nor does one that begins and ends within a single frame.
    chain->Init(cell.Get(), bodies);
    Step(5);
    EXPECT_EQ(VisibleBolts(), 0);
    // The one strike comes from the step of 0.1 above. The second chain passed completely within
    // the single step of 5 seconds and struck nobody.
    EXPECT_EQ(cell->hitNames.size(), 1);
    // A body that lies in its pool isn't struck.
    bodies[1]->SetActive(false);
    chain->Init(cell.Get(), bodies);
    Step(0.1);
    EXPECT_EQ(cell->hitNames.size(), 1);
    // The lines must have no points, so that no bolt is drawn to the hidden body or to a place
    // from an earlier chain.
    for (auto* line : runtime.FindComponents(engine::TypeOf<engine::LineRenderer>()))
        EXPECT_TRUE(static_cast<engine::LineRenderer*>(line)->points.empty());
    bodies[1]->SetActive(true);
    // Without a cell, and with one of the bodies gone, the others go on.
    runtime.DestroyNow(bodies[0]);
    chain->Init(nullptr, bodies);
    Step(0.4);
    // Both bolts are counted although the caster, where the first one starts, no longer exists.
    EXPECT_EQ(VisibleBolts(), 2);
}

}  // namespace
}  // namespace QEND
