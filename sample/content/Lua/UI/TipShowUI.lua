-- A short message; the next one takes its place.
local Widgets = require "Lua/UI/Widgets"

function Fill(text)
    Widgets.SetText(Text, text)
    self:CancelScheduled("Close")
    self:Schedule("Close", 2.5)
end
