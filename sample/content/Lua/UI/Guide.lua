-- Shows a new player the first things to touch, one after the other; each role learns this once. A button takes part by
-- a GuideWidget with the name of the step.
local QEND = Native.QEND
local Roles = QEND.RoleUtility

local steps = {"Quest", "Attack", "Map", "Book", "Grow"}
local extraDistances = {Attack = 100, Map = 40, Book = 40}  -- how much farther away the words stand, as other buttons are between
local experiencedLevel = 5  -- from this level on no player is new, also on another computer
-- These buttons have their names below them: the arrow comes from the left.
local namedButtons = {Map = true, Book = true, Grow = true}

local Guide = {}

local function PreferenceKey(step) return "Guide." .. step end

-- Returns the first step that the player hasn't learned yet, or nil.
function Guide.NextStep()
    if QEND.PlayerData.Instance.BaseAttr.Level >= experiencedLevel then return end
    for _, step in ipairs(steps) do
        if not Roles.HasKey(PreferenceKey(step)) then return step end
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
    local position, halfWidth = widget:GetPosition(), panel.transform.size.x / 2
    -- The words stand below the button, or above a button in the lower half of the screen.
    local side, extraDistance = position.y < 0 and -1 or 1, extraDistances[step] or 0
    position.y = position.y - side * math.max(0, widget.transform.size.y / 2 - 30)
    pointer.transform.localPosition = position
    pointer.transform.localScale = {x = 1, y = side, z = 1}
    local arrow = pointer.transform:Find("Turn")
    arrow.localEulerAngles = {x = 0, y = 0, z = namedButtons[step] and -90 or 0}
    arrow.anchoredPosition = {x = namedButtons[step] and 12 or 0, y = 0}
    local bubble = pointer.transform:Find("Bubble")
    bubble.localScale = {x = 1, y = side, z = 1}
    local words = bubble:Find("Words").gameObject:GetComponent(Native.engine.Text)
    words.text = QEND.MyLoc.Get("UI.Guide." .. step)
    bubble.sizeDelta = {x = words.preferredWidth + 28, y = bubble.sizeDelta.y}
    local cutoutScreen = QEND.CheckSwitchScreen.instance
    local maxOffset, cutoutWidth = halfWidth - bubble.size.x / 2 - 16, cutoutScreen and cutoutScreen.liuHai and cutoutScreen:getOffset(panel) or 0
    bubble.anchoredPosition = {x = math.max(cutoutWidth - maxOffset, math.min(position.x, maxOffset)) - position.x, y = -98 - extraDistance}
end

-- Stores that the player has touched this button, as GE_UI_GUIDE_CLICK reports it: its step doesn't show again.
function Guide.MarkLearned(touchedButton)
    Roles.SetInt(PreferenceKey(touchedButton:match("[^,]*$")), 1)
end

return Guide
