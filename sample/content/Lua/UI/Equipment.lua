-- What a tip tells of a piece of equipment, by its EquipTipInfo: that of the player himself, or one from a link in the chat.
local Items = require "Lua/UI/Items"
local QEND = Native.QEND
local MyLoc = QEND.MyLoc

local player = QEND.PlayerData.Instance
local worn = 1  -- a bag

local Equipment = {}

-- Of others one knows only the piece.
local function SlotLevel(tip)
    return tip.posInfo and tip.posInfo.level or tip.attrInfo and tip.attrInfo.strenLvl or 0
end

-- What a piece gives by now: a list of attributes in their order. Its slot, its gems and refining take part.
local function Gives(tip)
    local order, sum = {}, {}
    local function Add(gains, times)
        for _, gain in ipairs(gains or {}) do
            if not sum[gain[1]] then table.insert(order, gain[1]) end
            sum[gain[1]] = (sum[gain[1]] or 0) + gain[2] * times
        end
    end
    local own = Items.Row(tip.itemInfo.ID).gains or {}
    Add(own, 1)
    for _, gain in ipairs(SlotLevel(tip) > 0 and own or {}) do  -- each level of the slot adds a part of it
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

-- The same in texts, but only for the attributes that the piece itself brings.
function Equipment.Gains(tip)
    local gains, _, sum = {}, Gives(tip)
    for _, gain in ipairs(Items.Row(tip.itemInfo.ID).gains or {}) do table.insert(gains, {gain[1], sum[gain[1]]}) end
    return Items.Texts(gains)
end

-- One line for each attribute, with what it would change: `other` is the tip of what is worn there now. Then, whether it
-- would change anything.
local function Lines(tip, other)
    local lines, changes, order, sum = {}, false, Gives(tip)
    local before = {}
    if other then
        local orderBefore
        orderBefore, before = Gives(other)
        for _, name in ipairs(orderBefore) do
            if not sum[name] then table.insert(order, name) end
        end
    end
    for _, name in ipairs(order) do
        local value = sum[name] or 0
        local line = ("<color=#8FE388>%s +%d</color>"):format(MyLoc.Get("UI.Attribute." .. name), value)
        local change = value - (before[name] or 0)
        if other and change ~= 0 then
            changes = true
            line = ("%s  <color=%s>%s %d</color>"):format(line, change > 0 and "#FFD23C" or "#FF7A66", change > 0 and "▲" or "▼",
                math.abs(change))
        end
        table.insert(lines, line)
    end
    return lines, changes
end

function Equipment.Tell(tip, other)
    local lines, changes = Lines(tip, other)
    local level, gems = SlotLevel(tip), tip.stoneListCount
    if other and not changes then
        table.insert(lines, MyLoc.Get("UI.Equip.Same"))
    elseif level > 0 or gems > 0 then
        table.insert(lines, MyLoc.Format("UI.Equip.Slot", level, gems))
    end
    table.insert(lines, Items.Needs(tip.itemInfo.ID))
    local set = t_equipgroup[tip.groupId]
    if set then
        local all = 0
        for count in set.attrList:gmatch("%d+") do all = math.max(all, tonumber(count)) end
        table.insert(lines, ("<color=%s>%s</color>"):format(tip.isActive == 1 and "#FFD23C" or "#B9C6D1",
            MyLoc.Format("UI.Equip.Set", set.name, tip.equipGroupListCount, all)))
    end
    return table.concat(lines, "\n")
end

-- What the set gives, for each number of pieces that one has to wear.
function Equipment.TellSet(tip)
    local set, lines = t_equipgroup[tip.groupId], {""}
    for needed in (set and set.attrList or ""):gmatch("%d+") do
        local count = tonumber(needed)
        table.insert(lines, ("<color=%s>%d: %s</color>"):format(
            tip.equipGroupListCount >= count and "#FFD23C" or "#B9C6D1", count, table.concat(Items.Texts(set.gains[count]), "  ")))
    end
    return table.concat(lines, "\n")
end

function Equipment.Is(id) return player.EquipMgr:GetEquipItemPos(id) >= 0 end

-- Of one of the player's own pieces, compared with what he wears in its place.
function Equipment.TellOwn(item)
    local equipment = player.EquipMgr
    local now = equipment:GetCurPosWearEquip(equipment:GetEquipItemPos(item.ID))
    local other = item.Bag ~= worn and now and equipment:GetMyTipInfo(now) or nil
    return Equipment.Tell(equipment:GetMyTipInfo(item), other)
end

-- Returns what there is to say about an item that the player doesn't have: gear is compared with what he wears in its place.
function Equipment.TellNew(id)
    if not Equipment.Is(id) then return Items.About(id) end
    local item, common = QEND.ItemInfo(), 0
    item:Init(id, common, 0)
    return Equipment.TellOwn(item)
end

-- What a piece adds to the player's power.
local function Worth(item)
    local worth, _, sum = 0, Gives(player.EquipMgr:GetMyTipInfo(item))
    for name, value in pairs(sum) do worth = worth + value * (ConfigData.LevelConfig.power[name] or 0) end
    return worth
end

-- Whether a piece in the bag is better than what he wears in its place.
function Equipment.IsBetter(item)
    if not Equipment.Is(item.ID) or (Items.Row(item.ID).level or 1) > player.BaseAttr.Level then return false end
    local now = player.EquipMgr:GetCurPosWearEquip(player.EquipMgr:GetEquipItemPos(item.ID))
    return not now or Worth(item) > Worth(now)
end

-- Whether there is any such in his bag.
function Equipment.HasBetter()
    local bags, common = player.BagData, 0
    local bag = bags:GetBagInfo(common)
    for pos = 0, bag and bag.Size - 1 or -1 do
        local item = bags:GetItemInfo(common, pos)
        if item and Equipment.IsBetter(item) then return true end
    end
    return false
end

return Equipment
