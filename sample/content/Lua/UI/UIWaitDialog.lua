-- Shows that the game waits for the server. After a while the panel closes by itself, and the player can go on.
local Widgets = require "Lua/UI/Widgets"

local patience = 30  -- seconds
local clock

function OnShow()
    clock = Widgets.After(self.gameObject, patience, function()
        self:Close()
        Common.ShowTips(Native.QEND.MyLoc.Get("UI.Login.NoAnswer"))
    end)
end

function OnHide()
    clock:Cancel()
end
