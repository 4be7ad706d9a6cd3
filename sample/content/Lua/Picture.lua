-- Stands on the main camera of a map, and switches its effects on and off by the player's setting. Bent air over fires
-- and trails redraw the whole picture once more, the player's shape behind something four times. So below the highest
-- setting the shape shows only while a boss hides him.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local core, level = QEND.CoreEntry, QEND.EnumPic
local behind, trails = self.gameObject:GetComponent(QEND.DepthEffect), self.gameObject:GetComponent(QEND.MotionBlur)
-- Seconds between two checks; whether the setting is the lowest, and the highest.
local pause, cheap, fine = 0.13, true, false

local function Adjust()
    local setting = QEND.SettingManager.Instance.PicSetting
    cheap = setting == level.LOW
    core.m_bUseDistort = not cheap
    fine = setting == level.HEIGHT
end
local Hear
Hear, OnDestroy = Widgets.Listen {[QEND.GameEvent.GE_SETTING_CHANGE] = Adjust}
Hear()
Adjust()

-- Returns whether a boss stands between the camera and the player, or so near to the player that it covers him.
local function IsHidden(player)
    local eye, at = self.transform.position, player.transform.position
    local x, z = at.x - eye.x, at.z - eye.z
    local length = math.sqrt(x * x + z * z)
    for _, actor in ipairs(core.gActorMgr:GetAllMonsterActors()) do
        if actor.mActorType == QEND.ActorType.AT_BOSS and not actor:IsDeath() then
            local boss = actor.transform.position
            local far = ((boss.x - eye.x) * x + (boss.z - eye.z) * z) / length
            local aside = math.abs((boss.x - eye.x) * z - (boss.z - eye.z) * x) / length
            if far > 0 and far < length + 1 and aside < 2 then return true end
        end
    end
    return false
end

function Start()
    Widgets.After(self.gameObject, pause, Start)
    local player = core.gActorMgr.MainPlayer
    if not player then return end
    behind.enabled = fine or IsHidden(player)
    -- The effect looks for the player on a layer of its own, and new equipment isn't on that layer yet.
    if behind.enabled then QEND.CommonTools.SetMainLayer(player.gameObject, player.resid) end
    -- While the player has less than a fifth of his health, everything that moves leaves a trail.
    local health = player.mBaseAttr.CurHP / math.max(player.mBaseAttr.MaxHP, 1)
    trails.enabled = not cheap and health > 0 and health < 0.2
end
