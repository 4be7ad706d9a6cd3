-- The arena: the player's place among the fighters, and the fighters whom he may challenge.
local Arena = require "Lua/Model/Arena"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, arena = QEND.GameEvent, QEND.MyLoc, QEND.ArenaMgr.Instance

local function Show()
    local own = arena.MeArenaInfo
    local left = own and own.MaxChallengeTimes - own.ChallengeTimes or 0
    local about = own and MyLoc.Format("UI.Arena.Place", own.Rank, left, own.WinTimes) or MyLoc.Get("UI.Wait")
    if own then about = about .. "\n" .. MyLoc.Format("UI.Arena.Wins", Items.RewardText(Items.RewardForLevel(t_arena.win))) end
    if own and own.Rank == 1 then about = about .. "\n" .. MyLoc.Get("UI.Arena.First") end
    Widgets.SetText(About, about)
    local list = {}
    for _, one in ipairs(arena.ChallengeList) do table.insert(list, one) end
    Widgets.FillLines(List, list, function(one)
        local name, power = one.Rank .. "  " .. one.Name, MyLoc.Format("UI.Main.Power", one.Power)
        if left <= 0 then return name, power end
        return name, power .. "   " .. MyLoc.Get("UI.Arena.Challenge"), function() Arena.Challenge(one) end
    end)
    Widgets.FillButtons(Buttons, {})
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_SC_ARENA_INFO] = Show,
    [GameEvent.GE_SC_ARENA_LIST] = Show,
    [GameEvent.GE_SC_ARENA_BUY_TIMES] = Show,
    [GameEvent.GE_PLAYER_LV] = Show,
    [GameEvent.GE_SC_HuoYueDu] = Arena.RequestState,  -- a new day may have begun
}

function OnShow()
    Arena.RequestState()
    Show()
end
OnLanguage = Show
