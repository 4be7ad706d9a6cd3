-- The player's mounts: each can be looked at from all sides, and he trains his own one here.
local Clicks = require "Lua/UI/Clicks"
local Growth = require "Lua/Model/Growth"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local grower, rides = require "Lua/UI/Grower" "mount", QEND.PlayerData.Instance.RideData
local stars, bar = Stars:GetComponent(QEND.UIStar), Bar:GetComponent(QEND.CommonProgressSlider)
local shown  -- the mount before the camera
local rows = {}

local function IsRiding(id) return rides.RideState == 1 and rides.RideID == id end

-- Shows what the button does. That changes by itself, too: an attack throws the player off his mount, and for a long
-- way he gets on.
local function ShowRide()
    local does = IsRiding(shown) and "UI.Ride.GetOff" or "UI.Ride.Ride"
    Widgets.SetText(Ride, MyLoc.Get(does), "Label")
    Clicks.SetMeaning(Ride, does)
end

local function ShowMount(id)
    local mount = t_horse[id] or t_horseskn[id] or t_horse[1]
    if not mount then return end  -- there are none
    id = mount.id
    shown = id
    QEND.RideModelShow.ShowRideModel(id)
    Widgets.SetText(Name, mount.name)
    for number, row in pairs(rows) do Widgets.Part(row, "Chosen"):SetActive(number == id) end
    Ride:SetActive(id <= rides.Stage or rides:GetFeatureRideInfo(id) ~= nil)
    ShowRide()
end

-- Returns how many stars shine: all of them after the last step of the last mount.
local function CountStars() return grower.IsDone() and #stars.mStartArr or rides.StarProgress end

local function ShowGrowth()
    stars.CurValue = CountStars()
    Train:SetActive(not grower.IsDone())
    Widgets.SetText(Train, MyLoc.Format("UI.Growth.Gold", grower.Price()), "Label")
end

local function Note(id)
    local lent = rides:GetFeatureRideInfo(id)
    if lent then return MyLoc.Format("UI.Ride.Minutes", Growth.MinutesLeft(lent)) end
    return id > rides.Stage and MyLoc.Get("UI.Ride.Later") or ""
end
Update = Widgets.EachSecond(self, function()
    for id, row in pairs(rows) do Widgets.SetText(row, Note(id), "Note") end
end)

-- Lists the mounts that the player can train, and those that he has only for a time.
local function FillList()
    local mounts = {table.unpack(t_horse)}
    for id in pairs(rides.FeatureRides) do
        if t_horseskn[id] then table.insert(mounts, t_horseskn[id]) end
    end
    rows = {}
    Widgets.Fill(List, mounts, "UI/Prefabs/Ride/MountRow", function(row, mount)
        rows[mount.id] = row
        local button = row:GetComponent(QEND.CommonUIButton)
        button:SetLabel(mount.name)
        button:SetClickCallBack(ShowMount, mount.id)
        Widgets.SetText(row, Note(mount.id), "Note")
    end)
end

local before = 0  -- the share that the bar has shown last

local function MoveBar()
    local now = grower.Share()
    bar:SetValue(before, now)
    before = now
end

-- Shows the result of a step. A new mount comes in, and the banner about it goes with the next touch.
local function OnGrown(_, parameter)
    if parameter.intParameter ~= 0 then return end
    ShowGrowth()
    MoveBar()
    local mount = t_horse[rides.Stage]
    if mount and parameter.stringParameter:match("^%d+") ~= tostring(rides.Stage) then
        ShowMount(rides.Stage)
        QEND.RideModelShow.ShowEnterAnimation()
        local news = QEND.CommonTools.AddSubChild(self.gameObject, "UI/Prefabs/Ride/StageUp")
        Widgets.SetText(news, MyLoc.Format("UI.Ride.New", mount.name), "Banner/Words")
        Widgets.OnClick(Widgets.Part(news, "Banner"), QEND.RideModelShow.ShowHorseActionAnimation)
    else
        stars:SetEffectCurValue(CountStars())
    end
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_RIDE_LEVEL_UP] = OnGrown,
    [GameEvent.GE_RIDE_STAGE_CHANGE] = ShowRide,
    [GameEvent.GE_RIDE_CHANGE_RIDE] = ShowRide,
    [GameEvent.GE_RIDE_INFO] = function()
        local before = rows
        ShowGrowth()
        FillList()
        for id in pairs(rows) do
            if not before[id] then shown = id end  -- he has just got it
        end
        ShowMount(shown)
    end,
}

local knowsHow = false  -- whether the player knows where to train

-- Lets the player ride the shown mount at once, and from now on whenever he has a long way. If he rides it already, he
-- gets off.
local function RideIt()
    if IsRiding(shown) then
        rides:SendChangeRideStateRequest(0)
    else
        if rides.RideID ~= shown then rides:SendChangeRideRequest(shown) end
        rides:SendChangeRideStateRequest(1)
    end
    self:Close()
end

function Awake()
    Widgets.OnClick(Ride, RideIt)
    Widgets.OnClick(Train, function()
        knowsHow = true
        Hint:SetActive(false)
        if grower.CanPay() then grower.row.train() end
    end)
    Widgets.OnClick(Hint, function()
        knowsHow = true
        Hint:SetActive(false)
    end)
end

function OnShow()
    FillList()
    before = 0
    ShowGrowth()
    MoveBar()
    ShowMount(math.max(rides.Stage, 1))
    Hint:SetActive(not knowsHow and grower.row.stepsDone() == 0)
end

function OnLanguage()
    FillList()
    ShowGrowth()
    if shown then ShowMount(shown) end
end

function OnHide() QEND.RideModelShow.HideRideModel() end
