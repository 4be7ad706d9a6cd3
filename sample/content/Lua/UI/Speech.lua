-- What somebody says about a quest to whoever isn't there: it stands until he can have read it, or touches it away.
local Faces = require "Lua/UI/Faces"
local Now = require "Lua/Clock"
local Quests = require "Lua/Model/Quests"
local Shades = require "Lua/UI/Shades"
local Widgets = require "Lua/UI/Widgets"
local panels = Native.QEND.MainPanelMgr.Instance

local box = Widgets.Part(self, "Box")
local lettersASecond = 15  -- of English; a Chinese character counts for three

local shown, left  -- the text, and its seconds
local before = 0

local function End()
    table.remove(Quests.said, 1)
    shown = nil
end

local function Show(said, text)
    local words, margin = Widgets.Part(box, "Words"), 20
    Widgets.SetText(words, ("<color=#F3DFA8>%s</color>  %s"):format(said.name, text))
    box.transform.sizeDelta = {
        x = box.transform.sizeDelta.x, y = math.max(76, words:GetComponent(Native.engine.Text).preferredHeight + margin),
    }
    Faces.Show(Widgets.Part(box, "Face"), said.face)
    shown, left = text, 3 + #text / lettersASecond
end

-- Neither a film nor a window lies over it.
local function IsSeen()
    local camera = panels.uiCamera
    return panels:IsShow("UIMain") and camera and camera.enabled and not Shades.AnyWindow()
end

function Update()
    local now = Now()
    local seconds = math.min(now - before, 0.5)  -- he may have been away
    before = now
    local said = Quests.said[1]
    box:SetActive(said ~= nil)
    if not said then return end
    local text = said.Words()
    if text ~= shown then Show(said, text) end
    if IsSeen() then left = left - seconds end
    if left <= 0 then End() end
end

function Awake() Widgets.OnClick(box, End) end
