-- The book of the world. Its monsters stand in a ring that turns; a touched monster comes to the front.
local Faces = require "Lua/UI/Faces"
local QuestRun = require "Lua/Model/QuestRun"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local ring, list = Ring:GetComponent(QEND.CircleList), Things:GetComponent(QEND.DragParent)
local monsters = {}  -- for each monster a sign of a map on which it lives, the weakest first
local chosenNumber   -- the number of the monster in front
local things = {}    -- ids of items

local function ShowMonster()
    local sign = monsters[chosenNumber]
    if not sign then return end  -- this world has no monsters
    local monster = t_monster[sign.monster]
    Widgets.SetText(About, monster.name .. "\n<size=18><color=#B9C6D1>" ..
        MyLoc.Format("UI.Book.Lives", monster.level, t_map[sign.map].name) .. "</color></size>")
end

-- Returns the angle of the first monster: 0 is behind, 180 in front.
local function RingAngle() return math.deg(ring:AddToRotateAngle(0, false)) end

-- Turns the ring until this monster is in front, the shorter way.
local function Choose(number)
    local currentAngle = RingAngle()
    local angle = (180 - (number - 1) * 360 / #monsters - currentAngle) % 360
    local goalAngle = currentAngle + (angle > 180 and angle - 360 or angle)
    ring.StartRotateAngle = currentAngle
    engine.Tweens.Cancel(Ring)
    engine.Tweens.Number(Ring, function() return ring.StartRotateAngle end, function(newAngle)
        ring.StartRotateAngle = newAngle
        ring:ResetItemPosition()
    end, goalAngle, 0.35)
end

-- Shows the text about the monster in front.
function Update()
    if not self.IsShown or not Monsters.activeSelf or not monsters[1] then return end
    local front = math.floor((180 - RingAngle()) / (360 / #monsters) + 0.5) % #monsters + 1
    if front == chosenNumber then return end
    chosenNumber = front
    ShowMonster()
end

local function MakeRing()
    local isListed = {}
    for map, signs in pairs(t_mapsign) do
        for _, sign in ipairs(signs) do
            if sign.monster and not isListed[sign.monster] then
                isListed[sign.monster] = true
                table.insert(monsters, {monster = sign.monster, x = sign.x, z = sign.z, map = map})
            end
        end
    end
    table.sort(monsters, function(a, b)
        local first, second = t_monster[a.monster], t_monster[b.monster]
        return first.level < second.level or first.level == second.level and first.id < second.id
    end)
    local items = {}
    for number, sign in ipairs(monsters) do
        local object = QEND.CommonTools.AddSubChild(Ring, "UI/Prefabs/Book/Face")
        object.name = tostring(number)
        Faces.Show(Widgets.Part(object, "Face"), Faces.MonsterFace(sign.monster))
        object:GetComponent(engine.Toggle).onChange:Add(function() Choose(number) end)
        items[number] = object.transform
    end
    ring.IsAutoMove = false  -- the button "Go there" is for the monster in front
    ring:BatchAddItem(items)
end

local function ShowThings()
    list:Init(Widgets.Part(Things, "Thing"), 12, things, 308, 118, 3, false, false, true)
end

-- Prepares the cards with hints. A swipe turns to the next card, and so does a touch of a card behind.
local function PrepareCards()
    local cards = Hints:GetComponent(QEND.CircleDrag)
    local count = #cards.itemTransformList
    local function ShowCount() Widgets.SetText(Page, cards.CurSelectIndex + 1 .. " / " .. count) end
    cards.onCenterChange:Add(ShowCount)
    for number = 1, count do
        Widgets.OnClick(Hints.transform:Find(tostring(number)).gameObject, function()
            cards:DragTo(number - 1 - cards.CurSelectIndex)
            ShowCount()
        end)
    end
    ShowCount()
end

local pages = {Monsters, Things, Hints}

local function ShowTab(page, isOn)
    pages[page]:SetActive(isOn)
    if isOn and pages[page] == Things then ShowThings() end
end

local function ShowPage()
    ShowMonster()
    if Things.activeSelf then ShowThings() end
end

OnLanguage = ShowPage

function Awake()
    for _, rows in ipairs {t_item, t_equip} do
        for id, row in pairs(rows) do
            if row.icon ~= "" then table.insert(things, id) end
        end
    end
    table.sort(things)
    MakeRing()
    for _, tab in ipairs(Tabs:Children()) do tab:GetComponent(QEND.ToggleText).action = ShowTab end
    PrepareCards()
    Widgets.OpenOnClick(Hall, "UIHall")
    Widgets.OnClick(Tale, function() QEND.MainPanelMgr.Instance:ShowPanel("UIChapter") end)
    Widgets.OnClick(Go, function()
        local sign = monsters[chosenNumber]
        self:Close()
        QuestRun.Walk(sign, sign.map)
    end)
end

function OnShow()
    chosenNumber = chosenNumber or 1
    Choose(chosenNumber)
    ShowPage()
end
