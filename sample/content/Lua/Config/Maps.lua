-- The maps and what stands on them. What the server puts there has the same ids.

local WithDefaults = require "Lua/Config/WithDefaults"

-- `res` is the scene, `path` its walk grid. Maps of type 1 and 2 load the monsters of their monsterType ahead.
t_map = {
    [1001] = {id = 1001, name = "Meadow", type = 1, res = "meadow", path = "meadow", monsterType = 0, autoFightRange = 20},
    [1002] = {id = 1002, name = "Winter field", type = 1, res = "winterfield", path = "winterfield", monsterType = 0, autoFightRange = 20},
    [2001] = {id = 2001, name = "Arena of all servers", type = 26, res = "meadow", path = "meadow", monsterType = 0, autoFightRange = 30},
    [110100001] = {id = 110100001, name = "Hall of heroes", type = 1, res = "winterfield", path = "winterfield", monsterType = 0,
                   autoFightRange = 20},
}

-- Where monsters wait, in the order in which an arrow leads there: x and z of two corners.
t_zone = {
    [1001] = {{38, 6, 50, 18}, {45, 33, 59, 47}},
    [1002] = {{11, 29, 29, 47}, {38, 44, 50, 56}},
}

-- Nobody below `limitLv` gets through. One sees the effect alone: there is no model 900.
t_portal = WithDefaults({
    modelId = 900, pfx = "Effect/scence/cs_zc_02/cs_zc_03chuansongmen", trigger_dist = 2, effect_high = 0, limitLv = 1,
    dianfengLv = 0, type = 1,
}, {
    [1] = {id = 1, targetMap = 1002},
    [2] = {id = 2, targetMap = 1001},
    [3] = {id = 3, targetMap = 110100001, limitLv = 2},
    [4] = {id = 4, targetMap = 1001},
})

t_trap = {
    [1] = {id = 1, caster = "Effect/scence/trap", model = "Effect/scence/trap"},
}

t_position = {
    [1] = {id = 1, pos = "1001,34,36"},
}
