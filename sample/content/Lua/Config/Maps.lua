-- The maps and what stands on them. What the server puts there has the same ids.

-- `res` is the scene, `path` its walk grid. Maps of type 1 and 2 load the monsters of their monsterType ahead.
t_map = {
    [1001] = {id = 1001, name = "Meadow", type = 1, res = "meadow", path = "meadow", monsterType = 0, autoFightRange = 20},
    [1002] = {id = 1002, name = "Winter field", type = 1, res = "winterfield", path = "winterfield", monsterType = 0, autoFightRange = 20},
    [2001] = {id = 2001, name = "Arena of all servers", type = 26, res = "meadow", path = "meadow", monsterType = 0, autoFightRange = 30},
}

t_portal = {
    [1] = {id = 1, modelId = 301, pfx = "Effect/scence/cs_zc_02/cs_zc_03chuansongmen", targetMap = 1002},
    [2] = {id = 2, modelId = 301, pfx = "Effect/scence/cs_zc_02/cs_zc_03chuansongmen", targetMap = 1001},
}

t_trap = {
    [1] = {id = 1},
}

t_position = {
    [1] = {id = 1, pos = "1001,34,36"},
}
