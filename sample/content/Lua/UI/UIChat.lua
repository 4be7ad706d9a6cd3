-- The chat, to read and to write: with all players, with the team or the guild, or with one player alone.
local Chat = require "Lua/Model/Chat"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc, Channel = QEND.MyLoc, QEND.ChatChannel

local chat = QEND.ChatData.Instance
local text, view = Lines:GetComponent(QEND.RichText), Log:GetComponent(engine.ScrollView)

local channels = {Channel.CHAT_CHANNEL_WORLD, Channel.CHAT_CHANNEL_TEAM, Channel.CHAT_CHANNEL_GUILD, Channel.CHAT_CHANNEL_WHISPER}
local channel = channels[1]
local partnerId, partnerName  -- the id and name of the player with whom he talks alone, or nil
local maxLines = 40  -- lines to read again

local function ChannelMessages()
    if channel == Channel.CHAT_CHANNEL_WORLD then return chat:GetAllMessages(maxLines) end
    if channel == Channel.CHAT_CHANNEL_WHISPER then return partnerId and chat:GetPrivateMessage(partnerId) or {} end
    return chat:GetMessages(channel) or {}
end

-- Shows the lines of the channel. The newest line is at the lower end; a player who reads further up stays there.
local function Show()
    local isAtEnd = view.verticalPosition < 0.02 or Lines.transform.size.y <= Lines.transform.parent.size.y
    text.text = Chat.FormatLines(ChannelMessages(), maxLines)
    Lines.transform.sizeDelta = {x = Lines.transform.sizeDelta.x, y = text.preferredHeight}
    if isAtEnd then view.verticalPosition = 0 end
end

-- Makes the keys write into the field, without a touch of it.
local function Focus() Words:GetComponent(engine.InputField):Focus() end

local function SendWords(words, restore)
    if channel == Channel.CHAT_CHANNEL_WHISPER and not partnerId then
        Common.ShowTips(MyLoc.Get("UI.Chat.Whom"))
        return false
    end
    return Chat.Say(words, channel, partnerId, partnerName, restore)
end

local function SendTyped()
    local input, typed = Words:GetComponent(QEND.ChatInput), Widgets.TypedText(Words)
    Focus()
    if typed == "" then return end
    if (utf8.len(typed) or math.huge) > Chat.maxCharacters then return Common.ShowTips(MyLoc.Get("消息太长，无法发送")) end
    -- An item that he shows may lie in another slot by now, or be gone.
    local words = input:GetSendText():gsub("<thing (%d+) ([^>]*)>", function(uid, itemName)
        local item = QEND.BagData.Instance:GetItemInfoByUID(tonumber(uid))
        return item and ("<%d-%d>"):format(item.Bag, item.Pos) or itemName
    end)
    if SendWords(words, Widgets.RestoreSent) then Widgets.ClearSent(Words, "UIChat") end
end

-- Each player reads these phrases in his own language (Chat.Translate).
local phrases = {"Hello!", "Join me?", "Wait for me!", "Thank you!", "Help!", "Well done!", "I am here", "See you!"}
local positionPhrase = 7  -- the number of the phrase that tells where the player is

-- Returns where the player stands, as a link that leads there.
local function PositionLink()
    local position, map = QEND.CoreEntry.gActorMgr.MainPlayer.transform.position, QEND.MapMgr.Instance:GetCurSceneID()
    return ("(%s,%d,%d)"):format(t_map[map].name, math.floor(position.x), math.floor(position.z))
end

local function ShowPhrases()
    for _, button in ipairs(Phrases:Children()) do
        Widgets.SetText(button, Chat.Translate(phrases[tonumber(button.name)]), "Label")
    end
end

local function MakePhrases()
    for number, phrase in ipairs(phrases) do
        local button = QEND.CommonTools.AddSubChild(Phrases, "UI/Prefabs/Main/Phrase")
        button.name = tostring(number)
        button.transform.anchoredPosition = {x = number, y = 0}  -- the layout shows them in this order
        Widgets.OnClick(button, function() SendWords(number == positionPhrase and phrase .. " " .. PositionLink() or phrase) end)
    end
    ShowPhrases()
end

local function MakeFaces()
    for number, picture in ipairs(ConfigData.ChatConfig.Emoji) do
        local button = QEND.CommonTools.AddSubChild(Faces, "UI/Prefabs/Main/ChatFace")
        Widgets.SetPicture(button, picture)
        Widgets.OnClick(button, function()
            -- A text field shows no pictures, so it has their names. A picture that no text names is called like its file.
            local key = "UI.Chat.Face." .. number
            local name = MyLoc.Get(key)
            if name == key then name = picture:match("[^:]*$") end
            Words:GetComponent(QEND.ChatInput):AddExtraInfo(("[%s]"):format(name), ("{%d}"):format(number))
        end)
    end
end

local function ShowPartner()
    Widgets.SetText(Widgets.Part(Tabs, "Alone"), partnerName or MyLoc.Get("UI.Chat.Alone"), "Label")
end

function OnLanguage()
    ShowPhrases()
    ShowPartner()
    Show()
end

-- Tells the field for which channel or player it is now: only there do refused words come back.
local function SetFieldPurpose()
    Widgets.SetFieldPurpose("UIChat", ("chat %d %d"):format(channel, channel == Channel.CHAT_CHANNEL_WHISPER and partnerId or 0))
end

-- If the player hasn't chosen anybody to talk with alone, takes the player who has written to him last.
local function FindPartner()
    local recent = channel == Channel.CHAT_CHANNEL_WHISPER and not partnerId and chat.RecentPrivateChatList[1]
    if recent then partnerId, partnerName = recent.RoleID, recent.Name end
    SetFieldPurpose()
    ShowPartner()  -- a chosen tab has larger letters
end

local ShowSoon = Widgets.Throttle(Log, function()
    FindPartner()
    Show()
end)

local function SwitchChannel(number)
    channel = channels[number]
    FindPartner()
    view.verticalPosition = 0
    Show()
end

-- Turns to a tab for another panel, which the player has touched last: from now on the keys write here.
local function OpenChannelTab(number)
    for index, tab in ipairs(Tabs:Children()) do tab:GetComponent(engine.Toggle).isOn = index == number end
    SwitchChannel(number)
    Focus()
end

function TalkTo(playerId, playerName)
    partnerId, partnerName = playerId, playerName
    OpenChannelTab(#channels)
end

-- Turns to the channel of this message, so that the same players read the answer.
function Answer(message)
    if message.Channel == Channel.CHAT_CHANNEL_WHISPER then return TalkTo(message.SenderID, message.SenderName) end
    for number, otherChannel in ipairs(channels) do
        if message.Channel == otherChannel then OpenChannelTab(number) end
    end
end

-- Puts an item of the player's bag into the line; he chooses who sees it.
function ShowItem(item)
    local itemName = "[" .. Items.Row(item.ID).name .. "]"
    Words:GetComponent(QEND.ChatInput):AddExtraInfo(itemName, ("<thing %d %s>"):format(item.UID, itemName))
end

-- A backspace at the end of the line deletes the whole name of a picture or an item. Something else is sent for such a name,
-- which tells it from words in brackets that the player has typed.
local typedBefore, sentBefore = "", ""
function Update()
    local input = Words:GetComponent(engine.InputField)
    local name = typedBefore == input.text .. "]" and typedBefore:match("%[[^%[%]]*%]$")
    if name and sentBefore:sub(-#name) ~= name then input.text = typedBefore:sub(1, -#name - 1) end
    typedBefore, sentBefore = input.text, Words:GetComponent(QEND.ChatInput):GetSendText()
end

local listeners = {}
for _, event in ipairs(Chat.events) do listeners[event] = ShowSoon end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions(listeners)

function Awake()
    SetFieldPurpose()
    text.OnHrefClick:Add(function(link)
        -- The link may open a window over the chat. Return must not send a half-written line then.
        Words:GetComponent(engine.InputField):LeaveFocus()
        Common.FollowLink(link)
    end)
    Widgets.OnClick(Send, SendTyped)
    MakePhrases()
    MakeFaces()
    QEND.UIEventListener.Get(Words).onSubmit = SendTyped
    Widgets.KeepFocus(Widgets.Part(self, "Frame"), Words)
    for _, tab in ipairs(Tabs:Children()) do
        tab:GetComponent(QEND.ToggleText).action = function(number, isOn)
            if isOn and self.IsShown then SwitchChannel(number) end
        end
    end
end

function OnShow()
    view.verticalPosition = 0
    FindPartner()
    Show()
    Focus()
end
