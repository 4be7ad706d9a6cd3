// From a folder of readable files to bundles that load, with only the changes packed again, and with every mistake
// named.
#include "packer/Packer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "engine/assets/Assets.h"
#include "engine/assets/Manifest.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/navigation/NavigationGround.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"

namespace packer {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

struct Slot : Component {
    static void Describe(Type<Slot>& type) { type.Base<Component>().Field("item", &Slot::item); }
    Ptr<Template> item;
};

class Packing : public testing::Test {
protected:
    void Write(const std::string& path, const std::string& text) {
        std::string file = source / path;
        files::CreateFolder(file.substr(0, file.rfind('/')));
        files::Write(file, text);
        // Two changes within one tick of the file system's clock still are two.
        namespace fs = std::filesystem;
        fs::last_write_time(file, fs::file_time_type(std::chrono::seconds(1000000 + ++changes)));
    }
    PackResult Run() {
        return Pack(source.Path(), target.Path(), [](TypeList& types) { types.Add<Slot>(); });
    }
    std::string User(const std::string& path) {
        return R"({"components": [{"class": "Slot", "item": ")" + path + "\"}]}";
    }

    engine::TempFolder source, target;
    int changes = 0;
};

TEST_F(Packing, MakesBundlesThatLoad) {
    Write("UI/Prefabs/Bag/UIBag.template", User("Effect/Glow.template"));
    Write("UI/Prefabs/Bag/Cell.template", "{}");
    Write("Effect/Glow.template", "{}");
    Write("Lua/main.lua", "return 1");
    Write("Lua/UI/Bag.lua", "return 2");
    Write("Data/ClientSetting.csv", "a=b");
    Write("Resources/json.lua", "return {}");
    Write("Resources/UI/First.template", "{}");
    Write("Files/ConfigData/ClientSettingCfg.csv", "c=d");
    Write("Scenes/Meadow.scene", R"({"objects": [
        {"name": "Ground", "layer": "ground", "components": [
            {"class": "BoxCollider", "size": [20, 1, 20]}, {"class": "NavigationGround"}]}]})");
    Write(".hidden/notes.txt", "");
    auto result = Run();
    ASSERT_THAT(result.errors, IsEmpty());
    EXPECT_EQ(result.files, 10u);
    EXPECT_EQ(files::ReadText(target / "ConfigData/ClientSettingCfg.csv"), "c=d");

    Runtime game;
    game.Types().Add<Slot>();
    Shared<Folders>().packaged = target.Path();
    auto manifest = Bundle::Open(target / "UI_Bundles/UI_Bundles")->Load<Manifest>(Manifest::AssetName);
    EXPECT_THAT(manifest->AllBundles(), ElementsAre("ui/prefabs/bag.content"));
    EXPECT_THAT(manifest->DirectDependencies("ui/prefabs/bag.content"), ElementsAre("effect/glow.content"));
    auto scripts = Bundle::Open(target / "Lua_Bundles/Lua_Bundles")->Load<Manifest>(Manifest::AssetName);
    EXPECT_THAT(scripts->AllBundles(), ElementsAre("data.content", "lua.content", "lua/ui.content"));

    auto glow = Bundle::Open(target / "World_Bundles/effect/glow.content");
    auto bag = Bundle::Open(target / "UI_Bundles/ui/prefabs/bag.content");
    EXPECT_EQ(bag->AssetCount(), 2);
    EXPECT_EQ(bag->Load<Template>("UIBag")->Root()->GetComponent<Slot>()->item, glow->LoadMain());
    EXPECT_EQ(Shared<Assets>().Resource<TextAsset>("json.lua")->Text(), "return {}");

    auto scene = Bundle::Open(target / "World_Bundles/scenes/meadow.content");
    EXPECT_TRUE(scene->HoldsScene());
    EXPECT_TRUE(Shared<Scenes>().Load("Meadow"));
    game.Step(0);
    auto* ground = game.Find("Ground")->GetComponent<NavigationGround>();
    EXPECT_EQ(ground->mesh, scene->Load("Meadow.navmesh")) << "worked out by the packer";
}

TEST_F(Packing, PackagesLieApart) {
    Write("UI/Prefabs/Bag/UIBag.template", User("Effect/Glow.template"));
    Write("UI/Prefabs/Bag/Cell.template", "{}");
    Write("Effect/Glow.template", "{}");
    Runtime game;
    const std::string packaged = target / "World_Bundles/effect/glow.content";
    const std::string apart = target / "Packages/3-glow/World_Bundles/effect/glow.content";
    for (bool own : {false, true, false}) {
        Write("Packages.json", own ? R"({"3-glow": ["Effect/Glow"]})" : "{}");
        ASSERT_THAT(Run().errors, IsEmpty());
        EXPECT_EQ(files::IsFile(packaged), !own);
        EXPECT_EQ(files::IsFile(apart), own);
        auto manifest = Bundle::Open(target / "World_Bundles/World_Bundles")->Load<Manifest>(Manifest::AssetName);
        EXPECT_THAT(manifest->AllBundles(), ElementsAre("effect/glow.content"));
    }
    Write("Packages.json", R"({"3-glow": ["UI/Prefabs/Bag/Cell", "Effect/Gone"]})");
    EXPECT_THAT(Run().errors, ElementsAre("Packages.json: UI/Prefabs/Bag/Cell is only a part of a bundle",
                                          "Packages.json: there is no Effect/Gone"));
}

TEST_F(Packing, PacksOnlyWhatChanged) {
    Write("UI/Prefabs/Bag/UIBag.template", User("Effect/Glow.template"));
    Write("Effect/Glow.template", "{}");
    Write("Lua/main.lua", "return 1");
    Write("Files/a.txt", "1");
    auto run = [&] {
        auto result = Run();
        EXPECT_THAT(result.errors, IsEmpty());
        return std::pair(result.checked, result.written);
    };
    using Counts = std::pair<size_t, size_t>;
    EXPECT_EQ(run(), Counts(3, 4));
    EXPECT_EQ(run(), Counts(0, 0));
    Write("Lua/main.lua", "return 2");
    EXPECT_EQ(run(), Counts(1, 1));
    Write("Effect/Glow.template", R"({"name": "x"})");
    EXPECT_EQ(run(), Counts(2, 2)) << "and who refers to it";
    files::Delete(target / "Lua_Bundles/lua.content");
    EXPECT_EQ(run(), Counts(0, 1));
    files::Delete(source / "Files/a.txt");
    files::Delete(source / "Lua/main.lua");
    run();
    EXPECT_FALSE(files::Exists(target / "a.txt"));
    EXPECT_FALSE(files::Exists(target / "Lua_Bundles/lua.content"));

    // A mistake leaves everything as it was, and counts until it is mended.
    files::Delete(source / "Effect/Glow.template");
    for (int i = 0; i < 2; ++i)
        EXPECT_THAT(Run().errors, ElementsAre("UI/Prefabs/Bag/UIBag.template: UIBag Slot.item: line 1: there is no "
                                              "Effect/Glow.template"));
    EXPECT_TRUE(files::Exists(target / "World_Bundles/effect/glow.content"));
    Write("UI/Prefabs/Bag/UIBag.template", "{}");
    run();
    EXPECT_FALSE(files::Exists(target / "World_Bundles/effect/glow.content"));
}

TEST_F(Packing, WalkGridsFollowTheirScenes) {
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
        std::string picture(file->Bytes().substr(20));
        for (char& cell : picture) cell = cell ? '#' : '.';
        return picture;
    };
    Write("Data/MapData/Meadow.grid", R"({"scene": "Scenes/Meadow.scene", "cell": 1})");
    ground("[0, 0, 0]", "");
    EXPECT_EQ(cells(),
              "######"
              "#....#"
              "#....#"
              "######");
    ground("[0, 0, 0]", R"(, {"layer": "wall", "position": [4.75, 0, 2], "components": [
        {"class": "BoxCollider", "size": [3, 4, 4]}]})");
    EXPECT_EQ(cells(),
              "###"
              "#.."
              "#.."
              "###");
    ground("[-2, 0, 0]", "");
    EXPECT_THAT(Run().errors, ElementsAre("Data/MapData/Meadow.grid: its scene reaches below 0 in x or z, where no "
                                          "cells are"));
}

// What is wrong with scripts, with what others call by name, with texts and with maps.
TEST_F(Packing, NamesMistakesBetweenFiles) {
    Write("Lua/main.lua", "-- a comment\nlocal x = = 1\n");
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
    Write("Data/Localization/Localization_ui.csv", "Key,English\nUI.Back,Back\n\nUI.Ok,Ok\nUI.Back,Again\n");
    Write("UI/Prefabs/Shop/Shop.template", R"({
        "components": [{"class": "Button", "onClick": {"bindings": [
            {"target": "/:InputField", "method": "LeaveFocus"},
            {"target": "/:Button", "method": "Clsoe"}]}}, {"class": "InputField"}],
        "children": [{"template": "UI/Prefabs/Shop/Part.template"}]})");
    Write("UI/Prefabs/Shop/Part.template", "{}");
    Write("Data/MapData/7.xml", R"(<root><First><npc>
        <entity id="1" modelId="1" wave_index="0" index="0" x="1" y="2" z="3"/>
        <entity id="2" modelId="1" wave_index="0" index="0" x="far" y="2" z="3"/></npc></First></root>)");
    Write("Data/MapData/8.xml", "<root>\n<First></root>");
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(
            Run().errors,
            UnorderedElementsAre(testing::StartsWith("Lua/main.lua: line 2: unexpected symbol"),
                                 "Lua/rows.lua: line 5: name stands in line 5 already",
                                 "Lua/rows.lua: line 6: [101] stands in line 4 already",
                                 "Lua/rows.lua: line 8: there is no Lua/gone.lua",
                                 "Lua/rows.lua: line 9: no table in Data/Localization/ has the text \"UI.Bakc\"",
                                 "Lua/rows.lua: line 9: no table in Data/Localization/ has the text \"UI.None\"",
                                 "Lua/rows.lua: line 10: there is no UI/None.template",
                                 "Data/Localization/Localization_ui.csv: line 5: \"UI.Back\" stands in line 2 already",
                                 "UI/Prefabs/Shop/Shop.template: line 4: engine.Button has no method Clsoe",
                                 testing::StartsWith("Data/MapData/7.xml: line 3: <entity> x: "),
                                 testing::StartsWith("Data/MapData/8.xml: line 2")));
    }
}

TEST_F(Packing, NamesWhatTablesReferToInVain) {
    Write("Lua/Config/Models.lua", R"(ConfigData.NpcConfig = {Model = WithDefaults({size = 1}, {
    [201] = {id = 201, skl = "Animation/bear"},
    [202] = {id = 202, skl = "Animation/gone"},
})})");
    Write("Lua/Config/Actors.lua", R"(
t_monster = WithDefaults({scale = 1, skill_id = "7"}, {
    [101] = {id = 101, name = "Bear", modelId = 201, skill_id = "11,12"},
    [102] = {id = 102, name = "Hare", modelId = 203, skill_id = ""},
})
t_skill = {[11] = {id = 11, skillDisplayID = 11}, [13] = {id = 13, skillDisplayID = 13}}
t_item = {[1] = {id = 1, dmeshid = "Icons:Claw#Animation/bear"}}
t_quest = {
    [1] = {id = 1, kind = 2, finishNpc = 0, questGoals = "101,4", reward = {gold = 5, item = 1}},
    [2] = {id = 2, kind = 2, finishNpc = 3, questGoals = "104,4", reward = {gold = 5, item = 2}, place = {map = 9}},
}
for id = 1, 3 do t_made = {} end
)");
    Write("Animation/bear.template", "{}");
    Write("Data/skill/SkillClassDisplayDesc.xml", R"(<root><skill skillID="11" prefabPath="Animation/bear"/></root>)");
    Write("Data/Localization/Localization_cfg.csv",
          "Key,English\nLOC:Bear,Bear\nUI.Quest.Title.1,Bears\nUI.Quest.Text.1,Beat them\nUI.Quest.Title.2,More\n");
    EXPECT_THAT(Run().errors,
                UnorderedElementsAre(
                    "Lua/Config/Models.lua: line 3: there is no Animation/gone.template",
                    "Lua/Config/Actors.lua: line 2: t_monster.skill_id: t_skill has no 7",
                    "Lua/Config/Actors.lua: line 3: t_monster[101].skill_id: t_skill has no 12",
                    "Lua/Config/Actors.lua: line 4: t_monster[102].modelId: ConfigData.NpcConfig.Model has no 203",
                    "Lua/Config/Actors.lua: line 4: no text table has \"LOC:Hare\", for other languages",
                    "Lua/Config/Actors.lua: line 6: t_skill[13].skillDisplayID: "
                    "Data/skill/SkillClassDisplayDesc.xml has no 13",
                    "Lua/Config/Actors.lua: line 7: there is no UI/Atlas/Icons.template",
                    "Lua/Config/Actors.lua: line 10: no text table has \"UI.Quest.Text.2\"",
                    "Lua/Config/Actors.lua: line 10: t_quest[2].questGoals: t_monster has no 104",
                    "Lua/Config/Actors.lua: line 10: t_quest[2].reward.item: t_item or t_equip has no 2"));
}

// What only the server reads is looked at in the same way, and so are rows without ids, and files beside the tables.
TEST_F(Packing, NamesWhatMapsAndLaterTablesReferToInVain) {
    Write("Lua/Config/Maps.lua", R"(
t_npc = {[1] = {id = 1}, [2] = {id = 3}}
t_monster = {[5] = {id = 5, drops = {{item = 1}, {item = 4, chance = 0.5}}}}
t_item = {[1] = {id = 1}}
t_map = {[7] = {id = 7, res = "Scene/map/lake", path = "lake", things = {
    {npc = 1, at = {3, 4.5}, facing = 90},
    {monster = 6, at = {8, 9}},
}}}
t_dungeon = {{map = 7, waves = {{{monster = 5}}}}, {map = 8, waves = {{{monster = 5}}, {{monster = 9}}}}}
t_growth = {cloak = {item = 1}, mount = {item = 2}}
ConfigData.FightConfig = {petFights = 10}
)");
    Write("Scenes/lake.scene", R"({"objects": []})");
    Write("Data/MapData/7.xml", R"(<root><First><npc>
        <entity id="1" modelId="1" wave_index="0" index="0" x="3" y="2" z="4.5"/>
        <entity id="1" modelId="1" wave_index="0" index="0" x="3" y="2" z="5"/>
        <entity id="9" modelId="1" wave_index="0" index="0" x="3" y="2" z="5"/></npc></First></root>)");
    Write("Data/skill/SkillClassDisplayDesc.xml", R"(<root><skill skillID="11">
        <damage type="1" hitTime="1" prefabPath="Skill/None"/><damge/></skill></root>)");
    const std::string maps = "Lua/Config/Maps.lua: line ";
    EXPECT_THAT(
        Run().errors,
        UnorderedElementsAre(
            maps + "2: t_npc[2] has the id 3", maps + "3: t_monster[5].drops.item: t_item or t_equip has no 4",
            maps + "5: there is no Data/MapData/lake.grid", maps + "7: t_map[7].things.monster: t_monster has no 6",
            maps + "9: t_dungeon[2].map: t_map has no 8", maps + "9: t_dungeon[2].waves.monster: t_monster has no 9",
            maps + "10: t_growth.mount.item: t_item or t_equip has no 2",
            maps + "11: ConfigData.FightConfig.petFights: t_monster has no 10",
            "Data/MapData/7.xml: line 3: t_map[7] has this npc at 3,4.5", "Data/MapData/7.xml: line 4: t_npc has no 9",
            "Data/skill/SkillClassDisplayDesc.xml: line 2: skills have no part \"damge\"",
            "Data/skill/SkillClassDisplayDesc.xml: line 2: there is no Skill/None.template"));
}

// What would be read as nothing, or not at all.
TEST_F(Packing, NamesWhatIsMisspelt) {
    Write("Lua/Config/Actors.lua", R"(
t_monster = WithDefaults({scale = 1, posX = 0, posY = 0}, {
    [1] = {id = 1, level = 1, attributes = {MaxHP = 5, Attack = 1}, drops = {{item = 1, chance = 0.5}}},
    [2] = {id = 2, level = 2, attributes = {MaxHP = 5, Attack = 1}, drops = {{item = 1, items = 2, chance = 0.5}}},
    [3] = {id = 3, level = "3", attributes = {MaxHp = 5}, drops = {{item = 1, chanse = 0.5}}, vmesh1 = 1, vmesh2 = 2},
    [4] = {id = 4, levle = 4, atributes = {MaxHP = 5, Attack = 1}, scael = 2, level = 3, vmesh1 = 1},
    [5] = {id = 5, level = 4, sees = 5, attributes = {MaxHP = 5}, vmesh1 = 1},
})
return row.items
)");
    Write("Data/skill/SkillClassDisplayDesc.xml", R"(<root><skill skillID="11">
        <damge/></skill>
    <skill skillID="12"><damage type="1"><fun angle="36o" radius="3"/></damage></skill></root>)");
    Write("Data/Localization/Localization_ui.csv", "Key,Chinese,English\nA,a\nB,b,B, or not\nC,,\n");
    const std::string actors = "Lua/Config/Actors.lua: line ", texts = "Data/Localization/Localization_ui.csv: line ",
                      skills = "Data/skill/SkillClassDisplayDesc.xml: line ";
    EXPECT_THAT(Run().errors,
                UnorderedElementsAre(actors + "5: t_monster[3].level: a text where a number should be",
                                     actors + "5: t_monster[3].attributes.MaxHp: unknown; \"MaxHP\" may be meant",
                                     actors + "5: t_monster[3].drops.chanse: unknown; \"chance\" may be meant",
                                     actors + "6: t_monster[4].levle: unknown; \"level\" may be meant",
                                     actors + "6: t_monster[4].atributes: unknown; \"attributes\" may be meant",
                                     actors + "6: t_monster[4].scael: unknown; \"scale\" may be meant",
                                     skills + "2: skills have no part \"damge\"", testing::StartsWith(skills + "3: <"),
                                     texts + "2: \"A\" has no English",
                                     texts + "3: \"B\" has too many texts: one with a comma needs quotes"));
}

TEST_F(Packing, NamesEveryMistake) {
    Write("a.template", User("b.template"));
    Write("b.template", User("a.template"));
    Write("case.template", User("Broken.template"));
    Write("broken.template", "{");
    Write("user.template", User("broken.template"));
    Write("picture.png", "no picture");
    Write("drawing.psd", "");
    Write("Data/list.csv", "");
    Write("Data/List.txt", "");
    Write("Resources/first.template", User("good.template"));
    Write("good.template", "{}");
    EXPECT_THAT(Run().errors,
                UnorderedElementsAre(
                    "b.template: b Slot.item: line 1: there is no a.template: it refers to itself",
                    "case.template: case Slot.item: line 1: there is no Broken.template: it is written "
                    "broken.template",
                    testing::StartsWith("broken.template: line 1, column 2"), testing::StartsWith("picture.png: "),
                    "drawing.psd: no kind of asset has this extension",
                    "Data/list.csv: has the same name as Data/List.txt in one bundle",
                    "Resources/first.template: a built-in resource cannot refer to good.template in a bundle"));
    EXPECT_THAT(files::List(target.Path()), IsEmpty());
    EXPECT_THAT(Pack(source / "none", target.Path()).errors, ElementsAre("there is no folder " + source / "none"));
}

}  // namespace
}  // namespace packer
