-- Skills. How they show themselves stands in Data/skill, by skillDisplayID. Times are milliseconds, but for those of
-- t_skill_action, which are seconds.

local WithDefaults = require "Lua/Config/WithDefaults"

t_skill = WithDefaults({
    icon = "", group_cd_id = 0, group_cd = 0, cd = 0, priority = 1, showtype = 0, subtype = 0, needLvl = 1,
    skill_action = "1", e_type_1 = 1, effect_1 = 1, e_type_2 = 0, effect_2 = 0, e_type_3 = 0, effect_3 = 0,
    min_dis = 3, min_dispk = 3, stiff_time = 500, skillweight = 1, behitEfxPos = 1, pfx_hurt = "", behit_sound = 0,
    faction_limit = 4, knockback = "", stop_casting = false, skill_end = 0, sound_id = 0, talk_sound_id = 0,
}, {
    [1001] = {id = 1001, name = "Strike", group_id = 1, showtype = 2, skillDisplayID = 1001},
    [1002] = {id = 1002, name = "Second strike", group_id = 2, showtype = 2, skillDisplayID = 1001},
    [1003] = {id = 1003, name = "Whirl", group_id = 3, cd = 6000, effect_1 = 2, skillDisplayID = 1003},
    [1004] = {id = 1004, name = "Charge", group_id = 4, cd = 8000, min_dis = 8, min_dispk = 8, e_type_2 = 3,
              effect_2 = 3, skillDisplayID = 1004},
    [1101] = {id = 1101, name = "Bite", group_id = 101, skillDisplayID = 1001},
    [1102] = {id = 1102, name = "Avalanche", group_id = 102, cd = 10000, effect_1 = 2, skillweight = 3,
              skillDisplayID = 1003},
})

t_passiveskill = {
    [1501] = {id = 1501, group_id = 51},
}

t_skillGroupIndex = {
    [1] = {bindSkillButtonID = 0},
    [3] = {bindSkillButtonID = 1},
    [4] = {bindSkillButtonID = 2},
}

-- range: 1 and 2 around the target, 3 a fan, 4 a rectangle, 5 around the caster.
t_effect = {
    [1] = {id = 1, range = 3, distance = 3, angle = 120, delay = 0, max_num = 1, skill_eff = 0, skill_param = ""},
    [2] = {id = 2, range = 5, distance = 4, angle = 360, delay = 1000, max_num = 5, skill_eff = 0, skill_param = ""},
    [3] = {id = 3, range = 5, distance = 2, angle = 360, delay = 0, max_num = 1, skill_eff = 1, skill_param = "6"},
}

t_buff = {
    [1] = {id = 1, name = "Frozen", buff_type = 2, mutex = 0, action_type = 1, limitType = 1, buff_param = "", buff_param3 = "",
           buff_param4 = 0},
}

t_monsterskill = {
    [1] = {skill_id = "1101"},
}

t_skill_action = {
    [1] = {id = 1, animation = "attack001", skilleffect = "", skillEfxLength = 0, skillEfxDelay = 0, skillEfxPos = 0,
           remain = "", hangPoint = "", isBind = false},
}

t_skilllimit = {
    [1] = {limit_levels = "1#5#10"},
}

t_neigong = {
    [1] = {Name = "Calm"},
}

-- By profession.
ConfigData.SkillConfig = {
    NormalAttack = {
        {{id = 1001}, {id = 1002}},
        {{id = 1001}, {id = 1002}},
        {{id = 1001}, {id = 1002}},
        {{id = 1001}, {id = 1002}},
    },
    SkillList = {
        {{group_id = 3}, {group_id = 4}},
        {{group_id = 3}, {group_id = 4}},
        {{group_id = 3}, {group_id = 4}},
        {{group_id = 3}, {group_id = 4}},
    },
}
