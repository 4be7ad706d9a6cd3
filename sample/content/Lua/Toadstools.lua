-- A player who steps among the toadstools is a fox for a while, and strolls about like one. All players there see it.
local Hear = require "Lua/Hear"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent
local bewitched, fox = 80, 202             -- the row of t_buff, and the model's id
local core = QEND.CoreEntry

local function Bewitch(player)
    local buff = player:GetBuffWithCfgId(bewitched)
    if not buff then return end
    local param = QEND.SheepParam()
    param.keepTime, param.iState = buff.mLife, 1
    player:OnEnterSheep(param)
    local state = player:GetActorState(QEND.ACTOR_STATE.AS_SHEEP)
    if player.curActorState ~= QEND.ACTOR_STATE.AS_SHEEP or state.m_SheepObj then return end

    local body = core.gSceneLoader:CreateGameObject(fox)
    body.transform:SetParent(player.transform, false)
    body.transform.localScale = {x = 0.7, y = 0.7, z = 0.7}
    state.m_SheepObj = body

    -- Smoke appears when the buff ends.
    local smoke = QEND.OnExitBuffEffect()
    smoke:Init(buff.desc, player, player)
    smoke.effectPath = "Effect/skill/fx_smoke"
    table.insert(buff.effects, smoke)
end

local function Await(player)
    -- After the buff has been added.
    if player then Widgets.After(player.gameObject, 0.01, function() Bewitch(player) end) end
end
Hear(GameEvent.GE_SC_ADDBUFF, function(told)
    if told.BufferTemplateID == bewitched then Await(core.gActorMgr:GetActorByServerID(told.TargetID)) end
end)
-- Players who were foxes before, and come from another map or change their clothes.
Hear(GameEvent.GE_SC_ADDBUFFList, function(told) Await(core.gActorMgr:GetActorByServerID(told.TargetID)) end)
Hear(GameEvent.GE_OTHERPLAYER_LOAD_OVER, function(_, parameter) Await(parameter.objParameter) end)
Hear(GameEvent.GE_PLAYER_LOADING_OVER, function() Await(core.gActorMgr.MainPlayer) end)
