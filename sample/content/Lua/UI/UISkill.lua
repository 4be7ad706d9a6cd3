-- The player's skills, what they do, and what he can learn for his gold.
local Shop = require "Lua/Model/Shop"
local Skills = require "Lua/Model/Skills"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local player = QEND.PlayerData.Instance

local function ShowLine(line, entry)
    local shownId = entry.next and entry.next.id or entry.id
    local skill = Skills.Row(entry.id)
    if skill.icon then Widgets.SetPicture(line, skill.icon, "Icon") end
    local name = skill.name
    if shownId ~= entry.id then name = name .. "  <color=#FFD23C>→  " .. Skills.Row(shownId).name .. "</color>" end
    Widgets.SetText(line, name, "Name")
    Widgets.SetText(line, MyLoc.Get("UI.Skill." .. shownId), "Words")
    local learn, knownNote = Widgets.Part(line, "Learn"), Widgets.Part(line, "Known")
    local isOpen = player.BaseAttr.Level >= (entry.level or 1)
    local isOffered = entry.next ~= nil and isOpen
    learn:SetActive(isOffered)
    knownNote:SetActive(not isOffered)
    Widgets.SetText(knownNote, isOpen and MyLoc.Get("UI.Skill.Known") or MyLoc.Format("UI.Bag.Needs", entry.level))
    knownNote:GetComponent(engine.Text).color = Widgets.Colour(isOpen and "8FE388" or "B9C6D1")
    if not isOffered then return end
    Widgets.SetText(learn, tostring(entry.next.price), "Price")
    Widgets.Part(learn, "Price"):GetComponent(engine.Text).color =
        Widgets.Colour(Shop.PlayerGold() >= entry.next.price and "2B1B05" or "8C0F05")
end

-- The lines stay while their texts change: a finger may be on its way to one.
local entries = {}

local function Show()
    local countBefore = #entries
    entries = Skills.List()
    if #entries ~= countBefore then
        Widgets.Fill(List, entries, "UI/Prefabs/Skill/Skill", function(line)
            local index = tonumber(line.name)
            Widgets.OnClick(Widgets.Part(line, "Learn"), function() Skills.Learn(entries[index].next) end)
            Widgets.OnClick(Widgets.Part(line, "Icon"), function()
                QEND.PlayerModelShowInfo.ShowSkill(entries[index].id)
            end)
        end)
    end
    for index, entry in ipairs(entries) do ShowLine(List.transform:Find(tostring(index)).gameObject, entry) end
end

OnRegisterEvent, OnRemoveEvent = Widgets.ListenFunctions {
    [GameEvent.GE_SKILL_LIST] = Show,
    [GameEvent.GE_SKILL_ADD] = Show,
    [GameEvent.GE_SKILL_REMOVE] = Show,
    [GameEvent.GE_SKILL_LEARN] = Show,
    [GameEvent.GE_SKILL_LEVEL_UP] = Show,
    [GameEvent.GE_PLAYER_CURRENCY] = Show,
    [GameEvent.GE_PLAYER_LV] = Show,
}

function OnShow()
    Show()
    QEND.PlayerModelShowInfo.ShowPlayerModel(0, 1.1, -4.6, 2, 0, 0, 0)
end

function OnHide() QEND.PlayerModelShowInfo.HideModel() end

OnLanguage = Show
