-- The server decides whom the spikes hit; everybody there sees them shoot up.
OnEnable, OnDisable = require "Lua/Traps"(self, function()
    self.gameObject:GetComponent(Native.QEND.TriggerTrap):damagePlayer()
end)
