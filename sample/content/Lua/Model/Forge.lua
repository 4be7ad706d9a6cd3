-- Strengthens and refines the player's equipment, and sets gems into it.
local OnEvent = require "Lua/OnEvent"
local Shop = require "Lua/Model/Shop"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc
local player = QEND.PlayerData.Instance
local wornBag, gemBag = 1, 7  -- bags
local cellsOfSlot = 4

local Forge = {}

local function CanPayOrWarn(price)
    if Shop.PlayerGold() >= price then return true end
    Common.ShowTips(MyLoc.Get("UI.Growth.Refused"))
end

local function SendRequest(command, request, fields)
    for name, value in pairs(fields) do request[name] = value end
    QEND.CoreEntry.netMgr:send(command, request)
end

-- Returns the action for a tip that strengthens the slot `pos`. Each level costs more.
function Forge.StrengthenAction(pos)
    local slot = player.EquipMgr:GetEquipPosInfo(pos)
    local function Price() return t_forge.price * (slot.level + 1) end
    return {stays = true, text = function()
        return slot.level < t_forge.most and MyLoc.Format("UI.Equip.Strengthen", Price()) or MyLoc.Get("UI.Growth.Done")
    end, call = function()
        if slot.level >= t_forge.most then return Common.ShowTips(MyLoc.Get("UI.Equip.Strongest")) end
        if CanPayOrWarn(Price()) then SendRequest(QEND.NetMsgDef.C_EQUIPPOSLEVELUP, QEND.MsgData_cEquipPosLevelUp(), {pos = pos}) end
    end}
end

-- Refining costs gold and brings an offer: the number of steps that the piece could have. If that is better than what
-- the piece has, the next touch keeps it. Until then the server keeps the best offer for each piece, and sends it again
-- when the player comes back.
local offers = {}  -- by the UIDs of the pieces
local onOffer      -- called once when the next offer comes; shows a message if it is no better
function Forge.RefineAction(item)
    local function RefinedSteps()
        local info = player.EquipMgr:GetMyTipInfo(item).attrInfo
        local refined = info and info.NewSuperitems[1]
        return refined and refined.wash or 0
    end
    -- Returns a text with the attribute that refining raises, and by how much each of these numbers of steps raises it.
    local function FormatGain(key, ...)
        local gain, amounts = t_forge.refines[1], {}
        for index, steps in ipairs {...} do amounts[index] = gain[2] * steps end
        return MyLoc.Format(key, MyLoc.Get("UI.Attribute." .. gain[1]), table.unpack(amounts))
    end
    local function BetterOffer()
        local offer = offers[item.UID]
        return offer and offer > RefinedSteps() and offer
    end
    return {stays = true, text = function()
        if BetterOffer() then return FormatGain("UI.Equip.Keep", RefinedSteps(), BetterOffer()) end
        return RefinedSteps() < t_forge.refineMost and MyLoc.Format("UI.Equip.Refine", t_forge.refinePrice) or MyLoc.Get("UI.Growth.Done")
    end, call = function()
        if BetterOffer() then
            offers[item.UID] = nil
            return SendRequest(QEND.NetMsgDef.C_EquipPeiYangSet, QEND.MsgData_cEquipPeiYangSet(), {id = item.UID})
        end
        if RefinedSteps() >= t_forge.refineMost then return Common.ShowTips(MyLoc.Get("UI.Equip.Strongest")) end
        if not CanPayOrWarn(t_forge.refinePrice) then return end
        onOffer = function()
            if not BetterOffer() then Common.ShowTips(FormatGain("UI.Equip.NotBetter", RefinedSteps())) end
        end
        SendRequest(QEND.NetMsgDef.C_EquipPeiYang, QEND.MsgData_cEquipPeiYang(), {id = item.UID})
    end}
end

-- Returns the actions for the tip of a piece that the player wears at `pos`, or nothing in a world without t_forge.
function Forge.Actions(pos, item)
    if t_forge.price then return Forge.StrengthenAction(pos), Forge.RefineAction(item) end
end

OnEvent(QEND.GameEvent.GE_EquipPeiYang, function(answer)
    if answer.items[1] then offers[answer.id] = answer.items[1].wash end
    if onOffer then onOffer() end
    onOffer = nil
end)

-- The cell into which the server was asked to put a gem, and the gem's kind. Until it answers no other gem is set, as
-- that would push this one out again.
local awaitedCell, awaitedGem

-- On a new connection the server doesn't answer the requests of the old one.
function Forge.RegisterNetMsg() awaitedCell = nil end

function Forge.Reset() offers, onOffer, awaitedCell = {}, nil, nil end

-- Puts the gem into a worn piece without one, or in place of the cheapest gem of another kind, which goes back into the
-- bag.
function Forge.InsertGem(gem)
    if awaitedCell then return end
    local bestCell, lowestPrice = nil, math.huge
    for pos = 0, 9 do
        local cell = pos * cellsOfSlot
        local presentGem = player.BagData:GetItemInfo(gemBag, cell)
        local presentPrice = presentGem and t_item[presentGem.ID].price or 0
        local isOther = not presentGem or presentGem.ID ~= gem.ID
        local canInsert = isOther and player.BagData:GetItemInfo(wornBag, pos) and player.StoneData:IsOpen(cell)
        if canInsert and presentPrice < lowestPrice then bestCell, lowestPrice = cell, presentPrice end
    end
    if bestCell then
        awaitedCell, awaitedGem = bestCell, gem.ID
        return player.StoneData:ReqInset(bestCell, gem.UID, 0)
    end
    Common.ShowTips(MyLoc.Get("UI.Equip.NoPlace"))
end

OnEvent(QEND.GameEvent.GE_STONE_INSET, function()
    local gem, piece = awaitedCell and player.BagData:GetItemInfo(gemBag, awaitedCell), awaitedCell and player.BagData:GetItemInfo(wornBag, awaitedCell // cellsOfSlot)
    awaitedCell = nil
    local isSet = gem and gem.ID == awaitedGem  -- else the bag had no room for the gem that was there
    if isSet and piece then Common.ShowTips(MyLoc.Format("UI.Equip.GemSet", t_item[gem.ID].name, t_equip[piece.ID].name)) end
end)

return Forge
