-- Shows the player's gold and gems in a copy of the template Common/Purse.
local Shop = require "Lua/Model/Shop"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local player = QEND.PlayerData.Instance

local function Show()
    Widgets.SetText(self, ("%d"):format(Shop.PlayerGold() // 1), "Gold")
    Widgets.SetText(self, ("%d"):format(player:GetBindDiomandCost() // 1), "Gems")
end

local StartListening, StopListening = Widgets.ListenFunctions {[QEND.GameEvent.GE_PLAYER_CURRENCY] = Show}

function OnEnable()
    Show()
    StartListening()
end

OnDisable = StopListening
