-- The settings of the present role for its automatic fight, and whether it fights other players.
local Widgets = require "Lua/UI/Widgets"
local Settings = require "Lua/Settings"

local rows = {[Drink] = Settings.drink, [Potions] = Settings.potions, [GetUp] = Settings.getUp, [GoOn] = Settings.goOn,
              [Players] = Settings.players}

function OnLanguage()
    for holder, setting in pairs(rows) do Widgets.Choose(holder, setting) end
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {[Native.QEND.GameEvent.GE_PLAYER_PK_MODE] = OnLanguage}

OnShow = OnLanguage
