-- The player's bag, as the server has sent it. A button sends a request, and the answer changes the slots.
local Equipment = require "Lua/UI/Equipment"
local Forge = require "Lua/Model/Forge"
local Items = require "Lua/UI/Items"
local Remedy = require "Lua/UI/Remedy"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local bags = QEND.PlayerData.Instance.BagData
local commonBag, wornBag = 0, 1  -- bags
local healingKind, equipment, gem = 2, 5, 6  -- kinds of items: the column "main"
local useTexts = {[healingKind] = "UI.Bag.Use", [equipment] = "UI.Bag.Wear", [gem] = "UI.Bag.Set"}

local grid = Grid:GetComponent(Native.Lui.LGridView)
local chosenUid  -- the UID of the chosen item, in whichever slot it lies, or nil
local isSorting = false  -- whether the player has asked to sort the bag: the next list is in the new order

local function ChosenItem() return chosenUid and bags:GetItemInfoByUID(commonBag, chosenUid) end

local function ShowSlot(slot, item) Items.Show(slot, item and item.ID, item and item.Count) end

-- Returns the gold for all of this item, or 0 if nobody buys it: then it can only be thrown away.
local function SellPrice(item) return (Items.Row(item.ID).price or 0) * item.Count end

local function ShowDetails()
    local item = ChosenItem()
    Details:SetActive(item ~= nil)
    Empty:SetActive(item == nil)
    if not item then return end
    local row = Items.Row(item.ID)
    ShowSlot(Widgets.Part(Details, "Picture"), item)
    Widgets.SetText(Details, row.name, "Name")
    Widgets.SetText(Details, Equipment.IsEquipment(item.ID) and Equipment.DescribeOwn(item) or Items.Describe(item.ID), "Tip")
    Use:SetActive(useTexts[row.main] ~= nil)
    if useTexts[row.main] then Widgets.SetText(Use, MyLoc.Get(useTexts[row.main]), "Label") end
    Split:SetActive(item.Count > 1)
    Widgets.SetText(Throw, MyLoc.Get(SellPrice(item) > 0 and "UI.Bag.Sell" or "UI.Bag.Throw"), "Label")
end

local function FillSlot(pos, slot)
    slot.name = tostring(pos + 1)
    local item = bags:GetItemInfo(commonBag, pos)
    ShowSlot(slot, item)
    if item and Equipment.IsBetterThanWorn(item) then Widgets.SetText(slot, "<color=#FFD23C>▲</color>", "Count") end
    Widgets.Part(slot, "Chosen"):SetActive(item ~= nil and item.UID == chosenUid)
    Widgets.OnCellClick(slot, slot, function(number)
        local touched = bags:GetItemInfo(commonBag, number - 1)
        chosenUid = touched and touched.UID
        ShowAll()
    end)
end

local function ShowRoom()
    local bag = bags:GetBagInfo(commonBag)
    Widgets.SetText(Room, MyLoc.Format("UI.Bag.Room", bag.Size - bag:GetEmptyNumber(), bag.Size))
end

-- Fills the slots that are in view. The others are filled when they scroll in.
function ShowAll()
    for _, cell in ipairs(grid:getCells()) do FillSlot(cell.idx, cell.node) end
    ShowDetails()
    ShowRoom()
end

local function LayOutGrid(toTop)
    Widgets.LayOutGrid(grid, bags:GetBagInfo(commonBag).Size, toTop)
    ShowDetails()
    ShowRoom()
end

-- Equipment that he puts on changes the slots, too: each piece in the bag is compared with what he wears.
local function OnBagChanged(_, parameter)
    if parameter.intParameter == commonBag or parameter.intParameter == wornBag then ShowAll() end
end

-- Tells the player why the server has refused something.
local function ShowRefusal(result)
    if result ~= 0 then Common.ShowTips(MyLoc.Get("UI.Bag.Refused." .. result)) end
end

local function BuySlots()
    local slotCount = 6
    local price = slotCount * ConfigData.ItemConfig.SlotPrice
    if QEND.PlayerData.Instance:GetBindDiomandCost() < price then
        return Common.ShowTips(MyLoc.Format("UI.Bag.TooPoor", price))
    end
    Common.Ask("UI.Bag.More", function()
        bags:SendExpandBagRequest(commonBag, bags:GetBagInfo(commonBag).Size + slotCount, 1)
    end, slotCount, price)
end

-- Returns the function of a button that does something with the chosen item, unless a request for that item still
-- waits.
local function ForChosenItem(action)
    return function()
        local item = ChosenItem()
        if item and not Items.WarnIfBagSorting() and not bags:IsAsked(commonBag, item.Pos) then action(item) end
    end
end

local function SellOrThrow(item)
    local uid, name, price = item.UID, Items.Row(item.ID).name, SellPrice(item)
    local function SellOrThrowNow()
        local currentItem = bags:GetItemInfoByUID(commonBag, uid)
        if not currentItem then return end
        if price > 0 then return bags:SendSellItemRequest(commonBag, currentItem.Pos) end
        bags:SendDiscardItemRequest(commonBag, currentItem.Pos)
    end
    if item.Count > 1 then name = name .. " x" .. item.Count end
    Common.Ask(price > 0 and "UI.Bag.Sell" or "UI.Bag.Throw", SellOrThrowNow, name, price)
end

local function UseItem(item)
    local row = Items.Row(item.ID)
    if row.main == gem then return Forge.InsertGem(item) end
    if row.main ~= healingKind then return bags:SendSwapItemRequest(commonBag, item.Pos, wornBag, row.pos) end
    if item.CD > 0 then return ShowRefusal(3) end
    if not row.ride and Remedy.WarnIfHealthFull() then return end
    bags:SendUseItemRequest(commonBag, item.Pos, 1, 0)
    if not row.ride then return end
    self:Close()
    QEND.MainPanelMgr.Instance:ShowDialog("UIRide")  -- there he can ride it
end

local function SplitItem(item)
    if not bags:GetBagInfo(commonBag):IsHaveEmptyGrid() then return Common.ShowTips(MyLoc.Get("CS.DropMgr.162.0")) end
    bags:SendSplitItemRequest(commonBag, item.Pos, item.Count // 2)
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_BAG_INFO] = function(_, parameter)
        if parameter.intParameter ~= commonBag then return end
        if isSorting then chosenUid = nil end  -- it may lie out of sight by now
        LayOutGrid(isSorting)
        isSorting = false
    end,
    [GameEvent.GE_BAG_SIZE] = function() LayOutGrid(false) end,
    [GameEvent.GE_PLAYER_LV] = ShowAll,
    [GameEvent.GE_BAG_ITEM_ADD] = OnBagChanged,
    [GameEvent.GE_BAG_ITEM_DEL] = OnBagChanged,
    [GameEvent.GE_BAG_ITEM_UPDATE] = OnBagChanged,
    [GameEvent.GE_CC_BAGCHANGEOVER] = function(_, parameter)
        ShowRefusal(parameter.msgParameter.Result)
        ShowAll()
    end,
    [GameEvent.GE_BAG_USE_ITEM] = function(_, parameter) ShowRefusal(parameter.intParameter) end,
    [GameEvent.GE_BAG_SELLITEM_RESULT] = function(_, parameter) ShowRefusal(parameter.intParameter) end,
}

OnLanguage = ShowAll

function Awake()
    grid:SetCellHandle(FillSlot)
    Widgets.AttachScrollMark(grid, Mark)
    Widgets.OnClick(Sort, function()
        if Items.WarnIfBagSorting() then return end
        isSorting = true
        bags:SendPackItemRequest(commonBag)
    end)
    Widgets.OnClick(More, BuySlots)
    Widgets.OnClick(Split, ForChosenItem(SplitItem))
    Widgets.OnClick(Tell, ForChosenItem(function(item) QEND.MainPanelMgr.Instance:ShowDialog("UIChat"):GetEnvTable().ShowItem(item) end))
    Widgets.OnClick(Throw, ForChosenItem(SellOrThrow))
    Widgets.OnClick(Use, ForChosenItem(UseItem))
end

function OnShow()
    chosenUid, isSorting = nil, false
    LayOutGrid(true)
end
