-- A player who steps among the toadstools is a fox for a while, and strolls about like one. All players there see it.
local OnEvent = require "Lua/OnEvent"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent
local foxBuff, foxModel = 80, 202  -- the row of t_buff, and the model's id
local core = QEND.CoreEntry

local function TurnIntoFox(player)
    local buff = player:GetBuffWithCfgId(foxBuff)
    if not buff then return end
    local param = QEND.SheepParam()
    param.keepTime, param.iState = buff.mLife, 1
    player:OnEnterSheep(param)
    local state = player:GetActorState(QEND.ACTOR_STATE.AS_SHEEP)
    if player.curActorState ~= QEND.ACTOR_STATE.AS_SHEEP or state.m_SheepObj then return end

    local body = core.gSceneLoader:CreateGameObject(foxModel)
    body.transform:SetParent(player.transform, false)
    body.transform.localScale = {x = 0.7, y = 0.7, z = 0.7}
    state.m_SheepObj = body

    -- Smoke appears when the buff ends.
    local smoke = QEND.OnExitBuffEffect()
    smoke:Init(buff.desc, player, player)
    smoke.effectPath = "Effect/skill/fx_smoke"
    table.insert(buff.effects, smoke)
end

local function TurnIntoFoxSoon(player)
    -- After the buff has been added.
    if player then Widgets.After(player.gameObject, 0.01, function() TurnIntoFox(player) end) end
end
OnEvent(GameEvent.GE_SC_ADDBUFF, function(addedBuff)
    if addedBuff.BufferTemplateID == foxBuff then TurnIntoFoxSoon(core.gActorMgr:GetActorByServerID(addedBuff.TargetID)) end
end)
-- Players who were foxes before, and come from another map or change their clothes.
OnEvent(GameEvent.GE_SC_ADDBUFFList, function(buffList) TurnIntoFoxSoon(core.gActorMgr:GetActorByServerID(buffList.TargetID)) end)
OnEvent(GameEvent.GE_OTHERPLAYER_LOAD_OVER, function(_, parameter) TurnIntoFoxSoon(parameter.objParameter) end)
OnEvent(GameEvent.GE_PLAYER_LOADING_OVER, function() TurnIntoFoxSoon(core.gActorMgr.MainPlayer) end)
