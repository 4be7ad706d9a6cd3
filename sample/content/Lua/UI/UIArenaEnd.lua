-- How a fight in the arena has ended, and the way out.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local MyLoc, arena = QEND.MyLoc, QEND.ArenaMgr.Instance

function OnShow()
    local won, result = arena.FightResult == 0, arena.ChallengeResult
    Widgets.SetText(Heading, MyLoc.Get(won and "UI.Arena.Won" or "UI.Arena.Lost"))
    Widgets.SetText(About, result and MyLoc.Format("UI.Arena.Now", result.Rank, result.Exp) or "")
    Widgets.Buttons(Buttons, {{MyLoc.Get("UI.Arena.Leave"), function() arena:SendReqExitArena() end}})
end
OnLanguage = OnShow
