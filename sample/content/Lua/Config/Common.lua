-- Tables that many parts of the game share. Common.table tells what the columns mean.

local WithDefaults = require "Lua/Config/WithDefaults"

t_consts = {
    [3] = {name = "arena", fval = 2.5, param = "0.85,1.15"},
    [61] = {name = "arenaLevels", fval = 1, param = "0.8,0#0.8,0"},
    [404] = {name = "flyAgain", fval = 3},
    [405] = {name = "outOfFight", fval = 5},
    [420] = {name = "pickUpDistance", fval = 8},
    [427] = {name = "pickUpDelay", fval = 0.5},
    [428] = {name = "bodyStays", fval = 2},
    [429] = {name = "bossSinks", fval = 3},
    [430] = {name = "bodySinks", fval = 1},
    [431] = {name = "sinkDepth", fval = 1.5},
    [432] = {name = "knockedFlying", fval = 1},
    [449] = {name = "actorsShown", param = "1,1,10#1,1,20#1,1,40"},
    [501] = {name = "playerDistance", val1 = 30},
    [502] = {name = "monsterDistance", val1 = 25},
    [503] = {name = "attackDistance", val1 = 15},
    [504] = {name = "MCD_Config", val1 = 1, val2 = 30, val3 = 60},
    [505] = {name = "zhiyuanfb", val1 = 5},
    [506] = {name = "factfightpowerInfo", fval = 5},
    [507] = {name = "mountDistance", val1 = 15},
    [10004] = {name = "teleport", param = "Effect/scence/sf_effect/sf_Spawn_vfx,Effect/scence/sf_effect/sf_Spawn_vfx", val1 = 700, val2 = 700},
}

ConfigData.ConstsConfig = {NameToValue = {}}
for _, row in pairs(t_consts) do
    ConfigData.ConstsConfig.NameToValue[row.name] = row
end

t_SystemScreen = {
    [1] = {processorCount = "1#2", systemMemorySize = "0#2047", graphicsShaderLevel = "0#99", ScreenSize = 0.75},
}

ConfigData.NpcConfig = {Model = WithDefaults({
    size = 10000, type = 0, san_born = "", san_idle = "stand", san_walk = "run", san_leisure = "idle", san_stun = "hit001",
    san_fly = "", head_icon = "HeadIcon:Boss", castShadow = "", beHitPoint = "E_Root",
    posX = 0, posY = 0, posZ = 0, rotateX = 0, rotateY = 180, rotateZ = 0,
}, {
    [101] = {id = 101, skl = "Animation/player/zhanshi/zhanshi_M_1_pre", type = 1, castShadow = "body#coat#frostmail"},
    [102] = {id = 102, skl = "Animation/player/fashi/fashi_W_1_pre", type = 1, castShadow = "body#coat#frostmail"},
    [103] = {id = 103, skl = "Animation/player/cike/cike_W_1_pre", type = 1, castShadow = "body#coat#frostmail"},
    [104] = {id = 104, skl = "Animation/player/gongshou/gongshou_M_1_pre", type = 1, castShadow = "body#coat#frostmail"},
    [121] = {id = 121, skl = "Animation/player/zhanshi/zhanshi_M_2_pre", type = 1, castShadow = "body#coat#frostmail"},
    [122] = {id = 122, skl = "Animation/player/fashi/fashi_W_2_pre", type = 1, castShadow = "body#coat#frostmail"},
    [123] = {id = 123, skl = "Animation/player/cike/cike_W_2_pre", type = 1, castShadow = "body#coat#frostmail"},
    [124] = {id = 124, skl = "Animation/player/gongshou/gongshou_M_2_pre", type = 1, castShadow = "body#coat#frostmail"},
    [131] = {id = 131, skl = "Animation/player/zhanshi/zhanshi_M_3_pre", type = 1, castShadow = "body#coat#frostmail"},
    [132] = {id = 132, skl = "Animation/player/fashi/fashi_W_3_pre", type = 1, castShadow = "body#coat#frostmail"},
    [133] = {id = 133, skl = "Animation/player/cike/cike_W_3_pre", type = 1, castShadow = "body#coat#frostmail"},
    [134] = {id = 134, skl = "Animation/player/gongshou/gongshou_M_3_pre", type = 1, castShadow = "body#coat#frostmail"},
    [151] = {id = 151, skl = "Animation/player/zhanshi/zhanshi_M_4_pre", type = 1, castShadow = "body#embermail"},
    [152] = {id = 152, skl = "Animation/player/fashi/fashi_W_4_pre", type = 1, castShadow = "body#embermail"},
    [153] = {id = 153, skl = "Animation/player/cike/cike_W_4_pre", type = 1, castShadow = "body#embermail"},
    [154] = {id = 154, skl = "Animation/player/gongshou/gongshou_M_4_pre", type = 1, castShadow = "body#embermail"},
    [201] = {id = 201, skl = "Animation/monster/mon012_xueren_pre", type = 2},
    -- The giant of snow that players turn into.
    [225] = {id = 225, skl = "Animation/monster/mon012_xueren_pre", type = 2, castShadow = "body"},
    [111] = {id = 111, skl = "Animation/npc/miller", type = 4},
    [112] = {id = 112, skl = "Animation/npc/watchman", type = 4},
    [113] = {id = 113, skl = "Animation/npc/herbalist", type = 4},
    [202] = {id = 202, skl = "Animation/beast/fox", type = 2, san_born = "graze"},
    [203] = {id = 203, skl = "Animation/beast/bear", type = 2, san_born = "graze", rotateY = 145},
    [224] = {id = 224, skl = "Animation/beast/ridingbear", type = 2, san_born = "graze", rotateY = 145},
    [212] = {id = 212, skl = "Animation/beast/greatbear", type = 2, san_born = "graze", rotateY = 145, size = 10700},
    [213] = {id = 213, skl = "Animation/beast/bearking", type = 2, san_born = "graze", rotateY = 145, size = 11400},
    [226] = {id = 226, skl = "Animation/beast/whitebear", type = 2, san_born = "graze", rotateY = 145, size = 10700},
    [204] = {id = 204, skl = "Animation/monster/strawman", type = 2},
    [205] = {id = 205, skl = "Animation/monster/oldwinter", type = 2},
    [206] = {id = 206, skl = "Animation/monster/wolf", type = 2, san_born = "graze"},
    [207] = {id = 207, skl = "Animation/monster/snowguard", type = 2},
    [227] = {id = 227, skl = "Animation/monster/icecaptain", type = 2},
    [208] = {id = 208, skl = "Animation/monster/frostwolf", type = 2, san_born = "graze"},
    [209] = {id = 209, skl = "Animation/monster/slime", type = 2},
    [210] = {id = 210, skl = "Animation/monster/boar", type = 2, san_born = "graze"},
    [211] = {id = 211, skl = "Animation/monster/raider", type = 2},
    [214] = {id = 214, skl = "Animation/monster/emberslime", type = 2},
    [215] = {id = 215, skl = "Animation/monster/cinderboar", type = 2, san_born = "graze"},
    [216] = {id = 216, skl = "Animation/monster/emberlord", type = 2},
    [217] = {id = 217, skl = "Animation/monster/caveslime", type = 2},
    [218] = {id = 218, skl = "Animation/monster/pitboar", type = 2, san_born = "graze"},
    [219] = {id = 219, skl = "Animation/monster/bogslime", type = 2},
    [220] = {id = 220, skl = "Animation/monster/lostsoul", type = 2, san_born = "graze"},
    [221] = {id = 221, skl = "Animation/monster/gravehound", type = 2, san_born = "graze"},
    [222] = {id = 222, skl = "Animation/monster/hoarder", type = 2},
    [223] = {id = 223, skl = "Animation/monster/nightwolf", type = 2, san_born = "graze"},
    [301] = {id = 301, skl = "Animation/scene/herb"},
    [501] = {id = 501, skl = "Animation/part/lantern", san_leisure = "stand", posX = 0.8},
    [502] = {id = 502, skl = "Animation/part/lantern", san_leisure = "stand", posX = 0.8, size = 14000},
    [511] = {id = 511, skl = "Animation/part/wings"},
    [512] = {id = 512, skl = "Animation/part/emberwings"},
    [521] = {id = 521, skl = "Animation/part/cloak/grey"},
    [522] = {id = 522, skl = "Animation/part/cloak/frost"},
    [523] = {id = 523, skl = "Animation/part/cloak/ember"},
    [540] = {id = 540, skl = "Animation/part/crossbow"},
    [302] = {id = 302, skl = "Animation/scene/cart", type = 12},
    [303] = {id = 303, skl = "Animation/scene/apples"},
    [304] = {id = 304, skl = "Animation/scene/flagstone"},
    [401] = {id = 401, skl = "Animation/weapon/sword"},
    [402] = {id = 402, skl = "Animation/weapon/staff"},
    [404] = {id = 404, skl = "Animation/weapon/pair"},
    [405] = {id = 405, skl = "Animation/weapon/frostbrand"},
    [406] = {id = 406, skl = "Animation/weapon/froststaff"},
    [407] = {id = 407, skl = "Animation/weapon/frostpair"},
    [408] = {id = 408, skl = "Animation/weapon/emberbrand"},
    [409] = {id = 409, skl = "Animation/weapon/emberstaff"},
    [410] = {id = 410, skl = "Animation/weapon/emberpair"},
})}

ConfigData.CommonConfig = {
    SysNotice = {
        [1] = {channel = 1, type = 1, text = "{1} has found {2}."},
        [2] = {channel = 0, type = 4, text = "{1} is not here now."},
        [3] = {channel = 0, type = 4, text = "You have no team."},
        [4] = {channel = 0, type = 4, text = "You have no guild."},
        [5] = {channel = 0, type = 4, text = "Nobody has this name."},
        [6] = {channel = 0, type = 4, text = "That is not possible now."},
        [7] = {channel = 0, type = 4, text = "The letter could not be sent."},
        [8] = {channel = 0, type = 4, text = "{1} will get your letter."},
        [9] = {channel = 0, type = 4, text = "You have not enough gold."},
        [10] = {channel = 0, type = 4, text = "Your bag has no room for it."},
        [11] = {channel = 1, type = 4, text = "{1} has not agreed to that."},
        [12] = {channel = 0, type = 4, text = "{1} has been asked."},
        [13] = {channel = 1, type = 4, text = "{1} wants an alliance with your guild."},
        [14] = {channel = 1, type = 4, text = "{1} wants to join your guild."},
        [15] = {channel = 1, type = 4, text = "{1} is your friend now."},
        [16] = {channel = 1, type = 4, text = "{1} is no longer your friend."},
        [17] = {channel = 1, type = 4, text = "{1} goes with you now."},
        [18] = {channel = 1, type = 4, text = "{1} has left the team."},
        [19] = {channel = 1, type = 4, text = "{1} has sent you away."},
        [20] = {channel = 1, type = 4, text = "{1} leads now."},
        [21] = {channel = 1, type = 4, text = "{1} has joined the guild {2}."},
        [22] = {channel = 1, type = 4, text = "{1} has left the guild {2}."},
        [23] = {channel = 1, type = 4, text = "The guild {1} is no more."},
        [24] = {channel = 1, type = 4, text = "You have another rank in your guild now."},
        [25] = {channel = 1, type = 4, text = "{1} is allied with your guild now."},
        [26] = {channel = 1, type = 4, text = "The alliance with {1} is over."},
        [27] = {channel = 1, type = 4, text = "{1} is in a dungeon already. Enter the same one to fight there together."},
        [28] = {channel = 1, type = 4, text = "{1} has left the dungeon."},
        [29] = {channel = 1, type = 4, text = "You have beaten {1}."},
        [30] = {channel = 1, type = 4, text = "{1} has beaten you."},
        [31] = {channel = 1, type = 4, text = "{1} belongs to others already."},
        [32] = {channel = 0, type = 4, text = "Only the team's leader can invite while there is room."},
        [33] = {channel = 1, type = 4, text = "{1} can't come along there now."},
        [34] = {channel = 0, type = 4, text = "One moment. You have just said something."},
        [35] = {channel = 0, type = 4, text = "Your list of friends and others is full."},
        [36] = {channel = 1, type = 4, text = "Nothing can be saved. Is the host's disk full? Make room there, or what you win now is lost."},
        [37] = {channel = 1, type = 4, text = "You lead now."},
        [38] = {channel = 1, type = 4, text = "You can't come along there now."},
        [39] = {channel = 1, type = 1, text = "{1} has beaten {2}."},
        [40] = {channel = 1, type = 4, text = "{1} looks for more mates."},
        [41] = {channel = 1, type = 4, text = "{1} has removed you from the guild {2}."},
        [42] = {channel = 0, type = 4, text = "You are in a guild already."},
    },
    Camp = {
        [1] = {id = 1, name = "Summer"},
        [2] = {id = 2, name = "Winter"},
    },
    Animation = {
        [1] = {id = 1, sceneid = 1001, scene = 1, time = 1, animation = "Story/Opening"},
        [2] = {id = 2, sceneid = 1004, scene = 2, positionid = 2, time = 1, animation = "Story/OldWinter"},
        [3] = {id = 3, monsterid = 201, monster = 2, time = 1, animation = "Story/Spring"},
        [4] = {id = 4, questid = 3, quest = 3, time = 1, animation = "Story/Herbs"},
        [5] = {id = 5, questid = 8, quest = 3, time = 1, animation = "Story/Home"},
    },
    TeamTarget = {
        [1] = {TagType = 1},
    },
    FuncOpen = {
        [1] = {defaultOpen = true, open_level = 1},
        [2] = {defaultOpen = false, open_level = 5},
    },
    LevelFuncOpen = {
        [3] = {open_type = 1, open_level = 3},
        [120] = {open_type = 1, open_level = 3},  -- the transformation
    },
    FuncOrder = {1, 3, 2},
}

ConfigData.ChatConfig = {
    Notice = {
        [1] = {channel = 1, pos = "1", text = "Welcome."},
        [2] = {channel = 1, pos = "4", text = "{1} has founded the guild {2}."},
    },
    Emoji = {
        [1] = "Common:Heart",
        [2] = "Face:209",
        [3] = "Face:201",
        [4] = "Face:202",
        [5] = "Face:203",
        [6] = "Face:206",
    },
}
ConfigData.ActivityConfig = {Activity = {
    [1] = {name = "Snowball fight"},
}}
ConfigData.CrownConfig = {CrownCfg = {
    [1] = {FrontID = 0},
    [2] = {FrontID = 1},
}}
t_crownboss = {
    [1] = {mapId = 1043, bossId = 211},
    [2] = {mapId = 1044, bossId = 212},
}
ConfigData.ZhanNuConfig = {
    ZhanNu = {[1] = {model = 540}},
    ShiZhuang = {[1] = {model = 0}},
}

t_panelindex = {
    [1] = {id = 1},
}
t_title = {
    [1] = {icon = "Title:Champion"},
    [90] = {icon = "Fight:Title"},
}
t_zhenfa = {
    [1] = {ui_show_sen = 1},
}
t_model = {
    [1] = {skl = "Effect/scence/fx_formation"},
}
t_kuafubiaoche = {
    [1] = {model = 302},
}
