-- The faces of players, monsters and people, for panels and the map. They have the numbers of the models.
local Shop = require "Lua/Model/Shop"
local QEND = Native.QEND

local Faces = {}

-- Shows a face in a copy of the template Common/Face.
function Faces.Show(faceObject, faceName)
    local image = faceObject:GetComponent(Native.engine.Image)
    local sprite = QEND.AtlasSpriteManager.Instance:GetSprite("Face:" .. faceName)
    if image.sprite == sprite and not image.enabled then return end
    image.sprite = sprite
    faceObject:GetComponent(QEND.CirleTexture):SetSpriteName()
end

function Faces.MonsterFace(id) return t_monster[id].modelId end

function Faces.PlayerFace() return 100 + QEND.PlayerData.Instance.Job end

-- Returns the face, the name and a note for a row of t_mapsign.
function Faces.DescribeSign(sign)
    local MyLoc = QEND.MyLoc
    if sign.npc then return t_npc[sign.npc].look, t_npc[sign.npc].name, MyLoc.Get(#Shop.GoodsOf(sign.npc) > 0 and "UI.Map.Shop" or "UI.Map.Person") end
    if sign.map then return "Gate", t_map[sign.map].name, MyLoc.Get("UI.Map.Gate") end
    local monster = t_monster[sign.monster]
    return monster.modelId, monster.name, MyLoc.Format("UI.Role.Level", monster.level)
end

return Faces
