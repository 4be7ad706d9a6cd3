-- The actions of the tours: they do what a player would do, by touching what is on the screen. All of it runs inside a
-- coroutine that goes on once a frame, and what cannot be done is an error with its reason.
local QEND = Native.QEND
local panels, tour = QEND.MainPanelMgr.Instance, QEND.Tour.Instance

-- Seconds that each step may take. They go by the game's frames, of which a busy machine has fewer.
local timeout = tour.story and 600 or tour.skills == "" and 30 or 120

local unfoldFrames = 14  -- frames to wait until a new screen has unfolded

local TourActions = {}

function TourActions.Pause(frames)
    for _ = 1, frames do coroutine.yield() end
end

-- Waits until `done` returns true. Before that it may return what is missing, for the report.
function TourActions.WaitOrFail(failure, done)
    local startTime, missing = tour:Now(), nil
    while true do
        local answer = done()
        if answer == true then return end
        missing = answer or missing
        if tour:Now() > startTime + timeout then error(failure .. " (" .. (missing or "nothing happens") .. ")", 0) end
        coroutine.yield()
    end
end

-- Returns a part of a panel; nil or false while the panel is closed or has no such part.
function TourActions.FindPart(panel, path)
    local found = panels:IsShow(panel) and panels:GetPanel(panel).transform:Find(path)
    return found and found.gameObject
end

-- Touches the button that ends a scripted scene, if one plays. Returns false when none does.
local skippedAt = 0
function TourActions.SkipCutScene()
    local scenes = QEND.CutSceneManager.Instance
    if scenes.CurID == 0 then return false end
    if tour:Now() > skippedAt + 1 then
        tour:Tap(scenes.m_CacheUI.transform:Find("Skip").gameObject)
        skippedAt = tour:Now()
    end
    return true
end

-- Touches a part of a panel as soon as that is possible. `action` is "Tap" or "Press". A scripted scene that lies over
-- everything ends first.
local function TouchPart(action, panel, path)
    TourActions.WaitOrFail("nobody can touch " .. panel .. " " .. path, function()
        if TourActions.SkipCutScene() then return "a story plays" end
        local part = TourActions.FindPart(panel, path)
        if not part then return "it is not there" end
        local obstacle = tour[action](tour, part)
        return obstacle == "" or obstacle
    end)
    coroutine.yield()
end

function TourActions.Tap(panel, path) TouchPart("Tap", panel, path) end
function TourActions.Press(panel, path) TouchPart("Press", panel, path) end

function TourActions.Type(panel, path, text)
    TourActions.Tap(panel, path)
    coroutine.yield()
    tour:Type(("\b"):rep(40) .. text .. "\n")
    coroutine.yield()
end

function TourActions.MakeRole(name, job)
    TourActions.Type("UIRoleSelect", "Frame/Create/Name", name)
    TourActions.Tap("UIRoleSelect", "Frame/Create/Jobs/Content/" .. job)
    TourActions.Tap("UIRoleSelect", "Frame/Create/Make")
end

function TourActions.WaitForMap(map)
    TourActions.WaitOrFail("map " .. map .. " does not come up", function()
        local player = QEND.CoreEntry.gActorMgr.MainPlayer
        return QEND.MapMgr.Instance:GetCurSceneID() == map and panels:IsShow("UIMain") and IsAlive(player)
            and not TourActions.SkipCutScene()
    end)
end

-- Tells the tour what is on the screen now: the log names it, and a picture may be taken.
function TourActions.ReportScreen(screen)
    tour:Arrive(screen)
    coroutine.yield()
end

-- Waits until a panel is open, and then reports the screen.
function TourActions.ReportPanel(screen, panel)
    TourActions.WaitOrFail(screen .. " does not come up", function() return panels:IsShow(panel) end)
    TourActions.Pause(unfoldFrames)
    TourActions.ReportScreen(screen)
end

function TourActions.ReportMap(screen, map)
    TourActions.WaitForMap(map)
    TourActions.ReportPanel(screen, "UIMain")
end

-- --- In the world

function TourActions.Player() return QEND.CoreEntry.gActorMgr.MainPlayer end

-- Asked anew each time: the player's body may be another one at any time.
function TourActions.PlayerPosition() return TourActions.Player().transform.position end

function TourActions.Distance(from, to) return math.sqrt((from.x - to.x) ^ 2 + (from.z - to.z) ^ 2) end

function TourActions.IsRunning() return TourActions.Player().curActorState == QEND.ACTOR_STATE.AS_RUN end

-- Somebody who has left counts as fallen, too: his body may wait for somebody else to use it.
function TourActions.HasFallen(actor)
    return not IsAlive(actor) or actor:IsDeath() or not actor.gameObject.activeInHierarchy
end

-- Touches somebody or something in the world, where it can be seen.
function TourActions.TouchInWorld(object)
    local position = object.transform.position
    for _, height in ipairs {1, 0.5, 1.5} do
        if tour:PressAt({x = position.x, y = position.y + height, z = position.z}) == "" then
            coroutine.yield()
            tour:Release()
            TourActions.Pause(3)
            return
        end
    end
end

-- Returns the nearest monster that lives, and how far it is. With `configId` only monsters of this kind count.
function TourActions.NearestMonster(configId)
    local playerPosition, nearest, nearestDistance = TourActions.PlayerPosition(), nil, math.huge
    for _, monster in ipairs(QEND.CoreEntry.gActorMgr:GetAllMonsterActors()) do
        local distance = TourActions.Distance(monster.transform.position, playerPosition)
        if (not configId or monster.ConfigID == configId) and not monster:IsDeath() and distance < nearestDistance then
            nearest, nearestDistance = monster, distance
        end
    end
    return nearest, nearestDistance
end

return TourActions
