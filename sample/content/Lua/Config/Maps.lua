-- The maps and what stands on them. Maps.table tells what the columns mean.

local WithDefaults = require "Lua/Config/WithDefaults"

t_map = {
    [1001] = {
        id = 1001, name = "Village", type = 1, res = "village", path = "village",
        monsterType = 0, autoFightRange = 20, size = 60,
        peaceful = true, start = {30, 22}, things = {
            {npc = 1, at = {34, 36}, facing = 200},
            {npc = 2, speed = 1, at = {26.5, 50}, path = {{33.5, 50}, {26.5, 50}}},
            {npc = 3, at = {24, 30}, facing = 110},
            {cart = 1, name = "Old Tom", speed = 1.2, at = {10, 6}, path = {{25, 9}, {26.5, 13.5}, {33.5, 13.5}, {35, 9}, {50, 6}, {35, 9}, {33.5, 13.5}, {26.5, 13.5}, {25, 9}, {10, 6}}},
            {portal = 1, at = {30, 57.4}, to = {40, 8}},
            {portal = 3, at = {54, 26}, to = {30, 7}},
        },
    },
    [1002] = {
        id = 1002, name = "Winter field", type = 1, res = "winterfield", path = "winterfield",
        monsterType = 0, autoFightRange = 60, size = 60,
        start = {30, 7}, things = {
            {monster = 105, at = {41, 20}, count = 5, spread = 5},
            {monster = 102, at = {17, 37}, count = 4, spread = 5},
            {monster = 107, at = {43, 41}, count = 3, spread = 5},
            {portal = 2, at = {30, 2.5}, to = {40, 71}, facing = 180},
            {portal = 7, at = {30, 57}, to = {25, 9.5}},
            {portal = 14, at = {53.5, 55.5}, to = {40, 7}},
        },
    },
    [1003] = {
        id = 1003, name = "Meadow", type = 1, res = "meadow", path = "meadow",
        monsterType = 0, autoFightRange = 30, size = 80,
        start = {40, 8}, things = {
            {monster = 101, at = {47, 27}, count = 4, spread = 5},
            {monster = 101, at = {30, 27}, count = 4, spread = 5},
            {monster = 103, at = {55, 38}, count = 4, spread = 5},
            {monster = 103, at = {23, 43}, count = 4, spread = 5},
            {monster = 106, at = {50, 64}, count = 3, spread = 4},
            {monster = 104, at = {21, 58}, count = 4, spread = 4},
            {npc = 4, at = {46.5, 13.5}, facing = 230},
            {collection = 1, at = {60, 20}, count = 3, spread = 4, rests = 20},
            {collection = 3, at = {23.5, 61}, facing = 180},
            {collection = 2, at = {17.5, 59.5}, rests = 60},
            {collection = 2, at = {20.5, 57}, rests = 60},
            {trap = 1, at = {30, 55}, skill = 1104, attack = 60, rests = 6},
            {trap = 80, at = {66, 68}, skill = 1180, rests = 12},
            {portal = 5, at = {40, 4}, to = {30, 51}, facing = 180},
            {portal = 6, at = {40, 76}, to = {30, 7}},
            {portal = 11, at = {70, 48}},
        },
    },
    [1004] = {
        id = 1004, name = "The throne of winter", type = 51, res = "wintersthrone", path = "wintersthrone",
        monsterType = 0, autoFightRange = 25, size = 50,
        start = {25, 9.5}, things = {
            {monster = 201, at = {25, 32}, facing = 180},
            {trap = 2, at = {20.5, 13}, skill = 1109, rests = 30},
            {portal = 8, at = {16, 3}, to = {30, 22}},
        },
    },
    [1008] = {
        id = 1008, name = "The ember vale", type = 1, res = "embervale", path = "embervale",
        monsterType = 0, autoFightRange = 30, size = 80,
        start = {40, 7}, things = {
            {monster = 108, at = {22, 14}, count = 5, spread = 7},
            {monster = 108, at = {58, 15}, count = 5, spread = 7},
            {monster = 112, at = {36, 37}, count = 4, spread = 5},
            {monster = 112, at = {12, 50}, count = 4, spread = 6},
            {monster = 109, at = {62, 41}, count = 6, spread = 5.5},
            {monster = 113, at = {19, 61}, count = 6, spread = 6},
            {monster = 111, at = {62, 63}, count = 5, spread = 7},
            {monster = 204, at = {40, 69}, facing = 180},
            {npc = 6, at = {45.5, 9.5}, facing = 230},
            {collection = 1, at = {30, 31}, count = 4, spread = 4, rests = 20},
            {portal = 13, at = {40, 3}, to = {49, 53}, facing = 200},
        },
    },
    [1005] = {
        id = 1005, name = "The ring of duels", type = 12, res = "wintersthrone", path = "wintersthrone",
        monsterType = 0, autoFightRange = 25, size = 50,
        activity = 2, pkMode = 1, start = {25, 9.5}, things = {
            {likeness = 121, name = "Aldric", job = 1, at = {25, 22}, facing = 180},
            {likeness = 125, name = "Mira", job = 2, at = {11.5, 27}, facing = 145},
            {likeness = 126, name = "Finn", job = 4, at = {38.5, 27}, facing = 215},
            {portal = 10, at = {16, 3}, to = {30, 51}, facing = 180},
        },
    },
    [1006] = {
        id = 1006, name = "The arena", type = 42, res = "wintersthrone", path = "wintersthrone",
        monsterType = 0, autoFightRange = 25, size = 50,
        activity = 3, pkMode = 1, start = {25, 10},
    },
    -- The great bear comes at his hour (t_activity).
    [1007] = {
        id = 1007, name = "The valley of the bear", type = 1, res = "winterfield", path = "winterfield",
        monsterType = 13, autoFightRange = 60, size = 60,
        activity = 4, start = {30, 7}, things = {
            {portal = 12, at = {30, 2.5}, to = {70, 41}, facing = 180},
        },
    },
    [1043] = {
        id = 1043, name = "The herald's court", type = 43, res = "wintersthrone", path = "wintersthrone",
        monsterType = 15, autoFightRange = 25, size = 50,
        start = {25, 9.5}, things = {
            {monster = 211, at = {25, 32}, facing = 180},
            {portal = 8, at = {16, 3}, to = {30, 22}},
        },
    },
    [1044] = {
        id = 1044, name = "The prince's court", type = 43, res = "wintersthrone", path = "wintersthrone",
        monsterType = 15, autoFightRange = 25, size = 50,
        start = {25, 9.5}, things = {
            {monster = 212, at = {25, 32}, facing = 180},
            {portal = 8, at = {16, 3}, to = {30, 22}},
        },
    },
    [2001] = {
        id = 2001, name = "Arena of all servers", type = 26, res = "meadow", path = "meadow",
        monsterType = 0, autoFightRange = 30, size = 80,
        activity = 1, start = {30, 30}, things = {
            {monster = 102, at = {44, 25}, count = 3, spread = 5},
        },
    },
    -- Dungeons (Lua/Config/Dungeons.lua), on two grounds. In those of type 31 monsters wait until the countdown is over.
    [1011] = {id = 1011, name = "The old mine", type = 31, res = "mine", path = "mine", monsterType = 6, autoFightRange = 30, size = 100, ground = 1},
    [1012] = {id = 1012, name = "The warden's hall", type = 2, res = "mine", path = "mine", monsterType = 8, autoFightRange = 30, size = 100, ground = 2},
    [1013] = {id = 1013, name = "The forgotten store", type = 2, res = "mine", path = "mine", monsterType = 4, autoFightRange = 30, size = 100, ground = 1},
    [1014] = {id = 1014, name = "The raiders' hoard", type = 2, res = "mine", path = "mine", monsterType = 11, autoFightRange = 30, size = 100, ground = 1},
    [1015] = {id = 1015, name = "The flood of slime", type = 2, res = "stairway", path = "stairway", monsterType = 7, autoFightRange = 30, size = 84, ground = 3},
    [1016] = {id = 1016, name = "The secret stairs", type = 2, res = "stairway", path = "stairway", monsterType = 9, autoFightRange = 30, size = 84, ground = 3},
    [1017] = {id = 1017, name = "The stairway of souls", type = 31, res = "stairway", path = "stairway", monsterType = 2, autoFightRange = 30, size = 84, ground = 3},
    [1018] = {id = 1018, name = "The graves of beasts", type = 2, res = "stairway", path = "stairway", monsterType = 5, autoFightRange = 30, size = 84, ground = 3},
    [110100001] = {
        id = 110100001, name = "Hall of heroes", type = 1, res = "heroeshall", path = "heroeshall",
        monsterType = 0, autoFightRange = 20, size = 60,
        start = {30, 7}, things = {
            {npc = 5, at = {36, 14}, facing = 270},
            {monster = 110, at = {30, 22}, facing = 180},
            {monster = 110, at = {32.2, 23}, facing = 180},
            {monster = 110, at = {27.8, 23}, facing = 180},
            {monster = 110, at = {31.2, 25}, facing = 180},
            {monster = 110, at = {28.8, 25}, facing = 180},
            {portal = 9, at = {30, 57}},
            {portal = 4, at = {30, 2.5}, to = {50, 26}, facing = 270},
        },
    },
}

t_ground = {
    [1] = {start = {20, 6},
           things = {
               {trap = 3, at = {17, 36}, skill = 1104, attack = 60, rests = 4},
               {trap = 3, at = {23, 39.5}, skill = 1104, attack = 60, rests = 4},
               {trap = 3, at = {17, 43}, skill = 1104, attack = 60, rests = 4},
           },
           gates = {{after = 2, from = {0, 31}, to = {40, 100}}},
           rooms = {{from = {11, 4}, to = {29, 29}},
                    {from = {19, 28}, to = {21, 44}},
                    {from = {14, 64}, to = {26, 88}},
                    {from = {11, 70}, to = {29, 86}}}},
    [2] = {start = {20, 67},
           rooms = {{from = {14, 64}, to = {26, 88}},
                    {from = {11, 70}, to = {29, 86}}}},
    [3] = {start = {20, 5},
           rooms = {{from = {16, 4}, to = {24, 23}},
                    {from = {18, 22}, to = {22, 35}},
                    {from = {16, 34}, to = {24, 49}},
                    {from = {18, 48}, to = {22, 61}},
                    {from = {16, 60}, to = {24, 70}}}},
}

ConfigData.MapConfig = {DungeonType = {2, 31}}

t_zone = {
    [1004] = {{15, 17, 35, 37}},
    [1007] = {{22, 22, 38, 38}},
    [1011] = {{12, 14, 28, 27}, {18, 44.5, 22, 48.2}, {12, 72, 28, 90}},  -- the second one lies on the lift
    [1015] = {{12, 12, 28, 24}, {12, 34, 28, 46}, {12, 60, 28, 74}},
    [1016] = {{12, 34, 28, 46}, {12, 60, 28, 74}},
    [1017] = {{12, 12, 28, 24}, {12, 34, 28, 46}, {12, 60, 28, 74}},
    [1018] = {{12, 12, 28, 24}, {12, 34, 28, 46}},
    [1043] = {{15, 17, 35, 37}},
    [1044] = {{15, 17, 35, 37}},
}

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
    [9] = {id = 9, targetMap = 1005, type = 3, targetActivity = 2},
    [10] = {id = 10, targetMap = 110100001},
    [11] = {id = 11, targetMap = 1007, type = 3, targetActivity = 4},
    [12] = {id = 12, targetMap = 1003},
    [13] = {id = 13, targetMap = 1002},
    [14] = {id = 14, targetMap = 1008, limitLv = 9},
})

t_trap = {
    [1] = {id = 1, caster = "Effect/scence/trap", model = "Effect/scence/trap"},
    [2] = {id = 2, caster = "Effect/scence/blessing", model = "Effect/scence/blessing"},
    [3] = {id = 3, caster = "Effect/scence/gap", model = "Effect/scence/gap"},  -- its spikes are a part of the scene
    [80] = {id = 80, caster = "Effect/scence/toadstools", model = "Effect/scence/toadstools"},
}

t_camp = {
    [1] = {id = 1, map = 1003, x = 20, z = 61, size = 8, monster = 104},
}

t_position = {
    [1] = {id = 1, pos = "1001,34,36"},
    [2] = {id = 2, pos = "1004,25,32,22"},  -- before the throne of Old Winter
}

-- The signs on the map panel: monsters and people at x and z, and ways that lead to another map. Monsters of one kind
-- that stand together have one sign; maps for a fight of its own have none for those who live there.
t_mapsign = {}
local signedTypes, signDistance = {[1] = true, [51] = true}, 6
for id, map in pairs(t_map) do
    local signs = {size = map.size}
    local function IsSigned(monster, x, z)
        for _, sign in ipairs(signs) do
            if sign.monster == monster and math.abs(sign.x - x) + math.abs(sign.z - z) < signDistance then return true end
        end
    end
    for _, thing in ipairs(map.things or {}) do
        local at, portal = thing.at or {}, t_portal[thing.portal]  -- the packer names a thing without `at`
        local x, z = at[1], at[2]
        local inhabitant = signedTypes[map.type] and (thing.npc or thing.monster)
        if x and z and (portal or inhabitant and not IsSigned(thing.monster or 0, x, z)) then
            table.insert(signs, {
                x = x, z = z, npc = thing.npc, monster = thing.monster, map = portal and portal.targetMap, level = portal and portal.limitLv,
            })
        end
    end
    t_mapsign[id] = signs
end
