-- A player's way through all screens of the sample world, taken by the game itself (`./play --tour`). Nearly every step
-- is done by touching what is on the screen; a step that can't be done ends the tour with its reason.
local TourActions = require "Lua/TourActions"
local QEND = Native.QEND
local panels, game, tour = QEND.MainPanelMgr.Instance, QEND.NetLogicGame.Instance, QEND.Tour.Instance
local WaitOrFail, FindPart, Tap, Type, MakeRole = TourActions.WaitOrFail, TourActions.FindPart, TourActions.Tap, TourActions.Type, TourActions.MakeRole
local Pause, ReportScreen, ReportPanel, ReportMap = TourActions.Pause, TourActions.ReportScreen, TourActions.ReportPanel, TourActions.ReportMap

-- The server treats him as a tester, who gets everywhere. The screen shows only what every player sees.
QEND.LogMgr.GMSwitch = false

-- Waits until a scripted scene has played for four seconds: a new role sees one before anything else.
local function WatchCutScene(name)
    WaitOrFail("no story begins", function() return QEND.CutSceneManager.Instance.CurID ~= 0 end)
    local startTime = tour:Now()
    WaitOrFail("the story stands still", function() return tour:Now() > startTime + 4 end)
    ReportScreen(name)
end

-- --- In the world

local Player, PlayerPosition, Distance, IsRunning = TourActions.Player, TourActions.PlayerPosition, TourActions.Distance, TourActions.IsRunning
local HasFallen, NearestMonster = TourActions.HasFallen, TourActions.NearestMonster

local function RunWithStick(screen)
    local start = PlayerPosition()
    TourActions.Press("JoystickPanel", "Static/Stick")
    tour:Move({x = 10, y = 60})
    WaitOrFail("the stick does not move the player", function() return Distance(PlayerPosition(), start) > 3 end)
    ReportScreen(screen)
    tour:Release()
    WaitOrFail("the player does not stop", function()
        start = PlayerPosition()
        coroutine.yield()
        return Distance(PlayerPosition(), start) == 0
    end)
end

local function WalkTo(x, z, maxDistance)
    local goal = {x = x, y = 0, z = z}
    WaitOrFail("nobody gets to " .. x .. ", " .. z, function()
        local distance = Distance(PlayerPosition(), goal)
        if distance <= maxDistance then return true end
        if not IsRunning() then Player():MoveToPos(goal, true) end
        return distance .. " to go"
    end)
end

-- Walks into a portal, until the next map comes.
local function GoThroughPortal(x, z, map)
    local goal = {x = x, y = 0, z = z}
    WaitOrFail("the portal does not lead to map " .. map, function()
        if QEND.MapMgr.Instance:GetCurSceneID() == map then return true end
        if IsAlive(Player()) and not IsRunning() then Player():MoveToPos(goal, true) end
    end)
end

local function SkillButton(name) return FindPart("UIMain", "Skills/Own/" .. name) end

local function IsLocked(button) return SkillButton(button).transform:Find("Image_Disable").gameObject.activeSelf end

-- Hits the nearest monster with the plain attack down to 40 % of its health, once with this button, and then with the
-- attack again. If it dies before the button's turn, the next one is begun with the button. Returns where it lies.
local function KillWith(button)
    local prey, isButtonUsed, preyPosition
    local health = 0.4  -- the share of the monster's health at which the button's turn comes
    WaitOrFail("no monster falls by button " .. button, function()
        if isButtonUsed and HasFallen(prey) then return true end
        if HasFallen(Player()) then  -- he is revived and tries once more
            prey, isButtonUsed = nil, false
            local reviveButton = FindPart("UICommonTk", "Frame/Single")
            if reviveButton then tour:Tap(reviveButton) end
            return "he falls himself"
        end
        if not prey or HasFallen(prey) then
            if prey then health = 1 end
            prey, isButtonUsed = NearestMonster(), false
            if not prey then return "there is none" end
            Player():SelectTarget(prey)
        end
        preyPosition = prey.transform.position
        local distance = Distance(preyPosition, PlayerPosition())
        if distance > 6 then
            if not IsRunning() then Player():MoveToPos(preyPosition, true) end
        else
            local isButtonsTurn = prey.mBaseAttr.CurHP <= prey.mBaseAttr.MaxHP * health and not isButtonUsed
            local tappedButton = SkillButton(isButtonsTurn and button or "Attack")
            if tappedButton and tour:Tap(tappedButton) == "" then isButtonUsed = isButtonUsed or isButtonsTurn end
            Pause(6)  -- no finger is faster
        end
        return "the nearest is " .. distance .. " away"
    end)
    return preyPosition
end

local PlayerGold = require("Lua/Model/Shop").PlayerGold

-- Gets the gold that lies where a monster has been defeated, by walking there.
local function PickUpGold(goldBefore, position)
    WalkTo(position.x, position.z, 1)
    WaitOrFail("nobody finds gold", function() return PlayerGold() > goldBefore end)
end

-- Lets the game fight by itself until the player has gained experience.
local function FightByItself()
    local attributes = QEND.PlayerData.Instance.BaseAttr
    local level, experience = attributes.Level, attributes.Exp
    local fighter = QEND.CoreEntry.gAutoAIMgr
    Tap("UIMain", "FunctionBarHolder/Bag/Auto")
    WaitOrFail("nothing falls by itself", function() return attributes.Level ~= level or attributes.Exp ~= experience end)
    if fighter.AutoFight then Tap("UIMain", "FunctionBarHolder/Bag/Auto") end
end

-- Walks up to the boss, and lets the player be defeated, attack by attack.
local function LoseToBoss()
    while not HasFallen(Player()) do
        local healthBefore = Player().mBaseAttr.CurHP
        WaitOrFail("the boss does not strike", function()
            if TourActions.SkipCutScene() then return "a story plays" end
            QEND.CoreEntry.gAutoAIMgr.AutoFight = false
            if HasFallen(Player()) or Player().mBaseAttr.CurHP < healthBefore then return true end
            local boss, distance = NearestMonster()
            if not boss then return "nobody is there" end
            if distance > 4 and not IsRunning() then Player():MoveToPos(boss.transform.position, true) end
            return "he is " .. distance .. " away"
        end)
    end
end

local function Fight()
    WalkTo(45, 18, 2)  -- other players hunt on the other side of the road
    local gold, preyPosition = PlayerGold(), KillWith("Attack")
    ReportScreen("a first fight")
    PickUpGold(gold, preyPosition)
    for button = 1, 2 do KillWith(button) end
    for button = 3, 4 do  -- the last two skills of a mage help, and hurt nobody
        if not IsLocked(button) then Tap("UIMain", "Skills/Own/" .. button) end
    end
    ReportScreen("all buttons")
    FightByItself()
    ReportScreen("a fight by itself")
end

-- Returns the first place on the map's list where a person lives: a portal may need a higher level.
local function FirstVillager()
    local note = QEND.MyLoc.Get("UI.Map.Person")
    for _, row in ipairs(FindPart("UIMap", "Frame/Places/Content"):Children()) do
        if row.transform:Find("Note").gameObject:GetComponent(Native.engine.Text).text:find(note, 1, true) then return row.name end
    end
end

-- Opens the map, and the book of the world.
local function ReadMapAndBook()
    Tap("UIMain", "FunctionBarHolder/Bag/Map")
    ReportPanel("map", "UIMap")
    local start = PlayerPosition()
    Tap("UIMap", "Frame/Places/Content/" .. FirstVillager())
    WaitOrFail("nobody goes where the map leads", function() return Distance(PlayerPosition(), start) > 1 end)
    ReportScreen("a way")
    Tap("UIMap", "Frame/Close")
    require("Lua/Model/QuestRun").End()
    Tap("UIMain", "FunctionBarHolder/Bag/Book")
    ReportPanel("monsters", "UIBook")
    Tap("UIBook", "Frame/Tabs/Things")
    ReportPanel("things", "UIBook")
    Tap("UIBook", "Frame/Tabs/Hints")
    ReportPanel("hints", "UIBook")
    Tap("UIBook", "Frame/Hall")
    ReportPanel("legends", "UIHall")
    Tap("UIHall", "Frame/Close")
    Tap("UIBook", "Frame/Tale")
    ReportPanel("a tale", "UIChapter")
    Tap("UIChapter", "Shade")
    ReportPanel("after the tale", "UIBook")
    Tap("UIBook", "Frame/Close")
end

-- Leaves the monsters, as the player could not read in peace among them.
local function LeaveMonsters()
    WaitOrFail("nobody gets up", function()
        if not HasFallen(Player()) then return true end
        local reviveButton = FindPart("UICommonTk", "Frame/Single")
        if reviveButton then tour:Tap(reviveButton) end
    end)
    game:SendTeleportRequest(0, 1001, 30, 22)
    TourActions.WaitForMap(1001)
end

-- Buys a potion from the herbalist.
local function BuyPotion()
    local herbalist = 3
    WalkTo(25.5, 28, 2)
    WaitOrFail("nobody sells anything", function()
        if panels:IsShow("NPCCommonTkPanel") then return true end
        for _, actor in ipairs(QEND.CoreEntry.gActorMgr:GetAllNPCActors()) do
            if actor.ConfigID == herbalist then TourActions.TouchInWorld(actor) end
        end
        Pause(28)  -- the talk needs a moment to open
    end)
    ReportPanel("a talk", "NPCCommonTkPanel")
    Tap("NPCCommonTkPanel", "Offers/" .. FindPart("NPCCommonTkPanel", "Offers").transform.childCount)
    ReportPanel("a shop", "UIShop")
    local gold = PlayerGold()  -- the gold that he found on the way has come by now
    Tap("UIShop", "Frame/Buttons/1")
    WaitOrFail("nothing is bought", function() return PlayerGold() < gold or "there are still " .. PlayerGold() end)
    ReportScreen("a potion more")
    Tap("UIShop", "Frame/Close")
end

-- Turns the model in a picture with a finger.
local function TurnModel(panel, path)
    TourActions.Press(panel, path)
    for _ = 1, 6 do
        tour:Move({x = 12, y = 0})
        coroutine.yield()
    end
    tour:Release()
end

-- Shows the player from all sides, with his mounts and his lantern.
local function VisitRolePanels()
    Tap("UIMain", "Player")
    ReportPanel("role", "UIRole")
    TurnModel("UIRole", "Frame/Picture")
    ReportScreen("the role from its side")
    Tap("UIRole", "Frame/Mount")
    ReportPanel("mounts", "UIRide")
    Tap("UIRide", "Frame/List/3")
    TurnModel("UIRide", "Frame/Picture")
    ReportScreen("another mount")
    Tap("UIRide", "Frame/Rule")
    ReportPanel("rules", "UIRule")
    Tap("UIRule", "Frame/Close")
    Tap("UIRide", "Frame/Close")
    Tap("UIRole", "Frame/Key")
    ReportPanel("lantern", "UIMagicKey")
    Tap("UIMagicKey", "Frame/Close")
    Tap("UIRole", "Frame/Close")
end

-- Opens the windows that a player uses beside the fight, such as his role, the quests and the chat.
local function VisitWindows()
    Tap("UIMain", "Player")
    ReportPanel("role", "UIRole")
    Tap("UIRole", "Frame/Worn/1")
    ReportPanel("what it wears", "UIItemTip")
    local player = QEND.PlayerData.Instance
    Tap("UIItemTip", "Frame/Actions/Second")
    WaitOrFail("no slot grows", function() return player.EquipMgr:GetEquipPosInfo(0).level == 1 end)
    ReportScreen("a stronger weapon")
    Tap("UIItemTip", "Frame/Close")
    Tap("UIRole", "Frame/Close")
    Tap("UIMain", "FunctionBarHolder/Bag/Grow")
    ReportPanel("what it trains", "UIGrowth")
    Tap("UIGrowth", "Frame/List/container/1/Train")
    WaitOrFail("no mount grows", function() return player.RideData.StarProgress == 1 end)
    ReportScreen("a better mount")
    Tap("UIGrowth", "Frame/Close")
    VisitRolePanels()
    Tap("UIMain", "FunctionBarHolder/Bag/Learn")
    ReportPanel("skills", "UISkill")
    for number, group in pairs {[1] = 3, [5] = 51} do  -- a better form of a skill, and a passive skill
        local skills = QEND.PlayerData.Instance.SkillData
        local skillBefore = skills:GetSkill(group)
        Tap("UISkill", "Frame/List/" .. number .. "/Learn")
        WaitOrFail("nothing is learned", function() return skills:GetSkill(group) ~= skillBefore end)
    end
    ReportPanel("new skills", "UISkill")
    Tap("UISkill", "Frame/Close")
    Tap("UIMain", "FunctionBarHolder/Bag/People")
    ReportPanel("people", "UIPeople")
    Tap("UIPeople", "Frame/List/container/1")
    ReportPanel("somebody", "UIPeople")
    Tap("UIPeople", "Frame/Buttons/3")
    ReportPanel("how he looks", "UIPerson")
    TurnModel("UIPerson", "Frame/Picture")
    Tap("UIPerson", "Frame/Close")
    Tap("UIPeople", "Frame/Close")
    Tap("UIMain", "Quest/Mark")
    ReportPanel("quests", "UIQuest")
    Tap("UIQuest", "Frame/Close")
    -- A tap on a link wouldn't open the chat, so dots stand in place of the lines.
    FindPart("UIMain", "ChatInfoHolder/Chat/Lines"):GetComponent(QEND.RichText).text = "..."
    Pause(2)
    Tap("UIMain", "ChatInfoHolder/Chat/Lines")
    ReportPanel("chat", "UIChat")
    Type("UIChat", "Frame/Words", "Hello")
    Tap("UIChat", "Frame/Say")
    WaitOrFail("nobody hears a word", function()
        return require("Lua/Model/Chat").Latest(9):find("Hello", 1, true) ~= nil
    end)
    Tap("UIChat", "Frame/Close")
end

-- Takes a short look into a dungeon.
local function LookIntoTheMine()
    Tap("UIMain", "FunctionBarHolder/Bag/Dungeons")
    ReportPanel("dungeons", "UIDungeons")
    Tap("UIDungeons", "Frame/Buttons/1")
    ReportMap("a dungeon", 1011)
    Tap("UIMain", "DungeonBar/Bar/Leave")
    Tap("UICommonTk", "Frame/Ok")
    TourActions.WaitForMap(1001)
end

-- Joins other players who already fight the great bear. The panel beside the fight shows who hurts him most.
local function VisitTheBear()
    Tap("UIMain", "FunctionBarHolder/Bag/Activities")
    ReportPanel("what goes on", "UIActivities")
    Tap("UIActivities", "Frame/View/List/2")
    Tap("UIActivities", "Frame/Buttons/1")
    ReportMap("the valley of the bear", 1007)
    WalkTo(30, 15, 2)
    WaitOrFail("nobody hurts him", function() return QEND.ActivityMgr.Instance.worldBossHurts[2] ~= nil end)
    ReportScreen("who hurts him most")
    Tap("UIMain", "ActivityBar/Bar/Leave")
    WaitOrFail("he does not leave", function()
        local okButton = FindPart("UICommonTk", "Frame/Ok")  -- he is asked if he has hurt the bear
        if okButton then tour:Tap(okButton) end
        return QEND.MapMgr.Instance:GetCurSceneID() == 1001
    end)
    TourActions.WaitForMap(1001)
end

-- --- The whole tour

local function WholeTour()
    ReportPanel("login", "LoginPanel")
    Type("LoginPanel", "Frame/SignIn/Name", "tour")
    Tap("LoginPanel", "Frame/SignIn/Enter")
    Tap("LoginPanel", "Frame/Account/Server")
    ReportPanel("servers", "LoginPanel")
    Tap("LoginPanel", "Frame/Servers/List/Content/1")
    ReportPanel("account", "LoginPanel")
    Tap("LoginPanel", "Frame/Account/Play")

    ReportPanel("first role", "UIRoleSelect")
    MakeRole("Anna", 2)
    ReportPanel("roles", "UIRoleSelect")
    Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play")

    WatchCutScene("the opening")
    ReportMap("the village", 1001)
    RunWithStick("a run")
    ReadMapAndBook()
    GoThroughPortal(30, 57.4, 1003)
    ReportMap("the meadow", 1003)
    Fight()
    LeaveMonsters()
    BuyPotion()
    Tap("UIMain", "ChatInfoHolder/Bag")
    ReportPanel("bag", "UIBag")
    Tap("UIBag", "Frame/Grid/container/1")
    Tap("UIBag", "Frame/Details/Split")
    ReportPanel("an item", "UIBag")
    Tap("UIBag", "Frame/Details/Use")
    Tap("UIBag", "Frame/Sort")
    Tap("UIBag", "Frame/Close")
    VisitWindows()
    LookIntoTheMine()
    VisitTheBear()
    game:SendTeleportRequest(0, 1004, 25, 21)
    ReportMap("the boss", 1004)
    LoseToBoss()
    ReportPanel("a defeat", "UICommonTk")
    Tap("UICommonTk", "Frame/Single")
    WaitOrFail("nobody gets up", function() return not HasFallen(Player()) end)
    GoThroughPortal(16, 3, 1001)
    ReportMap("home again", 1001)
    Tap("UIMain", "FunctionBarHolder/Bag/Setting")
    ReportPanel("settings", "UISetting")
    Tap("UISetting", "Frame/Rows/Language/2")
    Tap("UISetting", "Frame/Rows/Music/2")
    Tap("UISetting", "Frame/Rows/Picture/3")
    ReportPanel("settings in English", "UISetting")
    Tap("UISetting", "Frame/WaysOut/ChangeRole")
    Tap("UICommonTk", "Frame/Ok")

    ReportPanel("roles again", "UIRoleSelect")
    Tap("UIRoleSelect", "Frame/PageRoleSelect/New")
    ReportPanel("another role", "UIRoleSelect")
    MakeRole("Ben", 4)
    Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play")

    ReportMap("map of the other role", 1001)
    Tap("UIMain", "FunctionBarHolder/Bag/Setting")
    Tap("UISetting", "Frame/WaysOut/Leave")
    ReportPanel("question", "UICommonTk")
    Tap("UICommonTk", "Frame/Ok")

    ReportPanel("login again", "LoginPanel")
    Type("LoginPanel", "Frame/SignIn/Name", "somebody else")
    Tap("LoginPanel", "Frame/SignIn/Enter")
    Tap("LoginPanel", "Frame/Account/Play")
    ReportPanel("a player without roles", "UIRoleSelect")
    Tap("UIRoleSelect", "Frame/Create/Back")
    ReportPanel("the other account", "LoginPanel")
end

-- Other tours get `TourActions` as an argument.
local otherTour = tour.story and "Lua/StoryTour" or tour.skills ~= "" and "Lua/SkillShow"
local tourRoutine = coroutine.create(otherTour and function() require(otherTour)(TourActions) end or WholeTour)

function Update()
    local ok, failure = coroutine.resume(tourRoutine)
    if ok and coroutine.status(tourRoutine) ~= "dead" then return end
    self.enabled = false
    tour:End(ok and "" or failure)
end
