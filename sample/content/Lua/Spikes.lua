-- Whom the spikes strike the server decides: all who are there see them shoot up.
OnEnable, OnDisable = require "Lua/Traps"(self, function()
    self.gameObject:GetComponent(Native.QEND.TriggerTrap):damagePlayer()
end)
