-- Everybody in the world. Actors.table tells what the columns mean.

local WithDefaults = require "Lua/Config/WithDefaults"

t_monster = WithDefaults({
    scale = 1, hpCount = 0, type = 1, skill_id = "1101", condition_skills = "", default_skill_id = 1101, hit_turn = 1, size = 1,
    DeathSound = 0, leash = 16, level = 1,
}, {
    -- On the meadow, from the village outwards.
    [101] = {id = 101, name = "Slime", modelId = 209, level = 1, sees = 5, spares = 3, leash = 9, experience = 15, returns = 25,
             attributes = {MaxHP = 560, Attack = 128, Defence = 0, Hit = 30, Dodge = 5, Crit = 5, Speed = 2},
             drops = {{item = 10, least = 2, most = 8}, {item = 2, chance = 0.4}, {item = 3, chance = 0.12}}},
    [103] = {id = 103, name = "Boar", modelId = 210, level = 2, scale = 0.9, sees = 4, spares = 3, leash = 18, experience = 24,
             returns = 12, attributes = {MaxHP = 850, Attack = 95, Defence = 5, Hit = 35, Dodge = 8, Crit = 5, Speed = 3},
             drops = {{item = 10, least = 4, most = 12}, {item = 2, chance = 0.4}, {item = 3, chance = 0.15}, {item = 2002, chance = 0.08}, {item = 30, chance = 0.1}}},
    [106] = {id = 106, name = "Wolf", modelId = 206, level = 3, sees = 8, spares = 3, leash = 20, experience = 36, returns = 14,
             attributes = {MaxHP = 1100, Attack = 132, Defence = 8, Hit = 45, Dodge = 15, Crit = 15, Speed = 4},
             drops = {{item = 10, least = 6, most = 16}, {item = 2, chance = 0.3}, {item = 2002, chance = 0.15}, {item = 31, chance = 0.15}}},
    [104] = {id = 104, name = "Raider", modelId = 211, level = 4, skill_id = "1108,1101", sees = 4, spares = 3, leash = 18,
             experience = 42, returns = 40,
             attributes = {MaxHP = 900, Attack = 95, Defence = 14, Hit = 45, Dodge = 10, Crit = 10, Speed = 3.2},
             drops = {{item = 10, least = 10, most = 30}, {item = 2, chance = 0.5}, {item = 3, chance = 0.2}, {item = 2002, chance = 0.2}}},
    -- In the winter.
    [105] = {id = 105, name = "Snowling", modelId = 201, level = 5, sees = 4, experience = 52, returns = 12,
             attributes = {MaxHP = 1250, Attack = 100, Defence = 16, Hit = 50, Dodge = 10, Crit = 10, Speed = 3},
             drops = {{item = 10, least = 8, most = 24}, {item = 2, chance = 0.5, most = 2}, {item = 5, chance = 0.03}}},
    [102] = {id = 102, name = "Snow guard", modelId = 207, level = 6, scale = 1.2, size = 2, skill_id = "1107,1101", sees = 5,
             leash = 18, experience = 70, returns = 20,
             attributes = {MaxHP = 1500, Attack = 107, Defence = 26, Hit = 50, Dodge = 10, Crit = 10, Speed = 3},
             drops = {{item = 10, least = 12, most = 36}, {item = 110120001, chance = 0.4}, {item = 5, chance = 0.04}, {item = 2003, chance = 0.04}}},
    [107] = {id = 107, name = "Frost wolf", modelId = 208, level = 7, scale = 1.2, size = 2, skill_id = "1106,1101", foot_pfx = "Effect/scence/fx_frost",
             sees = 9, leash = 20, experience = 80, returns = 16,
             attributes = {MaxHP = 1800, Attack = 135, Defence = 20, Hit = 60, Dodge = 20, Crit = 20, Speed = 4.4},
             drops = {{item = 10, least = 12, most = 36}, {item = 2, chance = 0.5, most = 2}, {item = 2003, chance = 0.05}}},
    -- In the ember vale, which opens at level 9.
    [108] = {id = 108, name = "Ice bear", modelId = 203, level = 10, scale = 1.15, size = 2, skill_id = "1106,1101", foot_pfx = "Effect/scence/fx_frost",
             sees = 4, leash = 18, experience = 240, returns = 20,
             attributes = {MaxHP = 2300, Attack = 165, Defence = 40, Hit = 65, Dodge = 10, Crit = 15, Speed = 3.4},
             drops = {{item = 10, least = 20, most = 50}, {item = 110120001, chance = 0.25}, {item = 31, chance = 0.15}}},
    [112] = {id = 112, name = "Ember slime", modelId = 214, level = 12, scale = 1.2, skill_id = "1107,1101", sees = 3, experience = 300, returns = 16,
             attributes = {MaxHP = 2200, Attack = 190, Defence = 48, Hit = 68, Dodge = 10, Crit = 15, Speed = 2.6},
             drops = {{item = 10, least = 25, most = 60}, {item = 110120001, chance = 0.25}, {item = 32, chance = 0.15}, {item = 6, chance = 0.02}}},
    [109] = {id = 109, name = "Winter raider", modelId = 211, level = 15, scale = 1.2, size = 2, skill_id = "1107,1108,1101",
             sees = 4, leash = 18, experience = 450, returns = 25,
             attributes = {MaxHP = 2000, Attack = 142, Defence = 60, Hit = 75, Dodge = 15, Crit = 20, Speed = 3.6},
             drops = {{item = 10, least = 40, most = 90}, {item = 110120001, chance = 0.25}, {item = 30, chance = 0.2}, {item = 6, chance = 0.03}, {item = 2004, chance = 0.03}}},
    [113] = {id = 113, name = "Cinder boar", modelId = 215, level = 17, scale = 1.3, size = 2, skill_id = "1107,1101", sees = 4, leash = 18, experience = 570, returns = 20,
             attributes = {MaxHP = 2500, Attack = 194, Defence = 68, Hit = 78, Dodge = 15, Crit = 20, Speed = 3.8},
             drops = {{item = 10, least = 60, most = 120}, {item = 110120001, chance = 0.25}, {item = 32, chance = 0.2}, {item = 2004, chance = 0.04}}},
    [111] = {id = 111, name = "White wolf", modelId = 208, level = 20, scale = 1.6, size = 2, skill_id = "1103,1106,1101", foot_pfx = "Effect/scence/fx_frost",
             sees = 4, leash = 20, experience = 740, returns = 30,
             attributes = {MaxHP = 3300, Attack = 300, Defence = 80, Hit = 85, Dodge = 25, Crit = 30, Speed = 4.4},
             drops = {{item = 10, least = 80, most = 160}, {item = 110120001, chance = 0.5}, {item = 6, chance = 0.04}, {item = 2004, chance = 0.04}}},
    [201] = {id = 201, name = "Old Winter", modelId = 205, scale = 2.1, level = 9, hpCount = 5, type = 2, skill_id = "1102,1105,1103,1101",
             foot_pfx = "Effect/scence/fx_frost", race = 3, boss_shield = "10000,1500,20", isShowReward = 1, warkeyReward = "5,1#2003,1#3,1#110120001,5", hit_turn = 0, size = 3,
             sees = 14, leash = 40, experience = 2000, returns = 60, shieldBelow = 0.85,
             attributes = {MaxHP = 18000, Attack = 158, Defence = 40, Hit = 80, Dodge = 10, Crit = 20, Speed = 3},
             drops = {{item = 10, least = 100, most = 200}, {item = 10, least = 100, most = 200}, {item = 10, least = 100, most = 200}, {item = 2003}, {item = 5}, {item = 2, most = 5}}},
    [203] = {id = 203, name = "Great bear", modelId = 203, scale = 2.6, level = 5, hpCount = 4, type = 2, skill_id = "1105,1106,1101",
             foot_pfx = "Effect/scence/fx_frost", isShowReward = 1, warkeyReward = "2,3", hit_turn = 0, size = 3, sees = 10,
             leash = 40, experience = 200,
             attributes = {MaxHP = 15000, Attack = 130, Defence = 20, Hit = 60, Dodge = 5, Crit = 10, Speed = 3.2},
             drops = {{item = 10, least = 40, most = 80}, {item = 2, most = 3}}},
    [204] = {id = 204, name = "Lord of embers", modelId = 216, scale = 2.2, level = 20, hpCount = 5, type = 2, skill_id = "1110,1112,1111,1101",
             race = 3, boss_shield = "10000,4000,20", isShowReward = 1, warkeyReward = "6,1#2004,1#2102,1#24,1", hit_turn = 0, size = 3,
             sees = 11, leash = 36, experience = 9000, returns = 120, shieldBelow = 0.6,
             attributes = {MaxHP = 20000, Attack = 290, Defence = 90, Hit = 95, Dodge = 15, Crit = 25, Speed = 3},
             drops = {{item = 10, least = 300, most = 500}, {item = 10, least = 300, most = 500}}, trophies = {6, 2004, 2102, 24}},
    -- The monsters of the dungeons. Lua/Config/Dungeons.lua makes them stronger for players of higher levels.
    [410] = {id = 410, name = "Cave slime", modelId = 217, level = 1, scale = 1, sees = 3, spares = 3, experience = 15,
             attributes = {MaxHP = 450, Attack = 20, Defence = 0, Hit = 40, Dodge = 8, Crit = 8, Speed = 2.2},
             drops = {{item = 10, least = 3, most = 9}, {item = 2, chance = 0.3}}},
    [420] = {id = 420, name = "Pit boar", modelId = 218, level = 2, scale = 0.9, sees = 9, spares = 3, experience = 36,
             attributes = {MaxHP = 1600, Attack = 61, Defence = 5, Hit = 40, Dodge = 8, Crit = 8, Speed = 3.2},
             drops = {{item = 10, least = 4, most = 12}, {item = 2, chance = 0.3}}},
    [430] = {id = 430, name = "Bog slime", modelId = 219, level = 1, scale = 0.9, sees = 11, spares = 3, experience = 18,
             attributes = {MaxHP = 900, Attack = 87, Defence = 0, Hit = 40, Dodge = 8, Crit = 8, Speed = 2.6},
             drops = {{item = 10, least = 3, most = 9}, {item = 2, chance = 0.3}}},
    [440] = {id = 440, name = "Lost soul", modelId = 220, level = 2, scale = 0.9, sees = 16, spares = 3, experience = 48,
             attributes = {MaxHP = 3700, Attack = 75, Defence = 5, Hit = 40, Dodge = 8, Crit = 8, Speed = 3.8},
             drops = {{item = 10, least = 4, most = 12}, {item = 2, chance = 0.3}}},
    [450] = {id = 450, name = "Grave hound", modelId = 221, level = 3, scale = 1.1, sees = 8, spares = 3, experience = 90,
             attributes = {MaxHP = 5400, Attack = 123, Defence = 8, Hit = 40, Dodge = 8, Crit = 8, Speed = 4},
             drops = {{item = 10, least = 5, most = 15}, {item = 2, chance = 0.3}}},
    [460] = {id = 460, name = "Hoard guard", modelId = 222, level = 3, scale = 1, skill_id = "1108,1101", sees = 7, spares = 3, experience = 60,
             attributes = {MaxHP = 2500, Attack = 103, Defence = 14, Hit = 40, Dodge = 8, Crit = 8, Speed = 3.2},
             drops = {{item = 10, least = 15, most = 45}, {item = 2, chance = 0.3}}},
    [470] = {id = 470, name = "Night wolf", modelId = 223, level = 3, scale = 1.1, sees = 8, spares = 3, experience = 48,
             attributes = {MaxHP = 2100, Attack = 124, Defence = 8, Hit = 40, Dodge = 8, Crit = 8, Speed = 4.2},
             drops = {{item = 10, least = 5, most = 15}, {item = 2, chance = 0.3}}},
    [480] = {id = 480, name = "Warden of the mine", modelId = 227, scale = 2, level = 3, hpCount = 3, type = 2, skill_id = "1105,1113,1101",
             foot_pfx = "Effect/scence/fx_frost", isShowReward = 1, warkeyReward = "2,3", hit_turn = 0, size = 3, sees = 10,
             experience = 300,
             attributes = {MaxHP = 10800, Attack = 147, Defence = 15, Hit = 50, Dodge = 5, Crit = 10, Speed = 3},
             drops = {{item = 10, least = 30, most = 60}, {item = 10, least = 30, most = 60}, {item = 2, most = 3}}},
    -- The bosses of the crowns. Each player fights them alone, until he has won.
    [211] = {id = 211, name = "Herald of winter", modelId = 227, scale = 1.8, level = 4, hpCount = 2, type = 2, skill_id = "1113,1101", hit_turn = 0, size = 3,
             sees = 14, leash = 40, experience = 600, returns = 3600,
             attributes = {MaxHP = 15400, Attack = 170, Defence = 16, Hit = 50, Dodge = 10, Crit = 10, Speed = 3},
             drops = {{item = 10, least = 30, most = 60}, {item = 30}}},
    [212] = {id = 212, name = "Prince of winter", modelId = 205, scale = 1.5, level = 7, hpCount = 3, type = 2, skill_id = "1105,1113,1101",
             foot_pfx = "Effect/scence/fx_frost", hit_turn = 0, size = 3, sees = 14, leash = 40, experience = 1500,
             returns = 3600, attributes = {MaxHP = 20000, Attack = 282, Defence = 30, Hit = 65, Dodge = 10, Crit = 15, Speed = 3},
             drops = {{item = 10, least = 60, most = 120}, {item = 30}, {item = 31}}},
    -- Training dummies in the hall of heroes.
    [110] = {id = 110, name = "Straw man", modelId = 204, skill_id = "", hit_turn = 0, level = 1, sees = 0, experience = 1,
             returns = 5, attributes = {MaxHP = 20000, Attack = 1, Defence = 5, Hit = 0, Dodge = 0, Crit = 0, Speed = 1}},
    -- Likenesses of players.
    [121] = {id = 121, name = "Warrior", modelId = 101, level = 4, skill_id = "1011,1012,3000001", sees = 9, leash = 22,
             experience = 60, returns = 20,
             attributes = {MaxHP = 1400, Attack = 45, Defence = 20, Hit = 50, Dodge = 10, Crit = 10, Speed = 4},
             drops = {{item = 10, least = 30, most = 60}, {item = 2, most = 3}}},
    [122] = {id = 122, name = "Mage", modelId = 102, level = 4, skill_id = "1023,1022,1021", sees = 9, leash = 22,
             experience = 60, returns = 20,
             attributes = {MaxHP = 900, Attack = 45, Defence = 10, Hit = 50, Dodge = 10, Crit = 10, Speed = 4}},
    [124] = {id = 124, name = "Archer", modelId = 104, level = 4, skill_id = "1043,1042,1041", sees = 9, leash = 22,
             experience = 60, returns = 20,
             attributes = {MaxHP = 1000, Attack = 45, Defence = 12, Hit = 50, Dodge = 10, Crit = 10, Speed = 4}},
    [125] = {id = 125, name = "Mage", modelId = 102, level = 10, skill_id = "1023,1022,1021", sees = 6, leash = 22,
             experience = 500, returns = 20,
             attributes = {MaxHP = 4200, Attack = 150, Defence = 35, Hit = 65, Dodge = 10, Crit = 15, Speed = 4},
             drops = {{item = 10, least = 60, most = 120}, {item = 110120001, chance = 0.25}}},
    [126] = {id = 126, name = "Archer", modelId = 104, level = 16, skill_id = "1043,1042,1041", sees = 6, leash = 22,
             experience = 1100, returns = 20,
             attributes = {MaxHP = 6500, Attack = 210, Defence = 60, Hit = 78, Dodge = 15, Crit = 20, Speed = 4},
             drops = {{item = 10, least = 100, most = 200}, {item = 110120001, most = 2}}},
    -- Helpers of players.
    [301] = {id = 301, name = "Snow fox", modelId = 202, level = 1, skill_id = "1101", sees = 6, leash = 20, returns = 10,
             attributes = {MaxHP = 600, Attack = 20, Defence = 20, Hit = 40, Dodge = 20, Crit = 5, Speed = 5.5}},
    [302] = {id = 302, name = "Snow bear", modelId = 203, level = 3, skill_id = "1101", sees = 8, leash = 20, returns = 0,
             attributes = {MaxHP = 900, Attack = 40, Defence = 25, Hit = 40, Dodge = 5, Crit = 5, Speed = 4}},
})

t_npc = {
    [1] = {id = 1, name = "Miller", lastQuest = 2, look = 111, scale = 1, potrolId = "", open_dialog = 1},
    [2] = {id = 2, name = "Watchman", look = 112, scale = 1, potrolId = "", open_dialog = 1},
    [3] = {id = 3, name = "Herbalist", look = 113, scale = 1, potrolId = "", open_dialog = 1},
    [5] = {id = 5, name = "Old general", look = 112, scale = 1, potrolId = "", open_dialog = 1},
    [6] = {id = 6, name = "Charcoal burner", lastQuest = 7015, look = 111, scale = 1, potrolId = "", open_dialog = 1},
    [4] = {id = 4, name = "Scout", look = 112, scale = 1, potrolId = "", open_dialog = 1},
}

t_change = {
    [1] = {id = 1, model_id = 225, scale = 1.5, scale_hb = 1},
}

t_playerinfo = {
    [1] = {arm = 1, dress = 2001, shows = {3000001, 1011, 1012},
           attributes = {MaxHP = 1200, Attack = 60, Defence = 30, Hit = 50, Dodge = 10, Crit = 10, Speed = 5}},
    [2] = {arm = 1, dress = 2001, shows = {1021, 1023, 1024},
           attributes = {MaxHP = 1050, Attack = 105, Defence = 26, Hit = 60, Dodge = 15, Crit = 20, Speed = 5}},
    [3] = {arm = 1, dress = 2001, shows = {1031, 1033, 1034},
           attributes = {MaxHP = 1060, Attack = 90, Defence = 30, Hit = 55, Dodge = 12, Crit = 15, Speed = 5}},
    [4] = {arm = 1, dress = 2001, shows = {1041, 1043, 1044},
           attributes = {MaxHP = 1080, Attack = 90, Defence = 28, Hit = 70, Dodge = 20, Crit = 25, Speed = 5.2}},
}

t_lvup = {
    [1] = {exp = 60, lv_pvesubdamage = 0},
    [2] = {exp = 150, lv_pvesubdamage = 0},
    [3] = {exp = 300, lv_pvesubdamage = 0.01},
    [4] = {exp = 500, lv_pvesubdamage = 0.02},
    [5] = {exp = 800, lv_pvesubdamage = 0.03},
    [6] = {exp = 1200, lv_pvesubdamage = 0.04},
    [7] = {exp = 1700, lv_pvesubdamage = 0.05},
    [8] = {exp = 2400, lv_pvesubdamage = 0.06},
    [9] = {exp = 3500, lv_pvesubdamage = 0.07},
    [10] = {exp = 5000, lv_pvesubdamage = 0.08},
    [11] = {exp = 7000, lv_pvesubdamage = 0.09},
    [12] = {exp = 9500, lv_pvesubdamage = 0.1},
    [13] = {exp = 12500, lv_pvesubdamage = 0.11},
    [14] = {exp = 16000, lv_pvesubdamage = 0.12},
    [15] = {exp = 20000, lv_pvesubdamage = 0.13},
    [16] = {exp = 25000, lv_pvesubdamage = 0.14},
    [17] = {exp = 31000, lv_pvesubdamage = 0.15},
    [18] = {exp = 38000, lv_pvesubdamage = 0.16},
    [19] = {exp = 46000, lv_pvesubdamage = 0.17},
    [20] = {exp = 60000, lv_pvesubdamage = 0.18},
}

t_magicgarden = {
    [1] = {type = 1, id = 101},
    [2] = {type = 2, id = 1},
}

t_collection = {
    [1] = {id = 1, name = "Winter herb", item = 4, modelId = 301, scale = 1, click = 1, distance = 3, cast_time = 2000, tips = "Gathering"},
    [2] = {id = 2, name = "Stolen apples", item = 2, modelId = 303, scale = 1, click = 1, distance = 3, cast_time = 2000, tips = "Taking back"},
    -- This flag only shows whose camp it is.
    [3] = {id = 3, name = "Flag of the camp", modelId = 304, scale = 1.4, click = 0, distance = 3, cast_time = 0, tips = ""},
}

t_equipenum = {
    [0] = {nameCh = "Weapon"},
    [1] = {nameCh = "Back"},
    [2] = {nameCh = "Armour"},
}

t_statue = {
    [1] = {pox = 36.8, poy = 1, poz = 18.8, dir = 210, scale = 1.2},
}

t_hero = {
    [1] = {id = 1, name = "Snow fox", rarityHalo = "Effect/scence/fx_halo", scale = 0.6, model1 = 202, model2 = 202, model3 = 202, model4 = 202},
    -- Pets that a mage calls.
    [302] = {id = 302, name = "Snow bear", rarityHalo = "", scale = 1.1, model1 = 203, model2 = 203, model3 = 203, model4 = 203},
}
t_heroshengjie = {
    [1] = {id = 1, scale = 1.1},
}
t_hongyan = {
    [1] = {id = 1, name = "Snowdrop"},
}
t_hongyanshengjie = {
    [1] = {id = 1},
}

t_legends = {hero = 101, monsters = {201, 102, 107}, weapons = {405, 401, 402, 404}}
