-- The latest lines of what players say and of what happened to this one: rich texts, ready to show. Each new one is told
-- by GE_CHAT_MESSAGE.
local Items = require "Lua/UI/Items"
local QEND = Native.QEND
local NetMsgDef, GameEvent, MyLoc = QEND.NetMsgDef, QEND.GameEvent, QEND.MyLoc

local most = 60  -- lines
local world = 1  -- the channel that all hear
local money = 3  -- a kind of items: the column "main"

-- Why a skill was not cast, by the server's code. The buttons show by themselves what still cools down.
local refusals = {[3] = "UI.News.Cast3", [4] = "UI.News.Cast4", [5] = "UI.News.Cast5"}

local Chat = {lines = {}}

local function Add(line)
    table.insert(Chat.lines, line)
    if #Chat.lines > most then table.remove(Chat.lines, 1) end
    QEND.CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CHAT_MESSAGE)
end

-- What others write is no markup. Only {item:2} means something in it: an item of the tables.
local function Words(text)
    text = text:gsub("<", "‹"):gsub("%c", " ")
    return (text:gsub("{item:(%d+)}", function(id)
        id = tonumber(id)
        return Items.Row(id) and Items.Link(id)
    end))
end

function Chat.Hear(message)
    local own = message.SenderID == QEND.PlayerData.Instance.RoleID
    Add(("<color=%s>%s</color>  %s"):format(own and "#F3DFA8" or "#9FD3F5", Words(message.SenderName), Words(message.Text)))
end

local function OnWon(_, parameter)
    local id, count = parameter.intParameter1, parameter.intParameter2
    local row = Items.Row(id)
    if row and row.main ~= money then Add(MyLoc.Format("UI.News.Won", Items.Link(id), count)) end
end

local function OnGathered(_, parameter)
    local answer = parameter.msgParameter
    local point = answer.result == 0 and QEND.CoreEntry.gEntityMgr:GetCollectionByServerID(answer.cID)
    local item = point and t_collection[point.ConfigID].item
    if item then Add(MyLoc.Format("UI.News.Won", Items.Link(item), 1)) end
end

local function OnLevel()
    Add(MyLoc.Format("UI.News.Level", QEND.PlayerData.Instance.BaseAttr.Level))
end

local function OnRefusal(_, parameter)
    local why = refusals[parameter.msgParameter.ResultCode]
    -- Who keeps on striking hears it once.
    if why and Chat.lines[#Chat.lines] ~= MyLoc.Get(why) then Add(MyLoc.Get(why)) end
end

local events = QEND.CoreEntry.gEventMgr
events:AddListener(GameEvent.GE_Drop_Item, OnWon, false)
events:AddListener(GameEvent.GE_SC_STRUCT_DEFResult, OnGathered, false)
events:AddListener(GameEvent.GE_PLAYER_LV, OnLevel, false)
events:AddListener(GameEvent.GE_SC_CASTSKILL, OnRefusal, false)

local saidAt = 0

-- The server hears one line a second. False for one that comes too soon.
function Chat.Say(text)
    if os.time() - saidAt <= 1 then
        Common.ShowTips(MyLoc.Get("UI.Chat.TooSoon"))
        return false
    end
    saidAt = os.time()
    local message = QEND.MsgData_cChat()
    message.Channel = world
    message.Text = text
    message.TextSize = #text
    QEND.CoreEntry.netMgr:send(NetMsgDef.C_CHAT_SEND_MESSAGE, message)
    return true
end

-- The last ones, one below the other.
function Chat.Latest(count)
    return table.concat(Chat.lines, "\n", math.max(1, #Chat.lines - count + 1))
end

function Chat.RegisterNetMsg()
    QEND.CoreEntry.netMgr:bindMsgHandler(NetMsgDef.S_CHAT_MESSAGE, Chat.Hear)
end

function Chat.Reset() Chat.lines = {} end

return Chat
