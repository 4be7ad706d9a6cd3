-- Shows a new player the first things to touch, one after the other; each role learns it once. Parts of a panel take part
-- by a GuideWidget with their name.
local QEND = Native.QEND
local Roles = QEND.RoleUtility

local steps = {"Quest", "Attack", "Map", "Book", "Grow"}
local farther = {Attack = 100, Map = 40, Book = 40}  -- how much farther away the words stand, as other buttons are between
local grown = 5  -- from this level on nobody is new, also on another computer
local named = {Map = true, Book = true, Grow = true}  -- their names stand below them: the arrow comes from the left

local Guide = {}

local function Key(step) return "Guide." .. step end

-- The first one that he has not learnt yet.
function Guide.Next()
    if QEND.PlayerData.Instance.BaseAttr.Level >= grown then return end
    for _, step in ipairs(steps) do
        if not Roles.HasKey(Key(step)) then return step end
    end
end

-- The words speak of this one.
local pointed

-- A touch of the words is as good as one of what they point to.
function Guide.Follow()
    local button = IsAlive(pointed) and pointed.gameObject:GetComponent(Native.engine.Button)
    if not button then return end
    pointed:OnButtonClick()
    button.onClick:Invoke()
end

-- `pointer` is a Main/Pointer on the panel.
function Guide.Show(panel, pointer)
    local map = t_map[QEND.MapMgr.Instance:GetCurSceneID()]
    -- Elsewhere a clock or a ranking stands in the place of the words.
    local wanders = not map or (map.type == 1 or map.type == 51) and not map.activity
    local step = Guide.Next()
    local widget = wanders and step and panel:GetGuideWidget(step) or nil
    pointed = widget
    pointer:SetActive(widget ~= nil)
    if not widget then return end
    local at, half = widget:GetPosition(), panel.transform.size.x / 2
    -- It stands below, or above what is at the bottom.
    local side, gap = at.y < 0 and -1 or 1, farther[step] or 0
    at.y = at.y - side * math.max(0, widget.transform.size.y / 2 - 30)
    pointer.transform.localPosition = at
    pointer.transform.localScale = {x = 1, y = side, z = 1}
    local turn = pointer.transform:Find("Turn")
    turn.localEulerAngles = {x = 0, y = 0, z = named[step] and -90 or 0}
    turn.anchoredPosition = {x = named[step] and 12 or 0, y = 0}
    local bubble = pointer.transform:Find("Bubble")
    bubble.localScale = {x = 1, y = side, z = 1}
    local words = bubble:Find("Words").gameObject:GetComponent(Native.engine.Text)
    words.text = QEND.MyLoc.Get("UI.Guide." .. step)
    bubble.sizeDelta = {x = words.preferredWidth + 28, y = bubble.sizeDelta.y}
    local phone = QEND.CheckSwitchScreen.instance
    local reach, cutout = half - bubble.size.x / 2 - 16, phone and phone.liuHai and phone:getOffset(panel) or 0
    bubble.anchoredPosition = {x = math.max(cutout - reach, math.min(at.x, reach)) - at.x, y = -98 - gap}
end

-- What was touched, as GE_UI_GUIDE_CLICK tells it: nobody needs to be told of it any more.
function Guide.Learn(touched)
    Roles.SetInt(Key(touched:match("[^,]*$")), 1)
end

return Guide
