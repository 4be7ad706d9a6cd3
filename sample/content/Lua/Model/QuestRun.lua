-- What the player does by himself: he walks to a place that somebody has chosen, or does a quest. He takes it, goes where it
-- leads, talks, fights and gathers, and comes back for the reward; with the next one he goes on only if that is switched on
-- (Settings.goOn). He stops when a step does not come about, and is told why.
--
-- Whoever chooses something by hand ends it, by `QuestRun.End`: the stick, touches and blows on the way do so here, panels
-- that lead elsewhere call it.
--
-- The game keeps the state (TaskMgr) and walks; here stands what comes next. UIMain calls `Tick` now and then, and the game
-- calls `Common.AutoTaskContinue` when the quest has begun.
local Hear = require "Lua/Hear"
local Quests = require "Lua/Model/Quests"
local Settings = require "Lua/Settings"
local QEND = Native.QEND
local core, GameEvent, MyLoc, TaskMgr = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc, QEND.TaskMgr
local tasks, dungeons, panels = TaskMgr.Instance, QEND.DungeonMgr.Instance, QEND.MainPanelMgr.Instance

local patience = 8     -- seconds for each answer, and for a walk that gets nowhere
local onAWalk = -1     -- kind of what he runs; those of quests are above 0
local longest = 90     -- seconds until something to gather has grown again, or an ordinary monster has come back
local ordinaryWindows = {[10] = true, [11] = true}  -- the `subTypeLayer` of those that the player opens himself
local ofAPlace = {UIMap = true, UIShop = true}  -- these show nothing of use behind the next portal
local ordinary = 1     -- type of the maps that roads lead through
local beside = 6       -- metres from a place that can't be walked to: the game leads no farther away from it
local field = 25       -- metres around the place of a quest in which he fights

local QuestRun = {}

local quest        -- its id, while he runs one
local kind         -- of it, as the game numbers them
local isPaid       -- he has its reward, and goes on with the next one
local praised      -- the kind of the quest before: the next one is marked
local walk         -- the place that he walks to, in place of a quest; `to` is the map behind it, if it is a gate
local waits = {}   -- what he waits for, and since when
local lastPlace    -- where he was on the way there
local fights = false  -- he stands where he has to fight
local stands          -- the map that he is in, from his second one on: MapMgr names the next one before he has left it
local aside           -- the map in which he has stepped out of a portal
local window          -- the name of the one that he has open on the way: it opens again behind the next portal

local now = 0          -- seconds that have passed while somebody looked
local health, hurtAt = 0, -math.huge  -- what he had when somebody looked last, and when he has lost some
local calmAt = -math.huge             -- when he last left a fight or set out: a blow from before may still come
local function Player() return core.gActorMgr.MainPlayer end

local function Distance(place)
    local at = Player().transform.position
    return math.sqrt((at.x - place.x) ^ 2 + (at.z - place.z) ^ 2)
end

local function Fight(on)
    local fighter = core.gAutoAIMgr
    if not on and (fights or fighter.AutoFight) then calmAt = now end
    fights, fighter.AutoFight = on, on
end

function QuestRun.End()
    if fights then Fight(false) end
    if quest or walk then QEND.MulScenesPathFinder.Instance:CancelMove() end  -- else it goes on in the next map
    quest, walk, waits, lastPlace, aside, window = nil, nil, {}, nil, nil, nil
    tasks:ResetAutoTaskType()
end

-- Ends whatever he does by himself, also a fight or a walk that hasn't begun here.
function QuestRun.Halt()
    QuestRun.End()
    core.gAutoAIMgr.AutoFight = false
    Player():StopMove(true)
end

-- What he begins ends all that he did by himself before, also the fight in which he only defends himself: a blow of that would
-- count as his own will.
local function Prepare()
    stands = stands or QEND.MapMgr.Instance.EnterMapId
    QuestRun.End()
    Fight(false)
    calmAt = now
end

local function Stop(why)
    QuestRun.End()
    if why then Common.ShowTips(MyLoc.Get(why)) end
end

-- False once it has taken too long.
local function Wait(what, seconds)
    if waits.what ~= what then waits = {what = what, since = now} end
    return now - waits.since < seconds
end

-- Asks the server once, and gives up when it says nothing.
local function Ask(what, call)
    local asked = waits.what == what
    if not Wait(what, patience) then return Stop("UI.Quest.NoAnswer") end
    if not asked then call() end
end

-- Friends who do the same quest or go to the same person stand beside each other: each has a side of his own. Gates and bare
-- places are exact.
local function OwnSide(place)
    local angle, step = QEND.PlayerData.Instance.RoleID * 2.4 % (2 * math.pi), walk and not walk.npc and 0 or 0.8
    return {x = place.x + math.sin(angle) * step, y = 0, z = place.z + math.cos(angle) * step}
end

-- Walks to the place. True once he is there.
local function GoTo(place, near)
    local here = QEND.MapMgr.Instance.EnterMapId == place.map
    if here and Distance(place) <= near then return true end
    local at, player = Player().transform.position, Player()
    local walks = lastPlace and math.abs(at.x - lastPlace.x) + math.abs(at.z - lastPlace.z) > 0.05
    lastPlace = at
    if walks then
        waits = {}
    elseif not Wait("walk", walk and 2 or patience) then
        if walk and here and Distance(place) < beside then return true end
        Stop("UI.Quest.NoWay")
    elseif now - waits.since >= 1 and aside ~= stands and (not walk or QEND.MulScenesPathFinder.Instance.bUserMul) then
        -- Whoever stands in a portal that has not taken him along has to step out of it before it does. One that refuses him
        -- does so again.
        aside = stands
        local signs = t_mapsign[QEND.MapMgr.Instance.EnterMapId]
        local middle = (signs and signs.size or 50) / 2
        local function Towards(from) return from + math.max(-5, math.min(middle - from, 5)) end
        player:MoveToPos({x = Towards(at.x), y = 0, z = Towards(at.z)}, true)
    else
        tasks:MoveToPos(OwnSide(place), place.map, false)
        TaskMgr.bRunAndTasking = true
    end
    return false
end

-- Whether this is the monster that a quest names, also when it has grown with the player.
local function IsOf(config, monster)
    local row = t_monster[monster.ConfigID]
    return (row and row.young or monster.ConfigID) == config
end

-- The nearest monster of this kind that he can reach from the place.
local function Prey(config, place)
    local prey, least = nil, math.huge
    for _, monster in ipairs(core.gActorMgr:GetAllMonsterActors()) do
        if not monster:IsDeath() then
            local at = monster.transform.position
            local distance = Distance(at)
            local near = math.sqrt((at.x - place.x) ^ 2 + (at.z - place.z) ^ 2) < field
            if IsOf(config, monster) and near and distance < least then prey, least = monster, distance end
        end
    end
    return prey
end

-- Whether somebody has just struck him: then he defends himself before he goes on with his work.
local function IsStruck() return now - hurtAt < 3 end

-- What he does for a quest, by the `work` of its goal. Each takes its row, and whom or what that names.
local works = {}

-- Without `config` it is everybody.
function works.Fight(row, config)
    local place = row.place
    local here = QEND.MapMgr.Instance.EnterMapId == place.map
    if not here or Distance(place) >= field then
        if fights then Fight(false) end
        return GoTo(place, 4)
    end
    if not config then
        if fights or GoTo(place, 4) then Fight(true) end
        return
    end
    local prey = Prey(config, place)
    if prey then
        local target = Player().m_SelectTargetObject
        if not IsAlive(target) or not IsOf(config, target) then Player():SelectTarget(prey) end
    end
    if prey or IsStruck() then
        waits = {}
        return Fight(true)
    end
    -- Somebody else was faster: he waits where they grow up again.
    if fights then Fight(false) end
    local returns = (t_monster[config].returns or 0) + patience  -- a boss takes longer
    if GoTo(place, 4) and not Wait("prey", math.max(longest, returns)) then Stop("UI.Quest.Nothing") end
end

function works.Gather(row, config)
    local place = row.place
    local here = QEND.MapMgr.Instance.EnterMapId == place.map
    if here and IsStruck() and Distance(place) < field then
        waits = {}
        return Fight(true)
    end
    if fights then Fight(false) end
    local thing = here and core.gEntityMgr:GetCollectionByConfigID(config)
    if not thing then
        if GoTo(place, 6) and not Wait("growth", longest) then Stop("UI.Quest.Nothing") end
        return
    end
    local at = thing.transform.position
    if GoTo({map = place.map, x = at.x, z = at.z}, 3) then
        Ask("gather" .. thing.ServerID, function() tasks:Send_CS_CollectData(config) end)
    end
end

-- 0 once he is out again.
local function IsInDungeon() return dungeons.questRsp ~= nil and dungeons.questRsp.state ~= 0 end

function works.Win(row, dungeon)
    if IsInDungeon() then return works.Fight(row) end
    Ask("enter", function() dungeons:Send_CS_EnterDungeonQuest(dungeon) end)
end

function works.Bring(row)
    if row.gather then return works.Gather(row, row.gather) end
    -- What came with the quest is on its way, or lost: then it comes again with the next try.
    if waits.what ~= "again" and Wait("thing", 2) then return end
    Ask("again", function() tasks:Send_CS_GiveUpQuest(row.id) end)
end

function works.Reach(row)
    if GoTo(row.place, 3) and not Wait("arrival", patience) then Stop("UI.Quest.NoAnswer") end
end

-- A film would close what he reads.
local function EndsWithFilm(row)
    for _, film in pairs(ConfigData.CommonConfig.Animation) do
        if film.questid == row.id then return true end
    end
end

-- Goes to whom the quest ends with, for the reward.
function works.Talk(row)
    if IsInDungeon() then return Ask("leave", function() dungeons:Send_CS_QuitDungeonQuest() end) end
    if row.finishNpc ~= 0 and not GoTo(Quests.PlaceOf(row.finishNpc), 3) then return end
    if EndsWithFilm(row) and Common.IsReading() then
        waits = {}
        return
    end
    Ask("reward", function() Quests.Collect(row.id) end)
end

-- The next one of its kind, if there is one.
local function Next()
    local id = tasks:GetCurTypeTaskId(kind)
    if id ~= 0 then return QuestRun.Begin(id) end
    if Wait("next", 2) then return end
    local left = Quests.All()[1]
    Stop(Quests.GoesOn() or left and MyLoc.Format("UI.Quest.Left", Quests.Title(left)) or "UI.Quest.NothingLeft")
end

function QuestRun.IsRunning() return quest ~= nil end

-- Whether this window only comes along through a portal: a finger may be on its way to what one sees there.
function QuestRun.Brings(panel) return window == panel end

-- For the panel that shows it; none when he does nothing by himself.
function QuestRun.Text()
    if quest then return MyLoc.Format("UI.Quest.Runs", Quests.Title(quest)) end
    return walk and MyLoc.Format("UI.Quest.Walks", t_map[walk.to].name)
end

-- Whether this one comes next, and waits to be touched.
function QuestRun.IsNext(id) return not quest and praised ~= nil and tasks:GetCurTypeTaskId(praised) == id end

-- Walks as near to the place as one can get, and leaves alone what bites on the way. Before the monsters of a place he stops,
-- unless he stands there already: then he wants to go among them.
function QuestRun.Walk(place, map)
    Prepare()
    local away = place.monster and (t_monster[place.monster].sees or 0) + 5
    local isThere = away and stands == map and IsAlive(Player()) and Distance(place) <= away
    walk = {map = map, to = place.map or map, x = place.x, z = place.z, npc = place.npc, away = not isThere and away}
    local goal = OwnSide(place)
    tasks:ChangeToUnTaskPos(goal, map, onAWalk)
    tasks:MoveToPos(goal, map, false)
end

function QuestRun.Begin(id)
    local record, row, type = tasks:GetCurTaskMsg(id), Quests.Row(id)
    if not record or not row then return end
    if quest ~= id then Prepare() end
    quest, kind, isPaid, praised = id, type, false, nil
    tasks:SetAutoTaskType(record, type)
end

function QuestRun.Step()
    if not quest and not walk or not TaskMgr.bLoadSceneFinish or not IsAlive(Player()) then return end
    if stands ~= QEND.MapMgr.Instance.EnterMapId then return end
    if core.gAutoAIMgr.IsSuspend or panels:IsShow("NPCCommonTkPanel") then return end  -- he watches a film, or talks
    if not TaskMgr.bRunAndTasking then return QuestRun.End() end  -- somebody steers him
    if Player():IsDeath() then
        if walk or not core.gAutoAIMgr.Config.Relive then return QuestRun.End() end
        if Wait("revival", 5) then return end
        waits = {}
        return CommonRevive()
    end
    if waits.what == "revival" then waits = {} end  -- the next fall has its own
    local top = panels:GetTopUI()
    window = top and ordinaryWindows[top.mCfg.subTypeLayer] and not ofAPlace[top.PanelName] and top.PanelName or nil
    if walk then
        if not GoTo(walk, walk.away or 2) then return end
        if walk.away then Player():StopMove(true) end
        return QuestRun.End()
    end
    local record, row = tasks:GetCurTaskMsg(quest), Quests.Row(quest)
    if not record then
        if isPaid then return Next() end
        if not Wait("again", patience) then Stop("UI.Quest.NoAnswer") end  -- it is offered anew
        return
    end
    if record.state == Quests.runs then return works[t_questgoal[row.kind].work](row, Quests.Numbers(row)) end
    if fights then Fight(false) end
    if record.state == Quests.done then return works.Talk(row) end
    Ask("take", function() tasks:Send_CS_AcceptQuest(quest) end)
end

function QuestRun.Tick(seconds)
    now = now + seconds
    local left = QEND.PlayerData.Instance.BaseAttr.CurHP
    if left < health then hurtAt = now end
    health = left
    QuestRun.Step()
end

local Change = TaskMgr.TaskEnum
Hear(GameEvent.GE_CC_TaskUpdate, function(_, parameter)
    local change, id = parameter.intParameter, parameter.intParameter1
    if change == Change.finish then praised = select(2, Quests.Row(id)) end
    if not quest or id ~= quest then return end
    if change == Change.finish and Settings.goOn.Get() then
        isPaid, waits = true, {}
        TaskMgr.bRunAndTasking = true
    elseif change == Change.finish or change == Change.giveup and waits.what ~= "again" then
        QuestRun.End()
    elseif change ~= Change.giveup then
        waits = {}
    end
end)

-- What was gathered may count for nothing, or somebody else was faster.
Hear(GameEvent.GE_SC_STRUCT_DEFResult, function() waits = {} end)
Hear(GameEvent.GE_SC_FinishQuestResult, function(answer)
    if quest and answer.result ~= 0 then Stop() end  -- he has been told why
end)
for _, event in ipairs {GameEvent.GE_JOYSTICK_DOWN, GameEvent.GE_CC_MyTakeAction} do
    Hear(event, QuestRun.End)
end
-- A blow of his own on the way ends it, as he wants to stay there. In the fights of a quest he may help.
Hear(GameEvent.GE_NOTIFY_CAST_SKILL, function(_, parameter)
    local inFight = fights or now - calmAt < 2
    local strikes = (quest or walk) and not inFight and parameter.goParameter == Player().gameObject
    if strikes and Player():CheckSkillTarget() then QuestRun.End() end
end)
Hear(GameEvent.GE_CLEANUP_USER_DATA, function()
    QuestRun.End()
    praised = nil
end)

-- No road leads into a dungeon or an activity: whoever comes there without his quest wants to be there.
local function IsMeantFor(map)
    local row = t_map[map]
    local goal = quest and Quests.Row(quest).place or walk
    return not row or row.type == ordinary and (row.activity or 0) == 0 or goal and goal.map == map
end
Hear(GameEvent.GE_AFTER_LOADSCENE, function()
    local before = stands
    stands, aside = QEND.MapMgr.Instance.EnterMapId, nil
    if not quest and not walk then return end
    local isMeant, open = IsMeantFor(stands), window
    local isThrough = walk and walk.map == before and before ~= stands  -- he has chosen a portal, or a place beside one
    if isThrough or not isMeant then
        QuestRun.End()
        Player():StopMove(true)  -- he may have set out for the way back already
    end
    window = isMeant and open or nil
end)
Hear(GameEvent.GE_FRIST_UI_LOADED, function()
    if window then panels:ShowDialog(window) end
    window = nil
end)

function Common.AutoTaskContinue()
    if not quest and Settings.goOn.Get() then QuestRun.Begin(tasks:GetCurTypeTaskId(TaskMgr.RunTaskType)) end
    QuestRun.Step()
end

return QuestRun
