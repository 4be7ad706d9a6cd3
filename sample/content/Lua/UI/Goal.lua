-- One line on the main screen: what to do next.
local Goals = require "Lua/Goals"
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local GameEvent = QEND.GameEvent

local function Show()
    local goal = Goals.Next()
    Line:SetActive(goal ~= nil)
    if not goal then return end
    local text = Line.transform:Find("Text").gameObject:GetComponent(QEND.uUILocalize)
    text.key = goal
    text:OnLocalize()
end

OnRegisterEvent, OnRemoveEvent = Widgets.Listen {
    [GameEvent.GE_PLAYER_LV] = Show,
    [GameEvent.GE_AFTER_LOADSCENE] = Show,
}

OnEnable = Show
