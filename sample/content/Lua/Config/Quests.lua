-- Quests, by their kinds. A goal is the monster or thing and how many of it.

-- The place is where to find what it asks for. Rewards are the server's (sample/server/data/quests.json), told ahead.
t_quest = {
    [1] = {id = 1, kind = 2, finishNpc = 1, questGoals = "101,4", place = {map = 1003, x = 45, z = 21},
           reward = {gold = 40, experience = 30, item = 2, items = 5}},
    [2] = {id = 2, kind = 2, finishNpc = 1, questGoals = "103,4", place = {map = 1003, x = 53, z = 36},
           reward = {gold = 60, experience = 60, item = 3}},
    [3] = {id = 3, kind = 2, finishNpc = 1, questGoals = "106,3", place = {map = 1003, x = 49, z = 61},
           reward = {gold = 90, experience = 120, item = 2002}},
    [4] = {id = 4, kind = 2, finishNpc = 1, questGoals = "104,4", place = {map = 1003, x = 23, z = 57},
           reward = {gold = 160, experience = 200, item = 110120001, items = 5}},
    [5] = {id = 5, kind = 2, finishNpc = 1, questGoals = "105,5", place = {map = 1002, x = 39, z = 18},
           reward = {gold = 200, experience = 300, item = 2101}},
    [6] = {id = 6, kind = 2, finishNpc = 1, questGoals = "102,4", place = {map = 1002, x = 19, z = 35},
           reward = {gold = 300, experience = 450, item = 5}},
    [7] = {id = 7, kind = 2, finishNpc = 1, questGoals = "201,1", place = {map = 1004, x = 25, z = 24},
           reward = {gold = 1000, experience = 1500, item = 2003}},
}
t_dailyquest = {
    [1] = {id = 1, kind = 2, finishNpc = 1, questGoals = "101,10"},
}
t_againstquest = {
    [1] = {id = 1, kind = 2, finishNpc = 1, questGoals = "102,10"},
}
t_guildquest = {
    [1] = {id = 1, kind = 2, finishNpc = 1, questGoals = "102,5"},
}
t_questlevel = {
    [1] = {id = 1, kind = 2, finishNpc = 1, questGoals = "201,1"},
}
t_fengyao = {
    [1] = {id = 1, monster_id = 201},
}

t_guildpray = {
    [1] = {id = 1},
}
t_guildtitle = {
    [1] = {posname = "Member"},
    [2] = {posname = "Master"},
}
