/*
 * Writes a tiny packaged game into a temporary folder, a manifest and one bundle with a single
 * template, and loads that template through the resource loader. Repeated loads are then timed
 * against a look-up of the same key in a plain map, and have to get by without allocations.
 */
#include <filesystem>

#include "Compare.h"
#include "core/CoreEntry.h"
#include "engine/assets/BundleFile.h"
#include "engine/assets/Manifest.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

void WriteBundle(const std::string& path, const std::string& name, const std::string& kind, const std::string& text) {
    engine::BundleFile::Content content{{.path = name, .kind = kind}, text};
    engine::BundleFile::Write(path, {content});
}

TEST(ResourceLoader, CachedTemplatesLoadWithoutAllocations) {
    std::string folder = std::filesystem::temp_directory_path() / "client-bench-res";
    engine::files::CreateFolder(folder + "/World_Bundles/effect");
    engine::Manifest manifest({{"effect/glow.content", {}}});
    WriteBundle(folder + "/World_Bundles/World_Bundles", "manifest.manifest", "engine.Manifest", manifest.ToText());
    WriteBundle(folder + "/World_Bundles/effect/glow.content", "Effect/Glow.template", "engine.Template", "{}");

    engine::Runtime runtime;
    // Has to be set before `Init` runs below, as the manifest and the bundle lie in this folder.
    engine::Shared<engine::Folders>().packaged = folder;
    CoreEntry::CoreRootObj()->AddComponent<LoadModule>()->Init(nullptr);
    ResourceLoader& loader = *CoreEntry::gResLoader();
    // The first load stays outside the measurements, so both checks see only repeated loads of a
    // path that was found before.
    ASSERT_TRUE(loader.LoadResource("Effect/Glow"));
    std::unordered_map<std::string, int> plainMap = {{"Effect/Glow", 1}};
    std::string path = "Effect/Glow";
    // `DoNotOptimize` keeps the compiler from dropping a look-up whose result nobody uses.
    auto lookUp = [&] { benchmark::DoNotOptimize(plainMap.find(path)); };
    auto load = [&] { benchmark::DoNotOptimize(loader.LoadResource(path)); };
    EXPECT_LE(MeasureRatio("a remembered template against a look-up in a map", lookUp, load), 8);
    EXPECT_EQ(CountAllocations(load), 0);
    engine::files::DeleteFolder(folder);
}

}  // namespace
}  // namespace QEND
