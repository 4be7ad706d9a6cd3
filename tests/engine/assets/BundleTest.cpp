// Bundles: assets by name and kind, at once and in the background, closing, sweeping, and files that are no bundles.
#include "engine/assets/Bundle.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Threads.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleMaker.h"
#include "engine/assets/BundleRequest.h"
#include "engine/assets/Manifest.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "engine/render/Texture.h"
#include "engine/scene/Template.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Has two references of different kinds, so that the text of a template can name other assets and
// the tests can see which of them were found.
struct Launcher : Component {
    static void Describe(Type<Launcher>& type) { type.Base<Component>().Fields<&Launcher::shot, &Launcher::script>(); }
    Ptr<Template> shot;
    Ptr<TextAsset> script;
};

// Gives each test an empty folder, a runtime and a record of the warnings and errors that were
// logged.
class Bundles : public testing::Test {
protected:
    Bundles() {
        runtime.Types().Add<Launcher>();
        // Plain messages are left out, so an empty list means that nothing went wrong, not that
        // nothing was logged.
        log::SetSink([this](Severity severity, std::string_view line) {
            if (severity != Severity::Log) lines.emplace_back(line);
        });
    }
    // The sink holds a pointer to this fixture, so it must be gone before the fixture is.
    ~Bundles() override { log::SetSink(nullptr); }

    std::string Write(const std::string& name, const std::vector<ContentText>& texts) {
        return WriteBundle(folder / name, texts);
    }

    // Expects that a request is still open when the call returns, and then runs frames until it is
    // done. This holds for requests that fail, too.
    template <class R>
    void WaitForRequest(const Ptr<R>& request) {
        ASSERT_TRUE(request);
        EXPECT_FALSE(request->Done()) << "never inside the call";
        StepUntil(runtime, [&] { return request->Done(); });
        EXPECT_EQ(request->Progress(), 1);
    }

    // Empties the record, so each check sees just the lines since the one before.
    std::vector<std::string> Lines() { return std::exchange(lines, {}); }

    TempFolder folder;
    Runtime runtime;
    std::vector<std::string> lines;
};

TEST_F(Bundles, GiveAssetsByNameAndKind) {
    std::string text(100000, 'x');
    // The two wolves share a name but not a kind, and the long text of one repeated letter shows
    // that contents are compressed: 100000 bytes must fit in a file of less than 2000.
    auto bundle = Bundle::Open(Write("a", {{"UI/Wolf.template", "{}"},
                                           {"UI/Wolf.txt", "a wolf"},
                                           {"Lua/Bag.lua", text},
                                           {"Lua/Old.lua.txt", "old"},
                                           {"Data/Empty.bin", ""}}));
    ASSERT_TRUE(bundle);
    EXPECT_LT(files::Length(folder / "a"), 2000) << "packed";
    EXPECT_EQ(bundle->AssetCount(), 5);
    EXPECT_EQ(bundle->AssetNames().front(), "ui/wolf.template");
    EXPECT_FALSE(bundle->HoldsScene());
    EXPECT_EQ(bundle->Load<TextAsset>("wolf")->Text(), "a wolf");
    EXPECT_EQ(bundle->Load<Template>("WOLF")->Root()->Name(), "Wolf");
    // Without a kind the order in the file decides, and the template was written before the text.
    EXPECT_EQ(bundle->Load("Wolf"), bundle->LoadMain()) << "the first of the name";
    EXPECT_EQ(bundle->Load<TextAsset>("Bag.lua")->Text(), text);
    // Only the last extension may be left out, so "old.lua" finds "Old.lua.txt".
    EXPECT_EQ(bundle->Load<TextAsset>("old.lua")->Text(), "old");
    EXPECT_EQ(bundle->Load("ui/wolf.txt"), bundle->Load<TextAsset>("wolf")) << "one asset, however it is named";
    EXPECT_EQ(bundle->Load<TextAsset>("Empty")->Bytes(), "");
    EXPECT_EQ(bundle->Load("Bear"), nullptr);
    // There is a Bag, but it is a text. A wrong kind gives null just as a missing name does, and
    // neither logs a line.
    EXPECT_EQ(bundle->Load<Template>("Bag"), nullptr);
    EXPECT_EQ(bundle->LoadAll().size(), 5u);
    EXPECT_EQ(bundle->LoadAll(TypeOf<Template>()).size(), 1u);
    EXPECT_THAT(Lines(), IsEmpty());
}

TEST_F(Bundles, ReferencesResolveInOpenBundles) {
    auto common = Bundle::Open(Write("common", {{"shot.template", "{}"}, {"a.lua", "1"}}));
    std::string launcher = R"({"components": [{"class": "Launcher", "shot": "shot.template", "script": "a.lua"}]})";
    std::string path = Write("body", {{"body.template", launcher, {"shot.template", "a.lua"}}});
    auto shot = common->Load<Template>("shot");
    // Closing without an argument keeps the assets that are loaded. Here that is the shot alone,
    // because a.lua was never asked for.
    common->Close();
    EXPECT_TRUE(shot) << "closed without its assets";
    EXPECT_EQ(common->Load("shot"), nullptr);
    EXPECT_THAT(Lines(), ElementsAre(HasSubstr("shot.template: the bundle is closed")));

    // The bundle with the shot is closed, yet the held shot is found again as the same object. The
    // script was not loaded before the close, so its field stays empty and one line reports it.
    auto body = Bundle::Open(path)->Load<Template>("body");
    EXPECT_EQ(body->Root()->GetComponent<Launcher>()->shot, shot) << "what is still held can be found";
    EXPECT_THAT(Lines(), ElementsAre("body.template: body Launcher.script: line 1: there is no a.lua"));

    // The template is loaded in the background. Both bundles are open when the load begins.
    common = Bundle::Open(folder / "common");
    auto again = Bundle::Open(path);
    auto request = again->LoadInBackground("body", TypeOf<Template>());
    // Both bundles are closed before a frame has run, and the second close even asks for the
    // assets to go. The request must still deliver the template with both of its references
    // filled.
    again->Close();
    common->Close(true);
    WaitForRequest(request);
    auto* launcherThere = request->Result().As<Template>()->Root()->GetComponent<Launcher>();
    EXPECT_EQ(launcherThere->script->Text(), "1");
    EXPECT_TRUE(launcherThere->shot);
    EXPECT_THAT(Lines(), IsEmpty());

    // The bundle is already closed here. The request still ends like others, with a null result
    // and the reason in its error.
    auto missing = again->LoadInBackground("none");
    WaitForRequest(missing);
    EXPECT_EQ(missing->Result(), nullptr);
    EXPECT_THAT(missing->Error(), HasSubstr("there is no none"));
}

TEST_F(Bundles, CloseWithTheirAssets) {
    std::string path = Write("a", {{"a.template", "{}"}, {"a.lua", "1"}});
    // Opening one file twice gives two bundles, each with its own copy of the template.
    auto first = Bundle::Open(path), second = Bundle::Open(path);
    auto held = first->Load<Template>("a"), other = second->Load<Template>("a");
    // The copy is an object of the runtime, so it outlives the template it was made from.
    Ref<SceneObject> copy = runtime.Copy(held->Root());
    first->Close(true);
    // The pointer now tests as empty although it was never reset, and calling Root through it
    // gives null.
    EXPECT_FALSE(held);
    EXPECT_EQ(held->Root(), nullptr);
    EXPECT_TRUE(copy);
    EXPECT_TRUE(other) << "another user of the same file keeps his own";
    // Releasing a single asset does not close its bundle, so the next load builds the template
    // again.
    other->Release();
    EXPECT_TRUE(second->Load<Template>("a")) << "made anew after it was released alone";
}

TEST_F(Bundles, UnloadUnusedDropsUnreferencedAssets) {
    std::string launcher = R"({"components": [{"class": "Launcher", "shot": "b.template"}]})";
    auto bundle =
        Bundle::Open(Write("a", {{"a.template", launcher, {"b.template"}}, {"b.template", "{}"}, {"c.txt", ""}}));
    auto& assets = Shared<Assets>();
    // Nothing holds the template itself after this line, but the copy's Launcher still refers to
    // b. Loading a also loaded b, so with the text there are three assets.
    SceneObject* copy = runtime.Copy(bundle->Load<Template>("a")->Root());
    auto text = bundle->Load("c");
    EXPECT_EQ(assets.Loaded().size(), 3u);
    {
        // The texture lives only inside this block. It counts as loaded without coming from a
        // bundle, and it is gone before the sweeps below are counted.
        auto made = New<Texture>(4, 4);
        EXPECT_THAT(assets.Loaded(TypeOf<Texture>()), ElementsAre(made)) << "made by code";
    }
    // The first sweep drops a, the second drops b once the copy is destroyed, and the third drops
    // c once the test lets go of it.
    EXPECT_EQ(assets.UnloadUnused(), 1u) << "the copy refers to b, this test to c";
    runtime.DestroyNow(copy);
    runtime.Step(0);
    EXPECT_EQ(assets.UnloadUnused(), 1u);
    EXPECT_EQ(assets.Loaded().size(), 1u);
    bundle->Close();
    text = nullptr;
    EXPECT_EQ(assets.UnloadUnused(), 1u) << "also what a closed bundle left";
    EXPECT_EQ(assets.Loaded().size(), 0u);
}

TEST_F(Bundles, OpenInTheBackground) {
    std::string path = Write("a", {{"a.txt", "1"}});
    // Both folders are the same, so the plain path, the file address and the one with "!assets/"
    // all lead to the file just written.
    Shared<Folders>().applicationData = folder.Path();
    Shared<Folders>().packaged = folder.Path();
    for (const std::string& address : {path, "file://" + path, folder.Path() + "!assets/a"}) {
        auto request = Bundle::OpenInBackground(address);
        WaitForRequest(request);
        ASSERT_TRUE(request->Result()) << address;
        EXPECT_EQ(request->Result()->Load<TextAsset>("a")->Text(), "1");
        // The file can be opened at once while the bundle from the background is still open.
        EXPECT_TRUE(Bundle::Open(address));
    }
    auto missing = Bundle::OpenInBackground(folder / "none");
    WaitForRequest(missing);
    EXPECT_FALSE(missing->Result());
    EXPECT_THAT(Lines(), ElementsAre(HasSubstr("none: cannot open")));
}

TEST_F(Bundles, LoadAtOnceWithoutThreads) {
    const std::string path = Write("a", {{"a.txt", "1"}});
    // Must live until the end of the test, because both the opening and the loading below have to
    // manage without a thread. WaitForRequest still expects that neither finishes inside its call.
    const NoFurtherThreads shortage;
    auto opening = Bundle::OpenInBackground(path);
    WaitForRequest(opening);
    ASSERT_TRUE(opening->Result());
    auto request = opening->Result()->LoadInBackground("a");
    WaitForRequest(request);
    EXPECT_TRUE(request->Result());
    EXPECT_THAT(Lines(), testing::Each(HasSubstr("no further thread for assets")));
}

TEST_F(Bundles, RequestsBeforeCloseShareAsset) {
    auto bundle = Bundle::Open(Write("a", {{"a.txt", "1"}}));
    // Two requests for one name, made before the close, are served with one asset. The one made
    // after the close finishes as well, but empty.
    auto first = bundle->LoadInBackground("a"), second = bundle->LoadInBackground("a");
    bundle->Close();
    auto late = bundle->LoadInBackground("a");
    StepUntil(runtime, [&] { return first->Done() && second->Done() && late->Done(); });
    EXPECT_TRUE(first->Result());
    EXPECT_EQ(first->Result(), second->Result());
    EXPECT_FALSE(late->Result());
}

TEST_F(Bundles, ResourcesNeedNoOpenBundle) {
    // No resources file has been written yet, and asking for a resource gives null.
    EXPECT_EQ(Shared<Assets>().LoadResource("json.lua"), nullptr);
    Runtime game;
    Write(std::string(Assets::ResourcesFile), {{"Resources/json.lua", "json"}, {"Resources/UI/First.template", "{}"}});
    // The folder must be set before the first lookup below, since that is where the resources file
    // is found.
    Shared<Folders>().packaged = folder.Path();
    auto& assets = Shared<Assets>();
    // Resources are named from below their "Resources/" folder, with or without the extension.
    EXPECT_EQ(assets.LoadResource<TextAsset>("json.lua")->Text(), "json");
    EXPECT_EQ(assets.LoadResource<TextAsset>("json"), assets.LoadResource("json.lua"));
    EXPECT_TRUE(assets.LoadResource<Template>("UI/First"));
    EXPECT_EQ(assets.LoadResource<TextAsset>("UI/First"), nullptr);
    auto request = assets.LoadResourceInBackground("UI/First");
    // WaitForRequest would step the fixture's runtime, so this one is stepped by hand. The
    // template was loaded above, and one frame must be enough.
    game.Step(0);
    EXPECT_EQ(request->Result(), assets.LoadResource("UI/First"));
}

TEST_F(Bundles, RefuseDamagedFiles) {
    std::string path = Write("a", {{"a.template", "{\"name\": \"" + std::string(300, 'a') + "\"}"}, {"b.txt", "text"}});
    auto whole = files::ReadBytes(path);
    // Writes the bytes over the bundle, loads whatever can be loaded and returns how many lines
    // that logged. Taking the lines also clears them for the next try.
    auto tryAll = [&](std::vector<uint8_t> bytes) {
        files::Write(path, bytes);
        if (auto bundle = Bundle::Open(path)) bundle->LoadAll();
        return Lines().size();
    };
    EXPECT_EQ(tryAll(whole), 0u);
    // Starts with an empty file. A cut may spoil the whole bundle, which gives one line, or leave
    // it open with one or both of its two assets unreadable.
    for (size_t length = 0; length < whole.size(); length += 7) {
        size_t lineCount = tryAll({whole.begin(), whole.begin() + length});
        EXPECT_TRUE(lineCount == 1 || lineCount == 2) << "one line for the bundle or for each asset, cut at " << length;
    }
    // Flips one bit in each byte in turn. Exactly one line means that the damage is noticed
    // wherever it is, and is not reported twice.
    for (size_t at = 0; at < whole.size(); ++at) {
        auto damaged = whole;
        damaged[at] ^= 0x40;
        EXPECT_EQ(tryAll(damaged), 1u) << "one line for the byte at " << at;
    }
    EXPECT_FALSE(Bundle::Open(folder.Path())) << "a folder is no file";
}

TEST_F(Bundles, CircularReferencesAreReported) {
    auto launcher = [](const char* shot) {
        return std::string(R"({"components": [{"class": "Launcher", "shot": ")") + shot + "\"}]}";
    };
    auto bundle = Bundle::Open(Write("a", {{"a.template", launcher("b.template"), {"b.template"}},
                                           {"b.template", launcher("a.template"), {"a.template"}}}));
    // Loading a needs b, which needs a again before a is finished. The circle is cut there: b
    // keeps an empty field and a is still delivered, with one line for the circle and one for the
    // field.
    EXPECT_TRUE(bundle->Load("a"));
    EXPECT_THAT(Lines(),
                ElementsAre(HasSubstr("a.template: it refers to itself"), HasSubstr("there is no a.template")));
}

TEST(Manifests, ListDependencies) {
    Runtime runtime;
    // The bundle c leads back to a, so a walk that did not remember where it had been would not
    // end.
    Manifest::Bundles bundles{{"a", {"b", "c"}}, {"b", {"d"}}, {"c", {"d", "a"}}, {"d", {}}};
    AssetSource source{.path = "manifest.manifest", .bytes = {}};
    // The manifest goes through its text form and back, so the checks below cover both writing and
    // reading.
    std::string text = New<Manifest>(bundles)->ToText();
    source.bytes = text;
    auto manifest = Shared<AssetReaders>().Read(source).As<Manifest>();
    EXPECT_THAT(manifest->AllBundles(), ElementsAre("a", "b", "c", "d"));
    EXPECT_THAT(manifest->DirectDependencies("a"), ElementsAre("b", "c"));
    // What a bundle needs comes before it: b needs d, which gives d and b, and then c adds only
    // itself. The shared d appears once, and a is not among its own dependencies.
    EXPECT_THAT(manifest->AllDependencies("a"), ElementsAre("d", "b", "c"));
    EXPECT_THAT(manifest->AllDependencies("none"), IsEmpty());

    Manifest::Bundles deep;
    // A chain in which each bundle needs the next. The last one, 200000, has no entry of its own
    // but still counts. A walk that called itself for each link would go 200000 calls deep.
    for (int i = 0; i < 200'000; ++i) deep[std::to_string(i)] = {std::to_string(i + 1)};
    EXPECT_EQ(New<Manifest>(std::move(deep))->AllDependencies("0").size(), 200'000u);
}

}  // namespace
}  // namespace engine
