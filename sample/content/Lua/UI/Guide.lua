-- Shows a new player the first things to touch, one after the other; each role learns it once. Parts of a panel take part
-- by a GuideWidget with their name.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local Roles = QEND.RoleUtility

local steps, learned = {"Quest", "Map", "Book"}, "GuideSteps"

local Guide = {}

local function Learned() return Roles.GetInt(learned, 0) end
local function Next() return steps[Learned() + 1] end

-- `pointer` is a Main/Pointer on the panel.
function Guide.Show(panel, pointer)
    local step = Next()
    local widget = step and panel:GetGuideWidget(step)
    pointer:SetActive(widget ~= nil)
    if not widget then return end
    QEND.CommonTools.SetLayer(pointer, panel.gameObject.layer)
    local at, half = widget:GetPosition(), panel.transform.size.x / 2
    pointer.transform.localPosition = at
    local bubble = pointer.transform:Find("Bubble")
    local reach = half - bubble.size.x / 2 - 16
    bubble.anchoredPosition = {x = math.max(-reach, math.min(at.x, reach)) - at.x, y = bubble.anchoredPosition.y}
    Widgets.SetText(bubble.gameObject, QEND.MyLoc.Get("UI.Guide." .. step), "Words")
end

-- What was touched, as GE_UI_GUIDE_CLICK tells it. True when it was the thing to learn.
function Guide.Learn(panel, touched)
    local step = Next()
    if not step or touched ~= panel.PanelName .. "," .. step then return false end
    Roles.SetInt(learned, Learned() + 1)
    return true
end

return Guide
