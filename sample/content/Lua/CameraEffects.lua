-- Stands on the main camera of a map, and switches its effects on and off by the player's setting. Bent air over fires
-- and trails redraw the whole picture once more, the player's shape behind something four times. So below the highest
-- setting the shape shows only while a boss hides him.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core, quality = QEND.CoreEntry, QEND.EnumPic
local silhouette, trails = self.gameObject:GetComponent(QEND.DepthEffect), self.gameObject:GetComponent(QEND.MotionBlur)
-- Seconds between two checks; whether the setting is the lowest, and the highest.
local checkSeconds, isLowest, isHighest = 0.13, true, false

local function ReadSetting()
    local setting = QEND.SettingManager.Instance.PicSetting
    isLowest = setting == quality.LOW
    core.m_bUseDistort = not isLowest
    isHighest = setting == quality.HEIGHT
end
local StartListening
StartListening, OnDestroy = Widgets.ListenFunctions {[QEND.GameEvent.GE_SETTING_CHANGE] = ReadSetting}
StartListening()
ReadSetting()

-- Returns whether a boss stands between the camera and the player, or so near to the player that it covers him.
local function IsHidden(player)
    local cameraPosition, playerPosition = self.transform.position, player.transform.position
    local x, z = playerPosition.x - cameraPosition.x, playerPosition.z - cameraPosition.z
    local playerDistance = math.sqrt(x * x + z * z)
    for _, actor in ipairs(core.gActorMgr:GetAllMonsterActors()) do
        if actor.mActorType == QEND.ActorType.AT_BOSS and not actor:IsDeath() then
            local bossPosition = actor.transform.position
            local distanceAlong = ((bossPosition.x - cameraPosition.x) * x + (bossPosition.z - cameraPosition.z) * z) / playerDistance
            local distanceAside = math.abs((bossPosition.x - cameraPosition.x) * z - (bossPosition.z - cameraPosition.z) * x) / playerDistance
            if distanceAlong > 0 and distanceAlong < playerDistance + 1 and distanceAside < 2 then return true end
        end
    end
    return false
end

function Start()
    Widgets.After(self.gameObject, checkSeconds, Start)
    local player = core.gActorMgr.MainPlayer
    if not player then return end
    silhouette.enabled = isHighest or IsHidden(player)
    -- The effect looks for the player on a layer of its own, and new equipment isn't on that layer yet.
    if silhouette.enabled then QEND.CommonTools.SetMainLayer(player.gameObject, player.resid) end
    -- While the player has less than a fifth of his health, everything that moves leaves a trail.
    local health = player.mBaseAttr.CurHP / math.max(player.mBaseAttr.MaxHP, 1)
    trails.enabled = not isLowest and health > 0 and health < 0.2
end
