-- The rules of a feature, whose name comes from the ButtonRule that the player has touched.
local Widgets = require "Lua/UI/Widgets"
local Translate = Native.QEND.MyLoc.Get

local rule

local function Show()
    if not rule then return end
    Widgets.SetText(Heading, Translate("UI.Rule." .. rule))
    Widgets.SetText(Words, Translate("UI.Rule." .. rule .. ".Text"))
end

function ShowInfo(id)
    rule = id
    Show()
end

OnLanguage = Show
