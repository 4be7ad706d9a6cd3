-- Decides whether a touch of a button counts. A button whose click has asked the server for something keeps further
-- touches, and does them one by one as the answers come. But when the answers are slow, or the button does something
-- else by then, the player only touches it again because nothing seems to happen. Then the button is dim and takes no
-- touches, until a third of a second after the answer. A touch of another button always counts.
local engine, QEND = Native.engine, Native.QEND

local Clicks = {}

local restAfterSeconds, timeout = 1, 10  -- seconds until a button without an answer rests, and until it waits no longer
local slowMilliseconds = 430  -- milliseconds to the server and back

local activeButton  -- the button whose functions are being called, or nil
local pendingClick  -- the latest click that waits for an answer, or nil
local meanings = setmetatable({}, {__mode = "k"})

-- Lets a button rest until it has its answer, or else as long as a finger may be on its way. With false the rest ends.
local function SetResting(button, isResting)
    if not IsAlive(button) then return end
    local seconds = pendingClick and pendingClick.button == button and timeout or engine.Button.onItsWay
    button:GetComponent(engine.Button):Rest(isResting and seconds or 0)
end

local function IsResting(button) return IsAlive(button) and button:GetComponent(engine.Button).rests end

-- Call this with any words that tell what the button does from now on. When they change, it takes no touch for a third
-- of a second, since a finger may be on its way to what it did before; not when the player has changed that by another
-- button.
function Clicks.SetMeaning(button, meaning)
    if meaning ~= meanings[button] then SetResting(button, not activeButton or activeButton == button) end
    meanings[button] = meaning
end

-- Returns the texts that tell what the button does, without figures: when only the price rises, the button still does
-- the same.
local function ButtonWords(button)
    local words = {meanings[button]}
    for _, text in ipairs(IsAlive(button) and button:GetComponentsInChildren(engine.Text) or {}) do
        table.insert(words, (text.text:gsub("%d[%d.,]*", "")))
    end
    return table.concat(words, "\n")
end

-- Calls the function for a touch of this button or toggle.
function Clicks.CallWithActiveButton(button, call)
    local restoreOuter <close> = setmetatable({activeButton}, {__close = function(outer) activeButton = outer[1] end})
    activeButton = button
    call()
end

-- Places a window that a touch opens so that none of its buttons is under the finger: a second touch would press it.
-- The frame stands at `y`, or lower when it has to. `buttons` lie in the frame and are placed from its middle.
function Clicks.PlaceOffFinger(frame, y, buttons)
    local touched = IsAlive(activeButton) and activeButton:GetComponent(engine.Button)
    local point = touched and touched.clickedAt
    local fingerPosition = point and frame.parent:PointToLocal(activeButton.transform:PointToWorld {x = point.x, y = point.y, z = 0})
    local offset = 0
    for _, button in ipairs(fingerPosition and buttons or {}) do
        local buttonPosition, size = button.transform.anchoredPosition, button.transform.size
        local isUnder = math.abs(fingerPosition.x - buttonPosition.x) < size.x / 2 and math.abs(fingerPosition.y - y - buttonPosition.y) < size.y / 2
        if button.activeSelf and isUnder then offset = size.y + 12 end
    end
    frame.anchoredPosition = {x = frame.anchoredPosition.x, y = y - offset}
end

-- Does what a touch of this button is for. Scripts also call this when that comes later, as when a bar is full.
function Clicks.HandleClick(button, call)
    if pendingClick then SetResting(pendingClick.button, false) end
    pendingClick = nil
    local net, wordsBefore = QEND.CoreEntry.netMgr, ButtonWords(button)
    local sentBefore = net.Sent
    Clicks.CallWithActiveButton(button, call)
    if net.Sent == sentBefore then return end
    local click = {button = button}
    pendingClick = click
    engine.Button.Wait(button, timeout)
    local function RestIfPending()
        if pendingClick == click then SetResting(button, true) end
    end
    local function IsUnclear()
        local delays = net.HearBeatDelay
        return (delays[#delays] or 0) > slowMilliseconds or ButtonWords(button) ~= wordsBefore
    end
    if IsUnclear() then RestIfPending() end
    require("Lua/UI/Widgets").After(net.gameObject, restAfterSeconds, RestIfPending):IgnoreTimeScale()
    net:WhenAnswered(function()
        if pendingClick ~= click then return end
        pendingClick = nil
        engine.Button.Wait(button, 0)
        if IsUnclear() or IsResting(button) then SetResting(button, true) end
    end)
end

function Clicks.AddHandler(button, call)
    button:GetComponent(engine.Button).onClick:Add(function() Clicks.HandleClick(button, call) end)
end

return Clicks
