-- Buys from merchants (t_shop). The protocol has no messages for shops, so both are made and read here: the request has
-- its own number, the row's id and how many; the answer has that number, a result, the row's id and how many.
--
-- The server reports changes of the bag and the gold by other messages, also for an answer that comes late or never:
-- this script only stops waiting for such an answer.
require "Lua/Net"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core, MyLoc = QEND.CoreEntry, QEND.MyLoc
local player = QEND.PlayerData.Instance

local requestMessage, answerMessage = 5001, 15001
local timeout = 10  -- seconds to wait for an answer
local tooPoor = 2   -- the result when the player has too little gold

local lastOrder = 0  -- the number of the last request
-- Requests without an answer, by their numbers: the timer that ends the wait, and whether the player asked himself.
local openOrders = {}

local Shop = {}

-- Returns the rows of one merchant, in the order of their ids.
function Shop.GoodsOf(npc)
    local goods = {}
    for _, row in pairs(t_shop) do
        if row.npc == npc then table.insert(goods, row) end
    end
    table.sort(goods, function(a, b) return a.id < b.id end)
    return goods
end

function Shop.PlayerGold() return player.BindGold + player.UnbindGold end

local function SendOrder(shopRowId, count, byHand)
    lastOrder = lastOrder + 1
    local orderNumber = lastOrder
    core.netMgr:send(requestMessage, {Pack = function(_, writer)
        for _, value in ipairs {orderNumber, shopRowId, count} do writer:WriteInt32(value) end
    end})
    openOrders[orderNumber] = {byHand = byHand, timer = Widgets.After(core.gEventMgr.gameObject, timeout, function()
        openOrders[orderNumber] = nil
        if byHand then Common.ShowTips(MyLoc.Get("UI.Shop.Silent")) end
    end)}
end

local function ShowRefusal(result) Common.ShowTips(MyLoc.Get("UI.Shop.Refused." .. result)) end

function Shop.Buy(shopRowId, count)
    if Shop.PlayerGold() < t_shop[shopRowId].price * count then return ShowRefusal(tooPoor) end
    SendOrder(shopRowId, count, true)
end

Net.handlers[answerMessage] = function(reader)
    local orderNumber, result, shopRowId, count = reader:ReadInt32(), reader:ReadInt32(), reader:ReadInt32(), reader:ReadInt32()
    local order = openOrders[orderNumber]
    if not order then return end
    order.timer:Cancel()
    openOrders[orderNumber] = nil
    local row = t_shop[shopRowId]
    if result == 0 and row then
        Common.ShowTips(MyLoc.Format("UI.Shop.Bought", count, Items.Row(row.itemId).name))
    elseif order.byHand then
        ShowRefusal(result)
    end
end

-- Buys potions for the automatic fight: as many as the player can pay. The game itself calls this function.
function Shop.SendShoppingRequest(_, shopRowId, count)
    local row = t_shop[shopRowId]
    if row and row.price > 0 then count = math.min(count, Shop.PlayerGold() // row.price) end
    if row and count > 0 and not next(openOrders) then SendOrder(shopRowId, count, false) end
end

function Shop.Reset()
    for _, order in pairs(openOrders) do order.timer:Cancel() end
    openOrders = {}
end

return Shop
