-- What the panel of people has: one tab for each of these scripts.
return {
    require "Lua/UI/People/Friends", require "Lua/UI/People/Team", require "Lua/UI/People/Guild", (require "Lua/UI/People/Letters"),
}
