-- The hands of the tours: they do what a player would do, by touching what is on the screen. All of it runs inside a
-- coroutine that goes on once a frame, and what cannot be done is an error with its reason.
local QEND = Native.QEND
local panels, tour = QEND.MainPanelMgr.Instance, QEND.Tour.Instance

-- Seconds that each step may take. They go by the game's frames, of which a busy machine has fewer.
local patience = tour.story and 600 or tour.skills == "" and 30 or 120

local unfolds = 14  -- frames to wait until a new screen has unfolded

local Hands = {}

function Hands.Pause(frames)
    for _ = 1, frames do coroutine.yield() end
end

-- Waits until `done` returns true. Before that it may return what is missing, for the report.
function Hands.Until(what, done)
    local begun, missing = tour:Now(), nil
    while true do
        local answer = done()
        if answer == true then return end
        missing = answer or missing
        if tour:Now() > begun + patience then error(what .. " (" .. (missing or "nothing happens") .. ")", 0) end
        coroutine.yield()
    end
end

function Hands.Part(panel, path)
    local found = panels:IsShow(panel) and panels:GetPanel(panel).transform:Find(path)
    return found and found.gameObject
end

-- Touches the button that ends a scripted scene, if one plays. Returns false when none does.
local touched = 0
function Hands.SkipStory()
    local scenes = QEND.CutSceneManager.Instance
    if scenes.CurID == 0 then return false end
    if tour:Now() > touched + 1 then
        tour:Tap(scenes.m_CacheUI.transform:Find("Skip").gameObject)
        touched = tour:Now()
    end
    return true
end

-- Touches a part of a panel as soon as that is possible. `how` is "Tap" or "Press". A scripted scene that lies over
-- everything ends first.
local function Touch(how, panel, path)
    Hands.Until("nobody can touch " .. panel .. " " .. path, function()
        if Hands.SkipStory() then return "a story plays" end
        local part = Hands.Part(panel, path)
        if not part then return "it is not there" end
        local obstacle = tour[how](tour, part)
        return obstacle == "" or obstacle
    end)
    coroutine.yield()
end

function Hands.Tap(panel, path) Touch("Tap", panel, path) end
function Hands.Press(panel, path) Touch("Press", panel, path) end

function Hands.Type(panel, path, text)
    Hands.Tap(panel, path)
    coroutine.yield()
    tour:Type(("\b"):rep(40) .. text .. "\n")
    coroutine.yield()
end

function Hands.MakeRole(name, job)
    Hands.Type("UIRoleSelect", "Frame/Create/Name", name)
    Hands.Tap("UIRoleSelect", "Frame/Create/Jobs/Content/" .. job)
    Hands.Tap("UIRoleSelect", "Frame/Create/Make")
end

function Hands.UntilInMap(map)
    Hands.Until("map " .. map .. " does not come up", function()
        local player = QEND.CoreEntry.gActorMgr.MainPlayer
        return QEND.MapMgr.Instance:GetCurSceneID() == map and panels:IsShow("UIMain") and IsAlive(player)
            and not Hands.SkipStory()
    end)
end

-- Tells the tour what is on the screen now: the log names it, and a picture may be taken.
function Hands.Show(screen)
    tour:Arrive(screen)
    coroutine.yield()
end

-- Waits for a panel, and then does the same.
function Hands.Arrive(screen, panel)
    Hands.Until(screen .. " does not come up", function() return panels:IsShow(panel) end)
    Hands.Pause(unfolds)
    Hands.Show(screen)
end

function Hands.ArriveInMap(screen, map)
    Hands.UntilInMap(map)
    Hands.Arrive(screen, "UIMain")
end

-- --- In the world

function Hands.Player() return QEND.CoreEntry.gActorMgr.MainPlayer end

-- Asked anew each time: the player's body may be another one at any time.
function Hands.Place() return Hands.Player().transform.position end

function Hands.Distance(from, to) return math.sqrt((from.x - to.x) ^ 2 + (from.z - to.z) ^ 2) end

function Hands.Runs() return Hands.Player().curActorState == QEND.ACTOR_STATE.AS_RUN end

-- Somebody who has left counts as fallen, too: his body may wait for somebody else to use it.
function Hands.HasFallen(actor)
    return not IsAlive(actor) or actor:IsDeath() or not actor.gameObject.activeInHierarchy
end

-- Touches somebody or something in the world, where it can be seen.
function Hands.Touch(object)
    local at = object.transform.position
    for _, height in ipairs {1, 0.5, 1.5} do
        if tour:PressAt({x = at.x, y = at.y + height, z = at.z}) == "" then
            coroutine.yield()
            tour:Release()
            Hands.Pause(3)
            return
        end
    end
end

-- Returns the nearest monster that lives, and how far it is. With `config` only monsters of this kind count.
function Hands.Prey(config)
    local from, nearest, least = Hands.Place(), nil, math.huge
    for _, monster in ipairs(QEND.CoreEntry.gActorMgr:GetAllMonsterActors()) do
        local distance = Hands.Distance(monster.transform.position, from)
        if (not config or monster.ConfigID == config) and not monster:IsDeath() and distance < least then
            nearest, least = monster, distance
        end
    end
    return nearest, least
end

return Hands
