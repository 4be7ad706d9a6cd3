-- What a touch of a button means. One whose click has asked the server for something is busy, and dim, until the answer is
-- there. Touches meanwhile count one after the other if that was soon and the button still does the same; else they lapse,
-- as he has touched again because nothing seemed to happen. A touch of another button is a new wish.
local Now = require "Lua/Clock"
local engine, QEND = Native.engine, Native.QEND

local Clicks = {}

local soon, patience = 0.3, 10  -- seconds

local told  -- the button whose click is being told
local busy  -- the latest click that waits
local meanings = setmetatable({}, {__mode = "k"})

-- For a button that does something else by itself, in any words that tell it from what it did before: a finger may be on its
-- way to that. What the player changes by another button he knows.
function Clicks.Means(button, meaning)
    if meaning ~= meanings[button] then button:GetComponent(engine.Button).rests = not told or told == button end
    meanings[button] = meaning
end

local function Says(button)
    local words = {}
    for _, text in ipairs(button:GetComponentsInChildren(engine.Text)) do table.insert(words, text.text) end
    return table.concat(words, "\n")
end

-- Gives a function that takes it back.
local function Dim(button)
    if not IsAlive(button) then return function() end end
    local group = button:GetComponent(engine.CanvasGroup) or button:AddComponent(engine.CanvasGroup)
    local function Set(alpha)
        if IsAlive(group) then group.alpha = alpha end
    end
    local fades = engine.Tweens.Number(button, function() return group.alpha end, Set, 0.45, soon):IgnoreTimeScale()
    return function()
        fades:Cancel()
        Set(1)
    end
end

local function Rest()
    if not busy then return end
    busy.lightUp()
    engine.Button.Wait(busy.button, 0)
    busy = nil
end

-- Does what a touch of this button or toggle is for.
function Clicks.Tell(button, call)
    local before <close> = setmetatable({told}, {__close = function(outer) told = outer[1] end})
    told = button
    call()
end

local function Click(button, call, touches)
    local net, says, at = QEND.CoreEntry.netMgr, Says(button), Now()
    local sent = net.Sent
    Clicks.Tell(button, call)
    if net.Sent == sent then return end
    local click = {button = button, touches = touches, lightUp = Dim(button)}
    busy = click
    engine.Button.Wait(button, patience)
    net:WhenAnswered(function()
        if busy ~= click then return end
        Rest()
        if not IsAlive(button) or not button.activeInHierarchy then return end
        local heard = button:GetComponent(engine.Button)
        if Now() - at > soon or Says(button) ~= says then heard.rests = true end
        if click.touches > 0 and not heard.rests then Click(button, call, click.touches - 1) end
    end)
end

-- What opens by a touch has no button under the finger: then its frame, which stands at `y` else, makes way downwards.
-- `buttons` lie in it, from its middle.
function Clicks.MakeWay(frame, y, buttons)
    local touched = IsAlive(told) and told:GetComponent(engine.Button)
    local point = touched and touched.clickedAt
    local at = point and frame.parent:PointToLocal(told.transform:PointToWorld {x = point.x, y = point.y, z = 0})
    local way = 0
    for _, button in ipairs(at and buttons or {}) do
        local place, size = button.transform.anchoredPosition, button.transform.size
        local isUnder = math.abs(at.x - place.x) < size.x / 2 and math.abs(at.y - y - place.y) < size.y / 2
        if button.activeSelf and isUnder then way = size.y + 12 end
    end
    frame.anchoredPosition = {x = frame.anchoredPosition.x, y = y - way}
end

-- Does what a touch of this button is for, also when that comes later, as when a bar is full.
function Clicks.Do(button, call)
    Rest()
    Click(button, call, 0)
end

function Clicks.Hear(button, call)
    button:GetComponent(engine.Button).onClick:Add(function()
        if busy and busy.button == button then
            busy.touches = busy.touches + 1
        else
            Clicks.Do(button, call)
        end
    end)
end

return Clicks
