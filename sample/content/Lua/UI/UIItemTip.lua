-- Tells about one item. `action`, if there is one, has a text and what it does.
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"

local item, act

local function Show()
    if not item then return end
    Widgets.SetText(Heading, Items.Row(item).name)
    Widgets.SetText(About, Items.About(item))
    Items.Show(Picture, item)
    Act:SetActive(act ~= nil)
    if act then Widgets.SetText(Act, Native.QEND.MyLoc.Get(act.text), "Label") end
end

function Fill(id, action)
    item, act = id, action
    Show()
end

OnLanguage = Show

function Awake()
    Widgets.OnClick(Act, function()
        self:Close()
        act.call()
    end)
end

function OnCancel() self:Close() end
