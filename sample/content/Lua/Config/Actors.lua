-- Who lives in the world. Looks are rows of ConfigData.NpcConfig.Model (Common.lua).

t_monster = {
    [101] = {id = 101, name = "Snowling", modelId = 201, scale = 1, level = 1, hpCount = 0, type = 1, skill_id = "1101",
             condition_skills = "", default_skill_id = 1101, hit_turn = 1, size = 1, DeathSound = 0},
    [102] = {id = 102, name = "Snow guard", modelId = 201, scale = 1.3, level = 5, hpCount = 0, type = 1, skill_id = "1101",
             condition_skills = "", default_skill_id = 1101, hit_turn = 1, size = 2, DeathSound = 0},
    -- To train with, in the hall of heroes.
    [103] = {id = 103, name = "Straw man", modelId = 204, scale = 1, level = 1, hpCount = 0, type = 1, skill_id = "",
             condition_skills = "", default_skill_id = 1101, hit_turn = 0, size = 1, DeathSound = 0},
    [201] = {id = 201, name = "Old Winter", modelId = 205, scale = 2.5, level = 10, hpCount = 5, type = 2, skill_id = "1102,1103,1101",
             race = 3, boss_shield = "10000,400,20", isShowReward = 1, warkeyReward = "1,1#2,3",
             condition_skills = "", default_skill_id = 1101, hit_turn = 0, size = 3, DeathSound = 0},
    -- Who comes to help.
    [302] = {id = 302, name = "Snow bear", modelId = 203, scale = 1.1, level = 3, hpCount = 0, type = 1, skill_id = "1101",
             condition_skills = "", default_skill_id = 1101, hit_turn = 1, size = 2, DeathSound = 0},
}

t_npc = {
    [1] = {id = 1, name = "Miller", look = 111, scale = 1, potrolId = "", open_dialog = 1},
    -- Walks his rounds by himself: x and z of each point.
    [2] = {id = 2, name = "Watchman", look = 112, scale = 1, potrolId = "26,26#36,26#36,20#26,20", open_dialog = 1},
}

-- What characters turn into for a while.
t_change = {
    [1] = {id = 1, model_id = 201, scale = 1.5, scale_hb = 1},
}

-- By profession: what a new character wears.
t_playerinfo = {
    [1] = {arm = 1, dress = 2001},
    [2] = {arm = 1, dress = 2001},
    [3] = {arm = 1, dress = 2001},
    [4] = {arm = 1, dress = 2001},
}

t_lvup = {
    [1] = {exp = 100, lv_pvesubdamage = 0},
    [2] = {exp = 250, lv_pvesubdamage = 0},
    [3] = {exp = 600, lv_pvesubdamage = 0.01},
    [4] = {exp = 1500, lv_pvesubdamage = 0.02},
    [5] = {exp = 4000, lv_pvesubdamage = 0.03},
}

-- The levels after the last one, and the tree of bonuses that their points buy.
t_dianfenglvup = {
    [1] = {exp = 10000, nodeType = 1, point = 1},
    [2] = {exp = 12000, nodeType = 1, point = 2},
}
t_dianfengnode = {
    [1] = {id = 1, nodeType = 1},
    [2] = {id = 2, nodeType = 1},
}

t_worldboss = {
    [1] = {id = 1, monster = 201},
}

-- type 1 is a monster, 2 something to gather.
t_magicgarden = {
    [1] = {type = 1, id = 101},
    [2] = {type = 2, id = 1},
}

t_collection = {
    [1] = {id = 1, name = "Winter herb", modelId = 301, scale = 1, click = 1, distance = 3, cast_time = 2000, tips = "Gathering"},
}

t_equipenum = {
    [0] = {nameCh = "Weapon"},
    [1] = {nameCh = "Armour"},
}

t_statue = {
    [1] = {pox = 6, poy = 0, poz = 8, dir = 180, scale = 1},
}

-- Pets, and companions of the player.
t_hero = {
    [1] = {id = 1, name = "Snow fox", rarityHalo = "", scale = 0.6, model1 = 202, model2 = 202, model3 = 202, model4 = 202},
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
