-- Quests, by their kinds. A goal is the monster or thing and how many of it.

t_quest = {
    [1] = {id = 1, kind = 1, finishNpc = 1, questGoals = ""},
    [2] = {id = 2, kind = 2, finishNpc = 1, questGoals = "101,3"},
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
