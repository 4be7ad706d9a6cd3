-- A player's way through all screens of the sample world, taken by the game itself (`./play --tour`). Nearly every step
-- is done by touching what is on the screen; a step that can't be done ends the tour with its reason.
local TourActions = require "Lua/TourActions"
local QEND = Native.QEND
local panels, game, tour = QEND.MainPanelMgr.Instance, QEND.NetLogicGame.Instance, QEND.Tour.Instance
local WaitOrFail, Part, Tap, Type, MakeRole = TourActions.WaitOrFail, TourActions.Part, TourActions.Tap, TourActions.Type, TourActions.MakeRole
local Pause, ReportScreen, Arrive, ArriveInMap = TourActions.Pause, TourActions.ReportScreen, TourActions.Arrive, TourActions.ArriveInMap

-- The server treats him as a tester, who gets everywhere. The screen shows only what every player sees.
QEND.LogMgr.GMSwitch = false

-- Waits until a scripted scene has played for four seconds: a new role sees one before anything else.
local function Watch(story)
    WaitOrFail("no story begins", function() return QEND.CutSceneManager.Instance.CurID ~= 0 end)
    local begins = tour:Now()
    WaitOrFail("the story stands still", function() return tour:Now() > begins + 4 end)
    ReportScreen(story)
end

-- --- In the world

local Player, PlayerPosition, Distance, IsRunning = TourActions.Player, TourActions.PlayerPosition, TourActions.Distance, TourActions.IsRunning
local HasFallen, NearestMonster = TourActions.HasFallen, TourActions.NearestMonster

local function RunWithStick(screen)
    local from = PlayerPosition()
    TourActions.Press("JoystickPanel", "Static/Stick")
    tour:Move({x = 10, y = 60})
    WaitOrFail("the stick does not move the player", function() return Distance(PlayerPosition(), from) > 3 end)
    ReportScreen(screen)
    tour:Release()
    WaitOrFail("the player does not stop", function()
        from = PlayerPosition()
        coroutine.yield()
        return Distance(PlayerPosition(), from) == 0
    end)
end

local function WalkTo(x, z, near)
    local goal = {x = x, y = 0, z = z}
    WaitOrFail("nobody gets to " .. x .. ", " .. z, function()
        local distance = Distance(PlayerPosition(), goal)
        if distance <= near then return true end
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

local function Button(name) return Part("UIMain", "Skills/Own/" .. name) end

local function IsLocked(button) return Button(button).transform:Find("Image_Disable").gameObject.activeSelf end

-- Hits the nearest monster with the plain attack down to 40 % of its health, once with this button, and then with the
-- attack again. If it dies before the button's turn, the next one is begun with the button. Returns where it lies.
local function KillWith(button)
    local prey, used, at
    local health = 0.4  -- the share of the monster's health at which the button's turn comes
    WaitOrFail("no monster falls by button " .. button, function()
        if used and HasFallen(prey) then return true end
        if HasFallen(Player()) then  -- he is revived and tries once more
            prey, used = nil, false
            local up = Part("UICommonTk", "Frame/Single")
            if up then tour:Tap(up) end
            return "he falls himself"
        end
        if not prey or HasFallen(prey) then
            if prey then health = 1 end
            prey, used = NearestMonster(), false
            if not prey then return "there is none" end
            Player():SelectTarget(prey)
        end
        at = prey.transform.position
        local distance = Distance(at, PlayerPosition())
        if distance > 6 then
            if not IsRunning() then Player():MoveToPos(at, true) end
        else
            local turn = prey.mBaseAttr.CurHP <= prey.mBaseAttr.MaxHP * health and not used
            local touched = Button(turn and button or "Attack")
            if touched and tour:Tap(touched) == "" then used = used or turn end
            Pause(6)  -- no finger is faster
        end
        return "the nearest is " .. distance .. " away"
    end)
    return at
end

local PlayerGold = require("Lua/Model/Shop").PlayerGold

-- Gets the gold that lies where a monster has been defeated, by walking there.
local function Loot(gold, at)
    WalkTo(at.x, at.z, 1)
    WaitOrFail("nobody finds gold", function() return PlayerGold() > gold end)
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
        local life = Player().mBaseAttr.CurHP
        WaitOrFail("the boss does not strike", function()
            if TourActions.SkipCutScene() then return "a story plays" end
            QEND.CoreEntry.gAutoAIMgr.AutoFight = false
            if HasFallen(Player()) or Player().mBaseAttr.CurHP < life then return true end
            local boss, distance = NearestMonster()
            if not boss then return "nobody is there" end
            if distance > 4 and not IsRunning() then Player():MoveToPos(boss.transform.position, true) end
            return "he is " .. distance .. " away"
        end)
    end
end

local function Fight()
    WalkTo(45, 18, 2)  -- other players hunt on the other side of the road
    local gold, at = PlayerGold(), KillWith("Attack")
    ReportScreen("a first fight")
    Loot(gold, at)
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
    for _, row in ipairs(Part("UIMap", "Frame/Places/Content"):Children()) do
        if row.transform:Find("Note").gameObject:GetComponent(Native.engine.Text).text:find(note, 1, true) then return row.name end
    end
end

-- Opens the map, and the book of the world.
local function ReadMapAndBook()
    Tap("UIMain", "FunctionBarHolder/Bag/Map")
    Arrive("map", "UIMap")
    local from = PlayerPosition()
    Tap("UIMap", "Frame/Places/Content/" .. FirstVillager())
    WaitOrFail("nobody goes where the map leads", function() return Distance(PlayerPosition(), from) > 1 end)
    ReportScreen("a way")
    Tap("UIMap", "Frame/Close")
    require("Lua/Model/QuestRun").End()
    Tap("UIMain", "FunctionBarHolder/Bag/Book")
    Arrive("monsters", "UIBook")
    Tap("UIBook", "Frame/Tabs/Things")
    Arrive("things", "UIBook")
    Tap("UIBook", "Frame/Tabs/Hints")
    Arrive("hints", "UIBook")
    Tap("UIBook", "Frame/Hall")
    Arrive("legends", "UIHall")
    Tap("UIHall", "Frame/Close")
    Tap("UIBook", "Frame/Tale")
    Arrive("a tale", "UIChapter")
    Tap("UIChapter", "Shade")
    Arrive("after the tale", "UIMain")
end

-- Leaves the monsters, as the player could not read in peace among them.
local function LeaveMonsters()
    WaitOrFail("nobody gets up", function()
        if not HasFallen(Player()) then return true end
        local up = Part("UICommonTk", "Frame/Single")
        if up then tour:Tap(up) end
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
            if actor.ConfigID == herbalist then TourActions.Touch(actor) end
        end
        Pause(28)  -- the talk needs a moment to open
    end)
    Arrive("a talk", "NPCCommonTkPanel")
    Tap("NPCCommonTkPanel", "Offers/" .. Part("NPCCommonTkPanel", "Offers").transform.childCount)
    Arrive("a shop", "UIShop")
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
    Arrive("role", "UIRole")
    TurnModel("UIRole", "Frame/Picture")
    ReportScreen("the role from its side")
    Tap("UIRole", "Frame/Mount")
    Arrive("mounts", "UIRide")
    Tap("UIRide", "Frame/List/3")
    TurnModel("UIRide", "Frame/Picture")
    ReportScreen("another mount")
    Tap("UIRide", "Frame/Rule")
    Arrive("rules", "UIRule")
    Tap("UIRule", "Frame/Close")
    Tap("UIRide", "Frame/Close")
    Tap("UIRole", "Frame/Key")
    Arrive("lantern", "UIMagicKey")
    Tap("UIMagicKey", "Frame/Close")
    Tap("UIRole", "Frame/Close")
end

-- Opens the windows that a player uses beside the fight, such as his role, the quests and the chat.
local function LookAround()
    Tap("UIMain", "Player")
    Arrive("role", "UIRole")
    Tap("UIRole", "Frame/Worn/1")
    Arrive("what it wears", "UIItemTip")
    local player = QEND.PlayerData.Instance
    Tap("UIItemTip", "Frame/Actions/Second")
    WaitOrFail("no slot grows", function() return player.EquipMgr:GetEquipPosInfo(0).level == 1 end)
    ReportScreen("a stronger weapon")
    Tap("UIItemTip", "Frame/Close")
    Tap("UIRole", "Frame/Close")
    Tap("UIMain", "FunctionBarHolder/Bag/Grow")
    Arrive("what it trains", "UIGrowth")
    Tap("UIGrowth", "Frame/List/container/1/Train")
    WaitOrFail("no mount grows", function() return player.RideData.StarProgress == 1 end)
    ReportScreen("a better mount")
    Tap("UIGrowth", "Frame/Close")
    VisitRolePanels()
    Tap("UIMain", "FunctionBarHolder/Bag/Learn")
    Arrive("skills", "UISkill")
    for place, group in pairs {[1] = 3, [5] = 51} do  -- a better form of a skill, and a passive skill
        local skills = QEND.PlayerData.Instance.SkillData
        local before = skills:GetSkill(group)
        Tap("UISkill", "Frame/List/" .. place .. "/Learn")
        WaitOrFail("nothing is learned", function() return skills:GetSkill(group) ~= before end)
    end
    Arrive("new skills", "UISkill")
    Tap("UISkill", "Frame/Close")
    Tap("UIMain", "FunctionBarHolder/Bag/People")
    Arrive("people", "UIPeople")
    Tap("UIPeople", "Frame/List/container/1")
    Arrive("somebody", "UIPeople")
    Tap("UIPeople", "Frame/Buttons/3")
    Arrive("how he looks", "UIPerson")
    TurnModel("UIPerson", "Frame/Picture")
    Tap("UIPerson", "Frame/Close")
    Tap("UIPeople", "Frame/Close")
    Tap("UIMain", "Quest/Mark")
    Arrive("quests", "UIQuest")
    Tap("UIQuest", "Frame/Close")
    -- A tap on a link wouldn't open the chat, so dots stand in place of the lines.
    Part("UIMain", "ChatInfoHolder/Chat/Lines"):GetComponent(QEND.RichText).text = "..."
    Pause(2)
    Tap("UIMain", "ChatInfoHolder/Chat/Lines")
    Arrive("chat", "UIChat")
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
    Arrive("dungeons", "UIDungeons")
    Tap("UIDungeons", "Frame/Buttons/1")
    ArriveInMap("a dungeon", 1011)
    Tap("UIMain", "DungeonBar/Bar/Leave")
    Tap("UICommonTk", "Frame/Ok")
    TourActions.WaitForMap(1001)
end

-- Joins other players who already fight the great bear. The panel beside the fight shows who hurts him most.
local function VisitTheBear()
    Tap("UIMain", "FunctionBarHolder/Bag/Activities")
    Arrive("what goes on", "UIActivities")
    Tap("UIActivities", "Frame/View/List/2")
    Tap("UIActivities", "Frame/Buttons/1")
    ArriveInMap("the valley of the bear", 1007)
    WalkTo(30, 15, 2)
    WaitOrFail("nobody hurts him", function() return QEND.ActivityMgr.Instance.worldBossHurts[2] ~= nil end)
    ReportScreen("who hurts him most")
    Tap("UIMain", "ActivityBar/Bar/Leave")
    TourActions.WaitForMap(1001)
end

-- --- The whole tour

local function WholeTour()
    Arrive("login", "LoginPanel")
    Type("LoginPanel", "Frame/SignIn/Name", "tour")
    Tap("LoginPanel", "Frame/SignIn/Enter")
    Tap("LoginPanel", "Frame/Account/Server")
    Arrive("servers", "LoginPanel")
    Tap("LoginPanel", "Frame/Servers/List/Content/1")
    Arrive("account", "LoginPanel")
    Tap("LoginPanel", "Frame/Account/Play")

    Arrive("first role", "UIRoleSelect")
    MakeRole("Anna", 2)
    Arrive("roles", "UIRoleSelect")
    Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play")

    Watch("the opening")
    ArriveInMap("the village", 1001)
    RunWithStick("a run")
    ReadMapAndBook()
    GoThroughPortal(30, 57.4, 1003)
    ArriveInMap("the meadow", 1003)
    Fight()
    LeaveMonsters()
    BuyPotion()
    Tap("UIMain", "ChatInfoHolder/Bag")
    Arrive("bag", "UIBag")
    Tap("UIBag", "Frame/Grid/container/1")
    Tap("UIBag", "Frame/Details/Split")
    Arrive("an item", "UIBag")
    Tap("UIBag", "Frame/Details/Use")
    Tap("UIBag", "Frame/Sort")
    Tap("UIBag", "Frame/Close")
    LookAround()
    LookIntoTheMine()
    VisitTheBear()
    game:SendTeleportRequest(0, 1004, 25, 21)
    ArriveInMap("the boss", 1004)
    LoseToBoss()
    Arrive("a defeat", "UICommonTk")
    Tap("UICommonTk", "Frame/Single")
    WaitOrFail("nobody gets up", function() return not HasFallen(Player()) end)
    GoThroughPortal(16, 3, 1001)
    ArriveInMap("home again", 1001)
    Tap("UIMain", "FunctionBarHolder/Bag/Setting")
    Arrive("settings", "UISetting")
    Tap("UISetting", "Frame/Rows/Language/2")
    Tap("UISetting", "Frame/Rows/Music/2")
    Tap("UISetting", "Frame/Rows/Picture/3")
    Arrive("settings in English", "UISetting")
    Tap("UISetting", "Frame/WaysOut/ChangeRole")
    Tap("UICommonTk", "Frame/Ok")

    Arrive("roles again", "UIRoleSelect")
    Tap("UIRoleSelect", "Frame/PageRoleSelect/New")
    Arrive("another role", "UIRoleSelect")
    MakeRole("Ben", 4)
    Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play")

    ArriveInMap("map of the other role", 1001)
    Tap("UIMain", "FunctionBarHolder/Bag/Setting")
    Tap("UISetting", "Frame/WaysOut/Leave")
    Arrive("question", "UICommonTk")
    Tap("UICommonTk", "Frame/Ok")

    Arrive("login again", "LoginPanel")
    Type("LoginPanel", "Frame/SignIn/Name", "somebody else")
    Tap("LoginPanel", "Frame/SignIn/Enter")
    Tap("LoginPanel", "Frame/Account/Play")
    Arrive("a player without roles", "UIRoleSelect")
    Tap("UIRoleSelect", "Frame/Create/Back")
    Arrive("the other account", "LoginPanel")
end

-- Other tours get `TourActions` as an argument.
local other = tour.story and "Lua/StoryTour" or tour.skills ~= "" and "Lua/SkillShow"
local tourRoutine = coroutine.create(other and function() require(other)(TourActions) end or WholeTour)

function Update()
    local ok, failure = coroutine.resume(tourRoutine)
    if ok and coroutine.status(tourRoutine) ~= "dead" then return end
    self.enabled = false
    tour:End(ok and "" or failure)
end
