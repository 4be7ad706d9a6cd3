-- The entrance of a boss: the game pauses while he roars and the camera goes around him, and all panels are hidden.
-- Then the player has his own camera again, whatever became of the boss; it stands farther back while they fight. When
-- the boss falls, a flash shows before the player's eyes.
local QEND, engine = Native.QEND, Native.engine
local core, cameras = QEND.CoreEntry, QEND.CameraBossProcedure
local flare = core.GameEffectMgr.BossDeadEffect

-- Metres: where the player meets the boss, and where no entrance is shown any more, as the fight has begun.
local meetingDistance, fightDistance = 20, 12
local fightCameraDistance = 13   -- the camera's distance in the fight
local roarSound = 304            -- the id of a sound
local metBossId                  -- the ServerID of the boss whom the player has met: after a lost connection the boss has another body
local isEntrancePlaying = false  -- whether the camera goes around him now
local pauseTask                  -- the task that pauses the game while he comes in

-- The camera comes near and goes a quarter of a circle around the boss, until it has the player before it. It takes a step in
-- each frame, as if there were 60 a second: when there are fewer, the missing steps are taken here.
local function CircleCameraAround(boss, player)
    cameras.ChangeToCameraCircleProcedure()
    local circle = core.gCameraMgr.MainCamera.gameObject:GetComponent(QEND.CameraCircle)
    local bossPosition, playerPosition = boss.transform.position, player.transform.position
    circle.m_initDistance, circle.m_dstDistance, circle.m_height = 30, 13, 6.5
    circle.m_InitRotaionAngle = math.deg(math.atan(playerPosition.x - bossPosition.x, playerPosition.z - bossPosition.z)) - circle.AccmulatedRotation
    local stepsPerSecond, seconds, steps = 60, 4, 0
    engine.Tweens.Number(self.gameObject, function() return 0 end, function(dueSteps)
        steps = steps + 1
        while steps < dueSteps and IsAlive(circle) do
            circle:UpdateMainCameraTransform()
            steps = steps + 1
        end
    end, stepsPerSecond * seconds, seconds):Ease(engine.Easing.Linear)
end

-- Returns how far the player is from the boss; nil when one of them is dead or missing.
local function Distance(boss)
    local player = core.gActorMgr.MainPlayer
    if not boss or boss:IsDeath() or not player or player:IsDeath() then return nil end
    local playerPosition, bossPosition = player.transform.position, boss.transform.position
    return math.sqrt((playerPosition.x - bossPosition.x) ^ 2 + (playerPosition.z - bossPosition.z) ^ 2)
end

-- The game's second camera for bosses would stand far behind the player and look at the sky over the boss. So it looks down on
-- both, until the player has his own camera again.
local bossCameraHeight, bossCameraDistance = 17, 15
local function PlaceBossCamera(boss)
    local camera, distance = core.gCameraMgr.MainCamera, Distance(boss)
    local bossCamera = camera and camera.gameObject:GetComponent(QEND.CameraLookAtBoss)
    if bossCamera and distance then bossCamera.m_height, bossCamera.distwithplayer = bossCameraHeight, bossCameraDistance - distance end
end

local goalDistance, distanceTween  -- the distance that the camera goes to, and the tween that takes it there

local function SetEntrancePlaying(isPlaying)
    isEntrancePlaying, goalDistance = isPlaying, nil
    QEND.MainPanelMgr.Instance.uiCamera.enabled = not isPlaying
    core.gAutoAIMgr.IsSuspend = isPlaying
    if not isPlaying then cameras.ChangeToCameraFllowProcedure() end
end

-- Ends the camera's ride early.
local function StopEntrance()
    core.gGameMgr:StopTask(pauseTask)
    SetEntrancePlaying(false)
end

local function Entrance() return self.transform:Find("Entrance").gameObject end

-- Returns whether the player has skipped the entrance. His first touch shows a button, and a touch of that skips the
-- rest.
local function IsSkipped()
    local skip = Entrance():GetComponent(QEND.SkipTheAnimation)
    return skip ~= nil and skip.IsSkiped
end

-- Turns the boss to the player, and plays the effects of his entrance around him.
local function PlayEntranceEffects(boss, player)
    local entrance, bossPosition, playerPosition = Entrance(), boss.transform.position, player.transform.position
    self.transform.position = bossPosition
    boss.transform:LookAt({x = playerPosition.x, y = bossPosition.y, z = playerPosition.z})
    entrance:SetActive(false)
    entrance:SetActive(true)
    core.gAudioMgr:PlayUISound(roarSound)
end

-- Loads the flash for the boss's fall ahead, and hangs it hidden before the camera.
local function PrepareFlare()
    if flare.GameObj then return end
    flare:Load("Animation/effect/BossDeadEffect", function(effect) effect.GameObj:SetActive(false) end)
    flare.GameObj.transform:SetParent(core.gCameraMgr.MainCamera.transform, false)
    flare.GameObj:SetActive(false)
end

local function AdjustCameraDistance(isInFight)
    local camera = core.gCameraMgr.MainCamera
    local followingCamera = camera and camera.gameObject:GetComponent(QEND.CameraFollow)
    if not followingCamera then return end
    local distance = isInFight and fightCameraDistance or followingCamera.m_initDistance
    if distance == goalDistance then return end
    goalDistance = distance
    if distanceTween then distanceTween:Cancel() end
    distanceTween = engine.Tweens.Number(self.gameObject, function() return followingCamera.m_distance end,
        function(value) followingCamera.m_distance = value end, distance, 1)
end

function Update()
    local isSceneRunning = QEND.CutSceneManager.Instance.CurID ~= 0  -- a scripted scene shows how he comes in
    if isEntrancePlaying and (isSceneRunning or IsSkipped()) then StopEntrance() end
    if isEntrancePlaying then
        if core.GameStart then SetEntrancePlaying(false) else PlaceBossCamera(core.gActorMgr:GetBoss()) end
        return
    end
    local boss = core.gActorMgr:GetBoss()
    local distance = Distance(boss)
    AdjustCameraDistance(distance and distance < meetingDistance)
    if boss and boss:IsDeath() then
        if metBossId and flare.GameObj then flare.GameObj:SetActive(true) end
        metBossId = nil
    end
    if not distance or distance > meetingDistance and not isSceneRunning or boss.ServerID == metBossId then return end
    metBossId = boss.ServerID
    PrepareFlare()
    core.gEventMgr:TriggerEvent(QEND.GameEvent.GE_FuBen_BossRefresh, nil)  -- the map plays its own sequence
    if distance < fightDistance or isSceneRunning or boss.mBaseAttr.CurHP < boss.mBaseAttr.MaxHP then return end
    pauseTask = core.gGameMgr:StartTask(core.gGameMgr:OnBossEnter(boss.ConfigID))
    local player = core.gActorMgr.MainPlayer
    player:StopMove(true)
    SetEntrancePlaying(true)
    CircleCameraAround(boss, player)
    PlayEntranceEffects(boss, player)
end

-- A player who leaves during the entrance has his own camera in the next map.
function OnDisable()
    if isEntrancePlaying and core.gGameMgr then StopEntrance() end  -- gGameMgr is nil when the whole game ends
end
