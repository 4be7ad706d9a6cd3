-- An item in the book. The list calls `Init` with its id.
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"

local shownId

function Init(id)
    shownId = id
    Items.Show(Widgets.Part(Thing, "Slot"), id)
    Widgets.SetText(Thing, Items.Row(id).name, "Name")
    Widgets.SetText(Thing, Items.Describe(id), "About")
end

UpdateData = Init

function Awake() Widgets.OnClick(Thing, function() Common.ShowItem(shownId) end) end
