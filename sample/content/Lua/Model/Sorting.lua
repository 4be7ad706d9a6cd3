-- Sorts the player's bag. Until the server has answered nobody knows what lies where: whoever names a place in it asks here
-- first.
local Hear = require "Lua/Hear"
local Now = require "Lua/Clock"
local QEND = Native.QEND
local common = 0    -- the bag
local longest = 60  -- seconds; a server that says nothing hasn't done it

local Sorting = {}
local since  -- when he has asked; none once it is answered

function Sorting.Begin()
    if since then return end
    since = Now()
    QEND.PlayerData.Instance.BagData:SendPackItemRequest(common)
end

-- The player is told then, and nothing else happens.
function Sorting.GoesOn()
    if since and Now() - since >= longest then since = nil end
    if since then Common.ShowTips(QEND.MyLoc.Get("UI.Bag.Sorting")) end
    return since ~= nil
end

Hear(QEND.GameEvent.GE_BAG_INFO, function(_, parameter)
    if parameter.intParameter == common then since = nil end
end)

return Sorting
