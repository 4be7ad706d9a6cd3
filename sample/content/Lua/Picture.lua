-- On the main camera of a map: what the player's setting allows besides the world itself. The air over a fire costs a
-- second look at the picture, the shape of a player who stands behind something costs four.
local QEND = Native.QEND
local core, level = QEND.CoreEntry, QEND.EnumPic

local function Adjust()
    local setting = QEND.SettingManager.Instance.PicSetting
    core.m_bUseDistort = setting ~= level.LOW
    self.gameObject:GetComponent(QEND.DepthEffect).enabled = setting == level.HEIGHT
end
core.gEventMgr:AddListener(QEND.GameEvent.GE_SETTING_CHANGE, Adjust, true)
Adjust()
