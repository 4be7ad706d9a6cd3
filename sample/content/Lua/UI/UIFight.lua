-- The settings of the present role for its automatic fight, and whether it fights other players.
local Widgets = require "Lua/UI/Widgets"
local Settings = require "Lua/Settings"

local settingsByHolder = {[Drink] = Settings.healBelow, [Potions] = Settings.buyPotions, [GetUp] = Settings.autoRevive, [GoOn] = Settings.autoNextQuest,
              [Players] = Settings.fightMode}

function OnLanguage()
    for holder, setting in pairs(settingsByHolder) do Widgets.ShowChoices(holder, setting) end
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[Native.QEND.GameEvent.GE_PLAYER_PK_MODE] = OnLanguage}

OnShow = OnLanguage
