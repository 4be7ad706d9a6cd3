-- Quests, by their kinds. A goal is the monster or thing and how many of it.

-- The place is where to find what it asks for. Rewards are the server's (sample/server/data/quests.json), told ahead.
t_quest = {
    [1] = {id = 1, kind = 2, finishNpc = 1, questGoals = "101,3", place = {map = 1001, x = 50, z = 38},
           reward = {gold = 40, experience = 60, item = 2, items = 5}},
    [2] = {id = 2, kind = 2, finishNpc = 1, questGoals = "102,2", place = {map = 1002, x = 21, z = 34},
           reward = {gold = 80, experience = 150, item = 3}},
    [3] = {id = 3, kind = 2, finishNpc = 1, questGoals = "201,1", place = {map = 1002, x = 42, z = 46},
           reward = {gold = 400, experience = 500, item = 2002}},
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
