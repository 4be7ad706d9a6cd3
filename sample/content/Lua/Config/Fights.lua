-- The numbers by which fights are calculated, and the arena. Fights.table tells what the columns mean.
ConfigData.FightConfig = {
    hitChance = 0.93, hitShare = 0.002, critShare = 0.005, critTimes = 1.8, spread = 0.1, defence = 120,
    recovers = 0.04, fightLasts = 6, bodyStays = 4, dropStays = 90, pickUpReach = 10, steady = 12, protects = 12, pet = 1, petFights = 301,
}

t_arena = {
    map = 1006, at = {25, 10}, opponent = {25, 24}, tries = 3, cooldown = 20, lasts = 90,
    win = {gold = 100, experience = 100}, lose = {gold = 30, experience = 30},
    fighters = {
        {name = "Finn", job = 4, monster = 126, level = 16, power = 3000, weapon = 5, dress = 2003, steered = true},
        {name = "Mira", job = 2, monster = 122, level = 8, power = 2400, weapon = 5, dress = 2003},
        {name = "Aldric", job = 1, monster = 121, level = 7, power = 1900, weapon = 3, dress = 2003, steered = true},
        {name = "Ottilie", job = 3, monster = 121, level = 6, power = 1500, weapon = 3, dress = 2002},
        {name = "Bastian", job = 1, monster = 121, level = 5, power = 1100, weapon = 3, dress = 2002, steered = true},
        {name = "Selma", job = 2, monster = 122, level = 4, power = 800, weapon = 1, dress = 2002},
        {name = "Korbin", job = 4, monster = 124, level = 3, power = 600, weapon = 1, dress = 2001, steered = true},
        {name = "Wilma", job = 2, monster = 122, level = 2, power = 450, weapon = 1, dress = 2001},
        {name = "Ruben", job = 1, monster = 121, level = 1, power = 380, weapon = 1, dress = 2001},
    },
}
for _, reward in ipairs {t_arena.win, t_arena.lose} do require("Lua/Config/Grades").AddGrownRewards(reward) end
