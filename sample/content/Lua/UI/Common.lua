-- What the game asks scripts to show: short messages and questions. The panels behind them have scripts of their own.

local Now = require "Lua/Clock"

Common = {toldAt = 0}  -- when he was told or asked something last

local function Open(name, ...)
    Common.toldAt = Now()
    local panel = Native.QEND.MainPanelMgr.Instance:ShowDialog(name)
    if not panel then return end
    panel:GetEnvTable().Fill(...)
    return panel
end

-- Whoever asks has to hear it when nobody can answer: for that there are errors.
local function OpenQuestion(...)
    if not Open("UICommonTk", ...) then error("there is no panel for questions") end
end

function Common.ShowTips(text)
    Open("TipShowUI", text)
end

Common.ShowNotice = Common.ShowTips

-- Whether he has a window open.
function Common.IsReading()
    local top = Native.QEND.MainPanelMgr.Instance:GetTopUI()
    return top ~= nil and top.PanelName ~= "UIMain"
end

-- What stands before the name of a VIP.
function Common.GetVipScColor(level)
    return ("<color=#FFD23C>VIP%d</color>"):format(level)
end

-- How power is written; a whole number.
function Common.PowerToText(power)
    return ("%.0f"):format(power)
end

-- He cannot transform yet.
function Common.TipHeroModelShow()
    Common.ShowTips(Native.QEND.MyLoc.Get("UI.Skill.NoTransformation"))
end

-- The actions may be nil, and so may the texts of the buttons. `holds` tells whether the question still has a reason;
-- without it, it waits for the answer.
function Common.ShowTipDlg(title, text, ok, cancel, okText, cancelText, holds)
    OpenQuestion(title, text, {text = okText, action = ok}, {text = cancelText, action = cancel}, holds)
end

-- Whatever can't be taken back asks here first. `key` is the text of what he wants to do; the question is that of `key` and
-- "Ask", with the other arguments in it.
function Common.Ask(key, action, ...)
    local MyLoc = Native.QEND.MyLoc
    Common.ShowTipDlg(MyLoc.Get(key), ... and MyLoc.Format(key .. "Ask", ...) or MyLoc.Get(key .. "Ask"), action)
end

-- With one button.
function Common.ShowTipSinginDlg(title, text, ok, holds)
    OpenQuestion(title, text, {action = ok}, nil, holds)
end

-- Calls `done` after this time, unless the bar is closed before. The player has his hands full meanwhile.
function Common.ShowSliderProgress(title, milliseconds, done)
    local player = Native.QEND.CoreEntry.gActorMgr.MainPlayer
    if player then player:ChangeState(Native.QEND.ACTOR_STATE.AS_COLLECT) end
    Open("TipProgress", title, milliseconds, done)
end

-- What may be shown, and what actions are: Lua/UI/UIItemTip.
function Common.ShowItem(item, ...)
    Open("UIItemTip", item, ...)
end

-- What a boss may leave, when it is touched on his bar.
Common.ShowItemTips = Common.ShowItem

-- Another player, by his id.
function Common.ShowPerson(id)
    if id ~= Native.QEND.PlayerData.Instance.RoleID then Open("UIPerson", id) end
end

-- What one can do with another player.
function Common.Meet(id, name, level)
    require("Lua/UI/People/Friends").Meet(id, name, level)
    Native.QEND.MainPanelMgr.Instance:ShowDialog("UIPeople"):GetEnvTable().OpenAt(1, id)
end

-- What a touched link in a text leads to: those of this world's scripts ("item:2") and those that players can make
-- ("2,20"), where the job of another one may stand first ("of3:2,20"). There is nothing else that a link can do.
local links = {
    item = function(id)
        if t_item[id] or t_equip[id] then Common.ShowItem(id) end
    end,
    quest = function(id) require("Lua/Model/Quests").Follow(id) end,
    person = function(id)
        local said = require("Lua/Model/Chat").Speaker(id)
        if said then Common.Meet(id, said.SenderName, said.Content.SenderLevel) end
    end,
}
local Param = Native.QEND.ChatParamType
local playersLinks = {
    [Param.CHAT_PARAM_ITEM] = function(_, id) links.item(id) end,
    -- Behind the kind stands what its owner sees of it.
    [Param.CHAT_PARAM_EQUIP] = function(link, id)
        local tip = Native.QEND.EquipTipInfo()
        local isWhole = tip:Deserialize(link:match("%d+,%d+,(.+)$") or "")
        if not isWhole or not t_equip[tip.itemInfo.ID] then return links.item(id) end
        Common.ShowItem {tip, job = tonumber(link:match("^of(%d+):"))}
    end,
    [Param.CHAT_PARAM_MAP_POS] = function(_, map, _, x, z)
        if not t_map[map] or not x or not z then return end
        require("Lua/Model/QuestRun").Walk({x = x, z = z}, map)
        local panels = Native.QEND.MainPanelMgr.Instance
        if panels:IsShow("UIChat") then panels:HideDialog("UIChat") end  -- he sees where he goes
    end,
}

function Common.FollowLink(link)
    local kind, id = link:match("^(%a+):(%d+)$")
    if links[kind] then return links[kind](tonumber(id)) end
    local numbers = {}
    for part in link:gsub("^of%d+:", ""):gmatch("[^,]+") do table.insert(numbers, math.tointeger(tonumber(part) or 0) or 0) end
    if playersLinks[numbers[1]] then playersLinks[numbers[1]](link, table.unpack(numbers, 2)) end
end

-- Asks, and leads from the world back to the login.
function Common.AskToLeave()
    -- The channel answers with the event that leads there.
    Common.Ask("UI.Main.Leave", function() Native.QEND.SDKMgr.Instance:Logout() end)
end

-- Numbers fly up when the player gains something for good. His speed isn't among them: it changes for a moment in each fight.
local popups, lasting = Native.QEND.FlyAttrManager, {}
for _, attribute in ipairs(popups.ShowAttr) do
    if attribute ~= Native.QEND.BasicAttrEnum.Speed then table.insert(lasting, attribute) end
end
popups.ShowAttr = lasting

require "Lua/Revival"  -- the functions that the program calls when the player has fallen
