-- The dungeons. Dungeons.table tells what the columns mean.

local grades = require "Lua/Config/Grades"

-- `later` has the item of the reward and how many of it, for each row of Grades.lua. Without it the item stays the
-- same.
t_dungeon = {
    {kind = "route", id = 1, map = 1011, tries = 3, lasts = 420, stars = {180, 300},
     reward = {gold = 130, experience = 140, item = 2, items = 3}, later = {{110120001, 5}, {30, 1}, {32, 1}},
     waves = {
         {{monster = 410, at = {20, 20}, count = 4, spread = 4}},
         {{monster = 420, at = {20, 22}}, {monster = 410, at = {20, 22}, count = 2, spread = 5}},
         {{monster = 480, at = {20, 86}, facing = 180}},
     }},
    {kind = "boss", id = 1, map = 1012, tries = 3, lasts = 300, stars = {100, 160},
     reward = {gold = 140, experience = 140, item = 2002}, later = {{2003, 1}, {31, 2}, {2004, 1}},
     waves = {{{monster = 480, at = {20, 86}, facing = 180}}}},
    {kind = "waves", id = 1, map = 1015, tries = 3, lasts = 300, stars = {120, 200},
     reward = {gold = 25, experience = 240},
     waves = {
         {{monster = 430, at = {20, 18}, count = 5, spread = 4}},
         {{monster = 430, at = {20, 38}, count = 6, spread = 5}},
         {{monster = 430, at = {20, 66}, count = 7, spread = 5}},
     }},
    {kind = "rides", map = 1017, tries = 9, layers = {
        {lasts = 180, stars = {60, 120}, reward = {gold = 60, experience = 80},
         waves = {{{monster = 440, at = {20, 18}, count = 3, spread = 4}}}},
        {at = {20, 30}, lasts = 180, stars = {60, 120}, reward = {gold = 100, experience = 140},
         waves = {{{monster = 440, at = {20, 40}, count = 4, spread = 4}}}},
        {at = {20, 57}, lasts = 240, stars = {90, 160}, reward = {gold = 180, experience = 240},
         waves = {{{monster = 440, at = {20, 67}, count = 5, spread = 4}}}},
    }},
    {kind = "beasts", map = 1018, tries = 9, layers = {
        {lasts = 180, stars = {60, 120}, reward = {gold = 60, experience = 80, item = 4},
         waves = {{{monster = 450, at = {20, 18}, count = 2, spread = 4}}}},
        {at = {20, 30}, lasts = 180, stars = {60, 120}, reward = {gold = 100, experience = 140, item = 4, items = 2},
         waves = {{{monster = 450, at = {20, 40}, count = 3, spread = 4}}}},
    }},
    {kind = "resources", id = 10001, map = 1013, level = 2, tries = 3, lasts = 300, stars = {90, 180},
     reward = {gold = 80, experience = 65, item = 110120001, items = 5},
     later = {{110120001, 10}, {110120001, 15}, {110120001, 20}},
     waves = {
         {{monster = 420, at = {20, 20}, count = 6, spread = 5}},
         {{monster = 420, at = {20, 20}, count = 7, spread = 5}},
     }},
    {kind = "treasure", id = 1, map = 1014, level = 2, tries = 3, lasts = 240, stars = {90, 180},
     reward = {gold = 300, experience = 25},
     waves = {
         {{monster = 460, at = {20, 21}, count = 2, spread = 3}},
         {{monster = 460, at = {20, 21}, count = 3, spread = 4}},
     }},
    {kind = "secret", id = 1, map = 1016, level = 3, tries = 3, lasts = 300, stars = {120, 200},
     reward = {gold = 130, experience = 160, item = 5}, later = {{5, 1}, {32, 1}, {6, 1}},
     waves = {
         {{monster = 470, at = {20, 38}, count = 3, spread = 5}},
         {{monster = 470, at = {20, 66}, count = 4, spread = 5}},
     }},
}

t_routechest = {
    {id = 1, points = 1, reward = {gold = 50, item = 2, items = 2}},
    {id = 2, points = 3, reward = {gold = 150, item = 110120001, items = 5}},
}

for _, chest in ipairs(t_routechest) do grades.AddGrownRewards(chest.reward) end

local function FillIn(changes, defaults)
    for column, value in pairs(defaults) do
        if changes[column] == nil then changes[column] = value end
    end
    return changes
end

local function GrownDrops(drops, factor)
    local grown = {}
    for number, drop in ipairs(drops or {}) do
        local isGold = drop.least ~= nil
        grown[number] = FillIn(isGold and {least = math.floor(drop.least * factor), most = math.floor(drop.most * factor)} or {}, drop)
    end
    return grown
end

-- The strength of monsters for players of each level. t_monster has them as they are on the last level before the first
-- grade.
local baseLevel, growthByLevel, growthSteps = grades[1].level - 1, {}, {}
local baseGrowth = {life = 1, attack = 1, defence = 0, skill = 0, bounty = 1, gold = 1}
for _, early in ipairs(grades.early) do table.insert(growthSteps, {level = early.level, growth = FillIn(early, baseGrowth)}) end
table.insert(growthSteps, {level = baseLevel, growth = baseGrowth})
for number, grade in ipairs(grades) do
    table.insert(growthSteps, {level = grades[number + 1] and grades[number + 1].level - 1 or #t_lvup, growth = grade})
end

local function GrowthAt(level)
    local lower = growthSteps[1]
    for _, upper in ipairs(growthSteps) do
        if level <= upper.level then
            local share, growth = math.max(level - lower.level, 0) / math.max(upper.level - lower.level, 1), {}
            for name in pairs(baseGrowth) do growth[name] = lower.growth[name] + (upper.growth[name] - lower.growth[name]) * share end
            return growth
        end
        lower = upper
    end
end
for level = 1, #t_lvup do growthByLevel[level] = GrowthAt(level) end

-- Returns the id of this monster as it is for players of this level. Its row is made here, and its `young` is the
-- monster that quests and scripted scenes name.
local monstersByLevel, nextId = {}, 1000000
local function MonsterForLevel(id, level)
    local growth, original = growthByLevel[level], t_monster[id]
    monstersByLevel[id] = monstersByLevel[id] or {}
    if original and original.attributes and level ~= baseLevel and not monstersByLevel[id][level] then
        local baseAttributes = setmetatable({}, {__index = function(_, name) return original.attributes[name] or 0 end})
        t_monster[nextId] = FillIn({
            id = nextId, young = id, level = math.max(original.level + level - baseLevel, 1), experience = (original.experience or 0) * growth.bounty // 1,
            drops = GrownDrops(original.drops, growth.gold),
            attributes = FillIn({
                MaxHP = math.max(baseAttributes.MaxHP * growth.life // 1, 1), Attack = baseAttributes.Attack * growth.attack // 1,
                Defence = (baseAttributes.Defence + growth.defence) // 1, Hit = (baseAttributes.Hit + growth.skill) // 1,
            }, original.attributes),
        }, original)
        monstersByLevel[id][level], nextId = nextId, nextId + 1
    end
    return monstersByLevel[id][level] or id
end

local function WavesForLevel(run, level)
    local waves = {}
    for _, wave in ipairs(run.waves) do
        local groups = {}
        for _, group in ipairs(wave) do table.insert(groups, FillIn({monster = MonsterForLevel(group.monster, level)}, group)) end
        table.insert(waves, groups)
    end
    return {level = level, waves = waves}
end

-- Returns the monsters of a dungeon as the game loads them ahead: "101,4#103,2".
local function MonsterCounts(run)
    local counts, entries = {}, {}
    for _, wave in ipairs(run.waves) do
        for _, group in ipairs(wave) do
            if not counts[group.monster] then table.insert(entries, group.monster) end
            counts[group.monster] = (counts[group.monster] or 0) + (group.count or 1)
        end
    end
    for number, monster in ipairs(entries) do entries[number] = monster .. "," .. counts[monster] end
    return table.concat(entries, "#"), entries
end
local function MonsterIds(run) return (MonsterCounts(run):gsub(",%d+", ""):gsub("#", ",")) end

t_zhuzairoad, t_personalboss, t_zhiyuanfb, t_treasureDulp, t_secretAreaDupl, t_hunlingxianyu, t_lingshoumudi = {}, {}, {}, {}, {}, {}, {}
t_liushuifuben = {}
local preloadTables = {
    route = function(id, run) t_zhuzairoad[id] = {id = id, monster = MonsterCounts(run), boss = ""} end,
    boss = function(id, run) t_personalboss[id] = {id = id, boosId = run.waves[1][1].monster} end,
    resources = function(id, run) t_zhiyuanfb[id] = {id = id, daliyNum = run.tries, monster = MonsterCounts(run), boss = ""} end,
    treasure = function(id, run) t_treasureDulp[id] = {id = id, bossId = MonsterIds(run)} end,
    secret = function(id, run)
        t_secretAreaDupl[id] = {id = id, normolMonsterIDList = MonsterIds(run), eliteMonsterIDList = "", bossIDList = ""}
    end,
    rides = function(id, run) t_hunlingxianyu[id] = {id = id, monster = MonsterCounts(run)} end,
    beasts = function(id, run) t_lingshoumudi[id] = {id = id, monster = MonsterCounts(run)} end,
    -- The game looks these monsters up by the player's level.
    waves = function(_, run)
        local _, entries = MonsterCounts(run)
        for level in pairs(t_lvup) do t_liushuifuben[level] = {id = level, water_monster1 = entries[1], water_monster2 = entries[2] or ""} end
    end,
}

-- Each of these kinds has one dungeon only, as games ask the server for it by the kind alone.
local singleKinds = {waves = true, rides = true, beasts = true}

local numbersByName = {}
for number, dungeon in ipairs(t_dungeon) do
    local name = dungeon.kind .. (singleKinds[dungeon.kind] and "" or " " .. (dungeon.id or 1))
    if numbersByName[name] then
        local advice = singleKinds[dungeon.kind] and "remove one of them" or "give this one another id"
        error(("t_dungeon[%d]: t_dungeon[%d] is the dungeon \"%s\" already; %s"):format(number, numbersByName[name], name, advice), 0)
    end
    numbersByName[name] = number
    for id, run in ipairs(dungeon.layers or {dungeon}) do
        preloadTables[dungeon.kind](dungeon.id or id, run)
        run.reward = run.reward or {}
        grades.AddGrownRewards(run.reward, run.later)
        run.grown = {}
        for level = 1, #t_lvup do table.insert(run.grown, WavesForLevel(run, level)) end
    end
end

-- The bosses of activities grow with the players who fight them, too.
t_worldboss = {}
for id, activity in pairs(t_activity) do
    if activity.boss then
        t_worldboss[id] = {id = id, monster = activity.boss.monster}
        activity.elders = {}
        for level = 1, #t_lvup do
            table.insert(activity.elders, {level = level, monster = MonsterForLevel(activity.boss.monster, level)})
        end
    end
end
