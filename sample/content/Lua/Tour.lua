-- A player's way through all screens of the sample world, taken by the game itself (`./play --tour`). Every step is done
-- by touching what is on the screen; one that cannot be done ends the tour with its reason.
local QEND = Native.QEND
local panels, game, tour = QEND.MainPanelMgr.Instance, QEND.NetLogicGame.Instance, QEND.Tour.Instance

local patience = tour.skills == "" and 20 or 120  -- seconds for each step
local pause = 30     -- frames that a new screen gets to unfold

-- --- What a player does

-- Waits until `done` is true. Meanwhile it may give back what is missing, for the report.
local function Until(what, done)
    local last, missing = os.time() + patience, nil
    while true do
        local answer = done()
        if answer == true then return end
        missing = answer or missing
        if os.time() > last then error(what .. " (" .. (missing or "nothing happens") .. ")", 0) end
        coroutine.yield()
    end
end

local function Part(panel, path)
    local found = panels:IsShow(panel) and panels:GetPanel(panel).transform:Find(path)
    return found and found.gameObject
end

-- `how` is "Tap" or "Press".
local function Touch(how, panel, path)
    Until("nobody can touch " .. panel .. " " .. path, function()
        local part = Part(panel, path)
        if not part then return "it is not there" end
        local obstacle = tour[how](tour, part)
        return obstacle == "" or obstacle
    end)
    coroutine.yield()
end

local function Tap(panel, path) Touch("Tap", panel, path) end

local function Type(panel, path, text)
    Tap(panel, path)
    coroutine.yield()
    tour:Type(("\b"):rep(40) .. text .. "\n")
    coroutine.yield()
end

local function Arrive(screen, panel)
    Until(screen .. " does not come up", function() return panels:IsShow(panel) end)
    for _ = 1, pause do coroutine.yield() end
    tour:Arrive(screen)
    coroutine.yield()
end

local function ArriveInMap(screen, map)
    Until("map " .. map .. " does not come up", function()
        return QEND.MapMgr.Instance:GetCurSceneID() == map
    end)
    Arrive(screen, "UIMain")
end

local function Run(screen)
    local player = QEND.CoreEntry.gActorMgr.MainPlayer.transform
    local from = player.position
    local function Gone() return math.abs(player.position.x - from.x) + math.abs(player.position.z - from.z) end
    Touch("Press", "JoystickPanel", "Static/Stick")
    tour:Move({x = 40, y = 60})
    Until("the stick does not move the player", function() return Gone() > 3 end)
    tour:Arrive(screen)
    coroutine.yield()
    tour:Release()
    Until("the player does not stop", function()
        from = player.position
        coroutine.yield()
        return Gone() == 0
    end)
end

local function MakeRole(name, job)
    Type("UIRoleSelect", "Frame/Create/Name", name)
    Tap("UIRoleSelect", "Frame/Create/Jobs/Content/" .. job)
    Tap("UIRoleSelect", "Frame/Create/Make")
end

-- The nearest monster that lives, and how far it is.
local function Prey()
    local player, nearest, least = QEND.CoreEntry.gActorMgr.MainPlayer.transform.position, nil, math.huge
    for _, monster in ipairs(QEND.CoreEntry.gActorMgr:GetAllMonsterActors()) do
        local at = monster.transform.position
        local distance = math.sqrt((at.x - player.x) ^ 2 + (at.z - player.z) ^ 2)
        if not monster:IsDeath() and distance < least then nearest, least = monster, distance end
    end
    return nearest, least
end

-- Walks to where the monsters are and strikes until the player has learned something from it.
local function Fight(screen)
    local player, data = QEND.CoreEntry.gActorMgr.MainPlayer, QEND.PlayerData.Instance.BaseAttr
    local experience = data.Exp
    player:MoveToPos({x = 52, y = 0, z = 40}, true)
    Until("there are no monsters", function()
        local _, distance = Prey()
        return distance < 8 or "the nearest is " .. distance .. " away"
    end)
    player:StopMove(true)
    local shown = false
    Until("no monster falls", function()
        local prey, distance = Prey()
        if data.Exp ~= experience then return true end
        if prey and distance > 7 then player:MoveToPos(prey.transform.position, true) end
        local attack = Part("UIMain", "Skills/Own/Attack")
        if attack then tour:Tap(attack) end
        if not shown and prey and prey.mBaseAttr.CurHP < prey.mBaseAttr.MaxHP * 0.8 then
            shown = true
            tour:Arrive(screen)
        end
        return "the nearest is " .. distance .. " away"
    end)
end

-- --- The way

local function Way()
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
    Tap("UIRoleSelect", "Frame/Roles/Play")

    ArriveInMap("map 1", 1001)
    Run("a run")
    Fight("a fight")
    Tap("UIMain", "ChatInfoHolder/Bag")
    Arrive("bag", "UIBag")
    Tap("UIBag", "Frame/Grid/container/1")
    Tap("UIBag", "Frame/Details/Split")
    Arrive("an item", "UIBag")
    Tap("UIBag", "Frame/Details/Use")
    Tap("UIBag", "Frame/Sort")
    Tap("UIBag", "Frame/Close")
    game:SendTeleportRequest(0, 1002, 30, 10)
    ArriveInMap("map 2", 1002)
    Tap("UIMain", "FunctionBarHolder/Bag/Setting")
    Arrive("settings", "UISetting")
    Tap("UISetting", "Frame/Rows/Language/2")
    Tap("UISetting", "Frame/Rows/Music/2")
    Tap("UISetting", "Frame/Rows/Picture/3")
    Arrive("settings in English", "UISetting")
    Tap("UISetting", "Frame/WaysOut/ChangeRole")

    Arrive("roles again", "UIRoleSelect")
    Tap("UIRoleSelect", "Frame/Roles/New")
    Arrive("another role", "UIRoleSelect")
    MakeRole("Ben", 4)
    Tap("UIRoleSelect", "Frame/Roles/Play")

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

local steps = {Until = Until, Tap = Tap, Type = Type, Arrive = Arrive, ArriveInMap = ArriveInMap, MakeRole = MakeRole}
local walk = coroutine.create(tour.skills == "" and Way or function() require("Lua/SkillShow")(steps) end)

function Update()
    local ok, failure = coroutine.resume(walk)
    if ok and coroutine.status(walk) ~= "dead" then return end
    self.enabled = false
    tour:End(ok and "" or failure)
end
