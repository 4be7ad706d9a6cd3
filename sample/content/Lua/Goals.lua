-- What a player does next: the first of these that fits where he is, with the key of its text.
local QEND = Native.QEND

local village, meadow, winter, throne = 1001, 1003, 1002, 1004

-- Up to which level the monsters of a place teach something; from there on the way leads further.
local steps = {
    {map = village, text = "UI.Goal.Gate"},
    {map = meadow, below = 2, text = "UI.Goal.Slimes"},
    {map = meadow, below = 3, text = "UI.Goal.Boars"},
    {map = meadow, below = 4, text = "UI.Goal.Wolves"},
    {map = meadow, text = "UI.Goal.Winter"},
    {map = winter, below = 6, text = "UI.Goal.Snow"},
    {map = winter, text = "UI.Goal.Throne"},
    {map = throne, text = "UI.Goal.Boss"},
}

local Goals = {}

function Goals.Next()
    local map, level = QEND.MapMgr.Instance:GetCurSceneID(), QEND.PlayerData.Instance.BaseAttr.Level
    for _, step in ipairs(steps) do
        if step.map == map and level < (step.below or math.huge) then return step.text end
    end
end

return Goals
