-- Grades, for players who have grown. From these levels on, rewards that can be won again and again have so many times
-- as much gold and experience. Monsters in dungeons grow with each level of the player, and are as strong as a row says
-- on the last level before the next row.
local grades = {
    {level = 6, life = 1.8, attack = 2.7, defence = 18, skill = 15, bounty = 3, gold = 1.5, experience = 5},
    {level = 11, life = 2.8, attack = 4.4, defence = 45, skill = 30, bounty = 10, gold = 3, experience = 20},
    {level = 16, life = 3.7, attack = 6.15, defence = 68, skill = 40, bounty = 20, gold = 5, experience = 60},
}

-- Before the first grade monsters are weaker: this is their strength up to the first of these two levels, and on the
-- second one.
grades.early = {{level = 2, life = 0.7, attack = 0.587}, {level = 3, life = 0.8, attack = 0.785}}

-- Adds `grown` to a reward: what it is in each grade. `items` has the item and the number for each grade, if they
-- change.
function grades.AddGrownRewards(reward, items)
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
