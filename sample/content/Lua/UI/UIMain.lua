-- The panel of the world: how the player is and what he owns.
local Chat = require "Lua/Model/Chat"
local Quests = require "Lua/Model/Quests"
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

-- As many of the latest lines as there is room for. The box is as high as they are.
local function ShowChat()
    local most, margin = 104, 16
    local text = ChatLines:GetComponent(QEND.RichText)
    local count = 5
    repeat
        text.text = #Chat.lines > 0 and Chat.Latest(count) or MyLoc.Get("UI.Chat.Hint")
        count = count - 1
    until text.preferredHeight <= most or count == 0
    ChatBox.transform.sizeDelta = {x = 0, y = math.min(text.preferredHeight, most) + margin}
end

-- The quest that the player is at. Its second line leads on with it, the first one into the book.
local function ShowQuest()
    local id, text = next(Quests.list), MyLoc.Get("UI.Quest.AllDone")
    if id then
        local next = Quests.IsDone(id) and MyLoc.Get("UI.Quest.Collect") or Quests.Goal(id)
        text = ("<color=#F3DFA8>%s</color>\n<href param=quest:%d><color=#9FD3F5>%s</color></href>"):format(Quests.Title(id), id, next)
    end
    QuestLines:GetComponent(QEND.RichLable).text = text
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {
    [GameEvent.GE_PLAYER_INFO] = ShowPlayer,
    [GameEvent.GE_PLAYER_HP] = ShowHealth,
    [GameEvent.GE_PLAYER_EXP] = ShowExperience,
    [GameEvent.GE_PLAYER_POWER] = ShowPower,
    [GameEvent.GE_PLAYER_CURRENCY] = ShowMoney,
    [GameEvent.GE_PLAYER_LV] = PraiseLevel,
    [GameEvent.GE_AUTO_FIGHT] = ShowFight,
    [GameEvent.GE_CHAT_MESSAGE] = ShowChat,
    [GameEvent.GE_CC_TaskUpdate] = ShowQuest,
}

function OnLanguage()
    ShowPower()
    ShowFight()
    ShowChat()
    ShowQuest()
end

function Awake()
    Widgets.OnClick(Player, function() panels:ShowDialog("UIRole") end)
    -- A touch beside the links opens the whole chat.
    local followed = false
    ChatLines:GetComponent(QEND.RichText).OnHrefClick:Add(function(link)
        followed = true
        Common.FollowLink(link)
    end)
    QEND.UIEventListener.Get(ChatLines).onPointerClick = function()
        if not followed then panels:ShowDialog("UIChat") end
        followed = false
    end
    QuestLines:GetComponent(QEND.RichLable).OnHrefClick:Add(function(link)
        if link == "" then panels:ShowDialog("UIQuest") else Common.FollowLink(link) end
    end)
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
    ShowChat()
    ShowQuest()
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
