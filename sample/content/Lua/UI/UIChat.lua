-- The chat, to read again and to take part in.
local Chat = require "Lua/Model/Chat"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND

local text, view = Lines:GetComponent(QEND.RichText), Log:GetComponent(engine.ScrollView)

-- The newest line is at the lower end; who reads further up stays there.
local function Show()
    local atEnd = view.verticalPosition < 0.02 or Lines.transform.size.y <= Lines.transform.parent.size.y
    text.text = Chat.Latest(0)
    Lines.transform.sizeDelta = {x = Lines.transform.sizeDelta.x, y = text.preferredHeight}
    if atEnd then view.verticalPosition = 0 end
end

local function Speak()
    local words = Widgets.Typed(Words)
    if words == "" or Chat.Say(words) then Words:GetComponent(engine.InputField).text = "" end
end

local phrases = 8

local function ShowPhrases()
    for _, button in ipairs(Phrases:Children()) do
        Widgets.SetText(button, QEND.MyLoc.Get("UI.Chat.Phrase." .. button.name), "Label")
    end
end

local function MakePhrases()
    for number = 1, phrases do
        local button = QEND.CommonTools.AddSubChild(Phrases, "UI/Prefabs/Main/Phrase")
        button.name = tostring(number)
        button.transform.anchoredPosition = {x = number, y = 0}  -- in this order
        Widgets.OnClick(button, function() Chat.Say(QEND.MyLoc.Get("UI.Chat.Phrase." .. number)) end)
    end
    QEND.CommonTools.SetLayer(Phrases, Log.layer)
    ShowPhrases()
end

OnLanguage = ShowPhrases

local news = {}
for _, event in ipairs(Chat.events) do news[event] = Show end
OnRegisterEvent, OnRemoveEvent = Widgets.Listen(news)

function Awake()
    text.OnHrefClick:Add(Common.FollowLink)
    Widgets.OnClick(Say, Speak)
    MakePhrases()
    QEND.UIEventListener.Get(Words).onSubmit = Speak
end

function OnShow()
    view.verticalPosition = 0
    Show()
end

function OnCancel() self:Close() end
