-- The tabs of UIPeople, one for each of these scripts.
return {
    require "Lua/UI/People/Friends", require "Lua/UI/People/Team", require "Lua/UI/People/Guild", (require "Lua/UI/People/Letters"),
}
