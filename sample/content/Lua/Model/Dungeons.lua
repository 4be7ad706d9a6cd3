-- How the player asks the server for each kind of dungeon, how many tries he has left today, and how the present run
-- goes. The game's managers keep the server's answers about each kind; for all kinds the same events report the clock,
-- the waves and the end of a run.
local OnEvent = require "Lua/OnEvent"
require "Lua/Net"
local Items = require "Lua/UI/Items"
local Travel = require "Lua/Travel"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core, GameEvent, MyLoc = QEND.CoreEntry, QEND.GameEvent, QEND.MyLoc
local game, player, panels = QEND.NetLogicGame.Instance, QEND.PlayerData.Instance, QEND.MainPanelMgr.Instance
local dungeons = QEND.DungeonMgr.Instance

-- `run` is the present run, or nil: its row of t_dungeon, and once the server has sent them, its fight in that row,
-- when that begins and ends, how many waves it has, how many are beaten and how many monsters are left. At the end it
-- also has its stars, its reward, and whether the automatic fight was on. `chosen` is the number of the row that
-- UIDungeons shows. `onChange` is called after a change that no event reports.
local Dungeons = {run = nil, chests = {}, chosen = 1, onChange = nil}

-- Returns the function `state` for a kind whose stages are rated with stars. `getTriesLeft` returns how many tries
-- are left of a stage.
local function MakeStageState(getStages, getTriesLeft)
    return function(row)
        local stage = getStages()[row.id]
        return stage and {left = getTriesLeft(row, stage), stars = stage.Evaluate} or {}
    end
end

-- The tries left today by the ids of maps, for the kinds whose tries no manager keeps.
local triesLeftByMap = {}

-- Returns the function `state` for a kind whose dungeon has layers that are fought one after the other.
local function MakeLayerState(getInfo)
    return function(row)
        local layers = getInfo()
        if not layers then return {layer = 1, highest = 0, restarts = 0} end
        return {left = triesLeftByMap[row.map], layer = layers.finishLayer + 1, highest = layers.mymaxlayer, restarts = layers.resetNum}
    end
end

-- For each kind, the functions that send its requests to the server, and `state`, whose result `Dungeons.State`
-- describes. `sweepText` is the key of the button for `sweep`, where that takes more or less than one try.
local functionsByKind = {
    route = {
        enter = function(id) game:SendReqDominateRouteChallenge(id) end,
        leave = function() game:SendReqDominateRouteQuit() end,
        sweep = function(row) game:SendReqDominateRouteWipe(row.id, 1) end,
        state = MakeStageState(function() return QEND.LevelFuBenDataMgr.Instance.Stage end, function(_, stage) return stage.MaxNum - stage.Num end),
    },
    boss = {
        enter = function(id) game:SendReqEnterPersonalBoss(id) end,
        leave = function() game:SendReqQuitPersonalBoss() end,
        sweep = function() game:SendReqPersonBossOneKeySweep() end, sweepText = "UI.Dungeon.SweepAll",
        state = function(row)
            local boss = QEND.BossFuBenDataMgr.Instance:GetStagevo(row.id)
            return boss.leftNum >= 0 and {left = boss.leftNum, stars = boss.passFlag} or {}  -- below 0: not known yet
        end,
    },
    waves = {
        enter = function() game:SendReqWaterDungeonEnter() end,
        leave = function() game:SendReqWaterDungeonExit() end,
        state = function(row)
            local today = QEND.ExpFuBenDataMgr.Instance.Info
            return {left = row.tries + today.buyCount - today.time}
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
        state = function(row) return {left = triesLeftByMap[row.map]} end,
    },
    resources = {
        enter = function(id) player.ResLevelData:SendFightRequest(id) end,
        leave = function() player.ResLevelData:SendQuitRequest() end,
        sweep = function(row) player.ResLevelData:SendSweepRequest(row.id, 1) end,
        state = MakeStageState(function() return player.ResLevelData.StageInfo end, function(row) return player.ResLevelData:GetStateNumber(row.id) end),
    },
    rides = {
        enter = function(layer) dungeons:Send_CS_ChallHunLingXianYu(layer) end,
        leave = function() dungeons:Send_CS_HunLingXianYuQuit() end,
        sweep = function() dungeons:Send_CS_ScanHunLingXianYu() end, sweepText = "UI.Dungeon.SweepFloors",
        restart = function() dungeons:Send_CS_ResetHunLingXianYu() end,
        collect = function() dungeons:Send_CS_HunLingXianYuGetAward() end,
        state = MakeLayerState(function() return dungeons.rideInfo end),
    },
    beasts = {
        enter = function(layer) dungeons:Send_CS_ChallLingShouMuDi(layer) end,
        leave = function() dungeons:Send_CS_LingShouMuDiQuit() end,
        sweep = function() dungeons:Send_CS_ScanLingShouMuDi() end, sweepText = "UI.Dungeon.SweepFloors",
        restart = function() dungeons:Send_CS_ResetLingShouMuDi() end,
        state = MakeLayerState(function() return dungeons.fabaoInfo end),
    },
}

function Dungeons.Kind(row) return functionsByKind[row.kind] end

-- Returns the row of the dungeon on this map, or nil.
function Dungeons.FindByMap(map)
    for _, row in ipairs(t_dungeon) do
        if row.map == map then return row end
    end
end

function Dungeons.Choose(kind)
    for number, row in ipairs(t_dungeon) do
        if row.kind == kind then Dungeons.chosen = number end
    end
end

-- Returns the number of the first chest of the route that the player may open now, or nil. These chests open at a
-- number of stars.
function Dungeons.OpenableChest()
    for number, state in ipairs(Dungeons.chests) do
        if state == 1 then return number end
    end
end
function Dungeons.OpenChest() game:SendReqDominateRouteRequestReward(Dungeons.OpenableChest() or 0) end
functionsByKind.route.chest = Dungeons.OpenableChest

-- Returns how far the player is with a dungeon, as far as the server has told:
--  left  the tries that he has left today
--  stars  of his best run, where it is rated
--  isWon  whether he has ever won it, in secret dungeons
--  layer  the next layer, where a dungeon has layers
--  highest  the highest layer that he has ever reached
--  restarts  how often he may begin with the first layer again today
function Dungeons.State(row) return functionsByKind[row.kind].state(row) end

-- Returns the fight that the player would have there now: the row itself, or that of the next layer.
local function NextFight(row)
    return row.layers and row.layers[math.min(Dungeons.State(row).layer, #row.layers)] or row
end

Net.handlers[15004] = function(reader)
    local map, count = reader:ReadInt32(), reader:ReadInt32()
    triesLeftByMap[map] = count
    if Dungeons.onChange then Dungeons.onChange() end
end

-- Returns the fight of this layer, which may be another one than the player's next layer.
local function FightOfLayer(row, layer) return row.layers and row.layers[layer] or NextFight(row) end

-- Returns a time as text: 125 seconds are "2:05".
function Dungeons.FormatTime(seconds) return ("%d:%02d"):format(seconds // 60, seconds % 60) end

-- Returns the reward of the next fight there, for the player's level.
function Dungeons.NextReward(row) return Items.RewardForLevel(NextFight(row).reward) end

-- Returns the highest level of the monsters that the player would fight there now.
function Dungeons.HighestMonsterLevel(row)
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

-- Returns whether there is another fight: always without layers, else until the last layer is won.
function Dungeons.HasNextFight(row) return not row.layers or Dungeons.State(row).layer <= #row.layers end

-- Returns the next layer of the dungeon on this map, or nil if the map has no dungeon with layers.
function Dungeons.NextLayer(map)
    local row = Dungeons.FindByMap(map)
    return row and Dungeons.State(row).layer
end

-- Returns whether the player can get the reward without a fight, because he has won there before.
function Dungeons.CanSweep(row)
    local state = Dungeons.State(row)
    if state.layer then return state.layer <= state.highest end
    return functionsByKind[row.kind].sweep ~= nil and (state.left or 0) > 0 and (state.isWon or state.stars == 3)
end

-- Returns a text that tells why the player can't enter the dungeon now, or nil if he can.
function Dungeons.RefusalText(row)
    local run = Dungeons.run
    local mayGoOn = run and run.row == row and run.stars  -- with the next layer, or once more
    if not mayGoOn and Travel.RefusalText() then return Travel.RefusalText() end
    if player.BaseAttr.Level < (row.level or 1) then return MyLoc.Format("UI.Bag.Needs", row.level) end
    local triesLeft = Dungeons.State(row).left
    if triesLeft and triesLeft <= 0 then return MyLoc.Format("UI.Dungeon.Left", 0) end
end

function Dungeons.Enter(row)
    local refusal = Dungeons.RefusalText(row)
    if refusal then return Common.ShowTips(refusal) end
    require("Lua/Model/QuestRun").End()
    if not Dungeons.run then Travel.ExpectAnswer() end  -- in a run, the next layer comes to the same map
    functionsByKind[row.kind].enter(Dungeons.State(row).layer or row.id or 1)
end

-- --- The present run

local eventManager = core.gEventMgr

local function GetOrAddRun()
    local row = Dungeons.FindByMap(QEND.MapMgr.Instance.EnterMapId)
    if not row then return nil end
    Dungeons.run = Dungeons.run or {row = row, beginsAt = 0, endsAt = 0, waves = 0, beatenWaves = 0, monstersLeft = 0}
    return Dungeons.run
end

-- Returns whether the player is in a run that is neither won nor lost yet.
function Dungeons.IsRunOpen() return Dungeons.run ~= nil and not Dungeons.run.stars end

-- Leaves the dungeon. That also works before the server has sent anything about the run.
function Dungeons.Leave()
    local run = GetOrAddRun()
    if not run then return end
    Travel.ExpectAnswer()
    functionsByKind[run.row.kind].leave()
end

-- Ends the game's countdown once the server has begun the fight. A player who comes later, or comes back, is in the
-- fight at once.
local function EndCountdown()
    local dungeon, run = QEND.DungeonMono.instance, Dungeons.run
    if not dungeon or not run or not run.fight or QEND.UiUtil.GetNowTimeStamp() < run.beginsAt then return end
    dungeon.delTime = -1
    dungeon:LoadMonsterLate()
end
OnEvent(GameEvent.GE_CC_DungeonStartTimeDown, EndCountdown)

local handlers = {
    [GameEvent.GE_SC_DungeonCountDown] = function(clock)
        local run = GetOrAddRun()
        if not run then return end
        local endsAt = QEND.UiUtil.GetNowTimeStamp() + clock.time
        if run.stars and endsAt > run.endsAt + 5 then  -- the next layer, which a teammate may have chosen
            run.stars, run.fight, run.beatenWaves = nil, nil, 0
            core.gAutoAIMgr.AutoFight = run.wasAutoFight
            panels:HideDialog("UIDungeonEnd", true)
        end
        if not run.fight then
            run.fight = FightOfLayer(run.row, clock.id)
            run.beginsAt = endsAt - run.fight.lasts  -- a countdown comes before the fight
        end
        run.endsAt, run.waves = endsAt, clock.line
        EndCountdown()
    end,
    [GameEvent.GE_SC_StoryStep] = function(step)
        local run = GetOrAddRun()
        if run then run.beatenWaves, run.monstersLeft = step.stepId, step.id end
    end,
    [GameEvent.GE_SC_DungeonPassResult] = function(result)
        local run = GetOrAddRun()
        if not run then return end
        if result.result > 0 and functionsByKind[run.row.kind].collect then functionsByKind[run.row.kind].collect() end
        if run.stars then return end  -- the server sends it again after a lost connection
        run.fight = FightOfLayer(run.row, result.id)
        run.stars, run.reward = result.result, Items.RewardForLevel(run.fight.reward)
        local fighter = core.gAutoAIMgr
        run.wasAutoFight, fighter.AutoFight = fighter.AutoFight and not fighter.StrikesBack, false
        -- Before that, the player sees the last monster fall, and what he has won by it.
        Widgets.After(eventManager.gameObject, 2, function()
            if Dungeons.run == run and run.stars then panels:ShowDialog("UIDungeonEnd") end
        end)
    end,
}
for event, call in pairs(handlers) do OnEvent(event, call) end

-- A run ends when another map is loaded.
OnEvent(GameEvent.GE_BEGIN_LOADSCENE, function() Dungeons.run = nil end)

OnEvent(GameEvent.GE_SC_DominateRouteData, function(answer)
    for number, chest in ipairs(answer.veillist) do Dungeons.chests[number] = chest.RewardState end
end)

-- Shows what was in an opened chest.
OnEvent(GameEvent.GE_SC_BackDominateRouteBoxReward, function(answer)
    local chest = t_routechest[answer.id]
    if answer.result == 0 and chest then Items.ShowReward(chest.reward) end
end)

-- --- Refused requests, and rewards without a fight

local function ShowRefusal() Common.ShowTips(MyLoc.Get("UI.Dungeon.Refused")) end

local function ShowSwept() Common.ShowTips(MyLoc.Get("UI.Dungeon.Swept")) end
for _, event in ipairs {
    GameEvent.GE_SC_BackDominateRouteWipe, GameEvent.GE_SecretDungeonSweepReward, GameEvent.GE_SC_SCanHunlingXianYuResult,
    GameEvent.GE_SC_SCanLingShouMuDiResult,
} do
    OnEvent(event, function(answer)
        if answer.result == 0 then ShowSwept() end
    end)
end
OnEvent(GameEvent.GE_RESLEVEL_SWEEP_END, ShowSwept)

for _, event in ipairs {
    GameEvent.GE_SC_BackDominateRouteChallenge, GameEvent.GE_SC_BackDominateRouteWipe, GameEvent.GE_SC_BackDominateRouteBoxReward,
    GameEvent.GE_BackEnterResultPersonalBoss,
    GameEvent.GE_WaterDungeonEnterResult, GameEvent.GE_ResEnterSimpleSecrectDupl, GameEvent.GE_SecretDungeonSweep,
    GameEvent.GE_EnterTreasureDupl, GameEvent.GE_SC_ChallHunlingXianYu, GameEvent.GE_SC_SCanHunlingXianYuResult,
    GameEvent.GE_SC_ResetHunlingXianYu, GameEvent.GE_SC_ChallLingShouMuDi, GameEvent.GE_SC_SCanLingShouMuDiResult,
    GameEvent.GE_SC_ResetLingShouMuDi,
} do
    OnEvent(event, function(answer)
        if answer.result ~= 0 then ShowRefusal() end
    end)
end
for _, event in ipairs {GameEvent.GE_RESLEVEL_FIGHT, GameEvent.GE_RESLEVEL_SWEEP, GameEvent.GE_RESLEVEL_BUY_NUMBER} do
    OnEvent(event, function(_, parameter)
        if parameter.intParameter ~= 0 then ShowRefusal() end
    end)
end

-- In the secret dungeon a sweep takes a while, and then the game has to ask the server for its reward.
local collectTimer
local function CollectRewardLater(sweep)
    if collectTimer then collectTimer:Cancel() end
    collectTimer = Widgets.After(eventManager.gameObject, sweep.second + 1, function()
        collectTimer = nil
        game:SendReqSecretDungeonSweepReward(sweep.id)
    end)
end
OnEvent(GameEvent.GE_SecretDungeonSweep, function(answer)
    if answer.result == 0 then CollectRewardLater(answer) end
end)
-- A sweep may still be going on when the player logs in.
OnEvent(GameEvent.GE_SecretDungeonSweepInfo, CollectRewardLater)

-- Forgets the runs, chests and sweeps of the last role.
function Dungeons.Reset()
    Dungeons.run, Dungeons.chests, triesLeftByMap = nil, {}, {}
    if collectTimer then collectTimer:Cancel() end
    collectTimer = nil
end

return Dungeons
