-- The panel of the world: how the player is and what he owns.
local News = require "Lua/UI/News"
local Waves = require "Lua/Waves"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local panels, player = QEND.MainPanelMgr.Instance, QEND.PlayerData.Instance

local function ShowShare(bar, value, most)
    bar:GetComponent(engine.ProgressBar).value = most > 0 and value / most or 0
end

local function ShowPlayer()
    Widgets.SetText(Name, player.Name)
    Widgets.SetText(Level, tostring(player.BaseAttr.Level))
end

local function ShowHealth()
    local now, most = player.BaseAttr.CurHP, player.BaseAttr.MaxHP
    ShowShare(Health, now, most)
    Widgets.SetText(Health, now .. " / " .. most, "Number")
end

-- The bar runs full for each level that he gains while one looks on.
local shownLevel
local function ShowExperience()
    local bar = Experience.transform:Find("Fill").gameObject:GetComponent(QEND.GrowAnimation)
    local level = player.BaseAttr.Level
    local row = t_lvup[level]
    local share = row and row.exp > 0 and player.BaseAttr.Exp / row.exp or 0
    if shownLevel then
        bar:ShowGrowAnimation(share, math.max(0, math.min(level - shownLevel, 3)))
    else
        bar:SetProgress(share)
    end
    shownLevel = level
end

local function ShowPower()
    Widgets.SetText(Power, MyLoc.Format("UI.Main.Power", player.BaseAttr.Power))
end

-- After an event the numbers run to their new values.
local function ShowMoney(event)
    for holder, amount in pairs {[Gold] = player.BindGold + player.UnbindGold, [Gems] = player:GetBindDiomandCost()} do
        holder:GetComponent(QEND.NumberScroll):SetValue(amount, event ~= nil)
    end
end

local function ShowFight()
    local fights = QEND.CoreEntry.gAutoAIMgr.AutoFight
    Widgets.SetText(Auto, MyLoc.Get(fights and "UI.Main.StopFight" or "UI.Main.AutoFight"), "Label")
end

-- The old level rolls to the new one.
local hidesLevel
local function PraiseLevel(_, parameter)
    local level, number = player.BaseAttr.Level, LevelUp.transform:Find("Number")
    LevelUp:SetActive(false)
    LevelUp:SetActive(true)
    for place = 0, 2 do number:Find(tostring(place)).gameObject:SetActive(level >= 10 ^ place) end
    number.gameObject:GetComponent(QEND.JumpingNumberTextComponent):Change(parameter.intParameter, level)
    if hidesLevel then hidesLevel:Cancel() end
    hidesLevel = Widgets.After(LevelUp, 3, function() LevelUp:SetActive(false) end)
end

local Hear, Deafen = Widgets.Listen {
    [GameEvent.GE_PLAYER_INFO] = ShowPlayer,
    [GameEvent.GE_PLAYER_HP] = ShowHealth,
    [GameEvent.GE_PLAYER_EXP] = ShowExperience,
    [GameEvent.GE_PLAYER_POWER] = ShowPower,
    [GameEvent.GE_PLAYER_CURRENCY] = ShowMoney,
    [GameEvent.GE_PLAYER_LV] = PraiseLevel,
    [GameEvent.GE_AUTO_FIGHT] = ShowFight,
}

local HearNews, DeafenNews = News.Open(NewsLines)

function OnRegisterEvent()
    Hear()
    HearNews()
end

function OnRemoveEvent()
    Deafen()
    DeafenNews()
end

function OnLanguage()
    ShowPower()
    ShowFight()
end

function Awake()
    Widgets.OnClick(Setting, function() panels:ShowDialog("UISetting") end)
    Widgets.OnClick(Items, function() panels:ShowDialog("UIBag") end)
    Widgets.OnClick(Auto, function()
        local fighter = QEND.CoreEntry.gAutoAIMgr
        fighter.Config.Relive = true  -- who fights by himself gets up by himself
        fighter.AutoFight = not fighter.AutoFight
    end)
end

function OnShow()
    shownLevel = nil
    LevelUp:SetActive(false)
    for _, show in ipairs {ShowPlayer, ShowHealth, ShowExperience, ShowPower, ShowMoney, ShowFight} do show() end
    -- A change to another panel has closed the joystick with all dialogs.
    local id = QEND.MapMgr.Instance:GetCurSceneID()
    local map = t_map[id]
    local arena = map and map.type == 42  -- there the game itself fights
    if panels:HasPanel("JoystickPanel") and not arena then panels:ShowDialog("JoystickPanel") end
    Waves.Lead(id)
end

local walks = false

-- At a desktop, keys move the player and the camera.
function Update()
    if not self.IsShown then return end
    panels:UpdateCameraControl()
    -- Nobody walks under an open dialog.
    local free = panels:GetTopUI() == self
    if free then
        panels:UpdateMainPlayerPos()
    elseif walks then
        QEND.CoreEntry.gActorMgr.MainPlayer:PlayerStopMove()
    end
    walks = free
end
