-- A boss comes in: the game holds its breath while the camera goes around him, and nothing lies over the picture. Then
-- the player has his own camera again, whatever became of the boss; it stands farther back while they fight. His fall
-- flares up before the player's eyes.
local QEND = Native.QEND
local core, cameras = QEND.CoreEntry, QEND.CameraBossProcedure
local flare = core.GameEffectMgr.BossDeadEffect

local near, fights = 20, 12  -- from the boss; whom he fights already is not disturbed
local back = 13              -- the camera's distance in the fight
local roar = 304             -- a sound
local met                    -- the boss whom the player has seen come in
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

-- How far the player is from a boss who lives; none without one.
local function Distance(boss)
    local player = core.gActorMgr.MainPlayer
    if not boss or boss:IsDeath() or not player or player:IsDeath() then return nil end
    local at, his = player.transform.position, boss.transform.position
    return math.sqrt((at.x - his.x) ^ 2 + (at.z - his.z) ^ 2)
end

local function StepBack(inFight)
    local camera = core.gCameraMgr.MainCamera
    local follow = camera and camera.gameObject:GetComponent(QEND.CameraFollow)
    if not follow then return end
    local way = (inFight and back or follow.m_initDistance) - follow.m_distance
    if math.abs(way) > 0.01 then follow.m_distance = follow.m_distance + way * 0.05 end
end

function Update()
    if rides then
        if core.GameStart then Ride(false) end
        return
    end
    local boss = core.gActorMgr:GetBoss()
    local distance = Distance(boss)
    StepBack(distance and distance < near)
    if not boss or boss:IsDeath() then
        if met and boss and flare.GameObj then flare.GameObj:SetActive(true) end
        met = nil
    end
    if not distance or distance > near or boss == met then return end
    met = boss
    PrepareFlare()
    core.gEventMgr:TriggerEvent(QEND.GameEvent.GE_FuBen_BossRefresh, nil)  -- the map answers
    if distance < fights then return end
    core.gGameMgr:StartTask(core.gGameMgr:OnBossEnter(boss.ConfigID))
    core.gAudioMgr:PlayUISound(roar)
    Ride(true)
end

function OnDisable()
    if rides then Ride(false) end
end
