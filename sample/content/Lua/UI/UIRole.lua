-- The player's role: how it looks, what it wears, and its attributes. All of it follows what the server sends.
local Equipment = require "Lua/UI/Equipment"
local Faces = require "Lua/UI/Faces"
local Forge = require "Lua/Model/Forge"
local Items = require "Lua/UI/Items"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local player, bags = QEND.PlayerData.Instance, QEND.PlayerData.Instance.BagData
local commonBag, wornBag = 0, 1  -- bags

-- Properties of BaseAttr in their order; "%" is for shares.
local shownAttributes = {
    {"MaxHP"}, {"Attack"}, {"Defence"}, {"Hit"}, {"Dodge"}, {"Crit"}, {"Toughness"}, {"CritRatio", "%"}, {"Impale"},
    {"DefenceIgnore"}, {"ParryProb", "%"}, {"ParryValue"}, {"DamageIncrease", "%"}, {"DamageDecrease", "%"}, {"Speed"},
}

local list = Attributes:GetComponent(Native.Lui.LTableView)

local function FillAttribute(index, line)
    local name, unit = table.unpack(shownAttributes[index + 1])
    local value = player.BaseAttr[name]
    Widgets.SetText(line, MyLoc.Get("UI.Attribute." .. name), "Name")
    Widgets.SetText(line, unit and ("%.10g %%"):format(value * 100) or ("%.10g"):format(value), "Value")
end

local function ShowAttributes()
    for index = 0, #shownAttributes - 1 do list:updateCellAtIndex(index) end
    Widgets.SetText(Power, MyLoc.Format("UI.Main.Power", player.BaseAttr.Power))
end

local function ShowPlayer()
    Widgets.SetText(Name, player.Name)
    Widgets.SetText(Level, tostring(player.BaseAttr.Level))
    if player.Job > 0 then Faces.Show(Face, Faces.PlayerFace()) end
    Widgets.SetText(Job, MyLoc.Get("UI.Role.Job." .. player.Job))
end

local function TakeOff(pos)
    if Items.WarnIfBagSorting() then return end
    local bag = bags:GetBagInfo(commonBag)
    local freeSlots = {}
    for slot = 0, bag.Size - 1 do
        if not bag:GetItemInfo(slot) and not bags:IsAsked(commonBag, slot) then table.insert(freeSlots, slot) end
    end
    if not freeSlots[1] then return Common.ShowTips(MyLoc.Get("CS.DropMgr.162.0")) end
    -- An item that he picks up meanwhile lands in the first free slot, and would be put on instead.
    bags:SendSwapItemRequest(wornBag, pos, commonBag, freeSlots[2] or freeSlots[1])
end

local function ShowWorn()
    local positions = {}
    for pos in pairs(t_equipenum) do table.insert(positions, pos) end
    table.sort(positions)
    Widgets.Fill(Worn, positions, "UI/Prefabs/Role/Worn", function(line, pos)
        local item = bags:GetItemInfo(wornBag, pos)
        Items.Show(Widgets.Part(line, "Slot"), item and item.ID)
        Widgets.SetText(line, MyLoc.Get("UI.Role.Worn." .. pos), "Place")
        Widgets.SetText(line, item and Items.Row(item.ID).name or MyLoc.Get("UI.Role.Nothing"), "Name")
        Widgets.SetText(line, item and table.concat(Equipment.GainTexts(player.EquipMgr:GetMyTipInfo(item)), "  ") or "", "Gains")
        Widgets.OnClick(line, function()
            if not item then return end
            Common.ShowItem(item, {text = function() return MyLoc.Get("UI.Role.TakeOff") end, call = function() TakeOff(pos) end},
                            Forge.Actions(pos, item))
        end)
    end)
end

local function OnBagChanged(_, parameter)
    if parameter.intParameter == wornBag then ShowWorn() end
end

local function ShowModel() QEND.PlayerModelShowInfo.ShowPlayerModel(0, 1.1, -4.6, 2, 0, 0, 0) end
local HideModel = QEND.PlayerModelShowInfo.HideModel

-- Panels that open over this one and show another model: meanwhile the player's model is not drawn.
local coveringPanels = {UIRide = true, UIMagicKey = true}

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_UI_OPEN] = function(_, parameter)
        if coveringPanels[parameter.stringParameter] then HideModel() end
    end,
    [GameEvent.GE_UI_CLOSE] = function(_, parameter)
        if coveringPanels[parameter.stringParameter] then ShowModel() end
    end,
    [GameEvent.GE_PLAYER_INFO] = ShowPlayer,
    [GameEvent.GE_PLAYER_LV] = ShowPlayer,
    [GameEvent.GE_PLAYER_HP] = ShowAttributes,
    [GameEvent.GE_FLY_ATTR] = ShowAttributes,
    [GameEvent.GE_PLAYER_POWER] = ShowAttributes,
    [GameEvent.GE_BAG_INFO] = OnBagChanged,
    [GameEvent.GE_BAG_ITEM_ADD] = OnBagChanged,
    [GameEvent.GE_BAG_ITEM_DEL] = OnBagChanged,
    [GameEvent.GE_BAG_ITEM_UPDATE] = OnBagChanged,
    -- Changes that the player makes in the tip of a worn piece.
    [GameEvent.GE_EQUIP_POSLEVELUP] = ShowWorn,
    [GameEvent.GE_EQUIP_EQUIPADD] = ShowWorn,
    [GameEvent.GE_EquipPeiYang] = ShowWorn,
}

function OnLanguage()
    ShowPlayer()
    ShowAttributes()
    ShowWorn()
end

function Awake()
    list:SetCellHandle(FillAttribute)
    Widgets.OpenOnClick(Mount, "UIRide")
    Widgets.OpenOnClick(Key, "UIMagicKey")
    Widgets.AttachScrollMark(list, Mark)
end

function OnShow()
    list.cellsCount = #shownAttributes
    list:reloadData()
    OnLanguage()
    ShowModel()
end

function OnHide() HideModel() end
