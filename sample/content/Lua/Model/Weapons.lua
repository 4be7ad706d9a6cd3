-- A weapon is a sword for one profession, a staff, a pair of daggers or a bow for another. The tables have only the
-- picture of the sword. For the player's own profession this script puts the right picture into them, for lists and for
-- items on the ground.
local OnEvent = require "Lua/OnEvent"
local QEND = Native.QEND
local pictureNames = {"Sword", "Staff", "Daggers", "Bow"}  -- names of pictures, by profession

local swords = {}
for id, row in pairs(t_equip) do
    if row.dmeshid:match("^[^#]*Sword#") then swords[id] = row.dmeshid end
end

local Weapons = {}

-- Returns the picture of a weapon for this profession, or nil for other things.
function Weapons.Picture(id, job)
    return swords[id] and swords[id]:match("^[^#]*"):gsub("Sword$", pictureNames[job] or pictureNames[1]) or nil
end

OnEvent(QEND.GameEvent.GE_PLAYER_INFO, function()
    for id, sword in pairs(swords) do
        local row = t_equip[id]
        row.icon = Weapons.Picture(id, QEND.PlayerData.Instance.Job)
        row.dmeshid = row.icon .. sword:match("#.*")
    end
end)

return Weapons
