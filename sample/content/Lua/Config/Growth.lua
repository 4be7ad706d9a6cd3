-- The growth of players' roles. Growth.table tells what the columns mean.

local WithDefaults = require "Lua/Config/WithDefaults"

ConfigData.LevelConfig = {
    worldLevel = 3,
    gains = {MaxHP = 120, Attack = 8, Defence = 4, JingJieLevel = 1},
    power = {MaxHP = 0.1, Attack = 2, Defence = 3, Hit = 1, Dodge = 1, Crit = 2},
}

t_growth = WithDefaults({first = 0, price = 0, dearer = 0, points = 0, gains = {}, out = {}, gifts = {}, looks = {}}, {
    mount = {icon = "Face:203", most = 14, price = 20, dearer = 15, gains = {{"MaxHP", 30}}, power = 1},
    mountPill = {icon = "ItemIco:Herb", most = 10, item = 4, gains = {{"MaxHP", 40}}},
    weapon = {icon = "SkillIcon:Strike", level = 2, opens = 21, most = 20, price = 30, dearer = 25, gains = {{"Attack", 5}}, power = 5},
    cloak = {icon = "ItemIco:GreyCloak", level = 3, opens = 122, most = 20, price = 25, dearer = 20, gains = {{"Defence", 4}}, power = 6},
    innerPower = {icon = "SkillIcon:Light", level = 4, opens = 98, most = 20, price = 25, dearer = 20, gains = {{"Hit", 3}, {"Dodge", 2}}, power = 8},
    magicKey = {icon = "SkillIcon:Spark", first = 1, most = 20, price = 15, dearer = 10, gains = {{"Crit", 1}}, power = 2},
    companion = {icon = "Face:202", level = 3, opens = 96, most = 1, price = 150, gains = {{"MaxHP", 80}, {"Crit", 4}}, out = {{"Attack", 15}}},
    treasure = {icon = "ItemIco:Gold", level = 2, opens = 10, most = 5, item = 4, gains = {{"Defence", 3}}, power = 11},
    rank = {icon = "SkillIcon:Charge", first = 1, most = 5, points = 30, gains = {{"Attack", 6}, {"MaxHP", 60}}, power = 7},
    crown1 = {icon = "Face:227", gifts = {{{"Attack", 20}}, {{"Defence", 20}}}},
    crown2 = {icon = "Face:205", gifts = {{{"MaxHP", 400}}, {{"Crit", 15}}}},
    ride = {icon = "Face:203"},
    weaponLook = {icon = "ItemIco:FrostSword", looks = {1, 5}},
    cloakLook = {icon = "ItemIco:GreyCloak", looks = {1, 8, 16}},
    fashionState = {icon = "ItemIco:FrostMail"},
    fashion = {icon = "ItemIco:FrostMail", most = 1, price = 120, gains = {{"Dodge", 3}}, power = 10},
    realm1 = {icon = "SkillIcon:Bash", gains = {{"Attack", 4}}},
    realm2 = {icon = "SkillIcon:Iron", gains = {{"Defence", 4}}},
    realm3 = {icon = "SkillIcon:Herbs", gains = {{"MaxHP", 60}}},
})

for _, row in pairs(t_growth) do
    if row.opens then ConfigData.CommonConfig.LevelFuncOpen[row.opens] = {open_type = 1, open_level = row.level} end
end

t_forge = {strengthens = 10, price = 20, most = 20, refinePrice = 30, refineMost = 12, refines = {{"Attack", 1}}}

t_guanzhi = {
    [1] = {title_name = "", quality = 0, next_id = 2},
    [2] = {title_name = "★", quality = 1, next_id = 3},
    [3] = {title_name = "★★", quality = 2, next_id = 4},
    [4] = {title_name = "★★★", quality = 3, next_id = 5},
    [5] = {title_name = "★★★★", quality = 4, next_id = 0},
    [90] = {title_name = "★★★", quality = 2},
}

t_dianfenglvup, t_dianfengnode = {}, {}
for level = 1, 19 do t_dianfenglvup[level] = {exp = 10000, nodeType = 1, point = 1} end
for node = 1, 3 do t_dianfengnode[node] = {id = node, nodeType = 1} end

local treasure = t_growth.treasure
t_zhenbaoMap = {treasure and {id = 1, zhenbaoID = "1"}}
t_zhenbao = {treasure and {imgUrl = treasure.item, maxSubmit = treasure.most}}
