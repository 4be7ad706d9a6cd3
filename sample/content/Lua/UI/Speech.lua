-- Shows a person's words about a quest to a player who isn't beside him, until the player can have read them, or
-- touches them.
local Faces = require "Lua/UI/Faces"
local Quests = require "Lua/Model/Quests"
local Shades = require "Lua/UI/Shades"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local panels = QEND.MainPanelMgr.Instance

local box = Widgets.Part(self, "Box")
local lettersASecond = 15  -- of English; a Chinese character counts for three
local maxSeconds = 3600    -- seconds that the words wait at most for a player who doesn't see them

local shown  -- the text in the box, or nil
local timer  -- the timer that ends it

local function End()
    table.remove(Quests.unreadWords, 1)
    if timer then timer:Cancel() end
    shown, timer = nil, nil
end

-- Returns whether the player sees the box: a scripted scene or a window may be in front of it.
local function IsSeen()
    local camera = panels.uiCamera
    return panels:IsShow("UIMain") and camera and camera.enabled and not Shades.IsWindowOpen()
end

local function Show(said, text)
    local words, margin = Widgets.Part(box, "Words"), 20
    Widgets.SetText(words, ("<color=#F3DFA8>%s</color>  %s"):format(said.name, text))
    box.transform.sizeDelta = {
        x = box.transform.sizeDelta.x, y = math.max(76, words:GetComponent(engine.Text).preferredHeight + margin),
    }
    Faces.Show(Widgets.Part(box, "Face"), said.face)
    if timer then timer:Cancel() end
    local left, before = 3 + #text / lettersASecond, 0
    timer = engine.Tweens.Number(self.gameObject, function() return 0 end, function(now)
        if IsSeen() then left = left - (now - before) end
        before = now
        if left <= 0 then End() end
    end, maxSeconds, maxSeconds):Ease(engine.Easing.Linear)
    shown = text
end

-- Returns the box's place below the quests, where it stands while a boss's panel is at its usual place.
local function BelowQuests()
    local here, quests, gap = self.transform.anchoredPosition, self.transform.parent:Find("Quest"), 8
    return {x = quests.anchoredPosition.x - here.x, y = quests.anchoredPosition.y - quests.size.y - gap - here.y}
end

function Update()
    local said = Quests.unreadWords[1]
    local text = said and said.Words()
    box:SetActive(said ~= nil)
    if not said then return end
    if text ~= shown then Show(said, text) end
    box.transform.anchoredPosition = QEND.HPBarManager.Instance.IsHaveBossBar and BelowQuests() or {x = 0, y = 0}
end

function Awake() Widgets.OnClick(box, End) end
