-- Quests, the day's work and activities. Quests.table tells what the columns mean.
local grades = require "Lua/Config/Grades"
local WithDefaults = require "Lua/Config/WithDefaults"

local questDefaults = {finishNpc = 0}

t_quest = WithDefaults(questDefaults, {
    [1] = {id = 1, kind = 1, finishNpc = 4, questGoals = "", reward = {gold = 20, experience = 40, item = 2, items = 5}},
    [2] = {id = 2, kind = 2, finishNpc = 4, questGoals = "101,4", place = {map = 1003, x = 45, z = 21},
           reward = {gold = 40, experience = 60, item = 3}},
    [3] = {id = 3, kind = 5, finishNpc = 3, questGoals = "4,3", gather = 1, place = {map = 1003, x = 60, z = 20},
           reward = {gold = 50, experience = 70, item = 110120001, items = 5}},
    [4] = {id = 4, kind = 5, finishNpc = 5, questGoals = "21,1", given = true, level = 2,
           reward = {gold = 60, experience = 90, item = 2002, vip = 1}},
    [5] = {id = 5, kind = 6, finishNpc = 0, questGoals = "1005,1", place = {map = 1005, x = 25, z = 8, within = 8},
           reward = {gold = 90, experience = 120, item = 2, items = 5}},
    [6] = {id = 6, kind = 2, finishNpc = 4, questGoals = "106,3", place = {map = 1003, x = 49, z = 61},
           reward = {gold = 160, experience = 200, item = 110120001, items = 10}},
    [7] = {id = 7, kind = 2, finishNpc = 2, questGoals = "105,5", level = 4, place = {map = 1002, x = 39, z = 18},
           reward = {gold = 300, experience = 1000, item = 5}},
    [8] = {id = 8, kind = 14, finishNpc = 1, questGoals = "1", level = 6, place = {map = 1004, x = 25, z = 27},
           reward = {gold = 1000, experience = 1500, item = 2003}},
})
t_questlevel = WithDefaults(questDefaults, {
    [7001] = {id = 7001, kind = 2, finishNpc = 4, questGoals = "103,4", level = 2, place = {map = 1003, x = 53, z = 36},
              reward = {gold = 60, experience = 80, item = 2, items = 5}},
    [7002] = {id = 7002, kind = 2, finishNpc = 3, questGoals = "104,4", level = 3, place = {map = 1003, x = 23, z = 57},
              reward = {gold = 160, experience = 200, item = 110120001, items = 5}},
    [7003] = {id = 7003, kind = 2, finishNpc = 2, questGoals = "102,4", level = 5, place = {map = 1002, x = 19, z = 35},
              reward = {gold = 300, experience = 450, item = 2101}},
    -- In the ember vale.
    [7011] = {id = 7011, kind = 2, finishNpc = 6, questGoals = "108,5", level = 9, place = {map = 1008, x = 25, z = 16},
              reward = {gold = 500, experience = 3000, item = 24}},
    [7012] = {id = 7012, kind = 2, finishNpc = 6, questGoals = "112,6", level = 10, place = {map = 1008, x = 34, z = 35},
              reward = {gold = 700, experience = 4500, item = 32, items = 1}},
    [7013] = {id = 7013, kind = 2, finishNpc = 6, questGoals = "109,6", level = 12, place = {map = 1008, x = 57, z = 41},
              reward = {gold = 900, experience = 7000, item = 6}},
    [7014] = {id = 7014, kind = 2, finishNpc = 6, questGoals = "113,6", level = 14, place = {map = 1008, x = 22, z = 59},
              reward = {gold = 1200, experience = 10000, item = 2004}},
    [7015] = {id = 7015, kind = 2, finishNpc = 6, questGoals = "204,1", level = 17, place = {map = 1008, x = 40, z = 65},
              reward = {gold = 3000, experience = 20000, item = 32, items = 3}},
})
t_dailyquest = WithDefaults(questDefaults, {
    [2001] = {id = 2001, kind = 2, finishNpc = 0, questGoals = "101,6", place = {map = 1003, x = 45, z = 21},
              reward = {gold = 50, experience = 80}},
    [2002] = {id = 2002, kind = 5, finishNpc = 3, questGoals = "4,2", gather = 1, place = {map = 1003, x = 60, z = 20},
              reward = {gold = 60, experience = 80}},
    [2003] = {id = 2003, kind = 2, finishNpc = 0, questGoals = "103,5", place = {map = 1003, x = 53, z = 36},
              reward = {gold = 70, experience = 100}},
})
t_againstquest = {
    [3001] = {id = 3001, kind = 2, finishNpc = 1, questGoals = "102,10"},
}
t_guildquest = {
    [5001] = {id = 5001, kind = 2, finishNpc = 1, questGoals = "102,5"},
}

-- The kinds of goals that quests have.
t_questgoal = {
    [1] = {work = "Talk", about = function(quest) return t_npc[quest.finishNpc] end},
    [2] = {work = "Fight", about = function(_, monster) return t_monster[monster] end},
    [4] = {work = "Gather", about = function(_, thing) return t_collection[thing] end},
    [5] = {work = "Bring", about = function(_, item) return t_item[item] or t_equip[item] end},
    [6] = {work = "Reach", about = function(_, map) return t_map[map] end},
    [14] = {work = "Win", about = function(quest) return t_map[quest.place.map] end},
}

t_dungeon_quest = {
    [1] = {id = 1, monster = "201,1"},
}

t_fengyao = {
    [1] = {id = 1, monster_id = 103, count = 2, place = {map = 1003, x = 53, z = 36}, score = 10, reward = {gold = 40, experience = 40}},
    [2] = {id = 2, monster_id = 106, count = 2, place = {map = 1003, x = 49, z = 61}, score = 15, reward = {gold = 80, experience = 90},
           level = 3},
    [3] = {id = 3, monster_id = 104, count = 2, place = {map = 1003, x = 23, z = 57}, score = 20, reward = {gold = 120, experience = 140},
           level = 4},
    [4] = {id = 4, monster_id = 102, count = 2, place = {map = 1002, x = 19, z = 35}, score = 15, reward = {gold = 200, experience = 300},
           level = 6},
    [5] = {id = 5, monster_id = 107, count = 2, place = {map = 1002, x = 43, z = 41}, score = 20, reward = {gold = 250, experience = 550},
           level = 8},
    [6] = {id = 6, monster_id = 112, count = 3, place = {map = 1008, x = 34, z = 35}, score = 15, reward = {gold = 350, experience = 1200},
           level = 10},
    [7] = {id = 7, monster_id = 109, count = 3, place = {map = 1008, x = 57, z = 41}, score = 15, reward = {gold = 500, experience = 2200},
           level = 12},
    [8] = {id = 8, monster_id = 113, count = 3, place = {map = 1008, x = 22, z = 59}, score = 20, reward = {gold = 700, experience = 4500},
           level = 15},
    [9] = {id = 9, monster_id = 111, count = 3, place = {map = 1008, x = 58, z = 60}, score = 20, reward = {gold = 1000, experience = 8000},
           level = 18},
}
t_wantedbox = {
    {id = 1, score = 20, reward = {gold = 100, item = 2, items = 5}},
    {id = 2, score = 50, reward = {gold = 300, item = 110120001, items = 10}},
}

t_dailyActivy = {
    [108] = {id = 108, openMaxNum = 3, ShowInMission = 0, MissionShortId = 1, points = 10, openPanel = "UIQuest"},
    [14] = {id = 14, openMaxNum = 5, ShowInMission = 1, MissionShortId = 2, points = 10, openPanel = "TongJiPanel"},
    [17] = {id = 17, openMaxNum = 3, ShowInMission = 1, MissionShortId = 3, points = 10, openPanel = "UIArena"},
    [44] = {id = 44, openMaxNum = 2, ShowInMission = 0, MissionShortId = 4, points = 10, openPanel = "UIDungeons", dungeon = "route"},
    [39] = {id = 39, openMaxNum = 2, ShowInMission = 0, MissionShortId = 5, points = 10, openPanel = "UIDungeons", dungeon = "waves"},
    [131] = {id = 131, openMaxNum = 2, ShowInMission = 0, MissionShortId = 6, points = 10, openPanel = "UIDungeons", dungeon = "resources"},
}
t_daychest = {
    {id = 1, points = 20, reward = {gold = 100, item = 2, items = 5}},
    {id = 2, points = 50, reward = {gold = 250, item = 110120001, items = 10}},
    {id = 3, points = 80, reward = {gold = 600, experience = 400}},
}

t_activity = {
    [1] = {id = 1, show = false},
    [2] = {id = 2, show = true},
    [4] = {id = 4, show = true, boss = {monster = 203, at = {30, 30}, facing = 180}, returns = 240, announced = 60,
           reward = {gold = 120, experience = 150}, digs = {3, 2, 2, 1},
           treasures = {{gold = 80}, {item = 2, items = 3}, {item = 110120001, items = 4}, {item = 5}}},
}

t_guildpray = {
    {id = 1, price = 0, reward = {experience = 20}},
    {id = 2, price = 30, reward = {experience = 60}},
    {id = 3, price = 100, reward = {experience = 150}},
}
t_guildlesson = {
    {gains = {{"Attack", 2}}}, {gains = {{"Defence", 2}}}, {gains = {{"MaxHP", 30}}}, {gains = {{"Hit", 1}}},
    {gains = {{"Dodge", 1}}}, {gains = {{"Crit", 1}}}, {gains = {{"Attack", 3}}}, {gains = {{"MaxHP", 50}}},
}
t_guildcost = {found = 100, lesson = 50, refineAid = 20, raiseAid = 100, raise = 500, teach = 200, daily = 20}
t_guildtitle = {
    [1] = {posname = "Member"},
    [2] = {posname = "Master"},
}

-- Rewards that can be won again and again grow with the player's level.
for _, rows in ipairs {t_dailyquest, t_wantedbox, t_daychest, t_guildpray} do
    for _, row in pairs(rows) do grades.AddGrownRewards(row.reward) end
end
for _, activity in pairs(t_activity) do
    if activity.reward then grades.AddGrownRewards(activity.reward) end
    for _, treasure in ipairs(activity.treasures or {}) do grades.AddGrownRewards(treasure) end
end
