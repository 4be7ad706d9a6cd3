// Entering scenes: at once, in the background, held back, and several at a time.
#include "engine/scene/Scenes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/assets/Bundle.h"
#include "engine/assets/BundleMaker.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Writes five small bundles into a temporary folder and opens four of them. The fifth,
// resources.content, is left to be found through the packaged folder. Each valid scene of the
// opened bundles has two objects, its ground and a tree whose template lies in another bundle.
class SceneChanges : public testing::Test {
protected:
    SceneChanges() {
        log::SetSink([this](Severity severity, std::string_view line) {
            if (severity != Severity::Log) lines.emplace_back(line);
        });
        auto scene = [](const std::string& ground) {
            return R"({"objects": [{"name": ")" + ground + R"("}, {"template": "tree.template"}]})";
        };
        WriteBundle(folder / "trees", {{"tree.template", "{\"name\": \"tree\"}"}});
        WriteBundle(folder / "forest", {{"Scenes/Forest.scene", scene("moss"), {"tree.template"}}});
        WriteBundle(folder / "beach", {{"Scenes/Beach.scene", scene("sand"), {"tree.template"}}});
        WriteBundle(folder / "wrong", {{"Scenes/Wrong.scene", "{\"objects\": 5}"}});
        WriteBundle(folder / "resources.content", {{"Resources/Init.scene", "{\"objects\": [{\"name\": \"init\"}]}"}});
        Shared<Folders>().packaged = folder.Path();
        for (const char* name : {"trees", "forest", "beach", "wrong"}) bundles.push_back(Bundle::Open(folder / name));
    }
    // The sink refers to this fixture's lines, so it has to go before they do.
    ~SceneChanges() override { log::SetSink(nullptr); }

    // The name must belong to an existing scene, as LoadInBackground gives null for others.
    // Activation is forbidden before the first step; otherwise the scene would be entered as soon
    // as it is loaded, and the progress would not rest at ReadyProgress.
    Ptr<SceneLoad> LoadUntilReady(const char* name) {
        auto load = scenes.LoadInBackground(name);
        load->AllowActivation(false);
        StepUntil(runtime, [&] { return load->Progress() == SceneLoad::ReadyProgress; });
        return load;
    }

    // Declared first and so destroyed last, after the bundles that were opened from it.
    TempFolder folder;
    Runtime runtime;
    Scenes& scenes = Shared<Scenes>();
    std::vector<Ptr<Bundle>> bundles;
    std::vector<std::string> lines;
};

TEST_F(SceneChanges, HappenAtEndOfFrame) {
    Ref<SceneObject> old = runtime.Create("old"), stays = runtime.Create("stays");
    stays->SurviveSceneLoads();
    EXPECT_FALSE(scenes.Load("Nowhere"));
    EXPECT_FALSE(scenes.Load("Wrong"));
    EXPECT_THAT(lines, ElementsAre("there is no Scene Nowhere",
                                   HasSubstr("Scenes/Wrong.scene: line 1: a whole number where an array should be")));
    // The spelling differs from Forest.scene: capitals don't matter when a scene is looked up, and
    // ActiveScene below gives the name of the file.
    EXPECT_TRUE(scenes.Load("forest"));
    EXPECT_TRUE(old);
    EXPECT_EQ(runtime.Find("moss"), nullptr);
    runtime.Step(0);
    EXPECT_FALSE(old);
    EXPECT_TRUE(stays);
    EXPECT_TRUE(runtime.Find("moss"));
    EXPECT_TRUE(runtime.Find("tree"));
    EXPECT_EQ(runtime.ActiveScene(), "Forest");

    EXPECT_TRUE(scenes.Load("Forest")) << "as often as one likes";
    EXPECT_TRUE(scenes.Load("Init")) << "a built-in one; and the last one counts";
    runtime.Step(0);
    EXPECT_EQ(runtime.ActiveScene(), "Init");
    // These are stays, which survives both changes, and init. Forest was asked for in the same
    // frame and left nothing behind.
    EXPECT_EQ(runtime.ObjectCount(), 2u);
}

TEST_F(SceneChanges, WaitUntilActivationIsAllowed) {
    EXPECT_EQ(scenes.LoadInBackground("Nowhere"), nullptr);
    auto load = LoadUntilReady("Forest");
    // Once a load is ready it must no longer need its bundles, so they are let go before the scene
    // is entered.
    bundles.clear();
    runtime.Step(0);
    EXPECT_EQ(load->Progress(), SceneLoad::ReadyProgress);
    EXPECT_EQ(runtime.Find("moss"), nullptr);
    load->AllowActivation(true);
    EXPECT_FALSE(load->Done());
    runtime.Step(0);
    EXPECT_TRUE(runtime.Find("moss")) << "without its bundle";
    EXPECT_TRUE(runtime.Find("tree"));
    runtime.Step(0);
    EXPECT_TRUE(load->Done());
    EXPECT_EQ(load->Progress(), 1);
    EXPECT_EQ(load->Error(), "");
}

TEST_F(SceneChanges, FollowFinishedBackgroundLoads) {
    auto load = scenes.LoadInBackground("Beach");
    EXPECT_EQ(load->Progress(), 0);
    StepUntil(runtime, [&] { return load->Done(); });
    EXPECT_EQ(runtime.ActiveScene(), "Beach");

    auto wrong = scenes.LoadInBackground("Wrong");
    StepUntil(runtime, [&] { return wrong->Done(); });
    EXPECT_THAT(wrong->Error(), HasSubstr("an array should be"));
    // A failed load is done as well, but short of ReadyProgress. Done alone therefore doesn't mean
    // that the scene was entered; Error tells.
    EXPECT_LT(wrong->Progress(), SceneLoad::ReadyProgress);
    EXPECT_EQ(runtime.ActiveScene(), "Beach");
}

TEST_F(SceneChanges, DropScenesThatStillWait) {
    auto forest = LoadUntilReady("Forest"), beach = LoadUntilReady("Beach"), second = LoadUntilReady("Beach");
    forest->AllowActivation(true);
    beach->AllowActivation(true);
    runtime.Step(0);
    EXPECT_EQ(runtime.ActiveScene(), "Beach") << "the last one asked for";
    // Entering Beach has already dropped this load, so allowing it now must have no effect, even
    // though it was ready.
    second->AllowActivation(true);
    runtime.Step(0);
    runtime.Step(0);
    EXPECT_EQ(runtime.ActiveScene(), "Beach");
    EXPECT_EQ(runtime.ObjectCount(), 2u);
    EXPECT_EQ(beach->Error(), "");
    for (const auto& dropped : {forest, second}) {
        EXPECT_TRUE(dropped->Done());
        EXPECT_EQ(dropped->Error(), "another scene was entered first");
    }
}

}  // namespace
}  // namespace engine
