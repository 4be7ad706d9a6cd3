-- A boss comes in: the game holds its breath while the camera goes around him, and nothing lies over the picture. Then
-- the player has his own camera again, whatever became of the boss. His fall flares up before the player's eyes.
local QEND = Native.QEND
local core, cameras = QEND.CoreEntry, QEND.CameraBossProcedure
local flare = core.GameEffectMgr.BossDeadEffect

local near = 20     -- from the boss
local roar = 304    -- a sound
local met           -- the boss whom the player has seen come in
local rides = false

local function Ride(begins)
    rides = begins
    QEND.MainPanelMgr.Instance.uiCamera.enabled = not begins
    if begins then
        cameras.ChangeToCameraCircleProcedure()
    else
        cameras.ChangeToCameraFllowProcedure()
    end
end

-- Before the camera, where it waits for his fall.
local function PrepareFlare()
    if flare.GameObj then return end
    flare:Load("Animation/effect/BossDeadEffect", function(effect) effect.GameObj:SetActive(false) end)
    flare.GameObj.transform:SetParent(core.gCameraMgr.MainCamera.transform, false)
    flare.GameObj:SetActive(false)
end

function Update()
    if rides then
        if core.GameStart then Ride(false) end
        return
    end
    local player, boss = core.gActorMgr.MainPlayer, core.gActorMgr:GetBoss()
    if not boss or boss:IsDeath() then
        if met and boss and flare.GameObj then flare.GameObj:SetActive(true) end
        met = nil
    elseif boss ~= met and player and not player:IsDeath() then
        local at, his = player.transform.position, boss.transform.position
        if math.sqrt((at.x - his.x) ^ 2 + (at.z - his.z) ^ 2) > near then return end
        met = boss
        PrepareFlare()
        core.gGameMgr:StartTask(core.gGameMgr:OnBossEnter(boss.ConfigID))
        core.gAudioMgr:PlayUISound(roar)
        Ride(true)
    end
end

function OnDisable()
    if rides then Ride(false) end
end
