-- Logs where the player goes, decides whether he may be taken elsewhere, and loads the scene that is seen behind the
-- loading screen.
local OnEvent = require "Lua/OnEvent"
local Now = require "Lua/Clock"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

-- Returns the template for that scene: "Scene/Loading/" with the name of the map's scene. A map without one shows the
-- village.
local function LoadingScene()
    local map = t_map[QEND.MapMgr.Instance.EnterMapId]
    return "Scene/Loading/" .. (map and map.res or "village")
end

local stages = {
    [GameEvent.GE_BEGIN_LOADSCENE_LOGIN] = "to the login",
    [GameEvent.GE_BEGIN_LOADSCENE_CREATE_ROLE] = "to the roles",
    [GameEvent.GE_BEGIN_LOADSCENE] = "into a map",
    [GameEvent.GE_AFTER_LOADSCENE] = "the map stands",
}

-- Scripts call `ExpectAnswer` when they ask the server to take the player somewhere. If he neither leaves nor gets a message,
-- he is told that nobody answers.
local timeout = 10  -- seconds
local answerTimer
local function StopExpecting()
    if answerTimer then answerTimer:Cancel() end
    answerTimer = nil
end
local function ExpectAnswer()
    StopExpecting()
    local since = Now()
    answerTimer = Widgets.After(QEND.CoreEntry.gEventMgr.gameObject, timeout, function()
        if Common.lastMessageAt < since then Common.ShowTips(QEND.MyLoc.Get("UI.Login.NoAnswer")) end
    end)
end

for event, stage in pairs(stages) do
    OnEvent(event, function()
        print("Travel " .. event .. ": " .. stage)
        StopExpecting()
    end)
end

-- Loads the scene behind the loading screen while the player leaves the old map.
OnEvent(GameEvent.GE_BEFORE_LOADSCENE, function()
    StopExpecting()
    QEND.CoreEntry.gResLoader:LoadPrefabFromPoolAsync(LoadingScene(), function() end)
end)

-- Returns whether players can be taken from this map to another place. They would lose what they have begun in a dungeon,
-- an activity or the arena, so they have to leave these by themselves.
local function IsOpenMap(mapId)
    local map = t_map[mapId]
    return (not map or (map.activity or 0) == 0) and not require("Lua/Model/Dungeons").FindByMap(mapId)
end

-- Returns the key of the question that tells what the player would lose by leaving his map now, or nil if he would lose
-- nothing.
local function LossKey()
    local Dungeons = require "Lua/Model/Dungeons"
    if Dungeons.IsRunOpen() then return Dungeons.run.row.layers and "UI.Dungeon.LeaveFloorAsk" or "UI.Dungeon.LeaveAsk" end
    local crowns = QEND.CrownData.Instance
    if crowns:GetCrwonState(crowns.CurCrownMapID) == QEND.CROWNSTATE.PROCESS then return "UI.Growth.CrownLeaveAsk" end
    if require("Lua/Model/Activities").MayLoseDamage() then return "UI.Activity.LeaveAsk" end
end

-- Returns a text that tells why the player can't be taken to another place now, or nil if he can.
local function RefusalText()
    if IsOpenMap(QEND.MapMgr.Instance.EnterMapId) and not LossKey() then return end
    local activity = t_activity[require("Lua/Model/Activities").CurrentId()]
    return QEND.MyLoc.Get(activity and activity.show and "UI.Activity.NotHere" or "UI.Dungeon.NotHere")
end

-- Returns whether the player can be taken to another place now. If not, a message tells him why.
local function CheckMayLeave()
    local refusal = RefusalText()
    if refusal then Common.ShowTips(refusal) end
    return not refusal
end

return {
    LoadingScene = LoadingScene, ExpectAnswer = ExpectAnswer,
    IsOpenMap = IsOpenMap, LossKey = LossKey, RefusalText = RefusalText, CheckMayLeave = CheckMayLeave,
}
