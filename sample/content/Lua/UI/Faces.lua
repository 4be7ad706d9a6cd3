-- The faces of players, monsters and people, for panels and the map. They have the numbers of the models.
local Shop = require "Lua/Model/Shop"
local QEND = Native.QEND

local Faces = {}

-- Shows a face in a copy of the template Common/Face.
function Faces.Show(face, name)
    local image = face:GetComponent(Native.engine.Image)
    local sprite = QEND.AtlasSpriteManager.Instance:GetSprite("Face:" .. name)
    if image.sprite == sprite and not image.enabled then return end
    image.sprite = sprite
    face:GetComponent(QEND.CirleTexture):SetSpriteName()
end

function Faces.OfMonster(id) return t_monster[id].modelId end

function Faces.OfPlayer() return 100 + QEND.PlayerData.Instance.Job end

-- Returns the face, the name and a note for a row of t_mapsign.
function Faces.OfSign(sign)
    local Text = QEND.MyLoc
    if sign.npc then return t_npc[sign.npc].look, t_npc[sign.npc].name, Text.Get(#Shop.GoodsOf(sign.npc) > 0 and "UI.Map.Shop" or "UI.Map.Person") end
    if sign.map then return "Gate", t_map[sign.map].name, Text.Get("UI.Map.Gate") end
    local monster = t_monster[sign.monster]
    return monster.modelId, monster.name, Text.Format("UI.Role.Level", monster.level)
end

return Faces
