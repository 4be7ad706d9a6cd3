-- What merchants sell (t_shop). The protocol knows no shops, so both messages are made and read here: the request with its
-- own number, the row and how many; the answer with that number, a result, the row and how many.
--
-- The bag and the gold change when the server tells so, also for an answer that comes late or never: that one is no longer
-- waited for.
require "Lua/Net"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core, MyLoc = QEND.CoreEntry, QEND.MyLoc
local player = QEND.PlayerData.Instance

local request, answer = 5001, 15001
local patience = 10  -- seconds
local tooPoor = 2   -- a result

local number = 0  -- of the last request
local waits = {}  -- for answers, by their numbers: what ends it, and whether the player asked himself

local Shop = {}

-- Those of one merchant, in their order.
function Shop.Of(npc)
    local goods = {}
    for _, row in pairs(t_shop) do
        if row.npc == npc then table.insert(goods, row) end
    end
    table.sort(goods, function(a, b) return a.id < b.id end)
    return goods
end

function Shop.Gold() return player.BindGold + player.UnbindGold end

local function Ask(id, count, byHand)
    number = number + 1
    local asked = number
    core.netMgr:send(request, {Pack = function(_, writer)
        for _, value in ipairs {asked, id, count} do writer:WriteInt32(value) end
    end})
    waits[asked] = {byHand = byHand, timer = Widgets.After(core.gEventMgr.gameObject, patience, function()
        waits[asked] = nil
        if byHand then Common.ShowTips(MyLoc.Get("UI.Shop.Silent")) end
    end)}
end

local function Refuse(result) Common.ShowTips(MyLoc.Get("UI.Shop.Refused." .. result)) end

function Shop.Buy(id, count)
    if Shop.Gold() < t_shop[id].price * count then return Refuse(tooPoor) end
    Ask(id, count, true)
end

Net.heard[answer] = function(reader)
    local answered, result, id, count = reader:ReadInt32(), reader:ReadInt32(), reader:ReadInt32(), reader:ReadInt32()
    local wait = waits[answered]
    if not wait then return end
    wait.timer:Cancel()
    waits[answered] = nil
    local row = t_shop[id]
    if result == 0 and row then
        Common.ShowTips(MyLoc.Format("UI.Shop.Bought", count, Items.Row(row.itemId).name))
    elseif wait.byHand then
        Refuse(result)
    end
end

-- The game itself buys potions for the automatic fight: as many as he can pay.
function Shop.SendShoppingRequest(_, id, count)
    local row = t_shop[id]
    if row and row.price > 0 then count = math.min(count, Shop.Gold() // row.price) end
    if row and count > 0 and not next(waits) then Ask(id, count, false) end
end

function Shop.Reset()
    for _, wait in pairs(waits) do wait.timer:Cancel() end
    waits = {}
end

return Shop
