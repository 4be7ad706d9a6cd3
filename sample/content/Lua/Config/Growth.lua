-- What the player trains step by step, besides his level: what it costs and brings, as the server has it
-- (sample/server/data/growth.json). `gains` are properties of BaseAttr, `item` is what a step takes in place of gold.
t_growth = {
    mount = {icon = "Face:203", most = 14, price = 20, dearer = 15, gains = {{"MaxHP", 30}}},
    mountPill = {icon = "ItemIco:Herb", most = 10, item = 4, gains = {{"MaxHP", 40}}},
    weapon = {icon = "SkillIcon:Strike", most = 10, price = 30, dearer = 25, gains = {{"Attack", 5}}},
    cloak = {icon = "ItemIco:Wool", most = 10, price = 25, dearer = 20, gains = {{"Defence", 4}}},
    innerPower = {icon = "SkillIcon:Light", most = 10, price = 25, dearer = 20, gains = {{"Hit", 3}, {"Dodge", 2}}},
    magicKey = {icon = "SkillIcon:Spark", most = 20, price = 15, dearer = 10, gains = {{"Crit", 1}}},
    companion = {icon = "Face:202", most = 1, price = 150, gains = {{"MaxHP", 80}, {"Crit", 4}}, out = {{"Attack", 15}}},
    treasure = {icon = "ItemIco:Gold", most = 5, item = 4, gains = {{"Defence", 3}}},
    rank = {icon = "SkillIcon:Charge", most = 5, points = 30, gains = {{"Attack", 6}, {"MaxHP", 60}}},
    crown1 = {icon = "ItemIco:Gold", gifts = {{{"Attack", 20}}, {{"Defence", 20}}}},
    crown2 = {icon = "ItemIco:Gold", gifts = {{{"MaxHP", 400}}, {{"Crit", 15}}}},
    ride = {icon = "Face:203"},
    weaponLook = {icon = "ItemIco:FrostSword", looks = {1, 5}},
    fashion = {icon = "ItemIco:FrostMail", most = 1, price = 120, gains = {{"Dodge", 3}}},
    realm1 = {icon = "SkillIcon:Bash", gains = {{"Attack", 4}}},
    realm2 = {icon = "SkillIcon:Iron", gains = {{"Defence", 4}}},
    realm3 = {icon = "SkillIcon:Herbs", gains = {{"MaxHP", 60}}},
}

-- What can be made of equipment, as the server has it (sample/server/data/equipment.json). Prices are gold.
t_forge = {strengthens = 10, price = 20, most = 10, refinePrice = 30, refines = {{"Attack", 1}}}

-- The ranks, each with what follows it.
t_guanzhi = {
    [1] = {title_name = "", quality = 0, next_id = 2},
    [2] = {title_name = "★", quality = 1, next_id = 3},
    [3] = {title_name = "★★", quality = 2, next_id = 4},
    [4] = {title_name = "★★★", quality = 3, next_id = 5},
    [5] = {title_name = "★★★★", quality = 4, next_id = 0},
    [90] = {title_name = "★★★", quality = 2},
}

-- Each level of the realm gives a point for one of its nodes.
t_dianfenglvup, t_dianfengnode = {}, {}
for level = 1, 9 do t_dianfenglvup[level] = {exp = 10000, nodeType = 1, point = 1} end
for node = 1, 3 do t_dianfengnode[node] = {id = node, nodeType = 1} end

-- Treasures take items.
t_zhenbaoMap = {[1] = {id = 1, zhenbaoID = "1"}}
t_zhenbao = {[1] = {imgUrl = 4, maxSubmit = 5}}
