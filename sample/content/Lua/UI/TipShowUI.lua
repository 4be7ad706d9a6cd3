-- A short message; the next message replaces it. It stands over the chat, or below the open windows and their buttons.
local Widgets = require "Lua/UI/Widgets"
local Shades = require "Lua/UI/Shades"
local GameEvent = Native.QEND.GameEvent

local function PlaceFrame() Frame.transform.anchoredPosition = {x = 0, y = Shades.IsWindowOpen() and -335 or -200} end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {[GameEvent.GE_UI_OPEN] = PlaceFrame, [GameEvent.GE_UI_CLOSE] = PlaceFrame}

function Fill(text)
    Widgets.SetText(Text, text)
    PlaceFrame()
    self:CancelScheduled("Close")
    self:Schedule("Close", 2.5)
end

-- The message is in the other language.
function OnLanguage() self:Close() end
