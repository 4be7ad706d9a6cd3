-- Tells in the log where the player goes. Events are heard by their numbers; GameEvent has their names.
local Hear = require "Lua/Hear"
local GameEvent = Native.QEND.GameEvent

local ways = {
    [GameEvent.GE_BEGIN_LOADSCENE_LOGIN] = "to the login",
    [GameEvent.GE_BEGIN_LOADSCENE_CREATE_ROLE] = "to the roles",
    [GameEvent.GE_BEGIN_LOADSCENE] = "into a map",
    [GameEvent.GE_AFTER_LOADSCENE] = "the map stands",
}

for event, way in pairs(ways) do
    Hear(event, function() print("Travel " .. event .. ": " .. way) end)
end
