-- The panel that is open while the player is in the world: his health, level and money, the quests, the chat, and the
-- buttons for the other panels.
--
-- Some scripts have another name here than elsewhere, as objects of the panel are called Activities, Day and Dungeons.
local Chat = require "Lua/Model/Chat"
local ActivityModel = require "Lua/Model/Activities"
local Equipment = require "Lua/UI/Equipment"
local Faces = require "Lua/UI/Faces"
local Growth = require "Lua/Model/Growth"
local Guide = require "Lua/UI/Guide"
local Questions = require "Lua/Model/Questions"
local QuestList = require "Lua/UI/QuestList"
local QuestRun = require "Lua/Model/QuestRun"
local Remedy = require "Lua/UI/Remedy"
local DungeonModel = require "Lua/Model/Dungeons"
local Shop = require "Lua/Model/Shop"
local Skills = require "Lua/Model/Skills"
local DayModel = require "Lua/Model/Day"
local Waves = require "Lua/Waves"
require "Lua/Sparks"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local panels, player = QEND.MainPanelMgr.Instance, QEND.PlayerData.Instance

local function FillBar(bar, value, max)
    bar:GetComponent(engine.ProgressBar).value = max > 0 and value / max or 0
end

local function ShowPlayer()
    Widgets.SetText(Name, player.Name)
    Widgets.SetText(Level, tostring(player.BaseAttr.Level))
    if player.Job > 0 then Faces.Show(Face, Faces.PlayerFace()) end
end

-- Moves the bar's trail to the new health: what the player has just lost stays visible for a moment.
local trailTween
local function TrailHealth(share)
    local trail = Widgets.Part(Health, "Trail"):GetComponent(engine.Image)
    local function Show(value) trail.fillAmount = value end
    if IsAlive(trailTween) then
        trailTween:BeginTweenFloat(0.5, trail.fillAmount, share, Show, nil, false)
    else
        trailTween = QEND.TweenFloat.Begin(Health, 0.5, trail.fillAmount, share, Show, nil, false)
    end
end

-- Warns the player when his health is low, without numbers that he has to read: the edge of the screen turns red, and
-- his health beats.
local function ShowLowHealth(share)
    Danger:SetActive(share > 0 and share < 0.3)
    if not Danger.activeSelf then Health.transform:Find("Number").localScale = {x = 1, y = 1, z = 1} end
end

local function ShowHealth()
    local health, maxHealth = player.BaseAttr.CurHP, player.BaseAttr.MaxHP
    FillBar(Health, health, maxHealth)
    TrailHealth(maxHealth > 0 and health / maxHealth or 0)
    ShowLowHealth(maxHealth > 0 and health / maxHealth or 0)
    Widgets.SetText(Health, health .. " / " .. maxHealth, "Number")
end

-- Shows the player's experience. The bar runs full for each level that he gains while the panel is open, and stays full
-- on the highest level.
local shownLevel
local function ShowExperience()
    local bar = Widgets.Part(Experience, "Fill"):GetComponent(QEND.GrowAnimation)
    local level = player.BaseAttr.Level
    local row = t_lvup[level]
    local share = row and (t_lvup[level + 1] and player.BaseAttr.Exp / row.exp or 1) or 0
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

-- Shows gold and gems. After an event the numbers run to their new values, and the picture of an amount that has grown
-- leaps.
local function ShowMoney(event)
    for holder, amount in pairs {[Gold] = Shop.PlayerGold(), [Gems] = player:GetBindDiomandCost()} do
        local number = holder:GetComponent(QEND.NumberScroll)
        if event and amount > number.Value then
            holder.transform.parent:Find("Icon").gameObject:GetComponent(QEND.ScaleAni):Play()
        end
        number:SetValue(amount, event ~= nil)
    end
end

local autoFighter = QEND.CoreEntry.gAutoAIMgr

local function ShowAutoFight()
    local isFighting = autoFighter.AutoFight
    Widgets.SetText(Auto, MyLoc.Get(isFighting and "UI.Main.StopFight" or "UI.Main.AutoFight"), "Label")
    Widgets.Part(Auto, "Gleam"):SetActive(isFighting)
end

-- A player who is attacked while he stands still defends himself automatically: so he is told why.
local function OnAutoFightChanged()
    ShowAutoFight()
    if autoFighter.StrikesBack then Common.ShowTips(MyLoc.Get("UI.Main.StrikesBack")) end
end

-- Shows the new level for three seconds. The old number rolls to the new one.
local hideLevelTimer
local function ShowLevelUp(_, parameter)
    local level, number = player.BaseAttr.Level, LevelUp.transform:Find("Number")
    LevelUp:SetActive(false)
    LevelUp:SetActive(true)
    for digit = 0, 2 do number:Find(tostring(digit)).gameObject:SetActive(level >= 10 ^ digit) end
    number.gameObject:GetComponent(QEND.JumpingNumberTextComponent):Change(parameter.intParameter, level)
    if hideLevelTimer then hideLevelTimer:Cancel() end
    hideLevelTimer = Widgets.After(LevelUp, 3, function() LevelUp:SetActive(false) end)
end

local fittingLines = 5  -- how many lines of the chat had room last time: the next search begins with one more

-- Shows as many of the latest lines as there is room for. The box is as high as they are.
local function ShowChat()
    local maxHeight, margin = 104, 16
    local text = ChatLines:GetComponent(QEND.RichText)
    local lineCount = math.min(fittingLines + 1, 5)
    repeat
        local lines = Chat.Latest(lineCount)
        text.text = lines ~= "" and lines or MyLoc.Get("UI.Chat.Hint")
        fittingLines = lineCount
        lineCount = lineCount - 1
    until text.preferredHeight <= maxHeight or lineCount == 0
    ChatBox.transform.sizeDelta = {x = 0, y = math.min(text.preferredHeight, maxHeight) + margin}
end

local function ShowQuests() QuestList.Show(QuestLines, QuestMark) end

-- The buttons that have a dot when something behind them waits for the player, with the functions that return whether
-- it does.
local newsChecks = {
    [People] = function()
        for _, tab in ipairs(require "Lua/UI/People/Tabs") do
            if tab.HasNews and tab.HasNews() then return true end
        end
        return false
    end,
    [Items] = Equipment.HasBetterInBag,
    [Grow] = Growth.HasAnyFreeStep,
    [Learn] = Skills.CanLearnAny,
    [Day] = function() return DayModel.OpenableChest() ~= nil end,
    [Dungeons] = function() return DungeonModel.OpenableChest() ~= nil end,
    [Activities] = function() return ActivityModel.FindWithTreasures() ~= nil end,
}
local function ShowNewsDots()
    for button, hasNews in pairs(newsChecks) do Widgets.Part(button, "News"):SetActive(hasNews()) end
end

-- Shows a new player the next button to touch.
local function ShowGuide() Guide.Show(self, Pointer) end

-- Goes on with what the player does by himself, and shows what no event reports.
local tickTimer, tickCount = nil, 0
local function Tick()
    local seconds = 0.25
    tickTimer = Widgets.After(QuestMark, seconds, Tick)
    QuestRun.Tick(seconds)
    Waves.LeadOn()
    Questions.ShowNext()
    if QuestList.IsStale() then ShowQuests() end
    Remedy.Show(Healing)
    tickCount = (tickCount + 1) % 4
    if tickCount ~= 0 then return end
    ShowNewsDots()
    ShowGuide()  -- the window may have another shape
end

-- Shows on the testers' button: frames a second, how long the server takes to answer, and the phone's battery.
local function ShowTestFigures(_, parameter)
    local isKnown, battery = pcall(QEND.DeviceUtil.GetBatteryLevel)
    Widgets.SetText(Testers, ("GM  %.0f fps  %d ms  %s%%"):format(
        parameter.floatParameter, QEND.DeviceUtil.GetNetDelay(), isKnown and battery or "?"))
end

local listeners = {
    [GameEvent.GE_FPS] = ShowTestFigures,
    [GameEvent.GE_UI_GUIDE_ENABLE_CHANGE] = ShowGuide,
    [GameEvent.GE_UI_GUIDE_CLICK] = function(_, parameter)
        Guide.MarkLearned(parameter.stringParameter)
        ShowGuide()
    end,
    [GameEvent.GE_EU_ONPROCESSING_SKILLBUTTON] = function(_, parameter)  -- a key does the same as the button
        if parameter.intParameter ~= 1 then return end
        Guide.MarkLearned("Attack")
        ShowGuide()
    end,
    [GameEvent.GE_PLAYER_INFO] = ShowPlayer,
    [GameEvent.GE_PLAYER_HP] = ShowHealth,
    [GameEvent.GE_PLAYER_EXP] = ShowExperience,
    [GameEvent.GE_PLAYER_POWER] = ShowPower,
    [GameEvent.GE_PLAYER_CURRENCY] = ShowMoney,
    [GameEvent.GE_PLAYER_LV] = ShowLevelUp,
    [GameEvent.GE_AUTO_FIGHT] = OnAutoFightChanged,
}
for _, event in ipairs {GameEvent.GE_CC_TaskUpdate, GameEvent.GE_CC_OtherQuestUpdate,
                        GameEvent.GE_CC_DailyActivyTaskUpdate} do
    listeners[event] = function()
        ShowQuests()
        ShowGuide()  -- its words stand below the quests
    end
end
local ShowChatSoon = Widgets.Throttle(ChatBox, ShowChat)
for _, event in ipairs(Chat.events) do listeners[event] = ShowChatSoon end
OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions(listeners)

function OnLanguage()
    ShowPower()
    ShowAutoFight()
    ShowChat()
    ShowQuests()
    ShowGuide()
end

function Awake()
    local dangerImage, healthNumber = Danger:GetComponent(engine.Image), Health.transform:Find("Number")
    Danger:GetComponent(QEND.TweenAttr).fnAttr = function(alpha) dangerImage.alpha = alpha end
    Danger:GetComponent(QEND.TweenAttr2).fnAttr = function(size) healthNumber.localScale = {x = size, y = size, z = 1} end
    Widgets.OpenOnClick(Player, "UIRole")
    -- A touch beside the links opens the whole chat.
    local isLinkFollowed = false
    ChatLines:GetComponent(QEND.RichText).OnHrefClick:Add(function(link)
        isLinkFollowed = true
        Common.FollowLink(link)
    end)
    QEND.UIEventListener.Get(ChatLines).onPointerClick = function()
        if not isLinkFollowed then
            local chat, latest = panels:ShowDialog("UIChat"):GetEnvTable(), Chat.LatestPlayerLine()
            if latest then chat.Answer(latest) end
        end
        isLinkFollowed = false
    end
    Widgets.OnClick(Widgets.Part(Pointer, "Bubble"), Guide.PressPointed)
    Widgets.OpenOnClick(QuestMark, "UIQuest")
    Widgets.OpenOnClick(Day, "UIDay")
    Widgets.OpenOnClick(Dungeons, "UIDungeons")
    Widgets.OpenOnClick(Activities, "UIActivities")
    Widgets.OpenOnClick(Setting, "UISetting")
    Widgets.OnClick(Healing, Remedy.Eat)
    Widgets.OpenOnClick(Items, "UIBag")
    Widgets.OpenOnClick(Learn, "UISkill")
    Widgets.OpenOnClick(Grow, "UIGrowth")
    Widgets.OpenOnClick(People, "UIPeople")
    Widgets.OpenOnClick(Map, "UIMap")
    Widgets.OpenOnClick(Book, "UIBook")
    Widgets.OnClick(Auto, function()
        local wasFighting = autoFighter.AutoFight
        QuestRun.StopPlayer()
        autoFighter.AutoFight = not wasFighting
    end)
end

-- In the automatic fight the player is revived automatically, unless he has chosen otherwise, and goes where monsters
-- are left.
local function PrepareFight()
    local AutoAI = QEND.AutoAI
    if not QEND.RoleUtility.HasKey(AutoAI.AutoAIConfig.KEY_RELIVE) then autoFighter.Config.Relive = true end
    AutoAI.AutoAIFindTarget.WildQuery = true
    -- Names on the ground and the numbers of a fight stay behind all panels; both come with the first map.
    local modules = QEND.ModuleServer.MS
    if not modules.GDropTextMgr then return end
    for _, root in ipairs {modules.GDropTextMgr.DropTextRoot, modules.GFlyTextMgr.FlyTextRoot} do
        root.gameObject:GetComponent(engine.Canvas).sortingOrder = 9
    end
end

function OnShow()
    PrepareFight()
    if tickTimer then tickTimer:Cancel() end
    Tick()
    shownLevel = nil
    LevelUp:SetActive(false)
    for _, show in ipairs {ShowPlayer, ShowHealth, ShowExperience, ShowPower, ShowMoney, ShowAutoFight, ShowChat, ShowQuests, ShowGuide, ShowNewsDots} do
        show()
    end
    -- A change to another panel has closed the joystick with all dialogs.
    local id = QEND.MapMgr.Instance:GetCurSceneID()
    local map = t_map[id]
    local isArena = map and map.type == 42  -- in the arena the game itself fights
    if panels:HasPanel("JoystickPanel") and not isArena then panels:ShowDialog("JoystickPanel") end
    Waves.Lead(id)
end

-- At a desktop, keys move the player and the camera.
function Update()
    if not self.IsShown then return end
    panels:UpdateCameraControl()
    panels:UpdateMainPlayerPos()
end
