-- The player's mounts: each can be looked at from all sides, and he trains his own one here.
local Clicks = require "Lua/UI/Clicks"
local Growth = require "Lua/Model/Growth"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local grower, rides = require "Lua/UI/Grower" "mount", QEND.PlayerData.Instance.RideData
local stars, bar = Stars:GetComponent(QEND.UIStar), Bar:GetComponent(QEND.CommonProgressSlider)
local shownMount  -- the mount before the camera
local rows = {}

local function IsRiding(id) return rides.RideState == 1 and rides.RideID == id end

-- Shows what the button does. That changes by itself, too: an attack throws the player off his mount, and for a long
-- way he gets on.
local function ShowRideButton()
    local textKey = IsRiding(shownMount) and "UI.Ride.GetOff" or "UI.Ride.Ride"
    Widgets.SetText(Ride, MyLoc.Get(textKey), "Label")
    Clicks.SetMeaning(Ride, textKey)
end

local function ShowMount(id)
    local mount = t_horse[id] or t_horseskn[id] or t_horse[1]
    if not mount then return end  -- there are none
    id = mount.id
    shownMount = id
    QEND.RideModelShow.ShowRideModel(id)
    Widgets.SetText(Name, mount.name)
    for number, row in pairs(rows) do Widgets.Part(row, "Chosen"):SetActive(number == id) end
    Ride:SetActive(id <= rides.Stage or rides:GetFeatureRideInfo(id) ~= nil)
    ShowRideButton()
end

-- Returns how many stars shine: all of them after the last step of the last mount.
local function CountStars() return grower.IsDone() and #stars.mStartArr or rides.StarProgress end

local function ShowGrowth()
    stars.CurValue = CountStars()
    Train:SetActive(not grower.IsDone())
    Widgets.SetText(Train, MyLoc.Format("UI.Growth.Gold", grower.Price()), "Label")
end

local function NoteText(id)
    local lentMount = rides:GetFeatureRideInfo(id)
    if lentMount then return MyLoc.Format("UI.Ride.Minutes", Growth.MinutesLeft(lentMount)) end
    return id > rides.Stage and MyLoc.Get("UI.Ride.Later") or ""
end
Update = Widgets.EachSecond(self, function()
    for id, row in pairs(rows) do Widgets.SetText(row, NoteText(id), "Note") end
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
        Widgets.SetText(row, NoteText(mount.id), "Note")
    end)
end

local shownShare = 0  -- the share that the bar has shown last

local function MoveBar()
    local share = grower.Progress()
    bar:SetValue(shownShare, share)
    shownShare = share
end

-- Shows the result of a step. A new mount comes in, and the banner about it goes with the next touch.
local function OnMountTrained(_, parameter)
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
    [GameEvent.GE_RIDE_LEVEL_UP] = OnMountTrained,
    [GameEvent.GE_RIDE_STAGE_CHANGE] = ShowRideButton,
    [GameEvent.GE_RIDE_CHANGE_RIDE] = ShowRideButton,
    [GameEvent.GE_RIDE_INFO] = function()
        local oldRows = rows
        ShowGrowth()
        FillList()
        for id in pairs(rows) do
            if not oldRows[id] then shownMount = id end  -- he has just got it
        end
        ShowMount(shownMount)
    end,
}

local knowsTrainButton = false  -- whether the player knows where to train

-- Lets the player ride the shown mount at once, and from now on whenever he has a long way. If he rides it already, he
-- gets off.
local function RideOrGetOff()
    if IsRiding(shownMount) then
        rides:SendChangeRideStateRequest(0)
    else
        if rides.RideID ~= shownMount then rides:SendChangeRideRequest(shownMount) end
        rides:SendChangeRideStateRequest(1)
    end
    self:Close()
end

function Awake()
    Widgets.OnClick(Ride, RideOrGetOff)
    Widgets.OnClick(Train, function()
        knowsTrainButton = true
        Hint:SetActive(false)
        if grower.CanPayOrWarn() then grower.row.train() end
    end)
    Widgets.OnClick(Hint, function()
        knowsTrainButton = true
        Hint:SetActive(false)
    end)
end

function OnShow()
    FillList()
    shownShare = 0
    ShowGrowth()
    MoveBar()
    ShowMount(math.max(rides.Stage, 1))
    Hint:SetActive(not knowsTrainButton and grower.row.stepsDone() == 0)
end

function OnLanguage()
    FillList()
    ShowGrowth()
    if shownMount then ShowMount(shownMount) end
end

function OnHide() QEND.RideModelShow.HideRideModel() end
