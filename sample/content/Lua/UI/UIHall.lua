-- The world's legends: a hero, monsters and weapons, as in t_legends.
local Widgets = require "Lua/UI/Widgets"
local engine, QEND = Native.engine, Native.QEND

local hero = Hero:GetComponent(QEND.RoleDrag)
local monsters, weapons = Weapons:GetComponent(QEND.CrownModelShow), Weapons:GetComponent(QEND.SecrectTreasure)
local pictures = {Monster1, Monster2, Monster3}

-- A finger turns the weapon on which it comes down.
function Awake()
    for slot, look in ipairs(t_legends.weapons) do
        local listener = QEND.UIEventListener.Get(Weapons.transform:Find(tostring(slot)).gameObject)
        listener.onPointerDown = function() weapons:SetModel(look, slot - 1) end
        listener.onDrag = function(object, event) weapons:OnDragEvent(object, event) end
    end
end

local function ShowNames()
    for slot, id in ipairs(t_legends.monsters) do Widgets.SetText(pictures[slot], t_monster[id].name, "Name") end
end

function OnShow()
    hero:SetModel(t_legends.hero)
    for slot, id in ipairs(t_legends.monsters) do
        local image = pictures[slot]:GetComponent(engine.RawImage)
        image.texture = monsters:SetModel(t_monster[id].modelId, slot - 1, #pictures)
        image.material = QEND.AtlasSpriteManager.Instance.RTMaterial
    end
    for slot, look in ipairs(t_legends.weapons) do weapons:SetModel(look, slot - 1) end
    ShowNames()
end

OnLanguage = ShowNames

function OnHide() monsters:RemoveModel() end
