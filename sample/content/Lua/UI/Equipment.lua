-- The texts for the tip of a piece of equipment, by its EquipTipInfo: it is the player's own, or comes from a link in
-- the chat.
local Items = require "Lua/UI/Items"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local player = QEND.PlayerData.Instance
local wornBag = 1  -- the bag with what he wears

local Equipment = {}

-- Returns the level of the slot. For a piece of another player, only the piece itself has it.
local function SlotLevel(tip)
    return tip.posInfo and tip.posInfo.level or tip.attrInfo and tip.attrInfo.strenLvl or 0
end

-- Returns the attributes that a piece gives now, in their order, and their sums by name. Its slot, its gems and
-- refining count, too.
local function SumAttributes(tip)
    local order, sum = {}, {}
    local function Add(gains, factor)
        for _, gain in ipairs(gains or {}) do
            if not sum[gain[1]] then table.insert(order, gain[1]) end
            sum[gain[1]] = (sum[gain[1]] or 0) + gain[2] * factor
        end
    end
    local itemGains = Items.Row(tip.itemInfo.ID).gains or {}
    Add(itemGains, 1)
    for _, gain in ipairs(SlotLevel(tip) > 0 and itemGains or {}) do  -- each level of the slot adds a part of each attribute
        Add({{gain[1], math.ceil(gain[2] / t_forge.strengthens)}}, SlotLevel(tip))
    end
    if tip.attrInfo then
        for _, refined in ipairs(tip.attrInfo.NewSuperitems) do
            if refined.wash > 0 then Add(t_forge.refines, refined.wash) end
        end
    end
    for _, gem in pairs(tip.stoneList) do Add(Items.Row(gem.ID).gains, 1) end
    return order, sum
end

-- Returns texts for what the piece gives now, but only for the attributes that it has without gems and refining.
function Equipment.GainTexts(tip)
    local gains, _, sum = {}, SumAttributes(tip)
    for _, gain in ipairs(Items.Row(tip.itemInfo.ID).gains or {}) do table.insert(gains, {gain[1], sum[gain[1]]}) end
    return Items.GainTexts(gains)
end

-- Returns one line for each attribute, with the change against `wornTip`, the tip of what is worn there now. The second
-- result is whether anything would change.
local function AttributeLines(tip, wornTip)
    local lines, hasChanges, order, sum = {}, false, SumAttributes(tip)
    local wornSum = {}
    if wornTip then
        local wornOrder
        wornOrder, wornSum = SumAttributes(wornTip)
        for _, name in ipairs(wornOrder) do
            if not sum[name] then table.insert(order, name) end
        end
    end
    for _, name in ipairs(order) do
        local value = sum[name] or 0
        local line = ("<color=#8FE388>%s +%d</color>"):format(MyLoc.Get("UI.Attribute." .. name), value)
        local change = value - (wornSum[name] or 0)
        if wornTip and change ~= 0 then
            hasChanges = true
            line = ("%s  <color=%s>%s %d</color>"):format(line, change > 0 and "#FFD23C" or "#FF7A66", change > 0 and "▲" or "▼",
                math.abs(change))
        end
        table.insert(lines, line)
    end
    return lines, hasChanges
end

function Equipment.Describe(tip, wornTip)
    local lines, hasChanges = AttributeLines(tip, wornTip)
    local level, gems = SlotLevel(tip), tip.stoneListCount
    if wornTip and not hasChanges then
        table.insert(lines, MyLoc.Get("UI.Equip.Same"))
    elseif level > 0 or gems > 0 then
        table.insert(lines, MyLoc.Format("UI.Equip.Slot", level, gems))
    end
    table.insert(lines, Items.NeededLevelText(tip.itemInfo.ID))
    local set = t_equipgroup[tip.groupId]
    if set then
        local maxPieces = 0
        for count in set.attrList:gmatch("%d+") do maxPieces = math.max(maxPieces, tonumber(count)) end
        table.insert(lines, ("<color=%s>%s</color>"):format(tip.isActive == 1 and "#FFD23C" or "#B9C6D1",
            MyLoc.Format("UI.Equip.Set", set.name, tip.equipGroupListCount, maxPieces)))
    end
    return table.concat(lines, "\n")
end

-- Returns what the set gives, for each number of pieces that a player has to wear.
function Equipment.DescribeSet(tip)
    local set, lines = t_equipgroup[tip.groupId], {""}
    for needed in (set and set.attrList or ""):gmatch("%d+") do
        local count = tonumber(needed)
        table.insert(lines, ("<color=%s>%d: %s</color>"):format(
            tip.equipGroupListCount >= count and "#FFD23C" or "#B9C6D1", count, table.concat(Items.GainTexts(set.gains[count]), "  ")))
    end
    return table.concat(lines, "\n")
end

function Equipment.IsEquipment(id) return player.EquipMgr:GetEquipItemPos(id) >= 0 end

-- Returns the text for one of the player's own pieces, compared with what he wears in its place.
function Equipment.DescribeOwn(item)
    local equipment = player.EquipMgr
    local wornItem = equipment:GetCurPosWearEquip(equipment:GetEquipItemPos(item.ID))
    local wornTip = item.Bag ~= wornBag and wornItem and equipment:GetMyTipInfo(wornItem) or nil
    return Equipment.Describe(equipment:GetMyTipInfo(item), wornTip)
end

-- Returns what there is to say about an item that the player doesn't have: gear is compared with what he wears in its place.
function Equipment.DescribeNew(id)
    if not Equipment.IsEquipment(id) then return Items.Describe(id) end
    local item, commonBag = QEND.ItemInfo(), 0
    item:Init(id, commonBag, 0)
    return Equipment.DescribeOwn(item)
end

-- Returns what a piece adds to the player's power.
local function AddedPower(item)
    local power, _, sum = 0, SumAttributes(player.EquipMgr:GetMyTipInfo(item))
    for name, value in pairs(sum) do power = power + value * (ConfigData.LevelConfig.power[name] or 0) end
    return power
end

-- Returns whether a piece in the bag is better than what the player wears in its place.
function Equipment.IsBetterThanWorn(item)
    if not Equipment.IsEquipment(item.ID) or (Items.Row(item.ID).level or 1) > player.BaseAttr.Level then return false end
    local wornItem = player.EquipMgr:GetCurPosWearEquip(player.EquipMgr:GetEquipItemPos(item.ID))
    return not wornItem or AddedPower(item) > AddedPower(wornItem)
end

-- Returns whether the player's bag has a better piece than what he wears.
function Equipment.HasBetterInBag()
    local bags, commonBag = player.BagData, 0
    local bag = bags:GetBagInfo(commonBag)
    for pos = 0, bag and bag.Size - 1 or -1 do
        local item = bags:GetItemInfo(commonBag, pos)
        if item and Equipment.IsBetterThanWorn(item) then return true end
    end
    return false
end

return Equipment
