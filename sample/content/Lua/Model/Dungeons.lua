-- The dungeons: how one asks for each kind, how often it is left today, and how the present run goes. The game's managers
-- keep what the server tells of each kind; all kinds tell their clock, their waves and their end in the same way.
local Hear = require "Lua/Hear"
require "Lua/Net"
local Items = require "Lua/UI/Items"
local Travel = require "Lua/Travel"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core, GameEvent, MyLoc = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc
local game, player, panels = QEND.NetLogicGame.Instance, QEND.PlayerData.Instance, QEND.MainPanelMgr.Instance
local dungeons = QEND.DungeonMgr.Instance

-- `run` is the present one: its row of t_dungeon, and once the server has told, its fight in that row, when that begins and ends,
-- how many waves it has, how many are beaten and how many monsters are left. At the end it also has its stars, its reward, and
-- whether the automatic fight was on. `chosen` is the number of the row that UIDungeons tells about. `changed` is called with
-- news that no event tells.
local Dungeons = {run = nil, chests = {}, chosen = 1, changed = nil}

-- For dungeons with a rating: `left` gives the tries that are left of a stage.
local function OfStage(stages, left)
    return function(row)
        local stage = stages()[row.id]
        return stage and {left = left(row, stage), stars = stage.Evaluate} or {}
    end
end

-- The tries left today, by maps, for the kinds of which no manager keeps them.
local tries = {}

-- For dungeons with layers, which follow each other.
local function OfLayers(info)
    return function(row)
        local now = info()
        if not now then return {layer = 1, highest = 0, restarts = 0} end
        return {left = tries[row.map], layer = now.finishLayer + 1, highest = now.mymaxlayer, restarts = now.resetNum}
    end
end

-- For each kind, how one asks the server, and in `state` what `Dungeons.State` gives.
local kinds = {
    route = {
        enter = function(id) game:SendReqDominateRouteChallenge(id) end,
        leave = function() game:SendReqDominateRouteQuit() end,
        sweep = function(row) game:SendReqDominateRouteWipe(row.id, 1) end,
        state = OfStage(function() return QEND.LevelFuBenDataMgr.Instance.Stage end, function(_, stage) return stage.MaxNum - stage.Num end),
    },
    boss = {
        enter = function(id) game:SendReqEnterPersonalBoss(id) end,
        leave = function() game:SendReqQuitPersonalBoss() end,
        sweep = function() game:SendReqPersonBossOneKeySweep() end,
        state = function(row)
            local boss = QEND.BossFuBenDataMgr.Instance:GetStagevo(row.id)
            return boss.leftNum >= 0 and {left = boss.leftNum, stars = boss.passFlag} or {}  -- below 0 the server hasn't told
        end,
    },
    waves = {
        enter = function() game:SendReqWaterDungeonEnter() end,
        leave = function() game:SendReqWaterDungeonExit() end,
        state = function(row)
            local day = QEND.ExpFuBenDataMgr.Instance.Info
            return {left = row.tries + day.buyCount - day.time}
        end,
    },
    secret = {
        enter = function(id) game:SendReqEnterSimpleSecrectDupl(id, 0, 0) end,
        leave = function() game:SendReqExitSimpleSecrectDupl() end,
        sweep = function(row) game:SendReqSecretDungeonSweep(row.id, 1) end,
        state = function(row)
            local secret = QEND.SecretDuplDataMgr.Instance
            return {left = secret.counts, isWon = secret.simpleMaxLayerCount >= (row.id or 1)}
        end,
    },
    treasure = {
        enter = function(id) game:SendEnterTreasureDupl(id) end,
        leave = function() game:SendQuitTreasureDupl() end,
        state = function(row) return {left = tries[row.map]} end,
    },
    resources = {
        enter = function(id) player.ResLevelData:SendFightRequest(id) end,
        leave = function() player.ResLevelData:SendQuitRequest() end,
        sweep = function(row) player.ResLevelData:SendSweepRequest(row.id, 1) end,
        state = OfStage(function() return player.ResLevelData.StageInfo end, function(row) return player.ResLevelData:GetStateNumber(row.id) end),
    },
    rides = {
        enter = function(layer) dungeons:Send_CS_ChallHunLingXianYu(layer) end,
        leave = function() dungeons:Send_CS_HunLingXianYuQuit() end,
        sweep = function() dungeons:Send_CS_ScanHunLingXianYu() end,
        restart = function() dungeons:Send_CS_ResetHunLingXianYu() end,
        collect = function() dungeons:Send_CS_HunLingXianYuGetAward() end,
        state = OfLayers(function() return dungeons.rideInfo end),
    },
    beasts = {
        enter = function(layer) dungeons:Send_CS_ChallLingShouMuDi(layer) end,
        leave = function() dungeons:Send_CS_LingShouMuDiQuit() end,
        sweep = function() dungeons:Send_CS_ScanLingShouMuDi() end,
        restart = function() dungeons:Send_CS_ResetLingShouMuDi() end,
        state = OfLayers(function() return dungeons.fabaoInfo end),
    },
}

function Dungeons.Kind(row) return kinds[row.kind] end

-- The row of the dungeon that lies in this map, if one does.
function Dungeons.On(map)
    for _, row in ipairs(t_dungeon) do
        if row.map == map then return row end
    end
end

function Dungeons.Choose(kind)
    for number, row in ipairs(t_dungeon) do
        if row.kind == kind then Dungeons.chosen = number end
    end
end

-- The chests for the stars of the route: the first one that he may open, if any.
function Dungeons.Chest()
    for number, state in ipairs(Dungeons.chests) do
        if state == 1 then return number end
    end
end
function Dungeons.OpenChest() game:SendReqDominateRouteRequestReward(Dungeons.Chest() or 0) end
kinds.route.chest = Dungeons.Chest

-- How far the player is with a dungeon, as much as the server has told:
--     left       the tries that he has left today
--     stars      of his best run, where it is rated
--     isWon      whether he has ever won it, in secret dungeons
--     layer      the next one, where layers follow each other
--     highest    the highest layer that he has ever reached
--     restarts   how often he may begin with the first layer again today
function Dungeons.State(row) return kinds[row.kind].state(row) end

-- What he would fight there now: the row itself, or that of the next layer.
local function NextFight(row)
    return row.layers and row.layers[math.min(Dungeons.State(row).layer, #row.layers)] or row
end

Net.heard[15004] = function(reader)
    local map, left = reader:ReadInt32(), reader:ReadInt32()
    tries[map] = left
    if Dungeons.changed then Dungeons.changed() end
end

-- The fight of this layer, which may be another one than his next.
local function FightOf(row, layer) return row.layers and row.layers[layer] or NextFight(row) end

-- How times are written.
function Dungeons.Time(seconds) return ("%d:%02d"):format(seconds // 60, seconds % 60) end

-- What he wins there at his level.
function Dungeons.Reward(row) return Items.Reward(NextFight(row).reward) end

-- The highest level of those who wait there for somebody of his.
function Dungeons.Danger(row)
    local fight, highest = NextFight(row), 0
    local waves = fight.waves
    for _, grown in ipairs(fight.grown) do
        if player.BaseAttr.Level >= grown.level then waves = grown.waves end
    end
    for _, wave in ipairs(waves) do
        for _, group in ipairs(wave) do highest = math.max(highest, t_monster[group.monster].level) end
    end
    return highest
end

-- One without layers always has another run.
function Dungeons.HasNext(row) return not row.layers or Dungeons.State(row).layer <= #row.layers end

-- The next layer on the ground of this map; none where there are no layers.
function Dungeons.Layer(map)
    local row = Dungeons.On(map)
    return row and Dungeons.State(row).layer
end

-- Whether what he has won there before comes again without a fight.
function Dungeons.CanSweep(row)
    local now = Dungeons.State(row)
    if now.layer then return now.layer <= now.highest end
    return kinds[row.kind].sweep ~= nil and (now.left or 0) > 0 and (now.isWon or now.stars == 3)
end

-- Why he can't enter it now, if he can't.
function Dungeons.Refusal(row)
    local here, run = t_map[QEND.MapMgr.Instance.EnterMapId], Dungeons.run
    local isBusy = run and (run.row ~= row or not run.stars)
    if isBusy or here and (here.activity or 0) ~= 0 then return MyLoc.Get("UI.Dungeon.NotHere") end
    if player.BaseAttr.Level < (row.level or 1) then return MyLoc.Format("UI.Bag.Needs", row.level) end
    local left = Dungeons.State(row).left
    if left and left <= 0 then return MyLoc.Format("UI.Dungeon.Left", 0) end
end

function Dungeons.Enter(row)
    local why = Dungeons.Refusal(row)
    if why then return Common.ShowTips(why) end
    require("Lua/Model/QuestRun").End()
    if not Dungeons.run then Travel.Wait() end  -- else the next layer comes to him
    kinds[row.kind].enter(Dungeons.State(row).layer or row.id or 1)
end

-- --- The present run

local events = core.gEventMgr

local function Run()
    local row = Dungeons.On(QEND.MapMgr.Instance.EnterMapId)
    if not row then return nil end
    Dungeons.run = Dungeons.run or {row = row, begins = 0, ends = 0, waves = 0, beaten = 0, left = 0}
    return Dungeons.run
end

-- He can leave before the server has told anything of his run, too.
function Dungeons.Leave()
    local run = Run()
    if not run then return end
    Travel.Wait()
    kinds[run.row.kind].leave()
end

-- The game's countdown ends when the server begins the fight. Whoever comes later, or comes back, is in the fight at once.
local function MeetFight()
    local dungeon, run = QEND.DungeonMono.instance, Dungeons.run
    if not dungeon or not run or not run.fight or QEND.UiUtil.GetNowTimeStamp() < run.begins then return end
    dungeon.delTime = -1
    dungeon:LoadMonsterLate()
end
Hear(GameEvent.GE_CC_DungeonStartTimeDown, MeetFight)

local heard = {
    [GameEvent.GE_SC_DungeonCountDown] = function(clock)
        local run = Run()
        if not run then return end
        local ends = QEND.UiUtil.GetNowTimeStamp() + clock.time
        if run.stars and ends > run.ends + 5 then  -- the next layer, where a mate may have led him
            run.stars, run.fight, run.beaten = nil, nil, 0
            core.gAutoAIMgr.AutoFight = run.fights
            panels:HideDialog("UIDungeonEnd", true)
        end
        if not run.fight then
            run.fight = FightOf(run.row, clock.id)
            run.begins = ends - run.fight.lasts  -- he has a moment before
        end
        run.ends, run.waves = ends, clock.line
        MeetFight()
    end,
    [GameEvent.GE_SC_StoryStep] = function(step)
        local run = Run()
        if run then run.beaten, run.left = step.stepId, step.id end
    end,
    [GameEvent.GE_SC_DungeonPassResult] = function(result)
        local run = Run()
        if not run then return end
        if result.result > 0 and kinds[run.row.kind].collect then kinds[run.row.kind].collect() end
        if run.stars then return end  -- he hears it again after a lost connection
        run.fight = FightOf(run.row, result.id)
        run.stars, run.reward = result.result, Items.Reward(run.fight.reward)
        local fighter = core.gAutoAIMgr
        run.fights, fighter.AutoFight = fighter.AutoFight and not fighter.StrikesBack, false
        -- First he sees the last monster fall, and what he has won by it.
        Widgets.After(events.gameObject, 2, function()
            if Dungeons.run == run and run.stars then panels:ShowDialog("UIDungeonEnd") end
        end)
    end,
}
for event, call in pairs(heard) do Hear(event, call) end

-- A run ends with its map.
Hear(GameEvent.GE_BEGIN_LOADSCENE, function() Dungeons.run = nil end)

Hear(GameEvent.GE_SC_DominateRouteData, function(answer)
    for number, chest in ipairs(answer.veillist) do Dungeons.chests[number] = chest.RewardState end
end)

-- What was in the chest.
Hear(GameEvent.GE_SC_BackDominateRouteBoxReward, function(answer)
    local chest = t_routechest[answer.id]
    if answer.result == 0 and chest then Items.TellPaid(chest.reward) end
end)

-- --- What the server refuses, and what it grants without a fight

local function Refuse() Common.ShowTips(MyLoc.Get("UI.Dungeon.Refused")) end

local function OnSwept() Common.ShowTips(MyLoc.Get("UI.Dungeon.Swept")) end
for _, event in ipairs {
    GameEvent.GE_SC_BackDominateRouteWipe, GameEvent.GE_SecretDungeonSweepReward, GameEvent.GE_SC_SCanHunlingXianYuResult,
    GameEvent.GE_SC_SCanLingShouMuDiResult,
} do
    Hear(event, function(answer)
        if answer.result == 0 then OnSwept() end
    end)
end
Hear(GameEvent.GE_RESLEVEL_SWEEP_END, OnSwept)

for _, event in ipairs {
    GameEvent.GE_SC_BackDominateRouteChallenge, GameEvent.GE_SC_BackDominateRouteWipe, GameEvent.GE_SC_BackDominateRouteBoxReward,
    GameEvent.GE_BackEnterResultPersonalBoss,
    GameEvent.GE_WaterDungeonEnterResult, GameEvent.GE_ResEnterSimpleSecrectDupl, GameEvent.GE_SecretDungeonSweep,
    GameEvent.GE_EnterTreasureDupl, GameEvent.GE_SC_ChallHunlingXianYu, GameEvent.GE_SC_SCanHunlingXianYuResult,
    GameEvent.GE_SC_ResetHunlingXianYu, GameEvent.GE_SC_ChallLingShouMuDi, GameEvent.GE_SC_SCanLingShouMuDiResult,
    GameEvent.GE_SC_ResetLingShouMuDi,
} do
    Hear(event, function(answer)
        if answer.result ~= 0 then Refuse() end
    end)
end
for _, event in ipairs {GameEvent.GE_RESLEVEL_FIGHT, GameEvent.GE_RESLEVEL_SWEEP, GameEvent.GE_RESLEVEL_BUY_NUMBER} do
    Hear(event, function(_, parameter)
        if parameter.intParameter ~= 0 then Refuse() end
    end)
end

-- In the secret dungeon a sweep takes a while, and then one has to ask for what it has brought.
local collects
local function Collect(sweep)
    if collects then collects:Cancel() end
    collects = Widgets.After(events.gameObject, sweep.second + 1, function()
        collects = nil
        game:SendReqSecretDungeonSweepReward(sweep.id)
    end)
end
Hear(GameEvent.GE_SecretDungeonSweep, function(answer)
    if answer.result == 0 then Collect(answer) end
end)
-- Of a sweep that goes on while he logs in.
Hear(GameEvent.GE_SecretDungeonSweepInfo, Collect)

-- Another role comes, with chests and sweeps of its own.
function Dungeons.Reset()
    Dungeons.run, Dungeons.chests, tries = nil, {}, {}
    if collects then collects:Cancel() end
    collects = nil
end

return Dungeons
