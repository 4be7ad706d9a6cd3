-- Does things for the player: walks to a place that somebody has chosen, or does a quest. He takes it, goes where it
-- leads, talks, fights and gathers, and comes back for the reward. He goes on with the next quest only if that is
-- switched on (Settings.autoNextQuest). When a step fails he stops, and a message tells him why.
--
-- Anything that the player does by hand ends this, through `QuestRun.End`. The joystick, touches and attacks on the way
-- do so here; panels that lead elsewhere call it.
--
-- The game itself keeps the state (TaskMgr) and walks; this script decides what comes next. UIMain calls `Tick` several
-- times a second, and the game calls `Common.AutoTaskContinue` when the quest has begun.
local OnEvent = require "Lua/OnEvent"
local Quests = require "Lua/Model/Quests"
local Settings = require "Lua/Settings"
local Travel = require "Lua/Travel"
local QEND = Native.QEND
local core, GameEvent, MyLoc, TaskMgr = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc, QEND.TaskMgr
local tasks, dungeons, panels = TaskMgr.Instance, QEND.DungeonMgr.Instance, QEND.MainPanelMgr.Instance

local timeout = 8          -- seconds for each answer, and for a walk without progress
local walkKind = -1        -- the kind that the game gets for a walk; the kinds of quests are above 0
local respawnSeconds = 90  -- seconds until something to gather has grown again, or an ordinary monster has come back
local ordinaryWindows = {[10] = true, [11] = true}  -- the `subTypeLayer` of windows that the player opens himself
local closesOnNextMap = {UIMap = true, UIShop = true}  -- windows that are of no use on the next map
local ordinaryMapType = 1  -- the `type` of the maps that are connected by portals
local nearEnough = 6       -- metres: the game walks at least this near to a place that can't be reached
local fightRadius = 25     -- metres around the place of a quest in which he fights
local dropDelay = 0.5      -- seconds after a fight until the server has told what has fallen
local lootSeconds = 2      -- seconds after a fight within which he picks that up before he leaves

local QuestRun = {}

local quest             -- the id of the quest that he does, or nil
local kind              -- the kind of that quest, as the game numbers them
local goesOnToNext      -- whether he has its reward, and goes on with the next one
local finishedKind      -- the kind of the quest that was finished last, or nil: the next one of that kind is marked
local walk              -- the place that he walks to without a quest, or nil. `destinationMap`: behind a portal, else `map`
local currentWait = {}  -- what he waits for, and since when; empty if he doesn't wait
local lastPosition      -- where he stood at the last call of `GoTo`
local isFighting = false  -- whether he has begun to fight for the quest
local foughtUntil = -math.huge  -- when he has last ended a fight for a quest
-- The map in which he stands, nil at first: `MapMgr` names the next one before he has left this one.
local currentMap
local steppedAsideIn  -- the map in which he has stepped out of a portal, or nil
local openWindow      -- the name of the window that he has open on the way, or nil: it opens again on the next map

local now = 0          -- the script's clock: seconds counted by `Tick`
local health, hurtAt = 0, -math.huge  -- his health at the last `Tick`, and when he has last lost some
local calmAt = -math.huge             -- when he last left a fight or set out: an earlier attack may still be reported
local function Player() return core.gActorMgr.MainPlayer end

local function Distance(place)
    local position = Player().transform.position
    return math.sqrt((position.x - place.x) ^ 2 + (position.z - place.z) ^ 2)
end

local function SetAutoFight(isOn)
    local autoFighter = core.gAutoAIMgr
    if not isOn and (isFighting or autoFighter.AutoFight) then calmAt = now end
    if not isOn and isFighting then foughtUntil = now end
    isFighting, autoFighter.AutoFight = isOn, isOn
end

function QuestRun.End()
    if isFighting then SetAutoFight(false) end
    if quest or walk then QEND.MulScenesPathFinder.Instance:CancelMove() end  -- else the walk goes on in the next map
    quest, walk, currentWait, lastPosition, steppedAsideIn, openWindow = nil, nil, {}, nil, nil, nil
    tasks:ResetAutoTaskType()
end

-- Ends everything that the player does by himself, also a fight or a walk that this script hasn't begun.
function QuestRun.StopPlayer()
    QuestRun.End()
    core.gAutoAIMgr.AutoFight = false
    Player():StopMove(true)
end

-- Ends everything that the player did by himself before, also the fight in which he only defends himself: an attack in
-- that fight would look like one by his own hand.
local function EndEarlierActions()
    currentMap = currentMap or QEND.MapMgr.Instance.EnterMapId
    QuestRun.End()
    SetAutoFight(false)
    calmAt = now
end

local function EndBecause(message)
    QuestRun.End()
    if message then Common.ShowTips(MyLoc.Get(message)) end
end

-- Returns false once he has waited for `reason` longer than `seconds`.
local function KeepWaiting(reason, seconds)
    if currentWait.reason ~= reason then currentWait = {reason = reason, since = now} end
    return now - currentWait.since < seconds
end

-- Asks the server once, and stops with a message when no answer comes.
local function RequestOnce(reason, sendRequest)
    local isRequested = currentWait.reason == reason
    if not KeepWaiting(reason, timeout) then return EndBecause("UI.Quest.NoAnswer") end
    if not isRequested then sendRequest() end
end

-- Returns a place beside `place` that is different for each player, so that friends who do the same quest don't stand
-- inside each other. Portals and places without a person are exact.
local function OwnSpotBeside(place)
    local angle, distance = QEND.PlayerData.Instance.RoleID * 2.4 % (2 * math.pi), walk and not walk.npc and 0 or 0.8
    return {x = place.x + math.sin(angle) * distance, y = 0, z = place.z + math.cos(angle) * distance}
end

-- Walks to the place. Returns true once the player is there.
local function GoTo(place, maxDistance)
    local isOnMap = QEND.MapMgr.Instance.EnterMapId == place.map
    if isOnMap and Distance(place) <= maxDistance then return true end
    local position, player = Player().transform.position, Player()
    local hasMoved = lastPosition and math.abs(position.x - lastPosition.x) + math.abs(position.z - lastPosition.z) > 0.05
    lastPosition = position
    if hasMoved then
        currentWait = {}
    elseif not KeepWaiting("walk", walk and 2 or timeout) then
        if walk and isOnMap and Distance(place) < nearEnough then return true end
        EndBecause("UI.Quest.NoWay")
    elseif now - currentWait.since >= 1 and steppedAsideIn ~= currentMap
        and (not walk or QEND.MulScenesPathFinder.Instance.bUserMul) then
        -- A player who stands in a portal that hasn't taken him along has to step out of it before it does. A portal
        -- that refuses him will refuse him again.
        steppedAsideIn = currentMap
        local signs = t_mapsign[QEND.MapMgr.Instance.EnterMapId]
        local middle = (signs and signs.size or 50) / 2
        local function StepTowardsMiddle(coordinate) return coordinate + math.max(-5, math.min(middle - coordinate, 5)) end
        player:MoveToPos({x = StepTowardsMiddle(position.x), y = 0, z = StepTowardsMiddle(position.z)}, true)
    else
        tasks:MoveToPos(OwnSpotBeside(place), place.map, false)
        TaskMgr.bRunAndTasking = true
    end
    return false
end

-- Returns whether this is the monster that a quest names, also when it has grown with the player's level.
local function IsOfKind(configId, monster)
    local row = t_monster[monster.ConfigID]
    return (row and row.young or monster.ConfigID) == configId
end

-- Returns the nearest monster of this kind, of those within `fightRadius` metres of the quest's place, or nil.
local function NearestMonster(configId, place)
    local prey, nearestDistance = nil, math.huge
    for _, monster in ipairs(core.gActorMgr:GetAllMonsterActors()) do
        if not monster:IsDeath() then
            local position = monster.transform.position
            local distance = Distance(position)
            local isNearQuest = math.sqrt((position.x - place.x) ^ 2 + (position.z - place.z) ^ 2) < fightRadius
            if IsOfKind(configId, monster) and isNearQuest and distance < nearestDistance then prey, nearestDistance = monster, distance end
        end
    end
    return prey
end

-- Returns whether somebody has just hit the player: then he defends himself before he goes on with the quest.
local function IsStruck() return now - hurtAt < 3 end

-- The functions that do a quest's next step, by the `work` of its goal. Each gets the quest's row, and the id of whom
-- or what the quest asks for.
local works = {}

-- Without `configId` he fights against all enemies there.
function works.Fight(row, configId)
    local place = row.place
    local isOnMap = QEND.MapMgr.Instance.EnterMapId == place.map
    if not isOnMap or Distance(place) >= fightRadius then
        if isFighting then SetAutoFight(false) end
        return GoTo(place, 4)
    end
    if not configId then
        if isFighting or GoTo(place, 4) then SetAutoFight(true) end
        return
    end
    local prey = NearestMonster(configId, place)
    if prey then
        local target = Player().m_SelectTargetObject
        if not IsAlive(target) or not IsOfKind(configId, target) then Player():SelectTarget(prey) end
    end
    if prey or IsStruck() then
        currentWait = {}
        return SetAutoFight(true)
    end
    -- No such monster is left: he waits where the next ones appear.
    if isFighting then SetAutoFight(false) end
    local respawnTimeout = (t_monster[configId].returns or 0) + timeout  -- a boss takes longer to come back
    if GoTo(place, 4) and not KeepWaiting("prey", math.max(respawnSeconds, respawnTimeout)) then EndBecause("UI.Quest.Nothing") end
end

function works.Gather(row, configId)
    local place = row.place
    local isOnMap = QEND.MapMgr.Instance.EnterMapId == place.map
    if isOnMap and IsStruck() and Distance(place) < fightRadius then
        currentWait = {}
        return SetAutoFight(true)
    end
    if isFighting then SetAutoFight(false) end
    local thing = isOnMap and core.gEntityMgr:GetCollectionByConfigID(configId)
    if not thing then
        if GoTo(place, 6) and not KeepWaiting("growth", respawnSeconds) then EndBecause("UI.Quest.Nothing") end
        return
    end
    local position = thing.transform.position
    if GoTo({map = place.map, x = position.x, z = position.z}, 3) then
        RequestOnce("gather" .. thing.ServerID, function() tasks:Send_CS_CollectData(configId) end)
    end
end

-- Returns whether he is in the dungeon of a quest. The state is 0 once he has left it.
local function IsInDungeon() return dungeons.questRsp ~= nil and dungeons.questRsp.state ~= 0 end

function works.Win(row, dungeon)
    if IsInDungeon() then return works.Fight(row) end
    if not Travel.CheckMayLeave() then return QuestRun.End() end
    RequestOnce("enter", function() dungeons:Send_CS_EnterDungeonQuest(dungeon) end)
end

function works.Bring(row)
    if row.gather then return works.Gather(row, row.gather) end
    -- The item that he got with the quest is on its way, or lost: then he gives the quest up, and gets the item again
    -- with the next try.
    if currentWait.reason ~= "again" and KeepWaiting("thing", 2) then return end
    RequestOnce("again", function() tasks:Send_CS_GiveUpQuest(row.id) end)
end

function works.Reach(row)
    if GoTo(row.place, 3) and not KeepWaiting("arrival", timeout) then EndBecause("UI.Quest.NoAnswer") end
end

-- Returns whether a scripted scene follows this quest: it would close the window in which the player reads.
local function EndsWithCutScene(row)
    for _, film in pairs(ConfigData.CommonConfig.Animation) do
        if film.questid == row.id then return true end
    end
end

-- Returns whether he still picks up what has fallen in a fight for a quest.
local function IsLooting()
    local seconds = now - foughtUntil
    return seconds < dropDelay or seconds < lootSeconds and QEND.ModuleServer.MS.GDropMgr:IsPickingUp()
end

-- Goes to the person with whom the quest ends, and gets the reward.
function works.Talk(row)
    if IsLooting() then return end
    if IsInDungeon() then return RequestOnce("leave", function() dungeons:Send_CS_QuitDungeonQuest() end) end
    if row.finishNpc ~= 0 and not GoTo(Quests.PlaceOf(row.finishNpc), 3) then return end
    if EndsWithCutScene(row) and Common.HasOpenWindow() then
        currentWait = {}
        return
    end
    RequestOnce("reward", function() Quests.RequestReward(row.id) end)
end

-- Begins the next quest of this kind. If there is none, stops and tells what else there is to do.
local function BeginNextQuest()
    local id = tasks:GetCurTypeTaskId(kind)
    if id ~= 0 then
        QuestRun.End()
        return QuestRun.Begin(id)
    end
    if KeepWaiting("next", 2) then return end
    local otherQuest = Quests.All()[1]
    EndBecause(otherQuest and MyLoc.Format("UI.Quest.Left", Quests.Title(otherQuest)) or Quests.NextLevelText() or "UI.Quest.NothingLeft")
end

function QuestRun.IsRunning() return quest ~= nil end

-- Returns a text that tells what the player does by himself, or nil if he does nothing.
function QuestRun.StatusText()
    if quest then return MyLoc.Format("UI.Quest.Runs", Quests.Title(quest)) end
    return walk and MyLoc.Format("UI.Quest.Walks", t_map[walk.destinationMap].name)
end

-- Returns whether this quest comes next, and waits until the player touches it.
function QuestRun.IsNext(id)
    return not quest and finishedKind ~= nil and tasks:GetCurTypeTaskId(finishedKind) == id
end

-- Returns whether the player can walk from here to this map. If not, a message tells him to leave this place first: no
-- portal leads out of dungeons and the arena, and elsewhere he may be in a fight that he would lose by leaving.
local function CheckWay(map)
    local currentMapId = QEND.MapMgr.Instance.EnterMapId
    local signs = t_mapsign[currentMapId]
    if map == currentMapId or not signs then return true end
    for _, sign in ipairs(signs) do
        if sign.map and not Travel.LossKey() then return true end
    end
    Common.ShowTips(Travel.RefusalText() or MyLoc.Get("UI.Dungeon.NotHere"))
    return false
end

-- Walks as near to the place as possible, without fighting against monsters that attack on the way. Stops before the
-- monsters of a place, unless the player stands there already: then he wants to go among them. Returns whether he has set
-- out.
function QuestRun.Walk(place, map)
    if not CheckWay(map) then return false end
    EndEarlierActions()
    local stopDistance = place.monster and (t_monster[place.monster].sees or 0) + 5
    local isThere = stopDistance and currentMap == map and IsAlive(Player()) and Distance(place) <= stopDistance
    walk = {map = map, destinationMap = place.map or map, x = place.x, z = place.z, npc = place.npc, stopDistance = not isThere and stopDistance}
    local destination = OwnSpotBeside(place)
    tasks:ChangeToUnTaskPos(destination, map, walkKind)
    tasks:MoveToPos(destination, map, false)
    return true
end

-- Returns the map where the player goes on with a quest, or nil if he can do so anywhere.
local function NextMapOf(record, row)
    local isDone = record.state == Quests.done
    if isDone and IsInDungeon() then return nil end  -- he is let out of it
    local place = not isDone and row.place or Quests.PlaceOf(row.finishNpc)
    return place and place.map
end

function QuestRun.Begin(id)
    local record, row, questKind = tasks:GetCurTaskMsg(id), Quests.Row(id)
    if not record or not row then return end
    local nextMap = NextMapOf(record, row)
    if nextMap and not CheckWay(nextMap) then return end
    if quest ~= id then EndEarlierActions() end
    quest, kind, goesOnToNext, finishedKind = id, questKind, false, nil
    tasks:SetAutoTaskType(record, questKind)
end

function QuestRun.Step()
    if not quest and not walk or not TaskMgr.bLoadSceneFinish or not IsAlive(Player()) then return end
    if currentMap ~= QEND.MapMgr.Instance.EnterMapId then return end
    -- He watches a scripted scene, or talks.
    if core.gAutoAIMgr.IsSuspend or panels:IsShow("NPCCommonTkPanel") then return end
    if not TaskMgr.bRunAndTasking then return QuestRun.End() end  -- the player steers himself
    if Player():IsDeath() then
        if walk or not core.gAutoAIMgr.Config.Relive then return QuestRun.End() end
        if KeepWaiting("revival", 5) then return end
        currentWait = {}
        return CommonRevive()
    end
    if currentWait.reason == "revival" then currentWait = {} end  -- the next defeat has its own wait
    local topPanel = panels:GetTopUI()
    local reopens = topPanel and ordinaryWindows[topPanel.mCfg.subTypeLayer] and not closesOnNextMap[topPanel.PanelName]
    openWindow = reopens and topPanel.PanelName or nil
    if walk then
        if not GoTo(walk, walk.stopDistance or 2) then return end
        if walk.stopDistance then Player():StopMove(true) end
        return QuestRun.End()
    end
    local record, row = tasks:GetCurTaskMsg(quest), Quests.Row(quest)
    if not record then
        if goesOnToNext then return BeginNextQuest() end
        -- A quest that he has given up is offered again.
        if not KeepWaiting("again", timeout) then EndBecause("UI.Quest.NoAnswer") end
        return
    end
    if record.state == Quests.running then return works[t_questgoal[row.kind].work](row, Quests.TargetAndCount(row)) end
    if isFighting then SetAutoFight(false) end
    if record.state == Quests.done then return works.Talk(row) end
    RequestOnce("take", function() tasks:Send_CS_AcceptQuest(quest) end)
end

function QuestRun.Tick(seconds)
    now = now + seconds
    local currentHealth = QEND.PlayerData.Instance.BaseAttr.CurHP
    if currentHealth < health then hurtAt = now end
    health = currentHealth
    QuestRun.Step()
end

local Change = TaskMgr.TaskEnum
OnEvent(GameEvent.GE_CC_TaskUpdate, function(_, parameter)
    local change, id = parameter.intParameter, parameter.intParameter1
    if change == Change.finish then finishedKind = select(2, Quests.Row(id)) end
    if not quest or id ~= quest then return end
    if change == Change.finish and Settings.autoNextQuest.Get() then
        goesOnToNext, currentWait = true, {}
        TaskMgr.bRunAndTasking = true
    elseif change == Change.finish or change == Change.giveup and currentWait.reason ~= "again" then
        QuestRun.End()
    elseif change ~= Change.giveup then
        currentWait = {}
    end
end)

-- An item that was gathered may not count for the quest, or another player was faster: he tries again.
OnEvent(GameEvent.GE_SC_STRUCT_DEFResult, function() currentWait = {} end)
OnEvent(GameEvent.GE_SC_FinishQuestResult, function(answer)
    if quest and answer.result ~= 0 then EndBecause() end  -- Quests.lua has shown the reason
end)
for _, event in ipairs {GameEvent.GE_JOYSTICK_DOWN, GameEvent.GE_CC_MyTakeAction} do
    OnEvent(event, QuestRun.End)
end
-- An attack by the player's own hand on the way ends the walk, as he wants to stay there. In the fights of a quest he
-- may help.
OnEvent(GameEvent.GE_NOTIFY_CAST_SKILL, function(_, parameter)
    local isInFight = isFighting or now - calmAt < 2
    local isOwnAttack = (quest or walk) and not isInFight and parameter.goParameter == Player().gameObject
    if isOwnAttack and Player():CheckSkillTarget() then QuestRun.End() end
end)
OnEvent(GameEvent.GE_CLEANUP_USER_DATA, function()
    QuestRun.End()
    finishedKind = nil
end)

-- Returns whether the player goes on by himself on this map. No road leads into a dungeon or an activity: a player who
-- comes there without his quest wants to be there.
local function GoesOnInMap(map)
    local row = t_map[map]
    local destination = quest and Quests.Row(quest).place or walk
    return not row or row.type == ordinaryMapType and (row.activity or 0) == 0 or destination and destination.map == map
end
OnEvent(GameEvent.GE_AFTER_LOADSCENE, function()
    local previousMap = currentMap
    currentMap, steppedAsideIn = QEND.MapMgr.Instance.EnterMapId, nil
    if not quest and not walk then return end
    local goesOn, reopenedWindow = GoesOnInMap(currentMap), openWindow
    -- He has chosen a portal, or a place beside one.
    local hasPassedPortal = walk and walk.map == previousMap and previousMap ~= currentMap
    if hasPassedPortal or not goesOn then
        QuestRun.End()
        Player():StopMove(true)  -- he may already have begun to walk back
    end
    openWindow = goesOn and reopenedWindow or nil
end)
OnEvent(GameEvent.GE_FRIST_UI_LOADED, function()
    if openWindow then panels:ShowDialog(openWindow) end
    openWindow = nil
end)

function Common.AutoTaskContinue()
    if not quest and Settings.autoNextQuest.Get() then QuestRun.Begin(tasks:GetCurTypeTaskId(TaskMgr.RunTaskType)) end
    QuestRun.Step()
end

return QuestRun
