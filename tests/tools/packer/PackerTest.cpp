// The packer makes bundles out of readable files, packs only changed ones again, and names every mistake.
#include "packer/Packer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "engine/assets/Assets.h"
#include "engine/assets/Manifest.h"
#include "engine/assets/TextAsset.h"
#include "engine/codec/Base64.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/navigation/NavigationGround.h"
#include "engine/object/Runtime.h"
#include "engine/render/Texture.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/text/Encoding.h"
#include "engine/text/Text.h"
#include "packer/PackRecord.h"

namespace packer {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// A component that exists just for these tests, with fields for the kinds of value that templates
// hold here. The packer knows it because Run registers it; a Runtime that loads a packed Slot has
// to register it as well, as MakesBundlesThatLoad does.
struct Slot : Component {
    static void Describe(Type<Slot>& type) {
        // No names are given as text, so the keys in the templates below ("item", "ConfigID",
        // "Sprites") and the "Slot.item" in expected messages come from the members. Renaming a
        // member breaks those templates and messages.
        type.Base<Component>().Fields<&Slot::item, &Slot::ConfigID, &Slot::Sprites>();
    }
    // A reference to another template, written as its path. This is what makes one bundle depend
    // on another, and what TemplateUsing fills in.
    Ptr<Template> item;
    std::vector<std::string> Sprites;  // as atlases have them
    int32_t ConfigID = 0;              // as the parts in cutscenes have it
};

// Stands in the panel of TellsHowToMendCommonMistakes. LuaPath names the script of the panel, and
// Frame refers to an object by its name, there to the child "Frame" that comes from
// Window.template.
struct PanelBase : Component {
    static void Describe(Type<PanelBase>& type) {
        type.Base<Component>().Fields<&PanelBase::LuaPath, &PanelBase::Frame>();
    }
    std::string LuaPath;
    Ref<SceneObject> Frame;
};

// The top row is red and green, the bottom row half transparent blue and white.
std::string HeartPng() {
    auto bytes = DecodeBase64(
        "iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAYAAABytg0kAAAAFElEQVR42mP4z8DwHwyBdMN/IAAAR00JeHmo6E4AAAAASUVORK5CYII=");
    // The string holds a copy, because the decoded bytes go away with this function.
    return std::string(CharsOf(bytes));
}

// Each test gets a new fixture and so begins with its own pair of folders. A test writes files
// into source, calls Run, and looks at the returned errors and hints or at what lies in target.
// Several runs in one test share the target, so what an earlier run left there, with its record in
// packed.json, decides what the next one does.
class Packing : public testing::Test {
protected:
    // Takes a path relative to source and makes the folders on the way. Writing a file again
    // replaces all of its text and gives it a new time, even if the text is the same, so to the
    // packer's eyes each Write is a change.
    void Write(const std::string& path, const std::string& text) {
        std::string file = source / path;
        // Cuts the file name off at the last slash. For a file at the top, such as "World.table",
        // what remains is the source folder itself.
        files::CreateFolder(file.substr(0, file.rfind('/')));
        files::Write(file, text);
        // Two changes within one tick of the file system's clock have to count as two.
        namespace fs = std::filesystem;
        // The first Write of a test gets 1000001 seconds, the second 1000002, and so on across all
        // its files. No two writes share a time, whatever the clock does in between.
        fs::last_write_time(file, fs::file_time_type(std::chrono::seconds(1000000 + ++changes)));
    }
    PackResult Run() {
        // The packer has to know the classes that templates name, so the components of the tests
        // are added to its types on every run. A test that needs another component has to add it
        // here.
        return Pack(source.Path(), target.Path(), [](TypeList& types) { types.Add<Slot>().Add<PanelBase>(); });
    }
    // For tests where it doesn't matter whether a mistake counts as an error or as a hint. The
    // errors come first and the hints after them, so a test that expects one line in all sees
    // extra lines of either kind.
    std::vector<std::string> PackAndListProblems() {
        PackResult result = Run();
        result.errors.insert(result.errors.end(), result.hints.begin(), result.hints.end());
        return result.errors;
    }
    // Closes the quote that the raw string leaves open. "b.template" gives {"components":
    // [{"class": "Slot", "item": "b.template"}]}. The path goes in as it is, so it must not hold
    // quotes or backslashes.
    std::string TemplateUsing(const std::string& path) {
        return R"({"components": [{"class": "Slot", "item": ")" + path + "\"}]}";
    }

    engine::TempFolder source, target;
    // Counts the calls of Write and is the source of its times. It must not go back within a test,
    // or a changed file could get a time that the packer has already recorded.
    int changes = 0;
};

// Packs one file of each sort, then loads the result the way a game does. The first half checks
// what the packer reports, the second half starts a Runtime and checks manifests, references
// between bundles, resources and a scene.
TEST_F(Packing, MakesBundlesThatLoad) {
    // UIBag and Cell lie in one folder and end up in one bundle, ui/prefabs/bag.content, while
    // Glow gets a bundle of its own. The reference from UIBag to Glow therefore crosses from
    // UI_Bundles to World_Bundles.
    Write("UI/Prefabs/Bag/UIBag.template", TemplateUsing("Effect/Glow.template"));
    Write("UI/Prefabs/Bag/Cell.template", "{}");
    Write("Effect/Glow.template", "{}");
    Write("Lua/main.lua", "return 1");
    Write("Lua/UI/Bag.lua", "return 2");
    Write("Data/ClientSetting.csv", "a=b");
    Write("Resources/json.lua", "return {}");
    Write("Resources/UI/First.template", "{}");
    Write("Files/ConfigData/ClientSettingCfg.csv", "c=d");
    // The scene names no navigation mesh. It has a collider on the layer "ground" and a
    // NavigationGround, from which the packer has to make one.
    Write("Scenes/Meadow.scene", R"({"objects": [
        {"name": "Ground", "layer": "ground", "components": [
            {"class": "BoxCollider", "size": [20, 1, 20]}, {"class": "NavigationGround"}]}]})");
    // An eleventh file, in a folder whose name begins with a dot. The expected count of 10 shows
    // that it is passed over, and no error may come from it.
    Write(".hidden/notes.txt", "");
    auto result = Run();
    ASSERT_THAT(result.errors, IsEmpty());
    EXPECT_EQ(result.fileCount, 10u);
    // What lies in Files/ is copied unchanged, and "Files/" itself is left out of the path in the
    // target.
    EXPECT_EQ(files::ReadText(target / "ConfigData/ClientSettingCfg.csv"), "c=d");

    Runtime game;
    game.Types().Add<Slot>();
    // LoadResource and the loading of the scene by name take no path, so the shared folders have
    // to point at the target before either is called.
    Shared<Folders>().packaged = target.Path();
    // The manifest of a group lies in a bundle named like its folder, so UI_Bundles holds a file
    // UI_Bundles. Bundle names in it are lower case whatever the source folders are called.
    auto manifest = Bundle::Open(target / "UI_Bundles/UI_Bundles")->Load<Manifest>(Manifest::AssetName);
    EXPECT_THAT(manifest->AllBundles(), ElementsAre("ui/prefabs/bag.content"));
    // The dependency is listed although effect/glow.content lies in another group, World_Bundles.
    // Without it nobody could tell from this manifest that Bag needs a bundle from elsewhere.
    EXPECT_THAT(manifest->DirectDependencies("ui/prefabs/bag.content"), ElementsAre("effect/glow.content"));
    auto scripts = Bundle::Open(target / "Lua_Bundles/Lua_Bundles")->Load<Manifest>(Manifest::AssetName);
    // Lua/main.lua gives lua.content, Lua/UI/Bag.lua gives lua/ui.content, and Data/ shares the
    // group with the scripts. The script in Resources/ isn't in this list; it is reached by
    // LoadResource below.
    EXPECT_THAT(scripts->AllBundles(), ElementsAre("data.content", "lua.content", "lua/ui.content"));

    auto glow = Bundle::Open(target / "World_Bundles/effect/glow.content");
    auto bag = Bundle::Open(target / "UI_Bundles/ui/prefabs/bag.content");
    EXPECT_EQ(bag->AssetCount(), 2);
    // Compares the object that Slot refers to with the main asset of the other bundle. An equal
    // copy would not do: the reference has to lead to the same asset that the bundle itself hands
    // out.
    EXPECT_EQ(bag->Load<Template>("UIBag")->Root()->GetComponent<Slot>()->item, glow->LoadMain());
    EXPECT_EQ(Shared<Assets>().LoadResource<TextAsset>("json.lua")->Text(), "return {}");

    auto scene = Bundle::Open(target / "World_Bundles/scenes/meadow.content");
    EXPECT_TRUE(scene->HoldsScene());
    EXPECT_TRUE(Shared<Scenes>().Load("Meadow"));
    // The step stands between asking for the scene and looking up its objects. Keep this order,
    // since Find relies on the scene being there.
    game.Step(0);
    auto* ground = game.Find("Ground")->GetComponent<NavigationGround>();
    EXPECT_EQ(ground->mesh, scene->Load("Meadow.navmesh")) << "worked out by the packer";
}

// A picture is decoded when it is packed, so the game gets pixels and no PNG. The same file is
// then replaced by one that is too wide and by one that is cut off, which have to give two
// different messages.
TEST_F(Packing, PicturesBecomePixels) {
    const std::string png = HeartPng();
    Write("UI/Heart.png", png);
    ASSERT_THAT(Run().errors, IsEmpty());
    const std::string bundle = target / "UI_Bundles/ui/heart.content";
    BundleFile file(bundle);
    EXPECT_THAT(file.Read(file.Entries()[0]), testing::StartsWith("pixels "));
    Runtime game;
    // The picture is 2 x 2 and its top row begins with red, yet red is at index 2. Rows are thus
    // stored from the bottom up: indexes 0 and 1 are the bottom row, 2 and 3 the top one.
    EXPECT_EQ(Bundle::Open(bundle)->Load("Heart").As<Texture>()->Pixels()[2], (Pixel{255, 0, 0, 255}));

    std::string wide = png;
    // In a PNG the width takes the bytes 16 to 19, highest first. Byte 18 counts 256s, so 0x23
    // adds 35 * 256 = 8960 to the 2 in byte 19. The checksum of the header no longer fits, but the
    // message has to be about the size, so the size must be judged before the picture is decoded.
    wide[18] = 0x23;  // 8960 pixels and 2
    Write("UI/Heart.png", wide);
    EXPECT_THAT(Run().errors, ElementsAre(testing::StartsWith("UI/Heart.png: too large with 8962 x 2 pixels")));
    // Signature and header take 8 + 25 = 33 bytes, so the first 50 still tell a proper size. The
    // rest breaks off, which has to be found while decoding.
    Write("UI/Heart.png", png.substr(0, 50));
    EXPECT_THAT(Run().errors, ElementsAre("UI/Heart.png: the picture is damaged"));
}

// Packages.json maps the name of a package to the content that goes into it. Such a bundle is
// written below Packages/ with the same path it would have otherwise. The test moves a bundle out
// and back, interrupts a move, and then makes mistakes in the list.
TEST_F(Packing, PackagesArePackedSeparately) {
    Write("UI/Prefabs/Bag/UIBag.template", TemplateUsing("Effect/Glow.template"));
    Write("UI/Prefabs/Bag/Cell.template", "{}");
    Write("Effect/Glow.template", "{}");
    Runtime game;
    const std::string packaged = target / "World_Bundles/effect/glow.content";
    const std::string apart = target / "Packages/3-glow/World_Bundles/effect/glow.content";
    // Goes from no package to a package and back. The second and third round find the bundle of
    // the round before in the other place, so they show that a move also deletes the old copy.
    for (bool own : {false, true, false}) {
        Write("Packages.json", own ? R"({"3-glow": ["Effect/Glow"]})" : "{}");
        ASSERT_THAT(Run().errors, IsEmpty());
        EXPECT_EQ(files::IsFile(packaged), !own);
        EXPECT_EQ(files::IsFile(apart), own);
        // The manifest names the bundle in all three rounds and stays in the main World_Bundles
        // folder. Whoever looks for a bundle there finds its name even if it was packed apart.
        auto manifest = Bundle::Open(target / "World_Bundles/World_Bundles")->Load<Manifest>(Manifest::AssetName);
        EXPECT_THAT(manifest->AllBundles(), ElementsAre("effect/glow.content"));
    }

    // After a packing that broke off, as on a full disk, the next one still deletes outdated files.
    Write("Packages.json", R"({"3-glow": ["Effect/Glow"]})");
    ASSERT_THAT(Run().errors, IsEmpty());
    Write("Files/a.txt", "1");
    // A folder with the name of the file that Files/a.txt is to become makes the writing fail.
    // That breaks the packing off after an earlier one has put the bundle into the package.
    files::CreateFolder(target / "a.txt");
    EXPECT_THAT(Run().errors, testing::Not(IsEmpty()));
    files::DeleteFolder(target / "a.txt");
    // The package is dissolved right after the failed run. The next run has to know from before
    // the failure that the copy in Packages/ is its own, or it would leave it lying there.
    Write("Packages.json", "{}");
    ASSERT_THAT(Run().errors, IsEmpty());
    EXPECT_TRUE(files::IsFile(packaged));
    EXPECT_FALSE(files::IsFile(apart)) << "games would fetch it in place of the other";

    // Cell shares a bundle with UIBag and can't be moved alone, so the message offers the path of
    // the whole folder. Effect/Gone names nothing at all. Both are reported in one run.
    Write("Packages.json", R"({"3-glow": ["UI/Prefabs/Bag/Cell", "Effect/Gone"]})");
    EXPECT_THAT(Run().errors, ElementsAre("Packages.json: UI/Prefabs/Bag/Cell is packed together with others; write "
                                          "UI/Prefabs/Bag/ to name all of them",
                                          "Packages.json: there is no Effect/Gone"));
    // "3-glow" is right and gets no message. "glow" has no number, "0-glow" and "03-bag" have
    // numbers that aren't accepted, and "4-bag" has a text where a list of paths belongs, which is
    // reported with its line.
    Write("Packages.json", R"({"3-glow": ["Effect/Glow"], "glow": [], "0-glow": [], "03-bag": [], "4-bag": "UI"})");
    EXPECT_THAT(
        Run().errors,
        ElementsAre(
            "Packages.json: \"glow\" must begin with a number that no other package has, such as \"3-winter\"",
            "Packages.json: \"0-glow\" must begin with a number that no other package has, such as \"3-winter\"",
            "Packages.json: \"03-bag\" must begin with a number that no other package has, such as \"3-winter\"",
            testing::StartsWith("Packages.json: line 1: ")));
}

// Follows the two counts of a result through a chain of small changes. Each step starts from the
// target the step before has left, so steps can't be moved or taken out without checking the
// numbers after them.
TEST_F(Packing, PacksOnlyWhatChanged) {
    Write("UI/Prefabs/Bag/UIBag.template", TemplateUsing("Effect/Glow.template"));
    Write("Effect/Glow.template", "{}");
    Write("Lua/main.lua", "return 1");
    Write("Files/a.txt", "1");
    // Packs, requires that there are no errors, and gives the files read and the files written as
    // a pair. In the steps that don't compare the pair, the call is there for its effect on the
    // target.
    auto run = [&] {
        auto result = Run();
        EXPECT_THAT(result.errors, IsEmpty());
        return std::pair(result.readCount, result.writtenCount);
    };
    using Counts = std::pair<size_t, size_t>;
    // Two templates and a script are read, which makes 3. Written are their three bundles and the
    // copy of Files/a.txt, which makes 4. Manifests and the record aren't in these counts.
    EXPECT_EQ(run(), Counts(3, 4));
    EXPECT_EQ(run(), Counts(0, 0));
    auto record = PackRecord::Load(target / "packed.json");
    // Makes the record look as if a packer with another time had written it. Nothing in the source
    // has changed, but all of it has to be packed again, since the result depends on the program,
    // too.
    --record.programTime;
    record.Save(target / "packed.json");
    EXPECT_EQ(run(), Counts(3, 4)) << "another program may see more";
    Write("Lua/main.lua", "return 2");
    EXPECT_EQ(run(), Counts(1, 1));
    // Glow changes, and UIBag refers to it, so both are read and both bundles are written.
    // Main.lua and a.txt stay as they are.
    Write("Effect/Glow.template", R"({"name": "x"})");
    EXPECT_EQ(run(), Counts(2, 2)) << "and who refers to it";
    // The source is unchanged, so the read count remains 0, but the missing bundle has to be
    // written again. The packer must therefore look at the target, too, and not trust its record
    // alone.
    files::Delete(target / "Lua_Bundles/lua.content");
    EXPECT_EQ(run(), Counts(0, 1));
    // A packed file was changed by somebody, or by a failing disk.
    files::Write(target / "Lua_Bundles/lua.content", "damaged");
    // Puts the time a second ahead, so that it differs from the recorded one even if packing and
    // damaging fall within one tick of the clock.
    std::filesystem::last_write_time(target / "Lua_Bundles/lua.content",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::seconds(1));
    EXPECT_EQ(run(), Counts(0, 1));
    EXPECT_NE(files::ReadText(target / "Lua_Bundles/lua.content"), "damaged");
    // Unlike a bundle, a copied file may be changed in the target, for instance by a player who
    // edits a setting. The packer leaves it alone as long as its source stays the same, hence the
    // counts 0 and 0.
    files::Write(target / "a.txt", "a setting");
    std::filesystem::last_write_time(target / "a.txt",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::seconds(1));
    EXPECT_EQ(run(), Counts(0, 0));
    // Manifests aren't counted, so this step checks the file itself. It has to come back although
    // no bundle has changed.
    files::Delete(target / "UI_Bundles/UI_Bundles");
    run();
    EXPECT_TRUE(files::Exists(target / "UI_Bundles/UI_Bundles"));
    // With its last source file gone, an output has to go, too: the copy of a.txt as well as the
    // bundle that held nothing but main.lua.
    files::Delete(source / "Files/a.txt");
    files::Delete(source / "Lua/main.lua");
    run();
    EXPECT_FALSE(files::Exists(target / "a.txt"));
    EXPECT_FALSE(files::Exists(target / "Lua_Bundles/lua.content"));

    // A mistake leaves everything as it was, and counts until it is mended.
    files::Delete(source / "Effect/Glow.template");
    // The second round runs with nothing changed since the first. The error has to come again, so
    // a failed packing must not be recorded as done.
    for (int i = 0; i < 2; ++i)
        EXPECT_THAT(Run().errors, ElementsAre("UI/Prefabs/Bag/UIBag.template: UIBag Slot.item: line 1: there is no "
                                              "Effect/Glow.template"));
    // The source of this bundle is deleted, but the packing had an error, so the target must stay
    // complete and playable as it was. The bundle goes in the step after the reference to it is
    // taken out.
    EXPECT_TRUE(files::Exists(target / "World_Bundles/effect/glow.content"));
    Write("UI/Prefabs/Bag/UIBag.template", "{}");
    run();
    EXPECT_FALSE(files::Exists(target / "World_Bundles/effect/glow.content"));
}

// A .grid file names a scene and gets its cells from the ground and walls in there. The grid file
// is written once and the scene three times, so the test shows that a change in the scene is
// enough to make the grid anew.
TEST_F(Packing, WalkGridsFollowTheirScenes) {
    // Writes a scene with one box of 6 x 4 whose center is moved by half its size, so at position
    // 0 it covers x from 0 to 6 and z from 0 to 4, with its top at height 0. The text in wall goes
    // behind the first object and has to begin with a comma unless it is empty.
    auto ground = [&](const std::string& position, const std::string& wall) {
        Write("Scenes/Meadow.scene", R"({"objects": [
            {"layer": "ground", "position": )" +
                                         position + R"(, "components": [
                {"class": "BoxCollider", "size": [6, 1, 4], "center": [3, -0.5, 2]}]})" +
                                         wall + "]}");
    };
    auto cells = [&] {
        EXPECT_THAT(Run().errors, IsEmpty());
        Runtime game;
        auto file = Bundle::Open(target / "Lua_Bundles/data/mapdata.content")->Load<TextAsset>("Meadow");
        // The cells follow the first 20 bytes, one byte for each. Every byte other than 0 becomes
        // '#', so that a failed comparison can be read as a picture.
        std::string picture(file->Bytes().substr(20));
        for (char& cell : picture) cell = cell ? '#' : '.';
        return picture;
    };
    Write("Data/MapData/Meadow.grid", R"({"scene": "Scenes/Meadow.scene", "cell": 1})");
    ground("[0, 0, 0]", "");
    // The box of 6 x 4 with a cell size of 1 gives 24 cells. The literals join into one string,
    // row after row: the outermost cells are marked, and 4 x 2 in the middle remain free.
    EXPECT_EQ(cells(),
              "######"
              "#....#"
              "#....#"
              "######");
    // The wall is 3 wide around x = 4.75, so it reaches from 3.25 to 6.25 and over the whole depth
    // of the ground. The picture shrinks to 12 cells, 3 in a row instead of 6: what lies behind
    // the wall's near side is no longer part of the grid.
    ground("[0, 0, 0]", R"(, {"layer": "wall", "position": [4.75, 0, 2], "components": [
        {"class": "BoxCollider", "size": [3, 4, 4]}]})");
    EXPECT_EQ(cells(),
              "###"
              "#.."
              "#.."
              "###");
    // Moves the ground to x from -2 to 4. A grid can't show places below 0, so this is an error,
    // and it is reported for the grid file that needs the scene, not for the scene.
    ground("[-2, 0, 0]", "");
    EXPECT_THAT(Run().errors, ElementsAre("Data/MapData/Meadow.grid: its scene has ground below 0 in x or z; move it "
                                          "so that it begins at 0"));
}

// The packer names mistakes in scripts, in names by which files refer to each other, in texts and in maps.
TEST_F(Packing, ReportsMistakesBetweenFiles) {
    Write("Lua/main.lua", "-- a comment\nlocal x = = 1\n");
    // The curly quote takes several bytes in UTF-8, and Lua complains about the first, 226. The
    // packer keeps that message and adds what to write instead.
    Write("Lua/copied.lua", "return “Bear”");
    Write("Lua/joined.lua", "return {name = 'Bear' level = 2}");
    Write("Lua/rows.lua", R"(
local Translate = Native.QEND.MyLoc.Get
t_monster = {
    [101] = {id = 101, call = function(id) id = 1 id = 2 end},  -- [101] = {}
    [102] = {name = "a", ["name"] = "b"},
    [101] = {id = 101, text = "[101] = "},
}
require "Lua/gone" require "lpeg"
return Translate("UI.Back"), Translate("UI.Bakc"), Translate("UI." .. 5), Native.QEND.MyLoc.Format("UI.None", 1),
    {prefabPath = "UI/None"}
)");
    Write("Data/Localization/Localization_ui.csv", "Key,English\nUI.Back,Back\n\nUI.Ok,Ok\nUI.Back,Again\n,\n,,\n");
    Write("UI/Prefabs/Shop/Shop.template", R"({
        "components": [{"class": "ClipPlayer", "defaultClip": "stnd"}, {"class": "Button", "onClick": {"bindings": [
            {"target": "/:InputField", "method": "LeaveFocus"},
            {"target": "/:Button", "method": "Clsoe"}]}}, {"class": "InputField"}],
        "children": [{"template": "UI/Prefabs/Shop/Part.template"}]})");
    Write("UI/Prefabs/Shop/Part.template", "{}");
    Write("Data/MapData/7.xml", R"(<root><First><npc>
        <entity id="1" modelId="1" wave_index="0" index="0" x="1" y="2" z="3"/>
        <entity id="2" modelId="1" wave_index="0" index="0" x="far" y="2" z="3"/></npc></First></root>)");
    Write("Data/MapData/8.xml", "<root>\n<First></root>");
    // The bar separates texts of which each has to exist as a file. Lua/rows is there, Lua/first
    // isn't. Other missing scripts are hints, as Lua/gone is, but one that the game starts with is
    // an error.
    Write("World.table",
          "record World\n    text script is Lua/rows | Lua/first -> *.lua\n    text panel is UIMain -> panel\n");
    // Nothing changes between the two rounds, and both have to give the same lines. The unordered
    // matchers leave the order free, but every line must come exactly once and no other beside it.
    for (int i = 0; i < 2; ++i) {
        const PackResult result = Run();
        EXPECT_THAT(result.errors,
                    UnorderedElementsAre(
                        "World.table: line 2: Lua/first.lua is missing, and the game can't start without it",
                        testing::StartsWith("Lua/main.lua: line 2: unexpected symbol"),
                        "Lua/joined.lua: line 1: a comma or '}' expected near 'level'",
                        "Lua/copied.lua: line 1: unexpected symbol near '<\\226>'; write quotes as \" and dashes "
                        "as -",
                        "UI/Prefabs/Shop/Shop.template: line 4: engine.Button has no method Clsoe",
                        testing::StartsWith("Data/MapData/7.xml: line 3: <entity> x: "),
                        testing::StartsWith("Data/MapData/8.xml: line 2")));
        EXPECT_THAT(
            result.hints,
            UnorderedElementsAre("Lua/rows.lua: line 5: name stands in line 5 already, and only the last one counts",
                                 "Lua/rows.lua: line 6: [101] stands in line 4 already, and only the last one counts",
                                 "Lua/rows.lua: line 8: there is no Lua/gone.lua",
                                 "Lua/rows.lua: line 9: no table in Data/Localization/ has the text \"UI.Bakc\"",
                                 "Lua/rows.lua: line 9: no table in Data/Localization/ has the text \"UI.None\"",
                                 "Lua/rows.lua: line 10: there is no UI/None.template",
                                 "Data/Localization/Localization_ui.csv: line 5: \"UI.Back\" is already used in line "
                                 "2; remove one of them",
                                 "UI/Prefabs/Shop/Shop.template: line 2: defaultClip: there is no clip stnd"));
    }
}

// The packer names everything in the tables that their list doesn't allow, also in rows that come from defaults or
// loops.
TEST_F(Packing, ReportsTablesThatContradictTheirDescription) {
    // The list that the tables are checked against. In "shown as UI.Monster.* if level 3" the id
    // of the row takes the place of the star, so t_monster[1] with level 3 needs the text
    // UI.Monster.1. "if wild" holds for 1 and true but not for false, "if wild true" for true
    // alone: row 2 lacks one text, row 12 two, row 11 none. "row" describes tables that are a
    // single row themselves, and "of" gives a type to entries that are no rows.
    Write("Lua/Config/Actors.table", R"(
# Who can be fought.
t_monster                shown as UI.Monster.* if level 3
    int32 [id]           shown as UI.Fall.* if wild
    int32 [id]           shown as UI.Rage.* if wild true
    text name            shown
    int32 level          # "#" begins a comment, but not in quotes
    float|int32 scale
    bool wild
    attributes attributes
    text skill_id        -> t_skill by "#" then ","
    int32 modelId1..2    -> ConfigData.NpcConfig.Model
    Drop[] drops
    server:
    float[2][] path
record Drop
    int32 item           -> t_item | t_skill
row t_arena and t_stage
    int32[] who          -> t_monster if kind 1
    int32 kind
t_skill
ConfigData.NpcConfig.Model
    text skl             -> *.template
    text icon            -> picture | *.template by "#"
    text stand           -> clip
t_item of any
ConfigData.Order of int32
)");
    // The path is relative to the working directory, so the tests have to run where the folder
    // sample/ lies.
    Write("Lua/Config/WithDefaults.lua", files::ReadText("sample/content/Lua/Config/WithDefaults.lua"));
    // With _ENV set to nil a script can't reach any global name, though it can still build a
    // table. However the packer finds out the lines of entries, it can't rely on globals within
    // the script.
    Write("Lua/Config/Plain.lua", "local _ENV = nil return {name = {}}");
    Write("Lua/Config/Tables.lua", R"(local WithDefaults = require "Lua/Config/WithDefaults", require "Lua/Config/Plain"
ConfigData = {NpcConfig = {Model = {
    [7] = {id = 7, skl = "Body/bear", icon = "Icons:Claw#Body/bear", stand = "stand"},
    [8] = {id = 8, skl = "Body/gone", icon = "Icons:Tooth#Body/lost",
           stand = "stnd"},
}}, Order = {1, "2"}}
t_monster = WithDefaults({scale = 1.5, scael = 2, skill_id = "5,1#6,1", modelId1 = 7}, {
    [1] = {id = 1, name = "Bear", level = 3, attributes = {MaxHP = 5}, path = {{1, 2}, {3, 4.5}}, drops = {{item = 9}}},
    [2] = {id = 3, name = "Hare", levle = 1, wild = 1, skill_id = "", modelId2 = 9},
    [3] = {level = "4", attributes = {{"MaxHp", 5}, {"Attack", "6"}}, modelId3 = 0, drops = {{item = 9}, {item = 10}}},
    [4] = {level = 1.5, path = {{1, 2, 3}, 4}, drops = {item = 9}, name = 5, attributes = 1}, [11] = {wild = false, scale = 2,5},
    [12] = {wild = true},
})
local function Rows(rows) return function(more) return more end end
t_item, t_skill = {[9] = 1, [5] = 1}, Rows{1}{[5] = {}}
t_arena, t_stage = {who = {1, 2, 5}, kind = 1}, {who = {5}, kind = 2}
t_mnoster = {}
for _, row in pairs(t_monster) do
    row.modelId2 = 10
end
for i = 25, 26 do t_monster[i] = {names = "Made", levle = i} end
)");
    Write("Body/bear.template", "{}");
    Write("Animation/stand.clip", "{}");
    // Lists the picture Claw of the atlas Icons, so "Icons:Claw" is found and "Icons:Tooth" isn't.
    // The second component names no class, and its pictures count all the same.
    Write("UI/Atlas/Icons.template", R"({"components": [{"class": "Slot"}, {"Sprites": ["a.png:Claw"]}]})");
    // A column marked "shown" looks for its text under "LOC:" and the value: Bear is here, Hare
    // isn't. The keys for monster 5 and for the id 1 belong to no row that needs them, which isn't
    // reported.
    Write("Data/Localization/Localization_cfg.csv",
          "Key,English\nLOC:Bear,Bear\nUI.Monster.5,x\nUI.Fall.1,x\nUI.Rage.1,x\n");
    const auto hints = Run().hints;
    const std::string line = "Lua/Config/Tables.lua: line ", texts = "no table in Data/Localization/ has the text ";
    EXPECT_THAT(
        hints,
        UnorderedElementsAre(
            line + "4: ConfigData.NpcConfig.Model[8].skl: there is no Body/gone.template",
            line +
                "4: ConfigData.NpcConfig.Model[8].icon: there is no picture Icons:Tooth; UI/Atlas/Icons.template lists "
                "the pictures",
            line + "4: ConfigData.NpcConfig.Model[8].icon: there is no Body/lost.template",
            line + "5: ConfigData.NpcConfig.Model[8].stand: there is no clip stnd",
            line + "6: ConfigData.Order[2]: a text where a whole number should be",
            line + "7: t_monster.scael: there is no column \"scael\"; did you mean \"scale\"?",
            line + "7: t_monster.skill_id: t_skill has no row 6",
            line + "8: t_monster[1]: " + texts + "\"UI.Monster.1\"",
            line + "9: t_monster[2].id: this is 3, but the row is [2]; write the same in both",
            line + "9: t_monster[2].name: " + texts + "\"LOC:Hare\"",
            line + "9: t_monster[2]: " + texts + "\"UI.Fall.2\"",
            line + "9: t_monster[2].levle: there is no column \"levle\"; did you mean \"level\"?",
            line + "9: t_monster[2].wild: a number where true or false should be",
            line +
                "11: t_monster[11][1]: a number without a column before it; write fractions with a point, such as 2.5",
            line + "12: t_monster[12]: " + texts + "\"UI.Fall.12\"",
            line + "12: t_monster[12]: " + texts + "\"UI.Rage.12\"",
            line + "15: t_skill[5]: t_item has this id, too; an id can be in only one of the two tables",
            line + "16: t_arena.who[3]: t_monster has no row 5",
            line + "17: t_mnoster: there is no table \"t_mnoster\"; did you mean \"t_monster\"?",
            line + "19: t_monster[1].modelId2: ConfigData.NpcConfig.Model has no row 10",
            line + "9: t_monster[2].modelId2: ConfigData.NpcConfig.Model has no row 10",
            line + "21: t_monster[25].names: there is no column \"names\"; did you mean \"name\"?",
            line + "10: t_monster[3].attributes.MaxHp: there is no attribute \"MaxHp\"; did you mean \"MaxHP\"?",
            line + "10: t_monster[3].attributes.Attack: a text where a number should be",
            line + "10: t_monster[3].drops[2].item: neither t_item nor t_skill has a row 10",
            line + "10: t_monster[3].level: a text where a whole number should be",
            line +
                "10: t_monster[3].modelId3: there is no column \"modelId3\"; Lua/Config/Actors.table lists the columns",
            line + "11: t_monster[4].attributes: a number where a table should be",
            line + "11: t_monster[4].drops: a list should be here; put the entry in braces of its own: {{item = 9}}",
            line + "11: t_monster[4].level: a fraction where a whole number should be",
            line + "11: t_monster[4].name: a number where a text should be",
            line + "11: t_monster[4].path[1]: this needs 2 values, but has 3",
            line + "11: t_monster[4].path[2]: a number where a list should be"));
}

// The packer names maps, scenes, skills and cutscenes that don't fit the tables.
TEST_F(Packing, ReportsFilesThatContradictTables) {
    // An arrow behind the name of a table is about its ids: t_map[7] needs Data/MapData/7.xml, and
    // row 8 has no such file. An arrow to SkillClassDisplayDesc leads to the skills of an XML file
    // and not to a table in Lua.
    Write("Lua/Config/Maps.table", R"(
t_npc
t_map                    -> Data/MapData/*.xml
    text path            -> Data/MapData/*.grid
    text res             -> Scenes/*.scene
    int32 type
    Thing[] things
record Thing
    int32 npc            -> t_npc
    float[2] at
t_skill
    int32 skillDisplayID -> SkillClassDisplayDesc
    float prepares
    float breaks
SkillClassDisplayDesc
    text prefabPath      -> *.template
)");
    // Path "Scene/lake" is looked up as Data/MapData/lake.grid, so the folder before the name
    // doesn't count. Skills 13 and 14 use the same display 12, which breaks at 200: 600
    // contradicts it and 200 doesn't, and the 1.2 in prepares agrees with its keepTime.
    Write("Lua/Config/Tables.lua", R"(
t_npc = {[1] = {}}
t_map = {[7] = {path = "Scene/lake", res = "lake", things = {{npc = 1}, {npc = 1, at = {3, 4.5}}}}, [8] = {res = "hill", type = 31}}
t_skill = {[11] = {skillDisplayID = 11}, [12] = {skillDisplayID = 13},
    [13] = {skillDisplayID = 12, prepares = 1.2, breaks = 600}, [14] = {skillDisplayID = 12, breaks = 200}}
)");
    Write("Scenes/lake.scene", R"({"objects": [{"name": "Ground"}]})");
    // The camera of this scene lies two templates deep, in Eye.template within Parts.template. The
    // packer has to follow both, or it would ask for a camera here as it does for lake.scene.
    Write("Scenes/hill.scene", R"({"objects": [{"template": "Scene/Parts.template"}]})");
    Write("Scene/Parts.template", R"({"children": [{"template": "Scene/Eye.template"}]})");
    Write("Scene/Eye.template", R"({"tag": "MainCamera"})");
    // Places are compared by x and z; y has no part in it. The first entity is at 3 and 4.5 as
    // t_map[7] says, the second at 3 and 5, and the third is an npc without a row. The first entry
    // of things has no place, so there is nothing to compare it with.
    Write("Data/MapData/7.xml", R"(<root><First><npc>
        <entity id="1" modelId="1" wave_index="0" index="0" x="3" y="2" z="4.5"/>
        <entity id="1" modelId="1" wave_index="0" index="0" x="3" y="2" z="5"/>
        <entity id="9" modelId="1" wave_index="0" index="0" x="3" y="2" z="5"/></npc></First></root>)");
    Write("Data/skill/SkillClassDisplayDesc.xml", R"(<root><skill skillID="11">
        <damage type="1" hitTime="1" prefabPath="Skill/None"/><damge/></skill>
        <skill skillID="12"><actionCell><speed value="1"/></actionCell><actionCell><speed value="1"/></actionCell>
        <actionCell><sped/></actionCell><prepareStage open="true" keepTime="1.2"/>
        <attackBreak stage="0" breakDamageHP="200" prefabPath=""/></skill></root>)");
    // A ConfigID of 0 stands for nobody and is passed over, 1 is a row of t_npc, and 9 is found in
    // none of the tables that are searched.
    Write("Story/Lake.template", R"({"components": [
        {"class": "Slot", "ConfigID": 0}, {"class": "Slot", "ConfigID": 1},
        {"class": "Slot", "ConfigID": 9}]})");
    EXPECT_THAT(
        Run().hints,
        UnorderedElementsAre(
            "Scenes/lake.scene: line 1: this scene needs a camera with the tag MainCamera",
            "Scenes/hill.scene: line 1: this scene needs an object with the component DungeonMono, since t_map "
            "gives it type 31; without it monsters stay invisible",
            "Lua/Config/Tables.lua: line 3: t_map[7].path: there is no Data/MapData/lake.grid",
            "Lua/Config/Tables.lua: line 4: t_skill[12].skillDisplayID: Data/skill/SkillClassDisplayDesc.xml has no "
            "<skill skillID=\"13\">",
            "Lua/Config/Tables.lua: line 5: t_skill[13].breaks: Data/skill/SkillClassDisplayDesc.xml has "
            "breakDamageHP=\"200\" in the skill 12; write the same number in both",
            "Lua/Config/Tables.lua: line 3: t_map[8]: there is no Data/MapData/8.xml",
            "Data/MapData/7.xml: line 3: npc 1 stands at 3,5 here, but at 3,4.5 in t_map[7]; write the same place in "
            "both",
            "Data/MapData/7.xml: line 4: t_npc has no row 9",
            "Story/Lake.template: line 3: ConfigID: neither t_npc nor t_monster nor t_hero has a row 9",
            "Data/skill/SkillClassDisplayDesc.xml: line 4: <actionCell> sped: there is no part \"sped\"; did you mean "
            "\"speed\"?",
            "Data/skill/SkillClassDisplayDesc.xml: line 2: skills have no part \"damge\"",
            "Data/skill/SkillClassDisplayDesc.xml: line 2: <damage> prefabPath: there is no Skill/None.template"));
}

// The packer names the cause when the tables, their list or their texts can't be read.
TEST_F(Packing, ReportsWhyTablesCannotBeRead) {
    // Goes from the first obstacle to the last. Each step mends or replaces one file and keeps the
    // others, so the expected lines depend on what the steps before have left behind.
    Write("Lua/Config/Tables.lua", "t_item = {}\nlocal none\nt_item[1] = none.row\n");
    EXPECT_THAT(Run().hints, ElementsAre(testing::StartsWith("Lua/Config/Tables.lua: line 1: no .table file")));
    // The table t_level doesn't exist either, but the packer names the unknown word alone. Once a
    // line of the list can't be read, its references aren't judged.
    Write("Lua/Config/Items.table", "t_item\n    int32 level -> t_level  shwon\n");
    EXPECT_THAT(Run().hints, ElementsAre("Lua/Config/Items.table: line 2: unknown word \"shwon\"; here can stand ->, "
                                         "by, then, shown, if, is, from, needed or placed"));
    const std::pair<const char*, const char*> mistyped[] = {
        {"int32 price", "unknown word \"price\"; here can stand and, of, ->, shown or if. A column must be indented"},
        {"server:", "\"server:\" must be indented, as columns are"},
        {"    price  # in gold", "a column needs a type and a name, such as int32 price"},
    };
    for (const auto& [column, problem] : mistyped) {
        Write("Lua/Config/Items.table", std::string("t_item\n") + column + "\n");
        EXPECT_THAT(Run().hints, ElementsAre(std::string("Lua/Config/Items.table: line 2: ") + problem));
    }
    Write("Lua/Config/Items.table", "t_item\n    itn32 level -> t_level\n");
    EXPECT_THAT(Run().hints,
                ElementsAre("Lua/Config/Items.table: line 2: \"itn32\" is no type; use int32, float, "
                            "bool, text, attributes, function, any or a record",
                            "Lua/Config/Items.table: line 2: no .table file describes a table \"t_level\""));
    Write("Lua/Config/Items.table", "t_item\n    int32 level\n");
    Write("Lua/Config/Tables.lua", "t_item = {}\nwhile true do\n    t_item[1] = {}\nend\n");
    EXPECT_THAT(Run().errors, ElementsAre(testing::ContainsRegex("^Lua/Config/Tables.lua: line [23]: this goes on")));
    // The hint may explain the error.
    Write("Lua/Config/Tables.lua", "t_item = {{levle = 5}}\nt_item[2] = {level = t_item[1].level + 1}\n");
    PackResult result = Run();
    EXPECT_THAT(result.errors, ElementsAre(testing::StartsWith("Lua/Config/Tables.lua: line 2: attempt to perform")));
    EXPECT_THAT(
        result.hints,
        ElementsAre(
            "Lua/Config/Tables.lua: line 1: t_item[1].levle: there is no column \"levle\"; did you mean \"level\"?"));
    Write("Lua/Config/Tables.lua", "t_item = {}\nlocal none\nt_item[1] = none.row\n");
    Write("Lua/Texts.lua", "return Native.QEND.MyLoc.Get('A')");
    Write("Data/Localization/Localization_ui.csv", "Key;Chinese;English\nA;a;a\n");
    EXPECT_THAT(Run().errors,
                UnorderedElementsAre(testing::StartsWith("Lua/Config/Tables.lua: line 3: attempt to index a nil value"),
                                     "Data/Localization/Localization_ui.csv: line 1 must be the names of the "
                                     "columns with commas, such as Key,Chinese [zh],English [en]"));
    // Row A lacks its last column and D has it empty, which gives a hint for each. C is empty in
    // both languages and gives none. B has a comma too many, which makes 3 texts for 2 languages,
    // and that is an error, since nobody can tell which text belongs where.
    Write("Data/Localization/Localization_ui.csv", "Key,Chinese,English\nA,a\nB,b,B, or not\nC,,\nD,d,\n");
    const std::string texts = "Data/Localization/Localization_ui.csv: line ";
    EXPECT_THAT(Run().errors, UnorderedElementsAre(
                                  testing::StartsWith("Lua/Config/Tables.lua: line 3: attempt to index a nil value"),
                                  texts + "3: \"B\" has 3 texts for 2 languages; put a text with a comma in quotes"));
    EXPECT_THAT(Run().hints, UnorderedElementsAre(texts + "2: \"A\" has no text in the column English",
                                                  texts + "5: \"D\" has no text in the column English"));
    // A quote that is never closed ends where the next one begins: the rows between would be lost unnoticed.
    const std::string lost =
        "the quote that opens here is never closed, so the rows after it are lost; add a \" at the end of the text";
    // Takes the failing script away, so that from here on the messages are about the texts alone.
    Write("Lua/Config/Tables.lua", "");
    Write("Data/Localization/Localization_ui.csv", "Key,Chinese,English\nB,\"b\nb\" ,\"B\nA,a,A\nC,c,\"C, or D\"\n");
    result = Run();
    EXPECT_THAT(result.errors, ElementsAre(texts + "3: " + lost)) << "there are too many texts, too";
    EXPECT_THAT(result.hints, IsEmpty());
    // Here the swallowed rows happen to give the right number of texts, so the table can be read
    // and the open quote is a hint instead of an error.
    Write("Data/Localization/Localization_ui.csv", "Key,Chinese,English\nB,b,\"B\nA,a,A\nC,c,\"C\"\n");
    result = Run();
    EXPECT_THAT(result.errors, IsEmpty());
    EXPECT_THAT(result.hints, ElementsAre(texts + "2: " + lost));
}

// A hint is about something that may be intended. It doesn't keep a world from being packed, and comes again until it
// is mended.
TEST_F(Packing, HintsRemainUntilProblemIsFixed) {
    const std::string read = "README.md: the game has no use for this kind of file",
                      text = "Lua/texts.lua: line 1: no table in Data/Localization/ has the text \"B\"";
    Write("README.md", "Mine");
    // Files that systems and editors leave behind. None of them may appear among the hints, unlike
    // README.md.
    for (const char* left : {"Thumbs.db", "UI/desktop.ini", "Lua/texts.lua~"}) Write(left, "");
    Write("Lua/texts.lua", "return Native.QEND.MyLoc.Get('B')");
    Write("Lua/other.lua", "return 1");
    Write("Data/Localization/Localization_ui.csv", "Key,English\nA,a\n");
    // Takes the number of files that have to be written and gives back the hints. It requires that
    // there are no errors, so runs with a mistake call Run directly.
    auto run = [&](size_t written) {
        const PackResult result = Run();
        EXPECT_THAT(result.errors, IsEmpty());
        EXPECT_EQ(result.writtenCount, written);
        return result.hints;
    };
    EXPECT_THAT(run(2), ElementsAre(read, text));
    // Nothing is read or written in this run, so the hints have to come from what the packer
    // remembers of the one before.
    EXPECT_THAT(run(0), ElementsAre(read, text));
    Write("Lua/other.lua", "return 2");
    EXPECT_THAT(run(1), ElementsAre(read, text));
    // This change is held back by the mistake in worse.lua. When that file is gone, the run after
    // it writes one bundle, the one with the scripts, and so makes up for it.
    Write("Lua/other.lua", "return");
    Write("Lua/worse.lua", "return return");
    EXPECT_THAT(Run().errors, testing::SizeIs(1));
    EXPECT_THAT(Run().hints, ElementsAre(read, text));
    files::Delete(source / "Lua/worse.lua");
    EXPECT_THAT(run(1), ElementsAre(read, text));
    files::Delete(source / "README.md");
    EXPECT_THAT(run(0), ElementsAre(text));
    // The hint is about Lua/texts.lua, but the cause lies in the table of texts. Changing the
    // table alone has to clear the hint, while just the bundle of the table is written and not
    // that of the scripts.
    Write("Data/Localization/Localization_ui.csv", "Key,English\nB,b\n");
    EXPECT_THAT(run(1), IsEmpty()) << "where it had its cause";
    EXPECT_THAT(run(0), IsEmpty());
}

// The packer names content that can be read, but not played.
TEST_F(Packing, ReportsContentThatCannotBePlayed) {
    Write("Lua/Config/Maps.table", R"(
t_monster
    text name            needed
    Spot home
t_skill
    text area            is fan | line
    int32 helper         -> t_monster placed if job
    int32 job
t_portal
    int32 targetMap      -> t_map needed
    int32 type
t_map
    text path            -> Data/MapData/*.grid
    Thing[] things
    float[2] start
    int32 size
    int32 ground         -> t_ground
t_ground
    float[2] start
t_dungeon
    int32 map            -> t_map
    Thing[][] waves
record Spot
    int32 map            -> t_map
    float x
    float z
record Thing
    int32 monster        -> t_monster
    int32 portal         -> t_portal
    int32 trap
    float[2] at          needed
    float[2] to
    float[2][] path
record World
    text panel           is UIMain -> panel
)");
    // With size 6, x and z can be 0 to 6. Of the three skills with a helper, the first has no job
    // and needs no placed monster, the second uses monster 1, which stands on map 7, and the third
    // uses monster 2, which stands nowhere. A portal of type 3 needs no "to", the others do.
    Write("Lua/Config/Tables.lua", R"(
t_monster = {[1] = {name = "a"}, [2] = {name = "b", home = {map = 7, x = 7, z = 1}}, [3] = {}}
t_skill = {
    [1] = {area = "lines", helper = 2},
    [2] = {area = "fan", helper = 1, job = 1},
    [3] = {helper = 2, job = 1},
}
t_portal = {[1] = {targetMap = 7}, [2] = {targetMap = 7, type = 3}, [3] = {targetMap = 0}}
t_map = {[7] = {path = "lake", start = {1, 1}, size = 6, things = {
    {monster = 1, at = {1, 1}},
    {monster = 1},
    {portal = 1, at = {1, 1}, to = {2, 2}},
    {portal = 1, at = {1, 1}, to = {2, 9}},
    {portal = 1, at = {1, 1}},
    {portal = 2, at = {1, 1}},
    {monster = 1, at = {9, 1}},
    {trap = 1, at = {5, 5}, path = {{1, 1}, {1, 7}}}, {at = {1, -1}},
}}, [8] = {path = "lake", size = 6, ground = 4}}
t_ground = {[4] = {start = {1, 9}}}
t_dungeon = {{map = 8, waves = {{{monster = 1, at = {1, 1}}}, {{monster = 1, at = {1, 5}}}}}}
)");
    // A name counts as a panel by the call it stands in: panels:Open is checked, Chest:Open isn't.
    // Paths are checked when they are complete, so "laek" is reported, while a path with %s, one
    // ending in a slash, one that goes on with .. kind, and a text like "either/or" are left
    // alone.
    Write("Lua/UI/Panels.lua", R"(
t_MainPanelUI = {[1] = {panelName = "UIBag"}}
Widgets.OpenOnClick(Widgets.Part(Bag, "Open"), "UIBag")
Widgets.OpenOnClick(Player, "UIBoard")
Chest:Open("gold") panels:Open("UIBag") panels:Open("UIBga") QEND.MainPanelMgr.Instance:Open("UIBgg")
panels:ShowPanel(kind .. "Bag")
Widgets.Fill(Bag, "Data/MapData/lake", "Data/MapData/laek", "Data/MapData/" .. kind, "either/or")
Widgets.Fill(Bag, "Data/MapData/%s", "Data/MapData/", "Data/MapData/lake.grid", "Data/MapData/1 and 2")
)");
    Write("Data/MapData/lake.grid", R"({"scene": "Scenes/Lake.scene"})");
    // The ground reaches from 0 to 6 in x but only from 0 to 4 in z. A monster at 1, 5 is thus
    // within the edge of map 8 yet not on walkable ground, which is a hint of its own. The trap at
    // 5, 5 isn't reported.
    Write("Scenes/Lake.scene", R"({"objects": [{"layer": "ground", "position": [3, -0.5, 2], "components": [
        {"class": "BoxCollider", "size": [6, 1, 4]}]}]})");
    const std::string line = "Lua/Config/Tables.lua: line ";
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(
            Run().hints,
            UnorderedElementsAre(
                line + "2: t_monster[3]: name is missing",
                line + "2: t_monster[2].home: this lies beyond the edge of t_map[7]; x and z can be 0 to 6 there",
                line + "17: t_map[7].things[8].path[2]: this lies beyond the edge of t_map[7]; x and z can be 0 to 6 "
                       "there",
                line + "17: t_map[7].things[9].at: this lies beyond the edge of t_map[7]; x and z can be 0 to 6 there",
                line + "19: t_ground[4].start: this lies beyond the edge of t_map[8]; x and z can be 0 to 6 there",
                line + "20: t_dungeon[1].waves[2][1].at: this place is not on walkable ground of t_map[8]",
                line + "4: t_skill[1].area: \"lines\" can't stand here; did you mean \"line\"?",
                line + "6: t_skill[3].helper: t_monster[2] is not placed on any map; add it to the things of one",
                line + "8: t_portal[3].targetMap: t_map has no row 0", line + "11: t_map[7].things[2]: at is missing",
                line + "13: t_map[7].things[4].to: this lies beyond the edge of t_map[7]; x and z can be 0 to 6 there",
                line + "14: t_map[7].things[5]: \"to\" is missing; write where on its target map the "
                       "portal leads, such as to = {40, 8}",
                line + "16: t_map[7].things[7].at: this lies beyond the edge of t_map[7]; x and z can be 0 to 6 there",
                "Lua/Config/Maps.table: line 35: there is no panel UIMain",
                "Lua/UI/Panels.lua: line 4: there is no panel UIBoard",
                "Lua/UI/Panels.lua: line 5: there is no panel UIBga",
                "Lua/UI/Panels.lua: line 5: there is no panel UIBgg",
                "Lua/UI/Panels.lua: line 7: there is no Data/MapData/laek"));
    }
    // Only the running game knows names that scripts put together.
    Write("Lua/UI/Made.lua", R"(
local function Panel(name) return {panelName = "UI" .. name, prefabPath = "UI/" .. name, part = require("Lua/UI/" .. name)} end
)");
    // UIBoard was reported before this script was added. Now a panel of any name could come from
    // Panel, so the packer can't claim that one is missing, and the script itself gives no hint
    // either.
    EXPECT_THAT(Run().hints, testing::Not(testing::Contains(testing::ContainsRegex("Made.lua|UIBoard"))));
}

// Each mistake gives one line, whatever else of the world depends on it.
TEST_F(Packing, ReportsOnlyRootCauseOfEachMistake) {
    // A small world without mistakes in which every file is used by another or uses one. Damaging
    // one file could therefore set off complaints elsewhere, such as a missing panel in main.lua
    // when Panels.lua can't be read.
    const std::map<std::string, std::string> world = {
        {"Lua/main.lua",
         "Widgets = {OpenOnClick = print}\nWidgets.OpenOnClick(Bag, "
         "'UIBag')\nBag.transform:Find('Label')\nprint(t_item)\n"},
        {"Lua/UI/Panels.lua", "Bag = {panelName = 'UIBag'}"},
        {"Lua/Config/Tables.lua", "t_item = {{icon = 'Icons:Claw', skill = 5}}\nt_drop = {{item = 1}, {item = 1}}"},
        {"Lua/Config/Items.table", R"(
t_item
    text icon   -> picture
    int32 skill -> SkillClassDisplayDesc
t_drop
    int32 item  -> t_item
SkillClassDisplayDesc
)"},
        {"Data/skill/SkillClassDisplayDesc.xml", "<root><skill skillID=\"5\"/></root>"},
        {"Data/MapData/lake.grid", R"({"scene": "Scenes/lake.scene"})"},
        {"Scenes/lake.scene", R"({"objects": [{"template": "Scene/Ground.template"}]})"},
        {"Scene/Ground.template",
         R"({"layer": "ground", "components": [{"class": "BoxCollider", "size": [4, 1, 4], "center": [2, 0, 2]}]})"},
        {"Story/Lake.template",
         R"({"components": [{"class": "SequenceShot", "duration": 1, "way": [[1, 2, 3]], "eyes": [[1, 1, 1]]}]})"},
        {"UI/Atlas/Icons.template", R"({"components": [{"class": "Slot", "Sprites": ["a.png:Claw"]}]})"},
        {"UI/Prefabs/Bag/UIBag.template",
         R"({"children": [{"name": "Label", "template": "UI/Plate.template", "rect": {"sizeDelta": [200, 40]}}]})"},
        {"UI/Plate.template", R"({"rect": {"sizeDelta": [100, 40]}})"},
    };
    // The text replaces the whole file at the path, and the problem is the beginning of the one
    // line expected. The pointers are fine for string literals but would not keep a text that is
    // put together; the next test uses std::string for that.
    struct Row {
        const char *path, *text, *problem;
    };
    const Row rows[] = {
        {"Lua/UI/Panels.lua", "Bag = = {panelName = 'UIBag'}", "Lua/UI/Panels.lua: line 1: unexpected symbol"},
        {"Lua/Config/Tables.lua", "t_itme = {}\nt_drop = {{item = 1}, {item = 1}}",
         "Lua/Config/Tables.lua: line 1: t_itme: there is no table \"t_itme\"; did you mean \"t_item\"?"},
        {"Lua/Config/Tables.lua", "t_drop = {{item = 1}, {item = 1}}",
         "Lua/Config/Tables.lua: line 1: t_item: this table is missing; a world that needs no rows in it has t_item "
         "= "},
        {"Data/skill/SkillClassDisplayDesc.xml", "<root>", "Data/skill/SkillClassDisplayDesc.xml: line 1"},
        {"Data/MapData/lake.grid", R"({"scene": "Scenes/lane.scene"})",
         "Data/MapData/lake.grid: there is no Scenes/lane.scene"},
        {"Scenes/lake.scene", "{", "Scenes/lake.scene: line 1"},
        {"Scene/Ground.template", R"({"layer": "gruond"})", "Scene/Ground.template: Ground: line 1: there is no layer"},
        {"Scene/Ground.template", "{}",
         "Data/MapData/lake.grid: its scene has no ground to walk on; it needs a collider"},
        {"Story/Lake.template", R"({"components": [{"class": "SequenceShot", "duration": 1, "way": 5}]})",
         "Story/Lake.template: Lake SequenceShot.way: line 1"},
        {"Story/Lake.template", R"({"components": [{"class": "SequenceShot", "duration": 1}]})",
         "Story/Lake.template: the SequenceShot of \"Lake\" needs \"way\", such as [[31, 1.5, 32]]"},
        {"Story/Lake.template",
         R"({"template": "Story/Line.template", "components": [{"class": "SequenceShow", "duration": 1}]})",
         "Story/Lake.template: line 1: there is no Story/Line.template"},
        {"UI/Plate.template", R"({"template": "UI/Frame.template"})",
         "UI/Plate.template: line 1: there is no UI/Frame.template"},
        {"UI/Atlas/Icons.template", "{", "UI/Atlas/Icons.template: line 1"},
        {"UI/Prefabs/Bag/UIBag.template", "{", "UI/Prefabs/Bag/UIBag.template: line 1"},
    };
    for (const auto& [path, text] : world) Write(path, text);

    // If the untouched world gave a line, all rows below would fail for the wrong reason, so this
    // is checked first.
    EXPECT_THAT(PackAndListProblems(), IsEmpty());
    // Each round damages one file, expects exactly one line, and puts the file back, so rounds
    // don't build on each other. The target is kept between them, which also shows that results
    // remembered from an earlier round don't add lines. A path that isn't in world makes at()
    // throw.
    for (const Row& row : rows) {
        Write(row.path, row.text);
        EXPECT_THAT(PackAndListProblems(), ElementsAre(testing::StartsWith(row.problem)));
        Write(row.path, world.at(row.path));
    }
}

// Each of these mistakes gives one line, which says how to mend it.
TEST_F(Packing, TellsHowToMendCommonMistakes) {
    const std::string panels = "Lua/UI/MainPanelUI.lua", bag = "UI/Prefabs/Bag/UIBag.template",
                      tables = "Lua/Config/Tables.lua", recipes = "Lua/Config/Recipes.lua",
                      film = "Story/Lake.template";
    // The world of the rows below, and again one without mistakes. The line numbers in the
    // messages count from the start of these texts, so a line added here moves the expected
    // numbers.
    const std::map<std::string, std::string> world = {
        {panels, R"(t_MainPanelUI = {
    {panelName = "UIBag", prefabPath = "UI/Prefabs/Bag/UIBag"},
}
local clips = {"In"}
function ClipOf(type) return clips[type] end
)"},
        {bag, R"({"template": "UI/Prefabs/Window.template", "rect": {"sizeDelta": [4, 3]}, "components": [
    {"class": "PanelBase", "LuaPath": "Lua/UI/UIBag.lua", "Frame": "Frame"},
    {"class": "Button"}, {"class": "Image"}]})"},
        {"UI/Prefabs/Window.template",
         R"({"active": false, "rect": {}, "components": [{"class": "Canvas"}, {"class": "Raycaster"}],
    "children": [{"name": "Frame"}]})"},
        {"Lua/UI/UIBag.lua", "return 1"},
        {"UI/Heart.png", HeartPng()},
        {recipes, R"(local WithDefaults = require "Lua/Config/WithDefaults"
t_recipe = WithDefaults({}, {{item = 1}})
t_tool = WithDefaults({}, {{}})
)"},
        {"Lua/Config/WithDefaults.lua", files::ReadText("sample/content/Lua/Config/WithDefaults.lua")},
        {tables, R"(require "Lua/Config/Recipes"
t_monster = require "Lua/Config/WithDefaults"({level = 1,
}, {
    [1] = {name = "Bear", sees = 4, skill_id = "Bite", drops = {{item = 1, chance = 0.5}}},
    [2] = {name = "Straw man", skill_id = ""},
})
t_item = {{icon = "Icons:Claw", tool = 1}}
t_npc = {[7] = {}}
t_map = {{things = {{npc = 7}}}, {things = {}}, {}}
t_portal = {{targetMap = 2}}
t_dungeon = {{map = 3}}
ConfigData = {CommonConfig = {Animation = {{animation = "Story/Lake", sceneid = 1, scene = 1}}}}
)"},
        {"Lua/Config/Tables.table", R"(
t_monster
    text name       needed
    int32 level     from 0
    float sees
    text skill_id
    text skill_id   needed if sees
    Drop[] drops
record Drop
    int32 item      -> t_item
    float chance    from 0 to 1
t_item
    text icon       -> picture
    int32 tool      -> t_tool
t_recipe
    int32 item      -> t_item
t_tool
t_npc
t_map
    Thing[] things
    int32 ground
record Thing
    int32 npc       -> t_npc
t_portal
    int32 targetMap -> t_map
t_dungeon
    int32 map       -> t_map
ConfigData.CommonConfig.Animation
    text animation  -> *.template
    int32 sceneid   -> t_map
    int32 scene
)"},
        {film, R"({"components": [{"class": "Slot", "ConfigID": 7}]})"},
        {"UI/Atlas/Icons.template", R"({"components": [{"class": "Slot", "Sprites": ["a.png:Claw"]}]})"},
    };
    // Text is the part of the file to be replaced, and mistake is what takes its place, empty to
    // take the part out. Most of a file stays as it was, so a row shows the mistake alone.
    struct Row {
        std::string path, text, mistake, problem;
    };
    const std::string line = tables + ": line ";
    // Some rows differ in one detail from content that is fine. Straw man has an empty skill_id
    // and no sees, so nothing is wrong, but Bear has sees and may not have it empty. A portal may
    // lead to t_map[2], but not to t_map[3], which t_dungeon uses. Mistakes in Window.template
    // that spoil the panel are reported for UIBag.template, which is the panel.
    const Row rows[] = {
        {panels, R"({"In"})", R"({"In", {panelName = "UIBox", prefabPath = "UI/Prefabs/Bag/UIBag"}})",
         panels + ": line 4: UIBox stands outside of t_MainPanelUI, so nothing can open it; move this row into that "
                  "table"},
        {"UI/Prefabs/Window.template", R"("active": false, )", "",
         bag + ": line 1: this panel needs \"active\": false on its first object; the game shows it when it is opened"},
        {"UI/Prefabs/Window.template", R"({"class": "Canvas"}, )", "",
         bag + ": line 1: this panel needs the component Canvas on its first object; without it nobody sees it"},
        {"UI/Prefabs/Window.template", R"(, {"class": "Raycaster"})", "",
         bag + ": line 1: this panel needs the component Raycaster on its first object; without it its buttons do "
               "nothing"},
        {bag, "Window", "Widow", bag + ": line 1: there is no UI/Prefabs/Widow.template"},
        {"UI/Prefabs/Window.template", R"({"name": "Frame"})", R"({"template": "UI/Frame.template"})",
         "UI/Prefabs/Window.template: line 2: there is no UI/Frame.template"},
        {"UI/Prefabs/Window.template", R"("rect": {})", R"("template": "UI/Frame.template")",
         "UI/Prefabs/Window.template: line 1: there is no UI/Frame.template"},
        {bag, R"({"class": "Button"})", R"({"class": "Image", "sprite": "UI/Heart.png"})",
         bag + ": Window Image.sprite: line 3: UI/Heart.png is no Sprite; write a picture of an atlas, such as"},
        {"Lua/UI/UIBag.lua", "return 1", " \n",
         bag + ": line 2: Lua/UI/UIBag.lua is empty; a panel without a script needs no LuaPath"},
        {tables, R"(require "Lua/Config/Recipes")", "",
         recipes + ": line 1: this script is never loaded; add require \"Lua/Config/Recipes\" to " + tables},
        {tables, "level = 1,\n", "level = 1, [3] = {name = \"Hare\"},\n",
         line + "2: t_monster[3]: this row stands among the default values; move it into the second braces"},
        {tables, "level = 1,", "level = -2,", line + "2: t_monster.level: -2 can't stand here; it must be at least 0"},
        {tables, "chance = 0.5", "chance = 90",
         line + "4: t_monster[1].drops[1].chance: 90 can't stand here; it must be from 0 to 1"},
        {tables, "{{item = 1, chance = 0.5}}", "{item = 1, chance = 0.5}",
         line +
             "4: t_monster[1].drops: a list should be here; put the entry in braces of its own: {{item = 1, chance = "
             "0.5}}"},
        {tables, R"("Bite")", R"("")", line + "4: t_monster[1].skill_id: this text can't be empty"},
        {tables, R"("Bear")", R"("")", line + "4: t_monster[1].name: this text can't be empty"},
        {tables, "Icons:", "Mine:", line + "7: t_item[1].icon: there is no UI/Atlas/Mine.template"},
        {tables, "Icons:Claw", "UI/Atlas/claw.png",
         line + "7: t_item[1].icon: UI/Atlas/claw.png can't stand here; write a picture as Atlas:Picture, such as "
                "ItemIco:Apple"},
        {tables, "{targetMap = 2}", "{targetMap = 3}",
         line + "10: t_portal[1].targetMap: t_map[3] belongs to a dungeon; players enter it by the panel of the "
                "dungeons, not by a portal"},
        {tables, "{things = {}}", "{}", line + "9: t_map[2]: things is missing; players who come by a portal need one"},
        {tables, "{things = {}}", "{ground = 1}", line + "10: t_portal[1].targetMap: t_map[2] belongs to a dungeon"},
        {tables, "sceneid = 1", "sceneid = 2",
         film + ": line 1: ConfigID: npc 7 does not stand on t_map[2], where this is played; add him to its things"},
    };
    for (const auto& [path, text] : world) Write(path, text);
    EXPECT_THAT(PackAndListProblems(), IsEmpty());
    for (const Row& row : rows) {
        // Replaces every place where the text occurs. If it occurs nowhere, the file stays right
        // and the row tests nothing, so the next line makes sure that something has changed.
        const std::string changed = ReplaceAll(world.at(row.path), row.text, row.mistake);
        EXPECT_NE(changed, world.at(row.path)) << row.text;
        Write(row.path, changed);
        EXPECT_THAT(PackAndListProblems(), ElementsAre(testing::StartsWith(row.problem)));
        Write(row.path, world.at(row.path));
    }
    // Copies of scripts need not be loaded, and the path of a script can be put together.
    Write("Lua/Config/Old.lua", world.at(recipes));
    // The path is now joined from two parts. The packer must not conclude that Recipes.lua is
    // never loaded, since a plain search for its name no longer finds it.
    Write(tables, ReplaceAll(world.at(tables), "require \"Lua/Config/Recipes\"",
                             "local folder = \"Lua/Config\" require(folder .. \"/Recipes\")"));
    // The script of a panel can fill it.
    Write(bag, R"({"active": false, "components": [{"class": "PanelBase", "LuaPath": "Lua/UI/UIBag.lua"}]})");
    EXPECT_THAT(PackAndListProblems(), IsEmpty());
    Write(bag, world.at(bag));
    // A template that uses itself would have no end if it were simply followed. Other lines may
    // come with this one, so the test looks for it anywhere in the list.
    Write("UI/Prefabs/Window.template", R"({"template": "UI/Prefabs/Window.template"})");
    EXPECT_THAT(PackAndListProblems(), testing::Contains(testing::HasSubstr("a file can't use itself")));
}

// Many mistakes in one run, of which none may hide another. A circle gives one line, at
// b.template, and not one for each file in it. User.template gets none, because its only trouble
// is the broken file that it uses.
TEST_F(Packing, ReportsEveryMistakeAndPacksNothing) {
    Write("a.template", TemplateUsing("b.template"));
    Write("b.template", TemplateUsing("a.template"));
    // The names differ in the first letter alone. This must fail on every system, also where the
    // file system would find the file regardless of capitals.
    Write("case.template", TemplateUsing("Broken.template"));
    Write("broken.template", "{");
    Write("user.template", TemplateUsing("broken.template"));
    Write("picture.png", "no picture");
    Write("drawing.psd", "");
    Write("Data/list.csv", "");
    Write("Data/List.txt", "");
    // Needs a file system that tells capitals apart. On another one the second Write would replace
    // the first file, and there would be no clash to report.
    Write("Files/aa.txt", "");
    Write("Files/AA.txt", "");
    // Content in Resources/ must not depend on anything outside, although good.template exists and
    // has no mistake.
    Write("Resources/first.template", TemplateUsing("good.template"));
    Write("good.template", "{}");
    EXPECT_THAT(Run().errors,
                UnorderedElementsAre(
                    "b.template: b Slot.item: line 1: a.template uses this file, so this file can't use it",
                    "case.template: case Slot.item: line 1: there is no Broken.template: it is written "
                    "broken.template",
                    testing::StartsWith("broken.template: line 1, column 2"), testing::StartsWith("picture.png: "),
                    "two files would be packed as aa.txt, since capitals don't count; rename one in Files/",
                    "Data/list.csv: this has the same name as Data/List.txt; rename one of them",
                    "Resources/first.template: this uses good.template, but what lies in Resources/ can use only files "
                    "in there"));
    // Not even the record may be written. With mistakes in the very first packing the target stays
    // an empty folder.
    EXPECT_THAT(files::List(target.Path()), IsEmpty());
    // The folder of the source doesn't exist. That has to give one plain error instead of an
    // exception or an empty result. No types are passed here, since there is nothing to read.
    EXPECT_THAT(Pack(source / "none", target.Path()).errors, ElementsAre("there is no folder " + source / "none"));
}

}  // namespace
}  // namespace packer
