/*
 * Joins a table of Lua lines into one panel script, lets ScriptNames check it along with two
 * smaller scripts, and compares what is told about each line with the text beside it. An entry's
 * position in the table is its line number in the script. Entries build on one another, as
 * variables and functions set in one are used in later ones, so their order matters. The test adds
 * scripts, owners and objects first and calls Check last.
 */
#include "packer/ScriptNames.h"

#include <gtest/gtest.h>

#include <map>

#include "engine/object/Runtime.h"
#include "types.h"

namespace packer {
namespace {

struct Line {
    // One line of Lua without a line break, as a break would shift the numbers of all entries
    // after it.
    const char* script;
    // Empty for a line about which nothing may be told.
    const char* problem = "";
};

// A panel's script, line by line, with all that is wrong and nothing else.
constexpr Line lines[] = {
    {"local Widgets, tabs = require 'Lua/Widgets', {}"},
    {"local engine, QEND = Native.engine, Native.QEND"},
    {"local player, GameEvent <const> = QEND.PlayerData.Instance, QEND.GameEvent"},
    // What the classes of the game don't have.
    {"print(player.BindGlod)", "QEND.PlayerData has no BindGlod; \"BindGold\" may be meant"},
    {"player.BaseAttr.Levle = 5", "QEND.BaseAttr has no Levle; \"Level\" may be meant"},
    {"print(QEND.PlayrData.Instance.BindGold)", "Native.QEND has no PlayrData; \"PlayerData\" may be meant"},
    {"tabs[GameEvent.GE_PLAYER_HPP] = 1", "QEND.GameEvent has no GE_PLAYER_HPP; \"GE_PLAYER_HP\" may be meant"},
    {"Title:GetComponent(engine.Text).txet = 'a'", "engine.Text has no txet; \"text\" may be meant"},
    {"function OnCancel() self:Colse() end", "QEND.PanelBase has no Colse; \"Close\" may be meant"},
    // Variables that are set later.
    {"local boss, either"},
    {"function Awake() boss, either = QEND.CoreEntry.gActorMgr:GetBoss(), player end"},
    {"function Start() either = Title end"},
    {"print(boss.transfrom)", "QEND.ActorObj has no transfrom; \"transform\" may be meant"},
    {"print(either.BindGold, either.activeSelf)"},
    // What nobody sets.
    {"Titel:SetActive(true)", "nobody sets Titel; \"Title\" may be meant"},
    {"Widgest.Part(Title, 'Label')", "nobody sets Widgest; \"Widgets\" may be meant"},
    {"Widgets.Prat(Title, 'Label')", "nothing has a member Prat; \"Part\" may be meant"},
    {"do local inner = 1 end print(inner)", "nobody sets inner"},
    {"repeat local done = true until done"},
    {"function OnShwo() end", "nobody asks for OnShwo; \"OnShow\" may be meant"},
    // Objects, wherever their name ends up.
    {"Widgets.SetText(Title, 'Lable', 'Lable')", "no template has an object Lable; \"Label\" may be meant"},
    {"Title.transform:Find('Farme/Label/3')", "no template has an object Farme; \"Frame\" may be meant"},
    {"Widgets.SetText(Title, 'Lable', 'Frame/' .. 'Lable')"},
    {"Title.name = 'Made' .. 1 Title.transform:Find('Made1/5')"},
    // Only the running game knows.
    {"for _, tab in ipairs(tabs) do if tab.Waits then tab.Waits() end end"},
    {"tabs['Opens' .. 1] = player tabs.Opens1 = 2 print(tabs.Opens1, tabs['other'], tabs.other)"},
    {"print(Title:GetComponent(engine.Component).fontSize)"},
    {"print(QEND.MainPanelMgr.Instance:ShowDialog('UIOther'):GetEnvTable().Fill)"},
    // All that Lua has.
    {"local function Sum(first, ...) return first // 1 + #{...} - -first ~ ~first, ('x'):rep(2), 0x1F, 1e-3 end"},
    {"for i = 1, 3 do if i == 2 then goto next elseif i ~= 1 then break else print(i .. '') end ::next:: end"},
    {"while Sum(1) >= 2 do local tab = {Sum, [1] = 2, name = 'a'; Sum == Sum} print(tab.name, [[long]]) end"},
    {"function tabs:Add(tab) self.latest = tab return self.latest, tabs.Add, math.floor(1.5) end"},
    {"OnShow = Sum"},
};

TEST(ScriptNames, AreToldWhenTheyLeadNowhere) {
    engine::Runtime runtime;
    engine::Runtime::Scope scope(runtime);
    QEND::AddGameTypes(runtime.Types());
    ScriptNames names(runtime.Types());
    // Part hands its name to Find, and SetText hands its child on to Part, so the third argument
    // of SetText names an object while the second is plain text. That is why SetText(Title,
    // 'Lable', 'Lable') in the panel expects one problem, not two.
    names.AddScript("Lua/Widgets.lua", ReadLua(R"(
        local Widgets = {}
        function Widgets.Part(object, name) return object.transform:Find(name).gameObject end
        function Widgets.SetText(object, text, child) Widgets.Part(object, child).text = text end
        return Widgets)"));
    names.AddScript("Lua/UI/Other.lua", ReadLua("function OnShow() end function Fill() end"));
    names.AddOwner("Lua/UI/Other.lua", "PanelBase", {"Back"});
    std::string panel;
    for (const Line& line : lines) panel += line.script + std::string("\n");
    names.AddScript("Lua/UI/Panel.lua", ReadLua(panel));
    // Title counts as set in the panel's script through this list, although no line assigns it.
    names.AddOwner("Lua/UI/Panel.lua", "PanelBase", {"Title"});
    for (const char* object : {"Frame", "Label"}) names.AddObject(object);

    std::map<size_t, std::string> told;
    names.Check([&](const std::string& path, size_t line, const std::string& problem) {
        EXPECT_EQ(path, "Lua/UI/Panel.lua") << problem;
        // Appending keeps a second problem on the same line visible, as the longer text then
        // differs from the expected one.
        told[line] += problem;
    });
    size_t number = 0;
    // Lines count from 1, hence the increment before use. For a line without a problem, the lookup
    // makes an empty string, which equals the default.
    for (const Line& line : lines) EXPECT_EQ(told[++number], line.problem) << line.script;
}

}  // namespace
}  // namespace packer
