-- Items, their looks when they are worn, mounts and shops. Items.table tells what the columns mean.

local WithDefaults = require "Lua/Config/WithDefaults"

ConfigData.ItemConfig = {
    BagInitSize = 30, StorageInitSize = 20, Sizes = {[1] = 12, [7] = 70, [8] = 1}, SlotPrice = 10,
    StartGold = 200, StartGems = 20,
    Start = {{item = 20}, {item = 1}, {item = 2001}, {item = 2, count = 5}, {item = 110120001, count = 10}},
}

t_item = WithDefaults({
    quality = 0, icon = "", level = 1, main = 4, pos = 0, repeats = 1, cd = 0, groupcd = 0, use_param_1 = 0, dmeshid = "",
    vmesh1 = 0, vmesh2 = 0, vmesh3 = 0, vmesh4 = 0, link_param = 0,
}, {
    [2] = {id = 2, name = "Apple", quality = 1, main = 2, repeats = 99, cd = 12000, groupcd = 1, use_param_1 = 20,
           dmeshid = "ItemIco:Apple#Effect/skill/remain/fx_diaoluo_baoxiang", price = 2},
    [4] = {id = 4, name = "Winter herb", quality = 1, main = 4, repeats = 20,
           dmeshid = "ItemIco:Herb#Effect/skill/remain/fx_diaoluo_baoxiang", price = 6},
    [110120001] = {id = 110120001, name = "Healing potion", quality = 1, main = 2, repeats = 99, cd = 20000, groupcd = 1,
                   use_param_1 = 35, dmeshid = "ItemIco:Potion#Effect/skill/remain/fx_diaoluo_baoxiang", price = 3},
    [20] = {id = 20, name = "Lantern", quality = 3, price = 200, magicKey = 1},
    [30] = {id = 30, name = "Ember stone", quality = 3, main = 6, repeats = 20, gains = {{"Attack", 8}}, dmeshid = "ItemIco:EmberStone#Effect/skill/remain/fx_diaoluo_baoxiang", price = 50},
    [31] = {id = 31, name = "Frost stone", quality = 2, main = 6, repeats = 20, gains = {{"Defence", 8}}, dmeshid = "ItemIco:FrostStone#Effect/skill/remain/fx_diaoluo_baoxiang", price = 50},
    [32] = {id = 32, name = "Sun stone", quality = 4, main = 6, repeats = 20, gains = {{"MaxHP", 200}}, dmeshid = "ItemIco:SunStone#Effect/skill/remain/fx_diaoluo_baoxiang", price = 120},
    [24] = {id = 24, name = "Bear whistle", quality = 3, main = 2, repeats = 10, dmeshid = "ItemIco:Whistle#Effect/skill/remain/fx_diaoluo_baoxiang",
            price = 100, ride = 1001, rideLasts = 1800},
    [21] = {id = 21, name = "Bundle of medicine", quality = 2, main = 4, dmeshid = "ItemIco:Herb#Effect/skill/remain/fx_diaoluo_baoxiang"},
    [10] = {id = 10, name = "Gold", main = 3, repeats = 1000000, dmeshid = "ItemIco:Gold#Effect/skill/remain/fx_diaoluo_jinbi"},
})

-- A weapon is a sword for one profession, a staff or a bow for another: its name fits them all. The picture here is that of
-- the sword; Lua/Model/Weapons.lua finds the others beside it.
t_equip = WithDefaults({quality = 0, pos = 2, main = 5, vmesh1 = 101, vmesh2 = 102, vmesh3 = 103, vmesh4 = 104}, {
    [1] = {pos = 0, id = 1, name = "Recruit's weapon", gains = {{"Attack", 5}}, vmesh1 = 401, vmesh2 = 402, vmesh3 = 401, vmesh4 = 404,
           dmeshid = "ItemIco:WoodenSword#Effect/skill/remain/fx_diaoluo_wuqi", price = 5},
    [3] = {pos = 0, id = 3, name = "Veteran's weapon", quality = 2, level = 2, gains = {{"Attack", 18}, {"Crit", 5}}, vmesh1 = 401, vmesh2 = 402, vmesh3 = 401, vmesh4 = 404,
           dmeshid = "ItemIco:SteelSword#Effect/skill/remain/fx_diaoluo_wuqi", price = 60},
    [5] = {pos = 0, id = 5, name = "Frostbrand", quality = 4, level = 5, gains = {{"Attack", 45}, {"Crit", 12}}, vmesh1 = 405, vmesh2 = 406, vmesh3 = 405, vmesh4 = 407,
           dmeshid = "ItemIco:FrostSword#Effect/skill/remain/fx_diaoluo_wuqi", price = 140, set = 1},
    [6] = {pos = 0, id = 6, name = "Emberbrand", quality = 5, level = 12, gains = {{"Attack", 85}, {"Crit", 20}}, vmesh1 = 408, vmesh2 = 409, vmesh3 = 408, vmesh4 = 410,
           dmeshid = "ItemIco:EmberSword#Effect/skill/remain/fx_diaoluo_wuqi", price = 400, set = 2},
    [2001] = {id = 2001, name = "Linen clothes", gains = {{"Defence", 4}}, dmeshid = "ItemIco:Linen#Effect/skill/remain/fx_diaoluo_yifu",
              price = 8},
    [2002] = {id = 2002, name = "Wool coat", quality = 2, gains = {{"Defence", 15}, {"MaxHP", 150}}, vmesh1 = 121, vmesh2 = 122, vmesh3 = 123, vmesh4 = 124,
              dmeshid = "ItemIco:Wool#Effect/skill/remain/fx_diaoluo_yifu", price = 80},
    [2003] = {id = 2003, name = "Frost mail", quality = 4, gains = {{"Defence", 35}, {"MaxHP", 450}}, vmesh1 = 131, vmesh2 = 132, vmesh3 = 133, vmesh4 = 134,
              dmeshid = "ItemIco:FrostMail#Effect/skill/remain/fx_diaoluo_yifu", price = 170, set = 1},
    [2004] = {id = 2004, name = "Ember mail", quality = 5, gains = {{"Defence", 65}, {"MaxHP", 900}}, vmesh1 = 151, vmesh2 = 152, vmesh3 = 153, vmesh4 = 154,
              dmeshid = "ItemIco:EmberMail#Effect/skill/remain/fx_diaoluo_yifu", price = 470, set = 2},
    [2102] = {id = 2102, name = "Ember wings", quality = 5, pos = 1, gains = {{"Dodge", 25}, {"Crit", 15}}, dmeshid = "ItemIco:EmberWings#Effect/skill/remain/fx_diaoluo_yifu",
              price = 300, link_param = 2, set = 2},
    [2101] = {id = 2101, name = "Snow wings", quality = 3, pos = 1, gains = {{"Dodge", 12}}, dmeshid = "ItemIco:Wings#Effect/skill/remain/fx_diaoluo_yifu",
              price = 100, link_param = 1, set = 1},
})

-- Items have the same picture in lists as on the ground.
for _, items in ipairs {t_item, t_equip} do
    for _, item in pairs(items) do item.icon = item.dmeshid:match("^[^#]*") end
end

t_equipgroup = {
    [1] = {name = "Frost", attrList = "2,3", gains = {[2] = {{"Crit", 8}}, [3] = {{"MaxHP", 300}, {"Attack", 20}}}},
    [2] = {name = "Ember", attrList = "2,3", gains = {[2] = {{"Crit", 15}}, [3] = {{"MaxHP", 800}, {"Attack", 45}}}},
}
t_equipstarup = {
    [1] = {fashions_effectlv = 0, model1 = 0, model2 = 0, model3 = 0, model4 = 0},
}

t_fashions = {
    [1] = {id = 1, vmesh1 = 131, vmesh2 = 132, vmesh3 = 133, vmesh4 = 134},
}
t_fashiongroup = {
    [1] = {id = 1},
}

t_newwing = {
    [1001] = {id = 1001, modelID = 511},
    [1002] = {id = 1002, modelID = 512},
}
t_newwingskin = {
    [1] = {id = 1, modelID = 511},
    [2] = {id = 2, modelID = 512},
}
t_magicKeyDataNew = {
    [1] = {id = 1, model = 501, model1 = 501, model2 = 502, scale = 1, nameIcon = "", baseSkillID = 1601},
}
ConfigData.MagicKeyConfig = {GetMagicKeyDesc = function() return t_item[20].name end}

t_shenbing = {}
for look, weapon in ipairs {{"Star of ice", 405, 406, 405, 407}, {"Star of fire", 408, 409, 408, 410}} do
    for job = 0, 4 do
        local id = job * 100 + look
        t_shenbing[id] = {id = id, name = weapon[1], model = job > 0 and weapon[job + 1] or 0}
    end
end
t_pifeng = {
    [1] = {id = 1, name = "Grey cloak", model = 521},
    [2] = {id = 2, name = "Frost cloak", model = 522},
    [3] = {id = 3, name = "Ember cloak", model = 523},
}

t_packetcost = {
    [31] = {autoTime = 10},
}
t_storagecost = {
    [21] = {autoTime = 10},
}

-- Each stage of the mount is another animal.
t_horse = {}
for stage, animal in ipairs {{"Snow bear", 224}, {"Great bear", 212}, {"King of bears", 213}} do
    local row = {id = stage, name = animal[1], consume_item = {4, 1}}
    for job = 1, 4 do row["model" .. job], row["modelui" .. job] = animal[2], animal[2] end
    t_horse[stage] = row
end
t_horseskn = {
    [1001] = {id = 1001, name = "White bear", model1 = 226, model2 = 226, model3 = 226, model4 = 226, modelui1 = 226,
              modelui2 = 226, modelui3 = 226, modelui4 = 226, consume_item = {}},
}
ConfigData.HorseConfig = {Horse = {
    [1] = {model1 = 224, model2 = 224, model3 = 224, model4 = 224},
}}

t_shop = {
    [1] = {id = 1, itemId = 2, price = 5, npc = 1},
    [2] = {id = 2, itemId = 3, price = 180, npc = 1},
    [3] = {id = 3, itemId = 2002, price = 240, npc = 1},
    [4] = {id = 4, itemId = 110120001, price = 8, npc = 3},
    [5] = {id = 5, itemId = 4, price = 15, npc = 1},
    [6] = {id = 6, itemId = 30, price = 250, npc = 3},
    [7] = {id = 7, itemId = 31, price = 250, npc = 3},
}
