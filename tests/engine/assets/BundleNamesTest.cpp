/*
 * Checks how an asset path turns into the name of its bundle, and which manifest lists that
 * bundle. Each case runs both steps, but the manifest is looked up from the expected bundle name,
 * so a failure in the first step does not spill into the second.
 */
#include "engine/assets/BundleNames.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(BundleNames, FollowTheFolders) {
    struct {
        const char *path, *bundle, *manifest;
    } cases[] = {
        {"Data/ClientSetting", "data.content", "Lua_Bundles"},
        {"Lua/UI/Bag.lua", "lua/ui.content", "Lua_Bundles"},
        {"UI/Prefabs/VersionUpdate/VersionUpdatePanel", "ui/prefabs/versionupdate.content", "UI_Bundles"},
        {"UI/Prefabs/UIMain", "ui/prefabs/uimain.content", "UI_Bundles"},
        {"ui/prefabs/a/ab/a", "ui/prefabs/ab.content", "UI_Bundles"},
        {"UI/Font/x/y", "ui/font.content", "UI_Bundles"},
        {"UI/Atlas/English/ItemIco", "ui/atlas/english/itemico.content", "UI_Bundles"},
        {"Sound/common/broked/xiangzi01", "sound/common/broked.content", "World_Bundles"},
        {"Sound/scene/x/y", "sound/scene/x/y.content", "World_Bundles"},
        {"Scenes/Init", "scenes/init.content", "World_Bundles"},
        {"shaders", "shaders.content", "World_Bundles"},
        {"shaders.content", "shaders.content", "World_Bundles"},
    };
    // Names come out in lower case, and one that already ends in .content gets no second ending.
    // Deeper folders may fold into one bundle: "UI/Font/x/y" belongs to "ui/font.content".
    for (const auto& [path, bundle, manifest] : cases) {
        EXPECT_EQ(BundleNameOf(path), bundle);
        EXPECT_EQ(ManifestThatLists(bundle), manifest) << bundle;
    }
}

}  // namespace
}  // namespace engine
