-- The arena: how many fighters are ahead of the player, and the fighters whom he may challenge.
local Arena = require "Lua/Model/Arena"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, arena = QEND.GameEvent, QEND.MyLoc, QEND.ArenaMgr.Instance

local function Show()
    local ownInfo = arena.MeArenaInfo
    local challengesLeft = ownInfo and ownInfo.MaxChallengeTimes - ownInfo.ChallengeTimes or 0
    local about = ownInfo and MyLoc.Format("UI.Arena.Place", math.max(ownInfo.Rank - 1, 0), challengesLeft, ownInfo.WinTimes) or MyLoc.Get("UI.Wait")
    if ownInfo then about = about .. "\n" .. MyLoc.Format("UI.Arena.Wins", Items.RewardText(Items.RewardForLevel(t_arena.win))) end
    if ownInfo and ownInfo.Rank == 1 then about = about .. "\n" .. MyLoc.Get("UI.Arena.First") end
    Widgets.SetText(About, about)
    local opponents = {}
    for _, opponent in ipairs(arena.ChallengeList) do table.insert(opponents, opponent) end
    Widgets.FillLines(List, opponents, function(opponent)
        local name, power = opponent.Rank .. "  " .. opponent.Name, MyLoc.Format("UI.Main.Power", opponent.Power)
        if challengesLeft <= 0 then return name, power end
        return name, power .. "   " .. MyLoc.Get("UI.Arena.Challenge"), function() Arena.Challenge(opponent) end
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
