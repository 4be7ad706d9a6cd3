-- For whoever comes back stronger: from these levels on what can be won again and again pays so many times as much, and all
-- who wait in the dungeons grow, level by level, until they are so many times as strong where the next one begins.
local grades = {
    {level = 6, life = 1.8, attack = 2.7, defence = 18, skill = 15, bounty = 3, gold = 1.5, experience = 5},
    {level = 11, life = 2.8, attack = 4.4, defence = 45, skill = 30, bounty = 10, gold = 3, experience = 20},
    {level = 16, life = 3.7, attack = 6.15, defence = 68, skill = 40, bounty = 20, gold = 5, experience = 60},
}

-- How strong they are up to the first of these levels, and on the second, beside the last one before the grades.
grades.early = {{level = 2, life = 0.7, attack = 0.587}, {level = 3, life = 0.8, attack = 0.785}}

-- Has a reward grow with them. `items` are those of these grades, where they are others.
function grades.Grow(reward, items)
    reward.grown = {}
    for number, grade in ipairs(grades) do
        local item = items and items[number] or {reward.item, reward.items}
        reward.grown[number] = {
            level = grade.level, gold = (reward.gold or 0) * grade.gold // 1, experience = (reward.experience or 0) * grade.experience,
            item = item[1], items = item[2],
        }
    end
end

return grades
