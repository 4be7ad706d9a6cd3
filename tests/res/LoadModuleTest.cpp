// Loading from bundles: callers get what they asked for, every request ends, and the memory in use doesn't grow.
#include "res/LoadModule.h"

#include "PackedContent.h"
#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/scene/SceneLoad.h"
#include "engine/scene/Template.h"
#include "res/LevelLoader.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Adds to the packed content what the tests of loading need: a record of answers, a look at the
// reference counts and a way to spoil a bundle.
class BundleLoading : public PackedContent {
protected:
    // Returns a callback that notes each answer: the name of an asset or bundle, true, false, or none.
    LoadedCallback RecordAnswers(std::vector<std::string>& answers) {
        // The list is held by reference, so it has to live until the last answer has come. Bool
        // and none are sorted out first because the rest is read as a record, and a bundle is
        // tried before an asset.
        return [&answers](const engine::Value& data) {
            if (data.GetKind() == engine::Value::Kind::Bool)
                answers.push_back(data.Bool() ? "true" : "false");
            else if (data.IsNone())
                answers.push_back("none");
            else if (auto bundle = data.RecordPtr().As<LoadedBundle>(); bundle)
                answers.push_back(bundle->Name());
            else
                answers.push_back(data.RecordPtr().As<engine::Asset>()->Name());
        };
    }
    int32_t ReferenceCount(const std::string& bundle) {
        // The count can be seen only on a record that has been referenced. It is read after that
        // reference is given back, so the result leaves out the helper's own. -100 means that the
        // bundle isn't loaded, unlike 0, which means loaded but unused.
        auto record = bundles.ReferenceLoadedBundle(bundle);
        if (!record) return -100;
        bundles.UnReferenceLoadedBundle(bundle);
        return record->ReferencedCount();
    }
    void DamageBundle(const std::string& bundle) {
        // The file stays in place but can't be opened as a bundle, which is a different failure
        // from a file that is gone.
        engine::files::Write(BundleFilePath(bundle), std::string_view("no bundle"));
    }
};

TEST_F(BundleLoading, AssetsLoadSynchronously) {
    Pack({{"Animation/wolf.template", "{\"name\": \"wolf\"}", {"Effect/fur.template"}},
          {"Effect/fur.template", "{\"name\": \"fur\"}"},
          {"Lua/a/one.lua", "1"},
          {"Lua/a/two.lua.txt", "2"},
          {"Lua/a/two.template", "{}"}});
    auto wolf = loads->LoadPrefab("Animation/Wolf");
    ASSERT_TRUE(wolf);
    EXPECT_EQ(wolf->Root()->Name(), "wolf");
    EXPECT_EQ(ReferenceCount("animation/wolf.content"), 1) << "kept until the next clear";
    EXPECT_EQ(ReferenceCount("effect/fur.content"), 1) << "by the one that needs it";
    // The record outlives the opened file: with its single asset taken out, the bundle is closed,
    // but it still counts as loaded. The reference taken here is returned in the next line.
    EXPECT_EQ(bundles.ReferenceLoadedBundle("animation/wolf.content")->Bundle(), nullptr) << "all was taken out of it";
    bundles.UnReferenceLoadedBundle("animation/wolf.content");
    EXPECT_EQ(loads->LoadPrefab("animation/wolf"), wolf) << "still there, however it is written";

    // Assets of different kinds may have the same name, and scripts one more extension.
    EXPECT_EQ(loads->LoadTextAsset("Lua/a/two.lua", LoadModule::AssetType::Txt)->Text(), "2");
    EXPECT_TRUE(loads->LoadPrefab("Lua/a/two"));
    auto script = loads->LoadTextAsset("Lua/a/one.lua", LoadModule::AssetType::Txt);
    // The module must notice that its asset was released by someone else, and not hand out the
    // dead one.
    script->Release();
    EXPECT_EQ(loads->LoadTextAsset("Lua/a/one.lua", LoadModule::AssetType::Txt)->Text(), "1") << "loaded anew";
    EXPECT_THAT(Problems(), IsEmpty());

    // The last argument makes a missing asset acceptable, so nothing is logged. The same request
    // without it logs an error.
    EXPECT_FALSE(loads->LoadTextAsset("Lua/a/three.lua", LoadModule::AssetType::Txt, true));
    EXPECT_THAT(Problems(), IsEmpty());
    EXPECT_FALSE(loads->LoadTextAsset("Lua/a/three.lua", LoadModule::AssetType::Txt));
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("name:three.lua, asset is null")));
}

// A bundle closes when all its assets are taken out. There are two here, and if the second
// spelling of A or the failed C were counted as one of them, the bundle would be closed before B
// is loaded.
TEST_F(BundleLoading, FailedLoadKeepsBundleOpen) {
    Pack({{"UI/Prefabs/Bag/A.template", "{}"}, {"UI/Prefabs/Bag/B.template", "{}"}});
    EXPECT_TRUE(loads->LoadPrefab("UI/Prefabs/Bag/A"));
    EXPECT_TRUE(loads->LoadPrefab("UI/Prefabs/Bag/a"));
    EXPECT_FALSE(loads->LoadPrefab("UI/Prefabs/Bag/C"));
    EXPECT_TRUE(loads->LoadPrefab("UI/Prefabs/Bag/B"));
}

TEST_F(BundleLoading, ParallelLoadsAnswerEveryCaller) {
    Pack({{"a/wolf.template", "{}", {"a/fur.template"}}, {"a/fur.template", "{}"}, {"a/bear.template", "{}"}});
    std::vector<std::string> answers;
    // Wolf is asked for twice, so that the second request meets one already under way.
    for (const char* path : {"a/wolf", "a/bear", "a/wolf"}) loads->LoadPrefabAsync(path, RecordAnswers(answers));
    EXPECT_TRUE(loads->LoadPrefab("a/wolf")) << "who cannot wait has it at once";
    // Loading at once doesn't answer the waiting callers on the spot; their answers come in later
    // steps.
    EXPECT_THAT(answers, IsEmpty());
    StepUntil([&] { return answers.size() == 3; });
    EXPECT_THAT(answers, testing::UnorderedElementsAre("wolf", "wolf", "bear"));
    // Four requests for the wolf leave one reference on its bundle, and its need for the fur
    // leaves one there. More would keep the bundles open for good.
    EXPECT_EQ(ReferenceCount("a/wolf.content"), 1);
    EXPECT_EQ(ReferenceCount("a/fur.content"), 1);
    EXPECT_TRUE(loads->LoadPrefab("a/wolf"));
}

// An asset that is being loaded arrives, although its bundle is read anew and closed meanwhile.
TEST_F(BundleLoading, ClosedBundleStillDeliversLoadingAsset) {
    Pack({{"Animation/wolf.template", "{}"}});
    // Opens the file afresh at each call, so that UpdateFrom below gets a second, independent
    // bundle.
    auto openBundle = [&] {
        return engine::New<LoadedBundle>("wolf", engine::Bundle::Open(BundleFilePath("animation/wolf.content")), 1);
    };
    auto bundle = openBundle();
    // Tells "no answer yet" from "answered with nothing", which a plain pointer couldn't.
    std::optional<engine::Ptr<engine::Template>> wolf;
    loads->StartTask(bundle->LoadAssetAsync("wolf", engine::TypeOf<engine::Template>(), [&](const engine::Value& data) {
        wolf = engine::FromValue<engine::Ptr<engine::Template>>(data);
    }));
    // The request is still running when its bundle gets new content and is then closed.
    bundle->UpdateFrom(*openBundle());
    bundle->Unload();
    StepUntil([&] { return wolf.has_value(); });
    EXPECT_TRUE(*wolf);
}

TEST_F(BundleLoading, FailedRequestsEndAndCanBeRetried) {
    Pack({{"a/wolf.template", "{}", {"a/fur.template"}},
          {"a/fur.template", "{}"},
          {"a/broken.template", "{\"components\": 5}"}});
    // Kept so that the bundle can be restored at the end, after both kinds of damage.
    std::string intactContent = engine::files::ReadText(BundleFilePath("a/wolf.content"));
    for (bool missing : {true, false}) {
        SCOPED_TRACE(missing ? "no file" : "no bundle");
        if (missing)
            engine::files::Delete(BundleFilePath("a/wolf.content"));
        else
            DamageBundle("a/wolf.content");
        std::vector<std::string> answers;
        // Five ways to fail, and each has to answer: twice the same unreadable bundle, an unknown
        // path, an empty one, and a bundle that opens but holds a template with a number where its
        // components belong.
        for (const char* path : {"a/wolf", "a/wolf", "a/nowhere", "", "a/broken"})
            loads->LoadPrefabAsync(path, RecordAnswers(answers));
        StepUntil([&] { return answers.size() == 5; });
        EXPECT_THAT(answers, testing::Each("none"));
        EXPECT_FALSE(loads->LoadPrefab("a/wolf"));
        // 0 and not -100: the fur was loaded for the wolf and is still there, but the failed
        // requests have given back their hold on it.
        EXPECT_EQ(ReferenceCount("a/fur.content"), 0) << "those who wanted it are gone";
    }
    engine::files::Write(BundleFilePath("a/wolf.content"), std::string_view(intactContent));
    // A failure isn't remembered: once the file is whole again, the next request succeeds.
    EXPECT_TRUE(loads->LoadPrefab("a/wolf"));
}

TEST_F(BundleLoading, MissingOrCircularDependenciesDoNotBlock) {
    // The wolf needs the fur, whose file is deleted below, and the den; the den needs the wood,
    // and the wood needs the wolf again. Waiting for all of them to be ready would never end.
    Pack({{"a/wolf.template", "{}", {"a/fur.template", "a/den.template"}},
          {"a/fur.template", "{}"},
          {"a/den.template", "{}", {"a/wood.template"}},
          {"a/wood.template", "{}", {"a/wolf.template"}}});
    engine::files::Delete(BundleFilePath("a/fur.content"));
    std::vector<std::string> answers;
    loads->LoadPrefabAsync("a/wolf", RecordAnswers(answers));
    StepUntil([&] { return answers.size() == 1; });
    EXPECT_THAT(answers, ElementsAre("wolf"));
    // A bundle is freed after those that need it, so one call may not reach them all. Three have
    // to be enough, even though the need runs in a circle.
    loads->Clear();
    loads->Clear();
    loads->Clear();
    EXPECT_EQ(bundles.Count(), 0u);
    EXPECT_TRUE(loads->LoadPrefab("a/wood"));
}

// Three bundles need each other in a circle, and one of them can't be read. Every request ends, also when one of them
// is loaded at once in between.
TEST_F(BundleLoading, RequestsInDependencyCircleAlwaysEnd) {
    const std::string names[] = {"wolf", "den", "wood"};
    Pack({{"a/wolf.template", "{}", {"a/den.template"}},
          {"a/den.template", "{}", {"a/wood.template"}},
          {"a/wood.template", "{}", {"a/wolf.template"}}});
    for (const std::string& broken : names) {
        const std::string file = BundleFilePath("a/" + broken + ".content"),
                          intactContent = engine::files::ReadText(file);
        engine::files::Write(file, std::string_view("no bundle"));
        for (const std::string& first : names) {
            for (const std::string& atOnce : names) {
                // The number of steps decides how far the first request has come when the loading
                // at once cuts in: from not begun, at 0, to three steps later. With three bundles
                // each to break, to ask for first and to load at once, that makes 108 cases.
                for (int frames = 0; frames < 4; ++frames) {
                    std::vector<std::string> answers;
                    loads->LoadPrefabAsync("a/" + first, RecordAnswers(answers));
                    for (int i = 0; i < frames; ++i) runtime.Step(0.02);
                    // Only the broken bundle itself fails. The other two load although something
                    // they need can't be read.
                    EXPECT_EQ(static_cast<bool>(loads->LoadPrefab("a/" + atOnce)), atOnce != broken);
                    for (const std::string& name : names) loads->LoadPrefabAsync("a/" + name, RecordAnswers(answers));
                    // One answer from the first request and three from the loop.
                    StepUntil([&] { return answers.size() == 4; });
                    // Ends the test at a missing answer, as the next round would otherwise start
                    // with a request still open.
                    ASSERT_EQ(answers.size(), 4u) << broken << ' ' << first << ' ' << atOnce << ' ' << frames;
                    // Empties the circle, so that the next case doesn't find bundles loaded by
                    // this one.
                    for (int i = 0; i < 3; ++i) loads->Clear();
                }
            }
        }
        engine::files::Write(file, std::string_view(intactContent));
    }
}

TEST_F(BundleLoading, IdleBundlesCloseAfterHalfMinute) {
    Pack({{"a/wolf.template", "{}", {"a/fur.template"}}, {"a/fur.template", "{}"}});
    std::vector<std::string> answers;
    // With false as the last argument the answer comes before the call returns. The caller holds a
    // reference until it is given back below, which is why 31 seconds don't close anything.
    loads->LoadAssetBundle("a/wolf", RecordAnswers(answers), false);
    EXPECT_THAT(answers, ElementsAre("a/wolf.content"));
    runtime.Step(31);
    EXPECT_EQ(bundles.Count(), 2u);
    bundles.UnReferenceLoadedBundle("a/wolf.content");
    // The half minute runs from the release: at 29 seconds both bundles are open, at 31 the wolf's
    // is closed. That frees the fur, whose own half minute begins then, so it takes another 31
    // seconds.
    runtime.Step(29);
    EXPECT_EQ(bundles.Count(), 2u);
    runtime.Step(2);
    EXPECT_EQ(bundles.Count(), 1u) << "what it needed is free only now";
    runtime.Step(31);
    EXPECT_EQ(bundles.Count(), 0u);
    EXPECT_THAT(Problems(), IsEmpty());
}

// --- Scenes

TEST_F(BundleLoading, LoadedSceneWaitsForActivation) {
    Pack({{"Scenes/Forest.scene", "{\"objects\": [{\"name\": \"moss\"}]}"}});
    std::vector<std::string> answers;
    engine::Ptr<engine::SceneLoad> operation;
    float reached = 0;
    // Keeps the operation, since the loaded scene can only be let in through it, and the last
    // progress reported.
    LevelLoader::OnAsyncLoading().push_back([&](const engine::Ptr<engine::SceneLoad>& load, float rate) {
        operation = load;
        reached = rate;
    });
    // Only the last part of the path names the scene: this one and plain "Forest" below lead to
    // the same bundle. The first flag asks for loading over several steps, the second for loading
    // the scene itself and not just its bundle.
    loads->LoadScene("Scene/map/Forest", RecordAnswers(answers), true, true);
    StepUntil([&] { return answers.size() == 2; });
    EXPECT_THAT(answers, ElementsAre("scenes/forest.content", "true"));
    EXPECT_EQ(reached, 1);
    EXPECT_EQ(bundles.Count(), 0u) << "no longer needed";
    // The scene is loaded, but its objects may not appear before activation is allowed, however
    // often the game steps.
    runtime.Step(0);
    EXPECT_FALSE(runtime.Find("moss"));
    operation->AllowActivation(true);
    runtime.Step(0);
    runtime.Step(0);
    EXPECT_TRUE(runtime.Find("moss"));
    EXPECT_THAT(Problems(), IsEmpty());

    answers.clear();
    loads->LoadScene("Forest", RecordAnswers(answers), false, true);
    // Loaded at once, the answers come in the other order: first the scene's, then the bundle's.
    EXPECT_THAT(answers, ElementsAre("true", "scenes/forest.content"));
}

TEST_F(BundleLoading, PreparedSceneStaysUntilClear) {
    Pack({{"Scenes/Forest.scene", "{\"objects\": []}"}});
    std::vector<std::string> answers;
    // With false as the last argument just the bundle is opened, and there is one answer.
    // Preparing twice still leaves a single reference.
    for (int i = 0; i < 2; ++i) loads->LoadScene("Forest", RecordAnswers(answers), false, false);
    EXPECT_THAT(answers, ElementsAre("scenes/forest.content", "scenes/forest.content"));
    EXPECT_EQ(ReferenceCount("scenes/forest.content"), 1);
    loads->LoadScene("Forest", nullptr, false, true);
    // Loading a prepared scene doesn't use up the preparation. Without one, as in
    // LoadedSceneWaitsForActivation, the bundle is gone after the load.
    EXPECT_EQ(ReferenceCount("scenes/forest.content"), 1);
    loads->Clear();
    EXPECT_EQ(bundles.Count(), 0u);
}

TEST_F(BundleLoading, UnloadableSceneIsReported) {
    Pack(
        {{"Scenes/Forest.scene", "{\"objects\": [{\"name\": \"moss\"}]}"}, {"Scenes/Wrong.scene", "{\"objects\": 5}"}});
    std::string intactContent = engine::files::ReadText(BundleFilePath("scenes/forest.content"));
    DamageBundle("scenes/forest.content");
    std::vector<std::string> answers;
    // The number of answers tells where it failed: one "none" if the bundle can't be had, two if
    // the bundle opened, the second for the scene in it. The list is returned as a copy, since the
    // next call clears it.
    auto answer = [&](const char* scene, size_t count) {
        answers.clear();
        loads->LoadScene(scene, RecordAnswers(answers), true, true);
        StepUntil([&] { return answers.size() == count; });
        return answers;
    };
    EXPECT_THAT(answer("", 1), ElementsAre("none"));
    EXPECT_THAT(answer("Nowhere", 1), ElementsAre("none"));
    EXPECT_THAT(answer("Forest", 1), ElementsAre("none"));
    // This bundle can be read, but its objects are a number instead of a list.
    EXPECT_THAT(answer("Wrong", 2), ElementsAre("scenes/wrong.content", "false"));
    engine::files::Write(BundleFilePath("scenes/forest.content"), std::string_view(intactContent));
    // The failure before left nothing behind that would spoil a later attempt.
    EXPECT_THAT(answer("Forest", 2), ElementsAre("scenes/forest.content", "true"));
    EXPECT_EQ(bundles.Count(), 0u);
}

TEST_F(BundleLoading, MemoryStaysLevel) {
    std::vector<Text> texts = {{"Effect/shared.template", "{}"}};
    Text scene{"Scenes/Forest.scene", "{\"objects\": [{\"name\": \"moss\"}]}"};
    for (int i = 0; i < 50; ++i) {
        std::string model = "Animation/monster/m" + std::to_string(i) + ".template";
        texts.push_back({model, "{\"children\": [{}]}", {"Effect/shared.template"}});
        // The scene uses every tenth model, five in all, so some bundles are needed by the scene
        // and also loaded by themselves, and the shared effect is needed by all fifty.
        if (i % 10 == 0) scene.uses.push_back(model);
    }
    texts.push_back(scene);
    Pack(texts);
    size_t objects = 0, assets = 0, left = 0;
    for (int round = 0; round < 200; ++round) {
        loads->LoadScene("Forest", nullptr, false, true);
        for (int i = 0; i < 50; ++i) ASSERT_TRUE(loads->LoadPrefab("Animation/monster/m" + std::to_string(i)));
        runtime.Step(0.1);
        loads->Clear();
        // Measured after the second round, as the first may create things that stay for good. From
        // there on, 198 more rounds may add nothing.
        if (round == 1) {
            objects = runtime.ObjectCount();
            assets = engine::Shared<engine::Assets>().Loaded().size();
            left = bundles.Count();
        }
    }
    EXPECT_EQ(runtime.ObjectCount(), objects);
    EXPECT_EQ(engine::Shared<engine::Assets>().Loaded().size(), assets);
    EXPECT_EQ(bundles.Count(), left);
    EXPECT_LE(left, 1u) << "at most what the last ones needed";
}

}  // namespace
}  // namespace QEND
