-- Shows the actions of a tab of UIPeople that has many of them on pages, with a line for each. Besides what UIPeople says
-- of actions, these have the fields
--  page  the key of the page's name
--  gain  what the player gets, as text. Optional
--  hint  what else he should know, as text. Optional
--  price  the gold that the button shows. Optional
--  isDone  whether there is nothing to do now, and isRefused, whether the player lacks something: `hint` says why. Optional
--  isGolden  whether the button stands out while the player can do this; default: on a page it does. Optional
--  hasNews  whether the page gets a mark, since this is worth a touch now. Optional
local Widgets = require "Lua/UI/Widgets"
local engine, MyLoc = Native.engine, Native.QEND.MyLoc

local ActionLines = {}
ActionLines.__index = ActionLines

-- The layouts set the height of the box with the text and of its mark's thumb, and where the buttons lie: side by side
-- below the box, or one on each line.
local besides = {boxHeight = 188, thumbHeight = 72, columns = 3, cellSize = {x = 154, y = 44}, spacing = {x = 9, y = 6}, margin = {x = 0, y = 0}, top = -26}
local onLines = {boxHeight = 112, thumbHeight = 24, columns = 1, cellSize = {x = 172, y = 44}, spacing = {x = 0, y = 16}, margin = {x = 302, y = 6}, top = 14}

-- `parts` are the objects of the panel: the `Box` with the text, its `Mark`, `Pages`, `Lines` and `Buttons`. `showAgain` is called when
-- the player turns to another page.
function ActionLines.New(parts, showAgain)
    local self = setmetatable({parts = parts, pages = {}}, ActionLines)
    for number, choice in ipairs(parts.Pages:Children()) do
        Widgets.OnClick(choice, function()
            self.page = self.pages[number]
            showAgain()
        end)
    end
    return self
end

-- Shows the first page the next time.
function ActionLines:Reset() self.page = nil end

function ActionLines:IsOnPage(action) return not action.page or action.page == self.page end

local function Coloured(text, colour) return text and ("<color=#%s>%s</color>"):format(colour, text) end

local function LineText(action)
    local texts = {}
    table.insert(texts, Coloured(action.gain, action.isDone and "B9C6D1" or "8FE388"))
    table.insert(texts, Coloured(action.hint, action.isRefused and "FF9A86" or "B9C6D1"))
    return table.concat(texts, "\n")
end

function ActionLines:Show(actions)
    local pages, hasNews = {}, {}
    for _, action in ipairs(actions) do
        if action.page and hasNews[action.page] == nil then table.insert(pages, action.page) end
        if action.page then hasNews[action.page] = hasNews[action.page] or action.hasNews or false end
    end
    self.pages = pages
    -- The actions for a single player have no pages. After a look at him, the page before is shown again. Somebody without a
    -- guild has no actions at all, and his next guild begins with its first page.
    if #actions == 0 or #pages > 0 and hasNews[self.page] == nil then self.page = pages[1] end

    local parts, look = self.parts, #pages > 0 and onLines or besides
    parts.Box.transform.sizeDelta = {x = parts.Box.transform.sizeDelta.x, y = look.boxHeight}
    Widgets.Part(parts.Mark, "Thumb").transform.sizeDelta = {x = 4, y = look.thumbHeight}
    local layout = parts.Buttons:GetComponent(engine.Layout)
    for _, field in ipairs {"columns", "cellSize", "spacing", "margin"} do layout[field] = look[field] end
    parts.Buttons.transform.anchoredPosition = {x = parts.Buttons.transform.anchoredPosition.x, y = look.top}
    -- The layout sizes them before the next frame, but their texts are fitted now.
    for _, button in ipairs(parts.Buttons:Children()) do button.transform.sizeDelta = look.cellSize end

    for number, choice in ipairs(parts.Pages:Children()) do
        local page = pages[number]
        choice:SetActive(page ~= nil)
        if page then
            Widgets.SetText(choice, MyLoc.Get(page), "Label")
            Widgets.Part(choice, "Chosen"):SetActive(page == self.page)
            Widgets.Part(choice, "News"):SetActive(hasNews[page])
        end
    end
    local texts = {}
    for _, action in ipairs(actions) do
        if action.page and self:IsOnPage(action) then table.insert(texts, LineText(action)) end
    end
    for number, line in ipairs(parts.Lines:Children()) do
        line:SetActive(texts[number] ~= nil)
        if texts[number] then Widgets.SetText(line, texts[number], "Words") end
    end
end

-- Shows an action on its button, a copy of People/ActionButton.
function ActionLines.ShowButton(button, text, action)
    local isDim = action.isDone or action.isRefused or false
    local isGolden = action.isGolden
    if isGolden == nil then isGolden = action.page ~= nil end
    Widgets.ShowAction(button, text, action.price, {isGolden = isGolden and not isDim, colour = isDim and "8796A3" or "EEF3F7"})
end

return ActionLines
