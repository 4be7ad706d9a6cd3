-- Shows a new player the first things to touch, one after the other; each role learns it once. Parts of a panel take part
-- by a GuideWidget with their name.
local Widgets = require "Lua/UI/Widgets"
local QEND = Native.QEND
local Roles = QEND.RoleUtility

local steps = {"Quest", "Map", "Book"}

local Guide = {}

local function Key(step) return "Guide." .. step end

local function Next()
    for _, step in ipairs(steps) do
        if not Roles.HasKey(Key(step)) then return step end
    end
end

-- `pointer` is a Main/Pointer on the panel.
function Guide.Show(panel, pointer)
    local step = Next()
    local widget = step and panel:GetGuideWidget(step)
    pointer:SetActive(widget ~= nil)
    if not widget then return end
    QEND.CommonTools.SetLayer(pointer, panel.gameObject.layer)
    local at, half = widget:GetPosition(), panel.transform.size.x / 2
    at.y = at.y - math.max(0, widget.transform.size.y / 2 - 30)  -- below a high one, too
    pointer.transform.localPosition = at
    local bubble = pointer.transform:Find("Bubble")
    local phone = QEND.CheckSwitchScreen.instance
    local reach, cutout = half - bubble.size.x / 2 - 16, phone and phone.liuHai and phone:getOffset() or 0
    bubble.anchoredPosition = {x = math.max(cutout - reach, math.min(at.x, reach)) - at.x, y = bubble.anchoredPosition.y}
    Widgets.SetText(bubble.gameObject, QEND.MyLoc.Get("UI.Guide." .. step), "Words")
end

-- What was touched, as GE_UI_GUIDE_CLICK tells it: nobody needs to be told of it any more.
function Guide.Learn(touched)
    Roles.SetInt(Key(touched:match("[^,]*$")), 1)
end

return Guide
