-- The player's skills, what they do, and what he can learn for his gold.
local Shop = require "Lua/Model/Shop"
local Skills = require "Lua/Model/Skills"
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND
local GameEvent, MyLoc = QEND.GameEvent, QEND.MyLoc

local player = QEND.PlayerData.Instance

local function ShowLine(line, entry)
    local shown = entry.next and entry.next.id or entry.id
    local skill = Skills.Row(entry.id)
    if skill.icon then Widgets.SetPicture(line, skill.icon, "Icon") end
    local name = skill.name
    if shown ~= entry.id then name = name .. "  <color=#FFD23C>→  " .. Skills.Row(shown).name .. "</color>" end
    Widgets.SetText(line, name, "Name")
    Widgets.SetText(line, MyLoc.Get("UI.Skill." .. shown), "Words")
    local learn, known = Widgets.Part(line, "Learn"), Widgets.Part(line, "Known")
    local isOpen = player.BaseAttr.Level >= (entry.level or 1)
    local offers = entry.next ~= nil and isOpen
    learn:SetActive(offers)
    known:SetActive(not offers)
    Widgets.SetText(known, isOpen and MyLoc.Get("UI.Skill.Known") or MyLoc.Format("UI.Role.Level", entry.level))
    known:GetComponent(engine.Text).color = Widgets.Colour(isOpen and "8FE388" or "B9C6D1")
    if not offers then return end
    Widgets.SetText(learn, tostring(entry.next.price), "Price")
    Widgets.Part(learn, "Price"):GetComponent(engine.Text).color =
        Widgets.Colour(Shop.PlayerGold() >= entry.next.price and "2B1B05" or "8C0F05")
end

-- The lines stay while their texts change: a finger may be on its way to one.
local entries = {}

local function Show()
    local before = #entries
    entries = Skills.List()
    if #entries ~= before then
        Widgets.Fill(List, entries, "UI/Prefabs/Skill/Skill", function(line)
            local place = tonumber(line.name)
            Widgets.OnClick(Widgets.Part(line, "Learn"), function() Skills.Learn(entries[place].next) end)
            Widgets.OnClick(Widgets.Part(line, "Icon"), function()
                QEND.PlayerModelShowInfo.ShowSkill(entries[place].id)
            end)
        end)
    end
    for place, entry in ipairs(entries) do ShowLine(List.transform:Find(tostring(place)).gameObject, entry) end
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
