-- The book of the world. Its monsters stand in a ring that turns; a touched monster comes to the front.
local Faces = require "Lua/UI/Faces"
local QuestRun = require "Lua/Model/QuestRun"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local MyLoc = QEND.MyLoc

local ring, list = Ring:GetComponent(QEND.CircleList), Things:GetComponent(QEND.DragParent)
local monsters = {}  -- for each monster a sign of a map on which it lives, the weakest first
local chosen         -- the number of the monster in front
local things = {}    -- ids of items

local function ShowMonster()
    local sign = monsters[chosen]
    if not sign then return end  -- this world has no monsters
    local monster = t_monster[sign.monster]
    Widgets.SetText(About, monster.name .. "\n<size=18><color=#B9C6D1>" ..
        MyLoc.Format("UI.Book.Lives", monster.level, t_map[sign.map].name) .. "</color></size>")
end

-- Returns the angle of the first monster: 0 is behind, 180 in front.
local function RingAngle() return math.deg(ring:AddToRotateAngle(0, false)) end

-- Turns the ring until this monster is in front, the shorter way.
local function Choose(number)
    local now = RingAngle()
    local way = (180 - (number - 1) * 360 / #monsters - now) % 360
    local goal = now + (way > 180 and way - 360 or way)
    ring.StartRotateAngle = now
    engine.Tweens.Cancel(Ring)
    engine.Tweens.Number(Ring, function() return ring.StartRotateAngle end, function(angle)
        ring.StartRotateAngle = angle
        ring:ResetItemPosition()
    end, goal, 0.35)
end

-- Shows the text about the monster in front.
function Update()
    if not self.IsShown or not Monsters.activeSelf or not monsters[1] then return end
    local front = math.floor((180 - RingAngle()) / (360 / #monsters) + 0.5) % #monsters + 1
    if front == chosen then return end
    chosen = front
    ShowMonster()
end

local function MakeRing()
    local met = {}
    for map, signs in pairs(t_mapsign) do
        for _, sign in ipairs(signs) do
            if sign.monster and not met[sign.monster] then
                met[sign.monster] = true
                table.insert(monsters, {monster = sign.monster, x = sign.x, z = sign.z, map = map})
            end
        end
    end
    table.sort(monsters, function(a, b)
        local one, other = t_monster[a.monster], t_monster[b.monster]
        return one.level < other.level or one.level == other.level and one.id < other.id
    end)
    local items = {}
    for number, sign in ipairs(monsters) do
        local object = QEND.CommonTools.AddSubChild(Ring, "UI/Prefabs/Book/Face")
        object.name = tostring(number)
        Faces.Show(Widgets.Part(object, "Face"), Faces.OfMonster(sign.monster))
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
local function LayCards()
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
    LayCards()
    Widgets.Opens(Hall, "UIHall")
    Widgets.OnClick(Tale, function() QEND.MainPanelMgr.Instance:ShowPanel("UIChapter") end)
    Widgets.OnClick(Go, function()
        local sign = monsters[chosen]
        self:Close()
        QuestRun.Walk(sign, sign.map)
    end)
end

function OnShow()
    chosen = chosen or 1
    Choose(chosen)
    ShowPage()
end
