-- Whoever steps among the toadstools is a fox for a while, and strolls about like one.
local QEND = Native.QEND
local bewitched, fox = 80, 202             -- rows of t_buff and of the models
local core = QEND.CoreEntry
local events, gained = core.gEventMgr, QEND.GameEvent.GE_CC_ADDBUFF

local function Change(_, parameter)
    local player = core.gActorMgr.MainPlayer
    local buff = parameter.longParameter == bewitched and player and player:GetBuffWithCfgId(bewitched)
    if not buff then return end
    local param = QEND.SheepParam()
    param.keepTime, param.iState = buff.mLife, 1
    player:OnEnterSheep(param)
    if player.curActorState ~= QEND.ACTOR_STATE.AS_SHEEP then return end

    local body = core.gSceneLoader:CreateGameObject(fox)
    body.transform:SetParent(player.transform, false)
    body.transform.localScale = {x = 0.7, y = 0.7, z = 0.7}
    player:GetActorState(QEND.ACTOR_STATE.AS_SHEEP).m_SheepObj = body

    -- The spell goes up in smoke.
    local smoke = QEND.OnExitBuffEffect()
    smoke:Init(buff.desc, player, player)
    smoke.effectPath = "Effect/skill/fx_smoke"
    table.insert(buff.effects, smoke)
end

function OnEnable() events:AddListener(gained, Change, false) end
function OnDisable()
    if IsAlive(events) then events:RemoveListener(gained, Change) end
end
