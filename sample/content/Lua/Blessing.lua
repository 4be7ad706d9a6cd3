-- Hides the blessing of a shrine when somebody has taken it, until the shrine has rested.
local restSeconds = 30  -- seconds, the same as in t_map
local trigger = self.gameObject:GetComponent(Native.QEND.BuffTrigger)

local StartListening
StartListening, OnDisable = require "Lua/Traps"(self, function()
    trigger:ClearModel()
    trigger:Schedule("RefreshBuff", restSeconds)
end)

function OnEnable()
    trigger:Schedule("RefreshBuff", 0)
    StartListening()
end
