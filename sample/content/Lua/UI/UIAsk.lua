-- Shows a question of another player as a small notice at the edge of the screen. Lua/Model/Questions.lua has the
-- questions, and takes the answer.
local Clicks = require "Lua/UI/Clicks"
local Questions = require "Lua/Model/Questions"
local Widgets = require "Lua/UI/Widgets"

function Awake()
    Widgets.OnClick(Yes, function() Questions.Answer(true) end)
    Widgets.OnClick(No, function() Questions.Answer(false) end)
end

function OnCancel() Questions.Answer(false) end

-- Shows the question. The notice is as high as the text, with the buttons below it.
function Fill(text)
    Widgets.SetText(Text, text)
    for _, button in ipairs {Yes, No} do Clicks.SetMeaning(button, text) end
    local frame = Text.transform.parent
    frame.sizeDelta = {x = frame.sizeDelta.x, y = math.max(124, Text:GetComponent(Native.engine.Text).preferredHeight + 72)}
end
