-- Shows a new player the first things to touch, one after the other; each role learns this once. A button takes part by
-- a GuideWidget with the name of the step.
local QEND = Native.QEND
local Roles = QEND.RoleUtility

local steps = {"Quest", "Attack", "Map", "Book", "Grow"}
local farther = {Attack = 100, Map = 40, Book = 40}  -- how much farther away the words stand, as other buttons are between
local experiencedLevel = 5  -- from this level on no player is new, also on another computer
-- These buttons have their names below them: the arrow comes from the left.
local namedButtons = {Map = true, Book = true, Grow = true}

local Guide = {}

local function Key(step) return "Guide." .. step end

-- Returns the first step that the player hasn't learned yet, or nil.
function Guide.NextStep()
    if QEND.PlayerData.Instance.BaseAttr.Level >= experiencedLevel then return end
    for _, step in ipairs(steps) do
        if not Roles.HasKey(Key(step)) then return step end
    end
end

-- The widget that the words point to.
local pointedWidget

-- Presses the button to which the words point, when the player touches the words.
function Guide.PressPointed()
    local button = IsAlive(pointedWidget) and pointedWidget.gameObject:GetComponent(Native.engine.Button)
    if not button then return end
    pointedWidget:OnButtonClick()
    button.onClick:Invoke()
end

-- Shows the next step on this panel. `pointer` is a copy of the template Main/Pointer on it.
function Guide.Show(panel, pointer)
    local map = t_map[QEND.MapMgr.Instance:GetCurSceneID()]
    -- On other maps a clock or a ranking stands in the place of the words.
    local isInOpenWorld = not map or (map.type == 1 or map.type == 51) and not map.activity
    local step = Guide.NextStep()
    local widget = isInOpenWorld and step and panel:GetGuideWidget(step) or nil
    pointedWidget = widget
    pointer:SetActive(widget ~= nil)
    if not widget then return end
    local at, half = widget:GetPosition(), panel.transform.size.x / 2
    -- The words stand below the button, or above a button in the lower half of the screen.
    local side, gap = at.y < 0 and -1 or 1, farther[step] or 0
    at.y = at.y - side * math.max(0, widget.transform.size.y / 2 - 30)
    pointer.transform.localPosition = at
    pointer.transform.localScale = {x = 1, y = side, z = 1}
    local turn = pointer.transform:Find("Turn")
    turn.localEulerAngles = {x = 0, y = 0, z = namedButtons[step] and -90 or 0}
    turn.anchoredPosition = {x = namedButtons[step] and 12 or 0, y = 0}
    local bubble = pointer.transform:Find("Bubble")
    bubble.localScale = {x = 1, y = side, z = 1}
    local words = bubble:Find("Words").gameObject:GetComponent(Native.engine.Text)
    words.text = QEND.MyLoc.Get("UI.Guide." .. step)
    bubble.sizeDelta = {x = words.preferredWidth + 28, y = bubble.sizeDelta.y}
    local phone = QEND.CheckSwitchScreen.instance
    local reach, cutout = half - bubble.size.x / 2 - 16, phone and phone.liuHai and phone:getOffset(panel) or 0
    bubble.anchoredPosition = {x = math.max(cutout - reach, math.min(at.x, reach)) - at.x, y = -98 - gap}
end

-- Stores that the player has touched this button, as GE_UI_GUIDE_CLICK reports it: its step doesn't show again.
function Guide.MarkLearned(touched)
    Roles.SetInt(Key(touched:match("[^,]*$")), 1)
end

return Guide
