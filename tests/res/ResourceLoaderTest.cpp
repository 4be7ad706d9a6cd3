// The game's way to its assets.
#include "res/ResourceLoader.h"

#include "PackedContent.h"
#include "config/ClientSetting.h"
#include "core/LuaMgr.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"
#include "res/ResSetting.h"
#include "types.h"

namespace QEND {
namespace {

using testing::ElementsAre;

class Resources : public PackedContent {
protected:
    ResourceLoader& loader = *CoreEntry::gResLoader();
};

TEST_F(Resources, TemplatesAreCachedUntilReleased) {
    Pack({{"UI/Prefabs/Glow/Glow.template", "{\"name\": \"glow\", \"active\": false}"},
          {"UI/Prefabs/Glow/Other.template", "{}"}});
    auto glow = loader.LoadResource("UI/Prefabs/Glow/Glow");
    ASSERT_TRUE(glow);
    // The cache ignores the case of a path, so this returns the same template and not a second
    // one.
    EXPECT_EQ(loader.Load("ui/prefabs/glow/glow"), glow);
    bool called = false;
    loader.LoadAsync("UI/Prefabs/GLOW/Glow", engine::TypeOf<engine::Template>(),
                     [&](const engine::Value& data) { called = data.RecordPtr() == glow; });
    EXPECT_TRUE(called) << "within the call";
    // The cache still knows the path, but its template has been released. The loader has to notice
    // that and load a new one.
    glow->Release();
    auto again = loader.LoadResource("UI/Prefabs/Glow/Glow");
    EXPECT_TRUE(again) << "one that is gone is loaded anew";
    EXPECT_NE(again, glow);
    EXPECT_FALSE(loader.LoadResource("UI/Prefabs/Glow/None"));

    auto* place = runtime.Create("place");
    place->GetTransform().SetPosition({1, 2, 3});
    // The template is inactive, but its clone is active and stands at the position of the given
    // transform. A missing template gives null.
    auto* clone = loader.ClonePre("UI/Prefabs/Glow/Glow", &place->GetTransform(), true);
    EXPECT_TRUE(clone->ActiveInHierarchy());
    EXPECT_EQ(clone->GetTransform().Position(), engine::Vec3(1, 2, 3));
    EXPECT_EQ(loader.ClonePre("UI/Prefabs/Glow/None"), nullptr);
}

TEST_F(Resources, ShadersStayLoadedAndWrongTypesFail) {
    Pack({{"Shaders.shader", "{}"}, {"Effect/Glow.template", "{}"}});
    // Pack() has listed "shaders.content" in a manifest, and this replaces the file's content. The
    // shader "Game/Effect Add" is found under a file name with '-' for the slash and without the
    // space.
    Write(BundleFilePath("shaders.content"), {{"Game-EffectAdd.shader", "{\"name\": \"Game/Effect Add\"}"}});
    EXPECT_TRUE(loader.LoadShader("Game/Effect Add"));
    loads->Clear();
    EXPECT_EQ(bundles.Count(), 1u) << "shaders stay";
    // A wrong type gives null without a message here, while LoadAsync logs an error for it.
    // LoadAsync also accepts a null callback.
    EXPECT_EQ(loader.Load("Effect/Glow", engine::TypeOf<engine::Texture>()), nullptr);
    EXPECT_THAT(Problems(), ElementsAre());
    loader.LoadAsync("Effect/Glow", engine::TypeOf<engine::Texture>(), nullptr);
    EXPECT_THAT(Problems(), ElementsAre("E 没有这种类型"));
}

TEST_F(Resources, TextsLoadBeforeAndAfterStart) {
    // The load module hasn't started yet, so the text has to come from a bundle that is already
    // open. That bundle is closed before Pack(), so "late" can't be mixed up with it.
    Write(folder / "open", {{"Lua/main.lua", "early"}});
    auto open = engine::Bundle::Open(folder / "open");
    EXPECT_EQ(loader.LoadTextAsset("Lua/main.lua")->Text(), "early");
    open->Close();
    Pack({{"Lua/main.lua", "late"}});
    EXPECT_EQ(loader.LoadTextAsset("Lua/main.lua")->Text(), "late");
}

TEST_F(Resources, ScriptsCanLoadAssets) {
    Pack({{"Lua/main.lua", R"(
              local loader = Native.QEND.CoreEntry.gResLoader
              name = loader:Load("Effect/Glow").name
              clone = loader:ClonePre("Effect/Glow")
              loader:LoadAsync("Effect/None", Native.engine.Template, function(asset) missing = asset == nil end)
              loader:LoadPrefabFromPoolAsync("Effect/Glow", nil)  -- which is there already
          )"},
          {"Effect/Glow.template", "{}"}});
    // The script reaches the loader through Native.QEND, so the types are added before the Lua
    // manager is asked for.
    AddGameTypes(runtime.Types());
    auto globals = CoreEntry::gLuaMgr()->Globals();
    EXPECT_EQ(globals->Get<std::string>("name"), "Glow");
    EXPECT_TRUE(globals->Get<engine::Ref<engine::SceneObject>>("clone"));
    // The test makes no step of its own, so the callback for the missing asset must already have
    // run with nil.
    EXPECT_TRUE(globals->Get<bool>("missing"));
}

TEST_F(Resources, SettingsFollowReloads) {
    // The reference is taken once, before any reload, and must see later values. A key that isn't
    // set gives -1.
    ClientSetting& settings = ResSetting::Instance();
    EXPECT_EQ(settings.GetIntValue("resversion"), -1);
    ClientSetting::Instance().ReloadClientBackstage("resversion=7");
    EXPECT_EQ(settings.GetIntValue("resversion"), 7);
    // Reading the client's own settings again must not drop the values that came from the
    // backstage text.
    ClientSetting::Instance().ReLoadClientSettingData();
    EXPECT_EQ(settings.GetIntValue("resversion"), 7);
}

}  // namespace
}  // namespace QEND
