-- The maps and what stands on them. What the server puts there has the same ids.

local WithDefaults = require "Lua/Config/WithDefaults"

-- `res` is the scene, `path` its walk grid. Maps of type 1 and 2 load the monsters of their monsterType ahead; in those of
-- type 51 there is a button for a skill of the place.
t_map = {
    [1001] = {id = 1001, name = "Village", type = 1, res = "village", path = "village", monsterType = 0, autoFightRange = 20},
    [1002] = {id = 1002, name = "Winter field", type = 1, res = "winterfield", path = "winterfield", monsterType = 0, autoFightRange = 60},
    [1003] = {id = 1003, name = "Meadow", type = 1, res = "meadow", path = "meadow", monsterType = 0, autoFightRange = 30},
    [1004] = {id = 1004, name = "The throne of winter", type = 51, res = "wintersthrone", path = "wintersthrone", monsterType = 0,
              autoFightRange = 25},
    [1005] = {id = 1005, name = "The ring of duels", type = 12, res = "wintersthrone", path = "wintersthrone", monsterType = 0,
              autoFightRange = 25},
    [1006] = {id = 1006, name = "The arena", type = 42, res = "wintersthrone", path = "wintersthrone", monsterType = 0,
              autoFightRange = 25},
    [1007] = {id = 1007, name = "The valley of the bear", type = 1, res = "winterfield", path = "winterfield", monsterType = 13, autoFightRange = 60},
    [1043] = {id = 1043, name = "The herald's court", type = 43, res = "wintersthrone", path = "wintersthrone", monsterType = 15,
              autoFightRange = 25},
    [1044] = {id = 1044, name = "The prince's court", type = 43, res = "wintersthrone", path = "wintersthrone", monsterType = 15,
              autoFightRange = 25},
    [2001] = {id = 2001, name = "Arena of all servers", type = 26, res = "meadow", path = "meadow", monsterType = 0, autoFightRange = 30},
    -- Dungeons (Lua/Config/Dungeons.lua), on two grounds. In those of type 31 monsters wait until the countdown is over.
    [1011] = {id = 1011, name = "The old mine", type = 31, res = "mine", path = "mine", monsterType = 6, autoFightRange = 30},
    [1012] = {id = 1012, name = "The warden's hall", type = 2, res = "mine", path = "mine", monsterType = 8, autoFightRange = 30},
    [1013] = {id = 1013, name = "The forgotten store", type = 2, res = "mine", path = "mine", monsterType = 4, autoFightRange = 30},
    [1014] = {id = 1014, name = "The raiders' hoard", type = 2, res = "mine", path = "mine", monsterType = 11, autoFightRange = 30},
    [1015] = {id = 1015, name = "The flood of slime", type = 2, res = "stairway", path = "stairway", monsterType = 7, autoFightRange = 30},
    [1016] = {id = 1016, name = "The secret stairs", type = 2, res = "stairway", path = "stairway", monsterType = 9, autoFightRange = 30},
    [1017] = {id = 1017, name = "The stairway of souls", type = 31, res = "stairway", path = "stairway", monsterType = 2, autoFightRange = 30},
    [1018] = {id = 1018, name = "The graves of beasts", type = 2, res = "stairway", path = "stairway", monsterType = 5, autoFightRange = 30},
    [110100001] = {id = 110100001, name = "Hall of heroes", type = 1, res = "heroeshall", path = "heroeshall", monsterType = 0,
                   autoFightRange = 20},
}

-- In dungeons the game looks for monsters far away.
ConfigData.MapConfig = {DungeonType = {2, 31}}

-- What the map shows: whom one meets at x and z, and where a way leads to another map. The ground begins at 0 and is `size`
-- long and wide.
t_mapsign = {
    [1001] = {size = 60, {x = 34, z = 36, npc = 1}, {x = 28, z = 50, npc = 2}, {x = 24, z = 30, npc = 3},
              {x = 30, z = 57.4, map = 1003}, {x = 54, z = 26, map = 110100001}},
    [1003] = {size = 80, {x = 46.5, z = 13.5, npc = 4}, {x = 47, z = 23, monster = 101}, {x = 30, z = 27, monster = 101},
              {x = 55, z = 38, monster = 103}, {x = 23, z = 43, monster = 103}, {x = 50, z = 64, monster = 106},
              {x = 21, z = 59, monster = 104}, {x = 40, z = 4, map = 1001}, {x = 40, z = 76, map = 1002},
              {x = 70, z = 48, map = 1007}},
    [1002] = {size = 60, {x = 41, z = 20, monster = 105}, {x = 17, z = 37, monster = 102}, {x = 43, z = 41, monster = 107},
              {x = 30, z = 2.5, map = 1003}, {x = 30, z = 57, map = 1004}},
    [1004] = {size = 50, {x = 25, z = 32, monster = 201}, {x = 25, z = 3, map = 1001}},
    [110100001] = {size = 60, {x = 36, z = 14, npc = 5}, {x = 30, z = 22, monster = 110}, {x = 30, z = 57, map = 1005}, {x = 30, z = 2.5, map = 1001}},
    [1005] = {size = 50, {x = 25, z = 3, map = 110100001}},
    [1007] = {size = 60, {x = 30, z = 30, monster = 203}, {x = 30, z = 2.5, map = 1003}},
    [1043] = {size = 50, {x = 25, z = 3, map = 1001}},
    [1044] = {size = 50, {x = 25, z = 3, map = 1001}},
    [2001] = {size = 80},
    [1011] = {size = 100}, [1012] = {size = 100}, [1013] = {size = 100}, [1014] = {size = 100},
    [1015] = {size = 84}, [1016] = {size = 84}, [1017] = {size = 84}, [1018] = {size = 84},
}

-- Where monsters wait, in the order in which an arrow leads there: x and z of two corners.
t_zone = {
    [1001] = {{26, 52, 34, 59}},
    [1003] = {{41, 17, 53, 29}, {48, 31, 62, 45}, {44, 58, 56, 70}, {36, 72, 44, 79}},
    [1002] = {{35, 14, 47, 26}, {11, 31, 23, 43}, {37, 35, 49, 47}, {26, 54, 34, 59}},
    [1004] = {{15, 17, 35, 37}},
    [1011] = {{12, 14, 28, 27}, {17, 43, 23, 49}, {12, 72, 28, 90}},  -- the lift stands in the second one
    [1015] = {{12, 12, 28, 24}, {12, 34, 28, 46}, {12, 60, 28, 74}},
    [1043] = {{15, 17, 35, 37}},
    [1044] = {{15, 17, 35, 37}},
}

-- Nobody below `limitLv` gets through; type 3 leads into the activity `targetActivity`. One sees the effect alone: there is no model 900.
t_portal = WithDefaults({
    modelId = 900, pfx = "Effect/scence/cs_zc_02/cs_zc_03chuansongmen", trigger_dist = 2, effect_high = 0, limitLv = 1,
    dianfengLv = 0, type = 1,
}, {
    [1] = {id = 1, targetMap = 1003},
    [2] = {id = 2, targetMap = 1003},
    [3] = {id = 3, targetMap = 110100001, limitLv = 2},
    [4] = {id = 4, targetMap = 1001},
    [5] = {id = 5, targetMap = 1001},
    [6] = {id = 6, targetMap = 1002, limitLv = 4},
    [7] = {id = 7, targetMap = 1004, limitLv = 6},
    [8] = {id = 8, targetMap = 1001},
    [9] = {id = 9, targetMap = 1005, type = 3, targetActivity = 2, limitLv = 2},
    [10] = {id = 10, targetMap = 110100001},
    [11] = {id = 11, targetMap = 1007, type = 3, targetActivity = 4},
    [12] = {id = 12, targetMap = 1003},
})

t_trap = {
    [1] = {id = 1, caster = "Effect/scence/trap", model = "Effect/scence/trap"},
    [2] = {id = 2, caster = "Effect/scence/blessing", model = "Effect/scence/blessing"},
    [3] = {id = 3, caster = "Effect/scence/gap", model = "Effect/scence/gap"},  -- its spikes are a part of the scene
    [80] = {id = 80, caster = "Effect/scence/toadstools", model = "Effect/scence/toadstools"},
}

-- Ground that some monster holds: x and z of its middle, and how far it reaches.
t_camp = {
    [1] = {id = 1, map = 1003, x = 20, z = 61, size = 8, monster = 104},
}

t_position = {
    [1] = {id = 1, pos = "1001,34,36"},
    [2] = {id = 2, pos = "1004,25,32,22"},  -- before the throne of Old Winter
}
