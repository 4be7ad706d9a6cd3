-- The dungeons, as their panel lists them. How they run is the server's matter (sample/server/data/dungeons.json), and told
-- ahead here. `kind` is a row of Lua/Model/Dungeons.lua, `id` its number among those, `text` a key below "UI.Dungeon.".
t_dungeon = {
    {kind = "route", id = 1, map = 1011, tries = 3, reward = {gold = 80, experience = 90, item = 2, items = 3}},
    {kind = "boss", id = 1, map = 1012, tries = 3, reward = {gold = 60, experience = 60, item = 2002}},
    {kind = "waves", id = 1, map = 1015, tries = 3, reward = {gold = 20, experience = 200}},
    {kind = "rides", map = 1017, reward = {gold = 30, experience = 40}},
    {kind = "beasts", map = 1018, reward = {gold = 30, experience = 40, item = 4}},
    {kind = "resources", id = 10001, map = 1013, level = 2, tries = 3, reward = {gold = 50, experience = 40, item = 110120001, items = 5}},
    {kind = "treasure", id = 1, map = 1014, level = 2, tries = 3, reward = {gold = 250, experience = 20}},
    {kind = "secret", id = 1, map = 1016, level = 3, tries = 3, reward = {gold = 100, experience = 120, item = 5}},
}

-- Whom one meets there, for what is loaded ahead: "monster,how many".
t_zhuzairoad = {[1] = {id = 1, monster = "101,6#103,2", boss = "202,1"}}
t_personalboss = {[1] = {id = 1, boosId = 202}}
t_zhiyuanfb = {[10001] = {id = 10001, daliyNum = 3, monster = "103,5", boss = ""}}
t_treasureDulp = {[1] = {id = 1, bossId = "104"}}
t_secretAreaDupl = {[1] = {id = 1, normolMonsterIDList = "106", eliteMonsterIDList = "", bossIDList = ""}}
t_hunlingxianyu = {[1] = {id = 1, monster = "101,4"}, [2] = {id = 2, monster = "103,4"}, [3] = {id = 3, monster = "106,4"}}
t_lingshoumudi = {[1] = {id = 1, monster = "103,3"}, [2] = {id = 2, monster = "106,3"}}
-- By the player's level.
t_liushuifuben = {}
for level = 1, 10 do t_liushuifuben[level] = {id = level, water_monster1 = "101,11", water_monster2 = "103,5"} end
