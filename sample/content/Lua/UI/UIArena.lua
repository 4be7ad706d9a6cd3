-- The arena: his place among the fighters, and whom he may challenge.
local Arena = require "Lua/Model/Arena"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, arena = QEND.GameEvent, QEND.MyLoc, QEND.ArenaMgr.Instance

local function Show()
    local own = arena.MeArenaInfo
    Widgets.SetText(About, own and MyLoc.Format("UI.Arena.Place", own.Rank, own.MaxChallengeTimes - own.ChallengeTimes, own.WinTimes)
        .. "\n" .. MyLoc.Format("UI.Arena.Wins", Items.Tell(Items.Reward(t_arena.win))) or MyLoc.Get("UI.Wait"))
    local list = {}
    for _, one in ipairs(arena.ChallengeList) do table.insert(list, one) end
    Widgets.Lines(List, list, function(one)
        local note = MyLoc.Format("UI.Main.Power", one.Power) .. "   " .. MyLoc.Get("UI.Arena.Challenge")
        return one.Rank .. "  " .. one.Name, note, function() Arena.Challenge(one) end
    end)
    Widgets.Buttons(Buttons, {})
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {[GameEvent.GE_SC_ARENA_INFO] = Show, [GameEvent.GE_SC_ARENA_LIST] = Show}

function OnShow()
    Arena.Ask()
    Show()
end
OnLanguage = Show
