-- Writes the lines of the chat (QEND.ChatData) as texts for a RichText, and sends those of the player.
local Items = require "Lua/UI/Items"
local Now = require "Lua/Clock"
require "Lua/Net"
local QEND = Native.QEND
local GameEvent, MyLoc, Channel = QEND.GameEvent, QEND.MyLoc, QEND.ChatChannel

local system = 1  -- the kind of lines that nobody says

-- The events that tell of a new line.
local Chat = {events = {GameEvent.GE_CHAT_MESSAGE, GameEvent.GE_CHAT_SYSTEM_NOTICE, GameEvent.GE_NOTICE}}

local function ChatStore() return QEND.ChatData.Instance end

-- Adds a line that nobody says. Only this player reads it. `channel` is the system's if it is left out.
function Chat.Add(text, channel)
    ChatStore():AddMessage(QEND.ChatMessage(system, channel or Channel.CHAT_CHANNEL_SYSTEM, text))
    QEND.CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CHAT_SYSTEM_NOTICE)
end

-- Returns words of the server's guests, or a ready phrase, in the player's language. The English words are the key, with "{item:2}"
-- for an item; a place may stand behind them. Other texts come back as they are.
function Chat.Translate(text)
    local linkStart = text:find(" <href param=4,", 1, true)
    if linkStart then return Chat.Translate(text:sub(1, linkStart - 1)) .. text:sub(linkStart) end
    local guildName = text:match("^I have joined (.+)!$")
    if guildName then return MyLoc.Format("UI.Chat.Guest.I have joined {0}!", guildName) end
    local links = {}
    local plain = text:gsub("(<href param=[23],(%d+)[^>]*>.-</href>)", function(link, id)
        links[id] = link
        return "{item:" .. id .. "}"
    end)
    local key = "UI.Chat.Guest." .. plain
    local translated = MyLoc.Get(key)
    return translated == key and text or (translated:gsub("{item:(%d+)}", links))
end

-- Writes a link to a place in the player's language. The game makes two of them: the first one has the place's name,
-- and the second one says what a tap does.
local function PlaceLink(link, map, x, z, partNumber)
    local row = t_map[tonumber(map)]
    local name = row and ("%s(%s,%s)"):format(row.name, x, z)
    local label = partNumber == "1" and ("[%s]"):format(MyLoc.Get("CS.ChatData.1166.0")) or name
    return label and ("<href param=%s><color=#00FF00>%s</color></href>"):format(link, label)
end

-- Returns the words of a line. The game has taken out all that others may not write. Items and places get their names
-- in this language, and items their pictures; `job` is that of another player who shows one.
local function FormatText(text, job)
    text = Chat.Translate(text):gsub("<image name=([^,<>]+)[^<>]*/>", "<quad name=%1 />")
    text = text:gsub("<href param=(4,(%d+),%d+,(%d+),(%d+),([01]))>.-</href>", PlaceLink)
    return (text:gsub("<href param=([23],(%d+)[^>]*)>.-</href>", function(link, id)
        return Items.Link(tonumber(id), job and link:find("^3") and ("of%d:%s"):format(job, link) or link, job)
    end))
end

local colours = {
    [Channel.CHAT_CHANNEL_TEAM] = "7FE0A0", [Channel.CHAT_CHANNEL_GUILD] = "FFC07A", [Channel.CHAT_CHANNEL_WHISPER] = "F5A6E8",
}

-- Returns a line with its speaker. A touch on the name leads to him. `receiverName` is the name of the only player who
-- hears the player's own line.
function Chat.FormatLine(message, receiverName)
    if message.ShowType == system then return message.Text end
    local isOwn = message.SenderID == QEND.PlayerData.Instance.RoleID
    local name = ("<color=#%s>%s</color>"):format(isOwn and "F3DFA8" or "9FD3F5", message.SenderName)
    if not isOwn then name = ("<href param=person:%d>%s</href>"):format(message.SenderID, name) end
    if receiverName then name = name .. " → " .. receiverName end
    local job = not isOwn and message.Content.SenderIcon > 0 and message.Content.SenderIcon or nil
    local words, colour = FormatText(message.Text, job), colours[message.Channel]
    return name .. "  " .. (colour and ("<color=#%s>%s</color>"):format(colour, words) or words)
end

local lastSentAt = -math.huge
Chat.maxCharacters = 120  -- characters; the server cuts off the rest

local wasLastPrivate = false  -- whether his latest line was for one player alone

local restoreSent  -- puts the latest line back into its field; nil when it was typed in none

-- The server tells when nobody has heard a line.
Net.handlers[15002] = function()
    if wasLastPrivate then
        wasLastPrivate = false
        Chat.Add(MyLoc.Get("UI.Chat.NotHeard"), Channel.CHAT_CHANNEL_WHISPER)
    end
    if restoreSent then restoreSent() end
end

-- Sends a line. Returns false for one that comes too soon or is too long: the server hears one line a second. Without a
-- channel all hear it; `receiverId` is the id of a player for a private line, and `receiverName` his name. `restore` is
-- called when nobody has heard the line: it puts the words back into the field where they were typed.
function Chat.Say(text, channel, receiverId, receiverName, restore)
    if Now() - lastSentAt < 1.5 then
        Common.ShowTips(MyLoc.Get("UI.Chat.TooSoon"))
        return false
    end
    channel = channel or Channel.CHAT_CHANNEL_WORLD
    if not ChatStore():SendChatMessageRequest(channel, receiverId or 0, text) then return false end
    -- The server doesn't send a private line back to its writer, so it is added to the chat here.
    wasLastPrivate = channel == Channel.CHAT_CHANNEL_WHISPER
    if wasLastPrivate then Chat.Add(Chat.FormatLine(ChatStore():GetPrivateMessage(receiverId)[1], receiverName)) end
    restoreSent = restore
    lastSentAt = Now()
    return true
end

-- Destroys the panels that keep what he has half written from map to map, so that another role finds them empty.
function Chat.Reset()
    for _, panel in ipairs {"UIChat", "UIPeople", "UILetter"} do QEND.MainPanelMgr.Instance:DestroyPanel(panel) end
end

-- Returns up to `maxLines` lines as one text, the latest at the bottom. `messages` begins with the latest.
function Chat.FormatLines(messages, maxLines)
    local texts = {}
    for number = math.min(#messages, maxLines), 1, -1 do table.insert(texts, Chat.FormatLine(messages[number])) end
    return table.concat(texts, "\n")
end

function Chat.Latest(count) return Chat.FormatLines(ChatStore():GetAllMessages(count), count) end

-- Returns the latest line that a player has said.
function Chat.LatestPlayerLine()
    for _, message in ipairs(ChatStore():GetMessages(Channel.CHAT_CHANNEL_ALL)) do
        if message.ShowType ~= system then return message end
    end
end

-- Returns the latest line of this player.
function Chat.LatestLineBy(playerId)
    for _, message in ipairs(ChatStore():GetMessages(Channel.CHAT_CHANNEL_ALL)) do
        if message.SenderID == playerId then return message end
    end
end

return Chat
