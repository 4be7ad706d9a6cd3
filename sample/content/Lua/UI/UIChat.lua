-- The chat, to read again and to take part in: all together, with the team or the guild, or with one alone.
local Chat = require "Lua/Model/Chat"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc, Channel = QEND.MyLoc, QEND.ChatChannel

local chat = QEND.ChatData.Instance
local text, view = Lines:GetComponent(QEND.RichText), Log:GetComponent(engine.ScrollView)

local channels = {Channel.CHAT_CHANNEL_WORLD, Channel.CHAT_CHANNEL_TEAM, Channel.CHAT_CHANNEL_GUILD, Channel.CHAT_CHANNEL_WHISPER}
local channel = channels[1]
local partner, name  -- with whom he talks alone
local most = 40      -- lines to read again

local function Heard()
    if channel == Channel.CHAT_CHANNEL_WORLD then return chat:GetAllMessages(most) end
    if channel == Channel.CHAT_CHANNEL_WHISPER then return partner and chat:GetPrivateMessage(partner) or {} end
    return chat:GetMessages(channel) or {}
end

-- The newest line is at the lower end; who reads further up stays there.
local function Show()
    local atEnd = view.verticalPosition < 0.02 or Lines.transform.size.y <= Lines.transform.parent.size.y
    text.text = Chat.Text(Heard(), most)
    Lines.transform.sizeDelta = {x = Lines.transform.sizeDelta.x, y = text.preferredHeight}
    if atEnd then view.verticalPosition = 0 end
end

local Hear = Widgets.Calmly(Log, Show)

local function Say(words) return Chat.Say(words, channel, partner) end

local function Speak()
    local input, typed = Words:GetComponent(QEND.ChatInput), Widgets.Typed(Words)
    if typed == "" then return end
    if (utf8.len(typed) or math.huge) > Chat.longest then return Common.ShowTips(MyLoc.Get("消息太长，无法发送")) end
    if channel == Channel.CHAT_CHANNEL_WHISPER and not partner then return Common.ShowTips(MyLoc.Get("UI.Chat.Whom")) end
    if not Say(input:GetSendText()) then return end
    Words:GetComponent(engine.InputField).text = ""
    Show()  -- nobody tells what he says alone to somebody
end

local phrases = 8

local function ShowPhrases()
    for _, button in ipairs(Phrases:Children()) do
        Widgets.SetText(button, MyLoc.Get("UI.Chat.Phrase." .. button.name), "Label")
    end
end

local function MakePhrases()
    for number = 1, phrases do
        local button = QEND.CommonTools.AddSubChild(Phrases, "UI/Prefabs/Main/Phrase")
        button.name = tostring(number)
        button.transform.anchoredPosition = {x = number, y = 0}  -- in this order
        Widgets.OnClick(button, function() Say(MyLoc.Get("UI.Chat.Phrase." .. number)) end)
    end
    QEND.CommonTools.SetLayer(Phrases, Log.layer)
    ShowPhrases()
end

local function ShowPartner()
    Widgets.SetText(Tabs.transform:Find("Alone").gameObject, name or MyLoc.Get("UI.Chat.Alone"), "Label")
end

function OnLanguage()
    ShowPhrases()
    ShowPartner()
    Show()
end

local function Turn(number)
    channel = channels[number]
    if channel == Channel.CHAT_CHANNEL_WHISPER and not partner then
        local recent = chat.RecentPrivateChatList[1]
        if recent then partner, name = recent.RoleID, recent.Name end
        ShowPartner()
    end
    view.verticalPosition = 0
    Show()
end

function TalkTo(id, called)
    partner, name = id, called
    ShowPartner()
    for place, tab in ipairs(Tabs:Children()) do tab:GetComponent(engine.Toggle).isOn = place == #channels end
    Turn(#channels)
end

-- Puts something out of his bag into the line; he chooses who sees it.
function ShowItem(bag, slot, called)
    Words:GetComponent(QEND.ChatInput):AddExtraInfo("[" .. called .. "]", ("<%d-%d>"):format(bag, slot))
end

local news = {}
for _, event in ipairs(Chat.events) do news[event] = Hear end
OnRegisterEvent, OnRemoveEvent = Widgets.Listen(news)

function Awake()
    text.OnHrefClick:Add(Common.FollowLink)
    Widgets.OnClick(Send, Speak)
    MakePhrases()
    QEND.UIEventListener.Get(Words).onSubmit = Speak
    for _, tab in ipairs(Tabs:Children()) do
        tab:GetComponent(QEND.ToggleText).action = function(number, isOn)
            if isOn and self.IsShown then Turn(number) end
        end
    end
end

function OnShow()
    view.verticalPosition = 0
    ShowPartner()
    Show()
    Words:GetComponent(engine.InputField):Focus()
end

function OnCancel() self:Close() end
