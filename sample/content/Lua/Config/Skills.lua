-- Skills, their effects, and buffs. Skills.table tells what the columns mean.

local WithDefaults = require "Lua/Config/WithDefaults"

t_skill = WithDefaults({
    icon = "", group_cd_id = 0, group_cd = 0, cd = 0, priority = 1, showtype = 0, subtype = 0, needLvl = 1,
    skill_action = "1", e_type_1 = 1, effect_1 = 3000001, e_type_2 = 0, effect_2 = 0, e_type_3 = 0, effect_3 = 0,
    min_dis = 2, min_dispk = 3, stiff_time = 500, skillweight = 1, behitEfxPos = 2,
    pfx_hurt = "Effect/skill/hurt/fx_hit", behit_sound = 0,
    faction_limit = 4, knockback = "", stop_casting = false, skill_end = 0, talk_sound_id = 0,
}, {
    -- The warrior. His plain attacks come in a row of three (Data/skill/ComposeSkillDesc.xml).
    [3000001] = {id = 3000001, name = "Strike", stiff_time = 330, group_id = 1, showtype = 2, cd = 50, skillDisplayID = 3000001,
                 lasts = 0.7, job = 1, power = 1},
    [3000002] = {id = 3000002, name = "Second strike", stiff_time = 330, group_id = 1, showtype = 2, cd = 50, skillDisplayID = 3000001,
                 lasts = 0.7, job = 1, follows = true, power = 1.1},
    [3000003] = {id = 3000003, name = "Heavy strike", stiff_time = 330, skill_action = "2", group_id = 1, showtype = 2, cd = 50,
                 skillweight = 3, knockback = "100#3#3", skillDisplayID = 3000003, lasts = 0.7, job = 1, follows = true,
                 power = 1.4, push = 1},
    [1011] = {id = 1011, name = "Whirl", skill_action = "3", skill_end = 1200, group_id = 3, cd = 6000,
              group_cd_id = 1, group_cd = 1000, min_dis = 3, min_dispk = 4, effect_1 = 1011, skillDisplayID = 1011, job = 1,
              power = 0.8, hits = {0.4, 0.7, 1}, push = -0.8},
    [1012] = {id = 1012, name = "Charge", skill_action = "4", skill_end = 800, group_id = 4, cd = 8000,
              group_cd_id = 1, group_cd = 1000, min_dis = 6, min_dispk = 9, effect_1 = 1012, e_type_2 = 3, effect_2 = 3,
              knockback = "100#4#4", skillDisplayID = 1012, job = 1, power = 1.2, hits = {0.4}},
    [1013] = {id = 1013, name = "Shield bash", skill_action = "5", group_id = 5, cd = 10000, group_cd_id = 1,
              group_cd = 1000, effect_1 = 1013, skillweight = 3, skillDisplayID = 1013, lasts = 0.7, job = 1, power = 0.6, buff = 1},
    [1014] = {id = 1014, name = "Iron skin", skill_action = "6", group_id = 6, cd = 20000, group_cd_id = 1,
              group_cd = 1000, e_type_1 = 2, effect_1 = 0, faction_limit = 2, min_dispk = 99, skillDisplayID = 1014,
              lasts = 0.8, job = 1, ownBuff = 5},
    -- Skills that he learns: better forms, on the same buttons.
    [2011] = {id = 2011, name = "Maelstrom", skill_action = "18", skill_end = 1500, group_id = 3, cd = 6000,
              group_cd_id = 1, group_cd = 1000, min_dis = 4, min_dispk = 5, effect_1 = 2011, skillDisplayID = 2011, size = 4,
              job = 1, power = 0.8, hits = {0.7, 1, 1.3}, sweeps = {way = "together", at = 0.5, size = 7, ahead = 1.8},
              raises = 1011, price = 60},
    [2013] = {id = 2013, name = "Furrow", skill_action = "19", skill_end = 1200, group_id = 5, cd = 10000,
              group_cd_id = 1, group_cd = 1000, min_dis = 5, min_dispk = 8, effect_1 = 2013, skillweight = 3, skillDisplayID = 2013,
              reach = 9, job = 1, power = 1, hits = {0.35}, buff = 1, travels = 20, raises = 1013, price = 60},
    [2014] = {id = 2014, name = "Unbreakable", skill_action = "20", group_id = 6, cd = 20000, group_cd_id = 1,
              group_cd = 1000, e_type_1 = 2, effect_1 = 0, faction_limit = 2, min_dispk = 99, skillDisplayID = 2014,
              lasts = 0.8, job = 1, ownBuff = 7, raises = 1014, price = 60},

    -- The mage. With the subtype 6 his lightning goes on while he does something else.
    [1021] = {id = 1021, name = "Spark", skill_action = "7", group_id = 1, showtype = 2, cd = 300, min_dis = 6,
              min_dispk = 9, effect_1 = 1021, skillDisplayID = 1021, lasts = 0.8, job = 2, power = 1, hits = {0.75}},
    [1022] = {id = 1022, name = "Lightning", skill_action = "7", subtype = 6, skill_end = 1800, group_id = 3, cd = 6000,
              group_cd_id = 2, group_cd = 1000, min_dis = 5, min_dispk = 8, effect_1 = 1022, skillDisplayID = 1022,
              area = "chain", size = 6, lasts = 0.9, job = 2, power = 1.1},
    [1023] = {id = 1023, name = "Falling ice", skill_action = "8", skill_end = 1400, group_id = 4, cd = 9000,
              group_cd_id = 2, group_cd = 1000, min_dis = 6, min_dispk = 10, effect_1 = 1023, skillDisplayID = 1023, size = 4,
              job = 2, power = 1.8, buff = 2},
    [1024] = {id = 1024, name = "Warm light", skill_action = "9", group_id = 5, cd = 12000, group_cd_id = 2,
              group_cd = 1000, e_type_1 = 2, effect_1 = 0, faction_limit = 2, min_dispk = 99, skillDisplayID = 1024,
              area = "friends", size = 10, most = 5, lasts = 0.8, job = 2, power = -3, hits = {0.4}, pfx_hurt = ""},
    [1025] = {id = 1025, name = "Snow bears", showtype = 69, skill_action = "10", skill_end = 1000, group_id = 6, cd = 30000,
              group_cd_id = 2, group_cd = 1000, e_type_1 = 2, effect_1 = 0, faction_limit = 2, min_dispk = 99, skillDisplayID = 1025,
              job = 2, helper = 302, helpers = 2, helpersStay = 20},
    [2023] = {id = 2023, name = "Whirlwind", skill_action = "7", skill_end = 1900, group_id = 4, cd = 9000,
              group_cd_id = 2, group_cd = 1000, min_dis = 4, min_dispk = 7, effect_1 = 2023, skillDisplayID = 2023, reach = 9,
              job = 2, power = 1.4, hits = {0.3}, travels = 6, sweeps = {way = "along", at = 1.8, size = 1.5, ahead = 8.5},
              raises = 1023, price = 60},
    [2022] = {id = 2022, name = "Ball lightning", skill_action = "7", skill_end = 900, group_id = 3, cd = 6000,
              group_cd_id = 2, group_cd = 1000, min_dis = 5, min_dispk = 8, effect_1 = 1022, skillDisplayID = 2022,
              area = "chain", size = 6, most = 5, job = 2, power = 1.2, hits = {0.8}, raises = 1022, price = 60},

    -- The assassin.
    [1031] = {id = 1031, name = "Stab", stiff_time = 330, skill_action = "1", group_id = 1, showtype = 2, cd = 50, min_dis = 1.8,
              min_dispk = 2.5, effect_1 = 1013, skillDisplayID = 1031, size = 2.5, reach = 3, lasts = 0.6, job = 3, power = 1},
    [1032] = {id = 1032, name = "Shadow", skill_action = "11", skill_end = 900, group_id = 3,
              cd = 15000, group_cd_id = 3, group_cd = 500, e_type_1 = 2, effect_1 = 0, faction_limit = 2, min_dispk = 99,
              skillDisplayID = 1032, lasts = 0.5, job = 3, ownBuff = 3},
    [1033] = {id = 1033, name = "Leap", skill_action = "4", group_id = 4, cd = 7000, group_cd_id = 3, group_cd = 500,
              min_dis = 6, min_dispk = 10, effect_1 = 1033, e_type_2 = 3, effect_2 = 10, skillDisplayID = 1033, area = "fan",
              size = 3, angle = 180, lasts = 0.7, job = 3, power = 1.6},
    [1034] = {id = 1034, name = "Poisoned knives", skill_action = "12", group_id = 5, cd = 8000, group_cd_id = 3,
              group_cd = 500, min_dis = 4, min_dispk = 7, effect_1 = 1034, skillDisplayID = 1034, lasts = 0.7, job = 3,
              power = 0.8, hits = {0.4}, buff = 4},
    [1035] = {id = 1035, name = "Knock out", skill_action = "5", group_id = 6, cd = 12000, group_cd_id = 3,
              group_cd = 500, effect_1 = 1013, skillweight = 3, skillDisplayID = 1013, size = 2.5, lasts = 0.6, job = 3,
              power = 0.5, buff = 1},
    -- The dance casts its three cuts by itself; until the next one comes, nothing else does. It has no power of its
    -- own, so the loop below gives it no priority: that stands here.
    [2033] = {id = 2033, name = "Dance of blades", priority = 8, skill_action = "4", skill_end = 1700, stiff_time = 700, group_id = 4, cd = 7000,
              group_cd_id = 3, group_cd = 500, min_dis = 6, min_dispk = 10, effect_1 = 1033, e_type_2 = 3, effect_2 = 10,
              skillDisplayID = 2033, area = "caster", lasts = 0.4, job = 3, raises = 1033, price = 60},
    [2101] = {id = 2101, name = "First cut", skill_action = "21", skill_end = 300, stiff_time = 400, group_id = 101, cd = 5000,
              effect_1 = 2101, skillDisplayID = 2101, job = 3, follows = true, power = 0.6},
    [2102] = {id = 2102, name = "Second cut", skill_action = "22", skill_end = 300, stiff_time = 400, group_id = 101, cd = 5000,
              effect_1 = 2101, skillDisplayID = 2101, job = 3, follows = true, power = 0.6},
    [2103] = {id = 2103, name = "Last cut", skill_action = "2", skill_end = 600, group_id = 101, cd = 5000,
              effect_1 = 2101, skillweight = 3, skillDisplayID = 3000003, job = 3, follows = true, power = 1.2},
    [2035] = {id = 2035, name = "Over the shoulder", skill_action = "23", skill_end = 1100, group_id = 6, cd = 12000,
              group_cd_id = 3, group_cd = 500, effect_1 = 2035, skillweight = 3, skillDisplayID = 2035, job = 3, power = 0.8, buff = 1,
              sweeps = {way = "behind", at = 0.9, size = 2.5, ahead = 1.5}, raises = 1035, price = 60},

    -- The archer.
    [1041] = {id = 1041, name = "Arrow", skill_action = "12", group_id = 1, showtype = 2, cd = 200, min_dis = 7,
              min_dispk = 11, effect_1 = 1041, skillDisplayID = 1041, lasts = 0.7, job = 4, power = 1, hits = {0.6}},
    [1042] = {id = 1042, name = "Piercing arrow", skill_action = "12", skill_end = 900, group_id = 3, cd = 6000,
              group_cd_id = 4, group_cd = 1000, min_dis = 7, min_dispk = 11, effect_1 = 1042, skillDisplayID = 1042, job = 4,
              power = 1.3, hits = {0.6}},
    [1043] = {id = 1043, name = "Rain of arrows", skill_action = "13", skill_end = 1600, group_id = 4, cd = 10000,
              group_cd_id = 4, group_cd = 1000, min_dis = 7, min_dispk = 11, effect_1 = 1043, skillDisplayID = 1043, size = 4,
              job = 4, power = 0.6, hits = {0.8, 1.1, 1.4}},
    [1044] = {id = 1044, name = "Snare", skill_action = "12", group_id = 5, cd = 9000, group_cd_id = 4,
              group_cd = 1000, min_dis = 7, min_dispk = 11, effect_1 = 1041, skillDisplayID = 1044, lasts = 0.7, job = 4,
              power = 0.5, hits = {0.6}, buff = 14},
    [1045] = {id = 1045, name = "Herbs", skill_action = "9", group_id = 6, cd = 18000, group_cd_id = 4,
              group_cd = 1000, e_type_1 = 2, effect_1 = 0, faction_limit = 2, min_dispk = 99, skillDisplayID = 1024,
              lasts = 0.8, job = 4, ownBuff = 6},
    [2042] = {id = 2042, name = "Harpoon", skill_action = "12", skill_end = 1100, group_id = 3, cd = 6000,
              group_cd_id = 4, group_cd = 1000, min_dis = 5, min_dispk = 8, effect_1 = 2042, skillDisplayID = 2042, reach = 11,
              job = 4, power = 1.3, hits = {0.3}, travels = 12, sweeps = {way = "along", at = 1.1, size = 1.5, ahead = 9},
              raises = 1042, price = 60},

    -- The lantern's skill: it strikes with its owner, whatever he does.
    [1601] = {id = 1601, name = "Lantern flame", showtype = 63, skill_action = "61", skill_end = 300, stiff_time = 0,
              group_id = 161, cd = 12000, min_dis = 10, min_dispk = 99, effect_1 = 1601, skillDisplayID = 1601, reach = 10,
              lasts = 1, power = 0.8, hits = {0.4}, ofKey = true},
    -- For all professions: the player turns into a giant of snow (t_change), who has two skills of his own (showtype
    -- 93).
    [1061] = {id = 1061, name = "Giant of snow", skill_action = "10", group_id = 7, cd = 60000, e_type_1 = 2,
              effect_1 = 0, faction_limit = 2, min_dispk = 99, needLvl = 3, skillDisplayID = 1014, lasts = 0.8, job = -1,
              ownBuff = 20},
    [1062] = {id = 1062, name = "Fist of snow", showtype = 93, skill_action = "14", group_id = 21, cd = 800, min_dis = 3,
              min_dispk = 4, needLvl = 3, effect_1 = 1062, skillweight = 3, skillDisplayID = 1062, lasts = 0.8, job = -1,
              form = 1, power = 1.6, push = 1},
    [1063] = {id = 1063, name = "Stamp", showtype = 93, skill_action = "15", skill_end = 1200, group_id = 22, cd = 5000,
              min_dis = 3, min_dispk = 5, priority = 2, needLvl = 3, effect_1 = 1063, skillweight = 3, skillDisplayID = 1063,
              reach = 6, job = -1, form = 1, power = 2, hits = {0.5}, push = 3},
    -- A skill of the VIPs, and one that players have only on the map of Old Winter.
    [1071] = {id = 1071, name = "Old song", skill_action = "9", group_id = 8, cd = 60000, e_type_1 = 2, effect_1 = 0,
              faction_limit = 2, min_dispk = 99, skillDisplayID = 1024, area = "friends", size = 12, most = 8, lasts = 0.8,
              job = -1, vip = 1, power = -5, hits = {0.4}, pfx_hurt = ""},
    [1081] = {id = 1081, name = "Torch", skill_action = "34", skill_end = 1200, group_id = 9, cd = 12000, min_dis = 6,
              min_dispk = 9, effect_1 = 1081, skillweight = 3, skillDisplayID = 1081, size = 3, job = -1, map = 1004,
              power = 4, hits = {0.9}},

    -- Monsters and traps. The boss prepares his avalanche, and enough damage meanwhile breaks it off.
    [1101] = {id = 1101, name = "Bite", skill_action = "27", skill_end = 1000, subtype = 2, group_id = 101, cd = 2000,
              min_dis = 2.2, min_dispk = 2.2, skillDisplayID = 1101, size = 2.7, angle = 90, lasts = 1.2, power = 0.7,
              hits = {0.8}},
    [1102] = {id = 1102, name = "Avalanche", skill_action = "15", skill_end = 1200, group_id = 102, cd = 14000,
              min_dis = 7, min_dispk = 7, effect_1 = 1102, subtype = 1, skillweight = 3,
              skillDisplayID = 1102, power = 5, prepares = 3, breaks = 1000, push = 3},
    -- Nothing breaks off what the lord of embers prepares: players have to be out of the ring by then.
    [1110] = {id = 1110, name = "Burning ground", skill_action = "35", skill_end = 1200, group_id = 102, cd = 12000,
              min_dis = 7, min_dispk = 7, effect_1 = 1102, subtype = 1, skillweight = 3,
              skillDisplayID = 1110, power = 14, prepares = 3, push = 3},
    [1103] = {id = 1103, name = "Icicles", skill_action = "16", skill_end = 1600, group_id = 103, cd = 9000,
              min_dis = 9, min_dispk = 9, effect_1 = 1103, subtype = 3, skillDisplayID = 1103, power = 1.5,
              buff = 2},
    [1105] = {id = 1105, name = "Fall from the sky", skill_action = "17", skill_end = 3000, subtype = 2, group_id = 104,
              cd = 22000, min_dis = 12, min_dispk = 12, effect_1 = 1105, skillweight = 3, skillDisplayID = 1105, power = 2, buff = 13, falls = 1.6},
    -- The two skills above for the lord of embers, without ice and snow.
    [1111] = {id = 1111, name = "Burning thorns", skill_action = "36", skill_end = 1600, group_id = 103, cd = 9000,
              min_dis = 9, min_dispk = 9, effect_1 = 1103, subtype = 3, skillDisplayID = 1103, power = 1.5,
              buff = 2},
    [1112] = {id = 1112, name = "Fall from the sky", skill_action = "37", skill_end = 3000, subtype = 2, group_id = 104,
              cd = 22000, min_dis = 12, min_dispk = 12, effect_1 = 1105, skillweight = 3, skillDisplayID = 1105, power = 2, buff = 13, falls = 1.6},
    [1106] = {id = 1106, name = "Howl", skill_action = "26", skill_end = 1200, subtype = 2, group_id = 105, cd = 16000,
              min_dis = 4, min_dispk = 4, effect_1 = 1106, skillDisplayID = 1106, power = 0.3, prepares = 1.2,
              breaks = 200, buff = 8},
    [1107] = {id = 1107, name = "Cold kiss", skill_action = "7", skill_end = 1000, subtype = 2, group_id = 106,
              cd = 14000, min_dis = 6, min_dispk = 6, effect_1 = 1021, skillDisplayID = 1107, area = "fan", size = 7,
              angle = 60, most = 4, power = 1.6, prepares = 1.5, breaks = 200, buff = 10},
    -- The cold kiss of bosses.
    [1113] = {id = 1113, name = "Cold kiss", skill_action = "7", skill_end = 1000, subtype = 2, group_id = 106,
              cd = 14000, min_dis = 6, min_dispk = 6, effect_1 = 1021, skillDisplayID = 1113, area = "fan", size = 7,
              angle = 60, most = 4, power = 3, prepares = 1.5, breaks = 600, buff = 10},
    [1108] = {id = 1108, name = "Disarming blow", skill_action = "28", skill_end = 1000, subtype = 2, group_id = 107,
              cd = 12000, min_dis = 2.2, min_dispk = 2.2, skillDisplayID = 1101, size = 2.7, angle = 90, lasts = 1.2,
              power = 0.85, hits = {0.8}, buff = 9},
    [1109] = {id = 1109, name = "Blessing", skill_action = "9", group_id = 108, e_type_1 = 2, effect_1 = 0,
              faction_limit = 2, skillDisplayID = 1024, area = "around", lasts = 0.5, hits = {0.1}, buff = 11},
    [1180] = {id = 1180, name = "Toadstools", skill_action = "7", group_id = 109, cd = 3000, effect_1 = 1104,
              skillDisplayID = 1104, lasts = 0.5, hits = {0.1}, buff = 80},
    [1104] = {id = 1104, name = "Snare of ice", skill_action = "14", group_id = 104, cd = 3000, effect_1 = 1104,
              skillDisplayID = 1104, lasts = 0.5, power = 1, hits = {0.1}, buff = 14},
})

-- The automatic fight casts the skill with the highest priority of those that are ready: here the attack that takes
-- longest to be ready again. Plain attacks fill the time between, as they are always ready. Skills behind those never
-- have their turn: skills that heal, guard, stun, hide or call helpers are left to the player's hand.
for _, row in pairs(t_skill) do
    local helps = row.e_type_1 == 2 or row.buff == 1
    if (row.job or 0) > 0 and (row.power or 0) > 0 and row.cd >= 1000 and not helps then row.priority = 1 + row.cd // 1000 end
end

-- Passive skills, which nobody has to cast.
t_passiveskill = {
    [1501] = {id = 1501, group_id = 51, name = "Thick skin", icon = "SkillIcon:Bears", job = 1, price = 40, gains = {{"MaxHP", 150}}},
    [1502] = {id = 1502, group_id = 51, name = "Clear mind", icon = "SkillIcon:Spark", job = 2, price = 40, gains = {{"Attack", 10}}},
    [1503] = {id = 1503, group_id = 51, name = "Light feet", icon = "SkillIcon:Charge", job = 3, price = 40, gains = {{"Dodge", 8}}},
    [1504] = {id = 1504, group_id = 51, name = "Keen eye", icon = "SkillIcon:Arrow", job = 4, price = 40, gains = {{"Crit", 8}}},
}

-- Skills that players can learn, by profession, in the order of their ids: a better form of a skill that it `raises`,
-- or a passive one.
t_learn = {{}, {}, {}, {}}
for _, rows in ipairs {t_skill, t_passiveskill} do
    local ids = {}
    for id, row in pairs(rows) do
        if row.price then table.insert(ids, id) end
    end
    table.sort(ids)
    for _, id in ipairs(ids) do
        table.insert(t_learn[rows[id].job], {id = id, raises = rows[id].raises, price = rows[id].price})
    end
end

t_skillGroupIndex = {
    [1] = {bindSkillButtonID = 1},
    [3] = {bindSkillButtonID = 2},
    [4] = {bindSkillButtonID = 3},
    [5] = {bindSkillButtonID = 4},
    [6] = {bindSkillButtonID = 5},
    [7] = {bindSkillButtonID = 6},
    [8] = {bindSkillButtonID = 907},
    [9] = {bindSkillButtonID = 908},
    [21] = {bindSkillButtonID = 1001},
    [22] = {bindSkillButtonID = 1002},
}

t_effect = WithDefaults({angle = 360, delay = 0, max_num = 1, skill_eff = 0, skill_param = ""}, {
    [3000001] = {id = 3000001, range = 3, distance = 3, angle = 120, max_num = 3},
    [1011] = {id = 1011, range = 5, distance = 4, max_num = 6},
    [3] = {id = 3, range = 5, distance = 2, skill_eff = 1, skill_param = "6"},
    [1012] = {id = 1012, range = 4, distance = 2, angle = 7, max_num = 4},
    [1013] = {id = 1013, range = 3, distance = 3, angle = 90},
    [1021] = {id = 1021, range = 1, distance = 9},
    [1022] = {id = 1022, range = 2, distance = 8, max_num = 4},
    [1023] = {id = 1023, range = 2, distance = 10, max_num = 8},
    [1033] = {id = 1033, range = 1, distance = 10},
    [10] = {id = 10, range = 5, distance = 2, skill_eff = 1, skill_param = "8"},
    [1034] = {id = 1034, range = 3, distance = 7, angle = 60, max_num = 5},
    [1041] = {id = 1041, range = 1, distance = 11},
    [1042] = {id = 1042, range = 4, distance = 2, angle = 12, max_num = 6},
    [1043] = {id = 1043, range = 2, distance = 11, max_num = 8},
    [1601] = {id = 1601, range = 1, distance = 10},
    [2011] = {id = 2011, range = 5, distance = 6, max_num = 8},
    [2013] = {id = 2013, range = 4, distance = 2.5, angle = 10, max_num = 6},
    [2101] = {id = 2101, range = 3, distance = 3, angle = 180, max_num = 3},
    [2035] = {id = 2035, range = 5, distance = 5, max_num = 3},
    [2023] = {id = 2023, range = 4, distance = 2.5, angle = 9, max_num = 6},
    [2042] = {id = 2042, range = 4, distance = 2, angle = 10, max_num = 6},
    [1062] = {id = 1062, range = 3, distance = 4, angle = 140, max_num = 4},
    [1063] = {id = 1063, range = 5, distance = 6, max_num = 10},
    [1081] = {id = 1081, range = 2, distance = 9, max_num = 4},
    [1102] = {id = 1102, range = 5, distance = 6, delay = 3000, max_num = 10},
    [1103] = {id = 1103, range = 2, distance = 3, delay = 1200, max_num = 10},
    [1105] = {id = 1105, range = 2, distance = 4, max_num = 10},
    [1106] = {id = 1106, range = 5, distance = 5, max_num = 5},
    [1104] = {id = 1104, range = 5, distance = 2, max_num = 5},
})

t_buff = WithDefaults({mutex = 0, limitType = 0, last_time = 0, buff_param = "", buff_param3 = "", buff_param4 = 0}, {
    [1] = {id = 1, name = "Stunned", buff_type = 2, action_type = 4, limitType = 1, buff_param3 = "fx_bf_daze", seconds = 2.5,
           holds = true},
    [2] = {id = 2, name = "Slowed", buff_type = 2, action_type = 8, buff_param3 = "fx_bf_slow", seconds = 4, speed = 0.5},
    [3] = {id = 3, name = "Hidden", buff_type = 1, action_type = 6, buff_param3 = "fx_bf_hide", seconds = 8, hides = true},
    -- This one also shows on somebody who hides, and so gives him away.
    [4] = {id = 4, name = "Poisoned", buff_type = 2, action_type = 2, buff_param3 = "fx_bf_poison", seconds = 6, hurts = 0.3},
    [5] = {id = 5, name = "Iron skin", buff_type = 1, action_type = 1, buff_param = "1.2", buff_param3 = "fx_bf_iron",
           seconds = 8, guards = 0.4},
    [6] = {id = 6, name = "Healing", buff_type = 1, action_type = 12, buff_param3 = "fx_bf_heal", seconds = 5, hurts = -0.5},
    [7] = {id = 7, name = "Unbreakable", buff_type = 1, action_type = 12, buff_param3 = "fx_bf_gold", seconds = 5, guards = 1},
    [8] = {id = 8, name = "Frightened", buff_type = 2, action_type = 9, buff_param3 = "fx_bf_fear", seconds = 2.5,
           idles = true},
    [9] = {id = 9, name = "Disarmed", buff_type = 2, action_type = 11, buff_param3 = "fx_bf_disarm", seconds = 4,
           disarms = true},
    [10] = {id = 10, name = "Enchanted", buff_type = 2, action_type = 10, buff_param3 = "fx_bf_charm", seconds = 3,
            idles = true},
    [11] = {id = 11, name = "Second life", buff_type = 1, action_type = 3, buff_param3 = "fx_bf_life", seconds = 180,
            revives = 0.5},
    [12] = {id = 12, name = "Protected", buff_type = 1, action_type = 5, buff_param3 = "fx_bf_safe", seconds = 4, guards = 1},
    [13] = {id = 13, name = "In the air", buff_type = 2, action_type = 4, limitType = 8, buff_param3 = "fx_bf_lift",
            seconds = 1.8, holds = true},
    [14] = {id = 14, name = "Caught", buff_type = 2, action_type = 4, limitType = 4, buff_param3 = "fx_bf_roots", seconds = 3,
            roots = true},
    [20] = {id = 20, name = "Giant of snow", buff_type = 1, action_type = 12, buff_param3 = "fx_bf_snow", seconds = 20,
            guards = 0.5, becomes = 1},
    -- Lua/Toadstools.lua turns its bearer into a fox.
    [80] = {id = 80, name = "Bewitched", buff_type = 2, action_type = 7, buff_param3 = "fx_bf_spell", seconds = 6,
            idles = true},
    -- The effect that shows a shrine. A player who steps there gets buff 11.
    [111] = {id = 111, name = "", buff_type = 0, action_type = 0, buff_param3 = "Effect/scence/fx_life"},
})

t_monsterskill = {
    [1] = {skill_id = "1101"},
}

t_skill_action = WithDefaults({
    animation = "attack001", skilleffect = "", skillEfxLength = 0, skillEfxDelay = 0, skillEfxPos = 0, remain = "",
    hangPoint = "", isBind = false,
}, {
    [1] = {id = 1, skilleffect = "Effect/skill/fx_slash", skillEfxDelay = 0.25, skillEfxLength = 0.3, isBind = true},
    [2] = {id = 2, skilleffect = "Effect/skill/fx_heavy", skillEfxDelay = 0.25, skillEfxLength = 0.5, isBind = true},
    [3] = {id = 3, animation = "whirl001", skilleffect = "Effect/skill/fx_whirl", skillEfxLength = 1.2, isBind = true},
    [4] = {id = 4, animation = "rush001", skilleffect = "Effect/skill/fx_rush", skillEfxLength = 0.6, isBind = true},
    [5] = {id = 5, skilleffect = "Effect/skill/fx_bash", skillEfxDelay = 0.25, skillEfxLength = 0.4, isBind = true},
    [6] = {id = 6, animation = "cast001", skilleffect = "Effect/skill/fx_shield", skillEfxLength = 0.8, isBind = true},
    [7] = {id = 7, animation = "cast001", skilleffect = "Effect/skill/fx_magic", skillEfxLength = 0.6, isBind = true},
    -- The effects that fall from the sky are cells of the skill in Data/skill, which others see, too.
    [8] = {id = 8, animation = "cast001", skilleffect = "Effect/skill/fx_magic", skillEfxLength = 0.9, isBind = true},
    [9] = {id = 9, animation = "cast001", skilleffect = "Effect/skill/fx_heal", skillEfxLength = 1.4, isBind = true},
    [10] = {id = 10, animation = "cast001", skilleffect = "Effect/skill/fx_call", skillEfxLength = 1},
    [11] = {id = 11, animation = "cast001", skilleffect = "Effect/skill/fx_smoke", skillEfxLength = 1.2},
    [12] = {id = 12, animation = "shoot001"},
    [13] = {id = 13, animation = "shoot001", skillEfxLength = 1.8},
    [14] = {id = 14, skilleffect = "Effect/skill/fx_bite", skillEfxDelay = 0.45, skillEfxLength = 0.25, isBind = true},
    [15] = {id = 15, skilleffect = "Effect/skill/fx_avalanche", skillEfxDelay = 0.35, skillEfxLength = 1,
            remain = "Effect/skill/remain/fx_remain_snow"},
    [35] = {id = 35, skilleffect = "Effect/skill/fx_eruption", skillEfxDelay = 0.35, skillEfxLength = 1},
    [36] = {id = 36, skilleffect = "Effect/skill/fx_thorns", skillEfxDelay = 1.1, skillEfxLength = 0.8, skillEfxPos = 1},
    [37] = {id = 37, animation = "cast001", skilleffect = "Effect/skill/fx_eruption", skillEfxDelay = 2.35, skillEfxLength = 1},
    [17] = {id = 17, animation = "cast001", skilleffect = "Effect/skill/fx_avalanche", skillEfxDelay = 2.35, skillEfxLength = 1,
            remain = "Effect/skill/remain/fx_remain_snow"},
    [27] = {id = 27, animation = "bite001", skilleffect = "Effect/skill/fx_bite", skillEfxDelay = 0.75, skillEfxLength = 0.25,
            isBind = true},
    [28] = {id = 28, animation = "bite001", skilleffect = "Effect/skill/fx_heavy", skillEfxDelay = 0.75, skillEfxLength = 0.5,
            isBind = true},
    [26] = {id = 26, skilleffect = "Effect/skill/fx_howl", skillEfxDelay = 0.3, skillEfxLength = 0.8},
    [16] = {id = 16, skilleffect = "Effect/skill/fx_icicles", skillEfxDelay = 1.1, skillEfxLength = 0.8,
            skillEfxPos = 1},
    [18] = {id = 18, animation = "whirl001", skilleffect = "Effect/skill/fx_maelstrom", skillEfxLength = 1.5, isBind = true},
    [19] = {id = 19, skilleffect = "Effect/skill/fx_furrow", skillEfxLength = 1.3},
    [20] = {id = 20, animation = "cast001", skilleffect = "Effect/skill/fx_golden", skillEfxLength = 0.8, isBind = true},
    [21] = {id = 21, skilleffect = "Effect/skill/fx_cut_left", skillEfxDelay = 0.1, skillEfxLength = 0.3, isBind = true},
    [22] = {id = 22, skilleffect = "Effect/skill/fx_cut_right", skillEfxDelay = 0.1, skillEfxLength = 0.3, isBind = true},
    [61] = {id = 61, animation = "", skilleffect = "Effect/skill/fx_lantern", skillEfxLength = 1},
    [23] = {id = 23, skilleffect = "Effect/skill/fx_throw", skillEfxDelay = 0.25, skillEfxLength = 0.9},
    [34] = {id = 34, animation = "cast001", skillEfxLength = 0.5},
})

-- The buttons of the groups 5 and 6 open later. The automatic fight goes by the skills' own levels.
t_skilllimit = {}
for job = 1, 4 do
    t_skilllimit[job] = {limit_levels = "1#1#1#1#1#1#2#3"}
end
for _, row in pairs(t_skill) do
    if (row.job or 0) > 0 then row.needLvl = ({[5] = 2, [6] = 3})[row.group_id] or row.needLvl end
end

t_neigong = {
    [1] = {Name = "Calm"},
}

ConfigData.SkillConfig = {
    NormalAttack = {
        {{id = 3000001}, {id = 3000002}, {id = 3000003}},
        {{id = 1021}},
        {{id = 1031}},
        {{id = 1041}},
    },
    SkillList = {},
}
for job = 1, 4 do
    ConfigData.SkillConfig.SkillList[job] = {{group_id = 3}, {group_id = 4}, {group_id = 5}, {group_id = 6}}
end

-- The pictures of the skills on their buttons.
for id, sprite in pairs {
    [3000001] = "Strike", [3000002] = "Strike", [3000003] = "Strike",
    [1011] = "Whirl", [1012] = "Charge", [1013] = "Bash", [1014] = "Iron",
    [1021] = "Spark", [1022] = "Lightning", [1023] = "Ice", [1024] = "Light", [1025] = "Bears",
    [1031] = "Stab", [1032] = "Shadow", [1033] = "Leap", [1034] = "Poison", [1035] = "Knock",
    [1061] = "Transform", [1062] = "Knock", [1063] = "Ice", [1071] = "Song", [1081] = "Fire02",
    [1041] = "Arrow", [1042] = "Pierce", [1043] = "Rain", [1044] = "Snare", [1045] = "Herbs",
    [2011] = "Whirl", [2013] = "Bash", [2014] = "Iron", [2022] = "Lightning", [2023] = "Ice", [2033] = "Leap", [2035] = "Knock",
    [2042] = "Pierce",
} do
    if t_skill[id] then t_skill[id].icon = "SkillIcon:" .. sprite end
end
