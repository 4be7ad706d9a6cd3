-- The player's magic key, which grows for gold: it takes a moment over it.
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local player, keys = QEND.PlayerData.Instance, QEND.PlayerData.Instance.MagicKeyDataMgr
local view, stars = Picture:GetComponent(QEND.MagicKeyDrag), Stars:GetComponent(QEND.UIEquipStar)
local bar = Bar:GetComponent(QEND.CommonProgress)
local takes = 700  -- milliseconds for a star

local function Price() return t_growth.magicKey.price + t_growth.magicKey.dearer * (keys:GetMasterMagicKeyStar() - 1) end

local function Show()
    local key, star = keys:GetMasterMagicKey(), keys:GetMasterMagicKeyStar()
    Widgets.SetText(Name, key ~= 0 and t_item[20].name or MyLoc.Get("UI.Key.None"))
    stars.CurValue = key ~= 0 and star or 0
    Train:SetActive(key ~= 0 and star < t_growth.magicKey.most)
    Widgets.SetText(Train, MyLoc.Format("UI.Growth.Gold", Price()), "Label")
    if key ~= 0 then view:SetModel(keys:GetMagickeyModelByStar(key, star), 1, nil) else view:RemoveModel() end
end

local function Grow()
    local key = player.BagData:GetItemInfo(QEND.BagType.TIEM_BAG_TYPE_MAGICKEY, 0)
    if key then QEND.NetLogicGame.Instance:SendMagkicKeyStarLevelUp(key.UID) end
end

local busy = false

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {
    [GameEvent.GE_SC_UPDATEMAGICKEYINFO] = Show,
    [GameEvent.GE_SC_MAGICKEYSTARLEVELUP] = Show,
    [GameEvent.GE_CC_SliderTimeOver] = function()
        if not busy then return end
        busy = false
        Grow()
    end,
}

function Awake()
    Widgets.OnClick(Train, function()
        if busy then return end
        if player.BindGold + player.UnbindGold < Price() then return Common.ShowTips(MyLoc.Get("UI.Growth.Refused")) end
        busy = true
        bar:SetInfo(takes)
    end)
end

function OnShow()
    busy = false
    Show()
end

OnLanguage = Show

function OnHide() view:RemoveModel() end

function OnCancel() self:Close() end
