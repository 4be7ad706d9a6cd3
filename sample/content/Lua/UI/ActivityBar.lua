-- Shows who hurts the boss of the present activity most, the player's own damage, and the button that leaves.
local Activities = require "Lua/Model/Activities"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, activities = QEND.GameEvent, QEND.MyLoc, QEND.ActivityMgr.Instance

local bar = Widgets.Part(self, "Bar")
local shownLines = 5

local function Show()
    local id = Activities.CurrentId()
    local isShown = t_worldboss[id] ~= nil
    bar:SetActive(isShown)
    if not isShown then return end
    Widgets.SetText(bar, t_monster[t_worldboss[id].monster].name, "Name")
    for rank = 1, shownLines do
        local attacker = activities.worldBossHurts[rank]
        local line = bar.transform:Find("Hurts/" .. rank).gameObject
        Widgets.SetText(line, attacker and rank .. ". " .. QEND.PlayerData.GetPlayerName(attacker.roleName) or "", "Who")
        Widgets.SetText(line, attacker and ("%d"):format(attacker.hurt // 1) or "", "Hurt")
    end
    Widgets.SetText(bar, MyLoc.Format("UI.Activity.Own", ("%d"):format(Activities.ownDamage // 1)), "Own")
end

local StartListening
StartListening, OnDestroy = Widgets.ListenFunctions {
    [GameEvent.GE_CC_WorldBossDamageUpdate] = Show,
    [GameEvent.GE_AFTER_LOADSCENE] = Show,
    [GameEvent.GE_SC_WorldBossDamage] = function(_, parameter)
        Activities.ownDamage = parameter.msgParameter.damage
        Show()
    end,
    -- The next activity has its own ranking.
    [GameEvent.GE_BEGIN_LOADSCENE] = function()
        Activities.ownDamage = 0
        activities.worldBossHurts = {}
    end,
}

OnLanguage = Show

function Awake()
    Widgets.OnClick(Widgets.Part(bar, "Leave"), Activities.Leave)
    StartListening()
    Show()
end
