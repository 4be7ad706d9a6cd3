-- Sounds. Each has the chance in percent that it is heard at all; whoever plays it names its id.

local function Always(path) return {fileName_0 = "Sound/" .. path, triggerRatio = 100} end
local function Seldom(path) return {fileName_0 = "Sound/" .. path, triggerRatio = 30} end

ConfigData.CommonConfig.AudioDesc = {
    -- The game plays these by itself.
    [200005] = Always "steps/walk",
    [200006] = Always "steps/ride",
    [900000] = Always "ui/click",
    [900003] = Always "ui/click",  -- a tab
    [900007] = Always "ui/open",   -- a new level
    [900009] = Always "ui/cloth",  -- getting on a mount
    [900010] = Always "ui/cloth",  -- getting off
    [900011] = Always "ui/cloth",  -- dressing
    [900014] = Always "ui/coin",   -- gold
    -- Skills.
    [101] = Always "fight/swing",
    [102] = Always "fight/heavy",
    [103] = Always "fight/whirl",
    [104] = Always "fight/rush",
    [105] = Always "fight/bash",
    [106] = Always "fight/shield",
    [107] = Always "fight/spark",
    [108] = Always "fight/thunder",
    [109] = Always "fight/ice",
    [110] = Always "fight/heal",
    [111] = Always "fight/call",
    [112] = Always "fight/stab",
    [113] = Always "fight/smoke",
    [114] = Always "fight/knives",
    [115] = Always "fight/bow",
    [116] = Always "fight/arrows",
    [117] = Always "fight/bite",
    [118] = Always "fight/avalanche",
    -- Hits.
    [201] = Always "fight/hit",
    [202] = Always "fight/hit_hard",
    -- Voices.
    [301] = Seldom "voice/man",
    [302] = Seldom "voice/woman",
    [303] = Always "voice/snowling",
    [304] = Always "voice/bossroar",
    [305] = Always "voice/bossfall",
    [306] = Always "voice/slime",
    [307] = Always "voice/boar",
    [308] = Always "voice/wolf",
    [309] = Always "voice/raider",
    [310] = Always "voice/straw",
    -- Things that happen to the player (Lua/Model/Jingles.lua).
    [401] = Always "ui/quest",
    [402] = Always "ui/won",
    [403] = Always "ui/lost",
    [404] = Always "ui/drink",
    [405] = Always "fight/fall",
}

-- The sounds of each skill: of the cast, of the caster's voice, and of the hit. A skill that raises another one sounds
-- like that one.
local skills = {
    [3000001] = {101, 301, 201}, [3000002] = {101, 301, 201}, [3000003] = {102, 301, 202},
    [1011] = {103, 301, 201}, [1012] = {104, 301, 202}, [1013] = {105, 301, 202}, [1014] = {106, 0, 0},
    [1021] = {107, 302, 201}, [1022] = {108, 302, 202}, [1023] = {109, 302, 202}, [1024] = {110, 0, 0}, [1025] = {111, 0, 0},
    [1031] = {112, 302, 201}, [1032] = {113, 0, 0}, [1033] = {104, 302, 201}, [1034] = {114, 302, 201}, [1035] = {105, 302, 202},
    [2101] = {112, 302, 201}, [2102] = {112, 302, 201}, [2103] = {102, 302, 202},
    [1041] = {115, 301, 201}, [1042] = {115, 301, 202}, [1043] = {116, 301, 201}, [1044] = {115, 301, 201}, [1045] = {110, 0, 0},
    [1061] = {111, 0, 0}, [1062] = {105, 0, 202}, [1063] = {118, 0, 202}, [1071] = {110, 0, 0}, [1081] = {102, 0, 202},
    [1601] = {107, 0, 201},
    [1101] = {117, 0, 201}, [1102] = {118, 304, 202}, [1103] = {109, 304, 201}, [1104] = {109, 0, 201}, [1105] = {118, 304, 202},
    [1106] = {308, 0, 201}, [1107] = {109, 0, 201}, [1108] = {102, 0, 202}, [1109] = {110, 0, 0}, [1113] = {109, 0, 201},
    [1180] = {113, 0, 201},
    [1110] = {118, 304, 202}, [1111] = {109, 304, 201}, [1112] = {118, 304, 202},
}
for id, row in pairs(t_skill) do
    local sounds = skills[id] or skills[row.raises]
    if sounds then row.sound_id, row.talk_sound_id, row.behit_sound = table.unpack(sounds) end
end

-- How monsters sound when they die, by their models. All others sound like snowlings.
local deathSounds = {
    [101] = 301, [102] = 302, [104] = 301,  -- likenesses of players
    [205] = 305, [216] = 305,
    [209] = 306, [214] = 306, [217] = 306, [219] = 306,
    [210] = 307, [215] = 307, [218] = 307,
    [202] = 308, [203] = 308, [206] = 308, [208] = 308, [221] = 308, [223] = 308,
    [211] = 309, [222] = 309,
    [204] = 310,
}
for _, row in pairs(t_monster) do row.DeathSound = deathSounds[row.modelId] or 303 end
