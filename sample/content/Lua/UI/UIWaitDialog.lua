-- Shows that the game waits for the server. After a while the panel closes by itself, and the player can go on.
local Widgets = require "Lua/UI/Widgets"

local timeout = 30  -- seconds
local timer

function OnShow()
    timer = Widgets.After(self.gameObject, timeout, function()
        self:Close()
        Common.ShowTips(Native.QEND.MyLoc.Get("UI.Login.NoAnswer"))
    end)
end

function OnHide()
    timer:Cancel()
end
