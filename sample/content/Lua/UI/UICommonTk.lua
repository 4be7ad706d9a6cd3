-- A question with one button or two. Each button closes the panel and then calls its action. When the question's reason
-- has gone, the panel closes by itself.
local Clicks = require "Lua/UI/Clicks"
local Widgets = require "Lua/UI/Widgets"
local Translate = Native.QEND.MyLoc.Get

local actions = {}
local isValid  -- returns whether the question still has a reason; nil for a question that waits for its answer

-- Returns a text in the player's language. The program's own texts are keys; any other text stays as it is. `fallbackKey`
-- is the key for an empty text.
local function TranslateOr(text, fallbackKey)
    if text and text ~= "" then return Translate(text) end
    return fallbackKey and Translate(fallbackKey) or ""
end

local function MakeAnswerFunction(button)
    return function()
        local action = actions[button]  -- the next question may come up at once
        self:Close()
        if action then action() end
    end
end

function Awake()
    for _, button in ipairs {Ok, Cancel, Single} do Widgets.OnClick(button, MakeAnswerFunction(button)) end
end

function Update()
    if isValid and not isValid() then self:Close() end
end

local mayWait = false  -- whether the player can answer later

-- Escape and the back key press the second button, or only close a question that may wait. With one button they do nothing.
function OnCancel()
    if mayWait then return self:Close() end
    if Cancel.activeSelf then MakeAnswerFunction(Cancel)() end
end

function OnSubmit() Widgets.Tap(Single) end

local function Show(button, choice, fallbackKey, meaning)
    button:SetActive(choice ~= nil)
    if not choice then return end
    Widgets.SetText(button, TranslateOr(choice.text, fallbackKey), "Label")
    Clicks.SetMeaning(button, meaning)
    actions[button] = choice.action
end

-- Shows a question. `first` and `second` have a text and an action; without `second` there is one button. `isStillValid`
-- returns whether the question still has a reason, or is nil.
function Fill(title, text, first, second, isStillValid)
    isValid, mayWait = isStillValid, second ~= nil and second.mayWait == true
    Widgets.SetText(Title, TranslateOr(title))
    Widgets.SetText(Text, TranslateOr(text))
    Show(Ok, second and first, "CS.TipsDialog.95.0", text)
    Show(Cancel, second, "CS.TipsDialog.109.1", text)
    Show(Single, not second and first or nil, "CS.TipsDialog.95.0", text)
    Clicks.PlaceOffFinger(Text.transform.parent, 0, {Ok, Cancel, Single})
end
