// The sample world is sound: it packs without a complaint, and has everything that the game looks for by name.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/animation/ClipPlayer.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleNames.h"
#include "engine/assets/Manifest.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/text/Text.h"
#include "packer/Packer.h"
#include "packer/TableScripts.h"
#include "types.h"

namespace packer {
namespace {

using namespace engine;

// The sample is packed into a temporary folder and then opened through the engine's own bundle,
// asset and scene calls, so a pack that reports no error but cannot be loaded fails as well.
TEST(SampleContent, PacksCleanlyWithAllRequiredAssets) {
    engine::TempFolder target;
    const PackResult result = Pack("sample/content", target.Path(), &QEND::AddGameTypes);
    ASSERT_THAT(result.errors, testing::IsEmpty());
    EXPECT_THAT(result.hints, testing::IsEmpty());

    // The packages are copied beside the rest, as in a game that has fetched all of them.
    namespace fs = std::filesystem;
    // Copying a folder onto one that exists merges the contents, so what lies inside a package
    // lands directly under the target and not in a folder named after the package.
    for (const auto& package : fs::directory_iterator(target / PackagesFolder))
        fs::copy(package, target.Path(), fs::copy_options::recursive);

    Runtime runtime;
    QEND::AddGameTypes(runtime.Types());
    Shared<Folders>().packaged = target.Path();
    std::vector<std::string> problems;
    // Messages of any severity but Log are gathered here and judged at the end, so a scene that
    // loads with a warning fails the test even when each lookup succeeds.
    log::SetSink([&](Severity severity, std::string_view line) {
        if (severity != Severity::Log) problems.emplace_back(line);
    });
    std::vector<Ptr<Bundle>> bundles;
    for (std::string_view name : Manifests) {
        // A manifest is a bundle named like its folder: for the name "Data" this opens Data/Data,
        // and the bundles that it lists are opened from Data/ too.
        std::string folder = target / std::string(name) + "/";
        auto manifest = Bundle::Open(folder + std::string(name))->Load<Manifest>(Manifest::AssetName);
        for (const std::string& bundle : manifest->AllBundles()) bundles.push_back(Bundle::Open(folder + bundle));
    }

    for (const char* path : {"Animation/player/zhanshi/zhanshi_M_1_pre", "Animation/player/cike/cike_W_1_pre",
                             "Animation/player/fashi/fashi_W_1_pre", "Animation/player/gongshou/gongshou_M_1_pre",
                             "Animation/monster/mon012_xueren_pre"}) {
        auto body = Shared<Assets>().Find(std::string(path) + ".template").As<Template>();
        ASSERT_TRUE(body) << path;
        const Transform& root = body->Root()->GetTransform();
        for (const char* child : {"Bip001", "body", "hand_left", "hand_right", "E_Root", "E_top", "DM_mount"})
            EXPECT_TRUE(root.FindChild(child)) << path << " has no " << child;
        // A length of zero counts as a missing clip.
        for (const char* clip : {"stand", "idle", "run", "attack001", "hit001", "die001"})
            EXPECT_GT(body->Root()->GetComponent<ClipPlayer>()->LengthOf(clip), 0) << path << " has no " << clip;
    }

    // The scene runs for one step before its camera is looked up.
    ASSERT_TRUE(Shared<Scenes>().Load("meadow"));
    runtime.Step(0.1);
    ASSERT_TRUE(Camera::Main());
    EXPECT_FALSE(Camera::Main()->Sees(LayerNumber("UI"))) << "what flies over the screen would fill the world";
    EXPECT_TRUE(runtime.Find("Audio1"));
    EXPECT_TRUE(Shared<Scenes>().Load("Start")) << "built in";
    runtime.Step(0.1);
    EXPECT_TRUE(Camera::Main());
    log::SetSink(nullptr);
    EXPECT_THAT(problems, testing::IsEmpty());
}

// The data on dungeons and bosses that the program reads follow from the rows that makers write.
TEST(SampleContent, DungeonAndBossTablesFollowWrittenRows) {
    // The changes below are made to a copy, so the sample itself stays as it is.
    const engine::TempFolder world;
    const std::string folder = world / "Lua/Config";
    std::filesystem::create_directories(folder);
    std::filesystem::copy("sample/content/Lua/Config", folder);
    // Comparing the texts catches a sample row that has been reworded: the replacement would find
    // nothing, and the test would go on with unchanged data. ASSERT_NE leaves only this lambda,
    // not the test.
    auto change = [&](const std::string& script, const std::string& from, const std::string& to) {
        const std::string text = files::ReadText(folder + script), changed = ReplaceAll(text, from, to);
        ASSERT_NE(text, changed);
        files::Write(folder + script, changed);
    };
    // Only the monster at {20, 66} becomes 480, so the list expected below, "470,480", still has a
    // 470 from what was not changed.
    change("/Dungeons.lua", "{monster = 470, at = {20, 66}", "{monster = 480, at = {20, 66}");
    // The quest loses its id column and gains a boss, so row 2 of t_worldboss has to be found by
    // the key [2] and name monster 480.
    change("/Quests.lua", "[2] = {id = 2, show = true}", "[2] = {show = true, boss = {monster = 480, at = {30, 30}}}");
    // The scripts go on when a row lacks a column. Otherwise the packer would name the script, not the row.
    change("/Maps.lua", "{npc = 3, at = {24, 30}, facing = 110}", "{npc = 3}");
    // With the column renamed, the row is still valid Lua but has no attributes.
    change("/Actors.lua", "attributes = {MaxHP = 450,", "figures = {MaxHP = 450,");
    change("/Actors.lua", "scale = 2, level = 3, hpCount = 3", "scale = 2, hpCount = 3");
    TableScripts tables(world.Path());
    ASSERT_EQ(tables.Failure(), "");
    auto row = [&](const char* table, int id) {
        return tables.Globals()->Get<ScriptTable>(table)->Get<ScriptTable>(id);
    };
    EXPECT_EQ(row("t_secretAreaDupl", 1)->Get<std::string>("normolMonsterIDList"), "470,480");
    EXPECT_EQ(row("t_worldboss", 2)->Get<int>("monster"), 480);
}

}  // namespace
}  // namespace packer
