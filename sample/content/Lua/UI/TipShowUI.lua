-- A short message; the next message replaces it. It stands over the chat, or below the open windows and their buttons.
local Widgets = require "Lua/UI/Widgets"
local Shades = require "Lua/UI/Shades"
local GameEvent = Native.QEND.GameEvent

local function Place() Frame.transform.anchoredPosition = {x = 0, y = Shades.AnyWindow() and -335 or -200} end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {[GameEvent.GE_UI_OPEN] = Place, [GameEvent.GE_UI_CLOSE] = Place}

function Fill(text)
    Widgets.SetText(Text, text)
    Place()
    self:CancelScheduled("Close")
    self:Schedule("Close", 2.5)
end

-- The message is in the other language.
function OnLanguage() self:Close() end
