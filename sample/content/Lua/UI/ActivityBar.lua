-- Shows who hurts the boss of the present activity most, the player's own damage, and the button that leaves.
local Activities = require "Lua/Model/Activities"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc, activities = QEND.GameEvent, QEND.MyLoc, QEND.ActivityMgr.Instance

local bar = Widgets.Part(self, "Bar")
local places = 5
local own = 0  -- the damage by the player himself

local function Show()
    local id = Activities.Current()
    local shows = t_worldboss[id] ~= nil
    bar:SetActive(shows)
    if not shows then return end
    Widgets.SetText(bar, t_monster[t_worldboss[id].monster].name, "Name")
    for place = 1, places do
        local one = activities.worldBossHurts[place]
        local line = bar.transform:Find("Hurts/" .. place).gameObject
        Widgets.SetText(line, one and place .. ". " .. QEND.PlayerData.GetPlayerName(one.roleName) or "", "Who")
        Widgets.SetText(line, one and ("%d"):format(one.hurt // 1) or "", "Hurt")
    end
    Widgets.SetText(bar, MyLoc.Format("UI.Activity.Own", ("%d"):format(own // 1)), "Own")
end

local StartListening
StartListening, OnDestroy = Widgets.ListenFunctions {
    [GameEvent.GE_CC_WorldBossDamageUpdate] = Show,
    [GameEvent.GE_AFTER_LOADSCENE] = Show,
    [GameEvent.GE_SC_WorldBossDamage] = function(_, parameter)
        own = parameter.msgParameter.damage
        Show()
    end,
    -- The next activity has its own ranking.
    [GameEvent.GE_BEGIN_LOADSCENE] = function()
        own = 0
        activities.worldBossHurts = {}
    end,
}

OnLanguage = Show

function Awake()
    Widgets.OnClick(Widgets.Part(bar, "Leave"), Activities.Leave)
    StartListening()
    Show()
end
