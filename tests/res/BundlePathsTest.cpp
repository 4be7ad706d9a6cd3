// The bundle in which an asset lies, and where that bundle's file is looked for.
#include "PackedContent.h"
#include "engine/localisation/Localisation.h"
#include "res/FileHelper.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Adds nothing to its base; it gives these tests their own name.
class BundlePaths : public PackedContent {};

TEST_F(BundlePaths, PathsMapToBundleNames) {
    // Makes one bundle of the whole folder. The name is compared with its case:
    // "UI/Materials/Glow" goes to the folder's bundle, while the same path in small letters gets a
    // bundle of its own.
    FileHelper::AddBigBundleName("UI/Materials");
    const std::pair<const char*, const char*> names[] = {
        {"Data/ClientSetting", "data.content"},
        {"UI/Materials/Glow", "ui/materials.content"},
        {"ui/materials/glow", "ui/materials/glow.content"},
        {"UI/Prefabs/Bag/UIBag", "ui/prefabs/bag.content"},
        {"shaders", "shaders.content"},
        // A path that is a bundle's name already stays the same, whatever the rules for its folder say.
        {"lua/ui/bag.content", "lua/ui/bag.content"},
        {"ui/prefabs/common/buttons.content", "ui/prefabs/common/buttons.content"},
    };
    for (const auto& [path, bundle] : names) EXPECT_EQ(FileHelper::CheckBundleName(path), bundle);
}

TEST_F(BundlePaths, ManifestsListBundlesAndDependencies) {
    // The third entry of a text lists what it uses. It makes the bag's bundle depend on that of
    // the glow.
    Pack({{"Lua/main.lua", ""}, {"UI/Prefabs/Bag/UIBag.template", "{}", {"Effect/glow.template"}}});
    Write(BundleFilePath("effect/glow.content"), {{"Effect/glow.template", "{}"}});
    using Module = LoadModule;
    // Names under data and lua belong to the scripts, those under ui to the interface, and the
    // rest to the world. The name of a manifest gives that manifest itself.
    EXPECT_EQ(loads->GetManifestType("data.content"), Module::Lua_Bundles);
    EXPECT_EQ(loads->GetManifestType("lua/ui.content"), Module::Lua_Bundles);
    EXPECT_EQ(loads->GetManifestType("ui/prefabs/bag.content"), Module::UI_Bundles);
    EXPECT_EQ(loads->GetManifestType("shaders.content"), Module::World_Bundles);
    EXPECT_EQ(loads->GetManifestType("UI_Bundles"), Module::UI_Bundles);
    EXPECT_THAT(loads->GetDependencies("ui/prefabs/bag.content"), ElementsAre("effect/glow.content"));
    EXPECT_TRUE(loads->ManifestHasBundleInfo("UI/Prefabs/Bag.content"));
    EXPECT_TRUE(loads->ManifestHasBundleInfo("Lua_Bundles"));
    EXPECT_THAT(Problems(), IsEmpty());
    // The message shows the name in small letters, the form in which it was looked up.
    EXPECT_FALSE(loads->ManifestHasBundleInfo("Nowhere.content"));
    EXPECT_THAT(Problems(), ElementsAre("E 清单中无该bundle: nowhere.content"));

    // Bundles with pictures of the player's language may be missing: that is no error.
    auto& texts = engine::Shared<engine::Localisation>();
    // German has to exist as a language before it can be chosen. The folder "German" in the path
    // below then marks a bundle that may be absent.
    texts.Source(0)->Import("Key,German\nhello,Hallo\n", engine::LanguageSource::ImportMode::Replace);
    texts.ChooseLanguage("German");
    EXPECT_FALSE(loads->ManifestHasBundleInfo("UI/Atlas/German/Title.content"));
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(BundlePaths, UpdatedFilesTakePrecedence) {
    const std::string bundle = "UI_Bundles/ui/prefabs/bag.content";
    Pack({{"UI/Prefabs/Bag/UIBag.template", "{}"}});
    auto findFile = [&] { return FileHelper::SearchFilePath("UI_Bundles", "ui/prefabs/bag.content"); };
    // From the weakest place to the strongest. Earlier copies stay, so each round shows that the
    // new one wins over them.
    for (const char* place : {"", "SubPackage/", "DirVersion/"}) {
        Write(folder / (place + bundle), {{"a.template", "{}"}});
        EXPECT_EQ(findFile(), folder / (place + bundle));
    }
    EXPECT_EQ(FileHelper::SearchFilePath("UI_Bundles", "ui/prefabs/none.content"), "") << "in no manifest";
    engine::files::DeleteFolder(folder / "DirVersion");
    engine::files::DeleteFolder(folder / "SubPackage");
    engine::files::DeleteFolder(folder / "UI_Bundles");
    // With all copies deleted, the path is still returned, as the manifest lists the bundle. A
    // caller can't take a path as proof that the file exists.
    EXPECT_EQ(findFile(), folder / bundle) << "where it should be";
}

}  // namespace
}  // namespace QEND
