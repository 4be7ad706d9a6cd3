-- Shows how a fight in the arena has ended, and the button that leaves the arena.
local Arena = require "Lua/Model/Arena"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc, arena = QEND.MyLoc, QEND.ArenaMgr.Instance

function OnSubmit() Widgets.Tap(Widgets.Part(Buttons, "1")) end

function OnShow()
    local isWon, result = arena.FightResult == 0, arena.ChallengeResult
    Widgets.SetText(Heading, MyLoc.Get(isWon and "UI.Arena.Won" or "UI.Arena.Lost"))
    local reward = Items.RewardForLevel(isWon and t_arena.win or t_arena.lose)
    Widgets.SetText(About, result and MyLoc.Format("UI.Arena.Now", result.Rank) .. "\n"
        .. MyLoc.Format("UI.Reward.All", Items.RewardText {gold = reward.gold, experience = result.Exp}) or "")
    Widgets.FillButtons(Buttons, {{MyLoc.Get("UI.Arena.Leave"), Arena.Leave}})
end
OnLanguage = OnShow
