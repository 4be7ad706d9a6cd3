-- The panel of the world: how the player is and what he owns.
local News = require "Lua/UI/News"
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

local function ShowExperience()
    local level = t_lvup[player.BaseAttr.Level]
    ShowShare(Experience, player.BaseAttr.Exp, level and level.exp or 0)
end

local function ShowPower()
    Widgets.SetText(Power, MyLoc.Format("UI.Main.Power", player.BaseAttr.Power))
end

local function ShowMoney()
    Widgets.SetText(Gold, tostring(player.BindGold + player.UnbindGold))
    Widgets.SetText(Gems, tostring(player:GetBindDiomandCost()))
end

local function ShowFight()
    local fights = QEND.CoreEntry.gAutoAIMgr.AutoFight
    Widgets.SetText(Auto, MyLoc.Get(fights and "UI.Main.StopFight" or "UI.Main.AutoFight"), "Label")
end

local function PraiseLevel()
    Common.ShowTips(MyLoc.Format("UI.Main.NewLevel", player.BaseAttr.Level))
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
    QEND.CommonTools.AddSubChild(self.gameObject, "UI/Prefabs/Main/Goal")
    Widgets.OnClick(Setting, function() panels:ShowDialog("UISetting") end)
    Widgets.OnClick(Items, function() panels:ShowDialog("UIBag") end)
    Widgets.OnClick(Auto, function()
        local fighter = QEND.CoreEntry.gAutoAIMgr
        fighter.Config.Relive = true  -- who fights by himself gets up by himself
        fighter.AutoFight = not fighter.AutoFight
    end)
end

function OnShow()
    for _, show in ipairs {ShowPlayer, ShowHealth, ShowExperience, ShowPower, ShowMoney, ShowFight} do show() end
    -- A change to another panel has closed the joystick with all dialogs.
    local map = t_map[QEND.MapMgr.Instance:GetCurSceneID()]
    local arena = map and map.type == 42  -- there the game itself fights
    if panels:HasPanel("JoystickPanel") and not arena then panels:ShowDialog("JoystickPanel") end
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
