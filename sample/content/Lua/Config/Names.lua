-- The tables have their texts in English. Data/Localization/Localization_cfg.csv has them in the other languages, as
-- "LOC:" and the English text. This writes those of the player's language into the rows, where all look for them.
local common = ConfigData.CommonConfig
local columns = {
    name = {t_item, t_equip, t_equipgroup, t_shenbing, t_pifeng, t_horse, t_horseskn, t_monster, t_npc, t_collection, t_hero, t_hongyan,
            t_skill, t_passiveskill, t_buff, t_map, common.Camp, ConfigData.ActivityConfig.Activity},
    nameCh = {t_equipenum},
    tips = {t_collection},
    text = {common.SysNotice, ConfigData.ChatConfig.Notice},
}
local english = {}  -- by column and row

return function()
    for column, tables in pairs(columns) do
        english[column] = english[column] or {}
        local englishTexts = english[column]
        for _, rows in pairs(tables) do  -- a game may lack some of them
            for _, row in pairs(rows) do
                englishTexts[row] = englishTexts[row] or row[column]
                if englishTexts[row] then
                    local key = "LOC:" .. englishTexts[row]
                    local text = Native.QEND.MyLoc.Get(key)
                    row[column] = text ~= key and text or englishTexts[row]
                end
            end
        end
    end
end
