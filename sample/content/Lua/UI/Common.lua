-- Shows short messages and questions, for the game itself and for scripts. The panels behind them have scripts of their
-- own.

local Now = require "Lua/Clock"

Common = {lastMessageAt = 0}  -- when the player last got a message or a question, in seconds

local function OpenPanel(name, ...)
    Common.lastMessageAt = Now()
    local panel = Native.QEND.MainPanelMgr.Instance:ShowDialog(name)
    if not panel then return end
    panel:GetEnvTable().Fill(...)
    return panel
end

-- Fails when there is no panel for questions, so that the caller knows that nobody will answer.
local function OpenQuestion(...)
    if not OpenPanel("UICommonTk", ...) then error("there is no panel for questions") end
end

function Common.ShowTips(text)
    OpenPanel("TipShowUI", text)
end

Common.ShowNotice = Common.ShowTips

-- Returns whether the player has a window open.
function Common.HasOpenWindow()
    local top = Native.QEND.MainPanelMgr.Instance:GetTopUI()
    return top ~= nil and top.PanelName ~= "UIMain"
end

-- Returns the text before the name of a VIP.
function Common.GetVipScColor(level)
    return ("<color=#FFD23C>VIP%d</color>"):format(level)
end

-- Returns the text for a power, without decimals.
function Common.PowerToText(power)
    return ("%.0f"):format(power)
end

-- Tells the player that he can't transform himself yet.
function Common.TipHeroModelShow()
    Common.ShowTips(Native.QEND.MyLoc.Get("UI.Skill.NoTransformation"))
end

-- Asks a question with two buttons. The actions may be nil, and so may the texts of the buttons. `isValid` returns
-- whether the question still has a reason; without `isValid` the question waits for the answer. With `mayWait` Escape
-- closes it without an answer: the player can open it again.
function Common.ShowTipDlg(title, text, ok, cancel, okText, cancelText, isValid, mayWait)
    OpenQuestion(title, text, {text = okText, action = ok}, {text = cancelText, action = cancel, mayWait = mayWait}, isValid)
end

-- Asks whether to do something that can't be taken back. `textKey` is the text of what the player wants to do; the question
-- is the text of `textKey` and "Ask", with the other arguments in it.
function Common.Ask(textKey, action, ...)
    local MyLoc = Native.QEND.MyLoc
    Common.ShowTipDlg(MyLoc.Get(textKey), ... and MyLoc.Format(textKey .. "Ask", ...) or MyLoc.Get(textKey .. "Ask"), action)
end

-- Asks a question with one button.
function Common.ShowTipSinginDlg(title, text, ok, isValid)
    OpenQuestion(title, text, {action = ok}, nil, isValid)
end

-- Shows a bar, and calls `done` after this time, unless the bar is closed before. Meanwhile the player's model has its
-- hands full.
function Common.ShowSliderProgress(title, milliseconds, done)
    local player = Native.QEND.CoreEntry.gActorMgr.MainPlayer
    if player then player:ChangeState(Native.QEND.ACTOR_STATE.AS_COLLECT) end
    OpenPanel("TipProgress", title, milliseconds, done)
end

-- Shows the tip of an item. Lua/UI/UIItemTip describes the arguments.
function Common.ShowItem(item, ...)
    OpenPanel("UIItemTip", item, ...)
end

-- Called for an item that a boss may leave, when the player touches it on the boss's bar.
Common.ShowItemTips = Common.ShowItem

-- Shows another player, by his id.
function Common.ShowOtherPlayer(playerId)
    if playerId ~= Native.QEND.PlayerData.Instance.RoleID then OpenPanel("UIPerson", playerId) end
end

-- Shows what the player can do with another player.
function Common.ShowPlayerActions(playerId, name, level)
    require("Lua/UI/People/Friends").Meet(playerId, name, level)
    Native.QEND.MainPanelMgr.Instance:ShowDialog("UIPeople"):GetEnvTable().OpenAt(1, playerId)
end

-- Links in texts and the functions that they call: links that this world's scripts write ("item:2"), and links that
-- players can make ("2,20"), which may begin with the profession of another player ("of3:2,20"). Other links do
-- nothing.
local links = {
    item = function(id)
        if t_item[id] or t_equip[id] then Common.ShowItem(id) end
    end,
    quest = function(id) require("Lua/Model/Quests").DoAutomatically(id) end,
    person = function(id)
        local message = require("Lua/Model/Chat").LatestLineBy(id)
        if message then Common.ShowPlayerActions(id, message.SenderName, message.Content.SenderLevel) end
    end,
}
local Param = Native.QEND.ChatParamType
local playersLinks = {
    [Param.CHAT_PARAM_ITEM] = function(_, id) links.item(id) end,
    -- After the kind and the id, the link has the piece's details as its owner sees them.
    [Param.CHAT_PARAM_EQUIP] = function(link, id)
        local tip = Native.QEND.EquipTipInfo()
        local isValid = tip:Deserialize(link:match("%d+,%d+,(.+)$") or "")
        if not isValid or not t_equip[tip.itemInfo.ID] then return links.item(id) end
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

-- Asks whether to do something by which the player leaves his map. `textKey` is the text of what he wants to do. The
-- question tells what he would lose, and closes when he wouldn't lose it any more. If he would lose nothing, it is the
-- same as that of `Common.Ask`.
function Common.AskBeforeLeaving(textKey, leave)
    local MyLoc, LossKey = Native.QEND.MyLoc, require("Lua/Travel").LossKey
    local lossKey = LossKey()
    if not lossKey then return Common.Ask(textKey, leave) end
    Common.ShowTipDlg(MyLoc.Get(textKey), MyLoc.Get(lossKey), leave, nil, nil, nil, function() return LossKey() == lossKey end)
end

-- Asks the player whether to leave the world, and leads back to the login.
function Common.AskToLeave()
    -- The channel answers with the event that leads to the login.
    Common.AskBeforeLeaving("UI.Main.Leave", function() Native.QEND.SDKMgr.Instance:Logout() end)
end

-- Numbers fly up when an attribute of the player rises for good. Speed isn't among them: it changes for a moment in
-- each fight.
local attributePopups, permanentAttributes = Native.QEND.FlyAttrManager, {}
for _, attribute in ipairs(attributePopups.ShowAttr) do
    if attribute ~= Native.QEND.BasicAttrEnum.Speed then table.insert(permanentAttributes, attribute) end
end
attributePopups.ShowAttr = permanentAttributes

require "Lua/Revival"  -- the functions that the program calls after the player's defeat
