-- A hidden player is seen by nobody but himself, and looks like a shadow to himself. The server tells this by a state
-- bit.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local hiddenStateBit = 5

OnEvent(QEND.GameEvent.GE_STATE_CHANGED, function(change)
    local actor = change.State == hiddenStateBit and QEND.CoreEntry.gActorMgr:GetActorByServerID(change.RoleID)
    if actor then actor:OnStealthState(change.IsSet ~= 0, false) end
end)
