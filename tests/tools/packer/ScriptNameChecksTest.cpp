/*
 * Checks which names in Lua scripts are reported as unknown, and that valid scripts cause no
 * report at all. Scripts are tokenized and added to a checker that is built on the game's
 * registered types, together with their owners, the objects of scenes and the columns of tables.
 * Check comes last and hands each problem to a callback with the script's path, the line and the
 * text. The first test compares these with a table that has one entry for each line of a panel's
 * script. The second gives each valid script a checker of its own and fails on any report.
 */
#include "packer/ScriptNameChecks.h"

#include <gtest/gtest.h>

#include <map>

#include "engine/object/Runtime.h"
#include "types.h"

namespace packer {
namespace {

// An entry stands for exactly one line of the panel's script, so its text must not contain a line
// break: all entries after it would be compared with the wrong line.
struct Line {
    const char* script;
    // The default means that the line must not be reported.
    const char* problem = "";
};

// The lines of a panel's script, each with the problem that is reported for it.
constexpr Line lines[] = {
    {"local Widgets, tabs = require 'Lua/Widgets', {}"},
    {"local engine, QEND = Native.engine, Native.QEND"},
    {"local player, GameEvent <const> = QEND.PlayerData.Instance, QEND.GameEvent"},
    // The classes of the game have no such members.
    {"print(player.BindGlod)", "QEND.PlayerData has no member \"BindGlod\"; did you mean \"BindGold\"?"},
    {"player.BaseAttr.Levle = 5", "QEND.BaseAttr has no member \"Levle\"; did you mean \"Level\"?"},
    {"print(QEND.PlayrData.Instance.BindGold)",
     "Native.QEND has no member \"PlayrData\"; did you mean \"PlayerData\"?"},
    {"tabs[GameEvent.GE_PLAYER_HPP] = 1",
     "QEND.GameEvent has no member \"GE_PLAYER_HPP\"; did you mean \"GE_PLAYER_HP\"?"},
    {"Title:GetComponent(engine.Text).txet = 'a'", "engine.Text has no member \"txet\"; did you mean \"text\"?"},
    {"function OnCancel() self:Colse() end", "QEND.PanelBase has no member \"Colse\"; did you mean \"Close\"?"},
    // Variables that are set later.
    {"local boss, either"},
    {"function Awake() boss, either = QEND.CoreEntry.gActorMgr:GetBoss(), player end"},
    {"function Start() either = Title end"},
    {"print(boss.transfrom)", "QEND.ActorObj has no member \"transfrom\"; did you mean \"transform\"?"},
    {"print(either.BindGold, either.activeSelf)"},
    // Nothing sets these names.
    {"Titel:SetActive(true)", "the name \"Titel\" is unknown here; did you mean \"Title\"?"},
    {"Widgest.Part(Title, 'Label')", "the name \"Widgest\" is unknown here; did you mean \"Widgets\"?"},
    {"Widgets.Prat(Title, 'Label')", "this table has no member \"Prat\"; did you mean \"Part\"?"},
    {"do local inner = 1 end print(inner)", "the name \"inner\" is unknown here"},
    {"tabs[1] = {name = Apple, price = 5}", "the name \"Apple\" is unknown here"},
    {"repeat local done = true until done"},
    {"function OnShwo() end", "nothing uses \"OnShwo\"; did you mean \"OnShow\"?"},
    // Names of objects, also where a function passes them on.
    {"Widgets.SetText(Title, 'Lable', 'Lable')", "no template has an object \"Lable\"; did you mean \"Label\"?"},
    {"Title.transform:Find('Farme/Label/3')", "no template has an object \"Farme\"; did you mean \"Frame\"?"},
    {"Widgets.SetText(Title, 'Lable', 'Frame/' .. 'Lable')"},
    {"Title.name = 'Made' .. 1 Title.transform:Find('Made1/5')"},
    // Anything may have been added to these tables, but no code gives such a name to anything.
    {"local kit = {Colour = 5} ipairs {kit} print(kit.Colur, kit.Shape)",
     "this table has no member \"Colur\"; did you mean \"Colour\"?"},
    {"for _, tab in ipairs(tabs) do print(tab.BindGolt, tab.Horn) end",
     "the name \"BindGolt\" is unknown here; did you mean \"BindGold\"?"},
    {"for _, tab in ipairs(tabs) do tab.BindGoald, tab.Hoof = 1, 4 end",
     "the name \"BindGoald\" is unknown here; did you mean \"BindGold\"?"},
    // Only the running game knows these.
    {"for _, tab in ipairs(tabs) do if tab.Waits then tab.Waits() end end"},
    {"tabs['Opens' .. 1] = player tabs.Opens1 = 2 print(tabs.Opens1, tabs['other'], tabs.other)"},
    {"print(Title:GetComponent(engine.Component).fontSize)"},
    {"print(QEND.MainPanelMgr.Instance:ShowDialog('UIOther'):GetEnvTable().Fill)"},
    // The whole syntax of Lua.
    {"local function Sum(first, ...) return first // 1 + #{...} - -first ~ ~first, ('x'):rep(2), 0x1F, 1e-3 end"},
    {"for i = 1, 3 do if i == 2 then goto next elseif i ~= 1 then break else print(i .. '') end ::next:: end"},
    {"while Sum(1) >= 2 do local tab = {Sum, [1] = 2, name = 'a'; Sum == Sum} print(tab.name, [[long]]) end"},
    {"function tabs:Add(tab) self.latest = tab return self.latest, tabs.Add, math.floor(1.5) end"},
    {"OnShow = Sum"},
    // Columns that no row has.
    {"local forge = {} print(forge.refines) for _, tab in ipairs(tabs) do print(tab.BindGolds) end"},
    // Scripts may ask whether something exists.
    {"if player.Hooves and not Hooves or type(player.Tail) == 'table' then print(Widgets.Colour or 5) end"},
    {"if player.BindGlod2 or player.BindGodl then end",
     "QEND.PlayerData has no member \"BindGodl\"; did you mean \"BindGold\"?"},
};

// All entries form one script, so their order matters: the third declares player, and the fourth
// relies on it to have BindGlod reported as a member of QEND.PlayerData. An entry that is moved
// above the declaration of a name it uses would test something else. The other scripts give the
// panel a module to require, a dialog to open and a case without an owner.
TEST(ScriptNameChecks, UnknownNamesAreReported) {
    engine::Runtime runtime;
    engine::Runtime::Scope scope(runtime);
    // The types are registered before the checker is made from them, as the expected problems name
    // classes such as QEND.PlayerData and suggest their members.
    QEND::AddGameTypes(runtime.Types());
    ScriptNameChecks names(runtime.Types());
    // The panel requires this module as 'Lua/Widgets', without the extension. SetText hands its
    // third argument to Part, which hands it to Find, so 'Lable' has to be followed through two
    // functions to be known as the name of an object. The second argument is only a text:
    // SetText(Title, 'Lable', 'Lable') must give one problem, not two.
    names.AddScript("Lua/Widgets.lua", TokenizeLua(R"(
        local Widgets = {}
        function Widgets.Part(object, name) return object.transform:Find(name).gameObject end
        function Widgets.SetText(object, text, child) Widgets.Part(object, child).text = text end
        return Widgets)"));
    // The panel reads Fill from the environment of the dialog 'UIOther', and no other script here
    // mentions it. This script must stay without a report.
    names.AddScript("Lua/UI/Other.lua", TokenizeLua("function OnShow() end function Fill() end"));
    // The owner ties a script to a class of the game. For the panel below, that is why
    // self:Colse() is reported as a missing member of QEND.PanelBase. The list gives further names
    // that the script may use, like the panel's Title.
    names.AddOwner("Lua/UI/Other.lua", "PanelBase", {"Back"});
    std::string panel;
    // Each entry ends with a line break, so entry n of the table is line n of the script. The
    // std::string is needed because two plain character pointers cannot be added.
    for (const Line& line : lines) panel += line.script + std::string("\n");
    names.AddScript("Lua/UI/Panel.lua", TokenizeLua(panel));
    names.AddOwner("Lua/UI/Panel.lua", "PanelBase", {"Title"});
    // In 'Farme/Label/3' only the first part is reported, as Label is known here and the number is
    // let through.
    for (const char* object : {"Frame", "Label"}) names.AddSceneObject(object);
    // A column counts as a known name even if no row has it. So tab.BindGolds passes, though it is
    // close to BindGold, while tab.BindGolt is reported.
    for (const char* column : {"refines", "BindGolds"}) names.AddColumn(column);

    // No owner is added for this script, so self is unknown in it, and the problem has to end with
    // the remark that nothing runs the script.
    names.AddScript("Lua/Unused.lua", TokenizeLua("self:Close()"));

    std::map<std::string, std::map<size_t, std::string>> reportedProblems;
    names.Check([&](const std::string& path, size_t line, const std::string& problem) {
        // Problems on the same line are joined, so a second or repeated one makes the text differ
        // from the expected one instead of replacing the first.
        reportedProblems[path][line] += problem;
    });
    // The number is raised before it is used, since lines count from 1. A line without a report
    // gets an empty string from the map, which equals the default problem.
    size_t number = 0;
    for (const Line& line : lines)
        EXPECT_EQ(reportedProblems["Lua/UI/Panel.lua"][++number], line.problem) << line.script;
    EXPECT_EQ(reportedProblems["Lua/Unused.lua"][1],
              "the name \"self\" is unknown here; no template or scene runs this script");
    // The lookups above create the entries for Panel.lua and Unused.lua if they are absent, so a
    // size of 2 shows that neither Widgets.lua nor Other.lua was reported.
    EXPECT_EQ(reportedProblems.size(), 2u);
}

// Scripts of other makers, each a world of its own. All of them run, so nothing is reported.
constexpr const char* validScripts[] = {
    // A class whose things find their functions in it, and one made of closures.
    R"(local Animal = {} Animal.__index = Animal
       function Animal.new(name) return setmetatable({name = name}, Animal) end
       function Animal:Speak() return self.name .. self:Sound() end
       local Dog = setmetatable({}, {__index = Animal})
       function Dog:Sound() return Dog.Tail end
       print(Dog.new("a"):Speak(), Dog.Anything.More)
       local function Counter() local self = {count = 0} function self.Add() self.count = self.count + 1 end return self end
       print(Counter().Add(), Counter().Something.Else))",
    // Globals that are set by way of their table, also by names that are made.
    R"(_G.Kit = {} function Kit.Use() end Kit.Use() _G["Tools"] = {} print(Tools.Saw))",
    R"(for _, name in ipairs {"Red", "Blue"} do _G["Is" .. name] = function() end end IsRed() IsBleu())",
    R"(local function Fill(to) to.Made = {} end Fill(_G) Made.More())",
    R"(load("Made = {}")() Made.More())",
    // Members that are mixed in, copied or made.
    R"(local Mixin = {Jump = print} local Hero = {} for name, value in pairs(Mixin) do Hero[name] = value end Hero.Jump())",
    R"(local function Extend(to) to.Fly = print return to end local Bird = {} Extend(Bird) Bird.Fly()
       local Set = {} local same = Set same.Add = print Set.Add()
       local old, new = {}, {} old = new or old old.Left = print new.Left())",
    R"(local Parts = {List = {}} local list = Parts.List list.Sort = print Parts.List.Sort()
       local function Give() return Parts end Give().Late = {} Parts.Late.Later())",
    R"(local Own, name = {}, "Kit" require("" .. name).Later = print function Own.Use() Own.Later() end return Own)",
    // Environments of their own.
    R"(local print = print local _ENV = {} x = 5 print(x, y.z))",
    R"(local print = print local _ENV <const> = nil print(5))",
    R"(local function In(_ENV) return width * height.half end return In {width = 1, height = {half = 2}})",
    R"(setmetatable(_ENV, {__index = function(_, name) return name end}) print(Whatever:rep(2)))",
    // Functions of older versions of Lua.
    R"(local unpack, load = table.unpack or unpack, loadstring
       local bits = bit32 or {} if type(jit) == "table" then print(jit.version) end
       if _VERSION == "Lua 5.1" then setfenv(1, {}) end
       return unpack, math.pow and math.pow(2, 3) or bits, math.ldexp == nil)",
    // Unusual ways to write something.
    R"(local a <const>, b = .5, 0x.1p4 + 3 // 2 .. .5 .. 1. do local a = {n = a} print(a.n) end print(a, 7 ~ 2, ~5 >> 1)
       for i = 1, 3 do for j = 1, 3 do if j == 2 then goto continue end print(i, j) ::continue:: end end
       local text = [==[ ]] x.y.z() ]=] ]==] --[==[ Title.None() ]] ]==] print(text, #text, -#text, not text)
       local t = {[ [[a]] ] = 1, ["b"] = 2; 3, f = function(...) return ... end, (...)} print(t.a, t["b"], t.f, t[1]))",
    // Names of other modules that are similar to the game's.
    R"(local other = require "other" print(other.enabled, other.enable, other.enable, other["enabler"]))",
    // Own functions and tables that have the same names as the game's.
    R"(local store = {} function store:Find(name) return self[name] end print(store:Find("Sword")) local Native = {} Native.Own = 5
       print(Native.Own, Native[1]) local player = {BindGold = 1} print(player.BindGold))",
};

// The game's types are registered here too, so that names which merely resemble the game's, such
// as other.enabler, have something to be confused with.
TEST(ScriptNameChecks, ValidScriptsCauseNoReports) {
    engine::Runtime runtime;
    engine::Runtime::Scope scope(runtime);
    QEND::AddGameTypes(runtime.Types());
    for (const char* script : validScripts) {
        // A new checker for each script keeps their globals apart. Two of the scripts set Made in
        // different ways, and with a shared checker the first would make the name known for the
        // second.
        ScriptNameChecks names(runtime.Types());
        names.AddScript("Kit.lua", TokenizeLua(script));
        // A second script requires the first and adds members to what it gets, so the checker also
        // has to cope with a module that is changed from outside.
        names.AddScript("User.lua", TokenizeLua("local Kit = require 'Kit' Kit.Anything = Kit function Kit:New() end"));
        names.AddSceneObject("Label");
        // Any call is a failure, and the script's text is printed to tell which one it was.
        // ADD_FAILURE does not stop the test, so the remaining scripts are still checked.
        names.Check(
            [&](const std::string&, size_t, const std::string& problem) { ADD_FAILURE() << problem << script; });
    }
}

}  // namespace
}  // namespace packer
