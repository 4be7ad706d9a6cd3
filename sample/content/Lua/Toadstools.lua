-- Whoever steps among the toadstools is a fox for a while, and strolls about like one.
local Hear = require "Lua/Hear"
local QEND = Native.QEND
local bewitched, fox = 80, 202             -- rows of t_buff and of the models
local core = QEND.CoreEntry

Hear(QEND.GameEvent.GE_CC_ADDBUFF, function(_, parameter)
    local player = core.gActorMgr.MainPlayer
    local buff = parameter.longParameter == bewitched and player and player:GetBuffWithCfgId(bewitched)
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

    -- The spell goes up in smoke.
    local smoke = QEND.OnExitBuffEffect()
    smoke:Init(buff.desc, player, player)
    smoke.effectPath = "Effect/skill/fx_smoke"
    table.insert(buff.effects, smoke)
end)
