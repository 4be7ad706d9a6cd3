-- Logs where the player goes, and loads the scene that is seen behind the loading screen.
local Hear = require "Lua/Hear"
local Now = require "Lua/Clock"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

-- Returns the template for that scene: "Scene/Loading/" with the name of the map's scene. A map without one shows the
-- village.
local function Place()
    local map = t_map[QEND.MapMgr.Instance.EnterMapId]
    return "Scene/Loading/" .. (map and map.res or "village")
end

local ways = {
    [GameEvent.GE_BEGIN_LOADSCENE_LOGIN] = "to the login",
    [GameEvent.GE_BEGIN_LOADSCENE_CREATE_ROLE] = "to the roles",
    [GameEvent.GE_BEGIN_LOADSCENE] = "into a map",
    [GameEvent.GE_AFTER_LOADSCENE] = "the map stands",
}

-- Scripts call `Wait` when they ask the server to take the player somewhere. If he neither leaves nor gets a message,
-- he is told that nobody answers.
local patience = 10  -- seconds
local wait
local function EndWait()
    if wait then wait:Cancel() end
    wait = nil
end
local function Wait()
    EndWait()
    local since = Now()
    wait = Widgets.After(QEND.CoreEntry.gEventMgr.gameObject, patience, function()
        if Common.toldAt < since then Common.ShowTips(QEND.MyLoc.Get("UI.Login.NoAnswer")) end
    end)
end

for event, way in pairs(ways) do
    Hear(event, function()
        print("Travel " .. event .. ": " .. way)
        EndWait()
    end)
end

-- Loads the scene behind the loading screen while the player leaves the old map.
Hear(GameEvent.GE_BEFORE_LOADSCENE, function()
    EndWait()
    QEND.CoreEntry.gResLoader:LoadPrefabFromPoolAsync(Place(), function() end)
end)

return {Place = Place, Wait = Wait}
