-- Tells in the log where the player goes. Events are heard by their numbers; GameEvent has their names.
local GameEvent = Native.QEND.GameEvent

local ways = {
    [GameEvent.GE_BEGIN_LOADSCENE_LOGIN] = "to the login",
    [GameEvent.GE_BEGIN_LOADSCENE_CREATE_ROLE] = "to the roles",
    [GameEvent.GE_BEGIN_LOADSCENE] = "into a map",
    [GameEvent.GE_AFTER_LOADSCENE] = "the map stands",
}

local function OnTravel(event)
    print("Travel " .. event .. ": " .. ways[event])
end

for event in pairs(ways) do
    Native.QEND.CoreEntry.gEventMgr:AddListener(event, OnTravel, false)
end
