-- Shows a person's words about a quest to a player who isn't beside him, until the player can have read them, or
-- touches them.
local Faces = require "Lua/UI/Faces"
local Quests = require "Lua/Model/Quests"
local Shades = require "Lua/UI/Shades"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local panels = QEND.MainPanelMgr.Instance

local box = Widgets.Part(self, "Box")
local lettersPerSecond = 15  -- of English; a Chinese character counts for three
local maxSeconds = 3600      -- seconds that the words wait at most for a player who doesn't see them

local shownText  -- the text in the box, or nil
local timer  -- the timer that ends it

local function EndSpeech()
    table.remove(Quests.unreadWords, 1)
    if timer then timer:Cancel() end
    shownText, timer = nil, nil
end

-- Returns whether the player sees the box: a scripted scene or a window may be in front of it.
local function IsSeen()
    local camera = panels.uiCamera
    return panels:IsShow("UIMain") and camera and camera.enabled and not Shades.IsWindowOpen()
end

local function Show(speech, text)
    local words, margin = Widgets.Part(box, "Words"), 20
    Widgets.SetText(words, ("<color=#F3DFA8>%s</color>  %s"):format(speech.name, text))
    box.transform.sizeDelta = {
        x = box.transform.sizeDelta.x, y = math.max(76, words:GetComponent(engine.Text).preferredHeight + margin),
    }
    Faces.Show(Widgets.Part(box, "Face"), speech.face)
    if timer then timer:Cancel() end
    local secondsLeft, lastTime = 3 + #text / lettersPerSecond, 0
    timer = engine.Tweens.Number(self.gameObject, function() return 0 end, function(time)
        if IsSeen() then secondsLeft = secondsLeft - (time - lastTime) end
        lastTime = time
        if secondsLeft <= 0 then EndSpeech() end
    end, maxSeconds, maxSeconds):Ease(engine.Easing.Linear)
    shownText = text
end

-- Returns the box's place below the quests, where it stands while a boss's panel is at its usual place.
local function BelowQuests()
    local position, questArea, gap = self.transform.anchoredPosition, self.transform.parent:Find("Quest"), 8
    return {x = questArea.anchoredPosition.x - position.x, y = questArea.anchoredPosition.y - questArea.size.y - gap - position.y}
end

function Update()
    local speech = Quests.unreadWords[1]
    local text = speech and speech.GetWords()
    box:SetActive(speech ~= nil)
    if not speech then return end
    if text ~= shownText then Show(speech, text) end
    box.transform.anchoredPosition = QEND.HPBarManager.Instance.IsHaveBossBar and BelowQuests() or {x = 0, y = 0}
end

function Awake() Widgets.OnClick(box, EndSpeech) end
