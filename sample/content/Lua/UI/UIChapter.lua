-- A chapter of the world's tale. The next touch rolls it up and leads back to the book.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND

local scroll = self.gameObject:GetComponent(QEND.ChapterMono)
local isClosing = false

local function Show()
    Widgets.SetText(Title, QEND.MyLoc.Get("UI.Chapter.1"))
    Widgets.SetText(Text, QEND.MyLoc.Get("UI.Chapter.1.Text"))
end

local function Leave()
    if isClosing then return end
    isClosing = true
    scroll:ShowCloseAnimation()
    Widgets.After(self.gameObject, 0.35, function()
        scroll:CloseClick()
        QEND.MainPanelMgr.Instance:ShowDialog("UIBook")
    end)
end

function Awake() Widgets.OnClick(Shade, Leave) end

function OnShow()
    isClosing = false
    Show()
    scroll:ShowOpenAnimation()
end

OnLanguage, OnCancel, OnSubmit = Show, Leave, Leave
