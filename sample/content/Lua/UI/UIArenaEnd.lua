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
    local about = result and MyLoc.Format("UI.Reward.All", Items.RewardText {gold = reward.gold, experience = result.Exp}) or ""
    -- The sample server has a list of fighters for each player, so his place in it would say nothing to others.
    local opponent = arena.ArenaFighters[2]  -- nil if he has restarted the game since the challenge
    if isWon and opponent then about = MyLoc.Format("UI.Arena.Now", opponent.Name) .. "\n" .. about end
    Widgets.SetText(About, about)
    Widgets.FillButtons(Buttons, {{MyLoc.Get("UI.Arena.Leave"), Arena.Leave}})
end
OnLanguage = OnShow
