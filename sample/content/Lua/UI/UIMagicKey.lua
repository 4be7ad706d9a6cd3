-- The player's magic key, which he trains for gold. Each step takes a moment.
local Clicks = require "Lua/UI/Clicks"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local grower, keys = require "Lua/UI/Grower" "magicKey", QEND.PlayerData.Instance.MagicKeyDataMgr
local view, stars = Picture:GetComponent(QEND.MagicKeyDrag), Stars:GetComponent(QEND.UIEquipStar)
local bar = Bar:GetComponent(QEND.CommonProgress)
local starMilliseconds = 700  -- milliseconds for a star

local function Show()
    local key, star = keys:GetMasterMagicKey(), keys:GetMasterMagicKeyStar()
    Widgets.SetText(Name, key ~= 0 and MyLoc.Format("UI.Role.Level", star) or MyLoc.Get("UI.Key.None"))
    stars.CurValue = key ~= 0 and star or 0
    Train:SetActive(key ~= 0 and not grower.IsDone())
    Widgets.SetText(Train, MyLoc.Format("UI.Growth.Gold", grower.Price()), "Label")
    if key ~= 0 then view:SetModel(keys:GetMagickeyModelByStar(key, star), 1, nil) else view:RemoveModel() end
end

local isBarRunning = false

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_SC_UPDATEMAGICKEYINFO] = Show,
    [GameEvent.GE_SC_MAGICKEYSTARLEVELUP] = Show,
    [GameEvent.GE_CC_SliderTimeOver] = function()
        if not isBarRunning then return end
        isBarRunning = false
        Clicks.HandleClick(Train, grower.row.train)
    end,
}

function Awake()
    Widgets.OnClick(Train, function()
        if isBarRunning then return end
        if not grower.CanPayOrWarn() then return end
        isBarRunning = true
        bar:SetInfo(starMilliseconds)
    end)
end

function OnShow()
    isBarRunning = false
    Show()
end

OnLanguage = Show

function OnHide() view:RemoveModel() end
