// Pools of effects and of models: what they hand out, what returns to them, and what they have ready for a map.
#include "PackedContent.h"
#include "actor/MonsterPoolMgr.h"
#include "actor/ObjectPoolManager.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/LuaMgr.h"
#include "data/DungeonMgr.h"
#include "data/PlayerData.h"
#include "engine/render/MeshRenderer.h"
#include "fx/EffectParts.h"
#include "res/GameObjPoolMgr.h"
#include "res/NoUsePool.h"
#include "res/ResourceLoader.h"
#include "scene/MapMgr.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Fixture for the pools. The templates it packs differ in nothing but their tags, so a test reads
// an object's tag to learn which template it was made from.
class Pools : public PackedContent {
protected:
    // Packs a template for each path, with the path as its tag, and `script` as the main script.
    void PackTemplates(const std::vector<std::string>& paths, const std::string& script = "") {
        // The end of an <a> element, shared by the monster, the NPC and the portal of map 2. Their
        // ids are keys into the tables of the main script, which Models fills: monster 1001 has
        // model 7, NPC 1 looks like model 8, and portal 1 has model 20.
        std::string place = "modelId='0' wave_index='0' x='0' y='0' z='0' index='0'/>";
        std::string map = "<root><First><monster><a id='1001' " + place + "</monster><npc><a id='1' " + place +
                          "</npc><portal><a id='1' " + place + "</portal></First></root>";
        std::vector<Text> texts = {{"Lua/main.lua", script}, {"Data/MapData/2.xml", map}};
        for (const std::string& path : paths)
            texts.push_back({path + ".template", "{\"name\": \"same\", \"tag\": \"" + path + "\"}"});
        Pack(texts);
    }
};

// --- Effects

TEST_F(Pools, ReturnedEffectsAreReused) {
    PackTemplates({"Effect/a", "Effect/b"});
    GameObjPoolMgr& pool = *CoreEntry::gGameObjPoolMgr();
    Ref<SceneObject> a = pool.Instantiate("Effect/a"), b = pool.Instantiate("Effect/b");
    EXPECT_EQ(a->Tag(), "Effect/a");
    EXPECT_EQ(b->Tag(), "Effect/b") << "although the templates have one name";
    EXPECT_EQ(a->Parent(), nullptr);
    EXPECT_TRUE(a->ActiveInHierarchy());
    // The effect hangs on a giant and grows with him. Its next user gets it in its own size.
    SceneObject* giant = runtime.Create("giant");
    giant->GetTransform().SetLocalScale({3, 3, 3});
    giant->GetTransform().SetLocalAngles({0, 90, 0});
    // With false the local values are kept, so the effect takes on the giant's size and rotation.
    // World scale 1 and angles 0 after the reuse show that the pool has undone both.
    a->GetTransform().SetParent(&giant->GetTransform(), false);
    pool.Destroy(a);
    // A second return must not enter the effect twice. Otherwise the two calls of Instantiate
    // below would both hand out the same object.
    pool.Destroy(a);
    EXPECT_FALSE(a->ActiveInHierarchy());
    EXPECT_EQ(pool.Instantiate("Effect/a"), a.Get());
    EXPECT_EQ(a->GetTransform().WorldScale(), engine::Vec3(1, 1, 1));
    EXPECT_EQ(a->GetTransform().Angles(), engine::Vec3());
    EXPECT_NE(pool.Instantiate("Effect/a"), a.Get());
    EXPECT_THAT(Problems(), IsEmpty());
    // A missing effect gives null and exactly one problem, which names the path in lower case.
    EXPECT_EQ(pool.Instantiate("Effect/none"), nullptr);
    EXPECT_THAT(Problems(), testing::ElementsAre(HasSubstr("effect/none")));

    // The event makes the pools forget the effects that are in use. Destroy then leaves such an
    // effect active, and it isn't handed out again.
    CoreEntry::gEventMgr()->TriggerEvent(GE_FuBen_exit);
    pool.Destroy(a);
    EXPECT_TRUE(a->ActiveInHierarchy()) << "no longer the pools' business";
    EXPECT_NE(pool.Instantiate("Effect/a"), a.Get());
    // Together with the one made in the line above, 300 copies are now in use, which is the most
    // that the pool gives out for one effect. The next call returns null and logs "Spawn fail".
    for (int i = 1; i < 300; ++i) ASSERT_TRUE(pool.Instantiate("Effect/a"));
    log.Take();
    EXPECT_EQ(pool.Instantiate("Effect/a"), nullptr);
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("Spawn fail")));
}

TEST_F(Pools, DelayedPartsRestartWithEachUse) {
    runtime.Types().Add<Delay>();
    // "late" appears after 1 s. Its child starts to wait when "late" becomes active, so it follows
    // at 1 + 0.2 = 1.2 s. The last child is inactive from the start, so its delay must not switch
    // it on by itself.
    Pack({{"Lua/main.lua", ""},
          {"Effect/a.template",
           R"({"children": [{"name": "late", "components": [{"class": "Delay", "delayTime": 1}],
                             "children": [{"components": [{"class": "Delay", "delayTime": 0.2}]}]},
                            {"active": false, "components": [{"class": "Delay", "delayTime": 0.1}]}]})"}});
    auto expectDelays = [&](const Ref<SceneObject>& owner, double used) {
        const Ref<SceneObject> part = owner->Children().front();
        // The state is checked before each step, so `time` is how long the object has been in use.
        // The limits 0.95 and 1.15 lie half a step before 1.0 and 1.2, which keeps the rounding
        // errors of the added 0.1 from mattering.
        for (double time = 0; time < used; time += 0.1) {
            EXPECT_EQ(part->ActiveInHierarchy(), time > 0.95) << time << " of " << used;
            EXPECT_EQ(part->Children().front()->ActiveInHierarchy(), time > 1.15) << time << " of " << used;
            EXPECT_FALSE(owner->Children().back()->ActiveSelf()) << "waits for somebody who switches it on";
            runtime.Step(0.1);
        }
        // Leaves the last child switched on, so the next use fails unless the pool switches it off
        // again.
        owner->Children().back()->SetActive(true);
    };
    GameObjPoolMgr& effects = *CoreEntry::gGameObjPoolMgr();
    GameObjectPool bodies(CoreEntry::gResLoader()->LoadResource("Effect/a"), nullptr, 1);
    // Uses of 0.5 and 0.7 s end before "late" appears, and a timer left over from them would fire
    // too early in the next use. The use of 1.5 s shows both parts, which the last one must find
    // hidden again.
    for (double used : {0.5, 0.7, 1.5, 0.5}) {  // each use begins right after the one before
        Ref<SceneObject> effect = effects.Instantiate("Effect/a");
        expectDelays(effect, used);
        effects.Destroy(effect);
        Ref<SceneObject> body = bodies.ObtainPrefabInstance();
        expectDelays(body, used);
        bodies.RecyclePrefabInstance(body);
    }
}

// Each use of a pooled object begins in the same state, whatever the object does to itself when it is made, and its
// users do to it later.
TEST_F(Pools, ReusedObjectsStartInOriginalState) {
    AddGameTypes(runtime.Types());
    // The script of "Effect/a" hides and moves its children in Awake, which runs when a copy is
    // made and not at each reuse. Its starting state is therefore the one after Awake, and not the
    // one in the template. "Effect/plain" has the same values for "secret" and "arm" in the
    // template itself.
    Pack({{"Lua/main.lua", ""},
          {"Lua/hide.lua", R"(
              function Awake()
                  self.transform:Find("secret").gameObject:SetActive(false)
                  self.transform:Find("arm").localPosition = {x = 1, y = 2, z = 3}
                  self.transform:Find("arm").localScale = {x = 0, y = 0, z = 0}
              end)"},
          {"Effect/a.template", R"({"components": [{"class": "LuaBehaviour", "LuaPath": "Lua/hide.lua"}], "children": [
              {"name": "secret"}, {"name": "arm"}, {"name": "sign", "rect": {}},
              {"name": "fresh", "components": [{"class": "NoUsePool"}], "children": [{"name": "spark"}]}]})"},
          {"Effect/plain.template", R"({"children": [
              {"name": "secret", "active": false},
              {"name": "arm", "position": [1, 2, 3], "scale": [0, 0, 0], "components": [{"class": "AutoDestroy"}]}]})"}});
    // Describes an object and, in parentheses, its children: name, whether it is active in the
    // hierarchy, local z and the x of its local scale. "arm True 3 0 ()" is an active arm at z = 3
    // with scale 0 and no children. The lambda takes itself as a parameter because it has no name
    // to call itself by.
    auto read = [](auto& self, const SceneObject& object) -> std::string {
        const engine::Transform& place = object.GetTransform();
        std::string text = engine::Format("{0} {1} {2} {3} (", object.Name(), object.ActiveInHierarchy(),
                                          place.LocalPosition().z, place.LocalScale().x);
        for (const SceneObject* child : object.Children()) text += self(self, *child);
        return text + ")";
    };
    // Reads the state in which an object was handed out, and then spoils it: the active flag and
    // scale of each direct child, and its position where no layout sets it. Whatever the pool
    // fails to restore shows up in the text of the next use.
    auto use = [&](SceneObject& object) {
        std::string first = read(read, object);
        for (SceneObject* child : object.Children()) {
            child->SetActive(!child->ActiveSelf());
            child->GetTransform().SetLocalScale({3, 3, 3});
            // the layout sets the position of a rectangle
            if (child->Name() != "sign") child->GetTransform().SetLocalPosition({9, 9, 9});
        }
        return first;
    };
    GameObjPoolMgr& effects = *CoreEntry::gGameObjPoolMgr();
    std::map<std::string, std::string> first;
    for (const char* path : {"Effect/a", "Effect/plain"}) {
        GameObjectPool bodies(CoreEntry::gResLoader()->LoadResource(path), nullptr, 1);
        std::vector<std::string> seen;
        for (int i = 0; i < 3; ++i) {
            // Both kinds of pool are used side by side and feed one list, so they must agree with
            // each other as well as from use to use. Three rounds give six texts, all compared
            // with the first.
            Ref<SceneObject> effect = effects.Instantiate(path), body = bodies.ObtainPrefabInstance();
            for (const auto& object : {effect, body}) seen.push_back(use(*object));
            effects.Destroy(effect);
            bodies.RecyclePrefabInstance(body);
            runtime.Step(0.1);
        }
        EXPECT_THAT(seen[0], HasSubstr("secret False 0 1 ()arm True 3 0 ()"));
        EXPECT_THAT(seen, testing::Each(seen[0]));
        first[path] = seen[0];
    }
    // NoUsePool keeps the original spark switched off and shows a copy of it. The copy stands
    // right behind the original at each use, so copies of earlier uses don't pile up.
    EXPECT_THAT(first["Effect/a"], HasSubstr("spark False 0 1 ()spark(Clone) True 0 1 ()"));
}

// Effects that grow from nothing are visible at each use, whether they grow by a curve, only after they were made, or
// each time.
TEST_F(Pools, GrowingEffectsAreVisibleAtEachUse) {
    AddGameTypes(runtime.Types());
    auto part = [](const std::string& component) {
        return R"({"children": [{"scale": [2, 2, 2], "components": [)" + component + "]}]}";
    };
    // Adds 1 to the scale in each Update until it is 2, so two frames are enough to grow from 0.
    const std::string grows =
        "function Update() if size < 2 then size = size + 1 Scale(size) end end "
        "function Scale(s) self.transform.localScale = {x = s, y = s, z = s} end ";
    // In once.lua, Awake sets size and scale to 0 when the copy is made. At a reuse, size is
    // already 2 and Update does nothing, so a pool that restored the scale of 0 would leave the
    // effect invisible for good. each.lua sets both back in OnEnable and grows anew each time.
    Pack({{"Lua/main.lua", ""},
          {"Lua/once.lua", grows + "size = 0 function Awake() Scale(0) end"},
          {"Lua/each.lua", grows + "function OnEnable() size = 0 Scale(0) end"},
          {"Effect/curve.template", part(R"({"class": "TransformAnimation", "PlayOnAwake": true,
              "CurveScaleX": [[0, 0], [0.2, 2]], "CurveScaleY": [[0, 0], [0.2, 2]]})")},
          {"Effect/once.template", part(R"({"class": "LuaBehaviour", "LuaPath": "Lua/once.lua"})")},
          {"Effect/each.template", part(R"({"class": "LuaBehaviour", "LuaPath": "Lua/each.lua"})")}});
    for (auto [path, restartsEachUse] :
         {std::pair("Effect/curve", true), {"Effect/once", false}, {"Effect/each", true}}) {
        GameObjPoolMgr& effects = *CoreEntry::gGameObjPoolMgr();
        GameObjectPool bodies(CoreEntry::gResLoader()->LoadResource(path), nullptr, 1);
        for (int use = 1; use <= 3; ++use) {
            Ref<SceneObject> effect = effects.Instantiate(path), body = bodies.ObtainPrefabInstance();
            auto sizes = [&] {
                return std::pair(effect->Children().front()->GetTransform().LocalScale().x,
                                 body->Children().front()->GetTransform().LocalScale().x);
            };
            // The start is checked just for effects that begin again at 0 with each use. For
            // "Effect/once" the test leaves the size at the start open and looks at the end.
            if (restartsEachUse) {
                EXPECT_EQ(sizes(), std::pair(0.f, 0.f)) << path << ", use " << use;
            }
            // Four steps make 0.4 s, longer than the 0.2 s of the curve and more than the two
            // frames that the scripts need.
            for (int i = 0; i < 4; ++i) runtime.Step(0.1);
            EXPECT_EQ(sizes(), std::pair(2.f, 2.f)) << path << ", use " << use;
            effects.Destroy(effect);
            bodies.RecyclePrefabInstance(body);
        }
    }
}

TEST_F(Pools, EffectsResetQueueAndUseTestVariants) {
    PackTemplates({"Effect/a", "Effect/a_test", "Effect/b"});
    GameObjPoolMgr& pool = *CoreEntry::gGameObjPoolMgr();
    SceneObject* plain = pool.InstantiateEffect("Effect/a");
    EXPECT_EQ(plain->Tag(), "Effect/a");
    auto material = engine::New<engine::Material>();
    // The queue is set on the shared material itself, so it would outlast the use of the effect.
    // -1 means that the material has no queue of its own. The check follows both the return and
    // the reuse, so either may do the reset.
    material->SetQueue(4000);
    plain->AddComponent<engine::MeshRenderer>()->SetSharedMaterial(material);
    pool.Destroy(plain);
    EXPECT_EQ(pool.InstantiateEffect("Effect/a"), plain);
    EXPECT_EQ(material->OwnQueue(), -1) << "as its shader says";
    // With this switch on, InstantiateEffect prefers the template whose path ends in "_test".
    // "Effect/b" has no such variant and is used as it is.
    CoreEntry::Switches().m_bUseExEff = true;
    EXPECT_EQ(pool.InstantiateEffect("Effect/a")->Tag(), "Effect/a_test");
    EXPECT_EQ(pool.InstantiateEffect("Effect/b")->Tag(), "Effect/b");
}

TEST_F(Pools, TimedEffectsReturnToPool) {
    PackTemplates({"Effect/a"});
    GameObjPoolMgr& pool = *CoreEntry::gGameObjPoolMgr();
    // At this time neighbouring single-precision floats lie about 0.008 s apart. The effects must
    // still end on time after a long run of the game.
    runtime.Step(100'000);
    Ref<SceneObject> first = pool.InstantiateEffectAutoRelease("Effect/a", 1);
    Ref<SceneObject> second = pool.InstantiateEffectAutoRelease("Effect/a", 1);
    Ref<SceneObject> third = pool.InstantiateEffectAutoRelease("Effect/a", 1);
    // The third effect goes back early and is handed out again without a time limit. Its first
    // timer is still due after 1 s, and must not take it from its new user.
    pool.Destroy(third);
    EXPECT_EQ(pool.Instantiate("Effect/a"), third.Get());
    // 0.9 s is within the limit of 1 s, and the four steps after it lead to 1.3 s. The distance on
    // both sides leaves room for a timer that ends a frame late.
    for (int i = 0; i < 9; ++i) runtime.Step(0.1);
    EXPECT_TRUE(first->ActiveInHierarchy());
    for (int i = 0; i < 4; ++i) runtime.Step(0.1);
    EXPECT_FALSE(first->ActiveInHierarchy());
    EXPECT_FALSE(second->ActiveInHierarchy());
    EXPECT_TRUE(third->ActiveInHierarchy()) << "somebody else has it now";
}

TEST_F(Pools, NoUsePoolRecreatesChildren) {
    SceneObject* object = runtime.Create("sparks");
    SceneObject* child = runtime.Create("spark");
    child->GetTransform().SetParent(&object->GetTransform());
    // Adding the component switches the child off and appends an active copy, which makes two
    // children. The child stays as the pattern for later copies.
    object->AddComponent<NoUsePool>();
    EXPECT_FALSE(child->ActiveSelf());
    ASSERT_EQ(object->Children().size(), 2u);
    Ref<SceneObject> copy = object->Children().back();
    EXPECT_TRUE(copy->ActiveInHierarchy());
    // Switching off and on replaces the copy: the reference to the old one becomes empty, and the
    // count stays at 2.
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_FALSE(copy);
    EXPECT_EQ(object->Children().size(), 2u);
}

// The shader of a wolf's fur arrives late. Wolves that are made before have no shader, those that are made afterwards
// have it.
TEST_F(Pools, LateShaderAppearsOnlyOnNewCopies) {
    AddGameTypes(runtime.Types());
    // The third field of a text lists the assets it uses. Pack() turns that into a chain of
    // bundles in which the wolf needs the fur and the fur needs the shader.
    Pack({{"Lua/main.lua", "ConfigData = {NpcConfig = {Model = {[7] = {skl = 'Animation/wolf'}}}}"},
          {"Animation/wolf.template",
           R"({"components": [{"class": "MeshRenderer", "shape": "Box", "materials": ["Fur/fur.material"]}]})",
           {"Fur/fur.material"}},
          {"Fur/fur.material", R"({"shader": "Late/hair.shader"})", {"Late/hair.shader"}},
          {"Late/hair.shader", R"({"name": "Hair"})"}});
    auto* pools = CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>();
    auto shader = [](const SceneObject* wolf) {
        const auto& fur = wolf->GetComponent<engine::MeshRenderer>()->SharedMaterials().at(0);
        return fur && fur->GetShader() ? fur->GetShader()->Name() : "";
    };
    auto& effects = *CoreEntry::gGameObjPoolMgr();
    auto& loader = *CoreEntry::gResLoader();
    // Moving the shader's bundle away leaves it listed in the manifest but not on disk. Moving it
    // back later stands for its arrival.
    const std::string file = BundleFilePath("late/hair.content"), away = folder / "away";
    engine::files::Rename(file, away);
    auto bare = loader.LoadResource("Animation/wolf");
    EXPECT_EQ(shader(bare->Root()), "");
    // While the shader is missing, the loader keeps the incomplete template and doesn't build a
    // new one for each request.
    EXPECT_EQ(loader.LoadResource("Animation/wolf"), bare);
    pools->PushToPool(7, 10);
    Ref<SceneObject> body = pools->ObtainObject(7), effect = effects.Instantiate("Animation/wolf");
    EXPECT_EQ(shader(body.Get()) + shader(effect.Get()), "");

    engine::files::Rename(away, file);
    // The bare wolf goes back to its pool before the next push. The pool must not hand it out in
    // place of a copy that has the shader.
    pools->RecycleObject(7, body);
    pools->PushToPool(7, 10);
    EXPECT_EQ(shader(pools->ObtainObject(7)), "Hair");
    Ref<SceneObject> next = effects.Instantiate("Animation/wolf");
    EXPECT_EQ(shader(next.Get()), "Hair");
    // Both effects are returned, the bare one first. `next` is handed out again, and the call
    // after it has to give a wolf with fur as well, which the bare copy is not.
    effects.Destroy(effect);
    effects.Destroy(next);
    EXPECT_EQ(effects.Instantiate("Animation/wolf"), next.Get());
    EXPECT_EQ(shader(effects.Instantiate("Animation/wolf")), "Hair");
    auto whole = loader.LoadResource("Animation/wolf");
    EXPECT_EQ(shader(whole->Root()), "Hair");
    // After this no bundle is loaded, yet the loader still returns the same complete template. Its
    // cached templates don't depend on bundles that stay open.
    for (int i = 0; i < 3; ++i) loads->Clear();
    EXPECT_EQ(bundles.Count(), 0u) << "nobody holds them";
    EXPECT_EQ(loader.LoadResource("Animation/wolf"), whole);
}

// --- Models

TEST_F(Pools, PoolGrowsAndKeepsLimitedInstances) {
    Ref<SceneObject> source = runtime.Create("wolf");
    // The last two numbers are how many copies the pool makes when it runs empty, and how many
    // idle ones it keeps. Growing by 0 and keeping -1 are refused with an exception.
    EXPECT_THROW(GameObjectPool(source, nullptr, 0, 0), std::out_of_range);
    EXPECT_THROW(GameObjectPool(source, nullptr, 0, 1, -1), std::out_of_range);

    // Starts empty and would grow by 3, but it may keep only 2. One of these is handed out, so one
    // is left.
    GameObjectPool grows(source, nullptr, 0, 3, 2);
    EXPECT_TRUE(grows.ObtainPrefabInstance());
    EXPECT_EQ(grows.AvailablePrefabCount(), 1);

    // Starts with one copy, grows by one and keeps two. All three requests are served, because the
    // limit holds for idle copies and not for those in use.
    GameObjectPool pool(source, nullptr, 1, 1, 2);
    std::vector<Ref<SceneObject>> out;
    for (int i = 0; i < 3; ++i) out.push_back(pool.ObtainPrefabInstance());
    EXPECT_EQ(pool.UnrecycledPrefabCount(), 3);
    pool.RecyclePrefabInstance(out[0]);
    pool.RecyclePrefabInstance(out[0]);
    EXPECT_EQ(pool.AvailablePrefabCount(), 1) << "nobody gets it twice";
    pool.RecyclePrefabInstance(out[1]);
    pool.RecyclePrefabInstance(out[2]);
    // A step of no length carries out pending destructions without moving the clock.
    runtime.Step(0);
    EXPECT_FALSE(out[2]) << "one too many";
    // An idle copy may be destroyed from outside. The pool has to skip it and hand out the one
    // that is alive. Neither the dead copy nor the surplus one counts as in use afterwards.
    runtime.DestroyNow(out[1]);
    EXPECT_EQ(pool.ObtainPrefabInstance(), out[0].Get()) << "not the dead one";
    EXPECT_EQ(pool.UnrecycledPrefabCount(), 1);
}

// Adds the object pool manager and the game's tables to the packed templates. The tables lead from
// ids of monsters, NPCs and portals to model ids, and from there to the paths of templates.
class Models : public Pools {
protected:
    Models() {
        // Some entries lead nowhere: model 9 names a template that isn't packed, and model 10 has
        // no entry. "Animation/wolf_ui" has no model id of its own and is reached through model 7
        // with a suffix.
        PackTemplates({"Animation/wolf", "Animation/wolf_ui", "Animation/bear"}, R"(
            ConfigData = {NpcConfig = {Model = {
                [7] = {skl = "Animation/wolf"}, [8] = {skl = "Animation/bear"}, [9] = {skl = "Animation/none"}}}}
            t_monster = {[1001] = {modelId = 7}, [1002] = {modelId = 8}, [1003] = {modelId = 8}}
            t_map = {[1] = {type = 1, monsterType = 3}, [2] = {type = 3, monsterType = 3}}
            t_dungeon_quest = {[5] = {monster = "1001,5#1002,3#1001,9"}}
            t_hunlingxianyu = {[1] = {monster = "1002,1"}, [2] = {monster = "1001,1#x"}, [3] = {}}
            t_liushuifuben = {[30] = {water_boss1 = "3,1", water_monster2 = "4,1", water_monster1 = "2,1"}}
            t_personalboss = {[4] = {boosId = 1003}}
            t_worldboss = {}
            t_npc = {[1] = {look = 8}}
            t_portal = {[1] = {modelId = 20, pfx = "Animation/bear"}}
        )");
        CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
        pools = CoreEntry::gObjPoolMgr();
    }
    // An answer with a model adds 1, and one without adds 100, so the sum tells successes from
    // failures. The callback keeps a reference to `calls`, which must live until the last answer.
    LoadedCallback CountCalls(int& calls) {
        return [&calls](const engine::Value& data) { calls += data.IsNone() ? 100 : 1; };
    }
    Ref<ObjectPoolManager> pools;
};

TEST_F(Models, ReturnedModelsAreKeptTenSeconds) {
    EXPECT_EQ(pools->ObtainObject(7), nullptr);
    pools->PushToPool(7, 10);
    // Neither push can provide a model. They must not throw, and ObtainObject then returns null
    // for both ids.
    pools->PushToPool(9, 10);
    pools->PushToPool(10, 10);
    Ref<SceneObject> wolf = pools->ObtainObject(7);
    ASSERT_TRUE(wolf);
    EXPECT_TRUE(wolf->ActiveInHierarchy());
    EXPECT_EQ(pools->ObtainObject(9), nullptr);
    EXPECT_EQ(pools->ObtainObject(10), nullptr);
    // The suffix is added to the model's path, and the result is kept under the same id: after
    // this push, model 7 comes as "Animation/wolf_ui".
    pools->PushToPool(7, "_ui", 10, true);
    EXPECT_EQ(pools->ObtainObject(7)->Tag(), "Animation/wolf_ui");
    pools->RecycleObject(7, wolf);
    EXPECT_FALSE(wolf->ActiveInHierarchy());
    for (int i = 0; i < 10; ++i) runtime.Step(1);
    EXPECT_TRUE(wolf);
    for (int i = 0; i < 4; ++i) runtime.Step(1);
    EXPECT_FALSE(wolf) << "idle for more than 10 seconds";
    // This one is in use while the pools are released. When it comes back there is no pool to take
    // it, so it is destroyed.
    Ref<SceneObject> late = pools->ObtainObject(7);
    pools->ReleaseObjectPool();
    pools->RecycleObject(7, late);
    runtime.Step(0);
    EXPECT_FALSE(late);
    pools->PushPortalToPool(7);
    EXPECT_EQ(pools->ObtainObject(7)->Name(), "Portal(Clone)");
}

TEST_F(Models, WaitingCallersAreAlwaysAnswered) {
    int calls = 0;
    // Two callers ask for the same model, and a third for another one. Each must get an answer of
    // its own, and none of them within the call, since nothing is loaded yet.
    for (int i = 0; i < 2; ++i) pools->PushToPoolAsync(7, CountCalls(calls), "", 20, false);
    pools->PushToPoolAsync(8, CountCalls(calls), "", 20, false);
    EXPECT_EQ(calls, 0);
    StepUntil([&] { return calls == 3; });
    pools->PushToPoolAsync(7, CountCalls(calls), "", 20, false);
    EXPECT_EQ(calls, 4) << "at once";

    // Another caller makes the model while these wait for it.
    pools->ReleaseObjectPool();
    // The loader keeps templates of its own. Without this the requests could be answered at once,
    // and there would be no waiting callers to check.
    CoreEntry::gResLoader()->ClearPrefabs();
    for (int i = 0; i < 2; ++i) pools->PushToPoolAsync(7, CountCalls(calls), "", 20, false);
    // A loaded bundle shows that the asynchronous load is under way. PushToPool then finishes the
    // same model directly, and both waiting callers still get their answers: 4 + 2 = 6.
    StepUntil([&] { return bundles.Count() > 0; });
    pools->PushToPool(7, 10);
    StepUntil([&] { return calls == 6; });

    // Callers who wait for a model that can't be loaded are told. They don't block the next request for it.
    pools->ReleaseObjectPool();
    CoreEntry::gResLoader()->ClearPrefabs();
    // The bear's bundle must be closed as well, so that the request has to open the file that is
    // moved away next.
    loads->Clear();
    std::string file = BundleFilePath("animation/bear.content"), away = folder / "away";
    engine::files::Rename(file, away);
    log.Take();
    pools->PushToPoolAsync(8, CountCalls(calls), "", 20, false);
    // The failed load adds 100 to the 6 answers so far. After the file is back, a new request adds
    // 1 and makes 107.
    StepUntil([&] { return calls == 106; });
    EXPECT_FALSE(Problems().empty());
    EXPECT_FALSE(pools->ObtainObject(8));
    engine::files::Rename(away, file);
    pools->PushToPoolAsync(8, CountCalls(calls), "", 20, false);
    StepUntil([&] { return calls == 107; });
    EXPECT_TRUE(pools->ObtainObject(8));
}

TEST_F(Models, MapPreloadsMonstersNpcsAndPortals) {
    MapMgr::Instance().EnterMapId = 2;
    pools->initObjectPool();
    EXPECT_TRUE(pools->ObtainObject(7)) << "a monster";
    EXPECT_TRUE(pools->ObtainObject(8)) << "an NPC";
    EXPECT_EQ(pools->ObtainObject(20)->Name(), "Portal(Clone)");
    // Model 9 belongs to nothing on the map.
    EXPECT_EQ(pools->ObtainObject(9), nullptr);
}

TEST_F(Models, PreloadedModelsSurviveSceneChange) {
    MapMgr::Instance().EnterMapId = 2;
    pools->initObjectPool();
    Ref<SceneObject> idle;
    // Idle models hang below the manager's root. The wolf is found there by its tag, without
    // taking it out of its pool.
    for (SceneObject* object : pools->ObjectPoolRoot().Children()) {
        if (object->Tag() == "Animation/wolf") idle = object;
    }
    runtime.SwitchScene("meadow", [] { return std::vector<SceneObject*>(); });
    runtime.Step(0);
    ASSERT_TRUE(idle);
    // An equal count before and after shows that the model was taken from the pool and not cloned.
    size_t objects = runtime.ObjectCount();
    EXPECT_EQ(pools->ObtainObject(7), idle.Get());
    EXPECT_EQ(runtime.ObjectCount(), objects) << "a reuse, no copy";
    EXPECT_EQ(idle->Parent(), nullptr);
    EXPECT_EQ(pools->ObtainObject(20)->Name(), "Portal(Clone)");

    // A model that hangs below another object returns to its pool, and isn't destroyed with that object.
    SceneObject* horse = runtime.Create("horse");
    idle->GetTransform().SetParent(&horse->GetTransform());
    pools->RecycleObject(7, idle);
    runtime.DestroyNow(horse);
    EXPECT_EQ(pools->ObtainObject(7), idle.Get());

    // Models in use are destroyed with their scene, idle ones with the pools.
    runtime.SwitchScene("forest", [] { return std::vector<SceneObject*>(); });
    // The reference has to be taken before the release, to show that the pools' root is destroyed
    // together with the idle models.
    Ref<SceneObject> root = &pools->ObjectPoolRoot();
    pools->ReleaseObjectPool();
    runtime.Step(0);
    EXPECT_FALSE(idle);
    EXPECT_FALSE(root);
}

TEST_F(Models, WrongTableValueIsSkippedAndLogged) {
    // Gives two fields of monster 1001 and one of map 1 a value of the wrong type. The rest of the
    // monster's row stays usable, so its model 7 is still preloaded.
    CoreEntry::gLuaMgr()->DoString(
        "t_monster[1001].skill_id = 1001; t_monster[1001].condition_skills = {}; t_map[1].monsterType = 'many'");
    MapMgr::Instance().EnterMapId = 2;
    // The pools are filled twice, but each wrong field may be logged just once, which the exact
    // list below checks.
    for (int i = 0; i < 2; ++i) pools->initObjectPool();
    EXPECT_TRUE(pools->ObtainObject(7));
    EXPECT_TRUE(pools->ObtainObject(8));
    std::vector<std::string> named;
    for (const std::string& line : Problems()) {
        if (line.find("t_monster") != line.npos) named.push_back(line);
    }
    EXPECT_THAT(named,
                ElementsAre(HasSubstr("t_monster[1001]: skill_id"), HasSubstr("t_monster[1001]: condition_skills")));
    MapMgr::Instance().EnterMapId = 1;
    EXPECT_NO_THROW(CoreEntry::gMonsterPoolMgr()->InitMonterPool());
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("t_map[1]: monsterType")));
}

TEST_F(Models, DungeonMonstersComeFromTheirTables) {
    auto monsters = [](ESceneMonsterType type) { return MonsterPoolMgr::MonstersOf(type); };
    // Selects the dungeon quest "1001,5#1002,3#1001,9". Entries are divided by '#', and the id
    // stands before the comma. Monster 1001 appears twice there but once in the result.
    DungeonMgr::Instance().curFbId = 5;
    EXPECT_THAT(monsters(MONSTER_TYPE_DUNGEON_QUEST), ElementsAre(1001, 1002));
    // Row 1 gives 1002 and row 2 gives 1001. The entry "x" is no id and is left out, and row 3 has
    // no monsters at all.
    EXPECT_THAT(monsters(MONSTER_TYPE_HUANLINGXIANYU), ElementsAre(1002, 1001)) << "of every row";
    // The level selects row 30. Its ids 2, 3 and 4 come from water_monster1, water_boss1 and
    // water_monster2.
    PlayerData::Instance().BaseAttr->SetLevel(30);
    EXPECT_THAT(monsters(MONSTER_TYPE_EXP_FB), ElementsAre(2, 3, 4));
    // The table has a row for 4, while the current dungeon is 5.
    EXPECT_THAT(monsters(MONSTER_TYPE__PERSONAL_BOSS), IsEmpty());
    EXPECT_THAT(monsters(MONSTER_TYPE_LINGSHOUMUDI), IsEmpty()) << "no such table";
    EXPECT_THAT(monsters(MONSTER_TYPE_ARENA), IsEmpty());

    // Both maps have monsterType 3 and differ in their type, 3 here and 1 for map 1. The type
    // therefore decides whether the monsters of a dungeon are preloaded.
    MapMgr::Instance().EnterMapId = 2;
    CoreEntry::gMonsterPoolMgr()->InitMonterPool();
    EXPECT_EQ(pools->ObtainObject(7), nullptr) << "no dungeon";
    MapMgr::Instance().EnterMapId = 1;
    CoreEntry::gMonsterPoolMgr()->InitMonterPool();
    EXPECT_TRUE(pools->ObtainObject(7));
    EXPECT_TRUE(pools->ObtainObject(8));
}

}  // namespace
}  // namespace QEND
