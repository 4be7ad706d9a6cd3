-- The tables have their names in English. Data/Localization/Localization_cfg.csv has them in the other languages, as
-- "LOC:" and the English name. This writes those of the player's language into the rows, where all look for them.
local tables = {"t_item", "t_equip", "t_monster", "t_npc", "t_collection", "t_hero", "t_skill", "t_passiveskill", "t_buff", "t_map"}
local english = {}  -- by row

return function()
    for _, name in ipairs(tables) do
        for _, row in pairs(_G[name]) do
            english[row] = english[row] or row.name
            if english[row] then
                local key = "LOC:" .. english[row]
                local text = Native.QEND.MyLoc.Get(key)
                row.name = text ~= key and text or english[row]
            end
        end
    end
end
