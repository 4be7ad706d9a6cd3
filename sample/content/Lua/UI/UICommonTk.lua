-- A question with one button or two. Each button closes it and then does what it is for. One whose reason has gone closes
-- by itself.
local Clicks = require "Lua/UI/Clicks"
local Widgets = require "Lua/UI/Widgets"
local Translate = Native.QEND.MyLoc.Get

local actions = {}
local holds  -- whether the question still has a reason; nil for one that waits for its answer

-- The program's own texts are keys; any other text stays as it is.
local function Read(text, usual)
    if text and text ~= "" then return Translate(text) end
    return usual and Translate(usual) or ""
end

local function Answer(button)
    return function()
        local action = actions[button]  -- the next question may come up at once
        self:Close()
        if action then action() end
    end
end

function Awake()
    for _, button in ipairs {Ok, Cancel, Single} do Widgets.OnClick(button, Answer(button)) end
end

function Update()
    if holds and not holds() then self:Close() end
end

-- A question with one way on waits for it.
function OnCancel()
    if Cancel.activeSelf then Answer(Cancel)() end
end

function OnSubmit() Widgets.Tap(Single) end

local function Show(button, choice, usual, question)
    button:SetActive(choice ~= nil)
    if not choice then return end
    Widgets.SetText(button, Read(choice.text, usual), "Label")
    Clicks.Means(button, question)
    actions[button] = choice.action
end

-- `first` and `second` have a text and an action. Without a second one, there is one button.
function Fill(title, text, first, second, reason)
    holds = reason
    Widgets.SetText(Title, Read(title))
    Widgets.SetText(Text, Read(text))
    Show(Ok, second and first, "CS.TipsDialog.95.0", text)
    Show(Cancel, second, "CS.TipsDialog.109.1", text)
    Show(Single, not second and first or nil, "CS.TipsDialog.95.0", text)
    Clicks.MakeWay(Text.transform.parent, 0, {Ok, Cancel, Single})
end
